#include "suite/webpane/panes/outrider_view.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/skinframe/skinframe.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/panes/outrider_thread.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_windows.h"

IMPLEMENT_DYNCREATE(CChannelsView, CWnd)

BEGIN_MESSAGE_MAP(CChannelsView, CWnd)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_SETFOCUS()
ON_REGISTERED_MESSAGE(OutriderMessages::connectRequest, &CChannelsView::OnConnectRequest)
ON_REGISTERED_MESSAGE(OutriderMessages::browserToURL, &CChannelsView::OnBrowserToURL)
ON_MESSAGE(messagePaneReady, &CChannelsView::OnPaneReady)
ON_MESSAGE(messageRaisePopup, &CChannelsView::OnRaisePopup)
END_MESSAGE_MAP()

CChannelsView::CChannelsView() { OutriderMessages::Register(); }

BOOL CChannelsView::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                           CWnd* parent, UINT id, CCreateContext* context) {
  if (!CWnd::Create(className, text, style | WS_CLIPCHILDREN, rect, parent, id, context))
    return FALSE;
  auto thread = std::make_unique<CChannelsThread>(m_hWnd);
  if (thread->CreateThread()) {
    m_pThread = thread.release();
    m_pThread->SetThreadPriority(THREAD_PRIORITY_LOWEST);
  }
  return TRUE;
}

LRESULT CChannelsView::OnPaneReady(WPARAM pane, LPARAM) {
  m_pane = HWND(pane);
  CRect area;
  GetClientRect(area);
  OnSize(0, area.Width(), area.Height());
  return 0;
}

void CChannelsView::OnDestroy() {
  m_pane = nullptr;
  if (CChannelsThread* const thread = std::exchange(m_pThread, nullptr)) {
    // A handle of our own: the thread's object goes with it.
    HANDLE end;
    DuplicateHandle(GetCurrentProcess(), thread->m_hThread, GetCurrentProcess(), &end, 0, FALSE,
                    DUPLICATE_SAME_ACCESS);
    thread->PostThreadMessage(WM_QUIT, 0, 0);
    constexpr DWORD soon = 500, patience = 20'000;
    if (MsgWaitAndDispatchSingle(end, soon) == WAIT_TIMEOUT) {
      const HICON icon = AfxGetApp()->LoadIcon(UINT{IDI_OUTRIDER});
      CUpdateDlg busy;
      busy.DoIt(nullptr, "Closing Outrider...Please wait", 0, textOf(IDS_PRODUCT), FALSE, icon);
      if (MsgWaitAndDispatchSingle(end, patience - soon) == WAIT_TIMEOUT) {
        CLogTrace::Trace(10, "MsgWaitAndDispatchSingle timed out");
        TerminateThread(end, 0);
      }
      busy.HideIt();
    }
    CloseHandle(end);
  }
  CWnd::OnDestroy();
}

void CChannelsView::OnSize(UINT, int width, int height) {
  if (m_pane)
    ::SetWindowPos(m_pane, nullptr, 0, 0, width, height,
                   SWP_NOZORDER | SWP_NOACTIVATE | SWP_ASYNCWINDOWPOS);
}

void CChannelsView::OnSetFocus(CWnd*) {
  if (m_pane) ::SetFocus(m_pane);
}

// ---- The shell's news --------------------------------------------------------------------------

void CChannelsView::ReloadPane() {
  if (m_pane) ::PostMessage(m_pane, OutriderMessages::reinitializeView, TRUE, 0);
}
void CChannelsView::StopBrowsing() {
  if (m_pane) ::PostMessage(m_pane, OutriderMessages::stopBrowsingView, 0, 0);
}
void CChannelsView::ActivateApp() {
  if (m_pane) ::RedrawWindow(m_pane, nullptr, HRGN(), RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// ---- The page's wishes -------------------------------------------------------------------------

LRESULT CChannelsView::OnConnectRequest(WPARAM window, LPARAM lParam) {
  if (const CWnd* const main = AfxGetMainWnd())
    main->PostMessage(OutriderMessages::connectRequest, window, lParam);
  return 1;
}

LRESULT CChannelsView::OnBrowserToURL(WPARAM address, LPARAM) {
  if (address) NavigateBrowserWindow(reinterpret_cast<const char*>(address));
  return 1;
}

LRESULT CChannelsView::OnRaisePopup(WPARAM, LPARAM) {
  if (CBrowserChildWnd* const frame = FindBrowserFrame("SonOfOutrider")) bringForward(*frame);
  return 0;
}
