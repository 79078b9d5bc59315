/*
 * Runs a combo box as a field with an optional edit and a list window, which holds the items and
 * is questioned by messages through ask(). create() measures the field, makes the two parts and
 * places them; arrange() repeats the placing when sizes change. Keys and clicks reach useKey() and
 * press(), which open or close the list or pass the key on to it, and what the list and the edit
 * report comes back through command(). open() and close() share before_, the selection to return
 * to when nothing is chosen. The parent is told by tell(), and since its answer may destroy the
 * window, IsWindow() is asked before work goes on.
 */
#include "platform/windows/controls/combo/combo_box.h"

#include "platform/windows/controls/combo/combo_control.h"
#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/lists/list_box_control.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

constexpr int listId = 1000;
constexpr int editId = 1001;
// edge is the sunken border and gap the free line inside it, so the closed box is 2 * (2 + 1) = 6
// pixels higher than its field.
constexpr int edge = 2;
constexpr int gap = 1;  // between edge and field
constexpr int textIndent = 2;
// Rows of an open list when the program left no height for one, see openArea().
constexpr int usualItems = 8;

// A style bit of the combo box and the bit that means the same for the list or edit inside.
struct StylePair {
  DWORD combo;
  DWORD inner;
};
// A bit without a pair in these tables does not reach the inner window through innerStyle().
constexpr StylePair listStyles[] = {{CBS_SORT, LBS_SORT},
                                    {CBS_OWNERDRAWFIXED, LBS_OWNERDRAWFIXED},
                                    {CBS_OWNERDRAWVARIABLE, LBS_OWNERDRAWVARIABLE},
                                    {CBS_HASSTRINGS, LBS_HASSTRINGS},
                                    {CBS_NOINTEGRALHEIGHT, LBS_NOINTEGRALHEIGHT},
                                    {CBS_DISABLENOSCROLL, LBS_DISABLENOSCROLL}};
constexpr StylePair editStyles[] = {{CBS_AUTOHSCROLL, ES_AUTOHSCROLL},
                                    {CBS_UPPERCASE, ES_UPPERCASE},
                                    {CBS_LOWERCASE, ES_LOWERCASE},
                                    {CBS_OEMCONVERT, ES_OEMCONVERT}};

template <std::size_t Count>
DWORD innerStyle(DWORD combo, const StylePair (&pairs)[Count]) {
  // Each bit is translated by itself: CBS_SORT | CBS_HASSTRINGS (0x300) gives LBS_SORT |
  // LBS_HASSTRINGS.
  DWORD inner = 0;
  for (const StylePair& each : pairs)
    if (combo & each.combo) inner |= each.inner;
  return inner;
}

}  // namespace

// The field's edit: keys that mean the list go to the combo box first.
LRESULT CALLBACK comboFieldProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
  // The procedure of the "Edit" class is looked up once, at the first message, and then does
  // whatever is not taken here.
  static const WNDPROC usual = [] {
    WNDCLASS windowClass{};
    GetClassInfo(nullptr, "Edit", &windowClass);
    return windowClass.lpfnWndProc;
  }();
  const auto combo = ControlTable<ComboBox>::instance().find(GetParent(edit));
  if (combo) {
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && combo->useKey(message, wParam))
      return 0;
    // A dialog asks this before it uses Enter or Escape for its own buttons. While the list is
    // open the answer claims both keys, so that they arrive here as WM_KEYDOWN and close the list
    // instead of the dialog.
    if (message == WM_GETDLGCODE && combo->isOpen() && lParam &&
        (wParam == VK_RETURN || wParam == VK_ESCAPE))
      return CallWindowProc(usual, edit, message, wParam, lParam) | DLGC_WANTMESSAGE;
  }
  return CallWindowProc(usual, edit, message, wParam, lParam);
}

// ---- Parts and their places ---------------------------------------------------------------

void ComboBox::createEdit() {
  // Needs fieldHeight_, so measureField() must have run. A disabled combo box gets a disabled edit
  // from the start.
  const RECT area = fieldArea();
  edit_ = CreateWindowEx(
      0, "Edit", "",
      WS_CHILD | WS_VISIBLE | innerStyle(style(), editStyles) | (style() & WS_DISABLED), area.left,
      area.top, widthOf(area), heightOf(area), window_, HMENU(editId), nullptr, nullptr);
  // From here on comboFieldProcedure() sees the edit's messages first.
  SetWindowLongPtr(edit_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(comboFieldProcedure));
}

