// The object behind a window of class "SysHeader32".
#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/lists/header.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {

constexpr int dividerReach = 4;  // pixels on each side of a divider that take hold of it
constexpr int textMargin = 6;
constexpr int dividerGap = 4;  // a text at the right needs no more on its left

// A line below, and a shorter one before the next column.
void drawGround(HDC context, const RECT& area, bool down) {
  fillRect(context, area, down ? painting::barButtonFace(true).bottom : GetSysColor(COLOR_3DFACE));
  const COLORREF line = GetSysColor(COLOR_3DDKSHADOW);
  fillRect(context, {area.left, area.bottom - 1, area.right, area.bottom}, line);
  fillRect(context, {area.right - 1, area.top + 3, area.right, area.bottom - 3}, line);
}

class Header : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
  struct Item {
    std::string text;
    bool asksText = false;
    int width = 0;
    int format = HDF_LEFT;
    HBITMAP bitmap;
    int image = 0;
    LPARAM data = 0;
  };
  enum class Grip { none, pressed, dragged, divider };
  struct Place {
    UINT flags = HHT_NOWHERE;
    int item = -1;
  };

  int count() const { return static_cast<int>(items_.size()); }
  bool exists(int index) const { return index >= 0 && index < count(); }
  int orderOf(int index) const;
  RECT rectOf(int index) const;
  Place placeAt(POINT point) const;
  int height() const { return Measure(font()).height() + 4; }

  LRESULT notifyItem(UINT code, int index, int button = 0, HDITEM* item = nullptr);
  void take(Item& target, const HDITEM& item);
  int insert(int index, const HDITEM& item);
  bool remove(int index);
  bool set(int index, const HDITEM& item);
  bool get(int index, HDITEM& item);
  std::string textOf(int index);
  void moveTo(int index, int order);
  bool setOrder(int size, const int* order);
  bool setWidth(int index, int width);

  void press(POINT point);
  void follow(POINT point);
  void release(POINT point);
  void cancel();
  int dropOrder(POINT point) const;
  void setHot(int item);

  void paint(HDC context) override;
  void drawItem(HDC context, int index, RECT area);
  void drawContent(HDC context, int index, RECT area);

  std::vector<Item> items_;
  std::vector<int> order_;  // the indexes of the items from left to right
  HIMAGELIST images_;
  Grip grip_ = Grip::none;
  int held_ = -1;
  bool inside_ = false;
  POINT start_{};
  int startWidth_ = 0;
  int target_ = -1;  // the place that a dragged heading would take
  int mark_ = -1;    // the divider that is marked from outside
  int hot_ = -1;
};

int Header::orderOf(int index) const {
  return static_cast<int>(std::find(order_.begin(), order_.end(), index) - order_.begin());
}

RECT Header::rectOf(int index) const {
  RECT area = clientArea();
  for (const int each : order_) {
    area.right = area.left + items_[static_cast<std::size_t>(each)].width;
    if (each == index) return area;
    area.left = area.right;
  }
  return {};
}

Header::Place Header::placeAt(POINT point) const {
  const RECT area = clientArea();
  UINT outside = 0;
  if (point.y < area.top) outside |= HHT_ABOVE;
  if (point.y >= area.bottom) outside |= HHT_BELOW;
  if (point.x < area.left) outside |= HHT_TOLEFT;
  if (point.x >= area.right) outside |= HHT_TORIGHT;
  if (outside) return {outside, -1};
  int left = 0, previous = -1;
  for (const int each : order_) {
    const int width = items_[static_cast<std::size_t>(each)].width;
    const int right = left + width;
    const int reach = std::min(dividerReach, std::max(1, width / 4));
    if (width && point.x >= left && point.x < right) {
      if (point.x >= right - reach) return {HHT_ONDIVIDER, each};
      if (previous >= 0 && point.x < left + reach)
        return {static_cast<UINT>(items_[static_cast<std::size_t>(previous)].width ? HHT_ONDIVIDER
                                                                                   : HHT_ONDIVOPEN),
                previous};
      return {HHT_ONHEADER, each};
    }
    left = right;
    previous = each;
  }
  if (previous >= 0 && point.x < left + dividerReach) return {HHT_ONDIVIDER, previous};
  return {HHT_NOWHERE, -1};
}

LRESULT Header::notifyItem(UINT code, int index, int button, HDITEM* item) {
  NMHEADER told{};
  told.iItem = index;
  told.iButton = button;
  told.pitem = item;
  return notify(code, told);
}

