#include "suite/enrollwiz/pages/payment_page.h"

#include "suite/basekit/basekit.h"

IMPLEMENT_DYNCREATE(CPaymentMethodPage, CWizardPage)
IMPLEMENT_DYNCREATE(CPaymentMethodUpdatePage, CPaymentMethodPage)

BEGIN_MESSAGE_MAP(CPaymentMethodPage, CWizardPage)
ON_BN_CLICKED(IDC_CREDIT_CARD, &CPaymentMethodPage::ShowKind)
ON_BN_CLICKED(IDC_CHECK_DEBIT, &CPaymentMethodPage::ShowKind)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CPaymentMethodUpdatePage, CPaymentMethodPage)
ON_BN_CLICKED(IDC_CHANGE_PAYMENT, &CPaymentMethodUpdatePage::OnChange)
END_MESSAGE_MAP()

namespace {

constexpr std::initializer_list<int> cardControls = {IDC_CARD_NUMBER_LABEL, IDC_CARD_NUMBER,
                                                     IDC_CARD_NUMBER_HINT,  IDC_CARD_EXPIRY_LABEL,
                                                     IDC_CARD_EXPIRY,       IDC_CARD_EXPIRY_HINT};
constexpr std::initializer_list<int> bankControls = {IDC_ROUTING_NUMBER_LABEL, IDC_ROUTING_NUMBER,
                                                     IDC_BANK_ACCOUNT_LABEL, IDC_BANK_ACCOUNT,
                                                     IDC_BANK_HINT};

}  // namespace

CString cardNumberFrom(const CString& typed) {
  CString number = typed;
  number.Remove(' ');
  number.Remove('-');
  return number;
}

bool isValidRoutingNumber(const CString& number, CString& message) {
  constexpr int length = 9;
  if (number.GetLength() == length && number.SpanIncluding("0123456789") == number) return true;
  message.LoadString(number.IsEmpty() ? IDS_ROUTING_REQUIRED : IDS_ROUTING_INVALID);
  return false;
}

BOOL CPaymentMethodPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  constexpr int longestNumber = 24;
  for (const int id : {IDC_CARD_NUMBER, IDC_BANK_ACCOUNT}) LimitText(id, longestNumber);
  ShowProfile();
  const bool paysByCheck = !GetText(IDC_BANK_ACCOUNT).IsEmpty();
  CheckRadioButton(IDC_CREDIT_CARD, IDC_CHECK_DEBIT,
                   paysByCheck ? IDC_CHECK_DEBIT : IDC_CREDIT_CARD);
  ShowKind();
  return TRUE;
}

void CPaymentMethodPage::ShowProfile() {
  SetDlgItemText(IDC_CARD_NUMBER, Profile().GetSTR(CProfile::No1, TRUE));
  SetDlgItemText(IDC_CARD_EXPIRY, Profile().GetSTR(CProfile::CCExp));
  SetDlgItemText(IDC_ROUTING_NUMBER, Profile().GetSTR(CProfile::ABANo, TRUE));
  SetDlgItemText(IDC_BANK_ACCOUNT, Profile().GetSTR(CProfile::BNo, TRUE));
}

void CPaymentMethodPage::ShowKind() {
  Show(cardControls, PaysByCard());
  Show(bankControls, !PaysByCard());
}

void CPaymentMethodPage::GotoNumber() {
  GotoDlgCtrl(GetDlgItem(PaysByCard() ? IDC_CARD_NUMBER : IDC_ROUTING_NUMBER));
}

int CPaymentMethodPage::FindFault(CString& message) {
  if (PaysByCard()) {
    CString number = cardNumberFrom(GetText(IDC_CARD_NUMBER));
    if (!IsValidCCNumber(number, m_strCardType, message)) return IDC_CARD_NUMBER;
    return IsValidCCExpDate(GetText(IDC_CARD_EXPIRY), m_cardExpiry, message) ? 0 : IDC_CARD_EXPIRY;
  }
  if (!isValidRoutingNumber(GetText(IDC_ROUTING_NUMBER), message)) return IDC_ROUTING_NUMBER;
  return GetText(IDC_BANK_ACCOUNT).IsEmpty()
             ? Refuse(message, IDS_BANK_ACCOUNT_REQUIRED, IDC_BANK_ACCOUNT)
             : 0;
}

void CPaymentMethodPage::StorePayment() {
  const bool byCard = PaysByCard();
  CProfile& profile = Profile();
  profile.SetSTR(CProfile::No1, byCard ? cardNumberFrom(GetText(IDC_CARD_NUMBER)) : CString(),
                 TRUE);
  profile.SetSTR(CProfile::CCType, byCard ? m_strCardType : CString());
  profile.SetSTR(CProfile::CCExp, byCard ? m_cardExpiry.Format("%m/%Y") : CString());
  profile.SetSTR(CProfile::ABANo, byCard ? CString() : GetText(IDC_ROUTING_NUMBER), TRUE);
  profile.SetSTR(CProfile::BNo, byCard ? CString() : GetText(IDC_BANK_ACCOUNT), TRUE);
  profile.SetSTR(CProfile::BType, byCard ? "" : "C", TRUE);
}

int CPaymentMethodPage::ValidatePage(CString& message) {
  if (const int wrong = FindFault(message)) return wrong;
  CString question;
  question.Format(IDS_AUTHORIZE_PAYMENT, PaysByCard() ? "credit card" : "bank");
  if (tellUser(this, question, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return PaysByCard() ? IDC_CARD_NUMBER : IDC_ROUTING_NUMBER;
  StorePayment();
  Profile().SerializeEx(0);
  return 0;
}

// ---- A change ----------------------------------------------------------------------------------

BOOL CPaymentMethodUpdatePage::OnInitDialog() {
  CPaymentMethodPage::OnInitDialog();
  Profile().SerializeEx(1);
  OnChange();
  return TRUE;
}

// Numbers that the user hasn't typed here are nobody's to read.
void CPaymentMethodUpdatePage::ShowProfile() {
  if (IsChecked(IDC_CHANGE_PAYMENT)) CPaymentMethodPage::ShowProfile();
}

void CPaymentMethodUpdatePage::OnChange() {
  const bool changes = IsChecked(IDC_CHANGE_PAYMENT);
  Enable({IDC_CREDIT_CARD, IDC_CHECK_DEBIT}, changes);
  Enable(cardControls, changes);
  Enable(bankControls, changes);
}

int CPaymentMethodUpdatePage::ValidatePage(CString& message) {
  const bool changes = IsChecked(IDC_CHANGE_PAYMENT);
  const LONG before = std::exchange(Profile().m_lPaymentChanged, changes);
  const int wrong = changes ? CPaymentMethodPage::ValidatePage(message) : 0;
  if (wrong)
    Profile().m_lPaymentChanged = before;
  else
    Profile().SerializeEx(0);
  return wrong;
}
