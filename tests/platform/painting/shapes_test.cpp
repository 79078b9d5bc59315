/*
 * Lines, rectangles, ellipses, fills, edges and hatches are painted on pictures a few pixels wide,
 * and the results are mostly compared as rows of letters. What is checked above all is which
 * pixels belong to a shape and which just miss it. Contexts begin with a black pen, a white brush
 * and a white background colour, so a test selects just what has to differ.
 */
#include "tests/platform/painting/picture.h"

namespace {

TEST(Shapes, ALineLeavesOutItsLastPoint) {
  const Picture target({"......", "......", "......"});
  MoveToEx(target.context, 0, 0, nullptr);
  LineTo(target.context, 3, 0);
  LineTo(target.context, 3, 2);
  LineTo(target.context, 0, 2);
  // Each line starts on the point the one before left out, so the corners (3, 0) and (3, 2) are
  // painted. The very last point, (0, 2), stays white.
  EXPECT_EQ(target.rows(), (Rows{"####..", "...#..", ".###.."}));
  // So a polyline drawn with "invert" inverts each pixel once.
  const Picture inverted({"......", "......", "......"});
  SetROP2(inverted.context, R2_NOT);
  // The figure ends where it began. If the last point were painted too, (0, 0) would be inverted
  // twice and be white again.
  const POINT corners[] = {{0, 0}, {3, 0}, {3, 2}, {0, 2}, {0, 0}};
  Polyline(inverted.context, corners, 5);
  EXPECT_EQ(inverted.rows(), (Rows{"####..", "#..#..", "####.."}));
}

TEST(Shapes, RectanglesEndBeforeTheirRightAndBottomEdge) {
  const Picture target({"......", "......", "......", "......"});
  const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
  SelectObject(target.context, red);
  Rectangle(target.context, 0, 0, 5, 3);
  EXPECT_EQ(target.rows(), (Rows{"#####.", "#rrr#.", "#####.", "......"}));

  target.fill(RGB(255, 255, 255));
  SelectObject(target.context, GetStockObject(NULL_PEN));
  Rectangle(target.context, 0, 0, 5, 3);  // without a pen one pixel less
  EXPECT_EQ(target.rows(), (Rows{"rrrr..", "rrrr..", "......", "......"}));

  target.fill(RGB(255, 255, 255));
  SelectObject(target.context, GetStockObject(BLACK_PEN));
  SelectObject(target.context, GetStockObject(NULL_BRUSH));
  Rectangle(target.context, 0, 0, 5, 3);
  const RECT frame{3, 1, 6, 4};
  // FrameRect paints a line one pixel wide with the brush and ignores the pen. It covers columns 3
  // to 5 and rows 1 to 3, and leaves the black pixel at (4, 2) inside it.
  FrameRect(target.context, &frame, red);
  EXPECT_EQ(target.rows(), (Rows{"#####.", "#..rrr", "###r#r", "...rrr"}));
  DeleteObject(red);
}

TEST(Shapes, EllipsesAreClosedAndEven) {
  const Picture target(Rows(7, "........."));
  const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
  SelectObject(target.context, red);
  Ellipse(target.context, 0, 0, 9, 7);
  const Rows rows = target.rows();
  for (std::size_t y = 0; y < 7; ++y) {
    // Each row must equal its mirror image from the other half and read the same backwards, so an
    // outline that is off by one pixel fails.
    EXPECT_EQ(rows[y], rows[6 - y]);
    EXPECT_EQ(rows[y], std::string(rows[y].rbegin(), rows[y].rend()));
  }
  // The middle row spans the full width with outline at both ends, while the top row is outline
  // without any filling.
  EXPECT_EQ(rows[3], "#rrrrrrr#");
  EXPECT_EQ(rows[0].find('r'), std::string::npos);
  DeleteObject(red);
}

TEST(Shapes, AFocusRectangleDrawnTwiceIsGone) {
  const Picture target({"rrrrr", "rrrrr", "rrrrr", "rrrrr"});
  const Rows before = target.rows();
  const RECT rect{0, 0, 5, 4};
  DrawFocusRect(target.context, &rect);
  // The frame of 5 by 4 has 14 pixels, of which 7 are inverted: 20 - 7 = 13 stay red. Inverting
  // the same 7 again restores the picture.
  EXPECT_EQ(target.count(RGB(255, 0, 0)), 13);  // 6 inside and every second one of the frame
  DrawFocusRect(target.context, &rect);
  EXPECT_EQ(target.rows(), before);
}

TEST(Shapes, FillsStopAtABorder) {
  const Picture target({"..#..", "..#..", "..#.."});
  const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
  SelectObject(target.context, red);
  // Spreads over joined pixels of the colour given, here white, so the black column keeps it on
  // the left.
  ExtFloodFill(target.context, 0, 0, RGB(255, 255, 255), FLOODFILLSURFACE);
  EXPECT_EQ(target.rows(), (Rows{"rr#..", "rr#..", "rr#.."}));
  // Here the colour names the border instead: the fill covers whatever it meets until it reaches
  // black.
  FloodFill(target.context, 4, 2, RGB(0, 0, 0));
  EXPECT_EQ(target.rows(), (Rows{"rr#rr", "rr#rr", "rr#rr"}));
  DeleteObject(red);
}

TEST(Shapes, ARaisedEdgeIsALineWithLightInside) {
  const Picture target(4, 4);
  // Magenta shows up if a pixel of the edge is missed.
  target.fill(RGB(255, 0, 255));
  RECT rect{0, 0, 4, 4};
  // The edge is two lines thick, at 0 and 3 outside and at 1 and 2 inside. BF_ADJUST moves each
  // side in by 2, so nothing is left of the 4 by 4 rectangle.
  DrawEdge(target.context, &rect, EDGE_RAISED, BF_RECT | BF_ADJUST);
  EXPECT_EQ(rect.left, 2);
  EXPECT_EQ(rect.bottom, 2);
  EXPECT_EQ(GetPixel(target.context, 0, 0), GetSysColor(COLOR_BTNSHADOW));
  EXPECT_EQ(GetPixel(target.context, 1, 1), GetSysColor(COLOR_BTNHIGHLIGHT));
  EXPECT_EQ(GetPixel(target.context, 2, 2), GetSysColor(COLOR_BTNFACE));
  EXPECT_EQ(GetPixel(target.context, 3, 0), GetSysColor(COLOR_BTNSHADOW));
}

TEST(Shapes, HatchesKeepTheTargetWhenTransparent) {
  const Picture target({"gggggggg", "gggggggg", "gggggggg", "gggggggg"});
  const HBRUSH hatch = CreateHatchBrush(HS_HORIZONTAL, RGB(255, 0, 0));
  const RECT all{0, 0, 8, 4};
  SetBkMode(target.context, TRANSPARENT);
  FillRect(target.context, &all, hatch);
  EXPECT_EQ(target.rows(), (Rows{"gggggggg", "gggggggg", "gggggggg", "rrrrrrrr"}));
  // The gaps between hatch lines now take the background colour, white by default, and the green
  // is covered.
  SetBkMode(target.context, OPAQUE);
  FillRect(target.context, &all, hatch);
  EXPECT_EQ(target.rows(), (Rows{"........", "........", "........", "rrrrrrrr"}));
  DeleteObject(hatch);
}

}  // namespace
