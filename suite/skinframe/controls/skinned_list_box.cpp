#include "suite/skinframe/controls/skinned_list_box.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/picture_dc.h"
#include "suite/skinframe/theme/theme_data.h"

BEGIN_MESSAGE_MAP(CEListBox, CListBox)
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_WM_CTLCOLOR_REFLECT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_SETFONT, &CEListBox::OnSetFont)
END_MESSAGE_MAP()

namespace {

CECtrlImg* themePicture() { return CEButton::GetskinframeData()->GetImage(CECtrlImg::listBox); }

// The first place from `x` on in the top row whose colour is, or isn't, the marker's.
int skip(CDC& picture, int x, int width, COLORREF marker, bool whileMarker) {
  while (x < width && (picture.GetPixel(x, 0) == marker) == whileMarker) ++x;
  return x;
}

}  // namespace

// Six cells side by side, then, behind pixels in the marker's colour, the three colours of texts.
// The marker's colour is that of the lower right corner.
BOOL CEListBox::Init() {
  CECtrlImg* const image = themePicture();
  if (!image) return FALSE;
  CClientDC screen(this);
  CPictureDC picture(screen, *image);
  const int width = image->GetWidth(), height = image->GetHeight();
  const COLORREF marker = picture.GetPixel(width - 1, height - 1);
  const int end = skip(picture, 0, width, marker, false);
  const int cellWidth = end / cellCount;
  for (int cell = 0; cell < cellCount; ++cell)
    m_rcCell[cell] = CRect(CPoint(cell * cellWidth, 0), CSize(cellWidth, height));
  const int colors = skip(picture, end, width, marker, true);
  for (int i = 0; i < 3; ++i) m_crText[i] = picture.GetPixel(colors + i, 0);
  m_nSliceWidth = std::min(20, cellWidth);
  m_nSliceStart = std::max(0, cellWidth / 2 - 10);
  m_nOffset = 4;
  m_bInit = TRUE;
  return TRUE;
}

// A new font comes with a new theme.
LRESULT CEListBox::OnSetFont(WPARAM, LPARAM) {
  m_bInit = FALSE;
  return Default();
}

void CEListBox::MeasureItem(MEASUREITEMSTRUCT* item) {
  if (!m_bInit && !Init()) return;
  CRect client;
  GetClientRect(&client);
  item->itemWidth = static_cast<UINT>(client.Width());
  item->itemHeight = static_cast<UINT>(m_rcCell[normal].Height());
}

void CEListBox::DrawRow(CDC& target, CDC& picture, Cell cell, int y, int width) const {
  const CRect& from = m_rcCell[cell];
  const int half = from.Width() / 2;
  const auto copy = [&](int x, int left, int length) {
    target.BitBlt(x, y, length, from.Height(), &picture, from.left + left, 0, SRCCOPY);
  };
  copy(0, 0, half);
  for (int x = half; x < width - half; x += m_nSliceWidth) copy(x, m_nSliceStart, m_nSliceWidth);
  copy(width - half, half, from.Width() - half);
}

void CEListBox::DrawItem(DRAWITEMSTRUCT* item) {
  if ((!m_bInit && !Init()) || item->itemID == UINT(-1)) return;
  CECtrlImg* const image = themePicture();
  CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  if (!image || !frame) return;
  const int index = static_cast<int>(item->itemID);
  const Cell cell = item->itemState & ODS_SELECTED ? selected
                    : index == m_nHover            ? hovered
                                                   : normal;

  // The row stands a little lower than the item's place.
  CDC& dc = *CDC::FromHandle(item->hDC);
  const CRect place(item->rcItem);
  const CSize size(place.Width(), m_rcCell[cell].Height());
  CPictureDC row(dc, size), picture(dc, *image);
  DrawRow(row, picture, cell, 0, size.cx);
  CString text;
  GetText(index, text);
  CFont* const before = row.SelectObject(frame->GetDialogFont());
  row.SetBkMode(TRANSPARENT);
  row.SetTextColor(m_crText[cell]);
  CRect textRect(CPoint(0, 0), size);
  row.DrawText(text, &textRect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
  row.SelectObject(before);
  dc.SelectClipRgn(nullptr);
  dc.BitBlt(place.left, place.top + m_nOffset, size.cx, size.cy, &row, 0, 0, SRCCOPY);
}

BOOL CEListBox::OnEraseBkgnd(CDC* dc) {
  CECtrlImg* const image = themePicture();
  if (!image || (!m_bInit && !Init())) return CListBox::OnEraseBkgnd(dc);
  CRect client;
  GetClientRect(&client);
  CPictureDC picture(*dc, *image);
  const int height = m_rcCell[ground].Height(), last = client.Height() - height;
  int y = 0;
  do {
    DrawRow(*dc, picture, ground, y, client.Width());
    y += std::max(1, height - 1);
  } while (y < last);
  DrawRow(*dc, picture, topEdge, 0, client.Width());
  DrawRow(*dc, picture, bottomEdge, last, client.Width());
  return TRUE;
}

HBRUSH CEListBox::OnCtlColor(CDC* dc, CWnd* window, UINT type) {
  CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  if (!frame) return CListBox::OnCtlColor(dc, window, type);
  dc->SetBkMode(TRANSPARENT);
  return *frame->GetFaceBrush();
}

// The list's own ground is drawn already and stays.
HBRUSH CEListBox::CtlColor(CDC*, UINT) { return HBRUSH(::GetStockObject(NULL_BRUSH)); }

void CEListBox::InvalidateItem(int index) {
  if (index < 0) return;
  CRect rect;
  GetItemRect(index, &rect);
  rect.OffsetRect(0, m_nOffset);
  InvalidateRect(&rect, FALSE);
}

void CEListBox::OnMouseMove(UINT flags, CPoint point) {
  BOOL outside = FALSE;
  int under = static_cast<int>(ItemFromPoint(point, outside));
  if (outside || under >= GetCount()) under = -1;
  if (under != m_nHover) {
    InvalidateItem(std::exchange(m_nHover, under));
    InvalidateItem(m_nHover);
  }
  // The capture tells when the mouse leaves the list.
  if (!(flags & MK_LBUTTON)) {
    m_bPressed = FALSE;
    if (under >= 0) {
      if (GetCapture() != this) SetCapture();
    } else if (GetCapture() == this) {
      ReleaseCapture();
    }
  }
  CListBox::OnMouseMove(flags, point);
}

void CEListBox::OnLButtonDown(UINT flags, CPoint point) {
  if (!m_bPressed) {
    m_bPressed = TRUE;
    SetCapture();
  }
  CListBox::OnLButtonDown(flags, point);
}

void CEListBox::OnLButtonUp(UINT flags, CPoint point) {
  if (m_bPressed) {
    m_bPressed = FALSE;
    ReleaseCapture();
    GetParent()->PostMessage(
        WM_COMMAND, MAKEWPARAM(static_cast<WORD>(GetDlgCtrlID()), LBN_SELCHANGE), m_hWnd.number());
  }
  CListBox::OnLButtonUp(flags, point);
}
