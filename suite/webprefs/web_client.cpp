// The chosen browser: its name, its place in the system, and its start.
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/application_registration.h"
#include "suite/prefskit/default_program.h"
#include "suite/prefskit/document_component.h"
#include "suite/profilestore/profile.h"
#include "suite/webprefs/browser.h"
#include "suite/webprefs/component_ids.h"
#include "suite/webprefs/resource.h"

using namespace prefskit;

namespace {

constexpr char ownBrowser[] = "Quorvanta Browser";
constexpr char explorer[] = "Internet Explorer";
constexpr char netscape[] = "Netscape";
constexpr char currentDefault[] = "Current Default Browser";
constexpr char otherBrowser[] = "* Other Browser";

constexpr char httpCommandKey[] = "SOFTWARE\\Classes\\http\\shell\\open\\command";
// Another firm's program, which adapts that browser to the provider.
constexpr char adaptingProgram[] = "BROWSERLS.EXE";

struct KnownBrowser {
  LPCSTR file;
  LPCSTR name;
};
constexpr KnownBrowser knownBrowsers[] = {
    {"IEXPLORE.EXE", explorer}, {"NETSCAPE.EXE", netscape}, {"BROWSER.EXE", ownBrowser}};

LPCSTR browserIn(CString command) {
  command.MakeUpper();
  for (const KnownBrowser& known : knownBrowsers)
    if (command.Find(known.file) >= 0) return known.name;
  return nullptr;
}

// A browser with what its pages in files need too.
struct BrowserHandler {
  AddressHandler addresses;
  LPCSTR fileClass;
  CString fileIcon;
};

BrowserHandler explorerHandler() {
  char systemFolder[MAX_PATH] = {};
  GetSystemDirectory(systemFolder, sizeof systemFolder);
  const CString program = GetAppPath("IEXPLORE.EXE");
  return {{quoted(program) + " -nohome", "\"%1\",,-1,0,,,,", "IExplore", "WWW_OpenURL",
           CString(systemFolder) + "\\url.dll,0"},
          "http",
          program + ",1"};
}

BrowserHandler netscapeHandler() {
  const CString program = GetAppPath("NETSCAPE.EXE");
  return {{program + " -h \"%1\"", "%1", "NSShell", "WWW_OpenURL", program + ",0"},
          "NetscapeMarkup",
          program + ",1"};
}

void registerBrowser(const BrowserHandler& browser) {
  for (const LPCSTR protocol : {"http", "https", "ftp", "gopher"})
    registerHandler(protocol, browser.addresses);
  CApplicationRegistration("InternetShortcut").SetDefaultIcon(browser.addresses.icon);
  // Without a class of its own pages in files stay with the browser that they had.
  if (*browser.fileClass) {
    for (const LPCSTR extension : {".htm", ".html", ".mht", ".mhtml"}) {
      CApplicationRegistration registration(extension);
      registration.SetValue("", browser.fileClass);
      registration.SetDefaultIcon(browser.fileIcon);
    }
  }
  announceAssociations();
}

bool openAddress(const CString& address) {
  constexpr UINT failures = 32;
  return static_cast<UINT>(
             ShellExecute(nullptr, "open", address, nullptr, nullptr, SW_SHOWNORMAL)) > failures;
}

void adaptTo(const CString& client) {
  if (client != explorer && client != netscape) return;
  CString arguments = "/S";
  if (IsWin98()) arguments += " /98";
  CreateTAProcess(adaptingProgram, arguments + (client == explorer ? " /IE" : " /NS"));
}

}  // namespace

CString GetQuorvantaBrowser() { return suiteCommand("BrowserClient"); }

void CBrowser::SetClient(int client) {
  m_choices.client = client == 0 ? ownBrowser : client == 2 ? otherBrowser : currentDefault;
}

CString CBrowser::GetClient(int stored) const {
  if (stored || m_choices.client != currentDefault) return m_choices.client;
  const LPCSTR known = browserIn(GetDefaultBrowser());
  return known ? CString(known) : m_choices.client;
}

BOOL CBrowser::IsQuorvantaClientUsed() const { return GetClient(FALSE) == ownBrowser; }

const char* CBrowser::GetDefaultBrowserName() {
  return browserIn(
      basekit::readText(HKEY_LOCAL_MACHINE, httpCommandKey, "", CRegistry::permissionRead));
}

LONG CBrowser::ApplySettings(DWORD flags, const char* url) {
  if (m_strName.IsEmpty()) return profileFailed;
  adaptTo(m_choices.client);
  if (!wasMadeDefault("http", GetChoice())) MakeDefaultBrowser();
  const bool wanted = (m_choices.launch && !(flags & dontLaunch)) || (flags & launchAlways);
  if (wanted && !LaunchDefaultBrowser(url)) {
    CString text;
    text.LoadString(IDS_CANNOT_LAUNCH);
    ::MessageBox(nullptr, text, "Quorvanta", MB_OK | MB_ICONWARNING);
  }
  return 0;
}

CString CBrowser::GetChoice() const {
  return m_choices.client == otherBrowser ? m_choices.otherClientPath : m_choices.client;
}

void CBrowser::MakeDefaultBrowser() {
  noteMadeDefault("http", GetChoice());
  if (IsQuorvantaClientUsed()) {
    const CString command = GetQuorvantaBrowser();
    if (!command.IsEmpty())
      DocumentComponent(browserComponent).call<LPCSTR>("SetDefaultBrowser", command);
  } else if (m_choices.client == explorer) {
    registerBrowser(explorerHandler());
  } else if (m_choices.client == netscape) {
    registerBrowser(netscapeHandler());
  } else if (m_choices.client == otherBrowser) {
    registerBrowser({{m_choices.otherClientPath, "", "", "", ""}, "", ""});
  }
}

BOOL CBrowser::LaunchDefaultBrowser(const char* url) {
  CString arguments = url && *url ? quotedAddress(url) : CString();
  CString program;
  if (IsQuorvantaClientUsed()) {
    program = programOf(GetQuorvantaBrowser());
  } else if (m_choices.client == explorer) {
    program = GetAppPath("IEXPLORE.EXE");
  } else if (m_choices.client == netscape) {
    program = GetAppPath("NETSCAPE.EXE");
  } else {
    program = programOf(m_choices.client == otherBrowser ? m_choices.otherClientPath
                                                         : GetDefaultBrowser());
    // It may be one of the host's, which opens addresses only.
    if (program.IsEmpty() && m_choices.client == currentDefault)
      return openAddress(url && *url ? CString(url) : GetHomePage());
  }
  const LPCSTR known = browserIn(program);
  if (known && !strcmp(known, ownBrowser)) arguments = "/F " + arguments;
  return startProgram(program, arguments);
}
