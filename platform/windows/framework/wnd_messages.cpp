// The way of a message through an object: its message map, its default, and the way back from a
// parent to the control that asked.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/thread_state.h"

using platform::threadState;

// These entries are reached after those of derived classes, because findEntry starts at the most
// derived map. A derived class that handles one of these messages thus replaces the handler here
// unless it calls it.
BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
ON_WM_NCDESTROY()
ON_WM_CTLCOLOR()
ON_WM_SYSCOLORCHANGE()
ON_WM_DRAWITEM()
ON_WM_MEASUREITEM()
ON_WM_DELETEITEM()
ON_WM_COMPAREITEM()
ON_WM_CHARTOITEM()
ON_WM_VKEYTOITEM()
ON_WM_PARENTNOTIFY()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
END_MESSAGE_MAP()

namespace {

// The record that Default() uses, for the length of one message.
class CurrentMessage {
 public:
  // The earlier record is kept and put back by the destructor. A message sent from within a
  // handler therefore doesn't disturb the outer one, even if an exception ends it.
  explicit CurrentMessage(MSG& message) : before_(std::exchange(threadState().message, &message)) {}
  ~CurrentMessage() { threadState().message = before_; }
  // A copy would put the earlier record back a second time, at the wrong moment.
  CurrentMessage(const CurrentMessage&) = delete;
  CurrentMessage& operator=(const CurrentMessage&) = delete;

 private:
  MSG* before_;
};

// A dialog whose start left it where it was, unseen, is centred.
class DialogCentering {
 public:
  DialogCentering(CWnd* dialog, UINT message)
      : dialog_(message == WM_INITDIALOG ? dialog->m_hWnd : HWND()) {
    // The place is noted before the dialog's start runs, so that finish can compare. For other
    // messages the handle is null and finish does nothing.
    if (dialog_) GetWindowRect(dialog_, &before_);
    hidden_ = dialog_ && !IsWindowVisible(dialog_);
  }
  void finish() const {
    // The object is looked up again by its handle because the start may have destroyed the dialog.
    CWnd* const dialog = dialog_ ? CWnd::FromHandlePermanent(dialog_) : nullptr;
    // A dialog that was visible before, or that its start has shown, keeps its place.
    if (!dialog || !hidden_ || dialog->IsWindowVisible()) return;
    if (dialog->GetStyle() & WS_CHILD) return;
    CRect now;
    dialog->GetWindowRect(now);
    // Its start may have sized it: what counts is where it stands.
    if (now.TopLeft() == before_.TopLeft() && dialog->CheckAutoCenter()) dialog->CenterWindow();
  }

 private:
  HWND dialog_;
  CRect before_;
  bool hidden_ = false;
};

}  // namespace

// Wraps the handling of one message: it sets the current record, calls WindowProc, centres a new
// dialog and catches framework exceptions. The order of the two locals and the call matters, since
// both must see the state before the handler runs.
LRESULT AfxCallWndProc(CWnd* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  MSG record{window, message, wParam, lParam, 0, {}};
  const CurrentMessage current(record);
  const DialogCentering centering(object, message);
  LRESULT result = 0;
  try {
    result = object->WindowProc(message, wParam, lParam);
    centering.finish();
  } catch (CException* exception) {
    CWinThread* const thread = AfxGetThread();
    // Without a thread object nobody can turn the exception into a result, so it goes on to the
    // caller.
    if (!thread) throw;
    result = thread->ProcessWndProcException(exception, &record);
  }
  return result;
}

// Outside a message the caller gets a blank record, never null. It is cleared on each such call,
// so nothing written to it lasts.
MSG* CWnd::GetCurrentMessage() {
  static thread_local MSG none;
  if (threadState().message) return threadState().message;
  none = {};
  return &none;
}

// Passes on the parameters as they arrived. A handler that wants the default to see changed values
// must call DefWindowProc itself.
LRESULT CWnd::Default() {
  const MSG& current = *GetCurrentMessage();
  return DefWindowProc(current.message, current.wParam, current.lParam);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  // A subclassed control has a procedure of its own from before, which must get the message for
  // the control to work. Without one the system's default is used.
  const WNDPROC super = *GetSuperWndProcAddr();
  return super ? CallWindowProc(super, m_hWnd, message, wParam, lParam)
               : ::DefWindowProc(m_hWnd, message, wParam, lParam);
}

// The default runs when OnWndMsg returns FALSE. A handler that wants it as well calls Default()
// itself.
LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  LRESULT result = 0;
  if (!OnWndMsg(message, wParam, lParam, &result)) result = DefWindowProc(message, wParam, lParam);
  return result;
}