void Header::take(Item& target, const HDITEM& item) {
  if (item.mask & HDI_WIDTH) target.width = std::max(0, item.cxy);
  if (item.mask & HDI_TEXT) {
    target.asksText = item.pszText == LPSTR_TEXTCALLBACK;
    target.text = target.asksText ? std::string() : textFrom(item.pszText);
  }
  if (item.mask & HDI_FORMAT) target.format = item.fmt;
  if (item.mask & HDI_BITMAP) target.bitmap = item.hbm;
  if (item.mask & HDI_IMAGE) target.image = item.iImage;
  if (item.mask & HDI_LPARAM) target.data = item.lParam;
}

int Header::insert(int index, const HDITEM& item) {
  index = std::clamp(index, 0, count());
  Item added;
  take(added, item);
  if (!(item.mask & HDI_FORMAT)) {
    if (item.mask & HDI_TEXT) added.format |= HDF_STRING;
    if (item.mask & HDI_BITMAP) added.format |= HDF_BITMAP;
  }
  items_.insert(items_.begin() + index, std::move(added));
  for (int& each : order_)
    if (each >= index) ++each;
  const int order = item.mask & HDI_ORDER ? std::clamp(item.iOrder, 0, count() - 1) : index;
  order_.insert(order_.begin() + order, index);
  invalidate();
  return index;
}

bool Header::remove(int index) {
  if (!exists(index)) return false;
  items_.erase(items_.begin() + index);
  std::erase(order_, index);
  for (int& each : order_)
    if (each > index) --each;
  held_ = hot_ = -1;
  grip_ = Grip::none;
  invalidate();
  return true;
}

bool Header::set(int index, const HDITEM& item) {
  if (!exists(index)) return false;
  HDITEM told = item;
  if (notifyItem(HDN_ITEMCHANGING, index, 0, &told) || !alive() || !exists(index)) return false;
  take(items_[static_cast<std::size_t>(index)], item);
  if (item.mask & HDI_ORDER) moveTo(index, item.iOrder);
  invalidate();
  notifyItem(HDN_ITEMCHANGED, index, 0, &told);
  return true;
}

std::string Header::textOf(int index) {
  const Item& item = items_[static_cast<std::size_t>(index)];
  if (!item.asksText) return item.text;
  char buffer[260]{};
  NMHDDISPINFO ask{};
  ask.iItem = index;
  ask.mask = HDI_TEXT;
  ask.pszText = buffer;
  ask.cchTextMax = sizeof buffer;
  ask.lParam = item.data;
  notify(HDN_GETDISPINFO, ask);
  return textFrom(ask.pszText);
}

bool Header::get(int index, HDITEM& item) {
  if (!exists(index)) return false;
  const Item source = items_[static_cast<std::size_t>(index)];
  if (item.mask & HDI_WIDTH) item.cxy = source.width;
  if (item.mask & HDI_FORMAT) item.fmt = source.format;
  if (item.mask & HDI_BITMAP) item.hbm = source.bitmap;
  if (item.mask & HDI_IMAGE) item.iImage = source.image;
  if (item.mask & HDI_LPARAM) item.lParam = source.data;
  if (item.mask & HDI_ORDER) item.iOrder = orderOf(index);
  if (item.mask & HDI_TEXT) copyText(textOf(index), item.pszText, item.cchTextMax);
  return true;
}

void Header::moveTo(int index, int order) {
  std::erase(order_, index);
  order_.insert(order_.begin() + std::clamp(order, 0, static_cast<int>(order_.size())), index);
  invalidate();
}

bool Header::setOrder(int size, const int* order) {
  std::vector<int> wanted(order, order + std::max(0, size));
  if (!std::is_permutation(wanted.begin(), wanted.end(), order_.begin(), order_.end()))
    return false;
  order_ = std::move(wanted);
  invalidate();
  return true;
}

bool Header::setWidth(int index, int width) {
  HDITEM item{};
  item.mask = HDI_WIDTH;
  item.cxy = std::max(0, width);
  return set(index, item);
}

