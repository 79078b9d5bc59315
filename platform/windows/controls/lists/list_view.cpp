// The messages of a list view.
#include "platform/windows/controls/lists/list_view.h"

#include "platform/windows/controls/lists/list_view_control.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

// The style bits are copied into members before anything else, since count() and the tests of the
// view read those members and not the window. header() is called here for its effect; its result
// isn't needed.
void ListView::create() {
  ownerData_ = has(LVS_OWNERDATA);
  lastStyle_ = style();
  view_ = lastStyle_ & LVS_TYPEMASK;
  spacing_ = {GetSystemMetrics(SM_CXICONSPACING), GetSystemMetrics(SM_CYICONSPACING)};
  measureRows();
  if (isReport()) header();
}

// Gives a reference, so that LVM_SETIMAGELIST can put a new list in place. A kind that is neither
// normal nor small means the state images.
HIMAGELIST& ListView::imagesOf(int kind) {
  return kind == LVSIL_NORMAL ? images_ : kind == LVSIL_SMALL ? smallImages_ : stateImages_;
}

// Images that the program has set already are kept; the list makes its own just when there are
// none.
void ListView::setOwnChecks(bool on) {
  if (!on)
    dropOwnChecks();
  else if (!stateImages_)
    makeOwnChecks(GetSystemMetrics(SM_CXSMICON), false);
  // Turning on touches the items without a state image and gives them number 1, the bits 0x1000;
  // turning off touches those that have one and clears it. alive() and count() are asked anew each
  // round, as setState() may reach the parent, which can end the window or remove items.
  for (int i = 0; alive() && i < count(); ++i)
    if (on == !(stateOf(i) & LVIS_STATEIMAGEMASK))
      setState(i, on ? INDEXTOSTATEIMAGEMASK(1) : 0, LVIS_STATEIMAGEMASK);
  measureRows();
}

DWORD ListView::setExtended(DWORD mask, DWORD styles) {
  const DWORD before = extended_;
  // A mask of 0 means all styles. Otherwise the bits outside it stay: 0x21 before, with mask 0x4
  // and styles 0x4, becomes 0x25, and `changed` is 0x4.
  if (!mask) mask = ~0u;
  extended_ = (before & ~mask) | (styles & mask);
  const DWORD changed = before ^ extended_;
  if (changed & LVS_EX_CHECKBOXES) setOwnChecks(extended_ & LVS_EX_CHECKBOXES);
  // Setting the check boxes can have ended the window, and then there is nothing left to lay out.
  if (!alive()) return before;
  if ((changed & LVS_EX_HEADERDRAGDROP) && header_) {
    const auto now = static_cast<DWORD>(GetWindowLong(header_, GWL_STYLE));
    SetWindowLong(header_, GWL_STYLE,
                  static_cast<LONG>(extended_ & LVS_EX_HEADERDRAGDROP ? now | HDS_DRAGDROP
                                                                      : now & ~HDS_DRAGDROP));
  }
  layOutLater();
  invalidate();
  return before;
}

// The parent of the list hears what the headings tell, and may refuse it.
LRESULT ListView::headerNotice(NMHDR& notice) {
  // The parent is asked first and its answer goes back to the header at the end, whatever the list
  // does in between.
  const LRESULT answer =
      SendMessage(receiver(), WM_NOTIFY, notice.idFrom, reinterpret_cast<LPARAM>(&notice));
  if (!alive()) return answer;
  // The cast holds just for the header's own codes, so `told` is read inside their cases and
  // nowhere else.
  const auto& told = reinterpret_cast<const NMHEADER&>(notice);
  switch (notice.code) {
    case HDN_ITEMCLICK:
      // Button 0 is the left one. The column goes into iSubItem, and iItem is -1 because the click
      // belongs to no item.
      if (told.iButton == 0) {
        NMLISTVIEW click{};
        click.iItem = -1;
        click.iSubItem = told.iItem;
        notify(LVN_COLUMNCLICK, click);
      }
      break;
    case HDN_DIVIDERDBLCLICK:
      setColumnWidth(told.iItem, LVSCW_AUTOSIZE);
      break;
    case HDN_ITEMCHANGED: {
      // A heading can change in ways that move nothing, such as its text. Only a new width or
      // order is worth a new layout, and pitem may be null.
      if (!(told.pitem && (told.pitem->mask & (HDI_WIDTH | HDI_ORDER)))) break;
      refreshColumns();
      // The columns are read again before the layout, which needs their new widths.
      layoutWaits_ = true;
      layOut();
      RECT area = content();
      invalidate(&area);
      // Paints at once instead of waiting for the message queue to run empty, so that the rows
      // keep up while a divider is dragged.
      UpdateWindow(window_);
      break;
    }
    default:
      break;
  }
  return answer;
}

