/*
 * Regions are combined, moved and used as clips, and rectangle arithmetic is checked at its edges.
 * expectBox compares a region's kind and bounding box; where a box says too little, the tests ask
 * for single points or look at painted pixels. Right and bottom edges are outside throughout,
 * which the expected numbers rely on.
 */
#include "tests/platform/painting/picture.h"

namespace {

void expectBox(HRGN region, int kind, const RECT& expected) {
  RECT box{};
  EXPECT_EQ(GetRgnBox(region, &box), kind);
  EXPECT_TRUE(EqualRect(&box, &expected))
      << box.left << ' ' << box.top << ' ' << box.right << ' ' << box.bottom;
}

TEST(Regions, CombineInEveryWay) {
  const HRGN a = CreateRectRgn(0, 0, 4, 4);
  const HRGN b = CreateRectRgn(2, 0, 6, 4);
  // CombineRgn writes into a region that already exists, so an empty one is made first and reused
  // for each result.
  const HRGN result = CreateRectRgn(0, 0, 0, 0);
  EXPECT_EQ(CombineRgn(result, a, b, RGN_AND), SIMPLEREGION);
  expectBox(result, SIMPLEREGION, {2, 0, 4, 4});
  EXPECT_EQ(CombineRgn(result, a, b, RGN_OR), SIMPLEREGION);
  expectBox(result, SIMPLEREGION, {0, 0, 6, 4});
  EXPECT_EQ(CombineRgn(result, a, b, RGN_DIFF), SIMPLEREGION);
  expectBox(result, SIMPLEREGION, {0, 0, 2, 4});
  // XOR leaves columns 0 to 1 and 4 to 5. The box would span both, so the gap between them is
  // asked for separately.
  EXPECT_EQ(CombineRgn(result, a, b, RGN_XOR), COMPLEXREGION);
  const RECT gap{2, 1, 4, 3};
  EXPECT_FALSE(RectInRegion(result, &gap));
  EXPECT_TRUE(PtInRegion(result, 5, 3));
  EXPECT_EQ(CombineRgn(result, a, a, RGN_DIFF), NULLREGION);
  EXPECT_EQ(OffsetRgn(a, 10, -1), SIMPLEREGION);
  expectBox(a, SIMPLEREGION, {10, -1, 14, 3});
  DeleteObject(b);
  // b is already deleted, and a dead handle must give ERROR instead of a region.
  EXPECT_EQ(CombineRgn(result, a, b, RGN_OR), ERROR);
  DeleteObject(a);
  DeleteObject(result);
}

TEST(Regions, ClipWhatIsPainted) {
  const Picture target({".....", ".....", "....."});
  const HRGN region = CreateRectRgn(1, 0, 4, 3);
  EXPECT_EQ(SelectClipRgn(target.context, region), SIMPLEREGION);
  DeleteObject(region);  // the context has a copy
  EXPECT_EQ(ExcludeClipRect(target.context, 2, 1, 3, 2), COMPLEXREGION);
  target.fill(RGB(0, 0, 0));
  // Clipping has to go before the pixels are read: GetPixel gives CLR_INVALID outside the clip
  // region.
  SelectClipRgn(target.context, {});
  EXPECT_EQ(target.rows(), (Rows{".###.", ".#.#.", ".###."}));

  const RECT outside{10, 0, 20, 3};
  EXPECT_FALSE(RectVisible(target.context, &outside));
  // The target is 5 columns wide, so nothing is left of a clip that starts at 10, and SetPixel
  // then reports failure.
  EXPECT_EQ(IntersectClipRect(target.context, 10, 0, 20, 3), NULLREGION);
  EXPECT_EQ(SetPixel(target.context, 0, 0, 0), CLR_INVALID);
}

TEST(Regions, RectanglesAreComparedAsDocumented) {
  const RECT a{0, 0, 10, 10};
  const RECT b{5, 5, 15, 15};
  const RECT empty{3, 3, 3, 9};
  RECT result;
  EXPECT_TRUE(IntersectRect(&result, &a, &b));
  EXPECT_EQ(result.left, 5);
  EXPECT_FALSE(IntersectRect(&result, &a, &empty));
  // A failed intersection also clears the result, so the 10 from before is gone.
  EXPECT_EQ(result.right, 0);
  // An empty rectangle adds nothing to a union, although its corner coordinates aren't zero.
  EXPECT_TRUE(UnionRect(&result, &a, &empty));
  EXPECT_TRUE(EqualRect(&result, &a));
  EXPECT_TRUE(SubtractRect(&result, &a, &b));  // a corner can't be taken away
  EXPECT_TRUE(EqualRect(&result, &a));
  EXPECT_TRUE(PtInRect(&a, {0, 9}));
  EXPECT_FALSE(PtInRect(&a, {0, 10}));
}

}  // namespace
