/*
 * Asks for a referral address and up to three registration numbers, and stores them in the profile
 * once they pass the checks. OnInitDialog hides the number rows, then fills them either from the
 * commands of the new scheme or from one or two custom fields. Both ways go through AddNumber,
 * which keeps m_numbers in step with the rows: an index into it is also the offset from
 * IDC_REGISTRATION_1. Validation, tool tips and the fitting of the group box rely on that offset.
 */
#include "suite/enrollwiz/pages/referral_page.h"

#include "suite/basekit/basekit.h"

IMPLEMENT_DYNCREATE(CReferralPage, CWizardPage)

namespace {
constexpr int maxCommands = 10;
// The rows of the dialog. The ids of labels and fields must each run on without a gap, since a
// row's index is added to the first id.
constexpr std::size_t maxNumbers = 3;
constexpr int secondNumberType = 2;
}  // namespace

BOOL CReferralPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  ShowProfile();
  for (int place = 0; place < static_cast<int>(maxNumbers); ++place)
    Show({IDC_REGISTRATION_LABEL_1 + place, IDC_REGISTRATION_1 + place}, false);
  if (theApp.GetConfiguration().IsNewRegistrationScheme())
    ShowCommands();
  else
    ShowCustomNumbers();
  FitGroup();
  return TRUE;
}

// Ends the group box 12 pixels below the last row in use: with its top at 100 and the last field's
// bottom at 180, the height becomes 180 + 12 - 100 = 92. Without rows it keeps its size, since
// there is no last field to measure.
void CReferralPage::FitGroup() {
  if (m_numbers.empty()) return;
  CRect group, last;
  CWnd& box = *GetDlgItem(IDC_REGISTRATION_GROUP);
  box.GetWindowRect(&group);
  GetDlgItem(IDC_REGISTRATION_1 + static_cast<int>(m_numbers.size()) - 1)->GetWindowRect(&last);
  constexpr int margin = 12;
  box.SetWindowPos(nullptr, 0, 0, group.Width(), last.bottom + margin - group.top,
                   SWP_NOMOVE | SWP_NOZORDER);
}

void CReferralPage::ShowProfile() {
  SetDlgItemText(IDC_REFERRAL, Profile().GetSTR(CProfile::ReferralName));
}

void CReferralPage::AddNumber(const CString& label, const CString& text, bool enabled,
                              const Number& number) {
  // The count before push_back is the next free row. Callers must not add more than maxNumbers.
  const auto place = static_cast<int>(m_numbers.size());
  Show({IDC_REGISTRATION_LABEL_1 + place, IDC_REGISTRATION_1 + place}, true);
  if (!label.IsEmpty()) SetDlgItemText(IDC_REGISTRATION_LABEL_1 + place, label);
  SetDlgItemText(IDC_REGISTRATION_1 + place, text);
  Enable({IDC_REGISTRATION_1 + place}, enabled);
  m_numbers.push_back(number);
}

void CReferralPage::ShowCommands() {
  CSetupCfg& configuration = theApp.GetConfiguration();
  // An empty text leaves what the dialog template says.
  const auto show = [this](int id, const char* text) {
    if (*text) SetDlgItemText(id, text);
  };
  show(IDC_TITLE, configuration.GetRegWindowTitle());
  show(IDC_REGISTRATION_TEXT, configuration.GetRegInstructions());
  show(IDC_REGISTRATION_GROUP, configuration.GetRegGroupTitle());
  CRegCmdArray commands;
  configuration.GetRegCommands(commands);
  for (int number = 1; number <= maxCommands; ++number) {
    const CRegCmdEntry command = commands.GetRegCmd(number);
    // An entry that doesn't carry the number asked for is passed over.
    if (command.number != number) continue;
    // The value is stored even if no row shows it. Of four commands with prompts the first three
    // get rows, and the fourth only goes to the profile.
    Profile().SetSTR(command.GetRegEnum(), command.value);
    if (!command.prompt.IsEmpty() && m_numbers.size() < maxNumbers)
      AddNumber(command.prompt, command.value, !command.hardcoded,
                {command.GetRegEnum(), command.optional != 0});
  }
}

