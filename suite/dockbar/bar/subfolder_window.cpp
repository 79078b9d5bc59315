#include "suite/dockbar/bar/subfolder_window.h"

#include "suite/dockbar/bar/bar_button.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr UINT_PTR blinkTimer = 1;
constexpr UINT blinkTime = 250;

}  // namespace

BEGIN_MESSAGE_MAP(CABarWndSubfolder, CWndBtnHolder)
ON_WM_KILLFOCUS()
ON_WM_TIMER()
END_MESSAGE_MAP()

bool CABarWndSubfolder::Create() {
  const LPCSTR kind =
      AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(nullptr, IDC_ARROW), HBRUSH(COLOR_BTNFACE + 1));
  const BOOL done =
      CreateEx(WS_EX_CLIENTEDGE | WS_EX_TOOLWINDOW, kind, "Quorvanta ToolBar",
               WS_POPUP | WS_CLIPCHILDREN | WS_DLGFRAME, 0, 0, 100, 100, m_bar, HMENU());
  if (done) EnableToolTips();
  return done;
}

CABarButton* CABarWndSubfolder::GetFolderButton() const {
  return m_pFolder ? m_bar.FindButton(*m_pFolder) : nullptr;
}

void CABarWndSubfolder::MarkFolder(int mark) const {
  if (CABarButton* const button = GetFolderButton()) button->SetOpenMark(mark);
}

void CABarWndSubfolder::Toggle(CABarLinkFolder& folder) {
  const bool wasOpen = IsWindowVisible() && m_pFolder == &folder;
  Hide();
  if (wasOpen || !folder.Open(&m_bar)) return;
  SetFolder(&folder);
  CRect button;
  if (const CABarButton* const shown = GetFolderButton()) shown->GetWindowRect(&button);
  SetWindowPos(nullptr, button.left, button.bottom, 0, 0,
               SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  Resize();
  ShowWindow(SW_SHOW);
  SetFocus();
  MarkFolder(CABarButton::open);
  SetTimer(blinkTimer, blinkTime);
}

void CABarWndSubfolder::Hide() {
  KillTimer(blinkTimer);
  MarkFolder(CABarButton::closed);
  if (IsWindowVisible()) ShowWindow(SW_HIDE);
}

CRect CABarWndSubfolder::GetButtonRect(int position) const {
  const CSize cell = m_bar.GetCellSize();
  if (position < 0) position = GetButtonCount();
  return {CPoint(position % m_nColumns * cell.cx, position / m_nColumns * cell.cy), cell};
}

void CABarWndSubfolder::Resize() {
  if (!m_pFolder || GetLinkCount() == 0) {
    Hide();
    return;
  }
  MatchButtons();
  const CRect screen = m_bar.GetVirtualScreen();
  const CSize cell = m_bar.GetCellSize();
  m_nColumns = std::min(GetLinkCount(), std::max(1, screen.Width() / cell.cx - 1));
  const int rows = (GetLinkCount() + m_nColumns - 1) / m_nColumns;
  for (int i = 0; i < GetButtonCount(); ++i) GetButton(i)->MoveWindow(GetButtonRect(i));
  CRect place;
  GetWindowRect(&place);
  CRect size(0, 0, cell.cx * m_nColumns, cell.cy * rows);
  AdjustWindowRectEx(size, GetStyle(), FALSE, GetExStyle());
  place = CRect(place.TopLeft(), size.Size());
  if (place.right > screen.right) place.OffsetRect(screen.right - place.right, 0);
  if (place.left < screen.left) place.OffsetRect(screen.left - place.left, 0);
  if (place.bottom > screen.bottom) place.OffsetRect(0, -(place.Height() + cell.cy));
  SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
               SWP_NOZORDER | SWP_NOACTIVATE);
  Invalidate();
}

void CABarWndSubfolder::OnKillFocus(CWnd* next) {
  CWnd::OnKillFocus(next);
  // The bar's own buttons open and close it.
  const bool stays =
      next && (next == this || IsChild(next) || next == &m_bar || m_bar.IsChild(next));
  if (!stays) Hide();
}

void CABarWndSubfolder::OnTimer(UINT_PTR id) {
  if (id != blinkTimer) return CWnd::OnTimer(id);
  if (const CABarButton* const button = GetFolderButton()) MarkFolder(-button->GetOpenMark());
}
