// The user's cookies, as programs set and read them.
#include "platform/internet/cookies.h"

#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "platform/internet/cookie_store.h"
#include "platform/kernel/kernel.h"
#include "platform/registry/registry.h"
#include "tests/support/other_program.h"

namespace {

constexpr char nextYear[] = "; expires=Fri, 01-Jan-2100 00:00:00 GMT";

// A failed call and an address without cookies both give an empty text.
std::string cookiesFor(const char* address) {
  char text[500] = {};
  DWORD size = sizeof text;
  return InternetGetCookie(address, nullptr, text, &size) ? text : "";
}
// With a null name, the whole cookie including its name stands in the data.
bool set(const char* address, const std::string& cookie) {
  return InternetSetCookie(address, nullptr, cookie.c_str());
}

// Each cookie is set from the same page, looked up at an address where it belongs and at one where
// it does not, and then expired with the same attributes. The next case thus starts without
// cookies.
TEST(Cookies, GoOnlyWhereTheyBelong) {
  struct Case {
    const char* cookie;
    const char* sentTo;
    const char* notTo;
  };
  // Without a path the folder of the setting page counts, here /shop. Paths match in whole parts,
  // so /sho covers /sho/x but not /shop/. Domains match at a dot, so .example.org covers
  // mail.example.org but not badexample.org.
  const Case cases[] = {
      {"a=1", "http://www.example.org/shop/x", "http://www.example.org/"},
      {"a=1; path=/", "http://www.example.org/", "http://example.org/"},
      {"a=1; path=/sho", "http://www.example.org/sho/x", "http://www.example.org/shop/"},
      {"a=1; domain=.example.org; path=/", "http://mail.example.org/", "http://badexample.org/"},
      {"a=1; path=/; secure", "https://www.example.org/", "http://www.example.org/"},
  };
  for (const Case& each : cases) {
    ASSERT_TRUE(set("http://www.example.org/shop/list.htm", each.cookie)) << each.cookie;
    EXPECT_EQ(cookiesFor(each.sentTo), "a=1") << each.cookie;
    EXPECT_EQ(cookiesFor(each.notTo), "") << each.cookie;
    set("http://www.example.org/shop/list.htm",
        std::string(each.cookie) + "; expires=Sat, 01-Jan-2000 00:00:00 GMT");
    EXPECT_EQ(cookiesFor(each.sentTo), "") << each.cookie;
  }
  // A page can set cookies neither for a foreign domain nor for a whole top-level one.
  EXPECT_FALSE(set("http://www.example.org/", "a=1; domain=other.org"));
  EXPECT_FALSE(set("http://www.example.org/", "a=1; domain=org"));
}

TEST(Cookies, OneIsRemovedByTheNameDomainAndPathThatItWasWrittenWith) {
  set("http://example.org/in/", std::string("a=1; path=/") + nextYear);
  set("http://example.org/in/", std::string("a=2") + nextYear);
  // The second cookie got the path /in from its page, so it stands beside the first instead of
  // replacing it. The longer path comes first.
  EXPECT_EQ(cookiesFor("http://example.org/in/"), "a=2; a=1");
  // No path is given, so /in counts again and the cookie at / survives.
  InternetSetCookie("http://example.org/in/", "a", "; expires=Sat, 01-Jan-2000 00:00:00 GMT");
  EXPECT_EQ(cookiesFor("http://example.org/in/"), "a=1");
}

TEST(Cookies, ThoseWithADateAreSharedAtOnceAndTheOthersNot) {
  set("http://example.org/", std::string("lasting=1") + nextYear);
  set("http://example.org/", "own=1");
  // The disabled test below plays the other program; its prefix keeps it out of ordinary runs.
  OtherProgram other("Cookies.DISABLED_OtherProgram");
  EXPECT_EQ(other.end(), 0);
  // The other program removed one lasting cookie and added another, and both changes show here
  // without a restart.
  EXPECT_EQ(cookiesFor("http://example.org/"), "theirs=1; own=1");
}
TEST(Cookies, DISABLED_OtherProgram) {
  // The cookie without a date is missing here, as it stays within the program that set it.
  EXPECT_EQ(cookiesFor("http://example.org/"), "lasting=1");
  set("http://example.org/", "lasting=; expires=Sat, 01-Jan-2000 00:00:00 GMT");
  set("http://example.org/", std::string("theirs=1") + nextYear);
}

TEST(Cookies, LieInTheFolderThatTheRegistryNames) {
  set("http://example.org/", std::string("who=anne") + nextYear);
  HKEY folders;
  ASSERT_EQ(RegOpenKeyEx(HKEY_CURRENT_USER,
                         "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders", 0,
                         KEY_ALL_ACCESS, &folders),
            ERROR_SUCCESS);
  const auto chooseFolder = [&](const std::string& path) {
    // The size of a registry string includes its ending zero.
    RegSetValueEx(folders, "Cookies", 0, REG_SZ, reinterpret_cast<const BYTE*>(path.c_str()),
                  static_cast<DWORD>(path.size() + 1));
  };
  char before[MAX_PATH];
  DWORD size = sizeof before;
  RegQueryValueEx(folders, "Cookies", nullptr, nullptr, reinterpret_cast<BYTE*>(before), &size);
  chooseFolder("C:\\Bert's Cookies");
  // The folder is changed while the program runs, so the empty answer shows that the new value
  // counts at once.
  EXPECT_EQ(cookiesFor("http://example.org/"), "");
  set("http://example.org/", std::string("who=bert") + nextYear);
  // For a missing file the attributes are all ones, which includes the directory bit. Zero
  // therefore proves that the file exists and is no folder.
  EXPECT_EQ(GetFileAttributes("C:\\Bert's Cookies\\cookies.txt") & FILE_ATTRIBUTE_DIRECTORY, 0u);
  chooseFolder(before);
  EXPECT_EQ(cookiesFor("http://example.org/"), "who=anne");
  RegCloseKey(folders);
}

// A program was killed, or the disk was full, in the middle of a line.
TEST(Cookies, APartOfALineHarmsNoOthers) {
  const std::string file = platform::CookieStore::current()->folder() + "/cookies.txt";
  set("http://example.org/", std::string("a=1") + nextYear);
  // The line breaks off within the value and has no line end. The next cookie must still be
  // readable, and the broken one must not appear.
  std::ofstream(file, std::ios::app) << "shop.example.org\tFALSE\t/\tFALSE\t4102444800\tid\tsec";
  set("http://example.org/", std::string("b=2") + nextYear);
  EXPECT_EQ(cookiesFor("http://example.org/"), "a=1; b=2");
  EXPECT_EQ(cookiesFor("http://shop.example.org/"), "");

  // Writing beyond the size limit would otherwise end the program with this signal; ignored, it
  // makes the write fail.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit{};
  ::getrlimit(RLIMIT_FSIZE, &limit);
  // Five more bytes leave room for only the beginning of a line. The hard limit is kept, so the
  // soft one can be raised again afterwards.
  const rlimit full{std::filesystem::file_size(file) + 5, limit.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
  // The call reports the failed write, yet the cookie remains in this program's memory.
  EXPECT_FALSE(set("http://example.org/", std::string("c=3") + nextYear));
  EXPECT_EQ(cookiesFor("http://example.org/"), "a=1; b=2; c=3") << "it lasts with the program";
  ::setrlimit(RLIMIT_FSIZE, &limit);
  set("http://example.org/", std::string("d=4") + nextYear);
  OtherProgram other("Cookies.DISABLED_AfterTheFullDisk");
  EXPECT_EQ(other.end(), 0);
}
TEST(Cookies, DISABLED_AfterTheFullDisk) {
  // A fresh program knows only the file: c=3 never got there whole, and d=4 is intact although it
  // was written after the broken piece.
  EXPECT_EQ(cookiesFor("http://example.org/"), "a=1; b=2; d=4");
}

// Pages set the same cookies again and again.
TEST(Cookies, TheFileStaysSmall) {
  const auto store = platform::CookieStore::current();
  for (int i = 0; i < 5000; ++i)
    set("http://example.org/", "count=" + std::to_string(i) + nextYear);
  EXPECT_EQ(cookiesFor("http://example.org/"), "count=4999");
  // A line in the form used above takes about 48 bytes, so 5000 of them would need some 240,000.
  // The limit holds only if outdated lines are dropped.
  EXPECT_LT(std::filesystem::file_size(store->folder() + "/cookies.txt"), 100'000u);
}

}  // namespace
