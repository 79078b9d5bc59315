// What controls are drawn from: pictures with states, masks and transparent colours.
#include <QImage>
#include <QPainter>

#include "platform/kernel/files/files.h"
#include "suite/skinframe/skinframe.h"
#include "tests/platform/painting/picture.h"

namespace {

constexpr COLORREF white = RGB(255, 255, 255), black = RGB(0, 0, 0), red = RGB(255, 0, 0),
                   blue = RGB(0, 0, 255), magenta = RGB(255, 0, 255), grey = RGB(128, 128, 128);

// Qt writes to the host's path, while the caller gets the Windows path that the Load functions
// take.
std::string saved(const QImage& image, const std::string& name) {
  const std::string path = "C:\\" + name + ".bmp";
  EXPECT_TRUE(image.save(QString::fromStdString(platform::hostPath(path)), "BMP"));
  return path;
}

// A picture from letters: 'm' magenta, 'r' red, 'b' blue, '.' white, '#' black.
std::string savedRows(const std::vector<std::string>& rows, const std::string& name) {
  // The first row sets the width, so there must be at least one row and none may be shorter than
  // the first.
  QImage image(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()),
               QImage::Format_RGB32);
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) {
      const COLORREF color =
          Picture::colorOf(rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)]);
      // COLORREF and QRgb keep red and blue in opposite places, so the channels are taken apart
      // and put together again.
      image.setPixel(x, y, qRgb(GetRValue(color), GetGValue(color), GetBValue(color)));
    }
  return saved(image, name);
}

// A push button's strip: 100 x 30 cells, each with a black rim on magenta corners and its own
// filling; the texts stand 20 pixels from the left, those of the pressed state two pixels lower.
QImage buttonStrip() {
  // Four cells side by side; the upper 30 rows hold the pictures, the lower 30 the marks for the
  // texts.
  QImage strip(400, 60, QImage::Format_RGB32);
  strip.fill(Qt::magenta);
  QPainter painter(&strip);
  const QColor fillings[] = {Qt::white, Qt::red, Qt::blue, Qt::gray};
  for (int cell = 0; cell < 4; ++cell) {
    // The black starts one pixel in and the filling three, so each cell has one magenta column at
    // either side, then a rim two pixels wide; above and below, the rim is three high.
    painter.fillRect(cell * 100 + 1, 0, 98, 30, Qt::black);
    painter.fillRect(cell * 100 + 3, 3, 94, 24, fillings[cell]);
    const int shift = cell == 1 ? 2 : 0;
    // A line along the top and one down the right side mark the text's place: from x = 20 to 79
    // and, within the lower half, from row 5 to 24.
    painter.fillRect(cell * 100 + 20, 35 + shift, 60, 1, Qt::black);
    painter.fillRect(cell * 100 + 79, 35 + shift, 1, 20, Qt::black);
  }
  return strip;
}

}  // namespace

TEST(ControlPictures, AStripIsCutIntoStatesWithPlacesForTheirTexts) {
  CECtrlImg button;
  ASSERT_EQ(S_OK, button.Load(saved(buttonStrip(), "button").c_str(), CECtrlImg::pushButton, 0));
  // 400 / 4 by 60 / 2.
  EXPECT_EQ(CSize(100, 30), button.GetSize());
  // These are margins, not corners: 20 from the left, 5 from above, 100 - 80 = 20 from the right
  // and 30 - 25 = 5 from below.
  EXPECT_EQ(CRect(20, 5, 20, 5), button.GetTextRect());

  CECtrlImg scroll;
  ASSERT_EQ(S_OK, scroll.Load(saved(QImage(64, 16, QImage::Format_RGB32), "scroll").c_str(),
                              CECtrlImg::tabScrollLeft, 0));
  // This kind has four states as well, 64 / 4, but no lower half for texts, so the full height of
  // 16 counts.
  EXPECT_EQ(CSize(16, 16), scroll.GetSize());

  CECtrlImg missing;
  EXPECT_EQ(E_FAIL, missing.Load("C:\\missing.bmp", CECtrlImg::pushButton, 0));
  // The cast picks the overload that takes a window and a resource number; a resource that isn't
  // there fails like a missing file.
  EXPECT_EQ(E_FAIL, missing.Load(static_cast<CWnd*>(nullptr), 31999, CECtrlImg::pushButton, 0));
}

