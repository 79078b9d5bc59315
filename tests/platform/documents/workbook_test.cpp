// The toolkit's frame: its menu is a bar of buttons, its children have tabs, a bar holds tabbed
// views.
#include "tests/platform/documents/desk.h"
#include "tests/suite/skinframe/shown_tip.h"

using namespace platform;

namespace {

// Runs a workbook frame whose menu bar, side bar and child tabs are worked with the mouse. Book
// makes its bars in OnCreate, and BookDesk::openBook loads the frame, fills the menu bar from the
// loaded menu and shows the window. The tests open documents through the template kept in sheets,
// let the desk idle so that the layout settles, click at places worked out from window rectangles
// and look which child or tab is active.
class Book : public SECWorkbook {
 public:
  SECMDIMenuBar menu;
  SECControlBar side;
  SEC3DTabWnd tabs;
  SECStatusBar status;

  // One button for each popup, as the bar's maker reads them from the menu.
  void fillMenuBar() {
    std::vector<SECButtonMapEntry>& map = menu.m_map;
    // The texts are gathered in a loop of their own, so texts_ has stopped growing when its
    // strings are handed to the map.
    for (int i = 0; i < GetMenuItemCount(m_hMainMenu); ++i) {
      char text[40] = {};
      GetMenuString(m_hMainMenu, static_cast<UINT>(i), text, sizeof text, MF_BYPOSITION);
      menu.texts_.Add(text);
    }
    // The ids count up from 0x80000001 in the order of the popups, so button i belongs to popup i.
    for (UINT i = 0; i < static_cast<UINT>(menu.texts_.GetSize()); ++i)
      map.push_back({RUNTIME_CLASS(SECTBMenuBtn), 0x80000001 + i, 0x30000000, 129, i,
                     menu.texts_[static_cast<int>(i)], 1, 0});
    // SetButtonMap gets a bare pointer without a count, so an empty entry has to close the map.
    map.push_back({});
    EXPECT_TRUE(menu.SetButtonMap(map.data()));
  }

 protected:
  int OnCreate(LPCREATESTRUCT description) override {
    // The base class goes first, for the bars below need a frame that is ready; its -1 is passed
    // on and ends the creation.
    if (SECWorkbook::OnCreate(description) == -1) return -1;
    SetWorkbookMode(TRUE);
    EnableDocking(CBRS_ALIGN_ANY);
    EXPECT_TRUE(menu.Create(this, WS_CHILD | WS_VISIBLE | CBRS_TOP, 0xE8FF));
    status.SetBkColor(RGB(220, 230, 255));
    EXPECT_TRUE(status.Create(this));
    static constexpr UINT panes[] = {ID_SEPARATOR};
    status.SetIndicators(panes, 1);
    EXPECT_TRUE(side.Create(this, "Outrider", CSize(180, 300), 300));
    // Docking must be allowed on both sides, by the frame above and by the bar here, before
    // DockControlBar is called.
    side.EnableDocking(CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT);
    DockControlBar(&side, AFX_IDW_DOCKBAR_LEFT);
    // The tabs are a child of the side bar and not of the frame, so they move and hide with it.
    EXPECT_TRUE(tabs.Create(&side, WS_CHILD | WS_VISIBLE | TWS_SIZABLE, 133));
    return 0;
  }
};

struct BookDesk : Desk {
  Book& openBook() {
    auto* const kind = new CMultiDocTemplate(
        131, RUNTIME_CLASS(Sketch), RUNTIME_CLASS(SECWorksheet), RUNTIME_CLASS(SketchView));
    AddDocTemplate(kind);
    sheets = kind;
    auto* const book = new Book;
    m_pMainWnd = book;
    EXPECT_TRUE(book->LoadFrame(129));
    // This waits for LoadFrame, since the buttons are read from the menu that the frame has
    // loaded.
    book->fillMenuBar();
    book->SetWindowPos(nullptr, 40, 40, 700, 460, SWP_NOZORDER);
    book->ActivateFrame(SW_SHOWNORMAL);
    idle();
    return *book;
  }
  CMultiDocTemplate* sheets = nullptr;
};

// While it is made, others come: its text needs a moment.
class SlowSheet : public SECWorksheet {
  DECLARE_DYNCREATE(SlowSheet)
 public:
  // What is to happen while a sheet is being made. It is shared by all sheets of this class, and
  // each sheet takes one entry from the back.
  inline static std::vector<std::function<void()>> meanwhile;

