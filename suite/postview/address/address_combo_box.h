// The accounts that a message can be sent from.
#pragma once

#include <vector>

#include "suite/skinframe/skinframe.h"

class CAddressComboBox : public CComboBox {
 public:
  bool FillAccounts();
  CString GetSelectedName() const { return GetSelected().m_strName; }
  CString GetSelectedAddress() const { return GetSelected().m_strAddress; }
  void SelectAddress(const CString& address);  // if there is such an account

 protected:
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  DECLARE_MESSAGE_MAP()

 private:
  struct TAccount {
    CString m_strName;
    CString m_strAddress;
    CString m_strServer;
  };
  void AddAccount(const TAccount& account);
  TAccount GetSelected() const;

  std::vector<TAccount> m_accounts;  // in the order of the items
};
