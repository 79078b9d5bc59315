// One entry of an address list.
#pragma once

#include <functional>

#include "suite/postcore/persons/person.h"
#include "suite/skinframe/skinframe.h"

// The two fields that make a person, and what may stand in them.
class CPersonEntryDlg : public CEDialog {
 public:
  CString GetDisplayName() const { return m_strDisplayName; }
  CString GetAddress() const { return m_strAddress; }

 protected:
  CPersonEntryDlg(UINT templateID, const CString& name, const CString& address, CWnd* parent);
  void DoDataExchange(CDataExchange* exchange) override;
  bool ValidatePersonEntry();  // tells the person what is wrong

 private:
  CString m_strDisplayName;
  CString m_strAddress;
};

// Puts what was entered where it belongs. FALSE: that failed.
using CStorePerson = std::function<BOOL(const CPerson& person)>;

// Closes only when the entry is stored.
class CEditPersonDlg : public CPersonEntryDlg {
 public:
  CEditPersonDlg(const CString& caption, const CPerson& person, CStorePerson store, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  const CString m_strCaption;
  const CStorePerson m_store;
};
