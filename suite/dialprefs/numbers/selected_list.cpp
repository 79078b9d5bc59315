#include "suite/dialprefs/numbers/selected_list.h"

#include "suite/dialprefs/resource.h"

namespace {

enum Column { position, phone, city, state, columnCount };
constexpr UINT headings[columnCount] = {IDS_POSITION, IDS_PHONE_NUMBER, IDS_CITY, IDS_STATE};
constexpr int widths[columnCount] = {30, 110, 0, 60};  // cities have the rest

}  // namespace

void CSelectedList::AddColumns() {
  for (int column = 0; column < columnCount; ++column) {
    CString heading;
    heading.LoadString(headings[column]);
    InsertColumn(column, heading, LVCFMT_LEFT, widths[column]);
  }
  FitCities();
}

// Many numbers bring a scroll bar, which takes its room from them.
void CSelectedList::FitCities() {
  constexpr int narrow = 10;  // without a scroll bar below
  SetColumnWidth(city, narrow);
  CRect area;
  GetClientRect(&area);
  SetColumnWidth(city, area.Width() - GetColumnWidth(position) - GetColumnWidth(phone) -
                           GetColumnWidth(state));
}

void CSelectedList::SetNumbers(std::vector<CPhoneNumber> numbers) {
  m_numbers = std::move(numbers);
  Show({0});
}

bool CSelectedList::Contains(const CPhoneNumber& number) const {
  return std::ranges::find(m_numbers, number) != m_numbers.end();
}

void CSelectedList::Add(const CPhoneNumber& number) {
  const std::vector<int> selected = GetSelectedRows();
  m_numbers.push_back(number);
  Show(selected.empty() ? std::vector{0} : selected);
}

void CSelectedList::AddFirst(const CPhoneNumber& number) {
  m_numbers.insert(m_numbers.begin(), number);
  Show({0});
}

std::vector<CPhoneNumber> CSelectedList::RemoveSelected() {
  const std::vector<int> rows = GetSelectedRows();
  std::vector<CPhoneNumber> removed;
  for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
    removed.push_back(m_numbers[static_cast<std::size_t>(*row)]);
    m_numbers.erase(m_numbers.begin() + *row);
  }
  if (!rows.empty()) Show({std::min(rows.front(), static_cast<int>(m_numbers.size()) - 1)});
  return removed;
}

std::vector<int> CSelectedList::GetSelectedRows() const {
  std::vector<int> rows;
  for (int row = GetNextItem(-1, LVNI_SELECTED); row >= 0; row = GetNextItem(row, LVNI_SELECTED))
    rows.push_back(row);
  return rows;
}

bool CSelectedList::CanMove(int step) const {
  const std::vector<int> rows = GetSelectedRows();
  const int last = static_cast<int>(m_numbers.size()) - 1;
  return !rows.empty() && (step < 0 ? rows.front() > 0 : rows.back() < last);
}

void CSelectedList::Move(int step) {
  if (!CanMove(step)) return;
  std::vector<int> rows = GetSelectedRows();
  if (step > 0) std::ranges::reverse(rows);
  for (int& row : rows) {
    std::swap(m_numbers[static_cast<std::size_t>(row)],
              m_numbers[static_cast<std::size_t>(row + step)]);
    row += step;
  }
  Show(rows);
}

void CSelectedList::Show(const std::vector<int>& selected) {
  SetRedraw(FALSE);
  DeleteAllItems();
  for (int row = 0; row < static_cast<int>(m_numbers.size()); ++row) {
    const CPhoneNumber& number = m_numbers[static_cast<std::size_t>(row)];
    InsertItem(row, std::to_string(row + 1).c_str());
    SetItemText(row, phone, GetDisplayPhoneNumber(number));
    SetItemText(row, city, number.m_strCity);
    SetItemText(row, state, number.m_strState);
  }
  SetRedraw(TRUE);
  FitCities();
  for (const int row : selected)
    if (row >= 0) SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  if (!selected.empty() && selected.front() >= 0) EnsureVisible(selected.front(), FALSE);
}
