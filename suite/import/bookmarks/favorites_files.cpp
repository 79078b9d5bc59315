#include "suite/import/bookmarks/favorites_files.h"

#include <cstring>
#include <map>
#include <set>

#include "platform/kernel/files/paths.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"

namespace {

constexpr char section[] = "InternetShortcut";
constexpr char key[] = "URL";
constexpr char extension[] = ".URL";
constexpr int longestName = 120;
constexpr int longestFolder = 200;  // so that a name has room behind it

CString seconds(const CFileFind& file, BOOL (CFileFind::*getTime)(CTime&) const) {
  CTime time;
  CString text;
  if ((file.*getTime)(time)) text.Format("%lld", static_cast<LONGLONG>(time.GetTime()));
  return text;
}

CString readAddress(const CString& file) {
  char url[8192] = "";
  GetPrivateProfileString(section, key, "", url, sizeof url, file);
  return url;
}

CString shortcutTo(const CString& url) {
  return CString("[") + section + "]\r\n" + key + "=" + url + "\r\n";
}

// Not every address is read as it was written.
bool leadsTo(const CString& file, const CString& url) {
  if (readAddress(file) == url) return true;
  try {
    return readFileContent(file) == shortcutTo(url);
  } catch (CFileException* failure) {
    failure->Delete();
    return false;
  }
}

bool writeShortcut(const CString& path, const CString& url) {
  if (FileExists(path)) return true;  // with this address, or it would have another name
  try {
    RewriteFile(path, shortcutTo(url));
    return true;
  } catch (CFileException* failure) {  // the disk is full
    failure->Delete();
    return false;
  }
}

// False for any other file.
bool readShortcut(const CFileFind& file, const CString& folder, Bookmark& bookmark) {
  const CString name = file.GetFileName();
  const int titleLength = name.GetLength() - static_cast<int>(std::strlen(extension));
  if (titleLength < 0 || name.Mid(titleLength).CompareNoCase(extension) != 0) return false;
  bookmark[bookmarkUrl] = readAddress(file.GetFilePath());
  if (bookmark[bookmarkUrl].IsEmpty()) return false;
  bookmark[bookmarkTitle] = name.Left(titleLength);
  bookmark[bookmarkFolder] = folder;
  bookmark[bookmarkAdded] = seconds(file, &CFileFind::GetCreationTime);
  bookmark[bookmarkVisited] = seconds(file, &CFileFind::GetLastAccessTime);
  bookmark[bookmarkModified] = seconds(file, &CFileFind::GetLastWriteTime);
  return true;
}

void readFolder(const CString& root, const CString& folder, Bookmarks& bookmarks) {
  const CString pattern = root + folder + "*.*";
  if (pattern.GetLength() >= MAX_PATH) return;  // also ends a circle of linked folders
  CFileFind find;
  for (BOOL more = find.FindFile(pattern); more;) {
    more = find.FindNextFile();
    Bookmark bookmark;
    if (find.IsDots()) continue;
    if (find.IsDirectory())
      readFolder(root, folder + find.GetFileName() + "\\", bookmarks);
    else if (readShortcut(find, folder, bookmark))
      bookmarks.push_back(bookmark);
  }
}

// A name that can stand in a path.
CString fileNameOf(CString text) {
  for (int i = 0; i < text.GetLength(); ++i)
    if (static_cast<unsigned char>(text[i]) < ' ' || std::strchr(":/\\|\"?*><", text[i]))
      text.SetAt(i, '-');
  text = cutToSize(text, longestName);
  if (platform::isDeviceName(text.view())) return "_" + text;     // "con.example" is no file
  return text.SpanIncluding(". ") == text ? CString("-") : text;  // "..", which leads outside
}

// What lies too deep for a path stays in the last folder that has room.
CString folderOf(const CString& root, CString path) {
  path.Replace('/', '\\');
  CStringArray names;
  StringToStringArray(path, names, '\\');
  CString folder = root;
  for (int i = 0; i < names.GetSize(); ++i) {
    if (names[i].IsEmpty()) continue;
    const CString name = fileNameOf(names[i]);
    if (folder.GetLength() + name.GetLength() >= longestFolder) break;
    QvaPathAppend(folder, name);
  }
  return folder;
}

CString upperCase(CString text) { return text.MakeUpper(); }

// Gives each bookmark of one import a file; only those with the same name and address share one,
// also with what was there before.
class FileNames {
 public:
  CString Choose(const CString& folder, const CString& title, const CString& url) {
    const int room = MAX_PATH - folder.GetLength() - static_cast<int>(sizeof "\\ (10000).URL");
    const CString name = folder + "\\" + cutToSize(fileNameOf(title), std::max(room, 1));
    const auto [known, isNew] = m_files.try_emplace({upperCase(name), url});
    if (!isNew) return known->second;
    int& copies = m_copies[upperCase(name)];
    CString file;
    do {
      file = name + extension;
      if (++copies > 1) file.Format("%s (%d)%s", name, copies, extension);
    } while (!m_taken.insert(upperCase(file)).second || (FileExists(file) && !leadsTo(file, url)));
    return known->second = file;
  }

 private:
  std::map<std::pair<CString, CString>, CString> m_files;  // by name and address
  std::map<CString, int> m_copies;
  std::set<CString> m_taken;
};

}  // namespace

Bookmarks readFavoritesFolder(const CString& folder) {
  Bookmarks bookmarks;
  readFolder(folder, "\\", bookmarks);
  return bookmarks;
}

bool writeFavoritesFolder(const CString& root, const Bookmarks& bookmarks) {
  FileNames names;
  bool isAllWritten = true;
  CString lastFolder;
  for (const Bookmark& bookmark : bookmarks) {
    const CString folder = folderOf(root, bookmark[bookmarkFolder]);
    const CString& url = bookmark[bookmarkUrl];
    const CString& title = bookmark[bookmarkTitle];
    const CString file = names.Choose(folder, title.IsEmpty() ? url : title, url);
    if (folder != lastFolder && !PathExists(folder) && !CreateDirectoryPath(folder)) {
      isAllWritten = false;
      continue;
    }
    lastFolder = folder;
    if (!writeShortcut(file, url)) isAllWritten = false;
  }
  return isAllWritten;
}
