// The programs that use a file share an index of its log: a small file beside it that SQLite maps
// into memory. Where that could end a program, the index lies in the host's memory, at a place that
// follows from the file.
#include "platform/sqlite/shared_file.h"

#include <sys/stat.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <vector>

#include "platform/kernel/files/shared_memory.h"

namespace platform::sqlite {
namespace {

std::atomic<bool> isAlwaysInMemory = false;

bool needsMemory(const char* file) { return isAlwaysInMemory || takesRoomForChanges(file); }

sqlite3_vfs& usualFiles() {
  static sqlite3_vfs& usual = *::sqlite3_vfs_find("unix");
  return usual;
}

// An empty file beside which SQLite puts the index of another one. It stays, since SQLite tells the
// indexes of a program apart by it.
class Index {
 public:
  Index() = default;
  ~Index() {
    if (file()->pMethods) file()->pMethods->xClose(file());
    ::sqlite3_free_filename(name_);
  }
  Index(const Index&) = delete;
  Index& operator=(const Index&) = delete;

  int open(const char* fileOfTables) {
    struct stat status;
    const std::string folder = folderInMemory(std::filesystem::path(fileOfTables).parent_path());
    if (folder.empty() || ::stat(fileOfTables, &status) != 0) return SQLITE_CANTOPEN;
    const std::string path =
        folder + "/" + std::to_string(status.st_dev) + "-" + std::to_string(status.st_ino);
    shared_ = path + "-shm";
    name_ = ::sqlite3_create_filename(path.c_str(), "", "", 0, nullptr);
    if (!name_) return SQLITE_NOMEM;
    constexpr int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_MAIN_DB;
    return usualFiles().xOpen(&usualFiles(), name_, file(), flags, nullptr);
  }

  int map(int region, int size, int extend, void volatile** memory) {
    const int result = file()->pMethods->xShmMap(file(), region, size, extend, memory);
    if (number_ == 0) number_ = numberOfShared();
    return result;
  }
  // Hosts may clear their memory when a person logs out. Who still runs then shares no index with
  // those who come after, and must not write.
  int lock(int offset, int count, int flags) {
    const bool isToWrite = (flags & SQLITE_SHM_LOCK) && (flags & SQLITE_SHM_EXCLUSIVE);
    if (isToWrite && number_ != numberOfShared()) return SQLITE_IOERR_SHMLOCK;
    return file()->pMethods->xShmLock(file(), offset, count, flags);
  }
  void barrier() { file()->pMethods->xShmBarrier(file()); }
  int unmap(int isLast) {
    number_ = 0;
    return file()->pMethods->xShmUnmap(file(), isLast);
  }

 private:
  sqlite3_file* file() { return reinterpret_cast<sqlite3_file*>(file_.data()); }
  ino_t numberOfShared() const {
    struct stat status;
    return ::stat(shared_.c_str(), &status) == 0 ? status.st_ino : 0;
  }

  std::vector<char> file_ = std::vector<char>(static_cast<std::size_t>(usualFiles().szOsFile));
  sqlite3_filename name_ = nullptr;
  std::string shared_;
  ino_t number_ = 0;
};

// Lies behind SQLite's own record of an open file.
struct Addition {
  const sqlite3_io_methods* usual;
  sqlite3_io_methods methods;
  Index* index;  // of a file of tables that needs it
};
Addition& additionTo(sqlite3_file* file) {
  return *reinterpret_cast<Addition*>(reinterpret_cast<char*>(file) + usualFiles().szOsFile);
}
Index& indexOf(sqlite3_file* file) { return *additionTo(file).index; }

int close(sqlite3_file* file) {
  const std::unique_ptr<Index> index(additionTo(file).index);
  return additionTo(file).usual->xClose(file);
}

// A person's share of the disk can be full, too.
bool isFull(int reason) { return reason == EDQUOT || reason == ENOSPC; }
int causeOf(sqlite3_file* file, int result) {
  int reason = 0;
  if ((result & 0xFF) == SQLITE_IOERR)
    additionTo(file).usual->xFileControl(file, SQLITE_FCNTL_LAST_ERRNO, &reason);
  return isFull(reason) ? SQLITE_FULL : result;
}

int write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 offset) {
  return causeOf(file, additionTo(file).usual->xWrite(file, bytes, count, offset));
}
int waitForDisk(sqlite3_file* file, int flags) {
  return causeOf(file, additionTo(file).usual->xSync(file, flags));
}

void shareIndex(sqlite3_io_methods& methods) {
  methods.xShmMap = [](sqlite3_file* file, int region, int size, int extend,
                       void volatile** memory) {
    return indexOf(file).map(region, size, extend, memory);
  };
  methods.xShmLock = [](sqlite3_file* file, int offset, int count, int flags) {
    return indexOf(file).lock(offset, count, flags);
  };
  methods.xShmBarrier = [](sqlite3_file* file) { indexOf(file).barrier(); };
  methods.xShmUnmap = [](sqlite3_file* file, int isLast) { return indexOf(file).unmap(isLast); };
}

int open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given) {
  const int result = usualFiles().xOpen(&usualFiles(), name, file, flags, given);
  if (result != SQLITE_OK) return isFull(errno) ? SQLITE_FULL : result;
  Addition& addition = additionTo(file);
  addition = {file->pMethods, *file->pMethods, nullptr};
  addition.methods.xClose = close;
  addition.methods.xWrite = write;
  addition.methods.xSync = waitForDisk;
  file->pMethods = &addition.methods;
  if (!(flags & SQLITE_OPEN_MAIN_DB) || !needsMemory(name)) return SQLITE_OK;
  addition.index = new Index;
  shareIndex(addition.methods);
  const int failure = addition.index->open(name);
  if (failure == SQLITE_OK) return SQLITE_OK;
  close(file);
  file->pMethods = nullptr;
  return failure;
}

const char* sharedFiles() {
  static sqlite3_vfs files = [] {
    sqlite3_vfs changed = usualFiles();
    changed.zName = "quorvanta";
    changed.szOsFile += static_cast<int>(sizeof(Addition));
    changed.xOpen = open;
    return changed;
  }();
  static const int registered = ::sqlite3_vfs_register(&files, 0);
  return registered == SQLITE_OK ? files.zName : nullptr;
}

}  // namespace

int openSharedFile(const std::string& hostFile, sqlite3** connection, int flags) {
  const int result = ::sqlite3_open_v2(hostFile.c_str(), connection, flags, sharedFiles());
  if (result == SQLITE_OK)  // the temporary folder may be full
    ::sqlite3_exec(*connection, "PRAGMA temp_store=MEMORY", nullptr, nullptr, nullptr);
  return result;
}

void keepIndexesInMemory(bool always) { isAlwaysInMemory = always; }

}  // namespace platform::sqlite
