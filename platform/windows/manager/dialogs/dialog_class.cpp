#include "platform/windows/manager/dialogs/dialog_class.h"

#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/modal_watch.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

std::shared_ptr<DialogState> dialogState(HWND dialog) {
  const WindowPointer record = findWindow(dialog);
  std::lock_guard guard(windowLock());
  return record ? screenPart(*record).dialog : nullptr;
}

HWND ownerFor(HWND parent) {
  if (!parent || !IsWindow(parent)) return nullptr;
  const HWND owner = GetAncestor(parent, GA_ROOT);  // none for a window of another program
  return owner ? owner : parent;
}

void selectText(HWND control) {
  if (!control || !(SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)) return;
  constexpr UINT setSelection = 0xB1;
  SendMessage(control, setSelection, 0, -1);
}

void focusControl(HWND control) {
  if (!control) return;
  selectText(control);
  SetFocus(control);
}

namespace {

LRESULT codeOf(HWND control) { return control ? SendMessage(control, WM_GETDLGCODE, 0, 0) : 0; }

void setButtonLook(HWND button, bool isDefault) {
  const LRESULT code = codeOf(button);
  if (isDefault ? (code & DLGC_UNDEFPUSHBUTTON) : (code & DLGC_DEFPUSHBUTTON))
    SendMessage(button, BM_SETSTYLE, isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON, TRUE);
}

void setDefaultId(HWND dialog, int id) {
  const auto state = dialogState(dialog);
  if (!state) return;
  setButtonLook(GetDlgItem(dialog, state->defaultId), false);
  state->defaultId = id;
  setButtonLook(GetDlgItem(dialog, id), true);
}

void saveFocus(HWND dialog) {
  const auto state = dialogState(dialog);
  const HWND focus = GetFocus();
  if (state && focus && IsChild(dialog, focus)) state->focus = focus;
}

bool restoreFocus(HWND dialog) {
  const auto state = dialogState(dialog);
  if (!state || IsIconic(dialog)) return false;
  HWND next = state->focus;
  // Some hosts make a dialog active before it is shown again.
  const bool isSeen = IsWindowVisible(next) || (state->shown && !IsWindowVisible(dialog));
  if (next && IsWindow(next) && IsWindowEnabled(next) && isSeen)
    SetFocus(next);  // as the person left it
  else if ((next = GetNextDlgTabItem(dialog, nullptr, FALSE)))
    focusControl(next);
  else
    return false;
  chooseDefaultButton(dialog, next);
  return true;
}

// The tab order of a page is a part of the one of the dialog around it.
bool isPage(HWND dialog) {
  return (GetWindowLong(dialog, GWL_STYLE) & static_cast<LONG>(WS_CHILD)) &&
         (GetWindowLong(dialog, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_CONTROLPARENT)) &&
         dialogState(GetParent(dialog));
}

void moveFocusTo(HWND dialog, WPARAM target, bool isHandle) {
  const HWND next =
      isHandle ? HWND(target) : GetNextDlgTabItem(dialog, GetFocus(), static_cast<BOOL>(target));
  if (!next) return;
  focusControl(next);
  chooseDefaultButton(dialog, next);
}

LRESULT defaultFor(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto state = dialogState(dialog);
  switch (message) {
    case WM_ERASEBKGND: {
      const HDC context(wParam);
      const HBRUSH brush(SendMessage(dialog, WM_CTLCOLORDLG, wParam, dialog.number()));
      RECT area;
      GetClientRect(dialog, &area);
      FillRect(context, &area, brush ? brush : GetSysColorBrush(COLOR_3DFACE));
      return 1;
    }
    case WM_SHOWWINDOW:
      if (!wParam) saveFocus(dialog);
      break;
    case WM_CANCELMODE:  // about to be disabled, which takes the focus away
      saveFocus(dialog);
      break;
    case WM_ACTIVATE:
      if (LOWORD(wParam) == WA_INACTIVE)
        saveFocus(dialog);
      else if (!HIWORD(wParam) && !restoreFocus(dialog))
        SetFocus(dialog);
      return 0;
    case WM_SETFOCUS:
      restoreFocus(dialog);
      return 0;
    case DM_SETDEFID:
      setDefaultId(dialog, static_cast<int>(wParam));
      return 1;
    case DM_GETDEFID:
      return state && state->defaultId ? MAKELONG(state->defaultId, DC_HASDEFID) : 0;
    case DM_REPOSITION:
      return 0;
    case WM_NEXTDLGCTL:
      if (isPage(dialog)) return SendMessage(GetParent(dialog), message, wParam, lParam);
      moveFocusTo(dialog, wParam, lParam != 0);
      return 0;
    case WM_GETFONT:
      return state ? state->font.number() : 0;
    case WM_CLOSE: {
      const HWND cancel = GetDlgItem(dialog, IDCANCEL);
      if (cancel && !IsWindowEnabled(cancel))
        MessageBeep(0);
      else
        PostMessage(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), cancel.number());
      return 0;
    }
    case WM_NCDESTROY:
      if (state && state->font) DeleteObject(std::exchange(state->font, HFONT()));
      break;
    default:
      break;
  }
  return DefWindowProc(dialog, message, wParam, lParam);
}

