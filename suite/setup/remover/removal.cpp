/*
 * Runs one uninstallation from the first question to the restart. For a single component only its
 * script goes through the engine. For the suite, programs are closed first, then the removal is
 * noted in the registry and a copy of the program is set to run at the next start; after that go
 * the traces, the components' scripts, the suite's own script and finally the settings. That note
 * is what lets a later run see that it continues a broken-off removal and needs no questions.
 */
#include "suite/setup/remover/removal.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/framework/framework.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/programs/programs.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/windows_system.h"
#include "suite/setup/remover/removal_steps.h"
#include "suite/setup/remover/resource.h"
#include "suite/setup/remover/suite_traces.h"

namespace {

constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";
constexpr LPCSTR programs[] = {"Q50_ProfileMgr_Mutex",  "Q50_Setup_Mutex",
                               "Q50_StopAutoRun_Mutex", "OH_Browser_Mutex",
                               "Q50_SupWiz_Mutex",      "Q50_Toolbar_Mutex",
                               "Q50_ConnMngr_Mutex",    "Q50_patchtray_Mutex",
                               "Q50_Undo_Mutex",        "Q50_Update_In_Prog_Mutex"};
// Installed without being registered as components.
constexpr LPCSTR scripts[] = {"PHONES.CFG",   "PATCHTRAY.CFG", "SWIFTWAY.CFG", "BROWSER.CFG",
                              "PAGEHOLD.CFG", "HELPERAPP.CFG", "QVABONUS.CFG"};

bool isSuiteScript(const CString& script) {
  // MakeUpper changes the string in place, hence the copy.
  return CString(script).MakeUpper().Find("SETUP.CFG") >= 0;
}

// These start at log-on, and hold their mutex only a little later.
constexpr LPCSTR startedByWindows[] = {"dialhub.exe", "patchtray.exe", "dockbar.exe"};

bool anyProgramRuns() {
  return std::ranges::any_of(programs, basekit::isHeld) ||
         std::ranges::any_of(startedByWindows, IsProcessRunning);
}

// Each component's key gives the folder in UserDir and the file name in its default value; a key
// that lacks either is passed over. The list is complete before the first script runs, so keys
// that disappear meanwhile don't disturb the walk.
std::vector<CString> registeredScripts() {
  std::vector<CString> found;
  CRegistry components;
  if (!basekit::openKey(components, HKEY_LOCAL_MACHINE, componentsKey)) return found;
  for (const CString& name : basekit::subkeysOf(components)) {
    const CString key = CString(componentsKey) + "\\" + name;
    CString path = basekit::readText(HKEY_LOCAL_MACHINE, key, "UserDir");
    const CString file = basekit::readText(HKEY_LOCAL_MACHINE, key, "");
    if (!path.IsEmpty() && !file.IsEmpty()) found.push_back(QvaPathAppend(path, file));
  }
  return found;
}

}  // namespace

