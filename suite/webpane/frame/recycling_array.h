// A list of the newest things, up to a limit.
#pragma once

#include "platform/classlib/classlib.h"

// Once it is full, each new element takes the place of the oldest one.
template <class TYPE, class ARG_TYPE>
class CRecyclingArray : public CArray<TYPE, ARG_TYPE> {
 public:
  // The place of the element, as GetAt counts.
  int Add(ARG_TYPE element) {
    if (this->GetSize() < m_nCapacity) {
      m_nCurrent = static_cast<int>(CArray<TYPE, ARG_TYPE>::Add(element));
    } else {
      m_nCurrent = m_nCurrent + 1 < m_nCapacity ? m_nCurrent + 1 : 0;
      this->SetAt(m_nCurrent, element);
    }
    return m_nCurrent;
  }
  // 0 is the newest.
  const TYPE& GetRecent(int age) const {
    const int index = m_nCurrent - age;
    return this->GetAt(index < 0 ? index + static_cast<int>(this->GetSize()) : index);
  }
  void SetCapacity(int capacity) { m_nCapacity = capacity; }
  void RemoveAll() {
    CArray<TYPE, ARG_TYPE>::RemoveAll();
    m_nCurrent = 0;
  }

 private:
  int m_nCapacity = 10;
  int m_nCurrent = 0;
};
