// Lists: items, selection and its notifications, sorting, labels, dragging.
#include "tests/platform/controls/common.h"

using namespace platform::test;
using testing::ElementsAre;

namespace {

// Drives a list view with window messages, mouse and keys, and checks what it reports back and
// what its parent is told. List creates the control on a Board, gives a report list two columns
// and wraps the messages that the tests repeat. A typical test fills rows, stores a handler in
// answers under a notification code, acts, and then reads names(), selected() or state(). What a
// handler returns goes back to the control, so a nonzero answer to LVN_ITEMCHANGING or
// LVN_BEGINLABELEDIT forbids the step. Handlers are set after fill(), so filling does not run
// them.
struct List : Board {
  explicit List(DWORD style = LVS_REPORT) : Board(WC_LISTVIEW, style) {
    if ((style & LVS_TYPEMASK) == LVS_REPORT) {
      // Name covers x 0 to 119 and Size 120 to 179. Tests below aim at 119, 150 and 170, so
      // changing a width moves their targets.
      addColumn(control, 0, "Name", 120);
      addColumn(control, 1, "Size", 60, LVCFMT_RIGHT);
    }
  }
  void fill(std::initializer_list<const char*> names) {
    LPARAM data = 0;
    // The first row gets 1 as its data, the next 2 and so on, in the order of filling and not of
    // position. The callback sort compares these numbers.
    for (const char* name : names) addRow(control, {name, "1"}, ++data);
    // Pumping comes before clearing, so that codes recorded by messages still waiting are dropped
    // too.
    pump();
    codes.clear();
  }
  std::vector<std::string> names() {
    std::vector<std::string> all;
    for (int i = 0; i < send(LVM_GETITEMCOUNT); ++i) all.push_back(listText(control, i));
    return all;
  }
  void setState(int item, UINT state, UINT mask) {
    LVITEM change{};
    change.state = state;
    change.stateMask = mask;
    // Item -1 addresses all rows at once. Only the bits in mask change, the others keep their
    // value.
    send(LVM_SETITEMSTATE, static_cast<WPARAM>(item), &change);
  }
  UINT state(int item) {
    // The mask -1 asks for all state bits, so the caller has to pick out the ones it compares.
    return static_cast<UINT>(send(LVM_GETITEMSTATE, static_cast<WPARAM>(item), -1));
  }
  POINT labelOf(int item) {
    // The control reads the wanted part from the left field and then overwrites the whole
    // rectangle with the result.
    RECT area{LVIR_LABEL, 0, 0, 0};
    send(LVM_GETITEMRECT, static_cast<WPARAM>(item), &area);
    // Five pixels inside the label and halfway down the row, in client coordinates, which keeps
    // clicks off the icon and the check box.
    return {area.left + 5, (area.top + area.bottom) / 2};
  }
  std::vector<int> selected() {
    std::vector<int> all;
    // The search starts behind the given row, so -1 includes row 0, and each hit is where the next
    // search starts. With rows 1 and 2 selected, i runs -1, 1, 2 and ends at -1.
    for (LRESULT i = -1; (i = send(LVM_GETNEXTITEM, static_cast<WPARAM>(i), LVNI_SELECTED)) >= 0;)
      all.push_back(static_cast<int>(i));
    return all;
  }
};

}  // namespace

TEST(ListView, SortedListPlacesNewRowsByTheirLabel) {
  List list(LVS_REPORT | LVS_SORTASCENDING);
  // No sort message is sent: the rows arrive out of order, and the style alone has to put each one
  // in its place.
  list.fill({"delta", "Alpha", "charlie", "Bravo"});
  EXPECT_THAT(list.names(), ElementsAre("Alpha", "Bravo", "charlie", "delta"));
}

