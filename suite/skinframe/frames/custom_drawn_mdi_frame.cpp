#include "suite/skinframe/frames/custom_drawn_mdi_frame.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/frames/custom_drawn_mdi_child.h"
#include "suite/skinframe/frames/frame_theme.h"
#include "suite/skinframe/shared_strings.h"

IMPLEMENT_DYNCREATE(CCustomDrawnMDIFrameWnd, SECWorkbook)

BEGIN_MESSAGE_MAP(CCustomDrawnMDIFrameWnd, SECWorkbook)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_MOVE()
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCACTIVATE()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
ON_WM_NCRBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_CAPTURECHANGED()
ON_WM_SYSCOMMAND()
ON_MESSAGE(WM_SETTEXT, &CCustomDrawnMDIFrameWnd::OnSetText)
ON_MESSAGE(WM_MDICHILD_SHOWWINDOW_CHANGE, &CCustomDrawnMDIFrameWnd::OnMDIChildShowWindowChange)
END_MESSAGE_MAP()

namespace {
constexpr char positionsSection[] = "Positions";
constexpr char maximizedEntry[] = "Children Maximized";
}  // namespace

// ---- Making and ending -------------------------------------------------------------------------

CCustomDrawnMDIFrameWnd::CCustomDrawnMDIFrameWnd() : CSkinnedFrame(static_cast<CWnd&>(*this)) {
  m_bChildrenMaximized = CProfileReg().GetProfileInt(positionsSection, maximizedEntry, FALSE) != 0;
}

CCustomDrawnMDIFrameWnd::~CCustomDrawnMDIFrameWnd() {
  CProfileReg().WriteProfileInt(positionsSection, maximizedEntry,
                                static_cast<DWORD>(m_bChildrenMaximized));
}

BOOL CCustomDrawnMDIFrameWnd::PreCreateWindow(CREATESTRUCT& description) {
  description.style &= ~static_cast<LONG>(WS_SYSMENU);
  return SECWorkbook::PreCreateWindow(description);
}

int CCustomDrawnMDIFrameWnd::OnCreate(LPCREATESTRUCT description) {
  if (SECWorkbook::OnCreate(description) == -1) return -1;
  if (!GetIcon(FALSE)) SetIcon(HICON(::GetClassLong(m_hWnd, GCL_HICONSM)), FALSE);
  if (!GetIcon(TRUE)) SetIcon(HICON(::GetClassLong(m_hWnd, GCL_HICON)), TRUE);
  return 0;
}

CSkinnedFrame::CaptionPieces CCustomDrawnMDIFrameWnd::GetCaptionPieces(const CEDlgFrame& theme,
                                                                       bool active) const {
  return {theme.GetCaption(active), theme.GetCaptionTile(active)};
}

// ---- Place -------------------------------------------------------------------------------------

void CCustomDrawnMDIFrameWnd::OnSize(UINT type, int width, int height) {
  SECWorkbook::OnSize(type, width, height);
  CalculateCaptionButtons();
  HWND owner = ::GetWindow(m_hWnd, GW_OWNER);
  if (!owner) owner = ::GetParent(m_hWnd);
  if (owner) ::SendMessage(owner, WM_FRAME_SIZE_CHANGED, type, MAKELPARAM(width, height));
  if (type != SIZE_MINIMIZED) RepaintNonClient();
}
void CCustomDrawnMDIFrameWnd::OnMove(int x, int y) {
  SECWorkbook::OnMove(x, y);
  CalculateCaptionButtons();
  RepaintNonClient();
}

void CCustomDrawnMDIFrameWnd::OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) {
  if (HasSkin()) ShrinkToClient(area->rgrc[0]);
  SECWorkbook::OnNcCalcSize(calculate, area);
}

LRESULT CCustomDrawnMDIFrameWnd::OnNcHitTest(CPoint screen) {
  const LRESULT answer = SECWorkbook::OnNcHitTest(screen);
  return HasSkin() ? HitTest(answer, screen) : answer;
}

