/*
 * Gives one program at a time the turn to move messages, by an exclusive flock on mailstore.mov,
 * and keeps in the same file the note of the move under way. The constructor opens and locks; an
 * object without its file has no turn. The system drops the lock of a killed program but not its
 * note, so the next one to get the turn can read() what was left.
 */
#include "platform/mailstore/store/move_journal.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/mailstore/store/message_file.h"
#include "platform/mailstore/store/sqlite.h"

namespace platform::mail {

MoveJournal::MoveJournal(const std::string& hostFolder, Turn turn)
    : file_(::open((hostFolder + "/mailstore.mov").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
  if (!file_) {
    if (turn == Turn::onlyIfFree) return;
    throw StoreFailure{resultFromErrno()};
  }
  const int operation = turn == Turn::wait ? LOCK_EX : LOCK_EX | LOCK_NB;
  int result = 0;
  // A signal may interrupt the wait, so EINTR tries again. With LOCK_NB a lock held elsewhere
  // fails at once.
  while ((result = ::flock(file_.number(), operation)) != 0 && errno == EINTR) {
  }
  if (result != 0) file_ = {};
}

// The numbers of the folders, of the last message before, and of the messages.
std::optional<UnfinishedMove> MoveJournal::read() const {
  constexpr std::size_t fields = 3;
  struct stat status {};
  if (::fstat(file_.number(), &status) != 0) return std::nullopt;
  std::vector<DWORD> numbers(static_cast<std::size_t>(status.st_size) / sizeof(DWORD));
  const std::size_t size = numbers.size() * sizeof(DWORD);
  // At least one message must follow the three fields: a cleared file gives 0 numbers and is no
  // move.
  if (numbers.size() <= fields ||
      ::pread(file_.number(), numbers.data(), size, 0) != static_cast<ssize_t>(size)) {
    return std::nullopt;
  }
  return UnfinishedMove{
      numbers[0], numbers[1], numbers[2], {numbers.begin() + fields, numbers.end()}};
}

void MoveJournal::write(const UnfinishedMove& move) {
  std::vector<DWORD> numbers{move.source, move.target, move.behind};
  numbers.insert(numbers.end(), move.messages.begin(), move.messages.end());
  const std::size_t size = numbers.size() * sizeof(DWORD);
  clear();
  if (::pwrite(file_.number(), numbers.data(), size, 0) == static_cast<ssize_t>(size)) return;
  // Taken before clear(), which may change errno.
  const StoreFailure failure{resultFromErrno()};
  clear();
  throw failure;
}

void MoveJournal::clear() { [[maybe_unused]] const int result = ::ftruncate(file_.number(), 0); }

}  // namespace platform::mail
