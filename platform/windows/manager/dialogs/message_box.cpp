/*
 * Shows message boxes as modal dialogs whose controls are made in code. MessageBox fills the
 * parameters, and run opens an empty template through openModal with the object itself as the
 * parameter. On WM_INITDIALOG the procedure stores that pointer in DWLP_USER and layOut measures
 * the text, adds icon, text and buttons and gives the window its size. Later commands find the
 * object through the pointer, and the id of the pressed button ends the dialog and becomes the
 * result.
 */
#include "platform/kernel/processes/threads.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/dialogs/interruption.h"
#include "platform/windows/manager/dialogs/modal_watch.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menu_art.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

using namespace platform;

namespace {

// These sizes are pixels, not dialog units, because layOut places the controls itself.
constexpr int margin = 11;
constexpr int buttonWidth = 75;
constexpr int buttonHeight = 23;
constexpr int buttonGap = 6;
constexpr int iconId = 20;
constexpr int textId = 0xFFFF;

struct ButtonText {
  int id;
  LPCSTR text;
};
// addButtons looks up each button here, so every id that buttonsFor can return needs an entry.
constexpr ButtonText buttonTexts[] = {
    {IDOK, "OK"},          {IDCANCEL, "Cancel"}, {IDABORT, "&Abort"}, {IDRETRY, "&Retry"},
    {IDIGNORE, "&Ignore"}, {IDYES, "&Yes"},      {IDNO, "&No"},       {IDHELP, "Help"}};

std::vector<int> buttonsFor(UINT type) {
  // Indexed by the MB_ type, so the order has to follow those constants: MB_YESNO is 4 and gives
  // Yes and No.
  static const std::vector<int> sets[] = {
      {IDOK},        {IDOK, IDCANCEL},   {IDABORT, IDRETRY, IDIGNORE}, {IDYES, IDNO, IDCANCEL},
      {IDYES, IDNO}, {IDRETRY, IDCANCEL}};
  const UINT set = type & MB_TYPEMASK;
  // A type beyond the table gets a single OK.
  std::vector<int> buttons = set < std::size(sets) ? sets[set] : sets[0];
  // Help comes last, so it does not shift the positions that MB_DEFBUTTON2 and MB_DEFBUTTON3
  // count.
  if (type & MB_HELP) buttons.push_back(IDHELP);
  return buttons;
}

LPCSTR iconFor(UINT type) {
  switch (type & MB_ICONMASK) {
    case MB_ICONHAND:
      return IDI_HAND;
    case MB_ICONQUESTION:
      return IDI_QUESTION;
    case MB_ICONEXCLAMATION:
      return IDI_EXCLAMATION;
    case MB_ICONASTERISK:
      return IDI_ASTERISK;
    default:
      return nullptr;
  }
}

// A text or a string's number in the module.
std::string textFrom(HINSTANCE module, LPCSTR text) {
  if (!text) return {};
  // A pointer too small to be an address is a string's number and must not be read as text.
  if (!IS_INTRESOURCE(text)) return text;
  std::string found;
  loadResourceString(module, static_cast<UINT>(reinterpret_cast<std::uintptr_t>(text)), found);
  return found;
}

class MessageBoxDialog {
 public:
  // Text and title are resolved once, here. A null caption becomes "Error", while an empty one
  // stays empty.
  explicit MessageBoxDialog(const MSGBOXPARAMS& params)
      : params_(params),
        text_(textFrom(params.hInstance, params.lpszText)),
        title_(params.lpszCaption ? textFrom(params.hInstance, params.lpszCaption) : "Error"),
        buttons_(buttonsFor(params.dwStyle)) {}

  int run() {
    // Comes first, since the wait inside it needs windows that still take input; disableOthers and
    // openModal turn them off afterwards.
    const Interruption interruption(params_.hwndOwner);
    // Has neither items nor a size; layOut supplies both before the box is shown.
    DialogTemplate source;
    source.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_SETFONT | DS_NOIDLEMSG;
    if (params_.dwStyle & (MB_SYSTEMMODAL | MB_TOPMOST)) source.exStyle = WS_EX_TOPMOST;
    source.caption = title_;
    source.fontName = "MS Sans Serif";
    source.fontSize = 8;
    ModalOpening opening;
    opening.kind = ModalOpening::Kind::messageBox;
    opening.text = text_;
    opening.type = params_.dwStyle;
    const std::vector<HWND> others = disableOthers();
    MessageBeep(params_.dwStyle & MB_ICONMASK);
    // The pointer to this object stays valid, because openModal returns after the box has closed.
    const INT_PTR result = openModal(params_.hInstance, source, params_.hwndOwner, procedure,
                                     reinterpret_cast<LPARAM>(this), opening);
    // Enables just the windows that disableOthers turned off, also when the box could not be
    // opened.
    for (const HWND window : others) EnableWindow(window, TRUE);
    // A failure is -1 in openModal and becomes 0, which is no button's id.
    return static_cast<int>(std::max<INT_PTR>(result, 0));
  }

