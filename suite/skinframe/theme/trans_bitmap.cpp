#include "suite/skinframe/theme/trans_bitmap.h"

#include "suite/skinframe/theme/dib.h"
#include "suite/skinframe/theme/picture_dc.h"

namespace {
constexpr DWORD brushWhereBlack = 0xB8074A;
}

CTransBmp::~CTransBmp() {
  if (m_hbmMask) ::DeleteObject(m_hbmMask);
}

BOOL CTransBmp::Load(const char* path) {
  return Attach(
      HBITMAP(::LoadImage(nullptr, path, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE | LR_DEFAULTSIZE)));
}

int CTransBmp::GetWidth() const { return GetBitmapSize(const_cast<CTransBmp*>(this)).cx; }
int CTransBmp::GetHeight() const { return GetBitmapSize(const_cast<CTransBmp*>(this)).cy; }

void CTransBmp::Draw(HDC dc, int x, int y) { Draw(CDC::FromHandle(dc), x, y); }

void CTransBmp::Draw(CDC* dc, int x, int y) {
  CPictureDC picture(*dc, *this);
  dc->BitBlt(x, y, GetWidth(), GetHeight(), &picture, 0, 0, SRCCOPY);
}

void CTransBmp::DrawTrans(HDC dc, int x, int y, int width, int height) {
  DrawTrans(CDC::FromHandle(dc), x, y, width, height);
}

void CTransBmp::DrawTrans(CDC* dc, int x, int y, int width, int height) {
  const CSize size(GetWidth(), GetHeight());
  CPictureDC result(*dc, size);
  Compose(*dc, x, y, result);
  if (width && height) {
    dc->StretchBlt(x, y, width, height, &result, 0, 0, size.cx, size.cy, SRCCOPY);
  } else {
    dc->BitBlt(x, y, size.cx, size.cy, &result, 0, 0, SRCCOPY);
  }
}

// The ground of the context at a place, with the picture on it.
void CTransBmp::Compose(CDC& ground, int x, int y, CDC& result) {
  if (!m_hbmMask) CreateMask(ground);
  const int width = GetWidth(), height = GetHeight();
  CPictureDC picture(ground, *this), mask(ground, *CBitmap::FromHandle(m_hbmMask));
  result.BitBlt(0, 0, width, height, &ground, x, y, SRCCOPY);
  result.SetBkColor(RGB(255, 255, 255));
  result.SetTextColor(RGB(0, 0, 0));
  result.BitBlt(0, 0, width, height, &picture, 0, 0, SRCINVERT);
  result.BitBlt(0, 0, width, height, &mask, 0, 0, SRCAND);
  result.BitBlt(0, 0, width, height, &picture, 0, 0, SRCINVERT);
}

void CTransBmp::CreateMask(HDC dc) {
  if (m_hbmMask) ::DeleteObject(m_hbmMask);
  m_hbmMask = ::CreateBitmap(GetWidth(), GetHeight(), 1, 1, nullptr);
  CDC& like = *CDC::FromHandle(dc);
  CPictureDC picture(like, *this), mask(like, *CBitmap::FromHandle(m_hbmMask));
  picture.SetBkColor(picture.GetPixel(0, 0));
  mask.BitBlt(0, 0, GetWidth(), GetHeight(), &picture, 0, 0, SRCCOPY);
}

HBITMAP CTransBmp::CreateTransparentBitmap(HDC dc, UINT resourceId) {
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(resourceId));
  DeleteObject();
  if (!Attach(::LoadBitmap(AfxFindResourceHandle(name, RT_BITMAP), name))) return nullptr;
  CDC& ground = *CDC::FromHandle(dc);
  CreateMask(ground);
  CBitmap composed;
  composed.CreateCompatibleBitmap(&ground, GetWidth(), GetHeight());
  {
    CPictureDC result(ground, composed);
    Compose(ground, 0, 0, result);
  }
  DeleteObject();
  return HBITMAP(composed.Detach());
}

HBITMAP CTransBmp::CreateDisabledBitmap(HBITMAP source) {
  CBitmap& original = *CBitmap::FromHandle(source);
  const CSize size = GetBitmapSize(&original);
  if (size.cx <= 0 || size.cy <= 0) return nullptr;
  CClientDC screen(nullptr);

  // The shape in black, with a white margin where its lower right neighbours are looked for.
  CBitmap shapeBits, edgeBits;
  shapeBits.CreateBitmap(size.cx + 1, size.cy + 1, 1, 1, nullptr);
  edgeBits.CreateBitmap(size.cx, size.cy, 1, 1, nullptr);
  CPictureDC shape(screen, shapeBits), edge(screen, edgeBits);
  shape.PatBlt(0, 0, size.cx + 1, size.cy + 1, WHITENESS);
  {
    CPictureDC picture(screen, original);
    picture.SetBkColor(picture.GetPixel(0, 0));
    shape.BitBlt(0, 0, size.cx, size.cy, &picture, 0, 0, SRCCOPY);
  }

  CBitmap resultBits;
  resultBits.CreateCompatibleBitmap(&screen, size.cx, size.cy);
  {
    CPictureDC result(screen, resultBits);
    result.FillSolidRect(0, 0, size.cx, size.cy, GetSysColor(COLOR_3DFACE));
    result.SetBkColor(RGB(255, 255, 255));
    result.SetTextColor(RGB(0, 0, 0));
    // An edge is where one of the two is black and the other, a step aside, is white.
    const auto paintEdge = [&](int inner, int outer, int color) {
      edge.BitBlt(0, 0, size.cx, size.cy, &shape, inner, inner, SRCCOPY);
      edge.BitBlt(0, 0, size.cx, size.cy, &shape, outer, outer, MERGEPAINT);
      const HGDIOBJ before = ::SelectObject(result, ::GetSysColorBrush(color));
      result.BitBlt(0, 0, size.cx, size.cy, &edge, 0, 0, brushWhereBlack);
      ::SelectObject(result, before);
    };
    paintEdge(0, 1, COLOR_3DHILIGHT);
    paintEdge(1, 0, COLOR_3DSHADOW);
  }
  return HBITMAP(resultBits.Detach());
}
