#include "tests/platform/painting/picture.h"

namespace {

// Each raster code is a truth table: pattern, source and target bits choose one of its own bits.
TEST(Copies, EveryRasterOperationFollowsItsTruthTable) {
  const Picture source(2, 1);
  SetPixel(source.context, 0, 0, RGB(0x0F, 0x33, 0x55));
  const COLORREF pattern = RGB(0x3C, 0xF0, 0x99);
  const COLORREF before = RGB(0xA5, 0x5A, 0xC3);
  const HBRUSH brush = CreateSolidBrush(pattern);
  const Picture target(1, 1);
  SelectObject(target.context, brush);
  for (DWORD code = 0; code < 256; ++code) {
    SetPixel(target.context, 0, 0, before);
    ASSERT_TRUE(BitBlt(target.context, 0, 0, 1, 1, source.context, 0, 0, code << 16));
    COLORREF expected = 0;
    for (int bit = 0; bit < 24; ++bit) {
      const DWORD place =
          (pattern >> bit & 1) << 2 | (RGB(0x0F, 0x33, 0x55) >> bit & 1) << 1 | (before >> bit & 1);
      expected |= (code >> place & 1) << bit;
    }
    EXPECT_EQ(GetPixel(target.context, 0, 0), expected) << "code " << code;
  }
  DeleteObject(brush);
}

TEST(Copies, ADissolveTakesThePictureWhereThePatternIsDark) {
  const WORD bits[] = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
  const HBITMAP pattern = CreateBitmap(8, 8, 1, 1, bits);
  const HBRUSH brush = CreatePatternBrush(pattern);
  const Picture picture({"rrrr", "rrrr"});
  const Picture target({"bbbb", "bbbb"});
  SelectObject(target.context, brush);
  StretchBlt(target.context, 0, 0, 4, 2, picture.context, 0, 0, 4, 2, 0x00AC0744);
  EXPECT_EQ(target.rows(), (Rows{"rbrb", "brbr"}));
  DeleteObject(brush);
  DeleteObject(pattern);
}

TEST(Copies, AColouredPictureBecomesWhiteWhereItHasTheBackgroundColour) {
  const Picture picture({"m.rm", "#mmb"});
  const Picture mask(4, 2, 1);
  SetBkColor(picture.context, RGB(255, 0, 255));
  BitBlt(mask.context, 0, 0, 4, 2, picture.context, 0, 0, SRCCOPY);
  EXPECT_EQ(mask.rows(), (Rows{".##.", "#..#"}));
}

TEST(Copies, AMonochromePictureTakesTheTargetsColours) {
  const Picture mask({".#", "#."}, 1);
  const Picture target(2, 2);
  SetTextColor(target.context, RGB(0, 0, 255));
  SetBkColor(target.context, RGB(255, 0, 0));
  BitBlt(target.context, 0, 0, 2, 2, mask.context, 0, 0, SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"rb", "br"}));
}

// The way all skinned controls are drawn: mask out, then merge.
TEST(Copies, APictureWithATransparentColourLetsTheTargetShow) {
  const Picture picture({"mrm", "rbr", "mrm"});
  const Picture work(3, 3);
  const Picture mask(3, 3, 1);
  const Picture target({"ggg", "ggg", "ggg"});
  BitBlt(work.context, 0, 0, 3, 3, picture.context, 0, 0, SRCCOPY);
  SetBkColor(work.context, GetPixel(picture.context, 0, 0));
  BitBlt(mask.context, 0, 0, 3, 3, work.context, 0, 0, SRCCOPY);
  SetBkColor(work.context, RGB(0, 0, 0));
  SetTextColor(work.context, RGB(255, 255, 255));
  BitBlt(work.context, 0, 0, 3, 3, mask.context, 0, 0, SRCAND);
  BitBlt(target.context, 0, 0, 3, 3, mask.context, 0, 0, SRCAND);
  BitBlt(target.context, 0, 0, 3, 3, work.context, 0, 0, SRCPAINT);
  const Rows expected{"grg", "rbr", "grg"};
  EXPECT_EQ(target.rows(), expected);

  const Picture direct({"ggg", "ggg", "ggg"});
  TransparentBlt(direct.context, 0, 0, 3, 3, picture.context, 0, 0, 3, 3, RGB(255, 0, 255));
  EXPECT_EQ(direct.rows(), expected);
}

TEST(Copies, StretchingTakesTheNearestPixelAndMirrors) {
  const Picture picture({"rgb"});
  const Picture target(6, 1);
  StretchBlt(target.context, 0, 0, 6, 1, picture.context, 0, 0, 3, 1, SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"rrggbb"}));
  StretchBlt(target.context, 0, 0, 3, 1, picture.context, 2, 0, -3, 1, SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"bgrgbb"}));
}

TEST(Copies, OverlapsAndEdgesAreSafe) {
  const Picture picture({"rgbm."});
  BitBlt(picture.context, 1, 0, 4, 1, picture.context, 0, 0, SRCCOPY);
  EXPECT_EQ(picture.rows(), (Rows{"rrgbm"}));
  // What lies outside the source leaves the target as it is.
  const Picture target({"#####"});
  BitBlt(target.context, 0, 0, 5, 1, picture.context, 3, 0, SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"bm###"}));
  BitBlt(target.context, -1000000, -5, 2000000, 10, picture.context, -1000000, -5, SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"rrgbm"}));
}

TEST(Copies, AMaskChoosesBetweenTwoOperations) {
  const Picture mask({".#.#"}, 1);
  const Picture picture({"rrrr"});
  const Picture target({"bbbb"});
  MaskBlt(target.context, 0, 0, 4, 1, picture.context, 0, 0, mask.bitmap, 0, 0,
          0xAA000000 | SRCCOPY);
  EXPECT_EQ(target.rows(), (Rows{"rbrb"}));
}

}  // namespace
