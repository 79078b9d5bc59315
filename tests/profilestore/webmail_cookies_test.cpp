/*
 * Checks that an account's sign-on to web mail is written as cookies both to the system's store
 * and to a Netscape cookie file. Two functions over a map stand in for the system's cookie calls,
 * so the test can read what was stored. The test adds the web mail address, the password and the
 * Netscape user one after another and asks after each stage whether the cookies are found. The
 * order matters, as each answer rests on the settings made so far.
 */
#include "suite/profilestore/webmail_cookies.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/profilestore/profile.h"
#include "tests/cipherkit/registration_server.h"

namespace {

// The system's store of cookies, as far as one address needs it.
std::map<std::string, std::string> store;

BOOL setCookie(LPCSTR, LPCSTR name, LPCSTR data) {
  const std::string text = data;
  // Data that begins with a semicolon has no value and deletes the cookie. Other data is kept
  // whole, attributes included.
  if (text[0] == ';') {
    store.erase(name);
  } else {
    store[name] = text;
  }
  return TRUE;
}

BOOL getCookie(LPCSTR, LPCSTR, LPSTR data, DWORD* size) {
  std::string all;
  for (const auto& [name, text] : store) {
    // Attributes are cut off at the first semicolon and pairs are joined, as in "a=1; b=2".
    all += (all.empty() ? "" : "; ") + name + "=" + text.substr(0, text.find(';'));
  }
  // The size is first the room in the buffer and afterwards the length with its closing zero, so
  // the copy must come before it is overwritten. Without a buffer only the length is given.
  if (data) lstrcpyn(data, all.c_str(), static_cast<int>(*size));
  *size = static_cast<DWORD>(all.size()) + 1;
  return !all.empty();
}

void writeSetting(LPCSTR key, LPCSTR name, LPCSTR value) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  registry.SetValue(name, value);
}

TEST(WebMailCookies, SignTheAccountOnInEveryBrowser) {
  // The replacements must be in place before the first call that touches cookies.
  platform::registerSystemLibrary("WININET",
                                  {platform::systemExport("InternetSetCookieA", setCookie),
                                   platform::systemExport("InternetGetCookieA", getCookie)});
  CProfile profile;
  profile.SetSTR(CProfile::EmailAddress, "ann@isp.example");
  profile.Save("Ann");
  EXPECT_TRUE(QvaCookieFound("Ann", FALSE));  // no web mail, nothing to do
  writeSetting("SOFTWARE\\Quorvanta Network\\5.0", "WebMailURL", "https://mail.isp.example/in");
  WriteCookies("Ann", FALSE, FALSE);
  EXPECT_FALSE(QvaCookieFound("Ann", FALSE));  // no password

  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  profile.Save();
  writeSetting("SOFTWARE\\Netscape\\Netscape Navigator\\Users\\ann", "DirRoot", "C:\\");
  // The file holds an old cookie of the same name, which must go, and a last line without a line
  // end, which must not run into the new one.
  RewriteFile("C:\\cookies.txt",
              "# comment\nmail.isp.example\tFALSE\t/\tTRUE\t1\tQVAMAIL\told\nlast");
  WriteCookies("Ann", FALSE, FALSE);
  EXPECT_TRUE(QvaCookieFound("Ann", TRUE));
  profile.SetSTR(CProfile::EmailAddress, "bob@isp.example");
  profile.Save("Bob");
  EXPECT_TRUE(QvaCookieFound("Bob", FALSE));
  EXPECT_FALSE(QvaCookieFound("Bob", TRUE));

  const CString signOn(store["PSP20"].substr(0, store["PSP20"].find(';')));
  // The part before the first dot goes to the registration server's join, whose result decrypts
  // everything behind the dot.
  const int dot = signOn.Find('.');
  CString account;
  RegistrationServer::join(signOn.Left(dot))->Decrypt(signOn.Mid(dot + 1), account);
  EXPECT_STREQ(account, "ann@isp.example\ns3cret");

  const CString file = ReadFileContent("C:\\cookies.txt");
  EXPECT_EQ(file.Find("# comment\nlast\nmail.isp.example\tFALSE\t/\tTRUE\t"), 0);
  // The 30 characters are two tabs, the 7 of the name, 20 of the value and the line end.
  EXPECT_EQ(file.Right(30), "\tQVAMAIL\tYW5uQGlzcC5leGFtcGxl\n");
  EXPECT_EQ(file.Find("old"), -1);
}

}  // namespace