// A simple combo box has its list as a visible child below the field. The other kinds get a hidden
// popup, which can reach beyond the parent's area; its size of 100 by 100 holds only until open()
// places it. LBS_NOTIFY is needed for the list's reports to command().
void ComboBox::createList() {
  const DWORD common = innerStyle(style(), listStyles) | listBars_ | LBS_NOTIFY;
  const auto self = reinterpret_cast<void*>(static_cast<std::uintptr_t>(window_.number()));
  if (kind() == Kind::simple) {
    const int top = closedHeight();
    RECT client;
    GetClientRect(window_, &client);
    list_ = CreateWindowEx(WS_EX_CLIENTEDGE, "ComboLBox", "", common | WS_CHILD | WS_VISIBLE, 0,
                           top, client.right, std::max<int>(0, client.bottom - top), window_,
                           HMENU(listId), nullptr, self);
  } else {
    list_ = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "ComboLBox", "",
                           common | WS_POPUP | WS_BORDER, 0, 0, 100, 100, window_, nullptr, nullptr,
                           self);
  }
}

LRESULT ComboBox::create(const CREATESTRUCT& creation) {
  // The height must be kept before arrange() shrinks the window to its closed height. Measuring
  // comes before createList(), which places a simple list below closedHeight(). Without a list the
  // result is -1, which makes the creation of the window fail.
  openHeight_ = creation.cy;
  measureField();
  createList();
  if (kind() != Kind::list) createEdit();
  arrange();
  return list_ ? 0 : -1;
}

// Sets the field's height from the font unless ownHeight_ says that it is fixed. An owner-drawing
// parent may change it: it is asked with item -1, which means the field, and finds the font's
// height already filled in, so a parent that does not answer leaves that. An answer of 0 becomes
// 1.
void ComboBox::measureField() {
  if (ownHeight_) return;
  fieldHeight_ = Measure(font_ ? font_ : HFONT(GetStockObject(SYSTEM_FONT))).height() + 2;
  if (!isOwnerDrawn()) return;
  MEASUREITEMSTRUCT measured{ODT_COMBOBOX,
                             static_cast<UINT>(GetDlgCtrlID(window_)),
                             static_cast<UINT>(-1),
                             0,
                             static_cast<UINT>(fieldHeight_),
                             0};
  SendMessage(GetParent(window_), WM_MEASUREITEM, measured.CtlID,
              reinterpret_cast<LPARAM>(&measured));
  fieldHeight_ = std::max(1, static_cast<int>(measured.itemHeight));
}

// With a field of 18 pixels this is 18 + 2 * (2 + 1) = 24.
int ComboBox::closedHeight() const { return fieldHeight_ + 2 * (edge + gap); }

RECT ComboBox::buttonArea() const {
  RECT area;
  GetClientRect(window_, &area);
  // No button: an empty area at the right edge.
  if (kind() == Kind::simple) return {area.right, 0, area.right, 0};
  area.bottom = std::min<int>(area.bottom, closedHeight());
  InflateRect(&area, -edge, -edge);
  // In a box of 120 by 24 with scroll bars 17 wide, the button goes from 118 - 17 = 101 to 118. In
  // a very narrow box it stops at the left border.
  area.left = std::max<int>(area.left, area.right - GetSystemMetrics(SM_CXVSCROLL));
  return area;
}

RECT ComboBox::fieldArea() const {
  RECT client;
  GetClientRect(window_, &client);
  const int right = kind() == Kind::simple ? client.right - edge : buttonArea().left;
  // With that button at 101 and a field height of 18 the field is {3, 3, 100, 21}. The right side
  // never falls left of the left side, however narrow the box is.
  return {edge + gap, edge + gap, std::max(edge + gap, right - gap), edge + gap + fieldHeight_};
}

