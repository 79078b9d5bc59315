#include "suite/enrollwiz/registration/server_message_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/domains.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/pages/payment_page.h"
#include "suite/enrollwiz/resource.h"
#include "suite/interfaces/progress.h"
#include "suite/interfaces/registration_client.h"
#include "suite/skinframe/dialogs/text_room.h"

namespace {

constexpr DWORD refusalBits = 0xFFF00000;

constexpr int edits[] = {IDC_FIELD_1, IDC_FIELD_2, IDC_FIELD_3, IDC_FIELD_4};
constexpr int maxFields = 4;

bool isSecret(int value) {
  return value == CProfile::PW2 || value == CProfile::PW3 || value == CProfile::PW8;
}
// Shown by its last digits only.
bool isNumberToHide(int value) { return value == CProfile::No1 || value == CProfile::BNo; }

}  // namespace

CServerMessageDlg::CServerMessageDlg(LONG transaction, DWORD command, const char* message,
                                     CWnd* parent)
    : CEDialog(IDD_SERVER_MESSAGE, parent),
      m_nTransaction(transaction),
      m_dwCommand(command),
      m_strMessage(message) {}

// ---- Which data --------------------------------------------------------------------------------

void CServerMessageDlg::AddFields(std::initializer_list<std::pair<int, UINT>> values,
                                  UINT instructions, const char* usualMessage) {
  for (const auto& [value, caption] : values) {
    const auto place = static_cast<int>(m_fields.size());
    m_fields.push_back(
        {value, caption, edits[place], IDC_SENT_1 + place, IDC_FIELD_GROUP_1 + place});
  }
  m_strInstructions.LoadString(instructions);
  if (m_strMessage.IsEmpty()) m_strMessage = usualMessage;
}

void CServerMessageDlg::ChooseFields() {
  switch (m_dwCommand & refusalBits) {
    case progressAccountUnknown:
    case progressUserName:
    case progressMailboxAccount:
      return AddLoginFields();
    case progressCreditCard:
      return AddFields(
          {{CProfile::No1, IDS_FIELD_CARD_NUMBER}, {CProfile::CCExp, IDS_FIELD_CARD_EXPIRY}},
          IDS_HELP_CARD, "Incorrect Credit Card Information");
    case progressCityStateZip:
      return AddFields({{CProfile::City, IDS_FIELD_CITY},
                        {CProfile::State, IDS_FIELD_STATE},
                        {CProfile::Zip, IDS_FIELD_ZIP}},
                       IDS_HELP_CITY, "City, State and Zip Code do not correlate");
    case progressReferral:
      return AddFields({{CProfile::ReferralName, IDS_FIELD_REFERRAL}}, IDS_HELP_REFERRAL,
                       "Invalid Quorvanta referral");
    case progressPhoneNumber:
      return AddFields(
          {{CProfile::DayNo, IDS_FIELD_DAY_PHONE}, {CProfile::EveNo, IDS_FIELD_EVENING_PHONE}},
          IDS_HELP_PHONES, "Invalid Phone Number(s)");
    case progressBankAccount:
      return AddFields(
          {{CProfile::ABANo, IDS_FIELD_ROUTING}, {CProfile::BNo, IDS_FIELD_BANK_ACCOUNT}},
          IDS_HELP_CHECK_DEBIT, "Incorrect Check Debit Information");
    default:
      CString message;
      message.Format("Unknown server command %x", m_dwCommand);
      AddFields({}, IDS_HELP_UNKNOWN, message);
      m_strInstructions.Format(IDS_HELP_UNKNOWN, theApp.GetConfiguration().GetTechSupPhone());
  }
}