 protected:
  int OnCreate(LPCREATESTRUCT description) override {
    if (!meanwhile.empty()) {
      const std::function<void()> next = std::move(meanwhile.back());
      // The entry is gone before it runs, for it may make another SlowSheet and come back here;
      // that one must find the next entry and not the same again.
      meanwhile.pop_back();
      next();
    }
    return SECWorksheet::OnCreate(description);
  }
};
IMPLEMENT_DYNCREATE(SlowSheet, SECWorksheet)

CPoint centerOf(const CWnd& bar, CRect rect) {
  // The rectangle is a copy in the bar's own coordinates, while the mouse needs those of the
  // screen.
  bar.ClientToScreen(rect);
  return rect.CenterPoint();
}

}  // namespace

TEST(Workbook, TheMenuIsABarOfButtons) {
  BookDesk desk;
  Book& book = desk.openBook();
  EXPECT_FALSE(GetMenu(book)) << "the frame itself has none";
  EXPECT_EQ(GetMenuItemCount(book.m_hMainMenu), 3);
  CDocument* const sheet = desk.sheets->OpenDocumentFile(nullptr);
  CDocument* const second = desk.sheets->OpenDocumentFile(nullptr);
  sheet->SetTitle("Garden");
  second->SetTitle("House");
  desk.idle();
  savePicture(book, "workbook");
  EXPECT_FALSE(GetMenu(book));

  // The choice is named before the click, because the menu is worked while the click is being
  // handled.
  test::chooseFromMenu("Cascade");
  test::click(centerOf(book.menu, book.menu.GetBtn(2)->m_rect));
  desk.idle();
  EXPECT_TRUE(test::opened().size() == 1 &&
              test::opened().front().kind == test::Opened::Kind::menu);
  EXPECT_FALSE(book.menu.IsMenuOpen());

  // The tabs below bring a child to the front.
  CRect client;
  ::GetWindowRect(book.m_hWndMDIClient, client);
  EXPECT_EQ(book.MDIGetActive(), frameOf(second));
  // The tabs lie along the bottom edge of the client window. This point is on the first one, that
  // of the document opened first.
  test::click(CPoint(client.left + 20, client.bottom - 18));
  desk.idle();
  EXPECT_EQ(book.MDIGetActive(), frameOf(sheet));

  EXPECT_EQ(book.menu.GetBtnCount(), 3);
  frameOf(sheet)->MDIMaximize();
  desk.idle();
  savePicture(book, "workbook-maximised");
  ASSERT_EQ(book.menu.GetBtnCount(), 5) << "the child's icon and its buttons";
  // Button 4 is one rectangle for the whole group of the child's buttons, so its centre falls on
  // the middle one.
  const CRect group = book.menu.GetBtn(4)->m_rect;
  test::click(centerOf(book.menu, CRect(group.CenterPoint() - CSize(1, 1), CSize(2, 2))));
  desk.idle();
  EXPECT_FALSE(frameOf(sheet)->IsZoomed()) << "the middle one restores";
  EXPECT_EQ(book.menu.GetBtnCount(), 3);
}

TEST(Workbook, OfManyTabsEachTellsWhatItIs) {
  BookDesk desk;
  Book& book = desk.openBook();
  constexpr int count = 12;
  for (int i = 1; i <= count; ++i) {
    CString title;
    // Odd numbers give "Letter - 1 for Anna", even ones "2 for Anna - Letter", so what tells the
    // titles apart is at the end in one half and at the start in the other.
    title.Format(i % 2 ? "Letter - %d for Anna" : "%d for Anna - Letter", i);
    frameOf(desk.sheets->OpenDocumentFile(nullptr))->SetWindowText(title);
  }
  desk.idle();
  savePicture(book, "workbook-many");
  CRect client;
  ::GetWindowRect(book.m_hWndMDIClient, client);
  CRect frame;
  book.GetWindowRect(frame);
  // The tabs share the width that is left after 12 pixels of margin: a client 612 wide would give
  // each of the twelve 50.
  const int width = (client.Width() - 12) / count;
  const QImage picture = test::screenshot(book);
  const auto tab = [&](int number) {
    // The picture begins at the frame's corner, so the place on the screen is made relative to it.
    // The piece is 4 pixels narrower than the tab to keep its neighbour out.
    const CSize corner =
        CPoint(client.left + 6 + number * width, client.bottom - 22) - frame.TopLeft();
    return picture.copy(corner.cx, corner.cy, width - 4, 14);
  };
  // Tabs two apart have titles of the same pattern, so a difference must come from the number that
  // is still to be read. The last pair is 8 and 10; tab 11, opened last, is left out.
  for (int i = 0; i + 3 < count; ++i) EXPECT_NE(tab(i), tab(i + 2)) << i;
  const CPoint first(client.left + 20, client.bottom - 18);
  test::moveMouse(first);
  MSG move{book.m_hWndMDIClient, WM_NCMOUSEMOVE, HTOBJECT, 0, 0, first};
  book.m_pWndClient->PreTranslateMessage(&move);  // as the program's message loop does
  EXPECT_TRUE(test::pumpUntil([] { return shownTip() == "Letter - 1 for Anna"; })) << shownTip();

  const HMENU windows = GetSubMenu(book.m_hMainMenu, GetMenuItemCount(book.m_hMainMenu) - 1);
  char last[80] = "";
  // The twelfth child has the first child's id plus 11. Its text begins with its place in the
  // menu, and the second 12 belongs to the title.
  GetMenuString(windows, AFX_IDM_FIRST_MDICHILD + count - 1, last, sizeof last, MF_BYCOMMAND);
  EXPECT_STREQ(last, "12 12 for Anna - Letter");
}

