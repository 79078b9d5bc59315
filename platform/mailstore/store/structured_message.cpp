/*
 * Turns a message record into one run of bytes and back. writeStructured gathers the fields in one
 * string, gives it to the sink and lets the contents of the attached files follow. readStructured
 * takes the fields in that same order through a FieldReader, which fills an OwnedRecord, and then
 * copies the contents into temporary files. The two must change together, since nothing in the
 * bytes names a field.
 */
#include "platform/mailstore/store/structured_message.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cstring>
#include <deque>
#include <memory>
#include <string>
#include <type_traits>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/mailstore/store/sqlite.h"
#include "platform/mailstore/temporary_file.h"

namespace platform::mail {
namespace {

constexpr DWORD formatVersion = 1;
constexpr DWORD versionWithHeaders = 2;  // of messages that have some
constexpr DWORD noText = 0xFFFFFFFF;     // in place of a length
constexpr std::size_t blockSize = 256 * 1024;

template <class Value>
void put(std::string& bytes, const Value& value) {
  static_assert(std::is_trivially_copyable_v<Value>);
  bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// The text Hi becomes six bytes, the length 2 as a DWORD and the two letters. A null pointer
// becomes noText alone, which keeps it apart from an empty text with the length 0.
void putText(std::string& bytes, const char* text) {
  put(bytes, text ? static_cast<DWORD>(std::strlen(text)) : noText);
  if (text) bytes += text;
}

void putAddress(std::string& bytes, const MAILSTORE_ADDRESS& address) {
  put(bytes, address.kind);
  putText(bytes, address.name);
  putText(bytes, address.address);
}

template <class Entry>
DWORD lengthOf(const Entry* chain) {
  DWORD length = 0;
  for (; chain; chain = chain->next) ++length;
  return length;
}

class AttachedFile {
 public:
  explicit AttachedFile(const char* path)
      : file_(::open(hostPath(path ? path : "").c_str(), O_RDONLY | O_CLOEXEC)) {
    struct stat status {};
    // The size is written as a DWORD, so a larger file is refused here, before anything reaches
    // the sink.
    if (!file_ || ::fstat(file_.number(), &status) != 0 || status.st_size > 0xFFFFFFFF)
      throw StoreFailure{MAILSTORE_NO_FILE};
    size_ = static_cast<DWORD>(status.st_size);
  }
  DWORD size() const { return size_; }
  // As much as was announced, whatever others do to the file meanwhile.
  void copyTo(const std::function<void(std::string_view)>& sink) const {
    std::string block(blockSize, '\0');
    // With full reads, 600 KiB go out as 256, 256 and 88 KiB. A file that has grown is cut at
    // size_; one that has shrunk ends in the throw, since its size is already written.
    for (DWORD left = size_; left > 0;) {
      const ssize_t read =
          ::read(file_.number(), block.data(), std::min<std::size_t>(left, blockSize));
      if (read <= 0) throw StoreFailure{MAILSTORE_NO_FILE};
      sink({block.data(), static_cast<std::size_t>(read)});
      left -= static_cast<DWORD>(read);
    }
  }

 private:
  Descriptor file_;
  DWORD size_ = 0;
};

// A record with all that it points to.
struct OwnedRecord : MAILSTORE_BIN {
  // Deques, because adding at the end leaves the earlier elements in place: the record points at
  // them, and a short string may hold its letters within itself.
  std::deque<std::string> texts;
  std::deque<MAILSTORE_ADDRESS> addresses;
  std::deque<MAILSTORE_ATTACHMENT> files;
  MAILSTORE_EXTENSION extensionRecord{};

  // Serves a reading that breaks off too: the copies made so far are deleted. An entry without a
  // copy has a null path and is passed over.
  ~OwnedRecord() {
    for (const MAILSTORE_ATTACHMENT& file : files)
      if (file.file) DeleteFile(file.file);
  }
};

class FieldReader {
 public:
  FieldReader(const ContentReader& read, OwnedRecord& record) : read_(read), record_(record) {}

  template <class Value>
  Value value() {
    Value result;
    const std::string bytes = take(sizeof result);
    std::memcpy(&result, bytes.data(), sizeof result);
    return result;
  }
  const char* text() {
    const DWORD length = value<DWORD>();
    return length == noText ? nullptr : record_.texts.emplace_back(take(length)).c_str();
  }
  MAILSTORE_ADDRESS* address() {
    MAILSTORE_ADDRESS& result = record_.addresses.emplace_back();
    result.kind = value<DWORD>();
    result.name = text();
    result.address = text();
    return &result;
  }
  // Gives exactly the next size bytes, or throws when the content ends before them. The first
  // DWORD makes read_ fetch up to 4096 bytes, and the fields after it come out of ahead_. The loop
  // is there because read_ may give less than it was asked for.
  std::string take(std::size_t size) {
    // What was read ahead serves the many small fields.
    if (ahead_.size() - used_ < size) {
      ahead_ = ahead_.substr(used_);
      used_ = 0;
      while (ahead_.size() < size) {
        const std::string more =
            read_(position_, std::max(size - ahead_.size(), std::size_t{4096}));
        if (more.empty()) throw StoreFailure{MAILSTORE_DAMAGED};
        position_ += more.size();
        ahead_ += more;
      }
    }
    used_ += size;
    return ahead_.substr(used_ - size, size);
  }

 private:
  const ContentReader& read_;
  OwnedRecord& record_;
  std::string ahead_;
  std::size_t used_ = 0;
  // Where the next call of read_ begins: the end of ahead_, not the next field.
  std::uint64_t position_ = 0;
};

// Until handOver, a throw lets TemporaryFile delete the file; afterwards that falls to the
// destructor of OwnedRecord, which finds the path in the attachment.
const char* temporaryCopy(FieldReader& reader, DWORD size, OwnedRecord& record) {
  TemporaryFile file;
  bool written = file.isOpen();
  for (DWORD left = size; written && left > 0;) {
    const std::string piece = reader.take(std::min<std::size_t>(left, blockSize));
    written = file.write(piece);
    left -= static_cast<DWORD>(piece.size());
  }
  if (!written) throw StoreFailure{MAILSTORE_NO_FILE};
  return record.texts.emplace_back(file.handOver()).c_str();
}

}  // namespace

void writeStructured(const MAILSTORE_BIN& record,
                     const std::function<void(std::string_view)>& sink) {
  std::string fields;
  // Version 1 has no place for headers, so they are written only under version 2.
  put(fields, record.headers ? versionWithHeaders : formatVersion);
  if (record.headers) putText(fields, record.headers);
  putText(fields, record.subject);
  putText(fields, record.text);
  putText(fields, record.html);
  put(fields, record.date);
  put(fields, DWORD{record.sender != nullptr});
  if (record.sender) putAddress(fields, *record.sender);
  put(fields, lengthOf(record.recipients));
  for (const MAILSTORE_ADDRESS* address = record.recipients; address; address = address->next)
    putAddress(fields, *address);
  put(fields, DWORD{record.extension != nullptr});
  if (const MAILSTORE_EXTENSION* const extension = record.extension) {
    put(fields, extension->kind);
    put(fields, extension->size);
    fields.append(reinterpret_cast<const char*>(extension->data), extension->size);
  }
  put(fields, lengthOf(record.attachments));
  // All files are opened before the sink gets its first byte, so a missing one throws with nothing
  // passed on. They stay open until they are copied.
  std::deque<AttachedFile> files;
  for (const MAILSTORE_ATTACHMENT* attachment = record.attachments; attachment;
       attachment = attachment->next) {
    put(fields, files.emplace_back(attachment->file).size());
    putText(fields, attachment->name);
    putText(fields, attachment->htmlSource);
  }
  sink(fields);
  for (const AttachedFile& file : files) file.copyTo(sink);
}

MAILSTORE_BIN* readStructured(const ContentReader& read, AttachedFiles files) {
  auto record = std::make_unique<OwnedRecord>();
  FieldReader reader(read, *record);
  const DWORD version = reader.value<DWORD>();
  if (version != formatVersion && version != versionWithHeaders)
    throw StoreFailure{MAILSTORE_DAMAGED};
  if (version == versionWithHeaders) record->headers = reader.text();
  record->subject = reader.text();
  record->text = reader.text();
  record->html = reader.text();
  record->date = reader.value<SYSTEMTIME>();
  if (reader.value<DWORD>()) record->sender = reader.address();
  // Points at the pointer to fill next, first the head of the list and then the next of the entry
  // just added. So the order is kept, and an empty list stays null.
  MAILSTORE_ADDRESS** recipient = &record->recipients;
  for (DWORD left = reader.value<DWORD>(); left > 0; --left) {
    *recipient = reader.address();
    recipient = &(*recipient)->next;
  }
  if (reader.value<DWORD>()) {
    MAILSTORE_EXTENSION& extension = record->extensionRecord;
    extension.kind = reader.value<DWORD>();
    extension.size = reader.value<DWORD>();
    extension.data = reinterpret_cast<const BYTE*>(
        record->texts.emplace_back(reader.take(extension.size)).data());
    record->extension = &extension;
  }
  MAILSTORE_ATTACHMENT** link = &record->attachments;
  for (DWORD left = reader.value<DWORD>(); left > 0; --left) {
    MAILSTORE_ATTACHMENT& attachment = record->files.emplace_back();
    attachment.size = reader.value<DWORD>();
    attachment.name = reader.text();
    attachment.htmlSource = reader.text();
    *link = &attachment;
    link = &attachment.next;
  }
  // The contents lie behind all the fields, so a caller who wants only those is spared reading
  // them. Names and sizes are set then, but file is null.
  if (files == AttachedFiles::Leave) return record.release();
  for (MAILSTORE_ATTACHMENT& attachment : record->files)
    attachment.file = temporaryCopy(reader, attachment.size, *record);
  return record.release();
}

// Only for records from readStructured: the cast back to OwnedRecord is what takes the texts and
// the temporary files away as well. Null does nothing.
void freeStructured(MAILSTORE_BIN* record) { delete static_cast<OwnedRecord*>(record); }

}  // namespace platform::mail
