// Where the buttons of a tool bar are, and how they look.
#include <algorithm>

#include "platform/windows/controls/bars/tool_bar_control.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {
// Computes the buttons' rectangles and paints the bar from them. Changes only mark the layout as
// waiting; layOut() does the work when painting, hit testing or the tips next need it, and leaves
// areas, row count and height behind. paint() draws the divider and then each button through
// paintButton(), which takes a ButtonLook, lets the program change it by custom draw, and hands it
// to the face, content and arrow in turn. moreArea() and isClipped() read the areas without
// renewing them, so layOut() has to have run before.
constexpr int arrowWidth = 13;
constexpr int separatorWidth = 8;
constexpr int textGap = 2;
}  // namespace

// Zero text rows hide all texts.
bool Toolbar::showsText(const Button& button) const {
  if (button.text.empty() || textRows_ == 0) return false;
  return !(has(TBSTYLE_LIST) && (extended_ & TBSTYLE_EX_MIXEDBUTTONS)) || button.is(BTNS_SHOWTEXT);
}

bool Toolbar::hasArrow(const Button& button) const {
  return (button.is(TBSTYLE_DROPDOWN) && (extended_ & TBSTYLE_EX_DRAWDDARROWS)) ||
         button.is(BTNS_WHOLEDROPDOWN);
}

// Above the buttons: the line below a menu, and air in bars that aren't flat.
int Toolbar::top() const {
  // A flat bar without a divider starts at 0, a raised one with a divider at 4. paint() draws the
  // divider under the same condition, so the two must change together.
  return (has(CCS_NODIVIDER) || (style() & CCS_NORESIZE) ? 0 : 2) + (isFlat() ? 0 : 2);
}

// The size shared by the buttons. With the default picture of 16 x 15 and padding of 7 x 6 and no
// texts it is 23 x 22. The widest visible text makes all of them wider.
SIZE Toolbar::usualSize() const {
  // While a requested size holds, texts and padding don't count; only the picture still sets a
  // lower limit.
  if (askedHolds_) return {std::max(asked_.cx, bitmap_.cx), std::max(asked_.cy, bitmap_.cy)};
  const Measure measure(font());
  SIZE size{bitmap_.cx + padding_.cx, bitmap_.cy + padding_.cy + 1};
  int widest = 0;
  for (const Button& button : buttons_)
    if (!button.isSeparator() && !button.in(TBSTATE_HIDDEN) && showsText(button))
      widest = std::max(widest, measure.width(button.text));
  if (widest > 0 && has(TBSTYLE_LIST)) {
    size.cx += widest + 2 * textGap;
    size.cy = std::max<int>(size.cy, measure.height() + padding_.cy);
  } else if (widest > 0) {
    size.cx = std::max<int>(size.cx, widest + padding_.cx);
    size.cy += measure.height() * textRows_;
  }
  size.cx = std::max(size.cx, asked_.cx);
  size.cy = std::max(size.cy, asked_.cy);
  // Zero means no limit. The upper limit comes last, so it wins if the two contradict each other.
  if (leastWidth_) size.cx = std::max<int>(size.cx, leastWidth_);
  if (mostWidth_) size.cx = std::min<int>(size.cx, mostWidth_);
  return size;
}

int Toolbar::widthFor(const Button& button, const SIZE& usual) const {
  // A width set for the button wins over everything and includes the arrow, as nothing is added to
  // it.
  if (button.width) return button.width;
  if (button.isSeparator()) return button.data.iBitmap > 0 ? button.data.iBitmap : separatorWidth;
  int width = usual.cx;
  // Measured from the button alone, without the least and greatest widths. In a list bar with a
  // picture 16 wide, a text of 30 and padding of 7 this gives 16 + 30 + 7 + 4 = 57, and 70 with an
  // arrow.
  if (button.is(TBSTYLE_AUTOSIZE)) {
    const int text = showsText(button) ? Measure(font()).width(button.text) : 0;
    // Only a list bar gives up the room of a missing picture.
    const int image = has(TBSTYLE_LIST) && button.data.iBitmap == I_IMAGENONE ? 0 : bitmap_.cx;
    width = has(TBSTYLE_LIST) ? image + text + padding_.cx + (text ? 2 * textGap : 0)
                              : std::max(image, text) + padding_.cx;
  }
  return width + (hasArrow(button) ? arrowWidth : 0);
}

