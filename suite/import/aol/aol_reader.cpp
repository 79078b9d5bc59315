#include "suite/import/aol/aol_reader.h"

#include "suite/basekit/basekit.h"
#include "suite/import/bookmarks/bookmark_file.h"
#include "suite/import/contacts/ldif_file.h"

namespace {

constexpr char programFolders[] = "C:\\America Online 5*";

CString userFile(const CString& name) {
  CString path;
  CAol5UserFile::GetPath(path);
  return path + "organize\\" + name;
}

}  // namespace

BOOL CAol5UserFile::IsValidVersionInstalled() {
  CString folder;
  GetPath(folder);
  return !folder.IsEmpty();
}

void CAol5UserFile::GetPath(CString& folder) {
  CFileFind find;
  folder.Empty();
  for (BOOL more = find.FindFile(programFolders); more && folder.IsEmpty();) {
    more = find.FindNextFile();
    if (FileExists(find.GetFilePath() + "\\version.inf")) folder = find.GetFilePath() + "\\";
  }
}

void CAol5UserFile::GetUsers(CStringArray& names) {
  std::set<CString> users;
  CFileFind find;
  for (const char* const files : {"*.htm", "*.ldif"})
    for (BOOL more = find.FindFile(userFile(files)); more;) {
      more = find.FindNextFile();
      if (users.insert(find.GetFileTitle()).second) names.Add(find.GetFileTitle());
    }
}

CAol5UserFile::CAol5UserFile(const char* user) {
  ReadFavorites(userFile(CString(user) + ".htm"));
  ReadPersons(userFile(CString(user) + ".ldif"));
}

void CAol5UserFile::ReadFavorites(const CString& path) {
  CBookmarkFile file;
  if (!file.Read(path)) return;
  for (const Bookmark& bookmark : file.GetBookmarks()) {
    const DWORD folder = FindFolder(bookmark[bookmarkFolder]);
    Add(CAol5DataEntry::favoritePlace, bookmark[bookmarkTitle], folder);
    Add(CAol5DataEntry::favoriteAddress, "", folder).m_strUrl = bookmark[bookmarkUrl];
  }
}

void CAol5UserFile::ReadPersons(const CString& path) {
  if (!FileExists(path)) return;
  try {
    for (const LdifPerson& person : readLdifFile(path)) {
      CAol5DataEntry& entry = Add(CAol5DataEntry::person, person["cn"], 0);
      entry.m_strFirstName = person["givenname"];
      entry.m_strLastName = person["sn"];
      entry.m_strEmail = person["mail"];
      entry.m_strNotes = person["description"];
      if (entry.m_strFirstName.IsEmpty() && entry.m_strLastName.IsEmpty())
        entry.m_strFirstName = person["cn"];
    }
  } catch (CFileException* failure) {  // another program keeps it
    failure->Delete();
  }
}

CAol5DataEntry& CAol5UserFile::Add(DWORD code, const CString& name, DWORD folder) {
  CAol5DataEntry& entry = m_entries.emplace_back();
  entry.m_dwCode = code;
  entry.m_dwId = NumDataEntries();
  entry.m_strName = name;
  entry.m_nGroup = CAol5DataEntry::topLevel + static_cast<int>(folder);
  entry.m_bFirst = m_groups.insert(entry.m_nGroup).second;
  if (entry.m_bFirst) entry.m_dwParent = folder;
  return entry;
}

// 0 for "\", the top level; the others look like "\Travel\Maps\".
DWORD CAol5UserFile::FindFolder(const CString& path) {
  if (path.GetLength() < 2) return 0;
  if (const auto known = m_folders.find(path); known != m_folders.end()) return known->second;
  const CString whole = path.Left(path.GetLength() - 1);
  const int name = whole.ReverseFind('\\') + 1;
  const DWORD parent = FindFolder(whole.Left(name));
  return m_folders[path] = Add(CAol5DataEntry::favoritesFolder, whole.Mid(name), parent).EntryId();
}
