// The list of what pages have left behind.
#include "platform/internet/page_cache.h"

#include <filesystem>

#include "platform/internet/cookies.h"
#include "platform/internet/page_index.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"

namespace {

// Holds copies, because the strings an entry points at lie in the walk's buffer and the next entry
// overwrites them.
struct Found {
  std::string source;
  DWORD type;
};

// As callers walk it: a buffer that grows when it has to.
std::vector<Found> walk(const char* pattern = nullptr, DWORD firstSize = 20) {
  std::vector<Found> all;
  std::vector<char> buffer(firstSize);
  // Asks for the address anew at each use, since resize() may move the buffer.
  const auto entry = [&] { return reinterpret_cast<INTERNET_CACHE_ENTRY_INFO*>(buffer.data()); };
  DWORD size = firstSize;
  HANDLE search = FindFirstUrlCacheEntry(pattern, entry(), &size);
  if (!search && GetLastError() == ERROR_INSUFFICIENT_BUFFER) {
    buffer.resize(size);
    search = FindFirstUrlCacheEntry(pattern, entry(), &size);
  }
  while (search) {
    all.push_back({entry()->lpszSourceUrlName, entry()->CacheEntryType});
    // The call both reads and writes the size, so the whole buffer has to be offered again before
    // each step.
    size = static_cast<DWORD>(buffer.size());
    if (FindNextUrlCacheEntry(search, entry(), &size)) continue;
    if (GetLastError() != ERROR_INSUFFICIENT_BUFFER) break;
    buffer.resize(size);
    if (!FindNextUrlCacheEntry(search, entry(), &size)) break;
  }
  // Holds for an empty list too, where no search was opened. It is checked before the search is
  // closed, as closing may set another error.
  EXPECT_EQ(GetLastError(), ERROR_NO_MORE_ITEMS);
  if (search) FindCloseUrlCache(search);
  return all;
}

TEST(PageCache, IsEmptiedWhileTheCookiesStay) {
  EXPECT_TRUE(walk().empty());
  // Far longer than the other addresses, so the buffer has to grow whichever place this entry
  // takes in the walk.
  const std::string longAddress = "http://example.org/?q=" + std::string(70000, 'x');
  platform::PageIndex::current()->add(
      {"http://example.org/a.gif", "http://example.org/", longAddress});
  InternetSetCookie("http://example.org/", "a", "1; expires=Fri, 01-Jan-2100 00:00:00 GMT");
  const auto deletions = platform::PageIndex::current()->deletions();
  // Three addresses and one cookie.
  ASSERT_EQ(walk().size(), 4u);
  // The list is complete before the first deletion, so no search is open while entries vanish.
  for (const Found& each : walk())
    if (!(each.type & COOKIE_CACHE_ENTRY)) {
      EXPECT_TRUE(DeleteUrlCacheEntry(each.source.c_str())) << each.source.substr(0, 80);
    }
  const auto left = walk();
  ASSERT_EQ(left.size(), 1u);
  EXPECT_TRUE(left[0].source.starts_with("Cookie:") && left[0].source.ends_with("@example.org/"))
      << left[0].source;
  EXPECT_EQ(platform::PageIndex::current()->deletions(), deletions + 3);

  // The pattern is in small letters while the entry starts with "Cookie:", so letter case must not
  // matter.
  EXPECT_EQ(walk("cookie:").size(), 1u);
  EXPECT_TRUE(DeleteUrlCacheEntry(left[0].source.c_str()));
  DWORD size = 0;
  EXPECT_FALSE(InternetGetCookie("http://example.org/", nullptr, nullptr, &size));
  EXPECT_FALSE(DeleteUrlCacheEntry("http://example.org/"));
  EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

// Years of browsing: what is older than the days of a history goes, and the rest goes in one step.
TEST(PageCache, ForgetsOldAddressesAndAllAtOnce) {
  const std::string folder = platform::PageIndex::current()->folder();
  const std::time_t now = std::time(nullptr);
  std::string log = "=7\n";
  // One address for every 100 seconds back: 300,000 of them reach back 30,000,000 seconds, or
  // about 347 days.
  for (int i = 0; i < 300'000; ++i)
    log += "+" + std::to_string(now - i * 100) + " http://example.org/" + std::to_string(i) + "\n";
  ASSERT_TRUE(platform::replaceHostFile(folder + "/pages.txt", log, 0600));
  // 20 days are 1,728,000 seconds, which makes 17,280 addresses. The tolerance of 5 is for the
  // time that passes meanwhile.
  const int kept = 20 * 24 * 60 * 60 / 100;
  platform::PageIndex index(folder), other(folder);
  EXPECT_NEAR(index.all().size(), kept, 5);
  // A kept line has at most 37 bytes: the sign, ten digits of time, a space, up to 24 characters
  // of address and the line's end. So the file itself must have shrunk.
  EXPECT_LT(std::filesystem::file_size(folder + "/pages.txt"), 40u * kept);
  EXPECT_TRUE(other.contains("http://example.org/1000"));
  // Dropping old addresses leaves the count at the 7 from the log's first line.
  EXPECT_EQ(other.deletions(), 7u) << "the engine may keep what is only old";

  InternetSetCookie("http://example.org/", "a", "1; expires=Fri, 01-Jan-2100 00:00:00 GMT");
  // Asks for 100 percent to be freed, except entries of the type given last.
  EXPECT_TRUE(FreeUrlCacheSpace(nullptr, 100, COOKIE_CACHE_ENTRY));
  EXPECT_EQ(walk().size(), 1u) << "the cookie";
  EXPECT_FALSE(other.contains("http://example.org/1000"));
  EXPECT_GT(other.deletions(), 7u);
}

}  // namespace
