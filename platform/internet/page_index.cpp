/*
 * Keeps the list of fetched addresses in a log of text lines and a copy of it in memory. Additions
 * and single removals only append a line; the copy changes when `refresh` next follows the log
 * through `reader`. So each question refreshes first, under `lock_`, which also covers the log.
 * From time to time the log is written anew, with one line for each page that is left.
 */
#include "platform/internet/page_index.h"

#include <algorithm>
#include <ctime>

#include "platform/internet/web_address.h"

namespace platform {

// Lines are "+SECONDS ADDRESS", "-ADDRESS" and, at the head of a shortened log, "=DELETIONS".

std::shared_ptr<PageIndex> PageIndex::current() {
  // One index for each folder, so that all callers share its lock and its copy. The map isn't
  // destroyed, as threads may still ask at the program's end.
  static std::mutex lock;
  static auto& known = *new std::map<std::string, std::shared_ptr<PageIndex>>;
  const std::string folder = userFolder("Cache");
  if (folder.empty()) return nullptr;
  const std::lock_guard guard(lock);
  auto& index = known[folder];
  if (!index) index = std::make_shared<PageIndex>(folder);
  return index;
}

PageIndex::PageIndex(const std::string& hostFolder)
    : folder_(hostFolder), log_(hostFolder + "/pages.txt") {}

SharedLog::Reader PageIndex::reader() {
  // Empties the pages but leaves `deletions_`, which must not go back.
  return {[this] { pages_.clear(); },
          [this](std::string_view line) {
            if (line.empty()) return;
            const char kind = line.front();
            line.remove_prefix(1);
            if (kind == '=') {
              // The larger number wins, so a shortened log can't lower the count.
              deletions_ = std::max<std::uint64_t>(
                  deletions_, std::strtoull(std::string(line).c_str(), nullptr, 10));
            } else if (kind == '-') {
              pages_.erase(std::string(line));
              ++deletions_;
            } else if (const std::size_t blank = line.find(' '); blank != std::string_view::npos) {
              // "+100 a" and then "+200 a" leave one page, fetched at 200 and with one more use
              // for each line. The address begins behind the first blank and may hold others.
              FetchedPage& page = pages_[std::string(line.substr(blank + 1))];
              page.address = line.substr(blank + 1);
              page.fetched = std::strtoll(std::string(line.substr(0, blank)).c_str(), nullptr, 10);
              ++page.uses;
            }
          }};
}

void PageIndex::refresh() {
  log_.follow(reader());
  forgetOld();
  constexpr std::uint64_t large = 4'000'000, usual = 100;  // bytes; of a line
  // Both must hold, or a long list would be written anew at every call. With 20000 pages the limit
  // is 20000 * 400 = 8000000 bytes; up to 10000 pages the 4000000 decide.
  if (log_.size() >= large && log_.size() >= pages_.size() * usual * 4) rewrite();
}

// The list keeps what was fetched in the days of a usual history.
void PageIndex::forgetOld() {
  constexpr std::int64_t day = 24 * 60 * 60, kept = 20 * day;
  const std::int64_t now = std::time(nullptr);
  // At most one look a day, but a clock that was set back leads to a new one at once.
  if (now >= lookedForOld_ && now - lookedForOld_ < day) return;
  lookedForOld_ = now;
  const auto isOld = [&](const auto& each) { return each.second.fetched < now - kept; };
  if (std::erase_if(pages_, isOld) == 0) return;
  log_.rewrite(reader(), [&] {
    // Once more, as `rewrite` is given the reader, which may have filled `pages_` again from the
    // log.
    std::erase_if(pages_, isOld);
    return text();
  });
}

bool PageIndex::rewrite() {
  return log_.rewrite(reader(), [this] { return text(); });
}

// Only the last time of each page is kept. The number of uses isn't written, so it is counted
// afresh from a shortened log.
std::string PageIndex::text() const {
  std::string text = "=" + std::to_string(deletions_) + "\n";
  for (const auto& [address, page] : pages_)
    text += "+" + std::to_string(page.fetched) + " " + address + "\n";
  return text;
}

void PageIndex::add(const std::vector<std::string>& addresses) {
  const std::string time = std::to_string(std::time(nullptr));
  std::string lines;
  // An address with a line break is left out, since its second part would be read as a line of its
  // own.
  for (const std::string& address : addresses)
    if (address.find('\n') == std::string::npos) lines += "+" + time + " " + address + "\n";
  const std::lock_guard guard(lock_);
  log_.append(lines);
}

bool PageIndex::remove(const std::string& address) {
  const std::lock_guard guard(lock_);
  refresh();
  // False if the address isn't listed or the line couldn't be written.
  return pages_.contains(address) && log_.append("-" + address + "\n");
}

bool PageIndex::removeAll() {
  const std::lock_guard guard(lock_);
  return log_.rewrite(reader(), [this] {
    // Counted before the pages are cleared: with 3 pages and 4 earlier deletions the new log is
    // just "=7".
    deletions_ += pages_.size();
    pages_.clear();
    return text();
  });
}

std::vector<FetchedPage> PageIndex::all() {
  const std::lock_guard guard(lock_);
  refresh();
  std::vector<FetchedPage> pages;
  for (const auto& [address, page] : pages_) pages.push_back(page);
  return pages;
}

bool PageIndex::contains(const std::string& address) {
  const std::lock_guard guard(lock_);
  refresh();
  return pages_.contains(address);
}

std::uint64_t PageIndex::deletions() {
  const std::lock_guard guard(lock_);
  refresh();
  return deletions_;
}

}  // namespace platform
