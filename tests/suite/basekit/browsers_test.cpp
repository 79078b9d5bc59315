/*
 * Checks how installed browsers are recognised, set up, started and restored, and how mail cookies
 * are removed from Netscape's files. The tests describe the browsers by registry values and small
 * files, then look at results, launched scripts or rewritten files. The install engine is replaced
 * by a function that only records the script it is given.
 */
#include "suite/basekit/internet/browsers.h"

#include "platform/kernel/modules/modules.h"
#include "platform/shell/opening.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/registry_import.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char httpKey[] = "SOFTWARE\\Classes\\http\\shell\\open\\command";

void write(LPCSTR key, LPCSTR name, LPCSTR value) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  ASSERT_TRUE(registry.SetValue(name, value));
}

// Filled by install and never emptied, so the counts in the test run on from one call to the next.
std::vector<std::string> scripts;

int install(HWND, const char* script, int, void*) {
  scripts.push_back(script);
  return 0;
}

TEST(Browsers, AreKnownByTheirVersion) {
  constexpr char explorer[] = "Software\\Microsoft\\Internet Explorer";
  write(explorer, "Version", "5.50.4522.1800");
  // The decimal digits are taken over as hexadecimal ones: 5, 50 and 4522 become 05, 50 and 4522,
  // and the fourth part is dropped. With only three parts the result is 0, yet Internet Explorer 5
  // still counts as installed.
  EXPECT_EQ(GetIEVersion(), 0x05504522u);
  write(explorer, "Version", "5.50.4522");
  EXPECT_EQ(GetIEVersion(), 0u);
  EXPECT_TRUE(IsComponentInstalled(componentInternetExplorer5));
  // Version 4.7 belongs to the 4.5 group and not to the 4.0 group, and the language behind the
  // number does no harm.
  write("Software\\Netscape\\Netscape Navigator", "CurrentVersion", "4.7 (en)");
  EXPECT_TRUE(IsComponentInstalled(componentCommunicator45));
  EXPECT_FALSE(IsComponentInstalled(componentCommunicator40));
  EXPECT_FALSE(IsComponentInstalled(0xA002));
}

TEST(Browsers, AreSetUpByTheInstallEngine) {
  platform::setSystemLibraryAbsent("stagerun", true);
  write("SOFTWARE\\Quorvanta Network\\5.0", "InstallDir", "C:\\Q");
  write("Software\\Netscape\\Netscape Navigator", "CurrentVersion", "4.08");
  platform::registerSystemLibrary("stagerun", {platform::systemExport("Install", install)});
  platform::setSystemLibraryAbsent("stagerun", false);
  EXPECT_EQ(ReconfigureBrowsers(TRUE, selectNetscape), 0) << "nothing to ask without a script";
  CreateDirectoryPath("C:\\Q");
  for (const char* const script : {"C:\\Q\\reconfigns40.cfg", "C:\\Q\\reconfigie50.cfg"})
    RewriteFile(script, "");
  // With FALSE the script runs without a question. Version 4.08 leads to reconfigns40.cfg.
  EXPECT_EQ(ReconfigureBrowsers(FALSE, selectNetscape), 0);
  EXPECT_THAT(scripts, testing::ElementsAre("C:\\Q\\reconfigns40.cfg"));
  // With TRUE each browser is asked about. Only Netscape is agreed to, so the list grows by one,
  // from 1 to 2.
  platform::test::answer("configure Internet Explorer", IDNO);
  platform::test::answer("configure Netscape Communicator", IDYES);
  EXPECT_EQ(ReconfigureBrowsers(TRUE, selectNetscape | selectInternetExplorer), 0);
  EXPECT_EQ(scripts.size(), 2u);
}

TEST(DefaultBrowser, IsStartedWithoutItsArguments) {
  CString folder;
  GetModulePath(folder);
  CreateDirectoryPath("C:\\My Web");
  // The copy has spaces in both folder and name, so the quotes in the command must be respected to
  // find where the program ends and its arguments begin.
  EXPECT_EQ(FileCopy(folder + "\\test-surroundings.exe", "C:\\My Web\\my web.exe"), 0);
  EXPECT_TRUE(LaunchDefaultBrowser(TRUE));
  write(httpKey, "", "\"C:\\My Web\\my web.exe\" -home \"C:\\x\\y\"");
  EXPECT_TRUE(LaunchDefaultBrowser(FALSE));
  write(httpKey, "", "\"C:\\My Web\\none.exe\" %1");
  EXPECT_FALSE(LaunchDefaultBrowser(FALSE));
}

TEST(DefaultBrowser, CanBeBroughtBack) {
  CStringArray keys;
  keys.Add(CString(httpKey));
  keys.Add(CString("SOFTWARE\\Classes\\none"));
  // Neither key exists yet, so there is nothing to save. Further down one existing key is enough
  // for success, although the other is still missing.
  EXPECT_FALSE(CreateDefBrowserReg("PrevBrowser.reg", keys));
  constexpr char before[] = "\"C:\\My Web\\web.exe\" -page=%1";
  write(httpKey, "", before);
  EXPECT_TRUE(CreateDefBrowserReg("C:\\PrevBrowser.reg", keys));
  write(httpKey, "", "C:\\Q\\Browser.exe %1");
  EXPECT_TRUE(IsQ5browserDefault());
  EXPECT_FALSE(IsQ5mailclientDefault());
  // The import brings back the old command exactly, with its quotes, backslashes and percent sign.
  CRegistryImport().Import("C:\\PrevBrowser.reg", nullptr, nullptr);
  EXPECT_STREQ(GetDefaultBrowser(), before);
  EXPECT_FALSE(IsQ5browserDefault());
}

TEST(WebMailCookies, AreTakenOutOfNetscapesFiles) {
  constexpr char users[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Users\\";
  // A user without DirRoot yields no file. The other two roots differ in their final backslash,
  // but both lead to a path with just one.
  write(CString(users) + "new", "Mail", "none yet");
  write(CString(users) + "bob", "DirRoot", "C:\\Bob\\");
  write(CString(users) + "ann", "DirRoot", "C:\\Ann");
  CStringArray files;
  getNetscapeCookieFiles(files);
  EXPECT_THAT(textsOf(files), testing::ElementsAre("C:\\Bob\\cookies.txt", "C:\\Ann\\cookies.txt"));
  CreateDirectoryPath("C:\\Ann");
  // These lines must survive: PSP20 stands in a comment, and the cookie PSP only resembles the
  // wanted name. The two lines added below carry QVAMAIL and PSP20 in the name field and are
  // removed, even the last one without a line end. Bob's folder is not created here, so his
  // missing file must not stop the work on Ann's.
  const std::string others = "# comment\tPSP20\n.a.com\tTRUE\t/\tFALSE\t1\tPSP\tx\r\n";
  writeFile("C:\\Ann\\cookies.txt", others + "m.example\tFALSE\t/\tTRUE\t9\tQVAMAIL\tq\r\n" +
                                        "m.example\tFALSE\t/\tTRUE\t9\tPSP20\ty");
  RemoveQvaMailCookies();
  EXPECT_EQ(readFile("C:\\Ann\\cookies.txt"), others);
}

}  // namespace