// Title and install folder are read now because the script and the registry key that hold them are
// deleted on the way. The members are initialized in the order of their declaration, and m_goesOn
// needs m_isSuite before it.
Removal::Removal(const CString& script)
    : m_strScript(script),
      m_isSuite(isSuiteScript(script)),
      m_strTitle(removal::titleOf(script)),
      m_strInstallFolder(basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir")),
      m_goesOn(m_isSuite && removalUnderWay() != RemovalUnderWay::none),
      m_engine(LoadOHLibraryEx("stagerun.dll")) {
  m_engine.find("Uninstall", m_uninstall);
}

CString Removal::Text(int textId) const {
  CString text(MAKEINTRESOURCE(textId));
  text.Replace("%s", m_strTitle);
  return text;
}

int Removal::Say(int textId, int captionId, UINT type) const {
  return MessageBox(nullptr, Text(textId), Text(captionId), type);
}

bool Removal::Confirm(int textId, int captionId) const {
  return Say(textId, captionId, MB_YESNO | MB_ICONWARNING) == IDYES;
}

bool Removal::IsWanted() const {
  return (FileExists(m_strScript) || Confirm(IDS_LOG_MISSING, IDS_ERROR_TITLE)) &&
         Confirm(IDS_CONFIRM, IDS_TITLE);
}

void Removal::Run() {
  if (!m_goesOn && !IsWanted()) return;
  // A continued removal may find the engine deleted already. It goes on all the same, since
  // RemoveScript then just returns false and the settings can still go.
  if (!m_uninstall && !m_goesOn) {
    Say(IDS_NO_ENGINE, IDS_ERROR_TITLE, MB_OK | MB_ICONWARNING);
    return;
  }
  if (m_isSuite && !RemoveComponents()) return;
  // When the script fails in a first run, the user decides whether the rest goes anyway. On a no,
  // the suite's note and the entry for the next start are withdrawn, or Windows would continue the
  // removal unasked.
  if (!RemoveScript(m_strScript) && !m_goesOn && !Confirm(IDS_LOG_MISSING, IDS_ERROR_TITLE)) {
    if (m_isSuite) withdrawRemoval();
    return;
  }
  // Must come after the scripts: it deletes the key with the note of the removal, and without that
  // note an interrupted run wouldn't be continued.
  if (m_isSuite && !deleteSettings()) return;
  removal::forgetUninstallEntry(m_strTitle);
  Say(m_isSuite ? IDS_SUITE_REMOVED : IDS_COMPONENT_REMOVED, IDS_TITLE, MB_OK | MB_ICONINFORMATION);
  if (m_isSuite) QVAExitWindowsEx(EWX_REBOOT);
}

// Before anything is changed.
bool Removal::CloseSuite() const {
  // Five checks with pauses of 2 seconds make up to 10 seconds a round. The programs are asked to
  // end in rounds 0, 1 and 2, and round 3 gives up, after about 30 seconds at most. The user is
  // asked only once, and not at all if nothing runs.
  constexpr int rounds = 3, checks = 5;
  constexpr DWORD pause = 2000;
  for (int round = 0; anyProgramRuns(); ++round) {
    if (round == 0 && Say(IDS_PROGRAMS_RUN, IDS_TITLE, MB_OKCANCEL | MB_ICONWARNING) != IDOK)
      return false;
    if (round == rounds || !basekit::askProgramsToEnd()) {
      MessageBox(nullptr, Text(IDS_PROGRAMS_STAY), "Quorvanta 5.0 Uninstall",
                 MB_OK | MB_ICONINFORMATION);
      return false;
    }
    const CWaitCursor wait;
    for (int check = 0; check < checks && anyProgramRuns(); ++check) Sleep(pause);
  }
  return true;
}

// From here on the next start of Windows finishes what is broken off.
bool Removal::Begin() {
  // A continued removal keeps the choice about the profiles that was noted the first time.
  // Otherwise the question is whether to keep them, so No means that they go.
  RemovalUnderWay kind = removalUnderWay();
  if (!m_goesOn)
    kind = MessageBox(nullptr, Text(IDS_KEEP_PROFILES) + "\n\n" + Text(IDS_PROFILE_CONTENT),
                      "Quorvanta 5.0 Uninstall", MB_YESNO | MB_ICONQUESTION) == IDNO
               ? RemovalUnderWay::withProfiles
               : RemovalUnderWay::keepsProfiles;
  noteRemoval(kind);
  removal::goOnAfterRestart(m_strInstallFolder);
  return kind == RemovalUnderWay::withProfiles;
}

bool Removal::RemoveComponents() {
  if (!CloseSuite()) return false;
  if (Begin()) deleteProfileFolders(m_strInstallFolder);
  removeBranding();
  // Needs the .reg files in the install folder, so it comes before any script runs.
  restoreFormerPrograms(m_strInstallFolder);
  DeleteFile(basekit::windowsFolder() + "\\Start Menu\\Programs\\Quorvanta 5.0\\Chat.lnk");
  // The suite's own script is left to Run, which handles its failure. Failures of the components'
  // scripts don't stop the removal.
  for (const CString& script : registeredScripts())
    if (!isSuiteScript(script)) RemoveScript(script);
  CString folder = m_strScript;
  PathCutFileName(folder);
  for (const LPCSTR script : scripts) {
    // A fresh copy each time, because QvaPathAppend changes its first argument. Scripts that went
    // with the registered components are no longer there, and RemoveScript passes over them.
    CString path = folder;
    RemoveScript(QvaPathAppend(path, script));
  }
  return true;
}

// False also when there is no such script, or the engine has gone already.
bool Removal::RemoveScript(const CString& script) const {
  if (!m_uninstall || !FileExists(script)) return false;
  const CString title = removal::titleOf(script);  // the script may go too
  // The engine returns 0 for success. After a failure the entry in the list of installed programs
  // stays, so the user can try again.
  const bool isRemoved = m_uninstall(HWND(), script, TRUE) == 0;
  if (isRemoved) removal::forgetUninstallEntry(title);
  return isRemoved;
}
