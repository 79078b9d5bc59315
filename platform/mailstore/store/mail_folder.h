// One folder of a store: its messages ("00n.msf") and their index ("00n.mif"), which SQLite keeps.
// A message is there once its file holds it; the index follows, also after the program was killed
// in between. Failures are thrown as StoreFailure.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/mailstore/store/message_file.h"
#include "platform/mailstore/store/sqlite.h"
#include "platform/mailstore/store/summary.h"

namespace platform::mail {

struct FolderFiles {
  FolderFiles(const std::string& hostFolder, DWORD folder);

  std::string messages;
  std::string index;

  bool anyExists() const;
  bool bothExist() const;
  void remove() const;
};

class MailFolder {
 public:
  static void create(const FolderFiles& files);
  // Makes missing files and a new index from the messages that can be read.
  static void repair(const FolderFiles& files);
  explicit MailFolder(const FolderFiles& files);
  void check() { index_.check(); }  // of a damaged index some messages may be missing

  // False: somebody replaced or removed the files, so this object is of no use any more.
  bool isCurrent() const;

  // The next ID in the order of adding; 0: none.
  DWORD next(DWORD before, bool withDeleted);
  bool holds(DWORD id) { return findIfThere(id).has_value(); }
  DWORD flagsOf(DWORD id);
  void setFlags(DWORD id, DWORD flags);
  void remove(std::span<const DWORD> ids);   // passes over those that aren't there
  MAILSTORE_ENVELOPE* envelopeOf(DWORD id);  // to be freed with freeEnvelope

  using ContentWriter = std::function<void(const MessageFile::Sink&)>;
  DWORD add(DWORD kind, DWORD flags, const Summary& summary, const ContentWriter& write);
  // The new ID of each, or 0 when it isn't there or damaged. The source may be this folder.
  std::vector<DWORD> addCopies(MailFolder& source, std::span<const DWORD> ids, bool keepTimes);
  DWORD lastId();  // that a message ever had
  // Whether both are there with the same content.
  bool hasCopyOf(MailFolder& source, DWORD original, DWORD id);
  void settle() const { messages_.settle(); }
  DWORD kindOf(DWORD id) { return find(id).kind; }
  void copyContent(DWORD id, const MessageFile::Sink& sink);
  std::string read(DWORD id, std::uint64_t position, std::size_t size);

  std::uint64_t deletedBytes();  // that they still take of the disk
  void compact();
  void clearDeleted();  // where compacting has no room for a second file
  // Lets the index begin its log anew, which a full disk has no room to make longer.
  void foldLog();

 private:
  struct End {
    std::uint64_t offset;
    DWORD nextId;
  };
  End endForAdditions();

  std::uint64_t sizeOf(std::span<const DWORD> ids);
  StoredMessage find(DWORD id);
  std::optional<StoredMessage> findIfThere(DWORD id);
  Summary storedSummary(DWORD id);
  void followCompacting();
  void followMessages();
  void takeUpLostMessages();
  void insert(const StoredMessage& message, const Summary& summary);
  Summary summaryFrom(const StoredMessage& message) const;
  void setEnd(std::uint64_t end, DWORD nextId);

  const FolderFiles files_;
  const std::uint64_t indexIdentity_;  // of the host's
  Database index_;
  MessageFile messages_;
};

void freeEnvelope(MAILSTORE_ENVELOPE* envelope);

}  // namespace platform::mail
