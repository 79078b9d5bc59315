// The object behind a window of class "SysListView32". It is spread over several files: items and
// their states, places and scrolling, painting, mouse and keyboard, messages.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "platform/windows/controls/lists/item_view.h"
#include "platform/windows/controls/lists/list_view.h"

namespace platform {

struct ListViewCell {
  std::string text;
  int image = I_IMAGENONE;
  bool asksText = false;
};

struct ListViewItem {
  // The braces make one empty cell, as a cell can't be built from a number. So cell 0, the item
  // itself, is there from the start; sub-items follow it.
  std::vector<ListViewCell> cells{1};
  LPARAM data = 0;
  UINT state = 0;
  int indent = 0;
  POINT place{};        // of the cell, in the icon views
  bool placed = false;  // by the program or the person
};

// Messages come in through handle(), and ItemView calls the overridden functions for layout,
// painting, mouse and keys. Many paths send notices to the parent, which may end the window or
// change the items before they return. After such a call alive(), and the index as well, must be
// checked again.
class ListView : public ItemView {
 public:
  using ItemView::ItemView;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  // A copy of what the header window holds, renewed by refreshColumns(); it is stale after the
  // header changes until that has run.
  struct Column {
    int format = LVCFMT_LEFT;
    int subItem = 0;
    int image = 0;
    int left = 0;  // of the whole report, before scrolling
    int width = 0;
  };
  // What shows of an item, after the parent was asked.
  struct Look {
    std::string text;
    int image = I_IMAGENONE;
    UINT state = 0;
    int indent = 0;
    LPARAM data = 0;
  };
  // Where an item's parts are, in client coordinates.
  struct Shape {
    RECT bounds{};
    RECT state{};
    RECT icon{};
    RECT label{};
    RECT text{};  // the part of the label that is written on
  };
  // The starting values describe a miss: no item, and LVHT_NOWHERE.
  struct Place {
    int item = -1;
    int subItem = 0;
    UINT flags = LVHT_NOWHERE;
  };

  // Items and states (list_view_items.cpp)
  int count() const { return static_cast<int>(ownerData_ ? ownerStates_.size() : items_.size()); }
  // Also turns down -1, the usual sign for no item. It belongs before at(), which checks nothing.
  bool exists(int item) const { return item >= 0 && item < count(); }
  // Not for lists with owner data, where items_ has nothing to give; dataOf() shows the test that
  // is needed.
  ListViewItem& at(int item) { return *items_[static_cast<std::size_t>(item)]; }
  const ListViewItem& at(int item) const { return *items_[static_cast<std::size_t>(item)]; }
  UINT stateOf(int item) const;
  void storeState(int item, UINT state);
  bool setState(int item, UINT state, UINT mask, bool alone = false);
  bool setStateOfAll(UINT state, UINT mask);
  void takeFromOthers(int item, bool selection, bool focus);
  void deselectOthers(int item);  // -1: all
  LRESULT notifyChange(UINT code, int item, UINT now, UINT before, UINT what) const;
  // askChange() goes before a change and can stop it; tellChange() follows when the change is
  // made.
  bool askChange(int item, UINT now, UINT before, UINT what) const;
  void tellChange(int item, UINT now, UINT before, UINT what) const;
  LPARAM dataOf(int item) const { return ownerData_ ? 0 : at(item).data; }
  // The mask names the parts that are wanted, with the LVIF_ bits. Asking for less can spare a
  // question to the parent.
  Look lookOf(int item, int subItem, UINT mask);
  // Gives a copy, and may ask the parent for it, so the item can be gone when this returns.
  std::string textOf(int item, int subItem = 0) { return lookOf(item, subItem, LVIF_TEXT).text; }
  int insertItem(const LVITEM& item);
  void makeRoomAt(int index);
  int placeInOrder(const LVITEM& item);
  bool setItem(const LVITEM& item);
  bool getItem(LVITEM& item);
  bool deleteItem(int item);
  bool deleteAll();
  void setCount(int count, DWORD flags);
  int findItem(int start, const LVFINDINFO& find);
  int nextItem(int start, UINT flags);
  bool sort(PFNLVCOMPARE compare, LPARAM data, bool byIndex);
  void findFocusAgain();

  // Places (list_view_layout.cpp)
  DWORD view() const { return view_; }
  bool isReport() const { return view_ == LVS_REPORT; }
  bool hasIcons() const { return view_ == LVS_ICON; }
  // The views in which an item can be put anywhere, and so the ones where `place` has a meaning.
  bool isFree() const { return view_ == LVS_ICON || view_ == LVS_SMALLICON; }
  HWND header();
  void refreshColumns();
  int insertColumn(int index, const LVCOLUMN& column);
  bool setColumn(int index, const LVCOLUMN& column);
  bool getColumn(int index, LVCOLUMN& column);
  bool deleteColumn(int index);
  bool setColumnWidth(int column, int width);
  int neededWidth(int column, bool withHeading);
  void styleChanged();
  void fontChanged();
  void measureRows();
  void layOutLater();
  // Changes are just noted through layOutLater(). Whoever reads shapes or scrolling calls this
  // first, to work with current places.
  void layOut() override;
  void arrange(bool all);
  RECT content() const;  // the client area below the headings
  int perPage() const;
  int listWidth();
  SIZE wholeSize();
  SIZE cellSize() const;
  // A caller that already has the text passes it, so that the parent isn't asked twice.
  Shape shapeOf(int item, const std::string* text = nullptr);
  Shape reportShape(int item, const std::string& text);
  Shape iconShape(int item, const std::string& text);
  SIZE sizeBelowIcon(const std::string& text) const;
  Shape rowShape(int item, const std::string& text);  // list and small icons
  RECT cellRect(int item, int subItem, int code);
  Place hit(POINT point);
  void updateBars();
  void scrollTo(int x, int y);
  void scrollByCode(bool vertical, int code) override;
  void turnWheel(int way) override;
  bool ensureVisible(int item, bool partly);
  std::pair<int, int> visibleRows() const;
  void invalidateItem(int item);
  int topIndex();

