/*
 * Shows how far a running transfer has come and lets the user stop it. Start sets the total and
 * the clocks and must come before the first bytes. Bytes copied and bytes skipped both pass
 * through AddBytes, which moves the bar and about once a second has ShowSpeed write the rate and
 * the remaining time. IsCancelled dispatches waiting messages, so the transfer has to call it
 * often for the window to repaint and for a click on Cancel to be handled.
 */
#include "suite/sitedrop/transfer/progress_dialog.h"

#include <atomic>
#include <bit>

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/progress_texts.h"

namespace {

constexpr DWORD speedTime = 1000;

const UINT captions[] = {IDS_DOWNLOADING, IDS_UPLOADING, IDS_SYNCHRONIZING};

std::atomic<unsigned> places = 0;  // a bit for each that is taken

// The first free one; 0 when there is none.
unsigned takePlace() {
  unsigned taken = places, place = 0;
  do {
    // The lowest zero bit: for taken = 1011 in binary, taken + 1 is 1100 and the result 0100. With
    // every bit set, taken + 1 wraps to 0. A failed exchange reloads taken, so each round works
    // the bit out anew.
    place = ~taken & (taken + 1);
  } while (!places.compare_exchange_weak(taken, taken | place));
  return place;
}

}  // namespace

CProgressDlg::CProgressDlg(Direction direction, const CString& siteName)
    : CEDialog(IDD_PROGRESS), m_direction(direction), m_strSite(siteName), m_nPlace(takePlace()) {}

// A place of 0 clears no bit, so a dialog that got none gives nothing back.
CProgressDlg::~CProgressDlg() { places &= ~m_nPlace; }

bool CProgressDlg::Create() { return CEDialog::Create(IDD_PROGRESS); }

BOOL CProgressDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(CString(MAKEINTRESOURCE(static_cast<int>(captions[m_direction]))));
  CenterWindow();
  constexpr int step = 26, steps = 8;  // each title can be seen
  CRect place;
  GetWindowRect(&place);
  // The first eight places are moved by 0, 26 and so on up to 182 pixels; the ninth is centred
  // again. For a place of 0 the count is 32, and 32 % 8 is 0 as well.
  const int distance = std::countr_zero(m_nPlace) % steps * step;
  place.OffsetRect(distance, distance);
  MoveWindow(place);
  return TRUE;
}

void CProgressDlg::SetStatus(const char* text) {
  SetDlgItemText(IDC_FILE, text);
  SetDlgItemText(IDC_ROUTE, m_strSite);
  UpdateWindow();
}

void CProgressDlg::Start(ULONGLONG bytes) {
  m_nTotal = bytes;
  m_nDone = m_nSkipped = 0;
  // Differs from every real percentage, so the AddBytes(0) below sets the bar even at 0.
  m_nPercent = -1;
  m_dwStart = m_dwLastSpeed = m_dwLastNews = GetTickCount();
  AddBytes(0);
}

void CProgressDlg::ShowFile(const CString& source, const CString& destination) {
  const bool comes = m_direction != upload;
  SetDlgItemText(IDC_FILE, "Copying " + (comes ? source : destination));
  CString folder = comes ? destination : source, route;
  CRect place;
  GetDlgItem(IDC_ROUTE)->GetClientRect(&place);
  place.right -= place.Width() / 2;  // the site's name needs room too
  CClientDC dc(this);
  CFont* const before = dc.SelectObject(GetFont());
  PathShortenFileNameRect(folder, dc, place);
  dc.SelectObject(before);
  route.Format("From %s to %s", comes ? m_strSite.GetString() : folder.GetString(),
               comes ? folder.GetString() : m_strSite.GetString());
  SetDlgItemText(IDC_ROUTE, route);
}

void CProgressDlg::SkipBytes(ULONGLONG bytes) {
  m_nSkipped += bytes;
  AddBytes(0);
}

void CProgressDlg::AddBytes(ULONGLONG bytes) {
  // News come all the time, but not while the user is asked something.
  const DWORD now = GetTickCount(), pause = now - std::exchange(m_dwLastNews, now);
  // Moving the start on keeps a pause out of the rate: after a question of 30 seconds it moves by
  // 30 seconds. The unsigned difference stays right when the tick count wraps.
  if (pause > speedTime) m_dwStart += pause;
  m_nDone += bytes;
  // Skipped bytes fill the bar and shorten what is left, but ShowSpeed keeps them out of the rate.
  const ULONGLONG settled = m_nDone + m_nSkipped;
  const int percent =
      m_nTotal == 0 ? 0 : static_cast<int>(std::min<ULONGLONG>(100, settled * 100 / m_nTotal));
  if (std::exchange(m_nPercent, percent) != percent)
    SendDlgItemMessage(IDC_PROGRESS, PBM_SETPOS, static_cast<WPARAM>(percent));
  if (GetTickCount() - m_dwLastSpeed > speedTime) ShowSpeed();
}

void CProgressDlg::ShowSpeed() {
  m_dwLastSpeed = GetTickCount();
  const ULONGLONG seconds = (m_dwLastSpeed - m_dwStart) / 1000;
  const ULONGLONG rate = seconds == 0 ? 0 : m_nDone / seconds;
  // In the first second, or below one byte a second, there is nothing to divide by, so the old
  // texts stay.
  if (rate == 0) return;
  const ULONGLONG settled = m_nDone + m_nSkipped,
                  left = m_nTotal > settled ? m_nTotal - settled : 0;
  SetDlgItemText(IDC_TIME_LEFT, "Estimated time remaining: " + formatRemainingTime(left / rate));
  CString done, text;
  FormatDiskSpaceString(done, static_cast<LONGLONG>(m_nDone));
  text.Format("Transferred %s at %s", done.GetString(), formatTransferRate(rate).GetString());
  SetDlgItemText(IDC_TRANSFERRED, text);
}

BOOL CProgressDlg::IsCancelled() {
  SleepAndDispatch(0);
  return m_bCancelled;
}

void CProgressDlg::OnCancel() {
  // The base class isn't called, so the window stays until the thread destroys it in ExitInstance.
  m_bCancelled = TRUE;
  GetDlgItem(IDCANCEL)->EnableWindow(FALSE);
  if (m_pSite) m_pSite->Cancel();
}
