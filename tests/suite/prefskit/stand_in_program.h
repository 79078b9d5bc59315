// A program that stands for another firm's mail program or browser on this computer.
#pragma once

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/support/patience.h"

inline constexpr char programFolder[] = "C:\\My Programs\\";

inline CString installStandIn(const CString& file) {
  CString source;
  GetModulePath(source);
  CreateDirectoryPath(programFolder);
  const CString path = programFolder + file;
  EXPECT_EQ(FileCopy(source + "\\test-mail-program.exe", path), 0);
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(basekit::appPathsKey) + "\\" + file, "", path);
  return path;
}

// Each argument in angle brackets, of the program that is started last.
inline std::string takeStartArguments() {
  constexpr char report[] = "C:\\started.ini";
  constexpr char nothing[] = "(not started)";
  char text[2048] = {};
  const DWORD begin = GetTickCount();
  do {
    Sleep(10);
    GetPrivateProfileString("Start", "Arguments", nothing, text, sizeof text, report);
  } while (std::string(text) == nothing && GetTickCount() - begin < patience);
  DeleteFile(report);
  return text;
}
