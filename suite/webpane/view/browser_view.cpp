/*
 * Runs the page of a browser window by answering the events of the WebBrowser control. For the
 * page as a whole, BeforeNavigate2 notes where it goes, NavigateComplete2 shows the address and
 * DocumentComplete ends the progress and keeps what was typed. A window that a page opened starts
 * hidden; it waits with m_bOpenedByPage set until ShowPopup shows it, and two timers deal with
 * windows that stay empty or come late. An address that couldn't be reached is held in
 * m_strWantedOnline until ConnectionEstablished takes it up.
 */
#include "suite/webpane/view/browser_view.h"

#include "platform/html/html_document.h"
#include "platform/internet/near_hosts.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/pathkit/pathkit.h"
#include "suite/provider/provider.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/local_pages.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_document.h"
#include "suite/webpane/view/browser_windows.h"

IMPLEMENT_DYNCREATE(CBrowserView, CBaseHtmlView)

BEGIN_MESSAGE_MAP(CBrowserView, CBaseHtmlView)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_TIMER()
ON_COMMAND(ID_GO_BACK, &CBrowserView::OnGoBack)
ON_UPDATE_COMMAND_UI(ID_GO_BACK, &CBrowserView::OnUpdateGoBack)
ON_COMMAND(ID_GO_FORWARD, &CBrowserView::OnGoForward)
ON_UPDATE_COMMAND_UI(ID_GO_FORWARD, &CBrowserView::OnUpdateGoForward)
ON_COMMAND(ID_GO_HOME, &CBrowserView::OnGoHome)
ON_COMMAND(ID_STOP, &CBrowserView::OnStop)
ON_COMMAND(ID_REFRESH, &CBrowserView::OnRefresh)
ON_COMMAND(ID_FILE_SAVE_AS, &CBrowserView::OnSaveAs)
ON_COMMAND(ID_FILE_PRINT, &CBrowserView::OnPrint)
ON_COMMAND(ID_EDIT_FIND, &CBrowserView::OnFind)
ON_COMMAND(ID_SOURCE, &CBrowserView::OnSource)
ON_MESSAGE(WM_NAVIGATE_REQUEST, &CBrowserView::OnNavigateRequest)
END_MESSAGE_MAP()

namespace {

// Both patiences are milliseconds. A Windows timer repeats until it is killed, and the check for
// empty windows uses that to try again.
constexpr UINT_PTR emptyPopupTimer = 1;
constexpr UINT emptyPopupPatience = 2000;
constexpr UINT_PTR latePopupTimer = 2;
constexpr UINT latePopupPatience = 3000;

constexpr DWORD pictures = DLCTL_DLIMAGES | DLCTL_VIDEOS;

// What isn't in the mask isn't loaded: with pictures on and sounds off it is DLCTL_DLIMAGES |
// DLCTL_VIDEOS.
DWORD downloadControl(const CBrowser& settings) {
  return (settings.GetShowPictures() ? pictures : 0) |
         (settings.GetPlaySounds() ? DLCTL_BGSOUNDS : 0);
}

// Whoever sits in the line can put words into a page that comes in the clear.
bool isProviders(const CString& page) {
  const CString start(provider::startPage);
  return startsWith(page, "https" + start.Mid(start.Find("://"))) ||
         (platform::areKnownHostsHere() && startsWith(page, start));
}

}  // namespace

// ---- The first page ----------------------------------------------------------------------------

CBrowserView::CBrowserView() : m_dwDownloadControl(downloadControl(BrowserSettings())) {}

CString CBrowserView::BrowserHomePage() {
  CString address;  // which earlier versions stored as it was typed
  // When this yields nothing, the callers go nowhere, because NavigateWithHeader ignores an empty
  // address.
  CURL::MakeURL(BrowserSettings().GetHomePage(), address);
  return address;
}

CBrowserChildWnd* CBrowserView::GetFrame() const {
  return dynamic_cast<CBrowserChildWnd*>(GetParentFrame());
}

