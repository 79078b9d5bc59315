/*
 * Runs a main window whose client area holds document windows, built on the MDI client window of
 * Windows. Commands and keys that reach the main frame are offered to the active child first and
 * then to the frame; while a child is asked, askedChild marks it so that it leaves the program to
 * the frame. Children bring their own menu into the frame through ShowMenu, and title changes go
 * from the child to the frame, at once or through the idleTitle flag at the next idle time. The
 * MDI client has to exist before a child can be created, and most changes to a child go through
 * messages to it.
 */
#include "platform/windows/framework/frames/mdi.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"

IMPLEMENT_DYNCREATE(CMDIFrameWnd, CFrameWnd)
IMPLEMENT_DYNCREATE(CMDIChildWnd, CFrameWnd)

// ---- The frame around --------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMDIFrameWnd, CFrameWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ACTIVATE()
ON_MESSAGE(WM_COMMANDHELP, &CMDIFrameWnd::OnCommandHelp)
ON_COMMAND(ID_WINDOW_NEW, &CMDIFrameWnd::OnWindowNew)
ON_UPDATE_COMMAND_UI_RANGE(ID_WINDOW_NEW, ID_WINDOW_TILE_VERT, &CMDIFrameWnd::OnUpdateMDIWindowCmd)
ON_COMMAND_EX_RANGE(ID_WINDOW_ARRANGE, ID_WINDOW_TILE_VERT, &CMDIFrameWnd::OnMDIWindowCmd)
END_MESSAGE_MAP()

BOOL CMDIFrameWnd::PreCreateWindow(CREATESTRUCT& description) {
  // A class chosen by a derived frame is kept. The one made here is given no background brush, as
  // the MDI client covers the inside of the frame.
  if (!description.lpszClass)
    description.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW));
  return CFrameWnd::PreCreateWindow(description);
}

HMENU CMDIFrameWnd::GetWindowMenuPopup(HMENU menuBar) {
  if (!menuBar) return nullptr;
  // Searches from the right, where the Window menu usually stands. It is known by its commands and
  // not by its caption, so a translated menu works as well.
  for (int i = ::GetMenuItemCount(menuBar) - 1; i >= 0; --i) {
    const HMENU popup = ::GetSubMenu(menuBar, i);
    for (int j = 0; popup && j < ::GetMenuItemCount(popup); ++j) {
      const UINT id = ::GetMenuItemID(popup, j);
      // A nested popup reports its id as -1, which lies outside this range, so it does not match
      // by accident.
      if (id >= ID_WINDOW_NEW && id <= ID_WINDOW_TILE_VERT) return popup;
    }
  }
  return nullptr;
}

BOOL CMDIFrameWnd::OnCreateClient(LPCREATESTRUCT description, CCreateContext*) {
  // The default menu goes first; without one, the menu that the window already has is used.
  CMenu* const menu = m_hMenuDefault ? CMenu::FromHandle(m_hMenuDefault) : GetMenu();
  const HMENU popup = menu ? GetWindowMenuPopup(*menu) : HMENU();
  return CreateClient(description, CMenu::FromHandle(popup));
}

