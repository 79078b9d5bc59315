// The object behind a window of class "SysTreeView32". Items hang together as in any tree; `rows_`
// lists those that show, one below the other, and is made anew when somebody looks after a change.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/windows/controls/lists/item_view.h"
#include "platform/windows/controls/lists/tree_view.h"

namespace platform {

// The pointers only link; nodes_ owns the items. Siblings form a chain in both directions with
// first and last as its ends, both null when there are no children.
struct TreeNode {
  HTREEITEM handle;
  TreeNode* parent = nullptr;
  TreeNode* previous = nullptr;
  TreeNode* next = nullptr;
  TreeNode* first = nullptr;
  TreeNode* last = nullptr;
  std::string text;
  // The parent holds the text: lookOf() asks for it when it is needed, and text stays empty until
  // an answer is to be stored.
  bool asksText = false;
  int image = 0;
  int selectedImage = 0;
  static constexpr int counted = -2;  // a button shows when there are children
  // Above 0 a button shows even without children, 0 shows none, and I_CHILDRENCALLBACK asks the
  // parent. insert() and remove() go back to counted when a fixed number no longer fits.
  int children = counted;
  UINT state = 0;
  LPARAM data = 0;
  // Only as fresh as the last layOut(), so relative() calls that before reading it.
  int row = -1;  // in rows_, when it shows
};

// A notification can lead the parent to delete items or the window. Methods therefore keep handles
// across one, and ask alive() and find() again before they go on with a node.
class TreeView : public ItemView {
 public:
  using ItemView::ItemView;
  ~TreeView() override;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  struct Shape {
    RECT row{};
    RECT button{};  // with its lines
    RECT state{};
    RECT icon{};
    RECT label{};
  };
  struct Place {
    TreeNode* node = nullptr;
    UINT flags = TVHT_NOWHERE;
  };
  // A copy, so it outlives an item that the parent deletes while being asked.
  struct Look {
    std::string text;
    int image = 0;
    bool children = false;
  };

  // Items (tree_view_items.cpp)
  TreeNode* find(HTREEITEM item);  // null: there is none
  HTREEITEM insert(const TVINSERTSTRUCT& item);
  void link(TreeNode& node, TreeNode& parent, TreeNode* after);
  void unlink(TreeNode& node);
  bool remove(HTREEITEM item);
  // Without "itself" only what lies below top goes. That is how the whole tree is emptied, since
  // root_ has to stay.
  void removeBelow(TreeNode& top, bool itself);
  bool getItem(TVITEM& item);
  bool setItem(const TVITEM& item);
  // Only what the mask names is asked of the parent; image may otherwise still be I_IMAGECALLBACK.
  Look lookOf(TreeNode& node, UINT mask);
  std::string textOf(TreeNode& node) { return lookOf(node, TVIF_TEXT).text; }
  bool hasChildren(TreeNode& node) { return lookOf(node, TVIF_CHILDREN).children; }
  bool sort(HTREEITEM parent, bool deep, PFNTVCOMPARE compare, LPARAM data);
  HTREEITEM placeInOrder(const TreeNode& parent, const std::string& text);
  TVITEM told(const TreeNode* node) const;
  LRESULT tell(UINT code, UINT action, const TreeNode* before, const TreeNode* now, POINT at = {});
  bool select(HTREEITEM item, UINT action);
  bool expand(HTREEITEM item, UINT action, bool byPerson);
  bool openParents(TreeNode& node);
  void setDropTarget(HTREEITEM item);
  HTREEITEM relative(UINT relation, HTREEITEM item);

  // Places and painting (tree_view_look.cpp)
  void changed();
  void layOut() override;
  void countRows();
  void updateBars();
  void measure();
  int levelOf(const TreeNode& node) const;
  Shape shapeOf(TreeNode& node);
  Place hit(POINT point);
  void invalidateNode(const TreeNode* node);
  int pageRows() const;
  void scrollTo(int x, int row);
  void scrollByCode(bool vertical, int code) override;
  void turnWheel(int way) override;
  bool ensureVisible(HTREEITEM item);
  void paintArea(HDC context, const RECT& area) override;
  void paintNode(HDC context, TreeNode& node, LRESULT whole);
  void paintLines(HDC context, TreeNode& node, const Shape& shape, bool button);
  // A colour set by the program wins even in a disabled tree; the system colours apply only
  // without one.
  COLORREF ground() const {
    if (ground_ != CLR_NONE && ground_ != CLR_DEFAULT) return ground_;
    return GetSysColor(has(WS_DISABLED) ? COLOR_3DFACE : COLOR_WINDOW);
  }

  // Mouse and keyboard (tree_view.cpp)
  void pressMouse(POINT point, bool left, bool twice) override;
  void moveMouse(POINT point, WPARAM keys) override;
  bool releaseMouse(POINT point, bool left) override;
  void leaveMouse() override { setHot({}); }
  void loseMouse() override;
  void setHot(HTREEITEM item);
  void focusFirst() override;
  bool pressKey(int key) override;
  bool scrollByKey(int key);
  void expandAll(HTREEITEM top);
  void typeLetter(char letter) override;
  void toggleCheck(TreeNode& node);
  HWND editLabel(HTREEITEM item);
  void editWaiting() override;
  bool isCutOff(const RECT& label) const;
  Tipped tippedAt(POINT point) override;
  std::string tipOf(UINT_PTR number) override;

  LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
  LRESULT lookMessage(UINT message, WPARAM wParam, LPARAM lParam);
  void styleChanged();

  // Owns the items, keyed by the number in the handle, so an old handle finds nothing instead of a
  // dead node.
  std::unordered_map<std::uint32_t, std::unique_ptr<TreeNode>> nodes_;
  // Parent of the top-level items. It is not in nodes_ and its handle is never given out, so walks
  // upwards have to stop at it.
  TreeNode root_;
  // The node is out of nodes_ by then, and getItem() can reach it only through this pointer.
  TreeNode* leaving_ = nullptr;  // whose end is being told
  // Raised before use, so the first item gets 0x10001. Numbers of deleted items aren't used again,
  // or an old handle could lead to a new item.
  std::uint32_t lastHandle_ = 0x10000;
  // Plain pointers to nodes, which is why removeBelow() clears the list before the nodes go.
  std::vector<TreeNode*> rows_;
  bool rowsWait_ = true;
  bool layingOut_ = false;
  bool redraws_ = true;
  int widest_ = 0;

  // Of these handles and the one in press_, removeBelow() sets to null those that name an item it
  // deletes.
  HTREEITEM selected_;
  HTREEITEM dropTarget_;
  HTREEITEM hot_;
  HTREEITEM pressed_;  // looks selected until the button is released
  HTREEITEM edited_;
  HTREEITEM waitingEdit_;
  HTREEITEM insertMark_;
  bool markBehind_ = false;
  struct Press {
    HTREEITEM item;
    POINT start{};
    bool active = false;
    bool left = true;
    bool edits = false;
  } press_;

  HIMAGELIST images_;
  int rowHeight_ = 16;
  bool ownRowHeight_ = false;
  int indent_ = 19;
  int scrollX_ = 0;
  // An index into rows_, not a distance in pixels.
  int topRow_ = 0;
  COLORREF ground_ = CLR_NONE;
  COLORREF textColor_ = CLR_NONE;
  COLORREF lineColor_ = CLR_DEFAULT;
  COLORREF markColor_ = CLR_DEFAULT;
  HFONT boldFont_;
};

}  // namespace platform
