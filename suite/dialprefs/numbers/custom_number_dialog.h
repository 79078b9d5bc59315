#pragma once

#include "suite/accessbook/access_number_list.h"
#include "suite/skinframe/skinframe.h"

// Asks for an access number that the provider's list doesn't have.
class CCustomNumberDlg : public CEDialog {
 public:
  // Begins with this country and state. A number of the list is refused.
  CCustomNumberDlg(const CPhoneList& list, DWORD countryId, const CString& state, CWnd* parent);
  const CPhoneNumber& GetNumber() const { return m_number; }

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnOK() override;
  void OnCountryChanged();
  void OnNumberChanged();
  DECLARE_MESSAGE_MAP()

 private:
  CComboBox& GetCountry();
  CComboBox& GetState();
  void FillStates(const CString& state);
  bool IsNorthAmerican();
  void LimitNumber();
  bool CheckLength();  // False, and the user was told: a part of the number is missing
  void Tell(UINT textId, int control);
  CString GetText(int id) const;

  const CPhoneList& m_list;
  CPhoneNumber m_number;
};
