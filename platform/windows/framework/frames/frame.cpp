// How a frame is made, closed and laid out, and the way of its commands.
#include "platform/windows/framework/frames/frame.h"

#include "platform/shell/help.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/framework/documents/document.h"
#include "platform/windows/framework/thread_state.h"

// Runs a frame window from its creation to its end and routes messages in between. LoadFrame leads
// to Create, whose WM_CREATE brings OnCreateHelper to make the view and lay out the bars;
// InitialUpdateFrame then picks the active view and shows the frame. Most of the rest goes by
// m_pViewActive: commands, focus, scrolling, palette changes, the title and closing reach the view
// or its document through it. NoteFocus and ReturnFocus share m_hWndFocus, so that a child beside
// the view can get the keyboard back when the frame is activated again.
IMPLEMENT_DYNCREATE(CFrameWnd, CWnd)

const CRect CFrameWnd::rectDefault(CW_USEDEFAULT, CW_USEDEFAULT, 0, 0);

// The comma operator in the WM_CANCELMODE entry makes one message do two things in order:
// NoteFocus sees the focus where it still is, then OnCancelMode runs.
BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
WINDOW_MESSAGE(WM_CANCELMODE, (self->NoteFocus(), self->OnCancelMode()))
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_ACTIVATE()
ON_WM_NCACTIVATE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_WM_INITMENUPOPUP()
ON_WM_MENUSELECT()
ON_WM_ENTERIDLE()
ON_WM_QUERYENDSESSION()
ON_WM_ENDSESSION()
ON_WM_SYSCOMMAND()
ON_WM_DROPFILES()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_ENABLE()
ON_WM_QUERYNEWPALETTE()
ON_WM_PALETTECHANGED()
ON_MESSAGE(WM_SETMESSAGESTRING, &CFrameWnd::OnSetMessageString)
ON_MESSAGE(WM_POPMESSAGESTRING, &CFrameWnd::OnPopMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CFrameWnd::OnIdleUpdateCmdUI)
ON_MESSAGE(WM_COMMANDHELP, &CFrameWnd::OnCommandHelp)
ON_MESSAGE(WM_HELPHITTEST, &CFrameWnd::OnHelpHitTest)
ON_COMMAND(ID_HELP, &CFrameWnd::OnHelp)
ON_COMMAND(ID_CONTEXT_HELP, &CFrameWnd::OnContextHelp)
ON_UPDATE_COMMAND_UI(ID_CONTEXT_HELP, &CFrameWnd::OnUpdateContextHelp)
ON_COMMAND_EX(ID_VIEW_STATUS_BAR, &CFrameWnd::OnBarCheck)
ON_COMMAND_EX(ID_VIEW_TOOLBAR, &CFrameWnd::OnBarCheck)
ON_COMMAND_EX(ID_VIEW_REBAR, &CFrameWnd::OnBarCheck)
ON_UPDATE_COMMAND_UI(ID_VIEW_STATUS_BAR, &CFrameWnd::OnUpdateControlBarMenu)
ON_UPDATE_COMMAND_UI(ID_VIEW_TOOLBAR, &CFrameWnd::OnUpdateControlBarMenu)
ON_UPDATE_COMMAND_UI(ID_VIEW_REBAR, &CFrameWnd::OnUpdateControlBarMenu)
ON_UPDATE_COMMAND_UI_RANGE(ID_INDICATOR_CAPS, ID_INDICATOR_SCRL, &CFrameWnd::OnUpdateKeyIndicator)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CFrameWnd::OnToolTipText)
END_MESSAGE_MAP()

CFrameWnd::CFrameWnd() = default;

CFrameWnd::~CFrameWnd() {
  // A frame can be deleted without having gone through OnDestroy, so it leaves the thread's list
  // here too. Where it's already gone, std::erase does nothing.
  std::erase(platform::threadState().frames, this);
  if (m_pViewActive) m_pViewActive = nullptr;
  // A bar object that outlives the frame would otherwise keep a pointer to freed memory.
  for (CControlBar* const bar : m_listControlBars) bar->m_pDockSite = nullptr;
}

// ---- Making -------------------------------------------------------------------------------------

