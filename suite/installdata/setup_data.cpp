#include "suite/installdata/setup_data.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/installdata/library.h"
#include "suite/installdata/setup_cfg.h"
#include "suite/profilestore/profile.h"

using namespace basekit;
using installdata::componentKey;

namespace {

constexpr char shellFoldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";

// A folder of the user's own or, where Windows has one, that of all users.
struct ShellFolder {
  LPCSTR token;
  LPCSTR own;
  LPCSTR common = nullptr;
};
constexpr ShellFolder shellFolders[] = {
    {"{FAVORITES}", "Favorites"},
    {"{START_MENU}", "Start Menu", "Common Start Menu"},
    {"{PROGRAMS}", "Programs", "Common Programs"},
    {"{DESKTOP}", "Desktop", "Common Desktop"},
    {"{STARTUP}", "Startup", "Common Startup"},
    {"{USER_PROGRAMS}", "Programs"},
    {"{USER_DESKTOP}", "Desktop"},
};

struct AccountToken {
  LPCSTR token;
  std::variant<CProfile::ProfileStringEnum, CProfile::ProfileStringEncodeEnum> value;
};
const AccountToken accountTokens[] = {
    {"{USERNAME}", CProfile::PrimEmailID},      {"{DOMAIN}", CProfile::Domain},
    {"{USER_FIRSTNAME}", CProfile::FName},      {"{USER_LASTNAME}", CProfile::LName},
    {"{USER_PASSWORD}", CProfile::PW1},         {"{USER_COMPANY}", CProfile::Company},
    {"{IN_MAILSERVER}", CProfile::InServer},    {"{OUT_MAILSERVER}", CProfile::OutServer},
    {"{MAIL_ADDRESS}", CProfile::EmailAddress}, {"{NEWS_SERVER}", CProfile::NewsServer},
    {"{BROWSER_HOMEPAGE}", CProfile::Homepage}, {"{CONNECTION_PREFIX}", CProfile::ConnPrefix},
    {"{THEME_DLL}", CProfile::Theme},
};

struct AccountValue {
  const CProfile& profile;
  CString operator()(CProfile::ProfileStringEnum id) const { return profile.GetSTR(id); }
  CString operator()(CProfile::ProfileStringEncodeEnum id) const {
    return profile.GetSTR(id, TRUE);
  }
};

CString folderFrom(UINT (*ask)(LPSTR, UINT)) {
  char folder[MAX_PATH] = "";
  ask(folder, sizeof folder);
  return folder;
}

// The component that the SETUP.CFG beside the running program installs.
CString ownComponent() {
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  return script.SetFile(path) == 0 ? script.GetUniqueName() : "";
}

// The keys that hold an address type's handler, below its own.
constexpr LPCSTR openKeys[] = {"DefaultIcon", "shell\\open\\command", "shell\\open\\ddeexec",
                               "shell\\open\\ddeexec\\Application", "shell\\open\\ddeexec\\Topic"};
constexpr LPCSTR openNewKeys[] = {"shell\\opennew", "shell\\opennew\\command",
                                  "shell\\opennew\\ddeexec", "shell\\opennew\\ddeexec\\Application",
                                  "shell\\opennew\\ddeexec\\Topic"};

void addKeys(CStringArray& keys, LPCSTR type, const auto& below) {
  for (LPCSTR key : below) keys.Add(CString("Software\\CLASSES\\") + type + "\\" + key);
}

}  // namespace

CString installdata::componentKey(const CString& name) {
  return "SOFTWARE\\Quorvanta Network\\5.0\\Components\\" + name;
}

CSetupData::CSetupData() { Init(); }
CSetupData::~CSetupData() = default;

// --- Tokens ---

LONG CSetupData::Init() {
  m_dwSetupAction = 0xFFFFFFFF;
  m_nCustomSetupMode = -1;
  m_tokens.RemoveAll();
  SetComputerTokens();
  RefreshTokens();
  return 0;
}

CString CSetupData::Token(const char* name) const {
  CString value;
  m_tokens.Lookup(name, value);
  return value;
}