// User name and domain stand side by side; a password follows where one is stored.
void CServerMessageDlg::AddLoginFields() {
  m_bHasLogin = true;
  const bool isMailbox =
      m_nTransaction == MT_CREATE_MAILBOX && !(m_dwCommand & progressMailboxAccount);
  // Not when the account itself couldn't be opened.
  const bool isChange =
      m_nTransaction == MT_UPDATE_ACCOUNT && !(m_dwCommand & progressAccountUnknown);
  const int name = isMailbox  ? int{CProfile::SubEmailID}
                   : isChange ? int{CProfile::NewPrimEmailID}
                              : int{CProfile::PrimEmailID};
  const int password = isMailbox  ? int{CProfile::PW3}
                       : isChange ? int{CProfile::PW8}
                                  : int{CProfile::PW2};
  m_fields = {{name, IDS_FIELD_USER_NAME, IDC_FIELD_1, IDC_SENT_1, IDC_FIELD_GROUP_1},
              {CProfile::Domain, 0, IDC_FIELD_DOMAIN, IDC_SENT_1, IDC_FIELD_GROUP_1}};
  if (!GetValue(password).IsEmpty())
    m_fields.push_back(
        {password, IDS_FIELD_PASSWORD, IDC_FIELD_2, IDC_SENT_1 + 1, IDC_FIELD_GROUP_1 + 1});
  const bool isNew = m_nTransaction == MT_CREATE_ACCOUNT || isChange || isMailbox;
  m_strInstructions.LoadString(isMailbox                             ? IDS_HELP_MAILBOX_NAME
                               : isNew                               ? IDS_HELP_ACCOUNT_NAME
                               : m_nTransaction == MT_CREATE_MAILBOX ? IDS_HELP_PRIMARY_ACCOUNT
                                                                     : IDS_HELP_LOGIN);
  if (!m_strMessage.IsEmpty()) return;
  m_strMessage = isNew ? "Username already exists"
                 : m_nTransaction == MT_CREATE_MAILBOX
                     ? "Invalid Username and/or Password for Primary Account"
                     : "Invalid username and/or password.";
}

CString CServerMessageDlg::GetValue(int value) const {
  const CProfile& profile = *theApp.GetProfile();
  return value < CProfile::AccessID
             ? profile.GetSTR(static_cast<CProfile::ProfileStringEncodeEnum>(value), TRUE)
             : profile.GetSTR(static_cast<CProfile::ProfileStringEnum>(value));
}

void CServerMessageDlg::SetValue(int value, const CString& text) {
  CProfile& profile = *theApp.GetProfile();
  if (value < CProfile::AccessID)
    profile.SetSTR(static_cast<CProfile::ProfileStringEncodeEnum>(value), text, TRUE);
  else
    profile.SetSTR(static_cast<CProfile::ProfileStringEnum>(value), text);
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CServerMessageDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const HICON icon = theApp.LoadIcon(IsSetupMode() ? IDI_SETUP_WIZARD : IDI_WIZARD);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  static_cast<CStatic*>(GetDlgItem(IDC_MESSAGE_ICON))
      ->SetIcon(theApp.LoadStandardIcon(IDI_WARNING));
  theApp.GetProfile()->SerializeEx(1);  // what was sent
  ChooseFields();
  CString title;
  SetWindowText(GetApplicationTitle(title, nullptr));
  // Both may say the same, but for the provider's full name.
  constexpr int beginning = 40;
  if (m_strMessage.Left(beginning) == m_strInstructions.Left(beginning)) m_strInstructions.Empty();
  SetDlgItemText(IDC_SERVER_MESSAGE, m_strMessage);
  SetDlgItemText(IDC_INSTRUCTIONS, m_strInstructions);
  for (const int id : {IDC_SERVER_MESSAGE, IDC_INSTRUCTIONS}) makeRoomForText(*this, id);
  ShowFields();
  CenterWindow(GetDesktopWindow());
  // Without an owner it would open behind another program's window.
  ShowWindow(SW_SHOW);
  SetForegroundWindow();
  if (!m_fields.empty()) GotoDlgCtrl(GetDlgItem(m_fields.front().edit));
  return FALSE;
}

void CServerMessageDlg::ShowFields() {
  for (int place = 0; place < maxFields; ++place)
    for (const int id : {edits[place], IDC_SENT_1 + place, IDC_FIELD_GROUP_1 + place})
      GetDlgItem(id)->ShowWindow(SW_HIDE);
  if ((m_dwCommand & refusalBits) == progressPhoneNumber) AttachPhones();
  if (m_bHasLogin) ArrangeLogin();
  for (const Field& field : m_fields) {
    for (const int id : {field.edit, field.sent, field.group}) GetDlgItem(id)->ShowWindow(SW_SHOW);
    if (field.caption) SetDlgItemText(field.group, CString(MAKEINTRESOURCE(int(field.caption))));
    ShowSent(field);
  }
  GetDlgItem(IDOK)->EnableWindow(!m_fields.empty());
  CutBehindFields();
}

