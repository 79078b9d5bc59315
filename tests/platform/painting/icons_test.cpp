/*
 * Icons, cursors and image lists are drawn into small memory pictures here and judged by the
 * pixels that come out. iconFile builds the bytes of an icon or cursor file, writeFile stores them
 * under a Windows path, and the loading functions read them back. Other tests take icons 169 and
 * 170 and bitmap 101 from the test program's own resources, so it must be linked with them. The
 * ImageLists fixture cuts a fresh two-picture list for each of its tests, which may therefore
 * change it freely.
 */
#include "platform/windows/painting/icons.h"

#include <cstring>
#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/modules/modules.h"
#include "platform/windows/painting/image_list.h"
#include "tests/platform/painting/picture.h"

namespace {

// An icon or cursor file with one 24-bit picture of each size, all in one colour, whose first
// column is transparent.
std::vector<BYTE> iconFile(const std::vector<std::pair<int, COLORREF>>& pictures, bool cursor) {
  // The file starts with three 16-bit numbers, low byte first: 0, then 1 for icons or 2 for
  // cursors, then the count of pictures.
  std::vector<BYTE> file{
      0, 0, static_cast<BYTE>(cursor ? 2 : 1), 0, static_cast<BYTE>(pictures.size()), 0};
  std::vector<BYTE> data;
  // One 16-byte entry for each picture follows the 6-byte start, so with two pictures the first
  // picture's data begins at 6 + 32 = 38.
  const std::size_t start = file.size() + 16 * pictures.size();
  for (const auto& [size, color] : pictures) {
    BITMAPINFOHEADER header{};
    header.biSize = sizeof header;
    header.biWidth = size;
    // In icon files this height counts the colour rows and the mask rows together, so a 16-pixel
    // picture says 32.
    header.biHeight = 2 * size;
    header.biPlanes = 1;
    header.biBitCount = 24;
    std::vector<BYTE> picture(sizeof header);
    std::memcpy(picture.data(), &header, sizeof header);
    for (int y = 0; y < size; ++y) {
      for (int x = 0; x < size; ++x) {
        // Bitmaps store blue, green, red. Rows must fill whole groups of 4 bytes; 16 * 3 = 48 and
        // 32 * 3 = 96 do so unpadded, but a size that isn't a multiple of 4 would need padding
        // here.
        for (const BYTE part : {GetBValue(color), GetGValue(color), GetRValue(color)}) {
          // A transparent pixel needs black here: its colour is combined with the target by XOR,
          // so another value would change what shows through.
          picture.push_back(x == 0 ? 0 : part);
        }
      }
    }
    // The mask has one bit for each pixel, and 0x80 sets the leftmost. Its rows are padded to 4
    // bytes, so this fixed row serves sizes up to 32.
    for (int y = 0; y < size; ++y) picture.insert(picture.end(), {0x80, 0, 0, 0});
    // Offsets count from the start of the file. This one has to be taken before the picture is
    // appended to the data below.
    const auto place = static_cast<DWORD>(start + data.size());
    const auto bytes = static_cast<DWORD>(picture.size());
    const BYTE edge = static_cast<BYTE>(size);
    // The same two fields mean different things: an icon has its planes (1) and bits per pixel
    // (24) here, a cursor its hotspot, 3 across and 5 down.
    const BYTE spot = cursor ? 3 : 1;
    file.insert(file.end(), {edge, edge, 0, 0, spot, 0, cursor ? BYTE{5} : BYTE{24}, 0});
    // Length first, then offset, each as four bytes with the lowest first: 38 becomes 0x26, 0, 0,
    // 0.
    for (const DWORD number : {bytes, place}) {
      for (int shift = 0; shift < 32; shift += 8)
        file.push_back(static_cast<BYTE>(number >> shift));
    }
    data.insert(data.end(), picture.begin(), picture.end());
  }
  file.insert(file.end(), data.begin(), data.end());
  return file;
}

void writeFile(const std::string& path, const std::vector<BYTE>& bytes) {
  // The stream is a temporary, so it is flushed and closed at the end of this statement, and the
  // file is complete before a test loads it.
  std::ofstream(platform::hostPath(path), std::ios::binary)
      .write(reinterpret_cast<const char*>(bytes.data()),
             static_cast<std::streamsize>(bytes.size()));
}

TEST(Icons, AFileGivesTheSizeThatIsAskedFor) {
  // Each size has its own colour, so a pixel tells which picture was picked: red for 16, blue for
  // 32.
  writeFile("C:\\app.ico", iconFile({{16, RGB(255, 0, 0)}, {32, RGB(0, 0, 255)}}, false));
  HICON large;
  HICON small;
  ASSERT_EQ(ExtractIconEx("C:\\app.ico", 0, &large, &small, 1), 1u);
  const Picture target(48, 32);
  target.fill(RGB(0, 255, 0));
  DrawIcon(target.context, 0, 0, large);
  // Width and height 0 without DI_DEFAULTSIZE mean the icon's own size, here 16.
  DrawIconEx(target.context, 32, 0, small, 0, 0, 0, {}, DI_NORMAL);
  const Rows rows = target.rows();
  // Each icon's first column is transparent and shows the green below: one green and 31 blue for
  // the large one, one green and 15 red for the small one.
  EXPECT_EQ(rows[0], "g" + std::string(31, 'b') + "g" + std::string(15, 'r'));
  // Row 20 lies below the 16 rows of the small icon, so its part is still green.
  EXPECT_EQ(rows[20], "g" + std::string(31, 'b') + std::string(16, 'g'));
  // Index -1 with no places for handles asks for the number of icons. Two sizes of one picture
  // count as one.
  EXPECT_EQ(ExtractIconEx("C:\\app.ico", -1, nullptr, nullptr, 0), 1u);
  // For a file that is neither a program, a library nor an icon file the answer is 1 and not null,
  // so callers have to tell three results apart.
  EXPECT_EQ(ExtractIcon({}, "C:\\none.txt", 0), HICON(1));
  EXPECT_TRUE(DestroyIcon(large));
  EXPECT_FALSE(DestroyIcon(large));
  DestroyIcon(small);
}

COLORREF middleOf(HICON icon) {
  const Picture target(32, 32);
  DrawIcon(target.context, 0, 0, icon);
  // Pixel (8, 8) lies inside a 16-pixel picture as well as a 32-pixel one, and away from the
  // transparent first column.
  return GetPixel(target.context, 8, 8);
}

// Links keep a program's path with an index, or with a number below 0.
TEST(Icons, AProgramsIconsAreFoundByIndexAndNumber) {
  char program[MAX_PATH];
  ASSERT_GT(GetModuleFileName({}, program, MAX_PATH), 0u);
  EXPECT_EQ(ExtractIconEx(program, -1, nullptr, nullptr, 0), 2u);
  // From 0 up the index counts the icons in their order; below 0 it is the negated resource
  // number. So 0 and -169 must give the same blue icon, 1 and -170 the same green one.
  const std::pair<int, COLORREF> cases[] = {
      {0, RGB(0, 0, 255)}, {1, RGB(0, 255, 0)}, {-169, RGB(0, 0, 255)}, {-170, RGB(0, 255, 0)}};
  for (const auto& [index, color] : cases) {
    HICON icon;
    ASSERT_EQ(ExtractIconEx(program, index, &icon, nullptr, 1), 1u) << index;
    EXPECT_EQ(middleOf(icon), color) << index;
    DestroyIcon(icon);
  }
  HICON none;
  // Two icons have the indexes 0 and 1, so 2 is the first that finds nothing.
  EXPECT_EQ(ExtractIconEx(program, 2, &none, nullptr, 1), 0u);

  const HMODULE module = GetModuleHandle(nullptr);
  const HICON icon = LoadIcon(module, MAKEINTRESOURCE(169));
  EXPECT_EQ(middleOf(icon), RGB(0, 0, 255));
  // LoadIcon shares its icons: a second call gives the same handle, and it isn't destroyed here.
  EXPECT_EQ(LoadIcon(module, MAKEINTRESOURCE(169)), icon);
  // Resource 169 has a red picture of 16 pixels beside the blue one, and the size asked for
  // decides between them.
  EXPECT_EQ(middleOf(HICON(LoadImage(module, MAKEINTRESOURCE(169), IMAGE_ICON, 16, 16, 0))),
            RGB(255, 0, 0));
}

TEST(Icons, ACursorKeepsItsHotspot) {
  writeFile("C:\\hand.cur", iconFile({{16, RGB(255, 0, 0)}}, true));
  const HCURSOR cursor(LoadImage({}, "C:\\hand.cur", IMAGE_CURSOR, 0, 0, LR_LOADFROMFILE));
  ICONINFO info{};
  ASSERT_TRUE(GetIconInfo(cursor, &info));
  EXPECT_FALSE(info.fIcon);
  EXPECT_EQ(info.xHotspot, 3u);
  EXPECT_EQ(info.yHotspot, 5u);
  // The new cursor gets copies of both bitmaps, so those in info remain the test's own and are
  // deleted below.
  const HCURSOR copy = CreateIconIndirect(&info);
  const Picture target(2, 1);
  target.fill(RGB(0, 255, 0));
  DrawIcon(target.context, 0, 0, copy);
  // The target holds just the first two pixels of the top row: the transparent one, then a red
  // one.
  EXPECT_EQ(target.rows(), (Rows{"gr"}));
  DeleteObject(info.hbmColor);
  DeleteObject(info.hbmMask);
  DestroyIcon(copy);
  DestroyIcon(cursor);
}

TEST(Icons, ABlackAndWhitePairInvertsWhereBothAreSet) {
  ICONINFO info{};
  info.fIcon = TRUE;
  const Picture both({".##.", ".#.#"}, 1);  // mask above, picture below
  // Without a colour bitmap the mask is twice as high: AND bits above, XOR bits below, white being
  // 1. Column by column the pairs are 1/1 invert (green turns magenta), 0/0 black, 0/1 white and
  // 1/0 keep the target, which gives "m#.g".
  info.hbmMask = both.bitmap;
  const HICON icon = CreateIconIndirect(&info);
  const Picture target({"gggg"});
  DrawIcon(target.context, 0, 0, icon);
  EXPECT_EQ(target.rows(), (Rows{"m#.g"}));
  DestroyIcon(icon);
}

TEST(Icons, DamagedFilesGiveNone) {
  std::vector<BYTE> file = iconFile({{16, RGB(255, 0, 0)}}, false);
  // The cuts fall inside the 6-byte start (3), inside the entry (10), right after it (22), inside
  // the 40-byte bitmap header (40) and right after that (62), where the pixels are missing.
  for (const std::size_t length : {3, 10, 22, 40, 62}) {
    writeFile("C:\\bad.ico", {file.begin(), file.begin() + static_cast<std::ptrdiff_t>(length)});
    EXPECT_FALSE(bool(LoadImage({}, "C:\\bad.ico", IMAGE_ICON, 0, 0, LR_LOADFROMFILE))) << length;
  }
}

TEST(Icons, TheSystemsOwnAreSharedAndStay) {
  for (const LPCSTR name :
       {IDI_APPLICATION, IDI_HAND, IDI_QUESTION, IDI_EXCLAMATION, IDI_ASTERISK}) {
    const HICON icon = LoadIcon({}, name);
    EXPECT_TRUE(bool(icon));
    // Destroying a shared system icon must leave it usable: the next load gives the same handle,
    // and its bitmaps can still be fetched.
    DestroyIcon(icon);
    EXPECT_EQ(LoadIcon({}, name), icon);
    ICONINFO info{};
    EXPECT_TRUE(GetIconInfo(icon, &info));
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
  }
  EXPECT_TRUE(bool(LoadCursor({}, IDC_WAIT)));
  EXPECT_NE(LoadCursor({}, IDC_WAIT), LoadCursor({}, IDC_ARROW));
}

class ImageLists : public testing::Test {
 protected:
  // The strip is 4 pixels wide and the list's pictures are 2, so it becomes picture 0, "mr" over
  // "rm", and picture 1, "bb" over "bm". Magenta turns transparent, and the 0 returned is the
  // index of the first new picture.
  ImageLists() : list(ImageList_Create(2, 2, ILC_COLOR24 | ILC_MASK, 0, 4)) {
    const Picture strip({"mrbb", "rmbm"});
    EXPECT_EQ(ImageList_AddMasked(list, strip.bitmap, RGB(255, 0, 255)), 0);
  }
  ~ImageLists() override { ImageList_Destroy(list); }