BOOL CMDIFrameWnd::CreateClient(LPCREATESTRUCT description, CMenu* windowMenu) {
  // The client adds the list of open children to this popup and numbers them upward from
  // AFX_IDM_FIRST_MDICHILD. OnCommand has to pass those ids back to it.
  CLIENTCREATESTRUCT wish{windowMenu ? windowMenu->m_hMenu : HMENU(), AFX_IDM_FIRST_MDICHILD};
  // Scroll bars that the frame was to have belong to the area of its children.
  constexpr LONG bars = static_cast<LONG>(WS_HSCROLL | WS_VSCROLL);
  // MDIS_ALLCHILDSTYLES lets children keep the styles they ask for, where the client would
  // otherwise impose its own set.
  DWORD style = WS_VISIBLE | WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS | MDIS_ALLCHILDSTYLES;
  if (description->style & bars) {
    style |= static_cast<DWORD>(description->style & bars);
    ModifyStyle(static_cast<DWORD>(bars), 0, SWP_FRAMECHANGED);
  }
  // Created with no size, since RecalcLayout places it later in the room that the bars leave. The
  // id AFX_IDW_PANE_FIRST marks it as the pane to be fitted.
  m_hWndMDIClient =
      ::CreateWindowEx(WS_EX_CLIENTEDGE, MDICLIENTCLASSNAME, nullptr, style, 0, 0, 0, 0, m_hWnd,
                       HMENU(AFX_IDW_PANE_FIRST), AfxGetInstanceHandle(), &wish);
  return static_cast<bool>(m_hWndMDIClient);
}

LRESULT CMDIFrameWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  const WNDPROC super = *GetSuperWndProcAddr();
  // A subclassed frame's older procedure knows nothing of the children.
  if (super && super != &::DefWindowProc)
    return ::CallWindowProc(super, m_hWnd, message, wParam, lParam);
  // DefFrameProc needs the client's handle to handle the window list, the focus and the menu of a
  // maximised child.
  return ::DefFrameProc(m_hWnd, m_hWndMDIClient, message, wParam, lParam);
}

void CMDIFrameWnd::OnDestroy() {
  // The children leave their menus while the frame still has its own.
  if (m_hWndMDIClient && m_hMenuDefault) OnUpdateFrameMenu(nullptr);
  CFrameWnd::OnDestroy();
}

void CMDIFrameWnd::OnSize(UINT type, int, int) {
  // The default would give the children's area all of the frame.
  if (type != SIZE_MINIMIZED) RecalcLayout();
}

void CMDIFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized) {
  CFrameWnd::OnActivate(state, other, minimized);
  // Focus that landed on the frame itself would leave the keyboard without a target. The client
  // passes it on to its active child; focus that is already elsewhere stays there.
  if (state != WA_INACTIVE && !minimized && m_hWndMDIClient && ::GetFocus() == m_hWnd)
    ::SetFocus(m_hWndMDIClient);
}

// ---- Commands of the frame ---------------------------------------------------------------------

namespace {

// The child that its frame asks about a command; the program is asked last, by the frame.
thread_local const CMDIChildWnd* askedChild = nullptr;

// Marks a child for the length of one question and puts the earlier mark back on every way out. A
// handler may route another command while it is being asked, so the marks can nest. A copy would
// restore the mark twice, so copying is ruled out.
class Asking {
 public:
  explicit Asking(const CMDIChildWnd* child) : before_(std::exchange(askedChild, child)) {}
  ~Asking() { askedChild = before_; }
  Asking(const Asking&) = delete;
  Asking& operator=(const Asking&) = delete;

 private:
  const CMDIChildWnd* before_;
};

}  // namespace

// FALSE while the frame is asking this very child, because the program's turn comes after the
// frame's. When a command starts at the child itself, the answer is TRUE.
BOOL CMDIChildWnd::AsksProgram() const { return askedChild != this; }

BOOL CMDIFrameWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  CMDIChildWnd* const child = MDIGetActive();
  if (child) {
    const Asking asking(child);
    // The child may override a command that the frame also knows. If it does not handle it, the
    // mark is gone before the frame takes its turn.
    if (child->OnCmdMsg(id, code, extra, handler)) return TRUE;
  }
  return CFrameWnd::OnCmdMsg(id, code, extra, handler);
}

