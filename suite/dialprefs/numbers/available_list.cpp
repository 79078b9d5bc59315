/*
 * Shows access numbers in a virtual list: the rows live in m_rows and the control fetches each
 * text through OnGetText. Filling takes three steps: Clear, Add for each number, then ShowAdded,
 * which sorts, tells the control the count and fits the columns. SetColumns must come before that,
 * as sorting and measuring go by m_columns. Row numbers are positions in m_rows, so they hold only
 * until the next sort or removal.
 */
#include "suite/dialprefs/numbers/available_list.h"

#include <numeric>
#include <set>

#include "suite/accessbook/access_messages.h"
#include "suite/dialprefs/resource.h"

BEGIN_MESSAGE_MAP(CAvailableList, CEListCtrl)
ON_NOTIFY_REFLECT(LVN_GETDISPINFO, &CAvailableList::OnGetText)
ON_NOTIFY(HDN_ITEMCLICKA, 0, &CAvailableList::OnHeadingClicked)
ON_NOTIFY(HDN_ITEMCLICKW, 0, &CAvailableList::OnHeadingClicked)
END_MESSAGE_MAP()

namespace {

constexpr UINT headings[] = {IDS_PHONE_NUMBER, IDS_CITY, IDS_STATE, IDS_COMMENT, IDS_SERVICES};
constexpr UINT selectedAndFocused = LVIS_SELECTED | LVIS_FOCUSED;

}  // namespace

// ---- Columns -----------------------------------------------------------------------------------

void CAvailableList::SetColumns(const std::vector<Column>& columns) {
  Clear();
  while (DeleteColumn(0))
    ;
  m_columns = columns;
  m_nSortedBy = 0;
  m_bDescending = false;
  for (std::size_t index = 0; index < columns.size(); ++index) {
    CString heading;
    heading.LoadString(headings[columns[index]]);
    InsertColumn(static_cast<int>(index), heading);
    CEListCtrl::SetColumnWidth(static_cast<int>(index), LVSCW_AUTOSIZE_USEHEADER);
  }
}

const CString& CAvailableList::TextOf(const Row& row, Column column) {
  switch (column) {
    case phone:
      return row.phone;
    case city:
      return row.number->m_strCity;
    case state:
      return row.number->m_strState;
    case comment:
      return row.comment;
    default:
      return row.number->m_strServices;
  }
}

// Only the longest texts are measured: all of them would take seconds.
int CAvailableList::ContentWidth(int column) {
  constexpr std::size_t measured = 12;
  std::set<std::pair<int, std::string>> longest;
  for (const Row& row : m_rows) {
    const CString& text = TextOf(row, m_columns[static_cast<std::size_t>(column)]);
    // The set is ordered by length, so its first entry is the shortest one kept. With 12 texts
    // kept and the shortest of 9 characters, another one of 9 is skipped and one of 10 pushes the
    // shortest out.
    if (longest.size() >= measured && text.GetLength() <= longest.begin()->first) continue;
    longest.emplace(text.GetLength(), text.GetString());
    if (longest.size() > measured) longest.erase(longest.begin());
  }
  constexpr int margins = 14, arrow = 18;  // the arrow shows what the list is sorted by
  CString heading;
  heading.LoadString(headings[m_columns[static_cast<std::size_t>(column)]]);
  int width = GetStringWidth(heading) + margins + arrow;
  for (const auto& [length, text] : longest)
    width = std::max(width, GetStringWidth(text.c_str()) + margins);
  return width;
}

// The columns fill the list without scrolling if that is possible: the last one gives way first,
// then comments, then cities.
void CAvailableList::FitColumns() {
  const int count = static_cast<int>(m_columns.size());
  if (!count) return;
  constexpr int narrow = 10;  // without a scroll bar below
  for (int column = 0; column < count; ++column) CEListCtrl::SetColumnWidth(column, narrow);
  CRect area;
  GetClientRect(&area);
  std::vector<int> widths;
  for (int column = 0; column < count; ++column) widths.push_back(ContentWidth(column));
  const auto excess = [&] {
    return std::accumulate(widths.begin(), widths.end(), 0) - area.Width();
  };
  const auto shrink = [&](Column column, int percent) {
    const auto place = std::ranges::find(m_columns, column);
    if (place == m_columns.end() || excess() <= 0) return;
    int& width = widths[static_cast<std::size_t>(place - m_columns.begin())];
    // A column gives up what is in excess, but keeps its percentage. At 200 wide and 75 percent,
    // an excess of 30 makes it 170; an excess of 80 makes it 150 and leaves 50 for the next column
    // to give.
    width = std::max(width - excess(), width * percent / 100);
  };
  shrink(m_columns.back(), 75);
  shrink(comment, 75);
  shrink(city, 85);
  // A negative excess is spare room, and subtracting it widens the last column to the edge.
  if (excess() < 0) widths.back() -= excess();
  for (int column = 0; column < count; ++column)
    CEListCtrl::SetColumnWidth(column, widths[static_cast<std::size_t>(column)]);
}

// ---- Rows --------------------------------------------------------------------------------------

void CAvailableList::Clear() {
  m_strNote.Empty();
  m_rows.clear();
  m_phones.clear();
  SetItemCountEx(0, 0);
}

