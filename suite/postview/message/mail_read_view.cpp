/*
 * Fills the client area of a reading window with one child display and passes size and focus on to
 * it. The page is made from the message that the parent frame holds open, first at the initial
 * update and again whenever ShowBody is called.
 */
#include "suite/postview/message/mail_read_view.h"

#include "suite/postview/message/body_page.h"
#include "suite/postview/message/mail_read_frame.h"
#include "suite/postview/message/message_ids.h"

IMPLEMENT_DYNCREATE(CMailReadView, CView)

BEGIN_MESSAGE_MAP(CMailReadView, CView)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_FOCUS_HEADER, &CMailReadView::OnFocusHeader)
ON_COMMAND(ID_BODY_COPY, &CMailReadView::OnCopy)
ON_COMMAND(ID_BODY_SELECT_ALL, &CMailReadView::OnSelectAll)
END_MESSAGE_MAP()

int CMailReadView::OnCreate(LPCREATESTRUCT description) {
  // The display starts with an empty rectangle and gets its size in OnSize. Returning -1 makes the
  // creation of the view fail.
  if (CView::OnCreate(description) == -1 ||
      !m_display.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 0, 0), this, displayID))
    return -1;
  ModifyStyleEx(WS_EX_CLIENTEDGE, 0);
  return 0;
}

void CMailReadView::OnInitialUpdate() {
  CView::OnInitialUpdate();
  ShowBody();
}

void CMailReadView::ShowBody() {
  // The cast is unchecked: this view must sit in a CMailReadFrame.
  const auto* const frame = static_cast<CMailReadFrame*>(GetParentFrame());
  m_display.DisplayFile(makeBodyPage(frame->GetMessageUse(), *this));
}

void CMailReadView::OnSize(UINT kind, int width, int height) {
  CView::OnSize(kind, width, height);
  // A size message may come while the display has no window yet.
  if (m_display.m_hWnd) m_display.MoveWindow(0, 0, width, height);
}

void CMailReadView::OnSetFocus(CWnd*) {
  // The frame goes first; the display takes the focus only if ReturnFocus declines.
  if (!static_cast<CMailMessageFrame*>(GetParentFrame())->ReturnFocus()) m_display.SetFocus();
}
LRESULT CMailReadView::OnFocusHeader(WPARAM backwards, LPARAM) {
  return GetParentFrame()->SendMessage(WM_FOCUS_HEADER, backwards);
}

BOOL CMailReadView::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, GetSysColor(COLOR_WINDOW));
  return TRUE;
}