  Rows drawn(int index, UINT style, COLORREF foreground = CLR_DEFAULT) const {
    // A fresh green target for each call, so a green letter in the result marks a pixel the list
    // left alone.
    const Picture target({"gg", "gg"});
    EXPECT_TRUE(
        ImageList_DrawEx(list, index, target.context, 0, 0, 0, 0, CLR_DEFAULT, foreground, style));
    return target.rows();
  }

  const HIMAGELIST list;
};

TEST_F(ImageLists, AStripIsCutAndItsColourTransparent) {
  EXPECT_EQ(ImageList_GetImageCount(list), 2);
  EXPECT_EQ(drawn(0, ILD_NORMAL), (Rows{"gr", "rg"}));
  EXPECT_EQ(drawn(1, ILD_NORMAL), (Rows{"bb", "bg"}));
  // The mask alone is drawn white where the picture is transparent and black where it is solid.
  EXPECT_EQ(drawn(0, ILD_MASK), (Rows{".#", "#."}));
  // Once the list has a background colour, ILD_NORMAL fills the transparent pixels with it, while
  // ILD_TRANSPARENT still leaves them out.
  ImageList_SetBkColor(list, RGB(255, 255, 255));
  EXPECT_EQ(drawn(0, ILD_NORMAL), (Rows{".r", "r."}));
  EXPECT_EQ(drawn(0, ILD_TRANSPARENT), (Rows{"gr", "rg"}));
  EXPECT_FALSE(ImageList_Draw(list, 2, {}, 0, 0, 0));
}

TEST_F(ImageLists, AreLoadedFromAModule) {
  const HIMAGELIST loaded =
      ImageList_LoadBitmap(GetModuleHandle(nullptr), MAKEINTRESOURCE(101), 2, 0, RGB(255, 0, 255));
  EXPECT_EQ(ImageList_GetImageCount(loaded), 2);
  const Picture target({"gg", "gg"});
  ImageList_Draw(loaded, 1, target.context, 0, 0, ILD_TRANSPARENT);
  EXPECT_EQ(target.rows(), (Rows{"bb", "bg"}));
  ImageList_Destroy(loaded);
}

TEST_F(ImageLists, OverlaysLieOnTop) {
  EXPECT_TRUE(ImageList_SetOverlayImage(list, 0, 1));
  // Picture 1 is drawn first, then picture 0 over it with its transparent pixels left out: its two
  // red pixels replace a blue one in each row.
  EXPECT_EQ(drawn(1, ILD_NORMAL | INDEXTOOVERLAYMASK(1)), (Rows{"br", "rg"}));
}

TEST_F(ImageLists, SelectedPicturesMixWithTheHighlight) {
  const Picture target({"gg", "gg"});
  ImageList_DrawEx(list, 0, target.context, 0, 0, 0, 0, CLR_NONE, RGB(0, 0, 254), ILD_BLEND50);
  // Half of each colour: red 255 / 2 is 127 rounded down, and blue 254 / 2 is 127. The transparent
  // pixel beside it isn't mixed and stays green.
  EXPECT_EQ(GetPixel(target.context, 1, 0), RGB(127, 0, 127));
  EXPECT_EQ(GetPixel(target.context, 0, 0), RGB(0, 255, 0));
}

TEST_F(ImageLists, PicturesComeGoAndBecomeIcons) {
  const HICON icon = ImageList_GetIcon(list, 0, ILD_NORMAL);
  EXPECT_EQ(ImageList_AddIcon(list, icon), 2);
  // Removal moves the later pictures down by one: old picture 1 is now 0, and the one made from
  // the icon goes from 2 to 1.
  EXPECT_TRUE(ImageList_Remove(list, 0));
  EXPECT_EQ(drawn(0, ILD_NORMAL), (Rows{"bb", "bg"}));
  EXPECT_EQ(drawn(1, ILD_NORMAL), (Rows{"gr", "rg"}));
  EXPECT_TRUE(ImageList_Remove(list, -1));
  EXPECT_EQ(ImageList_GetImageCount(list), 0);
  DestroyIcon(icon);
}

TEST_F(ImageLists, OnePictureFollowsTheMouse) {
  EXPECT_TRUE(ImageList_BeginDrag(list, 1, 1, 1));
  // There is one drag at a time, so a second begin is refused until ImageList_EndDrag.
  EXPECT_FALSE(ImageList_BeginDrag(list, 0, 0, 0));
  EXPECT_TRUE(ImageList_DragEnter({}, 10, 20));
  EXPECT_TRUE(ImageList_DragMove(11, 22));
  EXPECT_TRUE(ImageList_DragLeave({}));
  ImageList_EndDrag();
  EXPECT_FALSE(ImageList_DragMove(0, 0));
}

}  // namespace