// First of four links: itemMessage, columnMessage, placeMessage and lookMessage each answer their
// own messages and pass the rest on, until DefWindowProc gets what is left. A new message has to
// go into one of them, above its `default`.
LRESULT ListView::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  // Many messages carry an index here. A -1 arrives with all bits set and the cast brings it back;
  // messages that use wParam otherwise don't read `item`.
  const int item = static_cast<int>(wParam);
  switch (message) {
    case LVM_GETITEMCOUNT:
      return count();
    case LVM_GETITEM:
      return lParam && getItem(*reinterpret_cast<LVITEM*>(lParam));
    case LVM_SETITEM:
      return lParam && setItem(*reinterpret_cast<const LVITEM*>(lParam));
    case LVM_INSERTITEM:
      return lParam ? insertItem(*reinterpret_cast<const LVITEM*>(lParam)) : -1;
    case LVM_DELETEITEM:
      return deleteItem(item);
    case LVM_DELETEALLITEMS:
      return deleteAll();
    case LVM_GETCALLBACKMASK:
      return callbackMask_;
    case LVM_SETCALLBACKMASK:
      callbackMask_ = static_cast<UINT>(wParam);
      return TRUE;
    case LVM_GETNEXTITEM:
      // The flags sit in the low word of lParam; the high word is dropped.
      return nextItem(item, LOWORD(static_cast<DWORD>(lParam)));
    case LVM_FINDITEM:
      return lParam ? findItem(item, *reinterpret_cast<const LVFINDINFO*>(lParam)) : -1;
    case LVM_SETITEMSTATE: {
      const auto& change = *reinterpret_cast<const LVITEM*>(lParam);
      // Index -1 stands for all items, so it mustn't go through the way for a single one.
      return item == -1 ? setStateOfAll(change.state, change.stateMask)
                        : setState(item, change.state, change.stateMask);
    }
    case LVM_GETITEMSTATE:
      // With a callback mask the parent keeps some of the state bits, so lookOf() has to ask it.
      // Without one the stored state is enough and no message is sent.
      return exists(item)
                 ? (callbackMask_ ? lookOf(item, 0, LVIF_STATE).state : stateOf(item)) & lParam
                 : 0;
    case LVM_GETITEMTEXT: {
      auto& asked = *reinterpret_cast<LVITEM*>(lParam);
      return copyText(textOf(item, asked.iSubItem), asked.pszText, asked.cchTextMax);
    }
    case LVM_SETITEMTEXT: {
      // Works on a copy, since the index comes in wParam and the text is all that may change.
      // Whatever the caller left in the mask or iItem doesn't count, and its struct stays as it
      // was.
      LVITEM change = *reinterpret_cast<const LVITEM*>(lParam);
      change.mask = LVIF_TEXT;
      change.iItem = item;
      return setItem(change);
    }
    case LVM_SETITEMCOUNT:
      setCount(item, static_cast<DWORD>(lParam));
      return TRUE;
    case LVM_SORTITEMS:
    case LVM_SORTITEMSEX:
      // wParam is the program's own value and is handed to each call of its compare function.
      return sort(reinterpret_cast<PFNLVCOMPARE>(lParam), static_cast<LPARAM>(wParam),
                  message == LVM_SORTITEMSEX);
    case LVM_GETSELECTEDCOUNT:
      return selected_;
    case LVM_EDITLABEL:
      // A negative index ends an edit that is under way instead of beginning one.
      if (item < 0) {
        label_.end(false);
        return 0;
      }
      return editLabel(item).number();
    case LVM_GETEDITCONTROL:
      return label_.window().number();
    case LVM_GETISEARCHSTRING:
      // The length comes back even without a buffer, so a program can ask for it first. A buffer
      // is taken to have room for MAX_PATH characters.
      if (lParam) copyText(search_.text(), reinterpret_cast<LPSTR>(lParam), MAX_PATH);
      return static_cast<LRESULT>(search_.text().size());
    case LVM_GETSELECTIONMARK:
      return mark_;
    case LVM_SETSELECTIONMARK:
      return std::exchange(mark_, static_cast<int>(lParam));
    case LVM_SETHOTITEM: {
      // Read before setHot(), which may change it; the answer is the item that was hot until now.
      const int before = hot_;
      setHot(item);
      return before;
    }
    case LVM_GETHOTITEM:
      return hot_;
    default:
      return columnMessage(message, wParam, lParam);
  }
}

