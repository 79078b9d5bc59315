#include "suite/postcore/text/page_text.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/markup/character_references.h"
#include "platform/markup/names.h"
#include "platform/markup/tokens.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

using CToken = platform::markup::Token;
using CTokenAttribute = platform::markup::TokenAttribute;
using platform::markup::isOneOf;

constexpr std::string_view lineEnd = "\r\n";
constexpr char addressMark = '\x01';  // stands in a line for the address behind a link

bool isBlank(char character) { return std::isspace(static_cast<unsigned char>(character)) != 0; }

// Writers set blanks that keep words together or apart; in a text they are blanks. A line that
// ended here would begin another that isn't marked as quoted.
std::string withPlainBlanks(std::string_view letters) {
  constexpr std::string_view special = "\u00A0";
  std::string plain = platform::withLineEnds(letters, " ");
  std::ranges::replace(plain, addressMark, ' ');
  for (std::size_t place = 0; (place = plain.find(special, place)) != std::string::npos; ++place)
    plain.replace(place, special.size(), " ");
  return plain;
}

// ---- The lines so far --------------------------------------------------------------------------

class CPageLines {
 public:
  explicit CPageLines(int width) : m_nWidth(width) {}

  void Add(std::string_view letters) {
    if (m_bLineEnds) EndLine();
    m_bCellBegins = false;
    m_bCellHasText = m_bInCell;
    if (m_strLine.empty()) BeginLine();
    m_strLine += std::exchange(m_strBlank, {});
    m_strLine += letters;
  }
  // They count only between words.
  void AddBlank() {
    if (!m_strLine.empty() && m_strBlank.empty()) m_strBlank = " ";
  }
  // Behind the word before it. A line is as long as it may be without it: no program finds an
  // address that goes over two.
  void AddAddress(std::string address) {
    Add({&addressMark, 1});
    m_addresses.push_back(std::move(address));
  }
  void EndLine();
  void BeginBlock() {
    if (m_strLine.empty() || m_bCellBegins) return;
    m_bInCell ? void(m_bLineEnds = true) : EndLine();
  }
  // With an empty line between it and its neighbours.
  void BeginParagraph() {
    BeginBlock();
    if (!m_bCellBegins) m_bGap = true;
  }
  // The cells of a row stand side by side, also when each is a paragraph of its own.
  void BeginCell() {
    EndCell();
    m_bInCell = m_bCellBegins = true;
    if (m_strLine.empty()) return;
    if (m_strBlank == " ") m_strBlank.clear();
    m_strBlank += '\t';
  }
  void EndCell() {
    if (m_bCellHasText) m_bGap = false;
    m_bInCell = m_bCellBegins = m_bCellHasText = m_bLineEnds = false;
  }
  void BeginRow() {
    EndCell();
    BeginBlock();
  }
  // For the next line.
  void SetMarker(std::string marker) { m_strMarker = std::move(marker); }
  void EndItem() {
    BeginBlock();
    m_strMarker.clear();  // nothing stood behind it
  }
  void Quote(bool begins) {
    if (m_bLineEnds) EndLine();
    BeginParagraph();
    m_nQuotes = std::max(m_nQuotes + (begins ? 1 : -1), 0);
  }
  std::string Take() {
    BeginRow();
    return std::move(m_strText);
  }

 private:
  void BeginLine();
  void Put(const std::string& line, int quotes);
  std::string WithAddresses(std::string_view line);

  const int m_nWidth;
  std::string m_strText;
  std::string m_strLine;
  std::string m_strMarker;
  std::string m_strBlank;                // behind the last word
  std::vector<std::string> m_addresses;  // that the line's marks stand for
  bool m_bInCell = false;
  bool m_bCellBegins = false;
  bool m_bCellHasText = false;
  bool m_bLineEnds = false;  // unless the next cell follows
  bool m_bGap = false;
  bool m_bAfterGap = true;  // the last line is empty, or there is none
  bool m_bHasLines = false;
  int m_nQuotes = 0;
  int m_nLastQuotes = 0;  // of the last line
};

void CPageLines::BeginLine() {
  m_strBlank.clear();
  if (std::exchange(m_bGap, false) && !m_bAfterGap) Put({}, std::min(m_nQuotes, m_nLastQuotes));
  m_strLine = std::exchange(m_strMarker, {});
}

