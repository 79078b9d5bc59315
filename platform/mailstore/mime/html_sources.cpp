#include "platform/mailstore/mime/html_sources.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "platform/kernel/ansi.h"

namespace platform::mail {
namespace {

constexpr std::string_view blanks = " \t\r\n";

// Finds a word again and again, further and further on. Mails may hold millions of them, so the
// text is gone through only once.
class Search {
 public:
  Search(std::string_view text, std::string_view word)
      : text_(text), word_(word), found_(text.find(word)) {}
  std::size_t from(std::size_t place) {
    if (found_ < place) found_ = text_.find(word_, place);
    return found_;
  }

 private:
  const std::string_view text_;
  const std::string_view word_;
  std::size_t found_;
};

// The attributes of an HTML text, with the tags that they belong to.
class Attributes {
 public:
  explicit Attributes(std::string_view lower) : lower_(lower) {}

  // Behind the next name, from `place` on.
  std::size_t next(std::size_t place) {
    const std::size_t source = sources_.from(place), background = backgrounds_.from(place);
    if (source == std::string_view::npos && background == source) return source;
    return source < background ? source + 3 : background + 10;
  }
  std::string_view tagAround(std::size_t place) {
    for (std::size_t next; (next = tags_.from(tag_)) < place; tag_ = next + 1) {
    }
    const std::string_view tag = lower_.substr(tag_, std::min(place - tag_, longestTag));
    return tag_ ? tag.substr(0, tag.find_first_of(" \t\r\n>")) : std::string_view();
  }

 private:
  static constexpr std::size_t longestTag = 32;

  const std::string_view lower_;
  Search sources_{lower_, "src"};
  Search backgrounds_{lower_, "background"};
  Search tags_{lower_, "<"};
  std::size_t tag_ = 0;  // where the last one's name begins; 0: there was none yet
};

// As addresses write special characters.
std::string withoutCodes(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    unsigned code = 0;
    const bool isCode =
        text[i] == '%' && i + 2 < text.size() &&
        std::from_chars(&text[i + 1], &text[i + 1] + 2, code, 16).ptr == &text[i + 1] + 2;
    result += isCode ? static_cast<char>(code) : text[i];
    if (isCode) i += 2;
  }
  return result;
}

}  // namespace

std::string withSources(std::string_view html, const SourceChange& change) {
  const std::string lower = lowerCase(html);
  Attributes attributes(lower);
  std::string result;
  std::size_t copied = 0;
  for (std::size_t place = 0; (place = attributes.next(place)) != std::string::npos;) {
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
            change(std::string(html.substr(begin, end - begin)), attributes.tagAround(begin))) {
      result.append(html.substr(copied, begin - copied)).append(*value);
      copied = end;
    }
    place = end;
  }
  return result.append(html.substr(copied));
}

std::string withReferences(std::string_view html, const ReferenceChange& change) {
  constexpr std::string_view scheme = "cid:";
  const std::string lower = lowerCase(html);
  std::string result;
  std::size_t copied = 0;
  for (std::size_t place = 0; (place = lower.find(scheme, place)) != std::string::npos;) {
    const std::size_t begin = place + scheme.size();
    const std::size_t end = std::min(html.find_first_of("\"'<>) \t\r\n", begin), html.size());
    if (const auto value = change(withoutCodes(html.substr(begin, end - begin)))) {
      result.append(html.substr(copied, place - copied)).append(*value);
      copied = end;
    }
    place = end;
  }
  return result.append(html.substr(copied));
}

bool isPictureName(std::string_view path) {
  constexpr std::string_view extensions[] = {"gif", "jpg", "jpeg", "png", "bmp"};
  const std::size_t dot = path.rfind('.');
  return dot != std::string_view::npos &&
         std::ranges::any_of(extensions, [&](std::string_view extension) {
           return equalIgnoringCase(extension, path.substr(dot + 1));
         });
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
