/*
 * Builds dialogs from templates and reads and sets their controls by id. Both the modal and the
 * modeless entry points end in create, which makes the hidden window, attaches its DialogState,
 * adds the controls, sends WM_INITDIALOG and then settles focus and default button. A modeless
 * dialog is shown there; a modal one goes from openModal to runDialog, with its owner disabled
 * before creation. The state must be attached before the controls are made, because createItems
 * and the dialog's procedure may need it.
 */
#include "platform/windows/manager/dialogs/dialogs.h"

#include "platform/kernel/system.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/dialogs/interruption.h"
#include "platform/windows/manager/dialogs/modal_watch.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// Template units are quarters of this width and eighths of this height, whatever font the dialog
// has. MulDiv rounds to the nearest pixel: across(50) is 75, and down(14) is 22.75, so 23.
constexpr int baseWidth = 6;
constexpr int baseHeight = 13;
int across(int units) { return MulDiv(units, baseWidth, 4); }
int down(int units) { return MulDiv(units, baseHeight, 8); }

// Null means that the template asks for no font, and then no WM_SETFONT is sent. The caller keeps
// the handle in the dialog's state.
HFONT makeFont(const DialogTemplate& dialog) {
  if (!(dialog.style & DS_SETFONT) && dialog.fontName.empty()) return nullptr;
  LOGFONT font{};
  // A negative height is that of the characters without the leading. At 96 dots an inch, 8 points
  // are 10.67 pixels, so -11.
  font.lfHeight = -MulDiv(dialog.fontSize ? dialog.fontSize : 8, 96, 72);
  font.lfWeight = FW_NORMAL;
  font.lfCharSet = ANSI_CHARSET;
  const std::string name = dialog.fontName.empty() ? "MS Sans Serif" : dialog.fontName;
  // The structure starts as zeros and the last byte is never written, so a long name is cut and
  // still ends in zero.
  name.copy(font.lfFaceName, LF_FACESIZE - 1);
  return CreateFontIndirect(&font);
}

// Where a dialog opens: at its template's place in the parent, or centred; always in sight.
POINT placeFor(const DialogTemplate& dialog, HWND parent, SIZE size) {
  POINT corner{across(dialog.x), down(dialog.y)};
  // A child's place is relative to its parent's client area and is not pushed into the work area.
  if (dialog.style & WS_CHILD) return corner;
  RECT above{};
  // GetWindowRect fills the rectangle before isOnScreen reads it. A parent out of sight gives no
  // useful origin, so the work area's corner is used instead.
  const bool inSight = parent && GetWindowRect(parent, &above) && isOnScreen(above);
  const RECT work = workAreaOf(parent);
  // DS_CENTER wins over DS_ABSALIGN. DS_ABSALIGN alone leaves the template's place as screen
  // coordinates.
  if (dialog.style & DS_CENTER) {
    const POINT center = screenCenterOf(parent);
    corner = {center.x - size.cx / 2, center.y - size.cy / 2};
  } else if (!(dialog.style & DS_ABSALIGN)) {
    if (inSight) {
      ClientToScreen(parent, &corner);
    } else {
      corner.x += work.left;
      corner.y += work.top;
    }
  }
  // The left and top limits are applied last and so win if the dialog is too large. With a work
  // area from 0 to 800 and a width of 900, min gives at most -100 and max brings it back to 0.
  corner.x = std::max(work.left, std::min(corner.x, work.right - size.cx));
  corner.y = std::max(work.top, std::min(corner.y, work.bottom - size.cy));
  return corner;
}

std::string itemText(const DialogItem& item) {
  // A text that is a resource number travels in the window text as # and digits, for example #101.
  return item.textResource ? "#" + std::to_string(item.textResource) : item.text;
}

// The border of fields and lists is an edge; only texts and buttons have a plain line.
bool hasEdge(const DialogItem& item) {
  return (item.style & WS_BORDER) && lstrcmpi(item.className.c_str(), "Static") != 0 &&
         lstrcmpi(item.className.c_str(), "Button") != 0;
}

bool createItems(HWND dialog, HINSTANCE module, const DialogTemplate& source, HFONT font) {
  for (const DialogItem& item : source.items) {
    const std::string text = itemText(item);
    const bool edge = hasEdge(item);
    // The plain border is taken away where the edge is added, so that a field does not get both.
    // WS_CHILD is forced whatever the template says.
    const HWND control = CreateWindowEx(
        item.exStyle | WS_EX_NOPARENTNOTIFY | (edge ? WS_EX_CLIENTEDGE : 0), item.className.c_str(),
        text.c_str(), (edge ? item.style & ~WS_BORDER : item.style) | WS_CHILD, across(item.x),
        down(item.y), across(item.width), down(item.height), dialog, HMENU(item.id), module,
        item.creationData.empty() ? nullptr : const_cast<BYTE*>(item.creationData.data()));
    if (!control) {
      // With this style a control that cannot be made is left out; otherwise create destroys the
      // whole dialog.
      if (source.style & DS_NOFAILCREATE) continue;
      return false;
    }
    if (font) SendMessage(control, WM_SETFONT, font.number(), 0);
    // Asks the control and not its style. If several are default buttons, the last one made is
    // kept.
    if (SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON)
      dialogState(dialog)->defaultId = item.id;
  }
  return true;
}