void CPageLines::EndLine() {
  m_bLineEnds = false;
  if (m_strLine.empty()) BeginLine();
  m_strBlank.clear();
  const std::size_t end = m_strLine.find_last_not_of(' ') + 1;
  Put(std::exchange(m_strLine, {}).substr(0, end), m_nQuotes);
}

std::string CPageLines::WithAddresses(std::string_view line) {
  std::string result;
  auto address = m_addresses.begin();
  for (const char character : line) {
    if (character == addressMark && address != m_addresses.end())
      result += " <" + *address++ + ">";
    else
      result += character;
  }
  m_addresses.clear();
  return result;
}

void CPageLines::Put(const std::string& line, int quotes) {
  constexpr int most = 10;
  std::string marks;
  for (int i = 0; i < std::min(quotes, most); ++i) marks += "> ";
  const int room = m_nWidth - static_cast<int>(marks.size());
  const CString wrapped =
      WrapText(CString(line), m_nWidth ? room : 0, CString(std::string(lineEnd) + marks));
  const std::string text = marks + WithAddresses(wrapped.view());
  if (std::exchange(m_bHasLines, true)) m_strText += lineEnd;
  m_strText += text.substr(0, text.find_last_not_of(' ') + 1);
  m_bAfterGap = line.empty();
  m_nLastQuotes = quotes;
}

// ---- Tags --------------------------------------------------------------------------------------

enum class ETag {
  other,
  line,  // begins and ends one
  link,
  paragraph,
  quote,
  list,
  numberedList,
  item,
  row,
  cell,
  asItStands,
  lineBreak,
  rule
};

constexpr std::pair<std::string_view, ETag> tags[] = {
    {"a", ETag::link},        {"address", ETag::line},     {"article", ETag::line},
    {"aside", ETag::line},    {"blockquote", ETag::quote}, {"br", ETag::lineBreak},
    {"caption", ETag::line},  {"center", ETag::line},      {"dd", ETag::line},
    {"div", ETag::line},      {"dl", ETag::paragraph},     {"dt", ETag::line},
    {"fieldset", ETag::line}, {"footer", ETag::line},      {"form", ETag::line},
    {"h1", ETag::paragraph},  {"h2", ETag::paragraph},     {"h3", ETag::paragraph},
    {"h4", ETag::paragraph},  {"h5", ETag::paragraph},     {"h6", ETag::paragraph},
    {"header", ETag::line},   {"hr", ETag::rule},          {"li", ETag::item},
    {"main", ETag::line},     {"nav", ETag::line},         {"ol", ETag::numberedList},
    {"p", ETag::paragraph},   {"pre", ETag::asItStands},   {"section", ETag::line},
    {"table", ETag::row},     {"td", ETag::cell},          {"th", ETag::cell},
    {"tr", ETag::row},        {"ul", ETag::list},          {"xmp", ETag::asItStands}};

constexpr std::string_view tagsWithoutEnd[] = {"area", "base",  "br",   "col",  "embed", "hr",
                                               "img",  "input", "link", "meta", "wbr"};

struct TTag {
  std::string m_strName;
  std::string m_strText;     // in lower case, without blanks
  std::string m_strAddress;  // of a link
  bool m_bEnds = false;

  bool Has(std::string_view text) const { return m_strText.find(text) != std::string::npos; }
};

// Behind a link's text, unless it says the same or leads nowhere outside of the page.
std::string getAddress(const CToken& tag) {
  const auto link = std::ranges::find(tag.attributes, "href", &CTokenAttribute::name);
  if (link == tag.attributes.end()) return {};
  CString address(platform::markup::decoded(link->value));
  address.Trim();
  constexpr std::string_view schemes[] = {"http://", "https://", "ftp://", "mailto:"};
  const bool leadsOut = std::ranges::any_of(schemes, [&](std::string_view scheme) {
    return platform::beginsIgnoringCase(address.view(), scheme);
  });
  const bool isWord = withPlainBlanks(address.view()).find_first_of(" \t<>") == std::string::npos;
  return leadsOut && isWord ? std::string(address.view()) : std::string();
}

