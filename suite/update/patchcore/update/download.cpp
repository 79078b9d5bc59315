// How an update comes to the channel's folder, and is checked there.
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/update/patchcore/client/account.h"
#include "suite/update/patchcore/client/client_session.h"
#include "suite/update/patchcore/client/notices.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/resource.h"
#include "suite/update/patchcore/update/update.h"

int CUpdate::Update() {
  if (!WaitUntilDue() || !FinishEarlier() || !Init()) return -1;
  if (GetNo() && MayUseConnection(scheduled)) {
    const int available = IsUpdateAvailable();
    if (available < 0) return -1;
    if (available > 0) DropOlderDownload();
  }
  return Download(scheduled) == 0 && ProcessUpdate(scheduled) ? 0 : -1;
}

// The user didn't want it, and there is a newer one now.
void CUpdate::DropOlderDownload() {
  m_pSession->Clean();
  m_pSession->Verify(updateRepairs);
  SetNo(FALSE);
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "Removed", CString());
}

void CUpdate::KeepRemoved() {
  CString names;
  for (const CString& name : m_pNotices->GetRemoved()) names += name + '|';
  if (!names.IsEmpty())
    basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "Removed", names);
}

std::vector<CString> CUpdate::GetRemoved() const {
  CStringArray names;
  StringToStringArray(basekit::readText(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "Removed"),
                      names, '|');
  std::vector<CString> removed;
  for (int i = 0; i < names.GetSize(); ++i)
    if (!names[i].IsEmpty()) removed.push_back(names[i]);
  return removed;
}

int CUpdate::Download(int mode) {
  constexpr DWORD minute = 60'000;
  for (;;) {
    WriteError(0);
    if (mode == scheduled)
      m_manager.UpdateUI(UM_UPDATE_STARTED, static_cast<WPARAM>(m_nChannel),
                         CChThread::actionUpdate);
    m_bMayTalk = mode == atOnce || m_bAgreed || GetOwner();
    if (!HasConnection(mode)) return -1;
    SetState(channelDownloads);
    const int available = IsUpdateAvailable();
    if (available <= 0) return available;
    if (!MayInstall() || !AgreesToDownload() || !IsEnoughDisk()) return -1;

    const int result = Fetch();
    if (result == updateDownloaded) return 0;
    if (result != updateLineTooBusy) {
      if (mode == scheduled && result == updateFailed) ConsiderFailure();
      return -1;
    }
    if (!SleepUpdate(m_schedule.GetPause() * minute)) return -1;
  }
}

// Who works offline wants nothing to happen by itself; "Update Now" is a wish of its own.
bool CUpdate::MayUseConnection(int mode) {
  return CUpdateMng::IsConnected() && (mode == atOnce || !GetOfflineMode());
}

bool CUpdate::HasConnection(int mode) {
  if (MayUseConnection(mode)) return true;
  SetState(channelWaits);
  if (mode == scheduled && (!m_bMayTalk || GetOfflineMode())) return WaitforConnection();
  Say(TextOf(IDS_NO_CONNECTION), MB_ICONINFORMATION);
  SetState(channelFailed);
  return false;
}

// Each channel for itself: one whose server doesn't answer, or whose box nobody answers, is no
// trouble of the others.
int CUpdate::IsUpdateAvailable() {
  if (IsTerminated()) return -1;
  if (GetOwner()) ShowNotice(IDS_LOOKING);
  const int available = m_pSession->IsUpdateAvailable();
  CloseNotice();
  if (available < 0) m_pNotices->TellWrongPassword();
  return available > 0 && IsOlderRelease() ? 0 : available;
}

// Setup or a package has brought a newer release of the suite than the channel has.
bool CUpdate::IsOlderRelease() const {
  const CString offered = m_pSession->GetProperty("Version");
  return !offered.IsEmpty() && compareVersions(offered, GetInstalledProductString()) < 0;
}

bool CUpdate::MayInstall() {
  if (HasAdminRights(TRUE)) return true;
  Say(TextOf(IDS_NO_RIGHTS), MB_ICONINFORMATION);
  WriteScheduleTime(ChannelSchedule::longPeriod);
  return false;
}

