/*
 * Keeps one folder as two files: messages lie one behind the other in a plain file, and an SQLite
 * index tells where each lies and what a list shows of it. Additions go to the message file first
 * and to the index second, while deletions and flags are committed in the index first and marked
 * in the file afterwards. Both files carry a generation number; where they differ, a compacting
 * has been committed but its new file is not yet in place. Opening therefore first brings the
 * generations together and then reads what lies behind the end that the index knows. Work that
 * changes offsets runs in a transaction of the index, which orders programs that share the folder.
 */
#include "platform/mailstore/store/mail_folder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <optional>
#include <vector>

#include "platform/mailstore/store/structured_message.h"

namespace platform::mail {
namespace {

// The folder table has exactly one row, put there by createIndex. Queries rely on this when they
// join it to messages without a condition.
constexpr const char* schema = R"(
CREATE TABLE folder(
  generation INTEGER NOT NULL,       -- of the file of messages that this index is of
  end INTEGER NOT NULL,              -- how much of it is in the index
  next_id INTEGER NOT NULL);
CREATE TABLE messages(
  id INTEGER PRIMARY KEY,
  flags INTEGER NOT NULL,
  kind INTEGER NOT NULL,
  offset INTEGER NOT NULL,
  size INTEGER NOT NULL,
  added INTEGER NOT NULL,            -- FILETIME, as the two behind it
  written INTEGER NOT NULL,
  received INTEGER NOT NULL,
  attachments INTEGER NOT NULL,
  subject BLOB NOT NULL,
  people BLOB NOT NULL,
  extension BLOB NOT NULL);
CREATE TABLE deleted(id INTEGER PRIMARY KEY);
PRAGMA user_version=1;
)";

// O_TRUNC empties a draft that an earlier attempt left behind, so the schema meets no tables of
// the same names.
void makeEmptyFile(const std::string& hostFile) {
  const Descriptor file(::open(hostFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  if (!file) throw StoreFailure{resultFromErrno()};
}

void moveFile(const std::string& from, const std::string& to) {
  if (::rename(from.c_str(), to.c_str()) != 0) throw StoreFailure{resultFromErrno()};
}

// An index that knows no message yet, in place of one that is there.
void createIndex(const std::string& hostFile, DWORD generation) {
  // The index is built under another name and renamed when complete, so a program killed halfway
  // leaves no half-made index under the real name.
  const std::string draft = hostFile + ".new";
  removeSideFiles(draft);
  makeEmptyFile(draft);
  {
    Database index(draft);
    Transaction creation(index);
    index.execute(schema);
    // The first ID is 1 because next() returns 0 for none. The end starts right behind the file
    // header, so a new index counts every message in the file as still to be taken up.
    index.query("INSERT INTO folder VALUES(?, ?, 1)")
        .bind(generation)
        .bind(static_cast<std::int64_t>(MessageFile::begin()))
        .run();
    creation.commit();
    index.complete();
  }
  // A log left by the old index must be gone before the new file gets its name, or SQLite would
  // take it for the log of the new one.
  removeSideFiles(hostFile);
  moveFile(draft, hostFile);
}

// Smaller deletions wait for the next compacting.
constexpr std::uint64_t worthClearing = 16 * 1024;

// It lies in the same directory as the message file, so a single rename can put it in place.
std::string compactedFile(const FolderFiles& files) { return files.messages + ".new"; }

// The index is for the new file as soon as compacting is done with it; whoever comes first then
// puts the file in its place. Nobody else may change the index meanwhile.
MessageFile openMessages(const FolderFiles& files, DWORD generation) {
  // Say the index is at generation 5. A message file of 5 is used as it is; one of 4 is replaced
  // by the compacted file if that has 5. A draft whose compacting never committed is not looked
  // at, since index and message file then still agree on 4.
  MessageFile messages(files.messages);
  if (messages.generation() == generation) return messages;
  const std::string compacted = compactedFile(files);
  if (::access(compacted.c_str(), F_OK) == 0 && MessageFile(compacted).generation() == generation) {
    moveFile(compacted, files.messages);
    return MessageFile(files.messages);
  }
  throw StoreFailure{MAILSTORE_DAMAGED};
}

// A file that can't be looked up gives 0, so a removed index no longer equals the number noted at
// opening.
std::uint64_t identityOf(const std::string& hostFile) {
  struct stat status {};
  return ::stat(hostFile.c_str(), &status) == 0 ? status.st_ino : 0;
}

// Runs while files_ is initialized, ahead of the members that open the files, so a missing one is
// reported as MAILSTORE_FILES_MISSING.
const FolderFiles& existing(const FolderFiles& files) {
  if (!files.bothExist()) throw StoreFailure{MAILSTORE_FILES_MISSING};
  return files;
}

DWORD generationOf(Database& index) {
  Query state = index.query("SELECT generation FROM folder");
  if (!state.next()) throw StoreFailure{MAILSTORE_DAMAGED};
  return static_cast<DWORD>(state.number(0));
}

// An envelope with all that it points to.
struct OwnedEnvelope : MAILSTORE_ENVELOPE {
  std::string subjectText;
  std::string people;
  std::vector<MAILSTORE_ADDRESS> addresses;
  std::string extensionData;
  MAILSTORE_EXTENSION extensionRecord{};

  void unpackPeople();
  void unpackExtension(std::string_view packed);
};

const char* textOrNone(const char* text) { return *text ? text : nullptr; }

// Each entry is a kind byte, a name and an address, both ended by a zero byte. If the last text
// lacks its zero, strlen stops at the one that std::string keeps behind its data; place then lies
// past end and the loop stops.
void OwnedEnvelope::unpackPeople() {
  // They point to each other, so they may not move. The last text of damaged ones has no end.
  addresses.reserve(static_cast<std::size_t>(std::ranges::count(people, '\0')) / 2 + 1);
  const char* const end = people.data() + people.size();
  for (const char* place = people.data(); place < end;) {
    MAILSTORE_ADDRESS entry{};
    entry.kind = static_cast<BYTE>(*place++);
    entry.name = textOrNone(place);
    place += std::strlen(place) + 1;
    if (place >= end) break;
    entry.address = textOrNone(place);
    place += std::strlen(place) + 1;
    addresses.push_back(entry);
  }
  // Linking waits until the vector has its final length. The first sender goes to its own field;
  // everyone else, further senders too, is chained as a recipient in stored order, with link at
  // the pointer to be filled next.
  MAILSTORE_ADDRESS** link = &recipients;
  for (MAILSTORE_ADDRESS& entry : addresses) {
    if (entry.kind == MAILSTORE_SENDER && !sender) {
      sender = &entry;
    } else {
      *link = &entry;
      link = &entry.next;
    }
  }
}

// Packed form: kind, size, then the data. With too few bytes for the two fields, the extension
// pointer stays null. The data is copied because the record has to point at memory that lives as
// long as the envelope.
void OwnedEnvelope::unpackExtension(std::string_view packed) {
  constexpr std::size_t fields = sizeof extensionRecord.kind + sizeof extensionRecord.size;
  if (packed.size() < fields) return;
  std::memcpy(&extensionRecord.kind, packed.data(), sizeof extensionRecord.kind);
  std::memcpy(&extensionRecord.size, packed.data() + sizeof extensionRecord.kind,
              sizeof extensionRecord.size);
  constexpr DWORD largest = 1 << 20;
  // Checked before resize, so that a wrong length can't ask for a huge buffer.
  if (extensionRecord.size > largest) return;  // damaged
  extensionData = packed.substr(fields);
  // The stored size may be larger than the data that is there. With 100 announced and 40 stored,
  // 60 zero bytes are added, so a reader that trusts the size stays inside the buffer.
  extensionData.resize(std::max<std::size_t>(extensionRecord.size, extensionData.size()));
  extensionRecord.data = reinterpret_cast<const BYTE*>(extensionData.data());
  extension = &extensionRecord;
}

}  // namespace

// The two zeros are a fixed prefix and no padding: folder 3 gives "003.msf", folder 12 gives
// "0012.msf".
FolderFiles::FolderFiles(const std::string& hostFolder, DWORD folder)
    : messages(hostFolder + "/00" + std::to_string(folder) + ".msf"),
      index(hostFolder + "/00" + std::to_string(folder) + ".mif") {}

bool FolderFiles::anyExists() const {
  return ::access(messages.c_str(), F_OK) == 0 || ::access(index.c_str(), F_OK) == 0;
}

bool FolderFiles::bothExist() const {
  return ::access(messages.c_str(), F_OK) == 0 && ::access(index.c_str(), F_OK) == 0;
}

// Results of unlink are ignored, so this also works when some of the files are already gone.
void FolderFiles::remove() const {
  ::unlink(compactedFile(*this).c_str());
  ::unlink(messages.c_str());
  ::unlink(index.c_str());
  removeSideFiles(index);
}

void MailFolder::create(const FolderFiles& files) {
  // Both files start at generation 1, so the first opening finds them in agreement.
  MessageFile::create(files.messages, 1, 1);
  createIndex(files.index, 1);
}

void MailFolder::repair(const FolderFiles& files) {
  const std::string compacted = compactedFile(files);
  if (::access(files.messages.c_str(), F_OK) != 0) MessageFile::create(files.messages, 1, 1);
  MessageFile messages(files.messages);
  // Generation 0 means that the file header could not be read. Only that header is written anew;
  // the messages behind it stay.
  if (!messages.generation()) messages.renew(1, 1);
  // Its messages are those of the old file, unless compacting came as far as its last step.
  ::unlink(compacted.c_str());
  createIndex(files.index, messages.generation());
  // The fresh index ends right behind the file header, so the constructor walks the whole file and
  // enters each message it can read.
  MailFolder folder(files);  // which takes up the messages
}

// The identity is noted before the index is opened. If somebody replaces the file in between,
// isCurrent() returns false instead of vouching for a pair that doesn't belong together.
MailFolder::MailFolder(const FolderFiles& files)
    : files_(existing(files)),
      indexIdentity_(identityOf(files.index)),
      index_(files.index),
      messages_(files.messages) {
  // This has to come first: the end in the index is an offset in the file of its own generation
  // and means nothing in another.
  followCompacting();
  followMessages();
}

bool MailFolder::isCurrent() const {
  // A compacting by another program puts a new file under the name, so this turns false for an
  // object that still has the old one open. After its own compacting the object holds the new file
  // and stays current.
  return messages_.isStillAt(files_.messages) && identityOf(files_.index) == indexIdentity_;
}

// By another program, which may also have stopped between its two steps.
void MailFolder::followCompacting() {
  if (messages_.generation() == generationOf(index_)) return;
  // This transaction is only a lock around the rename and writes nothing, so it ends without a
  // commit. A caller that already has a change running is covered by that one.
  std::optional<Transaction> order;
  if (!index_.isChanging()) order.emplace(index_);
  // The generation is read again under the lock, as it may have moved on since the first
  // comparison.
  messages_ = openMessages(files_, generationOf(index_));
}

// Takes up messages that the index doesn't know, and cuts off one that was never finished.
void MailFolder::followMessages() {
  const auto behind = [&] {
    Query state = index_.query("SELECT end FROM folder");
    state.next();
    return static_cast<std::uint64_t>(state.number(0));
  };
  // The usual case: equal lengths mean nothing to take up, and no transaction is needed.
  if (messages_.size() == behind()) return;
  std::optional<Transaction> change;
  if (!index_.isChanging()) change.emplace(index_);
  // Compacting may have happened before the lock was ours, so the right file must be open before
  // its length is compared with the end.
  followCompacting();
  std::uint64_t end = behind();  // another program may have done it by now
  // A file shorter than the index says has lost messages that were already entered.
  if (messages_.size() < end) throw StoreFailure{MAILSTORE_DAMAGED};
  // The file header remembers the next ID from its creation. It counts even when the messages with
  // the highest IDs are no longer in the file.
  DWORD nextId = messages_.nextId();
  while (const auto message = messages_.next(end)) {
    if (message->deleted) {
      index_.query("INSERT OR IGNORE INTO deleted VALUES(?)").bind(message->id).run();
    } else {
      insert(*message, summaryFrom(*message));
    }
    end = message->end();
    nextId = std::max(nextId, message->id + 1);
  }
  // Rows and end change in the same transaction, so a stop in between leaves both as they were and
  // the same messages are read again.
  setEnd(end, nextId);
  // What remains behind the last whole message is no message. Without the cut, the lengths would
  // differ at every later opening.
  if (messages_.size() > end) messages_.cutAt(end);
  if (change) change->commit();
}

// Rebuilds from the content what add() is given by its caller. Any standard exception or store
// failure leads to an empty summary, so one unreadable message can't stop the others from being
// taken up.
Summary MailFolder::summaryFrom(const StoredMessage& message) const {
  try {
    if (message.kind != MAILSTORE_STRUCTURED) {
      return summaryOf(ParsedMail(messages_.number(),
                                  static_cast<std::int64_t>(MessageFile::contentOf(message)),
                                  static_cast<std::int64_t>(message.end())));
    }
    const auto read = [&](std::uint64_t position, std::size_t size) {
      return messages_.read(message, position, size);
    };
    MAILSTORE_BIN* const record = readStructured(read, AttachedFiles::Leave);
    const Summary summary = summaryOf(*record);
    freeStructured(record);
    return summary;
  } catch (const StoreFailure&) {
  } catch (const std::exception&) {
  }
  return {};  // damaged, but what is left of it stays in the list
}

void MailFolder::setEnd(std::uint64_t end, DWORD nextId) {
  // next_id only grows: with 9 stored and 7 passed it stays 9. An ID is therefore not given again
  // after its message is gone.
  index_.query("UPDATE folder SET end=?, next_id=max(next_id, ?)")
      .bind(static_cast<std::int64_t>(end))
      .bind(nextId)
      .run();
}

void MailFolder::insert(const StoredMessage& message, const Summary& summary) {
  // The values are bound in the order of the columns in the schema, which has flags before kind,
  // unlike StoredMessage.
  index_.query("INSERT OR REPLACE INTO messages VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)")
      .bind(message.id)
      .bind(message.flags)
      .bind(message.kind)
      .bind(static_cast<std::int64_t>(message.offset))
      .bind(static_cast<std::int64_t>(message.size))
      .bind(message.added)
      .bind(summary.written)
      .bind(summary.received)
      .bind(summary.attachmentCount)
      .bindBytes(summary.subject)
      .bindBytes(summary.people)
      .bindBytes(summary.extension)
      .run();
}

DWORD MailFolder::next(DWORD before, bool withDeleted) {
  // With messages 2 and 5 and a deleted 3, next(2, true) gives 3 and next(2, false) gives 5. The
  // number in ?1 lets one bind fill both places.
  Query found = withDeleted ? index_.query(
                                  "SELECT min(id) FROM (SELECT min(id) AS id FROM messages "
                                  "WHERE id>?1 UNION ALL SELECT min(id) FROM deleted WHERE id>?1)")
                            : index_.query("SELECT min(id) FROM messages WHERE id>?");
  found.bind(before);
  return found.next() ? static_cast<DWORD>(found.number(0)) : 0;
}

StoredMessage MailFolder::find(DWORD id) {
  if (const auto message = findIfThere(id)) return *message;
  throw StoreFailure{MAILSTORE_NO_MESSAGE};
}

std::optional<StoredMessage> MailFolder::findIfThere(DWORD id) {
  // Offset and generation come from one query, so they belong together. If another program has
  // compacted since, the offset doesn't fit the open file; the loop then opens the new one and
  // asks again.
  for (;; followCompacting()) {
    Query found = index_.query(
        "SELECT flags, kind, offset, size, added, generation FROM messages, folder WHERE id=?");
    if (!found.bind(id).next()) return std::nullopt;
    if (static_cast<DWORD>(found.number(5)) != messages_.generation()) continue;
    return StoredMessage{id,
                         static_cast<DWORD>(found.number(1)),
                         static_cast<DWORD>(found.number(0)),
                         false,
                         found.number(4),
                         static_cast<std::uint64_t>(found.number(2)),
                         static_cast<std::uint64_t>(found.number(3))};
  }
}

DWORD MailFolder::flagsOf(DWORD id) { return find(id).flags; }

void MailFolder::setFlags(DWORD id, DWORD flags) {
  // The index decides what the flags are; the mark in the file serves a later rebuild. Its result
  // is ignored, since the change is already committed by then.
  Transaction change(index_);
  StoredMessage message = find(id);
  index_.query("UPDATE messages SET flags=? WHERE id=?").bind(flags).bind(id).run();
  change.commit();
  message.flags = flags;
  messages_.mark(message);
}

std::uint64_t MailFolder::sizeOf(std::span<const DWORD> ids) {
  std::uint64_t size = 0;
  for (const DWORD id : ids)
    if (const auto message = findIfThere(id)) size += message->size;
  return size;
}

void MailFolder::remove(std::span<const DWORD> ids) {
  std::vector<StoredMessage> removed;
  // What is cleared can't come back after a failure of the power.
  const bool clears = sizeOf(ids) >= worthClearing;
  // From 16384 bytes of content on, space is given back at once: two mails of 9000 bytes reach
  // that, one doesn't and is only marked.
  const Lasting lasting(index_, clears);
  Transaction change(index_);
  for (const DWORD id : ids) {
    const auto message = findIfThere(id);
    // An ID listed twice is passed over the second time, because its row is gone already. So the
    // plain INSERT below meets no duplicate.
    if (!message) continue;
    index_.query("DELETE FROM messages WHERE id=?").bind(id).run();
    index_.query("INSERT INTO deleted VALUES(?)").bind(id).run();
    removed.push_back(*message);
    removed.back().deleted = true;
  }
  change.commit();
  // A message whose mark failed must keep its content: a rebuilt index would take it up again and
  // show a mail full of zeros.
  std::erase_if(removed, [&](const StoredMessage& message) { return !messages_.mark(message); });
  if (clears) messages_.clear(std::move(removed));
}

MAILSTORE_ENVELOPE* MailFolder::envelopeOf(DWORD id) {
  Query found = index_.query(
      "SELECT flags, kind, size, added, written, received, attachments, subject, people, extension "
      "FROM messages WHERE id=?");
  if (!found.bind(id).next()) throw StoreFailure{MAILSTORE_NO_MESSAGE};
  // make_unique() value-initializes, so the plain fields of the base begin as zero. unpackPeople
  // relies on that when it asks whether there is a sender yet.
  auto envelope = std::make_unique<OwnedEnvelope>();
  envelope->flags = static_cast<DWORD>(found.number(0));
  envelope->kind = static_cast<DWORD>(found.number(1));
  envelope->size = static_cast<DWORD>(found.number(2));
  envelope->added = systemTimeFrom(found.number(3));
  envelope->written = systemTimeFrom(found.number(4));
  envelope->received = systemTimeFrom(found.number(5));
  envelope->attachmentCount = static_cast<DWORD>(found.number(6));
  envelope->subjectText = found.bytes(7);
  envelope->subject = textOrNone(envelope->subjectText.c_str());
  envelope->people = found.bytes(8);
  envelope->unpackPeople();
  envelope->unpackExtension(found.bytes(9));
  return envelope.release();
}

// The cast back is needed so that the strings and the vector are destroyed together with the
// envelope.
void freeEnvelope(MAILSTORE_ENVELOPE* envelope) { delete static_cast<OwnedEnvelope*>(envelope); }

// Inside a change of the index.
MailFolder::End MailFolder::endForAdditions() {
  // Afterwards the end in the index lies right behind the last message, so an addition there
  // overwrites none.
  followCompacting();
  followMessages();
  Query state = index_.query("SELECT end, next_id FROM folder");
  if (!state.next()) throw StoreFailure{MAILSTORE_DAMAGED};
  return {static_cast<std::uint64_t>(state.number(0)), static_cast<DWORD>(state.number(1))};
}

DWORD MailFolder::add(DWORD kind, DWORD flags, const Summary& summary, const ContentWriter& write) {
  Transaction change(index_);
  // In a new folder this gives offset 16 and ID 1. A message of 100 bytes then ends at 156, with
  // its 40 bytes of header, and the next ID becomes 2.
  const auto [end, nextId] = endForAdditions();
  StoredMessage message;
  message.id = nextId;
  message.kind = kind;
  message.flags = flags;
  message.added = timeNow();
  // If the program is killed after this, the next opening finds the message behind the end and
  // enters it under the ID in its header.
  messages_.append(message, end, write);
  try {
    insert(message, summary);
    setEnd(message.end(), message.id + 1);
    change.commit();
  } catch (const StoreFailure&) {
    // Without the cut, a message that the caller was told had failed would turn up at the next
    // opening.
    messages_.cutAt(end);
    throw;
  }
  return message.id;
}

Summary MailFolder::storedSummary(DWORD id) {
  Query found = index_.query(
      "SELECT subject, people, written, received, attachments, extension FROM messages WHERE id=?");
  if (!found.bind(id).next()) throw StoreFailure{MAILSTORE_NO_MESSAGE};
  Summary summary;
  summary.subject = found.bytes(0);
  summary.people = found.bytes(1);
  summary.written = found.number(2);
  summary.received = found.number(3);
  summary.attachmentCount = static_cast<DWORD>(found.number(4));
  summary.extension = found.bytes(5);
  return summary;
}

std::vector<DWORD> MailFolder::addCopies(MailFolder& source, std::span<const DWORD> ids,
                                         bool keepTimes) {
  std::vector<DWORD> copies;
  Transaction change(index_);
  const End begin = endForAdditions();
  End end = begin;
  try {
    for (const DWORD id : ids) {
      // A place is reserved before anything can be skipped, so results line up with ids. For 4, 9
      // and 6 with 9 gone and 12 as next ID, the result is 12, 0, 13.
      copies.push_back(0);
      const auto original = source.findIfThere(id);
      if (!original || !source.messages_.holds(*original)) continue;
      const Summary summary = source.storedSummary(id);
      StoredMessage copy;
      copy.id = end.nextId;
      copy.kind = original->kind;
      copy.flags = original->flags;
      copy.added = keepTimes && copy.kind == MAILSTORE_STRUCTURED ? original->added : timeNow();
      messages_.append(copy, end.offset, [&](const MessageFile::Sink& sink) {
        source.messages_.copyContent(*original, sink);
      });
      // Cleared content reads as zeros, so the source is looked up once more after copying. When
      // it is gone, end doesn't advance, and the next copy is written over this one with the same
      // ID.
      if (!source.holds(id)) continue;  // another program may have cleared it meanwhile
      insert(copy, summary);
      end = {copy.end(), copy.id + 1};
      copies.back() = copy.id;
    }
    // A skipped copy at the end of the list has nothing written over it and is cut off here.
    if (messages_.size() > end.offset) messages_.cutAt(end.offset);
    setEnd(end.offset, end.nextId);
    change.commit();
  } catch (const StoreFailure&) {
    // All copies go or none: the rolled-back index knows none of them, so the file returns to its
    // earlier length.
    messages_.cutAt(begin.offset);
    throw;
  }
  return copies;
}

DWORD MailFolder::lastId() {
  Query state = index_.query("SELECT next_id FROM folder");
  if (!state.next()) throw StoreFailure{MAILSTORE_DAMAGED};
  // Gives 0 for a folder that never had a message, as next_id begins at 1.
  return static_cast<DWORD>(state.number(0)) - 1;
}

bool MailFolder::hasCopyOf(MailFolder& source, DWORD original, DWORD id) {
  // A message doesn't count as a copy of itself.
  if (&source == this && original == id) return false;
  const auto there = source.findIfThere(original), here = findIfThere(id);
  if (!there || !here || there->size != here->size || there->kind != here->kind) return false;
  constexpr std::size_t pieceSize = 1 << 16;
  for (std::uint64_t position = 0; position < here->size; position += pieceSize) {
    const std::string piece = messages_.read(*here, position, pieceSize);
    // An empty piece means that the file ends too early, which is no match even if both sides do.
    // Two messages of size 0 never get here and count as equal.
    if (piece.empty() || piece != source.messages_.read(*there, position, pieceSize)) return false;
  }
  return true;
}

void MailFolder::copyContent(DWORD id, const MessageFile::Sink& sink) {
  const StoredMessage message = find(id);
  if (!messages_.holds(message)) throw StoreFailure{MAILSTORE_DAMAGED};
  messages_.copyContent(message, sink);
  // Throws if the message is gone, so the caller must discard what the sink has received by then.
  find(id);  // else another program may have cleared it meanwhile
}

std::string MailFolder::read(DWORD id, std::uint64_t position, std::size_t size) {
  return messages_.read(find(id), position, size);
}

// A damaged index may have lost messages. What it doesn't know would go for good now.
void MailFolder::takeUpLostMessages() {
  for (auto message = messages_.next(MessageFile::begin()); message;
       message = messages_.next(message->end())) {
    // The deleted table is asked as well, because marking a deletion in the file may have failed;
    // such a message must not come back.
    const bool isKnown = message->deleted || findIfThere(message->id) ||
                         index_.query("SELECT id FROM deleted WHERE id=?").bind(message->id).next();
    if (!isKnown) insert(*message, summaryFrom(*message));
  }
}

std::uint64_t MailFolder::deletedBytes() {
  Query kept = index_.query("SELECT ifnull(sum(size), 0) FROM messages");
  kept.next();
  const auto used = messages_.usedBytes(), needed = static_cast<std::uint64_t>(kept.number(0));
  // Block rounding and message headers count as used, so the result is an estimate: 40960 used and
  // 30000 needed give 10960. Cleared content takes no blocks, so used can also be the smaller one,
  // and the unsigned difference would wrap.
  return used > needed ? used - needed : 0;
}

// Writes the messages that remain into a new file, tells the index where each lies there, and puts
// the new file in the place of the old one. Until the index knows it, the new file is nothing.
void MailFolder::compact() {
  if (!index_.query("SELECT id FROM deleted LIMIT 1").next()) return;
  const Lasting lasting(index_);
  Transaction change(index_);
  followCompacting();
  takeUpLostMessages();
  const DWORD generation = generationOf(index_) + 1;
  DWORD nextId = 0;
  {
    Query state = index_.query("SELECT next_id FROM folder");
    state.next();
    nextId = static_cast<DWORD>(state.number(0));
  }
  const std::string compacted = compactedFile(files_);
  try {
    // The header of the new file gets the next ID, because deleted messages with the highest IDs
    // leave no trace in it. An index rebuilt from it would otherwise give their IDs again.
    MessageFile target = MessageFile::create(compacted, generation, nextId);
    std::uint64_t end = MessageFile::begin();
    for (DWORD id = next(0, false); id; id = next(id, false)) {
      const StoredMessage source = find(id);
      // A damaged message stops the compacting, and the old file with all it holds stays in use.
      if (!messages_.holds(source)) throw StoreFailure{MAILSTORE_DAMAGED};
      StoredMessage copy = source;
      target.append(copy, end,
                    [&](const MessageFile::Sink& sink) { messages_.copyContent(source, sink); });
      index_.query("UPDATE messages SET offset=? WHERE id=?")
          .bind(static_cast<std::int64_t>(end))
          .bind(id)
          .run();
      end = copy.end();
    }
    // The new file must be on the disk before the commit, since from then on the index accepts
    // only that one.
    target.settle();
    index_.query("DELETE FROM deleted").run();
    // The generation changes after the loop, because find() compares it with the file that is
    // still open and being read.
    index_.query("UPDATE folder SET generation=?, end=?")
        .bind(generation)
        .bind(static_cast<std::int64_t>(end))
        .run();
    change.commit();
  } catch (const StoreFailure&) {
    ::unlink(compacted.c_str());
    throw;
  }
  // The generations now differ by one, and this puts the new file in place just as it would after
  // another program's compacting.
  followCompacting();
}

void MailFolder::clearDeleted() {
  std::vector<StoredMessage> deleted;
  const Lasting lasting(index_);
  Transaction change(index_);
  followCompacting();
  for (auto message = messages_.next(MessageFile::begin()); message;
       message = messages_.next(message->end())) {
    // The mark in the file isn't enough: what the index still lists keeps its content.
    if (message->deleted && !findIfThere(message->id)) deleted.push_back(*message);
  }
  // With this change the disk has the earlier deletions, too.
  index_.query("UPDATE folder SET end=end").run();
  change.commit();
  messages_.clear(std::move(deleted));
}

void MailFolder::foldLog() {
  try {
    // PASSIVE doesn't wait for other readers or writers and moves into the index what it can at
    // the moment.
    index_.query("PRAGMA wal_checkpoint(PASSIVE)").run();
  } catch (const StoreFailure&) {
    // There was no room for that either.
  }
}

}  // namespace platform::mail
