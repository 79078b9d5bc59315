// What a person does with a list box, how it is painted, and its messages.
#include <cstring>

#include "platform/kernel/system.h"
#include "platform/windows/controls/lists/list_box_control.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

constexpr UINT_PTR dragTimer = 0x7FFF0011;
constexpr UINT dragInterval = 80;
constexpr int textIndent = 2;

}  // namespace

void ListBox::tell(int code) {
  if (combo_)
    SendMessage(combo_, WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code), window_.number());
  else if (style() & LBS_NOTIFY)
    SendMessage(GetParent(window_), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code),
                window_.number());
}

// ---- Keyboard -----------------------------------------------------------------------------

void ListBox::go(int index, bool extend, bool control) {
  if (count() == 0) return;
  index = std::clamp(index, 0, count() - 1);
  if (style() & LBS_NOSEL) {
    setTop(index);
    return;
  }
  if (selectsMany() && (!isExtended() || (control && !extend))) {
    moveFocus(index);
    return;
  }
  if (isExtended() && extend) {
    const int anchor = anchor_;
    for (int i = 0; i < count(); ++i)
      setSelected(i, i >= std::min(anchor, index) && i <= std::max(anchor, index));
    moveFocus(index);
  } else {
    if (!selectsMany() && current_ == index) {
      show(index);
      return;
    }
    choose(index);
  }
  tell(LBN_SELCHANGE);
}

void ListBox::pressKey(int key) {
  const bool extend = GetKeyState(VK_SHIFT) < 0, control = GetKeyState(VK_CONTROL) < 0;
  if (style() & LBS_WANTKEYBOARDINPUT) {
    const auto answer = static_cast<int>(
        SendMessage(GetParent(window_), WM_VKEYTOITEM, MAKEWPARAM(key, focus_), window_.number()));
    if (answer == -2) return;
    if (answer >= 0) {
      go(answer, extend, control);
      return;
    }
  }
  // The first key in a list without a selection chooses the item that has the frame.
  const bool fresh = !selectsMany() && current_ < 0;
  const int page = std::max(1, wholeItems() - 1), rows = rowsInColumn();
  const auto step = [&](int distance) { go(fresh ? focus_ : focus_ + distance, extend, control); };
  switch (key) {
    case VK_UP:
      step(-1);
      break;
    case VK_DOWN:
      step(1);
      break;
    case VK_LEFT:
      if (!hasColumns() && (wantedBars_ & WS_HSCROLL)) return scrollBar(false, SB_LINEUP);
      step(hasColumns() ? -rows : -1);
      break;
    case VK_RIGHT:
      if (!hasColumns() && (wantedBars_ & WS_HSCROLL)) return scrollBar(false, SB_LINEDOWN);
      step(hasColumns() ? rows : 1);
      break;
    case VK_PRIOR:
      go(focus_ > top_ ? top_ : focus_ - page, extend, control);
      break;
    case VK_NEXT:
      go(focus_ < top_ + page ? top_ + page : focus_ + page, extend, control);
      break;
    case VK_HOME:
      go(0, extend, control);
      break;
    case VK_END:
      go(count() - 1, extend, control);
      break;
    case VK_SPACE:
      if (!isItem(focus_)) break;
      if (!selectsMany()) {
        go(focus_, false, false);
      } else {
        if (isExtended() && !control)
          choose(focus_);
        else
          setSelected(focus_, !items_[focus_].selected);
        anchor_ = focus_;
        tell(LBN_SELCHANGE);
      }
      break;
    default:
      break;
  }
}

void ListBox::typeLetter(char letter) {
  if (style() & LBS_WANTKEYBOARDINPUT && !hasStrings()) {
    const auto answer = static_cast<int>(
        SendMessage(GetParent(window_), WM_CHARTOITEM,
                    MAKEWPARAM(static_cast<unsigned char>(letter), focus_), window_.number()));
    if (answer == -2) return;
    if (answer >= 0) {
      go(answer, false, false);
      return;
    }
  }
  if (static_cast<unsigned char>(letter) < ' ' || !hasStrings()) return;
  if (letter == ' ' && search_.text().empty()) return;
  if (!search_.add(letter)) return;
  const int from = selectsMany() || current_ >= 0 ? focus_ : -1;
  int index = items_.find(search_.wanted(), search_.startsBehind() ? from : from - 1, false);
  if (index < 0) {
    search_.keepLast();
    index = items_.find(search_.wanted(), from, false);
  }
  if (index >= 0) go(index, false, false);
}