 private:
  // Without an owner a task-modal box holds all windows of its thread.
  std::vector<HWND> disableOthers() const {
    std::vector<HWND> disabled;
    if (params_.hwndOwner || !(params_.dwStyle & MB_TASKMODAL)) return disabled;
    // Windows that are already disabled or hidden are not listed, so run does not enable them by
    // mistake afterwards.
    for (const WindowPointer& window : topLevelWindows())
      if (threadOf(window->handle) == GetCurrentThreadId() && IsWindowEnabled(window->handle) &&
          IsWindowVisible(window->handle)) {
        EnableWindow(window->handle, FALSE);
        disabled.push_back(window->handle);
      }
    return disabled;
  }

  SIZE measure(HWND dialog, int mostWidth) const {
    const HDC context = GetDC(dialog);
    // The text is measured in the font that it will be shown in, and the old one goes back before
    // the context is released.
    const HGDIOBJ old = SelectObject(context, dialogState(dialog)->font);
    RECT area{0, 0, mostWidth, 0};
    // DT_CALCRECT draws nothing and sets the rectangle to the space needed. DT_NOPREFIX goes with
    // SS_NOPREFIX of the text control: both count an & as a character.
    DrawText(context, text_.data(), static_cast<int>(text_.size()), &area,
             DT_CALCRECT | DT_WORDBREAK | DT_EDITCONTROL | DT_EXPANDTABS | DT_NOPREFIX);
    SelectObject(context, old);
    ReleaseDC(dialog, context);
    return {area.right, area.bottom};
  }

  HWND add(HWND dialog, LPCSTR kind, const std::string& text, DWORD style, const RECT& area,
           int id) const {
    const HWND control = CreateWindowEx(
        WS_EX_NOPARENTNOTIFY, kind, text.c_str(), style | WS_CHILD | WS_VISIBLE, area.left,
        area.top, widthOf(area), heightOf(area), dialog, HMENU(id), nullptr, nullptr);
    SendMessage(control, WM_SETFONT, dialogState(dialog)->font.number(), 0);
    return control;
  }

  void layOut(HWND dialog) {
    const RECT work = workAreaOf(params_.hwndOwner);

    // Bit 0x80 with a name takes the icon from the caller's module; otherwise the type chooses a
    // system icon, or none.
    const HICON icon = params_.dwStyle & 0x80 && params_.lpszIcon
                           ? LoadIcon(params_.hInstance, params_.lpszIcon)
                       : iconFor(params_.dwStyle) ? LoadIcon(nullptr, iconFor(params_.dwStyle))
                                                  : HICON();
    const int iconSize = icon ? GetSystemMetrics(SM_CXICON) : 0;
    // With an icon 32 wide the text starts at 11 + 32 + 11 + 1 = 55, without one at 11.
    const int textLeft = margin + (icon ? iconSize + margin + 1 : 0);
    // Lines break at five eighths of the work area; at a width of 1280 that is 800.
    const SIZE text = measure(dialog, widthOf(work) * 5 / 8);
    const int count = static_cast<int>(buttons_.size());
    // Gaps lie between buttons: three take 3 * 75 + 2 * 6 = 237.
    const int buttonsWidth = count * buttonWidth + (count - 1) * buttonGap;
    const int titleWidth = std::min(menuTextWidth(title_, true) + 40, widthOf(work) * 5 / 8);
    // The widest of text, buttons and title decides. The title is limited like the text, so a long
    // one cannot stretch the box over the screen.
    const int width =
        std::max({textLeft + text.cx + margin + 4, buttonsWidth + 2 * margin + 4, titleWidth});
    // With an icon 32 high and a text of 13 this is 32, the buttons start at 11 + 32 + 11 + 3 = 57
    // and the height is 57 + 23 + 11 = 91.
    const int contentHeight = std::max<int>(text.cy, iconSize);
    const int buttonTop = margin + contentHeight + margin + 3;
    const int height = buttonTop + buttonHeight + margin;

    if (icon) {
      const HWND picture = add(dialog, "Static", "", SS_ICON,
                               {margin, margin, margin + iconSize, margin + iconSize}, iconId);
      SendMessage(picture, STM_SETICON, icon.number(), 0);
    }
    // Centres a text that is lower than the icon: 11 + (32 - 13) / 2 = 20. A higher one starts at
    // the margin.
    const int textTop = margin + (contentHeight - text.cy) / 2;
    add(dialog, "Static", text_, SS_NOPREFIX | (params_.dwStyle & MB_RIGHT ? SS_RIGHT : SS_LEFT),
        {textLeft, textTop, textLeft + text.cx + 2, textTop + text.cy}, textId);
    addButtons(dialog, (width - buttonsWidth) / 2, buttonTop);

    // The sizes so far are those of the client area; the frame of the dialog's present styles is
    // added before it is centred in the work area.
    RECT frame{0, 0, width, height};
    AdjustWindowRectEx(&frame, static_cast<DWORD>(GetWindowLong(dialog, GWL_STYLE)), FALSE,
                       static_cast<DWORD>(GetWindowLong(dialog, GWL_EXSTYLE)));
    SetWindowPos(dialog, nullptr, (work.left + work.right - widthOf(frame)) / 2,
                 (work.top + work.bottom - heightOf(frame)) / 2, widthOf(frame), heightOf(frame),
                 SWP_NOZORDER | SWP_NOACTIVATE);
  }