// ---- Look --------------------------------------------------------------------------------------

void CCustomDrawnMDIFrameWnd::OnNcPaint() {
  if (HasSkin())
    PaintNonClient();
  else
    SECWorkbook::OnNcPaint();
}

BOOL CCustomDrawnMDIFrameWnd::OnNcActivate(BOOL active) {
  return HasSkin() ? SetCaptionActive(active) : SECWorkbook::OnNcActivate(active);
}

LRESULT CCustomDrawnMDIFrameWnd::OnSetText(WPARAM, LPARAM) {
  if (!HasSkin()) return Default();
  {
    const HiddenCaption hidden(*this);
    Default();
  }
  RepaintNonClient();
  return TRUE;
}

void CCustomDrawnMDIFrameWnd::RefreshTheme() {
  RefreshSkin();
  for (HWND child = ::GetTopWindow(m_hWndMDIClient); child; child = ::GetWindow(child, GW_HWNDNEXT))
    if (auto* const frame = dynamic_cast<CCustomDrawnMDIChildWnd*>(FromHandlePermanent(child)))
      frame->RefreshSkin();
}

// ---- Mouse -------------------------------------------------------------------------------------

bool CCustomDrawnMDIFrameWnd::IsOnIcon(CPoint screen) const {
  ScreenToWindow(&screen);
  return m_rcIcon.PtInRect(screen);
}

BOOL CCustomDrawnMDIFrameWnd::OnNcLButtonDownProcessSystemBtn(UINT hitTest, CPoint screen) {
  if (!IsOnIcon(screen)) return CSkinnedFrame::OnNcLButtonDownProcessSystemBtn(hitTest, screen);
  ShowSystemMenu();
  return TRUE;
}

void CCustomDrawnMDIFrameWnd::OnNcLButtonDown(UINT hitTest, CPoint screen) {
  if (!HasSkin()) return SECWorkbook::OnNcLButtonDown(hitTest, screen);
  if (IsOnIcon(screen)) {
    // A second click closes the program, so the menu has to wait for it.
    ::Sleep(::GetDoubleClickTime());
    MSG second;
    if (::PeekMessage(&second, m_hWnd, WM_NCLBUTTONDBLCLK, WM_NCLBUTTONDBLCLK, PM_REMOVE)) {
      PostMessage(WM_SYSCOMMAND, SC_CLOSE);
      return;
    }
  }
  if (OnNcLButtonDownProcessSystemBtn(hitTest, screen)) return;
  if (hitTest == HTCAPTION && IsZoomed()) {  // a maximised window stays where it is
    if (GetActiveWindow() != this) BringWindowToTop();
    return;
  }
  SECWorkbook::OnNcLButtonDown(hitTest, screen);
}

void CCustomDrawnMDIFrameWnd::OnNcLButtonDblClk(UINT hitTest, CPoint screen) {
  // A quick second click on a button is a click.
  if (HasSkin() && CSkinnedFrame::OnNcLButtonDownProcessSystemBtn(hitTest, screen)) return;
  SECWorkbook::OnNcLButtonDblClk(hitTest, screen);
}

BOOL CCustomDrawnMDIFrameWnd::OnNcRButtonDownProcessSystemBtn(UINT, CPoint screen) {
  ShowSystemMenu(&screen);
  return TRUE;
}
void CCustomDrawnMDIFrameWnd::OnNcRButtonDown(UINT hitTest, CPoint screen) {
  if (!OnNcRButtonDownProcessSystemBtn(hitTest, screen))
    SECWorkbook::OnNcRButtonDown(hitTest, screen);
}

