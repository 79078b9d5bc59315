// Rebars: rows of bands around other windows.
#include "tests/platform/controls/common.h"

// Puts child windows into the bands of a rebar and checks rows, heights, lookup by id and the
// width a child gets. The first test gives each band its own row and then hides one; the second
// changes the smallest width of a fixed band and reads the size of its child. Bands are addressed
// by index, and RB_IDTOINDEX leads from an id to it.
TEST(Rebar, BandsBreakIntoRowsHideAndAreFoundByNumber) {
  Board bar(REBARCLASSNAME, CCS_NODIVIDER | CCS_NOPARENTALIGN, {400, 20});
  for (const UINT id : {59392u, 59393u}) {
    REBARBANDINFO band{};
    band.cbSize = sizeof band;
    band.fMask = RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_ID | RBBIM_STYLE;
    // RBBS_BREAK starts a new row for each band, so two bands of 24 pixels make a height of 48.
    band.fStyle = RBBS_GRIPPERALWAYS | RBBS_BREAK;
    band.hwndChild = CreateWindowEx(0, "Edit", "", WS_CHILD | WS_VISIBLE, 0, 0, 10, 10, bar.control,
                                    nullptr, nullptr, nullptr);
    band.cxMinChild = 100;
    band.cyMinChild = 24;
    band.wID = id;
    EXPECT_TRUE(bar.send(RB_INSERTBAND, static_cast<WPARAM>(-1), &band));
  }
  EXPECT_EQ(2, bar.send(RB_GETROWCOUNT));
  EXPECT_EQ(48, bar.send(RB_GETBARHEIGHT));
  RECT area;
  GetClientRect(bar.control, &area);
  EXPECT_EQ(48, area.bottom);
  EXPECT_EQ(1, bar.send(RB_IDTOINDEX, 59393));
  EXPECT_EQ(-1, bar.send(RB_IDTOINDEX, 1));
  EXPECT_TRUE(bar.send(RB_SHOWBAND, 0, FALSE));
  EXPECT_EQ(24, bar.send(RB_GETBARHEIGHT));
  // The height changed with each of the two insertions and once more with the hiding.
  EXPECT_EQ(3, bar.told(RBN_HEIGHTCHANGE));
}

// A film beside a tool bar, which comes in several sizes.
TEST(Rebar, AFixedBandIsAsWideAsItsChildHasToBe) {
  Board bar(REBARCLASSNAME, CCS_NODIVIDER | CCS_NOPARENTALIGN | RBS_BANDBORDERS, {400, 20});
  // After the loop this is the child of band 1, the one with the fixed size.
  HWND child;
  for (const UINT style : {RBBS_GRIPPERALWAYS, RBBS_FIXEDSIZE}) {
    REBARBANDINFO band{};
    band.cbSize = sizeof band;
    band.fMask = RBBIM_CHILD | RBBIM_SIZE | RBBIM_STYLE;
    band.fStyle = style;
    band.cx = 50;
    band.hwndChild = child = CreateWindowEx(0, "Static", "", WS_CHILD | WS_VISIBLE, 0, 0, 10, 10,
                                            bar.control, nullptr, nullptr, nullptr);
    EXPECT_TRUE(bar.send(RB_INSERTBAND, static_cast<WPARAM>(-1), &band));
  }
  // Tries growing as well as shrinking. The child has to follow cxMinChild both times and not the
  // 50 that the band was inserted with.
  for (const int width : {40, 22}) {
    REBARBANDINFO band{};
    band.cbSize = sizeof band;
    band.fMask = RBBIM_CHILDSIZE;
    band.cxMinChild = static_cast<UINT>(width);
    band.cyMinChild = 20;
    EXPECT_TRUE(bar.send(RB_SETBANDINFO, 1, &band));
    RECT area;
    GetClientRect(child, &area);
    EXPECT_EQ(width, area.right);
  }
}