// In these messages `item` is the index of a column.
LRESULT ListView::columnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int item = static_cast<int>(wParam);
  switch (message) {
    case LVM_GETCOLUMN:
      return lParam && getColumn(item, *reinterpret_cast<LVCOLUMN*>(lParam));
    case LVM_SETCOLUMN:
      return lParam && setColumn(item, *reinterpret_cast<const LVCOLUMN*>(lParam));
    case LVM_INSERTCOLUMN:
      return lParam ? insertColumn(item, *reinterpret_cast<const LVCOLUMN*>(lParam)) : -1;
    case LVM_DELETECOLUMN:
      return deleteColumn(item);
    case LVM_GETCOLUMNWIDTH:
      // All columns of the list view share one width, so the index isn't looked at.
      if (view_ == LVS_LIST) return listWidth();
      return item >= 0 && item < static_cast<int>(columns_.size()) ? columns_[wParam].width : 0;
    case LVM_SETCOLUMNWIDTH:
      // The low word is widened with its sign. LVSCW_AUTOSIZE arrives as 0xFFFF and becomes -1
      // again; without the SHORT it would be a width of 65535.
      return setColumnWidth(item, static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam))));
    case LVM_GETHEADER:
      return header_.number();
    // The header window holds the order, so it is told first and columns_ follows from it. Without
    // a header the answer is FALSE.
    case LVM_SETCOLUMNORDERARRAY: {
      const bool done = header_ && SendMessage(header_, HDM_SETORDERARRAY, wParam, lParam);
      refreshColumns();
      invalidate();
      return done;
    }
    case LVM_GETCOLUMNORDERARRAY:
      return header_ ? SendMessage(header_, HDM_GETORDERARRAY, wParam, lParam) : FALSE;
    default:
      return placeMessage(message, wParam, lParam);
  }
}

// `area` comes with the part's number on its left.
bool ListView::partOf(int item, RECT& area) {
  // The shape is computed from the current places, so a layout that still waits must be done
  // first.
  layOut();
  const Shape shape = shapeOf(item);
  if (area.left == LVIR_ICON)
    area = shape.icon;
  else if (area.left == LVIR_LABEL)
    area = shape.label;
  else if (area.left == LVIR_SELECTBOUNDS)
    UnionRect(&area, &shape.icon, &shape.text);
  else
    area = shape.bounds;
  return true;
}

bool ListView::moveItem(int item, POINT to) {
  // Just the icon views let an item have a place of its own. With owner data there is no
  // ListViewItem to store it in, and at() would reach into an empty list.
  if (!isFree() || ownerData_ || !exists(item)) return false;
  layOut();
  if (hasIcons()) {
    // The program names the corner of the icon, but `place` is the corner of the cell around it.
    // With a spacing of 75 and images 32 wide, 21 pixels go off the left side, so (100, 10) is
    // stored as (79, 8). Without images a width of 32 is taken.
    to.x -= (spacing_.cx - (images_ ? imageSize(images_).cx : 32)) / 2;
    to.y -= 2;
  }
  at(item).place = to;
  at(item).placed = true;
  layOutLater();
  invalidate();
  return true;
}