TEST(ListView, SortsByCallbackAndKeepsSelectionAndFocusOnTheirItems) {
  List list;
  list.fill({"one", "two", "three"});
  list.setState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  // A lambda without captures converts to the plain function pointer that the control wants. The
  // factor is the WPARAM of LVM_SORTITEMS, here -1.
  const PFNLVCOMPARE backwards = [](LPARAM a, LPARAM b, LPARAM factor) {
    // For "one" and "three" this is (1 - 3) * -1 = 2, and a positive result puts "one" behind
    // "three".
    return static_cast<int>((a - b) * factor);
  };
  list.send(LVM_SORTITEMS, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(backwards));
  EXPECT_THAT(list.names(), ElementsAre("three", "two", "one"));
  // "one" went from row 0 to row 2 and took selection and focus along.
  EXPECT_THAT(list.selected(), ElementsAre(2));
  EXPECT_EQ(2, list.send(LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_FOCUSED));
}

TEST(ListView, TellsEachRowsChangeOnceWithOldAndNewState) {
  List list;
  list.fill({"a", "b", "c"});
  int selected = 0;
  list.answers[LVN_ITEMCHANGED] = [&](NMHDR& notice) {
    const auto& change = reinterpret_cast<const NMLISTVIEW&>(notice);
    // Adds 1 when a row becomes selected, takes 1 off when it stops being so, and adds 0 for other
    // changes such as focus. A notification that is missing or comes twice makes the sum differ
    // from the real number of selected rows.
    selected +=
        ((change.uNewState & LVIS_SELECTED) != 0) - ((change.uOldState & LVIS_SELECTED) != 0);
    return 0;
  };
  list.click(list.labelOf(0));
  EXPECT_EQ(1, selected);
  holdKey(VK_SHIFT);
  // Shift extends the selection from row 0, so rows 1 and 2 each add 1 to the count.
  list.click(list.labelOf(2));
  releaseKey(VK_SHIFT);
  EXPECT_EQ(3, selected);
  EXPECT_THAT(list.selected(), ElementsAre(0, 1, 2));
  // The deleted row was selected, so its loss has to be told as well: 3 becomes 2.
  list.send(LVM_DELETEITEM, 1);
  EXPECT_EQ(2, selected) << "a row that goes is no longer selected";
  // Home leaves only the first row selected. That row is selected already, so just the other one
  // reports a change.
  list.press(VK_HOME);
  EXPECT_EQ(1, selected);
}

TEST(ListView, ParentMayRefuseToSelectAnotherItem) {
  List list(LVS_ICON | LVS_SINGLESEL);
  list.fill({"Account", "Mail"});
  // This click comes before the handler is set, so the first row can be selected freely.
  list.click(list.labelOf(0));
  bool refuses = true;
  list.answers[LVN_ITEMCHANGING] = [&](NMHDR& notice) -> LRESULT {
    // Binds as refuses && (uNewState & LVIS_SELECTED). Only a change that would select is refused;
    // deselecting is allowed, so the old row stays only if the control asks about the new one
    // before it lets the old one go.
    return refuses && reinterpret_cast<const NMLISTVIEW&>(notice).uNewState & LVIS_SELECTED;
  };
  list.click(list.labelOf(1));
  EXPECT_THAT(list.selected(), ElementsAre(0)) << "the old choice stays";
  refuses = false;
  list.click(list.labelOf(1));
  EXPECT_THAT(list.selected(), ElementsAre(1));
}

