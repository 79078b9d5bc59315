#include "suite/postcore/messages/automatic_mail.h"

#include <algorithm>
#include <vector>

#include "platform/kernel/letters.h"

namespace {

constexpr std::string_view forwardMark = "X-Loop:";
constexpr std::size_t mostForwards = 10;

std::string_view trimmed(std::string_view text) {
  const std::size_t begin = std::min(text.find_first_not_of(" \t\r"), text.size());
  return text.substr(begin, text.find_last_not_of(" \t\r") + 1 - begin);
}

// Of each header line with this name. Marks are never so long that they go on in the next line.
std::vector<CString> valuesOf(const CString& headers, std::string_view name) {
  std::vector<CString> values;
  for (std::string_view rest = headers.view(); !rest.empty();) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    if (platform::equalIgnoringCase(rest.substr(0, name.size()), name))
      values.emplace_back(trimmed(rest.substr(name.size(), end - name.size())));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return values;
}

}  // namespace

BOOL isAutomatic(const CString& headers) {
  return std::ranges::any_of(valuesOf(headers, "Auto-Submitted:"), [](const CString& value) {
    return value.Left(2).CompareNoCase("no") != 0;
  });
}

CString forwardMarks(const CString& headers, const CString& address) {
  CString marks = "Auto-Submitted: auto-generated\r\n";
  for (const CString& earlier : valuesOf(headers, forwardMark))
    marks += CString(forwardMark) + " " + earlier + "\r\n";
  return marks + CString(forwardMark) + " " + address + "\r\n";
}

BOOL wasPassedOnBy(const CString& headers, const CString& address) {
  const std::vector<CString> marks = valuesOf(headers, forwardMark);
  return marks.size() >= mostForwards || std::ranges::any_of(marks, [&](const CString& mark) {
           return mark.CompareNoCase(address) == 0;
         });
}
