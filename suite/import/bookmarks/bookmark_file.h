#pragma once

#include <set>
#include <string>

#include "suite/import/bookmarks/bookmark.h"

class CTokenScanner;

// The bookmark file of a Netscape browser: lists of links inside each other, written as HTML.
class CBookmarkFile {
 public:
  // False when it can't be read.
  bool Read(const char* path);
  // An address is there once in each folder.
  const Bookmarks& GetBookmarks() const { return m_bookmarks; }

 private:
  void Parse(std::string_view text);
  void EnterFolder();
  void LeaveFolder();
  void ReadFolderName(CTokenScanner& scanner);
  void ReadBookmark(CTokenScanner& scanner);
  CString GetFolderPath() const;

  Bookmarks m_bookmarks;
  std::set<std::string> m_known;          // folder and address of each
  std::string m_strFolderName;            // of the list that comes next
  std::string m_strPath;                  // each folder's name with a backslash
  std::vector<std::size_t> m_outerPaths;  // how long the path was around each open list
};
