/*
 * Shows web pages in a child window that holds the web browser control, and decides for each click
 * whether its target loads here or goes outside. Create makes the control and starts the first
 * page; from then on the control's events drive the class. BeforeNavigate2 lets a navigation pass
 * or cancels it, and remembers the frame being loaded in m_pNavigationOwner. Until that load ends,
 * the navigations of inner frames count as part of it. OnDestroy gives up the control, after which
 * Navigate and StopBrowsing do nothing.
 */
#include "suite/webpane/view/hosted_pane.h"

#include "suite/basekit/basekit.h"
#include "suite/browser/component.h"
#include "suite/connclient/connclient.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/local_pages.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_view.h"
#include "suite/webpane/view/browser_windows.h"

IMPLEMENT_DYNCREATE(CRedirectedHtmlView, CWnd)

namespace {

// Create gives the control this id and the event sink map names it again. If the two differed, the
// events would not arrive.
constexpr UINT browserId = 59748;

// The menu of the pane's pages.
class CRedirectedDocHostUIHandler : public CDocHostUIHandler {
 public:
  using CDocHostUIHandler::CDocHostUIHandler;

  HRESULT ShowContextMenu(DWORD, POINT* at, IUnknown*, IDispatch*) override {
    CMenu menu;
    menu.CreatePopupMenu();
    const auto add = [&menu](UINT command, UINT textId) {
      menu.AppendMenu(MF_STRING, command, textOf(textId));
    };
    add(ID_RESET_PANE, IDS_RESET_PANE);
    menu.AppendMenu(MF_SEPARATOR);
    add(ID_EDIT_SELECT_ALL, IDS_SELECT_ALL);
    menu.AppendMenu(MF_SEPARATOR);
    add(ID_FILE_PRINT, IDS_PRINT_ITEM);
    add(ID_REFRESH, IDS_REFRESH_ITEM);
    // The chosen command goes to m_pWnd as WM_COMMAND. S_OK then tells the control that a menu was
    // shown, so that it doesn't bring up its own.
    menu.TrackPopupMenu(TPM_LEFTALIGN, at->x, at->y, m_pWnd);
    return S_OK;
  }
};

// The control's own page in place of one of the web. Before "#" may stand what was wrong with it.
bool isErrorPage(const CString& address) {
  // "#http" counts only behind the page's name, where the address that failed is appended. The
  // error page without such an address is let through here.
  const int name = address.Find("/dnserror.htm");
  return name >= 0 && address.Find("#http", name) >= 0;
}

}  // namespace

BEGIN_MESSAGE_MAP(CRedirectedHtmlView, CWnd)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_COMMAND(ID_RESET_PANE, &CRedirectedHtmlView::OnResetPane)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CRedirectedHtmlView::OnSelectAll)
ON_COMMAND(ID_SOURCE, &CRedirectedHtmlView::OnSource)
ON_COMMAND(ID_FILE_PRINT, &CRedirectedHtmlView::OnPrint)
ON_COMMAND(ID_REFRESH, &CRedirectedHtmlView::OnRefresh)
END_MESSAGE_MAP()

BEGIN_EVENTSINK_MAP(CRedirectedHtmlView, CWnd)
ON_EVENT(CRedirectedHtmlView, browserId, DISPID_BEFORENAVIGATE2,
         &CRedirectedHtmlView::BeforeNavigate2)
ON_EVENT(CRedirectedHtmlView, browserId, DISPID_NEWWINDOW2, &CRedirectedHtmlView::OnNewWindow2)
ON_EVENT(CRedirectedHtmlView, browserId, DISPID_NAVIGATECOMPLETE2,
         &CRedirectedHtmlView::NavigateComplete2)
ON_EVENT(CRedirectedHtmlView, browserId, DISPID_DOCUMENTCOMPLETE,
         &CRedirectedHtmlView::DocumentComplete)
ON_EVENT(CRedirectedHtmlView, browserId, DISPID_DOWNLOADCOMPLETE,
         &CRedirectedHtmlView::OnDownloadComplete)
END_EVENTSINK_MAP()

// ---- The window --------------------------------------------------------------------------------

CRedirectedHtmlView::CRedirectedHtmlView()
    : m_strBlankPage(localPagePath(blankPage)),
      m_pUIHandler(new CRedirectedDocHostUIHandler(this)) {}

CRedirectedHtmlView::~CRedirectedHtmlView() = default;

