#include "suite/webprefs/browser.h"

#include <gmock/gmock.h>

#include "platform/shell/opening.h"
#include "suite/provider/provider.h"
#include "tests/suite/prefskit/stand_in_program.h"

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
constexpr char browserKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\ann\\Browser";
// MakeDefaultBrowser writes the command here, and GetDefaultBrowserName tells from it which
// browser is the system's.
constexpr char httpClass[] = "SOFTWARE\\Classes\\http\\shell\\open\\command";

// Reads the unnamed value of a class. The name may go on to a subkey, as in ".htm\DefaultIcon".
CString classOf(const char* extension) {
  return basekit::readText(HKEY_LOCAL_MACHINE, CString("SOFTWARE\\Classes\\") + extension, "");
}

TEST(BrowserSettings, ComeBackAsTheyWereSaved) {
  CBrowser browser;
  // Returns 1 for a profile without stored settings, but leaves the object usable with its
  // defaults; 0 means that settings were found.
  EXPECT_EQ(browser.Load("ann"), 1);
  EXPECT_EQ(browser.GetFontSize(), CBrowser::fontMedium);
  browser.SetClient("Netscape");
  browser.SetFontSize(CBrowser::fontLarge);
  browser.SetShowPictures(FALSE);
  browser.SetHomePage("");
  ASSERT_EQ(browser.Save(), 0);
  // SpecialSave stores the tool bar but not the text size: after loading, the bar is hidden while
  // the size is still the large one from Save, not the small one set here.
  browser.SetShowToolbar(FALSE);
  browser.SetFontSize(CBrowser::fontSmall);
  ASSERT_EQ(browser.SpecialSave(), 0);

  CBrowser loaded;
  ASSERT_EQ(loaded.Load("ann"), 0);
  EXPECT_STREQ(loaded.GetClient(TRUE), "Netscape");
  EXPECT_EQ(loaded.GetFontSize(), CBrowser::fontLarge);
  EXPECT_FALSE(loaded.GetShowPictures());
  EXPECT_FALSE(loaded.GetShowToolbar());
  // The empty home page saved above comes back as the provider's start page.
  EXPECT_STREQ(loaded.GetHomePage(), provider::startPage);
}

TEST(BrowserSettings, KeepWhatAnotherWindowHasChangedMeanwhile) {
  CBrowser().Save("ann");
  // Both objects load the same state, so each is out of date as soon as the other saves.
  CBrowser page, window;
  ASSERT_EQ(page.Load("ann"), 0);
  ASSERT_EQ(window.Load("ann"), 0);
  window.SetShowToolbar(FALSE);
  window.SpecialSave();
  page.SetShowPictures(FALSE);
  // This object still holds the tool bar's value from before the other's change. Save must write
  // only what was changed here, or the bar would come back.
  ASSERT_EQ(page.Save(), 0);
  ASSERT_EQ(window.Load("ann"), 0);
  EXPECT_FALSE(window.GetShowToolbar());
  EXPECT_FALSE(window.GetShowPictures());
}

TEST(BrowserSettings, TakeOverTheChoiceAndHomePageOfEarlierVersions) {
  // Earlier versions kept the choice as a number, and 2 stands for "* Other Browser". The home
  // page was kept one level higher, in the profile's own key.
  basekit::writeValue(HKEY_LOCAL_MACHINE, browserKey, "Client", 2);
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(profilesKey) + "\\ann", "HomePage",
                      CString("http://ann.example/"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, profilesKey, "Default", CString("ann"));
  // Without Load, the object takes the home page of the profile that "Default" names.
  EXPECT_STREQ(CBrowser().GetHomePage(), "http://ann.example/");
  CBrowser browser;
  ASSERT_EQ(browser.Load("ann"), 0);
  EXPECT_STREQ(browser.GetClient(TRUE), "* Other Browser");
  ASSERT_EQ(browser.Save(), 0);
  // Saving has replaced the old number: reading it now yields the fallback 99.
  EXPECT_EQ(basekit::readNumber(browserKey, "Client", 99), 99u);
}