BOOL CMDIFrameWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
  const UINT id = LOWORD(wParam);
  // The window list and the maximised child's system commands are the MDI client's.
  if (!lParam && id >= 0xF000) {
    DefWindowProc(WM_COMMAND, wParam, lParam);
    return TRUE;
  }
  // A set lParam means a notice from a control of the frame, which is no concern of the child.
  CMDIChildWnd* const child = lParam ? nullptr : MDIGetActive();
  if (child) {
    const Asking asking(child);
    // A nonzero result means that the child dealt with the command; otherwise the frame's own
    // handlers follow.
    if (AfxCallWndProc(child, child->m_hWnd, WM_COMMAND, wParam, lParam)) return TRUE;
  }
  return CFrameWnd::OnCommand(wParam, lParam);
}

BOOL CMDIFrameWnd::PreTranslateMessage(MSG* message) {
  // Calls CWnd's version and passes over CFrameWnd's, because the frame's own keys may be tried
  // only after those of the child.
  if (CWnd::PreTranslateMessage(message)) return TRUE;
  if (message->message < WM_KEYFIRST || message->message > WM_KEYLAST) return FALSE;
  CMDIChildWnd* const child = MDIGetActive();
  if (child && child->PreTranslateMessage(message)) return TRUE;
  const HACCEL keys = GetDefaultAccelerator();
  if (keys && ::TranslateAccelerator(m_hWnd, keys, message)) return TRUE;
  // Last come the keys of MDI itself, such as Ctrl+F4 and Ctrl+F6, so that an accelerator table
  // can claim them first.
  return ::TranslateMDISysAccel(m_hWndMDIClient, message);
}

HACCEL CMDIFrameWnd::GetDefaultAccelerator() { return m_hAccelTable; }

void CMDIFrameWnd::OnUpdateMDIWindowCmd(CCmdUI* item) { item->Enable(MDIGetActive() != nullptr); }

BOOL CMDIFrameWnd::OnMDIWindowCmd(UINT id) {
  switch (id) {
    case ID_WINDOW_ARRANGE:
      MDIIconArrange();
      return TRUE;
    case ID_WINDOW_CASCADE:
      // Disabled children are left where they are.
      MDICascade(static_cast<int>(MDITILE_SKIPDISABLED));
      return TRUE;
    case ID_WINDOW_TILE_HORZ:
      MDITile(static_cast<int>(MDITILE_HORIZONTAL));
      return TRUE;
    case ID_WINDOW_TILE_VERT:
      MDITile(static_cast<int>(MDITILE_VERTICAL));
      return TRUE;
    default:
      // An id outside these four is left for other handlers.
      return FALSE;
  }
}

void CMDIFrameWnd::OnWindowNew() {
  CMDIChildWnd* const child = MDIGetActive();
  // Each step gives null if the one before did, so without a child, document or template nothing
  // happens. A frame implies a template, so the last line can use kind. The new frame shows the
  // same document, with the active child as its model.
  CDocument* const document = child ? child->GetActiveDocument() : nullptr;
  CDocTemplate* const kind = document ? document->GetDocTemplate() : nullptr;
  CFrameWnd* const frame = kind ? kind->CreateNewFrame(document, child) : nullptr;
  if (frame) kind->InitialUpdateFrame(frame, document);
}

// ---- Children ----------------------------------------------------------------------------------

CMDIChildWnd* CMDIFrameWnd::MDIGetActive(BOOL* maximized) const {
  BOOL large = FALSE;
  // Without a client the answer is null and not maximised, so this may be called before
  // CreateClient and while the frame is being taken down.
  const HWND child = m_hWndMDIClient ? HWND(::SendMessage(m_hWndMDIClient, WM_MDIGETACTIVE, 0,
                                                          reinterpret_cast<LPARAM>(&large)))
                                     : HWND();
  if (maximized) *maximized = large;
  // Looks only among windows with a lasting object. A child of another class gives null as well.
  return dynamic_cast<CMDIChildWnd*>(FromHandlePermanent(child));
}

CFrameWnd* CMDIFrameWnd::GetActiveFrame() {
  CMDIChildWnd* const child = MDIGetActive();
  // With no child open the frame counts as its own active frame, so the result is not null.
  return child ? static_cast<CFrameWnd*>(child) : this;
}

