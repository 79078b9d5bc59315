// A module's icons are made by the build, from the list beside its resources.
#include "platform/windows/painting/icons.h"

#include <fstream>

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/modules/resources.h"
#include "platform/windows/controls/avi_clip.h"
#include "platform/windows/painting/image_list.h"
#include "platform/windows/painting/surface.h"
#include "tests/platform/painting/picture.h"
#include "tools/icons/icon_list.h"

namespace {

// With no size and no flags given, LoadImage keeps the size stored in the resource, so the tests
// below can measure it. The caller owns the handle.
HANDLE loadPicture(int id, UINT kind) {
  return LoadImage(GetModuleHandle(nullptr), MAKEINTRESOURCE(id), kind, 0, 0, 0);
}

// Each of the three strips must hold three cells of 19 by 16, with black as the colour of empty
// places. What sets the strips apart is one pixel inside the first cell, whose colour is gathered
// over all three.
TEST(Icons, AStripHasItsCellsItsMaskAndItsStates) {
  std::set<COLORREF> looks;
  for (const int id : {2, 3, 4}) {
    const auto strip = static_cast<HBITMAP>(loadPicture(id, IMAGE_BITMAP));
    BITMAP size{};
    GetObject(strip, sizeof size, &size);
    EXPECT_EQ(3 * 19, size.bmWidth);
    EXPECT_EQ(16, size.bmHeight);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, strip);
    EXPECT_EQ(RGB(0, 0, 0), GetPixel(dc, 0, 0)) << "beside the folder";
    // Columns 19 to 37 are the second cell. One row through its middle stands for the whole cell.
    for (int x = 19; x < 38; ++x) EXPECT_EQ(RGB(0, 0, 0), GetPixel(dc, x, 8)) << "empty cell";
    // The same place in the first and the third cell: column 13, and 2 * 19 + 13 = 51.
    EXPECT_NE(GetPixel(dc, 13, 12), GetPixel(dc, 2 * 19 + 13, 12)) << "the emblem";
    looks.insert(GetPixel(dc, 9, 8));
    // The context goes first, because a bitmap can't be deleted while it is selected into one.
    DeleteDC(dc);
    DeleteObject(strip);
  }
  EXPECT_EQ(3u, looks.size()) << "the states look alike";
}

TEST(Icons, AnIconLetsThroughWhatIsBelow) {
  const auto icon = static_cast<HICON>(loadPicture(1, IMAGE_ICON));
  ASSERT_NE(nullptr, icon);
  const HDC dc = CreateCompatibleDC(nullptr);
  // White ground in 32 bits makes each pixel that the icon leaves alone recognizable: the upper
  // right corner must stay white, while a point in the picture must not.
  const HBITMAP ground = CreateBitmap(32, 32, 1, 32, nullptr);
  SelectObject(dc, ground);
  PatBlt(dc, 0, 0, 32, 32, WHITENESS);
  DrawIconEx(dc, 0, 0, icon, 32, 32, 0, nullptr, DI_NORMAL);
  EXPECT_EQ(RGB(255, 255, 255), GetPixel(dc, 31, 0));
  EXPECT_NE(RGB(255, 255, 255), GetPixel(dc, 16, 20));
}

// Pixels whose dots aren't all alike.
int refinedPixels(const QImage& fine) {
  // Takes the image in blocks of two by two dots, one block for each pixel at two dots per pixel,
  // and compares the upper left dot with its right and lower neighbours. A block counts once at
  // most, so 64 by 64 dots give no more than 1024. Width and height must be even, or the
  // neighbours would lie outside.
  int count = 0;
  for (int y = 0; y < fine.height(); y += 2)
    for (int x = 0; x < fine.width(); x += 2)
      count += fine.pixel(x, y) != fine.pixel(x + 1, y) || fine.pixel(x, y) != fine.pixel(x, y + 1);
  return count;
}