void Header::press(POINT point) {
  const Place place = placeAt(point);
  if (place.item < 0) return;
  start_ = point;
  if (place.flags & (HHT_ONDIVIDER | HHT_ONDIVOPEN)) {
    HDITEM item{};
    item.mask = HDI_WIDTH;
    item.cxy = startWidth_ = items_[static_cast<std::size_t>(place.item)].width;
    if (notifyItem(HDN_BEGINTRACK, place.item, 0, &item) || !alive()) return;
    grip_ = Grip::divider;
  } else if (has(HDS_BUTTONS) || has(HDS_DRAGDROP)) {
    grip_ = Grip::pressed;
    inside_ = true;
  } else {
    return;
  }
  held_ = place.item;
  SetCapture(window_);
  invalidate();
}

// The place in the order that a heading let go here would take.
int Header::dropOrder(POINT point) const {
  int left = 0, order = 0;
  for (const int each : order_) {
    const int width = items_[static_cast<std::size_t>(each)].width;
    if (point.x < left + width / 2) return order;
    left += width;
    ++order;
  }
  return order;
}

void Header::follow(POINT point) {
  if (grip_ == Grip::none) {
    const Place place = placeAt(point);
    if (has(HDS_HOTTRACK)) {
      setHot(place.flags & HHT_ONHEADER ? place.item : -1);
      trackLeaving(window_);
    }
    return;
  }
  if (!exists(held_)) return cancel();
  if (grip_ == Grip::divider) {
    HDITEM item{};
    item.mask = HDI_WIDTH;
    item.cxy = std::max(0, startWidth_ + static_cast<int>(point.x - start_.x));
    if (notifyItem(HDN_TRACK, held_, 0, &item)) {
      if (alive()) cancel();
      return;
    }
    if (alive() && exists(held_) && items_[static_cast<std::size_t>(held_)].width != item.cxy)
      setWidth(held_, item.cxy);
    return;
  }
  if (grip_ == Grip::pressed && has(HDS_DRAGDROP) && isBeyondDrag(start_, point)) {
    HDITEM item{};
    item.mask = HDI_ORDER;
    item.iOrder = orderOf(held_);
    const bool refused = notifyItem(HDN_BEGINDRAG, held_, 0, &item) != 0;
    if (!alive()) return;
    if (refused) return cancel();
    grip_ = Grip::dragged;
  }
  if (grip_ == Grip::dragged) {
    const int target = dropOrder(point);
    if (target != target_) invalidate();
    target_ = target;
  } else {
    const RECT area = rectOf(held_);
    const bool inside = PtInRect(&area, point);
    if (inside != inside_) invalidate();
    inside_ = inside;
  }
}

void Header::release(POINT point) {
  const Grip grip = grip_;
  const int held = held_;
  int target = target_;
  const bool inside = inside_;
  cancel();
  if (!alive() || !exists(held)) return;
  HDITEM item{};
  if (grip == Grip::divider) {
    item.mask = HDI_WIDTH;
    item.cxy = items_[static_cast<std::size_t>(held)].width;
    notifyItem(HDN_ENDTRACK, held, 0, &item);
  } else if (grip == Grip::dragged) {
    if (target > orderOf(held)) --target;
    item.mask = HDI_ORDER;
    item.iOrder = std::max(0, target);
    if (notifyItem(HDN_ENDDRAG, held, 0, &item) || !alive() || !exists(held)) return;
    set(held, item);
  } else if (grip == Grip::pressed && inside && has(HDS_BUTTONS)) {
    const RECT area = rectOf(held);
    if (PtInRect(&area, point)) notifyItem(HDN_ITEMCLICK, held);
  }
}

void Header::cancel() {
  const bool held = grip_ != Grip::none;
  grip_ = Grip::none;
  held_ = target_ = -1;
  inside_ = false;
  if (!held) return;
  if (GetCapture() == window_) ReleaseCapture();
  invalidate();
}

void Header::setHot(int item) {
  if (item == hot_) return;
  hot_ = item;
  invalidate();
}