TEST(ListView, HeadingsAreAWindowThatSortsSizesAndReorders) {
  List list;
  list.fill({"a"});
  // The header is a child window with the id 0, which is why GetDlgItem finds it.
  const HWND header = GetDlgItem(list.control, 0);
  ASSERT_EQ(header, HWND(list.send(LVM_GETHEADER)));
  int column = -1;
  list.answers[LVN_COLUMNCLICK] = [&](NMHDR& notice) {
    column = reinterpret_cast<const NMLISTVIEW&>(notice).iSubItem;
    return 0;
  };
  // x 150 lies in the Size heading, which is column 1.
  list.click({150, 8});
  EXPECT_EQ(1, column);
  EXPECT_EQ(1, list.told(HDN_ITEMCLICK)) << "the list's parent hears the headings too";
  // Grabs the divider at the right edge of Name and pulls it 50 pixels: 120 + 50 = 170.
  list.drag({119, 8}, {169, 8});
  EXPECT_EQ(170, list.send(LVM_GETCOLUMNWIDTH, 0));
  // Headings can be dragged to another place only with this style, so it is set before the drag.
  list.send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_HEADERDRAGDROP);
  // Name is now 170 wide, so x 200 is in the Size heading. Dropping it at x 10 puts it in front of
  // Name, which gives the order 1, 0.
  list.drag({200, 8}, {10, 8});
  int order[2]{};
  list.send(LVM_GETCOLUMNORDERARRAY, 2, order);
  EXPECT_THAT(order, ElementsAre(1, 0));
  // For this message left names the wanted part and top the column. Column 1 is shown first now,
  // so its cell begins at x 0.
  RECT cell{LVIR_BOUNDS, 1, 0, 0};
  list.send(LVM_GETSUBITEMRECT, 0, &cell);
  EXPECT_EQ(0, cell.left);
}

TEST(ListView, CheckBoxesToggleByClickAndSpaceUnlessRefused) {
  List list;
  list.send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES);
  list.fill({"a", "b"});
  // The number of the state image sits in bits 12 to 15: 0x1000 is image 1, the empty box, and
  // 0x2000 is image 2, the checked one.
  EXPECT_EQ(0x1000u, list.state(0) & LVIS_STATEIMAGEMASK);
  RECT row{LVIR_BOUNDS, 0, 0, 0};
  list.send(LVM_GETITEMRECT, 0, &row);
  const POINT box{row.left + 8, (row.top + row.bottom) / 2};
  LVHITTESTINFO test{box, 0, 0, 0};
  // The message returns the row that was hit and writes into flags which part of it.
  EXPECT_EQ(0, list.send(LVM_HITTEST, 0, &test));
  EXPECT_EQ(LVHT_ONITEMSTATEICON, test.flags);
  list.click(box);
  EXPECT_EQ(0x2000u, list.state(0) & LVIS_STATEIMAGEMASK);
  // A nonzero answer refuses the change, so the next click has to leave the box checked.
  list.answers[LVN_ITEMCHANGING] = [](NMHDR&) { return TRUE; };
  list.click(box);
  EXPECT_EQ(0x2000u, list.state(0) & LVIS_STATEIMAGEMASK);
}

TEST(ListView, LabelIsEditedInARealFieldThatTheParentFillsAndJudges) {
  List list(LVS_REPORT | LVS_EDITLABELS);
  list.fill({"old name"});
  SetFocus(list.control);
  // The edit field exists by the time this notification comes, so the parent can put its own text
  // there. Returning 0 lets the editing go on, and the typed keys then replace the proposal
  // instead of adding to it.
  list.answers[LVN_BEGINLABELEDIT] = [&](NMHDR&) {
    SetWindowText(HWND(list.send(LVM_GETEDITCONTROL)), "proposal");
    return 0;
  };
  std::vector<std::string> texts;
  list.answers[LVN_ENDLABELEDIT] = [&](NMHDR& notice) -> LRESULT {
    // The text is null when the user gave up with Escape, and a std::string must not be made from
    // null.
    const LPSTR text = reinterpret_cast<const NMLVDISPINFO&>(notice).item.pszText;
    texts.push_back(text ? text : "given up");
    // A nonzero answer accepts the new label. "bad" gets 0, so the row keeps "new"; after Escape
    // there is no text to take over.
    return texts.back() != "bad";
  };
  // Runs one edit from start to end: the field takes the focus, gets the keys and is closed by the
  // last key. It must then be destroyed and the focus back on the list. Returns the label that the
  // row has afterwards.
  const auto edit = [&](const std::string& keys, int last) {
    const HWND field(list.send(LVM_EDITLABEL, 0));
    EXPECT_EQ(GetFocus(), field);
    type(keys);
    list.press(last);
    EXPECT_FALSE(IsWindow(field));
    EXPECT_EQ(list.control, GetFocus());
    return listText(list.control, 0);
  };
  EXPECT_EQ("new", edit("new", VK_RETURN));
  EXPECT_EQ("new", edit("bad", VK_RETURN));
  EXPECT_EQ("new", edit("other", VK_ESCAPE));
  EXPECT_THAT(texts, ElementsAre("new", "bad", "given up"));
  // A nonzero answer here forbids the editing, so no field is made and LVM_EDITLABEL returns 0.
  list.answers[LVN_BEGINLABELEDIT] = [](NMHDR&) { return TRUE; };
  EXPECT_EQ(0, list.send(LVM_EDITLABEL, 0));
}