void CCustomDrawnMDIFrameWnd::OnLButtonUp(UINT keys, CPoint client) {
  SECWorkbook::OnLButtonUp(keys, client);
  EndButtonPress(keys, client);
}
void CCustomDrawnMDIFrameWnd::OnMouseMove(UINT keys, CPoint client) {
  if (m_bTrackingButton) OnMouseMoveProcessSystemBtn(keys, client);
}
void CCustomDrawnMDIFrameWnd::OnCaptureChanged(CWnd* window) {
  SECWorkbook::OnCaptureChanged(window);
  CancelButtonPress();
}

void CCustomDrawnMDIFrameWnd::ToggleMaximized() {
  ShowWindow(IsZoomed() ? SW_RESTORE : SW_MAXIMIZE);
}
void CCustomDrawnMDIFrameWnd::ToggleMinimized() {
  ShowWindow(IsIconic() ? SW_RESTORE : SW_MINIMIZE);
}

// ---- Commands ----------------------------------------------------------------------------------

LRESULT CCustomDrawnMDIFrameWnd::OnMDIChildShowWindowChange(WPARAM, LPARAM command) {
  switch (LOWORD(command)) {
    case 0:
      RefreshTheme();
      break;
    case SW_MAXIMIZE:
      m_bChildrenMaximized = TRUE;
      break;
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE:
    case SW_RESTORE:
      m_bChildrenMaximized = FALSE;
      break;
    default:
      break;
  }
  RepaintNonClient();
  return 0;
}

void CCustomDrawnMDIFrameWnd::OnSysCommand(UINT id, LPARAM lParam) {
  if ((id & 0xFFF0) == SC_MOVE) RepaintNonClient();
  if ((id & 0xFFF0) == SC_KEYMENU && lParam == ' ') return ShowSystemMenu();
  SECWorkbook::OnSysCommand(id, lParam);
}

void CCustomDrawnMDIFrameWnd::ShowSystemMenu(CPoint* screen) {
  if (GetForegroundWindow() != this) BringWindowToTop();
  const BOOL minimized = IsIconic(), maximized = IsZoomed();
  struct Item {
    UINT text;
    UINT command;
    BOOL grayed;
  };
  const Item items[] = {
      {IDS_SYSTEM_RESTORE, SC_RESTORE, !minimized && !maximized},
      {IDS_SYSTEM_MOVE, SC_MOVE, minimized || maximized},
      {IDS_SYSTEM_SIZE, SC_SIZE, minimized || maximized},
      {IDS_SYSTEM_MINIMIZE, SC_MINIMIZE, minimized},
      {IDS_SYSTEM_MAXIMIZE, SC_MAXIMIZE, maximized},
      {0, 0, FALSE},
      {IDS_SYSTEM_CLOSE, SC_CLOSE, FALSE},
  };
  CMenu menu;
  menu.CreatePopupMenu();
  for (const Item& item : items) {
    CString text;
    if (item.text) text.LoadString(item.text);
    menu.AppendMenu(item.text ? MF_STRING | (item.grayed ? MF_GRAYED : 0) : MF_SEPARATOR,
                    item.command, text);
  }
  CRect window;
  GetWindowRect(window);
  CPoint place = maximized ? CPoint(0, 2) : window.TopLeft();
  place.y += m_rcCaption.Height();
  if (const CEDlgFrame* const theme = GetTheme())
    place.y -= theme->GetDlgBorder(CEDlgFrame::top).Height();
  if (screen) place = *screen;
  constexpr UINT flags =
      TPM_LEFTALIGN | TPM_BOTTOMALIGN | TPM_RIGHTBUTTON | TPM_NONOTIFY | TPM_RETURNCMD;
  const BOOL chosen = ::TrackPopupMenu(menu, flags, place.x, place.y, 0, m_hWnd, nullptr);
  if (!chosen) return;
  CPoint cursor;
  ::GetCursorPos(&cursor);
  SendMessage(WM_SYSCOMMAND, static_cast<WPARAM>(chosen), MAKELPARAM(cursor.x, cursor.y));
}
