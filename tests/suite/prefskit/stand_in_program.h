// A program that stands for another firm's mail program or browser on this computer.
#pragma once

#include <filesystem>
#include <fstream>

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

// One of the host's own, as its packages bring them: without an extension, and on no drive.
class StandInOfHost {
 public:
  StandInOfHost() {
    char folder[] = "/tmp/host-program-XXXXXX";
    m_folder = mkdtemp(folder);
    std::ofstream(GetPath()) << "#!/bin/sh\nprintf '%s' \"$*\" > \"$0.part\"\n"
                             << "mv \"$0.part\" \"$0.started\"\n";
    std::filesystem::permissions(GetPath(), std::filesystem::perms::owner_all);
  }
  ~StandInOfHost() { std::filesystem::remove_all(m_folder); }
  StandInOfHost(const StandInOfHost&) = delete;
  StandInOfHost& operator=(const StandInOfHost&) = delete;

  std::string GetPath() const { return m_folder + "/program"; }
  std::string TakeArguments() const {
    const std::string report = GetPath() + ".started";
    for (const DWORD begin = GetTickCount(); !std::filesystem::exists(report); Sleep(10))
      if (GetTickCount() - begin > patience) return "(not started)";
    std::string arguments;
    std::getline(std::ifstream(report), arguments);
    std::filesystem::remove(report);
    return arguments;
  }

 private:
  std::string m_folder;
};
