#include "suite/pathkit/url.h"

#include "platform/kernel/kernel.h"

namespace {

TEST(Url, KnowsKindsOfAddresses) {
  constexpr struct {
    const char* text;
    bool http, mail, document, opened;
  } cases[] = {{"See HTTPS://example.org", true, false, true, true},
               {"ftp://example.org/a.zip", false, false, true, true},
               {"C:\\Pages\\Index.HTML", false, false, true, true},
               {"photo.jpeg", false, false, true, true},
               {"\"MailTo:jo@example.org\"", false, true, false, true},
               {"mailto:?body=http://example.org/a.htm", true, true, false, true},
               {"report.txt", false, false, false, false},
               {nullptr, false, false, false, false}};
  for (const auto& [text, http, mail, document, opened] : cases) {
    EXPECT_EQ(CURL::IsHttp(text), http) << text;
    EXPECT_EQ(CURL::IsMailTo(text), mail) << text;
    EXPECT_EQ(CURL::IsBrowserDocument(text), document) << text;
    EXPECT_EQ(CURL::IsBrambleDocument(text), opened) << text;
  }
}

TEST(Url, CompletesWhatAPersonTypes) {
  constexpr struct {
    const char *typed, *url;
  } cases[] = {{"HTTP://example.org", "HTTP://example.org"},
               {"ftp://example.org", "ftp://example.org"},
               {"C:\\page.htm", "C:\\page.htm"},
               {"\\\\server\\page.htm", "\\\\server\\page.htm"},
               {"ftp.example.org", "ftp://ftp.example.org"},
               {"WWW.example.org", "http://WWW.example.org"},
               {"example.org:8080/a b?c", "http://example.org:8080/a b?c"},
               {"org", "org"},
               {"/index.html", "/index.html"},
               {"about:blank", "about:blank"},
               {"two words", "two words"},
               {"", ""}};
  for (const auto& [typed, url] : cases) {
    CString out;
    CURL::MakeURL(typed, out);
    EXPECT_STREQ(out, url);
  }
}

TEST(Url, ChangesAddressesInPlace) {
  constexpr struct {
    char* (*change)(char*);
    const char *url, *result;
  } cases[] = {
      {CURL::ExtractMailAddress, "mailto:MAILTO:john+list@example.org?subject=Hi#x",
       "john+list@example.org"},
      {CURL::ExtractMailAddress, "?subject=Hi", "?subject=Hi"},
      {CURL::GetURLRoot, "HTTP://example.org/a/b", "HTTP://example.org"},
      {CURL::GetURLRoot, "https://example.org", "https://example.org"},
      {CURL::GetURLRoot, "ftp://example.org/a", "ftp://example.org/a"},
      {CURL::GetURLDirectory, "http://example.org/a/index.HTML", "http://example.org/a"},
      {CURL::GetURLDirectory, "http://example.org/a/list.asp?page=2", "http://example.org/a"},
      {CURL::GetURLDirectory, "http://example.org/a/song.mp3", "http://example.org/a/song.mp3"},
      {CURL::GetURLDirectory, "http://x.asp.net", "http://x.asp.net"},
      {CURL::GetURLDirectory, "C:\\a/index.html", "C:\\a/index.html"}};
  for (const auto& [change, url, result] : cases) {
    char buffer[100];
    EXPECT_STREQ(change(lstrcpyn(buffer, url, sizeof buffer)), result);
  }
}

TEST(Url, ComparesAddresses) {
  EXPECT_TRUE(CURL::IsSameURL("http://Example.org/", "example.ORG"));
  EXPECT_FALSE(CURL::IsSameURL("http://example.org/a", "https://example.org/a"));
  EXPECT_FALSE(CURL::IsSameURL("example.org//", "example.org"));
}

TEST(Url, KeepsShortcutFiles) {
  CURL news("C:\\Temp\\News");
  EXPECT_STREQ(news.GetURL(), "");
  EXPECT_TRUE(news.CreateURLFile("http://example.org/\r\nIconFile=evil"));
  EXPECT_STREQ(CURL("C:\\Temp\\News.url").GetURL(), "http://example.org/IconFile=evil");

  WritePrivateProfileString("InternetShortcut", "Modified", "1", "C:\\Temp\\News.url");
  EXPECT_TRUE(news.CreateURLFile("http://example.org/new"));
  EXPECT_EQ(GetPrivateProfileInt("InternetShortcut", "Modified", 0, "C:\\Temp\\News.url"), 1u);

  WritePrivateProfileString("Channel", "CDFURL", "http://example.org/c.cdf", "C:\\Temp\\c.cdf");
  EXPECT_STREQ(CURL("C:\\Temp\\c.cdf").GetURL(), "http://example.org/c.cdf");

  EXPECT_FALSE(CURL("C:\\Temp\\missing\\News").CreateURLFile("http://example.org"));
  EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
  EXPECT_FALSE(CURL("C:\\Temp\\" + CString('x', 300)).CreateURLFile("http://example.org"));
  EXPECT_EQ(GetLastError(), ERROR_FILENAME_EXCED_RANGE);
}

}  // namespace