// ---- Mouse --------------------------------------------------------------------------------

void ListBox::press(POINT place, WPARAM keys, bool twice) {
  if (!focused_) SetFocus(window_);
  if (!IsWindow(window_)) return;
  bool outside;
  const int index = itemAt(place, outside);
  if (outside || index < 0 || (style() & LBS_NOSEL)) return;
  if (twice) {
    tell(LBN_DBLCLK);
    return;
  }
  dragging_ = true;
  changed_ = false;
  selecting_ = true;
  SetCapture(window_);
  SetTimer(window_, dragTimer, dragInterval, nullptr);
  if (!selectsMany()) {
    changed_ = current_ != index;
    choose(index);
    return;
  }
  changed_ = true;
  if (!isExtended() || ((keys & MK_CONTROL) && !(keys & MK_SHIFT))) {
    selecting_ = !items_[index].selected;
    setSelected(index, selecting_);
    anchor_ = index;
  } else if (keys & MK_SHIFT) {
    if (!(keys & MK_CONTROL)) selectRange(0, count() - 1, false);
    selectRange(anchor_, index, true);
  } else {
    choose(index);
  }
  moveFocus(index);
}

void ListBox::drag(POINT place) {
  if (!dragging_ || count() == 0) return;
  bool outside;
  const int index = itemAt(place, outside);
  if (index == focus_ || (selectsMany() && !isExtended())) return;
  if (selectsMany()) {
    // Items that the mouse has left again lose what the drag gave them.
    selectRange(focus_, anchor_, !selecting_);
    selectRange(anchor_, index, selecting_);
    moveFocus(index);
  } else {
    changed_ = true;
    choose(index);
  }
}

void ListBox::release(POINT) {
  if (!dragging_) return;
  dragging_ = false;
  KillTimer(window_, dragTimer);
  if (GetCapture() == window_) ReleaseCapture();
  if (std::exchange(changed_, false)) tell(LBN_SELCHANGE);
}

// The dropped list of a combo box has the mouse for itself: the item below it is marked, a release
// on it chooses, a press elsewhere closes the list.
bool ListBox::useDropped(UINT message, POINT place) {
  if (!isDropped() || GetCapture() != window_) return false;
  bool outside;
  const int index = itemAt(place, outside);
  switch (message) {
    case WM_MOUSEMOVE: {
      // A pointer that only happens to be there when the list opens marks nothing.
      POINT pointer = place;
      ClientToScreen(window_, &pointer);
      if (pointer.x == pointer_.x && pointer.y == pointer_.y) return true;
      pointer_ = pointer;
      if (!outside && index != current_) choose(index);
      return true;
    }
    case WM_LBUTTONUP:
      if (outside)
        SendMessage(combo_, WM_LBUTTONUP, 0, 0);
      else
        SendMessage(combo_, comboListDone, TRUE, 0);
      return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
      POINT screen = place;
      ClientToScreen(window_, &screen);
      RECT window, client;
      GetWindowRect(window_, &window);
      GetClientRect(window_, &client);
      if (contains(client, place)) return true;
      if (!contains(window, screen)) {
        SendMessage(combo_, comboListDone, FALSE, 0);
        return true;
      }
      scrolling_ = true;
      const LPARAM at = MAKELPARAM(screen.x, screen.y);
      SendMessage(window_, WM_NCLBUTTONDOWN,
                  static_cast<WPARAM>(SendMessage(window_, WM_NCHITTEST, 0, at)), at);
      scrolling_ = false;
      if (IsWindowVisible(window_)) SetCapture(window_);
      return true;
    }
    default:
      return false;
  }
}

// ---- Painting -----------------------------------------------------------------------------

