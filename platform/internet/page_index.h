// Which addresses the user's pages have fetched and kept. The engine's own cache can't be listed,
// so this goes beside it: the engine reports what it fetches, and empties its cache when entries
// were deleted here.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/internet/shared_log.h"

namespace platform {

struct FetchedPage {
  std::string address;
  std::int64_t fetched = 0;  // seconds since 1970
  DWORD uses = 0;
};

class PageIndex {
 public:
  // Of the folder that the registry names as Cache; null: there is none.
  static std::shared_ptr<PageIndex> current();
  explicit PageIndex(const std::string& hostFolder);

  void add(const std::vector<std::string>& addresses);
  bool remove(const std::string& address);  // false: it isn't there
  bool removeAll();
  std::vector<FetchedPage> all();
  bool contains(const std::string& address);
  // Grows with each deletion by whatever program.
  std::uint64_t deletions();
  const std::string& folder() const { return folder_; }

 private:
  void refresh();
  void forgetOld();
  bool rewrite();
  std::string text() const;
  SharedLog::Reader reader();

  const std::string folder_;
  std::mutex lock_;
  SharedLog log_;
  std::map<std::string, FetchedPage> pages_;
  std::uint64_t deletions_ = 0;
  std::int64_t lookedForOld_ = 0;
};

}  // namespace platform