void CBrowserView::OnInitialUpdate() {
  CBaseHtmlView::OnInitialUpdate();
  // Empty for a new window without an address; emptyWindow when a page is going to fill it.
  CString address = GetDocument()->GetPathName();
  if (address.IsEmpty()) {
    const bool online = CConnectionHelper::IsConnectedToNetwork(FALSE) && !GetOfflineMode();
    address = online ? BrowserHomePage() : localPagePath(notConnectedPage);
    // The local page is shown meanwhile; ConnectionEstablished recognises it and replaces it by
    // the home page.
    if (!online) SignOnAsNeeded();
  }
  // Lets the control take part when the target names of links are resolved.
  SetRegisterAsBrowser(TRUE);
  // A window for a page's popup must load nothing of its own, as the opening page fills it.
  if (address.CompareNoCase(emptyWindow) != 0) NavigateWithHeader(address);
}

void CBrowserView::ConnectionEstablished() {
  const CString address = GetCurrentLocation();
  const int slash = address.ReverseFind('/');
  // Taken out whichever way this goes, so that an old address can't turn up at a later connection.
  const CString wanted = std::exchange(m_strWantedOnline, CString());
  if (slash >= 0 && address.Mid(slash + 1).CompareNoCase(notConnectedPage) == 0)
    NavigateWithHeader(BrowserHomePage());
  else if (ShowsErrorPage())
    NavigateWithHeader(wanted);
}

// ---- Going somewhere ---------------------------------------------------------------------------

void CBrowserView::NavigateWithHeader(const CString& address) {
  if (!address.IsEmpty()) Navigate2(address, 0, nullptr, BuildClientHeader());
}

void CBrowserView::NavigateTyped(const CString& address) {
  // The text as typed is remembered, not the address made of it, and before the navigation starts,
  // so that DocumentComplete finds it.
  m_strTypedURL = address;
  NavigateWithHeader(addressOfTyped(address));
}

LRESULT CBrowserView::OnNavigateRequest(WPARAM, LPARAM given) {
  // The request belongs to the sender and may lie on its stack, as in navigateFromPane. The
  // message must therefore be sent, not posted.
  const auto& request = *reinterpret_cast<const NavigateRequest*>(given);
  Navigate2(request.address, request.flags, request.target, BuildClientHeader(), request.postData,
            request.postDataSize);
  return 0;
}

void CBrowserView::StopNavigation() {
  Stop();
  // A stopped address isn't worth keeping: if DocumentComplete still comes, KeepTypedAddress finds
  // nothing.
  m_strTypedURL.Empty();
  CBrowserChildWnd* const frame = GetFrame();
  if (!frame) return;
  frame->NavigationFinished(nullptr);
  frame->ShowAddress(GetCurrentLocation());  // where it still is
}

void CBrowserView::StopNetActivity() {
  // m_bLocalPage comes from the latest navigation of the whole page, not from one of its frames.
  if (!m_bLocalPage) StopNavigation();
}

// ---- What the control asks ---------------------------------------------------------------------

BOOL CBrowserView::OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) {
  if (id == DISPID_AMBIENT_DLCONTROL) {
    // The control asks for this mask when it loads a page; m_dwDownloadControl must be up to date
    // by then.
    value->vt = VT_I4;
    value->lVal = static_cast<LONG>(m_dwDownloadControl);
    return TRUE;
  }
  if (id == DISPID_AMBIENT_USERAGENT) {
    value->vt = VT_BSTR;
    // Detach hands the string over to the control, which frees it. Otherwise the temporary would
    // free it at the end of this line.
    value->bstrVal = CComBSTR(LPCSTR(BuildUserAgent())).Detach();
    return TRUE;
  }
  return CBaseHtmlView::OnAmbientProperty(control, id, value);
}

// ---- How the page gets on ----------------------------------------------------------------------

// Frames of a page come and go by themselves; the window shows how the page as a whole gets on.
void CBrowserView::BeforeNavigate2(LPDISPATCH frame, VARIANT* address, VARIANT*, VARIANT*, VARIANT*,
                                   VARIANT*, BOOL*) {
  if (frame != m_pBrowserApp.p) return;
  const CString text = textOf(address);
  m_bLocalPage = isLocalAddress(text);
  const bool isUnreachable = !m_bLocalPage && !CConnectionHelper::IsConnectedToNetwork(FALSE);
  // Signing on is tried only for an unreachable address. In the other cases the assignment clears
  // what an earlier navigation left. The navigation itself isn't cancelled, so the control may
  // show its error page until the connection is there.
  m_strWantedOnline = isUnreachable && SignOnAsNeeded() ? text : CString();
  if (!text.IsEmpty()) CAddressHistory::Get().Add(text);
}

