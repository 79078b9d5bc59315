#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// Name, address and telephones, as both member pages show them.
class CMemberPage : public CWizardPage {
 public:
  using CWizardPage::CWizardPage;
  void ShowProfile() override;

 protected:
  void PrepareFields();
  int FindFault(CString& message);
  void StoreMember();
  virtual void OnCountryChosen();
  DECLARE_MESSAGE_MAP()

  CComboBox& GetStateBox() const { return *static_cast<CComboBox*>(GetDlgItem(IDC_STATE)); }

 private:
  CComboBox& GetCountryBox() const { return *static_cast<CComboBox*>(GetDlgItem(IDC_COUNTRY)); }
  void ShowCountry(DWORD country);

  CMaskEdit m_dayPhone;
  CMaskEdit m_eveningPhone;
  DWORD m_dwCountry = 0;
};

// A new member.
class CMemberInfoPage : public CMemberPage {
  DECLARE_DYNCREATE(CMemberInfoPage)
 public:
  CMemberInfoPage() : CMemberPage(IDD_MEMBER_INFO) {}

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;

 private:
  static void TakeFromLocation();
};

// The stored data, which can be changed once the user has said so.
class CMemberInfoUpdatePage : public CMemberPage {
  DECLARE_DYNCREATE(CMemberInfoUpdatePage)
 public:
  CMemberInfoUpdatePage() : CMemberPage(IDD_MEMBER_INFO_UPDATE) {}

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void OnCountryChosen() override;
  void OnChange();
  DECLARE_MESSAGE_MAP()

 private:
  void EnableFields();
};
