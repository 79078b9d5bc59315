/*
 * Plays a page's clip through one media object, which the first Play creates and later ones reuse.
 * Init has to come first, since Play takes the dialog and the control numbers from it. Play stops
 * the earlier clip, opens the new one and keeps the two button windows found in the description
 * afterwards; OnCommand recognises clicks by comparing the sender with them.
 */
#include "suite/skinframe/dialogs/narration.h"

#include "suite/basekit/basekit.h"

void CNarration::Init(CWnd* dialog, UINT playBarId, UINT tabOrderId) {
  m_pDialog = dialog;
  m_nPlayBarID = playBarId;
  m_nTabOrderID = tabOrderId;
}

void CNarration::Play(const CMediaEntry& clip, bool wasPlayed) {
  constexpr UINT delay = 1500;  // milliseconds, until the page has been seen
  Stop();
  if (!m_pMedia) m_pMedia = std::make_unique<CMedia>();
  _MEDIASTRUCT description{};
  description.hwndOwner = *m_pDialog;
  if (const CWnd* const neighbour = m_pDialog->GetDlgItem(static_cast<int>(m_nTabOrderID)))
    description.hwndTabOrder = *neighbour;
  description.dwPlaceholderId = m_nPlayBarID;
  description.dwFlags = mediaNeedsSound;
  // The structure starts zeroed, so copying at most one byte less than the array leaves the path
  // terminated.
  CString(clip.GetFile()).view().copy(description.szPath, sizeof description.szPath - 1);
  if (m_pMedia->MediaOpen(&description) < 0) return Close();
  m_hwndPlay = description.hwndPlay;
  m_hwndStop = description.hwndStop;
  // Works once: OnTimer kills the timer before playing, and Stop kills one that is still waiting.
  if (GetAutoPlay() && !wasPlayed) m_pDialog->SetTimer(timer, delay);
}

void CNarration::Stop() {
  if (m_pDialog && m_pDialog->GetSafeHwnd()) m_pDialog->KillTimer(timer);
  if (m_pMedia) m_pMedia->MediaStop();
}

void CNarration::Close() {
  Stop();
  if (m_pMedia) m_pMedia->MediaClose();
  m_hwndPlay = m_hwndStop = HWND();
}

void CNarration::OnTimer() {
  m_pDialog->KillTimer(timer);
  if (m_pMedia) m_pMedia->MediaPlay();
}

bool CNarration::OnCommand(HWND sender) {
  if (!sender || (sender != m_hwndPlay && sender != m_hwndStop)) return false;
  SetAutoPlay(sender == m_hwndPlay);
  return true;
}
