// One file or folder, here or on a server, and lists of them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/classlib/classlib.h"

namespace platform {
struct FtpEntry;
}

// What a file is known by until somebody changes it; zeros: there is none.
struct FileState {
  ULONGLONG size = 0;
  std::int64_t time = 0;
};

struct CFileData {
  // Just made.
  CFileData(const CString& name, BOOL isFolder, const CString& path, ULONGLONG size);
  // The find object's current entry.
  explicit CFileData(const CFileFind& found);
  CFileData(const platform::FtpEntry& entry, const CString& folder);

  CString GetSizeText() const;  // "1,234,567"
  CString GetTimeText() const;
  // Of the shared small list; `generic`: by the name alone, without looking for the file.
  int GetIconIndex(BOOL generic) const;
  CString GetType(BOOL generic) const;
  HICON GetIcon(BOOL generic) const;
  // Behind the folder, which may be written in other letter case; else the last part of the path.
  CString GetRelativePath(const CString& folder) const;

  CString m_strName;
  CString m_strPath;
  CTime m_time;
  std::int64_t m_nPrecision = 1;  // of the time, in seconds
  std::int64_t m_nDoubt = 0;      // the time may be wrong by as much
  ULONGLONG m_nSize = 0;
  BOOL m_bFolder = FALSE;
  BOOL m_bLink = FALSE;          // on the server; it may lead to a folder
  BOOL m_bProtected = FALSE;     // may not be changed
  BOOL m_bPerhapsOlder = FALSE;  // than the file that it is to replace
  // That file, where it was looked at before the transfer. Nobody has agreed to lose a later one.
  std::optional<FileState> m_toReplace;
};

// The unfinished file of a download; its name tells which version of the server's file it is of.
CString partPathOf(const CString& path, const CFileData& item);
// What all parts of a file begin with: its path, or less of it where the name is long.
CString partStemOf(const CString& path);
// Such a file belongs to nobody but its transfer.
bool isPart(const CString& name);

// The same for uploads, beside `sitePath`. No other computer takes the name, each server does, and
// none shows the file as a page.
CString newUploadPath(const CString& sitePath);
bool isUpload(const CString& name);

// Owns its items, since lists and transfers pass them on.
class CFileDataList {
 public:
  void Add(CFileData item) { m_items.push_back(std::move(item)); }
  // What is in a local folder and matches, with all below its folders. Names that begin with a dot
  // and unfinished downloads are left out, links aren't followed.
  void AddTree(const CString& folder, const CString& pattern);
  ULONGLONG GetTotalSize() const;
  // Where an item of a site's folder belongs below the folder that it is copied to.
  CString PlaceBelow(const CFileData& item, const CString& siteFolder) const;
  bool IsEmpty() const { return m_items.empty(); }
  int GetSize() const { return static_cast<int>(m_items.size()); }
  auto begin() const { return m_items.begin(); }
  auto end() const { return m_items.end(); }
  const CFileData& operator[](int index) const { return m_items[static_cast<std::size_t>(index)]; }

  BOOL m_bKeepsFolders = TRUE;    // their places below the common folder; found files have none
  BOOL m_bResumed = FALSE;        // from the journal: with what is in its folders
  std::vector<CString> m_hidden;  // that were left out, for the person to know
  CString m_strTarget;            // the folder that they were dropped on; empty: the list's own

 private:
  std::vector<CFileData> m_items;
};
