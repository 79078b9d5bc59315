#include "suite/enrollwiz/pages/member_info_page.h"

#include "platform/kernel/characters.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/setup_status.h"
#include "suite/interfaces/enrollwiz.h"
#include "suite/interfaces/registration_client.h"

IMPLEMENT_DYNCREATE(CMemberInfoPage, CWizardPage)
IMPLEMENT_DYNCREATE(CMemberInfoUpdatePage, CWizardPage)

BEGIN_MESSAGE_MAP(CMemberPage, CWizardPage)
ON_CBN_SELCHANGE(IDC_COUNTRY, &CMemberPage::OnCountryChosen)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CMemberInfoUpdatePage, CMemberPage)
ON_BN_CLICKED(IDC_CHANGE_MEMBER, &CMemberInfoUpdatePage::OnChange)
END_MESSAGE_MAP()

namespace {

constexpr DWORD northAmerica = 1;

struct MemberField {
  int control;
  CProfile::ProfileStringEncodeEnum value;
  UINT whenMissing;  // 0: may be left out
};
constexpr MemberField memberFields[] = {{IDC_FIRST_NAME, CProfile::FName, IDS_FIRST_NAME_MISSING},
                                        {IDC_MIDDLE_INITIAL, CProfile::MName, 0},
                                        {IDC_LAST_NAME, CProfile::LName, IDS_LAST_NAME_MISSING},
                                        {IDC_ADDRESS, CProfile::Address, IDS_ADDRESS_MISSING},
                                        {IDC_CITY, CProfile::City, IDS_CITY_MISSING},
                                        {IDC_ZIP, CProfile::Zip, 0}};

bool isZip(const CString& text) {
  constexpr int shortest = 5;
  return text.GetLength() >= shortest &&
         text.SpanIncluding("0123456789").GetLength() == text.GetLength();
}

}  // namespace

// ---- Fields ------------------------------------------------------------------------------------

void CMemberPage::PrepareFields() {
  m_dayPhone.AttachEdit(IDC_DAY_PHONE, this);
  m_eveningPhone.AttachEdit(IDC_EVENING_PHONE, this);
  constexpr int longestField = 60;
  for (const MemberField& field : memberFields) LimitText(field.control, longestField);
  constexpr int longestLetter = 2;  // "É"
  SendDlgItemMessage(IDC_MIDDLE_INITIAL, EM_LIMITTEXT, longestLetter);
}

void CMemberPage::ShowProfile() {
  for (const MemberField& field : memberFields)
    SetDlgItemText(field.control, Profile().GetSTR(field.value, TRUE));
  SetDlgItemText(IDC_COMPANY, Profile().GetSTR(CProfile::Company));
  const DWORD country = std::max(Profile().GetDWORD(CProfile::CountryID), northAmerica);
  GetCountries(GetCountryBox(), country);
  m_dwCountry = 0;
  ShowCountry(country);
  const int state = GetStateBox().FindStringExact(-1, Profile().GetSTR(CProfile::State, TRUE));
  if (GetStateBox().GetCount() > 0) GetStateBox().SetCurSel(std::max(state, 0));
  m_dayPhone.SetData(Profile().GetSTR(CProfile::DayNo, TRUE));
  m_eveningPhone.SetData(Profile().GetSTR(CProfile::EveNo, TRUE));
}

void CMemberPage::ShowCountry(DWORD country) {
  if (country == m_dwCountry) return;
  m_dwCountry = country;
  GetStateBox().ResetContent();
  GetStates(GetStateBox(), country);
  GetStateBox().EnableWindow(GetStateBox().GetCount() > 0);
  const bool isNorthAmerican = country == northAmerica;
  const CString mask(MAKEINTRESOURCE(isNorthAmerican ? IDS_PHONE_MASK : IDS_DIGITS_MASK));
  m_dayPhone.SetMask(mask, FALSE);
  m_eveningPhone.SetMask(mask, FALSE);
  GetEdit(IDC_ZIP).ModifyStyle(isNorthAmerican ? 0u : ES_NUMBER, isNorthAmerican ? ES_NUMBER : 0u);
}

void CMemberPage::OnCountryChosen() { ShowCountry(GetCountryID(GetCountryBox())); }

int CMemberPage::FindFault(CString& message) {
  for (const MemberField& field : memberFields)
    if (field.whenMissing && GetTrimmed(field.control).IsEmpty())
      return Refuse(message, field.whenMissing, field.control);
  for (const MemberField& field : memberFields)
    if (!isKnownToProvider(GetText(field.control), message)) return field.control;
  if (!isKnownToProvider(GetText(IDC_COMPANY), message)) return IDC_COMPANY;
  if (GetStateBox().GetCount() > 0 && GetStateBox().GetCurSel() < 0)
    return Refuse(message, IDS_STATE_MISSING, IDC_STATE);
  if (GetCountryBox().GetCurSel() < 0) return Refuse(message, IDS_COUNTRY_MISSING, IDC_COUNTRY);
  const bool isNorthAmerican = m_dwCountry == northAmerica;
  if (isNorthAmerican && !isZip(GetText(IDC_ZIP))) return Refuse(message, IDS_ZIP_INVALID, IDC_ZIP);
  const CString day = m_dayPhone.GetData(), evening = m_eveningPhone.GetData();
  if (day.IsEmpty() && evening.IsEmpty())
    return Refuse(message, IDS_PHONE_MISSING, IDC_EVENING_PHONE);
  if (!day.IsEmpty() && !IsValidPhoneNumber(day, message, isNorthAmerican)) return IDC_DAY_PHONE;
  if (!evening.IsEmpty() && !IsValidPhoneNumber(evening, message, isNorthAmerican))
    return IDC_EVENING_PHONE;
  return 0;
}

