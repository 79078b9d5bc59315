// How a downloaded update is installed, now, later, or after a restart.
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"
#include "suite/update/patchcore/client/client_session.h"
#include "suite/update/patchcore/client/notices.h"
#include "suite/update/patchcore/dialogs/install_question.h"
#include "suite/update/patchcore/resource.h"
#include "suite/update/patchcore/update/channel_folder.h"
#include "suite/update/patchcore/update/channel_installation.h"

bool CUpdate::HasDownload() const {
  return ChannelFolder(m_channel.GetChannelDir()).HasDownload() ||
         !m_pNotices->GetRemoved().empty();
}

// --- The question ---

int CUpdate::AskToInstall() {
  const CSingleLock lock(&m_csInstallDlg, TRUE);
  if (CUpdateMng::IsUpdateManagerShutting()) return 0;
  return static_cast<int>(CInstallDlg(TextOf(IDS_INSTALL_NOW)).DoModal());
}

int CUpdate::Install(int) {
  SetSnooze(FALSE);
  switch (m_channel.IsInteractive() ? AskToInstall() : int{IDOK}) {
    case IDOK:
      return InstallPending();
    case IDC_REMIND_LATER:
      SetSnooze(TRUE);
      return FALSE;
    default:
      return FALSE;
  }
}

// It may have been damaged since it came.
bool CUpdate::InstallWaiting() {
  if (!HasDownload()) {
    SetSnooze(FALSE);
    SetNo(FALSE);
    return false;
  }
  return IsWhole(atOnce) && Install(atOnce);
}

void CUpdate::SetSnooze(int isSnoozing) {
  CRegistryTransaction change;
  WriteFlag("Snooze", isSnoozing);
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "SnoozeTime",
                     isSnoozing ? CTime::GetCurrentTime() : CTime(0));
  change.commitIfPossible();
}

// --- The installation ---

CString CUpdate::FindScript() const {
  CString name = m_channel.GetScript(), downloaded = m_channel.GetChannelDir();
  PathCutPath(name);
  if (!m_channel.GetSub().IsEmpty()) QvaPathAppend(downloaded, m_channel.GetSub());
  QvaPathAppend(downloaded, name);
  return FileExists(downloaded) ? downloaded : m_channel.GetScript();
}

// The restart helper takes them off its list, at the latest when Windows starts. While it writes
// the list, nobody else can read it.
static bool filesWaitForRestart() {
  const CString list = pathJoin(basekit::windowsFolder(), "bootfix.ini");
  if (!FileExists(list)) return false;
  try {
    const auto lines = platform::IniText(readFileContent(list).view()).lines("Rename");
    return std::ranges::any_of(lines, [](const auto& line) { return line.find('=') != line.npos; });
  } catch (CFileException* exception) {
    exception->Delete();
    return true;
  }
}

// What a restart or a crash broke off, or a program that didn't want to end. Nothing is finished as
// long as the former files are there.
bool CUpdate::FinishInstallation() {
  constexpr DWORD untilHelperIsDone = 2000;
  while (filesWaitForRestart() && IsProcessRunning("bootfix.exe"))
    if (!SleepUpdate(untilHelperIsDone)) return false;
  if (filesWaitForRestart()) {
    HandOverToRestart();
    return false;
  }
  const CChThread::LastAction mode = m_mode;
  SetMode(IsUndoing() ? CChThread::actionUndo : CChThread::actionInstall);
  const bool isInstalled = InstallPending();
  SetMode(mode);
  return isInstalled;
}

// Nothing new comes before that.
bool CUpdate::FinishEarlier() {
  if (CheckIfInstalling()) FinishInstallation();
  return !CheckIfInstalling();
}

bool CUpdate::InstallPending() {
  const CMutex updating(FALSE, updatingMutex);
  const Ending ending = InstallDownload();
  CloseNotice();
  if (ending == Ending::restarts) {
    HandOverToRestart();
    return false;
  }
  if (m_channel.IsInteractive()) CUpdateMng::StartKilledApps();
  m_manager.UpdateUI(UM_ACTION_DONE, static_cast<WPARAM>(m_nChannel), CChThread::actionInstall);
  if (ending != Ending::installed) return false;
  CSetupData().DeleteOldStartMenuShortcuts();
  if (m_channel.IsInteractive()) Say(TextOf(IDS_UPDATED), MB_ICONINFORMATION);
  return true;
}

