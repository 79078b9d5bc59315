/*
 * Condenses a message into the few values its folder's index holds, and converts times for it.
 * Both forms of summaryOf, for parsed mail and for composed records, put the sender first in
 * people and then the recipients, through packAddress. A time of 0 stands for none, and the
 * conversions keep to that in both directions.
 */
#include "platform/mailstore/store/summary.h"

#include <algorithm>
#include <bit>

#include "platform/kernel/system.h"
#include "platform/mailstore/parser.h"

namespace platform::mail {

// For kind 1, name Bo and address b@c, this adds 1 + 2 + 1 + 3 + 1 = 8 bytes. Only the zeros part
// the texts, so neither may contain one.
void packAddress(std::string& people, DWORD kind, std::string_view name, std::string_view address) {
  people += static_cast<char>(kind);
  people += name;
  people += '\0';
  people += address;
  people += '\0';
}

// Most of it is zeros, which need not be kept.
std::string packExtension(const MAILSTORE_EXTENSION* extension) {
  if (!extension) return {};
  std::string packed(reinterpret_cast<const char*>(&extension->kind), sizeof extension->kind);
  packed.append(reinterpret_cast<const char*>(&extension->size), sizeof extension->size);
  const std::string_view data(reinterpret_cast<const char*>(extension->data), extension->size);
  // The size stored above tells how many zeros were dropped. Of the bytes 1 0 2 0 0 0 the first
  // three stay; if all are zeros, npos + 1 is 0 and none does.
  return packed.append(data.substr(0, data.find_last_not_of('\0') + 1));
}

Summary summaryOf(const ParsedMail& mail) {
  Summary summary;
  summary.subject = mail.subject();
  // The first of several senders stands for all.
  const std::vector<MailAddress> senders = mail.senders();
  if (!senders.empty())
    packAddress(summary.people, MAILSTORE_SENDER, senders[0].name, senders[0].address);
  for (const MailAddress& recipient : mail.recipients())
    packAddress(summary.people, recipient.kind, recipient.name, recipient.address);
  summary.written = mail.written().universal;
  summary.received = mail.received().universal;
  summary.attachmentCount = static_cast<DWORD>(std::ranges::count_if(
      mail.parts(), [](const MailPart& part) { return part.flags & PARSE822_ATTACHMENT; }));
  return summary;
}

Summary summaryOf(const MAILSTORE_BIN& record) {
  const auto text = [](const char* given) { return std::string_view(given ? given : ""); };
  Summary summary;
  summary.subject = text(record.subject);
  if (record.sender) {
    packAddress(summary.people, MAILSTORE_SENDER, text(record.sender->name),
                text(record.sender->address));
  }
  for (const MAILSTORE_ADDRESS* address = record.recipients; address; address = address->next)
    packAddress(summary.people, address->kind, text(address->name), text(address->address));
  summary.written = fileTimeFrom(record.date);
  for (const MAILSTORE_ATTACHMENT* file = record.attachments; file; file = file->next)
    ++summary.attachmentCount;
  summary.extension = packExtension(record.extension);
  return summary;
}

std::int64_t timeNow() {
  FILETIME now{};
  GetSystemTimeAsFileTime(&now);
  return std::bit_cast<std::int64_t>(now);
}

std::int64_t fileTimeFrom(const SYSTEMTIME& time) {
  FILETIME result{};
  // A year of 0 marks a date that was not given.
  return time.wYear && SystemTimeToFileTime(&time, &result) ? std::bit_cast<std::int64_t>(result)
                                                            : 0;
}

SYSTEMTIME systemTimeFrom(std::int64_t fileTime) {
  SYSTEMTIME result{};
  const auto time = std::bit_cast<FILETIME>(fileTime);
  // FileTimeToSystemTime would make a date in 1601 of 0, so the test comes first.
  if (fileTime <= 0 || !FileTimeToSystemTime(&time, &result)) return {};
  return result;
}

}  // namespace platform::mail
