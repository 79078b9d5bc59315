// A person without a mouse goes through all controls, and sees on each where the keyboard is.
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Fills the controls of all four pages. The ids differ from page to page, and those that a page
// lacks are passed over.
class Page : public CPropertyPage {
 public:
  explicit Page(UINT id) : CPropertyPage(id) {}

 protected:
  BOOL OnInitDialog() override {
    CPropertyPage::OnInitDialog();
    for (const int id : {103, 105, 108, 109, 112}) CheckDlgButton(id, BST_CHECKED);
    CheckDlgButton(106, BST_INDETERMINATE);
    for (const auto& [id, text] :
         {std::pair(200, "Anna Berger"),
          {201, "secret"},
          {202, "anna@quorvanta.net"},
          {203, "not now"},
          {204,
           "Dear Ben,\r\n\r\nwe are back home. The mountains were "
           "lovely, and the trains on time.\r\n\r\nYours, Anna"},
          {205, "A line that is longer than the field which shows it\r\n2"},
          {206, "Vienna"},
          {406, "42"}})
      if (GetDlgItem(id)) SetDlgItemText(id, text);
    // The names are in alphabetical order, so the indexes used below mean the same city whether or
    // not a list sorts.
    for (const char* city : {"Amsterdam", "Berlin", "Copenhagen", "Dublin", "Lisbon", "Paris"}) {
      const auto text = reinterpret_cast<LPARAM>(city);
      for (const int id : {300, 301, 302}) SendDlgItemMessage(id, LB_ADDSTRING, 0, text);
      for (const int id : {206, 207, 208}) SendDlgItemMessage(id, CB_ADDSTRING, 0, text);
    }
    // LB_SETCURSEL is for lists with a single selection. List 301 takes several and gets a range
    // instead: 1 to 3 is Berlin to Dublin.
    for (const int id : {300, 302}) SendDlgItemMessage(id, LB_SETCURSEL, 1, 0);
    SendDlgItemMessage(301, LB_SELITEMRANGE, TRUE, MAKELPARAM(1, 3));
    for (const int id : {207, 208}) SendDlgItemMessage(id, CB_SETCURSEL, 2, 0);
    SendDlgItemMessage(209, IPM_SETADDRESS, 0, MAKEIPADDRESS(192, 168, 0, 1));
    for (const int id : {400, 401}) SendDlgItemMessage(id, TBM_SETPOS, TRUE, 40);
    for (const int id : {402, 403}) SendDlgItemMessage(id, PBM_SETPOS, 60, 0);
    if (GetDlgItem(303)) fillLists();
    return TRUE;
  }

 private:
  void fillLists() {
    // Arrays instead of literals, because pszText points to characters that aren't const.
    char name[] = "Name", size[] = "Size", letter[] = "Letter from Ben";
    LVCOLUMN column{};
    column.mask = LVCF_TEXT | LVCF_WIDTH;
    // Each column goes in at index 0 and pushes the earlier one to the right. So Size is inserted
    // first, and Name ends up in front of it.
    for (char* const title : {size, name}) {
      column.pszText = title;
      column.cx = title == name ? 120 : 60;
      SendDlgItemMessage(303, LVM_INSERTCOLUMN, 0, reinterpret_cast<LPARAM>(&column));
    }
    for (int i = 0; i < 4; ++i) {
      LVITEM item{};
      item.mask = LVIF_TEXT;
      item.pszText = letter;
      SendDlgItemMessage(303, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
      TVINSERTSTRUCT node{};
      node.hInsertAfter = TVI_LAST;
      node.item.mask = TVIF_TEXT;
      node.item.pszText = letter;
      SendDlgItemMessage(304, TVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&node));
    }
  }
};

// As the sheet's own loop does, which knows its keys.
void pumpSheet() {
  // PeekMessage only looks, and AfxPumpMessage takes the message out and offers it to
  // PreTranslateMessage, where the sheet handles Tab and Ctrl+Tab. Plain dispatching would leave
  // these keys to the control.
  MSG message;
  while (PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) AfxPumpMessage();
}