TEST(ControlPictures, AStateKeepsItsCornersInAnySizeAndLetsTheGroundThrough) {
  CECtrlImg button;
  button.Load(saved(buttonStrip(), "button").c_str(), CECtrlImg::pushButton, 0);
  // The strip's own size, three times that, and a smaller one.
  for (const CSize size : {CSize(100, 30), CSize(300, 90), CSize(70, 22)}) {
    Picture target(size.cx + 20, size.cy + 20);
    target.fill(grey);
    CRect place(CPoint(10, 10), size);
    button.Draw(target.context, place, "", nullptr, 1, FALSE);
    const auto at = [&](int x, int y) { return GetPixel(target.context, x, y); };
    EXPECT_EQ(grey, at(place.left, place.top)) << "the corner is transparent";
    EXPECT_EQ(black, at(place.left + 2, place.top + 2)) << "the rim isn't stretched";
    EXPECT_EQ(red, at(place.left + 3, place.top + 3));
    EXPECT_EQ(red, at(place.CenterPoint().x, place.CenterPoint().y));
    EXPECT_EQ(red, at(place.right - 4, place.bottom - 4));
    // Seen from the right, the distances are those of the cell: column 96 of 100 is still filling
    // and 97 is rim, at each size.
    EXPECT_EQ(black, at(place.right - 3, place.bottom - 3));
    EXPECT_EQ(grey, at(place.right, place.bottom)) << "outside";
  }
}

TEST(ControlPictures, ANarrowControlShowsOnlyCorners) {
  CECtrlImg button;
  button.Load(saved(buttonStrip(), "button").c_str(), CECtrlImg::pushButton, 0);
  Picture target(40, 12);
  target.fill(grey);
  CRect place(0, 0, 40, 12);
  button.Draw(target.context, place, "", nullptr, 2, FALSE);
  EXPECT_EQ(black, GetPixel(target.context, 1, 1));
  // Row 8 of 12 is the fourth from below, like row 26 of the cell's 30, and so the last row of the
  // filling.
  EXPECT_EQ(blue, GetPixel(target.context, 20, 8));

  CECtrlImg unloaded;
  target.fill(grey);
  // Without a picture not even the text is drawn, so all 480 pixels keep their grey.
  unloaded.Draw(target.context, place, "Send", nullptr, 0, TRUE);
  EXPECT_EQ(40 * 12, target.count(grey));
}

TEST(ControlPictures, TheTextOfAPressedButtonMovesWithItsMark) {
  CECtrlImg button;
  button.Load(saved(buttonStrip(), "button").c_str(), CECtrlImg::pushButton, 0);
  // The rows that hold the letters, counted from above.
  const auto firstRow = [&](int state) {
    Picture target(100, 30);
    CRect place(0, 0, 100, 30);
    button.Draw(target.context, place, "Send", nullptr, state, FALSE);
    // The search keeps off the black rim, which would otherwise be taken for a letter. If no text
    // were drawn, both states would give -1 and the comparison would fail.
    for (int y = 4; y < 26; ++y)
      for (int x = 10; x < 90; ++x)
        if (GetPixel(target.context, x, y) == black) return y;
    return -1;
  };
  EXPECT_EQ(firstRow(0) + 2, firstRow(1));
}

TEST(Bitmaps, TheCornersColourIsTransparentUnlessAnotherIsGiven) {
  CEBitmap bitmap;
  ASSERT_TRUE(bitmap.Load(savedRows({"mrm", "bmb"}, "small").c_str()));
  EXPECT_EQ(3, bitmap.GetWidth());
  EXPECT_EQ(2, bitmap.GetHeight());
  Picture target(4, 2);
  target.fill(white);
  CDC& dc = *CDC::FromHandle(target.context);
  // The corner is magenta, so "mrm" leaves just its red pixel and "bmb" its two blue ones. With
  // red given instead, the magenta is drawn and the red pixel stays open.
  bitmap.DrawTransparent(dc, 0, 0, CEBitmap::cornerColor);
  EXPECT_THAT(target.rows(), testing::ElementsAre(".r..", "b.b."));
  target.fill(white);
  bitmap.DrawTransparent(dc, 0, 0, red);
  EXPECT_THAT(target.rows(), testing::ElementsAre("m.m.", "bmb."));
  target.fill(white);
  CPoint place(2, 1);
  // The first two pixels of the lower row, "bm", of which the blue one lands on (2, 1).
  CRect part(0, 1, 2, 2);
  bitmap.DrawTransparent(dc, place, part, CEBitmap::cornerColor);
  EXPECT_THAT(target.rows(), testing::ElementsAre("....", "..b."));
}

