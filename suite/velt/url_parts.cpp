#include "suite/velt/url_parts.h"

#include <charconv>

#include "platform/kernel/windows1252.h"
#include "suite/velt/server_session.h"

namespace {

// "%40" is an at sign, "%FC" an ü in the server's code page; a percent sign that no two digits
// follow stays.
CString decoded(const CString& text) {
  CString result;
  for (int i = 0; i < text.GetLength(); ++i) {
    const CString digits = text.Mid(i + 1, 2);
    const char* const end = digits.GetString() + 2;
    unsigned char byte = 0;
    if (text[i] == '%' && digits.GetLength() == 2 &&
        std::from_chars(digits.GetString(), end, byte, 16).ptr == end) {
      const char letter = static_cast<char>(byte);
      result += CString(platform::fromWindows1252(std::string_view(&letter, 1)));
      i += 2;
    } else {
      result += text[i];
    }
  }
  return result;
}

}  // namespace

bool tokenize(const char* text, char delimiter, CStringArray& items) {
  if (!text || !*text) return false;
  for (CString rest = text; !rest.IsEmpty();) {
    const CString item = cutAt(CString(rest), delimiter, rest);
    if (!item.IsEmpty()) items.Add(item);
  }
  return true;
}

UrlParts::UrlParts(const CString& url) {
  CStringArray pieces;
  tokenize(url, '/', pieces);
  if (pieces.GetSize() < 2) return;
  scheme = pieces[0].Left(pieces[0].GetLength() - 1);

  CStringArray place;
  tokenize(pieces[1], '@', place);
  if (place.GetSize() >= 2) {
    // Cut first: the password may hold an encoded colon.
    user = decoded(cutAt(place[0], ':', password));
    password = decoded(password);
  }
  CString portText;
  if (!place.IsEmpty()) host = cutAt(place[place.GetSize() >= 2 ? 1 : 0], ':', portText);
  port = static_cast<WORD>(atoi(portText));

  for (int i = 2; i < pieces.GetSize(); ++i) path += (i > 2 ? "/" : "") + pieces[i];
}
