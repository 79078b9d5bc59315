// The keyboard inside dialogs: tab order, groups, mnemonics, the default button.
#include "platform/kernel/system.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menu_data.h"
#include "platform/windows/manager/system.h"

using namespace platform;

namespace {

// Looks at the control's own style bits and not at its parents, so a hidden page has to be left
// out by collect, which asks this of the page before it enters it.
bool canHaveFocus(const Window& control) {
  return (control.style & WS_VISIBLE) && !(control.style & WS_DISABLED);
}

// All controls in tab order, those of inner pages in the place of the page.
void collect(const Window& parent, std::vector<WindowPointer>& controls) {
  // Children are taken in the order of the parent's list, and that order is the tab order. A page
  // without children counts as a plain control; a hidden or disabled page takes all its controls
  // out of the order.
  for (const WindowPointer& child : parent.children) {
    if ((child->exStyle & WS_EX_CONTROLPARENT) && !child->children.empty()) {
      if (canHaveFocus(*child)) collect(*child, controls);
    } else {
      controls.push_back(child);
    }
  }
}

// Walks the shared window tree, so callers hold windowLock around it. A handle without a window
// gives an empty list.
std::vector<WindowPointer> controlsOf(HWND dialog) {
  std::vector<WindowPointer> controls;
  if (const WindowPointer record = findWindow(dialog)) collect(*record, controls);
  return controls;
}

// The place of a control or of the one that it is inside of, as the edit of a combo box.
int placeOf(const std::vector<WindowPointer>& controls, HWND control) {
  // IsChild makes the focus in the edit of a combo box count as the combo box, which is what the
  // list holds.
  for (size_t i = 0; i < controls.size(); ++i)
    if (controls[i]->handle == control || IsChild(controls[i]->handle, control))
      return static_cast<int>(i);
  // Callers have to expect -1, as when the focus is outside of the dialog.
  return -1;
}

HWND rootDialog(HWND dialog) {
  // Pages inside a dialog belong to its tab order.
  HWND outer = dialog;
  // Climbs while the window is both a child and a control parent. The first window that lacks one
  // of the two is the dialog whose order and default button count.
  while ((GetWindowLong(outer, GWL_STYLE) & static_cast<LONG>(WS_CHILD)) &&
         (GetWindowLong(outer, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_CONTROLPARENT))) {
    const HWND parent = GetParent(outer);
    if (!parent) break;
    outer = parent;
  }
  return outer;
}

// With a message the control can decide by the key in question; without one it is asked in
// general, with zero in both parameters.
LRESULT codeOf(HWND control, const MSG* message = nullptr) {
  return SendMessage(control, WM_GETDLGCODE, message ? message->wParam : 0,
                     reinterpret_cast<LPARAM>(message));
}

// What the letter does: buttons are pressed, labels lead to the control after them.
bool useMnemonic(HWND dialog, char letter) {
  // The lock is held just while the list is made. The messages sent below run window procedures,
  // which should not run under it.
  const std::vector<WindowPointer> controls = [&] {
    std::lock_guard guard(windowLock());
    return controlsOf(dialog);
  }();
  const int count = static_cast<int>(controls.size());
  // The search starts after the focus and goes once round. With 5 controls and the focus at 3 the
  // order is 4, 0, 1, 2, 3; with no focus here, from is -1 and the first place is (-1 + 1 + 5) % 5
  // = 0.
  const int from = placeOf(controls, GetFocus());
  std::vector<HWND> matches;
  for (int i = 1; i <= count; ++i) {
    const HWND control = controls[static_cast<size_t>((from + i + count) % count)]->handle;
    const LRESULT code = codeOf(control);
    // Text in other kinds of control, as in an edit, is content and has no mnemonic.
    if (!(code & (DLGC_STATIC | DLGC_BUTTON)) || !IsWindowVisible(control)) continue;
    // Such a label shows its & as it is, so the letter after it means nothing.
    if ((code & DLGC_STATIC) && !(code & DLGC_BUTTON) &&
        (GetWindowLong(control, GWL_STYLE) & static_cast<LONG>(SS_NOPREFIX)))
      continue;
    if (mnemonicOf(windowText(control)) == std::string(1, lowerCase(letter)))
      matches.push_back(control);
  }
  if (matches.empty()) return false;
  HWND control = matches.front();
  const LRESULT code = codeOf(control);
  // Whatever reports itself as static, with the button bit or without, cannot be pressed and
  // passes the letter on.
  if (!(code & DLGC_BUTTON) || (code & DLGC_STATIC)) {
    int place = placeOf(controls, control);
    while (++place < count) {
      const HWND next = controls[static_cast<size_t>(place)]->handle;
      // Further labels are skipped, but the first other control ends the search. If it is hidden
      // or disabled the focus stays, and the letter still counts as used.
      if (codeOf(next) & DLGC_STATIC) continue;
      if (IsWindowEnabled(next) && IsWindowVisible(next))
        SendMessage(dialog, WM_NEXTDLGCTL, next.number(), TRUE);
      return true;
    }
    return true;
  }
  if (!IsWindowEnabled(control)) {
    MessageBeep(0);
    return true;
  }
  // The focus moves before the click. If several buttons share the letter none is pressed: as the
  // search starts after the focus, typing it again goes round them.
  SendMessage(dialog, WM_NEXTDLGCTL, control.number(), TRUE);
  if (matches.size() == 1) SendMessage(control, BM_CLICK, 0, 0);
  return true;
}

void moveInGroup(HWND dialog, bool back) {
  const HWND focus = GetFocus();
  const HWND next = GetNextDlgGroupItem(dialog, focus, back);
  // GetNextDlgGroupItem gives back the same control when the group has no other to go to.
  if (!next || next == focus) return;
  SendMessage(dialog, WM_NEXTDLGCTL, next.number(), TRUE);
  // The types are numbers within the mask and not single bits, so they are compared as a whole.
  // Other radio buttons get the focus without a click.
  const LONG kind = GetWindowLong(next, GWL_STYLE) & static_cast<LONG>(BS_TYPEMASK);
  if ((codeOf(next) & DLGC_RADIOBUTTON) && kind == static_cast<LONG>(BS_AUTORADIOBUTTON))
    SendMessage(next, BM_CLICK, 0, 0);
}

void pressDefault(HWND dialog, HWND focus) {
  // A focused push button is pressed itself, whether it is the default one or not.
  if (codeOf(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) {
    // That of a page is the page's.
    SendMessage(GetParent(focus), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(focus), BN_CLICKED),
                focus.number());
    return;
  }
  // The high word says whether there is a default id, the low word is the id; otherwise IDOK is
  // used. The command is sent even if no control has that id, then with a null handle.
  const auto answer = static_cast<DWORD>(SendMessage(dialog, DM_GETDEFID, 0, 0));
  const int id = HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : int{IDOK};
  const HWND button = GetDlgItem(dialog, id);
  if (button && !IsWindowEnabled(button))
    MessageBeep(0);
  else
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), button.number());
}