void ListBox::drawText(HDC context, int index, const RECT& area, HBRUSH ground) {
  const bool selected = selectsMany() ? items_[index].selected : index == current_;
  const COLORREF color = GetTextColor(context), back = GetBkColor(context);
  const bool enabled = IsWindowEnabled(combo_ ? combo_ : window_);
  const int marking = enabled ? COLOR_HIGHLIGHT : COLOR_3DFACE;  // grey letters stay readable
  FillRect(context, &area, selected ? GetSysColorBrush(marking) : ground);
  if (selected) {
    SetTextColor(context, GetSysColor(COLOR_HIGHLIGHTTEXT));
    SetBkColor(context, GetSysColor(marking));
  }
  if (!enabled) SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
  const std::string& text = items_[index].text;
  const int saved = SaveDC(context);
  SetBkMode(context, TRANSPARENT);
  IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
  const int length = static_cast<int>(text.size());
  if (style() & LBS_USETABSTOPS)
    TabbedTextOut(context, area.left + textIndent, area.top, text.data(), length,
                  static_cast<int>(tabs_.size()), tabs_.data(), area.left + textIndent);
  else
    TextOut(context, area.left + textIndent, area.top, text.data(), length);
  RestoreDC(context, saved);
  if (focused_ && index == focus_) DrawFocusRect(context, &area);
  SetTextColor(context, color);
  SetBkColor(context, back);
}