TEST(ListView, AsksForWhatItDoesNotKeep) {
  List list(LVS_REPORT | LVS_OWNERDATA);
  // A list with LVS_OWNERDATA stores no texts and asks the parent for them whenever it needs one.
  list.answers[LVN_GETDISPINFO] = [](NMHDR& notice) {
    LVITEM& item = reinterpret_cast<NMLVDISPINFO&>(notice).item;
    // The mask tells what is wanted. The text goes straight into the buffer that came with the
    // request.
    if (item.mask & LVIF_TEXT) std::snprintf(item.pszText, 50, "row %d", item.iItem);
    return 0;
  };
  list.send(LVM_SETITEMCOUNT, 1000000);
  EXPECT_EQ("row 999999", listText(list.control, 999999));
  list.send(LVM_ENSUREVISIBLE, 999999);
  pump();
  // Scrolling just far enough puts the last row at the bottom, so the top row is the count less
  // one page: with 10 rows to a page, 999990.
  EXPECT_EQ(1000000 - list.send(LVM_GETCOUNTPERPAGE), list.send(LVM_GETTOPINDEX));
}

TEST(ListView, SelectionStaysOnItsRowsWhileTheProgramAddsAndRemovesOthers) {
  List list(LVS_REPORT | LVS_OWNERDATA);
  list.send(LVM_SETITEMCOUNT, 100000);
  list.setState(5, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  LVITEM added{};
  added.iItem = 2;
  // A row put in at 2 pushes the selected row from 5 to 6. The two deletions at 0 then bring it to
  // 4.
  EXPECT_EQ(2, list.send(LVM_INSERTITEM, 0, &added));
  EXPECT_EQ(100001, list.send(LVM_GETITEMCOUNT));
  list.send(LVM_DELETEITEM, 0);
  list.send(LVM_DELETEITEM, 0);
  EXPECT_THAT(list.selected(), ElementsAre(4));

  int notices = 0;
  list.answers[LVN_ITEMCHANGED] = [&](NMHDR&) { return ++notices, 0; };
  // Selects all 99999 rows at once.
  list.setState(-1, LVIS_SELECTED, LVIS_SELECTED);
  EXPECT_EQ(99999, list.send(LVM_GETSELECTEDCOUNT));
  // This click deselects 99998 rows. The limit below covers it and the selecting of all together,
  // so both have to be told in ranges and not row by row.
  list.click(list.labelOf(1));
  EXPECT_THAT(list.selected(), ElementsAre(1));
  EXPECT_LT(notices, 10) << "not one for each of them";
}

TEST(ListView, DragBeginsWithAllSelectedRowsAndABandSelectsMore) {
  List list;
  list.fill({"a", "b", "c"});
  int dragged = -1;
  list.answers[LVN_BEGINDRAG] = [&](NMHDR& notice) {
    dragged = reinterpret_cast<const NMLISTVIEW&>(notice).iItem;
    return 0;
  };
  // Empty space under the three rows. A drag that starts here pulls up a band; one that starts on
  // a row drags the row.
  const POINT below{170, 120};
  // The band reaches up to the middle of row 1, so it touches rows 2 and 1 but not row 0.
  list.drag(below, {20, list.labelOf(1).y});
  EXPECT_THAT(list.selected(), ElementsAre(1, 2));
  // Pressing on a row that is already selected must not reduce the selection to it. The
  // notification names the row under the pointer, 2.
  list.drag(list.labelOf(2), below);
  EXPECT_EQ(2, dragged);
  EXPECT_THAT(list.selected(), ElementsAre(1, 2)) << "both are dragged";

  POINT held = list.labelOf(0);
  ClientToScreen(list.control, &held);
  moveMouse(held);
  pressMouse();
  pump();
  LVITEM added{};
  // The new row goes in at 0 between press and move, so the held row is now 1, and the drag has to
  // name it by that number.
  list.send(LVM_INSERTITEM, 0, &added);  // a letter comes
  moveMouse({held.x, held.y + 40});
  releaseMouse();
  pump();
  EXPECT_EQ(1, dragged);
}

TEST(ListView, OwnerDrawnRowIsHitEverywhere) {
  List list(LVS_REPORT | LVS_OWNERDRAWFIXED);
  list.fill({"a", "b"});
  // x 170 is in the Size column, away from the label. An owner drawn row counts as hit there too,
  // with LVHT_ONITEM, the flags for icon, label and state image together.
  LVHITTESTINFO test{{170, list.labelOf(1).y}, 0, 0, 0};
  EXPECT_EQ(1, list.send(LVM_HITTEST, 0, &test));
  EXPECT_EQ(LVHT_ONITEM, test.flags);
  EXPECT_GT(list.window.count(WM_DRAWITEM), 0);
}

TEST(ListView, TypingFindsAndMayDestroyTheListMeanwhile) {
  List list;
  list.fill({"apple", "banana", "blackberry", "cherry"});
  SetFocus(list.control);
  type("b");
  pump();
  EXPECT_THAT(list.selected(), ElementsAre(1));
  // Continues the search as "bl", which goes on from "banana" to "blackberry". No row begins with
  // "l" alone.
  type("l");
  pump();
  EXPECT_THAT(list.selected(), ElementsAre(2));
  // The window goes away in the middle of its own notification, so the control must not use its
  // state after the parent returns.
  list.answers[LVN_ITEMCHANGED] = [&](NMHDR&) {
    DestroyWindow(list.control);
    return 0;
  };
  // Home moves the selection from row 2 to row 0, and that change sets off the handler.
  list.press(VK_HOME);
  EXPECT_FALSE(IsWindow(list.control));
}

TEST(ListView, IconsStandWhereTheyArePutAndArrowsReachThem) {
  List list(LVS_ICON);
  list.fill({"a", "b", "c", "d", "e"});
  SetFocus(list.control);
  list.press(VK_HOME);
  // With four icons in a row, item 4 stands straight below item 0.
  list.press(VK_DOWN);
  EXPECT_THAT(list.selected(), ElementsAre(4)) << "four in a row of 300 pixels";
  list.send(LVM_SETITEMPOSITION, 0, MAKELPARAM(40, 130));
  POINT place{};
  list.send(LVM_GETITEMPOSITION, 0, &place);
  EXPECT_EQ(40, place.x);
  EXPECT_EQ(130, place.y);
}

TEST(ListView, RowsFilledWithoutRedrawingShowAfterwards) {
  List list(LVS_REPORT | LVS_OWNERDRAWFIXED);
  list.send(WM_SETREDRAW, FALSE);
  // A hundred rows are more than the list can show, so it needs a scroll bar that was not there
  // before.
  for (int i = 0; i < 100; ++i) addRow(list.control, {"Letter", "1"});
  list.send(WM_SETREDRAW, TRUE);
  EXPECT_TRUE(isUpToDate(list.window)) << "also when the scroll bar comes with the painting";
}

TEST(ListView, EndsTheHourglassUnderThePointer) {
  List list;
  const HCURSOR arrow = LoadCursor(nullptr, IDC_ARROW);
  SetCursor(LoadCursor(nullptr, IDC_WAIT));
  // The pointer has to move over the list for it to be asked for its cursor.
  moveMouse(center(list.control));
  pump();
  // SetCursor returns the cursor that was set before, so this holds only if the list had already
  // replaced the hourglass by the arrow.
  EXPECT_EQ(SetCursor(arrow), arrow);
}
