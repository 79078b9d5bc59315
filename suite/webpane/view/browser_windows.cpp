/*
 * Chooses the browser window in which an address appears. Addresses from outside go to the active
 * window or the template's first document, unless text in it would be lost; a click in a pane goes
 * to the front visible window as a message. Where none fits, a new window is opened through the
 * template.
 */
#include "suite/webpane/view/browser_windows.h"

#include "suite/webpane/browser_component.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/view/browser_document.h"
#include "suite/webpane/view/browser_view.h"

namespace {

CFrameWnd* activeChild() {
  auto* const main = dynamic_cast<CFrameWnd*>(AfxGetMainWnd());
  // With no child open, MFC returns the main frame itself, so callers must check the class of the
  // result.
  return main && main->m_hWnd ? main->GetActiveFrame() : nullptr;
}

}  // namespace

CBrowserChildWnd* FindBrowserFrame(const char* pageName) {
  for (CWnd* window = activeChild(); window; window = window->GetNextWindow()) {
    // GetNextWindow may give a temporary CWnd, on which the cast would fail; the permanent map has
    // the real frame object.
    auto* const frame = dynamic_cast<CBrowserChildWnd*>(CWnd::FromHandlePermanent(window->m_hWnd));
    if (!frame || !(frame->GetStyle() & WS_VISIBLE)) continue;  // a page may hide its window
    if (!pageName || frame->GetPageWindowName().CompareNoCase(pageName) == 0) return frame;
  }
  return nullptr;
}

void bringForward(CBrowserChildWnd& frame) {
  // Activated before it is restored, and not again when it is already in front.
  if (&frame != activeChild()) frame.MDIActivate();
  if (frame.IsIconic()) frame.MDIRestore();
}

CBrowserView* openBrowserWindow(const char* address, BOOL plain) {
  CBrowserDocTemplate* const kind = CBrowserDocTemplate::Get();
  if (!kind) return nullptr;
  auto* const document = dynamic_cast<CBrowserDocument*>(plain ? kind->OpenPlainly(address)
                                                               : kind->OpenDocumentFile(address));
  return document ? document->GetBrowserView() : nullptr;
}

bool NavigateBrowserWindow(const char* address) {
  // Checked before anything moves, so that a refused address doesn't even raise the main window.
  if (BrowserSettings().GetRestrictBrowse() || isScriptAddress(address)) return false;
  if (CWnd* const main = AfxGetMainWnd()) main->BringWindowToTop();
  if (const auto* const active = dynamic_cast<CBrowserChildWnd*>(activeChild())) {
    if (auto* const view = dynamic_cast<CBrowserView*>(active->GetActiveView())) {
      // Loading over this page would lose what was typed, so the address gets its own window.
      if (view->HasUnsentText()) return openBrowserWindow(address, TRUE) != nullptr;
      view->Navigate2(address);
      return true;
    }
  }
  const CBrowserDocTemplate* const kind = CBrowserDocTemplate::Get();
  // Reached when another kind of window is active. Only the first browser document is considered;
  // if it has unsent text, a new window follows.
  auto* const document = kind ? dynamic_cast<CBrowserDocument*>(kind->GetFirstDocument()) : nullptr;
  const CBrowserView* const shown = document ? document->GetBrowserView() : nullptr;
  if (shown && !shown->HasUnsentText() && document->Navigate(address)) {
    document->GetActiveFrame()->ActivateFrame();
    return true;
  }
  return openBrowserWindow(address, TRUE) != nullptr;
}

void navigateFromPane(const CString& address, BOOL inNewWindow) {
  CBrowserChildWnd* const frame = inNewWindow ? nullptr : FindBrowserFrame();
  if (!frame) {
    openBrowserWindow(address, FALSE);
    return;
  }
  bringForward(*frame);
  // Lives until SendMessage returns, which is long enough because the receiver handles it within
  // the call.
  const NavigateRequest request{address, 0, nullptr, nullptr, nullptr, 0};
  frame->SendMessage(WM_NAVIGATE_REQUEST, 0, reinterpret_cast<LPARAM>(&request));
}
