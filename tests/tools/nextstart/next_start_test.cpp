/*
 * Plays the start of the system that follows a restart: files waiting to be renamed, then the
 * commands in the registry's lists and the shortcuts in the startup folder. The commands run a
 * small reporter program, and the file it leaves shows that it ran. One test calls the start
 * directly and looks at its result. The others let a second program ask for it and end, then wait
 * for the reporter's file.
 */
#include "tools/nextstart/next_start.h"

#include <gmock/gmock.h>

#include <fstream>

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/registry/registry.h"
#include "platform/shell/shell.h"
#include "tests/support/other_program.h"
#include "tests/support/scratch_folder.h"

using testing::ElementsAre;

namespace {

// Keeps the path up to and including the last backslash, so the reporter is looked for beside this
// test program.
std::string reporter() {
  char path[MAX_PATH];
  GetModuleFileName(nullptr, path, MAX_PATH);
  return std::string(path, std::strrchr(path, '\\') + 1) + "test-reporter.exe";
}

void setCommand(HKEY root, const std::string& list, const char* name, const std::string& command) {
  HKEY key;
  RegCreateKey(root, ("Software\\Microsoft\\Windows\\CurrentVersion\\" + list).c_str(), &key);
  // The size of a REG_SZ value includes the closing null, hence the + 1.
  RegSetValueEx(key, name, 0, REG_SZ, reinterpret_cast<const BYTE*>(command.c_str()),
                static_cast<DWORD>(command.size() + 1));
  RegCloseKey(key);
}

std::string startupShortcut(const char* arguments) {
  char folder[MAX_PATH];
  // TRUE creates the startup folder if it isn't there yet.
  SHGetSpecialFolderPath(nullptr, folder, CSIDL_STARTUP, TRUE);
  const std::string file = std::string(folder) + "\\Toolbar.lnk";
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> place;
  link.CoCreateInstance(CLSID_ShellLink);
  link->SetPath(reporter().c_str());
  link->SetArguments(arguments);
  link.QueryInterface(&place);
  place->Save(CComBSTR(file.c_str()), TRUE);
  return file;
}

void write(const char* path, const char* text) { std::ofstream(platform::hostPath(path)) << text; }

bool exists(const char* path) { return GetFileAttributes(path) != INVALID_FILE_ATTRIBUTES; }

}  // namespace

TEST(NextStart, RenamesFilesThenRunsEachListInItsOrder) {
  write("C:\\new.txt", "new");
  write("C:\\old.txt", "old");
  // Only noted here; the move itself is left to the next start.
  MoveFileEx("C:\\new.txt", "C:\\old.txt", MOVEFILE_DELAY_UNTIL_REBOOT);
  const std::string run = reporter() + " C:\\run.txt 0", once = reporter() + " C:\\once.txt 0";
  setCommand(HKEY_CURRENT_USER, "Run", "always", run);
  // Names a program that doesn't exist. It must turn up among the failures without keeping the
  // commands after it from running.
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "broken", "C:\\gone.exe /C");
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "once", once);
  setCommand(HKEY_LOCAL_MACHINE, "RunServicesOnce", "service", once);
  const std::string toolbar = startupShortcut("C:\\bar.txt 0");
  ExitWindowsEx(EWX_REBOOT, 0);

  const platform::NextStart first = platform::nextStart();
  EXPECT_EQ(0, first.renamesLeft);
  EXPECT_FALSE(exists("C:\\new.txt"));
  EXPECT_TRUE(exists("C:\\once.txt"));
  // The same command stands in RunOnce and RunServicesOnce but is expected once, so this start
  // leaves the services' list alone.
  EXPECT_THAT(first.started, ElementsAre(once, run, toolbar));
  EXPECT_THAT(first.failed, ElementsAre("C:\\gone.exe /C"));
  EXPECT_FALSE(platform::restartRequest().requested);
  // The tick count begins anew with the start, so it is still below one minute.
  EXPECT_LT(GetTickCount(), 60000u);

  platform::setWindowsVersion(platform::WindowsVersion::Windows98);
  // RunOnce was used up by the first start. Under Windows 98 the command comes from
  // RunServicesOnce instead, while Run and the shortcut are there at every start.
  EXPECT_THAT(platform::nextStart().started, ElementsAre(once, run, toolbar));
}

// On a desktop of its own: asks for a restart and ends as its only program.
TEST(NextStart, DISABLED_AsksForARestart) {
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "once", reporter() + " C:\\once.txt 0");
  // The handle is never closed, so the mutex lasts until this program ends.
  ASSERT_TRUE(CreateMutex(nullptr, FALSE, "Q50_Setup_Mutex"));
  ExitWindowsEx(EWX_REBOOT, 0);
}

// The same, but the start that it is dies before its end.
TEST(NextStart, DISABLED_IsCutOff) {
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "once", reporter() + " C:\\once.txt 0");
  ASSERT_TRUE(CreateMutex(nullptr, FALSE, "Q50_Setup_Mutex"));
  platform::beginSystemStart();
}

// The parameter is the name of a disabled test above without its prefix: "IsCutOff" runs
// NextStart.DISABLED_IsCutOff in the other program.
class RestartedDesktop : public testing::TestWithParam<const char*> {};

TEST_P(RestartedDesktop, StartsWhenTheLastProgramHasEnded) {
  const ScratchFolder scratch("test");
  const std::string& session = scratch.path();
  {
    platform::setHostVariable("QUORVANTA_NEXT_START", "1");
    OtherProgram program(std::string("NextStart.DISABLED_") + GetParam(), session);
    EXPECT_EQ(program.end(), 0);
  }
  // The reporter runs after the other program has ended, so there is no process to wait for. The
  // test looks for its file every 5 milliseconds, for 30 seconds at most.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  // Drive C of the session is a plain folder, so this is the C:\once.txt of the command.
  const std::string told = session + "/drives/c/once.txt";
  while (!std::filesystem::exists(told) && std::chrono::steady_clock::now() < end)
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_TRUE(std::filesystem::exists(told));
}

INSTANTIATE_TEST_SUITE_P(NextStart, RestartedDesktop,
                         testing::Values("AsksForARestart", "IsCutOff"),
                         [](const auto& each) { return std::string(each.param); });