// "www.example.org" says "http://www.example.org/".
bool isSaidBy(std::string_view address, std::string_view text) {
  address.remove_prefix(address.find(':') + 1);
  address.remove_prefix(std::min(address.find_first_not_of('/'), address.size()));
  if (address.ends_with('/')) address.remove_suffix(1);
  return platform::lowerCase(text).find(platform::lowerCase(address)) != std::string::npos;
}

TTag getTag(const CToken& token) {
  constexpr std::size_t longest = 4000;  // behind that there are pictures in the page itself
  TTag tag{token.name, {}, {}, token.kind == CToken::Kind::end};
  constexpr std::string_view telling[] = {"cite", "class", "style", "type"};
  for (const CTokenAttribute& attribute : token.attributes)
    if (isOneOf(telling, attribute.name))
      tag.m_strText.append(attribute.name).append("=").append(attribute.value.substr(0, longest));
  tag.m_strText = platform::lowerCase(tag.m_strText);
  std::erase_if(tag.m_strText, isBlank);
  if (tag.m_strName == "a" && !tag.m_bEnds) tag.m_strAddress = getAddress(token);
  return tag;
}

// ---- The page ----------------------------------------------------------------------------------

class CPageReader {
 public:
  CPageReader(std::string_view html, int width, bool showsAddresses)
      : m_tokens(html), m_lines(width), m_bShowsAddresses(showsAddresses) {}

  std::string Read() {
    while (m_tokens.next()) ReadToken(m_tokens.token());
    return m_lines.Take();
  }

 private:
  void ReadToken(const CToken& token);
  void ReadText(std::string_view text, bool hasReferences);
  bool ReadReference();
  void ReadLetters();
  void UseTag(const TTag& tag);
  void UseLink(const TTag& tag);
  void UseQuote(const TTag& tag);
  void UseList(bool ends, int firstNumber);
  void BeginItem();
  void Add(std::string_view letters) {
    if (!m_strHidden.empty()) return;
    if (!m_strAddress.empty()) m_strLinkText += letters;
    m_lines.Add(letters);
  }

  platform::markup::TokenReader m_tokens;
  std::string_view m_text;  // that is read
  std::size_t m_place = 0;
  CPageLines m_lines;
  const bool m_bShowsAddresses;
  std::string m_strAddress;  // of the link around this place
  std::string m_strLinkText;
  std::vector<int> m_items;    // of the lists around this place: the next number, 0 for none
  std::vector<bool> m_quotes;  // which blocks around it quote somebody
  int m_nAsItStands = 0;
  std::string m_strHidden;  // the tag of what isn't seen here, and how many of them are open
  int m_nHidden = 0;
};

void CPageReader::ReadToken(const CToken& token) {
  using Kind = CToken::Kind;
  if (token.kind == Kind::start || token.kind == Kind::end) return UseTag(getTag(token));
  // What these hold is for programs only.
  if (token.kind == Kind::text && token.name.empty()) ReadText(token.text, true);
  if (token.kind == Kind::rawText && token.name == "xmp") ReadText(token.text, false);
}

// A picture's address would tell nobody anything.
void CPageReader::UseLink(const TTag& tag) {
  const std::string text = std::exchange(m_strLinkText, {});
  std::string address = std::exchange(m_strAddress, m_bShowsAddresses ? tag.m_strAddress : "");
  if (address.empty() || text.empty() || isSaidBy(address, text)) return;
  if (address.starts_with("mailto:")) address.erase(0, address.find(':') + 1);
  m_lines.AddAddress(std::move(address));
}

void CPageReader::UseQuote(const TTag& tag) {
  // Others only move the text to the right.
  const bool quotes = tag.Has("cite") || tag.Has("border-left") || tag.Has("gmail_quote");
  if (!tag.m_bEnds) {
    m_quotes.push_back(quotes);
    return quotes ? m_lines.Quote(true) : m_lines.BeginParagraph();
  }
  const bool ends = !m_quotes.empty() && m_quotes.back();
  if (!m_quotes.empty()) m_quotes.pop_back();
  ends ? m_lines.Quote(false) : m_lines.BeginParagraph();
}

void CPageReader::UseList(bool ends, int firstNumber) {
  if (ends && !m_items.empty()) m_items.pop_back();
  m_items.empty() ? m_lines.BeginParagraph() : m_lines.BeginBlock();
  if (!ends) m_items.push_back(firstNumber);
}

