// The favorite places and address books of AOL's users: what they exported into the folder
// "organize" of AOL's program, as "NAME.htm" and "NAME.ldif" under their screen names.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "platform/classlib/classlib.h"

// The entries in a folder are a group, and only the first of them names the folder.
class EXPORTED CAol5DataEntry {
 public:
  static constexpr DWORD favoritePlace = 0x200002;  // its address is in the next entry
  static constexpr DWORD favoriteAddress = 0x200003;
  static constexpr DWORD favoritesFolder = 0x210001;
  static constexpr DWORD person = 0x484C4F41;
  static constexpr int topLevel = 3;  // a group

  DWORD Code() const { return m_dwCode; }
  const char* DisplayName() const { return m_strName; }
  const char* Url(int index) const { return index == 1 ? m_strUrl.GetString() : ""; }
  DWORD EntryId() const { return m_dwId; }
  DWORD ParentEntryId() const { return m_dwParent; }
  int GroupTypeId() const { return m_nGroup; }
  BOOL IsFirstInGroup() const { return m_bFirst; }
  void FirstName(CString& text) const { text = m_strFirstName; }
  void LastName(CString& text) const { text = m_strLastName; }
  void Email(CString& text) const { text = m_strEmail; }
  void Notes(CString& text) const { text = m_strNotes; }

 private:
  friend class CAol5UserFile;

  DWORD m_dwCode = 0, m_dwId = 0, m_dwParent = 0;
  int m_nGroup = topLevel;
  BOOL m_bFirst = FALSE;
  CString m_strName, m_strUrl, m_strFirstName, m_strLastName, m_strEmail, m_strNotes;
};

class EXPORTED CAol5UserFile {
 public:
  static BOOL IsValidVersionInstalled();
  static void GetPath(CString& folder);  // with a backslash at its end
  static void GetUsers(CStringArray& names);
  // Nobody is asked: all of them.
  static void GetSelectedScreenNames(CStringArray& names) { GetUsers(names); }

  explicit CAol5UserFile(const char* user);
  unsigned NumDataEntries() const { return static_cast<unsigned>(m_entries.size()); }
  const CAol5DataEntry& DataEntry(unsigned index) const { return m_entries[index]; }

 private:
  void ReadFavorites(const CString& path);
  void ReadPersons(const CString& path);
  CAol5DataEntry& Add(DWORD code, const CString& name, DWORD folder);
  DWORD FindFolder(const CString& path);

  std::vector<CAol5DataEntry> m_entries;
  std::map<CString, DWORD> m_folders;  // by their paths
  std::set<int> m_groups;
};
