// The list of access numbers: the provider's, as it was downloaded, and those that the user added.
#pragma once

#include "suite/accessbook/access_number.h"

class EXPORTED CPhoneList : public CObject {
 public:
  CPhoneList() = default;
  explicit CPhoneList(const CString& file) { SetFile(file); }
  ~CPhoneList() override = default;

  // 87 for an empty name.
  LONG SetFile(const CString& file);
  // Loads the list ("phones.txt" unless another was set) behind what is there, the user's numbers
  // first. 0, the cause of a failed open, or 13 for an empty file or a row of an unknown country,
  // which ends the list.
  LONG Invoke(int withUserNumbers);
  // Writes the user's numbers, without a name to "UserPhones.txt" in the program's folder.
  [[nodiscard]] LONG Save(const char* file = nullptr);

  int GetSize() const { return m_numbers.GetSize(); }
  // FALSE outside the list; the number stays as it is.
  int GetPhoneNumber(int index, CPhoneNumber& number) const;
  CPhoneNumber& operator[](int index) { return m_numbers[index]; }
  const CPhoneNumber& operator[](int index) const { return m_numbers[index]; }
  int Add(const CPhoneNumber& number);
  void Delete(int index) { m_numbers.RemoveAt(index); }
  void Reset();

 protected:
  LONG Load(const char* file, int userEntered);
  LONG ParsePhoneNumber(const CString& line, int userEntered);

 private:
  LONG ReadRows(CStdioFile& file, int userEntered);

  CString m_strFile;
  CMapStringToString m_countryCodes;  // by country id
  CStringArray m_tollFree;            // prefixes
  CArray<CPhoneNumber, CPhoneNumber&> m_numbers;
  CStringArray m_unreadRows;  // of the user's file; written back as they were
};
