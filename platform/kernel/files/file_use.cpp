/*
 * Makes share modes work between processes by means of locks on single bytes far behind a file's
 * content. Every use and every denial has a byte of its own: a shared lock on it announces the
 * claim, and asking for an exclusive one reveals the claims of others. claimUse checks and
 * announces while it holds a flock on the file, and the claims last until UsedFile lets go of
 * them. The folder check and holdFileInUse rest on the same locks.
 */
#include "platform/kernel/files/file_use.h"

#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>
#include <filesystem>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"

namespace platform {
namespace {

constexpr off_t firstLockByte = 0x7FFFFFFFFFFFFF00;

// The bit's position picks the byte: bit 4 has two trailing zeros and locks firstLockByte + 2.
// l_pid stays 0, as the F_OFD_ commands demand.
struct flock lockOf(unsigned bit, short type) {
  struct flock lock {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  lock.l_start = firstLockByte + __builtin_ctz(bit);
  lock.l_len = 1;
  return lock;
}

// Locks set through the same open file never conflict with each other, so a descriptor doesn't see
// its own claims. If the question itself fails, the answer is that nobody has the bit.
bool othersHave(int descriptor, unsigned bit) {
  struct flock lock = lockOf(bit, F_WRLCK);
  return fcntl(descriptor, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

// What stands against each use.
constexpr struct {
  unsigned use;
  unsigned against;
} conflicts[] = {{UseRead, DenyRead}, {UseWrite, DenyWrite}, {UseDelete, DenyDelete},
                 {DenyRead, UseRead}, {DenyWrite, UseWrite}, {DenyDelete, UseDelete}};

// Looking and noting are one step for everybody who honours share modes. A foreign program that
// keeps the file locked for long counts as a user of it.
class Turn {
 public:
  explicit Turn(int descriptor) : descriptor_(descriptor) {
    // The pauses grow by 10 microseconds up to one millisecond, so the attempts take about two
    // seconds before the turn is refused.
    for (int attempt = 0; attempt < 2000; ++attempt) {
      if (flock(descriptor_, LOCK_EX | LOCK_NB) == 0) return;
      if (errno != EWOULDBLOCK && errno != EINTR) return;  // a file system without locks
      std::this_thread::sleep_for(std::chrono::microseconds(std::min(attempt * 10, 1000)));
    }
    refused_ = true;
  }
  ~Turn() { flock(descriptor_, LOCK_UN); }
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;
  bool refused() const { return refused_; }

 private:
  int descriptor_;
  bool refused_ = false;
};

}  // namespace

// A length of 0 reaches to the end of the range. The claims are removed explicitly because closing
// isn't enough while a duplicate of the descriptor, perhaps in a child process, keeps the open
// file alive.
UsedFile::~UsedFile() {
  if (!*this) return;
  struct flock claims {};
  claims.l_type = F_UNLCK;
  claims.l_start = firstLockByte;  // and all behind it
  fcntl(number(), F_OFD_SETLK, &claims);
}

// Sharing nothing denies all three uses; FILE_SHARE_READ alone leaves DenyWrite and DenyDelete.
unsigned denialsOf(DWORD shareMode) {
  return (shareMode & FILE_SHARE_READ ? 0u : DenyRead) |
         (shareMode & FILE_SHARE_WRITE ? 0u : DenyWrite) |
         (shareMode & FILE_SHARE_DELETE ? 0u : DenyDelete);
}

DWORD claimUse(int descriptor, unsigned use) {
  const Turn turn(descriptor);
  if (turn.refused()) return ERROR_SHARING_VIOLATION;
  // UseWrite together with DenyRead, for example, fails if somebody else has DenyWrite or UseRead.
  // All conflicts are checked before the first lock is set, so a refusal leaves no claims behind.
  for (const auto& [mine, theirs] : conflicts)
    if ((use & mine) && othersHave(descriptor, theirs)) return ERROR_SHARING_VIOLATION;
  // Counts on RunsAsProgram being the highest bit. The locks are shared ones, so several users can
  // hold the same claim, and the descriptor must be open for reading.
  for (unsigned bit = 1; bit <= RunsAsProgram; bit <<= 1) {
    if (!(use & bit)) continue;
    struct flock lock = lockOf(bit, F_RDLCK);
    fcntl(descriptor, F_OFD_SETLK, &lock);
  }
  return ERROR_SUCCESS;
}

// RunsAsProgram has no entry in `conflicts`, so a running program has to be asked about
// separately.
DWORD claimDeletion(int descriptor) {
  if (othersHave(descriptor, RunsAsProgram) || claimUse(descriptor, UseDelete) != ERROR_SUCCESS)
    return ERROR_ACCESS_DENIED;
  return ERROR_SUCCESS;
}

namespace {

// Told by the host: to open and close such a file again would end locks of this process.
bool usesFileIn(const std::string& hostFolder) {
  std::error_code ignored;
  for (const auto& open : std::filesystem::directory_iterator("/proc/self/fd", ignored)) {
    const std::string file = std::filesystem::read_symlink(open.path(), ignored);
    // The slash keeps "/data/new" from matching files in "/data/newer".
    if (file.starts_with(hostFolder + "/")) return true;
  }
  return false;
}

bool isLocked(const std::filesystem::path& file) {
  const Descriptor descriptor(open(file.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
  // Start and length 0 cover the whole file, so locks on its content count as well as share
  // claims.
  struct flock anywhere {};
  anywhere.l_type = F_WRLCK;
  return descriptor && fcntl(descriptor.number(), F_OFD_GETLK, &anywhere) == 0 &&
         anywhere.l_type != F_UNLCK;
}

}  // namespace

bool isFolderInUse(const std::string& hostFolder) {
  // Has to come first: isLocked opens and closes the files it looks at, which would end this
  // process's ordinary locks on them.
  if (usesFileIn(hostFolder)) return true;
  std::error_code ignored;
  std::filesystem::recursive_directory_iterator file(hostFolder, ignored), end;
  for (; file != end; file.increment(ignored))
    if (!file->is_symlink(ignored) && file->is_regular_file(ignored) && isLocked(file->path()))
      return true;
  return false;
}

// The claim lasts as long as the returned pointer or a copy of it. Meanwhile the file can't be
// opened for writing or deleted by those who honour the claims, but it can be read and renamed.
std::shared_ptr<void> holdFileInUse(const std::string& path) {
  const std::string host = hostPath(path);
  if (host.empty()) return nullptr;
  auto file = std::make_shared<UsedFile>(open(host.c_str(), O_RDONLY | O_CLOEXEC));
  const DWORD error =
      *file ? claimUse(file->number(), DenyWrite | RunsAsProgram) : errorFromErrno(errno);
  if (error == ERROR_SUCCESS) return file;
  SetLastError(error);
  return nullptr;
}

}  // namespace platform
