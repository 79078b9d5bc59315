#include "suite/siteprefs/ftp.h"

#include "platform/registry/transaction.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/prefskit/stored_fields.h"
#include "suite/profilestore/kept_secret.h"

using namespace prefskit;

// It keeps the values of the profile too, yet stored lists know it as an object of its own kind.
IMPLEMENT_SERIAL(CFtp, CObject, 1)

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
constexpr char synchronisationKey[] = "\\Synchronization Settings";

// The names are those of the registry, the order is that of stored objects (Serialize): a change of
// either loses what people have set.
constexpr StoredField<WebSpaceChoices, BOOL> synchronisation[] = {
    {"Remote", &WebSpaceChoices::synchRemote},
    {"Local", &WebSpaceChoices::synchLocal},
    {"Include Sub-Folders", &WebSpaceChoices::synchIncludeSubFolders},
    {"Delete", &WebSpaceChoices::synchDelete},
    {"Confirm Deletes", &WebSpaceChoices::confirmDelete},
    {"Confirm Overwrites", &WebSpaceChoices::confirmOverwrite},
};
constexpr StoredField<WebSpaceChoices, BOOL> toolbar[] = {
    {"ShowTB", &WebSpaceChoices::showToolbar},
    {"ShowTBText", &WebSpaceChoices::showToolbarText},
};
constexpr StoredField<WebSpaceChoices, BOOL> permissions[] = {
    {"AutoConnect", &WebSpaceChoices::autoConnect},
    {"RestrictFTP", &WebSpaceChoices::restrict},
};
constexpr StoredField<WebSpaceChoices, DWORD> views[] = {
    {"Local View", &WebSpaceChoices::localView},
    {"Remote View", &WebSpaceChoices::remoteView},
};

void readText(CRegistry& registry, LPCSTR name, CString& text) {
  if (CString stored; registry.GetValue(name, stored)) text = stored;
}

}  // namespace

CFtp::CFtp() : m_strRegistryKey(profilesKey) {}

CFtp& CFtp::operator=(const CFtp& other) {
  m_choices = other.m_choices;
  m_stored = other.m_stored;
  m_strStoredName = other.m_strStoredName;
  m_strRootFolder = other.m_strRootFolder;
  m_strName = other.m_strName;
  m_strRegistryKey = other.m_strRegistryKey;
  m_strWebSpaceUrl = other.m_strWebSpaceUrl;
  m_strServer = other.m_strServer;
  return *this;
}

CString CFtp::KeyOf(const CString& profile) const {
  return m_strRegistryKey + "\\" + profile + "\\WebSpace";
}

CString CFtp::TransferKey(const char* kind) const {
  return m_strName.IsEmpty() ? m_strRegistryKey : KeyOf(m_strName) + "\\Transfer" + kind;
}

LONG CFtp::Load(const char* profile) {
  m_strStoredName.Empty();
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  CProfile::Load(m_strName);
  m_strRootFolder = GetProfileDir(m_strName);
  m_strWebSpaceUrl = GetSTR(Webspace);
  m_strServer = GetSTR(FtpServer);
  m_strAccount = GetSTR(FtpUserName);
  m_strPassword = GetSTR(PW4, TRUE);

  const CString key = KeyOf(m_strName);
  const platform::RegistryTransaction oneState;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead))
    return profileFailed;
  readFields(registry, m_choices, permissions);
  readFields(registry, m_choices, toolbar);
  readFields(registry, m_choices, views);
  readText(registry, "Webspce URL", m_strWebSpaceUrl);
  readText(registry, "FTP Server Address", m_strServer);
  readText(registry, "Account Name", m_strAccount);
  if (CString password; registry.GetValue("Misc", password)) m_strPassword = revealSecret(password);
  if (!registry.OpenKey(key + synchronisationKey, CRegistry::permissionRead)) return profileFailed;
  readFields(registry, m_choices, synchronisation);
  m_stored = m_choices;
  m_strStoredName = m_strName;
  return 0;
}

// Such as the web-space window, which stores how its lists are shown.
void CFtp::TakeOverOthersChanges() {
  CFtp now;
  if (m_strStoredName.CompareNoCase(m_strName) != 0 || now.Load(m_strName) != 0) return;
  takeOverFields(m_choices, m_stored, now.m_choices, permissions);
  takeOverFields(m_choices, m_stored, now.m_choices, toolbar);
  takeOverFields(m_choices, m_stored, now.m_choices, views);
  takeOverFields(m_choices, m_stored, now.m_choices, synchronisation);
}

