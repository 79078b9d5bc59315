/*
 * Creates a CListViewEx in a bare popup window and checks on screen pixels that a selected row is
 * highlighted past its last column. The rows go in and are selected through the list control, the
 * shell's idle loop lets the painting happen, and colorBehind then reads the result back from a
 * screenshot. Moving the selection and reading again shows that the old row is repainted as well.
 */
#include "suite/postview/widgets/list_view_ex.h"

#include "tests/suite/postview/mail_shell.h"

TEST(ListViewEx, HighlightsASelectedRowFromEdgeToEdge) {
  MailShell::prepare();
  MailShell shell;
  CWnd window;
  window.CreateEx(0, "#32770", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
  auto& view = *dynamic_cast<CListView*>(RUNTIME_CLASS(CListViewEx)->CreateObject());
  ASSERT_TRUE(view.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 200), &window, 1));
  CListCtrl& list = view.GetListCtrl();
  list.InsertColumn(0, "From", LVCFMT_LEFT, 90);
  list.InsertColumn(1, "Size", LVCFMT_RIGHT, 60);
  for (int row = 0; row < 3; ++row) {
    list.InsertItem(row, "A name that is longer than its column");
    list.SetItemText(row, 1, "12 KB");
  }
  view.SetFocus();
  list.SetItemState(1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  shell.idle();
  savePicture(window.m_hWnd, "list-view-ex");
  // The columns end at 90 + 60 = 150, so x = 290 lies right of them but still inside the 300 wide
  // view: the pixel is background, not text.
  const auto colorBehind = [&](int row) {
    CRect area;
    list.GetItemRect(row, area, LVIR_BOUNDS);
    const QRgb pixel = platform::test::screenshot(view.m_hWnd).pixel(290, area.CenterPoint().y);
    return RGB(qRed(pixel), qGreen(pixel), qBlue(pixel));
  };
  EXPECT_EQ(colorBehind(0), GetSysColor(COLOR_WINDOW));
  EXPECT_EQ(colorBehind(1), GetSysColor(COLOR_HIGHLIGHT));
  list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
  list.SetItemState(1, 0, LVIS_SELECTED);
  shell.idle();
  EXPECT_EQ(colorBehind(0), GetSysColor(COLOR_HIGHLIGHT));
  EXPECT_EQ(colorBehind(1), GetSysColor(COLOR_WINDOW));
  window.DestroyWindow();
}