void CServerMessageDlg::ShowSent(const Field& field) {
  const CString value = GetValue(field.value);
  if (field.edit == IDC_FIELD_DOMAIN) {
    SetDlgItemText(field.sent, GetValue(m_fields.front().value) + "@" + value);
    return;
  }
  constexpr int shownDigits = 4;
  const int hidden = isSecret(field.value)         ? value.GetLength()
                     : isNumberToHide(field.value) ? std::max(value.GetLength() - shownDigits, 0)
                                                   : 0;
  SetDlgItemText(field.sent, CString('*', hidden) + value.Mid(hidden));
  if (isSecret(field.value)) static_cast<CEdit*>(GetDlgItem(field.edit))->SetPasswordChar('*');
  if ((m_dwCommand & refusalBits) == progressPhoneNumber)
    m_phones[field.edit == IDC_FIELD_1 ? 0 : 1].SetData(value);
  else
    SetDlgItemText(field.edit, value);
}

void CServerMessageDlg::AttachPhones() {
  const bool isNorthAmerican = theApp.GetProfile()->GetDWORD(CProfile::CountryID) == 1;
  const CString mask(MAKEINTRESOURCE(isNorthAmerican ? IDS_PHONE_MASK : IDS_DIGITS_MASK));
  for (int phone = 0; phone < 2; ++phone) {
    m_phones[phone].AttachEdit(edits[phone], this);
    m_phones[phone].SetMask(mask, FALSE);
  }
}

void CServerMessageDlg::ArrangeLogin() {
  fillDomains(*this, IDC_FIELD_DOMAIN, m_nTransaction == MT_RETRIEVE_ACCOUNT);
  auto& domains = *static_cast<CComboBox*>(GetDlgItem(IDC_FIELD_DOMAIN));
  const CString domain = GetValue(CProfile::Domain);
  if (!domain.IsEmpty() && domains.FindStringExact(-1, domain) < 0) domains.AddString(domain);
  setDomain(*this, IDC_FIELD_DOMAIN, domain);
  if (m_nTransaction == MT_UPDATE_ACCOUNT && theApp.GetProfile()->GetBOOL(CProfile::Mailbox))
    domains.EnableWindow(FALSE);
  if (m_nTransaction == MT_CREATE_ACCOUNT || m_nTransaction == MT_CREATE_MAILBOX)
    GetDlgItem(IDC_FIELD_1)->ModifyStyle(0, ES_LOWERCASE);
  CRect name, sign;
  GetDlgItem(IDC_AT_SIGN)->GetWindowRect(&sign);
  GetDlgItem(IDC_FIELD_1)->GetWindowRect(&name);
  constexpr int gap = 3;
  GetDlgItem(IDC_FIELD_1)
      ->SetWindowPos(nullptr, 0, 0, sign.left - gap - name.left, name.Height(),
                     SWP_NOMOVE | SWP_NOZORDER);
  GetDlgItem(IDC_AT_SIGN)->ShowWindow(SW_SHOW);
}

// The buttons move up to the last field.
void CServerMessageDlg::CutBehindFields() {
  const int groups = static_cast<int>(m_fields.size()) - (m_bHasLogin ? 1 : 0);
  if (groups >= maxFields) return;
  CRect last, cut, window;
  GetDlgItem(IDC_FIELD_GROUP_1 + maxFields - 1)->GetWindowRect(&last);
  GetDlgItem(IDC_FIELD_GROUP_1 + std::max(groups, 1) - 1)->GetWindowRect(&cut);
  const int surplus = last.bottom - (groups ? cut.bottom : cut.top);
  for (const int id : {IDOK, IDCANCEL}) {
    CRect place;
    GetDlgItem(id)->GetWindowRect(&place);
    ScreenToClient(&place);
    place.OffsetRect(0, -surplus);
    GetDlgItem(id)->MoveWindow(&place);
  }
  GetWindowRect(&window);
  SetWindowPos(nullptr, 0, 0, window.Width(), window.Height() - surplus, SWP_NOMOVE | SWP_NOZORDER);
}

// ---- Taking the corrections --------------------------------------------------------------------

CString CServerMessageDlg::GetEntered(const Field& field) {
  if ((m_dwCommand & refusalBits) == progressPhoneNumber)
    return m_phones[field.edit == IDC_FIELD_1 ? 0 : 1].GetData();
  CString text;
  GetDlgItemText(field.edit, text);
  return field.value == CProfile::No1 ? cardNumberFrom(text) : text;
}

