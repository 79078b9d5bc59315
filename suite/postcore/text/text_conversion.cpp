/*
 * Turns plain text into HTML and pages into text, and wraps, splits and judges short texts.
 * PlainTextToHTMLBody takes the longest path: it swaps "<" and "&" for placeholders, has withLinks
 * pass over the text once for each kind of address, puts the lines into divisions and writes the
 * escaped signs last. In each pass a find function names the range to link, with the help of a
 * CLinkBounds that lives as long as the pass. Both file converters go through convertFile.
 */
#include "suite/postcore/text/text_conversion.h"

#include <algorithm>
#include <cctype>
#include <string>
#include <utility>

#include "platform/kernel/characters.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/mailstore/mime/html_sources.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/text/page_text.h"

namespace {

constexpr std::string_view documentBeginning =
    "<HTML><HEAD> <META content=\"text/html; charset=utf-8\" http-equiv=Content-Type>"
    "<META content=\"MSHTML 5.00.2919.6307\" name=GENERATOR></HEAD><BODY><P>";
constexpr std::string_view documentEnd = "</P></BODY></HTML>";
constexpr std::string_view emptyLine = "<DIV>&nbsp;</DIV>";

// Stand for the signs of the text while there are links in it, whose own are meant.
constexpr char lessThan = '\x01', ampersand = '\x02';
constexpr std::string_view linkEnds = " \">])}!\r\n";
// The last one is `lessThan`: a "<" of the text has that form while links are sought, and an
// address may follow it directly.
constexpr std::string_view nameStarts = " \"<[({\r\n\x01";

bool isNameStart(char character) { return nameStarts.find(character) != std::string_view::npos; }

std::string linkTo(UINT format, std::string_view target) {
  CString link;
  const CString text(target);
  link.Format(CString(MAKEINTRESOURCE(format)), text.GetString(), text.GetString());
  return std::string(link.view());
}

// The range of the text that is to be linked. An empty one: there is no link before its end.
struct LinkRange {
  std::size_t m_begin;
  std::size_t m_end;
};

// How far a link goes to both sides of a place. The places come in their order, and a mail may hold
// millions of them, so that nothing is looked through twice.
class CLinkBounds {
 public:
  explicit CLinkBounds(const std::string& text) : m_text(text) {}
  std::size_t GetBegin(std::size_t place) {
    // Goes on where the last call stopped, so places must not go backwards. The result is the
    // place after the nearest name start before `place`, or 0 if there was none.
    for (; m_looked < place; ++m_looked)
      if (isNameStart(m_text[m_looked])) m_begin = m_looked + 1;
    return m_begin;
  }
  std::size_t GetEnd(std::size_t place) {
    // An end beyond `place` still holds, since no end sign lies between the earlier place and it.
    if (m_end <= place) m_end = std::min(m_text.find_first_of(linkEnds, place), m_text.size());
    return m_end;
  }

