/*
 * Paints the rows of a report list and keeps their check boxes. The truth about a box is in the
 * item's CheckItem record: Toggle changes it, and ShowState copies it to the item's state, from
 * which DrawImages picks the picture. Mouse and keyboard both end in Toggle, which does nothing
 * before ShowCheckBoxes. Changes of size or focus repaint rows, because the mark depends on both.
 */
#include "suite/import/shared/check_list.h"

#include "suite/basekit/text.h"

IMPLEMENT_DYNCREATE(CListCtrlEx, CListCtrl)

BEGIN_MESSAGE_MAP(CListCtrlEx, CListCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_KEYDOWN()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

namespace {

constexpr int imageSize = 16;

// With "..." at its end where the text is too long.
CString fitText(CDC& dc, const CString& text, int width) {
  if (dc.GetTextExtent(text).cx <= width) return text;
  // Drops one more character from the end until the rest fits together with the dots. The dots
  // alone are the last resort, even if they are too wide themselves.
  for (int length = text.GetLength() - 1; length > 0; --length) {
    const CString cut = cutToSize(text, length) + "...";
    if (dc.GetTextExtent(cut).cx <= width) return cut;
  }
  return "...";
}

}  // namespace

BOOL CListCtrlEx::PreCreateWindow(CREATESTRUCT& description) {
  // Applies to a list created in code. One from a dialog template doesn't pass through here, so
  // its template has to bring the style.
  description.style &= ~LVS_TYPEMASK;
  description.style |= LVS_REPORT | LVS_OWNERDRAWFIXED;
  return CListCtrl::PreCreateWindow(description);
}

void CListCtrlEx::ShowCheckBoxes() {
  // This colour becomes the transparent part of the pictures, so a box must not contain it.
  constexpr COLORREF transparent = RGB(255, 0, 255);
  CClientDC screen(this);
  CDC memory;
  CBitmap strip;
  memory.CreateCompatibleDC(&screen);
  strip.CreateCompatibleBitmap(&screen, 2 * imageSize, imageSize);
  CBitmap* const before = memory.SelectObject(&strip);
  memory.FillSolidRect(CRect(0, 0, 2 * imageSize, imageSize), transparent);
  // The empty box starts at x = 1 and the checked one at x = 17, one in each 16-pixel half. They
  // become pictures 0 and 1.
  for (const int checked : {0, 1}) {
    CRect box(CPoint(checked * imageSize + 1, 1), CSize(13, 13));
    memory.DrawFrameControl(&box, DFC_BUTTON,
                            UINT{DFCS_BUTTONCHECK} | (checked ? UINT{DFCS_CHECKED} : 0u));
  }
  // An image list can't take a bitmap that is still selected into a device context.
  memory.SelectObject(before);
  m_checkBoxes.Create(imageSize, imageSize, ILC_COLORDDB | ILC_MASK, 2, 0);
  m_checkBoxes.Add(&strip, transparent);
  SetImageList(&m_checkBoxes, LVSIL_STATE);
}

// ---- Check boxes -------------------------------------------------------------------------------

void CListCtrlEx::ShowState(int item) {
  // State pictures count from 1, as 0 stands for none: 1 is the empty box and 2 the checked one.
  SetItemState(item, INDEXTOSTATEIMAGEMASK(IsChecked(item) ? 2 : 1), LVIS_STATEIMAGEMASK);
}

void CListCtrlEx::Toggle(int item) {
  // Without pictures the items' data need not be CheckItem records, so they mustn't be read.
  if (!m_checkBoxes.GetSafeHandle()) return;
  GetRecord(item)->m_bChecked = !GetRecord(item)->m_bChecked;
  ShowState(item);
}

// In a row of its own drawing the list can't tell the box from the text.
void CListCtrlEx::OnLButtonDown(UINT flags, CPoint point) {
  UINT place = 0;
  const int item = HitTest(point, &place);
  CRect icon;
  // In an owner-drawn row, what lies left of the icon counts as the box. If the icon starts at x =
  // 20, a click at 12 toggles and one at 30 just selects.
  if (item >= 0 && (place == LVHT_ONITEM && IsOwnerDrawn()
                        ? GetItemRect(item, &icon, LVIR_ICON) && point.x < icon.left
                        : place == LVHT_ONITEMSTATEICON))
    Toggle(item);
  CListCtrl::OnLButtonDown(flags, point);
}

void CListCtrlEx::OnLButtonDblClk(UINT flags, CPoint point) {
  UINT place = 0;
  const int item = HitTest(point, &place);
  const DWORD view = GetStyle() & LVS_TYPEMASK;
  // In the icon views a double-click anywhere on the item toggles it; in a report it doesn't.
  if (item >= 0 && (place & LVHT_ONITEM) && (view == LVS_ICON || view == LVS_SMALLICON))
    Toggle(item);
  CListCtrl::OnLButtonDblClk(flags, point);
}

void CListCtrlEx::OnKeyDown(UINT key, UINT repeats, UINT flags) {
  // With several rows selected, the space bar toggles the first one.
  const int item = GetNextItem(-1, LVNI_SELECTED);
  if (key == VK_SPACE && item >= 0) Toggle(item);
  CListCtrl::OnKeyDown(key, repeats, flags);
}

// ---- Drawing -----------------------------------------------------------------------------------

void CListCtrlEx::DrawItem(LPDRAWITEMSTRUCT description) {
  CDC& dc = *CDC::FromHandle(description->hDC);
  const int item = static_cast<int>(description->itemID);
  const bool hasFocus = GetFocus() == this;
  const UINT state = GetItemState(item, LVIS_SELECTED | LVIS_DROPHILITED | LVIS_FOCUSED);
  // A drop target is marked in any case, a selected row without the focus only if the list's style
  // asks for it.
  const bool marked = (state & LVIS_DROPHILITED) ||
                      ((state & LVIS_SELECTED) && (hasFocus || (GetStyle() & LVS_SHOWSELALWAYS)));
  CRect row, label, client;
  GetItemRect(item, &row, LVIR_BOUNDS);
  GetItemRect(item, &label, LVIR_LABEL);
  GetClientRect(&client);
  // The mark begins at the label, leaving box and icon outside, and reaches the farther of row end
  // and window edge. Columns that end at 300 in a window 400 wide give a mark up to 400.
  const CRect mark(label.left, row.top, std::max(row.right, client.right), row.bottom);
  // The whole width is cleared first, or an earlier mark would remain beside the columns.
  dc.FillSolidRect(CRect(row.left, row.top, mark.right, row.bottom), GetTextBkColor());
  if (marked) dc.FillSolidRect(mark, GetSysColor(COLOR_HIGHLIGHT));
  const COLORREF before =
      dc.SetTextColor(marked ? GetSysColor(COLOR_HIGHLIGHTTEXT) : GetTextColor());
  const int mode = dc.SetBkMode(TRANSPARENT);
  DrawImages(dc, item, row, marked);
  DrawTexts(dc, item, label);
  dc.SetBkMode(mode);
  dc.SetTextColor(before);
  // Drawn last, or the fill and the texts would cover it.
  if ((state & LVIS_FOCUSED) && hasFocus) dc.DrawFocusRect(mark);
}

void CListCtrlEx::DrawImages(CDC& dc, int item, const CRect& row, bool marked) {
  // The state picture's number is in bits 12 to 15: 0x2000 gives 2 and so picture 1, the checked
  // box. No state gives -1, and nothing is drawn.
  const int box = static_cast<int>(GetItemState(item, LVIS_STATEIMAGEMASK) >> 12) - 1;
  if (box >= 0 && m_checkBoxes.GetSafeHandle())
    m_checkBoxes.Draw(&dc, box, row.TopLeft(), ILD_TRANSPARENT);
  LVITEM image{};
  image.mask = LVIF_IMAGE;
  image.iItem = item;
  CImageList* const images = GetImageList(LVSIL_SMALL);
  CRect icon;
  if (images && GetItem(&image) && GetItemRect(item, &icon, LVIR_ICON) && row.Width() > 1)
    images->Draw(&dc, image.iImage, icon.TopLeft(),
                 UINT{ILD_TRANSPARENT} | (marked ? UINT{ILD_BLEND50} : 0u));
}

void CListCtrlEx::DrawTexts(CDC& dc, int item, CRect label) {
  constexpr UINT format = DT_SINGLELINE | DT_NOPREFIX | DT_VCENTER;
  constexpr int margin = 2, columnMargin = 6;
  CRect place = label;
  place.DeflateRect(margin, 0);
  dc.DrawText(fitText(dc, GetItemText(item, 0), place.Width()), place, format | DT_LEFT);
  LVCOLUMN column{};
  column.mask = LVCF_FMT | LVCF_WIDTH;
  // GetColumn fails after the last column, which ends the loop. Column 0 is drawn before it,
  // because its label leaves room for the pictures.
  for (int i = 1; GetColumn(i, &column); ++i) {
    // Each column starts where the one before it ended, so the label rectangle moves along the
    // row.
    label.left = label.right;
    label.right += column.cx;
    place = label;
    place.DeflateRect(columnMargin, 0);
    const CString text = GetItemText(item, i), shown = fitText(dc, text, place.Width());
    // A shortened text is drawn from the left, even in a right-aligned or centred column.
    const int side = shown == text ? column.fmt & LVCFMT_JUSTIFYMASK : LVCFMT_LEFT;
    dc.DrawText(shown, place,
                format | (side == LVCFMT_RIGHT    ? DT_RIGHT
                          : side == LVCFMT_CENTER ? DT_CENTER
                                                  : DT_LEFT));
  }
}

// The marks reach the window's edge.
void CListCtrlEx::OnSize(UINT type, int width, int height) {
  CListCtrl::OnSize(type, width, height);
  // The marks depend on the window's width, so the rows are redrawn in full and not just where the
  // window has grown.
  Invalidate();
}

void CListCtrlEx::OnSetFocus(CWnd* other) {
  CListCtrl::OnSetFocus(other);
  RepaintSelection(other);
}

void CListCtrlEx::OnKillFocus(CWnd* other) {
  CListCtrl::OnKillFocus(other);
  RepaintSelection(other);
}

void CListCtrlEx::RepaintSelection(const CWnd* other) {
  // The focus that moves between the list and a child window of its own leaves the marks as they
  // are.
  if (other && other->GetParent() == this) return;
  // Both kinds are needed, as the focused row need not be selected but still shows or loses its
  // focus rectangle.
  for (const int kind : {LVNI_FOCUSED, LVNI_SELECTED})
    for (int item = -1; (item = GetNextItem(item, kind)) >= 0;) RedrawItems(item, item);
  UpdateWindow();
}