TEST(Browser, BecomesTheOneOfTheSystem) {
  const CString explorer = installStandIn("IEXPLORE.EXE");
  const CString other = installStandIn("other.exe");
  CBrowser browser;
  browser.SetClient("Internet Explorer");
  browser.MakeDefaultBrowser();
  // The path is quoted because it may contain blanks; the option follows outside the quotes.
  EXPECT_STREQ(basekit::readText(HKEY_LOCAL_MACHINE, httpClass, ""),
               "\"" + explorer + "\" -nohome");
  EXPECT_STREQ(CBrowser::GetDefaultBrowserName(), "Internet Explorer");
  EXPECT_STREQ(classOf(".htm"), "http");
  EXPECT_STREQ(classOf(".htm\\DefaultIcon"), explorer + ",1");

  browser.SetClient("* Other Browser");
  browser.SetOtherClientPath(other);
  browser.MakeDefaultBrowser();
  // A program chosen by its path has no known name, hence the null pointer. The class of .htm
  // stays "http", so pages follow whatever command stands there.
  EXPECT_EQ(CBrowser::GetDefaultBrowserName(), nullptr);
  EXPECT_STREQ(classOf(".htm"), "http");
}

TEST(Browser, StartsAfterConnectingWhenItIsWanted) {
  const CString own = installStandIn("BROWSER.EXE");
  basekit::writeValue(HKEY_LOCAL_MACHINE, httpClass, "", own + " %1");
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Internet Explorer", "Version",
                      CString("5.50"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Quorvanta Network\\5.0", "BrowserClient",
                      own + " /home");
  CBrowser browser;
  // Without a profile name nothing can be applied, and the result is 1.
  EXPECT_EQ(browser.ApplySettings(0, nullptr), 1);
  browser.SetName("ann");
  EXPECT_TRUE(browser.IsQuorvantaClientUsed());
  // The quotation mark in the address becomes %22, so it can't end the argument early. " /x" stays
  // part of the address instead of turning into an option, and the program gets exactly two
  // arguments.
  EXPECT_EQ(browser.ApplySettings(0, "http://a.example/?q=\" /x"), 0);
  EXPECT_EQ(takeStartArguments(), "</F><http://a.example/?q=%22 /x>");
  browser.SetLaunchDefBrowser(FALSE);
  // launchAlways outweighs the setting that was just switched off. Without an address, only the
  // option is passed.
  EXPECT_EQ(browser.ApplySettings(CBrowser::launchAlways, nullptr), 0);
  EXPECT_EQ(takeStartArguments(), "</F>");
  browser.SetLaunchDefBrowser(TRUE);
  // The reverse case: dontLaunch outweighs the setting that asks for a start, and the result is
  // still 0.
  EXPECT_EQ(browser.ApplySettings(CBrowser::dontLaunch, nullptr), 0);
  EXPECT_FALSE(FileExists("C:\\started.ini"));
}

// No program of this desktop is registered for web pages.
TEST(Browser, CanBeTheHosts) {
  std::vector<std::string> opened;
  platform::setHostOpener([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  CBrowser browser;
  browser.SetName("ann");
  browser.SetHomePage("http://start.example/");
  EXPECT_TRUE(browser.LaunchDefaultBrowser("http://a.example/"));
  // An empty address stands for the home page, as the second entry of the list shows.
  EXPECT_TRUE(browser.LaunchDefaultBrowser(""));
  EXPECT_THAT(opened, testing::ElementsAre("http://a.example/", "http://start.example/"));
  // Also replaces the opener that refers to the local list, which would otherwise outlive it.
  platform::setHostOpener([](const std::string&) { return false; });
  EXPECT_FALSE(browser.LaunchDefaultBrowser("")) << "there is none";
}

TEST(Browser, DoesntComeBackInPlaceOfTheOneThatWasChosenSince) {
  installStandIn("IEXPLORE.EXE");
  CBrowser browser;
  browser.SetName("ann");
  browser.SetClient("Internet Explorer");
  // Makes Internet Explorer the system's browser without starting it.
  browser.ApplySettings(CBrowser::dontLaunch, nullptr);
  EXPECT_STREQ(CBrowser::GetDefaultBrowserName(), "Internet Explorer");
  // Another program has registered itself in the meantime. Applying the same unchanged settings
  // again must leave it there, and the name is then told from NETSCAPE.EXE in the command.
  basekit::writeValue(HKEY_LOCAL_MACHINE, httpClass, "", CString("C:\\Other\\NETSCAPE.EXE"));
  browser.ApplySettings(CBrowser::dontLaunch, nullptr);
  EXPECT_STREQ(CBrowser::GetDefaultBrowserName(), "Netscape");
}

}  // namespace