// The messages whose answer is what the dialog procedure returns.
bool answersDirectly(UINT message) {
  return (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC) ||
         message == WM_COMPAREITEM || message == WM_VKEYTOITEM || message == WM_CHARTOITEM ||
         message == WM_QUERYDRAGICON || message == WM_INITDIALOG || message == WM_CTLCOLOR;
}

LRESULT CALLBACK dialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  return DefDlgProc(dialog, message, wParam, lParam);
}

}  // namespace

void chooseDefaultButton(HWND dialog, HWND focus) {
  const auto state = dialogState(dialog);
  if (!state) return;
  // The push button with the focus looks like the default; without one the real default does.
  const HWND usual = GetDlgItem(dialog, state->defaultId);
  const bool isPush = codeOf(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
  const HWND chosen = isPush ? focus : usual;
  for (const HWND control : tabStops(dialog))
    if (control != chosen) setButtonLook(control, false);
  if (usual && usual != chosen) setButtonLook(usual, false);
  if (chosen) setButtonLook(chosen, true);
}

void registerDialogClass() {
  WNDCLASS dialog{};
  dialog.style = CS_GLOBALCLASS | CS_SAVEBITS | CS_DBLCLKS;
  dialog.lpfnWndProc = dialogProcedure;
  dialog.cbWndExtra = DLGWINDOWEXTRA;
  dialog.hCursor = LoadCursor(nullptr, IDC_ARROW);
  dialog.lpszClassName = dialogClass;
  RegisterClass(&dialog);
}

INT_PTR runDialog(HWND dialog, HWND owner, const ModalOpening& opened) {
  const auto state = dialogState(dialog);
  ModalWatcher* const watcher = modalWatcher();
  std::optional<int> ticket;
  bool quit = false;
  while (!state->ended && IsWindow(dialog)) {
    MSG message;
    if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
      // A dialog shows itself once everything that its start has posted is done.
      if (!state->shown) {
        state->shown = true;
        ShowWindow(dialog, SW_SHOW);
        UpdateWindow(dialog);
        continue;
      }
      if (watcher && !ticket) {
        ModalOpening what = opened;
        what.window = dialog;
        what.owner = owner;
        what.title = windowText(dialog);
        ticket = watcher->opened(what);
        continue;
      }
      if (findWindow(owner) &&
          !(GetWindowLong(dialog, GWL_STYLE) & static_cast<LONG>(DS_NOIDLEMSG)))
        SendMessage(owner, WM_ENTERIDLE, MSGF_DIALOGBOX, dialog.number());
      if (state->ended || !IsWindow(dialog)) break;
      WaitMessage();
      continue;
    }
    if (message.message == WM_QUIT) {
      PostQuitMessage(static_cast<int>(message.wParam));
      quit = true;
      break;
    }
    if (CallMsgFilter(&message, MSGF_DIALOGBOX) || IsDialogMessage(dialog, &message)) continue;
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
  if (quit || !state->ended) EndDialog(dialog, quit ? IDCANCEL : -1);
  if (state->disabledOwner) EnableWindow(std::exchange(state->disabledOwner, HWND()), TRUE);
  const INT_PTR result = state->result;
  if (IsWindow(dialog)) DestroyWindow(dialog);
  if (ticket) watcher->closed(*ticket, static_cast<int>(result));
  return result;
}

}  // namespace platform

using namespace platform;

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto procedure = reinterpret_cast<DLGPROC>(GetWindowLongPtr(dialog, DWLP_DLGPROC));
  if (procedure && message != WM_NCCREATE && message != WM_CREATE) {
    SetWindowLongPtr(dialog, DWLP_MSGRESULT, 0);
    const INT_PTR handled = procedure(dialog, message, wParam, lParam);
    if (!IsWindow(dialog)) return handled;
    if (answersDirectly(message)) {
      if (handled || message == WM_INITDIALOG) return handled;
    } else if (handled) {
      return GetWindowLongPtr(dialog, DWLP_MSGRESULT);
    }
  }
  return defaultFor(dialog, message, wParam, lParam);
}

BOOL EndDialog(HWND dialog, INT_PTR result) {
  const auto state = dialogState(dialog);
  if (!state) return FALSE;
  if (!state->ended) state->result = result;
  state->ended = true;
  // The owner first, so that it is the one to become active when the dialog hides.
  if (state->disabledOwner) EnableWindow(std::exchange(state->disabledOwner, HWND()), TRUE);
  if (IsWindowVisible(dialog))
    SetWindowPos(dialog, nullptr, 0, 0, 0, 0,
                 SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  PostMessage(dialog, WM_NULL, 0, 0);
  return TRUE;
}