void CBrowserView::NavigateComplete2(LPDISPATCH frame, VARIANT* address) {
  if (frame != m_pBrowserApp.p) return;
  if (CBrowserChildWnd* const window = GetFrame()) window->NavigationStarted(textOf(address));
  // Tried again with each page while the window is still hidden, since the next one may have no
  // right to stay unseen.
  if (m_bOpenedByPage) ShowPopup();
}

void CBrowserView::DocumentComplete(LPDISPATCH frame, VARIANT* address) {
  if (frame != m_pBrowserApp.p) return;
  KeepTypedAddress();
  if (CBrowserChildWnd* const window = GetFrame()) window->NavigationFinished(textOf(address));
}

void CBrowserView::KeepTypedAddress() {
  // Emptied as it is read, so that one typed address is kept once: a link followed afterwards
  // finds nothing here. A password in the address doesn't get into the list.
  const CString typed = withoutPassword(std::exchange(m_strTypedURL, CString()));
  CBrowserChildWnd* const frame = GetFrame();
  if (!typed.IsEmpty() && frame) frame->KeepTypedAddress(typed);
}

void CBrowserView::OnProgressChange(LONG progress, LONG maximum) {
  if (CBrowserChildWnd* const frame = GetFrame()) frame->ShowProgress(progress, maximum);
}

void CBrowserView::OnCommandStateChange(LONG command, BOOL enable) {
  // The numbers are those of the control's CommandStateChange event. Other commands leave both
  // flags alone, which the menu items read later.
  constexpr LONG forward = 1, back = 2;
  if (command == forward) m_bCanGoForward = enable;
  if (command == back) m_bCanGoBack = enable;
}

void CBrowserView::OnDownloadBegin() {
  // No address is known yet; this only starts the display of progress.
  if (CBrowserChildWnd* const frame = GetFrame()) frame->NavigationStarted(nullptr);
}

void CBrowserView::OnDownloadComplete() {
  CBrowserChildWnd* const frame = GetFrame();
  // Parts of a page complete one by one; the display goes on until the control has nothing left to
  // load.
  if (!frame || GetBusy()) return;
  frame->NavigationFinished(nullptr);
  if (!m_bOpenedByPage) frame->ShowAddress(GetCurrentLocation());  // what was saved is no page
  // A popup that has loaded nothing by then was probably for a download; OnTimer looks into it.
  if (m_bOpenedByPage) SetTimer(emptyPopupTimer, emptyPopupPatience);
}

// The new window was for a file that was saved instead: nobody would ever see it. Until the person
// has said where to, the file belongs to it.
void CBrowserView::OnTimer(UINT_PTR id) {
  if (id == latePopupTimer) return ShowLatePopup();
  if (id != emptyPopupTimer) return CBaseHtmlView::OnTimer(id);
  const CWnd* const main = AfxGetMainWnd();
  // The timer keeps running here, so the question comes up again two seconds later. A disabled
  // main window means that a dialog is open, perhaps the one that asks where to save.
  if (GetBusy() || (main && !main->IsWindowEnabled())) return;
  KillTimer(emptyPopupTimer);
  CBrowserChildWnd* const frame = GetFrame();
  // Posted, so that the view isn't destroyed within its own timer handler.
  if (frame && m_bOpenedByPage && GetCurrentLocation().IsEmpty()) frame->PostMessage(WM_CLOSE);
}

void CBrowserView::OnTitleChange(LPCSTR title) {
  // The document gets the title first, so that the frame finds the new one there.
  if (auto* const document = dynamic_cast<CBrowserDocument*>(GetDocument()))
    document->UpdateTitle(title);
  if (CBrowserChildWnd* const frame = GetFrame()) frame->UpdateTitleAndWindowMenu();
}