HWND create(HINSTANCE module, const DialogTemplate& source, int number, HWND parent,
            DLGPROC procedure, LPARAM parameter, bool modal, HWND disabledOwner) {
  // Some dialog styles work through extended window styles. DS_CONTROL becomes
  // WS_EX_CONTROLPARENT, by which the keyboard code takes a page's controls into the outer tab
  // order.
  const DWORD exStyle = source.exStyle | (source.style & DS_MODALFRAME ? WS_EX_DLGMODALFRAME : 0) |
                        (source.style & DS_CONTROL ? WS_EX_CONTROLPARENT : 0) |
                        (source.style & DS_CONTEXTHELP ? WS_EX_CONTEXTHELP : 0);
  RECT area{0, 0, across(source.width), down(source.height)};
  const HMENU menu = source.menu ? LoadMenu(module, MAKEINTRESOURCE(source.menu)) : HMENU();
  // The template gives the client area; this adds frame, caption and menu bar.
  AdjustWindowRectEx(&area, source.style, static_cast<bool>(menu), exStyle);
  const SIZE size{widthOf(area), heightOf(area)};
  const POINT corner = placeFor(source, parent, size);
  // WS_VISIBLE is held back so that the dialog is not seen before its controls exist and
  // WM_INITDIALOG has run.
  const HWND dialog =
      CreateWindowEx(exStyle, source.className.empty() ? dialogClass : source.className.c_str(),
                     source.caption.c_str(), source.style & ~WS_VISIBLE, corner.x, corner.y,
                     size.cx, size.cy, parent, menu, module, nullptr);
  const WindowPointer record = findWindow(dialog);
  if (!record) return nullptr;
  const auto state = std::make_shared<DialogState>();
  {
    std::lock_guard guard(windowLock());
    state->modal = modal;
    state->number = number;
    state->disabledOwner = disabledOwner;
    state->font = makeFont(source);
    screenPart(*record).dialog = state;
    // A class named by the template may reserve fewer bytes, and the procedure is stored there
    // next.
    if (record->extra.size() < DLGWINDOWEXTRA) record->extra.resize(DLGWINDOWEXTRA);
  }
  // Set before the font and the controls, so that the procedure already gets the messages they
  // cause.
  SetWindowLongPtr(dialog, DWLP_DLGPROC, reinterpret_cast<LONG_PTR>(procedure));
  if (state->font) SendMessage(dialog, WM_SETFONT, state->font.number(), 0);
  if (!createItems(dialog, module, source, state->font)) {
    DestroyWindow(dialog);
    return nullptr;
  }
  // Without a procedure nobody gets WM_INITDIALOG, and focus, default button and showing are left
  // to the caller.
  if (!procedure) return dialog;
  const HWND first = GetNextDlgTabItem(dialog, nullptr, FALSE);
  const bool focusFirst = SendMessage(dialog, WM_INITDIALOG, first.number(), parameter);
  // The procedure may have destroyed the dialog while it handled WM_INITDIALOG.
  if (!IsWindow(dialog)) return nullptr;
  // The focus comes with the activation, when the dialog is shown.
  const HWND focus = focusFirst ? GetNextDlgTabItem(dialog, nullptr, FALSE) : GetFocus();
  if (focus && IsChild(dialog, focus)) state->focus = focus;
  if (focusFirst) selectText(focus);
  chooseDefaultButton(dialog, state->focus);
  // A dialog that was already ended in WM_INITDIALOG is not shown, and a modal one is left to
  // runDialog.
  if ((source.style & WS_VISIBLE) && !state->ended && !modal) {
    state->shown = true;
    ShowWindow(dialog, SW_SHOW);
  }
  return dialog;
}

INT_PTR box(HINSTANCE module, const DialogTemplate* source, int number, HWND parent,
            DLGPROC procedure, LPARAM parameter) {
  if (!source) return -1;
  // Must come before openModal disables the owner. As a local it lasts until the dialog has
  // closed, and then posts the commands it held back.
  const Interruption interruption(parent);
  ModalOpening opening;
  opening.number = number;
  return openModal(module, *source, parent, procedure, parameter, opening);
}

int numberOf(LPCSTR name) { return ResourceName(name).number(); }

}  // namespace

