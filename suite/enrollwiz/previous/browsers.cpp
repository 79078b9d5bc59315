/*
 * Sets up other browsers by running a script for each through the install engine.
 * ReconfigureBrowsers goes through a fixed table and takes the rows whose kind is wanted, whose
 * version is found in the registry and whose script lies in the install folder. If asked to, it
 * lets the member decide on each one.
 */
#include "suite/enrollwiz/previous/browsers.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/previous/install_engine.h"

namespace {

struct Browser {
  const char* name;
  const char* script;
  DWORD kind;
  const char* key;
  const char* value;
  std::initializer_list<const char*> versions;  // how they begin

  // Compares only beginnings: "4.72" matches "4.7", and "4.08" matches "4.0".
  bool IsInstalled() const {
    const CString version = basekit::readText(HKEY_LOCAL_MACHINE, key, value);
    return std::ranges::any_of(versions, [&](const CString& beginning) {
      return version.Left(beginning.GetLength()) == beginning;
    });
  }
};

constexpr char netscapeKey[] = "Software\\Netscape\\Netscape Navigator";
// Both Communicator rows read the same registry value. Their beginnings must not overlap, or two
// scripts would run for one browser.
const Browser browsers[] = {{"Internet Explorer",
                             "reconfigie50.cfg",
                             selectInternetExplorer,
                             "Software\\Microsoft\\Internet Explorer",
                             "Version",
                             {"5"}},
                            {"Netscape Communicator",
                             "reconfigns45.cfg",
                             selectNetscape,
                             netscapeKey,
                             "CurrentVersion",
                             {"4.5", "4.6", "4.7"}},
                            {"Netscape Communicator",
                             "reconfigns40.cfg",
                             selectNetscape,
                             netscapeKey,
                             "CurrentVersion",
                             {"4.0"}}};

bool userAgrees(const Browser& browser) {
  CString question;
  question.Format("Would you like to configure %s for your Quorvanta Account?", browser.name);
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  // Only a pointer is stored, so the question must outlive the message box.
  box.lpszText = question;
  box.lpszCaption = "Browser Configuration";
  box.uType = MB_YESNO | MB_ICONQUESTION;
  box.lpszHelpFile = "QUORVANTA.HLP";
  return EMessageBoxEx(&box) == IDYES;
}

}  // namespace

bool enrollwiz::ReconfigureBrowsers(bool ask, DWORD kinds) {
  const InstallEngine engine;
  if (!engine) return false;
  for (const Browser& browser : browsers) {
    CString script = GetInstallDir();
    QvaPathAppend(script, browser.script);
    // Tested before the question, so that the member is asked only about browsers that can be set
    // up.
    if (!(browser.kind & kinds) || !browser.IsInstalled() || !FileExists(script)) continue;
    if (ask && !userAgrees(browser)) continue;
    engine.Install(HWND(), script, 0);
  }
  // True even if no browser matched, the member declined or a script failed.
  return true;
}
