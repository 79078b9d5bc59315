// Trees: opening, selection with a veto, labels, deletion while somebody listens.
#include "tests/platform/controls/common.h"

using namespace platform::test;
using testing::ElementsAre;

namespace {

// A tree of five closed items: Mail (1) holds Inbox (2) and Trash (4), Inbox holds Family (3), and
// Web (5) stands beside Mail. The numbers come back as lParam, and the tests compare them. Only
// Mail and Web can be seen at first, since nothing is opened.
struct Tree : Board {
  explicit Tree(DWORD style = 0)
      : Board(WC_TREEVIEW, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | style) {
    mail = addItem(control, TVI_ROOT, "Mail", 0, 1);
    inbox = addItem(control, mail, "Inbox", 0, 2);
    family = addItem(control, inbox, "Family", 0, 3);
    trash = addItem(control, mail, "Trash", 0, 4);
    web = addItem(control, TVI_ROOT, "Web", 0, 5);
    pump();
  }
  HTREEITEM selected() { return HTREEITEM(send(TVM_GETNEXTITEM, TVGN_CARET)); }
  bool select(HTREEITEM item) { return send(TVM_SELECTITEM, TVGN_CARET, item.number()); }
  UINT state(HTREEITEM item) {
    return static_cast<UINT>(send(TVM_GETITEMSTATE, item.number(), -1));
  }
  RECT rectOf(HTREEITEM item) {
    // TVM_GETITEMRECT expects the item's handle in the first bytes of the rectangle that it fills.
    // It fails for an item under a closed parent, and then an empty rectangle comes back, so the
    // tests take a bottom above 0 as the sign that the parents are open.
    RECT area{static_cast<LONG>(item.number()), 0, 0, 0};
    return send(TVM_GETITEMRECT, TRUE, &area) ? area : RECT{};
  }
  POINT labelOf(HTREEITEM item) {
    const RECT area = rectOf(item);
    return {area.left + 5, (area.top + area.bottom) / 2};
  }
  HTREEITEM mail, inbox, family, trash, web;
};

}  // namespace

TEST(TreeView, SelectingAHiddenItemOpensItsParents) {
  Tree tree;
  EXPECT_TRUE(tree.select(tree.family));
  EXPECT_TRUE(tree.state(tree.mail) & TVIS_EXPANDED);
  EXPECT_TRUE(tree.state(tree.inbox) & TVIS_EXPANDED);
  EXPECT_GT(tree.rectOf(tree.family).bottom, 0);
  EXPECT_EQ(1, tree.told(TVN_SELCHANGED));
}

TEST(TreeView, ALabelThatGrowsGetsItsScrollBar) {
  Tree tree;
  const auto hasBar = [&] { return (GetWindowLong(tree.control, GWL_STYLE) & WS_HSCROLL) != 0; };
  EXPECT_FALSE(hasBar());
  // More than 300 characters make the label wider than the window.
  std::string label = "Family and friends, near and far (" + std::string(300, '1') + ")";
  TVITEM item{};
  item.mask = TVIF_TEXT;
  item.hItem = tree.mail;
  item.pszText = label.data();
  EXPECT_TRUE(tree.send(TVM_SETITEM, 0, &item));
  pump();
  EXPECT_TRUE(hasBar());
}

TEST(TreeView, ParentMayRefuseSelectionAndOpening) {
  Tree tree;
  tree.select(tree.web);
  tree.answers[TVN_SELCHANGING] = tree.answers[TVN_ITEMEXPANDING] = [](NMHDR&) { return TRUE; };
  tree.click(tree.labelOf(tree.mail));
  EXPECT_EQ(tree.web, tree.selected());
  const RECT label = tree.rectOf(tree.mail);
  // Ten pixels left of the label is the button that opens the item. The same click is repeated
  // below without the veto, which proves that it does hit the button.
  tree.click({label.left - 10, (label.top + label.bottom) / 2});
  EXPECT_FALSE(tree.state(tree.mail) & TVIS_EXPANDED);
  tree.answers.clear();
  tree.click({label.left - 10, (label.top + label.bottom) / 2});
  EXPECT_TRUE(tree.state(tree.mail) & TVIS_EXPANDED);
}