void CSetupData::SetComputerTokens() {
  m_tokens["{WIN_DIR}"] = folderFrom(GetWindowsDirectory);
  m_tokens["{WIN_SYS_DIR}"] = folderFrom(GetSystemDirectory);
  CString folder;
  m_tokens["{TEMP}"] = GetWindowsTempDir(folder);
  for (const ShellFolder& known : shellFolders) {
    const bool common = known.common && WindowsNT();
    if (readValue(common ? HKEY_LOCAL_MACHINE : HKEY_CURRENT_USER, shellFoldersKey,
                  common ? known.common : known.own, folder, CRegistry::permissionRead)) {
      m_tokens[known.token] = folder;
    }
  }
  m_tokens["{RUN_DIR}"] = GetModulePath(folder);
  m_tokens["{QVA_VER}"] = suiteVersion;
}

void CSetupData::RefreshTokens() {
  m_tokens["{INSTALL_DIR}"] = ::GetInstallDir();
  if (!CRegistry().Connect(HKEY_LOCAL_MACHINE)) {
    MessageBox(nullptr, "Fatal Error: Cannot connect to registry", AfxGetAppName(), MB_OK);
    return;
  }
  const CString component = GetComponentRegKey();
  if (!component.IsEmpty()) {
    const CString folder = readText(HKEY_LOCAL_MACHINE, component, "UserDir");
    if (!folder.IsEmpty()) m_tokens["{USER_DIR}"] = folder;
  }
  SetSourceTokens();
  SetUserTokens();
}

void CSetupData::SetSourceTokens() {
  CString source = GetRunDir();
  readValue(HKEY_LOCAL_MACHINE, versionKey, "SourceDir", source);
  m_tokens["{SRC_DIR}"] = source;
  m_tokens["{MEDIA_DIR}"] = source;
  // The same script installs from both, since an undo takes up the one of the medium.
  m_tokens["{FILES_DIR}"] = pathJoin(source, "ACCESS");
  CString installed = GetInstallDir();
  if (IsUpdateMode() && !installed.IsEmpty()) {
    CString component = GetComponentRegKey();
    m_tokens["{SRC_DIR}"] = QvaPathAppend(installed, "Update");
    m_tokens["{FILES_DIR}"] = pathJoin(installed, PathCutPath(component));
  }
}

void CSetupData::SetUserTokens() {
  CProfile profile;
  if (profile.Load(CProfileReg::GetDefaultProfileName()) != 0) return;
  for (const AccountToken& known : accountTokens) {
    const CString value = std::visit(AccountValue{profile}, known.value);
    if (!value.IsEmpty()) m_tokens[known.token] = value;
  }
}

// --- Folders, theme, component ---

CString CSetupData::GetUserDir() {
  CString folder = Token("{USER_DIR}");
  if (folder.IsEmpty() && readValue(HKEY_LOCAL_MACHINE, GetComponentRegKey(), "UserDir", folder)) {
    m_tokens["{USER_DIR}"] = folder;
  }
  return folder;
}

CString CSetupData::GetSetupCfgPath() const {
  CString path = GetInstallDir();
  if (path.IsEmpty()) path = GetRunDir();
  return QvaPathAppend(path, "SETUP.CFG");
}

void CSetupData::SetInstallDir(const char* folder) {
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "InstallDir", CString(folder));
  m_tokens["{INSTALL_DIR}"] = folder;
}

void CSetupData::SetSourceDir(const char* folder) {
  if (!folder || !*folder) return;
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "SourceDir", CString(folder));
  m_tokens["{SRC_DIR}"] = folder;
}

void CSetupData::SetUserDir(const char* folder) {
  const CString component = GetComponentRegKey();
  if (folder && *folder) {
    if (!component.IsEmpty()) {
      noteValue(HKEY_LOCAL_MACHINE, component, "UserDir", CString(folder));
    }
    m_tokens["{USER_DIR}"] = folder;
    return;
  }
  if (!component.IsEmpty()) deleteValue(HKEY_LOCAL_MACHINE, component, "UserDir");
  m_tokens.RemoveKey("{USER_DIR}");
}

void CSetupData::SetTheme(const char* file) {
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "Theme", CString(file));
  m_tokens["{THEME_DLL}"] = file;
}

void CSetupData::SetComponentRegKey(const char* key) { m_tokens["{COMPONENT_REGKEY}"] = key; }

// --- Progress of an installation ---

