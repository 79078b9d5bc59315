#include "suite/sitedrop/journal/transfer_journal.h"

#include <set>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/sites/stored_password.h"
#include "suite/siteprefs/ftp.h"

namespace {

constexpr DWORD folderMark = 0xFFFFFFFF;
constexpr DWORD largestSize = 0xFFFFFFFE;
constexpr char foundFiles[] = "Found Files";  // that all go into the folder itself

bool hasProfile() { return !CProfileReg::GetDefaultProfileName().IsEmpty(); }

CFtp defaultSettings() {
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  return settings;
}

CString inSmallLetters(CString path) {
  path.MakeLower();
  return path;
}

// The parts of a download's files, whichever versions of them they are of.
void deleteParts(const TransferJob& job) {
  std::set<std::string> files, folders;
  for (const CFileData& item : job.items) {
    const CString path = withSlash(job.localFolder, '\\') +
                         pathForDisk(job.items.PlaceBelow(item, job.remoteFolder));
    if (!item.m_bFolder) files.insert(inSmallLetters(partStemOf(path)).GetString());
    folders.insert(inSmallLetters(GetParentPath(path)).GetString());
  }
  for (const std::string& folder : folders) {
    CFileFind search;
    for (BOOL more = search.FindFile((folder + "\\*.part").c_str()); more;) {
      more = search.FindNextFile();
      const CString path = search.GetFilePath();
      CString file = path.Left(path.ReverseFind('.'));
      file = inSmallLetters(file.Left(file.ReverseFind('.')));
      if (isPart(search.GetFileName()) && files.contains(file.GetString()))
        DeleteFile(longPath(path));
    }
  }
}

}  // namespace

CString journalKeyOf(const FtpSiteValues& site, const char* kind) {
  if (!hasProfile()) return {};
  CString name = (site.anonymous ? CString() : site.userName) + "@" + site.server;
  name.Replace('\\', '/');
  return defaultSettings().GetTransferKey() + "\\" + kind + "\\" + name;
}

CTransferJournal::CTransferJournal(Direction direction) {
  if (!hasProfile()) return;
  const CFtp settings = defaultSettings();
  m_strRoot = direction == upload ? settings.GetUploadKey() : settings.GetDownloadKey();
}

CString CTransferJournal::KeyOf(int number) const {
  CString key;
  key.Format("%s\\%03d", m_strRoot.GetString(), number);
  return key;
}

int CTransferJournal::WriteJob(const TransferJob& job) const {
  const auto password = protectPassword(job.site.anonymous ? CString() : job.site.password);
  if (m_strRoot.IsEmpty() || !password) return -1;
  CRegistryTransaction writing;
  CRegistry key;
  int number = 0;
  while (basekit::openKey(key, HKEY_LOCAL_MACHINE, KeyOf(number))) ++number;
  if (!basekit::createKey(key, HKEY_LOCAL_MACHINE, KeyOf(number))) return -1;
  key.SetValue("Name", job.site.name);
  key.SetValue("Server", job.site.server);
  key.SetValue("User Name", job.site.anonymous ? CString() : job.site.userName);
  key.SetValue("Password", *password);
  key.SetValue("Local Directory", job.localFolder);
  key.SetValue("Remote Directory", job.remoteFolder);
  if (!job.items.m_bKeepsFolders) key.SetValue(foundFiles, DWORD{1});
  CRegistry files;
  if (!basekit::createKey(files, HKEY_LOCAL_MACHINE, KeyOf(number) + "\\Files")) return -1;
  for (const CFileData& item : job.items) {
    const DWORD size = static_cast<DWORD>(std::min<ULONGLONG>(item.m_nSize, largestSize));
    if (!files.SetValue(item.m_strPath, item.m_bFolder ? folderMark : size)) return -1;
  }
  return writing.commit() == 0 ? number : -1;
}

bool CTransferJournal::ReadJob(int number, TransferJob& job) const {
  const CRegistryTransaction reading;
  CRegistry key, files;
  if (m_strRoot.IsEmpty() || !basekit::openKey(key, HKEY_LOCAL_MACHINE, KeyOf(number)) ||
      !basekit::openKey(files, HKEY_LOCAL_MACHINE, KeyOf(number) + "\\Files"))
    return false;
  CString password;
  key.GetValue("Name", job.site.name);
  key.GetValue("Server", job.site.server);
  key.GetValue("User Name", job.site.userName);
  key.GetValue("Password", password);
  key.GetValue("Local Directory", job.localFolder);
  key.GetValue("Remote Directory", job.remoteFolder);
  job.site.password = unprotectPassword(password);
  // Where the key to a password is lost, nobody logs in as a guest instead.
  job.site.anonymous = job.site.userName.IsEmpty() || password.IsEmpty();
  CString path;
  CRegistry::KeyValueTypes type{};
  for (DWORD i = 0, length = 0; files.EnumerateValues(i, path, type, nullptr, length);
       ++i, length = 0) {
    DWORD size = 0;
    files.GetValue(path, size);
    const CString name = GetLastPathPart(path, path.Find('/') == 0 ? '/' : '\\');
    job.items.Add(CFileData(name, size == folderMark, path, size == folderMark ? 0 : size));
  }
  DWORD isFound = FALSE;
  key.GetValue(foundFiles, isFound);
  job.items.m_bKeepsFolders = !isFound;
  job.items.m_bResumed = TRUE;
  return true;
}

std::vector<int> CTransferJournal::GetJobs() const {
  std::vector<int> jobs;
  CRegistry key;
  if (m_strRoot.IsEmpty() || !basekit::openKey(key, HKEY_LOCAL_MACHINE, m_strRoot)) return jobs;
  for (const CString& name : basekit::subkeysOf(key)) jobs.push_back(std::atoi(name));
  return jobs;
}

bool CTransferJournal::RemoveFiles(int number, const CFileDataList& files) const {
  if (m_strRoot.IsEmpty() || number < 0) return false;
  CRegistryTransaction removal;
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, KeyOf(number) + "\\Files")) return false;
  for (const CFileData& file : files) key.DeleteValue(file.m_strPath);
  return removal.commit() == 0;
}

void CTransferJournal::DeleteJobsWithin(const TransferJob& job) const {
  std::set<std::string> paths;
  for (const CFileData& item : job.items) paths.insert(item.m_strPath.GetString());
  for (const int number : GetJobs()) {
    TransferJob old;
    const bool isSame = ReadJob(number, old) && old.site.server == job.site.server &&
                        old.localFolder == job.localFolder && old.remoteFolder == job.remoteFolder;
    if (isSame && std::ranges::all_of(old.items, [&](const CFileData& item) {
          return paths.contains(item.m_strPath.GetString());
        }))
      DeleteJob(number);
  }
}

bool CTransferJournal::DeleteJob(int number) const {
  CRegistry registry;
  return !m_strRoot.IsEmpty() && number >= 0 && registry.Connect(HKEY_LOCAL_MACHINE) &&
         registry.DeleteKey(KeyOf(number));
}

bool CTransferJournal::DeleteAll() {
  const CTransferJournal uploads(upload), downloads(download);
  for (const int number : downloads.GetJobs())
    if (TransferJob job; downloads.ReadJob(number, job)) deleteParts(job);
  CRegistry registry;
  if (!hasProfile() || !registry.Connect(HKEY_LOCAL_MACHINE)) return false;
  registry.DeleteKey(defaultSettings().GetTransferKey() + "\\Agreed");
  registry.DeleteKey(uploads.m_strRoot);
  registry.DeleteKey(downloads.m_strRoot);
  return !uploads.HasJobs() && !downloads.HasJobs();
}
