#include "suite/basekit/registry/settings.h"

#include "platform/com/guid.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

constexpr char defaultTheme[] = "SK001.DLL";
constexpr char defaultTollFree[] = "800,877,888";
constexpr char progressKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\ProgressCLSID";
constexpr char previousGenerationKey[] = "SOFTWARE\\Quorvanta Network\\OpenHarbour";

void writeNumber(LPCSTR name, int value) { noteValue(HKEY_LOCAL_MACHINE, versionKey, name, value); }

int readNumber(LPCSTR name) { return static_cast<int>(basekit::readNumber(versionKey, name)); }

bool readSwitch(LPCSTR name, DWORD fallback) {
  readValue(HKEY_LOCAL_MACHINE, versionKey, name, fallback, CRegistry::permissionQueryValue);
  return fallback != 0;
}

CString fileNameOf(HINSTANCE module) {
  char path[MAX_PATH] = "";
  GetModuleFileName(module, path, sizeof path);
  CString name = path;
  PathCutPath(name);
  return name;
}

}  // namespace

// --- Switches and modes ---

void SetOfflineMode(int on) { writeNumber("Offline", on); }
int GetOfflineMode() { return readNumber("Offline"); }
DWORD GetDebugLevel() { return basekit::readNumber(versionKey, "DebugLevel"); }
int GetByPassDialing() { return readNumber("ByPassDialing"); }

int GetAutoPlay() { return readSwitch("AutoPlayMedia", TRUE); }
LONG SetAutoPlay(int on) {
  writeNumber("AutoPlayMedia", on);
  return 0;
}
int GetDisableMedia() { return readSwitch("DisableMedia", FALSE); }
LONG SetDisableMedia(int on) {
  writeNumber("DisableMedia", on);
  return 0;
}

void SetSetupMode(int on) { writeNumber("SetupMode", on); }
int IsSetupMode() { return readNumber("SetupMode"); }
void SetUpdateMode(int on) { writeNumber("UpdateMode", on); }
int IsUpdateMode() { return readNumber("UpdateMode"); }
void SetChannelUpdateMode(int on) { writeNumber("ChannelUpdateMode", on); }
int IsChannelUpdateMode() { return readNumber("ChannelUpdateMode"); }
void SetSetupCfgProcessed(int on) { writeNumber("SetupCfgDone", on); }
int IsSetupCfgProcessed() { return readNumber("SetupCfgDone"); }

// --- Folders and theme ---

CString GetInstallDir() { return readText(HKEY_LOCAL_MACHINE, versionKey, "InstallDir"); }

CString GetProfileDir(const char* profile) {
  if (!profile) return CString();
  CString folder = GetInstallDir();
  if (folder.IsEmpty()) GetModulePath(folder);
  QvaPathAppend(folder, profile);
  return folder;
}

CString GetCurrentTheme() {
  CString file = defaultTheme;
  readValue(HKEY_LOCAL_MACHINE, dialerKey, "Theme", file);
  return file;
}

LONG SetCurrentTheme(CString& file) {
  return !writeValue(HKEY_LOCAL_MACHINE, dialerKey, "Theme", file);
}

// --- The installed suite ---

CString GetInstalledProductString() { return readText(HKEY_LOCAL_MACHINE, suiteKey, "Version"); }

DWORD GetQuorvantaInstalledVer() {
  CString version;
  if (readValue(HKEY_LOCAL_MACHINE, suiteKey, "Version", version)) {
    const int dot = version.Find('.');
    const int minor = dot < 0 ? 0 : std::atoi(version.Mid(dot + 1));
    return static_cast<DWORD>(MAKELONG(minor, std::atoi(version)));
  }
  CRegistry registry;
  return openKey(registry, HKEY_CURRENT_USER, previousGenerationKey) ? 0x20000 : 0;
}

// --- The progress display of each program ---

int SetProgressCLSID(const GUID& clsid) {
  if (clsid == GUID{}) return FALSE;
  return writeValue(HKEY_LOCAL_MACHINE, progressKey, fileNameOf(AfxGetInstanceHandle()),
                    CString(platform::guidText(clsid)));
}

GUID GetProgressCLSID() {
  CRegistry registry;
  CString text;
  GUID clsid{};
  if (createKey(registry, HKEY_LOCAL_MACHINE, progressKey) &&
      registry.GetValue(fileNameOf(nullptr), text)) {
    platform::parseGuid(text.view(), clsid);
  }
  return clsid;
}

// --- Toll-free prefixes ---

void GetTollFreeList(CStringArray& prefixes) {
  CRegistry registry;
  CString text;
  if (createKey(registry, HKEY_LOCAL_MACHINE, dialerKey)) registry.GetValue("TollFree", text);
  if (text.IsEmpty()) text = defaultTollFree;
  constexpr char separators[] = " ,.:;|-+=*!";
  for (text.TrimLeft(separators); !text.IsEmpty(); text.TrimLeft(separators)) {
    const CString prefix = text.SpanExcluding(separators);
    prefixes.Add(prefix);
    text = text.Mid(prefix.GetLength());
  }
}

BOOL IsTollFree(const char* prefix) {
  const CString wanted = prefix;
  if (wanted.IsEmpty() || wanted.SpanIncluding("0123456789") != wanted) return FALSE;
  CStringArray prefixes;
  GetTollFreeList(prefixes);
  for (int i = 0; i < prefixes.GetSize(); ++i) {
    if (prefixes.GetAt(i) == wanted) return TRUE;
  }
  return FALSE;
}
