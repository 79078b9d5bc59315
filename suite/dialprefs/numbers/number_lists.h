// Library-internal: the lists of access numbers that all windows of the program share.
#pragma once

#include "suite/accessbook/access_number_list.h"

namespace dialprefs {

// One list, read from its file when it is first needed.
class NumberList {
 public:
  explicit NumberList(const char* file) : m_file(file) {}
  // 0, or the error; what could be read up to there is in the list.
  LONG Read();
  void Forget();  // it is read anew
  CPhoneList& Get() { return m_list; }

 private:
  const char* const m_file;
  CPhoneList m_list;
  bool m_isRead = false;
};

NumberList& allNumbers();          // with those that the user entered
NumberList& recommendedNumbers();  // for the user's own telephone number

bool hasRecommendedNumbers();
void deleteRecommendedNumbers();

// Into the list and the user's file, or out of both. The user is told when the file can't be saved.
void addUserNumber(const CPhoneNumber& number);  // nothing when it is there already
[[nodiscard]] bool deleteUserNumber(const CPhoneNumber& number);

}  // namespace dialprefs