// Places the buttons from left to right and starts new rows. Does nothing until layoutWaits_ is
// set, so it is cheap to call before each use of the areas.
void Toolbar::layOut() {
  if (!layoutWaits_) return;
  layoutWaits_ = false;
  // The tips hold copies of the rectangles, so new places make them out of date.
  tipsWait_ = true;
  const SIZE usual = usualSize();
  const int right = clientArea().right;
  int x = indent_, y = top(), inRow = 0;
  rows_ = 1;
  for (Button& button : buttons_) {
    button.wraps = false;
    // Hidden buttons take no room and don't end a row; the empty area keeps them from being
    // painted.
    if (button.in(TBSTATE_HIDDEN)) {
      button.area = {};
      continue;
    }
    const int width = widthFor(button, usual);
    // The first button of a row stays even if it is wider than the bar, or it would be moved down
    // in vain. With a right edge of 60 and buttons 23 wide, the third would end at 69 and starts
    // the next row. Separators may stick out rather than begin a row.
    const bool full =
        has(TBSTYLE_WRAPABLE) && inRow > 0 && x + width > right && !button.isSeparator();
    if (full) {
      x = indent_;
      y += usual.cy;
      inRow = 0;
      ++rows_;
    }
    button.area = {x, y, x + width, y + usual.cy};
    x += width;
    ++inRow;
    if (button.in(TBSTATE_WRAP)) {
      // A separator that ends a row becomes the line below it.
      y += usual.cy + (button.isSeparator() ? separatorWidth : 0);
      x = indent_;
      inRow = 0;
      ++rows_;
      button.wraps = true;
    }
  }
  height_ = y + usual.cy;
}

// The height is known only after the layout, so that runs first. Raised bars get 2 pixels below
// the buttons to match those above.
void Toolbar::resize() {
  layoutWaits_ = true;
  layOut();
  alignBar(height_ + (isFlat() ? 0 : 2));
  invalidate();
}

// Half a button would look broken, and another window would take half of its clicks.
bool Toolbar::isClipped(const Button& button) const {
  if (!(extended_ & TBSTYLE_EX_HIDECLIPPEDBUTTONS)) return false;
  const RECT more = moreArea();
  // Once there is a menu area, buttons that reach under it count as clipped too: in a bar 100 wide
  // it starts at 87, so a button ending at 95 goes into the menu.
  return button.area.right > (IsRectEmpty(&more) ? clientArea().right : more.left);
}

RECT Toolbar::moreArea() const {
  constexpr int width = 13;
  const RECT all = clientArea();
  // Separators and hidden buttons don't count, since the menu wouldn't list them.
  const bool full = std::ranges::any_of(buttons_, [&](const Button& button) {
    return !button.isSeparator() && !button.in(TBSTATE_HIDDEN) && button.area.right > all.right;
  });
  if (!full || !(extended_ & TBSTYLE_EX_HIDECLIPPEDBUTTONS)) return {};
  return {std::max(0, all.right - width), all.top, all.right, all.bottom};
}

// Two small arrows.
void Toolbar::drawMore(HDC context) const {
  const RECT area = moreArea();
  if (IsRectEmpty(&area)) return;
  constexpr int height = 5;
  const int top = (area.top + area.bottom - height) / 2;
  for (const int left : {area.left + 2, area.left + 6})
    for (int y = 0; y < height; ++y) {
      // The five rows are shifted by 0, 1, 2, 1 and 0 pixels, which makes a tip pointing right.
      const int x = left + std::min(y, height - 1 - y);
      fillRect(context, {x, top + y, x + 2, top + y + 1}, GetSysColor(COLOR_BTNTEXT));
    }
}

