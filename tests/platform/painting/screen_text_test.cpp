// Letters as people see them: with soft edges, and in the dots of a host that scales its screen.
#include "platform/windows/painting/surface.h"
#include "tests/platform/painting/picture.h"

using namespace platform;

namespace {

class ScreenText : public testing::Test {
 protected:
  // Both settings outlive a test and reach beyond one context, so they are put back even after a
  // failed check; tests elsewhere count on crisp text.
  ~ScreenText() override {
    smoothText(false);
    setDotsPerPixel(1);
  }
};

int colorsOf(const Picture& picture) {
  // A set keeps each colour once: crisp black text on white gives 2, while soft edges add shades
  // between.
  std::set<COLORREF> colors;
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) colors.insert(GetPixel(picture.context, x, y));
  return static_cast<int>(colors.size());
}

// Pixels whose dots aren't all alike.
int refinedPixels(const QImage& fine) {
  // Two dots in each direction make one pixel, so the steps are 2, and a block counts once however
  // many of its dots differ. A last odd row or column is left out.
  int count = 0;
  for (int y = 0; y + 1 < fine.height(); y += 2)
    for (int x = 0; x + 1 < fine.width(); x += 2) {
      const QRgb first = fine.pixel(x, y);
      count += fine.pixel(x + 1, y) != first || fine.pixel(x, y + 1) != first ||
               fine.pixel(x + 1, y + 1) != first;
    }
  return count;
}