int ListView::hitTest(LVHITTESTINFO& test, bool subItems) {
  const Place place = hit(test.pt);
  // A hit needs a bit of LVHT_ONITEM and no bit beside it: 0x4 is one, while 0x24, label and to
  // the right, is none.
  const bool found = place.flags & LVHT_ONITEM && !(place.flags & ~LVHT_ONITEM);
  test.flags = place.flags;
  // LVM_SUBITEMHITTEST gets the row even where the point misses the item's icon and label, because
  // other cells of the row lie there.
  test.iItem = found || subItems ? place.item : -1;
  if (subItems) {
    test.iSubItem = place.subItem;
    // In the columns after the first, empty space in a cell counts as its label.
    if (place.subItem && place.item >= 0 && !found) test.flags = LVHT_ONITEMLABEL;
  }
  return test.iItem;
}

LRESULT ListView::placeMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int item = static_cast<int>(wParam);
  switch (message) {
    case LVM_GETITEMRECT:
      return exists(item) && partOf(item, *reinterpret_cast<RECT*>(lParam));
    case LVM_GETSUBITEMRECT: {
      auto& area = *reinterpret_cast<RECT*>(lParam);
      // The caller puts the column into `top` and the number of the part into `left`. Both are
      // read before the answer is written over them.
      const int column = area.top;
      if (!isReport() || !exists(item) || column < 0 || column >= static_cast<int>(columns_.size()))
        return FALSE;
      layOut();
      area = cellRect(item, column, area.left);
      return TRUE;
    }
    case LVM_SETITEMPOSITION:
    case LVM_SETITEMPOSITION32:
      // LVM_SETITEMPOSITION packs both coordinates into lParam, 16 bits each; the other message
      // points to a whole POINT for places farther off.
      return moveItem(item, message == LVM_SETITEMPOSITION
                                ? pointOf(lParam)
                                : *reinterpret_cast<const POINT*>(lParam));
    case LVM_GETITEMPOSITION: {
      if (!exists(item)) return FALSE;
      layOut();
      // Shapes are in client coordinates. In the icon views the scrolling is added, so the answer
      // is a place in the whole: an icon 10 pixels from the left edge, scrolled by 40, is at 50.
      const Shape shape = shapeOf(item);
      *reinterpret_cast<POINT*>(lParam) = {
          (hasIcons() ? shape.icon.left : shape.bounds.left) + (isFree() ? scroll_.x : 0),
          (hasIcons() ? shape.icon.top : shape.bounds.top) + (isFree() ? scroll_.y : 0)};
      return TRUE;
    }
    case LVM_GETSTRINGWIDTH:
      return Measure(font()).width(textFrom(reinterpret_cast<LPCSTR>(lParam)));
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST:
      return hitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam), message == LVM_SUBITEMHITTEST);
    case LVM_ENSUREVISIBLE:
      return ensureVisible(item, lParam != 0);
    case LVM_SCROLL: {
      layOut();
      // In the list view the first number counts columns: 2 with a listWidth() of 120 moves by 240
      // pixels. Elsewhere, and always downward, it counts pixels.
      scrollTo(scroll_.x + item * (view_ == LVS_LIST ? listWidth() : 1),
               scroll_.y + static_cast<int>(lParam));
      return TRUE;
    }
    case LVM_ARRANGE:
      if (!isFree()) return FALSE;
      arrange(true);
      layOutLater();
      invalidate();
      return TRUE;
    case LVM_GETVIEWRECT: {
      layOut();
      // The whole as seen from the client area. Of 200 by 500 pixels, scrolled down by 30, the top
      // is at -30 and the bottom at 470.
      const SIZE whole = wholeSize();
      *reinterpret_cast<RECT*>(lParam) = {-scroll_.x, -scroll_.y, whole.cx - scroll_.x,
                                          whole.cy - scroll_.y};
      return TRUE;
    }
    case LVM_APPROXIMATEVIEWRECT: {
      // A negative number means the items there are now. It matters to a report alone: 10 rows of
      // 14 pixels below headings of 20 make 160.
      const int rows = item < 0 ? count() : item;
      const SIZE whole = wholeSize();
      return MAKELPARAM(isReport() ? reportWidth_ : whole.cx,
                        isReport() ? rows * rowHeight_ + headerHeight_ : whole.cy);
    }
    case LVM_GETTOPINDEX:
      return topIndex();
    case LVM_GETCOUNTPERPAGE:
      layOut();
      return perPage();
    case LVM_GETORIGIN:
      if (!isFree()) return FALSE;
      *reinterpret_cast<POINT*>(lParam) = scroll_;
      return TRUE;
    case LVM_GETITEMSPACING: {
      // A nonzero wParam asks for the cells of the small icons, whose width is given as at least
      // 1.
      const SIZE cell = wParam ? SIZE{std::max(1, listWidth()), rowHeight_} : spacing_;
      return MAKELPARAM(cell.cx, cell.cy);
    }
    case LVM_SETICONSPACING: {
      const SIZE before = spacing_;
      const POINT wanted = pointOf(lParam);
      // Each direction stands alone: zero or less brings back the system's spacing for that one.
      spacing_ = {wanted.x > 0 ? wanted.x : GetSystemMetrics(SM_CXICONSPACING),
                  wanted.y > 0 ? wanted.y : GetSystemMetrics(SM_CYICONSPACING)};
      layOutLater();
      invalidate();
      return MAKELPARAM(before.cx, before.cy);
    }
    default:
      return lookMessage(message, wParam, lParam);
  }
}

