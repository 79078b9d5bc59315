#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "suite/accessbook/access_number.h"
#include "suite/skinframe/skinframe.h"

// The list of access numbers to choose from. It may hold tens of thousands, so it keeps them itself
// and the control asks only for those that show.
class CAvailableList : public CEListCtrl {
 public:
  enum Column { phone, city, state, comment, services };

  void SetColumns(const std::vector<Column>& columns);
  // A text in place of numbers.
  void ShowNote(const CString& note);

  // Sorts and shows what was added. Numbers that read the same are added once.
  void Clear();
  void Add(const CPhoneNumber& number);
  void ShowAdded();
  void Remove(int row);

  const CPhoneNumber& GetNumber(int row) const;
  bool HasNumbers() const { return !m_rows.empty(); }
  std::vector<int> GetSelectedRows();
  // The nearest row there is, with as many others in sight as possible.
  void Select(int row);
  int FindPhone(const CString& beginning) const;  // -1: none

 protected:
  void OnGetText(NMHDR* notice, LRESULT* result);
  void OnHeadingClicked(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  struct Row {
    std::unique_ptr<CPhoneNumber> number;
    CString phone;
    CString comment;
  };

  static const CString& TextOf(const Row& row, Column column);
  void Sort();
  void FitColumns();
  int ContentWidth(int column);

  std::vector<Column> m_columns;
  std::vector<Row> m_rows;
  std::unordered_set<std::string> m_phones;
  CString m_strNote;
  int m_nSortedBy = 0;
  bool m_bDescending = false;
};
