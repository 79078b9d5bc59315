#include "platform/mailstore/mime/html_sources.h"

#include <algorithm>
#include <cctype>

#include "platform/kernel/ansi.h"

namespace platform::mail {
namespace {

constexpr std::string_view blanks = " \t\r\n";

// Behind the next of the attributes' names, from `place` on.
std::size_t nextAttribute(std::string_view lower, std::size_t place) {
  constexpr std::string_view names[] = {"src", "background"};
  std::size_t next = std::string_view::npos;
  for (const std::string_view name : names) {
    const std::size_t found = lower.find(name, place);
    if (found != std::string_view::npos) next = std::min(next, found + name.size());
  }
  return next;
}

// Of the tag that the place lies in.
std::string_view tagAround(std::string_view lower, std::size_t place) {
  const std::size_t begin = lower.rfind('<', place);
  if (begin == std::string_view::npos) return {};
  const std::size_t end = std::min(lower.find_first_of(" \t\r\n>", begin), place);
  return lower.substr(begin + 1, end - begin - 1);
}

}  // namespace

std::string withSources(std::string_view html, const SourceChange& change) {
  const std::string lower = lowerCase(html);
  std::string result;
  std::size_t copied = 0;
  for (std::size_t place = 0; (place = nextAttribute(lower, place)) != std::string::npos;) {
    std::size_t begin = lower.find_first_not_of(blanks, place);
    if (begin == std::string::npos || lower[begin] != '=') continue;
    begin = lower.find_first_not_of(blanks, begin + 1);
    if (begin == std::string::npos) break;
    const char quote = lower[begin] == '"' || lower[begin] == '\'' ? lower[begin] : '\0';
    if (quote) ++begin;
    const std::size_t end =
        quote ? lower.find(quote, begin) : lower.find_first_of(" \t\r\n>", begin);
    if (end == std::string::npos) break;
    if (const auto value =
            change(std::string(html.substr(begin, end - begin)), tagAround(lower, begin))) {
      result.append(html.substr(copied, begin - copied)).append(*value);
      copied = end;
    }
    place = end;
  }
  return result.append(html.substr(copied));
}

std::string localFileOf(const std::string& source) {
  std::string path = source;
  constexpr std::string_view scheme = "file:";
  if (equalIgnoringCase(std::string_view(path).substr(0, scheme.size()), scheme))
    path.erase(0, path.find_first_not_of('/', scheme.size()));
  std::ranges::replace(path, '/', '\\');
  const bool isFull = path.size() > 3 && std::isalpha(static_cast<unsigned char>(path[0])) &&
                      path[1] == ':' && path[2] == '\\';
  return isFull ? path : std::string();
}

}  // namespace platform::mail
