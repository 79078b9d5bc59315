#include "suite/skinframe/controls/flat_header.h"

BEGIN_MESSAGE_MAP(CEFlatHeaderCtrl, CHeaderCtrl)
ON_WM_PAINT()
END_MESSAGE_MAP()

namespace {

// The margin beside a heading, from which the arrow's size comes too.
int marginOf(CDC& dc) { return std::min(6, 2 * dc.GetTextExtent(" ", 1).cx); }

void drawLines(CDC& dc, int color, std::initializer_list<CPoint> points) {
  CPen pen(PS_SOLID, 1, GetSysColor(color));
  CPen* const before = dc.SelectObject(&pen);
  dc.Polyline(points.begin(), static_cast<int>(points.size()));
  dc.SelectObject(before);
}

void fillColumn(CDC& dc, int x, int bottom, int color) {
  dc.FillSolidRect(x, 2, 1, bottom - 4, GetSysColor(color));
}

}  // namespace

void CEFlatHeaderCtrl::FlatHeader(BOOL bold) {
  if (bold) {
    LOGFONT font{};
    if (CFont* const current = GetFont()) current->GetLogFont(&font);
    font.lfWeight = FW_BOLD;
    m_fontBold.DeleteObject();
    m_fontBold.CreateFontIndirect(&font);
    SetFont(&m_fontBold);
  }
  m_bBold = bold;
  m_bFlat = TRUE;
}

int CEFlatHeaderCtrl::SetSortImage(int column, BOOL ascending) {
  const int before = std::exchange(m_nSortColumn, column);
  m_bAscending = ascending;
  HDITEM item{};
  item.mask = HDI_FORMAT;
  GetItem(column, &item);
  if (!(item.fmt & HDF_BITMAP)) {
    item.fmt |= HDF_OWNERDRAW;
    SetItem(column, &item);
    Invalidate();
  }
  return before;
}

void CEFlatHeaderCtrl::DrawItem(DRAWITEMSTRUCT* item) {
  CDC& dc = *CDC::FromHandle(item->hDC);
  CRect rect(item->rcItem);
  const int saved = dc.SaveDC();
  dc.IntersectClipRect(&rect);
  dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
  dc.SetBkMode(TRANSPARENT);
  dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
  const int margin = marginOf(dc);
  const int column = static_cast<int>(item->itemID);

  char text[256] = "";
  HDITEM heading{};
  heading.mask = HDI_TEXT | HDI_FORMAT;
  heading.pszText = text;
  heading.cchTextMax = sizeof text - 1;
  GetItem(column, &heading);

  CRect label = rect;
  if (item->itemState == ODS_SELECTED) {
    label.left += 1;
    label.top += 2;
    label.right += 1;
  }
  if (column == m_nSortColumn) label.right -= 3 * margin;
  label.left += margin;
  label.right -= margin;
  if (label.left < label.right) {
    UINT format = DT_SINGLELINE | DT_VCENTER | DT_NOCLIP | DT_NOPREFIX | DT_END_ELLIPSIS;
    if (heading.fmt & HDF_CENTER)
      format |= DT_CENTER;
    else if (heading.fmt & HDF_RIGHT)
      format |= DT_RIGHT;
    if (m_bBold) dc.SelectObject(&m_fontBold);
    dc.DrawText(text, -1, &label, format);
  }
  if (column == m_nSortColumn) DrawArrow(dc, rect, margin);
  dc.RestoreDC(saved);
}

// An outline; a lit side as buttons have it could not be seen on a light heading.
void CEFlatHeaderCtrl::DrawArrow(CDC& dc, const CRect& item, int size) const {
  const int right = item.right, bottom = item.bottom;
  const int tip = right - 2 * size, rightEnd = right - 3 * size / 2, leftEnd = right - 5 * size / 2;
  const int top = size - 1, base = bottom - size;
  if (m_bAscending) {
    drawLines(dc, COLOR_3DSHADOW, {{tip, top}, {rightEnd, base}, {leftEnd, base}, {tip, top}});
  } else {
    drawLines(dc, COLOR_3DSHADOW, {{tip, base}, {rightEnd, top}, {leftEnd, top}, {tip, base}});
  }
}

void CEFlatHeaderCtrl::OnPaint() {
  CHeaderCtrl::OnPaint();
  if (m_bFlat) DrawFlatBorder();
}

void CEFlatHeaderCtrl::DrawFlatBorder() {
  CRect rect;
  GetWindowRect(&rect);
  ScreenToClient(&rect);
  CClientDC dc(this);
  const COLORREF face = GetSysColor(COLOR_3DFACE);
  CRect inner = rect;
  inner.DeflateRect(1, 1);
  dc.Draw3dRect(&inner, face, face);
  dc.Draw3dRect(&rect, GetSysColor(COLOR_3DHILIGHT), GetSysColor(COLOR_3DSHADOW));
  fillColumn(dc, rect.right - 1, rect.bottom, COLOR_3DFACE);

  int x = 0;
  for (int column = 0; column < GetItemCount(); ++column) {
    HDITEM item{};
    item.mask = HDI_WIDTH;
    GetItem(column, &item);
    x += item.cxy;
    fillColumn(dc, x - 2, rect.bottom, COLOR_3DFACE);
    fillColumn(dc, x - 1, rect.bottom, COLOR_3DFACE);
    fillColumn(dc, x, rect.bottom, COLOR_3DSHADOW);
    fillColumn(dc, x + 1, rect.bottom, COLOR_3DHILIGHT);
  }
}
