#include "platform/mailstore/mime/html_sources.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "platform/kernel/letters.h"

namespace platform::mail {
namespace {

// Goes through a page as a browser does, so that both see the same attributes: what stands in
// quotes, in a comment or in a script begins no tag. Mails may hold millions of tags and never end
// one, so nothing is gone through twice.
class PageReader {
 public:
  PageReader(std::string_view html, const SourceChange& change)
      : html_(html), lower_(lowerCase(html)), change_(change) {}

  std::string read() {
    for (place_ = html_.find('<'); place_ < html_.size(); place_ = html_.find('<', place_)) {
      ++place_;
      if (at("!--")) {
        skipComment();
      } else if (at("!") || at("?") || (at("/") && !isLetter(place_ + 1))) {
        skipTo(">");
      } else if (at("/") || isLetter(place_)) {
        readTag();
      }
    }
    return result_.append(html_.substr(copied_));
  }

 private:
  bool at(std::string_view text) const { return lower_.compare(place_, text.size(), text) == 0; }
  bool isLetter(std::size_t place) const {
    return place < lower_.size() && lower_[place] >= 'a' && lower_[place] <= 'z';
  }
  void moveTo(std::size_t place) { place_ = std::min(place, html_.size()); }
  void skip(std::string_view characters) { moveTo(lower_.find_first_not_of(characters, place_)); }
  void skipTo(std::string_view end) { moveTo(lower_.find(end, place_)); }

  void skipComment() {
    place_ += 3;
    if (at(">") || at("->")) return;
    const std::size_t end = std::min(lower_.find("-->", place_), lower_.find("--!>", place_));
    moveTo(end);
  }

  void readTag() {
    const std::size_t begin = place_;
    moveTo(lower_.find_first_of(" \t\r\n\f/>", begin + 1));
    const std::string_view tag = std::string_view(lower_).substr(begin, place_ - begin);
    for (skip(" \t\r\n\f/"); place_ < html_.size() && !at(">"); skip(" \t\r\n\f/"))
      readAttribute(tag);
    // Their contents are text, whatever stands there.
    for (const std::string_view text : {"script", "style", "title", "textarea", "xmp", "iframe"})
      if (tag == text) skipTo("</" + std::string(text));
  }

  void readAttribute(std::string_view tag) {
    const std::size_t begin = place_;
    moveTo(lower_.find_first_of(" \t\r\n\f/>=", begin + 1));
    const std::string_view name = std::string_view(lower_).substr(begin, place_ - begin);
    skip(" \t\r\n\f");
    if (!at("=")) return;
    ++place_;
    skip(" \t\r\n\f");
    if (at(">") || place_ == html_.size()) return;
    const bool isQuoted = at("\"") || at("'");
    const std::size_t value = place_ + isQuoted;
    const std::size_t end =
        isQuoted ? lower_.find(lower_[place_], value) : lower_.find_first_of(" \t\r\n\f>", value);
    moveTo(end);
    // A tag that never ends is none.
    if (end != std::string::npos && tag[0] != '/' && (name == "src" || name == "background"))
      change(value, tag);
    if (isQuoted && place_ < html_.size()) ++place_;
  }

  void change(std::size_t value, std::string_view tag) {
    const auto changed = change_(std::string(html_.substr(value, place_ - value)), tag);
    if (!changed) return;
    result_.append(html_.substr(copied_, value - copied_)).append(*changed);
    copied_ = place_;
  }

  const std::string_view html_;
  const std::string lower_;
  const SourceChange& change_;
  std::string result_;
  std::size_t copied_ = 0;
  std::size_t place_ = 0;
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
  return PageReader(html, change).read();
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
