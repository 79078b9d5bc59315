#include "suite/postview/module/mail_message_frame.h"

#include "suite/postview/message/body_display.h"
#include "suite/postview/module/mail_client.h"

IMPLEMENT_DYNAMIC(CMailMessageFrame, CToolBarMDIChildWnd)

BEGIN_MESSAGE_MAP(CMailMessageFrame, CToolBarMDIChildWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_MESSAGE(WM_FOCUS_HEADER, &CMailMessageFrame::OnFocusHeader)
ON_MESSAGE(WM_FOCUS_BODY, &CMailMessageFrame::OnFocusBody)
ON_MESSAGE(WM_POINTED_AT_LINK, &CMailMessageFrame::OnPointedAtLink)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CMailMessageFrame::OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

int CMailMessageFrame::OnCreate(LPCREATESTRUCT description) {
  m_pHeader = CreateHeader();
  if (CToolBarMDIChildWnd::OnCreate(description) == -1) return -1;
  m_bCreated = TRUE;
  return 0;
}

// A message is saved by its window. Its document would save a file.
BOOL CMailMessageFrame::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  if ((id == ID_FILE_SAVE || id == ID_FILE_SAVE_AS) &&
      CCmdTarget::OnCmdMsg(id, code, extra, handler))
    return TRUE;
  return CToolBarMDIChildWnd::OnCmdMsg(id, code, extra, handler);
}

BOOL CMailMessageFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
  if (!m_pHeader->Create(this) || !m_attachments.Create(this)) return FALSE;
  m_nHeaderHeight = m_pHeader->GetHeaderHeight();
  m_attachments.ShowWindow(SW_HIDE);
  m_bAttachmentsShown = FALSE;
  if (!context || !context->m_pNewViewClass) return TRUE;
  m_pView = CreateView(context);
  return m_pView != nullptr;
}

BOOL CMailMessageFrame::CloseFrame() {
  DestroyWindow();
  return TRUE;
}

void CMailMessageFrame::OnDestroy() {
  if (m_bDeleteOnClose)  // else it lies where nobody sees it
    static_cast<void>(GetMessageMgr().DeleteMessage(m_dwFolderID, m_dwMessageID));
  CToolBarMDIChildWnd::OnDestroy();
}

// --- Focus ---

LRESULT CMailMessageFrame::OnFocusHeader(WPARAM backwards, LPARAM) {
  m_pHeader->FocusRow(!backwards);
  return 0;
}

LRESULT CMailMessageFrame::OnFocusBody(WPARAM backwards, LPARAM) {
  if (backwards && m_bAttachmentsShown)
    m_attachments.SetFocus();
  else
    FocusBody();
  return 0;
}

LRESULT CMailMessageFrame::OnPointedAtLink(WPARAM, LPARAM link) {
  if (m_pStatusBar && m_pStatusBar->m_hWnd)
    m_pStatusBar->SetPaneText(0, reinterpret_cast<LPCSTR>(link));
  return 0;
}

// A dialog or another program takes it before anyone here is told.
LRESULT CMailMessageFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
  const HWND focus = ::GetFocus();
  if (::IsChild(m_hWnd, focus))
    m_hFocus = m_pView && ::IsChild(m_pView->m_hWnd, focus) ? HWND() : focus;
  return CToolBarMDIChildWnd::OnIdleUpdateCmdUI(wParam, lParam);
}

// A click says itself where to.
int CMailMessageFrame::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) {
  m_hFocus = {};
  return CToolBarMDIChildWnd::OnMouseActivate(topLevel, hitTest, message);
}

bool CMailMessageFrame::ReturnFocus() {
  if (!::IsChild(m_hWnd, m_hFocus) || !::IsWindowVisible(m_hFocus)) return false;
  ::SetFocus(m_hFocus);
  return true;
}

// --- Layout ---

void CMailMessageFrame::LayoutPanes(const RECT& area) {
  const int width = area.right - area.left;
  const int split = std::min<int>(area.top + m_nHeaderHeight, area.bottom);
  int bottom = area.bottom;
  if (m_bAttachmentsShown) {
    bottom = std::max<int>(area.bottom - CAttachCtrl::GetHeight(), split);
    m_attachments.MoveWindow(area.left, bottom, width, area.bottom - bottom);
  }
  m_pHeader->MoveWindow(area.left, area.top, width, split - area.top);
  if (m_pView) m_pView->MoveWindow(area.left, split, width, bottom - split);
}

void CMailMessageFrame::OnSize(UINT type, int width, int height) {
  CToolBarMDIChildWnd::OnSize(type, width, height);
  if (!m_bCreated || type == SIZE_MINIMIZED) return;
  CRect area(0, 0, width, height);
  if (m_wndReBar.m_hWnd && m_wndReBar.IsVisible()) {
    CRect bar;
    m_wndReBar.GetWindowRect(bar);
    area.top = bar.Height();
  }
  if (m_pStatusBar && m_pStatusBar->m_hWnd && m_pStatusBar->IsVisible()) {
    CRect bar;
    m_pStatusBar->GetWindowRect(bar);
    area.bottom = std::max<int>(area.bottom - bar.Height(), area.top);
  }
  LayoutPanes(area);
}

// Room for the header and some lines of the message, but within the main window.
void CMailMessageFrame::OnGetMinMaxInfo(MINMAXINFO* limits) {
  constexpr LONG leastWidth = 400, leastHeight = 320;
  CToolBarMDIChildWnd::OnGetMinMaxInfo(limits);
  limits->ptMinTrackSize.x =
      std::max(limits->ptMinTrackSize.x, std::min(leastWidth, limits->ptMaxSize.x));
  limits->ptMinTrackSize.y =
      std::max(limits->ptMinTrackSize.y, std::min(leastHeight, limits->ptMaxSize.y));
}

void CMailMessageFrame::LayOut() {
  CRect area;
  GetClientRect(area);
  SendMessage(WM_SIZE,
              IsZoomed()   ? SIZE_MAXIMIZED
              : IsIconic() ? SIZE_MINIMIZED
                           : SIZE_RESTORED,
              MAKELPARAM(area.Width(), area.Height()));
}

void CMailMessageFrame::ShowAttachments(BOOL show) {
  if (show == m_bAttachmentsShown) return;
  m_bAttachmentsShown = show;
  m_attachments.ShowWindow(show ? SW_SHOW : SW_HIDE);
  LayOut();
}
