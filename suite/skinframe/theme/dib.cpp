#include "suite/skinframe/theme/dib.h"

#include <vector>

#include "platform/windows/toolkit/toolkit.h"
#include "suite/skinframe/theme/picture_dc.h"

IMPLEMENT_DYNCREATE(CDib, CBitmap)

namespace {

constexpr DWORD patternShowsSource = 0xAC0744;  // black: the source, white: the ground

CRect wholeOf(CSize size) { return CRect(CPoint(0, 0), size); }

// The colours that belong to a drawing, for displays that need them.
class PaletteScope {
 public:
  PaletteScope(CDC& dc, CPalette& palette, BOOL foreground)
      : m_dc(dc), m_pBefore(dc.SelectPalette(&palette, !foreground)) {
    dc.RealizePalette();
  }
  ~PaletteScope() {
    if (m_pBefore) m_dc.SelectPalette(m_pBefore, TRUE);
  }
  PaletteScope(const PaletteScope&) = delete;
  PaletteScope& operator=(const PaletteScope&) = delete;

 private:
  CDC& m_dc;
  CPalette* m_pBefore;
};

struct DibHeader {
  BITMAPINFOHEADER header;
  RGBQUAD colors[256];
};

}  // namespace

CDib::~CDib() { DeleteObject(); }

BOOL CDib::Load(const char* path) {
  return Attach(::LoadImage(nullptr, path, IMAGE_BITMAP, 0, 0,
                            LR_CREATEDIBSECTION | LR_LOADFROMFILE | LR_DEFAULTSIZE));
}

BOOL CDib::Load(UINT id) {
  return Load(AfxFindResourceHandle(MAKEINTRESOURCE(static_cast<int>(id)), RT_BITMAP), id);
}

BOOL CDib::Load(HINSTANCE module, UINT id) {
  return Load(module, MAKEINTRESOURCE(static_cast<int>(id)));
}

BOOL CDib::Load(HINSTANCE module, const char* resource) {
  const HRSRC found = ::FindResource(module, resource, RT_BITMAP);
  if (!found) return FALSE;
  if (!Attach(
          ::LoadImage(module, resource, IMAGE_BITMAP, 0, 0, LR_CREATEDIBSECTION | LR_DEFAULTSIZE)))
    return FALSE;
  m_lpDIB = ::LockResource(::LoadResource(module, found));
  return TRUE;
}

BOOL CDib::Attach(HANDLE bitmap) {
  DeleteObject();
  if (!CBitmap::Attach(HBITMAP(bitmap))) return FALSE;
  GetBitmap(&m_bm);
  return CreatePalette(m_palette);
}

BOOL CDib::DeleteObject() {
  m_palette.DeleteObject();
  if (m_hDrawDib) ::DrawDibClose(std::exchange(m_hDrawDib, HDRAWDIB()));
  m_bm = {};
  m_lpDIB = nullptr;
  return CBitmap::DeleteObject();
}

BOOL CDib::Draw(CDC& dc, const CRect* dest, const CRect* source, BOOL useDrawDib, CPalette* palette,
                BOOL foreground) {
  if (!GetSafeHandle()) return FALSE;
  const PaletteScope colors(dc, palette ? *palette : m_palette, foreground);
  if (!useDrawDib) return DrawBitmap(dc, this, dest, source);

  const CRect from = source ? *source : wholeOf(GetSize());
  const CRect to = dest ? *dest : from;
  if (!m_hDrawDib) m_hDrawDib = ::DrawDibOpen();
  DIBSECTION section{};
  GetObject(sizeof section, &section);
  DibHeader info{section.dsBmih, {}};
  GetColorTable(info.colors, 256);
  return ::DrawDibDraw(m_hDrawDib, dc, to.left, to.top, to.Width(), to.Height(), &info.header,
                       m_bm.bmBits, from.left, from.top, from.Width(), from.Height(),
                       foreground ? 0 : DDF_BACKGROUNDPAL);
}

