// A message in the form of the internet, taken apart. All texts are UTF-8.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

struct _GMimeMessage;
struct _GMimeObject;

namespace platform::mail {

struct MailAddress {
  DWORD kind;  // MAILSTORE_SENDER …
  std::string name;
  std::string address;
};

struct MailPart {
  _GMimeObject* object;
  DWORD flags;   // PARSE822_…
  bool isShown;  // a piece of the body; else it is the lesser form of one, or an attachment
  std::mutex* turn = nullptr;         // of those who read the message's file
  const char* mailCharset = nullptr;  // of the body's text
};

class ParsedMail {
 public:
  // The open `file` is read from `begin` to `end` (-1: as far as it goes), also later, when a
  // part's content is asked for. It may be closed meanwhile.
  explicit ParsedMail(int file, std::int64_t begin = 0, std::int64_t end = -1);
  ~ParsedMail();
  ParsedMail(ParsedMail&&) = default;

  std::string subject() const;
  std::string messageId() const;   // with the angle brackets
  std::string references() const;  // the IDs of those before it in a conversation, and its own
  std::vector<MailAddress> senders() const;
  std::vector<MailAddress> replyTo() const;
  std::vector<MailAddress> recipients() const;

  struct Date {
    SYSTEMTIME time{};           // as written there
    int zone = 0;                // ±hhmm
    std::int64_t universal = 0;  // FILETIME; 0: no date
  };
  Date written() const;
  Date received() const;  // by the last server on its way

  // Whether the message is one plain text, and nothing else.
  bool isPlainText() const;
  // Whether only programs that have the recipient's key can read it, or a part of it.
  bool isEncrypted() const;
  const std::vector<MailPart>& parts() const { return parts_; }

 private:
  const char* charset() const;  // of the text
  void addPeople(const char* header, DWORD kind, std::vector<MailAddress>& people) const;

  std::unique_ptr<_GMimeMessage, void (*)(void*)> message_;
  std::unique_ptr<std::mutex> turn_ = std::make_unique<std::mutex>();
  std::vector<MailPart> parts_;
};

// --- A part's content ---
// Text that belongs to the body is in UTF-8; all else is as the sender attached it.
std::string textOf(const MailPart& part);
std::string plainTextAsHtml(const MailPart& part);
std::uint64_t sizeOf(const MailPart& part);
bool writeContent(const MailPart& part, int file);
bool writeUndecoded(const MailPart& part, int file);
// Of the content type ("name") or of the disposition ("filename"); empty when it has none.
std::string contentTypeParameter(const MailPart& part, const char* name);
std::string dispositionParameter(const MailPart& part, const char* name);
std::string contentIdOf(const MailPart& part);
std::string contentLocationOf(const MailPart& part);
std::string dispositionOf(const MailPart& part);
std::pair<std::string, std::string> contentTypeOf(const MailPart& part);

// The message's header as it came. `read` gives up to so many bytes from a position on.
std::string headerOf(const std::function<std::string(std::uint64_t, std::size_t)>& read);

}  // namespace platform::mail