TEST(TreeView, ChildrenComeWhenTheyAreWanted) {
  Tree tree;
  TVITEM item{};
  item.mask = TVIF_CHILDREN;
  item.hItem = tree.web;
  // The item is said to have children though none exists yet; this lets the right arrow key ask to
  // open it.
  item.cChildren = 1;
  tree.send(TVM_SETITEM, 0, &item);
  tree.answers[TVN_ITEMEXPANDING] = [&](NMHDR& notice) {
    const auto& told = reinterpret_cast<const NMTREEVIEW&>(notice);
    EXPECT_EQ(TVE_EXPAND, told.action);
    // The child is added while the opening is still being announced; the 0 returned afterwards
    // lets it go on.
    addItem(tree.control, told.itemNew.hItem, "index.html");
    return 0;
  };
  tree.select(tree.web);
  SetFocus(tree.control);
  tree.press(VK_RIGHT);
  EXPECT_TRUE(tree.send(TVM_GETNEXTITEM, TVGN_CHILD, tree.web.number()));
  EXPECT_TRUE(tree.state(tree.web) & TVIS_EXPANDED);
}

TEST(TreeView, StateOfBeingOpenIsSetWithoutAWord) {
  Tree tree;
  tree.codes.clear();
  TVITEM item{};
  item.mask = TVIF_STATE;
  item.hItem = tree.mail;
  // Only the bits in stateMask are changed, so the rest of the state stays.
  item.state = item.stateMask = TVIS_EXPANDED;
  tree.send(TVM_SETITEM, 0, &item);
  EXPECT_GT(tree.rectOf(tree.inbox).bottom, 0);
  EXPECT_THAT(tree.codes, ElementsAre());
}

TEST(TreeView, DeletingTellsEachItemChildrenFirstAndMovesTheSelection) {
  Tree tree;
  // This puts the selection inside the branch that is going to be deleted, so the tree must find
  // another item for it: Trash, the next beside Inbox.
  tree.select(tree.family);
  std::vector<LPARAM> gone;
  tree.answers[TVN_DELETEITEM] = [&](NMHDR& notice) {
    const TVITEM& old = reinterpret_cast<const NMTREEVIEW&>(notice).itemOld;
    TVITEM asked{};
    asked.mask = TVIF_PARAM;
    asked.hItem = old.hItem;
    EXPECT_TRUE(tree.send(TVM_GETITEM, 0, &asked)) << "its data can still be read";
    gone.push_back(asked.lParam);
    // Deleting once more from inside does no harm.
    tree.send(TVM_DELETEITEM, 0, old.hItem.number());
    return 0;
  };
  tree.send(TVM_DELETEITEM, 0, tree.inbox.number());
  // Family (3) goes before its parent Inbox (2), each once in spite of the second deletion inside
  // the handler; 5 - 2 = 3 items stay.
  EXPECT_THAT(gone, ElementsAre(3, 2));
  EXPECT_EQ(tree.trash, tree.selected());
  EXPECT_EQ(3, tree.send(TVM_GETCOUNT));
  EXPECT_FALSE(tree.select(tree.inbox)) << "its handle leads nowhere";
}

