// The way of imported mail into a profile's mail store.
#include <map>
#include <memory>

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/store/mail_import_engine.h"

namespace {

// The store stays open from one mail to the next. There is one import at a time: of what another
// one adds meanwhile, this one wouldn't know that it is there.
class CMailImport {
 public:
  explicit CMailImport(const char* profile)
      : m_strProfile(profile),
        m_mutex(CreateMutex(nullptr, FALSE, "Q50_MailImport_Mutex")),
        m_bOpen(m_bAlone && m_engine.OpenProfile(profile)) {}
  ~CMailImport() { CloseHandle(m_mutex); }
  CMailImport(const CMailImport&) = delete;
  CMailImport& operator=(const CMailImport&) = delete;

  bool IsFor(const char* profile) const { return m_bOpen && m_strProfile == profile; }
  bool Add(const char* file, const CString& path, BOOL wasRead) {
    const auto [known, isNew] = m_folders.emplace(path, noFolder);
    if (known->second == noFolder) known->second = FindFolder(path);
    return known->second != noFolder && m_engine.AddMessageIfNew(file, known->second, wasRead);
  }
  int GetError() const {
    return !m_bAlone ? ERROR_BUSY : m_engine.IsDiskFull() ? ERROR_DISK_FULL : 1;
  }

 private:
  // Makes what is missing of the path. The store has room for some levels only: what lies deeper
  // comes into the last one.
  DWORD FindFolder(const CString& path) {
    CStringArray names;
    StringToStringArray(path, names, '\\');
    TFolderNode* folder = nullptr;
    if (!m_engine.EnumerateFolders(folder)) return noFolder;
    int level = 0;
    for (int i = 0; i < names.GetSize() && level < CFolderNodes::deepestLevel; ++i) {
      if (names[i].IsEmpty()) continue;
      folder = FindOrCreate(*folder, names[i]);
      if (!folder) return noFolder;
      ++level;
    }
    return level > 0 ? folder->m_dwFolderID : noFolder;
  }
  TFolderNode* FindOrCreate(TFolderNode& parent, const CString& name) {
    for (POSITION place = parent.m_lstChildren.GetHeadPosition(); place;) {
      TFolderNode* const child = parent.m_lstChildren.GetNext(place);
      if (child->m_strName.CompareNoCase(name) != 0) continue;
      // What lies in the Outbox itself would be sent.
      return child->m_eType == folderOutbox ? FindOrCreate(parent, name + " (imported)") : child;
    }
    TFolderNode* created = nullptr;
    return m_engine.CreateNewFolder(parent.m_dwFolderID, name, created) ? created : nullptr;
  }

  const CString m_strProfile;
  const HANDLE m_mutex;
  const BOOL m_bAlone = GetLastError() != ERROR_ALREADY_EXISTS;
  CMailImportEngine m_engine;
  const BOOL m_bOpen;
  std::map<CString, DWORD> m_folders;
};

std::unique_ptr<CMailImport> import;

int addMail(const char* profile, const char* file, const char* folder, BOOL wasRead) {
  if (!profile || !file || !folder) return E_INVALIDARG;
  if (!import || !import->IsFor(profile)) {
    import.reset();  // closes the other store
    import = std::make_unique<CMailImport>(profile);
  }
  if (import->IsFor(profile) && import->Add(file, folder, wasRead)) return 0;
  return import->GetError();
}

}  // namespace

extern "C" {

BOOL WINAPI DllMain(HINSTANCE, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_DETACH) import.reset();
  return TRUE;
}

// Adds the message in the file to a folder ("\Archive\2000") unless it is there already. 0 on
// success, ERROR_DISK_FULL when it has no room, ERROR_BUSY while another import runs.
int WINAPI DoMailConvert(const char* profile, const char* file, const char* folder) {
  return addMail(profile, file, folder, FALSE);
}

// The same for mail that was read already.
int WINAPI DoReadMailConvert(const char* profile, const char* file, const char* folder) {
  return addMail(profile, file, folder, TRUE);
}

}  // extern "C"
