// FindFirstChangeNotification: a handle that is signalled when something changes in a folder.
#include <dirent.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>

#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// Asks the host for more than `filter` names; handle() sifts out the name changes that nobody
// wanted. Size and last write both become IN_MODIFY, so either one reports any writing.
// IN_DONT_FOLLOW keeps links from being watched.
std::uint32_t hostEvents(DWORD filter) {
  constexpr std::uint32_t names =
      IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_ONLYDIR | IN_DONT_FOLLOW;
  std::uint32_t events = names;  // always: new folders must be followed
  if (filter & FILE_NOTIFY_CHANGE_ATTRIBUTES) events |= IN_ATTRIB;
  if (filter & (FILE_NOTIFY_CHANGE_SIZE | FILE_NOTIFY_CHANGE_LAST_WRITE)) events |= IN_MODIFY;
  return events;
}

// Watches with a thread of its own and remembers changes until the owner asks for the next one.
class FolderNotice : public Waitable {
 public:
  FolderNotice(const std::string& folder, bool wholeTree, DWORD filter)
      : filter_(filter),
        wholeTree_(wholeTree),
        notices_(inotify_init1(IN_CLOEXEC | IN_NONBLOCK)),
        stop_(eventfd(0, EFD_CLOEXEC)) {
    // When anything fails here, thread_ stays unstarted, and works() tells so. The thread starts
    // last, after follow() has filled folders_ without a lock.
    if (!notices_ || !stop_) return;
    follow(folder);
    if (folders_.empty()) return;
    thread_ = std::thread([this] { watch(); });
  }
  ~FolderNotice() override {
    if (!thread_.joinable()) return;
    // Wakes the thread from its endless poll; the members it uses must outlive it, hence the join.
    eventfd_write(stop_.number(), 1);
    thread_.join();
  }
  bool works() const { return thread_.joinable(); }

  // One change is reported once; those that came meanwhile are reported by the next wait.
  void askForNext() { reported_ = false; }

  bool signalled() override { return reported_ || pending_; }
  bool take(bool& abandoned) override {
    abandoned = false;
    // A change moves from pending_ to reported_, and the handle stays signalled until
    // askForNext(). If B comes after A was reported, it sets pending_ again and waits there; once
    // askForNext() clears reported_, the next wait reports B.
    if (!reported_ && pending_.exchange(false)) reported_ = true;
    return reported_;
  }

 private:
  void follow(const std::string& folder) {
    if (folder == desktopsFolder()) return;
    const int watched = inotify_add_watch(notices_.number(), folder.c_str(), hostEvents(filter_));
    if (watched < 0) return;
    folders_[watched] = folder;
    if (!wholeTree_) return;
    // Listed after the watch is set: a subfolder made in between shows up in the listing, as a
    // notice, or both.
    const std::unique_ptr<DIR, int (*)(DIR*)> content(opendir(folder.c_str()), closedir);
    while (const dirent* entry = content ? readdir(content.get()) : nullptr) {
      const std::string name = entry->d_name;
      if (entry->d_type == DT_DIR && name != "." && name != "..") follow(folder + "/" + name);
    }
  }

  void watch() {
    pollfd sources[] = {{notices_.number(), POLLIN, 0}, {stop_.number(), POLLIN, 0}};
    for (;;) {
      if (poll(sources, 2, -1) < 0 && errno != EINTR) return;
      if (sources[1].revents) return;
      if (readNotices()) {
        // Set before changed(), so signalled() is true by then.
        pending_ = true;
        changed();
      }
    }
  }

  bool readNotices() {
    alignas(inotify_event) char buffer[16384];
    bool wanted = false;
    for (ssize_t size; (size = read(notices_.number(), buffer, sizeof buffer)) > 0;) {
      for (char* position = buffer; position < buffer + size;) {
        const auto& event = *reinterpret_cast<const inotify_event*>(position);
        position += sizeof event + event.len;
        // handle() stands first because it must run for each event, also to follow new folders,
        // even when a wanted change was already found.
        wanted = handle(event) || wanted;
      }
    }
    return wanted;
  }

  bool handle(const inotify_event& event) {
    if (event.mask & IN_Q_OVERFLOW) return true;
    if (event.mask & IN_IGNORED) {
      folders_.erase(event.wd);
      return false;
    }
    // An INI file whose content was replaced is still the same to Windows programs.
    if (event.len > 0 && std::string_view(event.name).starts_with(draftPrefix)) {
      // A draft moved to "a.ini" gives two events with one cookie. The first, under the draft's
      // name, is kept from the program and its cookie noted; the second then counts as new content
      // rather than as a new name.
      draft_ = event.cookie;
      return false;
    }
    if (event.cookie != 0 && event.cookie == draft_)
      return filter_ & (FILE_NOTIFY_CHANGE_SIZE | FILE_NOTIFY_CHANGE_LAST_WRITE);
    const bool folder = event.mask & IN_ISDIR;
    const auto parent = folders_.find(event.wd);
    // follow() goes down into the folder, so the subfolders of a tree that is moved in are watched
    // as well.
    if (wholeTree_ && folder && (event.mask & (IN_CREATE | IN_MOVED_TO)) &&
        parent != folders_.end())
      follow(std::string(parent->second) + "/" + event.name);
    if (event.mask & (IN_ATTRIB | IN_MODIFY)) return true;
    // With FILE_NOTIFY_CHANGE_FILE_NAME (1) alone, a new subfolder gives 1 & 2 = 0: followed in a
    // whole tree, but not reported.
    return filter_ & (folder ? FILE_NOTIFY_CHANGE_DIR_NAME : FILE_NOTIFY_CHANGE_FILE_NAME);
  }

  const DWORD filter_;
  const bool wholeTree_;
  const Descriptor notices_;
  const Descriptor stop_;
  std::map<int, std::string> folders_;  // used by the thread alone once it runs
  std::uint32_t draft_ = 0;             // as is the move that takes a draft to its place
  std::atomic<bool> pending_ = false;
  std::atomic<bool> reported_ = false;
  std::thread thread_;
};

}  // namespace
}  // namespace platform

using namespace platform;

HANDLE FindFirstChangeNotification(LPCSTR folder, BOOL wholeTree, DWORD filter) {
  const auto place = findExisting(folder);
  if (!place) return INVALID_HANDLE_VALUE;
  if (!place->isFolder() || filter == 0) {
    SetLastError(filter ? ERROR_DIRECTORY : ERROR_INVALID_PARAMETER);
    return INVALID_HANDLE_VALUE;
  }
  auto notice = std::make_shared<FolderNotice>(place->host, wholeTree, filter);
  if (notice->works()) return addObject(std::move(notice));
  // Any failed step, be it the descriptors or the first watch, ends in this one error.
  SetLastError(ERROR_TOO_MANY_OPEN_FILES);
  return INVALID_HANDLE_VALUE;
}

BOOL FindNextChangeNotification(HANDLE handle) {
  const auto notice = findObject<FolderNotice>(handle);
  // Doesn't wait: a change that came since the last report signals the handle at once.
  if (notice) notice->askForNext();
  if (!notice) SetLastError(ERROR_INVALID_HANDLE);
  return notice != nullptr;
}

BOOL FindCloseChangeNotification(HANDLE handle) {
  if (findObject<FolderNotice>(handle) && removeObject(handle)) return TRUE;
  SetLastError(ERROR_INVALID_HANDLE);
  return FALSE;
}
