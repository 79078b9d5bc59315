/*
 * Describes files on the disk and on a site in one form, with texts and icons for display, and
 * gathers them in lists. It also makes the names of unfinished files: isPart recognises what
 * partPathOf builds, and isUpload what newUploadPath builds, so each pair must be changed
 * together. AddTree uses isPart to leave partial files out of a list.
 */
#include "suite/sitedrop/items/file_data.h"

#include <random>
#include <regex>

#include "platform/internet/ftp_listing.h"
#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/sitedrop/items/path_parts.h"

namespace {

SHFILEINFO askShell(const CFileData& item, BOOL generic, UINT flags) {
  SHFILEINFO info{};
  if (item.m_bFolder) {
    // Without SHGFI_USEFILEATTRIBUTES the shell looks at a real folder, so the generic case asks
    // about one that is on this computer.
    SHGetFileInfo(generic ? basekit::windowsFolder() : item.m_strPath, 0, &info, sizeof info,
                  flags);
    return info;
  }
  CString extension;
  GetFileExtention(item.m_strName, extension);
  const CString name = generic ? "x" + extension : item.m_strPath;
  // With this flag the shell goes by the name and the given attribute alone. The file needn't
  // exist, so items of a site work too.
  SHGetFileInfo(name, FILE_ATTRIBUTE_NORMAL, &info, sizeof info, flags | SHGFI_USEFILEATTRIBUTES);
  return info;
}

}  // namespace

CFileData::CFileData(const CString& name, BOOL isFolder, const CString& path, ULONGLONG size)
    : m_strName(name),
      m_strPath(path),
      m_time(CTime::GetCurrentTime()),
      m_nSize(size),
      m_bFolder(isFolder) {}

CFileData::CFileData(const CFileFind& found)
    : m_strName(found.GetFileName()),
      m_strPath(found.GetFilePath()),
      m_bFolder(found.IsDirectory()),
      m_bProtected(found.IsReadOnly()) {
  if (!m_bFolder) m_nSize = static_cast<ULONGLONG>(found.GetLength());
  found.GetLastWriteTime(m_time);
}

// The path is built from m_strName, which must therefore be declared ahead of m_strPath in the
// class.
CFileData::CFileData(const platform::FtpEntry& entry, const CString& folder)
    : m_strName(entry.name.c_str()),
      m_strPath(withSlash(folder, '/') + m_strName),
      m_time(entry.time),
      m_nPrecision(entry.precision),
      m_nDoubt(entry.doubt),
      m_nSize(entry.isFolder ? 0 : entry.size),
      m_bFolder(entry.isFolder),
      m_bLink(entry.isLink),
      m_bProtected(entry.isProtected) {}

CString CFileData::GetSizeText() const {
  CString text;
  text.Format("%llu", static_cast<unsigned long long>(m_nSize));
  // Works from the right, so that an inserted comma doesn't shift the places still to come:
  // 1234567 becomes 1234,567 and then 1,234,567.
  for (int at = text.GetLength() - 3; at > 0; at -= 3) text.Insert(at, ',');
  return text;
}

CString CFileData::GetTimeText() const {
  // A time of zero counts as unknown and gives an empty text.
  if (m_time.GetTime() == 0) return {};
  const int hour = m_time.GetHour();
  CString text;
  // Twelve-hour clock: 0:05 becomes 12:05 AM and 13:05 becomes 1:05 PM.
  text.Format("%s %d:%02d %s", m_time.Format("%m/%d/%y").GetString(),
              hour % 12 == 0 ? 12 : hour % 12, m_time.GetMinute(), hour < 12 ? "AM" : "PM");
  return text;
}

int CFileData::GetIconIndex(BOOL generic) const {
  return askShell(*this, generic, SHGFI_SYSICONINDEX | SHGFI_SMALLICON).iIcon;
}

CString CFileData::GetType(BOOL generic) const {
  return askShell(*this, generic, SHGFI_TYPENAME).szTypeName;
}

// The caller owns the icon and has to free it with DestroyIcon.
HICON CFileData::GetIcon(BOOL generic) const { return askShell(*this, generic, SHGFI_ICON).hIcon; }

