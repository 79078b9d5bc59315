#include "suite/postcore/text/quoted_page.h"

#include <algorithm>
#include <cctype>
#include <string>
#include <vector>

#include "platform/kernel/letters.h"

namespace {

constexpr std::string_view blanks = " \t\r\n\f";

bool isNameCharacter(char character) {
  return std::isalnum(static_cast<unsigned char>(character)) || character == '-' ||
         character == '_' || (character & 0x80);
}

std::string_view trimmed(std::string_view text) {
  const std::size_t begin = text.find_first_not_of(blanks);
  if (begin == std::string_view::npos) return {};
  return text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

// ---- Style sheets ------------------------------------------------------------------------------

// Limits the rules of a sheet to what lies within one element. Each letter is looked at once or
// twice, whatever a mail holds.
class CSheet {
 public:
  CSheet(std::string_view text, const std::string& scope, int depth = 0)
      : m_text(text), m_scope(scope), m_nDepth(depth) {}

  std::string Limit() {
    std::string result;
    while (m_place < m_text.size()) result += ReadRule();
    return result;
  }

 private:
  // Up to one of the ends outside of quotes, brackets and comments.
  std::string ReadTo(std::string_view ends);
  std::string ReadBlock();
  std::string ReadRule();
  std::string LimitSelector(std::string_view selector) const;
  std::string LimitSelectors(const std::string& selectors) const;

  const std::string_view m_text;
  const std::string& m_scope;
  const int m_nDepth;  // of rules around this text
  std::size_t m_place = 0;
};

std::string CSheet::ReadTo(std::string_view ends) {
  std::string result;
  char quote = '\0';
  for (int depth = 0; m_place < m_text.size(); ++m_place) {
    const char character = m_text[m_place];
    if (character == '\\') {
      result += m_text.substr(m_place++, 2);
      continue;
    }
    if (quote != '\0') {
      if (character == quote || character == '\n') quote = '\0';
    } else if (m_text.substr(m_place, 2) == "/*") {
      const std::size_t end = m_text.find("*/", m_place + 2);
      m_place = end == std::string_view::npos ? m_text.size() : end + 1;
      result += ' ';
      continue;
    } else if (character == '"' || character == '\'') {
      quote = character;
    } else if (character == '(' || character == '[') {
      ++depth;
    } else if (character == ')' || character == ']') {
      depth = std::max(depth - 1, 0);
    } else if (depth == 0 && ends.find(character) != std::string_view::npos) {
      break;
    }
    result += character;
  }
  return result;
}

// From its first brace on.
std::string CSheet::ReadBlock() {
  std::string result;
  int depth = 0;
  do {
    result += ReadTo("{}");
    if (m_place >= m_text.size()) return result + std::string(static_cast<std::size_t>(depth), '}');
    depth += m_text[m_place] == '{' ? 1 : -1;
    result += m_text[m_place++];
  } while (depth > 0);
  return result;
}

std::string CSheet::ReadRule() {
  for (const std::string_view mark : {"<!--", "-->"}) {
    m_place = std::min(m_text.find_first_not_of(blanks, m_place), m_text.size());
    if (m_text.substr(m_place, mark.size()) == mark) m_place += mark.size();
  }
  const std::string head = ReadTo("{};");
  if (m_place >= m_text.size()) return {};
  if (m_text[m_place] != '{')
    return ++m_place, std::string();  // as "@import", which can't be limited
  const std::string_view name = trimmed(head);
  const std::string block = ReadBlock();
  if (!name.starts_with('@')) return LimitSelectors(head) + block + "\n";
  const std::string kind = platform::lowerCase(name.substr(0, name.find_first_of(" \t\r\n\f(")));
  if (kind != "@media" && kind != "@supports") return std::string(name) + block + "\n";
  constexpr int deepest = 5;
  if (m_nDepth >= deepest) return {};
  const std::string_view inner = std::string_view(block).substr(1, block.size() - 2);
  return std::string(name) + "{" + CSheet(inner, m_scope, m_nDepth + 1).Limit() + "}\n";
}

std::string CSheet::LimitSelectors(const std::string& selectors) const {
  CSheet list(selectors, m_scope);
  std::string result;
  while (list.m_place < selectors.size()) {
    const std::string selector = list.ReadTo(",");
    ++list.m_place;
    result += (result.empty() ? "" : ", ") + LimitSelector(trimmed(selector));
  }
  return result;
}

// The element stands for the page's body.
std::string CSheet::LimitSelector(std::string_view selector) const {
  if (selector.starts_with(m_scope.substr(0, m_scope.rfind('-') + 1))) return std::string(selector);
  const std::string lower = platform::lowerCase(selector);
  const auto isTag = [&](std::size_t place, std::string_view tag) {
    const std::size_t end = place + tag.size();
    return lower.compare(place, tag.size(), tag) == 0 &&
           (place == 0 || blanks.find(lower[place - 1]) != std::string_view::npos ||
            lower[place - 1] == '>') &&
           (end == lower.size() || !isNameCharacter(lower[end]));
  };
  for (std::size_t place = lower.find("body"); place != std::string::npos;
       place = lower.find("body", place + 1))
    if (isTag(place, "body")) return m_scope + std::string(selector.substr(place + 4));
  if (!isTag(0, "html") && !lower.starts_with(":root"))
    return m_scope + " " + std::string(selector);
  const std::size_t rest = selector.find_first_of(" \t\r\n\f>");
  return rest == std::string_view::npos
             ? m_scope
             : m_scope + " " +
                   std::string(selector.substr(selector.find_first_not_of(" \t\r\n\f>", rest)));
}

// ---- The page ----------------------------------------------------------------------------------

using CAttributes = std::vector<std::pair<std::string, std::string>>;  // names in lower case

CAttributes getAttributes(std::string_view tag) {
  CAttributes attributes;
  std::size_t place = std::min(tag.find_first_of(" \t\r\n\f/"), tag.size());
  while ((place = tag.find_first_not_of(" \t\r\n\f/", place)) < tag.size()) {
    std::size_t end = std::min(tag.find_first_of(" \t\r\n\f/=", place + 1), tag.size());
    attributes.emplace_back(platform::lowerCase(tag.substr(place, end - place)), "");
    place = std::min(tag.find_first_not_of(blanks, end), tag.size());
    if (place == tag.size() || tag[place] != '=') continue;
    place = std::min(tag.find_first_not_of(blanks, place + 1), tag.size());
    if (place == tag.size()) break;
    const bool isQuoted = tag[place] == '"' || tag[place] == '\'';
    end = isQuoted ? tag.find(tag[place], place + 1) : tag.find_first_of(blanks, place);
    place += isQuoted;
    end = std::min(end, tag.size());
    attributes.back().second = tag.substr(place, end - place);
    place = std::min(end + isQuoted, tag.size());
  }
  return attributes;
}

std::string getColor(const std::string& value) {
  const bool isPlain = std::ranges::all_of(
      value, [](char character) { return isNameCharacter(character) || character == '#'; });
  const bool isBareNumber =
      value.size() == 6 && value.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
  return isPlain ? (isBareNumber ? "#" : "") + value : std::string();
}

// Stands for the body. What lies in it keeps to its place and beside nothing else.
std::string makeFrame(std::string_view body, const std::string& name) {
  std::string classes = name, style = "position: relative; contain: layout", others;
  for (auto& [attribute, value] : getAttributes(body)) {
    for (std::size_t place = 0; (place = value.find('"', place)) != std::string::npos;)
      value.replace(place, 1, "&quot;");
    if (attribute == "class") classes += " " + value;
    if (attribute == "style") style += "; " + value;
    if (attribute == "bgcolor" && !getColor(value).empty())
      style += "; background-color: " + getColor(value);
    if (attribute == "text" && !getColor(value).empty()) style += "; color: " + getColor(value);
    if (attribute == "id" || attribute == "dir" || attribute == "lang")
      others += " " + attribute + "=\"" + value + "\"";
  }
  return "<DIV class=\"" + classes + "\" style=\"" + style + "\"" + others + ">";
}

// One that the page doesn't use: it may hold answers that were made so.
std::string findFreeName(const std::string& page) {
  constexpr std::string_view stem = "quoted-";
  int last = 0;
  for (std::size_t place = 0; (place = page.find(stem, place)) != std::string::npos;) {
    place += stem.size();
    constexpr int most = 1'000'000;
    int number = 0;
    for (; place < page.size() && page[place] >= '0' && page[place] <= '9' && number < most;
         ++place)
      number = number * 10 + page[place] - '0';
    last = std::max(last, number);
  }
  return std::string(stem) + std::to_string(last + 1);
}

class CQuotablePage {
 public:
  explicit CQuotablePage(std::string_view page)
      : m_page(page), m_lower(platform::lowerCase(page)), m_name(findFreeName(m_lower)) {}

  std::string Make() {
    for (std::size_t next; (next = m_page.find('<', m_place)) != std::string_view::npos;) {
      m_result += m_page.substr(m_place, next - m_place);
      m_place = next;
      ReadTag();
    }
    m_result += m_page.substr(m_place);
    if (m_bFramed) return m_bFrameEnds ? m_result : m_result + "</DIV>";
    return makeFrame("", m_name) + m_result + "</DIV>";
  }

 private:
  bool IsAt(std::string_view tag) const {
    const std::size_t end = m_place + tag.size();
    return m_lower.compare(m_place, tag.size(), tag) == 0 &&
           (end >= m_lower.size() || !isNameCharacter(m_lower[end]));
  }
  std::size_t FindEndOfTag();
  void ReadTag();
  void ReadSheet();

  const std::string_view m_page;
  const std::string m_lower;
  const std::string m_name;
  std::string m_result;
  std::size_t m_place = 0;
  bool m_bQuotesEnd = true;  // those of attributes
  bool m_bCommentsEnd = true;
  bool m_bFramed = false;
  bool m_bFrameEnds = false;
};

// Behind it.
std::size_t CQuotablePage::FindEndOfTag() {
  char quote = '\0';
  for (std::size_t place = m_place; m_bQuotesEnd && place < m_page.size(); ++place) {
    const char character = m_page[place];
    if (quote == '\0' && character == '>') return place + 1;
    if (quote != '\0' ? character == quote
                      : (character == '"' || character == '\'') && m_page[place - 1] == '=')
      quote = quote == '\0' ? character : '\0';
  }
  m_bQuotesEnd = false;
  const std::size_t end = m_page.find('>', m_place);
  return end == std::string_view::npos ? m_page.size() : end + 1;
}

void CQuotablePage::ReadSheet() {
  const std::size_t end = std::min(m_lower.find("</style", m_place), m_page.size());
  m_result += "\n" + CSheet(m_page.substr(m_place, end - m_place), "." + m_name).Limit();
  m_place = end;
}

void CQuotablePage::ReadTag() {
  // Some hold a second body, for one mail program only.
  if (m_bCommentsEnd && m_lower.compare(m_place, 4, "<!--") == 0) {
    const std::size_t end = m_lower.find("-->", m_place + 2);
    m_bCommentsEnd = end != std::string::npos;
    if (m_bCommentsEnd) return void(m_place = end + 3);
  }
  const char next = m_place + 1 < m_lower.size() ? m_lower[m_place + 1] : '\0';
  if (!std::isalpha(static_cast<unsigned char>(next)) && next != '/' && next != '!') {
    m_result += m_page[m_place++];  // a letter like others
    return;
  }
  const std::size_t end = FindEndOfTag();
  const std::string_view tag = m_page.substr(m_place, end - m_place);
  const bool isSheet = IsAt("<style");
  if (IsAt("<html")) {
    m_result += "<HTML>";
  } else if (IsAt("<body")) {
    if (!m_bFramed) m_result += "<BODY>" + makeFrame(tag.substr(1, tag.size() - 2), m_name);
    m_bFramed = true;
  } else if (IsAt("</body") && m_bFramed && !m_bFrameEnds) {
    m_result += "</DIV></BODY>";
    m_bFrameEnds = true;
  } else if (!IsAt("<link")) {  // to a sheet that can't be limited
    m_result += tag;
  }
  m_place = end;
  if (isSheet) ReadSheet();
}

}  // namespace

CString makeQuotablePage(const CString& page) { return CString(CQuotablePage(page.view()).Make()); }