void CMDIFrameWnd::MDIActivate(CWnd* child) {
  ::SendMessage(m_hWndMDIClient, WM_MDIACTIVATE, child->m_hWnd.number(), 0);
}
// Zero in both parameters means the child after the active one.
void CMDIFrameWnd::MDINext() { ::SendMessage(m_hWndMDIClient, WM_MDINEXT, 0, 0); }
void CMDIFrameWnd::MDIMaximize(CWnd* child) {
  ::SendMessage(m_hWndMDIClient, WM_MDIMAXIMIZE, child->m_hWnd.number(), 0);
}
void CMDIFrameWnd::MDIRestore(CWnd* child) {
  ::SendMessage(m_hWndMDIClient, WM_MDIRESTORE, child->m_hWnd.number(), 0);
}
void CMDIFrameWnd::MDICascade(int flags) {
  ::SendMessage(m_hWndMDIClient, WM_MDICASCADE, static_cast<WPARAM>(flags), 0);
}
void CMDIFrameWnd::MDITile(int flags) {
  ::SendMessage(m_hWndMDIClient, WM_MDITILE, static_cast<WPARAM>(flags), 0);
}
void CMDIFrameWnd::MDIIconArrange() { ::SendMessage(m_hWndMDIClient, WM_MDIICONARRANGE, 0, 0); }

// ---- Menu and title ----------------------------------------------------------------------------

void CMDIFrameWnd::OnUpdateFrameMenu(HMENU alternative) {
  CMDIChildWnd* const child = MDIGetActive();
  if (child) {
    // The active child decides, since its own menu goes before the frame's default. ShowMenu is
    // reached from there.
    child->OnUpdateFrameMenu(TRUE, child, alternative);
    return;
  }
  ShowMenu(alternative ? alternative : m_hMenuDefault);
}

// Goes through the client and not SetMenu, because the client must also move the window list, and
// the buttons of a maximised child, to the new menu. If the menu has no Window popup, null is
// passed for it.
void CMDIFrameWnd::ShowMenu(HMENU menu) {
  ::SendMessage(m_hWndMDIClient, WM_MDISETMENU, menu.number(),
                static_cast<LPARAM>(GetWindowMenuPopup(menu).number()));
}

// A maximised child has no caption, so its name goes into the frame's, whatever it shows.
void CMDIFrameWnd::OnUpdateFrameTitle(BOOL addToTitle) {
  if (!(GetStyle() & FWS_ADDTOTITLE)) return;
  CMDIChildWnd* const child = MDIGetActive();
  CDocument* document = GetActiveDocument();
  // The frame may have no document of its own; then the active child's is used.
  if (!document && child) document = child->GetActiveDocument();
  CString text;
  if (child && (child->GetStyle() & WS_MAXIMIZE)) {
    child->GetWindowText(text);
    // A maximised child with the caption "Report:2" gives "[Report:2]". A child that is not
    // maximised shows its own caption, so the plain document title is enough.
    if (!text.IsEmpty()) text = "[" + text + "]";
  } else if (document) {
    text = document->GetTitle();
  }
  // Null leaves the frame's own title alone, without a document part.
  UpdateFrameTitleForDocument(addToTitle && !text.IsEmpty() ? LPCSTR(text) : nullptr);
}

LRESULT CMDIFrameWnd::OnCommandHelp(WPARAM wParam, LPARAM lParam) {
  CMDIChildWnd* const child = MDIGetActive();
  // The child goes first, unless the message names a topic or a menu command is tracked, which the
  // frame knows about. A child without a help id answers FALSE, and the frame tries its own.
  if (!lParam && !IsTracking() && child &&
      AfxCallWndProc(child, child->m_hWnd, WM_COMMANDHELP, wParam, lParam))
    return TRUE;
  return CFrameWnd::OnCommandHelp(wParam, lParam);
}