// Compares without regard to case but cuts the original path: "/web/a/b.htm" below "/Web/" gives
// "a/b.htm". The folder should end with its separator, as PlaceBelow ensures, else "/web" would
// also match "/website/a.htm".
CString CFileData::GetRelativePath(const CString& folder) const {
  CString path = m_strPath, start = folder;
  path.MakeLower();
  start.MakeLower();
  const int at = start.IsEmpty() ? -1 : path.Find(start);
  const int behind = at + start.GetLength();
  // For an item outside the folder, or the folder itself, only the part behind the last separator
  // is left.
  if (at != 0 || behind >= m_strPath.GetLength())
    return m_strPath.Mid(std::max(m_strPath.ReverseFind('/'), m_strPath.ReverseFind('\\')) + 1);
  return m_strPath.Mid(behind);
}

CString partStemOf(const CString& path) {
  constexpr int longestName = 255, longestEnding = 39, hashLength = 17;
  const int nameBegin = path.ReverseFind('\\') + 1;
  // Names of up to 255 - 39 = 216 characters stay whole. The 39 are the longest ending of
  // partPathOf: two numbers of 16 hex digits, two separators and ".part".
  if (path.GetLength() - nameBegin <= longestName - longestEnding) return path;
  CString hash;
  hash.Format("~%016zx", std::hash<std::string_view>()(path.view()));
  // The name is cut to leave 17 of the 216 characters for "~" and 16 digits. The hash covers the
  // whole path, which keeps long names with the same beginning apart.
  return cutToSize(path, nameBegin + longestName - longestEnding - hashLength) + hash;
}

CString partPathOf(const CString& path, const CFileData& item) {
  CString name;
  // An item whose time or size has changed gets another name. Both are written in hex, so a size
  // of 255 gives "-ff.part".
  name.Format("%s.%llx-%llx.part", partStemOf(path).GetString(),
              static_cast<unsigned long long>(item.m_time.GetTime()),
              static_cast<unsigned long long>(item.m_nSize));
  return name;
}

bool isPart(const CString& name) {
  static const std::regex pattern("\\.[0-9a-f]+-[0-9a-f]+\\.part$", std::regex::optimize);
  // The plain comparison comes first and spares most names the slower pattern.
  return name.Right(5) == ".part" && std::regex_search(name.GetString(), pattern);
}

CString newUploadPath(const CString& sitePath) {
  std::random_device chance;
  CString path;
  // Lies in the same folder as the target; 64 random bits make a clash with another upload
  // unlikely.
  path.Format("%supload-%08x%08x.tmp", withSlash(GetParentPath(sitePath), '/').GetString(),
              chance(), chance());
  return path;
}

bool isUpload(const CString& name) {
  static const std::regex pattern("upload-[0-9a-f]{16}\\.(tmp|old)", std::regex::optimize);
  return std::regex_match(name.GetString(), pattern);
}

void CFileDataList::AddTree(const CString& folder, const CString& pattern) {
  CFileFind search;
  const CString start = withSlash(folder, '\\');
  for (BOOL more = search.FindFile(start + pattern); more;) {
    // CFileFind has data to give only after this call, whose result tells whether another file
    // follows. So it comes ahead of the uses of `search`, and the last file is still handled.
    more = search.FindNextFile();
    const bool isHidden = search.GetFileName()[0] == '.';
    if (isHidden && !search.IsDots()) m_hidden.push_back(search.GetFilePath());
    // Leaving out names with a leading dot also skips "." and "..", which would make the recursion
    // endless.
    if (isHidden || isPart(search.GetFileName())) continue;
    Add(CFileData(search));
    const CString inner = search.GetFilePath();
    // The caller's pattern holds for the first level only; below it everything is taken.
    if (search.IsDirectory()) AddTree(inner, "*.*");
  }
}

CString CFileDataList::PlaceBelow(const CFileData& item, const CString& siteFolder) const {
  return m_bKeepsFolders ? item.GetRelativePath(withSlash(siteFolder, '/')) : item.m_strName;
}

ULONGLONG CFileDataList::GetTotalSize() const {
  ULONGLONG size = 0;
  for (const CFileData& item : m_items)
    if (!item.m_bFolder) size += item.m_nSize;
  return size;
}
