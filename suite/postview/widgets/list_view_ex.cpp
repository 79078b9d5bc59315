/*
 * Draws the rows of a report list itself, so that the highlight and focus frame reach the window's
 * right edge and not just the last column. OnSize keeps the client width that both drawing and
 * invalidating use. Changes of an item or of the focus invalidate the rows concerned, and the
 * control then asks DrawItem for each of them.
 */
#include "suite/postview/widgets/list_view_ex.h"

#include "suite/postview/widgets/text_drawing.h"

IMPLEMENT_DYNCREATE(CListViewEx, CListView)

BEGIN_MESSAGE_MAP(CListViewEx, CListView)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_DRAWITEM_REFLECT()
ON_NOTIFY_REFLECT_EX(LVN_ITEMCHANGED, &CListViewEx::OnItemChanged)
END_MESSAGE_MAP()

static constexpr int imageSize = 16;

BOOL CListViewEx::PreCreateWindow(CREATESTRUCT& description) {
  // The type bits are one value, not separate flags, so the old type is cleared before LVS_REPORT
  // is put in. Owner drawing works only in that type.
  description.style = (description.style & ~static_cast<LONG>(LVS_TYPEMASK)) |
                      static_cast<LONG>(LVS_REPORT | LVS_OWNERDRAWFIXED);
  return CListView::PreCreateWindow(description);
}

// --- What is to be drawn again ---

void CListViewEx::OnSize(UINT kind, int width, int height) {
  CListView::OnSize(kind, width, height);
  m_nClientWidth = width;
}

// Also the strip behind the last column, which the control leaves alone.
void CListViewEx::RedrawRow(int row) {
  CRect area;
  // A row number without a rectangle is ignored.
  if (!GetListCtrl().GetItemRect(row, area, LVIR_BOUNDS)) return;
  area.right = std::max<int>(area.right, m_nClientWidth);
  InvalidateRect(area);
}

void CListViewEx::RedrawSelection() {
  const CListCtrl& list = GetListCtrl();
  // The page count covers only rows that are wholly visible, so one more is added for a row cut
  // off at the bottom. With top row 10, 5 per page and 12 items, the end is min(16, 12) = 12.
  const int end = std::min(list.GetTopIndex() + list.GetCountPerPage() + 1, list.GetItemCount());
  for (int row = list.GetTopIndex(); row < end; ++row)
    if (list.GetItemState(row, LVIS_SELECTED | LVIS_FOCUSED)) RedrawRow(row);
}

// The highlight depends on the focus, so selected rows must be drawn again when it comes or goes.
void CListViewEx::OnSetFocus(CWnd* before) {
  CListView::OnSetFocus(before);
  RedrawSelection();
}

void CListViewEx::OnKillFocus(CWnd* next) {
  CListView::OnKillFocus(next);
  RedrawSelection();
}

BOOL CListViewEx::OnItemChanged(NMHDR* notice, LRESULT*) {
  RedrawRow(reinterpret_cast<const NMLISTVIEW*>(notice)->iItem);
  return FALSE;  // its parent hears of it too
}

// --- A row ---

void CListViewEx::DrawItem(LPDRAWITEMSTRUCT drawn) {
  const CListCtrl& list = GetListCtrl();
  CDC& context = *CDC::FromHandle(drawn->hDC);
  LVITEM item{};
  item.mask = LVIF_IMAGE | LVIF_STATE;
  item.iItem = static_cast<int>(drawn->itemID);
  // GetItem reports only the state bits asked for here; selection, focus, drop target and state
  // picture are all needed below.
  item.stateMask = static_cast<UINT>(-1);
  if (!list.GetItem(&item)) return;

  const BOOL hasFocus = GetFocus() == this;
  // A drop target is highlighted in any case, a selected row only with the focus or with
  // LVS_SHOWSELALWAYS.
  const BOOL isHighlighted =
      (item.state & LVIS_DROPHILITED) ||
      ((item.state & LVIS_SELECTED) && (hasFocus || (GetStyle() & LVS_SHOWSELALWAYS)));
  CRect row = drawn->rcItem;
  row.right = std::max<int>(row.right, m_nClientWidth);
  context.FillSolidRect(row, isHighlighted ? GetSysColor(COLOR_HIGHLIGHT) : list.GetBkColor());
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(isHighlighted ? GetSysColor(COLOR_HIGHLIGHTTEXT) : list.GetTextColor());

  CRect cell = row;
  // Moves cell.left past the pictures, which is where the first column's text begins.
  DrawImages(context, cell, item, isHighlighted);
  DrawCells(context, row, cell.left, item.iItem);
  if (hasFocus && (item.state & LVIS_FOCUSED)) context.DrawFocusRect(row);
}

// Leaves the room behind them.
void CListViewEx::DrawImages(CDC& context, CRect& cell, const LVITEM& item,
                             BOOL isHighlighted) const {
  const int top = cell.top + (cell.Height() - imageSize) / 2;
  // The state picture's number sits in bits 12 to 15 and counts from 1, with 0 for none: 0x2000
  // gives 2, drawn as picture 1 of the list.
  const int state = static_cast<int>((item.state & LVIS_STATEIMAGEMASK) >> 12);
  CImageList* const states = GetListCtrl().GetImageList(LVSIL_STATE);
  if (states && state > 0) {
    states->Draw(&context, state - 1, CPoint(cell.left, top), ILD_TRANSPARENT);
    cell.left += imageSize;
  }
  if (CImageList* const images = GetListCtrl().GetImageList(LVSIL_SMALL)) {
    const UINT style = isHighlighted ? ILD_TRANSPARENT | ILD_BLEND50 : ILD_TRANSPARENT;
    images->Draw(&context, item.iImage, CPoint(cell.left, top), style);
    cell.left += imageSize;
  }
}

void CListViewEx::DrawCells(CDC& context, CRect row, int left, int index) const {
  constexpr int firstMargin = 4, margin = 12;
  const CListCtrl& list = GetListCtrl();
  LVCOLUMN column{};
  column.mask = LVCF_FMT | LVCF_WIDTH;
  int right = row.left;
  // Ends when GetColumn fails behind the last column. `right` still holds the previous column's
  // edge here; only the first cell starts at `left`. With pictures taking 32 of a first column of
  // 100, its text gets 32 to 100.
  for (int i = 0; list.GetColumn(i, &column); ++i) {
    CRect cell(i ? right : left, row.top, right + column.cx, row.bottom);
    right += column.cx;
    // Room for both sides together: 12 leaves 6 on each side, 4 leaves 2.
    const int room = i ? margin : firstMargin;
    const CString text =
        FitTextWithEllipsis(context, list.GetItemText(index, i), cell.Width(), room);
    cell.DeflateRect(room / 2, 0);
    const int format = column.fmt & LVCFMT_JUSTIFYMASK;
    const UINT alignment = format == LVCFMT_RIGHT    ? DT_RIGHT
                           : format == LVCFMT_CENTER ? DT_CENTER
                                                     : DT_LEFT;
    // DT_NOPREFIX shows an ampersand as it is, not as an underline.
    context.DrawText(text, cell, alignment | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
  }
}