// ---- A child frame -----------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMDIChildWnd, CFrameWnd)
ON_WM_NCCREATE()
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_MDIACTIVATE()
ON_WM_NCACTIVATE()
ON_WM_MOUSEACTIVATE()
ON_WM_WINDOWPOSCHANGING()
END_MESSAGE_MAP()

BOOL CMDIChildWnd::PreCreateWindow(CREATESTRUCT& description) {
  if (!CFrameWnd::PreCreateWindow(description)) return FALSE;
  // Added after the base has had its say, since an MDI child cannot exist without WS_CHILD.
  description.style |= static_cast<LONG>(WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN);
  return TRUE;
}

BOOL CMDIChildWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                          CMDIFrameWnd* parent, CCreateContext* context) {
  if (!parent) parent = dynamic_cast<CMDIFrameWnd*>(AfxGetMainWnd());
  // The client is what creates the child, so a parent that has none yet is no use.
  if (!parent || !parent->m_hWndMDIClient) {
    // No window exists whose end would bring this call, so it is made by hand. A frame in MFC
    // deletes itself here, so no member may be touched after a failure.
    PostNcDestroy();
    return FALSE;
  }
  m_strTitle = text;
  CREATESTRUCT wish{};
  wish.dwExStyle = WS_EX_MDICHILD;
  wish.lpszClass = className;
  wish.lpszName = text;
  wish.style = static_cast<LONG>(style);
  wish.x = rect.left;
  wish.y = rect.top;
  // CW_USEDEFAULT on the left means that Windows chooses the size too, and the differences would
  // be meaningless. Otherwise a rect from 10, 20 to 310, 220 gives 300 by 200.
  const bool free = rect.left == CW_USEDEFAULT;
  wish.cx = free ? CW_USEDEFAULT : rect.right - rect.left;
  wish.cy = free ? CW_USEDEFAULT : rect.bottom - rect.top;
  wish.hwndParent = parent->m_hWnd;
  wish.hInstance = AfxGetInstanceHandle();
  wish.lpCreateParams = context;
  // May change any field of wish, so the structure for the client is filled from it afterwards.
  if (!PreCreateWindow(wish)) {
    PostNcDestroy();
    return FALSE;
  }
  // A template shows its frame only when there is a document in it.
  MDICREATESTRUCT child{wish.lpszClass,
                        wish.lpszName,
                        wish.hInstance,
                        wish.x,
                        wish.y,
                        wish.cx,
                        wish.cy,
                        static_cast<DWORD>(wish.style),
                        reinterpret_cast<LPARAM>(context)};
  // The client makes the window, so the object has to be tied to it by a hook during creation;
  // otherwise the first messages, WM_NCCREATE and WM_CREATE among them, would miss it.
  AfxHookWindowCreate(this);
  const HWND window(
      ::SendMessage(parent->m_hWndMDIClient, WM_MDICREATE, 0, reinterpret_cast<LPARAM>(&child)));
  // FALSE means that the hook was not used up, so no window ever came and the object must be
  // cleaned up here. If a window came and was destroyed again, its own end has done that.
  if (!AfxUnhookWindowCreate()) PostNcDestroy();
  return static_cast<bool>(window);
}

BOOL CMDIChildWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
  m_nIDHelp = id;
  CString texts;
  if (texts.LoadString(id)) AfxExtractSubString(m_strTitle, texts, 0);
  // Menu and keys are those of the document's kind, unless the frame was given some already.
  const auto* const kind =
      context ? dynamic_cast<const CMultiDocTemplate*>(context->m_pNewDocTemplate) : nullptr;
  // The handles are shared with the template and not copied, so all frames of that kind use the
  // same menu and keys.
  if (kind && !m_hMenuShared) m_hMenuShared = kind->m_hMenuShared;
  if (kind && !m_hAccelTable) m_hAccelTable = kind->m_hAccelTable;
  const CString className(GetIconWndClass(style, id));
  // Create assigns m_strTitle from the pointer it gets, so the text is held in a separate string.
  // The frame is made hidden, and ActivateFrame shows it later.
  const CString title = m_strTitle;
  if (!Create(className.IsEmpty() ? nullptr : LPCSTR(className), title, style & ~WS_VISIBLE,
              rectDefault, dynamic_cast<CMDIFrameWnd*>(parent), context))
    return FALSE;
  // Only a frame that got neither menu nor keys looks for a key table under its own id.
  if (!m_hAccelTable && !m_hMenuShared) LoadAccelTable(MAKEINTRESOURCE(static_cast<int>(id)));
  return TRUE;
}

