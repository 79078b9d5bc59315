/*
 * Runs a modeless window beside a copying loop in the same thread. Create disables the owner and
 * the destructor enables it again. While the dialog is set up, OpenClip looks in SETUP.CFG for a
 * clip, which plays in the animation control or as a Flash movie. SetPosition and IsCancelled
 * dispatch waiting messages first, so the loop has to call them often for Cancel to be noticed.
 * Cancel itself only sets a flag that IsCancelled collects.
 */
#include "suite/setup/stagerun/copy_progress_window.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/skinframe/dialogs/text_room.h"
#include "suite/skinframe/dialogs/waiting_messages.h"

CCopyProgressDlg::CCopyProgressDlg(CWnd* parent) : CEDialog(IDD_COPY_PROGRESS, parent) {}

CCopyProgressDlg::~CCopyProgressDlg() {
  // The owner comes first: were it still disabled when the window goes, Windows would activate
  // some other window instead.
  if (m_pParentWnd) m_pParentWnd->EnableWindow(TRUE);
  if (GetSafeHwnd()) DestroyWindow();
}

BOOL CCopyProgressDlg::Create() {
  if (!CEDialog::Create(IDD_COPY_PROGRESS, m_pParentWnd)) return FALSE;
  if (m_pParentWnd) m_pParentWnd->EnableWindow(FALSE);
  return TRUE;
}

BOOL CCopyProgressDlg::OnInitDialog() {
  const BOOL result = CEDialog::OnInitDialog();
  SendDlgItemMessage(IDC_COPIED, PBM_SETRANGE, 0, MAKELPARAM(0, 100));
  SendDlgItemMessage(IDC_COPIED, PBM_SETSTEP, 10);
  SendDlgItemMessage(IDC_COPIED, PBM_SETPOS, 0);
  if (!OpenClip()) {
    GetDlgItem(IDC_ANIMATION)->ShowWindow(SW_HIDE);
    makeRoomForText(*this, IDC_ANIMATION);
    CenterWindow();
  }
  SetForegroundWindow();
  return result;
}

bool CCopyProgressDlg::OpenClip() {
  CRect area;
  if (CWnd* place = GetDlgItem(IDC_CLIP_PLACE)) {
    place->GetWindowRect(area);
    ScreenToClient(area);
    // The placeholder gives up its ID as well as its area, since OpenMovie creates the movie under
    // IDC_CLIP_PLACE.
    place->DestroyWindow();
  }
  CString folder;
  GetModulePath(folder);
  CString script = folder;
  QvaPathAppend(script, "SETUP.CFG");
  CSetupCfg setup;
  CMediaEntry entry;
  if (setup.SetFile(script) != 0 || setup.GetMediaEntry("FileCopy", entry) != 0) return false;
  CString clip = entry.GetFile();
  // In update mode a clip of the same name beside SETUP.CFG goes before the one that the script
  // names.
  if (IsUpdateMode()) {
    CString name = clip;
    QvaPathAppend(folder, PathCutPath(name));
    if (FileExists(folder)) clip = folder;
  }
  const CString kind = clip.Right(4);
  if (kind.CompareNoCase(".AVI") == 0)
    return SendDlgItemMessage(IDC_ANIMATION, ACM_OPEN, 0,
                              reinterpret_cast<LPARAM>(clip.GetString())) != 0;
  return kind.CompareNoCase(".SWF") == 0 && OpenMovie(clip, area);
}

bool CCopyProgressDlg::OpenMovie(const CString& path, const CRect& area) {
  GetDlgItem(IDC_ANIMATION)->ShowWindow(SW_HIDE);
  if (!m_movie.Create(nullptr, WS_CHILD | WS_VISIBLE, area, this, IDC_CLIP_PLACE)) return false;
  const COLORREF color = GetSysColor(COLOR_3DFACE);
  // COLORREF has red in its lowest byte, the movie wants it in the highest: RGB(212, 208, 200) is
  // passed as 0xD4D0C8.
  m_movie.SetBackgroundColor(GetRValue(color) << 16 | GetGValue(color) << 8 | GetBValue(color));
  m_movie.SetMenu(FALSE);
  m_movie.SetMovie("FILE://" + path);
  m_movie.Play();
  return true;
}

void CCopyProgressDlg::SetPosition(int percent) {
  dispatchWaitingMessages();
  if (GetSafeHwnd()) SendDlgItemMessage(IDC_COPIED, PBM_SETPOS, static_cast<WPARAM>(percent));
}

void CCopyProgressDlg::PlayAnimation() {
  if (m_movie.GetSafeHwnd()) m_movie.Play();
  SendDlgItemMessage(IDC_ANIMATION, ACM_PLAY, static_cast<WPARAM>(-1), MAKELPARAM(0, -1));
}

void CCopyProgressDlg::StopAnimation() {
  if (m_movie.GetSafeHwnd()) m_movie.Stop();
  SendDlgItemMessage(IDC_ANIMATION, ACM_STOP);
}

void CCopyProgressDlg::SetLine(UINT id, UINT textId, CString path) {
  path.MakeLower();
  CString text;
  text.Format(textId, path.GetString());
  CWnd* line = GetDlgItem(static_cast<int>(id));
  if (!line) return;
  CRect area;
  line->GetClientRect(area);
  CClientDC context(line);
  // A new device context has the system font, with which the text would be measured wrongly and
  // cut at the wrong place.
  CFont* former = context.SelectObject(GetFont());
  PathShortenFileNameRect(text, context, area);
  context.SelectObject(former);
  line->SetWindowText(text);
}

void CCopyProgressDlg::SetFiles(const char* source, const char* target, bool compressed) {
  SetLine(IDC_COPY_STATUS, compressed ? IDS_EXTRACTING : IDS_COPYING, source);
  SetLine(IDC_COPY_FROM, IDS_COPY_TO, target);
}

bool CCopyProgressDlg::IsCancelled() {
  dispatchWaitingMessages();
  // Taking the flag back lets the copying go on when the user presses Cancel but then decides to
  // stay.
  return std::exchange(m_bCancelled, false);
}
