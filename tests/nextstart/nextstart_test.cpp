/*
 * Checks what happens when the computer starts again: waiting renames are carried out, then the
 * commands in the registry's start lists run. The test fills the lists, asks for a restart and
 * calls nextStart(), which returns what it started and what failed. A small reporter program
 * serves as the command, and the file named in its arguments shows that it ran.
 */
#include "tools/nextstart/nextstart.h"

#include <gmock/gmock.h>

#include <fstream>

#include "platform/kernel/kernel.h"
#include "platform/registry/registry.h"

using testing::ElementsAre;

namespace {

std::string reporter() {
  char path[MAX_PATH];
  GetModuleFileName(nullptr, path, MAX_PATH);
  // The reporter lies beside the test program; the + 1 keeps the backslash.
  return std::string(path, std::strrchr(path, '\\') + 1) + "test-reporter.exe";
}

void setCommand(HKEY root, const std::string& list, const char* name, const std::string& command) {
  HKEY key;
  RegCreateKey(root, ("Software\\Microsoft\\Windows\\CurrentVersion\\" + list).c_str(), &key);
  // The size of a REG_SZ value includes its closing zero.
  RegSetValueEx(key, name, 0, REG_SZ, reinterpret_cast<const BYTE*>(command.c_str()),
                static_cast<DWORD>(command.size() + 1));
  RegCloseKey(key);
}

void write(const char* path, const char* text) { std::ofstream(platform::hostPath(path)) << text; }

bool exists(const char* path) { return GetFileAttributes(path) != INVALID_FILE_ATTRIBUTES; }

}  // namespace

TEST(NextStart, RenamesFilesThenRunsEachListInItsOrder) {
  write("C:\\new.txt", "new");
  write("C:\\old.txt", "old");
  MoveFileEx("C:\\new.txt", "C:\\old.txt", MOVEFILE_DELAY_UNTIL_REBOOT);
  const std::string run = reporter() + " C:\\run.txt 0", once = reporter() + " C:\\once.txt 0";
  setCommand(HKEY_CURRENT_USER, "Run", "always", run);
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "broken", "C:\\gone.exe /C");
  setCommand(HKEY_LOCAL_MACHINE, "RunOnce", "once", once);
  setCommand(HKEY_LOCAL_MACHINE, "RunServicesOnce", "service", once);
  ExitWindowsEx(EWX_REBOOT, 0);

  const platform::NextStart first = platform::nextStart();
  EXPECT_EQ(0, first.renamesLeft);
  EXPECT_FALSE(exists("C:\\new.txt"));
  EXPECT_TRUE(exists("C:\\once.txt"));
  // RunOnce comes before Run, although Run was filled first. The same command in RunServicesOnce
  // isn't started here, or it would be listed twice.
  EXPECT_THAT(first.started, ElementsAre(once, run));
  EXPECT_THAT(first.failed, ElementsAre("C:\\gone.exe /C"));
  EXPECT_FALSE(platform::restartRequest().requested);
  EXPECT_LT(GetTickCount(), 60000u);

  platform::setWindowsVersion(platform::WindowsVersion::Windows98);
  // The first start used up RunOnce, so this time the command comes from RunServicesOnce, which
  // had been left alone until now.
  EXPECT_THAT(platform::nextStart().started, ElementsAre(once, run));
}
