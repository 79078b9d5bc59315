// What keyboard, mouse, clipboard and the context menu do in an edit.
#include <cstring>

#include "platform/kernel/characters.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/system.h"
#include "platform/windows/controls/edit/edit_box.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/clipboard.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/mouse_selection.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

constexpr UINT_PTR dragTimer = 0x7FFF0010;
constexpr UINT dragInterval = 50;

bool isHeld(int key) { return GetKeyState(key) < 0; }

}  // namespace

void giveToClipboard(UINT format, const std::string& bytes) {
  // One byte more than the text, for the closing zero. Once SetClipboardData has taken the block
  // it belongs to the clipboard, so it is not freed here.
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, bytes.size() + 1);
  std::memcpy(GlobalLock(memory), bytes.c_str(), bytes.size() + 1);
  GlobalUnlock(memory);
  SetClipboardData(format, memory);
}

std::string takeFromClipboard(UINT format) {
  const HGLOBAL memory(GetClipboardData(format));
  const auto* bytes = memory ? static_cast<const char*>(GlobalLock(memory)) : nullptr;
  if (!bytes) return {};
  // Other programs may leave out the closing zero, so the search for it stops at the size of the
  // block. Text behind a first zero byte is dropped.
  std::string text(bytes, strnlen(bytes, GlobalSize(memory)));
  GlobalUnlock(memory);
  return text;
}

// ---- Keyboard -----------------------------------------------------------------------------

// A control that wants all keys has to leave the dialog's own keys to the dialog.
void EditBox::leaveForDialog(int key) {
  // The answers are posted rather than sent, so that the handling of this key is over before the
  // dialog moves the focus or closes.
  const HWND dialog = GetParent(window_);
  if (key == VK_TAB) {
    PostMessage(dialog, WM_NEXTDLGCTL, isHeld(VK_SHIFT), 0);
  } else if (key == VK_ESCAPE) {
    PostMessage(dialog, WM_CLOSE, 0, 0);
  } else {
    const auto answer = static_cast<DWORD>(SendMessage(dialog, DM_GETDEFID, 0, 0));
    // The high word says whether the dialog has a default button, the low word which one. Without
    // one, Enter stands for IDOK; a disabled button only beeps.
    const int id = HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : int{IDOK};
    const HWND button = GetDlgItem(dialog, id);
    if (button && !IsWindowEnabled(button))
      MessageBeep(0);
    else
      PostMessage(dialog, WM_COMMAND, MAKEWPARAM(id, 0), button.number());
  }
}

void EditBox::moveByLines(int lines, bool extend) {
  const int line = layout_.lineOf(caret_);
  const int x = wantedX_ >= 0 ? wantedX_ : layout_.xOf(line, caret_);
  const int target = std::clamp(line + lines, 0, layout_.count() - 1);
  if (target != line) moveCaret(layout_.positionAt(target, x), extend);
  wantedX_ = x;
}

void EditBox::deleteBeside(bool forward, bool word) {
  if (isReadOnly()) return;
  Range range = selection();
  if (range.empty()) {
    if (forward)
      range.to = word ? wordRight(caret_) : stepRight(caret_);
    else
      range.from = word ? wordLeft(caret_) : stepLeft(caret_);
  }
  replace(range, "", Source::typing);
}

