#include "suite/webpane/system/default_browser.h"

#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/skinframe.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

namespace {

constexpr char ddeApplication[] = "Browser";
constexpr char ownBrowser[] = "Quorvanta Browser";
constexpr char pageClass[] = "QuorvantaBrowser.Application";

CString pathOf(HINSTANCE module) {
  char path[MAX_PATH] = "";
  GetModuleFileName(module, path, sizeof path);
  return path;
}

bool registerCommand(CApplicationRegistration& type, const CString& command,
                     const char* printCommand) {
  return type.RegisterApplication(command, "[open(\"%1\")]", ddeApplication, "system",
                                  printCommand);
}

CString printCommand() {
  char system[MAX_PATH] = "";
  GetSystemDirectory(system, sizeof system);
  CString folder, command;
  CPathParser::MakePath(folder, basekit::windowsFolder(), "system");
  command.Format("%s\\rundll32.exe %s\\MSHTML.DLL,PrintHTML ", system, folder.GetString());
  return command + "\"%1\"";
}

bool isOpenedBy(const char* scheme, const CString& program) {
  CApplicationRegistration type(scheme);
  CString command = type.GetOpenCommand();
  command.MakeUpper();
  if (command.IsEmpty() || program.IsEmpty()) return type.IsApplicationRegistered(ddeApplication);
  return command.Find(program) >= 0;
}

}  // namespace

bool IsOwnShellDefaultBrowser() {
  CString program = pathOf(nullptr);
  program.MakeUpper();
  return isOpenedBy("http", program) && isOpenedBy("https", program);
}

void MakeDefaultBrowser(const char* program) {
  const CString command = (program && *program ? CString(program) : pathOf(nullptr)) + " \"%1\"";
  const CString icons = pathOf(platform::thisModule());
  const CString addressIcon = icons + ",5", pageIcon = icons + ",8";

  for (const char* const scheme : {"http", "https", "ftp", "gopher"}) {
    CApplicationRegistration type(scheme);
    registerCommand(type, command, nullptr);
    type.SetDefaultIcon(addressIcon);
  }
  CApplicationRegistration("InternetShortcut").SetDefaultIcon(addressIcon);

  CApplicationRegistration page(pageClass);
  page.SetValue("", textOf(IDS_PAGE_TYPE));
  registerCommand(page, command, printCommand());
  page.SetDefaultIcon(pageIcon);
  for (const auto& [extension, contentType] : {std::pair(".htm", "text/html"),
                                               {".html", "text/html"},
                                               {".mht", "message/rfc822"},
                                               {".mhtml", "message/rfc822"}}) {
    CApplicationRegistration type(extension);
    type.SetValue("", pageClass);
    type.SetValue("Content Type", contentType);
  }
  SHChangeNotify(SHCNE_ASSOCCHANGED, 0, nullptr, nullptr);

  CBrowser& settings = BrowserSettings();
  settings.SetClient(ownBrowser);
  // The settings show which one holds
  static_cast<void>(settings.SaveBrowserClient(CProfileReg::GetDefaultProfileName()));
}

void CheckDefaultBrowserAtStart() {
  if (IsOwnShellDefaultBrowser()) return;
  CAlwaysShowDlg question(IDD_DEFAULT_BROWSER, IDC_ALWAYS_CHECK, TRUE);
  const INT_PTR answer = question.DoModal();
  if (!question.GetAlwaysShow()) {
    BrowserSettings().SetCheckDefaultBrowser(FALSE);
    static_cast<void>(BrowserSettings().Save());  // else it is asked again
  }
  if (answer != IDCANCEL) MakeDefaultBrowser(nullptr);
}
