/*
 * Decides from the header lines of a mail whether a program may answer it or pass it on, and keeps
 * the notes that stop loops. Everything is read through valuesOf, which splits the headers into
 * fields and joins continued lines. For answers, automaticAnswerAddress finds the address, and
 * noteAutomaticAnswer then allows it once in seven days, by notes in the profile's registry key.
 * For forwarding, wasPassedOnBy looks for the marks that forwardMarks wrote on earlier passes.
 */
#include "suite/postcore/messages/automatic_mail.h"

#include <algorithm>
#include <vector>

#include "platform/kernel/letters.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/postcore/messages/message_mgr.h"

namespace {

constexpr std::string_view forwardMark = "X-Loop:";
// Ends a chain in which each station adds a different address, so that none ever finds its own.
constexpr std::size_t mostForwards = 10;

std::string_view trimmed(std::string_view text) {
  // For text of blanks only, begin is the size and the count below wraps round to a huge number;
  // substr cuts that down, and the result is empty.
  const std::size_t begin = std::min(text.find_first_not_of(" \t\r"), text.size());
  return text.substr(begin, text.find_last_not_of(" \t\r") + 1 - begin);
}

// A field may go on in the next line, which then begins with a blank.
std::size_t endOfField(std::string_view headers) {
  // In "A: 1\n 2\nB: 3" the break at 4 is followed by a blank, so the field ends at 7. Without a
  // further break it ends with the text.
  std::size_t end = headers.find('\n');
  while (end < headers.size() && headers.substr(end + 1).find_first_of(" \t") == 0)
    end = headers.find('\n', end + 1);
  return std::min(end, headers.size());
}

// Of each field whose name, with its colon, begins so.
std::vector<CString> valuesOf(const CString& headers, std::string_view name) {
  std::vector<CString> values;
  for (std::string_view rest = headers.view(); !rest.empty();) {
    const std::size_t end = endOfField(rest), colon = std::min(rest.find(':'), end);
    // The colon is put back after trimming, so "Precedence:" matches only the whole name, even if
    // written "Precedence :", while "List-" matches "List-Id:" and its like. A line without a
    // colon has colon == end and is skipped.
    const std::string found = std::string(trimmed(rest.substr(0, colon))) + ':';
    if (colon < end && platform::equalIgnoringCase(found.substr(0, name.size()), name)) {
      std::string value(rest.substr(colon + 1, end - colon - 1));
      // The values are free of line breaks, and forwardMarks relies on that when it writes them
      // out again as one line each.
      std::erase_if(value, [](char character) { return character == '\r' || character == '\n'; });
      values.emplace_back(trimmed(value));
    }
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return values;
}

// Of those that answer by themselves, and of lists.
bool isProgramsAddress(const CString& address) {
  const CString name = address.SpanExcluding("@").MakeLower();
  const auto endsWith = [&](const char* end) { return name.view().ends_with(end); };
  return name == "mailer-daemon" || name.view().starts_with("owner-") || endsWith("-owner") ||
         endsWith("-request") || endsWith("-bounces");
}

}  // namespace

CString automaticAnswerAddress(const CString& headers, const TAddress* sender) {
  const auto has = [&](std::string_view name, auto isIt) {
    return std::ranges::any_of(valuesOf(headers, name), isIt);
  };
  const auto anything = [](const CString&) { return true; };
  const auto isByProgram = [](const CString& value) {
    // "no", also with a remark after it, means that a person wrote the mail; "auto-replied"
    // doesn't.
    return value.Left(2).CompareNoCase("no") != 0;
  };
  const auto isToMany = [](const CString& value) {
    return value.CompareNoCase("bulk") == 0 || value.CompareNoCase("list") == 0 ||
           value.CompareNoCase("junk") == 0;
  };
  if (has("Auto-Submitted:", isByProgram) || has("Precedence:", isToMany) || has("List-", anything))
    return CString();
  // The last server on the way notes there whom it is from, and nobody for a returned mail.
  const std::vector<CString> paths = valuesOf(headers, "Return-Path:");
  const CString from = sender ? sender->m_strAddress : CString();
  CString address = paths.empty() ? from : paths.front();
  // "<>" becomes empty here and is returned so, which means that nobody gets an answer. The sender
  // is checked below as well, even if the answer would go to another address.
  address.Trim("<> ");
  const BOOL isOne = address.FindOneOf(",;<> \t") < 0;  // else a stranger may list his victims
  return !isOne || isProgramsAddress(address) || isProgramsAddress(from) ? CString() : address;
}

bool noteAutomaticAnswer(const CString& address) {
  const CTimeSpan pause(7, 0, 0, 0);
  const CString wanted = CString(address).MakeLower();
  const CTime now = CTime::GetCurrentTime();
  CRegistry answered;
  if (!basekit::createKey(answered, HKEY_LOCAL_MACHINE,
                          CMessageMgr::GetpostcoreKeyForCurrentProfile() + "\\Automatic Answers"))
    return false;
  std::vector<CString> old;
  CString name;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, size = 0; answered.EnumerateValues(i, name, type, nullptr, size);
       ++i, size = 0) {
    CTime last;
    // An answer four days ago blocks a new one, one eight days ago doesn't. A time in the future,
    // as after the clock was set back, counts as old, else it could block for very long.
    const bool isRecent = answered.GetValue(name, last) && last <= now && now - last < pause;
    if (isRecent && name == wanted) return false;
    // Only collected here, as deleting during the enumeration would shift the indexes.
    if (!isRecent) old.push_back(name);
  }
  // Must come before the new note: `wanted` may itself be among the old ones and would be deleted
  // again.
  for (const CString& each : old) answered.DeleteValue(each);
  return answered.SetValue(wanted, now);
}

CString forwardMarks(const CString& headers, const CString& address) {
  // This line makes automaticAnswerAddress refuse the forwarded mail. The earlier marks are kept,
  // so that every address on the way can still find its own.
  CString marks = "Auto-Submitted: auto-generated\r\n";
  for (const CString& earlier : valuesOf(headers, forwardMark))
    marks += CString(forwardMark) + " " + earlier + "\r\n";
  return marks + CString(forwardMark) + " " + address + "\r\n";
}

bool wasPassedOnBy(const CString& headers, const CString& address) {
  const std::vector<CString> marks = valuesOf(headers, forwardMark);
  return marks.size() >= mostForwards || std::ranges::any_of(marks, [&](const CString& mark) {
           return mark.CompareNoCase(address) == 0;
         });
}