// True: the key belongs to the dialog.
bool useKey(HWND dialog, const MSG& message) {
  // The message goes along, so that a control can claim this one key. False here lets
  // IsDialogMessage translate and dispatch the key as usual.
  const LRESULT code = codeOf(message.hwnd, &message);
  if (code & DLGC_WANTALLKEYS) return false;
  switch (message.wParam) {
    case VK_TAB:
      if (code & DLGC_WANTTAB) return false;
      // With a zero lParam, wParam is a direction: 1 goes back, 0 forward. Elsewhere TRUE marks
      // wParam as a window. GetKeyState is negative while the key is down.
      SendMessage(dialog, WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, 0);
      return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
      if (code & DLGC_WANTARROWS) return false;
      moveInGroup(dialog, message.wParam == VK_LEFT || message.wParam == VK_UP);
      return true;
    case VK_RETURN:
    case VK_EXECUTE:
      pressDefault(dialog, GetFocus());
      return true;
    case VK_ESCAPE:
    case VK_CANCEL: {
      // Escape reaches the procedure as IDCANCEL even in a dialog without such a button; a
      // disabled one blocks it.
      const HWND cancel = GetDlgItem(dialog, IDCANCEL);
      if (cancel && !IsWindowEnabled(cancel))
        MessageBeep(0);
      else
        SendMessage(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), cancel.number());
      return true;
    }
    default:
      return false;
  }
}

}  // namespace