bool EditBox::pressKey(int key) {
  const bool extend = isHeld(VK_SHIFT), control = isHeld(VK_CONTROL);
  const int line = layout_.lineOf(caret_);
  const Range selected = selection();
  // With a selection, a plain arrow key takes the caret to the selection's edge on that side
  // instead of one letter on. With 3 to 7 selected and the caret at 7, Left gives 3, not 6.
  const bool leaves = !extend && !control && !selected.empty();
  switch (key) {
    case VK_LEFT:
      moveCaret(leaves ? selected.from : control ? wordLeft(caret_) : stepLeft(caret_), extend);
      return true;
    case VK_RIGHT:
      moveCaret(leaves ? selected.to : control ? wordRight(caret_) : stepRight(caret_), extend);
      return true;
    case VK_UP:
    case VK_DOWN:
      if (!isMultiline()) return pressKey(key == VK_UP ? VK_LEFT : VK_RIGHT);
      moveByLines(key == VK_UP ? -1 : 1, extend);
      return true;
    case VK_PRIOR:
    case VK_NEXT: {
      if (!isMultiline()) return true;
      // One line of the old page stays in view: 10 visible lines move by 9. An edit that shows a
      // single line still moves by 1.
      const int lines = std::max(1, visibleLines() - 1) * (key == VK_PRIOR ? -1 : 1);
      // The new top is reckoned before the caret moves, since that may scroll already. scrollTo
      // then gets its own turn, and the wanted column is carried over it.
      const int top = topLine_ + lines;
      moveByLines(lines, extend);
      const int x = wantedX_;
      scrollTo(top, scrollX_);
      wantedX_ = x;
      return true;
    }
    case VK_HOME:
      moveCaret(control ? 0 : layout_.line(line).start, extend);
      return true;
    case VK_END:
      moveCaret(control ? size() : layout_.lastGapOf(line), extend);
      return true;
    case VK_DELETE:
      // Clipboard keys send messages instead of calling copy or clear, so a program that has
      // subclassed the window sees them. Shift+Delete without a selection does nothing.
      if (extend && !selected.empty())
        SendMessage(window_, WM_CUT, 0, 0);
      else if (!extend)
        deleteBeside(true, control);
      return true;
    case VK_INSERT:
      if (control) SendMessage(window_, WM_COPY, 0, 0);
      if (extend) SendMessage(window_, WM_PASTE, 0, 0);
      return true;
    case VK_TAB:
      // Only the dialog's share is done here; the letter itself comes afterwards as WM_CHAR.
      // typeLetter drops it under the same conditions, so that one press does not both move the
      // focus and write a tab.
      if (inDialog_ && isMultiline() && !control) leaveForDialog(key);
      return true;
    case VK_ESCAPE:
      if (inDialog_ && isMultiline()) leaveForDialog(key);
      return true;
    case VK_RETURN:
      if (inDialog_ && isMultiline() && !control && !(style() & ES_WANTRETURN)) leaveForDialog(key);
      return true;
    default:
      return false;
  }
}

void EditBox::typeLetter(char letter) {
  const bool control = isHeld(VK_CONTROL);
  switch (letter) {
    // With Ctrl held, WM_CHAR brings a letter's place in the alphabet: 1 is Ctrl+A, 3 Ctrl+C, 22
    // Ctrl+V, 24 Ctrl+X, 25 Ctrl+Y and 26 Ctrl+Z.
    case 1:
      select(0, size(), false);
      return;
    case 3:
      SendMessage(window_, WM_COPY, 0, 0);
      return;
    case 22:
      SendMessage(window_, WM_PASTE, 0, 0);
      return;
    case 24:
      SendMessage(window_, WM_CUT, 0, 0);
      return;
    case 25:
      if (history_.bothWays && !isReadOnly()) redo();
      return;
    case 26:
      SendMessage(window_, WM_UNDO, 0, 0);
      return;
    case '\b':
      deleteBeside(false, false);
      return;
    case 0x7F:  // Ctrl+Backspace
      deleteBeside(false, true);
      return;
    case '\r':
    case '\n':
      if (!isMultiline() || isReadOnly()) return;
      if (inDialog_ && !control && !(style() & ES_WANTRETURN)) return;
      replaceSelection("\r\n", Source::typing);
      return;
    case '\t':
      if (!isMultiline() || isReadOnly() || (inDialog_ && !control)) return;
      break;
    default:
      // Without the cast, bytes from 0x80 on would be negative where char is signed, and be
      // dropped as control letters.
      if (static_cast<unsigned char>(letter) < ' ') return;
      break;
  }
  const std::string whole = typed_.add(letter);
  if (isReadOnly() || whole.empty()) return;
  if ((style() & ES_NUMBER) && !isRich() && (letter < '0' || letter > '9')) {
    MessageBeep(0);
    return;
  }
  replaceSelection(whole, Source::typing);
}

// ---- Mouse --------------------------------------------------------------------------------

