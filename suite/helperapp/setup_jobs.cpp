#include "suite/helperapp/setup_jobs.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/helperapp/registry_names.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/dialogs/message_box.h"

namespace {

constexpr char netscapeKey[] = "SOFTWARE\\Netscape";
constexpr char protocolKey[] = "SOFTWARE\\Classes\\qvahelper";
constexpr char webDdeKey[] = "SOFTWARE\\CLASSES\\http\\shell\\open\\ddeexec\\Application";

bool keyExists(HKEY root, LPCSTR key) {
  CRegistry registry;
  return basekit::openKey(registry, root, key, CRegistry::permissionRead);
}

bool hasSecondKey(HKEY root, LPCSTR key) {
  CRegistry registry;
  CString name, unused;
  return basekit::openKey(registry, root, key) && registry.EnumerateKeys(1, name, unused);
}

// Which programs open web addresses and pages. Registering with another browser may change it, so
// afterwards everything is as it was, whatever kind of value stood there.
class KeptHandlers {
 public:
  KeptHandlers() {
    for (const LPCSTR protocol : {"gopher", "ftp", "http", "https"})
      for (const LPCSTR part : {"DefaultIcon", "shell\\open\\command", "shell\\open\\ddeexec",
                                "shell\\open\\ddeexec\\Application", "shell\\open\\ddeexec\\Topic"})
        Keep(CString("SOFTWARE\\CLASSES\\") + protocol + "\\" + part);
    for (const LPCSTR extension : {".htm", ".html"})
      Keep(CString("SOFTWARE\\CLASSES\\") + extension);
  }
  ~KeptHandlers() {
    for (const auto& [name, value] : m_values) {
      HKEY key;
      if (RegOpenKeyEx(HKEY_LOCAL_MACHINE, name, 0, KEY_ALL_ACCESS, &key) != ERROR_SUCCESS)
        continue;
      RegSetValueEx(key, "", 0, value.type, value.data.data(),
                    static_cast<DWORD>(value.data.size()));
      RegCloseKey(key);
    }
  }
  KeptHandlers(const KeptHandlers&) = delete;
  KeptHandlers& operator=(const KeptHandlers&) = delete;
  bool Has(const CString& key) const { return m_values.contains(key); }

 private:
  struct Value {
    DWORD type = REG_SZ;
    std::vector<BYTE> data{0};  // an empty text stands for none
  };
  void Keep(const CString& name) {
    HKEY key;
    if (RegOpenKeyEx(HKEY_LOCAL_MACHINE, name, 0, KEY_READ, &key) != ERROR_SUCCESS) return;
    Value value;
    DWORD size = 0;
    if (RegQueryValueEx(key, "", nullptr, &value.type, nullptr, &size) == ERROR_SUCCESS) {
      value.data.resize(size);
      RegQueryValueEx(key, "", nullptr, &value.type, value.data.data(), &size);
    }
    RegCloseKey(key);
    m_values[name] = value;
  }
  std::map<CString, Value> m_values;
};

void installNetscape6Component() {
  const CString root = CString(netscapeKey) + "\\Netscape 6";
  const CString version = machineText(root, "CurrentVersion");
  const CString folder = machineText(root + "\\" + version + "\\Main", "Install Directory");
  const CString own = GetHelperPath();
  constexpr char file[] = "nkqvahelper.dll";
  if (!folder.IsEmpty() && !own.IsEmpty())
    CopyFile(own + "\\" + file, folder + "components\\" + file, FALSE);
}

void registerWithNetscape() {
  DeleteNS6ComponentDotReg();
  installNetscape6Component();
  const bool isPresent = keyExists(HKEY_LOCAL_MACHINE, netscapeKey) ||
                         keyExists(HKEY_LOCAL_MACHINE,
                                   "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\App "
                                   "Paths\\Netscape.exe");
  std::optional<KeptHandlers> kept;
  if (isPresent) {
    kept.emplace();
    if (kept->Has(webDdeKey))
      basekit::noteValue(HKEY_LOCAL_MACHINE, webDdeKey, "", CString("NSShell"));
  }
  COleDispatchDriver registrar;
  if (!registrar.CreateDispatch("Netscape.Registry.1")) return;
  try {
    constexpr DISPID registerProtocol = 2;
    BOOL result = FALSE;
    registrar.InvokeHelper(registerProtocol, DISPATCH_METHOD, VT_BOOL, &result, nullptr,
                           "qvahelper", "Qvahelper.Application");
  } catch (CException* exception) {
    exception->Delete();
  }
}

void registerUrlProtocol() {
  CRegistry registry;
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, protocolKey)) return;
  registry.SetValue("", "URL:qvahelper Protocol");
  CByteArray flags;
  for (const BYTE byte : {2, 0, 0, 0}) flags.Add(byte);
  registry.SetValue("EditFlags", flags);
  registry.SetValue("URL Protocol", "");
  basekit::noteValue(HKEY_LOCAL_MACHINE, CString(protocolKey) + "\\DefaultIcon", "", CString());
  basekit::noteValue(HKEY_LOCAL_MACHINE, CString(protocolKey) + "\\shell\\open\\command", "",
                     QuoteCommandPath(GetHelperPath() + "\\helperapp.exe") + " \"%1\"");
}

void writeWebMailCookies() {
  const CString name = CProfile::GetDefault();
  CProfile profile;
  if (profile.Load(name) == 0)
    WriteCookies(profile.GetName(), !QvaCookieFound(profile.GetName(), TRUE), FALSE);
}

CString installFolder() {
  const CString folder = machineText(basekit::versionKey, "InstallDir");
  return folder.IsEmpty() ? machineText(basekit::suiteKey, "InstallDir") : folder;
}

CString uninstallCommand() {
  if (machineText(helperKey, "IntegratedAsPartOfOH").CompareNoCase("TRUE") == 0) {
    const CString folder = installFolder();
    CString program = folder + "\\remover.exe";
    if (!FileExists(program)) program = folder + "\\OHuninst.exe";
    return '"' + program + "\" /U" + folder + "\\helperapp.cfg";
  }
  CString program = basekit::windowsFolder();
  if (!program.IsEmpty()) QvaPathAppend(program, "IsUninst.exe");
  return '"' + program + "\" -y -f\"" + GetHelperPath() + "\\Uninst.isu\"";
}

}  // namespace

void runSetup(const CString& title) {
  if (hasSecondKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Netscape\\Netscape Navigator\\Users") ||
      hasSecondKey(HKEY_CURRENT_USER, "SOFTWARE\\Netscape\\Netscape Navigator\\biff\\users"))
    EMessageBox(nullptr,
                "If Netscape is installed on your computer and there is\nmore than one Netscape "
                "profile, you will be prompted to\nselect a profile. When the prompt appears, "
                "select your\nprofile and then click \"Start Communicator.\"",
                title, MB_OK | MB_ICONINFORMATION);
  registerWithNetscape();
  constexpr DWORD pause = 1000;
  Sleep(pause);
  writeWebMailCookies();
  registerUrlProtocol();
}

void runUninstall(const CString& title) {
  if (EMessageBox(nullptr, "Are you sure you want to completely remove the Qvahelper application?",
                  title, MB_YESNO | MB_ICONEXCLAMATION) != IDYES)
    return;
  RemoveQvaMailCookies();
  // Without an uninstaller the entry stays, for another try.
  if (StartProcess(uninstallCommand()))
    QVARegDeleteKey(HKEY_LOCAL_MACHINE,
                    "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Qvahelper");
}
