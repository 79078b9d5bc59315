// Removes the suite's previous generation, or one of its components:
//   legacyremove /UC:\OPENHARB\SETUP.CFG
// With a folder in place of a script it removes what was left there until the restart.
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/next_start.h"
#include "suite/basekit/files/paths.h"
#include "suite/setup/legacyremove/old_suite.h"
#include "suite/setup/legacyremove/resource.h"
#include "suite/setup/remover/removal_steps.h"

namespace {

constexpr LPCSTR componentScripts[] = {"DIALER.CFG",  "TOOLBAR.CFG",  "OHSUPWIZ.CFG",
                                       "CONVERT.CFG", "BROWSRLS.CFG", "ACROREAD.CFG"};

class OldRemoval {
 public:
  explicit OldRemoval(const CString& script) : m_script(script), m_title(removal::titleOf(script)) {
    CString name = script;
    PathCutPath(name);
    m_isSuite = name.CompareNoCase("SETUP.CFG") == 0;
  }

  void run() const {
    if (!FileExists(m_script)) {
      say(IDS_LOG_ERROR, IDS_ERROR_TITLE, MB_ICONWARNING);
      return;
    }
    if (!undoScripts()) return;
    if (m_isSuite) forgetSuite();
    removal::forgetUninstallEntry(m_title);
    say(m_isSuite ? IDS_SUITE_REMOVED : IDS_COMPONENT_REMOVED, IDS_TITLE, MB_ICONINFORMATION);
  }

 private:
  CString text(int id) const {
    CString result(MAKEINTRESOURCE(id));
    result.Replace("%s", m_title);
    return result;
  }
  int say(int textId, int captionId, UINT type) const {
    return MessageBox(nullptr, text(textId), text(captionId), type);
  }

  // The library is needed no longer than that.
  bool undoScripts() const {
    const OldScriptLibrary library;
    if (!library) {
      say(IDS_NO_LIBRARY, IDS_ERROR_TITLE, MB_ICONWARNING);
      return false;
    }
    if (say(IDS_CONFIRM, IDS_TITLE, MB_YESNO | MB_ICONWARNING) != IDYES) return false;
    if (m_isSuite && !waitForPrograms()) return false;
    const bool componentsGone = !m_isSuite || undoComponents(library);
    if (library.Uninstall(m_script) && componentsGone) return true;
    say(IDS_LOG_ERROR, IDS_TITLE, MB_ICONWARNING);
    return false;
  }

  bool waitForPrograms() const {
    while (anyOldProgramRuns())
      if (MessageBox(nullptr, text(IDS_PROGRAMS_RUN), m_title, MB_OKCANCEL | MB_ICONINFORMATION) !=
          IDOK)
        return false;
    return true;
  }

  bool undoComponents(const OldScriptLibrary& library) const {
    bool allGone = true;
    for (const LPCSTR name : componentScripts) {
      CString script = m_script;
      PathCutFileName(script);
      QvaPathAppend(script, name);
      if (!FileExists(script)) continue;
      const CString title = removal::titleOf(script);
      if (library.Uninstall(script))
        removal::forgetUninstallEntry(title);
      else
        allGone = false;
    }
    return allGone;
  }

  static void forgetSuite() {
    const CString folder = oldInstallFolder();
    removal::goOnAfterRestart(folder);
    cleanOldFolder(folder);
    cleanOldSettings();
  }

  const CString m_script;
  const CString m_title;
  bool m_isSuite;
};

}  // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, LPSTR commandLine, int) {
  const CString path = removal::pathFrom(commandLine);
  if (path.IsEmpty() || path.GetLength() >= MAX_PATH) return 0;
  if (PathExists(path)) {
    cleanOldFolder(path);
    AddFileToWinInit(nullptr, removal::ownPath(), nextStartBySystem);
  } else {
    OldRemoval(path).run();
  }
  return 0;
}
