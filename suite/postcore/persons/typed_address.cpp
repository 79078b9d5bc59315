/*
 * Takes typed or pasted text apart into names and mail addresses. A list is first split at
 * semicolons and commas outside quotes; each piece then loses its invisible characters, is divided
 * into name and address by its brackets, and is freed of labels and quotes before the address is
 * checked. The check covers only the form of the address, not whether it exists.
 */
#include "suite/postcore/persons/typed_address.h"

#include <algorithm>
#include <cctype>
#include <string>

namespace {

// Pages and word processors put these beside an address, and nobody sees them.
CString withoutUnseen(CString text) {
  // These become plain blanks, so that they still separate words and Trim can remove them at the
  // ends. The marks below have no width and vanish entirely.
  for (const char* const blank : {"\u00A0", "\u3000", "\t", "\r", "\n"}) text.Replace(blank, " ");
  for (const char* const mark : {"\u200B", "\u200E", "\u200F", "\u2060", "\uFEFF", "\u00AD"})
    text.Replace(mark, "");
  return text.Trim();
}

bool isHostName(std::string_view host) {
  if (host.starts_with('[') && host.ends_with(']'))  // "[192.0.2.1]"
    return std::ranges::all_of(host.substr(1, host.size() - 2), [](unsigned char letter) {
      return std::isalnum(letter) || letter == '.' || letter == ':';
    });
  // Bytes from 0x80 on are let through for host names with letters beyond ASCII. A name without a
  // dot, such as "localhost", is refused.
  const auto isOfHost = [](unsigned char letter) {
    return letter >= 0x80 || std::isalnum(letter) || letter == '-' || letter == '_' ||
           letter == '.';
  };
  return host.find('.') != std::string_view::npos && host.find("..") == std::string_view::npos &&
         !host.starts_with('.') && !host.ends_with('.') && std::ranges::all_of(host, isOfHost);
}

// Two of them without anything in between are none.
bool isMailAddress(std::string_view text) {
  constexpr std::string_view signs = " <>()[]\",;:\\";
  // The first "@" counts. A second one would fall into the host name, where it isn't allowed.
  const std::size_t at = text.find('@');
  return at != std::string_view::npos && at > 0 && isHostName(text.substr(at + 1)) &&
         std::ranges::none_of(text.substr(0, at), [&](unsigned char letter) {
           return letter < ' ' || letter == 0x7F || signs.find(letter) != std::string_view::npos;
         });
}

// What stands between two signs at the end of the text, and what stands before them.
bool splitAt(int begin, CString text, char close, CString& before, CString& between) {
  // A negative begin means that the opening sign wasn't found, which is also so for an empty text,
  // and must be tested before the last character is read. The text is passed by value because
  // callers hand in the same string for a result.
  if (begin < 0 || text[text.GetLength() - 1] != close) return false;
  before = text.Left(begin).Trim();
  between = text.Mid(begin + 1, text.GetLength() - begin - 2).Trim();
  return true;
}

// "mailto:", or a copied "To:" and the name of a group.
CString withoutLabel(const CString& text) {
  // A colon inside a quoted name or behind an "@" ends no label, so such text stays whole.
  const int end = text.Left(1) == "\"" ? -1 : text.Find(':');
  return end < 0 || text.Left(end).Find('@') >= 0 ? text : CString(text.Mid(end + 1)).Trim();
}

}  // namespace

CString WithoutQuotes(const CString& name) {
  const CString trimmed = CString(name).Trim();
  const std::string_view text = trimmed.view();
  const bool isQuoted = text.size() > 1 && text.front() == text.back() &&
                        (text.front() == '"' || text.front() == '\'');
  if (!isQuoted) return trimmed;
  std::string plain;
  for (std::size_t place = 1; place + 1 < text.size(); ++place) {
    // A backslash makes the next character plain text, so "Ann \"A\" Lee" in quotes keeps its
    // inner ones. One right before the closing quote stays as it is.
    if (text[place] == '\\' && place + 2 < text.size()) ++place;
    plain += text[place];
  }
  return CString(plain).Trim();
}

BOOL ParseTypedAddress(const CString& text, TAddress& address) {
  CString name, mail = withoutUnseen(text);
  if (!splitAt(mail.ReverseFind('<'), mail, '>', name, mail) &&
      (mail.Find("@[") >= 0 || !splitAt(mail.ReverseFind('['), mail, ']', name, mail)))
    splitAt(mail.ReverseFind('('), mail, ')', mail, name);
  const BOOL isOnePerson = name.Left(1) == "\"" || name.FindOneOf("<>") < 0;
  mail = WithoutQuotes(withoutLabel(mail));
  mail.TrimRight('.');  // the end of the sentence that it was copied from
  if (!isOnePerson || !isMailAddress(mail.view())) return FALSE;
  name = WithoutQuotes(withoutLabel(name));
  // A name that only repeats the address is dropped. The result is written on success only.
  address = {name.CompareNoCase(mail) == 0 ? CString() : name, mail};
  return TRUE;
}

// Gives the place behind the closing quote, so the comma in "Lee, Ann" separates nothing. Without
// a closing quote it moves on by one character.
int SkipQuotedName(const CString& text, int place) {
  const int end = text[place] == '"' ? text.Find('"', place + 1) : -1;
  return end < 0 ? place + 1 : end + 1;
}

BOOL ParseTypedAddresses(const CString& list, std::vector<TAddress>& addresses) {
  BOOL isUnderstood = TRUE;
  for (int begin = 0, end; begin < list.GetLength(); begin = end + 1) {
    for (end = begin; end < list.GetLength() && list[end] != ';' && list[end] != ',';)
      end = SkipQuotedName(list, end);
    const CString piece = list.Mid(begin, end - begin).Trim();
    TAddress address;
    if (piece.IsEmpty()) continue;
    if (ParseTypedAddress(piece, address))
      addresses.push_back(address);
    else
      isUnderstood = FALSE;
  }
  return isUnderstood;
}
