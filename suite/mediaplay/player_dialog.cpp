/*
 * Wraps a CPlayBar in a dialog that closes itself when the clip is over. OnInitDialog creates the
 * player, and from then on OnSize moves the two placeholders that the player follows. Changes of
 * mode in the media window arrive as MCIWNDM_NOTIFYMODE, and OnModeChanged judges from them
 * whether the clip has ended. OnDestroy drops the player, so handlers that can run before or after
 * its life test m_bar first.
 */
#include "suite/mediaplay/player_dialog.h"

#include "platform/media/mci.h"
#include "suite/mediaplay/resource.h"

BEGIN_MESSAGE_MAP(CMediaPlayerDlg, CDialog)
ON_MESSAGE(MCIWNDM_NOTIFYMODE, &CMediaPlayerDlg::OnModeChanged)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_QUERYDRAGICON()
END_MESSAGE_MAP()

CMediaPlayerDlg::CMediaPlayerDlg(const CString& path, DWORD flags, CWnd* owner)
    : CDialog(IDD_PLAYER, owner),
      m_icon(AfxGetApp()->LoadIcon(IDI_PLAYER)),
      m_strPath(path),
      m_dwFlags(flags) {}

BOOL CMediaPlayerDlg::OnInitDialog() {
  CDialog::OnInitDialog();
  if (!(m_dwFlags & mediaSizable)) ModifyStyle(WS_THICKFRAME, 0, SWP_FRAMECHANGED);
  SetIcon(m_icon, TRUE);
  SetIcon(m_icon, FALSE);
  OpenPlayer();
  return TRUE;
}

void CMediaPlayerDlg::OpenPlayer() {
  _MEDIASTRUCT request{};
  request.hwndOwner = m_hWnd;
  request.dwVideoFrameId = IDC_VIDEO_PLACE;
  request.dwPlaceholderId = IDC_BAR_PLACE;
  // Playing is held back here, so that the clip starts only after FitToClip has given the window
  // its size.
  request.dwFlags = m_dwFlags & ~DWORD(mediaPlay);
  lstrcpyn(request.szPath, m_strPath, sizeof request.szPath);
  m_bar = std::make_unique<CPlayBar>();
  if (!m_bar->Open(request)) return EndDialog(IDCANCEL);
  if (m_dwFlags & mediaFitWindow) FitToClip();
  if (m_dwFlags & mediaPlay) m_bar->TogglePlay();
}

void CMediaPlayerDlg::FitToClip() {
  CRect clip, bar;
  ::SendMessage(m_bar->GetMediaWindow(), MCIWNDM_GET_SOURCE, 0,
                reinterpret_cast<LPARAM>(static_cast<RECT*>(&clip)));
  GetDlgItem(IDC_BAR_PLACE)->GetClientRect(&bar);
  const int borderX = GetSystemMetrics(SM_CXBORDER), borderY = GetSystemMetrics(SM_CYBORDER);
  // The 10 are the two side margins of OnSize. A clip of 320 by 240 with borders of 1 and a bar 30
  // high gives 332 by 292; the dialog's frame and caption are added below.
  const int width = clip.Width() + 2 * borderX + 10;
  const int height = clip.Height() + 2 * borderY + bar.Height() + 20;
  SetWindowPos(
      nullptr, 0, 0, width + 2 * GetSystemMetrics(SM_CXDLGFRAME) + 2 * borderX,
      height + GetSystemMetrics(SM_CYCAPTION) + 2 * GetSystemMetrics(SM_CYDLGFRAME) + 2 * borderY,
      SWP_NOMOVE | SWP_NOZORDER);
}

void CMediaPlayerDlg::OnSize(UINT type, int width, int height) {
  CDialog::OnSize(type, width, height);
  CWnd* const barPlace = GetDlgItem(IDC_BAR_PLACE);
  CWnd* const videoPlace = GetDlgItem(IDC_VIDEO_PLACE);
  // WM_SIZE can come before OpenPlayer has made the bar, and there is nothing to lay out then.
  if (type != SIZE_RESTORED || !barPlace || !videoPlace || !m_bar || !m_bar->m_hWnd) return;
  constexpr int margin = 5;
  CRect bar;
  barPlace->GetClientRect(&bar);
  const int barTop = height - bar.Height() - margin;
  barPlace->MoveWindow(margin, barTop, width - 2 * margin, bar.Height());
  // With a height of 300 and a bar of 30, barTop is 265 and the video gets 260 below its margin.
  // Without a bar it reaches down to 300 and gets 295.
  const int videoBottom = m_dwFlags & mediaNoBar ? height : barTop;
  videoPlace->MoveWindow(margin, margin, width - 2 * margin, videoBottom - margin);
  // Has to follow both moves, because the player takes its place from the placeholders.
  m_bar->Arrange();
  m_bar->CenterVideo();
}

// A clip also stops where the user has dragged it; that isn't its end.
LRESULT CMediaPlayerDlg::OnModeChanged(WPARAM, LPARAM mode) {
  if (mode != MCI_MODE_STOP || !m_bar) return 1;
  const HWND media = m_bar->GetMediaWindow();
  const int scroll = m_bar->GetLastScroll();
  const bool isAtEnd =
      ::SendMessage(media, MCIWNDM_GETPOSITION, 0, 0) == ::SendMessage(media, MCIWNDM_GETEND, 0, 0);
  // Being at the end isn't enough: if the last scroll code was a drag or a jump to the bottom, the
  // window stays open.
  if (isAtEnd && scroll != SB_THUMBTRACK && scroll != SB_BOTTOM) EndDialog(IDOK);
  return 1;
}

BOOL CMediaPlayerDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (LOWORD(wParam) == IDCANCEL && lParam == 0 && GetParent()) {
    // Sent before the base class handles the command, while this window still exists. SendMessage
    // returns only when the parent is done, so the notice can live on the stack.
    NMHDR notice{m_hWnd, 0, noticePlayerCancelled};
    GetParent()->SendMessage(WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notice));
  }
  return CDialog::OnCommand(wParam, lParam);
}

void CMediaPlayerDlg::OnDestroy() {
  CDialog::OnDestroy();
  // A parent gets WM_DESTROY before its children are destroyed, so the player can still clean up
  // windows that exist.
  m_bar.reset();
}

void CMediaPlayerDlg::OnPaint() {
  if (!IsIconic()) return CDialog::OnPaint();
  CPaintDC context(this);
  SendMessage(WM_ICONERASEBKGND, context.GetSafeHdc().number());
  CRect area;
  GetClientRect(&area);
  context.DrawIcon((area.Width() - GetSystemMetrics(SM_CXICON) + 1) / 2,
                   (area.Height() - GetSystemMetrics(SM_CYICON) + 1) / 2, m_icon);
}
