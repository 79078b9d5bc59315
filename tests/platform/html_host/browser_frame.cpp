/*
 * Shows web pages in a frame window and writes down what the browser control reports. The view
 * receives the control's events and passes them to its frame, as lines of the log, as the window's
 * title or as the address line. In the other direction the frame turns menu commands and typed
 * addresses into calls on the view. The view is created first and the log list last, so layout and
 * logging test the list's handle before they use it. When the frame has a picture's name, the
 * completed page is photographed and the window then closes.
 */
#include "tests/platform/html_host/browser_frame.h"

#include "platform/windows/manager/test.h"
#include "tests/platform/html_host/editor_frame.h"
#include "tests/platform/html_host/resource.h"

IMPLEMENT_DYNCREATE(CPageView, CHtmlView)

CBrowserFrame* CPageView::Frame() const { return static_cast<CBrowserFrame*>(GetParentFrame()); }

// The control reports the page and the frames inside it through the same events. The event's
// sender is compared with the view's own browser object as a raw pointer to tell them apart.
void CPageView::Log(const char* event, LPDISPATCH frame, const VARIANT* address) {
  CString line;
  line.Format("%s %s %s", event, frame == m_pBrowserApp.p ? "page" : "frame",
              platform::bstrText(address->bstrVal).c_str());
  Frame()->Log(line);
}

void CPageView::BeforeNavigate2(LPDISPATCH frame, VARIANT* address, VARIANT*, VARIANT*, VARIANT*,
                                VARIANT*, BOOL*) {
  Log("BeforeNavigate2", frame, address);
}
void CPageView::NavigateComplete2(LPDISPATCH frame, VARIANT* address) {
  Log("NavigateComplete2", frame, address);
  // Events of inner frames leave the address line alone. The text comes from the control, so it is
  // the place reached, not what was typed.
  if (frame == m_pBrowserApp.p) Frame()->ShowAddress(GetLocationURL());
}
void CPageView::DocumentComplete(LPDISPATCH frame, VARIANT* address) {
  Log("DocumentComplete", frame, address);
  // The page's own event comes after those of its inner frames, so the picture waits for all of
  // them.
  if (frame == m_pBrowserApp.p) Frame()->PageComplete();
}
void CPageView::OnNewWindow2(LPDISPATCH* control, BOOL*) {
  Frame()->Log("NewWindow2");
  // No address is given, because the control itself loads the target into the browser object
  // returned below. Without a picture's name the new window also stays open when its page is
  // complete.
  auto* const frame = new CBrowserFrame(nullptr, nullptr);
  frame->ShowWindow(SW_SHOW);
  *control = frame->View()->GetApplication();
}
void CPageView::OnStatusTextChange(LPCSTR text) {
  if (*text) Frame()->Log(CString("StatusTextChange ") + text);
}
void CPageView::OnProgressChange(LONG progress, LONG maximum) {
  CString line;
  line.Format("ProgressChange %d of %d", progress, maximum);
  Frame()->Log(line);
}
void CPageView::OnCommandStateChange(LONG command, BOOL enable) {
  Frame()->Log(CString("CommandStateChange ") + (command == 1 ? "forward" : "back") +
               (enable ? " on" : " off"));
}
void CPageView::OnDownloadBegin() { Frame()->Log("DownloadBegin"); }
void CPageView::OnDownloadComplete() { Frame()->Log("DownloadComplete"); }
void CPageView::OnTitleChange(LPCSTR title) { Frame()->SetWindowText(title); }

BOOL CPageView::OnAmbientProperty(CWnd*, DISPID id, VARIANT* value) {
  // The control asks its container what it may load. Other properties get FALSE and so are left to
  // the default handling.
  if (id != DISPID_AMBIENT_DLCONTROL) return FALSE;
  value->vt = VT_I4;
  value->lVal = static_cast<LONG>(m_dwAllowed);
  return TRUE;
}

