#include "suite/pathkit/file_system.h"

#include "platform/kernel/files/folder_links.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/letters.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/pathkit/path_parser.h"

namespace {

struct Entry {
  CString path;
  CString name;
  bool isFolder;
  bool isReadOnly;
  ULONGLONG size;
};

struct Content {
  std::vector<CString> links;  // full paths
  std::vector<Entry> entries;  // all else
};

// All of it at once: what the caller then does to the folder changes nothing here.
Content contentOf(const CString& folder) {
  const auto pathOf = [&](const char* name) {
    CString path;
    CPathParser::MakePath(path, folder, name);
    return path;
  };
  Content content;
  const std::vector<std::string> links = platform::linksIn(folder.GetString());
  for (const std::string& link : links) content.links.push_back(pathOf(link.c_str()));

  WIN32_FIND_DATA found;
  const HANDLE find = FindFirstFile(pathOf("*"), &found);
  for (BOOL more = find != INVALID_HANDLE_VALUE; more; more = FindNextFile(find, &found)) {
    const std::string_view name = found.cFileName;
    if (name == "." || name == ".." || std::ranges::find(links, name) != links.end()) continue;
    content.entries.push_back({pathOf(found.cFileName), found.cFileName,
                               (found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) != 0,
                               (found.dwFileAttributes & FILE_ATTRIBUTE_READONLY) != 0,
                               ULONGLONG{found.nFileSizeHigh} << 32 | found.nFileSizeLow});
  }
  if (find != INVALID_HANDLE_VALUE) FindClose(find);
  return content;
}

// In full, without "." and ".."; only a drive ends with a backslash.
CString fullPath(const char* path) {
  char full[4 * MAX_PATH] = "";
  const DWORD length = GetFullPathName(path ? path : "", sizeof full, full, nullptr);
  if (length == 0 || length >= sizeof full) return {};
  CString result = full;
  return result.GetLength() > 3 ? CString(PathCutSlash(result)) : result;
}

// A relative path might mean any folder, and nobody means a whole drive.
bool mayBeDeleted(const CString& path) {
  return IsCharAlpha(path[0]) && path[1] == ':' && (path[2] == '\\' || path[2] == '/') &&
         fullPath(path).GetLength() > 3;
}

bool isInside(const CString& folder, const CString& path) {
  CString around, inner;
  CPathParser::MakePath(around, folder, "");
  CPathParser::MakePath(inner, path, "");
  return around.CompareNoCase(inner.Left(around.GetLength())) == 0;
}

bool isLink(const CString& path) {
  CString folder = path, name;
  PathSeparateFileName(folder, name);
  CPathParser::MakePath(folder, folder, "");
  return std::ranges::any_of(platform::linksIn(folder.GetString()), [&](const std::string& link) {
    return platform::equalIgnoringCase(link, name.view());
  });
}

// Goes on after failures, so that as little as possible is left.
class TreeRemoval {
 public:
  TreeRemoval(DWORD& files, DWORD& folders, DWORD& bytes, bool alsoReadOnly = false)
      : m_files(files), m_folders(folders), m_bytes(bytes), m_alsoReadOnly(alsoReadOnly) {}

  void empty(const CString& folder) {
    const Content content = contentOf(folder);
    for (const CString& link : content.links) removeFile(link, 0);
    for (const Entry& entry : content.entries) {
      if (entry.isFolder) {
        empty(entry.path);
        removeFolder(entry.path);
      } else {
        if (entry.isReadOnly && m_alsoReadOnly)
          SetFileAttributes(entry.path, FILE_ATTRIBUTE_NORMAL);
        removeFile(entry.path, entry.size);
      }
    }
  }
  void removeFolder(const CString& folder) {
    if (isGone(RemoveDirectory(folder))) ++m_folders;
  }
  void removeFile(const CString& file, ULONGLONG size) {
    if (!isGone(DeleteFile(file))) return;
    ++m_files;
    m_bytes = static_cast<DWORD>(std::min<ULONGLONG>(m_bytes + size, 0xFFFFFFFF));
  }
  bool complete() const { return m_complete; }