 private:
  const std::string& m_text;
  std::size_t m_looked = 0;
  std::size_t m_begin = 0;
  std::size_t m_end = 0;
};

template <class FindLink>
std::string withLinks(const std::string& text, std::string_view mark, UINT format, FindLink find) {
  // Places found in the lowercase copy are used in `text`, so both need the same offsets.
  const std::string lower = platform::lowerCase(text);
  CLinkBounds bounds(text);
  std::string result;
  std::size_t copied = 0;
  for (std::size_t place = 0; (place = lower.find(mark, place)) != std::string::npos;) {
    const LinkRange link = find(text, place, bounds);
    if (link.m_begin < copied || link.m_begin >= link.m_end) {
      place = std::max(place + mark.size(), link.m_end);
      continue;
    }
    result.append(text, copied, link.m_begin - copied);
    result +=
        linkTo(format, std::string_view(text).substr(link.m_begin, link.m_end - link.m_begin));
    place = copied = link.m_end;
  }
  return result.append(text, copied);
}

// An address at the very end of the text stays as it is.
LinkRange findUrl(const std::string& text, std::size_t place, CLinkBounds& bounds) {
  const std::size_t end = bounds.GetEnd(place);
  return {end == text.size() ? end : place, end};
}

LinkRange findHostName(const std::string& text, std::size_t place, CLinkBounds& bounds) {
  const bool isName = place > 0 && isNameStart(text[place - 1]);
  return {place, isName ? bounds.GetEnd(place) : place};
}

// Without a letter or digit before the sign, {0, 0} lets the search go on right behind it; a word
// refused further down gives {end, end} and is skipped whole.
LinkRange findMailAddress(const std::string& text, std::size_t place, CLinkBounds& bounds) {
  if (place == 0 || !std::isalnum(static_cast<unsigned char>(text[place - 1]))) return {0, 0};
  const std::size_t begin = bounds.GetBegin(place), end = bounds.GetEnd(place);
  const std::string_view address = std::string_view(text).substr(begin, end - begin);
  const std::size_t dot = address.find('.');
  // A web address with a user in it has its link already.
  const bool isAddress = dot != std::string_view::npos && address.find('@') < dot &&
                         address.find("://") == std::string_view::npos;
  return {isAddress ? begin : end, end};
}

// Lines have to end in CR LF. Two line ends in a row give an empty line with a no-break space, as
// a division without content would have no height.
std::string inDivisions(const std::string& text) {
  std::string result;
  for (std::size_t begin = 0; begin < text.size();) {
    const std::size_t end = std::min(text.find('\r', begin), text.size());
    const std::string line = text.substr(begin, end - begin);
    result += line.empty() ? std::string(emptyLine) : "<DIV>" + line + "</DIV>";
    begin = end + 2;  // the line feed goes too
  }
  return result.append(emptyLine);
}

std::string_view trimmed(std::string_view text) {
  const auto isSpace = [](char character) {
    return std::isspace(static_cast<unsigned char>(character)) != 0;
  };
  while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
  return text;
}

// The source is read and converted before RewriteFile is called, so a failed read leaves the
// target as it was. Only a CFileException becomes FALSE; it is caught as a pointer and has to be
// deleted here.
BOOL convertFile(const char* source, const char* target, CString (*convert)(const char*)) {
  try {
    RewriteFile(target, convert(readFileContent(source)));
    return TRUE;
  } catch (CFileException* failure) {
    failure->Delete();
    return FALSE;
  }
}

}  // namespace

CString TextToHTMLBody(CString text) {
  return ContainsHTMLTag(text) ? text : PlainTextToHTMLBody(text);
}

CString PlainTextToHTMLBody(const CString& text) {
  if (text.IsEmpty()) return text;
  // The blank in front gives an address at the very beginning the name start that findHostName
  // asks for.
  std::string html = " " + std::string(text.view());
  for (const auto& [sign, mark] : {std::pair{'<', lessThan}, {'&', ampersand}}) {
    // Placeholders that came with the text become blanks first, or they would end up as "<" or "&"
    // in the result.
    std::ranges::replace(html, mark, ' ');
    std::ranges::replace(html, sign, mark);
  }
  for (const char* scheme : {"http://", "https://", "file://", "ftp://", "gopher://"})
    html = withLinks(html, scheme, IDS_LINK, findUrl);
  html = withLinks(html, "www.", IDS_WEB_HOST_LINK, findHostName);
  html = withLinks(html, "ftp.", IDS_FTP_HOST_LINK, findHostName);
  html = withLinks(html, "@", IDS_MAIL_LINK, findMailAddress);
  CString result(inDivisions(html));
  // The text's own signs are still placeholders here, so the "&" of these entities isn't escaped
  // with them. Of three blanks in a row one stays a blank.
  result.Replace("  ", "&nbsp;&nbsp;");
  result.Replace(CString(ampersand), "&amp;");
  result.Replace(CString(lessThan), "&lt;");
  return result;
}

CString TextToHTMLDocument(const char* text) {
  return CString(documentBeginning) + PlainTextToHTMLBody(text) + CString(documentEnd);
}