  void addButtons(HWND dialog, int left, int top) {
    // MB_DEFBUTTON3 is 0x200, so 2, the third button. In a box with two buttons that is out of
    // range and the first is taken.
    const size_t chosen = (params_.dwStyle & MB_DEFMASK) >> 8;
    const size_t usual = chosen < buttons_.size() ? chosen : 0;
    for (size_t i = 0; i < buttons_.size(); ++i) {
      const int id = buttons_[i];
      const auto* entry = std::find_if(std::begin(buttonTexts), std::end(buttonTexts),
                                       [id](const ButtonText& each) { return each.id == id; });
      // Just the first button has WS_GROUP, so the arrow keys go round all of them.
      const HWND button = add(
          dialog, "Button", entry->text,
          WS_TABSTOP | (i == 0 ? WS_GROUP : 0) | (i == usual ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
          {left, top, left + buttonWidth, top + buttonHeight}, id);
      left += buttonWidth + buttonGap;
      if (i != usual) continue;
      const auto state = dialogState(dialog);
      // The template has no items, so createItems sets no default id and it has to be set here,
      // along with the first focus.
      state->defaultId = id;
      state->focus = button;
    }
  }

  // True for a single button, for a set with Cancel and for one that starts with OK, as OK with
  // Help. Yes/No and Abort/Retry/Ignore demand an answer.
  bool canCancel() const {
    return buttons_.size() == 1 ||
           std::find(buttons_.begin(), buttons_.end(), IDCANCEL) != buttons_.end() ||
           (buttons_.front() == IDOK);
  }

  void help(HWND dialog) const {
    // Asking for help leaves the box open. Without a callback or an owner nothing happens.
    HELPINFO info{
        sizeof info, HELPINFO_WINDOW, IDHELP, HANDLE(dialog.number()), params_.dwContextHelpId, {}};
    GetCursorPos(&info.MousePos);
    if (params_.lpfnMsgBoxCallback)
      params_.lpfnMsgBoxCallback(&info);
    else if (params_.hwndOwner)
      SendMessage(params_.hwndOwner, WM_HELP, 0, reinterpret_cast<LPARAM>(&info));
  }

  void command(HWND dialog, int id) const {
    if (id == IDHELP) {
      help(dialog);
      return;
    }
    // Escape sends IDCANCEL whether or not there is such a button. With a Cancel button it is the
    // result, in a plain OK box it becomes IDOK, and with Yes and No it is ignored.
    const bool shown = std::find(buttons_.begin(), buttons_.end(), id) != buttons_.end();
    if (shown)
      EndDialog(dialog, id);
    else if (id == IDCANCEL && canCancel())
      EndDialog(dialog, IDOK);  // a box with nothing but OK is closed by it
  }

  static INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    // Null until WM_INITDIALOG has stored the pointer, so the messages that come while the window
    // is created must not use it.
    auto* self = reinterpret_cast<MessageBoxDialog*>(GetWindowLongPtr(dialog, DWLP_USER));
    switch (message) {
      case WM_INITDIALOG:
        SetWindowLongPtr(dialog, DWLP_USER, lParam);
        self = reinterpret_cast<MessageBoxDialog*>(lParam);
        self->layOut(dialog);
        // Greys the close command where the box cannot be cancelled, to match what command
        // accepts.
        if (!self->canCancel())
          EnableMenuItem(GetSystemMenu(dialog, FALSE), SC_CLOSE, MF_BYCOMMAND | MF_GRAYED);
        if (self->params_.dwStyle & MB_SETFOREGROUND) SetForegroundWindow(dialog);
        // FALSE keeps create from giving the focus to the first tab stop; the button that
        // addButtons chose keeps it.
        return FALSE;
      case WM_COMMAND:
        // The low word is the control's id, the high word its notification code, which is not
        // looked at.
        if (self) self->command(dialog, LOWORD(wParam));
        return TRUE;
      case WM_HELP:
        if (self && (self->params_.dwStyle & MB_HELP)) self->help(dialog);
        return TRUE;
      default:
        return FALSE;
    }
  }

  // A copy, but its pointers still lead to the caller's data, which has to last until run returns.
  MSGBOXPARAMS params_;
  std::string text_;
  std::string title_;
  std::vector<int> buttons_;
};

}  // namespace

int MessageBox(HWND owner, LPCSTR text, LPCSTR caption, UINT type) {
  // What is not set below stays zero: no module, own icon, callback or help id.
  MSGBOXPARAMS params{};
  params.cbSize = sizeof params;
  params.hwndOwner = owner;
  params.lpszText = text;
  params.lpszCaption = caption;
  params.dwStyle = type;
  return MessageBoxDialog(params).run();
}
