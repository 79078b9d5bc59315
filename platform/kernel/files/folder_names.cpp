/*
 * Looks up a folder's entries by their folded names and returns the host's spelling. A look-up
 * first takes in the waiting inotify notices, then finds a kept listing by the folder's device and
 * inode and checks it against the folder's time of change. When there is none or it no longer
 * holds, the folder is read anew, and kept with a watch if it is large. All of this runs under one
 * lock, which is also held across a fork, because the child must start with listings and notices
 * of its own.
 */
#include "platform/kernel/files/folder_names.h"

#include <dirent.h>
#include <pthread.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

#include <list>
#include <set>
#include <utility>

#include "platform/kernel/files/paths.h"

namespace platform {
namespace {

constexpr std::size_t largeFolder = 20;  // entries; smaller ones are read quickly enough
constexpr std::size_t mostListings = 64;
constexpr std::uint32_t watchedChanges = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO |
                                         IN_DELETE_SELF | IN_ONLYDIR | IN_EXCL_UNLINK;

// By folded name; several entries may differ in letter case only, and the first one counts.
using Names = std::map<std::string, std::set<std::string>>;

Names readNames(const std::string& folder, std::size_t& count) {
  Names names;
  const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
  while (const dirent* entry = entries ? readdir(entries.get()) : nullptr) {
    names[foldedName(nameForWindows(entry->d_name))].insert(entry->d_name);
    ++count;
  }
  return names;
}

// The set is sorted by bytes, so of "README" and "readme" the first one wins, whatever order the
// host lists them in.
std::string findInNames(const Names& names, const std::string& name) {
  const auto found = names.find(foldedName(name));
  return found == names.end() ? std::string() : *found->second.begin();
}

struct Listing {
  int watch = -1;
  dev_t device = 0;
  ino_t inode = 0;
  timespec changed{};
  bool noticed = false;  // changes came since `changed` was read
  Names names;
};

class ListingCache {
 public:
  static ListingCache& instance() {
    // Never destroyed, so the fork handlers can still use it while the program ends.
    static ListingCache& cache = *new ListingCache;
    return cache;
  }

  std::string find(const std::string& folder, const std::string& name) {
    std::lock_guard guard(lock_);
    // The old watch numbers mean nothing to the child's new notices_, so the listings are cleared
    // without removing watches.
    if (std::exchange(isForked_, false)) listings_.clear();
    readNotices();
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return {};
    const auto known = std::find_if(listings_.begin(), listings_.end(), [&](const Listing& one) {
      return one.device == status.st_dev && one.inode == status.st_ino;
    });
    if (known != listings_.end()) {
      if (isTrue(*known, status)) {
        listings_.splice(listings_.begin(), listings_, known);
        return findInNames(known->names, name);
      }
      drop(known);
    }
    return readFolder(folder, status, name);
  }

 private:
  // A forked process must not take the notices of its parent. Most start another program at once,
  // and must not touch the heap before: another thread may have been at work there.
  ListingCache() : notices_(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    // Taking the lock before the fork keeps another thread from being halfway through the listings
    // when they are copied; parent and child each release it.
    pthread_atfork([] { instance().lock_.lock(); }, [] { instance().lock_.unlock(); },
                   [] {
                     ListingCache& cache = instance();
                     cache.isForked_ = true;
                     if (cache.notices_ >= 0) close(cache.notices_);
                     cache.notices_ = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
                     cache.lock_.unlock();
                   });
  }

  // Other computers' changes to a shared folder bring no notice, but they change its time.
  static bool isTrue(Listing& listing, const struct stat& status) {
    // A new time is believed only if a notice came with it: that change is in the names already.
    // Without one the caller drops the listing. The new time is noted and the mark cleared either
    // way, so one notice doesn't explain a later change.
    const bool sameTime = listing.changed.tv_sec == status.st_mtim.tv_sec &&
                          listing.changed.tv_nsec == status.st_mtim.tv_nsec;
    const bool explained = sameTime || listing.noticed;
    listing.changed = status.st_mtim;
    listing.noticed = false;
    return explained;
  }

  // The watch stands before the folder is read, so no change falls between the two.
  std::string readFolder(const std::string& folder, const struct stat& status,
                         const std::string& name) {
    const int watch = inotify_add_watch(notices_, folder.c_str(), watchedChanges);
    std::size_t count = 0;
    // A change during the reading may be in the names and still come as a notice; adding it twice
    // or removing it twice alters nothing.
    Names names = readNames(folder, count);
    const std::string found = findInNames(names, name);
    // Without a watch nothing would keep the listing true, so it serves this one look-up.
    if (watch < 0) return found;
    if (count < largeFolder) {
      inotify_rm_watch(notices_, watch);
      return found;
    }
    if (listings_.size() == mostListings) drop(std::prev(listings_.end()));
    listings_.push_front(
        {watch, status.st_dev, status.st_ino, status.st_mtim, false, std::move(names)});
    return found;
  }

  void drop(std::list<Listing>::iterator listing) {
    inotify_rm_watch(notices_, listing->watch);
    listings_.erase(listing);
  }

  void readNotices() {
    if (listings_.empty()) return;
    alignas(inotify_event) char buffer[16384];
    ssize_t size;
    while ((size = read(notices_, buffer, sizeof buffer)) > 0) {
      for (ssize_t at = 0; at < size;) {
        const auto* notice = reinterpret_cast<const inotify_event*>(buffer + at);
        apply(*notice);
        at += static_cast<ssize_t>(sizeof(inotify_event) + notice->len);
      }
    }
  }

  void apply(const inotify_event& notice) {
    // Notices were lost, and nothing tells for which folders, so all listings go.
    if (notice.mask & IN_Q_OVERFLOW) {
      while (!listings_.empty()) drop(listings_.begin());
      return;
    }
    const auto listing = std::find_if(listings_.begin(), listings_.end(),
                                      [&](const Listing& one) { return one.watch == notice.wd; });
    if (listing == listings_.end()) return;
    // The kernel ends the watch itself in these cases, so the listing is erased without drop() and
    // its removal of the watch.
    if (notice.mask & (IN_DELETE_SELF | IN_IGNORED | IN_UNMOUNT)) {
      listings_.erase(listing);
      return;
    }
    if (notice.len == 0) return;
    listing->noticed = true;
    const std::string entry = notice.name;
    const std::string name = foldedName(nameForWindows(entry));
    if (notice.mask & (IN_CREATE | IN_MOVED_TO)) {
      listing->names[name].insert(entry);
      return;
    }
    const auto same = listing->names.find(name);
    if (same == listing->names.end()) return;
    same->second.erase(entry);
    // findInNames() takes the first entry of a set without checking, so no name may stay with an
    // empty one.
    if (same->second.empty()) listing->names.erase(same);
  }

  std::mutex lock_;
  int notices_;
  bool isForked_ = false;        // the listings are the parent's
  std::list<Listing> listings_;  // lately used first
};

}  // namespace

std::string findInFolder(const std::string& folder, const std::string& name) {
  return ListingCache::instance().find(folder, name);
}

}  // namespace platform