// The user may have taken his time to answer. An installation that was broken off has moved some of
// the files, and nobody knows what the others have gone through.
bool CUpdate::IsComplete() {
  if (!Init()) return false;
  if (!CheckIfInstalling()) return CheckChannel(updateVerifies, IDS_CHECKING) == 0;
  if (CheckChannel(updateRefills, IDS_CHECKING) == 0) return true;
  if (m_pNotices->GetLast() == updateAnswerDamaged) FetchAnew();
  return false;
}

void CUpdate::FetchAnew() {
  CheckChannel(updateRepairs, IDS_REPAIRING);
  SetNo(FALSE);
  SetInstalling(FALSE);
  WriteScheduleTime(0);
}

// Whatever ends the program meanwhile, "Installing" makes the next start go on.
CUpdate::Ending CUpdate::InstallDownload() {
  const CSingleLock lock(&m_csUpdateInstall, TRUE);
  const bool isNew = ChannelFolder(m_channel.GetChannelDir()).HasDownload();
  if (isNew && !IsComplete()) return Ending::notInstalled;
  if (!CheckIfInstalling()) {
    CSetupData().SetMinorStatus(0);  // of an installation that was given up
    CRegistryTransaction change;
    WriteFlag("Undoing", m_mode == CChThread::actionUndo);
    SetUndoWanted(FALSE);
    SetInstalling(TRUE);
    change.commitIfPossible();
    if (!CheckIfInstalling()) {  // broken off, it would stay half done
      Fail(updateDiskFull);
      return Ending::notInstalled;
    }
  }
  FinishSession();
  SetState(channelInstalls);
  if (m_channel.IsInteractive()) ShowNotice(IDS_INSTALLING);
  const ChannelInstallation::Result result =
      ChannelInstallation(*this, m_manager).Run(FindScript(), GetRemoved());
  // Without a download this is what was left to do after the restart.
  const bool needsRestart =
      isNew && result != ChannelInstallation::programsStay && CSetupData::GetRebootFlag() != 0;
  if (result == ChannelInstallation::installed)
    Record(needsRestart);
  else if (result == ChannelInstallation::failed && !needsRestart && !IsUndoing())
    SetInstalling(FALSE);
  if (needsRestart) return Ending::restarts;
  return result == ChannelInstallation::installed ? Ending::installed : Ending::notInstalled;
}

void CUpdate::Record(BOOL needsRestart) {
  const bool isUndo = m_mode == CChThread::actionUndo;
  ChannelFolder(m_channel.GetChannelDir()).Clean();
  UpdateReg(m_mode);
  SetNo(FALSE);
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "Removed", CString());
  if (!needsRestart) SetInstalling(FALSE);
  SetCanUndo(!isUndo && Init() && m_pSession->CanUndo());
}

void CUpdate::UpdateReg(CChThread::LastAction action) {
  const CTime now = CTime::GetCurrentTime();
  const bool isUndo = action == CChThread::actionUndo;
  CRegistryTransaction change;
  if (!isUndo) basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "LastTime", now);
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "LastAction", DWORD{action});
  change.commitIfPossible();
  m_channel.ChangeStatus([=](CChThread::Status& status) {
    if (!isUndo) status.lastTime = now;
    status.lastAction = action;
  });
}

// Files in use are replaced by the restart helper, once this program has ended. It starts it again.
void CUpdate::HandOverToRestart() {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  CString folder, helper = GetModulePath(folder);
  if (!FileExists(QvaPathAppend(helper, "bootfix.EXE")))
    helper = pathJoin(basekit::windowsFolder(), "bootfix.EXE");
  CString arguments;
  arguments.Format("\"%s\" /C%s", program, m_channel.GetComponent());
  CreateOHProcess(helper, arguments);
  SetState(channelCancelled);
  BroadcastSystemMessage(BSF_POSTMESSAGE, nullptr, RegisterWindowMessage("OHExitNow"), 1, 0);
}