void EditBox::pressMouse(POINT place, bool extend) {
  if (!isReadOnly()) noteTurningToText();
  if (!focused_) SetFocus(window_);
  // SetFocus sends messages to the program, which may destroy the window in answer. Capture and
  // timer must not be set up then.
  if (!IsWindow(window_)) return;
  // From here to releaseMouse the drag holds the capture, for moves outside the window, and the
  // timer, for a mouse that rests there and sends no moves.
  dragging_ = true;
  wordSelection_ = false;
  SetCapture(window_);
  SetTimer(window_, dragTimer, dragInterval, nullptr);
  moveCaret(positionAt(place), extend);
}

void EditBox::pressOnWord(POINT place) {
  pressMouse(place, false);
  // wordAt needs the caret that pressMouse has just placed, and wordSelection_ may be set only now
  // because pressMouse clears it.
  firstWord_ = wordAt(caret_);
  wordSelection_ = true;
  select(firstWord_.from, firstWord_.to);
  wordTime_ = GetTickCount();
  wordPlace_ = place;
}

bool EditBox::isThirdPress(POINT place) const {
  // A wordTime_ of 0 means that no double click is waiting for a third press. The unsigned
  // difference stays right when the tick count wraps: from 0xFFFFFFF0 to 0x10 are 32 milliseconds.
  return wordTime_ && GetTickCount() - wordTime_ < GetDoubleClickTime() &&
         std::abs(place.x - wordPlace_.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
         std::abs(place.y - wordPlace_.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

void EditBox::pressOnParagraph(POINT place) {
  wordTime_ = 0;
  const auto at = static_cast<std::size_t>(positionAt(place));
  // In "ab\r\ncd" a press at 5 finds the line feed at 3 and no break behind, so 4 to 6 is
  // selected. At 0 nothing is searched, since at - 1 would wrap round.
  const std::size_t before = at ? text_.bytes.rfind('\n', at - 1) : std::string::npos;
  const std::size_t end = std::min(text_.bytes.find_first_of("\r\n", at), text_.bytes.size());
  select(before == std::string::npos ? 0 : static_cast<int>(before) + 1, static_cast<int>(end));
  noteSelected();
}

void EditBox::noteSelected() const {
  const Range range = selection();
  if (!range.empty() && !password_)
    noteSelection(text_.bytes.substr(static_cast<std::size_t>(range.from),
                                     static_cast<std::size_t>(range.to - range.from)));
}

void EditBox::pasteSelection(POINT place) {
  if (isReadOnly()) return;
  if (!focused_) SetFocus(window_);
  if (!IsWindow(window_)) return;
  moveCaret(positionAt(place), false);
  std::string text = lastSelection();
  // A one-line edit takes the text up to its first line break. Without a break find_first_of gives
  // npos, and min keeps the full size.
  if (!isMultiline()) text.resize(std::min(text.size(), text.find_first_of("\r\n")));
  if (!text.empty()) replaceSelection(text, Source::pasting);
}

// The text scrolls while the mouse is held beyond its edge.
void EditBox::dragOutside() {
  POINT pointer;
  GetCursorPos(&pointer);
  ScreenToClient(window_, &pointer);
  if (!contains(textArea(), pointer)) dragMouse(pointer);
}

void EditBox::dragMouse(POINT place) {
  if (!dragging_) return;
  const int position = positionAt(place);
  if (wordSelection_) {
    const Range word = wordAt(position);
    // The first word stays selected whichever way the mouse goes. With 4 to 7 first, position 1 in
    // the word 0 to 3 gives anchor 7 and caret 0; position 9 in the word 8 to 12 gives 4 and 12.
    if (position < firstWord_.from)
      select(firstWord_.to, word.from);
    else
      select(firstWord_.from, std::max(firstWord_.to, word.to));
  } else if (position != caret_) {
    select(anchor_, position);
  }
}

void EditBox::releaseMouse() {
  if (!dragging_) return;
  // Cleared first: ReleaseCapture sends WM_CAPTURECHANGED, which calls releaseMouse again, and
  // that call has to end at the test above.
  dragging_ = false;
  KillTimer(window_, dragTimer);
  if (GetCapture() == window_) ReleaseCapture();
  noteSelected();
}

void EditBox::showMenu(LPARAM place) {
  // The numbers index `messages` below. 0 is what TrackPopupMenu returns when nothing was chosen,
  // and selectIt is handled apart because its message needs parameters.
  enum Command : UINT { undoIt = 1, cutIt, copyIt, pasteIt, clearIt, selectIt };
  if (!focused_) SetFocus(window_);
  POINT at = pointOf(place);
  if (at.x == -1 && at.y == -1) {  // by the keyboard
    at = placeOf(caret_);
    ClientToScreen(window_, &at);
  }
  const bool writable = !isReadOnly(), selected = !selection().empty();
  const auto flags = [](bool enabled) { return MF_STRING | (enabled ? 0u : MF_GRAYED); };
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, flags(writable && history_.canUndo()), undoIt, "&Undo");
  AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
  AppendMenu(menu, flags(writable && selected && !password_), cutIt, "Cu&t");
  AppendMenu(menu, flags(selected && !password_), copyIt, "&Copy");
  AppendMenu(menu, flags(writable && IsClipboardFormatAvailable(CF_TEXT)), pasteIt, "&Paste");
  AppendMenu(menu, flags(writable && selected), clearIt, "&Delete");
  AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
  AppendMenu(menu, flags(size() > 0 && selection().to - selection().from < size()), selectIt,
             "Select &All");
  const int command =
      TrackPopupMenu(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, 0, window_, nullptr);
  DestroyMenu(menu);
  if (!IsWindow(window_)) return;
  static constexpr UINT messages[] = {0, WM_UNDO, WM_CUT, WM_COPY, WM_PASTE, WM_CLEAR};
  if (command == selectIt)
    SendMessage(window_, EM_SETSEL, 0, -1);
  else if (command > 0)
    SendMessage(window_, messages[command], 0, 0);
}

// ---- Clipboard ----------------------------------------------------------------------------

bool EditBox::copy() {
  const Range range = selection();
  // OpenClipboard comes last, so that no refusal leaves the clipboard open. False also keeps
  // WM_CUT from deleting text that was not copied.
  if (range.empty() || password_ || !OpenClipboard(window_)) return false;
  EmptyClipboard();
  giveToClipboard(CF_TEXT, text_.bytes.substr(static_cast<std::size_t>(range.from),
                                              static_cast<std::size_t>(range.to - range.from)));
  addToClipboard(range);
  CloseClipboard();
  return true;
}

void EditBox::paste(bool formatted) {
  if (isReadOnly() || !OpenClipboard(window_)) return;
  std::string text = takeFromClipboard(CF_TEXT);
  const std::string rich = formatted ? formattedClipboard() : std::string();
  // Both formats are fetched by now. The clipboard is closed before the text changes, so that code
  // which runs on the change can open it.
  CloseClipboard();
  if (!rich.empty() && pasteFormatted(rich)) return;
  if (!isMultiline()) text.resize(std::min(text.size(), text.find_first_of("\r\n")));
  if (!text.empty()) replaceSelection(text, Source::pasting);
}

void EditBox::clear() {
  if (!isReadOnly()) replace(selection(), "", Source::pasting);
}

// ---- Messages -----------------------------------------------------------------------------

void EditBox::begin(const CREATESTRUCT& creation) {
  wantedBars_ = static_cast<DWORD>(creation.style) & (WS_VSCROLL | WS_HSCROLL);
  if (creation.style & static_cast<LONG>(ES_PASSWORD)) password_ = '*';
  text_.letterFormats[0] = measureFont(nullptr);
  // The name may be a resource number in place of a pointer. The text goes in directly: no history
  // step, no notification, and no layout before WM_CREATE.
  if (creation.lpszName && !IS_INTRESOURCE(creation.lpszName)) text_.bytes = creation.lpszName;
  text_.letters.set(0, size(), 0, size());
}

LRESULT EditBox::getText(char* target, std::size_t room) const {
  const std::string formatted = formatsLines_ ? textToGive() : std::string();
  // The reference spares a copy of a long text; only with formatsLines_ is a new string built.
  // WM_GETTEXTLENGTH makes the same choice, so that length and text agree.
  const std::string& text = formatsLines_ ? formatted : text_.bytes;
  return static_cast<LRESULT>(copyToBuffer(text, target, room));
}

LRESULT EditBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_NCCREATE:
      begin(*reinterpret_cast<const CREATESTRUCT*>(lParam));
      break;
    case WM_CREATE:
      layOut();
      return 0;
    case WM_GETDLGCODE:
      // The dialog's key loop passes the message it holds in lParam, while other callers may pass
      // none; so a non-null value tells that the edit is in a dialog.
      if (lParam) inDialog_ = true;
      return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS |
             (isMultiline() ? DLGC_WANTALLKEYS : 0);
    case WM_ERASEBKGND:
      return 1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT& area) { paint(context, area); });
    case WM_SETTEXT:
      setText(lParam ? reinterpret_cast<const char*>(lParam) : "", true);
      return TRUE;
    case WM_GETTEXTLENGTH:
      return formatsLines_ ? static_cast<LRESULT>(textToGive().size()) : size();
    case WM_GETTEXT:
      return getText(reinterpret_cast<char*>(lParam), wParam);
    case WM_SETFONT:
      setFont(HFONT(wParam));
      return 0;
    case WM_GETFONT:
      return text_.letterFormats[0].font.number();
    case WM_SIZE:
      layOut();
      invalidate();
      return 0;
    case WM_STYLECHANGED:
      layOut();
      invalidate();
      break;
    case WM_ENABLE:
      invalidate();
      return 0;
    case WM_SETFOCUS:
      focused_ = true;
      if (!std::exchange(isKnown_, true) && !isReadOnly()) noteTurningToText();
      makeCaret();
      invalidateText(selection());
      tell(EN_SETFOCUS);
      return 0;
    case WM_KILLFOCUS:
      releaseMouse();
      focused_ = false;
      wordTime_ = 0;  // the next press brings the focus back
      DestroyCaret();
      invalidateText(selection());
      tell(EN_KILLFOCUS);
      return 0;
    case WM_KEYDOWN:
      if (pressKey(static_cast<int>(wParam))) return 0;
      break;
    case WM_SYSKEYDOWN:
      if (wParam != VK_BACK) break;
      SendMessage(window_, WM_UNDO, 0, 0);
      return 0;
    case WM_SYSCHAR:
      if (wParam == VK_BACK) return 0;
      break;
    case WM_CHAR:
      typeLetter(static_cast<char>(wParam));
      return 0;
    case WM_LBUTTONDOWN:
      if (isThirdPress(pointOf(lParam)))
        pressOnParagraph(pointOf(lParam));
      else
        pressMouse(pointOf(lParam), wParam & MK_SHIFT);
      return 0;
    case WM_MBUTTONDOWN:
      pasteSelection(pointOf(lParam));
      return 0;
    case WM_LBUTTONDBLCLK:
      pressOnWord(pointOf(lParam));
      return 0;
    case WM_MOUSEMOVE:
      dragMouse(pointOf(lParam));
      return 0;
    case WM_LBUTTONUP:
      releaseMouse();
      return 0;
    case WM_CAPTURECHANGED:
      releaseMouse();
      return 0;
    case WM_TIMER:
      if (wParam != dragTimer) break;
      dragOutside();
      return 0;
    case WM_MOUSEWHEEL:
      if (!isMultiline() || layout_.height() <= heightOf(textArea())) break;
      // A wheel turn of 120 goes up 3 lines and -240 goes down 6; the cast to SHORT keeps the
      // sign. Where all the text fits, the break above hands the message on to DefWindowProc.
      scrollTo(
          topLine_ - 3 * (static_cast<SHORT>(HIWORD(static_cast<DWORD>(wParam))) / WHEEL_DELTA),
          scrollX_);
      return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
      scrollBar(message == WM_VSCROLL, LOWORD(wParam));
      return 0;
    case WM_CONTEXTMENU:
      showMenu(lParam);
      return 0;
    case WM_CUT:
      if (copy()) clear();
      return 0;
    case WM_COPY:
      copy();
      return 0;
    case WM_PASTE:
      paste();
      return 0;
    case WM_CLEAR:
      clear();
      return 0;
    case WM_UNDO:
    case EM_UNDO:
      return !isReadOnly() && undo();
    default:
      if (message >= EM_GETSEL && message <= EM_CHARFROMPOS)
        return editMessage(message, wParam, lParam);
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

}  // namespace platform
