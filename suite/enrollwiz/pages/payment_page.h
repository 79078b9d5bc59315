#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// People type or paste a card's number in groups, as it stands on the card.
CString cardNumberFrom(const CString& typed);
// Nine digits. Otherwise the message says what is wrong.
bool isValidRoutingNumber(const CString& number, CString& message);

// How the member pays each month: by credit card or from a bank account.
class CPaymentMethodPage : public CWizardPage {
  DECLARE_DYNCREATE(CPaymentMethodPage)
 public:
  explicit CPaymentMethodPage(UINT templateId = IDD_PAYMENT) : CWizardPage(templateId) {}
  void ShowProfile() override;
  void GotoNumber();

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void ShowKind();
  DECLARE_MESSAGE_MAP()

 private:
  int FindFault(CString& message);
  void StorePayment();
  bool PaysByCard() const { return IsChecked(IDC_CREDIT_CARD); }

  CString m_strCardType;
  CTime m_cardExpiry;
};

// The same for an account that exists, once the user has said that it changes.
class CPaymentMethodUpdatePage : public CPaymentMethodPage {
  DECLARE_DYNCREATE(CPaymentMethodUpdatePage)
 public:
  CPaymentMethodUpdatePage() : CPaymentMethodPage(IDD_PAYMENT_UPDATE) {}
  void ShowProfile() override;

 protected:
  BOOL OnInitDialog() override;
  int ValidatePage(CString& message) override;
  void OnChange();
  DECLARE_MESSAGE_MAP()
};