BOOL CFrameWnd::PreCreateWindow(CREATESTRUCT& description) {
  // GetIconWndClass also calls this, with an almost blank description, to learn which class the
  // frame would get. The 1 is added because Windows takes a system colour as a class brush only in
  // the form of index plus one.
  if (!description.lpszClass)
    description.lpszClass =
        AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW), HBRUSH(COLOR_WINDOW + 1));
  // The bit is put into the window's style at creation because UpdateFrameTitleForDocument reads
  // it back from there with GetStyle.
  if (description.style & static_cast<LONG>(FWS_ADDTOTITLE))
    description.style |= static_cast<LONG>(FWS_PREFIXTITLE);
  return TRUE;
}

BOOL CFrameWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                       LPCSTR menuName, DWORD exStyle, CCreateContext* context) {
  HMENU menu;
  if (menuName) {
    menu = ::LoadMenu(AfxFindResourceHandle(menuName, RT_MENU), menuName);
    if (!menu) {
      // No window exists yet, so no message will come to free the object. PostNcDestroy does it by
      // hand with delete, and the caller must not touch the frame after this FALSE.
      PostNcDestroy();
      return FALSE;
    }
  }
  // Set before CreateEx, because WM_CREATE is handled inside that call and its handlers may want
  // the title.
  m_strTitle = text;
  // Where the system chooses the place it chooses the size too.
  const bool free = rect.left == CW_USEDEFAULT;
  // For rectDefault, right minus left would be 0 minus CW_USEDEFAULT, which is no width, so the
  // constant itself is passed on. A rect from 100 to 500 gives a width of 400.
  if (CreateEx(exStyle, className, text, style, rect.left, rect.top,
               free ? CW_USEDEFAULT : rect.right - rect.left,
               free ? CW_USEDEFAULT : rect.bottom - rect.top, parent ? parent->m_hWnd : HWND(),
               menu, context))
    return TRUE;
  // A menu is freed along with the window that owns it. Here no window is left to do so.
  if (menu) ::DestroyMenu(menu);
  return FALSE;
}

// Asks PreCreateWindow for the class the frame would use, reads that class and registers a like
// one with the icon of this resource. Null means that no special class is needed or possible:
// there is no icon, the class isn't known, or it has this icon already. LoadFrame then passes no
// class name and leaves the choice to PreCreateWindow.
LPCSTR CFrameWnd::GetIconWndClass(DWORD style, UINT id) {
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(id));
  const HICON icon = ::LoadIcon(AfxFindResourceHandle(name, RT_GROUP_ICON), name);
  if (!icon) return nullptr;
  CREATESTRUCT wish{};
  wish.style = static_cast<LONG>(style);
  PreCreateWindow(wish);
  WNDCLASS known{};
  if (!wish.lpszClass || !GetClassInfo(AfxGetInstanceHandle(), wish.lpszClass, &known) ||
      known.hIcon == icon)
    return nullptr;
  return AfxRegisterWndClass(known.style, known.hCursor, known.hbrBackground, icon);
}

BOOL CFrameWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
  m_nIDHelp = id;
  CString texts;
  // The resource string holds several parts separated by line feeds, and part 0 is the title:
  // "Editor\nText" gives "Editor". Without the string m_strTitle stays as it was.
  if (texts.LoadString(id)) AfxExtractSubString(m_strTitle, texts, 0);
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(id));
  // Create fails on a menu name that it can't load, while a frame without a menu is fine here. So
  // the name is passed on only if the resource exists.
  const bool hasMenu = AfxFindResourceHandle(name, RT_MENU) &&
                       ::FindResource(AfxFindResourceHandle(name, RT_MENU), name, RT_MENU);
  // The class's name lasts only until the next one is asked for.
  const CString className(GetIconWndClass(style, id));
  // Create assigns its text to m_strTitle, so it gets a copy and not a pointer into that same
  // string.
  const CString title = m_strTitle;
  if (!Create(className.IsEmpty() ? nullptr : LPCSTR(className), title, style, rectDefault, parent,
              hasMenu ? name : nullptr, 0, context))
    return FALSE;
  // A menu bar may have taken the menu already.
  if (const HMENU menu = ::GetMenu(m_hWnd)) m_hMenuDefault = menu;
  // The result is ignored because a frame may have no accelerators; PreTranslateMessage copes with
  // a null table.
  LoadAccelTable(name);
  // With a context the template does it, once there is something to show.
  if (!context) SendMessageToDescendants(WM_INITIALUPDATE, 0, 0, TRUE, TRUE);
  return TRUE;
}

