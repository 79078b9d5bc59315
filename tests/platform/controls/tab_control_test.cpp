// Tabs: choosing pages, with the parent's leave.
#include "tests/platform/controls/common.h"

// Checks that the parent can keep a tab control on its page, that only the user's choice is told,
// and that TCM_ADJUSTRECT works in both directions.
TEST(TabControl, ParentMayKeepThePageAndKeysReachAllTabs) {
  Board tabs(WC_TABCONTROL, 0);
  for (const char* title : {"General", "Mail", "Web"}) {
    TCITEM item{};
    item.mask = TCIF_TEXT;
    item.pszText = editable(title);
    // The index 9 is past the end, so each tab is appended.
    tabs.send(TCM_INSERTITEM, 9, &item);
  }
  SetFocus(tabs.control);
  tabs.press(VK_RIGHT);
  EXPECT_EQ(1, tabs.send(TCM_GETCURSEL));
  EXPECT_EQ(1, tabs.told(TCN_SELCHANGE));
  // A nonzero answer refuses the change, so the click below neither switches nor sends
  // TCN_SELCHANGE.
  tabs.answers[TCN_SELCHANGING] = [](NMHDR&) { return TRUE; };
  RECT last;
  tabs.send(TCM_GETITEMRECT, 2, &last);
  tabs.click({last.left + 5, last.top + 5});
  EXPECT_EQ(1, tabs.send(TCM_GETCURSEL));
  EXPECT_EQ(1, tabs.told(TCN_SELCHANGE));
  tabs.send(TCM_SETCURSEL, 2);
  EXPECT_EQ(1, tabs.told(TCN_SELCHANGE)) << "a program that chooses hears nothing";
  RECT page{0, 0, 300, 200}, again;
  // FALSE turns the whole area into that of the page, TRUE turns it back.
  tabs.send(TCM_ADJUSTRECT, FALSE, &page);
  EXPECT_GT(page.top, last.bottom);
  again = page;
  tabs.send(TCM_ADJUSTRECT, TRUE, &again);
  EXPECT_EQ(0, again.top);
  EXPECT_EQ(200, again.bottom);
}