BOOL CRedirectedHtmlView::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                                 CWnd* parent, UINT id, CCreateContext* context) {
  if (!CWnd::Create(className, text, style | WS_CLIPCHILDREN, rect, parent, id, context))
    return FALSE;
  CRect area;
  GetClientRect(area);
  if (!m_wndBrowser.CreateControl(CLSID_WebBrowser, text, WS_CHILD | WS_VISIBLE, area, this,
                                  browserId)) {
    // The object deletes itself with its window, so it is gone after this call. Neither this
    // method nor a caller that gets FALSE may touch it again.
    DestroyWindow();
    return FALSE;
  }
  m_pBrowserApp = CComQIPtr<IWebBrowser2>(m_wndBrowser.GetControlUnknown());
  // The WM_SIZE sent while the window was being made found no control, and OnSize left without
  // storing a size. It has to be set here, before BuildClientHeader puts it into the first
  // request.
  SetViewSize(area.Width(), area.Height());
  // Without a start address the window is made all the same, with nothing loaded into it.
  if (m_strStartURL.IsEmpty()) return TRUE;
  if (CConnectionHelper::IsConnectedToNetwork(FALSE) && !GetOfflineMode())
    Navigate(m_strStartURL, BuildClientHeader());
  else
    Navigate(m_strBlankPage);
  return TRUE;
}

void CRedirectedHtmlView::OnDestroy() {
  m_pBrowserApp.Release();
  CWnd::OnDestroy();
}