 private:
  // What somebody else removed meanwhile is gone too, but not by us.
  bool isGone(BOOL removed) {
    const DWORD error = GetLastError();
    if (!removed && error != ERROR_FILE_NOT_FOUND && error != ERROR_PATH_NOT_FOUND)
      m_complete = false;
    return removed;
  }

  DWORD& m_files;
  DWORD& m_folders;
  DWORD& m_bytes;
  const bool m_alsoReadOnly;
  bool m_complete = true;
};

class TreeCopy {
 public:
  TreeCopy(DWORD& files, DWORD& folders, CFileSystem::CopyProc onFolder,
           CFileSystem::CopyProc onFile)
      : m_files(files), m_folders(folders), m_onFolder(onFolder), m_onFile(onFile) {}

  bool copyContent(const CString& source, const CString& target) {
    bool complete = true;
    for (const Entry& entry : contentOf(source).entries) {
      CString copy;
      CPathParser::MakePath(copy, target, entry.name);
      const CFileSystem::CopyProc ask = entry.isFolder ? m_onFolder : m_onFile;
      if (ask && !ask(entry.path, copy)) continue;
      complete &= entry.isFolder ? copyFolder(entry.path, copy) : copyFile(entry.path, copy);
    }
    return complete;
  }

 private:
  bool copyFolder(const CString& source, const CString& target) {
    if (CreateDirectory(target, nullptr)) {
      ++m_folders;
    } else if (!basekit::isFolder(target)) {
      return false;
    }
    return copyContent(source, target);
  }
  bool copyFile(const CString& source, const CString& target) {
    if (CopyFile(source, target, TRUE)) {
      ++m_files;
      return true;
    }
    const DWORD error = GetLastError();
    return error == ERROR_FILE_EXISTS || error == ERROR_ALREADY_EXISTS;
  }

  DWORD& m_files;
  DWORD& m_folders;
  CFileSystem::CopyProc m_onFolder;
  CFileSystem::CopyProc m_onFile;
};

bool isInvalid(char character) {
  const auto byte = static_cast<unsigned char>(character);
  return byte < ' ' || std::strchr("&*,/:<=>?\\{|}\"", character);
}

bool isOnlyDots(std::string_view name) {
  return name.find_first_not_of(". ") == std::string_view::npos;
}

}  // namespace

static bool deleteTree(const char* folder, TreeRemoval& removal, BOOL removeFolder) {
  if (!mayBeDeleted(folder)) return false;
  const CString top = fullPath(folder);
  if (isLink(top)) {
    if (!removeFolder) return false;
    removal.removeFile(top, 0);
    return removal.complete();
  }
  if (FileExists(top)) return false;
  removal.empty(top);
  if (removeFolder) removal.removeFolder(top);
  return removal.complete();
}

BOOL CFileSystem::DelTree(const char* folder, DWORD& files, DWORD& folders, DWORD& bytes,
                          BOOL removeFolder) {
  files = folders = bytes = 0;
  TreeRemoval removal(files, folders, bytes);
  return deleteTree(folder, removal, removeFolder);
}

BOOL CFileSystem::DeleteOwnTree(const char* folder) {
  DWORD files = 0, folders = 0, bytes = 0;
  TreeRemoval removal(files, folders, bytes, true);
  return deleteTree(folder, removal, TRUE);
}

BOOL CFileSystem::CopyDirectory(const char* source, const char* target, DWORD& files,
                                DWORD& folders, CopyProc onFolder, CopyProc onFile) {
  files = folders = 0;
  const CString from = fullPath(source), to = fullPath(target);
  // A copy inside its own source would never end.
  if (!basekit::isFolder(from) || isInside(from, to) || !CreateDirectoryPath(to)) return FALSE;
  return TreeCopy(files, folders, onFolder, onFile).copyContent(from, to);
}

BOOL CFileSystem::IsValidFileName(const char* name) {
  const std::string_view text = name ? name : "";
  return !isOnlyDots(text) && std::none_of(text.begin(), text.end(), isInvalid);
}

char* CFileSystem::RemoveInvalidFileNameCharacters(char* name) {
  if (!name) return nullptr;
  char* const end = std::remove_if(name, name + std::strlen(name), isInvalid);
  *end = '\0';
  if (isOnlyDots(name)) *name = '\0';
  return name;
}