TEST(Icons, AreDrawnInTheDotsOfAScaledScreen) {
  // This setting outlives the test, so the last line puts it back to 1 for those that follow.
  platform::setDotsPerPixel(2);
  const auto surface = std::make_shared<platform::Surface>();
  surface->image = QImage(32, 32, QImage::Format_RGB32);
  // Twice the width and height of the image above, to match the two dots per pixel set before.
  surface->fine = QImage(64, 64, QImage::Format_RGB32);
  platform::DrawingTarget target;
  target.surface = surface;
  target.visible = QRegion(0, 0, 32, 32);
  const HDC window = platform::createWindowContext(target);
  const RECT all{0, 0, 32, 32};
  // Paints everything white before each drawing, so that dots left by the one before can't add to
  // the count. A picture merely doubled in size would give 0, since its blocks are uniform.
  const auto sharpness = [&](const std::function<void()>& draw) {
    FillRect(window, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
    draw();
    return refinedPixels(surface->fine);
  };

  const HIMAGELIST strip =
      ImageList_LoadBitmap(GetModuleHandle(nullptr), MAKEINTRESOURCE(2), 19, 0, RGB(0, 0, 0));
  EXPECT_GT(sharpness([&] { ImageList_Draw(strip, 0, window, 0, 0, ILD_TRANSPARENT); }), 50);
  EXPECT_GT(sharpness([&] { ImageList_Draw(strip, 0, window, 0, 0, ILD_BLEND50); }), 50);
  ImageList_Destroy(strip);
  const auto icon = static_cast<HICON>(loadPicture(1, IMAGE_ICON));
  EXPECT_GT(sharpness([&] { DrawIcon(window, 0, 0, icon); }), 100);
  DestroyIcon(icon);
  platform::deleteWindowContext(window);
  platform::setDotsPerPixel(1);
}

TEST(Icons, AFilmBeginsWithTheIconAtRestAndThenMoves) {
  const auto resource =
      platform::loadResourceFile(GetModuleHandle(nullptr), "AVI", MAKEINTRESOURCE(5));
  platform::AviClip film;
  // The clip is opened from a copy of the resource's bytes.
  ASSERT_TRUE(film.open({resource.begin(), resource.end()}));
  EXPECT_EQ(film.count(), 30);
  EXPECT_EQ(film.width(), 32);
  const std::vector<BYTE> first = film.frame(0), later = film.frame(4);
  // The first three bytes are one pixel of the ground, in magenta.
  EXPECT_EQ((std::vector<BYTE>{first.begin(), first.begin() + 3}), (std::vector<BYTE>{255, 0, 255}))
      << "the ground is a hole";
  EXPECT_NE(first, later);
  // Asking for frame 0 again after frame 4 shows that going back gives the same picture as the
  // first time.
  EXPECT_EQ(first, film.frame(0));
}

TEST(Icons, AFaultInTheListIsToldWithItsLine) {
  const auto file = std::filesystem::temp_directory_path() / "faulty_icons.txt";
  // The first entry spells out std::pair so that the type of the list can be deduced; the braces
  // after it convert to that type.
  for (const auto& [line, fault] : {std::pair("IDI_MAIL internet-mail", "colon"),
                                    {"IDI_MAIL:", "no icon"},
                                    {"IDB_TWO: folder user-trash", "size of its cells"},
                                    {"IDB_ONE 16: folder", "no size"},
                                    {"IDA_FILM film=9: folder", "needs a size"},
                                    {"IDB_ONE 16x16 mask=greenish: folder", "no colour"}}) {
    std::ofstream(file) << "# Icons\n\n" << line << "\n";
    try {
      makeicons::readIconList(file);
      // Reached only if the reader accepts the faulty line.
      ADD_FAILURE() << line;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), testing::HasSubstr("faulty_icons.txt:3: "));
      EXPECT_THAT(error.what(), testing::HasSubstr(fault));
    }
  }
  std::filesystem::remove(file);
}

}  // namespace