WORD CSetupData::GetMajorStatus(WORD* out) {
  const WORD status = HIWORD(readNumber(versionKey, "Status"));
  if (out) *out = status;
  return status;
}

WORD CSetupData::GetMinorStatus(WORD* out) {
  const WORD status = LOWORD(readNumber(versionKey, "Status"));
  if (out) *out = status;
  return status;
}

int CSetupData::SetMajorStatus(WORD major) {
  return writeValue(HKEY_LOCAL_MACHINE, versionKey, "Status", static_cast<DWORD>(major) << 16);
}

int CSetupData::SetMinorStatus(WORD minor) {
  CRegistryTransaction change;
  return writeValue(HKEY_LOCAL_MACHINE, versionKey, "Status",
                    static_cast<DWORD>(GetMajorStatus()) << 16 | minor) &&
         change.commit() == ERROR_SUCCESS;
}

DWORD CSetupData::GetRebootFlag() { return readNumber(versionKey, "Reboot"); }

int CSetupData::SetRebootFlag(DWORD flag) {
  return writeValue(HKEY_LOCAL_MACHINE, versionKey, "Reboot", flag);
}

DWORD CSetupData::GetPreinstallRebootFlag() { return readNumber(versionKey, "PreinstRebootFlag"); }

void CSetupData::SetPreinstallRebootFlag(int flag) {
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "PreinstRebootFlag", flag);
}

UINT CSetupData::GetSetupAction() {
  if (m_dwSetupAction == 0xFFFFFFFF) {
    m_dwSetupAction = readNumber(versionKey, "SetupCommand", m_dwSetupAction);
  }
  return m_dwSetupAction;
}

void CSetupData::SetSetupAction(DWORD action) {
  m_dwSetupAction = action;
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "SetupCommand", action);
}

int CSetupData::IsCustomSetupMode() {
  if (m_nCustomSetupMode != -1) return m_nCustomSetupMode;
  CRegistry registry;
  if (!openKey(registry, HKEY_LOCAL_MACHINE, versionKey)) return m_nCustomSetupMode;
  return registry.GetValue("SetupType", m_nCustomSetupMode) ? m_nCustomSetupMode : TRUE;
}

void CSetupData::SetCustomSetupMode(int mode) {
  m_nCustomSetupMode = mode;
  noteValue(HKEY_LOCAL_MACHINE, versionKey, "SetupType", mode);
}

// --- What is installed ---

int CSetupData::IsComponentInstalled(const char* name) {
  const CString component = name && *name ? CString(name) : ownComponent();
  return !component.IsEmpty() && readNumber(componentKey(component), "Installed") != 0;
}

int CSetupData::SetComponentInstalled(const char* name, int installed) {
  const CString component = name;
  if (component.IsEmpty()) return FALSE;
  if (installed) {
    return writeValue(HKEY_LOCAL_MACHINE, componentKey(component), "Installed", installed);
  }
  CRegistry registry;
  return openKey(registry, HKEY_LOCAL_MACHINE, componentKey(component)) &&
         registry.SetValue("Installed", 0);
}

void CSetupData::DeleteOldStartMenuShortcuts() {
  for (LPCSTR name : {"E-Mail.lnk", "Web Browser.lnk"}) {
    CString path = Token("{PROGRAMS}");
    QvaPathAppend(path, "Quorvanta 5.0");
    QvaPathAppend(path, name);
    if (FileExists(path)) DeleteFile(path);
  }
}

void CSetupData::CreatePrevRegFile() {
  if (!IsQ5browserDefault()) {
    CStringArray keys;
    for (LPCSTR scheme : {"gopher", "ftp", "http", "https"}) addKeys(keys, scheme, openKeys);
    for (LPCSTR key : {"InternetShortcut\\DefaultIcon", ".htm", ".html"}) {
      keys.Add(CString("Software\\CLASSES\\") + key);
    }
    for (LPCSTR type : {"htmlfile", "mhtmlfile"}) addKeys(keys, type, openNewKeys);
    CreateDefBrowserReg("PrevBrowser.reg", keys);
  }
  if (!IsQ5mailclientDefault()) {
    CStringArray keys;
    keys.Add(CString("Software\\Clients\\Mail"));
    addKeys(keys, "mailto", openKeys);
    CreateDefBrowserReg("PrevMailClnt.reg", keys);
  }
}