namespace {

// Searches from the most derived map to its bases, so the first match is the most special one. The
// entries of a map end with one whose pfn is null.
const AFX_MSGMAP_ENTRY* findEntry(const AFX_MSGMAP* map, UINT message) {
  for (; map; map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
    for (const AFX_MSGMAP_ENTRY* entry = map->lpEntries; entry->pfn; ++entry) {
      // A registered message gets its number at run time, so the entry points to the variable
      // holding it.
      if (entry->pRegistered ? *entry->pRegistered == message : entry->nMessage == message)
        return entry;
    }
  }
  return nullptr;
}

bool asksForColor(UINT message) {
  return message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
}

}  // namespace

BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  if (message == WM_COMMAND) {
    // Commands and notifications don't go through the map by message number. They have their own
    // routes, by control id and code.
    if (!OnCommand(wParam, lParam)) return FALSE;
    if (result) *result = 1;
    return TRUE;
  }
  LRESULT answer = 0;
  if (message == WM_NOTIFY) {
    const auto* const header = reinterpret_cast<const NMHDR*>(lParam);
    // A notification without a sender can't be reflected or matched to an id, so it goes to the
    // default.
    if (!header->hwndFrom || !OnNotify(wParam, lParam, &answer)) return FALSE;
    if (result) *result = answer;
    return TRUE;
  }
  platform::MessageCall call{message, wParam, lParam, 0};
  AFX_CTLCOLOR color{};
  if (asksForColor(message)) {
    // The separate colour messages are folded into one WM_CTLCOLOR, with the kind as an offset.
    // WM_CTLCOLORSTATIC gives 0x138 - 0x132 = 6, which is CTLCOLOR_STATIC. The record is a local,
    // so a handler mustn't keep its address.
    color = {HWND(lParam), HDC(wParam), message - WM_CTLCOLORMSGBOX};
    call = {WM_CTLCOLOR, 0, reinterpret_cast<LPARAM>(&color), 0};
  }
  const AFX_MSGMAP_ENTRY* const entry = findEntry(GetMessageMap(), call.message);
  // An entry may be found and still decline the message, which then counts as not handled.
  if (!entry || !entry->pfn(this, call)) return FALSE;
  if (result) *result = call.result;
  return TRUE;
}

// ---- Commands and notifications ----------------------------------------------------------------

namespace {

// Finds out whether a command may be used, without touching a menu or control.
class CommandTest : public CCmdUI {
 public:
  explicit CommandTest(UINT id) { m_nID = id; }
  void Enable(BOOL on) override {
    enabled = on;
    m_bEnableChanged = TRUE;
  }
  // These do nothing, because an update handler sets more than the enabled state and there is no
  // item here to change.
  void SetCheck(int) override {}
  void SetRadio(BOOL) override {}
  void SetText(LPCSTR) override {}
  // Starts as TRUE, so a command without an update handler is allowed.
  BOOL enabled = TRUE;
};

}  // namespace

// A control's notification goes first to the control itself and then to this window's handlers.
// Without a control it is a command from a menu or accelerator.
BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
  const UINT id = LOWORD(wParam);
  const HWND control(lParam);
  int code = HIWORD(wParam);
  if (control) {
    if (ReflectLastMsg(control)) return TRUE;
  } else if (id) {
    // By way of an accelerator a command may come that is disabled.
    CommandTest test(id);
    OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &test, nullptr);
    // TRUE ends a disabled command here. With FALSE it would go on to the default.
    if (!test.enabled) return TRUE;
    // The high word tells a menu (0) from an accelerator (1). Both become the same code, so one
    // handler serves both.
    code = CN_COMMAND;
  }
  return id && OnCmdMsg(id, code, nullptr, nullptr);
}

BOOL CWnd::OnNotify(WPARAM, LPARAM lParam, LRESULT* result) {
  auto* const header = reinterpret_cast<NMHDR*>(lParam);
  const HWND control = header->hwndFrom;
  // The control's own handler comes first, and the parent's is asked only if it declines.
  if (ReflectLastMsg(control, result)) return TRUE;
  AFX_NOTIFY notify{result, header};
  // The low word of the code holds the notification and the high word WM_NOTIFY, which keeps it
  // apart from a WM_COMMAND code with the same number.
  return OnCmdMsg(LOWORD(static_cast<DWORD>(::GetDlgCtrlID(control))),
                  MAKELONG(static_cast<int>(header->code), static_cast<int>(WM_NOTIFY)), &notify,
                  nullptr);
}

// Controls without a permanent object have no handlers to ask, so for them the answer is FALSE and
// the parent goes on.
BOOL CWnd::ReflectLastMsg(HWND window, LRESULT* result) {
  CWnd* const control = FromHandlePermanent(window);
  return control && control->SendChildNotifyLastMsg(result);
}

// Takes the message from the current record, not from arguments, so it works only while the parent
// is handling that message.
BOOL CWnd::SendChildNotifyLastMsg(LRESULT* result) {
  const MSG& last = *GetCurrentMessage();
  return OnChildNotify(last.message, last.wParam, last.lParam, result);
}

// The place to override when a control wants to see its parent's messages before they are looked
// up as reflected ones.
BOOL CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  return ReflectChildNotify(message, wParam, lParam, result);
}