BOOL CFrameWnd::LoadAccelTable(LPCSTR name) {
  m_hAccelTable = ::LoadAccelerators(AfxFindResourceHandle(name, RT_ACCELERATOR), name);
  return static_cast<bool>(m_hAccelTable);
}

int CFrameWnd::OnCreate(LPCREATESTRUCT description) {
  return OnCreateHelper(description, static_cast<CCreateContext*>(description->lpCreateParams));
}

int CFrameWnd::OnCreateHelper(LPCREATESTRUCT description, CCreateContext* context) {
  if (Default() == -1) return -1;
  // Child frames, such as those inside an MDI frame, stay off the thread's list.
  if (!(GetStyle() & WS_CHILD)) platform::threadState().frames.push_back(this);
  // Returning -1 from WM_CREATE makes Windows give up the window, so CreateEx fails in turn.
  if (!OnCreateClient(description, context)) return -1;
  // Posted and not sent, so that the message line is filled only after creation has finished.
  PostMessage(WM_SETMESSAGESTRING, AFX_IDS_IDLEMESSAGE);
  // CreateView makes the view with an empty rectangle; this call gives it its first real size.
  RecalcLayout();
  return 0;
}

BOOL CFrameWnd::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
  // Having no view to make counts as success, since FALSE would cancel the whole frame.
  if (!context || !context->m_pNewViewClass) return TRUE;
  return CreateView(context, AFX_IDW_PANE_FIRST) != nullptr;
}

CWnd* CFrameWnd::CreateView(CCreateContext* context, UINT id) {
  CObject* const made = context->m_pNewViewClass->CreateObject();
  // The class in the context may make an object that isn't a window, or none. Both end as null
  // here, and deleting a null pointer does nothing.
  auto* const view = dynamic_cast<CWnd*>(made);
  if (!view) {
    delete made;
    return nullptr;
  }
  // A view that can't be made frees itself.
  const bool done = view->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_BORDER,
                                 CRect(0, 0, 0, 0), this, id, context);
  return done ? view : nullptr;
}

// ---- Ending -------------------------------------------------------------------------------------

void CFrameWnd::OnClose() {
  CDocument* const document = GetActiveDocument();
  // A refusal must come before anything is hidden or closed, so that the frame stays just as it
  // was.
  if (document && !document->CanCloseFrame(this)) return;
  CWinApp* const app = AfxGetApp();
  if (app && app->m_pMainWnd == this) {
    // Without an active document CanCloseFrame hasn't been asked, so the program asks about its
    // modified documents instead.
    if (!document && !app->SaveAllModified()) return;
    app->HideApplication();
    app->CloseAllDocuments(FALSE);
    if (!AfxOleCanExitApp()) {  // hidden it goes on for its COM clients
      AfxOleSetUserCtrl(FALSE);
      return;
    }
    // The last document may have taken the main window with it.
    if (!app->m_pMainWnd) {
      // The frame itself may be gone by now, which is why the test above reads only the local app
      // and the method returns without touching a member.
      AfxPostQuitMessage(0);
      return;
    }
  }
  // Closing the documents above may have freed this one. Its pointer is compared with the current
  // active document first and followed only if they are the same.
  if (document && GetActiveDocument() == document && document->m_bAutoDelete) {
    bool hasOthers = false;
    // A view under another frame keeps the document open. With two windows on one document,
    // closing the first runs PreCloseFrame and destroys just this frame; closing the second finds
    // no other frame and leaves the rest to OnCloseDocument.
    for (POSITION position = document->GetFirstViewPosition(); position;)
      hasOthers |= document->GetNextView(position)->GetParentFrame() != this;
    if (!hasOthers) {
      document->OnCloseDocument();
      return;
    }
    document->PreCloseFrame(this);
  }
  DestroyWindow();
}

// The loop runs over a copy of floating_, because ForgetFloating can take entries out of the list
// while the frames are being destroyed.
BOOL CFrameWnd::DestroyWindow() {
  // Floating bars go with their frames, before the bars' own objects in this
  // one.
  for (CMiniDockFrameWnd* const frame : std::vector<CMiniDockFrameWnd*>(floating_))
    frame->DestroyWindow();
  return CWnd::DestroyWindow();
}

