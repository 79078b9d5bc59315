// Watching keys. Every change, by whatever program, touches one small file; a thread that notices
// it compares the counts of changes below each watched key with those it knew.
#include <sys/inotify.h>
#include <unistd.h>

#include <cerrno>
#include <list>
#include <thread>

#include "platform/kernel/processes/local_objects.h"
#include "platform/registry/keys.h"

namespace platform::registry {
namespace {

// One registered wait. changes holds the count taken when it was added; a different count later
// sets the event and drops the watch. The shared pointer keeps the event alive until then.
struct Watch {
  std::string path;
  bool subtree;
  DWORD filter;
  std::int64_t changes;
  std::shared_ptr<LocalEvent> event;
};

// -1: the key is gone.
std::int64_t countChanges(Database& database, const Watch& watch) {
  const std::string first = firstBelow(watch.path);
  // Without the subtree both bounds are equal, so the range matches no path and only the key's own
  // row is summed.
  const std::string end = watch.subtree ? endBelow(watch.path) : first;
  Query sums = database.query(
      "SELECT count(*), sum(name_changes), sum(value_changes), sum(other_changes) "
      "FROM keys WHERE path = ? OR (path > ? AND path < ?)");
  sums.bind(watch.path).bind(first).bind(end).next();
  // Sums over no rows are NULL in SQL, so the number of rows has to be tested before they are
  // read.
  if (sums.number(0) == 0) return -1;
  std::int64_t changes = 0;
  if (watch.filter & REG_NOTIFY_CHANGE_NAME) changes += sums.number(1);
  if (watch.filter & REG_NOTIFY_CHANGE_LAST_SET) changes += sums.number(2);
  if (watch.filter & (REG_NOTIFY_CHANGE_ATTRIBUTES | REG_NOTIFY_CHANGE_SECURITY)) {
    changes += sums.number(3);
  }
  return changes;
}

// One for each program, made at the first watch and never destroyed.
class Watcher {
 public:
  static Watcher& instance() {
    static Watcher& watcher = *new Watcher;
    return watcher;
  }

  void add(Database& database, Watch watch) {
    const std::lock_guard guard(lock_);
    // The inotify watch exists before this count is taken, so a change that follows the count
    // still brings a notice.
    watch.changes = countChanges(database, watch);
    if (watch.changes < 0) throw Failure{ERROR_KEY_DELETED};
    watches_.push_back(std::move(watch));
  }

 private:
  Watcher() : notices_(inotify_init1(IN_CLOEXEC)) {
    if (notices_ < 0 ||
        inotify_add_watch(notices_, Database::changeFile().c_str(), IN_MODIFY) < 0) {
      if (notices_ >= 0) ::close(notices_);
      throw Failure{ERROR_TOO_MANY_OPEN_FILES};
    }
    std::thread([this] { run(); }).detach();
  }

  void run() {
    alignas(inotify_event) char notices[4096];
    // The notices themselves are not examined: however many one read returns, one comparison of
    // the watches answers them. An interrupted read costs one extra comparison.
    while (::read(notices_, notices, sizeof notices) > 0 || errno == EINTR) {
      answer([this](Database& database) { signalChanged(database); });
    }
  }

  void signalChanged(Database& database) {
    const std::lock_guard guard(lock_);
    watches_.remove_if([&](const Watch& watch) {
      // A count can fall as well as rise when keys leave the range, hence a test for inequality. A
      // vanished key gives -1, which differs from every stored count, as add refuses negative
      // ones.
      if (countChanges(database, watch) == watch.changes) return false;
      watch.event->set();
      return true;
    });
  }

  const int notices_;
  std::mutex lock_;  // of the list, taken after the database's
  std::list<Watch> watches_;
};

}  // namespace
}  // namespace platform::registry

using namespace platform::registry;

LONG RegNotifyChangeKeyValue(HKEY key, BOOL watchSubtree, DWORD filter, HANDLE event, BOOL async) {
  const auto wanted = async ? platform::findObject<platform::LocalEvent>(event)
                            : std::make_shared<platform::LocalEvent>(true, false);
  if (!wanted) return ERROR_INVALID_HANDLE;
  const LONG result = answer([&](Database& database) {
    const auto open = keyOf(database, key);
    requireExisting(database, *open);
    Watcher::instance().add(database, {open->path, watchSubtree != FALSE, filter, 0, wanted});
  });
  // The wait comes after answer has returned, since the watcher's thread has to pass through
  // answer itself to set the event. After a failure no watch exists and the wait would not end.
  if (result == ERROR_SUCCESS && !async) {
    const std::shared_ptr<platform::Waitable> waitable = wanted;
    platform::waitFor({&waitable, 1}, true, INFINITE);
  }
  return result;
}