// The button's index, or a number below 0 where there is nothing to press. A separator at 2 gives
// -3; a miss in a bar of 5 buttons gives -6. Callers test the result with at() or compare it with
// a valid index.
int Toolbar::hit(POINT point) {
  layOut();
  for (int i = 0; i < count(); ++i) {
    const Button& button = buttons_[static_cast<std::size_t>(i)];
    if (!button.in(TBSTATE_HIDDEN) && !isClipped(button) && PtInRect(&button.area, point))
      return button.isSeparator() ? -i - 1 : i;
  }
  return -count() - 1;
}

// One tool for each button; its number is the command.
void Toolbar::updateTips() {
  // Runs only after a layout. The tools are all replaced, which spares comparing old and new ones.
  if (!tips_ || !tipsWait_) return;
  layOut();
  tipsWait_ = false;
  TOOLINFO old{};
  old.cbSize = sizeof old;
  while (SendMessage(tips_, TTM_GETTOOLCOUNT, 0, 0) > 0 &&
         SendMessage(tips_, TTM_ENUMTOOLS, 0, reinterpret_cast<LPARAM>(&old))) {
    SendMessage(tips_, TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&old));
    // The structure is used again for the next tool, so a pointer left by the last answer mustn't
    // go back in with it. The tool is found at number 0 each time, as the others move up.
    old.lpszText = nullptr;
  }
  for (const Button& button : buttons_) {
    if (button.isSeparator() || button.in(TBSTATE_HIDDEN)) continue;
    TOOLINFO tool{};
    tool.cbSize = sizeof tool;
    tool.hwnd = window_;
    tool.uId = static_cast<UINT_PTR>(button.data.idCommand);
    tool.rect = button.area;
    // The tip asks for its text when it is about to show, so a changed text needs no update here.
    tool.lpszText = LPSTR_TEXTCALLBACK;
    SendMessage(tips_, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
  }
}

// A transparent bar shows its parent's ground.
void Toolbar::erase(HDC context) const {
  const RECT area = clientArea();
  if (has(TBSTYLE_CUSTOMERASE)) {
    NMTBCUSTOMDRAW draw{};
    draw.nmcd.dwDrawStage = CDDS_PREERASE;
    draw.nmcd.hdc = context;
    draw.nmcd.rc = area;
    if (notify(NM_CUSTOMDRAW, draw) & CDRF_SKIPDEFAULT) return;
  }
  if (has(TBSTYLE_TRANSPARENT)) {
    POINT corner{0, 0};
    MapWindowPoints(window_, GetParent(window_), &corner, 1);
    POINT old;
    // The parent paints in its own coordinates. For a bar at (0, 40) in it, the origin moves by 40
    // so that the parent's row 40 lands on the bar's row 0. The old origin is put back before
    // anything else is drawn.
    OffsetWindowOrgEx(context, corner.x, corner.y, &old);
    const LRESULT done = SendMessage(GetParent(window_), WM_ERASEBKGND, context.number(), 0);
    SetWindowOrgEx(context, old.x, old.y, nullptr);
    // A parent that returns 0 hasn't erased, so the bar falls back to the plain face colour.
    if (done) return;
  }
  FillRect(context, &area, GetSysColorBrush(COLOR_3DFACE));
}

void Toolbar::drawSeparator(HDC context, RECT area) const {
  // In a raised bar a separator is just a gap.
  if (!isFlat()) return;
  area.left += (widthOf(area) - 2) / 2;
  area.right = area.left + 2;
  InflateRect(&area, 0, -2);
  DrawEdge(context, &area, EDGE_ETCHED, BF_LEFT);
}

