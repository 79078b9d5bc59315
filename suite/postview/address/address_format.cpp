/*
 * Turns the text of an address field into a tidy list. tokenize cuts it into persons, words,
 * delimiters and blanks, tidy puts the separators between them in order, and formatAddresses looks
 * up the words and builds new ranges for the new text. skipPart sets how far one step goes, so
 * that a quoted name or the comma in a name doesn't split a person. getTrueText writes a single
 * person with the address in view.
 */
#include "suite/postview/address/address_format.h"

#include <algorithm>
#include <array>

#include "platform/kernel/unicode.h"
#include "suite/postcore/persons/typed_address.h"
#include "suite/postcore/text/safe_file_name.h"

namespace {

// No token is of the kind tokenNone; it stands for the missing neighbour at either end.
enum ETokenKind { tokenNone, tokenPerson, tokenWord, tokenDelimiter, tokenBlanks };

struct TToken {
  ETokenKind m_eKind;
  CString m_strText;
  TAddress m_address;  // of a person
};
using CTokens = std::vector<TToken>;

ETokenKind kindOf(char character) {
  if (isAddressDelimiter(character)) return tokenDelimiter;
  return character == ' ' ? tokenBlanks : tokenWord;
}

CTokens tokenize(const CString& text, const CMarkedRanges& ranges,
                 const FindPersonFunction& findPerson) {
  CTokens tokens;
  for (int start = 0, end; start < text.GetLength(); start = end) {
    if (const TMarkedRange* const range = ranges.FindAt(start)) {
      end = range->m_nEnd;
      tokens.push_back({tokenPerson, text.Mid(start, end - start), range->m_address});
      continue;
    }
    const ETokenKind kind = kindOf(text[start]);
    end = skipPart(text, start, ranges, findPerson);
    while (kind != tokenDelimiter && end < text.GetLength() && kindOf(text[end]) == kind &&
           text[end - 1] != '>' && !ranges.FindAt(end))
      end = skipPart(text, end, ranges, findPerson);
    tokens.push_back({kind, text.Mid(start, end - start), {}});
  }
  return tokens;
}

bool isName(ETokenKind kind) { return kind == tokenPerson || kind == tokenWord; }

// "ann@example.org bob@example.org", but not "ann@example.org <ann@example.org>".
bool isNextPerson(const CString& before, const CString& after) {
  TAddress ignored;
  // "(Ann)" goes with the address before it. A "<" does so only if that text doesn't end in ">"
  // already; otherwise it opens the next person's address.
  const BOOL belongsToBefore = after[0] == '(' || (after[0] == '<' && before.Right(1) != ">");
  return !belongsToBefore && ParseTypedAddress(before, ignored);
}

CTokens tidy(const CTokens& tokens) {
  const TToken delimiter{tokenDelimiter, ";", {}}, blank{tokenBlanks, " ", {}};
  CTokens tidy;
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const ETokenKind before = tidy.empty() ? tokenNone : tidy.back().m_eKind;
    const ETokenKind after = i + 1 < tokens.size() ? tokens[i + 1].m_eKind : tokenNone;
    switch (tokens[i].m_eKind) {
      case tokenDelimiter:
        tidy.push_back(delimiter);
        break;
      case tokenBlanks:
        // A name of several words is one piece.
        if (before == tokenWord && after == tokenWord &&
            !isNextPerson(tidy.back().m_strText, tokens[i + 1].m_strText)) {
          // Takes the next word along, so the loop has to skip it; several blanks between the two
          // shrink to one.
          tidy.back().m_strText += " " + tokens[++i].m_strText;
          break;
        }
        if (isName(before) && isName(after)) tidy.push_back(delimiter);
        tidy.push_back(blank);
        break;
      default:
        if (isName(before)) tidy.push_back(delimiter);
        if (isName(before) || before == tokenDelimiter) tidy.push_back(blank);
        tidy.push_back(tokens[i]);
        break;
    }
  }
  return tidy;
}

}  // namespace

namespace {

CString textOf(std::u32string_view letters) {
  std::string text;
  for (const char32_t letter : letters) platform::appendCode(text, letter);
  return CString(text);
}

CString withName(const std::u32string& name, std::size_t letters, const CString& address) {
  // The name is counted in code points, so a cut can't fall inside the bytes of a character.
  return textOf(name.substr(0, letters)) + (name.size() > letters ? "… <" : " <") + address + ">";
}

}  // namespace

