/*
 * Hands parsed mails out as the plain records of the parser's interface, and writes single parts
 * to files. Parsing a file builds a MessageRecord, which copies each text into storage of its own
 * and chains the address and part records through their `next` pointers. The MailParser owns these
 * messages and the body records, so destroying it ends all pointers that callers got from it. The
 * later calls cast a caller's record back to the derived type to reach the mail or part behind it,
 * and so take only records that were made here.
 */
#include "platform/mailstore/parser.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <deque>
#include <list>
#include <memory>

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/files.h"
#include "platform/mailstore/mime/html_body.h"
#include "platform/mailstore/mime/parsed_mail.h"
#include "platform/mailstore/temporary_file.h"

using platform::Descriptor;
using platform::mail::MailAddress;
using platform::mail::MailPart;
using platform::mail::ParsedMail;

namespace {

// A part with what it was made from.
struct PartRecord : PARSE822_PART {
  // Not owned: it points to the element of `mail.parts()` that the record was made from.
  const MailPart* part = nullptr;
};

const MailPart& partOf(const PARSE822_PART* record) {
  return *static_cast<const PartRecord*>(record)->part;
}

// A message with all that its record points to.
class MessageRecord : public PARSE822_MESSAGE {
 public:
  // The empty braces clear the whole record first, so after the early return for headers alone
  // `body` and `parts` are null and `encrypted` is false.
  MessageRecord(int file, bool headersOnly) : PARSE822_MESSAGE{}, mail(file) {
    headers = keep(platform::mail::headerOf([&](std::uint64_t position, std::size_t size) {
      std::string block(size, '\0');
      const ssize_t read = ::pread(file, block.data(), size, static_cast<off_t>(position));
      // A failed read gives -1 and ends as an empty block, just like the end of the file.
      block.resize(read > 0 ? static_cast<std::size_t>(read) : 0);
      return block;
    }));
    subject = keep(mail.subject());
    messageId = keep(mail.messageId());
    references = keep(mail.references());
    from = keep(mail.senders());
    replyTo = keep(mail.replyTo());
    const ParsedMail::Date written = mail.written();
    date = written.time;
    zone = written.zone;
    if (headersOnly) return;
    encrypted = mail.isEncrypted();
    if (mail.isPlainText()) {
      // Goes round `keep`, which would turn an empty text into null: a plain message that is read
      // in full has a body, if only "".
      body = mail.parts().empty() ? "" : texts_.emplace_back(textOf(mail.parts()[0])).c_str();
      return;
    }
    // `link` is the place where the next pointer belongs: first `parts`, then the `next` of the
    // part just added. The last `next` stays null and ends the list.
    PARSE822_PART** link = &parts;
    for (const MailPart& part : mail.parts()) {
      *link = keep(part);
      link = &(*link)->next;
    }
  }

  const ParsedMail mail;

 private:
  const char* keep(const std::string& text) {
    return text.empty() ? nullptr : texts_.emplace_back(text).c_str();
  }
  PARSE822_ADDRESS* keep(const std::vector<MailAddress>& addresses) {
    PARSE822_ADDRESS* first = nullptr;
    PARSE822_ADDRESS** link = &first;
    for (const MailAddress& entry : addresses) {
      *link = &addresses_.emplace_back(
          PARSE822_ADDRESS{keep(entry.name), keep(entry.address), nullptr});
      link = &(*link)->next;
    }
    return first;
  }
  PARSE822_PART* keep(const MailPart& part) {
    PartRecord& record = parts_.emplace_back();
    record.part = &part;
    record.size = static_cast<DWORD>(sizeOf(part));
    record.flags = part.flags;
    const auto [type, subtype] = platform::mail::contentTypeOf(part);
    record.type = keep(type);
    record.subtype = keep(subtype);
    record.disposition = keep(platform::mail::dispositionOf(part));
    record.fileName = keep(platform::mail::dispositionParameter(part, "filename"));
    record.secondName = keep(platform::mail::contentTypeParameter(part, "name"));
    record.contentId = keep(platform::mail::contentIdOf(part));
    return &record;
  }

  // The records point into these three. A deque that grows at its end leaves its elements where
  // they are; a vector would move them, and with them the characters of short strings.
  std::deque<std::string> texts_;
  std::deque<PARSE822_ADDRESS> addresses_;
  std::deque<PartRecord> parts_;
};

// `file` points into the record's own `path`, so a record must stay where it was built and not be
// copied.
struct BodyRecord : PARSE822_BODY {
  explicit BodyRecord(std::string bodyPath) : path(std::move(bodyPath)) { file = path.c_str(); }
  const std::string path;
};

// Beside the file first, so that one that is there survives a full disk.
template <class Write>
int save(const PARSE822_PART* part, const char* file, Write write) {
  const std::string target = platform::hostPath(file ? file : "");
  if (target.empty()) return PARSE822_FAILED;
  const std::string draft = platform::hostDraftOf(target);
  // O_EXCL refuses a draft that already exists instead of writing over it, and 0600 lets only the
  // owner read the new one.
  const Descriptor content(::open(draft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  if (!content) return PARSE822_FAILED;
  if (write(partOf(part), content.number())) {
    // Only a draft that was written in full gets here. The rename replaces the target in one step;
    // if it or the writing fails, the target is untouched and the draft is removed.
    platform::passPlace(target, draft);
    if (::rename(draft.c_str(), target.c_str()) == 0) return 0;
  }
  ::unlink(draft.c_str());
  return PARSE822_FAILED;
}

}  // namespace

class MailParser {
 public:
  std::list<MessageRecord> messages;
  std::list<BodyRecord> bodies;
};

MailParser* Parse822_Create() { return new MailParser; }

void Parse822_Destroy(MailParser* parser) { delete parser; }

int Parse822_ParseMessage(MailParser* parser, const char* file, PARSE822_MESSAGE** message,
                          bool headersOnly) {
  *message = nullptr;
  const Descriptor source(
      ::open(platform::hostPath(file ? file : "").c_str(), O_RDONLY | O_CLOEXEC));
  if (!source) return PARSE822_FAILED;
  *message = &parser->messages.emplace_back(source.number(), headersOnly);
  return 0;
}

int Parse822_GetBody(MailParser* parser, PARSE822_MESSAGE* message, PARSE822_BODY** body) {
  *body = nullptr;
  const ParsedMail& mail = static_cast<MessageRecord*>(message)->mail;
  // An HTML part that isn't shown, such as an attached page, doesn't count as a body.
  if (std::ranges::none_of(mail.parts(), [](const MailPart& part) {
        return part.isShown && part.flags & PARSE822_HTML;
      })) {
    return PARSE822_NO_HTML;
  }
  const std::string file = platform::mail::writeHtmlBody(mail);
  if (file.empty()) return PARSE822_FAILED;
  *body = &parser->bodies.emplace_back(file);
  return 0;
}

int Parse822_Decode(const PARSE822_PART* part, char* buffer) {
  const std::string text = textOf(partOf(part));
  // Never copies more than the size that the caller made room for. If the text has 7 bytes and the
  // record says 10, the 7 are copied, the zero goes to index 10, and the call fails.
  std::memcpy(buffer, text.data(), std::min<std::size_t>(text.size(), part->size));
  buffer[part->size] = '\0';
  return text.size() == part->size ? 0 : PARSE822_FAILED;
}

int Parse822_SaveDecodedPart(const PARSE822_PART* part, const char* file) {
  return save(part, file, platform::mail::writeContent);
}

int Parse822_SavePart(const PARSE822_PART* part, const char* file) {
  return save(part, file, platform::mail::writeUndecoded);
}