TEST_F(ScreenText, HasSoftEdgesAndTheSameMeasures) {
  const Picture crisp(100, 20), soft(100, 20);
  SIZE before{}, after{};
  for (const Picture* const page : {&crisp, &soft}) {
    // Both pages get the same calls and differ in this setting alone. The widths must agree, or a
    // layout would shift when smoothing is switched on.
    smoothText(page == &soft);
    page->fill(RGB(255, 255, 255));
    SelectObject(page->context, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(page->context, TRANSPARENT);
    TextOut(page->context, 2, 2, "Send Mail", 9);
    GetTextExtentPoint32(page->context, "Send Mail", 9, page == &soft ? &after : &before);
  }
  EXPECT_EQ(colorsOf(crisp), 2);
  EXPECT_GT(colorsOf(soft), 10);
  EXPECT_EQ(before.cx, after.cx);
}

// How many strokes stand on the line.
int feetOf(const std::string& text) {
  const Picture page(100, 20);
  page.fill(RGB(255, 255, 255));
  SelectObject(page.context, GetStockObject(DEFAULT_GUI_FONT));
  TextOut(page.context, 2, 2, text.c_str(), static_cast<int>(text.size()));
  // Half dark is the limit, so the pale edge of a smoothed stroke doesn't count as a stroke of its
  // own.
  const auto isDark = [&](int x, int y) { return GetRValue(GetPixel(page.context, x, y)) < 128; };
  // Searches upwards and stops at the first row with ink. A dark pixel with a light one to its
  // left begins a stroke, so "n" has 2 feet. Letters that reach below the line would be counted at
  // their lowest row instead, so callers should avoid them.
  for (int y = page.height - 1; y > 0; --y) {
    int feet = 0;
    for (int x = 1; x < page.width; ++x) feet += isDark(x, y) && !isDark(x - 1, y);
    if (feet > 0) return feet;
  }
  return 0;
}

// Right of the text's measured width others write, or cut it off.
TEST_F(ScreenText, StaysWithinItsMeasure) {
  smoothText(true);
  for (const std::string word : {"From", "window", "Welcome", "Email", "PM", "how"}) {
    const Picture page(100, 20);
    page.fill(RGB(255, 255, 255));
    SelectObject(page.context, GetStockObject(DEFAULT_GUI_FONT));
    TextOut(page.context, 0, 2, word.c_str(), static_cast<int>(word.size()));
    SIZE size{};
    GetTextExtentPoint32(page.context, word.c_str(), static_cast<int>(word.size()), &size);
    // The text starts at 0, so column size.cx is the first one beyond its measure. It has to stay
    // nearly white from top to bottom.
    for (int y = 0; y < page.height; ++y)
      EXPECT_GT(GetRValue(GetPixel(page.context, size.cx, y)), 200) << word;
  }
}

TEST_F(ScreenText, ShowsTheColonBehindAWideLetter) {
  smoothText(true);
  // The colon's lower dot stands on the line and adds one foot; if it ran into the letter before
  // it, the count wouldn't rise.
  for (const std::string answer : {"RE", "FW", "AW", "SV"})
    EXPECT_EQ(feetOf(answer + ":"), feetOf(answer) + 1) << answer;
}

TEST_F(ScreenText, KeepsLettersApart) {
  smoothText(true);
  // Feet in "will": two for w and one for each of the other three letters, 5 in all. Letters that
  // touch would give fewer.
  const std::pair<std::string, int> words[] = {{"will", 5}, {"EEE", 3}, {"PPP", 3}, {"nnn", 6}};
  for (const auto& [word, strokes] : words) EXPECT_EQ(feetOf(word), strokes) << word;
}

TEST_F(ScreenText, ShowsTheBracketsOfAPagesSource) {
  smoothText(true);
  for (const int height : {10, 11, 12, 13, 15}) {
    const Picture page(20, 30);
    page.fill(RGB(255, 255, 255));
    const HFONT font =
        CreateFont(-height, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, 0, "Courier New");
    SelectObject(page.context, font);
    TextOut(page.context, 2, 2, "<", 1);
    // Adds up darkness, so 255 is one fully black pixel and grey ones count in part.
    int ink = 0;
    for (int y = 0; y < page.height; ++y)
      for (int x = 0; x < page.width; ++x) ink += 255 - GetRValue(GetPixel(page.context, x, y));
    // At height 12 the limit is 144 / 8 = 18 black pixels, so the bracket must stay thin strokes
    // and not become a blot.
    EXPECT_LT(ink / 255, height * height / 8) << height;
    DeleteObject(font);
  }
}

TEST_F(ScreenText, IsWrittenInTheScreensDotsAlsoByWayOfABitmap) {
  // Set before either context is made, since both are expected to hold two dots for each pixel.
  setDotsPerPixel(2);
  const auto surface = std::make_shared<Surface>();
  surface->image = QImage(100, 40, QImage::Format_RGB32);
  // The same area as the image in dots: twice as wide and twice as high.
  surface->fine = QImage(200, 80, QImage::Format_RGB32);
  DrawingTarget target;
  target.surface = surface;
  target.visible = QRegion(0, 0, 100, 40);
  const HDC window = createWindowContext(target);
  const Picture memory(100, 20);
  for (const HDC context : {window, memory.context}) {
    const RECT all{0, 0, 100, 40};
    FillRect(context, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
    SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(context, TRANSPARENT);
    TextOut(context, 2, 2, "Send Mail", 9);
  }
  const int direct = refinedPixels(surface->fine);
  EXPECT_GT(direct, 30);
  // Pixel row 20 is dot row 40. The copy must therefore make the lower half of the fine image
  // equal to the upper half, which was written directly, dot for dot.
  BitBlt(window, 0, 20, 100, 20, memory.context, 0, 0, SRCCOPY);
  EXPECT_EQ(surface->fine.copy(0, 0, 200, 40), surface->fine.copy(0, 40, 200, 40));

  // What is painted over the letters is there in all dots; inverting twice brings them back.
  const QImage written = surface->fine.copy();
  const RECT line{0, 0, 100, 20};
  InvertRect(window, &line);
  EXPECT_NE(surface->fine, written);
  InvertRect(window, &line);
  EXPECT_EQ(surface->fine, written);
  FillRect(window, &line, HBRUSH(GetStockObject(GRAY_BRUSH)));
  // The grey fill evens out the upper half. What remains are the letters copied into the lower
  // half, as many refined pixels as were counted before the copy.
  EXPECT_EQ(refinedPixels(surface->fine), direct);
  // Unlike a Picture, this context doesn't clean up after itself.
  deleteWindowContext(window);
}

}  // namespace
