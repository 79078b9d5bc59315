#include "suite/skinframe/controls/fill_bar.h"

#include "suite/skinframe/resource.h"

BEGIN_MESSAGE_MAP(CFillBar, CStatic)
ON_WM_PAINT()
ON_WM_DESTROY()
END_MESSAGE_MAP()

namespace {
constexpr COLORREF white = RGB(255, 255, 255);
constexpr UINT textFormat = DT_EXPANDTABS | DT_VCENTER;
}  // namespace

CFillBar::CFillBar() { m_strFormat.LoadString(IDS_PERCENT); }

void CFillBar::SetRange(UINT min, UINT max, BOOL erase) {
  m_nMin = min;
  m_nMax = max;
  Update(erase);
}

COLORREF CFillBar::SetColor(COLORREF color, BOOL erase) {
  const COLORREF before = std::exchange(m_crFill, color);
  Update(erase);
  return before;
}

void CFillBar::SetLevel(DWORD level, BOOL erase) {
  if (m_nMax <= m_nMin) return;
  const UINT inRange = std::clamp<UINT>(level, m_nMin, m_nMax);
  m_nLevel = static_cast<WORD>(inRange);
  m_nPercent = static_cast<int>(std::uint64_t{inRange - m_nMin} * 100 / (m_nMax - m_nMin));
  const UINT filled = static_cast<UINT>(m_nPercent * std::max(0, GetInnerRect().Width()) / 100);
  if (std::exchange(m_nFilled, filled) != filled) Update(erase);
}

void CFillBar::SetText(const char* format) { m_strFormat = format; }

void CFillBar::Reset(int) {
  m_nMin = m_nMax = 0;
  m_crFill = darkBlue;
  m_nPercent = 0;
  m_nFilled = 0;
  m_font.DeleteObject();
  const CRect inner = GetInnerRect();
  CClientDC(this).FillSolidRect(&inner, white);
}

void CFillBar::Update(BOOL erase) {
  Invalidate(erase);
  UpdateWindow();
}

CRect CFillBar::GetInnerRect() const {
  CRect rect;
  GetClientRect(&rect);
  rect.DeflateRect(1, 1);
  return rect;
}

void CFillBar::OnPaint() {
  CPaintDC dc(this);
  CRect frame;
  GetClientRect(&frame);
  dc.Draw3dRect(&frame, GetSysColor(COLOR_WINDOWFRAME), GetSysColor(COLOR_BTNSHADOW));
  const CRect inner = GetInnerRect();
  if (inner.Width() <= 0 || inner.Height() <= 0) return;
  CRect filled = inner, rest = inner;
  filled.right = rest.left = inner.left + static_cast<int>(m_nFilled);
  dc.FillSolidRect(&filled, m_crFill);
  dc.FillSolidRect(&rest, white);
  m_nPainted = m_nFilled;

  CString text;
  text.Format(m_strFormat, m_nPercent);
  const int saved = dc.SaveDC();
  FitFont(dc, text, inner);
  DrawPercentage(dc, text, inner);
  dc.RestoreDC(saved);
}

// The text shrinks until it fits; one pixel is the end.
void CFillBar::FitFont(CDC& dc, const CString& text, const CRect& inner) {
  if (m_font.GetSafeHandle())
    dc.SelectObject(&m_font);
  else
    dc.SelectStockObject(SYSTEM_FONT);
  for (;;) {
    CRect needed = inner;
    dc.DrawText(text, &needed, textFormat | DT_CALCRECT);
    if (needed.Width() <= inner.Width()) return;
    LOGFONT font{};
    dc.GetCurrentFont()->GetLogFont(&font);
    TEXTMETRIC metrics{};
    dc.GetTextMetrics(&metrics);
    const int height = font.lfHeight ? std::abs(font.lfHeight) : metrics.tmHeight;
    if (height <= 1) return;
    font.lfHeight = std::max(1, std::min(height - 1, height * inner.Width() / needed.Width()));
    dc.SelectStockObject(SYSTEM_FONT);
    m_font.DeleteObject();
    m_font.CreateFontIndirect(&font);
    dc.SelectObject(&m_font);
  }
}

// In the colour of the bar where the ground is white, and white where the bar is.
void CFillBar::DrawPercentage(CDC& dc, const CString& text, const CRect& inner) {
  CRect place = inner;
  dc.DrawText(text, &place, textFormat | DT_CALCRECT);
  const CSize size = place.Size();
  const int top = inner.top + std::max(1, (inner.Height() - size.cy) / 2);
  const int left = inner.left + std::max(0, (inner.Width() - size.cx) / 2);
  place = CRect(CPoint(left, top), size);
  place.IntersectRect(place, inner);

  const int edge = inner.left + static_cast<int>(m_nFilled);
  dc.SetBkMode(TRANSPARENT);
  for (const auto& [from, to, color] :
       {std::tuple(place.left, std::min(edge, int{place.right}), white),
        std::tuple(std::max(edge, int{place.left}), int{place.right}, m_crFill)}) {
    if (from >= to) continue;
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(from, place.top, to, place.bottom);
    dc.SetTextColor(color);
    dc.DrawText(text, &place, textFormat);
    dc.RestoreDC(saved);
  }
}

void CFillBar::OnDestroy() {
  m_font.DeleteObject();
  CStatic::OnDestroy();
}