void CPageReader::BeginItem() {
  constexpr std::size_t deepest = 10;
  const std::size_t depth = std::clamp<std::size_t>(m_items.size(), 1, deepest);
  int* const number = m_items.empty() || m_items.back() == 0 ? nullptr : &m_items.back();
  m_lines.BeginBlock();
  m_lines.SetMarker(std::string(2 * (depth - 1), ' ') +
                    (number ? std::to_string((*number)++) + ". " : "- "));
}

void CPageReader::UseTag(const TTag& tag) {
  if (!m_strHidden.empty()) {
    if (tag.m_strName == m_strHidden) m_nHidden += tag.m_bEnds ? -1 : 1;
    if (m_nHidden == 0) m_strHidden.clear();
    return;
  }
  const bool isUnseen = tag.m_strName == "template" || tag.Has("display:none");
  if (!tag.m_bEnds && isUnseen && !isOneOf(tagsWithoutEnd, tag.m_strName)) {
    m_strHidden = tag.m_strName;
    m_nHidden = 1;
    return;
  }
  const auto* const found =
      std::ranges::find(tags, tag.m_strName, &std::pair<std::string_view, ETag>::first);
  switch (found == std::end(tags) ? ETag::other : found->second) {
    case ETag::other:
      return;
    case ETag::line:
      return m_lines.BeginBlock();
    case ETag::link:
      return UseLink(tag);
    case ETag::paragraph:
      return m_lines.BeginParagraph();
    case ETag::quote:
      return UseQuote(tag);
    case ETag::list:
      return UseList(tag.m_bEnds, 0);
    case ETag::numberedList:
      return UseList(tag.m_bEnds, 1);
    case ETag::item:
      return tag.m_bEnds ? m_lines.EndItem() : BeginItem();
    case ETag::row:
      return m_lines.BeginRow();
    case ETag::cell:
      return tag.m_bEnds ? m_lines.EndCell() : m_lines.BeginCell();
    case ETag::asItStands:
      m_nAsItStands = std::max(m_nAsItStands + (tag.m_bEnds ? -1 : 1), 0);
      return m_lines.BeginParagraph();
    case ETag::lineBreak:
      return m_lines.EndLine();
    case ETag::rule:
      m_lines.BeginBlock();
      m_lines.Add(std::string(40, '-'));
      return m_lines.EndLine();
  }
}

// ---- Letters -----------------------------------------------------------------------------------

// FALSE: the "&" is a letter like others.
bool CPageReader::ReadReference() {
  constexpr std::size_t longest = 10;
  const std::string_view rest = m_text.substr(m_place + 1, longest);
  const std::size_t end = rest.find(';');
  if (end == std::string_view::npos) return false;
  const std::string_view name = rest.substr(0, end);
  const char32_t letter = platform::markup::letterByReference(name);
  if (letter == U'\0') return false;
  std::string text;
  platform::appendCode(text, letter);
  static constexpr std::pair<std::string_view, std::string_view> signs[] = {
      {"copy", "(C)"}, {"reg", "(R)"}, {"trade", "(TM)"}};
  const auto* const sign =
      std::ranges::find(signs, name, &std::pair<std::string_view, std::string_view>::first);
  Add(sign != std::end(signs) ? std::string(sign->second) : withPlainBlanks(text));
  m_place += end + 2;
  return true;
}

void CPageReader::ReadText(std::string_view text, bool hasReferences) {
  m_text = text;
  for (m_place = 0; m_place < m_text.size();) {
    if (hasReferences && m_text[m_place] == '&' && ReadReference()) continue;
    ReadLetters();
  }
}

void CPageReader::ReadLetters() {
  const char first = m_text[m_place];
  if (isBlank(first)) {
    ++m_place;
    if (!m_strHidden.empty()) return;
    if (m_nAsItStands == 0) return m_lines.AddBlank();
    if (first == '\n') return m_lines.EndLine();
    return first == '\r' ? void() : m_lines.Add(first == '\t' ? "\t" : " ");
  }
  const std::size_t end =
      std::min(m_text.find_first_of("& \t\r\n\v\f", m_place + 1), m_text.size());
  Add(withPlainBlanks(m_text.substr(m_place, end - m_place)));
  m_place = end;
}

}  // namespace

std::string getTextOfPage(std::string_view html, int width, bool showsAddresses) {
  return CPageReader(html, width, showsAddresses).Read();
}
