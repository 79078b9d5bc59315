/*
 * Turns a tree of SiteFolder into lines of KEY=value and back. For reading, each line goes through
 * one Reader, which remembers the folder and the site that the last FOLDER and SITE lines opened,
 * so the order of lines carries the structure. For writing, addFolder builds the whole text,
 * parents before their inner folders, before the file is touched. LoadSiteFile tells a missing
 * file from an unreadable one and turns to the installed list only for the missing one.
 */
#include "suite/sitedrop/sites/site_file.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/sites/stored_password.h"
#include "suite/siteprefs/ftp.h"

namespace {

class Reader {
 public:
  explicit Reader(SiteFolder& top) : m_top(top), m_pFolder(&top) {}

  void ReadLine(const CString& line) {
    // Only the first equals sign splits, so a value may contain more of them.
    const int equals = line.Find('=');
    if (equals < 0 || line.Left(2) == "//") return;
    CString key = line.Left(equals), value = line.Mid(equals + 1);
    for (CString* text : {&key, &value}) {
      text->TrimLeft();
      text->TrimRight();
    }
    if (key == "FOLDER") {
      m_pFolder = FindFolder(value);
      // Fields are ignored from here until the next SITE line, so none can reach a site of another
      // folder.
      m_hasSite = false;
    } else if (key == "SITE") {
      m_pFolder->sites.push_back({});
      m_pFolder->sites.back().name = value;
      m_hasSite = true;
    } else if (m_hasSite) {
      SetField(m_pFolder->sites.back(), key, value);
    }
  }

 private:
  static void SetField(FtpSiteValues& site, const CString& key, const CString& value) {
    if (key == "DESCRIPTION") site.description = value;
    if (key == "ADDRESS") site.server = value;
    if (key == "DEFAULT_DIR") site.startFolder = value.IsEmpty() ? value : withSlash(value, '/');
    if (key == "ANONYMOUS") site.anonymous = value == "1";
    if (key == "USER_NAME") site.userName = value;
    if (key == "PASSWORD") site.password = unprotectPassword(value);
    if (key == "SAVE_PASSWORD") site.savePassword = value == "1";
  }

  // The first piece is the top folder's own name; missing folders are made.
  SiteFolder* FindFolder(const CString& path) {
    CStringArray names;
    StringToStringArray(path, names, '\\');
    SiteFolder* folder = &m_top;
    for (int i = 0; i < names.GetSize(); ++i) {
      // FTP Sites\Work leads to Work directly below the top. A first piece that differs from the
      // top's name is treated as an inner folder.
      if (i == 0) {
        if (m_top.name.IsEmpty()) m_top.name = names[0];
        if (names[0] == m_top.name) continue;
      }
      auto& inner = folder->folders;
      auto found = std::find_if(inner.begin(), inner.end(),
                                [&](const SiteFolder& each) { return each.name == names[i]; });
      // Inserting can move the siblings in memory and leave m_pFolder dangling; ReadLine replaces
      // it with the result at once.
      if (found == inner.end()) found = inner.insert(inner.end(), SiteFolder{names[i], {}, {}});
      folder = &*found;
    }
    return folder;
  }

  SiteFolder& m_top;
  SiteFolder* m_pFolder;
  bool m_hasSite = false;
};

// A line break within a value would end its line early, and the rest would be read as a line of
// its own.
CString oneLine(CString text) {
  text.Replace("\r\n", " ");
  text.Replace('\n', ' ');
  return text;
}

void addLine(CString& text, const char* key, const CString& value) {
  text += CString(key) + "=" + oneLine(value) + "\r\n";
}

// False: a password can't be protected.
[[nodiscard]] bool addFolder(CString& text, const SiteFolder& folder, const CString& prefix) {
  const CString path = prefix + folder.name;
  addLine(text, "FOLDER", path);
  text += "\r\n";
  for (const FtpSiteValues& site : folder.sites) {
    // Without savePassword an empty text is protected instead, so the real password doesn't get
    // into the file.
    const auto password = protectPassword(site.savePassword ? site.password : CString());
    if (!password) return false;
    addLine(text, "SITE", site.name);
    addLine(text, "DESCRIPTION", site.description);
    addLine(text, "ADDRESS", site.server);
    addLine(text, "DEFAULT_DIR", site.startFolder);
    addLine(text, "ANONYMOUS", site.anonymous ? "1" : "0");
    addLine(text, "USER_NAME", site.userName);
    addLine(text, "PASSWORD", *password);
    addLine(text, "SAVE_PASSWORD", site.savePassword ? "1" : "0");
    text += "\r\n";
  }
  // Stops at the first failure; the text is then incomplete and WriteSiteFile drops it.
  return std::ranges::all_of(
      folder.folders, [&](const SiteFolder& inner) { return addFolder(text, inner, path + "\\"); });
}

}  // namespace

CString GetSiteFilePath() {
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  return settings.GetFTPFile();
}

bool ReadSiteFile(const CString& path, SiteFolder& top) {
  if (!FileExists(path)) return false;
  CStringArray lines;
  try {
    StringToStringArray(readFileContent(path), lines, '\n');
  } catch (CFileException* exception) {
    exception->Delete();
    return false;
  }
  Reader reader(top);
  for (const CString& line : lines) reader.ReadLine(line);
  return true;
}

bool LoadSiteFile(const CString& path, SiteFolder& top) {
  const bool isRead = ReadSiteFile(path, top), isLocked = !isRead && FileExists(path);
  if (!isRead && !isLocked) {
    CString usual = GetInstallDir();
    QvaPathAppend(usual, "FTPSites.dat");
    ReadSiteFile(usual, top);
  }
  // A new or nameless list still needs a top name, since it begins every FOLDER path.
  if (top.name.IsEmpty()) top.name = topSiteFolder;
  return !isLocked;
}

bool WriteSiteFile(const CString& path, const SiteFolder& top) {
  CString text;
  if (!addFolder(text, top, "")) return false;
  CreateDirectoryPath(GetParentPath(path));
  try {
    RewriteFile(path, text);
    return true;
  } catch (CFileException* exception) {
    exception->Delete();
    return false;
  }
}
