#include "suite/skinframe/controls/list_control.h"

#include "suite/mfcplus/empty_text.h"

BEGIN_MESSAGE_MAP(CEListCtrl, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_LBUTTONDOWN()
ON_WM_KEYDOWN()
ON_WM_PAINT()
ON_NOTIFY(HDN_ITEMCLICKA, 0, &CEListCtrl::OnItemclick)
ON_NOTIFY(HDN_ITEMCLICKW, 0, &CEListCtrl::OnItemclick)
END_MESSAGE_MAP()

namespace {
constexpr int smallestKeptWidth = 70;
constexpr int checkedImage = 0x2000;
constexpr int uncheckedImage = 0x1000;
constexpr UINT rowState = 0xFF0F;  // all of a row's state but the cut and drop marks
}  // namespace

void CEListCtrl::SetEmptyText(const CString& text) {
  m_strEmptyText = text;
  Invalidate();
}

void CEListCtrl::OnPaint() {
  const bool isEmpty = !m_strEmptyText.IsEmpty() && GetItemCount() == 0;
  // The text stands where no row was, so that new rows don't cover all of it.
  if (std::exchange(m_bSaysEmpty, isEmpty) != isEmpty) Invalidate();
  CListCtrl::OnPaint();
  if (isEmpty) drawEmptyListText(*this, m_strEmptyText);
}

// --- Sorting

BOOL CEListCtrl::SortTextItems(int column, BOOL ascending, BOOL setSortImage, int low, int high) {
  if (column < 0 || column >= m_header.GetItemCount()) return FALSE;
  if (high == -1) high = GetItemCount() - 1;
  if (high <= low) return FALSE;

  int first = low, last = high;
  const CString pivot = GetItemText((low + high) / 2, column);
  const auto isBefore = [&](const CString& one, const CString& other) {
    return ascending ? strcmp(one, other) < 0 : strcmp(one, other) > 0;
  };
  while (first <= last) {
    while (first < high && isBefore(GetItemText(first, column), pivot)) ++first;
    while (last > low && isBefore(pivot, GetItemText(last, column))) --last;
    if (first > last) break;
    if (GetItemText(first, column) != GetItemText(last, column)) SwapRows(first, last);
    ++first;
    --last;
  }
  if (low < last) SortTextItems(column, ascending, FALSE, low, last);
  if (first < high) SortTextItems(column, ascending, FALSE, first, high);

  m_nSortColumn = column;
  m_bAscending = ascending;
  if (setSortImage) m_header.SetSortImage(column, ascending);
  return TRUE;
}

void CEListCtrl::SwapRows(int first, int second) {
  const auto recordOf = [&](int row) {
    LVITEM item{};
    item.mask = LVIF_IMAGE | LVIF_PARAM | LVIF_STATE;
    item.stateMask = rowState;
    item.iItem = row;
    GetItem(&item);
    return item;
  };
  LVITEM one = recordOf(first), other = recordOf(second);
  for (int column = 0; column < m_header.GetItemCount(); ++column) {
    const CString text = GetItemText(first, column);
    SetItemText(first, column, GetItemText(second, column));
    SetItemText(second, column, text);
  }
  one.iItem = second;
  other.iItem = first;
  SetItem(&other);
  SetItem(&one);
}

void CEListCtrl::OnItemclick(NMHDR* notice, LRESULT* result) {
  const auto* const click = reinterpret_cast<NMHEADER*>(notice);
  if (click->iButton == 0) {
    const CWaitCursor wait;
    SortTextItems(click->iItem, click->iItem == m_nSortColumn ? !m_bAscending : TRUE);
  }
  *result = 0;
}

// --- Columns

BOOL CEListCtrl::BuildColumns(int count, int* widths, int* stringIds) {
  for (int i = 0; i < count; ++i) {
    CString heading;
    heading.LoadString(static_cast<UINT>(stringIds[i]));
    InsertColumn(i, heading, LVCFMT_LEFT, widths[i]);
  }
  if (m_bSaveState) LoadColumnWidths();
  return TRUE;
}

BOOL CEListCtrl::SetColumnWidth(int column, int width) {
  if (width) return CListCtrl::SetColumnWidth(column, width);
  const int kept = GetRegColumnWidth(column);
  if (kept >= smallestKeptWidth) return CListCtrl::SetColumnWidth(column, kept);
  AutoSizeColumn(column);
  return TRUE;
}

void CEListCtrl::AutoSizeColumn(int column) {
  SetRedraw(FALSE);
  CListCtrl::SetColumnWidth(column, LVSCW_AUTOSIZE);
  int content = GetColumnWidth(column);
  CListCtrl::SetColumnWidth(column, LVSCW_AUTOSIZE_USEHEADER);
  int heading = GetColumnWidth(column);
  if (column == 0 && GetImageList(LVSIL_SMALL)) content += GetSystemMetrics(SM_CXSMICON);
  if (column != m_header.GetItemCount() - 1 && !(GetStyle() & LVS_NOSORTHEADER)) {
    CClientDC dc(this);  // room for the arrow
    heading += 3 * std::min(6, 2 * dc.GetTextExtent(" ", 1).cx);
  }
  CListCtrl::SetColumnWidth(column, std::max(content, heading));
  SetRedraw(TRUE);
}

void CEListCtrl::SaveColumnState(CString section, CString entry) {
  m_strSection = section;
  m_strEntry = entry;
  m_bSaveState = TRUE;
}

void CEListCtrl::SaveColumnWidths() {
  CString widths, width;
  for (int column = 0; column < m_header.GetItemCount(); ++column) {
    width.Format("%d,", GetColumnWidth(column));
    widths += width;
  }
  // The program's object may have gone before its last window.
  if (CWinApp* const program = AfxGetApp())
    program->WriteProfileString(m_strSection, m_strEntry, widths);
}

void CEListCtrl::LoadColumnWidths() {
  for (int column = 0; column < m_header.GetItemCount(); ++column) SetColumnWidth(column, 0);
}

int CEListCtrl::GetRegColumnWidth(int column) {
  CString width;
  AfxExtractSubString(width, AfxGetApp()->GetProfileString(m_strSection, m_strEntry), column, ',');
  return atoi(width);
}

// --- Rows

void CEListCtrl::SetExtendedStyle(DWORD styles) {
  CListCtrl::SetExtendedStyle(GetExtendedStyle() | styles);
}

int CEListCtrl::ChangeItemState(int item, int state) {
  int image = state;
  if (image == 0)
    image = GetItemState(item, LVIS_STATEIMAGEMASK) == checkedImage ? uncheckedImage : checkedImage;
  SetItemState(item, static_cast<UINT>(image), LVIS_STATEIMAGEMASK);
  SetItemState(item, LVIS_FOCUSED | LVIS_SELECTED, LVIS_FOCUSED | LVIS_SELECTED);
  return state;
}

void CEListCtrl::OnLButtonDown(UINT flags, CPoint point) {
  SetFocus();
  UINT place = 0;
  const int row = HitTest(point, &place);
  CRect icon;
  if (row >= 0 && place & LVHT_ONITEMSTATEICON && GetItemRect(row, &icon, LVIR_ICON) &&
      point.x < icon.left)
    ClickCheckBox(row);
  CListCtrl::OnLButtonDown(flags, point);
}

// The space key turns a check box that isn't the system's own.
void CEListCtrl::OnKeyDown(UINT key, UINT repeats, UINT flags) {
  const int row = GetNextItem(-1, LVNI_FOCUSED);
  if (key == VK_SPACE && row >= 0 && !(GetExtendedStyle() & LVS_EX_CHECKBOXES) &&
      GetItemState(row, LVIS_STATEIMAGEMASK))
    ClickCheckBox(row);
  else
    CListCtrl::OnKeyDown(key, repeats, flags);
}

// A list whose check boxes are the system's own turns the clicked one around itself, afterwards.
void CEListCtrl::ClickCheckBox(int row) {
  const bool systemTurns = GetExtendedStyle() & LVS_EX_CHECKBOXES;
  if (GetSelectedCount() <= 1) {
    if (!systemTurns) ChangeItemState(row, 0);
    return;
  }
  for (POSITION position = GetFirstSelectedItemPosition(); position;) {
    const int selected = GetNextSelectedItem(position);
    ChangeItemState(selected, selected == row && systemTurns ? uncheckedImage : checkedImage);
  }
}

// --- Beginning and end

bool CEListCtrl::TakeOverHeader() {
  if (m_header.m_hWnd) return true;
  if (!m_header.SubclassDlgItem(0, this)) return false;
  m_header.FlatHeader(m_bBoldHeader);
  SaveColumnState("Settings", "Control");
  return true;
}

int CEListCtrl::OnCreate(CREATESTRUCT* description) {
  if (CListCtrl::OnCreate(description) == -1) return -1;
  return TakeOverHeader() ? 0 : -1;
}

void CEListCtrl::PreSubclassWindow() {
  CListCtrl::PreSubclassWindow();
  TakeOverHeader();
}

void CEListCtrl::OnDestroy() {
  if (m_bSaveState) SaveColumnWidths();
  CListCtrl::OnDestroy();
}