void CReferralPage::ShowCustomNumbers() {
  const CSetupCfg& configuration = theApp.GetConfiguration();
  if (*configuration.GetRegGroupTitleCustom())
    SetDlgItemText(IDC_REGISTRATION_GROUP, configuration.GetRegGroupTitleCustom());
  if (*configuration.GetRegDescriptionCustom())
    SetDlgItemText(IDC_REGISTRATION_TEXT, configuration.GetRegDescriptionCustom());
  const bool isSecond = configuration.GetRegType() == secondNumberType;
  const auto value = isSecond ? CProfile::RegNo2 : CProfile::RegNo1;
  // A number already in the profile goes before the configured one.
  CString text = Profile().GetSTR(value);
  if (text.IsEmpty()) text = isSecond ? configuration.GetRegNo2() : configuration.GetRegNo1();
  AddNumber(configuration.GetRegTitleCustom(), text, true, {value, false});
  if (!*configuration.GetRegTitleCustom2()) return;
  const auto other = *configuration.GetAltRegNo4Cmd() ? CProfile::RegNo4 : CProfile::RegNo3;
  AddNumber(configuration.GetRegTitleCustom2(), Profile().GetSTR(other), true, {other, false});
}

// Turns "&Offer code: " into "Offer code": the mnemonic mark goes, and so do colons and blanks at
// the end.
CString CReferralPage::LabelOf(int place) const {
  CString label = GetText(IDC_REGISTRATION_LABEL_1 + place);
  label.Remove('&');
  return label.TrimRight(": ");
}

CString CReferralPage::GetToolTipText(UINT id) {
  const int place = static_cast<int>(id) - IDC_REGISTRATION_1;
  const bool isNumber = place >= 0 && place < static_cast<int>(m_numbers.size());
  return isNumber ? LabelOf(place) : CWizardPage::GetToolTipText(id);
}

// Gives the first required row that is empty or blank, or 0. The second row has a message of its
// own.
int CReferralPage::FindMissing(CString& message) {
  for (int place = 0; place < static_cast<int>(m_numbers.size()); ++place) {
    if (m_numbers[static_cast<std::size_t>(place)].isOptional ||
        !GetTrimmed(IDC_REGISTRATION_1 + place).IsEmpty())
      continue;
    message.Format(place == 1 ? IDS_REGISTRATION_2_MISSING : IDS_REGISTRATION_MISSING,
                   LabelOf(place));
    return IDC_REGISTRATION_1 + place;
  }
  return 0;
}

int CReferralPage::ValidatePage(CString& message) {
  const CString referral = GetTrimmed(IDC_REFERRAL);
  // An empty referral is allowed. Refuse replaces any message from the address check with the
  // page's own.
  if (!referral.IsEmpty() && !IsValidEmailAddress(referral, message))
    return Refuse(message, IDS_REFERRAL_INVALID, IDC_REFERRAL);
  if (!isKnownToProvider(referral, message)) return IDC_REFERRAL;
  if (const int missing = FindMissing(message)) return missing;
  for (int place = 0; place < static_cast<int>(m_numbers.size()); ++place)
    if (!isKnownToProvider(GetText(IDC_REGISTRATION_1 + place), message))
      return IDC_REGISTRATION_1 + place;
  // The profile is written only from here on, after the last check, so that a refusal stores
  // nothing from the fields.
  CProfile& profile = Profile();
  profile.SetSTR(CProfile::ReferralName, referral);
  const CSetupCfg& configuration = theApp.GetConfiguration();
  // This must come before the fields are stored. With type 2 the first row then overwrites RegNo2,
  // while RegNo1, which has no row, keeps the configured number.
  if (!theApp.GetConfiguration().IsNewRegistrationScheme()) {
    profile.SetSTR(CProfile::RegNo1, configuration.GetRegNo1());
    profile.SetSTR(CProfile::RegNo2, configuration.GetRegNo2());
  }
  for (int place = 0; place < static_cast<int>(m_numbers.size()); ++place)
    profile.SetSTR(m_numbers[static_cast<std::size_t>(place)].value,
                   GetTrimmed(IDC_REGISTRATION_1 + place));
  profile.SerializeEx(0);
  return 0;
}
