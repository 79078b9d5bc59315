/*
 * Puts a header bar above a message body, which one of two displays shows, HTML or plain text.
 * Both displays are made with the pane and wait far outside its area; ShowDisplay brings one in
 * and points m_pDisplay to it. Layout, focus and edit commands go through that pointer, which is
 * null until a display is chosen.
 */
#include "suite/postview/message/preview_pane.h"

#include "suite/postview/message/message_ids.h"

IMPLEMENT_DYNCREATE(CPreviewPane, CBaseView)

BEGIN_MESSAGE_MAP(CPreviewPane, CBaseView)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_COMMAND(ID_BODY_COPY, &CPreviewPane::Copy)
ON_COMMAND(ID_BODY_SELECT_ALL, &CPreviewPane::SelectAll)
ON_COMMAND(ID_SAVE_ATTACHMENTS, &CPreviewPane::SaveAllAttachments)
END_MESSAGE_MAP()

namespace {

constexpr int parked = -10000;
constexpr int frameWidth = 2;
constexpr COLORREF focusColor = RGB(0, 0, 127);

// The window keeps its size and its visible style, it is merely out of sight.
void park(CBodyDisplay& display) {
  display.GetWindow()->SetWindowPos(nullptr, parked, parked, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
}

}  // namespace

CPreviewPane::CPreviewPane() : m_html(this), m_text(this) {}

int CPreviewPane::OnCreate(LPCREATESTRUCT description) {
  if (CBaseView::OnCreate(description) == -1 || !m_header.Create(this) ||
      !m_html.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 0, 0), this, htmlDisplayID) ||
      !m_text.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 0, 0), this, textDisplayID))
    return -1;
  for (CBodyDisplay* const display : std::initializer_list<CBodyDisplay*>{&m_html, &m_text}) {
    display->GetWindow()->ModifyStyleEx(WS_EX_CLIENTEDGE, 0);
    park(*display);
  }
  return 0;
}

void CPreviewPane::ShowDisplay(CBodyDisplay& chosen, CBodyDisplay& other) {
  if (m_pDisplay == &chosen) return;
  park(other);
  m_pDisplay = &chosen;
  // Emptied while still parked, so that an earlier text doesn't show when it moves in.
  if (&chosen == &m_text) m_text.ShowBlank();
  chosen.GetWindow()->ShowWindow(SW_SHOW);
  CRect area;
  GetClientRect(&area);
  // OnSize places the display that m_pDisplay names, so the pointer has to be set before this.
  SendMessage(WM_SIZE, SIZE_RESTORED, MAKELPARAM(area.right, area.bottom));
}

void CPreviewPane::OnSize(UINT kind, int width, int height) {
  CBaseView::OnSize(kind, width, height);
  if (!m_header.m_hWnd) return;
  CRect area(0, 0, width, height);
  area.DeflateRect(frameWidth, frameWidth);
  const int headerHeight = m_header.GetHeight();
  m_header.MoveWindow(area.left, area.top, area.Width(), headerHeight);
  area.top += headerHeight;
  // A pane lower than its header leaves the body no height: at 30, with a header of 34, the rest
  // is -8 and becomes 0.
  if (m_pDisplay) {
    m_pDisplay->GetWindow()->MoveWindow(area.left, area.top, std::max(area.Width(), 0),
                                        std::max(area.Height(), 0));
  }
}

BOOL CPreviewPane::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, m_bFocusMark ? focusColor : GetSysColor(COLOR_BTNFACE));
  // What the second fill leaves of the first is the frame, 2 pixels on each side.
  area.DeflateRect(frameWidth, frameWidth);
  context->FillSolidRect(&area, GetSysColor(COLOR_WINDOW));
  return TRUE;
}

void CPreviewPane::ShowFocusMark(BOOL show) {
  // Paints again only when the mark changes.
  if (std::exchange(m_bFocusMark, show) != show) Invalidate();
}

void CPreviewPane::DisplayFile(const CString& path) {
  if (m_pDisplay) m_pDisplay->DisplayFile(path);
}
void CPreviewPane::ShowLocked() {
  if (m_pDisplay) m_pDisplay->ShowLocked();
}
void CPreviewPane::ShowBlank() {
  if (m_pDisplay) m_pDisplay->ShowBlank();
}
// The cast makes both branches void, as the conditional needs.
void CPreviewPane::SetFocus() { m_pDisplay ? m_pDisplay->SetFocus() : void(CWnd::SetFocus()); }
bool CPreviewPane::HasFocus() {
  const HWND focus = ::GetFocus();
  // IsChild also finds windows deeper down, which a display may have made inside itself.
  return focus == m_hWnd || ::IsChild(m_hWnd, focus);
}
void CPreviewPane::Cut() {
  // CanCut is false without a display, so the pointer isn't null behind it; the same holds for the
  // commands below.
  if (CanCut()) m_pDisplay->Cut();
}
void CPreviewPane::Copy() {
  if (CanCopy()) m_pDisplay->Copy();
}
void CPreviewPane::Paste() {
  if (CanPaste()) m_pDisplay->Paste();
}
void CPreviewPane::SelectAll() {
  if (CanSelectAll()) m_pDisplay->SelectAll();
}
void CPreviewPane::Find() {
  if (CanFind()) m_pDisplay->Find();
}
