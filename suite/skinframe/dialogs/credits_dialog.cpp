#include "suite/skinframe/dialogs/credits_dialog.h"

#include "suite/skinframe/resource.h"

CCreditDlg::CCreditDlg(CWnd* parent) : CEDialog(IDD_CREDITS, parent) {
  m_strTitle = "The Quorvanta Team!";
}

void CCreditDlg::SetApplication(const CString& application) {
  const int blank = application.ReverseFind(' ');
  if (blank < 0) return;
  CString format;
  format.LoadString(IDS_CREDITS_TITLE);
  m_strTitle.Format(format, application.Left(blank));
}

BOOL CCreditDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const CRect place = PlaceMovie();
  if (m_wndMovie.Create(nullptr, WS_CHILD | WS_VISIBLE, place, this, IDC_CREDITS_MOVIE)) {
    m_wndMovie.SetMovie(m_strMovie);
    if (m_bStartWithTeam)
      PlayTeam();
    else
      m_wndMovie.Play();
  }
  GetParent()->ShowWindow(SW_HIDE);
  return TRUE;
}

// The dialog grows with the movie's place and keeps its margins; "Close" stands in the middle.
CRect CCreditDlg::PlaceMovie() {
  constexpr SIZE movieSize{450, 240};
  CWnd* const frame = GetDlgItem(IDC_CREDITS_MOVIE);
  CWnd* const close = GetDlgItem(IDOK);
  CRect place, button, window;
  frame->GetWindowRect(place);
  close->GetWindowRect(button);
  GetWindowRect(window);
  const CSize growth(movieSize.cx - place.Width(), movieSize.cy - place.Height());
  frame->DestroyWindow();
  SetWindowPos(nullptr, 0, 0, window.Width() + growth.cx, window.Height() + growth.cy,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  ScreenToClient(place);
  ScreenToClient(button);
  CRect client;
  CWnd::GetClientRect(client);
  close->SetWindowPos(nullptr, (client.Width() - button.Width()) / 2, button.top + growth.cy, 0, 0,
                      SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  CenterWindow();
  return {place.TopLeft(), movieSize};
}

void CCreditDlg::PlayTeam() {
  constexpr LONG teamFrame = 77;
  m_wndMovie.Stop();
  m_wndMovie.SetFrameNum(teamFrame);
  m_wndMovie.SetPlaying(TRUE);
}

void CCreditDlg::OnOK() {
  if (::GetKeyState(VK_CONTROL) < 0 && m_wndMovie.m_hWnd)
    PlayTeam();
  else
    CEDialog::OnOK();
}