BOOL ContainsHTMLTag(const CString& text) { return text.Find("<HTML>") >= 0; }

BOOL TextFileToHTMLFile(const char* source, const char* target) {
  return convertFile(source, target, TextToHTMLDocument);
}

BOOL HTMLFileToTextFile(const char* source, const char* target) {
  // A function pointer carries no default arguments, so the lambda fills in width 70 and no
  // addresses.
  return convertFile(source, target, [](const char* html) { return HTMLToText(html); });
}

CString HTMLToText(CString html, int width, BOOL showsAddresses) {
  return CString(getTextOfPage(html.view(), width, showsAddresses != FALSE));
}

BOOL IsBlankText(CString text) {
  text.Replace("\u00A0", " ");
  return text.Trim().IsEmpty();
}

BOOL IsBlankPage(const CString& html) {
  constexpr int longest = 100'000;  // of styles and tags alone
  if (html.GetLength() > longest) return FALSE;
  BOOL hasPictures = FALSE;
  platform::mail::withSources(html.view(), [&](const std::string&, std::string_view tag) {
    // Any source but that of a style counts as a picture. The callback only looks, and what
    // withSources returns is dropped.
    hasPictures = hasPictures || tag != "style";
    return std::nullopt;
  });
  return !hasPictures && IsBlankText(HTMLToText(html));
}

// The beginning of a text, so many letters long.
static std::string_view firstLetters(std::string_view text, int count) {
  // `count` is in codes and `end` in bytes, so the cut doesn't fall inside a UTF-8 sequence.
  std::size_t end = 0;
  for (; count > 0 && end < text.size(); --count) platform::nextCode(text, end);
  return text.substr(0, end);
}

CString WrapText(CString text, int width, CString lineEnd) {
  if (width <= 0) return text;
  const std::string_view source = text.view();
  std::string result;
  for (std::size_t place = 0; place < source.size();) {
    if (place > 0) result += lineEnd.view();
    const std::string_view ahead = firstLetters(source.substr(place), width);
    const std::size_t lineFeed = ahead.find('\n');
    const std::size_t blank = ahead.find_last_of(" \t");
    if (lineFeed != std::string_view::npos) {
      result += ahead.substr(0, lineFeed);
      place += lineFeed + 1;
    } else if (source.size() - place == ahead.size()) {
      result += ahead;
      place = source.size();
    } else if (blank != std::string_view::npos) {
      // For "hello big world" and width 10 `ahead` is "hello big ": the line becomes "hello big"
      // and the next one begins at place 10, with "world". Blanks around the break are dropped.
      const std::size_t last = ahead.find_last_not_of(" \t", blank);
      result += ahead.substr(0, last == std::string_view::npos ? 0 : last + 1);
      place = std::min(source.find_first_not_of(" \t", place + blank), source.size());
    } else {
      // A word that is too long is cut one letter short of `width`, the place that a blank takes
      // in other lines; at least one letter is asked for, so that width 1 works too.
      const std::size_t most = firstLetters(ahead, std::max(width - 1, 1)).size();
      const std::string_view line = platform::cutToSize(ahead, most);
      result += line;
      place += line.size();
    }
  }
  return CString(std::move(result));
}

BOOL LooksLikeInternetAddress(CString text) {
  bool isHostNext = false;
  for (int i = 0; i < text.GetLength(); ++i) {
    const char character = text[i];
    if (character == ' ' || (character == '@' && i == 0)) return FALSE;
    if (character == '@') isHostNext = true;
    if (character == '.' && isHostNext) return TRUE;
  }
  return FALSE;
}

void SplitList(CString text, CString separators, CStringList& items) {
  items.RemoveAll();
  std::string_view rest = trimmed(text.view());
  while (!rest.empty()) {
    const std::size_t end = rest.find_first_of(separators.view());
    // A separator at the front gives no item, so "a;;b" has two, and one at the end adds none.
    if (end != 0) items.AddTail(CString(trimmed(rest.substr(0, end))));
    rest = end == std::string_view::npos ? "" : rest.substr(end + 1);
  }
}