void ListBox::drawItem(HDC context, int index, const RECT& area, UINT action) {
  const bool selected = selectsMany() ? items_[index].selected : index == current_;
  DRAWITEMSTRUCT draw{};
  draw.CtlType = combo_ ? ODT_COMBOBOX : ODT_LISTBOX;
  draw.CtlID = askedId();
  draw.itemID = static_cast<UINT>(index);
  draw.itemAction = action;
  draw.itemState = (selected ? ODS_SELECTED : 0) |
                   (index == focus_ && (focused_ || isDropped()) ? ODS_FOCUS : 0) |
                   (IsWindowEnabled(window_) ? 0 : ODS_DISABLED);
  draw.hwndItem = combo_ ? combo_ : window_;
  draw.hDC = context;
  draw.rcItem = area;
  draw.itemData = items_[index].data;
  const int saved = SaveDC(context);
  if (selected) {
    SetTextColor(context, GetSysColor(COLOR_HIGHLIGHTTEXT));
    SetBkColor(context, GetSysColor(COLOR_HIGHLIGHT));
  }
  IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
  SendMessage(asked(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
  RestoreDC(context, saved);
}

void ListBox::paint(HDC context, const RECT& area) {
  const int saved = SaveDC(context);
  SelectObject(context, font_ ? HGDIOBJ(font_) : GetStockObject(SYSTEM_FONT));
  HBRUSH ground(SendMessage(asked(), WM_CTLCOLORLISTBOX, context.number(), window_.number()));
  if (!ground)
    ground = HBRUSH(DefWindowProc(window_, WM_CTLCOLORLISTBOX, context.number(), window_.number()));
  RECT client, covered{};
  GetClientRect(window_, &client);
  const bool owner = isOwnerDrawn();
  if (owner || hasColumns()) FillRect(context, &area, ground);
  for (int i = top_; i < count(); ++i) {
    RECT place;
    if (!placeOf(i, place)) {
      if (!hasColumns() || place.left >= client.right) break;
      continue;
    }
    covered.bottom = place.bottom;
    RECT seen;
    if (!IntersectRect(&seen, &place, &area)) continue;
    if (owner)
      drawItem(context, i, place, ODA_DRAWENTIRE);
    else
      drawText(context, i, place, ground);
    if (!IsWindow(window_)) return;
  }
  const RECT rest{client.left, covered.bottom, client.right, client.bottom};
  if (!owner && !hasColumns() && rest.top < rest.bottom) FillRect(context, &rest, ground);
  if (count() == 0 && focused_) {
    RECT frame{0, 0, client.right, itemHeight_};
    DrawFocusRect(context, &frame);
  }
  RestoreDC(context, saved);
}

// ---- Messages -----------------------------------------------------------------------------

LRESULT ListBox::listMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case LB_ADDSTRING:
      return add(lParam);
    case LB_INSERTSTRING:
      return insert(number, lParam);
    case LB_DELETESTRING:
      return remove(number);
    case LB_RESETCONTENT:
      reset();
      return 0;
    case LB_GETCOUNT:
      return count();
    case LB_SETCOUNT:
      return setCount(number);
    case LB_INITSTORAGE:
      items_.reserve(wParam);
      return static_cast<LRESULT>(wParam);
    case LB_GETTEXT:
      return textOf(number, reinterpret_cast<char*>(lParam));
    case LB_GETTEXTLEN:
      if (!isItem(number)) return LB_ERR;
      return hasStrings() ? static_cast<LRESULT>(items_[number].text.size())
                          : static_cast<LRESULT>(sizeof(ULONG_PTR));
    case LB_GETITEMDATA:
      return isItem(number) ? static_cast<LRESULT>(items_[number].data) : LB_ERR;
    case LB_SETITEMDATA:
      if (!isItem(number)) return LB_ERR;
      items_[number].data = static_cast<ULONG_PTR>(lParam);
      if (isOwnerDrawn()) redraw(number);
      return LB_OKAY;
    case LB_FINDSTRING:
    case LB_FINDSTRINGEXACT:
      return find(lParam, number, message == LB_FINDSTRINGEXACT);
    case LB_SELECTSTRING: {
      const auto index = static_cast<int>(find(lParam, number, false));
      return index < 0 ? LB_ERR : setCurrent(index);
    }

    case LB_GETCURSEL:
      return selectsMany() ? (count() ? focus_ : LB_ERR) : current_;
    case LB_SETCURSEL:
      return setCurrent(number);
    case LB_GETSEL:
      if (!isItem(number)) return LB_ERR;
      return selectsMany() ? items_[number].selected : number == current_;
    case LB_SETSEL:
      if (!selectsMany() || (lParam != -1 && !isItem(lParam))) return LB_ERR;
      if (lParam == -1) {
        selectRange(0, count() - 1, wParam != 0);
      } else {
        setSelected(static_cast<int>(lParam), wParam != 0);
        anchor_ = static_cast<int>(lParam);
        if (wParam) moveFocus(anchor_);
      }
      return LB_OKAY;
    case LB_SELITEMRANGE:
      if (!selectsMany()) return LB_ERR;
      selectRange(LOWORD(static_cast<DWORD>(lParam)), HIWORD(static_cast<DWORD>(lParam)),
                  wParam != 0);
      return LB_OKAY;
    case LB_SELITEMRANGEEX:  // from a higher to a lower item: not selected
      if (!selectsMany()) return LB_ERR;
      selectRange(number, static_cast<int>(lParam), number <= static_cast<int>(lParam));
      return LB_OKAY;
    case LB_GETSELCOUNT:
      return selectsMany() ? selectedCount() : LB_ERR;
    case LB_GETSELITEMS:
      return selectedItems(number, reinterpret_cast<int*>(lParam));
    case LB_GETCARETINDEX:
      return focus_;
    case LB_SETCARETINDEX:
      if (!isItem(number)) return LB_ERR;
      moveFocus(number);
      return LB_OKAY;
    case LB_GETANCHORINDEX:
      return anchor_;
    case LB_SETANCHORINDEX:
      if (!isItem(number)) return LB_ERR;
      anchor_ = number;
      return LB_OKAY;

    case LB_GETTOPINDEX:
      return top_;
    case LB_SETTOPINDEX:
      if (!isItem(number)) return LB_ERR;
      setTop(number);
      return LB_OKAY;
    case LB_GETITEMRECT: {
      auto* area = reinterpret_cast<RECT*>(lParam);
      if (!isItem(number) && number != 0) return LB_ERR;
      return placeOf(number, *area);
    }
    case LB_ITEMFROMPOINT: {
      bool outside;
      const int index = itemAt(pointOf(lParam), outside);
      return MAKELPARAM(index, outside);
    }
    case LB_GETITEMHEIGHT:
      return isVariable() && !isItem(number) ? LB_ERR : heightOfItem(number);
    case LB_SETITEMHEIGHT:
      return setItemHeight(number, LOWORD(static_cast<DWORD>(lParam)));
    case LB_SETCOLUMNWIDTH:
      columnWidth_ = std::max(1, number);
      updateBars(false);
      InvalidateRect(window_, nullptr, TRUE);
      return 0;
    case LB_GETHORIZONTALEXTENT:
      return extent_;
    case LB_SETHORIZONTALEXTENT:
      extent_ = std::max(0, number);
      scrollX_ = 0;
      updateBars(true);
      return 0;
    case LB_SETTABSTOPS: {
      if (!(style() & LBS_USETABSTOPS)) return FALSE;
      const auto* stops = reinterpret_cast<const int*>(lParam);
      tabs_.clear();
      if (number == 0) tabs_.push_back(8 * averageWidth_);
      for (int i = 0; i < number; ++i) tabs_.push_back(stops[i] * averageWidth_ / 4);
      InvalidateRect(window_, nullptr, TRUE);
      return TRUE;
    }
    case LB_GETLOCALE:
      return static_cast<LRESULT>(locale_);
    case LB_SETLOCALE:
      return static_cast<LRESULT>(std::exchange(locale_, static_cast<LCID>(wParam)));
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

LRESULT ListBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case WM_NCCREATE: {
      const auto* creation = reinterpret_cast<const CREATESTRUCT*>(lParam);
      if (creation->lpszClass && !IS_INTRESOURCE(creation->lpszClass) &&
          lstrcmpi(creation->lpszClass, "ComboLBox") == 0)
        combo_ = HWND(reinterpret_cast<std::uintptr_t>(creation->lpCreateParams));
      break;
    }
    case WM_CREATE:
      return create(*reinterpret_cast<const CREATESTRUCT*>(lParam));
    case WM_DESTROY:
      reset();
      break;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SHOWWINDOW:
      GetCursorPos(&pointer_);
      break;
    case WM_MOUSEACTIVATE:
      if (isDropped()) return MA_NOACTIVATE;
      break;
    case WM_ERASEBKGND:
      return 1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      if (barsStale_) updateBars(true);
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT& area) { paint(context, area); });
    case WM_SETREDRAW:
      DefWindowProc(window_, message, wParam, lParam);
      if (wParam) {
        updateBars(true);
        InvalidateRect(window_, nullptr, TRUE);
      }
      return 0;
    case WM_SIZE: {
      RECT window;
      GetWindowRect(window_, &window);
      if (!fitting_) wantedHeight_ = heightOf(window);
      fitHeight();
      top_ = std::min(top_, lastTop());
      updateBars(true);
      InvalidateRect(window_, nullptr, TRUE);
      return 0;
    }
    case WM_SETFONT:
      font_ = HFONT(wParam);
      measureFont();
      fitHeight();
      updateBars(true);
      InvalidateRect(window_, nullptr, TRUE);
      return 0;
    case WM_GETFONT:
      return font_.number();
    case WM_ENABLE:
      InvalidateRect(window_, nullptr, TRUE);
      return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      focused_ = message == WM_SETFOCUS;
      if (!focused_) release({});
      if (count() == 0) InvalidateRect(window_, nullptr, TRUE);
      redraw(focus_);
      tell(focused_ ? LBN_SETFOCUS : LBN_KILLFOCUS);
      return 0;
    case WM_KEYDOWN:
      pressKey(number);
      return 0;
    case WM_CHAR:
      typeLetter(static_cast<char>(wParam));
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      if (!useDropped(message, pointOf(lParam)))
        press(pointOf(lParam), wParam, message == WM_LBUTTONDBLCLK);
      return 0;
    case WM_MOUSEMOVE:
      if (!useDropped(message, pointOf(lParam))) drag(pointOf(lParam));
      return 0;
    case WM_LBUTTONUP:
      if (!useDropped(message, pointOf(lParam))) release(pointOf(lParam));
      return 0;
    case WM_RBUTTONDOWN:
      if (isDropped()) SendMessage(combo_, comboListDone, FALSE, 0);
      break;
    case WM_CAPTURECHANGED:
      if (isDropped() && !scrolling_ && HWND(lParam) != window_)
        SendMessage(combo_, comboListDone, FALSE, 0);
      else
        release({});
      return 0;
    case WM_TIMER: {
      if (wParam != dragTimer) break;
      POINT pointer;
      GetCursorPos(&pointer);
      ScreenToClient(window_, &pointer);
      RECT client;
      GetClientRect(window_, &client);
      if (contains(client, pointer)) return 0;
      if (pointer.y < 0 && top_ > 0) setTop(top_ - 1);
      if (pointer.y >= client.bottom) setTop(top_ + 1);
      drag({pointer.x, std::clamp<LONG>(pointer.y, 0, client.bottom - 1)});
      return 0;
    }
    case WM_MOUSEWHEEL:
      setTop(top_ - static_cast<SHORT>(HIWORD(static_cast<DWORD>(wParam))) / WHEEL_DELTA * 3);
      return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
      scrollBar(message == WM_VSCROLL, LOWORD(wParam));
      return 0;
    default:
      return listMessage(message, wParam, lParam);
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

void registerListBox() {
  registerControl<ListBox>("ListBox", CS_DBLCLKS | CS_PARENTDC);
  registerControl<ListBox>("ComboLBox", CS_DBLCLKS | CS_SAVEBITS);
}

}  // namespace platform