void CAvailableList::ShowNote(const CString& note) {
  Clear();
  m_strNote = note;
  // One row without a number behind it: OnGetText supplies the note for row 0 as long as m_rows is
  // empty.
  SetItemCountEx(1, 0);
  UpdateWindow();
}

void CAvailableList::Add(const CPhoneNumber& number) {
  CString text = GetDisplayPhoneNumber(number), remark;
  // The text as displayed is the key, so a second number that reads the same is dropped even if
  // its other fields differ.
  if (!m_phones.emplace(text.GetString()).second) return;
  if (number.m_lShortMsgID)
    remark = GetPopMessage(static_cast<DWORD>(number.m_lShortMsgID), nullptr);
  // The row owns a copy, so it doesn't depend on the list that the number came from, and sorting
  // moves only a pointer.
  m_rows.push_back({std::make_unique<CPhoneNumber>(number), std::move(text), std::move(remark)});
}

void CAvailableList::ShowAdded() {
  Sort();
  SetItemCountEx(static_cast<int>(m_rows.size()), 0);
  FitColumns();
  Invalidate();
}

void CAvailableList::Remove(int row) {
  const auto place = m_rows.begin() + row;
  // The text is forgotten too, else Add would refuse this number when it is offered again. It goes
  // first because the key is read from the row.
  m_phones.erase(place->phone.GetString());
  m_rows.erase(place);
  SetItemCountEx(static_cast<int>(m_rows.size()), 0);
}

const CPhoneNumber& CAvailableList::GetNumber(int row) const {
  return *m_rows[static_cast<std::size_t>(row)].number;
}

std::vector<int> CAvailableList::GetSelectedRows() {
  std::vector<int> rows;
  // The row of a note can be selected in the control, but stands for no number.
  if (m_rows.empty()) return rows;
  // The search goes downwards, so the rows come in ascending order; callers that remove several
  // rely on this.
  for (int row = GetNextItem(-1, LVNI_SELECTED); row >= 0; row = GetNextItem(row, LVNI_SELECTED))
    rows.push_back(row);
  return rows;
}

void CAvailableList::Select(int row) {
  const int last = static_cast<int>(m_rows.size()) - 1;
  if (last < 0) return;
  // After the last of five rows was removed, a request for row 4 selects row 3.
  row = std::clamp(row, 0, last);
  // Index -1 means all items, so whatever was selected before is given up first.
  SetItemState(-1, 0, selectedAndFocused);
  SetItemState(row, selectedAndFocused, selectedAndFocused);
  SetSelectionMark(row);
  EnsureVisible(row, FALSE);
}

int CAvailableList::FindPhone(const CString& beginning) const {
  // The first match in the present sort order wins.
  const auto found = std::ranges::find_if(
      m_rows, [&](const Row& row) { return row.phone.view().starts_with(beginning.view()); });
  return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

void CAvailableList::OnGetText(NMHDR* notice, LRESULT* result) {
  *result = 0;
  LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(notice)->item;
  if (!(item.mask & LVIF_TEXT) || item.cchTextMax <= 0) return;
  const auto row = static_cast<std::size_t>(item.iItem);
  const auto column = static_cast<std::size_t>(item.iSubItem);
  const CString* text = m_rows.empty() && item.iSubItem == 0 ? &m_strNote : nullptr;
  if (row < m_rows.size() && column < m_columns.size())
    text = &TextOf(m_rows[row], m_columns[column]);
  // Copies at most cchTextMax - 1 characters and ends them with a null. A row or column out of
  // range yields an empty text.
  lstrcpyn(item.pszText, text ? text->GetString() : "", item.cchTextMax);
}

// ---- Sorting -----------------------------------------------------------------------------------

// Numbers in the same place keep their order.
void CAvailableList::Sort() {
  if (m_columns.empty()) return;
  const Column column = m_columns[static_cast<std::size_t>(m_nSortedBy)];
  // Descending order turns the comparison round, not the finished list; otherwise equal rows would
  // swap places. The comparison is by bytes, so capitals come before small letters.
  std::ranges::stable_sort(m_rows, [&](const Row& one, const Row& other) {
    const int order = std::strcmp(TextOf(one, column), TextOf(other, column));
    return m_bDescending ? order > 0 : order < 0;
  });
  if (auto* const header = dynamic_cast<CEFlatHeaderCtrl*>(GetHeaderCtrl()))
    header->SetSortImage(m_nSortedBy, !m_bDescending);
}

void CAvailableList::OnHeadingClicked(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const auto& click = *reinterpret_cast<NMHEADER*>(notice);
  // Button 0 is the left one. While a note is shown there is nothing to sort.
  if (click.iButton != 0 || m_rows.empty()) return;
  const CWaitCursor wait;
  // A second click on the same heading reverses the order, a third restores it; another heading
  // starts ascending. It is worked out before m_nSortedBy changes, as it needs the former column.
  m_bDescending = click.iItem == m_nSortedBy && !m_bDescending;
  m_nSortedBy = click.iItem;
  Sort();
  // The control keeps its selection by row number, and after sorting those rows hold other
  // numbers.
  Select(0);
  Invalidate();
}
