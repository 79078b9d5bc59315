/*
 * Rewrites the picture addresses in the text of a page to files in a folder and downloads those
 * files on the way. Each address goes through Fetch, which shares one TDownloads per page: it
 * remembers results, servers that stay silent, the time of the start and the bytes used so far. A
 * CDownloadLimit watches each transfer against the same budget. A download counts as a picture by
 * its content first, and MakePath finds it a free name.
 */
#include "suite/postcore/messages/html_localizer.h"

#include <cctype>
#include <string>

#include "platform/com/module.h"
#include "platform/internet/downloads.h"
#include "platform/mailstore/mime/html_sources.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/text/safe_file_name.h"

namespace {

constexpr int longestName = 64;
// Counted from the start of the page's first work, not for each picture: Fetch begins nothing
// after it, and CDownloadLimit ends what is still running.
constexpr DWORD longestTime = 8000;  // milliseconds
constexpr DWORD mostBytes = 5'000'000;

// Ends a download that takes more than is left.
class CDownloadLimit : public CComObjectRoot<IBindStatusCallback> {
 public:
  CDownloadLimit(DWORD begin, DWORD bytes) : m_dwBegin(begin), m_dwBytes(bytes) {}
  HRESULT OnProgress(ULONG progress, ULONG maximum, ULONG, LPCWSTR) override {
    // The unsigned difference stays right when the tick count wraps around to 0. The announced
    // size counts at once: with 4,000,000 bytes used, a picture of 1,500,000 is ended at its first
    // notice. Where no size is known, the bytes that have arrived count.
    const BOOL isOver = GetTickCount() - m_dwBegin >= longestTime ||
                        m_dwBytes + std::max(progress, maximum) > mostBytes;
    return isOver ? E_ABORT : S_OK;
  }

 private:
  const DWORD m_dwBegin;
  const DWORD m_dwBytes;  // of others
};

DWORD sizeOf(const CString& file) {
  WIN32_FILE_ATTRIBUTE_DATA data{};
  return GetFileAttributesEx(file, GetFileExInfoStandard, &data) ? data.nFileSizeLow : 0;
}

// What the content says; empty: it is no picture that mail programs show.
CString extensionByContent(const CString& file) {
  static constexpr std::pair<std::string_view, const char*> kinds[] = {
      {"GIF8", ".gif"}, {"\x89PNG", ".png"}, {"\xFF\xD8\xFF", ".jpg"}, {"BM", ".bmp"}};
  const CString content = readFileContent(file);
  for (const auto& [beginning, extension] : kinds)
    if (content.view().starts_with(beginning)) return extension;
  return CString();
}

}  // namespace

int CHTMLLocalizer::NormalizeHTMLToLocalFile(const char* baseURL, const char* html, CString& result,
                                             const char* folder, CAttachmentList* pictures) const {
  TDownloads downloads{folder, pictures};
  const auto localize = [&](const std::string& source,
                            std::string_view tag) -> std::optional<std::string> {
    CString url(source);
    // Length 0 is a relative address, 1 a drive letter, and more a real scheme such as "cid" or
    // "data".
    const int scheme = GetScheme(url).GetLength();
    // One that the page holds itself, or another part of the mail, is there already.
    if (tag != "img" || source.empty() || (scheme > 1 && !IsWebAddress(url))) return std::nullopt;
    if (baseURL && scheme == 0) url = MakeURL(baseURL, url);
    const CString file = Fetch(url, downloads);
    // A picture that couldn't be fetched still gets a path in the folder, though no file is there,
    // so the page no longer points to the web for it.
    return std::string((file.IsEmpty() ? MakePath(folder, url) : file).view());
  };
  result = CString(platform::mail::withSources(html, localize));
  return 1;
}