// All that the Tab key has to reach.
std::set<int> tabStopsOf(HWND page) {
  std::set<int> stops;
  // Looks at direct children only, which is why the test climbs from the focus up to a child of
  // the page before it compares.
  for (HWND child = GetWindow(page, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    const auto style = static_cast<DWORD>(GetWindowLong(child, GWL_STYLE));
    if ((style & WS_TABSTOP) && !(style & WS_DISABLED)) stops.insert(GetDlgCtrlID(child));
  }
  return stops;
}

}  // namespace

TEST(Gallery, EveryControlIsReachedAndMarkedByTheKeyboard) {
  Page buttons(10), texts(20), lists(30), ranges(40);
  CPropertySheet sheet("Gallery");
  for (Page* page : {&buttons, &texts, &lists, &ranges}) sheet.AddPage(page);
  // Set up before DoModal(), which returns only when the sheet is closed. The Escape at the end of
  // this function closes it.
  answer("Gallery", [&](HWND window) {
    for (int number = 0; number < 4; ++number) {
      pumpSheet();
      savePicture(window, "gallery-" + std::to_string(number));
      const HWND page = sheet.GetActivePage()->m_hWnd;
      std::set<int> reached;
      // The presses must suffice for all stops of a page and the sheet's own buttons, or a stop
      // would be missing from the set.
      for (int i = 0; i < 30; ++i) {
        const QImage before = screenshot(window);
        pressKey(VK_TAB);
        pumpSheet();
        // The focus may be in an inner window, such as the edit field of a combo box, so the loop
        // climbs to the page's own child. The sheet's buttons lie outside the page and end at the
        // sheet's window or at null: they are skipped.
        HWND focus = GetFocus();
        while (focus && GetParent(focus) != page && focus != window) focus = GetParent(focus);
        if (!focus || focus == window) continue;
        reached.insert(GetDlgCtrlID(focus));
        EXPECT_TRUE(before != screenshot(window)) << "nothing marks " << GetDlgCtrlID(focus);
      }
      // Equal sets mean that no stop was missed and that Tab reached nothing without the style.
      EXPECT_EQ(tabStopsOf(page), reached) << "page " << number;
      savePicture(window, "gallery-focus-" + std::to_string(number));
      // Ctrl+Tab turns to the next page for the next round.
      pressKey(VK_TAB, control);
    }
    pressKey(VK_ESCAPE);
  });
  EXPECT_EQ(IDCANCEL, sheet.DoModal());
}

TEST(Gallery, IdleWindowsUseNoProcessorTime) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HWND edit = CreateWindow("Edit", "waiting", WS_CHILD | WS_VISIBLE, 10, 10, 100, 20, window,
                                 nullptr, nullptr, nullptr);
  SetFocus(edit);
  pump();
  // Processor time of all threads of the process in milliseconds: 1 s and 500,000 ns are 1000.5.
  const auto used = [] {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return time.tv_sec * 1000.0 + static_cast<double>(time.tv_nsec) / 1e6;
  };
  // At first the screen still works on showing them.
  double spent = 1000;
  // Measures spans of 200 ms until one costs less than 4 ms, which is 2 percent. The starting
  // value of 1000 only lets the loop begin, and after 100 tries the last result stands.
  for (int tries = 0; tries < 100 && spent >= 4; ++tries) {
    const double before = used();
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
    while (std::chrono::steady_clock::now() < end) {
      // Sleeps until a message comes, so that the waiting itself costs nothing. A window that
      // keeps sending itself messages would show up here.
      MsgWaitForMultipleObjects(0, nullptr, FALSE, 200, QS_ALLINPUT);
      pump();
    }
    spent = used() - before;
  }
  EXPECT_LT(spent, 4) << "milliseconds of 200";
}
