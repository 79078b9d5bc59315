// The class "SysTabControl32".
#include "platform/windows/controls/bars/tab_control.h"

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/lists/item_tips.h"
#include "platform/windows/controls/up_down.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

namespace {

// Keeps a list of tabs, places them in one or more rows, draws them as tabs or buttons and tells
// the receiver when a person picks another. Window messages enter through handle, and the rest go
// to tabMessage for the TCM_ requests. Whatever alters sizes calls changed, which only marks the
// layout as stale; layOut does the work when a place is next needed. Rows, lefts, widths and the
// tab height are therefore valid only after layOut. Notices and owner drawing run foreign code, so
// alive() and the indices are checked again afterwards.
constexpr int raised = 2;  // how far the chosen tab stands out
constexpr int buttonGap = 3;

class TabControl : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT tabMessage(UINT message, WPARAM wParam, LPARAM lParam);
  struct Tab {
    std::string text;
    int image = -1;
    LPARAM data = 0;
    DWORD state = 0;
    int row = 0;
    // Counts from the start of the row; tabRect subtracts the scrolled part and adds the margin.
    int left = 0;  // within its row, before scrolling
    int width = 0;
  };
  int count() const { return static_cast<int>(tabs_.size()); }
  bool exists(int tab) const { return tab >= 0 && tab < count(); }
  bool isButtons() const { return has(TCS_BUTTONS); }
  bool isBottom() const { return has(TCS_BOTTOM); }
  int insert(int index, const TCITEM& item);
  bool remove(int index);
  void take(Tab& tab, const TCITEM& item) const;
  bool get(int index, TCITEM& item) const;

  void changed();
  void layOut();
  void justifyRows(int room);
  void showArrows(int needed, int room);
  int stripHeight() const;
  RECT tabRect(int index);
  int hit(POINT point, UINT* flags = nullptr);
  void adjust(bool larger, RECT& area);

  void choose(int tab);
  bool pressKey(int key);
  void setHot(int tab);
  void relay(UINT message, WPARAM wParam, LPARAM lParam);

  void paint(HDC context) override;
  void drawTab(HDC context, int index);
  void drawShape(HDC context, const RECT& area, bool selected) const;
  void drawContent(HDC context, const Tab& tab, int index, RECT area);

  std::vector<Tab> tabs_;
  // selected_, focus_ and hot_ are indices into tabs_, with -1 for none, so inserting or removing
  // a tab has to correct them.
  int selected_ = -1;
  int focus_ = -1;
  int hot_ = -1;
  // The first tab in view when one row is too long; 0 as long as all of them fit.
  int firstShown_ = 0;
  int rows_ = 1;
  int tabHeight_ = 18;
  SIZE fixed_{0, 0};
  SIZE padding_{6, 3};
  // A negative value means the built-in minimum width of 42, whereas 0 allows tabs as narrow as
  // their content.
  int least_ = -1;
  DWORD extended_ = 0;
  HIMAGELIST images_;
  HWND arrows_;
  ItemTips tips_;
  bool layoutWaits_ = true;
};

void TabControl::take(Tab& tab, const TCITEM& item) const {
  // Only fields named in the mask are taken, so TCM_SETITEM can change one and leave the others.
  // State bits are merged: state 1 with mask 2 and new bits 2 becomes 3.
  if (item.mask & TCIF_TEXT) tab.text = textFrom(item.pszText);
  if (item.mask & TCIF_IMAGE) tab.image = item.iImage;
  if (item.mask & TCIF_PARAM) tab.data = item.lParam;
  if (item.mask & TCIF_STATE)
    tab.state = (tab.state & ~item.dwStateMask) | (item.dwState & item.dwStateMask);
}

int TabControl::insert(int index, const TCITEM& item) {
  // An index out of range is moved to the nearest end: -1 inserts at the front, a large one
  // appends.
  index = std::clamp(index, 0, count());
  Tab tab;
  take(tab, item);
  tabs_.insert(tabs_.begin() + index, std::move(tab));
  // The selection stays with its tab: with tab 2 chosen, an insertion at 1 makes it 3. If nothing
  // was chosen, tab 0 becomes so without a notice.
  if (selected_ >= index) ++selected_;
  if (selected_ < 0) selected_ = focus_ = 0;
  changed();
  return index;
}

