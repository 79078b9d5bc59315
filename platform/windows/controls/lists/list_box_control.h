// The object behind a window of class "ListBox", and of the list inside a combo box. There it
// speaks to its combo box, and what has to be drawn or measured is asked of the combo's parent.
#pragma once

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/lists/list_box_items.h"
#include "platform/windows/manager/paint.h"

namespace platform {

// What the list of a combo box tells it: wParam 1 when a person has chosen an item, 0 when the
// mouse was pressed elsewhere.
inline constexpr UINT comboListDone = WM_USER + 0x310;

class ListBox {
 public:
  explicit ListBox(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT listMessage(UINT message, WPARAM wParam, LPARAM lParam);
  DWORD style() const { return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE)); }
  bool isOwnerDrawn() const { return style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
  bool hasStrings() const { return !isOwnerDrawn() || (style() & LBS_HASSTRINGS); }
  bool selectsMany() const { return style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
  bool isExtended() const { return style() & LBS_EXTENDEDSEL; }
  bool isVariable() const { return style() & LBS_OWNERDRAWVARIABLE; }
  bool hasColumns() const { return style() & LBS_MULTICOLUMN; }
  bool isDropped() const { return combo_ && !(style() & WS_CHILD); }
  int count() const { return items_.count(); }
  bool isItem(LPARAM index) const { return index >= 0 && index < count(); }

  // Items
  LRESULT create(const CREATESTRUCT& creation);
  int add(LPARAM text);
  int insert(int index, LPARAM text);
  int placeFor(LPARAM text) const;
  int compare(const ListItem& item, int index, LPARAM text) const;
  LRESULT remove(int index);
  void reset();
  void tellDeleted(int index);
  int measure(int index, ULONG_PTR data) const;
  void measureFont();
  LRESULT find(LPARAM text, int after, bool whole) const;
  LRESULT textOf(int index, char* buffer) const;
  LRESULT setCount(int count);

  // Places
  int rowsInColumn() const;
  int columnWidth() const;
  int heightOfItem(int index) const;
  bool placeOf(int index, RECT& area) const;  // false: it doesn't show
  int itemAt(POINT client, bool& outside) const;
  int lastTop() const;
  int wholeItems() const;  // that fit from the top item on
  void fitHeight();
  void setTop(int index);
  void scrollBar(bool vertical, int code);
  void updateBars(bool redraw);
  void setBar(int bar, const SCROLLINFO& info, bool redraw);
  void show(int index);
  LRESULT setItemHeight(int index, int height);

  // Selection
  void choose(int index);  // the only one
  void selectRange(int from, int to, bool selected);
  void setSelected(int index, bool selected);
  void moveFocus(int index);
  LRESULT setCurrent(int index);
  LRESULT selectedItems(int room, int* indexes) const;
  int selectedCount() const;

  // Input
  void pressKey(int key);
  void go(int index, bool extend, bool control);
  void typeLetter(char letter);
  void press(POINT place, WPARAM keys, bool twice);
  void drag(POINT place);
  void release(POINT place);
  bool useDropped(UINT message, POINT place);
  void tell(int code);

  // Painting
  void paint(HDC context, const RECT& area);
  void drawItem(HDC context, int index, const RECT& area, UINT action);
  void drawText(HDC context, int index, const RECT& area, HBRUSH ground);
  void redraw(int index);
  void invalidateFrom(int index);
  // Who measures, compares and draws: the parent of the list or of its combo box.
  HWND asked() const { return GetParent(combo_ ? combo_ : window_); }
  UINT askedId() const;

  HWND window_;
  HWND combo_;
  ListItems items_;
  HFONT font_;
  int itemHeight_ = 13;
  int averageWidth_ = 6;
  int columnWidth_ = 0;
  int extent_ = 0;  // horizontal
  int scrollX_ = 0;
  int top_ = 0;
  int current_ = -1;  // selected, in lists of a single selection
  int focus_ = 0;     // has the frame
  int anchor_ = 0;
  std::vector<int> tabs_;
  DWORD wantedBars_ = 0;
  LCID locale_ = 0;
  bool focused_ = false;
  bool dragging_ = false;
  bool changed_ = false;   // by the mouse, until its button is up
  bool selecting_ = true;  // what a drag does to the items on its way
  bool fitting_ = false;
  int wantedHeight_ = 0;  // before it was cut to whole items
  bool scrolling_ = false;
  POINT pointer_{};  // last seen by a dropped list
  bool barsStale_ = false;
  int barPage_ = 0;  // items that the bar was told to show at once
  TypedSearch search_;
};

void registerListBox();

}  // namespace platform
