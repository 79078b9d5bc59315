#include "suite/import/bookmarks/bookmark_file.h"

#include <algorithm>

#include "platform/kernel/unicode.h"
#include "platform/mailstore/mime/mime_text.h"
#include "platform/markup/character_references.h"
#include "suite/basekit/basekit.h"
#include "suite/import/bookmarks/token_scanner.h"

namespace {

using namespace std::string_view_literals;

constexpr std::array listTokens = {"<DL>"sv, "</DL>"sv, "<DT>"sv};
constexpr std::array itemTokens = {"<A"sv, "<H3"sv};
constexpr std::array headerTokens = {"<DT>"sv, "ADD_DATE="sv, "</H3>"sv, ">"sv};
constexpr std::array bookmarkTokens = {
    "</A>"sv, ">"sv, "HREF="sv, "ADD_DATE="sv, "LAST_VISIT="sv, "LAST_MODIFIED="sv, "<DD>"sv};
constexpr std::pair<std::string_view, BookmarkField> attributes[] = {
    {"HREF=", bookmarkUrl},
    {"ADD_DATE=", bookmarkAdded},
    {"LAST_VISIT=", bookmarkVisited},
    {"LAST_MODIFIED=", bookmarkModified}};

constexpr std::size_t longestPath = 2000;

std::string_view unquoted(std::string_view text) {
  const bool isQuoted = text.size() >= 2 && text.front() == '"' && text.back() == '"';
  return isQuoted ? text.substr(1, text.size() - 2) : text;
}

// Titles and addresses are written into lines.
CString plainText(std::string_view html) {
  constexpr std::size_t longestReference = 12;
  std::string text;
  while (!html.empty()) {
    const std::size_t end = html.front() == '&' ? html.substr(0, longestReference).find(';') : 0;
    const char32_t letter = end > 0 && end != html.npos
                                ? platform::markup::letterByReference(html.substr(1, end - 1))
                                : U'\0';
    if (letter)
      platform::appendCode(text, std::max(letter, U' '));
    else
      text += html.front();
    html.remove_prefix(letter ? end + 1 : 1);
  }
  return CString(text);
}

}  // namespace

bool CBookmarkFile::Read(const char* path) {
  std::string text;
  try {
    text = platform::mail::htmlFrom(readFileContent(path).view(), nullptr);
  } catch (CFileException* failure) {
    failure->Delete();
    return false;
  }
  std::erase_if(text, [](char character) { return character == '\r' || character == '\n'; });
  Parse(text);
  return true;
}

void CBookmarkFile::Parse(std::string_view text) {
  CTokenScanner scanner(text);
  for (std::string_view token; !(token = scanner.FindNext(listTokens)).empty();) {
    if (token == "<DL>") {
      EnterFolder();
    } else if (token == "</DL>") {
      LeaveFolder();
    } else if (const std::string_view item = scanner.FindNext(itemTokens); item == "<H3") {
      ReadFolderName(scanner);
    } else if (item == "<A") {
      ReadBookmark(scanner);
    }
  }
}

// What lies deeper than a path can name stays in the last folder that it can.
void CBookmarkFile::EnterFolder() {
  m_outerPaths.push_back(m_strPath.size());
  if (m_strPath.size() + m_strFolderName.size() < longestPath) m_strPath += m_strFolderName + '\\';
}

void CBookmarkFile::LeaveFolder() {
  if (m_outerPaths.empty()) return;
  m_strPath.resize(m_outerPaths.back());
  m_outerPaths.pop_back();
}

CString CBookmarkFile::GetFolderPath() const {
  CString path(m_strPath);
  if (path[0] != '\\') path.Insert(0, '\\');
  return path;
}

void CBookmarkFile::ReadFolderName(CTokenScanner& scanner) {
  for (std::string_view token; (token = scanner.FindNext(headerTokens)) != ">";)
    if (token.empty()) return;
  m_strFolderName = plainText(scanner.ReadUpTo(headerTokens)).view();
  scanner.Pass("</H3>", headerTokens);
}

void CBookmarkFile::ReadBookmark(CTokenScanner& scanner) {
  Bookmark bookmark;
  for (std::string_view token; (token = scanner.FindNext(bookmarkTokens)) != ">";) {
    if (token.empty()) return;  // the file breaks off
    const auto* const attribute =
        std::ranges::find(attributes, token, &std::pair<std::string_view, BookmarkField>::first);
    if (attribute != std::end(attributes))
      bookmark[attribute->second] = plainText(unquoted(scanner.ReadUpTo(bookmarkTokens)));
  }
  bookmark[bookmarkTitle] = plainText(scanner.ReadUpTo(bookmarkTokens));
  scanner.Pass("</A>", bookmarkTokens);
  scanner.Pass("<DD>", bookmarkTokens);
  bookmark[bookmarkFolder] = GetFolderPath();

  CString address = bookmark[bookmarkUrl];
  if (address.Right(1) == "/") address = address.Left(address.GetLength() - 1);
  if (m_known.emplace((bookmark[bookmarkFolder] + '\n' + address).view()).second)
    m_bookmarks.push_back(std::move(bookmark));
}