CString getTrueText(const TAddress& address, const std::function<BOOL(const CString&)>& fits) {
  constexpr std::size_t longestName = 40, shortestName = 1;  // letters
  const BOOL isAlone = getAddressTip(address).IsEmpty();
  const auto clean = [](const CString& text) { return withoutTricks(text).Trim(); };
  const CString shown = clean(isAlone ? getShownText(address) : address.m_strAddress);
  const std::u32string name = platform::toUtf32(clean(address.m_strDisplayName).view());
  CString text = isAlone || name.empty() ? shown : withName(name, longestName, shown);
  if (!fits) return text;
  // Shortens the name letter by letter until the text fits. One of 10 letters stays as it is until
  // the count falls to 9.
  for (std::size_t letters = longestName; !isAlone && letters >= shortestName && !fits(text);)
    text = withName(name, --letters, shown);
  // Whose it is stands at its end.
  for (std::u32string end = platform::toUtf32(shown.view()); !end.empty() && !fits(text);)
    text = "…" + textOf(end.erase(0, 1));
  return text;
}

bool looksLikeAddress(const CString& name) {
  return std::ranges::any_of(std::array{"@", "＠", "﹫"},
                             [&](const char* sign) { return name.Find(sign) >= 0; });
}

bool isNameOfAddress(std::string_view text) {
  // The first of these signs has to be "<", with a name before it. " Carl <" passes with begin 1
  // and end 6; " Carl, Bob <" fails at its comma, and " <" has no name.
  const std::size_t begin = text.find_first_not_of(" \t"), end = text.find_first_of("<,;\r\n");
  return end != std::string_view::npos && text[end] == '<' && begin < end && text[begin] != '"';
}

// That of "Miller, Carl <carl@example.org>", unless "Miller" is somebody, too.
static bool isCommaOfName(const CString& text, int comma, const CMarkedRanges& ranges,
                          const FindPersonFunction& findPerson) {
  if (comma >= text.GetLength() || text[comma] != ',' || text[comma - 1] == ' ' ||
      !isNameOfAddress(text.view().substr(static_cast<std::size_t>(comma) + 1)))
    return false;
  int start = comma;
  while (start > 0 && !isAddressDelimiter(text[start - 1])) --start;
  const CString before = text.Mid(start, comma - start).Trim();
  const int end = text.Find('<', comma);
  TAddress ignored;
  return !before.IsEmpty() && before.Find('@') < 0 &&
         std::ranges::none_of(ranges.GetAll(),
                              [&](const TMarkedRange& range) {
                                return range.m_nEnd > start && range.m_nStart < end;
                              }) &&
         !findPerson(before, ignored);
}

int skipPart(const CString& text, int place, const CMarkedRanges& ranges,
             const FindPersonFunction& findPerson) {
  if (isCommaOfName(text, place + 1, ranges, findPerson)) return place + 2;
  const int end = SkipQuotedName(text, place);
  // A quotation that would run across the start of a marked person isn't skipped as a whole, so
  // the caller still comes to that person.
  const BOOL isWhole = std::ranges::none_of(ranges.GetAll(), [&](const TMarkedRange& range) {
    return range.m_nStart > place && range.m_nStart < end;
  });
  return isWhole ? end : place + 1;
}

TFormattedAddresses formatAddresses(const CString& text, const CMarkedRanges& ranges,
                                    const FindPersonFunction& findPerson) {
  TFormattedAddresses result;
  for (TToken& token : tidy(tokenize(text, ranges, findPerson))) {
    // Looked up only after tidying, so that a name of several words is tried in one piece. A hit
    // replaces what was typed by the person's shown text, which is why the range is measured on
    // the result.
    if (token.m_eKind == tokenWord && findPerson(token.m_strText, token.m_address)) {
      token.m_eKind = tokenPerson;
      token.m_strText = getShownText(token.m_address);
    }
    const int start = result.m_strText.GetLength();
    result.m_strText += token.m_strText;
    if (token.m_eKind == tokenPerson)
      result.m_ranges.Add({start, result.m_strText.GetLength(), token.m_address});
  }
  return result;
}