bool TabControl::remove(int index) {
  if (!exists(index)) return false;
  tabs_.erase(tabs_.begin() + index);
  // Removing the chosen tab leaves none chosen, and the program has to pick the next one. With tab
  // 3 chosen, removing tab 1 makes it 2.
  if (selected_ == index)
    selected_ = -1;
  else if (selected_ > index)
    --selected_;
  focus_ = selected_;
  // The index under the mouse may now mean another tab; the next mouse move finds it again.
  hot_ = -1;
  changed();
  return true;
}

bool TabControl::get(int index, TCITEM& item) const {
  if (!exists(index)) return false;
  const Tab& tab = tabs_[static_cast<std::size_t>(index)];
  if (item.mask & TCIF_TEXT) copyText(tab.text, item.pszText, item.cchTextMax);
  if (item.mask & TCIF_IMAGE) item.iImage = tab.image;
  if (item.mask & TCIF_PARAM) item.lParam = tab.data;
  if (item.mask & TCIF_STATE) item.dwState = tab.state & item.dwStateMask;
  return true;
}

void TabControl::changed() {
  // Several changes in a row cost one layout, since nothing is measured here.
  layoutWaits_ = true;
  invalidate();
}

// Rows are filled to the same width, so that their right edges agree.
void TabControl::justifyRows(int room) {
  if (rows_ < 2 || has(TCS_RAGGEDRIGHT) || has(TCS_FIXEDWIDTH)) return;
  for (int row = 0; row < rows_; ++row) {
    int width = 0, members = 0;
    for (const Tab& tab : tabs_)
      if (tab.row == row) {
        width += tab.width;
        ++members;
      }
    int left = 0, rest = room - width, seen = 0;
    for (Tab& tab : tabs_) {
      if (tab.row != row) continue;
      // Each tab gets an equal share of what is still left, so rounding is made up by the later
      // ones: 20 over three tabs gives 6, 7 and 7. The divisor can't reach zero, because both
      // loops visit the same tabs. For one tab wider than the room the share is negative and
      // shrinks it to fit.
      const int more = rest / (members - seen++);
      rest -= more;
      tab.width += more;
      tab.left = left;
      left += tab.width;
    }
  }
}