std::vector<HWND> platform::tabStops(HWND dialog) {
  std::lock_guard guard(windowLock());
  std::vector<HWND> stops;
  for (const WindowPointer& control : controlsOf(dialog))
    if ((control->style & WS_TABSTOP) && canHaveFocus(*control)) stops.push_back(control->handle);
  return stops;
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
  std::lock_guard guard(windowLock());
  const std::vector<WindowPointer> controls = controlsOf(dialog);
  const int count = static_cast<int>(controls.size());
  // The start lies one step outside. Without a control, forward goes from -1 to 0, and back goes
  // from 0 to (0 - 1 + 4) % 4 = 3 among 4 controls. A full round ends at the control itself.
  int place = control ? placeOf(controls, control) : -1;
  if (place < 0) place = previous ? 0 : -1;
  for (int i = 0; i < count; ++i) {
    place = (place + (previous ? -1 : 1) + count) % count;
    const Window& next = *controls[static_cast<size_t>(place)];
    if ((next.style & WS_TABSTOP) && canHaveFocus(next)) return next.handle;
  }
  return control;
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
  std::lock_guard guard(windowLock());
  const std::vector<WindowPointer> controls = controlsOf(dialog);
  const int count = static_cast<int>(controls.size());
  if (count == 0) return nullptr;
  const int place = control ? std::max(0, placeOf(controls, control)) : 0;
  // A group runs from a control with WS_GROUP up to the next one that has it. With the style at 2
  // and 5 and the control at 3, first is 2, end is 5 and size is 3.
  int first = place, end = place + 1;
  while (first > 0 && !(controls[static_cast<size_t>(first)]->style & WS_GROUP)) --first;
  while (end < count && !(controls[static_cast<size_t>(end)]->style & WS_GROUP)) ++end;
  const int size = end - first;
  for (int i = 1; i <= size; ++i) {
    // Wraps inside the group: back from 2 in the group 2 to 4 is 2 + (0 - 1 + 3) % 3 = 4. Adding
    // size keeps the remainder from being negative.
    const int index = first + ((place - first) + (previous ? -i : i) + size) % size;
    const Window& next = *controls[static_cast<size_t>(index)];
    if (canHaveFocus(next) && next.windowClass->name != "Static") return next.handle;
  }
  return control;
}

BOOL IsDialogMessage(HWND dialog, MSG* message) {
  // False leaves the message to the caller's loop; this includes messages of the thread, which
  // have no window.
  if (!IsWindow(dialog) || !message->hwnd) return FALSE;
  if (message->hwnd != dialog && !IsChild(dialog, message->hwnd)) return FALSE;
  // From here on a page's message is handled with the tab order and default button of the
  // outermost dialog.
  dialog = rootDialog(dialog);
  // What is typed while its next window opens presses none of its buttons.
  const bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
  if (isKey && !IsWindowEnabled(dialog)) return TRUE;
  switch (message->message) {
    case WM_KEYDOWN:
      if (useKey(dialog, *message)) return TRUE;
      break;
    case WM_CHAR: {
      const LRESULT code = codeOf(message->hwnd, message);
      if (code & (DLGC_WANTCHARS | DLGC_WANTALLKEYS)) break;
      // These characters belong to keys that the dialog acts on at WM_KEYDOWN, so they neither
      // beep nor reach the control.
      if (message->wParam == '\t' && !(code & DLGC_WANTTAB)) return TRUE;
      if (message->wParam == '\r' || message->wParam == 0x1B) return TRUE;
      // A space is swallowed in silence; any other character above it that fits no mnemonic beeps.
      if (message->wParam > ' ' && !useMnemonic(dialog, static_cast<char>(message->wParam)))
        MessageBeep(0);
      return TRUE;
    }
    case WM_SYSCHAR:
      // A letter with no match goes on to the window itself.
      if (useMnemonic(dialog, static_cast<char>(message->wParam))) return TRUE;
      break;
    default:
      break;
  }
  const bool isClick = message->message == WM_LBUTTONDOWN;
  TranslateMessage(message);
  DispatchMessage(message);
  // A button that a click has given the focus looks like the default, as after Tab.
  if (const HWND focus = GetFocus(); isClick && IsChild(dialog, focus))
    chooseDefaultButton(dialog, focus);
  // True also stands for a message that was dispatched here, so the caller must not dispatch it
  // again.
  return TRUE;
}
