/*
 * Checks how basekit adapts to the Windows version, the user's rights and the system functions at
 * hand, on a simulated system whose state each test sets first. It also covers the registry keys
 * that programs share and the two ways of replacing files at the next start: pending renames on
 * Windows 2000, and lists in ini files on Windows 98. The tests act through basekit's functions
 * and then read the registry, files or recorded windows to see the effect.
 */
#include "suite/basekit/windows_system.h"

#include "platform/kernel/kernel.h"
#include "platform/registry/security.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/files/next_start.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/shared_keys.h"
#include "tests/suite/basekit/support.h"
#include "tests/support/second_program.h"

namespace {

using platform::WindowsVersion;

// Windows Me counts as Windows 98 too, so code that must tell them apart has to ask IsWindowsMe as
// well. The number 0 stands for Windows 2000 and is no sign of failure.
TEST(WindowsVersions, AreToldApart) {
  constexpr struct {
    WindowsVersion version;
    int number;
    BOOL nt, is95, is98, isMe;
  } cases[] = {{WindowsVersion::Windows95, 1, FALSE, TRUE, FALSE, FALSE},
               {WindowsVersion::Windows98, 5, FALSE, FALSE, TRUE, FALSE},
               {WindowsVersion::WindowsMe, 6, FALSE, FALSE, TRUE, TRUE},
               {WindowsVersion::Windows2000, 0, TRUE, FALSE, FALSE, FALSE}};
  for (const auto& [version, number, nt, is95, is98, isMe] : cases) {
    platform::setWindowsVersion(version);
    EXPECT_EQ(GetWindowsVersion(), number);
    EXPECT_EQ(WindowsNT(), nt) << number;
    EXPECT_EQ(IsWin95(), is95) << number;
    EXPECT_EQ(IsWin98(), is98) << number;
    EXPECT_EQ(IsWindowsMe(), isMe) << number;
  }
}

TEST(Rights, AreExplainedUnlessQuiet) {
  EXPECT_TRUE(HasAdminRights(FALSE));
  platform::setAdministrator(false);
  EXPECT_FALSE(HasAdminRights(TRUE));
  EXPECT_TRUE(platform::test::opened().empty());
  // The answer is lined up before the call, because the call doesn't return until its box is
  // closed.
  platform::test::answer("administrative privileges", IDOK);
  EXPECT_FALSE(HasAdminRights(FALSE));
  ASSERT_EQ(platform::test::opened().size(), 1u);
  EXPECT_EQ(platform::test::opened()[0].title, "Quorvanta 5.0");
  // The user is still no administrator here. Windows 98 knows no such distinction, so the answer
  // is TRUE and no box is needed.
  platform::setWindowsVersion(WindowsVersion::Windows98);
  EXPECT_TRUE(HasAdminRights(FALSE));
}

TEST(Restart, NeedsThePrivilege) {
  // The privilege to shut down is obtained through ADVAPI32, so without that library the restart
  // is refused.
  platform::setSystemLibraryAbsent("ADVAPI32", true);
  EXPECT_FALSE(QVAExitWindowsEx(EWX_REBOOT));
  platform::setSystemLibraryAbsent("ADVAPI32", false);
  EXPECT_TRUE(QVAExitWindowsEx(EWX_REBOOT));
  EXPECT_TRUE(platform::restartRequest().requested);
}

TEST(SharedKeys, AreOpenToEveryone) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Shared\\a\\b");
  EXPECT_TRUE(CreateCommonKey("SOFTWARE\\Shared", HKEY_LOCAL_MACHINE, TRUE));
  // The rights were set on the parent, after this key had been made. Reading them here shows that
  // they reach existing keys two levels down.
  registry.OpenKey("SOFTWARE\\Shared\\a\\b");
  // One byte is too small for any descriptor; what counts is the size that comes back. The bare
  // header of a descriptor takes 20 bytes, so a larger size means that an access list follows it.
  BYTE descriptor[1];
  DWORD size = 0;
  registry.GetSecurity(DACL_SECURITY_INFORMATION, descriptor, size);
  EXPECT_GT(size, 20u) << "no access list";
  // The key still has a and a\b below it, so the deletion has to take subkeys along.
  EXPECT_EQ(QVARegDeleteKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Shared"), 0);
  EXPECT_FALSE(registry.OpenKey("SOFTWARE\\Shared"));
  platform::setSystemFunctionAbsent("ADVAPI32", "SetEntriesInAclA", true);
  EXPECT_FALSE(CreateCommonKey("SOFTWARE\\Shared", HKEY_LOCAL_MACHINE, TRUE));
}

TEST(SharedKeys, NameTheModuleOfAComponent) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  const CString components = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component\\";
  // A key whose name is no GUID; the search has to get past it to the next one.
  registry.CreateKey(components + "notes");
  registry.CreateKey(components + "{f1678322-E792-11D2-8596-0050041B9D8E}");
  registry.SetValue("Component", "C:\\Q\\postview.dll");
  // Written out, this is {F1678322-E792-11D2-8596-0050041B9D8E}. The key above begins with a small
  // f, so the match can't depend on case.
  const GUID mail{0xF1678322, 0xE792, 0x11D2, {0x85, 0x96, 0, 0x50, 4, 0x1B, 0x9D, 0x8E}};
  EXPECT_STREQ(FindModuleNameForComponentGUID(mail), "C:\\Q\\postview.dll");
  // An unknown component gives an empty string, not a null pointer.
  EXPECT_STREQ(FindModuleNameForComponentGUID(GUID{}), "");
}