TEST(Bitmaps, ADisabledPictureIsEtched) {
  CTransBmp bitmap;
  ASSERT_TRUE(bitmap.Load(savedRows({".....", ".##..", ".##..", "....."}, "shape").c_str()));
  CBitmap disabled;
  // Attached, so that the CBitmap deletes the handle that was created.
  disabled.Attach(bitmap.CreateDisabledBitmap(HBITMAP(bitmap)));
  CDC dc;
  dc.CreateCompatibleDC(nullptr);
  dc.SelectObject(HGDIOBJ(disabled));
  std::vector<std::string> rows;
  for (int y = 0; y < 4; ++y) {
    rows.emplace_back();
    for (int x = 0; x < 5; ++x) {
      const COLORREF color = dc.GetPixel(x, y);
      // Any colour but the three expected ones becomes '?' and so fails the comparison.
      rows.back() += color == GetSysColor(COLOR_3DHILIGHT)  ? 'L'
                     : color == GetSysColor(COLOR_3DSHADOW) ? 'S'
                     : color == GetSysColor(COLOR_3DFACE)   ? '.'
                                                            : '?';
    }
  }
  // The shape's light copy stays in place and its shadow lies one pixel up and to the left; where
  // the two overlap, at (1, 1), the face colour shows.
  EXPECT_THAT(rows, testing::ElementsAre("SS...", "S.L..", ".LL..", "....."));
}

TEST(Bitmaps, ATransparentPictureLiesOnItsGround) {
  CTransBmp bitmap;
  ASSERT_TRUE(bitmap.Load(savedRows({"mr", "bm"}, "pair").c_str()));
  Picture target(4, 4);
  target.fill(white);
  // A size of 0 by 0 means the picture's own size; 4 by 4 below doubles each pixel both ways.
  bitmap.DrawTrans(target.context, 1, 1, 0, 0);
  EXPECT_THAT(target.rows(), testing::ElementsAre("....", "..r.", ".b..", "...."));
  target.fill(white);
  bitmap.DrawTrans(target.context, 0, 0, 4, 4);
  EXPECT_THAT(target.rows(), testing::ElementsAre("..rr", "..rr", "bb..", "bb.."));
}

TEST(Dibs, APictureIsDrawnWholeInPartAndDissolving) {
  CDib dib;
  ASSERT_TRUE(dib.Load(savedRows({"rb", "#m"}, "four").c_str()));
  EXPECT_EQ(CSize(2, 2), dib.GetSize());
  Picture target(4, 4);
  CDC& dc = *CDC::FromHandle(target.context);
  for (const BOOL byService : {TRUE, FALSE}) {
    target.fill(white);
    // Without rectangles the whole picture is drawn at the origin in its own size. The magenta
    // appears too, since no colour is transparent here.
    EXPECT_TRUE(dib.Draw(dc, nullptr, nullptr, byService, nullptr, FALSE));
    EXPECT_THAT(target.rows(), testing::ElementsAre("rb..", "#m..", "....", "...."));
    // The right column, one pixel wide and two high, is stretched to 4 x 4: blue fills the upper
    // half, magenta the lower.
    const CRect place(0, 0, 4, 4), right(1, 0, 2, 2);
    EXPECT_TRUE(dib.Draw(dc, &place, &right, byService, nullptr, FALSE));
    EXPECT_THAT(target.rows(), testing::ElementsAre("bbbb", "bbbb", "mmmm", "mmmm"));
  }
  // Every second pixel.
  const WORD pattern[] = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
  CBitmap grid;
  grid.CreateBitmap(8, 8, 1, 1, pattern);
  CBrush brush(&grid);
  target.fill(white);
  // A brush from a one-bit pattern takes its two colours from the context, so both are set before
  // it is used.
  dc.SetTextColor(black);
  dc.SetBkColor(white);
  EXPECT_TRUE(dib.DissolveBitmap(dc, {0, 0, 4, 4}, &brush));
  // The picture is first stretched to 4 x 4, so its top row would be "rrbb"; the brush lets every
  // second pixel through and the others stay white.
  EXPECT_THAT(target.rows(), testing::ElementsAre("r.b.", ".r.b", "#.m.", ".#.m"));

  CBitmap mask;
  mask.CreateBitmap(2, 2, 1, 1, nullptr);
  EXPECT_FALSE(dib.DrawMasked(dc, &mask)) << "only pictures from a module have their own bits";
  CBitmap none;
  // A bitmap object without a handle has no size.
  EXPECT_EQ(CSize(0, 0), GetBitmapSize(&none));
  EXPECT_EQ(nullptr, CreateJpegFromResource(AfxGetInstanceHandle(), 1));
}