int CServerMessageDlg::FindLoginFault(CString& message) {
  const CString name = GetEntered(0);
  const bool isExisting =
      m_nTransaction == MT_RETRIEVE_ACCOUNT || m_nTransaction == MT_RETRIEVE_ACCOUNT_NOLISTS ||
      (m_nTransaction == MT_UPDATE_ACCOUNT && (m_dwCommand & progressAccountUnknown));
  if ((!isExisting || name.IsEmpty()) && IsValidUsername(name, message) != 0) return 0;
  if (CheckDomain(GetEntered(1), message) != 0) return 1;
  if (m_fields.size() < 3) return -1;
  CString password = GetEntered(2), whyNot;
  const bool isNew =
      m_nTransaction == MT_CREATE_ACCOUNT ||
      (m_nTransaction == MT_CREATE_MAILBOX && !(m_dwCommand & progressMailboxAccount));
  IsValidPassword(password, whyNot);
  if (!(isNew ? !whyNot.IsEmpty() : password.Trim().IsEmpty())) return -1;
  message = whyNot;
  return 2;
}

int CServerMessageDlg::FindCheckFault(CString& message) {
  const bool isRoutingRight = isValidRoutingNumber(GetEntered(0), message);
  if (!isRoutingRight) return 0;
  if (!GetEntered(1).IsEmpty()) return -1;
  message.LoadString(IDS_BANK_ACCOUNT_REQUIRED);
  return 1;
}

int CServerMessageDlg::FindFault(CString& message, UINT& icon) {
  icon = MB_ICONEXCLAMATION;
  for (int i = 0; i < static_cast<int>(m_fields.size()); ++i)
    if (!isKnownToProvider(GetEntered(i), message)) return i;
  if (m_bHasLogin) return FindLoginFault(message);
  switch (m_dwCommand & refusalBits) {
    case progressCreditCard: {
      icon = MB_ICONINFORMATION;
      CString number = GetEntered(0);
      if (!IsValidCCNumber(number, m_strCardType, message)) return 0;
      return IsValidCCExpDate(GetEntered(1), m_cardExpiry, message) ? -1 : 1;
    }
    case progressCityStateZip:
      if (!IsValidCity(GetEntered(0), message)) return 0;
      if (!IsValidState(GetEntered(1), message)) return 1;
      return IsValidZip(GetEntered(2), message) ? -1 : 2;
    case progressReferral:
      if (GetEntered(0).IsEmpty() || IsValidEmailAddress(GetEntered(0), message)) return -1;
      message.LoadString(IDS_REFERRAL_INVALID);
      return 0;
    case progressPhoneNumber: {
      const int isNorthAmerican = theApp.GetProfile()->GetDWORD(CProfile::CountryID) == 1;
      for (int phone = 0; phone < 2; ++phone) {
        const bool isLeftOut = GetEntered(phone).IsEmpty() && !GetEntered(1 - phone).IsEmpty();
        if (!isLeftOut && !IsValidPhoneNumber(GetEntered(phone), message, isNorthAmerican))
          return phone;
      }
      return -1;
    }
    case progressBankAccount:
      icon = MB_ICONINFORMATION;
      return FindCheckFault(message);
    default:
      return -1;
  }
}

// The new number may be another brand's, and the server expects one form of date.
void CServerMessageDlg::StoreCard() {
  CProfile& profile = *theApp.GetProfile();
  profile.SetSTR(CProfile::CCType, m_strCardType);
  profile.SetSTR(CProfile::CCExp, m_cardExpiry.Format("%m/%Y"));
}

void CServerMessageDlg::OnOK() {
  CString message;
  UINT icon = MB_ICONEXCLAMATION;
  if (const int fault = FindFault(message, icon); fault >= 0) {
    tellUser(this, message, MB_OK | icon);
    GotoDlgCtrl(GetDlgItem(m_fields[static_cast<std::size_t>(fault)].edit));
    return;
  }
  for (const Field& field : m_fields) SetValue(field.value, GetEntered(field));
  if ((m_dwCommand & refusalBits) == progressCreditCard) StoreCard();
  CProfile& profile = *theApp.GetProfile();
  if (m_bHasLogin) profile.SetName(GetEntered(0) + "@" + GetEntered(1));
  profile.SerializeEx(0);
  EndDialog(IDOK);
}