LRESULT ListView::lookMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int item = static_cast<int>(wParam);
  switch (message) {
    case LVM_GETBKCOLOR:
      // CLR_DEFAULT stays stored and is looked up at each question, so a change of the system
      // colours is seen without another message.
      return ground_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOW) : ground_;
    case LVM_SETBKCOLOR:
      ground_ = static_cast<COLORREF>(lParam);
      invalidate();
      return TRUE;
    case LVM_GETTEXTCOLOR:
      return textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOWTEXT) : textColor_;
    case LVM_SETTEXTCOLOR:
      textColor_ = static_cast<COLORREF>(lParam);
      invalidate();
      return TRUE;
    case LVM_GETTEXTBKCOLOR:
      return textGround_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOW) : textGround_;
    case LVM_SETTEXTBKCOLOR:
      textGround_ = static_cast<COLORREF>(lParam);
      invalidate();
      return TRUE;
    case LVM_GETIMAGELIST:
      return imagesOf(item).number();
    case LVM_SETIMAGELIST: {
      const HIMAGELIST images(lParam);
      // State images go through setStateImages(), not a plain exchange, as the list may have check
      // boxes of its own there. For the other two kinds the old list is simply handed back to the
      // caller.
      const HIMAGELIST before =
          item == LVSIL_STATE ? setStateImages(images) : std::exchange(imagesOf(item), images);
      // The headings draw from the same small images, so the header has to learn of the new list
      // as well.
      if (item == LVSIL_SMALL && header_) SendMessage(header_, HDM_SETIMAGELIST, 0, lParam);
      measureRows();
      // A width that the list worked out itself may not fit the new images and is dropped; one
      // marked by ownListWidth_ stays.
      if (!ownListWidth_) listWidth_ = 0;
      layOutLater();
      invalidate();
      return before.number();
    }
    case LVM_REDRAWITEMS:
      // Both ends belong to the range. A last index beyond the items does no harm, as the loop
      // ends with them.
      for (int i = item; i <= static_cast<int>(lParam) && i < count(); ++i) invalidateItem(i);
      return TRUE;
    case LVM_UPDATE:
      invalidateItem(item);
      return TRUE;
    case LVM_CREATEDRAGIMAGE: {
      if (!exists(item)) return 0;
      layOut();
      const Look look = lookOf(item, 0, LVIF_TEXT | LVIF_IMAGE);
      // Asked a second time, because lookOf() may turn to the parent, which can end the window or
      // delete the item meanwhile.
      if (!alive() || !exists(item)) return 0;
      const Shape shape = shapeOf(item, &look.text);
      // The text found above is passed along, so the shape needn't ask for it again.
      if (lParam) *reinterpret_cast<POINT*>(lParam) = {shape.icon.left, shape.icon.top};
      return makeDragImage(hasIcons() ? images_ : smallImages_, look.image, look.text, font())
          .number();
    }
    case LVM_SETEXTENDEDLISTVIEWSTYLE:
      return setExtended(static_cast<DWORD>(wParam), static_cast<DWORD>(lParam));
    case LVM_GETEXTENDEDLISTVIEWSTYLE:
      return extended_;
    case LVM_SETHOTCURSOR:
      return std::exchange(hotCursor_, HCURSOR(lParam)).number();
    case LVM_GETHOTCURSOR:
      return hotCursor_.number();
    case LVM_SETHOVERTIME:
      return std::exchange(hoverTime_, static_cast<UINT>(lParam));
    case LVM_GETHOVERTIME:
      return hoverTime_;
    case LVM_SETTOOLTIPS:
      return tips_.use(HWND(wParam)).number();
    case LVM_GETTOOLTIPS:
      return tips().number();
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

