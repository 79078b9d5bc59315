// Which object stands for which window, and how both come together and part.
#include "platform/windows/framework/wnd.h"

#include "platform/kernel/system.h"
#include "platform/messages/window.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/ole_drop.h"
#include "platform/windows/framework/thread_state.h"

using platform::threadState;

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

const CWnd CWnd::wndTop(HWND_TOP);
const CWnd CWnd::wndBottom(HWND_BOTTOM);
const CWnd CWnd::wndTopMost(HWND_TOPMOST);
const CWnd CWnd::wndNoTopMost(HWND_NOTOPMOST);

namespace {

// The objects of all threads. A window's messages find its object on whatever thread they run;
// FromHandle gives it to the window's own thread only.
class WindowObjects {
 public:
  // A default entry, with a null object, means that the window has none.
  struct Entry {
    CWnd* object = nullptr;
    DWORD thread = 0;
    AFX_MODULE_STATE* state = nullptr;  // of the module that attached it: its handlers run in it
  };
  // Gives a copy, so the caller can use it after the lock is released. The lock guards the table,
  // not the life of the object.
  Entry find(HWND window) {
    const std::lock_guard guard(lock_);
    const auto found = entries_.find(window);
    return found == entries_.end() ? Entry() : found->second;
  }
  // Records the thread that owns the window, not the one that calls. An earlier entry for the same
  // window is replaced.
  void enter(HWND window, CWnd* object) {
    const Entry entry{object, GetWindowThreadProcessId(window, nullptr), AfxGetModuleState()};
    const std::lock_guard guard(lock_);
    entries_[window] = entry;
  }
  // Another object may have been attached to the window since; its entry stays.
  void leave(HWND window, const CWnd* object) {
    const std::lock_guard guard(lock_);
    const auto found = entries_.find(window);
    if (found != entries_.end() && found->second.object == object) entries_.erase(found);
  }

 private:
  std::mutex lock_;
  std::unordered_map<HWND, Entry> entries_;
};

WindowObjects& objects() {
  static auto& all = *new WindowObjects;  // static windows leave it at the very end
  return all;
}

template <class Control>
std::unique_ptr<CWnd> make() {
  return std::make_unique<Control>();
}

// A control without an object is lent one of its kind, so that it may be cast to it.
std::unique_ptr<CWnd> objectForClass(HWND window) {
  struct Kind {
    const char* className;
    std::unique_ptr<CWnd> (*make)();
  };
  // Compared without regard to case, and the first match wins. Classes not listed get a plain
  // CWnd.
  static const Kind kinds[] = {
      {"Button", make<CButton>},
      {"Static", make<CStatic>},
      {"Edit", make<CEdit>},
      {"ListBox", make<CListBox>},
      {"ComboLBox", make<CListBox>},
      {"ComboBox", make<CComboBox>},
      {"ScrollBar", make<CScrollBar>},
      {WC_COMBOBOXEX, make<CComboBoxEx>},
      {WC_LISTVIEW, make<CListCtrl>},
      {WC_HEADER, make<CHeaderCtrl>},
      {WC_TREEVIEW, make<CTreeCtrl>},
      {WC_TABCONTROL, make<CTabCtrl>},
      {WC_IPADDRESS, make<CIPAddressCtrl>},
      {TOOLBARCLASSNAME, make<CToolBarCtrl>},
      {REBARCLASSNAME, make<CReBarCtrl>},
      {STATUSCLASSNAME, make<CStatusBarCtrl>},
      {TOOLTIPS_CLASS, make<CToolTipCtrl>},
      {TRACKBAR_CLASS, make<CSliderCtrl>},
      {PROGRESS_CLASS, make<CProgressCtrl>},
      {UPDOWN_CLASS, make<CSpinButtonCtrl>},
      {ANIMATE_CLASS, make<CAnimateCtrl>},
      {RICHEDIT_CLASS10, make<CRichEditCtrl>},
      {RICHEDIT_CLASS, make<CRichEditCtrl>},
  };
  if (platform::findWindow(window)) {  // asking for another program's class would cross to it
    char name[64] = {};
    GetClassName(window, name, sizeof name);
    const CString className(name);
    for (const Kind& kind : kinds)
      if (className.CompareNoCase(kind.className) == 0) return kind.make();
  }
  return std::make_unique<CWnd>();
}

}  // namespace

// Null also when the object exists but its window belongs to another thread.
CWnd* CWnd::FromHandlePermanent(HWND window) {
  const WindowObjects::Entry entry = objects().find(window);
  return entry.thread == GetCurrentThreadId() ? entry.object : nullptr;
}

CWnd* CWnd::FromHandle(HWND window) {
  if (!window) return nullptr;
  if (CWnd* const object = FromHandlePermanent(window)) return object;
  // Sets the handle directly instead of calling Attach: the object stays out of the table, so its
  // destructor doesn't destroy the window.
  const auto lend = [window] {
    std::unique_ptr<CWnd> made = objectForClass(window);
    made->m_hWnd = window;
    return made;
  };
  // Filed under CWnd whatever class was made, so a second call with the same handle finds the same
  // object until it is released.
  return threadState().lent.lend<CWnd>(RUNTIME_CLASS(CWnd), window.number(), lend,
                                       [](CWnd& old) { old.m_hWnd = nullptr; });
}