TEST(Workbook, TabsOfLettersThatCameTogetherStayInTheirPlaces) {
  BookDesk desk;
  Book& book = desk.openBook();
  CMultiDocTemplate slow(131, RUNTIME_CLASS(Sketch), RUNTIME_CLASS(SlowSheet),
                         RUNTIME_CLASS(SketchView));
  // The first sheet opens a second while it is made, and that one a third, so the three creations
  // lie inside one another and the innermost is finished first.
  SlowSheet::meanwhile.assign(2, [&] { slow.OpenDocumentFile(nullptr); });
  slow.OpenDocumentFile(nullptr);
  desk.idle();
  CRect client;
  ::GetWindowRect(book.m_hWndMDIClient, client);
  std::vector<CWnd*> chosen;
  // The three tabs are clicked twice in the same order. If a click moved a tab, the second round
  // would meet other children than the first.
  for (const int tab : {0, 2, 1, 0, 2, 1}) {
    test::click(CPoint(client.left + 20 + tab * 60, client.bottom - 18));
    desk.idle();
    chosen.push_back(book.MDIGetActive());
  }
  EXPECT_EQ(std::set(chosen.begin(), chosen.end()).size(), 3U);
  EXPECT_TRUE(std::equal(chosen.begin(), chosen.begin() + 3, chosen.begin() + 3));
}

TEST(Workbook, ABarHoldsTabbedViews) {
  BookDesk desk;
  Book& book = desk.openBook();
  CWnd* const folders = book.tabs.AddTab(RUNTIME_CLASS(CTreeView), "Folders");
  CWnd* const people = book.tabs.AddTab(RUNTIME_CLASS(CListView), "People");
  ASSERT_TRUE(folders && people);
  CWnd* active = nullptr;
  EXPECT_FALSE(book.tabs.GetActiveTab(active)) << "none until one is chosen";
  book.tabs.ActivateTab(people);
  CRect inside;
  book.side.GetInsideRect(inside);
  book.tabs.MoveWindow(inside);
  desk.idle();
  savePicture(book, "tabs");
  EXPECT_TRUE(people->IsWindowVisible());
  EXPECT_FALSE(folders->IsWindowVisible());

  CRect area;
  book.tabs.GetClientRect(area);
  // The centre of this rectangle is 15 pixels from the left and 11 above the bottom, on the first
  // tab, "Folders".
  test::click(centerOf(book.tabs, CRect(5, area.bottom - 16, 25, area.bottom - 6)));
  desk.idle();
  EXPECT_TRUE(book.tabs.GetActiveTab(active));
  EXPECT_EQ(active, folders);
  book.tabs.RemoveTab(folders);
  EXPECT_TRUE(book.tabs.GetActiveTab(active));
  EXPECT_EQ(active, people);
  // RemoveTab takes the view out of the tabs but leaves its window alive, so the window is
  // destroyed here.
  folders->DestroyWindow();

  // The bar is as wide as its edge is pulled, also the next time.
  CRect side;
  book.side.GetWindowRect(side);
  // The edge is seized 2 pixels inside and let go 48 outside, which is 50 in all: 180 + 50 = 230.
  test::moveMouse(CPoint(side.right - 2, side.CenterPoint().y));
  test::pressMouse();
  test::moveMouse(CPoint(side.right + 48, side.CenterPoint().y));
  test::releaseMouse();
  desk.idle();
  book.side.GetWindowRect(side);
  EXPECT_EQ(side.Width(), 230);
  book.SaveBarState("Bars");
  // Size and visibility are both changed after saving, so that LoadBarState has something to bring
  // back.
  book.side.SetDockedSize(CSize(100, 100));
  book.ShowControlBar(&book.side, FALSE, FALSE);
  book.LoadBarState("Bars");
  desk.idle();
  book.side.GetWindowRect(side);
  EXPECT_TRUE(book.side.IsWindowVisible());
  EXPECT_EQ(side.Width(), 230);
}
