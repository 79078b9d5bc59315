#include "suite/dialprefs/locations/dialup_page.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/resource.h"

BEGIN_MESSAGE_MAP(CDialupPage, CEditedPage)
ON_BN_CLICKED(IDC_REDIAL, &CDialupPage::UpdateControls)
ON_BN_CLICKED(IDC_DISCONNECT, &CDialupPage::UpdateControls)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CDialupPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

struct NumberField {
  int edit;
  int spin;
  SHORT least;
  SHORT most;
  UINT message;
};
enum { tries, waitMinutes, waitSeconds, idleMinutes };
// In the order in which they are checked.
constexpr NumberField fields[] = {
    {IDC_TRIES, IDC_TRIES_SPIN, 1, 100, IDS_INVALID_TRIES},
    {IDC_WAIT_MINUTES, IDC_WAIT_MINUTES_SPIN, 0, 119, IDS_INVALID_WAIT_MINUTES},
    {IDC_WAIT_SECONDS, IDC_WAIT_SECONDS_SPIN, 0, 59, IDS_INVALID_WAIT_SECONDS},
    {IDC_IDLE_MINUTES, IDC_IDLE_SPIN, 1, 30, IDS_INVALID_IDLE_MINUTES}};

}  // namespace

CDialupPage::CDialupPage() : CEditedPage(IDD_DIALUP) {}

BOOL CDialupPage::OnInitDialog() {
  CEditedPage::OnInitDialog();
  for (const NumberField& field : fields) {
    static_cast<CSpinButtonCtrl*>(GetDlgItem(field.spin))->SetRange(field.least, field.most);
    SendDlgItemMessage(field.edit, EM_LIMITTEXT, 3);
  }
  Enable({IDC_AUTO_DIAL}, HasAccessRights(TRUE) != 0);
  EnableToolTips();
  return TRUE;
}

BOOL CDialupPage::OnSetActive(void* options) {
  if (!CEditedPage::OnSetActive(options)) return FALSE;
  m_bInitialized = FALSE;
  if (!options && !m_bChanged) m_options.Load(nullptr);
  Show(options ? *static_cast<const CDialup*>(options) : m_options);
  m_bInitialized = TRUE;
  return TRUE;
}

void CDialupPage::Show(const CDialup& options) {
  CheckDlgButton(IDC_AUTO_DIAL, options.m_bAutoDial != 0);
  CheckDlgButton(IDC_PROMPT, options.m_bPromptBit0Clear != 0);
  CheckDlgButton(IDC_PLAY_SOUND, options.m_dwPlaySound != 0);
  CheckDlgButton(IDC_SHOW_MONITOR, options.m_dwShowConnectedDlg != 0);
  CheckDlgButton(IDC_DISCONNECT, options.m_dwEnableAutodisconnect != 0);
  CheckDlgButton(IDC_REDIAL, options.m_dwEnableRedial != 0);
  SetDlgItemInt(IDC_TRIES, options.m_dwRedialTry);
  SetDlgItemInt(IDC_WAIT_MINUTES, HIWORD(options.m_dwRedialWait));
  SetDlgItemInt(IDC_WAIT_SECONDS, LOWORD(options.m_dwRedialWait));
  SetDlgItemInt(IDC_IDLE_MINUTES, options.m_dwDisconnectIdleTime);
  UpdateControls();
}

void CDialupPage::UpdateControls() {
  Enable({IDC_TRIES, IDC_TRIES_SPIN, IDC_WAIT_MINUTES, IDC_WAIT_MINUTES_SPIN, IDC_WAIT_SECONDS,
          IDC_WAIT_SECONDS_SPIN, IDC_REDIAL_LABEL_1, IDC_REDIAL_LABEL_1 + 1, IDC_REDIAL_LABEL_1 + 2,
          IDC_REDIAL_LABEL_1 + 3},
         IsDlgButtonChecked(IDC_REDIAL) != 0);
  Enable({IDC_IDLE_MINUTES, IDC_IDLE_SPIN}, IsDlgButtonChecked(IDC_DISCONNECT) != 0);
}

void CDialupPage::OnRestoreDefaults() {
  CDialup defaults;
  OnSetActive(&defaults);
  SetModified();
}

int CDialupPage::GetNumber(int index) {
  const NumberField& field = fields[index];
  BOOL isNumber = FALSE;
  const UINT number = GetDlgItemInt(field.edit, &isNumber, FALSE);
  if (isNumber && number >= static_cast<UINT>(field.least) &&
      number <= static_cast<UINT>(field.most))
    return static_cast<int>(number);
  // A field that is off can't have the focus.
  if (!GetDlgItem(field.edit)->IsWindowEnabled()) {
    CheckDlgButton(index == idleMinutes ? IDC_DISCONNECT : IDC_REDIAL, TRUE);
    UpdateControls();
  }
  ShowWarning(field.message, static_cast<UINT>(field.edit));
  return -1;
}

bool CDialupPage::Take() {
  int numbers[std::size(fields)];
  for (int index = 0; index < static_cast<int>(std::size(fields)); ++index) {
    numbers[index] = GetNumber(index);
    if (numbers[index] < 0) return false;
  }
  const auto isChecked = [this](int id) { return DWORD{IsDlgButtonChecked(id) != 0}; };
  m_options.m_bAutoDial = static_cast<BOOL>(isChecked(IDC_AUTO_DIAL));
  m_options.m_bPromptBit0Clear = static_cast<BOOL>(isChecked(IDC_PROMPT));
  m_options.m_dwPlaySound = isChecked(IDC_PLAY_SOUND);
  m_options.m_dwShowConnectedDlg = isChecked(IDC_SHOW_MONITOR);
  m_options.m_dwEnableAutodisconnect = isChecked(IDC_DISCONNECT);
  m_options.m_dwEnableRedial = isChecked(IDC_REDIAL);
  m_options.m_dwRedialTry = static_cast<DWORD>(numbers[tries]);
  m_options.m_dwRedialWait =
      static_cast<DWORD>(MAKELONG(numbers[waitSeconds], numbers[waitMinutes]));
  m_options.m_dwDisconnectIdleTime = static_cast<DWORD>(numbers[idleMinutes]);
  return true;
}

BOOL CDialupPage::OnApply() {
  if (!m_bChanged) return TRUE;
  if (!Take()) return FALSE;
  if (m_options.Save(nullptr) != 0) {
    ShowWarning(IDS_DIALUP_NOT_SAVED, IDC_AUTO_DIAL);
    return FALSE;
  }
  m_bChanged = FALSE;
  return TRUE;
}

// Saved is only what is applied.
BOOL CDialupPage::OnKillActive(BOOL) { return !m_bChanged || Take(); }
