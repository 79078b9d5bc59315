/*
 * Starts helper programs through CreateProcess and WinExec and compares what they received and
 * gave back with what was passed in. The reporter writes its command line, folder, path, a
 * variable and its arguments to a text file, which readReport fetches, while run waits for a
 * program and returns its exit code. Variables set here belong to the whole test process and pass
 * on to the programs it starts.
 */
#include "platform/kernel/processes/processes.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <fstream>

#include "platform/kernel/kernel.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// The copied range ends one past the last backslash, so a file name can be appended directly:
// C:\a\b.exe gives C:\a\.
std::string programFolder() {
  char path[MAX_PATH];
  GetModuleFileName(nullptr, path, MAX_PATH);
  return std::string(path, std::strrchr(path, '\\') + 1);
}

std::vector<std::string> readReport(const std::string& path) {
  std::ifstream in(hostPath(path));
  std::vector<std::string> lines;
  for (std::string line; std::getline(in, line);) lines.push_back(line);
  return lines;
}

// Waits for the end and returns the exit code.
DWORD run(const std::string& commandLine, LPCSTR folder = nullptr) {
  PROCESS_INFORMATION information{};
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  if (!CreateProcess(nullptr, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr, folder,
                     &startup, &information)) {
    ADD_FAILURE() << "not started: " << GetLastError();
    return 0;
  }
  DWORD code = 0;
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(information.hProcess, 20000));
  GetExitCodeProcess(information.hProcess, &code);
  CloseHandle(information.hThread);
  CloseHandle(information.hProcess);
  return code;
}

// The reporter in a folder with blanks, as installers make them.
std::string installReporter() {
  CreateDirectory("C:\\My Tools", nullptr);
  CopyFile((programFolder() + "test-reporter.exe").c_str(), "C:\\My Tools\\report it.exe", FALSE);
  return "C:\\My Tools\\report it.exe";
}

}  // namespace

