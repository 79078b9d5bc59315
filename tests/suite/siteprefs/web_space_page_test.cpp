// The page of web-space settings in a settings window.
#include "suite/siteprefs/ftp.h"
#include "suite/siteprefs/resource.h"
#include "tests/suite/prefskit/settings_window.h"

namespace {

class WebSpacePage : public SettingsWindowTest {};

TEST_F(WebSpacePage, TakesBackNothingThatAConnectionNeeds) {
  CProfile ann;
  ann.SetSTR(CProfile::FtpUserName, "ann");
  ann.Save("ann");
  SettingsWindow("siteprefs.dll", "ann", [](SettingsWindow& window) {
    EXPECT_STREQ(window.ComponentName(), "WebSpace");
    window.SavePicture("web-space-settings");
    // There is no password yet, and nobody has to have one.
    window.Click(IDC_AUTO_CONNECT);
    EXPECT_TRUE(window.Applies());
    window.Type(IDC_PASSWORD, "other");
    window.Type(IDC_SERVER, "ftp.isp.example");
    EXPECT_TRUE(window.Applies());
    window.Type(IDC_PASSWORD, "");
    answerBox("valid password");
    EXPECT_FALSE(window.Applies());
    window.Type(IDC_PASSWORD, " s3cret ");
    window.Type(IDC_SERVER, "");
    answerBox("valid server address");
    EXPECT_FALSE(window.Applies());
    window.Type(IDC_SERVER, "ftp.isp.example");
    EXPECT_TRUE(window.Applies());
    EXPECT_FALSE(window.Control(IDC_AUTO_CONNECT).SendMessage(BM_GETCHECK));
    window.Click(IDC_RESTORE_DEFAULTS);
    EXPECT_TRUE(window.Control(IDC_AUTO_CONNECT).SendMessage(BM_GETCHECK));
  });
  CFtp ftp;
  EXPECT_EQ(ftp.Load("ann"), 0);
  EXPECT_STREQ(ftp.GetPassword(), " s3cret ");
  EXPECT_STREQ(ftp.GetFTPServer(), "ftp.isp.example");
}

// Those who could shut him out are gone.
TEST_F(WebSpacePage, LetsTheLastProfileInAgain) {
  CProfile().Save("ann");
  CFtp ftp;
  ftp.Load("ann");
  ftp.SetRestrictFTP(TRUE);
  ASSERT_EQ(ftp.Save("ann"), 0);
  SettingsWindow("siteprefs.dll", "ann", [](SettingsWindow& window) {
    window.Click(IDC_RESTRICT);
    EXPECT_TRUE(window.Applies());
  });
  ftp.Load("ann");
  EXPECT_FALSE(ftp.GetRestrictFTP());
}

}  // namespace
