#include "platform/mailstore/store/sqlite.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/kernel/files/host_file.h"
#include "platform/mailstore/store.h"
#include "platform/sqlite/shared_file.h"

namespace platform::mail {
namespace {

// SQLite takes damage to the first bytes of a file for many other things: a file of a later
// release, one that may not be written, or that isn't there.
bool hasDamagedHeader(const std::string& hostFile) {
  constexpr std::string_view name("SQLite format 3\0", 16);
  char header[100] = "";
  const Descriptor file(::open(hostFile.c_str(), O_RDONLY | O_CLOEXEC));
  const ssize_t size = ::read(file.number(), header, sizeof header);
  if (size <= 0) return false;  // new, or out of reach
  const auto isOneOrTwo = [&](std::size_t place) {
    return header[place] == 1 || header[place] == 2;
  };
  return size < static_cast<ssize_t>(sizeof header) ||
         !std::string_view(header, 16).starts_with(name) || !isOneOrTwo(18) || !isOneOrTwo(19) ||
         header[44] || header[45] || header[46] || header[47] < 1 || header[47] > 4;
}

}  // namespace

void Database::fail(int result) {
  switch (result & 0xFF) {
    case SQLITE_FULL:
      throw StoreFailure{MAILSTORE_DISK_FULL};
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
    case SQLITE_ERROR:  // it holds other tables than ours, or none
      throw StoreFailure{MAILSTORE_DAMAGED};
    default:
      throw StoreFailure{MAILSTORE_FAILED};
  }
}

Database::Database(const std::string& hostFile) {
  int result =
      sqlite::openSharedFile(hostFile, &connection_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
  if (result == SQLITE_OK) {
    sqlite3_busy_timeout(connection_, 30000);
    result = sqlite3_exec(connection_, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL",
                          nullptr, nullptr, nullptr);
  }
  if (result != SQLITE_OK) {
    close();
    if (hasDamagedHeader(hostFile)) throw StoreFailure{MAILSTORE_DAMAGED};
    fail(result);
  }
}

void Database::check() {
  Query result = query("PRAGMA quick_check(1)");
  if (!result.next() || result.bytes(0) != "ok") throw StoreFailure{MAILSTORE_DAMAGED};
}

Lasting::~Lasting() {
  try {
    if (wanted_) database_.waitForDisk(false);
  } catch (const StoreFailure&) {
    // Later changes wait for the disk, too.
  }
}

Transaction::Transaction(Database& database) : database_(database) {
  database_.query("BEGIN IMMEDIATE").run();
}

Transaction::~Transaction() {
  if (!open_) return;
  try {
    database_.query("ROLLBACK").run();
  } catch (const StoreFailure&) {
    // SQLite has rolled back by itself.
  }
}

void Transaction::commit() {
  database_.query("COMMIT").run();
  open_ = false;
}

void removeSideFiles(const std::string& hostFile) {
  for (const char* part : {"-wal", "-shm", "-journal"}) ::unlink((hostFile + part).c_str());
}

}  // namespace platform::mail
