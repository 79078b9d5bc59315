#include <cstring>
#include <fstream>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/windows/painting/icons.h"
#include "tests/platform/painting/picture.h"

namespace {

struct Info {
  BITMAPINFOHEADER header{};
  RGBQUAD colors[256]{};
  const BITMAPINFO* get() const { return reinterpret_cast<const BITMAPINFO*>(this); }
  BITMAPINFO* get() { return reinterpret_cast<BITMAPINFO*>(this); }
};

Info infoOf(int width, int height, int depth) {
  Info info;
  info.header.biSize = sizeof info.header;
  info.header.biWidth = width;
  info.header.biHeight = height;
  info.header.biPlanes = 1;
  info.header.biBitCount = static_cast<WORD>(depth);
  return info;
}

template <class Bytes>
void writeFile(const std::string& path, const Bytes& bytes) {
  std::ofstream(platform::hostPath(path), std::ios::binary)
      .write(reinterpret_cast<const char*>(bytes.data()),
             static_cast<std::streamsize>(bytes.size()));
}

std::vector<BYTE> bitmapFile(const Info& info, int colors, const std::vector<BYTE>& bits) {
  BITMAPFILEHEADER header{};
  header.bfType = 0x4D42;
  header.bfOffBits = static_cast<DWORD>(sizeof header + sizeof info.header + 4 * colors);
  std::vector<BYTE> file(header.bfOffBits);
  std::memcpy(file.data(), &header, sizeof header);
  std::memcpy(file.data() + sizeof header, &info, file.size() - sizeof header);
  file.insert(file.end(), bits.begin(), bits.end());
  return file;
}

// Nothing may change a colour on its way through a bitmap: layouts are read pixel by pixel.
TEST(Bitmaps, EveryDepthKeepsTheColoursItCanHold) {
  const Rows picture{"r.#b", "#gm.", "bbrr"};
  for (const int depth : {4, 8, 16, 24, 32}) {
    const Picture copy(picture, depth);
    EXPECT_EQ(copy.rows(), picture) << depth << " bits";
  }
  const Picture exact(1, 1, 24);
  SetPixel(exact.context, 0, 0, RGB(1, 254, 127));
  EXPECT_EQ(GetPixel(exact.context, 0, 0), RGB(1, 254, 127));
}

TEST(Bitmaps, FilesLoadInEveryForm) {
  Info indexed = infoOf(4, 2, 8);
  indexed.header.biClrUsed = 2;
  indexed.colors[0] = {0, 0, 255, 0};
  indexed.colors[1] = {255, 0, 0, 0};
  Info packed = indexed;
  packed.header.biCompression = BI_RLE8;
  packed.header.biSizeImage = 12;
  struct Case {
    const char* name;
    std::vector<BYTE> file;
  };
  const Case cases[] = {
      {"plain", bitmapFile(indexed, 2, {0, 1, 0, 1, 1, 1, 0, 0})},
      {"run-length coded", bitmapFile(packed, 2, {0, 4, 0, 1, 0, 1, 0, 0, 2, 1, 2, 0, 0, 1})},
  };
  for (const Case& one : cases) {
    writeFile("C:\\strip.bmp", one.file);
    for (const UINT flags : {UINT{LR_DEFAULTCOLOR}, UINT{LR_CREATEDIBSECTION}}) {
      const HBITMAP bitmap(
          LoadImage({}, "C:\\STRIP.BMP", IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE | flags));
      ASSERT_TRUE(bool(bitmap)) << one.name;
      const HDC context = CreateCompatibleDC({});
      SelectObject(context, bitmap);
      std::string pixels;
      for (int y = 0; y < 2; ++y) {
        for (int x = 0; x < 4; ++x) pixels += Picture::letterOf(GetPixel(context, x, y));
      }
      EXPECT_EQ(pixels, "bbrrrbrb") << one.name;
      RGBQUAD colors[256];
      EXPECT_EQ(GetDIBColorTable(context, 0, 256, colors), flags ? 256u : 0u);
      DeleteDC(context);
      DeleteObject(bitmap);
    }
  }
}

TEST(Bitmaps, DamagedFilesAreRefusedOrCut) {
  std::vector<BYTE> file = bitmapFile(infoOf(100, 100, 24), 0, {1, 2, 3});
  writeFile("C:\\short.bmp", file);
  const HBITMAP cut(LoadImage({}, "C:\\short.bmp", IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE));
  EXPECT_TRUE(bool(cut));  // what is missing stays black
  const std::pair<int, int> sizes[] = {
      {0, 1}, {-5, 1}, {1 << 30, 1 << 30}, {1, INT32_MIN}, {10000, 10000}};
  for (const auto& [width, height] : sizes) {
    writeFile("C:\\bad.bmp", bitmapFile(infoOf(width, height, 24), 0, {1, 2, 3}));
    EXPECT_FALSE(bool(LoadImage({}, "C:\\bad.bmp", IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)))
        << width << " x " << height;
  }
  EXPECT_FALSE(bool(LoadImage({}, "C:\\none.bmp", IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)));
  EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
  DeleteObject(cut);
}

TEST(Bitmaps, RawBitsComeBackInWordsFromTheTop) {
  const WORD bits[] = {0x80, 0x40, 0x20};  // first byte first
  const HBITMAP bitmap = CreateBitmap(3, 3, 1, 1, bits);
  WORD back[3] = {};
  EXPECT_EQ(GetBitmapBits(bitmap, sizeof back, back), 6);
  EXPECT_TRUE(std::equal(bits, bits + 3, back));
  const HDC context = CreateCompatibleDC({});
  SelectObject(context, bitmap);
  EXPECT_EQ(GetPixel(context, 1, 1), RGB(255, 255, 255));
  EXPECT_EQ(GetPixel(context, 0, 1), RGB(0, 0, 0));
  DeleteDC(context);
  DeleteObject(bitmap);
}

TEST(Bitmaps, PackedPicturesAreDrawnWhole) {
  struct {
    Info info = infoOf(2, 2, 32);
    DWORD bits[4] = {0xFF, 0xFF, 0xFF0000, 0xFF00};
  } dib;
  const Picture target(4, 2);
  const HDRAWDIB service = DrawDibOpen();
  EXPECT_TRUE(DrawDibDraw(service, target.context, 0, 0, 4, -1, &dib.info.header, dib.bits, 0, 0,
                          -1, -1, 0));
  EXPECT_EQ(target.rows(), (Rows{"rrgg", "bbbb"}));
  DrawDibClose(service);
}

}  // namespace
