// How a list view looks.
#include <algorithm>

#include "platform/windows/controls/lists/list_view_control.h"

namespace platform {

namespace {
// Space left and right of a label, and the gap before a picture in a subitem's cell.
constexpr int labelMargin = 2;
constexpr int cellMargin = 6;
constexpr COLORREF gridColor() { return RGB(192, 192, 192); }
}  // namespace

// Without the focus a selection is drawn only if LVS_SHOWSELALWAYS asks for it. Drop targets don't
// depend on this.
bool ListView::showsSelection() const { return focused_ || has(LVS_SHOWSELALWAYS); }

// Paints from back to front: ground, items, grid, the parent's last word, marquee. Each
// notification may let the parent delete items or destroy the window, so alive() and exists() are
// asked again after it.
void ListView::paintArea(HDC context, const RECT& area) {
  const HGDIOBJ old = SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  const COLORREF usual = GetSysColor(has(WS_DISABLED) ? COLOR_3DFACE : COLOR_WINDOW);
  // CLR_NONE leaves the ground to the window's own WM_ERASEBKGND, CLR_DEFAULT stands for the
  // system colour. The ground is painted before the clipping below, so it also covers what lies
  // outside content().
  if (ground_ != CLR_NONE)
    fillRect(context, area, ground_ == CLR_DEFAULT ? usual : ground_);
  else
    SendMessage(window_, WM_ERASEBKGND, context.number(), 0);
  const int saved = SaveDC(context);
  const RECT below = content();
  IntersectClipRect(context, below.left, below.top, below.right, below.bottom);
  // The answer steers the rest: CDRF_SKIPDEFAULT drops items and grid, CDRF_NOTIFYITEMDRAW makes
  // paintItem() ask about each item.
  const LRESULT whole = notifyDraw(context, CDDS_PREPAINT, 0, clientArea(), 0);
  if (alive() && !(whole & CDRF_SKIPDEFAULT)) {
    int first = 0, last = count() - 1;
    if (isReport()) {
      // Only rows that meet the area are painted. With rows of 20, content from 24, scrolled by 40
      // and an area from 24 to 124, first is 40 / 20 = 2 and last is (123 - 24 + 40) / 20 = 6. The
      // 1 is taken off because a RECT's bottom lies outside it.
      first =
          std::max<int>(0, (std::max(area.top, below.top) - below.top + scroll_.y) / rowHeight_);
      last = std::min<int>(last, (area.bottom - 1 - below.top + scroll_.y) / rowHeight_);
    } else if (view_ == LVS_LIST) {
      const int rows = std::max(1, heightOf(below) / rowHeight_);
      // Items run down, then on to the next column, so whole columns are taken; dividing first
      // rounds down to a column's start. With 5 rows, columns of 100, scrolled by 100 and an area
      // from 0 to 250, items 5 to 19 are painted.
      first = (area.left + scroll_.x) / listWidth() * rows;
      last = std::min(last, ((area.right + scroll_.x) / listWidth() + 1) * rows - 1);
    }
    // The parent keeps the items' contents here and may fetch the range at once before it is asked
    // for single items. An empty range isn't announced.
    if (ownerData_ && last >= first) {
      NMLVCACHEHINT hint{};
      hint.iFrom = first;
      hint.iTo = last;
      notify(LVN_ODCACHEHINT, hint);
    }
    for (int i = first; alive() && i <= last && exists(i); ++i) {
      if (isFree() && !ownerData_) {
        const SIZE cell = cellSize();
        const POINT place{at(i).place.x - scroll_.x, at(i).place.y - scroll_.y};
        // A label may hang out below its cell, further for the focused item. The reach is
        // stretched for that, or an item would be skipped while the end of its label needs
        // painting.
        const int more = i == focus_ ? 10 * textHeight_ : textHeight_;
        const RECT reach{place.x, place.y, place.x + cell.cx, place.y + cell.cy + more};
        if (!RectVisible(context, &reach)) continue;
      }
      paintItem(context, i, whole);
    }
    // After the items, whose grounds would cover the lines.
    if (alive() && isReport() && (extended_ & LVS_EX_GRIDLINES)) paintGrid(context);
    if (alive() && (whole & CDRF_NOTIFYPOSTPAINT))
      notifyDraw(context, CDDS_POSTPAINT, 0, clientArea(), 0);
  }
  if (marquee_.active) {
    const RECT band = marquee();
    DrawFocusRect(context, &band);
  }
  RestoreDC(context, saved);
  SelectObject(context, old);
}

void ListView::paintGrid(HDC context) {
  const RECT area = content();
  const HPEN pen = CreatePen(PS_SOLID, 1, gridColor());
  const HGDIOBJ old = SelectObject(context, pen);
  // Each line takes the last pixel of a row: from a top of 24 with rows of 20, the first is at 43.
  // The lines go on to the bottom even where no items are left.
  for (int y = area.top + rowHeight_ - 1; y < area.bottom; y += rowHeight_) {
    MoveToEx(context, area.left, y, nullptr);
    LineTo(context, area.right, y);
  }
  for (const Column& column : columns_) {
    const int x = column.left + column.width - scroll_.x - 1;
    MoveToEx(context, x, area.top, nullptr);
    LineTo(context, x, area.bottom);
  }
  // The pen must be out of the DC before it is deleted.
  SelectObject(context, old);
  DeleteObject(pen);
}

// The parent draws the whole row in one go, so neither the columns nor the custom draw stages of
// paintItem() play a part.
void ListView::paintOwnerDrawn(HDC context, int item) {
  DRAWITEMSTRUCT draw{};
  draw.CtlType = ODT_LISTVIEW;
  draw.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
  draw.itemID = static_cast<UINT>(item);
  draw.itemAction = ODA_DRAWENTIRE;
  const UINT state = stateOf(item);
  if (state & LVIS_SELECTED) draw.itemState |= ODS_SELECTED;
  if ((state & LVIS_FOCUSED) && focused_) draw.itemState |= ODS_FOCUS;
  if (!IsWindowEnabled(window_)) draw.itemState |= ODS_DISABLED;
  draw.hwndItem = window_;
  draw.hDC = context;
  draw.rcItem = reportShape(item, {}).bounds;
  draw.itemData = static_cast<ULONG_PTR>(dataOf(item));
  // The text colour is only a start for the parent. Whatever it changes in the DC is undone before
  // the next row.
  const int saved = SaveDC(context);
  SetTextColor(context, textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOWTEXT) : textColor_);
  SendMessage(receiver(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
  RestoreDC(context, saved);
}

// The parent may refuse, colour or draw each item itself.
void ListView::paintItem(HDC context, int item, LRESULT whole) {
  // The style counts in the report view only; in other views the items are painted as usual.
  if (isReport() && has(LVS_OWNERDRAWFIXED)) return paintOwnerDrawn(context, item);
  const Look look = lookOf(item, 0, LVIF_TEXT | LVIF_IMAGE | LVIF_STATE | LVIF_INDENT);
  if (!alive() || !exists(item)) return;
  const bool hot =
      item == hot_ && (extended_ & (LVS_EX_ONECLICKACTIVATE | LVS_EX_TWOCLICKACTIVATE));
  UINT state = 0;
  // The parent hears of a selection even where showsSelection() hides it, but of the focus only
  // while the window has it.
  if (look.state & LVIS_SELECTED) state |= CDIS_SELECTED;
  if ((look.state & LVIS_FOCUSED) && focused_) state |= CDIS_FOCUS;
  if (hot) state |= CDIS_HOT;
  NMLVCUSTOMDRAW draw{};
  draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
  draw.nmcd.hdc = context;
  draw.nmcd.rc = isReport() ? reportShape(item, {}).bounds : shapeOf(item, &look.text).bounds;
  draw.nmcd.dwItemSpec = static_cast<DWORD_PTR>(item);
  draw.nmcd.uItemState = state;
  draw.nmcd.lItemlParam = look.data;
  // These colours are proposals: the parent may change them in draw during the notification, and
  // the painting below reads them from there. The hot colour goes before the list's own.
  draw.clrText = hot                         ? GetSysColor(COLOR_HOTLIGHT)
                 : textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOWTEXT)
                                             : textColor_;
  draw.clrTextBk = textGround_ == CLR_DEFAULT ? CLR_NONE : textGround_;
  LRESULT answer = 0;
  if (whole & CDRF_NOTIFYITEMDRAW) answer = notify(NM_CUSTOMDRAW, draw);
  if (alive() && exists(item) && !(answer & CDRF_SKIPDEFAULT)) {
    // Saved after the notification, so what the parent selected into the DC is in force while the
    // item is painted.
    const int saved = SaveDC(context);
    if (isReport())
      paintReportRow(context, item, look, state, answer, draw);
    else
      paintIconItem(context, item, look, draw);
    RestoreDC(context, saved);
  }
  if ((answer & CDRF_NOTIFYPOSTPAINT) && alive()) {
    draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
    notify(NM_CUSTOMDRAW, draw);
  }
}

void ListView::paintPictures(HDC context, const Shape& shape, const Look& look) {
  // The state's bits 12 to 15 count pictures from 1, and 0 means none: 0x2000 gives 2 - 1 = 1, the
  // second picture.
  const int stateImage = static_cast<int>((look.state & LVIS_STATEIMAGEMASK) >> 12) - 1;
  if (stateImage >= 0 && stateImages_ && shape.state.right > shape.state.left) {
    const int y = shape.state.top + (heightOf(shape.state) - imageSize(stateImages_).cy) / 2;
    ImageList_Draw(stateImages_, stateImage, context, shape.state.left, y, ILD_TRANSPARENT);
  }
  const HIMAGELIST images = hasIcons() ? images_ : smallImages_;
  if (!images || look.image < 0) return;
  const bool selected = (look.state & LVIS_SELECTED) && showsSelection();
  // Unlike its label, the icon of a selected item isn't tinted while the window lacks the focus.
  const bool marked = (selected && focused_) || (look.state & (LVIS_DROPHILITED));
  UINT how = ILD_TRANSPARENT | (look.state & LVIS_OVERLAYMASK);
  if (marked || (look.state & LVIS_CUT)) how |= ILD_BLEND50;
  const SIZE size = imageSize(images);
  const int y = shape.icon.top + (heightOf(shape.icon) - size.cy) / 2;
  // A cut item fades towards the window's colour, a marked one is blended with the highlight that
  // CLR_DEFAULT stands for. The width is limited to the icon's area, which may be narrower than
  // the picture.
  ImageList_DrawEx(images, look.image, context, shape.icon.left, y,
                   std::min<int>(size.cx, widthOf(shape.icon)), size.cy, CLR_NONE,
                   look.state & LVIS_CUT && !marked ? GetSysColor(COLOR_WINDOW) : CLR_DEFAULT, how);
}

void ListView::paintText(HDC context, RECT area, const std::string& text, int format) {
  const int side = format & LVCFMT_JUSTIFYMASK;
  const UINT align = side == LVCFMT_RIGHT ? DT_RIGHT : side == LVCFMT_CENTER ? DT_CENTER : DT_LEFT;
  if (area.right > area.left && !text.empty())
    DrawText(context, text.data(), static_cast<int>(text.size()), &area,
             align | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

namespace {
struct Colors {
  COLORREF text;
  COLORREF ground;  // CLR_NONE: what is there already
};
// A selection in a window without the focus is grey.
Colors selectionColors(bool focused) {
  return focused ? Colors{GetSysColor(COLOR_HIGHLIGHTTEXT), GetSysColor(COLOR_HIGHLIGHT)}
                 : Colors{GetSysColor(COLOR_BTNTEXT), GetSysColor(COLOR_GRADIENTINACTIVECAPTION)};
}
}  // namespace

// Paints cell by cell, each with its own question to the parent if that asked for it, and the
// focus frame last, over all cells.
void ListView::paintReportRow(HDC context, int item, const Look& look, UINT drawState,
                              LRESULT answer, NMLVCUSTOMDRAW& draw) {
  const bool fullRow = extended_ & LVS_EX_FULLROWSELECT;
  const bool dropped = look.state & LVIS_DROPHILITED;
  const bool marked = dropped || ((look.state & LVIS_SELECTED) && showsSelection());
  // A drop target looks like a selection with the focus even if the window has none.
  const Colors selection = selectionColors(focused_ || dropped);
  const Shape shape = reportShape(item, look.text);
  const Colors rowColors{draw.clrText, draw.clrTextBk};
  const auto columns = columns_;  // the parent may change them meanwhile
  for (std::size_t i = 0; i < columns.size() && alive() && exists(item); ++i) {
    const Column& column = columns[i];
    RECT cell = shape.bounds;
    cell.left = column.left - scroll_.x;
    cell.right = cell.left + column.width;
    if (!RectVisible(context, &cell)) continue;
    // Set anew for each cell, or a colour the parent chose for one cell would run on into the
    // next. What it chose for the whole item stays.
    draw.clrText = rowColors.text;
    draw.clrTextBk = rowColors.ground;
    LRESULT cellAnswer = 0;
    if (answer & CDRF_NOTIFYSUBITEMDRAW) {
      draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT | CDDS_SUBITEM;
      draw.nmcd.rc = cell;
      draw.nmcd.uItemState = drawState;
      draw.iSubItem = static_cast<int>(i);
      cellAnswer = notify(NM_CUSTOMDRAW, draw);
      if (!alive() || !exists(item)) return;
      if (cellAnswer & CDRF_SKIPDEFAULT) continue;
    }
    // The label's column is known by its subItem, not its position, so it may stand anywhere in
    // the row.
    const bool first = column.subItem == 0;
    const Look own = first ? look : lookOf(item, column.subItem, LVIF_TEXT | LVIF_IMAGE);
    if (!alive() || !exists(item)) return;
    const bool highlighted = marked && (fullRow || first);
    const Colors colors = highlighted ? selection : Colors{draw.clrText, draw.clrTextBk};
    const int saved = SaveDC(context);
    IntersectClipRect(context, cell.left, cell.top, cell.right, cell.bottom);
    if (first) {
      // A full row fills the label's whole area, otherwise only the text's. The text itself gets
      // the label's area in both cases.
      RECT label = fullRow ? shape.label : shape.text;
      if (colors.ground != CLR_NONE) fillRect(context, label, colors.ground);
      paintPictures(context, shape, look);
      SetTextColor(context, colors.text);
      label = shape.label;
      InflateRect(&label, -labelMargin, 0);
      if (!fullRow) label.right = shape.label.right;
      paintText(context, label, own.text, LVCFMT_LEFT);
    } else {
      if (colors.ground != CLR_NONE) fillRect(context, cell, colors.ground);
      if ((extended_ & LVS_EX_SUBITEMIMAGES) && own.image >= 0 && smallImages_) {
        const SIZE size = imageSize(smallImages_);
        ImageList_Draw(smallImages_, own.image, context, cell.left + labelMargin,
                       cell.top + (heightOf(cell) - size.cy) / 2, ILD_TRANSPARENT);
        // With a cell from 100 and a picture 16 wide, the picture starts at 102 and the text at
        // 100 + 16 + 6 = 122.
        cell.left += size.cx;
      }
      SetTextColor(context, colors.text);
      InflateRect(&cell, -cellMargin, 0);
      paintText(context, cell, own.text, column.format);
    }
    RestoreDC(context, saved);
    if (cellAnswer & CDRF_NOTIFYPOSTPAINT) {
      draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT | CDDS_SUBITEM;
      notify(NM_CUSTOMDRAW, draw);
    }
  }
  if (!alive() || !exists(item) || !(look.state & LVIS_FOCUSED) || !focused_) return;
  RECT frame = fullRow ? shape.bounds : shape.text;
  if (fullRow) frame.left = shape.label.left;
  SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
  DrawFocusRect(context, &frame);
}

namespace {
// What of a label fits into its lines, with dots for the rest.
std::string shortened(HDC context, const std::string& text, const RECT& area, UINT format) {
  // Only the height is compared: DT_CALCRECT wraps the text at the given width and lengthens the
  // rectangle. A single line that is too wide therefore passes and gets its dots from DrawText.
  const auto fits = [&](const std::string& part) {
    RECT needed{0, 0, widthOf(area), 0};
    DrawText(context, part.data(), static_cast<int>(part.size()), &needed, format | DT_CALCRECT);
    return heightOf(needed) <= heightOf(area);
  };
  if (fits(text)) return text;
  // Halves the range between a length taken to fit and one that doesn't. If 6 of 10 characters fit
  // with the dots, the steps try 5, 7 and 6 and end with least 6 and most 7. If nothing fits, the
  // dots alone remain.
  std::size_t least = 0, most = text.size();
  while (least + 1 < most) {
    const std::size_t middle = (least + most) / 2;
    (fits(text.substr(0, middle) + "...") ? least : most) = middle;
  }
  return text.substr(0, least) + "...";
}
}  // namespace

void ListView::paintIconItem(HDC context, int item, const Look& look, const NMLVCUSTOMDRAW& draw) {
  const Shape shape = shapeOf(item, &look.text);
  if (!exists(item)) return;
  paintPictures(context, shape, look);
  // The edit window shows the label meanwhile, so only the pictures are painted.
  if (item == edited_) return;
  const bool dropped = look.state & LVIS_DROPHILITED;
  const bool marked = dropped || ((look.state & LVIS_SELECTED) && showsSelection());
  const Colors colors =
      marked ? selectionColors(focused_ || dropped) : Colors{draw.clrText, draw.clrTextBk};
  if (colors.ground != CLR_NONE) fillRect(context, shape.text, colors.ground);
  SetTextColor(context, colors.text);
  RECT words = shape.text;
  if (hasIcons()) {
    const UINT wrap =
        has(LVS_NOLABELWRAP) ? DT_SINGLELINE | DT_END_ELLIPSIS : DT_WORDBREAK | DT_EDITCONTROL;
    // Narrowed before measuring, so that shortened() wraps at the same width as the drawing.
    InflateRect(&words, -1, 0);
    const UINT format = DT_CENTER | DT_NOPREFIX | wrap;
    const std::string label = shortened(context, look.text, words, format);
    DrawText(context, label.data(), static_cast<int>(label.size()), &words, format);
  } else {
    InflateRect(&words, -labelMargin, 0);
    paintText(context, words, look.text, LVCFMT_LEFT);
  }
  if ((look.state & LVIS_FOCUSED) && focused_) {
    SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
    DrawFocusRect(context, &shape.text);
  }
}

}  // namespace platform