void CFrameWnd::OnDestroy() {
  std::erase(platform::threadState().frames, this);
  // The shared menu of a template outlives the frame; the frame's own goes with
  // it.
  if (m_hMenuDefault && !(GetStyle() & WS_CHILD) && ::GetMenu(m_hWnd) != m_hMenuDefault)
    ::SetMenu(m_hWnd, m_hMenuDefault);
  CWinApp* const app = AfxGetApp();
  // HELP_QUIT says that the program no longer needs the help window, so only the main window may
  // send it; another frame closing must leave help open.
  if (app && app->m_pMainWnd == this) ::WinHelp(m_hWnd, nullptr, HELP_QUIT, 0);
  Default();
}

BOOL CFrameWnd::OnQueryEndSession() {
  CWinApp* const app = AfxGetApp();
  // Frames other than the main window agree at once, so the user is asked about unsaved work by
  // one window only.
  return !app || app->m_pMainWnd != this || app->SaveAllModified();
}

void CFrameWnd::OnEndSession(BOOL ending) {
  CWinApp* const app = AfxGetApp();
  // Windows sends this message even if the end of the session was called off. Then `ending` is
  // FALSE and the documents must stay open.
  if (!ending || !app || app->m_pMainWnd != this) return;
  app->CloseAllDocuments(TRUE);  // the program itself ends by WM_QUIT
}

// ---- Commands -----------------------------------------------------------------------------------

BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  CView* const view = GetActiveView();
  // The first to return TRUE ends the search, so a handler in the view hides one for the same id
  // in the frame, and the frame's hides the program's.
  if (view && view->OnCmdMsg(id, code, extra, handler)) return TRUE;
  if (CWnd::OnCmdMsg(id, code, extra, handler)) return TRUE;
  CWinApp* const app = AsksProgram() ? AfxGetApp() : nullptr;
  return app && app->OnCmdMsg(id, code, extra, handler);
}

BOOL CFrameWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
  const UINT id = LOWORD(wParam);
  // In help mode a command is explained instead.
  CFrameWnd* const top = GetTopLevelFrame();
  // lParam is 0 for menu items and accelerators; a command from a control carries its window and
  // is carried out as usual. The help ids are let through, or they would be explained instead of
  // obeyed.
  if (top && top->m_bHelpMode && !lParam && id != ID_HELP && id != ID_DEFAULT_HELP &&
      id != ID_CONTEXT_HELP) {
    // FALSE means that nobody had help for this command, so the general help is asked for.
    if (!SendMessage(WM_COMMANDHELP, 0, static_cast<LPARAM>(HID_BASE_COMMAND + id)))
      SendMessage(WM_COMMAND, ID_DEFAULT_HELP);
    return TRUE;
  }
  return CWnd::OnCommand(wParam, lParam);
}

BOOL CFrameWnd::PreTranslateMessage(MSG* message) {
  if (CWnd::PreTranslateMessage(message)) return TRUE;
  if (message->message < WM_KEYFIRST || message->message > WM_KEYLAST) return FALSE;
  const HACCEL keys = GetDefaultAccelerator();
  // The table may be null, and then the key goes on as an ordinary message. A key that matches
  // arrives at this frame as a command.
  return keys && ::TranslateAccelerator(m_hWnd, keys, message);
}

// ---- Views --------------------------------------------------------------------------------------

CDocument* CFrameWnd::GetActiveDocument() {
  const CView* const view = GetActiveView();
  return view ? view->GetDocument() : nullptr;
}

void CFrameWnd::SetActiveView(CView* view, BOOL notify) {
  CView* const before = m_pViewActive;
  if (view == before) return;
  // Cleared before the old view is told, so that a nested call to SetActiveView from its handler
  // shows up as a non-null pointer below and wins.
  m_pViewActive = nullptr;
  if (before) before->OnActivateView(FALSE, view, before);
  if (m_pViewActive) return;  // somebody has decided otherwise meanwhile
  m_pViewActive = view;
  // With `notify` FALSE only the pointer changes. InitialUpdateFrame uses that, as the view should
  // hear of its activation only after its first update.
  if (view && notify) view->OnActivateView(TRUE, view, before);
}