  // Painting (list_view_paint.cpp)
  void paintArea(HDC context, const RECT& area) override;
  void paintItem(HDC context, int item, LRESULT whole);
  void paintReportRow(HDC context, int item, const Look& look, UINT drawState, LRESULT answer,
                      NMLVCUSTOMDRAW& draw);
  void paintIconItem(HDC context, int item, const Look& look, const NMLVCUSTOMDRAW& draw);
  void paintPictures(HDC context, const Shape& shape, const Look& look);
  void paintText(HDC context, RECT area, const std::string& text, int format);
  void paintGrid(HDC context);
  void paintOwnerDrawn(HDC context, int item);
  bool showsSelection() const;

  // Mouse and keyboard (list_view_input.cpp)
  void pressMouse(POINT point, bool left, bool twice) override;
  void moveMouse(POINT point, WPARAM keys) override;
  bool releaseMouse(POINT point, bool left) override;
  // Outside the window no item can be hot.
  void leaveMouse() override { setHot(-1); }
  void loseMouse() override;
  void focusFirst() override;
  void hover(POINT point);
  LRESULT notifyMouse(UINT code, const Place& place, POINT point);
  void clickSelect(int item);
  void selectRange(int from, int to, bool keep);
  void beginMarquee(POINT point);
  void moveMarquee(POINT point);
  void endMarquee();
  RECT marquee() const;
  void setHot(int item);
  bool pressKey(int key) override;
  void typeLetter(char letter) override;
  void goTo(int item);
  int neighbour(int item, int key);
  void toggleCheck(int item);
  void activate();
  HWND editLabel(int item);
  void editWaiting() override;
  bool isCutOff(int item);
  Tipped tippedAt(POINT point) override;
  std::string tipOf(UINT_PTR number) override;

  // Messages (list_view.cpp)
  LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT columnMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT placeMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT lookMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT headerNotice(NMHDR& notice);
  bool partOf(int item, RECT& area);
  bool moveItem(int item, POINT to);
  int hitTest(LVHITTESTINFO& test, bool subItems);
  void create();
  HIMAGELIST& imagesOf(int kind);
  DWORD setExtended(DWORD mask, DWORD styles);
  void setOwnChecks(bool on);

  // Inserting and sorting move pointers, not whole items, and a reference to an item holds while
  // others come and go.
  std::deque<std::unique_ptr<ListViewItem>> items_;
  // Its size is the number of items, as count() reads it.
  std::vector<UINT> ownerStates_;  // with LVS_OWNERDATA in place of items
  bool ownerData_ = false;
  bool sorting_ = false;
  // Kept up to date with the states, since LVM_GETSELECTEDCOUNT returns it without counting.
  int selected_ = 0;
  int focus_ = -1;
  int mark_ = -1;  // where a range of selected items begins
  // State bits that the parent keeps itself; 0 means the list has them all.
  UINT callbackMask_ = 0;
  DWORD extended_ = 0;
  // Copied from the window style in create(); until then the list counts as an icon view.
  DWORD view_ = LVS_ICON;
  DWORD lastStyle_ = 0;

  HIMAGELIST images_;
  HIMAGELIST smallImages_;
  // CLR_DEFAULT stands for the system's colour. With CLR_NONE the ground is left to the parent.
  COLORREF ground_ = CLR_DEFAULT;
  COLORREF textColor_ = CLR_DEFAULT;
  COLORREF textGround_ = CLR_DEFAULT;

  // Null as long as there are no headings, so it is tested before each use.
  HWND header_;
  std::vector<Column> columns_;
  int reportWidth_ = 0;
  int rowHeight_ = 14;
  int textHeight_ = 13;
  int headerHeight_ = 0;
  int listWidth_ = 0;  // of one column in the list view
  // Protects listWidth_ when new images would otherwise reset it to 0.
  bool ownListWidth_ = false;
  // Holds until create() reads the system's spacing.
  SIZE spacing_{75, 75};
  POINT scroll_{};  // pixels of the whole that lie left of and above the window
  // True from the start, because nothing has been laid out yet.
  bool layoutWaits_ = true;
  // While this is set, WM_SIZE sets layoutWaits_ and doesn't call layOut().
  bool layingOut_ = false;
  bool redraws_ = true;

  // What a pressed button has begun, kept until the release or a drag settles what it was.
  struct Press {
    int item = -1;
    POINT start{};
    bool active = false;
    bool left = true;
    // Waits for the release so that a drag, which may still follow, can take all selected items
    // along.
    bool selectsAlone = false;  // at the release
    bool edits = false;
    bool onItem = false;
  } press_;
  struct Marquee {
    bool active = false;
    // As a place in the whole it stays with the items when the view scrolls under the rubber band.
    POINT start{};  // of the whole
    POINT now{};
    std::vector<bool> before;
  } marquee_;
  // For this and the next two, -1 means no item.
  int hot_ = -1;
  int waitingEdit_ = -1;
  int edited_ = -1;
  HCURSOR hotCursor_;
  UINT hoverTime_ = HOVER_DEFAULT;
};

}  // namespace platform
