#pragma once

#include "suite/postview/address/person_list_ctrl.h"

// Shows a name and an address.
class CPersonPropertiesDlg : public CEDialog {
 public:
  CPersonPropertiesDlg(const char* caption, const char* name, const char* address, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;

 private:
  const CString m_strCaption;
  const CString m_strName;
  const CString m_strAddress;
};

// Lets the person choose from an address list.
class CPersonSelectDlg : public CEDialog {
 public:
  CPersonSelectDlg(const char* caption, const char* label, CPersonList& persons, CWnd* parent);

  // Those that were chosen, one after the other; false at the end.
  bool GetFirstPerson(CPerson& person);
  bool GetNextPerson(CPerson& person);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  const CString m_strCaption;
  const CString m_strLabel;
  CPersonListCtrl m_list;
  CList<CPerson, CPerson&> m_lstChosen;
  POSITION m_next{};
};