void CFrameWnd::InitialUpdateFrame(CDocument* document, BOOL makeVisible) {
  CView* view = GetActiveView();
  if (!view) {
    // A view's own control may have the number of the first pane too.
    CWnd* pane = GetDescendantWindow(static_cast<int>(AFX_IDW_PANE_FIRST), TRUE);
    while (pane && pane != this && !dynamic_cast<CView*>(pane)) pane = pane->GetParent();
    view = dynamic_cast<CView*>(pane);
    if (view) SetActiveView(view, FALSE);
  }
  // Kept in a local because the object may be deleted during the updates, and m_hWnd could no
  // longer be read.
  const HWND window = m_hWnd;
  SendMessageToDescendants(WM_INITIALUPDATE, 0, 0, TRUE, TRUE);
  if (!::IsWindow(window)) return;  // a view may close it right away
  if (makeVisible) {
    if (view) view->OnActivateFrame(WA_INACTIVE, this);
    int command = -1;
    CWinApp* const app = AfxGetApp();
    if (app && app->m_pMainWnd == this) {
      command = app->m_nCmdShow;  // as the program was started; the next time as it is
      app->m_nCmdShow = -1;
    }
    ActivateFrame(command);
    // Showing the frame can make another view active, so the one found above is told only if it
    // still is.
    if (view && GetActiveView() == view) view->OnActivateView(TRUE, view, view);
  }
  // Counts come before the title, which shows the number in m_nWindow.
  if (document) document->UpdateFrameCounts();
  OnUpdateFrameTitle(TRUE);
}

void CFrameWnd::ActivateFrame(int command) {
  // A hidden window is shown and a minimised one restored. Otherwise the command stays -1 and
  // ShowWindow isn't called, so a maximised frame stays maximised.
  if (command == -1) {
    if (!IsWindowVisible())
      command = SW_SHOWNORMAL;
    else if (IsIconic())
      command = SW_RESTORE;
  }
  if (command != -1) ShowWindow(command);
  // If the frame has a dialog open, GetLastActivePopup gives that dialog, which should come to the
  // front instead of its disabled owner.
  if (::IsWindow(m_hWnd) && !(GetStyle() & WS_CHILD) && IsWindowVisible() && !IsIconic())
    ::SetForegroundWindow(::GetLastActivePopup(m_hWnd));
}

// ---- Title --------------------------------------------------------------------------------------

void CFrameWnd::OnUpdateFrameTitle(BOOL addToTitle) {
  if (!(GetStyle() & FWS_ADDTOTITLE)) return;
  const CDocument* const document = GetActiveDocument();
  UpdateFrameTitleForDocument(addToTitle && document ? LPCSTR(document->GetTitle()) : nullptr);
}

void CFrameWnd::UpdateFrameTitleForDocument(LPCSTR documentName) {
  CString document(documentName);
  // For m_strTitle "Editor", document "a.txt" and m_nWindow 2 the title becomes "a.txt:2 -
  // Editor", or "Editor - a.txt:2" without FWS_PREFIXTITLE. With m_nWindow at -1 no number is
  // added, and if either part is empty the dash goes too.
  if (!document.IsEmpty() && m_nWindow > 0) {
    CString number;
    number.Format(":%d", m_nWindow);
    document += number;
  }
  CString title = m_strTitle;
  if (!document.IsEmpty()) {
    const bool first = (GetStyle() & FWS_PREFIXTITLE) != 0;
    const CString& a = first ? document : m_strTitle;
    const CString& b = first ? m_strTitle : document;
    title = b.IsEmpty() ? a : a.IsEmpty() ? b : a + " - " + b;
  }
  CString now;
  GetWindowText(now);
  // Setting the same text again would only redraw the caption for nothing.
  if (now != title) SetWindowText(title);
}

// ---- Layout -------------------------------------------------------------------------------------