// A page that closes its window closes the frame; what is typed belongs to the page.
BOOL CPageView::PreTranslateMessage(MSG* message) {
  // Closing the frame destroys this view too, so nothing of the view is touched after SendMessage.
  if (message->message == WM_CLOSE) {
    GetParentFrame()->SendMessage(WM_CLOSE);
    return TRUE;
  }
  // FALSE lets a character go on to its window without the frame's shortcuts being tried. Key-down
  // messages still pass through the base class.
  return message->message == WM_CHAR ? FALSE : CHtmlView::PreTranslateMessage(message);
}

// The ranges rest on the numeric order of the ids. An id that falls inside one reaches its handler
// even if the handler has no case for it.
BEGIN_MESSAGE_MAP(CBrowserFrame, CFrameWnd)
ON_COMMAND(ID_FILE_NEW, &CBrowserFrame::OnNewWindow)
ON_COMMAND(ID_PAGE_WRITE, &CBrowserFrame::OnWrite)
ON_COMMAND_RANGE(ID_FILE_NEW + 1, ID_EDIT_SELECT_ALL, &CBrowserFrame::OnPageCommand)
ON_COMMAND_RANGE(ID_PAGE_SOURCE, ID_PAGE_FORWARD, &CBrowserFrame::OnPageCommand)
ON_COMMAND_RANGE(ID_TEXT_SMALLEST, ID_TEXT_LARGEST, &CBrowserFrame::OnTextSize)
ON_COMMAND_RANGE(ID_LOAD_PICTURES, ID_LOAD_SCRIPTS, &CBrowserFrame::OnLoadRule)
ON_UPDATE_COMMAND_UI_RANGE(ID_LOAD_PICTURES, ID_LOAD_SCRIPTS, &CBrowserFrame::OnUpdateLoadRule)
END_MESSAGE_MAP()

CBrowserFrame::CBrowserFrame(LPCSTR address, LPCSTR picture) : m_strPicture(picture) {
  // Create runs OnCreateClient before it returns, so View() can be used right after it.
  Create(nullptr, "Pages", WS_OVERLAPPEDWINDOW, CRect(20, 20, 780, 620), nullptr,
         MAKEINTRESOURCE(IDR_BROWSER));
  if (address) View()->Navigate2(address);
}

BOOL CBrowserFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
  CCreateContext own;
  // The constructor passes no context to Create, so the empty one then serves.
  if (context) own = *context;
  own.m_pNewViewClass = RUNTIME_CLASS(CPageView);
  auto* const view = static_cast<CView*>(CreateView(&own));
  if (!view) return FALSE;
  // View() asks for the active view, so the rest of the class depends on this call.
  SetActiveView(view);
  m_font.CreatePointFont(80, "MS Sans Serif");
  // RecalcLayout gives the windows their real places.
  const CRect nowhere(0, 0, 0, 0);
  m_wndAddress.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL, nowhere, this,
                      ID_PAGE_ADDRESS);
  m_wndLog.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | LBS_NOINTEGRALHEIGHT, nowhere,
                  this, ID_PAGE_LOG);
  m_wndAddress.SetFont(&m_font);
  m_wndLog.SetFont(&m_font);
  return TRUE;
}

void CBrowserFrame::RecalcLayout(BOOL) {
  // The list is created last, so its handle shows that the address line and the view exist as
  // well.
  if (!m_wndLog.m_hWnd) return;
  constexpr int line = 22, log = 110;
  CRect area;
  GetClientRect(area);
  m_wndAddress.MoveWindow(0, 0, area.Width(), line);
  // With a client height of 500 the page gets 500 - 22 - 110 = 368 and the list starts at 390.
  // Below 132 the page gets 0 instead of a negative height.
  View()->MoveWindow(0, line, area.Width(), std::max(0, area.Height() - line - log));
  m_wndLog.MoveWindow(0, area.Height() - log, area.Width(), log);
}

BOOL CBrowserFrame::PreTranslateMessage(MSG* message) {
  // The key is taken here before the edit field sees it. Return pressed in the page has another
  // window handle and goes on to the base class.
  if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN &&
      message->hwnd == m_wndAddress.m_hWnd) {
    CString address;
    m_wndAddress.GetWindowText(address);
    View()->Navigate2(address);
    return TRUE;
  }
  return CFrameWnd::PreTranslateMessage(message);
}