void CMemberPage::StoreMember() {
  CProfile& profile = Profile();
  for (const MemberField& field : memberFields)
    profile.SetSTR(field.value, GetText(field.control), TRUE);
  const CString middleName = GetText(IDC_MIDDLE_INITIAL);
  const std::size_t initial = platform::nextCharacter(middleName.view(), 0);
  profile.SetSTR(CProfile::MName, CString(middleName.view().substr(0, initial)), TRUE);
  CString state = noState;
  if (const int chosen = GetStateBox().GetCurSel(); chosen >= 0)
    GetStateBox().GetLBText(chosen, state);
  profile.SetSTR(CProfile::State, state, TRUE);
  profile.SetSTR(CProfile::DayNo, m_dayPhone.GetData(), TRUE);
  profile.SetSTR(CProfile::EveNo, m_eveningPhone.GetData(), TRUE);
  profile.SetDWORD(CProfile::CountryID, m_dwCountry);
  profile.SetSTR(CProfile::Company, GetText(IDC_COMPANY));
}

// ---- A new member ------------------------------------------------------------------------------

BOOL CMemberInfoPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  if (theApp.IsAction(IDS_MAILBOX_ORDER)) SetText(IDC_TITLE, IDS_MAILBOX_MEMBER_TITLE);
  PrepareFields();
  TakeFromLocation();
  ShowProfile();
  return TRUE;
}

// What was told already when the location was made.
void CMemberInfoPage::TakeFromLocation() {
  constexpr int wholeNumber = 10;
  CProfile& profile = Profile();
  const CLocation location(CSetupStatus::GetLocation());
  if (!profile.GetDWORD(CProfile::CountryID))
    profile.SetDWORD(CProfile::CountryID, location.m_entry.m_dwCountryID);
  const CString number = location.m_strLocalNumber;
  if (number.GetLength() == wholeNumber && profile.GetSTR(CProfile::DayNo, TRUE).IsEmpty() &&
      profile.GetSTR(CProfile::EveNo, TRUE).IsEmpty())
    profile.SetSTR(CProfile::EveNo, number, TRUE);
  // The list's first state would be a wrong one for most. Toll-free numbers are in none.
  CLocation::Numbers numbers;
  location.GetPhoneNumbers(numbers);
  for (int i = 0; i < numbers.GetSize() && profile.GetSTR(CProfile::State, TRUE).IsEmpty(); ++i)
    profile.SetSTR(CProfile::State, numbers[i].m_strState, TRUE);
}

int CMemberInfoPage::ValidatePage(CString& message) {
  if (const int wrong = FindFault(message)) return wrong;
  StoreMember();
  Profile().SetSTR(CProfile::SerNo, theApp.GetConfiguration().GetSerialNo());
  Profile().SerializeEx(0);
  return 0;
}

// ---- A change ----------------------------------------------------------------------------------

BOOL CMemberInfoUpdatePage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  Profile().SerializeEx(1);
  PrepareFields();
  ShowProfile();
  EnableFields();
  return TRUE;
}

void CMemberInfoUpdatePage::EnableFields() {
  const bool changes = IsChecked(IDC_CHANGE_MEMBER);
  Enable({IDC_FIRST_NAME,
          IDC_MIDDLE_INITIAL,
          IDC_LAST_NAME,
          IDC_COMPANY,
          IDC_ADDRESS,
          IDC_CITY,
          IDC_ZIP,
          IDC_COUNTRY,
          IDC_DAY_PHONE,
          IDC_EVENING_PHONE,
          IDC_FIRST_NAME_LABEL,
          IDC_LAST_NAME_LABEL,
          IDC_ADDRESS_LABEL,
          IDC_CITY_LABEL,
          IDC_ZIP_LABEL,
          IDC_COUNTRY_LABEL,
          IDC_MIDDLE_INITIAL_LABEL,
          IDC_COMPANY_LABEL,
          IDC_DAY_PHONE_LABEL,
          IDC_EVENING_PHONE_LABEL},
         changes);
  Enable({IDC_STATE, IDC_STATE_LABEL}, changes && GetStateBox().GetCount() > 0);
}

void CMemberInfoUpdatePage::OnChange() {
  if (!IsChecked(IDC_CHANGE_MEMBER)) ShowProfile();
  EnableFields();
}

void CMemberInfoUpdatePage::OnCountryChosen() {
  CMemberPage::OnCountryChosen();
  EnableFields();
}

int CMemberInfoUpdatePage::ValidatePage(CString& message) {
  const bool changes = IsChecked(IDC_CHANGE_MEMBER);
  CProfile& profile = Profile();
  if (changes) {
    if (const int wrong = FindFault(message)) return wrong;
    StoreMember();
  }
  const bool changesMore = profile.m_lLoginChanged || profile.m_lPaymentChanged;
  const CProfile before =
      theApp.m_nMode == wizardChangeMailbox ? theApp.m_savedProfile : CProfile(profile.GetName());
  if ((!changes && !changesMore) || profile == before)
    return Refuse(message, IDS_NOTHING_CHANGED, IDC_CHANGE_MEMBER);
  profile.m_lMemberChanged = changes;
  profile.SerializeEx(0);
  return 0;
}