void CFrameWnd::RecalcLayout(BOOL) {
  // SetWindowPos below sends WM_SIZE, and OnSize calls this method again; the flag stops that
  // recursion.
  if (m_bInRecalcLayout || !m_hWnd) return;
  m_bInRecalcLayout = TRUE;
  // This pass does what DelayRecalcLayout had put off, so the idle handler needn't repeat it.
  m_nIdleFlags &= ~static_cast<UINT>(idleLayout | idleNotify);
  if (GetStyle() & FWS_SNAPTOBARS) {
    // The bars are first asked how much they need of a very large area, without being moved. The
    // second call lays them out in the size found, and CalcWindowRect adds the frame's own
    // borders.
    CRect rect(0, 0, 32767, 32767);
    RepositionBars(0, 0xFFFF, AFX_IDW_PANE_FIRST, reposQuery, rect, rect, FALSE);
    RepositionBars(0, 0xFFFF, AFX_IDW_PANE_FIRST, reposExtra, m_rectBorder, rect, TRUE);
    CalcWindowRect(rect);
    SetWindowPos(nullptr, 0, 0, rect.Width(), rect.Height(),
                 SWP_NOACTIVATE | SWP_NOMOVE | SWP_NOZORDER);
  } else {
    // The pane with the id AFX_IDW_PANE_FIRST gets what the bars leave, less m_rectBorder.
    RepositionBars(0, 0xFFFF, AFX_IDW_PANE_FIRST, reposExtra, m_rectBorder);
  }
  m_bInRecalcLayout = FALSE;
}

void CFrameWnd::DelayRecalcLayout(BOOL notify) {
  // Only marks the work. With `notify` the bits 1 and 4 are set, which makes 5; without it only 1
  // is added, and an earlier 4 stays.
  m_nIdleFlags |= static_cast<UINT>(idleLayout | (notify ? idleNotify : 0));
}

void CFrameWnd::OnSize(UINT type, int width, int height) {
  CWnd::OnSize(type, width, height);
  // A minimised frame has no client area to share out, and a layout would squeeze the view to
  // nothing.
  if (type != SIZE_MINIMIZED) RecalcLayout();
}

BOOL CFrameWnd::OnEraseBkgnd(CDC*) {
  // A view paints all of what the bars leave.
  if (m_pViewActive) return TRUE;
  return static_cast<BOOL>(Default());
}

// ---- Activation ---------------------------------------------------------------------------------

// Also when the frame is about to be disabled, which takes the focus from its controls.
void CFrameWnd::NoteFocus() {
  CFrameWnd* const shown = GetActiveFrame();
  CView* const view = shown ? shown->GetActiveView() : nullptr;
  const HWND focus = ::GetFocus();
  // When the focus is already outside the frame the earlier note is kept, as WM_CANCELMODE may
  // have made it before WM_ACTIVATE comes. Focus within the view is noted as null, because
  // ordinary activation leads back there anyway.
  if (::IsChild(m_hWnd, focus)) {
    const bool isInView = view && (focus == view->m_hWnd || ::IsChild(view->m_hWnd, focus));
    m_hWndFocus = isInView ? HWND() : focus;
  }
  if (view) view->OnActivateFrame(WA_INACTIVE, this);
}

bool CFrameWnd::ReturnFocus() {
  // The note is good for one return only. A null or destroyed window fails the IsChild test.
  const HWND focus = std::exchange(m_hWndFocus, HWND());
  if (!::IsChild(m_hWnd, focus) || !::IsWindowVisible(focus) || !::IsWindowEnabled(focus))
    return false;
  // Another child may have come to the front meanwhile.
  const CFrameWnd* const shown = GetActiveFrame();
  // Climbs from the noted window to the frame, which IsChild has shown to be above it. An MDI
  // child on the way that isn't the active one means the note is out of date, and focusing inside
  // it would bring the wrong child forward.
  for (HWND each = focus; each != m_hWnd; each = ::GetParent(each))
    if ((::GetWindowLong(each, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_MDICHILD)) &&
        each != shown->m_hWnd)
      return false;
  ::SetFocus(focus);
  return true;
}

void CFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized) {
  const bool active = state != WA_INACTIVE;
  const bool goesOn = active && !minimized && ReturnFocus();
  // Skipped once the focus is back in place: the default handling would put it on the frame, and
  // OnSetFocus would hand it to the view.
  if (!goesOn) CWnd::OnActivate(state, other, minimized);
  ShowFloatingActive(active || HasFloating(other));
  // The frame has lost activation to one of its own floating bars, so its caption is drawn active
  // again.
  if (!active && HasFloating(other)) SendMessage(WM_NCACTIVATE, TRUE);
  CFrameWnd* const shown = GetActiveFrame();
  CView* const view = shown ? shown->GetActiveView() : nullptr;
  if (active && !minimized && !goesOn && view) view->OnActivateView(TRUE, view, view);
  if (!active)
    NoteFocus();
  else if (view)
    view->OnActivateFrame(state, this);
}