void CBrowserView::OnStatusTextChange(LPCSTR text) {
  if (CBrowserChildWnd* const frame = GetFrame()) frame->ShowStatusText(text);
}

// ---- Windows of pages --------------------------------------------------------------------------

void CBrowserView::OnNewWindow2(LPDISPATCH* control, BOOL* cancel) {
  auto* const kind = dynamic_cast<CBrowserDocTemplate*>(GetDocument()->GetDocTemplate());
  // FALSE keeps the new window hidden until ShowPopup or ShowLatePopup.
  auto* const document =
      kind ? dynamic_cast<CBrowserDocument*>(kind->OpenDocumentFile(emptyWindow, FALSE)) : nullptr;
  CBrowserView* const view = document ? document->GetBrowserView() : nullptr;
  // Without the cancel, the control would open a window outside the shell.
  if (!view) {
    *cancel = TRUE;
    return;
  }
  // The page that opens the window decides, so the location is asked of this view and not of the
  // new one.
  view->SetOpenedByPage(isProviders(GetCurrentLocation()));
  *control = view->GetApplication();
}

void CBrowserView::SetOpenedByPage(bool mayHide) {
  m_bOpenedByPage = TRUE;
  m_bMayHide = mayHide;
  // A window that may work unseen gets no such timer, as being late is no reason to show it.
  if (!mayHide) SetTimer(latePopupTimer, latePopupPatience);
}

// While its server is silent, the page that opened it may have anything run there.
void CBrowserView::ShowLatePopup() {
  KillTimer(latePopupTimer);
  CBrowserChildWnd* const frame = GetFrame();
  // m_bOpenedByPage stays set, so ShowPopup can still give the window its size when the page
  // arrives.
  if (!frame || !m_bOpenedByPage || !GetBusy()) return;
  frame->ActivateFrame();
  frame->ShowAddress(GetCurrentLocation());
}

void CBrowserView::ShowPopup() {
  const CString name = GetWindowName();
  CBrowserChildWnd* const frame = GetFrame();
  // Staying hidden takes three things: the opener had the right, the name asks for it, and the
  // page now in the window is the provider's. The flag then stays set and the next page is checked
  // again.
  const bool isHidden = m_bMayHide && startsWith(name, "HiddenWindow");
  // The next page in it may be somebody else's.
  if (!frame || (isHidden && isProviders(GetCurrentLocation()))) return;
  // From here on it is a window like others, which later pages don't resize.
  m_bOpenedByPage = FALSE;

  constexpr LONG usualWidth = 240, usualHeight = 200;  // less leaves no room for the address
  LONG width = 0, height = 0, toolBar = 1;
  m_pBrowserApp->get_Width(&width);
  m_pBrowserApp->get_Height(&height);
  // Negative means that the page gave no size. Width 100 with height 300 becomes 240 by 300; width
  // 500 with height -1 becomes 500 by 200.
  const bool sized = width >= 0 || height >= 0;
  if (SUCCEEDED(m_pBrowserApp->get_ToolBar(&toolBar)) && !toolBar) frame->HideTools();
  if (sized) {
    frame->SizeToContent(std::max(width, usualWidth), height < 0 ? usualHeight : height,
                         toolBar != 0, startsWith(name, "DoNotRestoreWindow"));
  } else {
    frame->ActivateFrame();  // a link that opens in a window of its own
  }
  const CWnd* const main = AfxGetMainWnd();
  // Only when the main window is the active one, so that a popup doesn't take the keyboard from an
  // open dialog.
  if (main && ::GetActiveWindow() == main->m_hWnd) SetFocus();
  frame->ShowAddress(GetCurrentLocation());
  RepaintBrowser();
}

CString CBrowserView::GetWindowName() {
  CComPtr<IDispatch> page;
  // GetHtmlDocument returns a counted reference; Attach takes it over without counting again, so
  // the pointer releases it properly.
  page.Attach(GetHtmlDocument());
  CComPtr<IHTMLWindow2> window;
  CComBSTR name;
  if (const CComQIPtr<IHTMLDocument2> document(page); document) document->get_parentWindow(&window);
  if (window) window->get_name(&name);
  return CString(name.text());
}

