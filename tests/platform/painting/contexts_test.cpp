#include <QImage>
#include <thread>

#include "platform/kernel/errors.h"
#include "platform/windows/painting/surface.h"
#include "tests/platform/painting/picture.h"

namespace {

TEST(Contexts, ABitmapLivesInOneContextAtATime) {
  const Picture picture({"r"});
  const HDC other = CreateCompatibleDC({});
  EXPECT_FALSE(bool(SelectObject(other, picture.bitmap)));
  const HGDIOBJ first = GetCurrentObject(other, OBJ_BITMAP);
  const HBITMAP mine = CreateCompatibleBitmap(picture.context, 1, 1);
  EXPECT_EQ(SelectObject(other, mine), first);
  EXPECT_EQ(SelectObject(other, first), HGDIOBJ(mine));
  EXPECT_TRUE(DeleteDC(other));
  EXPECT_FALSE(DeleteDC(other));
  EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
  DeleteObject(mine);
}

TEST(Contexts, AnObjectThatIsDeletedWhileSelectedStillDraws) {
  const Picture target(1, 1);
  const HBRUSH brush = CreateSolidBrush(RGB(255, 0, 0));
  const HGDIOBJ old = SelectObject(target.context, brush);
  EXPECT_TRUE(DeleteObject(brush));
  PatBlt(target.context, 0, 0, 1, 1, PATCOPY);
  EXPECT_EQ(target.rows(), (Rows{"r"}));
  EXPECT_EQ(SelectObject(target.context, old), HGDIOBJ(brush));
  EXPECT_FALSE(bool(SelectObject(target.context, brush)));
  EXPECT_FALSE(DeleteObject(brush));
}

TEST(Contexts, ADeletedFontLeavesTheSystemFont) {
  const Picture target(1, 1);
  const HFONT font = CreateFont(-30, 0, 0, 0, FW_BOLD, 0, 0, 0, 0, 0, 0, 0, 0, "Arial");
  DeleteObject(font);
  EXPECT_FALSE(bool(SelectObject(target.context, font)));
  EXPECT_EQ(GetCurrentObject(target.context, OBJ_FONT), GetStockObject(SYSTEM_FONT));
}

TEST(Contexts, StockObjectsAndSystemBrushesStay) {
  const HGDIOBJ white = GetStockObject(WHITE_BRUSH);
  EXPECT_TRUE(DeleteObject(white));
  EXPECT_EQ(GetStockObject(WHITE_BRUSH), white);
  EXPECT_EQ(GetObjectType(white), DWORD{OBJ_BRUSH});

  // Brushes of system colours follow a change, however they are named.
  const Picture target(1, 1);
  const RECT all{0, 0, 1, 1};
  const INT index = COLOR_HIGHLIGHT;
  const COLORREF green = RGB(0, 255, 0);
  const COLORREF before = GetSysColor(index);
  SetSysColors(1, &index, &green);
  FillRect(target.context, &all, HBRUSH(COLOR_HIGHLIGHT + 1));
  EXPECT_EQ(target.rows(), (Rows{"g"}));
  SetSysColors(1, &index, &before);
  FillRect(target.context, &all, GetSysColorBrush(COLOR_HIGHLIGHT));
  EXPECT_EQ(GetPixel(target.context, 0, 0), before);
}

TEST(Contexts, SavedStatesComeBack) {
  const Picture target(4, 1);
  SetTextColor(target.context, RGB(1, 2, 3));
  EXPECT_EQ(SaveDC(target.context), 1);
  SetTextColor(target.context, RGB(4, 5, 6));
  IntersectClipRect(target.context, 0, 0, 1, 1);
  EXPECT_EQ(SaveDC(target.context), 2);
  SelectObject(target.context, GetStockObject(BLACK_BRUSH));
  EXPECT_FALSE(RestoreDC(target.context, 3));
  EXPECT_TRUE(RestoreDC(target.context, 1));
  EXPECT_EQ(GetTextColor(target.context), RGB(1, 2, 3));
  EXPECT_EQ(GetCurrentObject(target.context, OBJ_BRUSH), GetStockObject(WHITE_BRUSH));
  RECT box;
  EXPECT_EQ(GetClipBox(target.context, &box), SIMPLEREGION);
  EXPECT_EQ(box.right, 4);
  EXPECT_FALSE(RestoreDC(target.context, -1));
}

TEST(Contexts, CoordinatesMoveAndScale) {
  const Picture target({"....", "...."});
  SetViewportOrgEx(target.context, 2, 1, nullptr);
  SetPixel(target.context, 1, 0, RGB(255, 0, 0));
  EXPECT_EQ(GetPixel(target.context, 1, 0), RGB(255, 0, 0));
  SetViewportOrgEx(target.context, 0, 0, nullptr);
  EXPECT_EQ(target.rows(), (Rows{"....", "...r"}));

  SetMapMode(target.context, MM_ANISOTROPIC);
  SetWindowExtEx(target.context, 100, 100, nullptr);
  SetViewportExtEx(target.context, 4, 2, nullptr);
  const RECT right{50, 0, 100, 50};
  FillRect(target.context, &right, HBRUSH(GetStockObject(BLACK_BRUSH)));
  POINT point{2, 1};
  DPtoLP(target.context, &point, 1);
  EXPECT_EQ(point.x, 50);
  SetMapMode(target.context, MM_TEXT);
  EXPECT_EQ(target.rows(), (Rows{"..##", "...r"}));
}

TEST(Contexts, AWindowIsPaintedOnlyWhereItShows) {
  const auto surface = std::make_shared<platform::Surface>();
  surface->image = QImage(6, 3, QImage::Format_RGB32);
  surface->image.fill(Qt::white);
  QRect changed;
  surface->painted = [&](const QRect& area) { changed |= area; };
  platform::DrawingTarget place;
  place.surface = surface;
  place.origin = {1, 1};
  place.visible = QRegion(1, 1, 4, 2) - QRect(2, 1, 1, 1);
  const HDC context = platform::createWindowContext(place);
  const RECT all{-10, -10, 100, 100};
  FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
  Rows rows;
  for (int y = 0; y < 3; ++y) {
    std::string row;
    for (int x = 0; x < 6; ++x) row += surface->image.pixel(x, y) == 0xFF000000 ? '#' : '.';
    rows.push_back(row);
  }
  EXPECT_EQ(rows, (Rows{"......", ".#.##.", ".####."}));
  EXPECT_EQ(changed, QRect(1, 1, 4, 2));
  RECT box;
  EXPECT_EQ(GetClipBox(context, &box), COMPLEXREGION);
  EXPECT_EQ(box.right, 4);

  place.visible = QRect(0, 0, 1, 1);
  platform::retargetWindowContext(context, place);
  EXPECT_EQ(GetPixel(context, 0, 0), CLR_INVALID);
  platform::deleteWindowContext(context);
  EXPECT_FALSE(FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH))));
}

TEST(Contexts, ThreadsPaintSideBySide) {
  const Picture shared(64, 64);
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&, i] {
      const Picture own(64, 64);
      own.fill(RGB(0, 255, 0));
      for (int round = 0; round < 50; ++round) {
        TextOut(own.context, 0, 20, "Inbox", 5);
        BitBlt(own.context, 0, 32, 64, 32, shared.context, 0, 32, SRCCOPY);
        const HBRUSH brush = CreateSolidBrush(RGB(i, round, 0));
        const RECT rect{i, 0, i + 1, 10};
        FillRect(own.context, &rect, brush);
        DeleteObject(brush);
      }
      EXPECT_EQ(GetPixel(own.context, i, 0), RGB(i, 49, 0));
    });
  }
  for (std::thread& thread : threads) thread.join();
}

}  // namespace