TEST(NextStart, ReplacesAFileOnWindows2000) {
  writeFile("C:\\new.dll", "new");
  writeFile("C:\\old.dll", "old");
  EXPECT_TRUE(AddFileToWinInit("C:\\old.dll", "C:\\new.dll", nextStartBySystem));
  // The old content stays until the restart, which runPendingRenames plays; queuing alone changes
  // no file.
  EXPECT_EQ(readFile("C:\\old.dll"), "old");
  platform::runPendingRenames();
  EXPECT_EQ(readFile("C:\\old.dll"), "new");
}

TEST(NextStart, IsListedOnWindows98) {
  platform::setWindowsVersion(WindowsVersion::Windows98);
  char windows[MAX_PATH] = "";
  GetWindowsDirectory(windows, sizeof windows);
  const CString list = CString(windows) + "\\wininit.ini";
  writeFile("C:\\New.dll", "new");
  writeFile("C:\\Gone.dll", "x");
  writeFile(list, "[other]\r\nx=y\r\n[RENAME]\r\na=b\r\n");
  EXPECT_TRUE(AddFileToWinInit("C:\\Not there yet.dll", "C:\\New.dll", nextStartBySystem));
  EXPECT_TRUE(AddFileToWinInit(nullptr, "C:\\Gone.dll", nextStartBySystem));
  // New entries go directly below the section's heading, the latest first: gone.dll was queued
  // second and stands above the other, and a=b moves down. The heading is found whatever its case,
  // paths become lower case, a deletion is written as nul=, and the [other] section stays as it
  // was.
  EXPECT_EQ(readFile(list),
            "[other]\r\nx=y\r\n[RENAME]\r\nnul=c:\\gone.dll\r\n"
            "c:\\not there yet.dll=c:\\new.dll\r\na=b\r\n");
  EXPECT_TRUE(AddFileToWinInit(nullptr, "C:\\Gone.dll", nextStartByBootHelper));
  EXPECT_EQ(readFile(CString(windows) + "\\bootfix.ini"), "[Rename]\r\nnul=c:\\gone.dll\r\n");
  CRegistry registry;
  CString command;
  registry.Connect(HKEY_LOCAL_MACHINE);
  // The boot helper doesn't run by itself. Its command with the path of the list is entered here
  // for the next start.
  registry.OpenKey("Software\\Microsoft\\Windows\\CurrentVersion\\RunServicesOnce");
  EXPECT_TRUE(registry.GetValue("update", command));
  EXPECT_STREQ(command, CString("bootfix.EXE ") + windows + "\\bootfix.ini");
}

TEST(NextStart, TwoProgramsThatQueueAtOnceLoseNothing) {
  platform::setWindowsVersion(WindowsVersion::Windows98);
  const auto queue = [](const std::string& name) {
    for (int i = 0; i < 20; ++i) {
      const std::string file = "C:\\" + name + std::to_string(i);
      EXPECT_TRUE(AddFileToWinInit(nullptr, file.c_str(), nextStartBySystem));
    }
  };
  {
    // A thread of its own: the forked one still has the number that it had in this program.
    SecondProgram other([&](const auto& tell) {
      std::thread(queue, "other").join();
      // Told only after the thread has queued its twenty files, so the list is complete on that
      // side when the number arrives.
      tell(1);
    });
    queue("own");
    EXPECT_EQ(other.told(), 1u);
  }
  char windows[MAX_PATH] = "";
  GetWindowsDirectory(windows, sizeof windows);
  const std::string list = readFile(CString(windows) + "\\wininit.ini");
  // Twice 20 entries and the line of the heading make 41. If one program overwrote what the other
  // had just written, there would be fewer.
  EXPECT_EQ(std::count(list.begin(), list.end(), '\n'), 41);
}

TEST(NextStart, GivesWindowsItsLayoutBack) {
  char windows[MAX_PATH] = "";
  GetWindowsDirectory(windows, sizeof windows);
  const CString layout = CString(windows) + "\\INF\\LAYOUT.INF";
  writeFile(layout, "changed");
  writeFile("C:\\saved.inf", "original");
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0");
  registry.SetValue("SavedLINF", "C:\\saved.inf");
  {
    // While this reader denies writing, the layout can't be restored. The call must report that
    // and leave the file and the saved copy for a later try; the braces end the lock.
    const CFile reader(layout, CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_FALSE(CleanUpTemps());
  }
  EXPECT_EQ(readFile(layout), "changed");
  EXPECT_TRUE(CleanUpTemps());
  EXPECT_EQ(readFile(layout), "original");
  EXPECT_TRUE(CleanUpTemps());
}

}  // namespace