// Pointers that FromHandle lent on this thread are dead after this.
void CWnd::DeleteTempMap() { threadState().lent.release(0); }

BOOL CWnd::Attach(HWND window) {
  if (!window) return FALSE;
  m_hWnd = window;
  objects().enter(window, this);
  return TRUE;
}

// The window lives on and keeps its procedure; without an entry AfxWndProc gives its messages the
// default handling.
HWND CWnd::Detach() {
  const HWND window = std::exchange(m_hWnd, HWND());
  if (window) objects().leave(window, this);
  return window;
}

// The derived parts are gone by now, so messages sent while the window is destroyed reach only the
// handlers of CWnd. A derived class that needs them must destroy the window in its own destructor.
CWnd::~CWnd() {
  // A lent or constant object only names a window.
  if (m_hWnd && objects().find(m_hWnd).object == this) {
    ::DestroyWindow(m_hWnd);
    Detach();
  }
}

// ---- Making ------------------------------------------------------------------------------------

namespace {

// The system calls this before a new window gets its first message, so the object sees WM_NCCREATE
// and WM_CREATE too. Taking the object out of the state at once keeps windows made by its handlers
// from being attached to it.
LRESULT creationHook(int code, WPARAM wParam, LPARAM lParam) {
  platform::ThreadState& state = threadState();
  if (code == HCBT_CREATEWND && state.creating) {
    CWnd* const object = std::exchange(state.creating, nullptr);
    const HWND window(wParam);
    object->Attach(window);
    object->PreSubclassWindow();
    const auto before = reinterpret_cast<WNDPROC>(
        SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&AfxWndProc)));
    // The former procedure is kept for the default handling. AfxWndProc itself must not be kept,
    // or it would call itself.
    if (before != &AfxWndProc) *object->GetSuperWndProcAddr() = before;
  }
  return CallNextHookEx(state.creationHook, code, wParam, lParam);
}

}  // namespace

void AfxHookWindowCreate(CWnd* object) {
  platform::ThreadState& state = threadState();
  if (!state.creationHook)
    state.creationHook = SetWindowsHookEx(WH_CBT, creationHook, nullptr, GetCurrentThreadId());
  state.creating = object;
}

// TRUE if the hook took the object, FALSE if creation failed before that. A window made in
// another's WM_CREATE shares the hook and removes it first; the outer call then finds no hook and
// no waiting object, and still gives TRUE.
BOOL AfxUnhookWindowCreate() {
  platform::ThreadState& state = threadState();
  if (state.creationHook) UnhookWindowsHookEx(std::exchange(state.creationHook, HHOOK()));
  return std::exchange(state.creating, nullptr) == nullptr;
}

BOOL CWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                  UINT id, CCreateContext* context) {
  return CreateEx(0, className, text, style | WS_CHILD, rect, parent, id, context);
}

// Turns the corners into a size: {10, 20, 110, 70} becomes 100 by 50 at (10, 20). A child's id
// travels in the place of the menu.
BOOL CWnd::CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                    CWnd* parent, UINT id, LPVOID parameter) {
  return CreateEx(exStyle, className, text, style, rect.left, rect.top, rect.right - rect.left,
                  rect.bottom - rect.top, parent ? parent->m_hWnd : HWND(), HMENU(id), parameter);
}

BOOL CWnd::CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y,
                    int width, int height, HWND parent, HMENU menuOrId, LPVOID parameter) {
  // The order is that of CREATESTRUCT, with height before width and y before x.
  CREATESTRUCT wish{parameter, AfxGetInstanceHandle(),   menuOrId, parent,    height, width, y,
                    x,         static_cast<LONG>(style), text,     className, exStyle};
  // PostNcDestroy may delete the object, so nothing may touch it afterwards.
  if (!PreCreateWindow(wish)) {
    PostNcDestroy();
    return FALSE;
  }
  AfxHookWindowCreate(this);
  const HWND window = ::CreateWindowEx(
      wish.dwExStyle, wish.lpszClass, wish.lpszName, static_cast<DWORD>(wish.style), wish.x, wish.y,
      wish.cx, wish.cy, wish.hwndParent, wish.hMenu, wish.hInstance, wish.lpCreateParams);
  // Without a window nobody else would free an object that frees itself.
  if (!AfxUnhookWindowCreate()) PostNcDestroy();
  // Asks the local handle, not m_hWnd, as the object may have deleted itself by now.
  return window != nullptr;
}

BOOL CWnd::PreCreateWindow(CREATESTRUCT& description) {
  if (!description.lpszClass)
    description.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(nullptr, IDC_ARROW));
  return TRUE;
}

