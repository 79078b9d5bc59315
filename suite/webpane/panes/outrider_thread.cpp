#include "suite/webpane/panes/outrider_thread.h"

#include "platform/internet/addresses.h"
#include "platform/shell/help.h"
#include "suite/basekit/basekit.h"
#include "suite/browser/component.h"
#include "suite/pathkit/pathkit.h"
#include "suite/provider/provider.h"
#include "suite/webpane/local_pages.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/view/browser_windows.h"

UINT OutriderMessages::connectRequest;
UINT OutriderMessages::browserToURL;
UINT OutriderMessages::reinitializeView;
UINT OutriderMessages::stopBrowsingView;

void OutriderMessages::Register() {
  connectRequest = RegisterWindowMessage(shell::message::connectRequest);
  browserToURL = RegisterWindowMessage("OHBrowserToURL");
  reinitializeView = RegisterWindowMessage("OHReinitializeView");
  stopBrowsingView = RegisterWindowMessage("OHStopBrowsingView");
}

// ---- The page ----------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CInnerChannelsView, CRedirectedHtmlView)

BEGIN_MESSAGE_MAP(CInnerChannelsView, CRedirectedHtmlView)
ON_REGISTERED_MESSAGE(OutriderMessages::reinitializeView, &CInnerChannelsView::OnReinitializeView)
ON_REGISTERED_MESSAGE(OutriderMessages::stopBrowsingView, &CInnerChannelsView::OnStopBrowsingView)
ON_COMMAND(ID_HELP, &CInnerChannelsView::OnHelp)
END_MESSAGE_MAP()

CInnerChannelsView::CInnerChannelsView()
    : m_hAccelerators(
          LoadAccelerators(platform::thisModule(), MAKEINTRESOURCE(IDR_OUTRIDER_KEYS))) {
  m_strStartURL = CProfileReg().GetProfileString("", "Outrider", "");
  if (m_strStartURL.IsEmpty()) m_strStartURL = provider::sidePanelPage;
  m_strBlankPage = localPagePath(outriderPage);
}

BOOL CInnerChannelsView::PreTranslateMessage(MSG* message) {
  return message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST &&
         TranslateAccelerator(m_hWnd, m_hAccelerators, message);
}

void CInnerChannelsView::OnHelp() {
  constexpr DWORD topic = 69548;
  ::WinHelp(m_hWnd, localPagePath("Browser.hlp"), HELP_CONTEXT, topic);
}

LRESULT CInnerChannelsView::OnReinitializeView(WPARAM, LPARAM) {
  ReloadStartPage();
  return 1;
}
LRESULT CInnerChannelsView::OnStopBrowsingView(WPARAM, LPARAM) {
  StopBrowsing();
  return 1;
}

// The provider's page names what is to open outside in a script of its own.
CInnerChannelsView::Place CInnerChannelsView::PlaceFor(IDispatch*, CString& address) {
  if (CURL::IsSameURL(address, m_strStartURL) || CURL::IsSameURL(address, m_strBlankPage))
    return Place::pane;
  constexpr std::string_view prefix = "javascript:gotohref('";
  const auto length = static_cast<int>(prefix.size());
  if (address.Left(length).CompareNoCase(CString(prefix)) == 0) {
    const int end = address.Find('\'', length);
    if (end < 0) return Place::pane;
    const CString target = address.Mid(length, end - length);
    auto size = static_cast<DWORD>(target.GetLength() + 1);  // decoding makes nothing longer
    const BOOL decoded = InternetCanonicalizeUrl(target, address.GetBuffer(target.GetLength()),
                                                 &size, ICU_DECODE | ICU_NO_ENCODE);
    address.ReleaseBuffer();
    if (!decoded) address = target;
    return Place::browserWindow;
  }
  return address.Left(11).CompareNoCase("javascript:") == 0 ? Place::pane : Place::browserWindow;
}

void CInnerChannelsView::OpenOutside(const CString& address, Place) {
  GetParent()->SendMessage(OutriderMessages::browserToURL,
                           reinterpret_cast<WPARAM>(LPCSTR(address)));
}

void CInnerChannelsView::OnStaysInPane() { GetParent()->PostMessage(messageRaisePopup); }

void CInnerChannelsView::OnNewWindow2(IDispatch** control, BOOL* cancel) {
  static const UINT newWindow = RegisterWindowMessage(shell::message::newBrowserWindow);
  const CWinApp* const program = AfxGetApp();
  const HWND main = program && program->m_pMainWnd ? program->m_pMainWnd->m_hWnd : HWND();
  if (!main) return;
  IStream* stream = nullptr;
  const LRESULT opened = ::SendMessage(main, newWindow, reinterpret_cast<WPARAM>(&stream),
                                       reinterpret_cast<LPARAM>(emptyWindow));
  if (!opened || !stream)
    *cancel = TRUE;
  else
    CoGetInterfaceAndReleaseStream(stream, IID_IWebBrowser2, reinterpret_cast<void**>(control));
}

// ---- The thread --------------------------------------------------------------------------------

BOOL CChannelsThread::InitInstance() {
  if (!AfxOleInit()) return FALSE;
  RECT area;
  GetClientRect(m_container, &area);
  constexpr UINT paneId = 1000;
  if (!m_pane.Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE, area, CWnd::FromHandle(m_container),
                     paneId))
    return FALSE;
  m_pMainWnd = &m_pane;
  PostMessage(m_container, messagePaneReady, m_pane.m_hWnd.number(), 0);
  return TRUE;
}

int CChannelsThread::ExitInstance() {
  m_pMainWnd = nullptr;
  if (m_pane.m_hWnd) m_pane.DestroyWindow();
  AfxOleTerm();
  CLogTrace::Trace(1, "Leaving CChannelsThread::ExitInstance()");
  return CWinThread::ExitInstance();
}