TEST(TreeView, LabelEditCanBeginAgainFromItsEnd) {
  Tree tree(TVS_EDITLABELS);
  SetFocus(tree.control);
  int ends = 0;
  tree.answers[TVN_ENDLABELEDIT] = [&](NMHDR& notice) -> LRESULT {
    const TVITEM& item = reinterpret_cast<const NMTVDISPINFO&>(notice).item;
    if (++ends == 1) {
      EXPECT_STREQ("wrong", item.pszText);
      // The new edit begins while the first one is still ending. FALSE then throws "wrong" away,
      // so the second edit starts from the old label, "Web".
      EXPECT_TRUE(tree.send(TVM_EDITLABEL, 0, item.hItem.number()));
      return FALSE;
    }
    return TRUE;
  };
  ASSERT_TRUE(tree.send(TVM_EDITLABEL, 0, tree.web.number()));
  type("wrong");
  tree.press(VK_RETURN);
  const HWND again(tree.send(TVM_GETEDITCONTROL));
  ASSERT_TRUE(IsWindow(again));
  EXPECT_EQ("Web", platform::windowText(again));
  type("right");
  tree.press(VK_RETURN);
  char text[20]{};
  TVITEM item{};
  item.mask = TVIF_TEXT;
  item.hItem = tree.web;
  item.pszText = text;
  item.cchTextMax = sizeof text;
  tree.send(TVM_GETITEM, 0, &item);
  EXPECT_STREQ("right", text);
  EXPECT_FALSE(tree.send(TVM_GETEDITCONTROL));
}

TEST(TreeView, DragLeavesTheSelectionAlone) {
  Tree tree;
  tree.select(tree.web);
  LPARAM dragged = 0;
  tree.answers[TVN_BEGINDRAG] = [&](NMHDR& notice) {
    dragged = reinterpret_cast<const NMTREEVIEW&>(notice).itemNew.lParam;
    return 0;
  };
  tree.drag(tree.labelOf(tree.mail), {200, 150});
  // 1 is the lParam of Mail: the dragged item is told, though Web stays selected.
  EXPECT_EQ(1, dragged);
  EXPECT_EQ(tree.web, tree.selected());
}

TEST(TreeView, SortsChildrenByCallbackAndInsertsBehindAnItem) {
  Tree tree;
  TVINSERTSTRUCT item;
  item.hParent = tree.mail;
  item.hInsertAfter = tree.inbox;
  item.item.mask = TVIF_TEXT | TVIF_PARAM;
  item.item.pszText = editable("Drafts");
  item.item.lParam = 9;
  tree.send(TVM_INSERTITEM, 0, &item);
  const auto order = [&] {
    std::vector<LPARAM> all;
    // Walks from the first child through its siblings until a null handle ends the row.
    for (HTREEITEM each(tree.send(TVM_GETNEXTITEM, TVGN_CHILD, tree.mail.number())); each;
         each = HTREEITEM(tree.send(TVM_GETNEXTITEM, TVGN_NEXT, each.number()))) {
      TVITEM asked{};
      asked.mask = TVIF_PARAM;
      asked.hItem = each;
      tree.send(TVM_GETITEM, 0, &asked);
      all.push_back(asked.lParam);
    }
    return all;
  };
  EXPECT_THAT(order(), ElementsAre(2, 9, 4));
  // The callback gets the lParam of two items, and b - a puts the larger first: 9, 4, 2.
  TVSORTCB sort{tree.mail, [](LPARAM a, LPARAM b, LPARAM) { return static_cast<int>(b - a); }, 0};
  tree.send(TVM_SORTCHILDRENCB, 0, &sort);
  EXPECT_THAT(order(), ElementsAre(9, 4, 2));
}

TEST(TreeView, ADropTargetTakesTheLookOfTheSelection) {
  Tree tree(TVS_SHOWSELALWAYS);
  tree.select(tree.web);
  pump();
  // The drop mark changes only the look; the caret stays on Web, and a null handle takes the mark
  // away.
  tree.send(TVM_SELECTITEM, TVGN_DROPHILITE, tree.mail.number());
  EXPECT_TRUE(isUpToDate(tree.window));
  tree.send(TVM_SELECTITEM, TVGN_DROPHILITE, 0);
  EXPECT_TRUE(isUpToDate(tree.window));
}

TEST(TreeView, AClickIntoATreeWithoutTheFocusSelectsOnlyItsItem) {
  Tree tree;
  tree.codes.clear();
  tree.click(tree.labelOf(tree.web));
  EXPECT_EQ(tree.web, tree.selected());
  // A second notice would mean that another item, such as Mail, was selected on the way when the
  // focus came.
  EXPECT_EQ(1, tree.told(TVN_SELCHANGED));
}