int CMDIChildWnd::OnCreate(LPCREATESTRUCT description) {
  // For an MDI child lpCreateParams points to the MDICREATESTRUCT, and the context that Create put
  // in lParam has to be taken out of it.
  const auto* const wish = static_cast<const MDICREATESTRUCT*>(description->lpCreateParams);
  return OnCreateHelper(description,
                        wish ? reinterpret_cast<CCreateContext*>(wish->lParam) : nullptr);
}

LRESULT CMDIChildWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  // The default for MDI children also handles maximising, moving among the children and their
  // system keys, which the ordinary one does not.
  return ::DefMDIChildProc(m_hWnd, message, wParam, lParam);
}

BOOL CMDIChildWnd::DestroyWindow() {
  if (!m_hWnd) return FALSE;
  // The client must do the destroying, so that it can activate another child and update its window
  // list.
  MDIDestroy();
  return TRUE;
}

void CMDIChildWnd::OnDestroy() {
  // Looked up while the child is still in place. The title is only flagged, so it is made at idle
  // time, when the child is gone.
  CMDIFrameWnd* const frame = GetMDIFrame();
  CFrameWnd::OnDestroy();
  if (frame) frame->m_nIdleFlags |= idleTitle;
}

BOOL CMDIChildWnd::PreTranslateMessage(MSG* message) {
  if (CWnd::PreTranslateMessage(message)) return TRUE;
  if (message->message < WM_KEYFIRST || message->message > WM_KEYLAST) return FALSE;
  const HACCEL keys = GetDefaultAccelerator();
  CMDIFrameWnd* const frame = GetMDIFrame();
  // The command is sent to the frame and not to this child, so it takes the usual way through the
  // frame's OnCommand, which asks the active child first.
  return keys && frame && ::TranslateAccelerator(frame->m_hWnd, keys, message);
}

CMDIFrameWnd* CMDIChildWnd::GetMDIFrame() const {
  // The direct parent is the MDI client, and the frame is the parent of that. The result can be
  // null, so callers have to test it.
  return dynamic_cast<CMDIFrameWnd*>(FromHandlePermanent(::GetParent(::GetParent(m_hWnd))));
}

void CMDIChildWnd::MDIDestroy() {
  ::SendMessage(::GetParent(m_hWnd), WM_MDIDESTROY, m_hWnd.number(), 0);
}
void CMDIChildWnd::MDIActivate() {
  ::SendMessage(::GetParent(m_hWnd), WM_MDIACTIVATE, m_hWnd.number(), 0);
}
void CMDIChildWnd::MDIMaximize() {
  ::SendMessage(::GetParent(m_hWnd), WM_MDIMAXIMIZE, m_hWnd.number(), 0);
}
void CMDIChildWnd::MDIRestore() {
  ::SendMessage(::GetParent(m_hWnd), WM_MDIRESTORE, m_hWnd.number(), 0);
}