void ComboBox::arrange() {
  RECT window;
  GetWindowRect(window_, &window);
  // The size is set only when it differs; otherwise a size message that leads back here would go
  // on without end.
  if (kind() != Kind::simple && heightOf(window) != closedHeight())
    SetWindowPos(window_, nullptr, 0, 0, widthOf(window), closedHeight(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  RECT area = fieldArea();
  // The picture's room is taken from the left of the edit, at most the whole width.
  area.left = std::min(area.right, area.left + pictureRoom_);
  if (edit_) MoveWindow(edit_, area.left, area.top, widthOf(area), heightOf(area), TRUE);
  if (kind() == Kind::simple && list_) {
    RECT client;
    GetClientRect(window_, &client);
    MoveWindow(list_, 0, closedHeight(), client.right,
               std::max<int>(0, client.bottom - closedHeight()), TRUE);
  }
  invalidate();
}

// The height that a program gives a drop-down combo box is the one with its list.
void ComboBox::keepClosedHeight(WINDOWPOS& position) {
  if ((position.flags & SWP_NOSIZE) || kind() == Kind::simple || !list_) return;
  // Only a height clearly above the closed one counts as one with a list. With a closed height of
  // 24, a height of 150 is remembered and 26 is not, so a program that changes just the width and
  // passes the present height does not lose the list's length.
  if (position.cy > closedHeight() + edge * 2) openHeight_ = position.cy;
  position.cy = closedHeight();
}

void ComboBox::setPictureRoom(int width) {
  if (pictureRoom_ == width) return;
  pictureRoom_ = width;
  arrange();
}

void ComboBox::describe(COMBOBOXINFO& info) const {
  info.rcItem = fieldArea();
  info.rcButton = buttonArea();
  info.stateButton = pushed_ ? 8 : 0;
  info.hwndCombo = window_;
  // Without an edit the combo box names itself as the item; callers compare the two to learn
  // whether there is an edit.
  info.hwndItem = edit_ ? edit_ : window_;
  info.hwndList = list_;
}

// ---- The open list ------------------------------------------------------------------------

RECT ComboBox::openArea() const {
  RECT window;
  GetWindowRect(window_, &window);
  constexpr int frame = 2;
  const int items = std::max(1, static_cast<int>(ask(LB_GETCOUNT)));
  // A combo box that was given no more height than its field gets a list of the usual length.
  const int itemHeight = std::max(1, static_cast<int>(ask(LB_GETITEMHEIGHT)));
  // For a given height of 150, a closed height of 24 and rows of 16, 150 - 24 - 2 = 124 pixels
  // remain. Less than two rows counts as no list height at all, and eight rows are used.
  const int given = openHeight_ - closedHeight() - frame;
  const int room = given < 2 * itemHeight ? usualItems * itemHeight : given;
  int height = 0, fitting = 0;
  // Counts whole rows, asking for each height because rows may differ. In 124 pixels seven rows of
  // 16 fit (112), as an eighth would need 128. The first row is taken even if it is too high, and
  // an empty list is still one row long.
  while (fitting < items) {
    const int next =
        std::max(1, static_cast<int>(ask(LB_GETITEMHEIGHT, static_cast<WPARAM>(fitting))));
    if (height + next > room && fitting > 0) break;
    height += next;
    ++fitting;
  }
  // With CBS_NOINTEGRALHEIGHT a list with more items than fit uses the full room and may cut its
  // last row.
  if (fitting < items && (style() & CBS_NOINTEGRALHEIGHT)) height = room;
  height += frame;
  const int width = std::max<int>(widthOf(window), openWidth_);
  const RECT work = workAreaAt({window.left, window.bottom});
  // The list goes above the box only if it does not fit below and does fit above; if neither has
  // room it stays below.
  const bool above = window.bottom + height > work.bottom && window.top - height >= work.top;
  const int top = above ? window.top - height : window.bottom;
  return {window.left, top, window.left + width, top + height};
}

void ComboBox::open() {
  if (open_ || kind() == Kind::simple) return;
  // The parent often fills the list on this message, so the selection and the size are worked out
  // after it. It may also destroy the box or open it itself.
  tell(CBN_DROPDOWN);
  if (!IsWindow(window_) || open_) return;
  if (edit_) {
    const std::string typed = windowText(edit_);
    const int now = current();
    // The selection is made to agree with the typed text: an exact match is selected, and empty or
    // unknown text leaves none.
    if (now < 0 || text(now) != typed)
      ask(LB_SETCURSEL, static_cast<WPARAM>(typed.empty() ? -1 : find(LB_FINDSTRINGEXACT, typed)));
  }
  before_ = passed_ = current();
  open_ = true;
  const RECT area = openArea();
  grabMouse(list_);  // a click beside the program closes the list too
  SetWindowPos(list_, HWND_TOPMOST, area.left, area.top, widthOf(area), heightOf(area),
               SWP_NOACTIVATE | SWP_SHOWWINDOW);
  // Selected again now that the list has its final size, so that the item can be scrolled into
  // view.
  if (before_ >= 0) ask(LB_SETCURSEL, static_cast<WPARAM>(before_));
  SetCapture(list_);
  invalidate();
}

// A choice: end of selection, list closed, selection changed. Programs tell by this order whether
// an item was chosen in the list or only passed over with the arrow keys.
void ComboBox::close(bool chosen) {
  if (!open_) return;
  // Cleared before anything that sends messages, so a nested call returns at once.
  open_ = false;
  pushed_ = false;
  // Moving through the open list changed its real selection; a cancelled list gets the old one
  // back.
  if (!chosen) ask(LB_SETCURSEL, static_cast<WPARAM>(before_));
  if (GetCapture() == list_) ReleaseCapture();
  releaseMouse();
  ShowWindow(list_, SW_HIDE);
  invalidate();
  tell(chosen ? CBN_SELENDOK : CBN_SELENDCANCEL);
  if (IsWindow(window_)) tell(CBN_CLOSEUP);
  if (!IsWindow(window_) || !chosen) return;
  // Picking the item that was selected before is no change for the parent, but the field is still
  // filled again.
  if (current() != before_)
    choiceChanged();
  else
    showChoice();
}

// The field follows after the program was told.
void ComboBox::choiceChanged() {
  tell(CBN_SELCHANGE);
  if (IsWindow(window_)) showChoice();
}

void ComboBox::showChoice() {
  const int index = shown();
  if (edit_ && index >= 0) {
    setEditText(text(index));
    // The whole text is marked, so that typing replaces it.
    SendMessage(edit_, EM_SETSEL, 0, -1);
  }
  invalidate();
}

std::string ComboBox::text(int index) const {
  // Such a list stores only the program's values, and LB_GETTEXT would give one of those in place
  // of a string.
  if (isOwnerDrawn() && !(style() & CBS_HASSTRINGS)) return {};
  const LRESULT length = ask(LB_GETTEXTLEN, static_cast<WPARAM>(index));
  if (index < 0 || length < 0) return {};
  // One more byte for the ending zero that LB_GETTEXT writes; it is cut off again below.
  std::string result(static_cast<std::size_t>(length) + 1, '\0');
  ask(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(result.data()));
  result.pop_back();
  return result;
}

LRESULT ComboBox::find(UINT message, const std::string& wanted) const {
  // Starting from -1 searches the list from its first item. A negative result means that nothing
  // matched.
  return ask(message, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(wanted.c_str()));
}

void ComboBox::setEditText(const std::string& value) {
  // SetWindowText makes the edit report EN_UPDATE and EN_CHANGE, which command() ignores while
  // quiet_ is set. The earlier value is put back, so nested calls stay quiet to the outermost end.
  const bool before = std::exchange(quiet_, true);
  SetWindowText(edit_, value.c_str());
  quiet_ = before;
}

// The way for a program's choice: the parent gets no notification. An index of -1 removes the
// selection and empties the edit, as text() gives an empty string for it.
LRESULT ComboBox::setCurrent(int index) {
  const LRESULT result = ask(LB_SETCURSEL, static_cast<WPARAM>(index));
  if (edit_) {
    setEditText(text(current()));
    SendMessage(edit_, EM_SETSEL, 0, -1);
  }
  invalidate();
  return result;
}

// What was typed is no choice, but the list shows where it would stand.
void ComboBox::followTyping() {
  const std::string typed = windowText(edit_);
  ask(LB_SETCURSEL, static_cast<WPARAM>(-1));
  // With the old selection forgotten, picking even the same item from the open list afterwards
  // counts as a change in close().
  before_ = passed_ = -1;
  const LRESULT found = typed.empty() ? -1 : find(LB_FINDSTRING, typed);
  if (found < 0) return;
  // Only the caret moves to the first item that begins with the typed text; the selection stays
  // empty.
  ask(LB_SETCARETINDEX, static_cast<WPARAM>(found));
  if (open_) ask(LB_SETTOPINDEX, static_cast<WPARAM>(found));
}

// ---- What a person does -------------------------------------------------------------------

void ComboBox::tell(int code) {
  SendMessage(GetParent(window_), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code),
              window_.number());
}

void ComboBox::focusChanged(bool has) {
  // The change may be reported from more than one place; the parent hears of it once.
  if (focused_ == has) return;
  focused_ = has;
  // A lost focus cancels the list, so CBN_SELENDCANCEL and CBN_CLOSEUP come before CBN_KILLFOCUS.
  if (!has) close(false);
  invalidate();
  tell(has ? CBN_SETFOCUS : CBN_KILLFOCUS);
}

LRESULT ComboBox::command(int code, HWND control) {
  if (control == list_) {
    if (code == LBN_SELCHANGE && open_) {
      // In an open list this is only passing over items. The parent hears nothing until close().
      passed_ = current();
      invalidate();
    } else if (code == LBN_SELCHANGE) {
      // In a closed list the selection moves by keys that useKey() passed on, and it counts at
      // once.
      if (kind() == Kind::simple) tell(CBN_SELENDOK);
      choiceChanged();
    }
    if (code == LBN_DBLCLK) tell(CBN_DBLCLK);
    // The list never keeps the focus when there is an edit to write in.
    if (code == LBN_SETFOCUS && edit_) SetFocus(edit_);
    return 0;
  }
  if (control != edit_) return 0;
  switch (static_cast<UINT>(code)) {
    case EN_SETFOCUS:
      focusChanged(true);
      break;
    case EN_KILLFOCUS: {
      const HWND focus = GetFocus();
      // Focus that goes to the combo box itself or its list has not left the control.
      if (focus != window_ && focus != list_) focusChanged(false);
      break;
    }
    case EN_UPDATE:
      if (!quiet_) tell(CBN_EDITUPDATE);
      break;
    case EN_CHANGE:
      if (quiet_) break;
      followTyping();
      tell(CBN_EDITCHANGE);
      break;
    case EN_ERRSPACE:
      tell(CBN_ERRSPACE);
      break;
    default:
      break;
  }
  return 0;
}

// Returns true when the key was used and the edit must not see it. Alt with Up or Down toggles the
// list. F4 does so too unless extended_ is set; then Down opens a closed list instead.
bool ComboBox::useKey(UINT message, WPARAM key) {
  const bool alt = message == WM_SYSKEYDOWN;
  const bool upDown = key == VK_UP || key == VK_DOWN;
  const bool opens = (alt && upDown) || (!alt && key == VK_F4 && !extended_) ||
                     (!alt && key == VK_DOWN && extended_ && !open_);
  if (opens && kind() != Kind::simple) {
    // The same key closes the list again and takes the item that stands selected.
    if (open_)
      close(true);
    else
      open();
    return true;
  }
  if (alt) return false;
  if (open_ && (key == VK_RETURN || key == VK_ESCAPE)) {
    close(key == VK_RETURN);
    return true;
  }
  // Home, End, Left and Right move the caret in an edit, so they go to the list only when there is
  // none.
  const bool forList =
      upDown || key == VK_PRIOR || key == VK_NEXT ||
      (!edit_ && (key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT));
  if (!forList) return false;
  ask(WM_KEYDOWN, key);
  return true;
}

void ComboBox::press(POINT place) {
  if (!focused_) SetFocus(edit_ ? edit_ : window_);
  // Taking the focus runs code of the parent, which may destroy the box. With an edit only the
  // button opens the list; without one the whole field does.
  if (!IsWindow(window_) || (edit_ && !contains(buttonArea(), place))) return;
  pushed_ = true;
  open();
}

// ---- Painting -----------------------------------------------------------------------------

void ComboBox::invalidate() { InvalidateRect(window_, nullptr, TRUE); }

void ComboBox::paintField(HDC context) {
  const bool enabled = IsWindowEnabled(window_);
  const int index = shown();
  RECT area = fieldArea();
  // Next to an edit only the strip for the picture is painted here.
  if (edit_) area.right = std::min(area.right, area.left + pictureRoom_);
  if (!enabled) SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
  const int saved = SaveDC(context);
  IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
  if (isOwnerDrawn()) {
    DRAWITEMSTRUCT draw{};
    draw.CtlType = ODT_COMBOBOX;
    draw.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
    // Without a selection the index of -1 arrives as the largest UINT, and the parent has to
    // expect it.
    draw.itemID = static_cast<UINT>(index);
    draw.itemAction = ODA_DRAWENTIRE;
    draw.itemState = ODS_COMBOBOXEDIT | (enabled ? 0 : ODS_DISABLED);
    draw.hwndItem = window_;
    draw.hDC = context;
    draw.rcItem = area;
    draw.itemData =
        index < 0 ? 0 : static_cast<ULONG_PTR>(ask(LB_GETITEMDATA, static_cast<WPARAM>(index)));
    // With no item the parent is asked only if room for a picture is kept, as the picture may
    // belong to typed text.
    if (index >= 0 || pictureRoom_ > 0)
      SendMessage(GetParent(window_), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
  } else {
    const std::string words = text(index);
    SetBkMode(context, TRANSPARENT);
    TextOut(context, area.left + textIndent - 1, area.top + 1, words.data(),
            static_cast<int>(words.size()));
  }
  RestoreDC(context, saved);
}

void ComboBox::paint(HDC context) {
  RECT area;
  GetClientRect(window_, &area);
  const int saved = SaveDC(context);
  SelectObject(context, font_ ? HGDIOBJ(font_) : GetStockObject(SYSTEM_FONT));
  // The rest of a simple combo box is covered by its list.
  if (kind() == Kind::simple && area.bottom > closedHeight()) area.bottom = closedHeight();
  DrawEdge(context, &area, EDGE_SUNKEN, BF_RECT);
  if (focused_) {  // its line stands out, and gets thicker
    FrameRect(context, &area, GetSysColorBrush(COLOR_HIGHLIGHT));
    InflateRect(&area, -1, -1);
    FrameRect(context, &area, GetSysColorBrush(COLOR_HIGHLIGHT));
    InflateRect(&area, 1, 1);
  }
  InflateRect(&area, -edge, -edge);
  const bool enabled = IsWindowEnabled(window_);
  const UINT message = enabled ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC;
  // The parent may set colours in the context and return a brush; paintField() then writes with
  // those colours. Without a brush the default handling supplies one. A disabled box asks as a
  // static control does.
  HBRUSH ground(SendMessage(GetParent(window_), message, context.number(), window_.number()));
  if (!ground) ground = HBRUSH(DefWindowProc(window_, message, context.number(), window_.number()));
  RECT button = buttonArea();
  RECT field = area;
  if (kind() != Kind::simple) field.right = button.left;
  FillRect(context, &field, ground);
  if (!edit_ || pictureRoom_ > 0) paintField(context);
  if (kind() != Kind::simple)
    DrawFrameControl(context, &button, DFC_SCROLL,
                     DFCS_SCROLLCOMBOBOX | DFCS_FLAT | (enabled ? 0u : DFCS_INACTIVE) |
                         (pushed_ ? DFCS_PUSHED : 0u));
  RestoreDC(context, saved);
}

void registerComboBox() {
  // A new width moves the button and a new height the border, so a change of either repaints the
  // whole box.
  registerControl<ComboBox>("ComboBox", CS_DBLCLKS | CS_PARENTDC | CS_HREDRAW | CS_VREDRAW);
}

}  // namespace platform

BOOL GetComboBoxInfo(HWND window, COMBOBOXINFO* info) {
  const auto combo = platform::ControlTable<platform::ComboBox>::instance().find(window);
  // FALSE for a window that is no ComboBox, and for a structure whose cbSize the caller did not
  // fill in.
  if (!combo || !info || info->cbSize != sizeof *info) return FALSE;
  combo->describe(*info);
  return TRUE;
}
