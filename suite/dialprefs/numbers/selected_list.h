#pragma once

#include <vector>

#include "suite/accessbook/access_number.h"
#include "suite/skinframe/skinframe.h"

// The access numbers that were chosen for a location, in the order in which they are dialed.
class CSelectedList : public CEListCtrl {
 public:
  void AddColumns();  // once

  const std::vector<CPhoneNumber>& GetNumbers() const { return m_numbers; }
  void SetNumbers(std::vector<CPhoneNumber> numbers);
  bool Contains(const CPhoneNumber& number) const;

  void Add(const CPhoneNumber& number);  // as the last one
  void AddFirst(const CPhoneNumber& number);
  std::vector<CPhoneNumber> RemoveSelected();  // gives what went

  std::vector<int> GetSelectedRows() const;
  // The selected ones by one place, -1 up or 1 down.
  bool CanMove(int step) const;
  void Move(int step);

 private:
  void Show(const std::vector<int>& selected);
  void FitCities();

  std::vector<CPhoneNumber> m_numbers;
};
