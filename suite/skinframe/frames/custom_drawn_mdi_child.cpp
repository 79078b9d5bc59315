#include "suite/skinframe/frames/custom_drawn_mdi_child.h"

#include "suite/skinframe/frames/custom_drawn_mdi_frame.h"
#include "suite/skinframe/frames/frame_theme.h"

IMPLEMENT_DYNCREATE(CCustomDrawnMDIChildWnd, SECWorksheet)

BEGIN_MESSAGE_MAP(CCustomDrawnMDIChildWnd, SECWorksheet)
ON_WM_SIZE()
ON_WM_MOVE()
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCACTIVATE()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_CAPTURECHANGED()
ON_WM_SYSCOMMAND()
ON_MESSAGE(WM_SETTEXT, &CCustomDrawnMDIChildWnd::OnSetText)
END_MESSAGE_MAP()

CCustomDrawnMDIChildWnd::CCustomDrawnMDIChildWnd() : CSkinnedFrame(static_cast<CWnd&>(*this)) {}

CSkinnedFrame::CaptionPieces CCustomDrawnMDIChildWnd::GetCaptionPieces(const CEDlgFrame& theme,
                                                                       bool active) const {
  return {theme.GetChildCaption(active), theme.GetChildCaptionTile(active)};
}

bool CCustomDrawnMDIChildWnd::HasSkin() const { return CSkinnedFrame::HasSkin() && !IsZoomed(); }

// ---- Place -------------------------------------------------------------------------------------

void CCustomDrawnMDIChildWnd::OnSize(UINT type, int width, int height) {
  SECWorksheet::OnSize(type, width, height);
  CalculateCaptionButtons();
  RepaintNonClient();
}
void CCustomDrawnMDIChildWnd::OnMove(int x, int y) {
  SECWorksheet::OnMove(x, y);
  CalculateCaptionButtons();
  RepaintNonClient();
}

void CCustomDrawnMDIChildWnd::OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) {
  if (HasSkin()) ShrinkToClient(area->rgrc[0]);
  SECWorksheet::OnNcCalcSize(calculate, area);
}

LRESULT CCustomDrawnMDIChildWnd::OnNcHitTest(CPoint screen) {
  const LRESULT answer = SECWorksheet::OnNcHitTest(screen);
  return HasSkin() ? HitTest(answer, screen) : answer;
}

// ---- Look --------------------------------------------------------------------------------------

void CCustomDrawnMDIChildWnd::OnNcPaint() {
  if (HasSkin())
    PaintNonClient();
  else
    SECWorksheet::OnNcPaint();
}

BOOL CCustomDrawnMDIChildWnd::OnNcActivate(BOOL active) {
  if (HasSkin()) return SetCaptionActive(active);
  m_bActive = active;  // for when it is restored
  return SECWorksheet::OnNcActivate(active);
}

LRESULT CCustomDrawnMDIChildWnd::OnSetText(WPARAM wParam, LPARAM text) {
  if (!HasSkin()) return SECWorksheet::OnSetText(wParam, text);
  {
    const HiddenCaption hidden(*this);
    SECWorksheet::OnSetText(wParam, text);
  }
  RepaintNonClient();
  return TRUE;
}

// ---- Mouse -------------------------------------------------------------------------------------

void CCustomDrawnMDIChildWnd::OnNcLButtonDown(UINT hitTest, CPoint screen) {
  if (!HasSkin() || !OnNcLButtonDownProcessSystemBtn(hitTest, screen))
    SECWorksheet::OnNcLButtonDown(hitTest, screen);
}

void CCustomDrawnMDIChildWnd::OnNcLButtonDblClk(UINT hitTest, CPoint screen) {
  // A quick second click on a button is a click.
  if (HasSkin() && OnNcLButtonDownProcessSystemBtn(hitTest, screen)) return;
  if (hitTest == HTCAPTION) NoteShown(SW_MAXIMIZE);
  SECWorksheet::OnNcLButtonDblClk(hitTest, screen);
}

void CCustomDrawnMDIChildWnd::OnLButtonUp(UINT keys, CPoint client) {
  SECWorksheet::OnLButtonUp(keys, client);
  EndButtonPress(keys, client);
}

void CCustomDrawnMDIChildWnd::OnMouseMove(UINT keys, CPoint client) {
  SECWorksheet::OnMouseMove(keys, client);
  if (m_bTrackingButton) OnMouseMoveProcessSystemBtn(keys, client);
}

void CCustomDrawnMDIChildWnd::OnCaptureChanged(CWnd* window) {
  SECWorksheet::OnCaptureChanged(window);
  CancelButtonPress();
}

// ---- Maximised and minimised -------------------------------------------------------------------

// The next document's window opens as this one is shown.
void CCustomDrawnMDIChildWnd::NoteShown(int command) {
  auto* const main = dynamic_cast<CCustomDrawnMDIFrameWnd*>(AfxGetMainWnd());
  if (!main) return;
  main->SetChildrenMaximized(command == SW_MAXIMIZE);
  main->PostMessage(WM_MDICHILD_SHOWWINDOW_CHANGE, m_hWnd.number(), command);
}

void CCustomDrawnMDIChildWnd::ToggleMaximized() {
  NoteShown(IsZoomed() ? SW_RESTORE : SW_MAXIMIZE);
  if (IsZoomed())
    MDIRestore();
  else
    MDIMaximize();
}

void CCustomDrawnMDIChildWnd::ToggleMinimized() {
  NoteShown(IsIconic() ? SW_RESTORE : SW_MINIMIZE);
  ShowWindow(IsIconic() ? SW_SHOWNORMAL : SW_MINIMIZE);
}

void CCustomDrawnMDIChildWnd::OnSysCommand(UINT id, LPARAM lParam) {
  if (id == SC_KEYMENU) return;  // Alt is for the program's menu
  switch (id & 0xFFF0) {
    case SC_MAXIMIZE:
      NoteShown(SW_MAXIMIZE);
      break;
    case SC_MINIMIZE:
      NoteShown(SW_MINIMIZE);
      break;
    case SC_RESTORE:
      NoteShown(SW_RESTORE);
      break;
    default:
      break;
  }
  SECWorksheet::OnSysCommand(id, lParam);
}
