#include "suite/profilestore/webmail_cookies.h"

#include "platform/internet/cookies.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/profilestore/profile.h"
#include "tests/suite/cipherkit/registration_server.h"

namespace {

constexpr char webMail[] = "https://mail.isp.example/in";

// The value of a cookie that the web mail gets; empty: it gets none.
std::string cookieValue(const std::string& name) {
  char text[4000] = {};
  DWORD size = sizeof text;
  InternetGetCookie(webMail, name.c_str(), text, &size);
  return *text ? text + name.size() + 1 : "";
}

void writeSetting(LPCSTR key, LPCSTR name, LPCSTR value) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  registry.SetValue(name, value);
}

TEST(WebMailCookies, SignTheAccountOnInEveryBrowser) {
  RegistrationServer::tellSuite();
  CProfile profile;
  profile.SetSTR(CProfile::EmailAddress, "ann@isp.example");
  profile.Save("Ann");
  EXPECT_TRUE(QvaCookieFound("Ann", FALSE));  // no web mail, nothing to do
  writeSetting("SOFTWARE\\Quorvanta Network\\5.0", "WebMailURL", webMail);
  WriteCookies("Ann", FALSE, FALSE);
  EXPECT_FALSE(QvaCookieFound("Ann", FALSE));  // no password

  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  profile.Save();
  writeSetting("SOFTWARE\\Netscape\\Netscape Navigator\\Users\\ann", "DirRoot", "C:\\");
  RewriteFile("C:\\cookies.txt",
              "# comment\nmail.isp.example\tFALSE\t/\tTRUE\t1\tQVAMAIL\told\nlast");
  WriteCookies("Ann", FALSE, FALSE);
  EXPECT_TRUE(QvaCookieFound("Ann", TRUE));
  profile.SetSTR(CProfile::EmailAddress, "bob@isp.example");
  profile.Save("Bob");
  EXPECT_TRUE(QvaCookieFound("Bob", FALSE));
  EXPECT_FALSE(QvaCookieFound("Bob", TRUE));

  const CString signOn(cookieValue("PSP20"));
  const int dot = signOn.Find('.');
  CString account;
  RegistrationServer::join(signOn.Left(dot))->Decrypt(signOn.Mid(dot + 1), account);
  EXPECT_STREQ(account, "ann@isp.example\ns3cret");

  const CString file = readFileContent("C:\\cookies.txt");
  EXPECT_EQ(file.Find("# comment\nlast\nmail.isp.example\tFALSE\t/\tTRUE\t"), 0);
  EXPECT_EQ(file.Right(30), "\tQVAMAIL\tYW5uQGlzcC5leGFtcGxl\n");
  EXPECT_EQ(file.Find("old"), -1);

  RemoveQvaMailCookies();
  EXPECT_EQ(cookieValue("PSP20") + cookieValue("QVAMAIL"), "");
  EXPECT_FALSE(QvaCookieFound("Ann", FALSE));
}

TEST(WebMailCookies, AreKeptWithTheProfileToo) {
  writeSetting("SOFTWARE\\Quorvanta Network\\5.0", "InstallDir", "C:\\Quorvanta");
  writeSetting("SOFTWARE\\Quorvanta Network\\5.0", "WebMailURL", webMail);
  CProfile profile;
  profile.SetSTR(CProfile::EmailAddress, "ann@isp.example");
  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  ASSERT_EQ(profile.Save("Ann"), 0);
  const CString cookies = "C:\\Documents and Settings\\User\\Cookies\\";
  RewriteFile(cookies + "ann@mail.isp.example[1].txt", "web mail");
  RewriteFile(cookies + "ann@shop.example[1].txt", "shop");
  for (const bool copy : {false, true}) {
    WriteCookies("Ann", FALSE, copy);
    const CString copies = "C:\\Quorvanta\\Ann\\Cookies\\";
    EXPECT_EQ(FileExists(copies + "ann@mail.isp.example[1].txt") != FALSE, copy);
    EXPECT_FALSE(FileExists(copies + "ann@shop.example[1].txt"));
  }
}

}  // namespace