LONG CFtp::Save(const char* profile) {
  if (profile) m_strName = profile;
  if (m_strName.IsEmpty()) return profileFailed;
  const CString key = KeyOf(m_strName);
  const CString password = keepSecret(m_strPassword);
  platform::RegistryTransaction change;
  TakeOverOthersChanges();
  CRegistry registry;
  const bool saved =
      basekit::createKey(registry, HKEY_LOCAL_MACHINE, key) &&
      writeFields(registry, m_choices, permissions) && writeFields(registry, m_choices, toolbar) &&
      writeFields(registry, m_choices, views) &&
      registry.SetValue("Webspce URL", m_strWebSpaceUrl) &&
      registry.SetValue("FTP Server Address", m_strServer) &&
      registry.SetValue("Account Name", m_strAccount) && registry.SetValue("Misc", password) &&
      registry.CreateKey(key + synchronisationKey) &&
      writeFields(registry, m_choices, synchronisation);
  if (!saved || change.commit() != 0) return profileFailed;
  m_stored = m_choices;
  m_strStoredName = m_strName;
  return 0;
}

LONG CFtp::SaveToolBarSettings() {
  CRegistry registry;
  const bool saved = !m_strName.IsEmpty() &&
                     basekit::createKey(registry, HKEY_LOCAL_MACHINE, KeyOf(m_strName)) &&
                     writeFields(registry, m_choices, toolbar);
  return saved ? 0 : profileFailed;
}

LONG CFtp::SaveListViewSettings() {
  CRegistry registry;
  const bool saved = !m_strName.IsEmpty() &&
                     basekit::createKey(registry, HKEY_LOCAL_MACHINE, KeyOf(m_strName)) &&
                     writeFields(registry, m_choices, views);
  return saved ? 0 : profileFailed;
}

LONG CFtp::Delete(const char* profile) {
  const CString name = profile ? CString(profile) : m_strName;
  CRegistry registry;
  const bool deleted =
      !name.IsEmpty() && registry.Connect(HKEY_LOCAL_MACHINE) && registry.DeleteKey(KeyOf(name));
  return deleted ? 0 : profileFailed;
}

void CFtp::SetValues(const char* account, const char* url, const char* server, BOOL autoConnect) {
  SetSTR(FtpUserName, account);
  m_strWebSpaceUrl = url;
  m_strServer = server;
  m_choices.autoConnect = autoConnect;
}

void CFtp::GetValues(CString& account, CString& url, CString& server, BOOL& autoConnect) const {
  account = GetSTR(FtpUserName);
  url = m_strWebSpaceUrl;
  server = m_strServer;
  autoConnect = m_choices.autoConnect;
}

void CFtp::SetSynchValues(BOOL remote, BOOL local, BOOL subFolders, BOOL deleteFiles,
                          BOOL confirmDelete, BOOL confirmOverwrite) {
  m_choices.synchRemote = remote;
  m_choices.synchLocal = local;
  m_choices.synchIncludeSubFolders = subFolders;
  m_choices.synchDelete = deleteFiles;
  m_choices.confirmDelete = confirmDelete;
  m_choices.confirmOverwrite = confirmOverwrite;
}

void CFtp::GetSynchValues(BOOL& remote, BOOL& local, BOOL& subFolders, BOOL& deleteFiles,
                          BOOL& confirmDelete, BOOL& confirmOverwrite) const {
  remote = m_choices.synchRemote;
  local = m_choices.synchLocal;
  subFolders = m_choices.synchIncludeSubFolders;
  deleteFiles = m_choices.synchDelete;
  confirmDelete = m_choices.confirmDelete;
  confirmOverwrite = m_choices.confirmOverwrite;
}

void CFtp::Serialize(CArchive& archive) {
  serializeFields(archive, m_choices, synchronisation);
  serializeFields(archive, m_choices, toolbar);
  serializeFields(archive, m_choices, permissions);
  serializeFields(archive, m_choices, views);
  if (archive.IsStoring())
    archive << m_strWebSpaceUrl << m_strServer;
  else
    archive >> m_strWebSpaceUrl >> m_strServer;
}
