/*
 * Stores messages one behind the other behind a 16-byte file header, each as a 40-byte header and
 * its content. Appending writes the message header last, and reading accepts a header only if its
 * mark and checksum fit the offset where it stands. So unfinished or damaged stretches can be
 * recognized and skipped without an index. Deletion sets a mark in the header, and clearing later
 * gives the blocks of the content back without moving any other message. Offsets for appending
 * come from the caller, who also has to keep two writers apart.
 */
#include "platform/mailstore/store/message_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/mailstore/store.h"
#include "platform/mailstore/store/settling.h"
#include "platform/mailstore/store/sqlite.h"

namespace platform::mail {
namespace {

constexpr std::size_t blockSize = 256 * 1024;

// Packed, because the struct is written to the file byte for byte. Its size is also the offset of
// the first message.
struct [[gnu::packed]] FileHeader {
  char name[8] = {'Q', 'v', 'n', 't', ';', 'm', 's', 'f'};
  DWORD generation;
  DWORD nextId;
};
static_assert(sizeof(FileHeader) == 16);

constexpr char headerMark[4] = {'\x01', 'Q', 'm', '\x02'};

// The checksum covers id, kind, added and size, 24 bytes from offset 8. flags and deleted lie
// behind that, so mark() can rewrite those 8 bytes without a new checksum.
struct [[gnu::packed]] MessageHeader {
  char mark[4];
  DWORD check;  // of what follows here up to `flags`
  DWORD id;
  DWORD kind;
  std::int64_t added;
  std::uint64_t size;
  DWORD flags;  // these two change
  DWORD deleted;
};
static_assert(sizeof(MessageHeader) == 40);

// The view points into the record, which must outlive it. An array works as well, as in mark().
template <class Record>
std::string_view bytesOf(const Record& record) {
  return {reinterpret_cast<const char*>(&record), sizeof record};
}

// The place counts too: a message may hold a copy of such a file, and is no file of messages then.
DWORD checkOf(const MessageHeader& header, std::uint64_t offset) {
  constexpr std::size_t begin = offsetof(MessageHeader, id);
  // The offset is the start value of the checksum, so the same header bytes are valid at one
  // offset and not at another.
  const uLong place = crc32(0, reinterpret_cast<const Bytef*>(&offset), sizeof offset);
  return static_cast<DWORD>(crc32(place, reinterpret_cast<const Bytef*>(&header) + begin,
                                  offsetof(MessageHeader, flags) - begin));
}

// Offset and size must be final before the call, as the checksum depends on both.
MessageHeader headerFor(const StoredMessage& message) {
  MessageHeader header{};
  std::memcpy(header.mark, headerMark, sizeof headerMark);
  header.id = message.id;
  header.kind = message.kind;
  header.added = message.added;
  header.size = message.size;
  header.flags = message.flags;
  header.deleted = message.deleted;
  header.check = checkOf(header, message.offset);
  return header;
}

[[noreturn]] void failWithErrno() { throw StoreFailure{resultFromErrno()}; }

}  // namespace

int resultFromErrno() {
  // Reads errno, so it has to be called before anything else can change that.
  return errorFromErrno(errno) == ERROR_DISK_FULL ? MAILSTORE_DISK_FULL : MAILSTORE_FAILED;
}

// A message of 100 bytes at offset 16 ends at 16 + 40 + 100 = 156, where the next one begins.
std::uint64_t StoredMessage::end() const { return offset + sizeof(MessageHeader) + size; }

std::uint64_t MessageFile::contentOf(const StoredMessage& message) {
  return message.offset + sizeof(MessageHeader);
}

std::uint64_t MessageFile::begin() { return sizeof(FileHeader); }

MessageFile MessageFile::create(const std::string& hostFile, DWORD generation, DWORD nextId) {
  Descriptor file(::open(hostFile.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  if (!file) failWithErrno();
  MessageFile result(std::move(file));
  result.renew(generation, nextId);
  return result;
}

// Touches the first 16 bytes only, so repair can use it on a file whose messages are to stay.
void MessageFile::renew(DWORD generation, DWORD nextId) {
  FileHeader header;
  header.generation = generation_ = generation;
  header.nextId = nextId_ = nextId;
  writeAt(0, bytesOf(header));
}

MessageFile::MessageFile(const std::string& hostFile)
    : file_(::open(hostFile.c_str(), O_RDWR | O_CLOEXEC)) {
  if (!file_) throw StoreFailure{errno == ENOENT ? MAILSTORE_FILES_MISSING : MAILSTORE_FAILED};
  FileHeader header;
  const std::string bytes = readAt(0, sizeof header);
  // A short or foreign header is no failure here: the object stays open without a generation from
  // the file, and repair can still reach the messages.
  if (bytes.size() != sizeof header) return;
  std::memcpy(&header, bytes.data(), sizeof header);
  if (std::memcmp(header.name, FileHeader().name, sizeof header.name) != 0) return;
  generation_ = header.generation;
  nextId_ = header.nextId;
}

std::uint64_t MessageFile::size() const {
  struct stat status {};
  if (::fstat(file_.number(), &status) != 0) failWithErrno();
  return static_cast<std::uint64_t>(status.st_size);
}

std::uint64_t MessageFile::usedBytes() const {
  struct stat status {};
  if (::fstat(file_.number(), &status) != 0) failWithErrno();
  // st_blocks counts units of 512 bytes whatever the block size of the file system. Cleared
  // stretches aren't in it, though size() still includes them.
  return static_cast<std::uint64_t>(status.st_blocks) * 512;
}

bool MessageFile::isStillAt(const std::string& hostFile) const {
  struct stat here {
  }, there{};
  // Device and inode tell whether the name still leads to the open file. A file renamed over it
  // has the same name but another inode.
  return ::fstat(file_.number(), &here) == 0 && ::stat(hostFile.c_str(), &there) == 0 &&
         here.st_dev == there.st_dev && here.st_ino == there.st_ino;
}

// Returns fewer bytes than asked for only where the file ends; callers compare the length to
// notice that.
std::string MessageFile::readAt(std::uint64_t offset, std::size_t size) const {
  std::string bytes(size, '\0');
  std::size_t length = 0;
  while (length < size) {
    const ssize_t read = ::pread(file_.number(), bytes.data() + length, size - length,
                                 static_cast<off_t>(offset + length));
    if (read < 0 && errno == EINTR) continue;
    if (read < 0) failWithErrno();
    if (read == 0) break;
    length += static_cast<std::size_t>(read);
  }
  bytes.resize(length);
  return bytes;
}

void MessageFile::writeAt(std::uint64_t offset, std::string_view bytes) {
  // pwrite may take only a part, so the loop goes on with the rest. After a failure some of the
  // bytes can already be in the file.
  while (!bytes.empty()) {
    const ssize_t written =
        ::pwrite(file_.number(), bytes.data(), bytes.size(), static_cast<off_t>(offset));
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) failWithErrno();
    bytes.remove_prefix(static_cast<std::size_t>(written));
    offset += static_cast<std::uint64_t>(written);
  }
}

// The header goes out last, so that a message that was cut off is none.
void MessageFile::append(StoredMessage& message, std::uint64_t offset,
                         const std::function<void(const Sink&)>& write) {
  message.offset = offset;
  message.size = 0;
  // 40 zero bytes hold the place of the header. A long message goes out with these first, so until
  // the real header replaces them no reader takes it for a message.
  std::string waiting(sizeof(MessageHeader), '\0');
  std::uint64_t place = offset;
  try {
    write([&](std::string_view piece) {
      message.size += piece.size();
      waiting.append(piece);
      // With pieces of 100 KiB, the third brings 307240 bytes together, more than the 256 KiB of a
      // block, and all of it is written at once. A piece is never split.
      if (waiting.size() < blockSize) return;
      writeAt(place, waiting);
      place += waiting.size();
      waiting.clear();
    });
    const MessageHeader header = headerFor(message);
    // Nothing has been written yet, so header and content of a small message go out together.
    if (place == offset) {
      std::memcpy(waiting.data(), &header, sizeof header);
      writeAt(offset, waiting);
    } else {
      writeAt(place, waiting);
      writeAt(offset, bytesOf(header));
    }
  } catch (...) {
    // Catches everything, because write is the caller's function and may throw exceptions of its
    // own.
    cutAt(offset);
    throw;
  }
  noteAddition(file_.number());
}

// Reports a failure instead of throwing, since callers have committed the change in the index by
// then.
bool MessageFile::mark(const StoredMessage& message) {
  const DWORD marks[] = {message.flags, message.deleted};
  try {
    writeAt(message.offset + offsetof(MessageHeader, flags), bytesOf(marks));
    return true;
  } catch (const StoreFailure&) {
    return false;
  }
}

// The file keeps its length, so all others stay where they are.
void MessageFile::clear(std::vector<StoredMessage> deleted) {
  // The marks must reach the disk before content is given up; otherwise a power failure could
  // leave an unmarked message full of zeros. If that can't be assured, nothing is cleared.
  if (::fdatasync(file_.number()) != 0) return;
  // In order of offset, neighbours stand next to each other, and a run can be found by comparing
  // each end with the following offset.
  std::ranges::sort(deleted, {}, &StoredMessage::offset);
  for (auto first = deleted.begin(); first != deleted.end();) {
    auto last = first;
    while (last + 1 != deleted.end() && (last + 1)->offset == last->end()) ++last;
    const StoredMessage joined = first == last ? *first : join(*first, *last);
    ::fallocate(file_.number(), FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE,
                static_cast<off_t>(contentOf(joined)), static_cast<off_t>(joined.size));
    first = last + 1;
  }
}

// Deleted neighbours become one: the disk takes only whole blocks back, and many mails are smaller.
// It has the last ID, so that no ID is given twice.
StoredMessage MessageFile::join(const StoredMessage& first, const StoredMessage& last) {
  StoredMessage joined = last;
  joined.offset = first.offset;
  // The content now reaches over the headers in between. Messages of 100 bytes at 16 and 60 bytes
  // at 156 become one at 16 with 256 - 56 = 200 bytes.
  joined.size = last.end() - contentOf(first);
  try {
    const MessageHeader header = headerFor(joined);
    writeAt(joined.offset, bytesOf(header));
    return joined;
  } catch (const StoreFailure&) {
    // Without the common header, only the first message of the run may be cleared: the headers
    // behind it are still needed to walk the file.
    return first;
  }
}

std::optional<StoredMessage> MessageFile::headerAt(std::uint64_t offset) const {
  const std::string bytes = readAt(offset, sizeof(MessageHeader));
  MessageHeader header;
  if (bytes.size() != sizeof header) return std::nullopt;
  std::memcpy(&header, bytes.data(), sizeof header);
  if (std::memcmp(header.mark, headerMark, sizeof headerMark) != 0) return std::nullopt;
  if (header.check != checkOf(header, offset)) return std::nullopt;
  return StoredMessage{header.id,    header.kind, header.flags, header.deleted != 0,
                       header.added, offset,      header.size};
}

std::optional<StoredMessage> MessageFile::next(std::uint64_t offset) const {
  const std::uint64_t end = size();
  while (offset < end) {
    const auto message = headerAt(offset);
    // A header whose message would reach past the end of the file belongs to none that is whole,
    // so the search goes on behind it.
    if (message && message->end() <= end) return message;
    // One byte further, or the search would find the same mark again and never end.
    ++offset;
    for (;;) {
      const std::string block = readAt(offset, blockSize);
      const std::size_t found = block.find(std::string_view(headerMark, sizeof headerMark));
      if (found != std::string::npos) {
        offset += found;
        break;
      }
      if (block.size() < blockSize) return std::nullopt;
      // Blocks overlap by the 4 bytes of the mark, so one that lies across the border is found
      // whole in the next block.
      offset += block.size() - sizeof headerMark;
    }
  }
  return std::nullopt;
}

bool MessageFile::holds(const StoredMessage& message) const {
  // A valid header must also have the same ID and size, because joining deleted neighbours may
  // have put another message at this offset.
  if (const auto found = headerAt(message.offset))
    return found->id == message.id && found->size == message.size;
  // Damage to the header alone costs no mail: the next one lies where this one should end.
  return message.end() == size() || headerAt(message.end());
}

std::string MessageFile::read(const StoredMessage& message, std::uint64_t position,
                              std::size_t size) const {
  // Keeps a read inside the message: from 100 bytes, 64 at position 90 give 10, and a position at
  // or behind the end gives an empty string.
  const std::uint64_t rest = position < message.size ? message.size - position : 0;
  return readAt(contentOf(message) + position,
                static_cast<std::size_t>(std::min<std::uint64_t>(size, rest)));
}

void MessageFile::copyContent(const StoredMessage& message, const Sink& sink) const {
  for (std::uint64_t position = 0; position < message.size;) {
    const std::string piece = read(message, position, blockSize);
    // Size says there is more, but the file has ended. Without this check the loop would not
    // advance.
    if (piece.empty()) throw StoreFailure{MAILSTORE_DAMAGED};
    sink(piece);
    position += piece.size();
  }
}

void MessageFile::cutAt(std::uint64_t offset) {
  // The result is passed over, as this often runs while another failure is being handled. If the
  // file stays longer, followMessages looks through the rest later.
  [[maybe_unused]] const int result = ::ftruncate(file_.number(), static_cast<off_t>(offset));
}

void MessageFile::settle() const {
  // Unlike in clear(), a failure is thrown, because compact() must not commit an index for a file
  // that may not be on the disk.
  if (::fdatasync(file_.number()) != 0) failWithErrno();
}

}  // namespace platform::mail