bool CBrowserView::ShowsErrorPage() const {
  CComPtr<IDispatch> page;
  page.Attach(GetHtmlDocument());
  CComBSTR address;
  // The document's own URL is asked, because the location of the control still names the address
  // that failed.
  if (const CComQIPtr<IHTMLDocument2> document(page); document) document->get_URL(&address);
  return startsWith(CString(address.text()), "res://");
}

// ---- Settings ----------------------------------------------------------------------------------

void CBrowserView::ApplySettings(const CBrowser& settings) {
  const DWORD allowed = downloadControl(settings);
  // The new mask is stored and compared in one step. Only a difference reloads the page; without a
  // page it just waits for the next one.
  const bool changed = allowed != std::exchange(m_dwDownloadControl, allowed);
  const CString address = changed ? GetCurrentLocation() : CString();
  if (address.IsEmpty()) return;
  Navigate2(address);  // the control asks for the new rules
  RepaintBrowser();
}

void CBrowserView::RefreshClientInfo() {
  CPSPHeader::Refresh();
  // Before the control has a window there is no size to report, but the header is already fresh.
  if (!m_wndBrowser.m_hWnd) return;
  CRect area;
  m_wndBrowser.GetClientRect(area);
  SetViewSize(area.Width(), area.Height());
}

// ---- The window --------------------------------------------------------------------------------

void CBrowserView::OnSize(UINT type, int width, int height) {
  CBaseHtmlView::OnSize(type, width, height);
  if (m_wndBrowser.m_hWnd) SetViewSize(width, height);
}

void CBrowserView::RepaintBrowser() {
  if (IsWindow(m_wndBrowser.m_hWnd)) {
    m_wndBrowser.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    m_wndBrowser.UpdateWindow();
  } else if (CBrowserChildWnd* const frame = GetFrame()) {
    // The control's window is gone, so there is no page left to show. Posted, because callers in
    // the view and document are still running.
    frame->PostMessage(WM_CLOSE);
  }
}

// A page that closes itself closes its window. What is typed belongs to the page.
BOOL CBrowserView::PreTranslateMessage(MSG* message) {
  if (message->message == WM_CLOSE) {
    if (CBrowserChildWnd* const frame = GetFrame()) {
      // Set before the message is sent: closing leads to MayUnload, which mustn't ask the page a
      // second time. The view may be gone after SendMessage, so no member is used below.
      m_bClosesItself = true;
      frame->SendMessage(WM_CLOSE);
      return TRUE;
    }
  }
  // FALSE lets characters go on to the page instead of being taken for keys of the shell.
  return message->message == WM_CHAR ? FALSE : CBaseHtmlView::PreTranslateMessage(message);
}

// ---- Commands of the page ----------------------------------------------------------------------

void CBrowserView::ExecDocumentCommand(DWORD command) {
  CComPtr<IDispatch> page;
  page.Attach(GetHtmlDocument());
  if (const CComQIPtr<IOleCommandTarget> target(page); target)
    target->Exec(&CGID_IWebBrowser, command, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
}

bool CBrowserView::MayUnload() {
  if (m_bClosesItself || !m_pBrowserApp) return true;  // it was asked before
  // Only a clear VARIANT_FALSE keeps the window open. If the control gives no answer, the variant
  // stays empty and the page may go.
  CComVariant may;
  ExecWB(OLECMDID_ONUNLOAD, OLECMDEXECOPT_DODEFAULT, nullptr, &may);
  return may.vt != VT_BOOL || may.boolVal != VARIANT_FALSE;
}

void CBrowserView::UpdateEdit(CCmdUI* item, const char* pageCommand) {
  CComPtr<IDispatch> page;
  page.Attach(GetHtmlDocument());
  // Stays true when there is no HTML document to ask, so the item remains usable for other
  // contents.
  VARIANT_BOOL enabled = VARIANT_TRUE;
  if (const CComQIPtr<IHTMLDocument2> document(page); document)
    document->queryCommandEnabled(CComBSTR(pageCommand), &enabled);
  item->Enable(enabled != 0);
}
