#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// Who referred the new member, and the numbers of the offer under which the member signs up.
class CReferralPage : public CWizardPage {
  DECLARE_DYNCREATE(CReferralPage)
 public:
  CReferralPage() : CWizardPage(IDD_REFERRAL) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  CString GetToolTipText(UINT id) override;

 private:
  struct Number {
    CProfile::ProfileStringEnum value;
    bool isOptional;
  };

  void ShowCommands();
  void ShowCustomNumbers();
  void AddNumber(const CString& label, const CString& text, bool enabled, const Number& number);
  void FitGroup();
  CString LabelOf(int place) const;  // of a number, as messages and tips name it
  int FindMissing(CString& message);

  std::vector<Number> m_numbers;  // the fields that show, from the first
};