CString CHTMLLocalizer::Fetch(const CString& url, TDownloads& downloads) {
  // The entry is made with an empty path before anything can fail. Each early return below leaves
  // it so, and the address isn't tried again for this page.
  const auto [known, isNew] = downloads.m_files.try_emplace(url);
  std::string root(url.view());
  const CString server(CURL::GetURLRoot(root.data()));
  const BOOL isLate = GetTickCount() - downloads.m_dwBegin >= longestTime;
  if (!isNew || isLate || downloads.m_silentServers.contains(server)) return known->second;
  CString path = MakePath(downloads.m_strFolder, url);
  const CComPtr<IBindStatusCallback> limit(
      new CDownloadLimit(downloads.m_dwBegin, downloads.m_dwBytes));
  // Files on the disk are the person's own choice. What a stranger names goes back to him with the
  // answer, and may be a page that only the person may see.
  const BOOL isOthers = IsWebAddress(url);
  const HRESULT result = isOthers
                             ? platform::downloadAsNobody(url.GetString(), path.GetString(), limit)
                             : URLDownloadToFile(nullptr, url, path, 0, limit);
  // Ten pictures of a server that can't be reached cost one wait instead of ten. Other failures
  // concern only the one address.
  if (result == INET_E_CONNECTION_TIMEOUT || result == INET_E_CANNOT_CONNECT)
    downloads.m_silentServers.insert(server);
  if (result < 0) return CString();
  // Counted before the content is looked at, so that files thrown away below use up the budget,
  // too.
  downloads.m_dwBytes += sizeOf(path);
  const BOOL isNamedSo = platform::mail::isPictureName(path.view());
  const CString extension = extensionByContent(path);
  // A file from the disk may keep an unknown content if its name is that of a picture; one from
  // the web may not. What is deleted is the copy in the folder, not the source.
  if (extension.IsEmpty() && (isOthers || !isNamedSo)) return DeleteFile(path), CString();
  // "/picture.php?id=7": whoever gets the page can tell it by its name only.
  if (!isNamedSo) {
    const CString named = MakePath(downloads.m_strFolder, GetFileNameFromPath(path) + extension);
    if (!MoveFile(path, named)) return DeleteFile(path), CString();
    path = named;
  }
  if (downloads.m_pPictures) downloads.m_pPictures->AddTail(new CNewAttachmentInfo(path, FALSE));
  return known->second = path;
}

CString CHTMLLocalizer::GetFileNameFromPath(const CString& path) {
  return path.Mid(std::max(path.ReverseFind('/'), path.ReverseFind('\\')));
}

// The page chose the name: it must not take the place of a file that is in use, nor mean something
// in an address.
CString CHTMLLocalizer::MakePath(const CString& folder, const CString& url) {
  const CString place = IsWebAddress(url) ? url.SpanExcluding("?#") : url;
  // The name is split at its last dot only after cleaning and cutting, so that the number added
  // below goes in front of the extension that is really used.
  CString clean = cutFromEnd(makeSafeFileName(GetFileNameFromPath(place)), longestName);
  for (const char special : {'%', '#', '&', '\''}) clean.Replace(special, '_');
  const int dot = clean.ReverseFind('.');
  const CString base = dot < 0 ? clean : clean.Left(dot);
  const CString extension = dot < 0 ? CString() : clean.Mid(dot);
  CString path;
  CPathParser::MakePath(path, folder, clean);
  // If "logo.gif" and "logo1.gif" exist, the result is "logo2.gif"; an empty name begins with "1".
  // For that one the loop's condition stays true, so only the break ends it. No file is created
  // here: until the caller writes one, a second call can give the same path.
  for (int number = 1; clean.IsEmpty() || FileExists(path); ++number) {
    CString other;
    other.Format("%s%d%s", base.GetString(), number, extension.GetString());
    CPathParser::MakePath(path, folder, other);
    if (!FileExists(path)) break;
  }
  return path;
}

CString CHTMLLocalizer::MakeURL(const CString& base, const CString& relative) {
  const CString front = base.Right(1) == "/" ? base.Left(base.GetLength() - 1) : base;
  return front + (relative.Left(1) == "/" ? relative : "/" + relative);
}

CString CHTMLLocalizer::GetScheme(const CString& address) {
  int end = 0;
  while (std::isalnum(static_cast<unsigned char>(address[end])) || address[end] == '-') ++end;
  CString scheme = address[end] == ':' ? address.Left(end) : CString();
  scheme.MakeLower();
  return scheme;
}

BOOL CHTMLLocalizer::IsWebAddress(const CString& address) {
  const CString scheme = GetScheme(address);
  return scheme == "http" || scheme == "https";
}
