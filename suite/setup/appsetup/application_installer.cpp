/*
 * Installs the selected applications from front to back and keeps the registry in step, so that a
 * restart can resume the run. Install notes them all as pending, then lets InstallOne handle one
 * at a time; the Outcome it gets from there, from Installed or from Failed, decides how the loop
 * moves. The index is shared by reference, because Failed may push it past a basket.
 */
#include "suite/setup/appsetup/application_installer.h"

#include "suite/basekit/basekit.h"
#include "suite/setup/appsetup/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/skinframe/skinframe.h"

static constexpr char launcherValue[] = "LAUNCHER.EXE";

bool isApplicationInstalled(CSetupCfg& script) {
  return CSetupData::IsComponentInstalled(script.GetTitle()) ||
         CSetupData::IsComponentInstalled(script.GetUniqueName());
}

ApplicationInstaller::ApplicationInstaller(CWnd* parent, bool settingUp, bool normalMode)
    : m_pParent(parent), m_bSettingUp(settingUp), m_bNormalMode(normalMode) {}

int ApplicationInstaller::Ask(const CString& text, UINT type) const {
  CString title;
  return ::EMessageBox(m_pParent, text, GetApplicationTitle(title, nullptr), type);
}

void ApplicationInstaller::RegisterNextStart() {
  CString program = m_setup.GetRunDir();
  QvaPathAppend(program, m_bSettingUp ? "_SETUP.EXE" : "LAUNCHER.EXE");
  if (m_bSettingUp) {
    SetAutoRun(nullptr, program, "/C");
  } else {
    // The launcher has a value name of its own, apart from the setup program's entry.
    SetAutoRun(launcherValue, program, "2");
    m_setup.SetMajorStatus(6);
  }
}

// Clears both autostart entries, whichever of them RegisterNextStart made.
void ApplicationInstaller::ForgetNextStart() {
  PendingApplications::End();
  ResetAutoRun();
  ResetAutoRun(launcherValue);
}

// Notes an optional application, whose check state is 0, as 1, because StateOf reads 0 as not
// pending. Entries that exist already are left alone, since they may carry the mark of an earlier
// try.
void ApplicationInstaller::Install(const Applications& selection) {
  // Comes before the first installer runs, as that may restart the computer itself.
  RegisterNextStart();
  // A restart after the first one must not forget the others.
  for (const CCapsuleEntry& each : selection)
    if (!PendingApplications::StateOf(each.GetName()))
      PendingApplications::Add(each.GetName(), std::max<DWORD>(each.GetCheckState(), 1));
  bool skipsVisible = false;
  for (std::size_t index = 0; index < selection.size();) {
    // After skipRest the visible applications are only crossed off, while the invisible ones are
    // still installed.
    if (skipsVisible && selection[index].GetVisible()) {
      PendingApplications::Done(selection[index++].GetName());
      continue;
    }
    const Outcome outcome = InstallOne(selection, index);
    // Returns without ForgetNextStart: the autostart entry and the pending applications must
    // outlive the restart.
    if (outcome == Outcome::restarting) return;
    if (outcome == Outcome::end) break;
    if (outcome == Outcome::skipRest) skipsVisible = true;
    if (outcome != Outcome::again) ++index;
  }
  ForgetNextStart();
  if (m_pParent) m_pParent->SetForegroundWindow();
}

ApplicationInstaller::Outcome ApplicationInstaller::InstallOne(const Applications& selection,
                                                               std::size_t& index) {
  const CCapsuleEntry& application = selection[index];
  CSetupCfg script;
  script.SetFile(application.GetScript());
  // Has to be found out before the installation, which may change the answer; it decides whether a
  // failure is cleaned up.
  const bool wasInstalled = isApplicationInstalled(script);
  if (!m_bSettingUp && !m_bNormalMode && !application.GetCheckState() &&
      !application.GetInBasket()) {
    CString text;
    text.Format(IDS_REINSTALL, application.GetDisplayName());
    const int answer = Ask(text, MB_YESNOCANCEL | MB_ICONEXCLAMATION);
    if (answer != IDYES) {
      PendingApplications::Done(application.GetName());
      // No passes over this application, Cancel ends the whole run.
      return answer == IDNO ? Outcome::next : Outcome::end;
    }
  }
  // Marks the try before the installer gets control. Done follows as soon as it returns, with
  // success or not, so the mark only stays when the run is broken off in between.
  PendingApplications::Try(application.GetName());
  const int result = ::Install(m_pParent ? m_pParent->m_hWnd : HWND(), application.GetScript(),
                               installInteractive, nullptr);
  PendingApplications::Done(application.GetName());
  if (result == 0) return Installed(application, script);
  // What worked before stays when its new installation is given up.
  if (!wasInstalled) Uninstall(HWND(), application.GetScript(), TRUE);
  // An invisible application fails without a message, since the user never saw it offered.
  return application.GetVisible() ? Failed(selection, index, result) : Outcome::next;
}

ApplicationInstaller::Outcome ApplicationInstaller::Installed(const CCapsuleEntry& application,
                                                              const CSetupCfg& script) {
  // Recorded under the unique name, one of the two that isApplicationInstalled looks up, and with
  // at least 1.
  m_setup.SetComponentInstalled(script.GetUniqueName(),
                                std::max<int>(application.GetCheckState(), 1));
  const DWORD restart = CSetupData::GetRebootFlag();
  if (restart != 2 && restart != 3) return Outcome::next;
  CString title;
  if (!RestartMessage(m_pParent, GetApplicationTitle(title, nullptr), "Quorvanta 5.0",
                      restart == 2)) {
    // Puts off the restart: 1 is neither 2 nor 3, so the next application asks again only if the
    // flag has been raised anew.
    CSetupData::SetRebootFlag(1);
    return Outcome::next;
  }
  // Cleared before Windows exits, so that the resumed run doesn't find the old request.
  CSetupData::SetRebootFlag(0);
  m_setup.SetMajorStatus(0);
  QVAExitWindowsEx(2);
  return Outcome::restarting;
}

// Finds the next application behind the failed one's basket and lets the user choose. If entry 2
// fails and 3 and 4 are its basket, next is 5; index becomes 4, and the loop in Install adds the
// last step.
ApplicationInstaller::Outcome ApplicationInstaller::Failed(const Applications& selection,
                                                           std::size_t& index, int result) {
  const std::size_t failed = index;
  const CString name = selection[failed].GetDisplayName();
  std::size_t next = failed + 1;
  while (next < selection.size() && selection[next].GetInBasket()) ++next;
  const bool asksForNext = next < selection.size() && selection[next].GetVisible();
  CString text;
  text.Format(IDS_FAILED, name.GetString());
  // A negative result can be retried. Ignore is offered only if a visible application follows;
  // Abort and Cancel end the run.
  if (result < 0) {
    const int answer =
        Ask(text, MB_ICONSTOP | (asksForNext ? MB_ABORTRETRYIGNORE : MB_RETRYCANCEL));
    if (answer == IDRETRY) return Outcome::again;
    if (answer != IDIGNORE) return Outcome::end;
    index = next - 1;
    return Outcome::next;
  }
  if (!asksForNext) {
    // Tells of the failure only when nothing at all follows.
    if (next == selection.size()) Ask(text, MB_ICONSTOP);
    return Outcome::next;
  }
  index = next - 1;
  text.Format(IDS_NEXT_APPLICATION, name.GetString());
  return Ask(text, MB_YESNO | MB_ICONQUESTION) == IDYES ? Outcome::next : Outcome::skipRest;
}