// Tabs that don't fit into their one row are reached with two arrows.
void TabControl::showArrows(int needed, int room) {
  // Measured against the widest row, after the widths are final. When all fits, scrolling returns
  // to 0, so that no tab stays out of reach behind hidden arrows.
  const bool wanted = needed > room && !has(TCS_MULTILINE);
  if (!wanted) {
    firstShown_ = 0;
    if (IsWindow(arrows_)) ShowWindow(arrows_, SW_HIDE);
    return;
  }
  if (!arrows_)
    arrows_ = CreateWindowEx(0, UPDOWN_CLASS, "", WS_CHILD | UDS_HORZ, 0, 0, 0, 0, window_,
                             HMENU(1), nullptr, nullptr);
  // The position of the arrows is the index of the first tab in view, which WM_HSCROLL reads back;
  // so the range ends at the last tab.
  SendMessage(arrows_, UDM_SETRANGE32, 0, count() - 1);
  const int size = GetSystemMetrics(SM_CXHSCROLL);
  const RECT area = clientArea();
  const int top = isBottom() ? area.bottom - size - 2 : area.top + 2;
  SetWindowPos(arrows_, HWND_TOP, area.right - 2 * size, top, 2 * size, size,
               SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void TabControl::layOut() {
  if (!layoutWaits_) return;
  // Cleared before the work begins, so that a nested call returns at once instead of starting
  // over.
  layoutWaits_ = false;
  const Measure measure(font());
  const SIZE image = imageSize(images_);
  // With a font 16 high and a padding of 3, usual is 22, which gives 23 for a button and 21 for a
  // tab. A fixed height from TCM_SETITEMSIZE overrides this.
  const int usual = std::max<int>(measure.height(), image.cy) + 2 * padding_.cy;
  tabHeight_ = fixed_.cy ? fixed_.cy : usual + (isButtons() ? 1 : -1);
  const int room = widthOf(clientArea()) - (isButtons() ? 0 : 2 * raised);
  int left = 0, row = 0, widest = 0;
  for (Tab& tab : tabs_) {
    std::string shown = tab.text;
    // An ampersand marks the underlined letter when DrawText draws the label and takes no room
    // itself, so it mustn't be measured.
    std::erase(shown, '&');
    tab.width = measure.width(shown) + 2 * padding_.cx;
    if (images_ && tab.image >= 0) tab.width += image.cx + padding_.cx;
    // A text of 20 with padding 6 on both sides makes 32 and is raised to 42 by default. A fixed
    // width comes afterwards and so wins over the minimum.
    tab.width = std::max(tab.width, least_ >= 0 ? least_ : 42);
    if (has(TCS_FIXEDWIDTH) && fixed_.cx) tab.width = fixed_.cx;
    // In a room of 200, tabs of 90 and 80 share a row and one of 60 starts the next, as 170 + 60
    // is too much. The test for left > 0 keeps a tab wider than the room from leaving an empty row
    // before it.
    if (has(TCS_MULTILINE) && left > 0 && left + tab.width > room) {
      left = 0;
      ++row;
    }
    tab.row = row;
    tab.left = left;
    left += tab.width + (isButtons() ? buttonGap : 0);
    widest = std::max(widest, left);
  }
  rows_ = row + 1;
  justifyRows(room);
  showArrows(widest, room);
  // The row of the chosen tab lies next to the page.
  if (rows_ > 1 && !isButtons() && exists(selected_)) {
    // Rows are turned in a circle, so that the chosen tab's row becomes the last and the order is
    // otherwise kept. With three rows and the chosen tab in row 0, rows 0, 1 and 2 become 2, 0 and
    // 1.
    const int own = tabs_[static_cast<std::size_t>(selected_)].row;
    for (Tab& tab : tabs_) tab.row = (tab.row + rows_ - own + rows_ - 1) % rows_;
  }
}

int TabControl::stripHeight() const {
  // One row of tabs 21 high takes 23, with the space into which the chosen tab rises. It uses
  // rows_ and tabHeight_ as they stand, so layOut must have run.
  return rows_ * (tabHeight_ + (isButtons() ? buttonGap : 0)) + (isButtons() ? 0 : raised);
}

RECT TabControl::tabRect(int index) {
  layOut();
  const Tab& tab = tabs_[static_cast<std::size_t>(index)];
  const RECT area = clientArea();
  // Shifts the row so that the first shown tab starts at the margin: with its left at 80, a tab at
  // 120 lands at 2 + 40 = 42. Tabs before it get places left of the window. The index passed in
  // must exist.
  const int scrolled = exists(firstShown_) ? tabs_[static_cast<std::size_t>(firstShown_)].left : 0;
  const int start = isButtons() ? 0 : raised;
  const int step = tabHeight_ + (isButtons() ? buttonGap : 0);
  const int left = start + tab.left - scrolled;
  const int top = isBottom() ? area.bottom - start - (rows_ - tab.row) * step
                             : area.top + start + tab.row * step;
  return {left, top, left + tab.width, top + tabHeight_};
}

int TabControl::hit(POINT point, UINT* flags) {
  if (flags) *flags = TCHT_NOWHERE;
  for (int i = 0; i < count(); ++i) {
    const RECT area = tabRect(i);
    // Tabs scrolled out at the left are passed over, even if the point lies within their computed
    // place.
    if (i < firstShown_ || !PtInRect(&area, point)) continue;
    const Tab& tab = tabs_[static_cast<std::size_t>(i)];
    const bool icon =
        images_ && tab.image >= 0 && point.x < area.left + padding_.cx + imageSize(images_).cx;
    if (flags) *flags = icon ? TCHT_ONITEMICON : TCHT_ONITEMLABEL;
    return i;
  }
  return -1;
}

// Turns the area of the whole control into that of its page, or back when larger is set. One row
// of tabs 21 high at the top takes 4 at the sides and bottom and 27 at the top, so 0, 0, 300, 200
// becomes 4, 27, 296, 196. The number of rows comes from the control's present width and not from
// the area given.
void TabControl::adjust(bool larger, RECT& area) {
  layOut();
  const int strip = stripHeight() + (isButtons() ? 0 : 2), edge = isButtons() ? 0 : 4;
  const int sign = larger ? -1 : 1;
  const int top = isBottom() ? edge : strip + (isButtons() ? 0 : 2);
  const int bottom = isBottom() ? strip + (isButtons() ? 0 : 2) : edge;
  area = {area.left + sign * edge, area.top + sign * top, area.right - sign * edge,
          area.bottom - sign * bottom};
}

// What a person does; the parent may keep the old page.
void TabControl::choose(int tab) {
  if (!exists(tab) || tab == selected_) return;
  // A nonzero answer refuses the change. The handler may also destroy the window or delete tabs,
  // so both are checked before the index is used again.
  if (notify(TCN_SELCHANGING) != 0 || !alive() || !exists(tab)) return;
  selected_ = focus_ = tab;
  // With several rows, the choice decides which row comes last, so the places have to be worked
  // out again.
  if (rows_ > 1) layoutWaits_ = true;
  layOut();
  // A tab that would end under the two arrows moves the view on by one tab. The line with std::min
  // handles the other side: a chosen tab left of the view becomes the first one shown.
  if (tabRect(tab).right > clientArea().right - 2 * GetSystemMetrics(SM_CXHSCROLL) &&
      IsWindowVisible(arrows_) && firstShown_ < tab)
    ++firstShown_;
  firstShown_ = std::min(firstShown_, tab);
  invalidate();
  notify(TCN_SELCHANGE);
}

bool TabControl::pressKey(int key) {
  NMTCKEYDOWN told{};
  told.wVKey = static_cast<WORD>(key);
  // The program hears of each key that gets here, also of those that do nothing below.
  notify(TCN_KEYDOWN, told);
  // The window is gone, so the key counts as used and the caller touches nothing more.
  if (!alive()) return true;
  // On buttons the arrow keys move only the focus, and space or return chooses; on tabs they
  // choose at once. With nothing chosen, from is -1 and the right arrow leads to tab 0.
  const int from = isButtons() ? focus_ : selected_;
  int to = from;
  if (key == VK_LEFT || key == VK_UP)
    to = from - 1;
  else if (key == VK_RIGHT || key == VK_DOWN)
    to = from + 1;
  else if (key == VK_HOME)
    to = 0;
  else if (key == VK_END)
    to = count() - 1;
  else if ((key == VK_SPACE || key == VK_RETURN) && isButtons())
    return choose(focus_), true;
  else
    return false;
  // At either end the key is used up without wrapping round.
  if (!exists(to)) return true;
  if (!isButtons()) {
    choose(to);
    return true;
  }
  focus_ = to;
  invalidate();
  notify(TCN_FOCUSCHANGE);
  return true;
}

void TabControl::setHot(int tab) {
  // Mouse moves come in great number, so only a change of tab causes a repaint.
  if (tab == hot_) return;
  hot_ = tab;
  invalidate();
}

void TabControl::relay(UINT message, WPARAM wParam, LPARAM lParam) {
  if (!tips_.window()) return;
  // Off the tabs this is -1, and pointAt then gets an empty area.
  const int tab = hit(pointOf(lParam));
  if (message == WM_MOUSEMOVE)
    tips_.pointAt(window_, static_cast<UINT_PTR>(tab), exists(tab) ? tabRect(tab) : RECT{});
  tips_.relay(window_, message, wParam, lParam);
}

// One line with cut corners. The chosen one has no line towards its page, and a mark at its end.
void TabControl::drawShape(HDC context, const RECT& area, bool selected) const {
  constexpr int markHeight = 2;
  const COLORREF line = GetSysColor(selected ? COLOR_3DSHADOW : COLOR_3DDKSHADOW);
  const bool below = isBottom();
  const int left = area.left, right = area.right - 1;
  // end is the outer edge, away from the page, and page the one that touches it; with the tabs at
  // the bottom the two change places.
  const int end = below ? area.bottom - 1 : area.top, page = below ? area.top : area.bottom - 1;
  const int inside = below ? end - markHeight + 1 : end;
  fillRect(context, {left + 1, area.top, right, area.bottom}, GetSysColor(COLOR_3DFACE));
  for (const int side : {left, right - 1})
    fillRect(context, {side, area.top + !below, side + 1, area.bottom - below}, line);
  fillRect(context, {left + 1, end, right - 1, end + 1}, line);
  if (!selected) return;
  fillRect(context, {left + 1, inside, right - 1, inside + markHeight},
           GetSysColor(COLOR_HIGHLIGHT));
  // Covers two lines: the last one of the tab and the first one beyond it, where paint has drawn
  // the edge of the page. For a tab ending at 23 these are 22 and 23, so tab and page run into
  // each other.
  fillRect(context, {left + 1, page - below, right - 1, page + 1 + !below},
           GetSysColor(COLOR_3DFACE));
}

void TabControl::drawContent(HDC context, const Tab& tab, int index, RECT area) {
  if (has(TCS_OWNERDRAWFIXED)) {
    DRAWITEMSTRUCT draw{};
    draw.CtlType = ODT_TAB;
    draw.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
    draw.itemID = static_cast<UINT>(index);
    draw.itemAction = ODA_DRAWENTIRE;
    draw.itemState = index == selected_ ? ODS_SELECTED : 0;
    draw.hwndItem = window_;
    draw.hDC = context;
    draw.rcItem = area;
    draw.itemData = static_cast<ULONG_PTR>(tab.data);
    // The owner may select fonts and colours as it likes; the saved state is put back before the
    // next tab is drawn.
    const int saved = SaveDC(context);
    SendMessage(receiver(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
    RestoreDC(context, saved);
    return;
  }
  std::string shown = tab.text;
  std::erase(shown, '&');
  const SIZE image = images_ && tab.image >= 0 ? imageSize(images_) : SIZE{};
  SIZE text{};
  GetTextExtentPoint32(context, shown.data(), static_cast<int>(shown.size()), &text);
  const int gap = image.cx ? padding_.cx : 0;
  const int width = image.cx + gap + text.cx;
  // An icon of 16, a gap of 6 and a text of 40 make 62; in an area 100 wide they start 19 from the
  // left. Content that is too wide starts at the left edge instead of before it.
  int left = area.left + std::max(0, (widthOf(area) - width) / 2);
  if (has(TCS_FORCEICONLEFT) || has(TCS_FORCELABELLEFT)) left = area.left + padding_.cx;
  if (image.cx)
    ImageList_Draw(images_, tab.image, context, left, area.top + (heightOf(area) - image.cy) / 2,
                   ILD_TRANSPARENT);
  RECT words{left + image.cx + gap, area.top, area.right, area.bottom};
  SetTextColor(context, GetSysColor(!IsWindowEnabled(window_)            ? COLOR_GRAYTEXT
                                    : index == hot_ && has(TCS_HOTTRACK) ? COLOR_HOTLIGHT
                                                                         : COLOR_BTNTEXT));
  if (tab.state & TCIS_HIGHLIGHTED) {
    fillRect(context, {words.left - 1, words.top + 2, words.left + text.cx + 1, words.bottom - 2},
             GetSysColor(COLOR_HIGHLIGHT));
    SetTextColor(context, GetSysColor(COLOR_HIGHLIGHTTEXT));
  }
  // Draws the original text with its ampersands, which become underlines, while the places were
  // worked out from the text without them.
  DrawText(context, tab.text.data(), static_cast<int>(tab.text.size()), &words,
           DT_SINGLELINE | DT_VCENTER | DT_NOCLIP);
}

void TabControl::drawTab(HDC context, int index) {
  // A copy, because the receiver may change tabs_ while it draws this tab.
  const Tab tab = tabs_[static_cast<std::size_t>(index)];
  RECT area = tabRect(index);
  const bool selected = index == selected_;
  if (isButtons()) {
    const bool down = selected || (tab.state & TCIS_BUTTONPRESSED);
    RECT edge = area;
    if (!has(TCS_FLATBUTTONS) || down || index == hot_) {
      if (down) fillDots(context, edge);
      DrawEdge(context, &edge, down ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT | BF_SOFT);
    }
    // Only the content moves, which makes the button look pressed; its border has been drawn in
    // the old place.
    if (down) OffsetRect(&area, 1, 1);
  } else {
    if (selected) {
      // The chosen tab grows over its neighbours by 2 on each side and at its outer end, which is
      // why paint draws it after the others.
      area = {area.left - raised, area.top - (isBottom() ? 0 : raised), area.right + raised,
              area.bottom + (isBottom() ? raised : 0)};
    }
    drawShape(context, area, selected);
  }
  RECT content = area;
  if (!isButtons()) InflateRect(&content, 0, -1);
  drawContent(context, tab, index, content);
  // The focus frame goes round the focused button or the chosen tab, and only while this window
  // has the keyboard.
  if (!alive() || GetFocus() != window_ || index != (isButtons() ? focus_ : selected_)) return;
  RECT frame = area;
  InflateRect(&frame, -3, -3);
  SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
  DrawFocusRect(context, &frame);
}

void TabControl::paint(HDC context) {
  // Comes first, since the strip's height and the arrows used below are settled by it.
  layOut();
  const RECT all = clientArea();
  const int saved = SaveDC(context);
  SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  fillRect(context, all, GetSysColor(COLOR_3DFACE));
  if (!isButtons()) {
    RECT page = all;
    (isBottom() ? page.bottom : page.top) += isBottom() ? -stripHeight() : stripHeight();
    DrawEdge(context, &page, BDR_RAISEDOUTER, BF_RECT | BF_FLAT);
  }
  if (IsWindowVisible(arrows_)) {
    RECT arrows;
    GetWindowRect(arrows_, &arrows);
    // Keeps the tabs from being drawn over the arrows at the right end.
    IntersectClipRect(context, 0, 0, all.right - widthOf(arrows) - 1, all.bottom);
  }
  // The rows that lie behind come first, the chosen tab last.
  for (int row = 0; row < rows_; ++row)
    for (int i = firstShown_; alive() && i < count(); ++i)
      if (tabs_[static_cast<std::size_t>(i)].row == row && (i != selected_ || isButtons()))
        drawTab(context, i);
  // Buttons were all drawn in the loop, as they don't overlap; a chosen tab left of the view is
  // passed over.
  if (alive() && exists(selected_) && selected_ >= firstShown_ && !isButtons())
    drawTab(context, selected_);
  RestoreDC(context, saved);
}

LRESULT TabControl::tabMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  const POINT point = pointOf(lParam);
  switch (message) {
    case TCM_GETIMAGELIST:
      return images_.number();
    case TCM_SETIMAGELIST: {
      const HIMAGELIST before = std::exchange(images_, HIMAGELIST(lParam));
      changed();
      return before.number();
    }
    case TCM_GETITEMCOUNT:
      return count();
    case TCM_GETITEM:
      return lParam && get(index, *reinterpret_cast<TCITEM*>(lParam));
    case TCM_SETITEM:
      if (!exists(index)) return FALSE;
      take(tabs_[wParam], *reinterpret_cast<const TCITEM*>(lParam));
      changed();
      return TRUE;
    case TCM_INSERTITEM:
      return lParam ? insert(index, *reinterpret_cast<const TCITEM*>(lParam)) : -1;
    case TCM_DELETEITEM:
      return remove(index);
    case TCM_DELETEALLITEMS:
      tabs_.clear();
      selected_ = focus_ = hot_ = -1;
      changed();
      return TRUE;
    case TCM_GETITEMRECT:
      if (!exists(index)) return FALSE;
      *reinterpret_cast<RECT*>(lParam) = tabRect(index);
      return TRUE;
    case TCM_GETCURSEL:
      return selected_;
    case TCM_SETCURSEL: {
      // -1 is allowed and clears the selection. Unlike choose, this asks and tells nobody, so a
      // program can set the tab from its own handler without hearing back.
      if (index < -1 || index >= count()) return -1;
      const int before = std::exchange(selected_, index);
      focus_ = selected_;
      changed();
      return before;
    }
    case TCM_HITTEST: {
      auto& test = *reinterpret_cast<TCHITTESTINFO*>(lParam);
      return hit(test.pt, &test.flags);
    }
    case TCM_SETITEMEXTRA:
      return count() == 0;
    case TCM_ADJUSTRECT:
      adjust(wParam != 0, *reinterpret_cast<RECT*>(lParam));
      return 0;
    case TCM_SETITEMSIZE: {
      // Width and height arrive packed in lParam, and the former pair goes back the same way. A
      // height of 0 returns to the measured one.
      const SIZE before = std::exchange(fixed_, SIZE{point.x, point.y});
      changed();
      return MAKELPARAM(before.cx, before.cy);
    }
    case TCM_REMOVEIMAGE:
      if (images_) ImageList_Remove(images_, index);
      // The images behind the removed one move down by one. After removing image 2, a tab with
      // image 3 shows 2, one with image 2 shows none, and one with image 1 is unchanged.
      for (Tab& tab : tabs_) {
        if (tab.image == index)
          tab.image = -1;
        else if (tab.image > index)
          --tab.image;
      }
      changed();
      return 0;
    case TCM_SETPADDING:
      padding_ = {point.x, point.y};
      changed();
      return 0;
    case TCM_GETROWCOUNT:
      // The count may be stale after a change, so it is worked out before the answer.
      layOut();
      return rows_;
    case TCM_GETTOOLTIPS:
      return tips_.window().number();
    case TCM_SETTOOLTIPS:
      tips_.use(HWND(wParam));
      return 0;
    case TCM_GETCURFOCUS:
      return focus_;
    case TCM_SETCURFOCUS:
      // For buttons only the focus moves, and an index that doesn't exist leaves it alone. For
      // tabs this goes through choose, with its notices and the receiver's right to refuse.
      if (isButtons()) {
        focus_ = exists(index) ? index : focus_;
        invalidate();
      } else {
        choose(index);
      }
      return 0;
    case TCM_SETMINTABWIDTH: {
      const int before = std::exchange(least_, static_cast<int>(lParam));
      changed();
      return before;
    }
    case TCM_DESELECTALL:
      for (Tab& tab : tabs_) tab.state &= ~TCIS_BUTTONPRESSED;
      // A nonzero wParam releases the pressed buttons but leaves the chosen one.
      if (!wParam) selected_ = -1;
      invalidate();
      return 0;
    case TCM_HIGHLIGHTITEM:
      if (!exists(index)) return FALSE;
      if (LOWORD(static_cast<DWORD>(lParam)))
        tabs_[wParam].state |= TCIS_HIGHLIGHTED;
      else
        tabs_[wParam].state &= ~TCIS_HIGHLIGHTED;
      invalidate();
      return TRUE;
    case TCM_SETEXTENDEDSTYLE:
      return std::exchange(extended_, static_cast<DWORD>(lParam));
    case TCM_GETEXTENDEDSTYLE:
      return extended_;
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT TabControl::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  const POINT point = pointOf(lParam);
  if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) relay(message, wParam, lParam);
  switch (message) {
    case WM_CREATE:
      if (has(TCS_TOOLTIPS)) tips_.create(window_);
      return 0;
    case WM_DESTROY:
      tips_.end();
      return 0;
    case WM_SIZE:
    case WM_STYLECHANGED:
      changed();
      return 0;
    case WM_SETFONT:
      font_ = HFONT(wParam);
      changed();
      return 0;
    case WM_GETDLGCODE:
      // Without this answer a dialog would use the arrow keys to move between its controls, and
      // pressKey wouldn't see them.
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
      invalidate();
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
      const int tab = hit(point);
      if (tab < 0) break;
      const bool again = tab == selected_;
      // A second click on the chosen tab, or any on a button, brings the focus.
      if (!has(TCS_FOCUSNEVER) && (again || has(TCS_FOCUSONBUTTONDOWN) || isButtons()))
        SetFocus(window_);
      // SetFocus sends messages to other windows, whose handlers may destroy this one.
      if (alive()) choose(tab);
      return 0;
    }
    case WM_LBUTTONUP:
      notify(NM_CLICK);
      return 0;
    case WM_RBUTTONUP:
      if (notify(NM_RCLICK) || !alive()) return 0;
      break;
    case WM_MOUSEMOVE:
      setHot(hit(point));
      // The system reports that the mouse has left only when asked, and once per request, so the
      // request is renewed with each move.
      trackLeaving(window_);
      return 0;
    case WM_MOUSELEAVE:
      setHot(-1);
      return 0;
    case WM_KEYDOWN:
      if (pressKey(index)) return 0;
      break;
    case WM_HSCROLL:
      if (HWND(lParam) == arrows_ && LOWORD(static_cast<DWORD>(wParam)) != SB_ENDSCROLL) {
        // The arrows' position is the index of the first tab to show. The inner maximum keeps the
        // upper bound at 0 when there are no tabs, since std::clamp needs bounds in order.
        firstShown_ = std::clamp(static_cast<int>(SendMessage(arrows_, UDM_GETPOS32, 0, 0)), 0,
                                 std::max(0, count() - 1));
        invalidate();
      }
      return 0;
    case WM_COMMAND:
    case WM_NOTIFY:
      // Of controls on a page that are children of the tabs, and of the tips.
      if (lParam && message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->hwndFrom == arrows_)
        return 0;
      return SendMessage(receiver(), message, wParam, lParam);
    default:
      return tabMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerTabControl() { registerControl<TabControl>(WC_TABCONTROL); }

}  // namespace platform