void Header::drawContent(HDC context, int index, RECT area) {
  const std::string text = textOf(index);
  if (!exists(index)) return;
  const Item& item = items_[static_cast<std::size_t>(index)];
  const int side = item.format & HDF_JUSTIFYMASK;
  area.left += side == HDF_RIGHT ? dividerGap : textMargin;
  area.right -= textMargin;
  SIZE picture{};
  const bool hasImage = images_ && (item.format & HDF_IMAGE);
  if (hasImage) {
    picture = imageSize(images_);
  } else if ((item.format & HDF_BITMAP) && item.bitmap) {
    BITMAP bitmap{};
    GetObject(item.bitmap, sizeof bitmap, &bitmap);
    picture = {bitmap.bmWidth, bitmap.bmHeight};
  }
  const int gap = picture.cx ? picture.cx + textMargin : 0;
  const int room = std::max(0, widthOf(area));
  SIZE needed{};
  GetTextExtentPoint32(context, text.data(), static_cast<int>(text.size()), &needed);
  const int width = std::min(room, static_cast<int>(needed.cx) + gap);
  if (side == HDF_RIGHT) area.left = area.right - width;
  if (side == HDF_CENTER) area.left += (room - width) / 2;
  area.right = area.left + width;
  if (picture.cx) {
    const bool right = item.format & HDF_BITMAP_ON_RIGHT;
    const int x = right ? area.right - picture.cx : area.left;
    const int y = area.top + (heightOf(area) - picture.cy) / 2;
    if (hasImage)
      ImageList_Draw(images_, item.image, context, x, y, ILD_TRANSPARENT);
    else
      DrawState(context, nullptr, nullptr, static_cast<LPARAM>(item.bitmap.number()), 0, x, y, 0, 0,
                DST_BITMAP);
    (right ? area.right : area.left) += right ? -gap : gap;
  }
  if (!text.empty() && area.right > area.left)
    DrawText(context, text.data(), static_cast<int>(text.size()), &area,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void Header::drawItem(HDC context, int index, RECT area) {
  const bool down = grip_ == Grip::pressed && index == held_ && inside_ && has(HDS_BUTTONS);
  const Item item = items_[static_cast<std::size_t>(index)];
  if (item.format & HDF_OWNERDRAW) {
    DRAWITEMSTRUCT draw{};
    draw.CtlType = ODT_HEADER;
    draw.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
    draw.itemID = static_cast<UINT>(index);
    draw.itemAction = ODA_DRAWENTIRE;
    draw.itemState = down ? ODS_SELECTED : 0;
    draw.hwndItem = window_;
    draw.hDC = context;
    draw.rcItem = area;
    draw.itemData = static_cast<ULONG_PTR>(item.data);
    RECT edge = area;
    FillRect(context, &edge, GetSysColorBrush(COLOR_3DFACE));
    const int saved = SaveDC(context);
    SendMessage(receiver(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
    RestoreDC(context, saved);
    DrawEdge(context, &edge, BDR_SUNKENOUTER, BF_BOTTOM | BF_RIGHT);
    return;
  }
  drawGround(context, area, down);
  SetTextColor(context, GetSysColor(index == hot_ ? COLOR_HOTLIGHT : COLOR_BTNTEXT));
  drawContent(context, index, area);
}

void Header::paint(HDC context) {
  const HGDIOBJ old = SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  RECT area = clientArea();
  const LRESULT whole = notifyDraw(context, CDDS_PREPAINT, 0, area, 0);
  const std::vector<int> order = order_;
  for (const int index : order) {
    if (!alive() || (whole & CDRF_SKIPDEFAULT)) return;
    if (!exists(index)) continue;
    area.right = area.left + items_[static_cast<std::size_t>(index)].width;
    if (area.right > area.left && RectVisible(context, &area)) {
      const UINT state = index == held_ && inside_ ? CDIS_SELECTED : 0;
      drawInTurns(context, whole, static_cast<DWORD_PTR>(index), area, state, [&] {
        if (exists(index)) drawItem(context, index, area);
      });
    }
    area.left = area.right;
  }
  area.right = std::max(area.left, clientArea().right);
  if (area.right > area.left) drawGround(context, area, false);
  const int marked = grip_ == Grip::dragged ? target_ : mark_;
  if (marked >= 0) {
    int x = 0;
    for (int i = 0; i < marked && i < static_cast<int>(order_.size()); ++i)
      x += items_[static_cast<std::size_t>(order_[static_cast<std::size_t>(i)])].width;
    fillRect(context, {std::max(0, x - 1), 0, std::max(0, x - 1) + 2, clientArea().bottom},
             GetSysColor(COLOR_HIGHLIGHT));
  }
  if (whole & CDRF_NOTIFYPOSTPAINT) notifyDraw(context, CDDS_POSTPAINT, 0, clientArea(), 0);
  SelectObject(context, old);
}

LRESULT Header::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  const POINT point = pointOf(lParam);
  switch (message) {
    case HDM_GETITEMCOUNT:
      return count();
    case HDM_INSERTITEM:
      return lParam ? insert(index, *reinterpret_cast<const HDITEM*>(lParam)) : -1;
    case HDM_DELETEITEM:
      return remove(index);
    case HDM_GETITEM:
      return lParam && get(index, *reinterpret_cast<HDITEM*>(lParam));
    case HDM_SETITEM:
      return lParam && set(index, *reinterpret_cast<const HDITEM*>(lParam));
    case HDM_LAYOUT: {
      auto& layout = *reinterpret_cast<HDLAYOUT*>(lParam);
      const int tall = has(HDS_HIDDEN) ? 0 : height();
      *layout.pwpos = {window_,
                       nullptr,
                       layout.prc->left,
                       layout.prc->top,
                       widthOf(*layout.prc),
                       tall,
                       SWP_NOZORDER | SWP_NOACTIVATE};
      layout.prc->top += tall;
      return TRUE;
    }
    case HDM_HITTEST: {
      auto& test = *reinterpret_cast<HDHITTESTINFO*>(lParam);
      const Place place = placeAt(test.pt);
      test.flags = place.flags;
      return test.iItem = place.item;
    }
    case HDM_GETITEMRECT:
      if (!exists(index)) return FALSE;
      *reinterpret_cast<RECT*>(lParam) = rectOf(index);
      return TRUE;
    case HDM_SETIMAGELIST: {
      const HIMAGELIST before = std::exchange(images_, HIMAGELIST(lParam));
      invalidate();
      return before.number();
    }
    case HDM_GETIMAGELIST:
      return images_.number();
    case HDM_ORDERTOINDEX:
      return exists(index) ? order_[wParam] : index;
    case HDM_CREATEDRAGIMAGE:
      return exists(index) ? makeDragImage(nullptr, -1, textOf(index), font()).number() : 0;
    case HDM_GETORDERARRAY:
      if (index < count()) return FALSE;
      std::copy(order_.begin(), order_.end(), reinterpret_cast<int*>(lParam));
      return TRUE;
    case HDM_SETORDERARRAY:
      return setOrder(index, reinterpret_cast<const int*>(lParam));
    case HDM_SETHOTDIVIDER:
      mark_ = wParam ? dropOrder(point) : static_cast<int>(lParam);
      invalidate();
      return mark_;
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT Header::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const POINT point = pointOf(lParam);
  switch (message) {
    case WM_SETCURSOR: {
      if (LOWORD(static_cast<DWORD>(lParam)) != HTCLIENT) break;
      POINT cursor;
      GetCursorPos(&cursor);
      ScreenToClient(window_, &cursor);
      const bool divider =
          grip_ == Grip::divider ||
          (grip_ == Grip::none && (placeAt(cursor).flags & (HHT_ONDIVIDER | HHT_ONDIVOPEN)));
      SetCursor(LoadCursor(nullptr, divider ? IDC_SIZEWE : IDC_ARROW));
      return TRUE;
    }
    case WM_LBUTTONDOWN:
      press(point);
      return 0;
    case WM_LBUTTONDBLCLK: {
      const Place place = placeAt(point);
      if (place.item < 0) return 0;
      const bool divider = place.flags & (HHT_ONDIVIDER | HHT_ONDIVOPEN);
      notifyItem(divider ? HDN_DIVIDERDBLCLICK : HDN_ITEMDBLCLICK, place.item);
      // Two quick clicks on a heading are two clicks.
      if (!divider && alive()) press(point);
      return 0;
    }
    case WM_MOUSEMOVE:
      follow(point);
      return 0;
    case WM_MOUSELEAVE:
      setHot(-1);
      return 0;
    case WM_LBUTTONUP:
      release(point);
      return 0;
    case WM_RBUTTONUP:
      if (notify(NM_RCLICK)) return 0;
      break;
    case WM_CAPTURECHANGED:
      if (HWND(lParam) != window_) cancel();
      return 0;
    case WM_KEYDOWN:
      if (wParam == VK_ESCAPE && grip_ != Grip::none) {
        const int held = held_;
        const bool divider = grip_ == Grip::divider;
        cancel();
        if (divider) setWidth(held, startWidth_);
        return 0;
      }
      break;
    case WM_SIZE:
      invalidate();
      break;
    case WM_ENABLE:
      invalidate();
      return 0;
    default:
      return itemMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerHeader() { registerControl<Header>(WC_HEADER); }

}  // namespace platform