void CMDIChildWnd::ActivateFrame(int command) {
  const bool appears = !IsWindowVisible();
  // Beside a maximised child a new one is maximised too; SW_SHOWNORMAL would undo it.
  if (appears && command == -1) {
    BOOL maximized = FALSE;
    if (CMDIFrameWnd* const frame = GetMDIFrame()) frame->MDIGetActive(&maximized);
    // Only a hidden frame with no given command gets here; an explicit one is passed on unchanged.
    command = maximized || (GetStyle() & WS_MAXIMIZE) ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL;
  }
  CFrameWnd::ActivateFrame(command);
  // The client can be asked to activate the child only while its window exists. Afterwards the
  // client's menu is refreshed, so that the window list matches.
  if (!m_hWnd) return;
  MDIActivate();
  ::SendMessage(::GetParent(m_hWnd), WM_MDIREFRESHMENU, 0, 0);
}

CWnd* CMDIChildWnd::GetMessageBar() {
  CMDIFrameWnd* const frame = GetMDIFrame();
  // A child has no message line and borrows the frame's. This is why OnSetMessageString tells the
  // line's owner apart from the sender.
  return frame ? frame->GetMessageBar() : nullptr;
}

void CMDIChildWnd::OnUpdateFrameTitle(BOOL addToTitle) {
  CMDIFrameWnd* const frame = GetMDIFrame();
  if (GetStyle() & FWS_ADDTOTITLE) {
    const CDocument* const document = GetActiveDocument();
    CString title = m_strTitle;
    if (addToTitle && document) {
      title = document->GetTitle();
      // The number tells several windows on one document apart: the second on "Report" becomes
      // "Report:2". At 0 no number is added.
      if (m_nWindow > 0) {
        CString number;
        number.Format(":%d", m_nWindow);
        title += number;
      }
    }
    CString now;
    GetWindowText(now);
    // Sets the caption only if it differs, which spares a redraw at every update.
    if (now != title) SetWindowText(title);
  }
  // Must follow the caption, because the frame copies the text of a maximised child.
  if (frame) frame->OnUpdateFrameTitle(addToTitle);
}

void CMDIChildWnd::OnUpdateFrameMenu(HMENU alternative) {
  OnUpdateFrameMenu(TRUE, this, alternative);
}

void CMDIChildWnd::OnUpdateFrameMenu(BOOL activate, CWnd* activated, HMENU alternative) {
  CMDIFrameWnd* const frame = GetMDIFrame();
  if (!frame) return;
  HMENU menu = alternative ? alternative : m_hMenuShared;
  if (!activate) {
    // The child that follows brings its own menu, if it has one.
    if (activated) return;
    // The last child is leaving, so its menu is dropped and the frame's default comes back.
    menu = nullptr;
  }
  frame->ShowMenu(menu ? menu : frame->m_hMenuDefault);
}

void CMDIChildWnd::OnMDIActivate(BOOL activate, CWnd* activated, CWnd*) {
  CView* const view = GetActiveView();
  // What still is in the child's controls is taken over before it is left.
  if (view && !activate) view->OnActivateView(FALSE, view, view);
  CMDIFrameWnd* const frame = GetMDIFrame();
  if (!frame) return;
  OnUpdateFrameMenu(activate, activated, nullptr);
  // FALSE only when the last child goes, which leaves the frame's title without a document.
  frame->OnUpdateFrameTitle(activate || activated);
  // The view is checked again because the steps before may have changed the active one; a view
  // that is no longer active must not be told that it is.
  if (view && activate && GetActiveView() == view) view->OnActivateView(TRUE, view, view);
}

BOOL CMDIChildWnd::OnNcActivate(BOOL active) {
  // Goes straight to the MDI default, past CFrameWnd's handling, so the caption follows the
  // activation among the children.
  return static_cast<BOOL>(DefWindowProc(WM_NCACTIVATE, static_cast<WPARAM>(active), 0));
}

void CMDIChildWnd::OnSize(UINT type, int width, int height) {
  CFrameWnd::OnSize(type, width, height);
  // The frame's title shows whether there is a maximised child.
  if (CMDIFrameWnd* const frame = GetMDIFrame()) frame->m_nIdleFlags |= idleTitle;
}