bool CUpdate::AgreesToDownload() {
  if (m_bAgreed || !m_channel.IsInteractive() || IsDownloading()) return true;
  m_bAgreed = Say(TextOf(IDS_DOWNLOAD_NOW), MB_YESNO | MB_ICONQUESTION) == IDYES;
  m_bMayTalk = m_bMayTalk || m_bAgreed;
  if (m_bAgreed || CUpdateMng::IsUpdateManagerShutting()) return m_bAgreed;
  Say(TextOf(IDS_NOT_DOWNLOADED), MB_ICONINFORMATION);
  WriteScheduleTime(ChannelSchedule::longPeriod);
  SetState(channelWaits);
  return false;
}

bool CUpdate::IsEnoughDisk() {
  LONGLONG free = 0;
  GetDiskSpace(static_cast<unsigned char>(m_channel.GetChannelDir()[0]), nullptr, &free);
  return free >= m_pNotices->GetSpaceNeeded() || DiskFullError();
}

bool CUpdate::DiskFullError() {
  constexpr LONGLONG megabyte = 1024;
  const LONGLONG needed = m_pNotices->GetSpaceNeeded();
  const bool isLarge = needed > megabyte;
  CString text;
  text.Format(IDS_DISK_FULL, static_cast<int>((isLarge ? needed / megabyte : needed) + 2),
              isLarge ? "MB" : "KB");
  if (Say(text, MB_OKCANCEL | MB_ICONQUESTION) == IDOK) return true;
  SetState(channelFailed);
  return false;
}

// By the end of the program or of the connection, and not by the user or the server.
bool CUpdate::IsBrokenOff() const {
  const WORD last = m_pNotices->GetLast();
  return IsTerminated() || last == updateServerSilent || last == updateConnectionLost;
}

int CUpdate::Fetch() {
  if (IsTerminated()) return updateWasStopped;
  SetSnooze(FALSE);
  SetDownloading(TRUE);
  m_pUpdating = std::make_unique<CMutex>(FALSE, updatingMutex);
  const int result = m_pSession->Update(makeLoginRecord());
  m_pNotices->CloseWindow();
  if (result == updateDownloaded) return result;
  m_pUpdating.reset();
  SetDownloading(result == updateLineTooBusy || IsBrokenOff());
  if (result == updateFailed) m_pNotices->TellWrongPassword();
  return result;
}

void CUpdate::ConsiderFailure() {
  constexpr DWORD halfAnHour = 1'800'000;
  if (!m_manager.IsLineUsable()) return;
  switch (m_pNotices->GetLast()) {
    case updateServerRefuses:
      if (HasTooManyAttempts()) m_manager.Subscribe(m_nChannel, FALSE);
      break;
    case updateServerSilent:
    case updateConnectionLost:
    case updateAnswerDamaged:
      SleepUpdate(halfAnHour);
      break;
  }
}

// --- What has arrived ---

int CUpdate::CheckChannel(int verifyMode, UINT textId) {
  if (GetOwner()) ShowNotice(textId);
  const int result = m_pSession->Verify(verifyMode);
  CloseNotice();
  return result;
}

// A damaged download gets one repair.
bool CUpdate::IsWhole(int mode) {
  if (CheckChannel(updateVerifies, IDS_CHECKING) == 0) return true;
  CheckChannel(updateRepairs, IDS_REPAIRING);
  return Download(mode) == 0 && CheckChannel(updateVerifies, IDS_CHECKING) == 0;
}

// The next time is set last: a start after a crash looks again at once.
int CUpdate::ProcessUpdate(int mode) {
  SetState(channelVerifies);
  if (!IsWhole(mode)) return 0;
  GetNewValues();
  if (HasDownload()) {
    KeepRemoved();
    SetNo(TRUE);
    SetDownloading(FALSE);
    SetCanUndo(FALSE);
    FinishSession();
    Install(mode);
  } else {
    SetDownloading(FALSE);
    NoUpdateMsg();
  }
  if (!IsTerminated()) InitilizeSchedule();
  return 1;
}

void CUpdate::NoUpdateMsg() {
  if (m_bMayTalk && m_channel.IsInteractive()) Say(TextOf(IDS_NO_UPDATE), MB_ICONINFORMATION);
}
