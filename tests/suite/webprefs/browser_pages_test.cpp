// The pages of browser settings in a settings window.
#include "platform/shell/shell.h"
#include "suite/webprefs/browser.h"
#include "suite/webprefs/resource.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/prefskit/stand_in_program.h"

using namespace platform::test;

namespace {

constexpr char profile[] = "ann";

// Prepares the profile "ann" in the registry before each test. The settings window and the tests'
// own CBrowser objects then meet only through what is stored there.
class BrowserPages : public SettingsWindowTest {
 protected:
  BrowserPages() {
    // Set before the programs are put in place, as the tests look for IEXPLORE.EXE in this folder.
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\My Programs"));
    installStandIn("BROWSER.EXE");
    installStandIn("IEXPLORE.EXE");
    CBrowser browser;
    browser.SetName(profile);
    browser.SetClient(0);
    // A size that has to be mended: the page shows "Medium" for 5, and applying it stores
    // fontMedium.
    browser.SetFontSize(static_cast<CBrowser::FontSize>(5));
    // No test enters anything for the proxy, so it has to come through applying the pages
    // unchanged.
    browser.SetProxyAddress("proxy.isp.example");
    browser.Save();
  }
};

TEST_F(BrowserPages, KeepWhatTheyDontShowAndMendWhatCanNotBe) {
  SettingsWindow("webprefs.dll", profile, [](SettingsWindow& window) {
    EXPECT_STREQ(window.ComponentName(), "Browser");
    window.SavePicture("browser-settings-0");
    EXPECT_STREQ(window.Text(IDC_FONT_SIZE), "Medium");
    // The box is checked at first, so the click switches the pictures off and marks the window as
    // modified.
    window.Click(IDC_SHOW_PICTURES);
    EXPECT_TRUE(window.IsModified());
    // It frees the temporary CWnd objects, so a page that had kept a pointer to one would fail on
    // the next use.
    CWnd::DeleteTempMap();  // as a program does when it rests
    EXPECT_EQ(window.Tabs().ActivatePage(1), 0);
    window.SavePicture("browser-settings-1");
    window.Type(IDC_HOME_PAGE, "my garden");
    answerBox("Please enter the address of a page");
    EXPECT_FALSE(window.Applies());
    window.Type(IDC_HOME_PAGE, " www.ann.example ");
    EXPECT_TRUE(window.Applies());
  });
  CBrowser browser;
  browser.Load(profile);
  EXPECT_EQ(browser.GetFontSize(), CBrowser::fontMedium);
  EXPECT_FALSE(browser.GetShowPictures());
  EXPECT_STREQ(browser.GetClient(TRUE), "Quorvanta Browser");
  EXPECT_STREQ(browser.GetHomePage(), "http://www.ann.example");
  EXPECT_STREQ(browser.GetProxyAddress(), "proxy.isp.example");
}

TEST_F(BrowserPages, AnotherBrowserMustExist) {
  SettingsWindow(
      "webprefs.dll", profile,
      [](SettingsWindow& window) {
        window.Choose(IDC_CLIENT, "* Other Browser");
        // The second page holds settings of the suite's own browser and is of no use for another
        // one.
        EXPECT_FALSE(window.Tabs().GetPage(1)->IsPageEnabled());
        // No path has been entered yet, so applying fails. With the path of an existing program it
        // succeeds, though another message comes up.
        answerBox("Please enter a valid path for the browser client.");
        EXPECT_FALSE(window.Applies());
        window.Type(IDC_OTHER_CLIENT, "C:\\My Programs\\IEXPLORE.EXE");
        answerBox("will not take effect until the next time you sign on");
        EXPECT_TRUE(window.Applies());
      },
      false);
  CBrowser browser;
  browser.Load(profile);
  EXPECT_STREQ(browser.GetClient(TRUE), "* Other Browser");
  EXPECT_STREQ(browser.GetOtherClientPath(), "C:\\My Programs\\IEXPLORE.EXE");
}

TEST_F(BrowserPages, TakeAProgramOfTheHostWhichThenOpensPages) {
  const StandInOfHost falkon;
  SettingsWindow("webprefs.dll", profile, [&](SettingsWindow& window) {
    window.Choose(IDC_CLIENT, "* Other Browser");
    window.Type(IDC_OTHER_CLIENT, falkon.GetPath().c_str());
    EXPECT_TRUE(window.Applies());
  });
  // Two ways must lead to the chosen program with the address unchanged: opening it through the
  // shell here, and LaunchDefaultBrowser on a newly loaded profile below.
  ShellExecute(HWND(), "open", "http://www.ann.example/", nullptr, nullptr, SW_SHOWNORMAL);
  EXPECT_EQ(falkon.TakeArguments(), "http://www.ann.example/");
  CBrowser browser;
  browser.Load(profile);
  EXPECT_TRUE(browser.LaunchDefaultBrowser("http://www.ann.example/"));
  EXPECT_EQ(falkon.TakeArguments(), "http://www.ann.example/");
}

}  // namespace
