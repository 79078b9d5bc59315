/*
 * Downloads the pictures of a page into a folder and makes the page refer to the local files. For
 * the source of a picture the callback first chooses a free name, then completes a relative
 * address with the base, then fetches the file.
 */
#include "suite/postcore/html_localizer.h"

#include <string>

#include "platform/internet/downloads.h"
#include "platform/mailstore/mime/html_sources.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"

int CHTMLLocalizer::NormalizeHTMLToLocalFile(const char* baseURL, const char* html, CString& result,
                                             const char* folder, CAttachmentList* pictures) const {
  const auto localize = [&](const std::string& source,
                            std::string_view tag) -> std::optional<std::string> {
    // No new source for other tags, such as scripts or frames, nor for a picture without one.
    if (tag != "img" || source.empty()) return std::nullopt;
    CString url(source);
    const CString path = MakePath(folder, url);
    if (baseURL && !CURL::IsHttp(url)) url = MakeURL(baseURL, url);
    Fetch(url, path, pictures);
    return std::string(path.view());
  };
  result = CString(platform::mail::withSources(html, localize));
  return 1;
}

BOOL CHTMLLocalizer::Fetch(const CString& url, const CString& path, CAttachmentList* pictures) {
  // Without a callback this returns when the download is over; failures are negative.
  if (URLDownloadToFile(nullptr, url, path, 0, nullptr) < 0) return FALSE;
  if (pictures) pictures->AddTail(new CNewAttachmentInfo(path, FALSE));
  return TRUE;
}

CString CHTMLLocalizer::GetFileNameFromPath(const CString& path) {
  // The later of the two separators counts: "pics/a.gif" gives "/a.gif".
  return path.Mid(std::max(path.ReverseFind('/'), path.ReverseFind('\\')));
}

// The page chose the name: it must not take the place of a file that is in use.
CString CHTMLLocalizer::MakePath(const CString& folder, const CString& url) {
  std::string name(GetFileNameFromPath(url).view());
  // Works in place and may shorten the text without `name` knowing, so the next line reads up to
  // the closing zero.
  CFileSystem::RemoveInvalidFileNameCharacters(name.data());
  const CString clean(name.c_str());
  const int dot = clean.ReverseFind('.');
  const CString base = dot < 0 ? clean : clean.Left(dot);
  const CString extension = dot < 0 ? CString() : clean.Mid(dot);
  CString path;
  CPathParser::MakePath(path, folder, clean);
  // For a taken "a.gif" this tries "a1.gif", "a2.gif" and so on; an empty name starts at "1" and
  // leaves through the break.
  for (int number = 1; clean.IsEmpty() || FileExists(path); ++number) {
    CString other;
    other.Format("%s%d%s", base.GetString(), number, extension.GetString());
    CPathParser::MakePath(path, folder, other);
    if (!FileExists(path)) break;
  }
  return path;
}

CString CHTMLLocalizer::MakeURL(const CString& base, const CString& relative) {
  // Exactly one slash joins the two: "base/" and "/a.gif" give "base/a.gif", as do "base" and
  // "a.gif".
  const CString front = base.Right(1) == "/" ? base.Left(base.GetLength() - 1) : base;
  return front + (relative.Left(1) == "/" ? relative : "/" + relative);
}
