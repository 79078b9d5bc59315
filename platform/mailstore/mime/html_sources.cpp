#include "platform/mailstore/mime/html_sources.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "platform/kernel/letters.h"
#include "platform/markup/character_references.h"
#include "platform/markup/style_tokens.h"
#include "platform/markup/tokens.h"

namespace platform::mail {
namespace {

// Copies a text but for some pieces of it.
class ChangedText {
 public:
  explicit ChangedText(std::string_view text) : text_(text) {}
  void replace(std::size_t begin, std::size_t end, std::string_view by) {
    result_.append(text_.substr(copied_, begin - copied_)).append(by);
    copied_ = end;
  }
  std::string take() { return std::move(result_.append(text_.substr(copied_))); }

 private:
  const std::string_view text_;
  std::string result_;
  std::size_t copied_ = 0;
};

// A sheet or a style attribute with other addresses in it; nothing when they stay.
std::optional<std::string> styleWithSources(std::string_view style, const SourceChange& change) {
  const bool mayHaveAddresses = style.find('(') != std::string_view::npos;
  if (!mayHaveAddresses) return std::nullopt;
  ChangedText result(style);
  bool isChanged = false;
  for (markup::StyleToken& token : markup::readStyle(style)) {
    if (token.kind != markup::StyleToken::Kind::address) continue;
    auto changed = change(token.text, "style");
    if (!changed) continue;
    token.text = std::move(*changed);
    result.replace(token.begin, token.end, markup::written(token));
    isChanged = true;
  }
  return isChanged ? std::optional(result.take()) : std::nullopt;
}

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

// Browsers read over it in an address.
bool endsLine(char character) {
  return character == '\r' || character == '\n' || character == '\t';
}

// As an attribute says it behind this letter, which may be a quote.
std::string valueFor(char before, const std::string& text) {
  std::string value = markup::escaped(text);
  for (std::size_t place = 0; (place = value.find('\'', place)) != std::string::npos;)
    value.replace(place, 1, "&#39;");
  const bool isQuoted = before == '"' || before == '\'';
  const bool isWord = value.find_first_of(" \t\r\n\f=`") == std::string::npos;
  return isQuoted || isWord ? value : "\"" + value + "\"";
}

}  // namespace

std::string withSources(std::string_view html, const SourceChange& change) {
  using Kind = markup::Token::Kind;
  ChangedText result(html);
  markup::TokenReader reader(html);
  const auto placeOf = [&](std::string_view piece) {
    return static_cast<std::size_t>(piece.data() - html.data());
  };
  while (reader.next()) {
    const markup::Token& token = reader.token();
    if (token.kind == Kind::rawText && token.name == "style") {
      const std::size_t begin = placeOf(token.text);
      if (const auto changed = styleWithSources(token.text, change))
        result.replace(begin, begin + token.text.size(), *changed);
    }
    if (token.kind != Kind::start) continue;
    for (const auto& [name, value] : token.attributes) {
      const bool isStyle = name == "style";
      if ((!isStyle && name != "src" && name != "background") || value.empty()) continue;
      std::string meant = markup::decoded(value);
      if (!isStyle) std::erase_if(meant, endsLine);
      const auto changed = isStyle ? styleWithSources(meant, change) : change(meant, token.name);
      if (!changed) continue;
      const std::size_t begin = placeOf(value);
      result.replace(begin, begin + value.size(), valueFor(html[begin - 1], *changed));
    }
  }
  return result.take();
}

std::string withReferences(std::string_view html, const ReferenceChange& change) {
  constexpr std::string_view scheme = "cid:";
  const std::string lower = lowerCase(html);
  ChangedText result(html);
  for (std::size_t place = 0; (place = lower.find(scheme, place)) != std::string::npos;) {
    const std::size_t begin = place + scheme.size();
    const std::size_t end = std::min(html.find_first_of("\"'<>) \t\r\n", begin), html.size());
    if (const auto value = change(withoutCodes(html.substr(begin, end - begin))))
      result.replace(place, end, *value);
    place = end;
  }
  return result.take();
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