INT_PTR openModal(HINSTANCE module, const DialogTemplate& source, HWND parent, DLGPROC procedure,
                  LPARAM parameter, const ModalOpening& opened) {
  const HWND owner = ownerFor(parent);
  // EnableWindow returns whether the window was disabled before. So this is true just when this
  // call disabled the owner, and an owner that somebody else disabled is not enabled again here.
  const bool disabled = owner && !EnableWindow(owner, FALSE);
  const HWND dialog = create(module, source, opened.number, owner, procedure, parameter, true,
                             disabled ? owner : HWND());
  // Also reached when the procedure destroyed the dialog in WM_INITDIALOG.
  if (!dialog) {
    if (disabled) EnableWindow(owner, TRUE);
    return -1;
  }
  return runDialog(dialog, owner, opened);
}

}  // namespace platform

using namespace platform;

HWND CreateDialogIndirectParam(HINSTANCE module, LPCDLGTEMPLATE dialogTemplate, HWND parent,
                               DLGPROC procedure, LPARAM parameter) {
  return dialogTemplate
             ? create(module, *dialogTemplate, 0, parent, procedure, parameter, false, nullptr)
             : HWND();
}
INT_PTR DialogBoxIndirectParam(HINSTANCE module, LPCDLGTEMPLATE dialogTemplate, HWND parent,
                               DLGPROC procedure, LPARAM parameter) {
  return box(module, dialogTemplate, 0, parent, procedure, parameter);
}
INT_PTR DialogBoxParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure,
                       LPARAM parameter) {
  // Holds the template until box returns, that is, while the dialog runs.
  const auto source = loadDialogTemplate(module, ResourceName(name));
  return box(module, source.get(), numberOf(name), parent, procedure, parameter);
}

BOOL SetDlgItemText(HWND dialog, int id, LPCSTR text) {
  return SetWindowText(GetDlgItem(dialog, id), text);
}
UINT GetDlgItemText(HWND dialog, int id, LPSTR text, int size) {
  // The buffer holds an empty string even if the control does not exist. With a size of zero it is
  // not touched.
  if (size > 0) *text = 0;
  return static_cast<UINT>(GetWindowText(GetDlgItem(dialog, id), text, size));
}
BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned) {
  // The same bits read both ways: 0xFFFFFFFF becomes -1 if signed and 4294967295 if not.
  const std::string text =
      isSigned ? std::to_string(static_cast<int>(value)) : std::to_string(value);
  return SetDlgItemText(dialog, id, text.c_str());
}

// Accepts leading spaces, a minus if signed, then digits up to the end. Zero is also the answer to
// a failure, so a caller who must tell them apart needs `translated`.
UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned) {
  char text[32];
  if (translated) *translated = FALSE;
  if (!GetDlgItemText(dialog, id, text, sizeof text)) return 0;
  const char* next = text;
  while (*next == ' ') ++next;
  const bool negative = isSigned && *next == '-';
  if (negative) ++next;
  long long value = 0;
  const char* const first = next;
  for (; *next >= '0' && *next <= '9'; ++next) {
    value = value * 10 + (*next - '0');
    // Checked at each digit, so that the value stays far from the limit of long long however many
    // digits follow.
    if (value > 0xFFFFFFFFLL) return 0;
  }
  // No digits at all or anything after them, even a space, is a failure.
  if (next == first || *next) return 0;
  // The negative side reaches one further: -2147483648 passes, 2147483648 does not.
  if (isSigned && value > 0x7FFFFFFFLL + negative) return 0;
  if (translated) *translated = TRUE;
  // A negative number comes back as its unsigned bits; -5 is 4294967291, which the caller casts to
  // int.
  return static_cast<UINT>(negative ? -value : value);
}

LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
  const HWND control = GetDlgItem(dialog, id);
  return control ? SendMessage(control, message, wParam, lParam) : 0;
}
BOOL CheckDlgButton(HWND dialog, int id, UINT state) {
  SendDlgItemMessage(dialog, id, BM_SETCHECK, state, 0);
  return GetDlgItem(dialog, id) != nullptr;
}
UINT IsDlgButtonChecked(HWND dialog, int id) {
  return static_cast<UINT>(SendDlgItemMessage(dialog, id, BM_GETCHECK, 0, 0));
}
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked) {
  // Both ends are included, and exactly the id equal to `checked` is set. Ids without a control
  // are passed over.
  for (int id = first; id <= last; ++id) CheckDlgButton(dialog, id, id == checked);
  return TRUE;
}

BOOL MapDialogRect(HWND dialog, RECT* area) {
  // Converts all four edges as create does: 0, 0, 4, 8 becomes 0, 0, 6, 13.
  if (!IsWindow(dialog)) return FALSE;
  *area = {across(area->left), down(area->top), across(area->right), down(area->bottom)};
  return TRUE;
}