BOOL CDib::DrawMasked(CDC& dc, CBitmap* mask, const CRect* dest, const CRect* source,
                      CPalette* palette, BOOL foreground) {
  if (!GetSafeHandle() || !m_lpDIB) return FALSE;
  const CRect from = source ? *source : wholeOf(GetSize());
  const CRect to = dest ? *dest : from;
  const PaletteScope colors(dc, palette ? *palette : m_palette, foreground);

  // Turned around twice, the ground comes back, except where the mask made it black in between.
  CPictureDC result(dc, to.Size()), maskDC(dc, *mask);
  const auto* const info = static_cast<const BITMAPINFO*>(m_lpDIB);
  const auto* const bits =
      static_cast<const BYTE*>(m_lpDIB) + info->bmiHeader.biSize + GetPaletteSize(m_lpDIB);
  const auto turnAround = [&] {
    const int below = GetHeight() - from.bottom;  // the rows of the stored picture go upwards
    ::StretchDIBits(result, 0, 0, to.Width(), to.Height(), from.left, below, from.Width(),
                    from.Height(), bits, info, DIB_RGB_COLORS, SRCINVERT);
  };
  result.BitBlt(0, 0, to.Width(), to.Height(), &dc, to.left, to.top, SRCCOPY);
  turnAround();
  result.SetBkColor(RGB(255, 255, 255));
  result.SetTextColor(RGB(0, 0, 0));
  result.BitBlt(0, 0, to.Width(), to.Height(), &maskDC, from.left, from.top, SRCAND);
  turnAround();
  dc.BitBlt(to.left, to.top, to.Width(), to.Height(), &result, 0, 0, SRCCOPY);
  return TRUE;
}

BOOL CDib::DissolveBitmap(CDC& dc, const CRect& dest, CBrush* brush) {
  if (!GetSafeHandle()) return FALSE;
  const PaletteScope colors(dc, m_palette, FALSE);
  CPictureDC picture(dc, *this);
  const HGDIOBJ before = ::SelectObject(dc, HBRUSH(*brush));
  dc.SetStretchBltMode(COLORONCOLOR);
  const BOOL done = dc.StretchBlt(dest.left, dest.top, dest.Width(), dest.Height(), &picture, 0, 0,
                                  GetWidth(), GetHeight(), patternShowsSource);
  ::SelectObject(dc, before);
  return done;
}

BOOL CDib::CreatePalette(CPalette& palette) {
  palette.DeleteObject();
  RGBQUAD colors[256];
  const UINT count = GetColorTable(colors, 256);
  if (count == 0) {
    CClientDC screen(nullptr);
    return palette.CreateHalftonePalette(&screen);
  }
  struct {
    LOGPALETTE palette;
    PALETTEENTRY more[255];
  } entries{};
  entries.palette.palVersion = 0x300;
  entries.palette.palNumEntries = static_cast<WORD>(count);
  for (UINT i = 0; i < count; ++i)
    entries.palette.palPalEntry[i] = {colors[i].rgbRed, colors[i].rgbGreen, colors[i].rgbBlue, 0};
  return palette.CreatePalette(&entries.palette);
}

UINT CDib::GetColorTable(RGBQUAD* table, UINT max) {
  CClientDC screen(nullptr);
  CPictureDC picture(screen, *this);
  return ::GetDIBColorTable(picture, 0, max, table);
}

UINT CDib::GetNumColors(void* header) {
  const auto* const info = static_cast<const BITMAPINFOHEADER*>(header);
  const bool isCore = info->biSize == sizeof(BITMAPCOREHEADER);
  if (!isCore && info->biClrUsed) return info->biClrUsed;
  const int bits =
      isCore ? static_cast<const BITMAPCOREHEADER*>(header)->bcBitCount : info->biBitCount;
  return bits == 1 || bits == 4 || bits == 8 ? 1u << bits : 0;
}

UINT CDib::GetPaletteSize(void* header) {
  const bool isCore =
      static_cast<const BITMAPINFOHEADER*>(header)->biSize == sizeof(BITMAPCOREHEADER);
  return GetNumColors(header) * (isCore ? 3u : 4u);
}

BOOL DrawBitmap(CDC& dc, CBitmap* bitmap, const CRect* dest, const CRect* source) {
  const CRect from = source ? *source : wholeOf(GetBitmapSize(bitmap));
  const CRect to = dest ? *dest : from;
  CPictureDC picture(dc, *bitmap);
  if (from.Size() == to.Size())
    return dc.BitBlt(to.left, to.top, to.Width(), to.Height(), &picture, from.left, from.top,
                     SRCCOPY);
  dc.SetStretchBltMode(COLORONCOLOR);
  return dc.StretchBlt(to.left, to.top, to.Width(), to.Height(), &picture, from.left, from.top,
                       from.Width(), from.Height(), SRCCOPY);
}

CSize GetBitmapSize(CBitmap* bitmap) {
  BITMAP size{};
  if (bitmap->GetSafeHandle()) bitmap->GetBitmap(&size);
  return {size.bmWidth, size.bmHeight};
}

CBitmap* CreateJpegFromResource(HINSTANCE module, UINT id) {
  const HBITMAP picture = SECJpeg::CreateBitmapFromResource(
      module, MAKEINTRESOURCE(static_cast<int>(id & 0xFFFF)), "JPG");
  if (!picture) return nullptr;
  auto bitmap = std::make_unique<CBitmap>();
  bitmap->Attach(picture);
  return bitmap.release();
}
