// The messages of one folder as they came, one behind the other, each with a small header: the
// file "00n.msf". All else that the store knows of a folder can be made again from it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

namespace platform::mail {

struct StoredMessage {
  DWORD id = 0;
  DWORD kind = 0;
  DWORD flags = 0;
  bool deleted = false;
  std::int64_t added = 0;    // FILETIME
  std::uint64_t offset = 0;  // of its header
  std::uint64_t size = 0;    // of the content

  std::uint64_t end() const;
};

class MessageFile {
 public:
  // A new empty file, in place of one that is there. `generation` tells it from the file that it
  // will replace, `nextId` is the first ID that no message ever had.
  static MessageFile create(const std::string& hostFile, DWORD generation, DWORD nextId);
  explicit MessageFile(const std::string& hostFile);

  void renew(DWORD generation, DWORD nextId);  // the messages stay

  DWORD generation() const { return generation_; }
  DWORD nextId() const { return nextId_; }
  std::uint64_t size() const;
  std::uint64_t usedBytes() const;  // of the disk
  static std::uint64_t begin();     // where the first message lies
  // False: another file has taken its place, or it was removed.
  bool isStillAt(const std::string& hostFile) const;

  // Takes the pieces of a message's content.
  using Sink = std::function<void(std::string_view)>;
  // Writes the message at `offset`, where the last one ended; `write` gives the content. Fills in
  // offset and size. A failure leaves nothing behind.
  void append(StoredMessage& message, std::uint64_t offset,
              const std::function<void(const Sink&)>& write);
  // Its flags, and whether it is deleted, for the day when the index is lost. Until then the index
  // counts, so nothing is wrong when the disk refuses this (false).
  bool mark(const StoredMessage& message);
  // Gives the disk the room of contents that nobody will read again. All of them are marked so.
  void clear(std::vector<StoredMessage> deleted);

  // The next whole message at or behind `offset`; damaged places are passed over.
  std::optional<StoredMessage> next(std::uint64_t offset) const;
  // Whether the message lies where it should.
  bool holds(const StoredMessage& message) const;
  // Up to `size` bytes of the content from `position` on, fewer at its end.
  std::string read(const StoredMessage& message, std::uint64_t position, std::size_t size) const;
  void copyContent(const StoredMessage& message, const Sink& sink) const;
  // For readers that take an open file: the content lies there from `contentOf` to the end.
  int number() const { return file_.number(); }
  static std::uint64_t contentOf(const StoredMessage& message);

  void cutAt(std::uint64_t offset);
  void settle() const;  // waits until all lies on the disk

 private:
  explicit MessageFile(Descriptor file) : file_(std::move(file)) {}
  StoredMessage join(const StoredMessage& first, const StoredMessage& last);
  std::string readAt(std::uint64_t offset, std::size_t size) const;
  void writeAt(std::uint64_t offset, std::string_view bytes);
  std::optional<StoredMessage> headerAt(std::uint64_t offset) const;

  Descriptor file_;
  DWORD generation_ = 0;  // 0: the beginning of the file is damaged
  DWORD nextId_ = 1;
};

// The result for an operation that the host refused: MAILSTORE_DISK_FULL, or that it failed.
int resultFromErrno();

}  // namespace platform::mail
