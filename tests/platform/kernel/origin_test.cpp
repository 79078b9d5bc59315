// Programs and libraries that a stranger has brought onto the disk.
#include "platform/kernel/files/origin.h"

#include <gmock/gmock.h>

#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/kernel.h"
#include "tests/platform/kernel/file_helpers.h"

using namespace platform;

namespace {

// Adding one to the last backslash keeps it in the result: for a program C:\A\b.exe and the name
// c.dll this gives C:\A\c.dll.
std::string beside(const char* name) {
  char path[MAX_PATH];
  GetModuleFileName(nullptr, path, MAX_PATH);
  return std::string(path, std::strrchr(path, '\\') + 1) + name;
}

// As a browser, a web-space client or a mail program writes it.
void receive(const std::string& content, const std::string& path) {
  // An earlier round may have left the file read-only, which would keep it from being deleted.
  // Both results are ignored, since the file may not exist yet.
  SetFileAttributes(path.c_str(), FILE_ATTRIBUTE_NORMAL);
  DeleteFile(path.c_str());
  // The first parameter is the path of the file to take the bytes from, not the bytes themselves.
  ASSERT_TRUE(writeText(path, readText(content)));
  markFileFromOutside(path);
}

// 0 for one that has run, else the error.
DWORD errorOfStarting(const char* program, const std::string& commandLine) {
  PROCESS_INFORMATION process{};
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  if (!CreateProcess(program, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                     &startup, &process))
    return GetLastError();
  // Waiting keeps a started program from outliving the call and meeting the files of a later step.
  WaitForSingleObject(process.hProcess, INFINITE);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return 0;
}

// The folder in which somebody has just saved a file is the current one.
TEST(CurrentFolder, IsNeverSearchedForCode) {
  CreateDirectory("C:\\Downloads", nullptr);
  ASSERT_TRUE(CopyFile(beside("test-ink.dll").c_str(), "C:\\Downloads\\tipshow.dll", FALSE));
  ASSERT_TRUE(CopyFile(beside("test-reporter.exe").c_str(), "C:\\Downloads\\rundll32.exe", FALSE));
  ASSERT_TRUE(SetCurrentDirectory("C:\\Downloads"));
  // Each value leads to the current folder in its own way: an empty path, a dot, empty entries
  // between semicolons, a relative name, or a drive without a folder.
  for (const char* const path : {"", ".", ";;", "Downloads;.\\;C:"}) {
    SetEnvironmentVariable("PATH", path);
    for (const char* const name : {"tipshow", "tipshow.dll", "TIPSHOW.DLL"})
      EXPECT_FALSE(LoadLibrary(name)) << name << " with " << path;
    // The program's name must be taken out of quotes and parted from its arguments before the
    // search, and the search must still fail.
    for (const char* const name : {"rundll32", "rundll32.exe", "\"rundll32\"", "rundll32.exe /x"})
      EXPECT_EQ(errorOfStarting(nullptr, name), ERROR_FILE_NOT_FOUND) << name << " with " << path;
    EXPECT_EQ(errorOfStarting("rundll32.exe", ""), ERROR_FILE_NOT_FOUND) << path;
    EXPECT_EQ(WinExec("rundll32", 1), ERROR_FILE_NOT_FOUND) << path;
  }
  // The full path does start the same file, so the failures above come from the search and not
  // from a copy that can't run.
  EXPECT_EQ(errorOfStarting(nullptr, "C:\\Downloads\\rundll32.exe C:\\report.txt 0"), 0u);
}

TEST(FilesFromOutside, DontRunHoweverTheyAreCarriedAround) {
  // The move to another disk and back needs this second drive.
  defineDrive({.letter = 'E'});
  CreateDirectory("C:\\In", nullptr);
  const struct {
    const char* what;
    std::function<BOOL(const char* from, const char* to)> carry;
  } ways[] = {
      {"copied", [](auto from, auto to) { return CopyFile(from, to, FALSE); }},
      {"copied over a program",
       [](auto from, auto to) {
         // A program that may run stands at the target first, so its permission must not pass to
         // the content copied over it.
         return CopyFile(beside("test-reporter.exe").c_str(), to, FALSE) &&
                CopyFile(from, to, FALSE);
       }},
      {"put in the place of a program",
       [](auto from, auto to) {
         return CopyFile(beside("test-reporter.exe").c_str(), to, FALSE) && replaceFile(from, to);
       }},
      {"moved", MoveFile},
      {"moved to another disk and back",
       [](auto from, auto to) {
         // Between drives a move is a copy followed by a deletion, so the mark has to survive two
         // copies.
         return MoveFileEx(from, "E:\\x", MOVEFILE_COPY_ALLOWED) &&
                MoveFileEx("E:\\x", to, MOVEFILE_COPY_ALLOWED);
       }},
      {"made read-only",
       [](auto from, auto to) {
         return SetFileAttributes(from, FILE_ATTRIBUTE_READONLY) && CopyFile(from, to, FALSE);
       }},
  };
  for (const auto& [what, carry] : ways) {
    SCOPED_TRACE(what);
    for (const char* const file : {"C:\\In\\tool.exe", "C:\\In\\ink.dll"}) {
      // Removes what the previous way left, which may be read-only. In the first round there is
      // nothing to remove and the failure doesn't matter.
      SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
      DeleteFile(file);
    }
    receive(beside("test-reporter.exe"), "C:\\new.exe");
    ASSERT_TRUE(carry("C:\\new.exe", "C:\\In\\tool.exe")) << GetLastError();
    EXPECT_EQ(errorOfStarting(nullptr, "C:\\In\\tool.exe C:\\report.txt 0"), ERROR_ACCESS_DENIED);
    receive(beside("test-ink.dll"), "C:\\new.exe");
    ASSERT_TRUE(carry("C:\\new.exe", "C:\\In\\ink.dll")) << GetLastError();
    EXPECT_FALSE(LoadLibrary("C:\\In\\ink.dll"));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
  }
}

TEST(FilesFromOutside, RunOnceAnInstallationHasBroughtThem) {
  receive(beside("test-reporter.exe"), "C:\\tool.exe");
  receive(beside("test-ink.dll"), "C:\\ink.dll");
  // The files are marked exactly as in the test above; this call alone makes the difference.
  for (const char* const file : {"C:\\tool.exe", "C:\\ink.dll"}) allowFileToRun(file);
  EXPECT_EQ(errorOfStarting(nullptr, "C:\\tool.exe C:\\report.txt 0"), 0u);
  EXPECT_TRUE(LoadLibrary("C:\\ink.dll"));
  // A letter doesn't become a program by that.
  writeText("C:\\letter", "#!/bin/sh\n");
  // The text begins like a script of the host, yet permission to run doesn't replace the check of
  // the format.
  allowFileToRun("C:\\letter");
  EXPECT_EQ(errorOfStarting(nullptr, "C:\\letter"), ERROR_BAD_EXE_FORMAT);
}

}  // namespace