void Toolbar::drawImage(HDC context, const Button& button, POINT at, bool hot, bool etched) {
  const int image = button.data.iBitmap;
  // Negative numbers such as I_IMAGENONE stand for no entry in an image list.
  if (image < 0) return;
  // A list set by the program takes the place of the one made from added bitmaps.
  const HIMAGELIST normal = images_ ? images_ : ownImages_;
  if (!button.in(TBSTATE_ENABLED) || button.in(TBSTATE_INDETERMINATE)) {
    if (disabledImages_) {
      ImageList_Draw(disabledImages_, image, context, at.x, at.y, ILD_TRANSPARENT);
    } else if (normal && etched) {
      // DrawState() greys an icon but not an entry of an image list, so one is made for the
      // moment. It belongs to this function and is destroyed below.
      const HICON icon = ImageList_GetIcon(normal, image, ILD_TRANSPARENT);
      DrawState(context, nullptr, nullptr, static_cast<LPARAM>(icon.number()), 0, at.x, at.y, 0, 0,
                DST_ICON | DSS_DISABLED);
      DestroyIcon(icon);
    }
    return;
  }
  const HIMAGELIST list = hot && hotImages_ ? hotImages_ : normal;
  if (list) ImageList_Draw(list, image, context, at.x, at.y, ILD_TRANSPARENT);
}

// Gathers the state of a button and the default colours before the program is asked, so that it
// sees both and can change the colours.
Toolbar::ButtonLook Toolbar::lookOf(int index) const {
  const Button& button = buttons_[static_cast<std::size_t>(index)];
  ButtonLook look;
  look.index = index;
  look.area = button.area;
  look.enabled = button.in(TBSTATE_ENABLED);
  // Down either by the program's state bit or by the mouse while the pointer is on the button. A
  // press on a separate arrow leaves the main part up.
  look.pressed = button.in(TBSTATE_PRESSED) || (index == pressed_ && inside_ && !onArrow_);
  look.checked = button.in(TBSTATE_CHECKED);
  look.hot = look.enabled && index == hot_;
  NMTBCUSTOMDRAW& draw = look.colors;
  draw.nmcd.rc = button.area;
  draw.nmcd.dwItemSpec = static_cast<DWORD_PTR>(button.data.idCommand);
  draw.nmcd.lItemlParam = static_cast<LPARAM>(button.data.dwData);
  draw.nmcd.uItemState = (look.enabled ? 0u : CDIS_DISABLED) | (look.pressed ? CDIS_SELECTED : 0u) |
                         (look.checked ? CDIS_CHECKED : 0u) | (look.hot ? CDIS_HOT : 0u) |
                         (button.in(TBSTATE_MARKED) ? CDIS_MARKED : 0u) |
                         (button.in(TBSTATE_INDETERMINATE) ? CDIS_INDETERMINATE : 0u);
  draw.clrText = GetSysColor(COLOR_BTNTEXT);
  draw.clrTextHighlight = GetSysColor(COLOR_HIGHLIGHTTEXT);
  draw.clrMark = GetSysColor(COLOR_HIGHLIGHT);
  draw.clrBtnFace = GetSysColor(COLOR_BTNFACE);
  draw.clrBtnHighlight = GetSysColor(COLOR_BTNHIGHLIGHT);
  draw.clrHighlightHotTrack = GetSysColor(COLOR_HIGHLIGHT);
  draw.nStringBkMode = draw.nHLStringBkMode = TRANSPARENT;
  return look;
}

void Toolbar::paintFace(HDC context, const ButtonLook& look, const RECT& face) const {
  // Fills the whole area with the arrow's part, unlike the edges below, which go around the face
  // alone.
  if (look.hot && (look.answer & TBCDRF_HILITEHOTTRACK))
    fillRect(context, look.area, look.colors.clrHighlightHotTrack);
  if (look.answer & TBCDRF_NOEDGES) return;
  RECT edge = face;
  if (!isFlat())
    DrawEdge(context, &edge, look.down() ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT | BF_SOFT);
  else if (look.down() || look.hot || look.index == pressed_)
    painting::drawShadedBox(context, edge, painting::barButtonFace(look.down()));
  // The brush is null unless the program put one in during custom draw. Pressed and hot buttons
  // keep their plain face.
  if (!look.checked || look.pressed || look.hot || !look.colors.hbrMonoDither) return;
  InflateRect(&edge, -1, -1);
  FillRect(context, &edge, look.colors.hbrMonoDither);
}