// Floating bars are part of the frame: while one of them is in use all their captions are active.
bool CFrameWnd::HasFloating(const CWnd* window) const {
  return std::ranges::any_of(floating_, [window](const CWnd* bar) { return bar == window; });
}
void CFrameWnd::ShowFloatingActive(bool active) {
  for (CMiniDockFrameWnd* const frame : std::vector<CMiniDockFrameWnd*>(floating_))
    frame->SendMessage(WM_FLOATSTATUS, active ? FS_ACTIVATE : FS_DEACTIVATE);
}

BOOL CFrameWnd::OnNcActivate(BOOL active) {
  // The flag holds for one message and is cleared right after. The test for a disabled window
  // comes last, so it overrules the flag.
  if (m_nFlags & WF_STAYACTIVE) active = TRUE;
  m_nFlags &= ~WF_STAYACTIVE;
  if (!IsWindowEnabled()) active = FALSE;
  return static_cast<BOOL>(DefWindowProc(WM_NCACTIVATE, static_cast<WPARAM>(active), 0));
}

void CFrameWnd::OnSetFocus(CWnd* before) {
  if (m_pViewActive)
    m_pViewActive->SetFocus();
  else
    CWnd::OnSetFocus(before);
}

void CFrameWnd::OnEnable(BOOL enable) {
  Default();
  // A disabled frame disables what floats beside it.
  for (CMiniDockFrameWnd* const frame : floating_)
    frame->SendMessage(WM_FLOATSTATUS, enable ? FS_ENABLE : FS_DISABLE);
}

void CFrameWnd::OnSysCommand(UINT id, LPARAM lParam) {
  CFrameWnd* const top = GetTopLevelFrame();
  if (top && top->m_bHelpMode) {
    // Windows uses the low four bits itself, so they are masked off before comparing: a double
    // click on the caption sends 0xF032, which becomes SC_MAXIMIZE, 0xF030.
    const UINT command = id & 0xFFF0;
    if (command == SC_SIZE || command == SC_MOVE || command == SC_MINIMIZE ||
        command == SC_MAXIMIZE || command == SC_RESTORE || command == SC_CLOSE) {
      SendMessage(WM_COMMANDHELP, 0, static_cast<LPARAM>(HID_BASE_COMMAND + id));
      return;
    }
  }
  CWnd::OnSysCommand(id, lParam);
}

void CFrameWnd::OnDropFiles(HDROP drop) {
  SetActiveWindow();
  // The index 0xFFFFFFFF asks for the number of files instead of a name.
  const UINT count = DragQueryFile(drop, 0xFFFFFFFF, nullptr, 0);
  CWinApp* const app = AfxGetApp();
  // The program is tested in the loop's condition and not by an early return, so that DragFinish
  // still frees the drop.
  for (UINT i = 0; app && i < count; ++i) {
    char path[MAX_PATH] = {};
    if (DragQueryFile(drop, i, path, sizeof path)) app->OpenDocumentFile(path);
  }
  DragFinish(drop);
}

// Scroll bars that several views share stand beside them, in the frame.
void CFrameWnd::OnHScroll(UINT, UINT, CScrollBar*) {
  // The raw parameters are passed on, so that the view gets the code, position and scroll bar just
  // as the frame did.
  const MSG& message = *GetCurrentMessage();
  if (m_pViewActive) m_pViewActive->SendMessage(WM_HSCROLL, message.wParam, message.lParam);
}
void CFrameWnd::OnVScroll(UINT, UINT, CScrollBar*) {
  const MSG& message = *GetCurrentMessage();
  if (m_pViewActive) m_pViewActive->SendMessage(WM_VSCROLL, message.wParam, message.lParam);
}

BOOL CFrameWnd::OnQueryNewPalette() {
  return m_pViewActive ? static_cast<BOOL>(m_pViewActive->SendMessage(WM_QUERYNEWPALETTE))
                       : CWnd::OnQueryNewPalette();
}
void CFrameWnd::OnPaletteChanged(CWnd* changer) {
  CWnd::OnPaletteChanged(changer);
  // The view that changed the palette isn't told of its own change, since answering it by
  // realising the palette again could go on without end.
  if (m_pViewActive && changer != m_pViewActive)
    m_pViewActive->SendMessage(WM_PALETTECHANGED, changer ? changer->m_hWnd.number() : 0);
}