LRESULT ListView::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  // The numbers 0x1000 to 0x10FF are the list's own messages. The others are handled below or,
  // after a `break`, left to answerView().
  if (message >= LVM_FIRST && message < LVM_FIRST + 0x100)
    return itemMessage(message, wParam, lParam);
  switch (message) {
    case WM_CREATE:
      create();
      return 0;
    case WM_DESTROY:
      // Done while the window still stands, so that the parent can be told of each item and free
      // what it hung on it.
      deleteAll();
      break;
    case WM_ERASEBKGND:
      // The 1 says that erasing is settled, which keeps the ground from flashing before the items
      // are painted. With CLR_NONE the parent draws its own ground into the same context and shows
      // through.
      if (ground_ != CLR_NONE) return 1;
      return SendMessage(GetParent(window_), message, wParam, lParam);
    case WM_SETREDRAW:
      redraws_ = wParam != 0;
      DefWindowProc(window_, message, wParam, lParam);
      if (redraws_) {
        // Cleared so that layOutLater() finds no earlier wait, noted while drawing was off, and
        // starts afresh.
        layoutWaits_ = false;
        layOutLater();
        invalidate();
      }
      return 0;
    case WM_SETFONT:
      font_ = HFONT(wParam);
      fontChanged();
      return 0;
    case WM_STYLECHANGED:
      // A change of the extended window style arrives by the same message and isn't meant here.
      if (static_cast<int>(wParam) == GWL_STYLE) styleChanged();
      return 0;
    case WM_SIZE:
      // Showing or hiding a scroll bar during a layout changes the client area and sends WM_SIZE.
      // It is noted then, and layOut() isn't entered a second time from within itself.
      if (layingOut_) {
        layoutWaits_ = true;
      } else {
        layoutWaits_ = true;
        layOut();
        if (alive()) invalidate();
      }
      return 0;
    case WM_NOTIFY: {
      auto& notice = *reinterpret_cast<NMHDR*>(lParam);
      // Notices from other windows, such as the tooltip, fall through to answerView().
      if (header_ && notice.hwndFrom == header_) return headerNotice(notice);
      break;
    }
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
      // Owner-drawn headings belong to whoever subclassed them, else to the list's parent.
      return SendMessage(receiver(), message, wParam, lParam);
    case WM_MOUSEHOVER:
      hover(pointOf(lParam));
      return 0;
    case WM_SETCURSOR:
      // wParam is the window under the mouse, so the headings keep their own cursor. TRUE stops
      // the search for another one.
      if (hot_ >= 0 && hotCursor_ && HWND(wParam) == window_) {
        SetCursor(hotCursor_);
        return TRUE;
      }
      break;
    default:
      break;
  }
  return answerView(message, wParam, lParam);
}

// Has to run before the first window of this class is created.
void registerListView() { registerControl<ListView>(WC_LISTVIEW); }

}  // namespace platform
