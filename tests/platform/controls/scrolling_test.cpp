// Every control that scrolls, worked with mouse and keys as a person does.
#include "tests/platform/controls/common.h"

using namespace platform::test;

namespace {

// Puts the same scrolling by arrows, pages, thumb, wheel and keys through a list box, a list view,
// a tree view, an edit and a rich edit. Each entry in kinds names a window class and brings one
// function that fills in the lines and one that tells which line is at the top, so the test itself
// needs no message of a particular class. Each step starts where the one before left the control,
// so the expected numbers depend on the order.
constexpr int lines = 100;

std::string lineOf(int number) { return "Letter " + std::to_string(number); }

struct Kind {
  const char* name;
  DWORD style;
  void (*fill)(Board& board);
  int (*top)(Board& board);  // the first line that shows
};

void fillText(Board& board) {
  std::string text;
  // The last line gets no break, since an edit would count an empty line behind it and the end
  // would no longer be lines - page.
  for (int i = 0; i < lines; ++i) text += lineOf(i) + (i < lines - 1 ? "\r\n" : "");
  SetWindowText(board.control, text.c_str());
}
int topOfText(Board& board) { return static_cast<int>(board.send(EM_GETFIRSTVISIBLELINE)); }

const Kind kinds[] = {
    {"ListBox", LBS_NOINTEGRALHEIGHT | WS_VSCROLL,
     [](Board& board) {
       for (int i = 0; i < lines; ++i)
         board.send(LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(lineOf(i).c_str()));
     },
     [](Board& board) { return static_cast<int>(board.send(LB_GETTOPINDEX)); }},
    {WC_LISTVIEW, LVS_REPORT | LVS_NOCOLUMNHEADER,
     [](Board& board) {
       addColumn(board.control, 0, "Subject", 200);
       for (int i = 0; i < lines; ++i) addRow(board.control, {lineOf(i).c_str()});
     },
     [](Board& board) { return static_cast<int>(board.send(LVM_GETTOPINDEX)); }},
    {WC_TREEVIEW, TVS_HASLINES,
     [](Board& board) {
       // Each item keeps its own number as data, because a tree view tells its first visible item
       // as a handle and not as an index.
       for (int i = 0; i < lines; ++i) addItem(board.control, nullptr, lineOf(i).c_str(), 0, i);
     },
     [](Board& board) {
       TVITEM item{};
       item.mask = TVIF_PARAM;
       item.hItem = HTREEITEM(board.send(TVM_GETNEXTITEM, TVGN_FIRSTVISIBLE));
       board.send(TVM_GETITEM, 0, &item);
       return static_cast<int>(item.lParam);
     }},
    {"Edit", ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL, fillText, topOfText},
    {RICHEDIT_CLASS, ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL, fillText, topOfText},
};

// Places in the bar at the right edge of a control of 300 x 200 pixels.
constexpr int bar = 300 - 8, arrow = 8, justBelowThumb = 200 - 24;

int pageOf(const Board& board) {
  SCROLLINFO info{};
  info.cbSize = sizeof info;
  // Only the page size is asked for, in the unit of the bar, which is lines here.
  info.fMask = SIF_PAGE;
  GetScrollInfo(board.control, SB_VERT, &info);
  return static_cast<int>(info.nPage);
}

// The bar keeps the thread until the button is up, so all comes at once.
void dragThumb(const Board& board, int from, int to) {
  // The first round presses at from, the second releases at to, without pumping in between.
  for (const bool down : {true, false}) {
    POINT place{bar, down ? from : to};
    ClientToScreen(board.control, &place);
    moveMouse(place);
    if (down)
      pressMouse();
    else
      releaseMouse();
  }
  pump();
}

}  // namespace

TEST(Scrolling, ByArrowsPagesThumbWheelAndKeys) {
  for (const Kind& kind : kinds) {
    SCOPED_TRACE(kind.name);
    Board board(kind.name, kind.style);
    kind.fill(board);
    SetFocus(board.control);
    pump();
    const int page = pageOf(board);
    ASSERT_GT(page, 5);
    ASSERT_EQ(kind.top(board), 0);

    board.click({bar, 200 - arrow});
    board.click({bar, 200 - arrow});
    EXPECT_EQ(kind.top(board), 2) << "arrow down";
    board.click({bar, arrow});
    EXPECT_EQ(kind.top(board), 1) << "arrow up";
    board.click({bar, justBelowThumb});
    // Controls differ in how much of the old page they keep in view, so one line more or less is
    // accepted.
    const int afterPage = kind.top(board);
    EXPECT_GE(afterPage, page - 1) << "page down";
    EXPECT_LE(afterPage, page + 1) << "page down";
    // y 20 is just below the upper arrow and above the thumb, so the bar goes back a page.
    board.click({bar, 20});
    EXPECT_EQ(kind.top(board), 1) << "page up";

    moveMouse(center(board.control));
    turnWheel(-1);
    pump();
    // One notch is three lines: 1 + 3 = 4. Two notches back would be six, but the top stops at 0.
    EXPECT_EQ(kind.top(board), 4) << "wheel down";
    turnWheel(2);
    pump();
    EXPECT_EQ(kind.top(board), 0) << "wheel up";

    dragThumb(board, 20, 200 - 20);
    EXPECT_EQ(kind.top(board), lines - page) << "thumb to the end";
    // The thumb now stands at the lower end of the bar, so it is grabbed there.
    dragThumb(board, 200 - 22, 10);
    EXPECT_EQ(kind.top(board), 0) << "thumb back";

    board.press(VK_END, control);
    EXPECT_EQ(kind.top(board), lines - page) << "Ctrl+End";
    board.press(VK_HOME, control);
    EXPECT_EQ(kind.top(board), 0) << "Ctrl+Home";
    // The first press may only move the caret to the last line in view, so a scroll of about a
    // page is expected only after the second.
    board.press(VK_NEXT);
    board.press(VK_NEXT);
    EXPECT_GE(kind.top(board), page - 2) << "Page Down twice";
    board.press(VK_PRIOR);
    board.press(VK_PRIOR);
    EXPECT_EQ(kind.top(board), 0) << "Page Up";
  }
}