TEST(CommandLines, AreCutByTheUsualRules) {
  // Backslashes matter only before a quote: three and a quote give one backslash and a plain
  // quote, four and a quote give two and open a quoted part. Quotes may open inside a word, so d"e
  // f"g is one argument. A doubled quote within quotes is a plain one, and an empty pair still
  // counts as an argument.
  const struct {
    const char* line;
    std::vector<std::string> arguments;
  } cases[] = {{R"(a  b	c)", {"a", "b", "c"}},
               {R"("C:\x y\a.exe" /F)", {"C:\\x y\\a.exe", "/F"}},
               {R"(/B"C:\x y\m.eml")", {"/BC:\\x y\\m.eml"}},
               {R"(a\\b d"e f"g h)", {"a\\\\b", "de fg", "h"}},
               {R"(a\\\"b c d)", {"a\\\"b", "c", "d"}},
               {R"(a\\\\"b c" d e)", {"a\\\\b c", "d", "e"}},
               {R"("she said ""no""" "")", {"she said \"no\"", ""}},
               {"  ", {}}};
  for (const auto& [line, arguments] : cases) EXPECT_EQ(arguments, splitCommandLine(line)) << line;
}

TEST(Processes, AnUnquotedPathMayHoldBlanks) {
  const std::string program = installReporter();
  SetEnvironmentVariable("FLAVOUR", "lemon");
  // Without quotes the program's name could end at several blanks, the shortest reading being
  // C:\My, so the search has to go on to the full name. The reported line has that name in quotes
  // but keeps the double blank after the first argument.
  EXPECT_EQ(7u, run(program + R"( C:\report.txt  /U"C:\a b" 7)", "C:\\My Tools"));
  EXPECT_THAT(readReport("C:\\report.txt"),
              ElementsAre(R"("C:\My Tools\report it.exe" C:\report.txt  /U"C:\a b" 7)",
                          "C:\\My Tools", program, "lemon", "C:\\report.txt", "/UC:\\a b", "7"));
}

TEST(Processes, AreSearchedInTheCallersPath) {
  installReporter();
  STARTUPINFO startup{};
  EXPECT_FALSE(CreateProcess(nullptr, "\"report it\" C:\\report.txt 3", nullptr, nullptr, FALSE, 0,
                             nullptr, nullptr, &startup, nullptr));
  EXPECT_EQ(ERROR_FILE_NOT_FOUND, GetLastError());
  // The first entry doesn't exist and the second ends in a backslash. The search must cope with
  // both and add the .exe that the command line leaves out.
  SetEnvironmentVariable("PATH", "C:\\Nowhere;C:\\My Tools\\");
  EXPECT_EQ(3u, run("\"report it\" C:\\report.txt 3"));
}

TEST(Processes, WinMainGetsItsArgumentsAndGivesAWideCode) {
  STARTUPINFO startup{};
  startup.dwFlags = STARTF_USESHOWWINDOW;
  startup.wShowWindow = 7;
  PROCESS_INFORMATION information{};
  const std::string program = programFolder() + "TEST-WINDOW.EXE";
  ASSERT_TRUE(CreateProcess(program.c_str(), "window.exe /F  \"My Profile\"", nullptr, nullptr,
                            FALSE, 0, nullptr, nullptr, &startup, &information));
  WaitForSingleObject(information.hProcess, 20000);
  DWORD code = 0;
  GetExitCodeProcess(information.hProcess, &code);
  // A host's wait status carries only eight bits, so the full code needs another way back. Its low
  // word is the 7 from wShowWindow, which counts only with STARTF_USESHOWWINDOW.
  EXPECT_EQ(0x12340007u, code);
}

TEST(Processes, AreListedWithTheirNamesAndCanBeEnded) {
  PROCESS_INFORMATION information{};
  STARTUPINFO startup{};
  ASSERT_TRUE(CreateProcess(nullptr, "test-window wait", nullptr, nullptr, FALSE, 0, nullptr,
                            nullptr, &startup, &information));
  // dwSize must be set before Process32First, which fails otherwise. Each call takes a new
  // snapshot, so the second one shows the list after the end.
  const auto listed = [] {
    std::vector<std::string> names;
    const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
    PROCESSENTRY32 entry{};
    entry.dwSize = sizeof entry;
    for (BOOL more = Process32First(snapshot, &entry); more; more = Process32Next(snapshot, &entry))
      names.push_back(entry.szExeFile);
    CloseHandle(snapshot);
    return names;
  };
  EXPECT_THAT(listed(), ElementsAre("kernel-test", "test-window.exe"));
  const HANDLE opened = OpenProcess(PROCESS_TERMINATE, FALSE, information.dwProcessId);
  DWORD code = 0;
  GetExitCodeProcess(opened, &code);
  EXPECT_EQ(STILL_ACTIVE, code);
  EXPECT_TRUE(TerminateProcess(opened, 77));
  EXPECT_EQ(WAIT_OBJECT_0, WaitForSingleObject(information.hProcess, 20000));
  GetExitCodeProcess(information.hProcess, &code);
  EXPECT_EQ(77u, code);
  EXPECT_THAT(listed(), ElementsAre("kernel-test"));
}

TEST(Processes, ProgramsOfTheHostGetHostPaths) {
  // The script writes its first argument into the file named by its second. Both must arrive as
  // host paths, the first in the stored small letters, the second although that file doesn't exist
  // yet.
  std::ofstream(hostPath("C:\\show")) << "#!/bin/sh\nprintf %s \"$1\" > \"$2\"\n";
  chmod(hostPath("C:\\show").c_str(), 0700);
  std::ofstream(hostPath("C:\\letter.txt")) << "Hello";
  run("C:\\show C:\\LETTER.TXT C:\\out.txt");
  EXPECT_THAT(readReport("C:\\out.txt"), ElementsAre(hostPath("C:\\letter.txt")));
}

// As the host's file manager and its links open a file.
TEST(Processes, GetOwnPathsFromTheHost) {
  const std::string program = hostPath(programFolder() + "test-reporter.exe");
  std::ofstream(hostPath("C:\\my page.html")) << "Hello";
  std::string address = "file://" + hostPath("C:\\my page.html");
  address.replace(address.find("my page"), 7, "my%20page");
  // The host's shell starts the program here, and the single quotes keep it from touching
  // backslashes and blanks. The exit code isn't compared; -1 means that no child could be started.
  EXPECT_NE(-1, std::system(("'" + program + "' 'C:\\report.txt' '" + address + "' 7").c_str()));
  EXPECT_THAT(readReport("C:\\report.txt"), testing::Contains(testing::HasSubstr("\"C:\\my page.html\"")));
}

TEST(Processes, WhatIsNoProgramIsRefused) {
  std::ofstream(hostPath("C:\\letter.exe")) << "Dear Sir";
  // WinExec reports success by a value above 31; a smaller one is the error itself, as the last
  // two calls show.
  EXPECT_LE(WinExec("C:\\letter.exe", 1), 31u);
  EXPECT_EQ(ERROR_BAD_EXE_FORMAT, GetLastError());
  EXPECT_EQ(ERROR_FILE_NOT_FOUND, WinExec("nothing.exe", 1));
  EXPECT_EQ(ERROR_PATH_NOT_FOUND, WinExec("C:\\Nowhere\\nothing.exe", 1));
}

TEST(Restart, IsOnlyRecorded) {
  EXPECT_FALSE(restartRequest().requested);
  EXPECT_TRUE(ExitWindowsEx(EWX_REBOOT, 0));
  EXPECT_EQ(EWX_REBOOT, restartRequest().flags);
  // This handler refuses the end of the session, and EWX_FORCE doesn't override it. The earlier
  // request is cleared first, so the last line proves that the refused call recorded nothing.
  setSessionEnd([](UINT) { return false; });
  clearRestartRequest();
  EXPECT_FALSE(ExitWindowsEx(EWX_REBOOT | EWX_FORCE, 0));
  EXPECT_FALSE(restartRequest().requested);
}
