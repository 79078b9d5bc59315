#include "suite/postview/address/address_format.h"

#include <algorithm>

#include "platform/kernel/unicode.h"
#include "suite/postcore/persons/typed_address.h"

namespace {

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

CTokens tokenize(const CString& text, const CMarkedRanges& ranges) {
  CTokens tokens;
  for (int start = 0, end; start < text.GetLength(); start = end) {
    if (const TMarkedRange* const range = ranges.FindAt(start)) {
      end = range->m_nEnd;
      tokens.push_back({tokenPerson, text.Mid(start, end - start), range->m_address});
      continue;
    }
    const ETokenKind kind = kindOf(text[start]);
    end = skipPart(text, start, ranges);
    while (kind != tokenDelimiter && end < text.GetLength() && kindOf(text[end]) == kind &&
           !ranges.FindAt(end))
      end = skipPart(text, end, ranges);
    tokens.push_back({kind, text.Mid(start, end - start), {}});
  }
  return tokens;
}

BOOL isName(ETokenKind kind) { return kind == tokenPerson || kind == tokenWord; }

// "ann@example.org bob@example.org", but not "ann@example.org <ann@example.org>".
BOOL isNextPerson(const CString& before, const CString& after) {
  TAddress ignored;
  return after[0] != '<' && after[0] != '(' && ParseTypedAddress(before, ignored);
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

CString getTrueText(const TAddress& address) {
  constexpr std::size_t longestName = 40;  // letters
  if (getAddressTip(address).IsEmpty()) return getShownText(address);
  std::u32string name = platform::toUtf32(address.m_strDisplayName.view());
  // These would turn the address around.
  std::erase_if(name, [](char32_t letter) {
    return (letter >= U'\u202A' && letter <= U'\u202E') ||
           (letter >= U'\u2066' && letter <= U'\u2069');
  });
  const BOOL isCut = name.size() > longestName;
  std::string text;
  for (const char32_t letter : name.substr(0, longestName)) platform::appendCode(text, letter);
  return CString(text + (isCut ? "… <" : " <")) + address.m_strAddress + ">";
}

int skipPart(const CString& text, int place, const CMarkedRanges& ranges) {
  const int end = SkipQuotedName(text, place);
  const BOOL isWhole = std::ranges::none_of(ranges.GetAll(), [&](const TMarkedRange& range) {
    return range.m_nStart > place && range.m_nStart < end;
  });
  return isWhole ? end : place + 1;
}

TFormattedAddresses formatAddresses(const CString& text, const CMarkedRanges& ranges,
                                    const FindPersonFunction& findPerson) {
  TFormattedAddresses result;
  for (TToken& token : tidy(tokenize(text, ranges))) {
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