BOOL CWnd::ReflectChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  if (message == WM_COMMAND) {
    // The id is 0 because the control is asking its own map. The reflected number in the high word
    // keeps these handlers apart from those for notifications of the control's own children.
    const int code = MAKELONG(HIWORD(wParam), static_cast<int>(WM_COMMAND + WM_REFLECT_BASE));
    if (!OnCmdMsg(0, code, nullptr, nullptr)) return FALSE;
    if (result) *result = 1;
    return TRUE;
  }
  LRESULT unused = 0;
  // Callers may pass no result, but the handlers below write through the pointer.
  if (!result) result = &unused;
  if (message == WM_NOTIFY) {
    auto* const header = reinterpret_cast<NMHDR*>(lParam);
    AFX_NOTIFY notify{result, header};
    return OnCmdMsg(
        0, MAKELONG(static_cast<int>(header->code), static_cast<int>(WM_NOTIFY + WM_REFLECT_BASE)),
        &notify, nullptr);
  }
  if (asksForColor(message)) {
    AFX_CTLCOLOR color{m_hWnd, HDC(wParam), message - WM_CTLCOLORMSGBOX};
    return CWnd::OnWndMsg(WM_REFLECT_BASE + WM_CTLCOLOR, 0, reinterpret_cast<LPARAM>(&color),
                          result);
  }
  // Other messages move up by WM_REFLECT_BASE, so WM_HSCROLL from a parent isn't mistaken for the
  // control's own scrolling. The qualified call bypasses overrides of OnWndMsg.
  return CWnd::OnWndMsg(WM_REFLECT_BASE + message, wParam, lParam, result);
}

// ---- What a window does for its controls -------------------------------------------------------

HBRUSH CWnd::OnCtlColor(CDC*, CWnd* control, UINT) {
  LRESULT brush = 0;
  // A dialog asked about its own background gets itself as control. Without the comparison with
  // this it would reflect the message to itself.
  if (control && control != this && control->SendChildNotifyLastMsg(&brush)) return HBRUSH(brush);
  return HBRUSH(Default());
}

void CWnd::OnSysColorChange() {
  // The system tells top-level windows only.
  if (!(GetStyle() & WS_CHILD)) SendMessageToDescendants(WM_SYSCOLORCHANGE, 0, 0, TRUE, TRUE);
  // Comes after the descendants have been told.
  Default();
}

void CWnd::OnDrawItem(int, LPDRAWITEMSTRUCT item) {
  if (item->CtlType == ODT_MENU) {
    if (CMenu* const menu = CMenu::FromHandle(HMENU(item->hwndItem.number()))) menu->DrawItem(item);
  } else if (ReflectLastMsg(item->hwndItem)) {
    return;
  }
  Default();
}

void CWnd::OnMeasureItem(int id, LPMEASUREITEMSTRUCT item) {
  if (item->CtlType != ODT_MENU) {
    // While the control is being made the object is there already.
    CWnd* const control = GetDescendantWindow(id, TRUE);
    if (control && control->SendChildNotifyLastMsg()) return;
  }
  Default();
}

void CWnd::OnDeleteItem(int, DELETEITEMSTRUCT* item) {
  if (!ReflectLastMsg(item->hwndItem)) Default();
}

int CWnd::OnCompareItem(int, COMPAREITEMSTRUCT* items) {
  LRESULT result = 0;
  // The control's answer is used if it handled the message, otherwise that of the default.
  return static_cast<int>(ReflectLastMsg(items->hwndItem, &result) ? result : Default());
}

int CWnd::OnCharToItem(UINT, CListBox* list, UINT) {
  LRESULT result = 0;
  return static_cast<int>(ReflectLastMsg(list->m_hWnd, &result) ? result : Default());
}

int CWnd::OnVKeyToItem(UINT, CListBox* list, UINT) {
  LRESULT result = 0;
  return static_cast<int>(ReflectLastMsg(list->m_hWnd, &result) ? result : Default());
}

void CWnd::OnParentNotify(UINT message, LPARAM lParam) {
  const UINT event = LOWORD(message);
  // Only these two events have a window handle in lParam. For mouse presses it holds coordinates,
  // which mustn't be taken for a handle.
  const bool hasChild = event == WM_CREATE || event == WM_DESTROY;
  if (!hasChild || !ReflectLastMsg(HWND(lParam))) Default();
}

namespace {
// A slider or spin control sends the same messages, so the pointer is used merely as a window. It
// is null when the window's own bar was moved, and then the default follows.
bool barTakesIt(CScrollBar* bar) {  // whatever control it is
  return bar && reinterpret_cast<CWnd*>(bar)->SendChildNotifyLastMsg();
}
}  // namespace
void CWnd::OnHScroll(UINT, UINT, CScrollBar* bar) {
  if (!barTakesIt(bar)) Default();
}
void CWnd::OnVScroll(UINT, UINT, CScrollBar* bar) {
  if (!barTakesIt(bar)) Default();
}