// A class known by name counts as registered; its other properties are not compared.
BOOL AfxRegisterClass(WNDCLASS* windowClass) {
  WNDCLASS known{};
  if (GetClassInfo(windowClass->hInstance, windowClass->lpszClassName, &known)) return TRUE;
  return RegisterClass(windowClass) != 0;
}

LPCSTR AfxRegisterWndClass(UINT style, HCURSOR cursor, HBRUSH background, HICON icon) {
  CString name;
  // All properties are in the name, so equal wishes share one class: instance 0x400000, style 8
  // and cursor 0x10003 alone give Afx:400000:8:10003:0:0.
  name.Format("Afx:%lX:%X:%lX:%lX:%lX", AfxGetInstanceHandle().number(), style, cursor.number(),
              background.number(), icon.number());
  WNDCLASS windowClass{};
  windowClass.style = style;
  windowClass.lpfnWndProc = ::DefWindowProc;
  windowClass.hInstance = AfxGetInstanceHandle();
  windowClass.hCursor = cursor;
  windowClass.hbrBackground = background;
  windowClass.hIcon = icon;
  windowClass.lpszClassName = name;
  if (!AfxRegisterClass(&windowClass)) AfxThrowResourceException();
  // The returned pointer leads into this string, which the thread's next call overwrites; a caller
  // that needs the name longer must copy it.
  std::string& kept = threadState().className;
  kept = name.view();
  return kept.c_str();
}

// ---- Subclassing -------------------------------------------------------------------------------

BOOL CWnd::SubclassWindow(HWND window) {
  // Attached before the procedure changes, so that the first message to reach AfxWndProc already
  // finds its object.
  if (!IsWindow(window) || !Attach(window)) return FALSE;
  PreSubclassWindow();
  const auto before = reinterpret_cast<WNDPROC>(
      SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&AfxWndProc)));
  WNDPROC* const super = GetSuperWndProcAddr();
  // A procedure that is already set stays.
  if (!*super && before != &AfxWndProc) *super = before;
  return TRUE;
}

BOOL CWnd::SubclassDlgItem(UINT id, CWnd* parent) {
  // A missing control gives a null window, which SubclassWindow refuses with FALSE.
  return SubclassWindow(::GetDlgItem(parent->m_hWnd, static_cast<int>(id)));
}

HWND CWnd::UnsubclassWindow() {
  WNDPROC* const super = GetSuperWndProcAddr();
  // The window gets its former procedure back while the object is still attached, so no message
  // falls between the two.
  SetWindowLongPtr(m_hWnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(*super));
  *super = nullptr;
  return Detach();
}

// ---- Ending ------------------------------------------------------------------------------------

BOOL CWnd::DestroyWindow() {
  if (!m_hWnd) return FALSE;
  // Kept in locals because the object may delete itself during the call; after it only the address
  // of this is compared.
  const HWND window = m_hWnd;
  const BOOL owned = objects().find(window).object == this;
  const BOOL done = ::DestroyWindow(window);
  // An object that never got the messages is parted here; one that did may be gone by now.
  if (owned && done && objects().find(window).object == this) Detach();
  return done;
}

void CWnd::OnNcDestroy() {
  CWinThread* const thread = AfxGetThread();
  if (thread && thread->m_pMainWnd == this) {
    // The program outlives its window while COM clients use it.
    if (thread != AfxGetApp() || AfxOleCanExitApp()) AfxPostQuitMessage(0);
    thread->m_pMainWnd = nullptr;
  }
  if (thread && thread->m_pActiveWnd == this) thread->m_pActiveWnd = nullptr;
  if (threadState().tipWindow == m_hWnd) DestroyThreadTip();
  if (m_pDropTarget) m_pDropTarget->Revoke();
  m_pControlDispatch.Release();
  m_pControl.Release();

  // Default may run a former procedure that puts in one of its own. Only an unchanged procedure is
  // set back, so that the other's stays.
  const LONG_PTR procedure = GetWindowLongPtr(m_hWnd, GWLP_WNDPROC);
  Default();
  if (GetWindowLongPtr(m_hWnd, GWLP_WNDPROC) == procedure) {
    WNDPROC* const super = GetSuperWndProcAddr();
    if (*super) SetWindowLongPtr(m_hWnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(*super));
    *super = nullptr;
  }
  // Default needed the handle, so parting comes only now. PostNcDestroy must be last, as it may
  // delete the object.
  Detach();
  PostNcDestroy();
}

// ---- The procedure of all ----------------------------------------------------------------------

LRESULT CALLBACK AfxWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  // Answered before the table is asked, so it tells that a window uses this procedure even if it
  // has no object.
  if (message == WM_QUERYAFXWNDPROC) return 1;
  const WindowObjects::Entry entry = objects().find(window);
  if (!entry.object) return ::DefWindowProc(window, message, wParam, lParam);
  // Handlers run with the state of the module that attached the object, not of the one whose code
  // happened to send the message.
  AFX_MANAGE_STATE(entry.state);
  return AfxCallWndProc(entry.object, window, message, wParam, lParam);
}