// The text stands beside the image (TBSTYLE_LIST) or below it.
void Toolbar::paintContent(HDC context, const Button& button, const ButtonLook& look,
                           const RECT& face) {
  // A button that is down moves its contents by one pixel, unless the program asked for no offset.
  const int shift = look.down() && !(look.answer & TBCDRF_NOOFFSET) ? 1 : 0;
  const bool etched = !(look.answer & TBCDRF_NOETCHEDEFFECT);
  const SIZE image = bitmap_;
  TEXTMETRIC letters{};
  GetTextMetrics(context, &letters);
  // In buttons that were made small the pictures stand alone.
  const bool fits =
      has(TBSTYLE_LIST) || heightOf(face) - image.cy - padding_.cy / 2 >= letters.tmHeight / 2;
  const bool text = fits && showsText(button);
  RECT words = face;
  if (has(TBSTYLE_LIST)) {
    const POINT at{face.left + padding_.cx / 2 + shift,
                   face.top + (heightOf(face) - image.cy) / 2 + shift};
    drawImage(context, button, at, look.hot, etched);
    // at.x already contains the shift, so only the vertical one is added afterwards. Below an
    // image it is the other way round.
    words.left = at.x + (button.data.iBitmap == I_IMAGENONE ? 0 : image.cx) + textGap;
    OffsetRect(&words, 0, shift);
  } else {
    // With a text the picture stays near the top; without one it is centred in the height.
    const int space = text ? padding_.cy / 2 : (heightOf(face) - image.cy) / 2;
    const POINT at{face.left + (widthOf(face) - image.cx) / 2 + shift, face.top + space + shift};
    drawImage(context, button, at, look.hot, etched);
    words.top = at.y + image.cy + 1;
    OffsetRect(&words, shift, 0);
  }
  if (text) paintText(context, button, look, words);
}

void Toolbar::paintText(HDC context, const Button& button, const ButtonLook& look,
                        RECT area) const {
  const UINT align = has(TBSTYLE_LIST) ? DT_LEFT | DT_VCENTER | DT_SINGLELINE
                     : textRows_ > 1   ? DT_CENTER | DT_WORDBREAK
                                       : DT_CENTER | DT_SINGLELINE;
  // A format set by the program replaces alignment and ellipsis together. Only DT_NOPREFIX is
  // still added for the button.
  const UINT format = (textFormat_ ? textFormat_ : align | DT_END_ELLIPSIS) |
                      (button.is(TBSTYLE_NOPREFIX) ? DT_NOPREFIX : 0u);
  // The background must show through, as the face has been painted already.
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, look.enabled ? look.colors.clrText : GetSysColor(COLOR_GRAYTEXT));
  DrawText(context, button.text.data(), static_cast<int>(button.text.size()), &area, format);
}

void Toolbar::paintArrow(HDC context, const ButtonLook& look, bool split) const {
  RECT area = look.area;
  // The same 13 pixels that press() treats as the arrow.
  area.left = area.right - arrowWidth;
  const bool held = look.index == pressed_ && onArrow_;
  // Only an arrow that acts on its own gets a box; for the others the face reaches under it.
  if (split && !(look.answer & TBCDRF_NOEDGES)) {
    RECT edge = area;
    if (!isFlat())
      DrawEdge(context, &edge, held ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT | BF_SOFT);
    else if (held || look.down() || look.hot)
      painting::drawShadedBox(context, edge, painting::barButtonFace(held || look.down()));
  }
  const int middle = (area.left + area.right) / 2 + (held ? 1 : 0);
  const int y = (area.top + area.bottom) / 2 - 1 + (held ? 1 : 0);
  // Rows of 5, 3 and 1 pixels make a triangle pointing down.
  for (int row = 0; row < 3; ++row)
    fillRect(context, {middle - 2 + row, y + row, middle + 3 - row, y + row + 1},
             GetSysColor(look.enabled ? COLOR_BTNTEXT : COLOR_3DSHADOW));
}