void CBrowserFrame::Log(const CString& line) {
  // The list is created without sorting, so lines keep the order of the events, and scrolling to
  // the new index keeps the latest in sight.
  if (m_wndLog.m_hWnd) m_wndLog.SetTopIndex(m_wndLog.AddString(line));
}

// The picture follows the event, so the window has to change once more.
void CBrowserFrame::PageComplete() {
  if (m_strPicture.IsEmpty()) return;
  constexpr DWORD settled = 700;  // milliseconds
  const DWORD start = GetTickCount();
  // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x100 it is
  // 512.
  platform::test::pumpUntil([=] { return GetTickCount() - start > settled; });
  platform::test::saveScreenshot(m_hWnd, std::string(m_strPicture));
  // Posted, not sent, because this runs inside an event of the control, which must return before
  // its window is destroyed.
  PostMessage(WM_CLOSE);
}

void CBrowserFrame::OnNewWindow() {
  (new CBrowserFrame("about:blank", nullptr))->ShowWindow(SW_SHOW);
}
void CBrowserFrame::OnWrite() { (new CEditorFrame)->ShowWindow(SW_SHOW); }

void CBrowserFrame::OnPageCommand(UINT command) {
  CPageView& view = *View();
  const auto run = [&](OLECMDID id) { view.ExecWB(id, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr); };
  switch (command) {
    case ID_FILE_SAVE_AS:
      return run(OLECMDID_SAVEAS);
    case ID_FILE_PRINT:
      return run(OLECMDID_PRINT);
    case ID_EDIT_CUT:
      return run(OLECMDID_CUT);
    case ID_EDIT_COPY:
      return run(OLECMDID_COPY);
    case ID_EDIT_PASTE:
      return run(OLECMDID_PASTE);
    case ID_EDIT_SELECT_ALL:
      return run(OLECMDID_SELECTALL);
    case ID_EDIT_FIND:
      return run(OLECMDID_FIND);
    case ID_PAGE_BACK:
      return view.GoBack();
    case ID_PAGE_FORWARD:
      return view.GoForward();
    case ID_PAGE_REFRESH:
      return view.Refresh();
    case ID_PAGE_STOP:
      return view.Stop();
    case ID_PAGE_SOURCE: {
      CComPtr<IDispatch> document;
      // Attach takes over the reference that GetHtmlDocument returns, so it is released once, at
      // the end of the block.
      document.Attach(view.GetHtmlDocument());
      if (const CComQIPtr<IOleCommandTarget> commands(document); commands)
        commands->Exec(&CGID_IWebBrowser, HTMLID_VIEWSOURCE, 0, nullptr, nullptr);
      return;
    }
    default:
      return;
  }
}

void CBrowserFrame::OnTextSize(UINT command) {
  // The control counts text sizes from 0, the smallest, to 4. The distance between the ids gives
  // that number, so they must be consecutive and in this order.
  CComVariant size(static_cast<LONG>(command - ID_TEXT_SMALLEST));
  View()->ExecWB(OLECMDID_ZOOM, OLECMDEXECOPT_DONTPROMPTUSER, &size, nullptr);
}

void CBrowserFrame::OnLoadRule(UINT command) {
  // The two bits have opposite senses: one permits pictures, the other forbids scripts. The page
  // is then loaded again, since the one on show came in under the old flags.
  View()->m_dwAllowed ^= command == ID_LOAD_PICTURES ? DLCTL_DLIMAGES : DLCTL_NO_SCRIPTS;
  View()->Navigate2(View()->GetLocationURL());
}
void CBrowserFrame::OnUpdateLoadRule(CCmdUI* item) {
  const DWORD allowed = View()->m_dwAllowed;
  // A check mark means that the kind is loaded, hence the opposite tests. With the flags set at
  // the start both items are checked.
  item->SetCheck(item->m_nID == ID_LOAD_PICTURES ? (allowed & DLCTL_DLIMAGES) != 0
                                                 : (allowed & DLCTL_NO_SCRIPTS) == 0);
}
