/*
 * Keeps a good copy of the registry's file and puts a repaired one in the place of a damaged one.
 * The state between steps lies in file names: a draft may be half written, a successor is
 * complete, and the main file's absence says that the replacement has begun. replaceDamaged holds
 * other writers off, salvages from a copy with a mended header, renames the draft to successor,
 * sets the damaged file aside and lets finishReplacing move the successor in. A program that dies
 * on the way thus leaves either the old file or a complete new one.
 */
#include "platform/registry/repair.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>

#include "platform/kernel/processes/notice.h"
#include "platform/kernel/processes/session.h"
#include "platform/registry/database.h"
#include "platform/registry/salvage.h"
#include "platform/sqlite/shared_file.h"

namespace platform::registry {
namespace {

constexpr char copyName[] = "registry.good";
constexpr char freshName[] = "registry.fresh";
// Both keepCopy and makeSuccessor write here and rename only what is complete, so a half-written
// file never bears another name.
constexpr char draftName[] = "registry.draft";
// Complete: all that is missing is that it takes the place of the damaged one.
constexpr char successorName[] = "registry.next";

constexpr char mendedName[] = "registry.mended";

// What a registry file has at this place of its header; 0 too while it has no tables yet.
struct HeaderByte {
  std::size_t place;
  char value;
  bool isLate = false;
};
// Places that aren't listed are neither checked nor mended. Place 47, for instance, may hold 4 or
// 0, but place 18 nothing except 2.
constexpr HeaderByte headerBytes[] = {
    {16, 16}, {17, 0}, {18, 2}, {19, 2},       {20, 0}, {21, 64}, {22, 32}, {23, 32},
    {44, 0},  {45, 0}, {46, 0}, {47, 4, true}, {52, 0}, {53, 0},  {54, 0},  {55, 0},
    {56, 0},  {57, 0}, {58, 0}, {59, 1, true}, {60, 0}, {61, 0},  {62, 0},  {63, 1, true}};
// The length of 16 takes in the literal's closing zero, which is part of the header.
constexpr std::string_view headerText("SQLite format 3", 16);
constexpr std::size_t headerSize = 100;

bool isSound(const HeaderByte& byte, char value) {
  return value == byte.value || (byte.isLate && value == 0);
}

std::string timeText(const char* format) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[40];
  return std::string(text, std::strftime(text, sizeof text, format, &local));
}

bool exists(const std::string& path) { return ::access(path.c_str(), F_OK) == 0; }

// The side files must go too: SQLite would apply a log left behind to the next file of that name.
void remove(const std::string& path) {
  for (const char* part : {"", "-wal", "-shm", "-journal"}) ::unlink((path + part).c_str());
}

// An empty one, which SQLite fills without making it readable for others.
std::string newFile(const char* name) {
  // The old file is removed first because open applies the mode 0600 only to a file that it
  // creates.
  const std::string path = sessionFile(name);
  remove(path);
  Descriptor(::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
  return path;
}

bool moveInto(const std::string& from, const std::string& to) {
  return ::rename(from.c_str(), to.c_str()) == 0;
}

// Programs that still use the damaged file write nothing into it while it is read, and look for its
// successor afterwards.
class WritersHeldOff {
 public:
  explicit WritersHeldOff(const std::string& path) {
    constexpr int patience = 30000;
    sqlite::openSharedFile(path, &connection_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
    sqlite3_busy_timeout(connection_, patience);
    // The damaged file's log stays a part of it.
    sqlite3_db_config(connection_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    // Takes the write lock at once, waiting up to 30 seconds for a writer to finish. Nothing is
    // ever written or committed, so closing the connection just gives the lock back.
    sqlite3_exec(connection_, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
  }
  ~WritersHeldOff() { sqlite3_close(connection_); }
  WritersHeldOff(const WritersHeldOff&) = delete;
  WritersHeldOff& operator=(const WritersHeldOff&) = delete;

 private:
  sqlite3* connection_ = nullptr;
};

// One with a sound header, which gives all that is behind it; or the file itself.
std::string withMendedHeader(const std::string& damaged) {
  // The damaged file itself is never changed. Its log is copied along, since the latest changes
  // may be in there alone.
  const std::string copy = newFile(mendedName);
  for (const char* part : {"", "-wal"}) {
    std::error_code error;
    std::filesystem::copy_file(damaged + part, copy + part,
                               std::filesystem::copy_options::overwrite_existing, error);
    // A missing log is no error.
    if (error && error != std::errc::no_such_file_or_directory) return damaged;
  }
  const Descriptor file(::open(copy.c_str(), O_RDWR | O_CLOEXEC));
  char header[headerSize];
  if (!file || ::pread(file.number(), header, headerSize, 0) != headerSize) return damaged;
  headerText.copy(header, headerText.size());
  for (const HeaderByte& byte : headerBytes)
    if (!isSound(byte, header[byte.place])) header[byte.place] = byte.value;
  return ::pwrite(file.number(), header, headerSize, 0) == headerSize ? copy : damaged;
}

bool makeSuccessor(const std::string& damaged) {
  if (hasCopy() && salvage(damaged, sessionFile(copyName), newFile(draftName))) return true;
  {
    // The block closes the new registry before salvage attaches its file.
    Database fresh(freshName);
    fresh.query("SELECT 1").run();
  }
  const bool made = salvage(damaged, sessionFile(freshName), newFile(draftName));
  remove(sessionFile(freshName));
  return made;
}

// Gives the name under which it is kept.
std::string setAside(const std::string& path) {
  // The name is exact to the second. A second damaged file within that second gets "-2" at its
  // end, the next one "-3".
  const std::string name = "registry-damaged-" + timeText("%Y%m%d-%H%M%S");
  std::string free = name + ".sqlite";
  for (int i = 2; exists(sessionFile(free)); ++i) free = name + "-" + std::to_string(i) + ".sqlite";
  // The file itself goes first: without it, the next program to come ends the replacement.
  for (const char* part : {"", "-wal", "-shm"}) {
    // A log or its index may well be missing, so ENOENT passes.
    if (!moveInto(path + part, sessionFile(free) + part) && errno != ENOENT) {
      logEvent("The damaged registry can't be set aside: " + std::string(std::strerror(errno)));
      throw Failure{ERROR_BADDB};
    }
  }
  return free;
}

}  // namespace

// The lock is on a file of its own, which stays where it is while the registry's file is renamed.
OpeningLock::OpeningLock() : lock_(sessionFile("registry.lock")) {}

bool enterAsFirstUser() {
  // Never destroyed, so the shared lock lasts until the process ends. A later call finds it and
  // returns false.
  static Descriptor& share = *new Descriptor;
  if (share) return false;
  share = Descriptor(
      ::open(sessionFile("run/registry.users").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  // The exclusive lock succeeds only while no other program holds its shared one. It is then
  // turned into a shared one, so that later programs see this one without being kept out.
  const bool isFirst = share && ::flock(share.number(), LOCK_EX | LOCK_NB) == 0;
  if (share) ::flock(share.number(), LOCK_SH);
  return isFirst;
}

bool hasCopy() { return exists(sessionFile(copyName)); }

bool hasSoundHeader(sqlite3* connection) {
  // A file shorter than 100 bytes gives a short read, not SQLITE_OK, and so passes as sound.
  sqlite3_file* file = nullptr;
  char header[headerSize];
  // Read by SQLite's own hand: closing the file once more would drop this program's locks.
  if (sqlite3_file_control(connection, "main", SQLITE_FCNTL_FILE_POINTER, &file) != SQLITE_OK ||
      !file || !file->pMethods || file->pMethods->xRead(file, header, headerSize, 0) != SQLITE_OK)
    return true;
  return std::string_view(header, headerText.size()) == headerText &&
         std::ranges::all_of(headerBytes, [&](const HeaderByte& byte) {
           return isSound(byte, header[byte.place]);
         });
}

void keepCopy(sqlite3* connection) {
  // Brings the log into the main file first, so that the file's time tells of the latest change
  // when it is compared below.
  sqlite3_exec(connection, "PRAGMA wal_checkpoint(TRUNCATE)", nullptr, nullptr, nullptr);
  std::error_code error;
  const auto changed = std::filesystem::last_write_time(sessionFile(mainFileName), error);
  const auto copied = std::filesystem::last_write_time(sessionFile(copyName), error);
  // Equal times aren't enough, as a change may have followed the copy within the same tick. A
  // missing copy sets the error and is made.
  if (!error && copied > changed) return;
  const std::string draft = newFile(draftName);
  sqlite3_stmt* copying = nullptr;
  // VACUUM INTO accepts only a missing or empty target, which newFile provides. Should it fail,
  // the previous copy stays.
  sqlite3_prepare_v2(connection, "VACUUM INTO ?", -1, &copying, nullptr);
  sqlite3_bind_text(copying, 1, draft.c_str(), -1, SQLITE_STATIC);
  const bool done = sqlite3_step(copying) == SQLITE_DONE;
  sqlite3_finalize(copying);
  if (done) {
    moveInto(draft, sessionFile(copyName));
  } else {
    remove(draft);
  }
}

void replaceDamaged(const std::string& reason) {
  const std::string path = sessionFile(mainFileName);
  logEvent("The registry is damaged: " + reason);
  // Held until the function returns, so nobody writes to the file between its reading and its
  // replacement.
  const WritersHeldOff writers(path);
  const bool isMade = makeSuccessor(withMendedHeader(path));
  remove(sessionFile(mendedName));
  // This rename declares the file complete; finishReplacing looks for no other name.
  if (!isMade || !moveInto(sessionFile(draftName), sessionFile(successorName))) {
    remove(sessionFile(draftName));
    logEvent("It can't be repaired now.");
    throw Failure{ERROR_BADDB};
  }
  const std::string kept = setAside(path);
  finishReplacing();
  logEvent("It is kept as " + kept + ". What could be read of it is in a new one" +
           (hasCopy() ? ", and the rest as it was at the last good start." : "."));
  leaveNotice(
      "Your settings were damaged and have been repaired. Please check them: what was changed last "
      "may be missing.");
}

void finishReplacing() {
  const std::string path = sessionFile(mainFileName);
  const std::string successor = sessionFile(successorName);
  if (!exists(successor)) return;
  if (exists(path)) {  // nothing was replaced yet, and the file was written to since
    remove(successor);
    return;
  }
  // The main file is gone, but its log may remain and must not be applied to the successor.
  remove(path);
  if (!moveInto(successor, path)) throw Failure{ERROR_BADDB};
}

void logEvent(const std::string& line) {
  const Descriptor log(
      ::open(sessionFile("registry.log").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
  // The line goes out in one write in append mode, so that lines of several programs don't
  // overwrite each other.
  const std::string text = timeText("%Y-%m-%d %H:%M:%S ") + line + "\n";
  if (log && ::write(log.number(), text.data(), text.size()) < 0) return;  // nothing can be done
}

}  // namespace platform::registry