void Toolbar::paintButton(HDC context, int index, LRESULT whole) {
  // A copy, since the program may change the buttons while it answers the notifications below.
  const Button button = buttons_[static_cast<std::size_t>(index)];
  const RECT area = button.area;
  if (IsRectEmpty(&area) || isClipped(button) || !RectVisible(context, &area)) return;
  if (button.isSeparator()) {
    drawSeparator(context, area);
    if (button.wraps && isFlat()) {
      // The layout left 8 pixels below such a row; the line takes 2 of them with 3 above and 3
      // below.
      RECT line{indent_, area.bottom + 3, clientArea().right, area.bottom + 5};
      DrawEdge(context, &line, EDGE_ETCHED, BF_TOP);
    }
    return;
  }
  ButtonLook look = lookOf(index);
  look.colors.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
  look.colors.nmcd.hdc = context;
  // Saved before the program gets the context, so that its fonts and colours don't reach the next
  // button.
  const int saved = SaveDC(context);
  // Asked about single buttons only if the program requested it for the whole bar; otherwise the
  // answer stays CDRF_DODEFAULT.
  if (whole & CDRF_NOTIFYITEMDRAW) look.answer = notify(NM_CUSTOMDRAW, look.colors);
  if (alive() && !(look.answer & CDRF_SKIPDEFAULT)) {
    const bool arrow = hasArrow(button);
    const bool split = arrow && !button.is(BTNS_WHOLEDROPDOWN);
    RECT face = area;
    if (split) face.right -= arrowWidth;
    paintFace(context, look, face);
    paintContent(context, button, look, face);
    if (arrow) paintArrow(context, look, split);
  }
  // Comes even if the program drew the button itself, as long as it asked for it.
  if (alive() && (look.answer & CDRF_NOTIFYPOSTPAINT)) {
    look.colors.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
    notify(NM_CUSTOMDRAW, look.colors);
  }
  RestoreDC(context, saved);
}

void Toolbar::paint(HDC context) {
  // The areas must be current before anything is drawn, since the helpers only read them.
  layOut();
  const int saved = SaveDC(context);
  // Texts are measured and drawn with this font all the way down; RestoreDC() at the end takes it
  // out again.
  SelectObject(context, font());
  const RECT all = clientArea();
  if (!has(CCS_NODIVIDER) && !(style() & CCS_NORESIZE)) {
    RECT line{all.left, all.top, all.right, all.top + 2};
    DrawEdge(context, &line, EDGE_ETCHED, BF_TOP);
  }
  NMTBCUSTOMDRAW draw{};
  draw.nmcd.dwDrawStage = CDDS_PREPAINT;
  draw.nmcd.hdc = context;
  draw.nmcd.rc = all;
  const LRESULT whole = notify(NM_CUSTOMDRAW, draw);
  // The count is read anew in each round because the program may remove buttons while it is asked
  // about one.
  for (int i = 0; alive() && !(whole & CDRF_SKIPDEFAULT) && i < count(); ++i)
    paintButton(context, i, whole);
  if (alive()) drawMore(context);
  if (alive() && (whole & CDRF_NOTIFYPOSTPAINT)) {
    draw.nmcd.dwDrawStage = CDDS_POSTPAINT;
    notify(NM_CUSTOMDRAW, draw);
  }
  // Runs even if the bar was destroyed meanwhile, as the context belongs to the caller and has to
  // go back as it came.
  RestoreDC(context, saved);
}

}  // namespace platform