void CRedirectedHtmlView::OnSize(UINT type, int width, int height) {
  CWnd::OnSize(type, width, height);
  // Windows sends the first size from within CWnd::Create, before there is a control to move.
  if (!m_wndBrowser.m_hWnd) return;
  m_wndBrowser.SetWindowPos(nullptr, 0, 0, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
  SetViewSize(width, height);
}

void CRedirectedHtmlView::OnSetFocus(CWnd*) {
  if (m_wndBrowser.m_hWnd) m_wndBrowser.SetFocus();
}

void CRedirectedHtmlView::SettingChange(UINT flags) {
  // Of the system's settings just the work area matters here. The new words go out with the next
  // header that is built; the page isn't loaded again.
  if (flags != SPI_SETWORKAREA) return;
  CPSPHeader::Refresh();
}

void CRedirectedHtmlView::RepaintBrowser() {
  RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

BOOL CRedirectedHtmlView::OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) {
  if (id != DISPID_AMBIENT_USERAGENT) return CWnd::OnAmbientProperty(control, id, value);
  value->vt = VT_BSTR;
  // Detach hands the string to the control, which frees it. Without it the temporary would free
  // the string at the end of this line.
  value->bstrVal = CComBSTR(LPCSTR(BuildUserAgent())).Detach();
  return TRUE;
}

// ---- The page ----------------------------------------------------------------------------------

void CRedirectedHtmlView::Navigate(const CString& address, const CString& headers) {
  if (!m_pBrowserApp || address.IsEmpty()) return;
  CComVariant to(address), more;
  // Without headers the variant stays empty, and the control sends just its own.
  if (!headers.IsEmpty()) more = CComVariant(headers);
  m_pBrowserApp->Navigate2(&to, nullptr, nullptr, nullptr, &more);
}

CString CRedirectedHtmlView::GetCurrentLocation() const {
  CComBSTR address;
  if (m_pBrowserApp) m_pBrowserApp->get_LocationURL(&address);
  return CString(address.text());
}

void CRedirectedHtmlView::StopBrowsing() {
  // A local page needs no connection and may go on loading. Otherwise the owner is forgotten as
  // well, so that the next navigation is judged as a click.
  if (!m_pBrowserApp || m_bLocalPage) return;
  m_pBrowserApp->Stop();
  m_pNavigationOwner = nullptr;
}

void CRedirectedHtmlView::OnSelectAll() {
  m_pBrowserApp->ExecWB(OLECMDID_SELECTALL, OLECMDEXECOPT_DONTPROMPTUSER, nullptr, nullptr);
}
void CRedirectedHtmlView::OnPrint() {
  m_pBrowserApp->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
}
void CRedirectedHtmlView::OnRefresh() { m_pBrowserApp->Refresh(); }

void CRedirectedHtmlView::OnSource() {
  CComPtr<IDispatch> page;
  m_pBrowserApp->get_Document(&page);
  if (const CComQIPtr<IOleCommandTarget> target(page); target)
    target->Exec(&CGID_IWebBrowser, HTMLID_VIEWSOURCE, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
}

// ---- Where clicks lead -------------------------------------------------------------------------

CRedirectedHtmlView::Place CRedirectedHtmlView::PlaceFor(IDispatch*, CString&) {
  return Place::pane;
}

void CRedirectedHtmlView::OpenOutside(const CString& address, Place place) {
  navigateFromPane(address, place == Place::newBrowserWindow);
}

void CRedirectedHtmlView::BeforeNavigate2(IDispatch* frame, VARIANT* given, VARIANT*, VARIANT*,
                                          VARIANT*, VARIANT*, BOOL* cancel) {
  CString address = textOf(given);
  if (frame == m_pBrowserApp.p) m_bLocalPage = isLocalAddress(address);
  if (isErrorPage(address)) {
    *cancel = TRUE;
    // Must come before Navigate: the local page would else be taken for a part of the load that
    // failed.
    m_pNavigationOwner = nullptr;
    return Navigate(m_strBlankPage);
  }
  // When there is nobody to ask, the address goes on below like that of another link.
  if (startsWith(address, connectMeAddress) && AskForConnection()) {
    *cancel = TRUE;
    return;
  }
  const bool isPage = frame == m_pBrowserApp.p;
  // During a load, inner frames pass without PlaceFor. Example: a page starts, so it becomes the
  // owner and m_bPageShows is false; its frames then return here. Once NavigateComplete2 has set
  // m_bPageShows, a new navigation of the page itself counts as a click, though DocumentComplete
  // is still to come.
  if (m_pNavigationOwner && !(isPage && m_bPageShows)) return;
  const Place place = PlaceFor(frame, address);
  if (place == Place::pane) {
    // Script runs and is done.
    if (!startsWith(address, "javascript:")) {
      // The pointer is compared and never called, so no reference is held.
      m_pNavigationOwner = frame;
      m_bPageShows = !isPage;
    }
    OnStaysInPane();
  } else {
    *cancel = TRUE;
    OpenOutside(address, place);
  }
}

// FALSE when there is nobody to ask.
bool CRedirectedHtmlView::AskForConnection() {
  static const UINT request = RegisterWindowMessage(shell::message::connectRequest);
  const CWnd* main = AfxGetMainWnd();
  // A pane that is itself the main window asks its parent instead. True means that the message was
  // posted, not that a connection exists.
  if (main == this) main = GetParent();
  return main && main->PostMessage(request, m_hWnd.number());
}

void CRedirectedHtmlView::OnNewWindow2(IDispatch** control, BOOL* cancel) {
  // The control loads the address itself into whatever window it gets back, which is why that
  // window opens empty.
  const CBrowserView* const view = openBrowserWindow(emptyWindow, FALSE);
  if (view)
    *control = view->GetApplication();
  else
    *cancel = TRUE;
}

void CRedirectedHtmlView::NavigateComplete2(IDispatch* frame, VARIANT*) {
  if (frame != m_pBrowserApp.p) return;
  m_bPageShows = true;
  CComPtr<IDispatch> page;
  m_pBrowserApp->get_Document(&page);
  // Each page brings a new document, so the handler with the pane's menu has to be set again after
  // each navigation.
  if (const CComQIPtr<ICustomDoc> document(page); document) document->SetUIHandler(m_pUIHandler);
}

void CRedirectedHtmlView::DocumentComplete(IDispatch* frame, VARIANT*) {
  // An inner frame that completes within a larger load doesn't end it; the owner or the page does.
  if (frame != m_pBrowserApp.p && frame != m_pNavigationOwner) return;
  m_pNavigationOwner = nullptr;
  ReplaceErrorPage();
}

// What was saved as a file never becomes a page.
void CRedirectedHtmlView::OnDownloadComplete() {
  // Downloads also finish in the middle of a page, so the owner is dropped only once the control
  // reports that it is idle.
  VARIANT_BOOL busy = VARIANT_TRUE;
  if (m_pBrowserApp && SUCCEEDED(m_pBrowserApp->get_Busy(&busy)) && !busy)
    m_pNavigationOwner = nullptr;
}

// Looks at the address of the document that was really loaded, whereas BeforeNavigate2 sees the
// one asked for. Without a document the text is empty and nothing matches.
void CRedirectedHtmlView::ReplaceErrorPage() {
  CComPtr<IDispatch> page;
  CComBSTR text;
  m_pBrowserApp->get_Document(&page);
  if (const CComQIPtr<IHTMLDocument2> document(page); document) document->get_URL(&text);
  CString address(text.text());
  address.MakeLower();
  if (address.Find("dnserror.htm") >= 0 || address.Find("/navcancl.htm#") >= 0)
    Navigate(m_strBlankPage);
}
