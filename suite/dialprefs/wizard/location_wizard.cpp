/*
 * Runs the pages that create or change a location, all working on the one m_location. The name
 * page comes first, then the devices page unless the caller supplied the location, then pages that
 * depend on the device. OnInitDialog only builds them; OnActivate shows the first one. OnNext lets
 * the page store its entries before it turns, and rebuilds the later pages after the devices page.
 * After the last page OnFinish saves, and the dialog ends with a result that tells finishing from
 * going back.
 */
#include "suite/dialprefs/wizard/location_wizard.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/wizard/area_code_page.h"
#include "suite/dialprefs/wizard/devices_page.h"
#include "suite/dialprefs/wizard/dialing_options_page.h"
#include "suite/dialprefs/wizard/high_speed_page.h"
#include "suite/dialprefs/wizard/location_name_page.h"
#include "suite/dialprefs/wizard/wizard_numbers_page.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profile.h"

BEGIN_MESSAGE_MAP(CLocationWizard, CLocationDialog)
ON_WM_ACTIVATE()
ON_WM_CLOSE()
ON_WM_SYSCOMMAND()
ON_MESSAGE(WM_WIZARDBUTTONSCHANGED, &CLocationWizard::OnButtonsChanged)
END_MESSAGE_MAP()

namespace {

// When a page was turned last, in any wizard: a double click must not turn two.
DWORD lastTurn = 0;
// Exactly 500 still counts as too soon. Unsigned subtraction stays right when the counter wraps:
// from 0xFFFFFF00 to 0x00000100 it gives 512.
constexpr DWORD shortestStay = 500;  // milliseconds

}  // namespace

CLocationWizard::CLocationWizard(int flags, int page, const CLocation* location, CWnd* parent)
    : CLocationDialog(IDD_LOCATION_WIZARD, parent), m_nFlags(flags), m_nPage(page) {
  if (location) m_location = *location;
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CLocationWizard::OnInitDialog() {
  const CWaitCursor wait;
  CLocationDialog::OnInitDialog();
  ShowTitle();
  ReadBias();
  // Without a location from the caller, the one loaded for the empty name serves as a pattern; its
  // name is cleared because the user is to choose one.
  if (m_location.m_entry.m_strName.IsEmpty() && !Has(wizardWithLocation)) {
    m_location.Load("");
    m_location.m_entry.m_strName.Empty();
  }
  m_buttons.Init(this, IDC_WIZARD_BUTTONS, 0);
  for (const UINT id : {UINT{ID_WIZBACK}, UINT{ID_WIZNEXT}, UINT{IDCANCEL}, UINT{IDHELP}})
    m_buttons.AddButton(id, FALSE);
  m_tabs.Init(this, IDC_WIZARD_PAGE, CETabCtrl::wizard);
  AddPage(new CLocationNamePage);
  if (!Has(wizardWithLocation)) AddPage(new CDevicesPage);
  const bool isDeviceThere = IsDeviceThere();
  CDevice device;
  // For a device that is gone, the empty CDevice stays. AddDevicePages treats it as unknown and
  // adds the pages for dialing.
  if (isDeviceThere || Has(wizardWithLocation)) m_location.GetDevice(device);
  AddDevicePages(device);
  // A negative page leaves the choice to the wizard: the last page if the device is there,
  // otherwise page 1. With five pages that is 4 or 1.
  if (m_nPage < 0) m_nPage = isDeviceThere ? m_tabs.GetSize() - 1 : 1;
  // The pages may be fewer than the caller expected: page 4 of three pages becomes 2.
  m_nPage = std::min(m_nPage, m_tabs.GetSize() - 1);
  UpdateBack();
  EnableToolTips();
  // The focus is not left to Windows, since FocusPage sets it when the first page is activated.
  return FALSE;
}

void CLocationWizard::ShowTitle() {
  const bool isInstalled = CSetupData::IsComponentInstalled(nullptr) != 0;
  const HICON icon = AfxGetApp()->LoadIcon(isInstalled ? IDI_LOCATION_WIZARD : IDI_SETUP_WIZARD);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  CString title;
  title.LoadString(IDS_ADD_LOCATION);
  if (IsSetupMode()) title = isInstalled ? "Quorvanta 5.0" : "Quorvanta 5.0 Setup";
  SetTitle(title);
}

void CLocationWizard::ReadBias() {
  CString path = CSetupData().GetRunDir();
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  // Without a readable script the bias keeps its initial value.
  if (!FileExists(path) || script.SetFile(path) != 0) return;
  m_nBias = IsSetupMode() ? script.GetRegistrationBias() : script.GetUsageBias();
}

bool CLocationWizard::IsDeviceThere() const {
  CDevice device;
  m_location.GetDevice(device);
  CArray<CDevice, CDevice&> devices;
  GetAvailableDevices(devices);
  return std::ranges::any_of(
      devices, [&](const CDevice& each) { return each.Name().CompareNoCase(device.Name()) == 0; });
}

// ---- Pages -------------------------------------------------------------------------------------

void CLocationWizard::AddPage(CLocationPage* page) {
  page->SetLocation(&m_location,
                    Has(wizardIsStep) ? CLocationPage::inSequence : CLocationPage::inWizard);
  m_tabs.AddPage(page, "");
}

// Chooses the pages behind the devices page. Unknown devices and those that need access numbers
// get the dialing pages, adapters the network page, and other wireless modems just the numbers.
// For the rest nothing is added, and the wizard ends on the page before.
void CLocationWizard::AddDevicePages(const CDevice& device) {
  const bool isUnknown = device.Name().IsEmpty();
  if (isUnknown || device.RequiresPOPPhoneNumbers()) {
    AddPage(new CLocationAnalogPage);
    AddPage(new CDialingOptionsPage);
    if (!Has(wizardWithoutNumbers)) AddPage(new CPhoneNumbersWizardPage(!Has(wizardDoesNotSave)));
  } else if (device.Type() == CDevice::typeNetworkAdapter) {
    AddPage(new CLocationNetworkPage);
  } else if (device.Type() == CDevice::typeDialUpDevice && device.IsWirelessModem()) {
    AddPage(new CPhoneNumbersWizardPage(!Has(wizardDoesNotSave)));
  }
}

// Page numbers in OnNext are not negative, so -1 means that there is no such page.
int CLocationWizard::GetDevicePage() const { return Has(wizardWithLocation) ? -1 : 1; }

// Also when it comes back from another window, such as that of the system's modems.
void CLocationWizard::OnActivate(UINT state, CWnd* other, BOOL minimized) {
  CLocationDialog::OnActivate(state, other, minimized);
  // Activation can come before the pages exist and after the wizard has ended; neither may touch a
  // page.
  if (state == WA_INACTIVE || !m_tabs.GetSize() || m_bFinished) return;
  // Counts as a turn, so the click that brings the window back does not also turn the page.
  lastTurn = GetTickCount();
  if (m_tabs.GetSelTab() != m_nPage) {
    m_tabs.ActivatePage(m_nPage);
    FocusPage();
  } else {
    GetActivePage()->OnSetActive(nullptr);
  }
}

void CLocationWizard::FocusPage() {
  if (const HWND first = ::GetNextDlgTabItem(*GetActivePage(), HWND(), FALSE)) ::SetFocus(first);
  // Enter turns the page, also where there is nothing to enter.
  const auto* const button = dynamic_cast<const CEButton*>(GetFocus());
  if (button && !button->IsChoice()) GetDlgItem(ID_WIZNEXT)->SetFocus();
}

void CLocationWizard::UpdateBack() {
  // As a step of a sequence, the first page can go back too: OnBack then leaves the wizard.
  GetDlgItem(ID_WIZBACK)->EnableWindow(m_nPage > 0 || Has(wizardIsStep));
}

LRESULT CLocationWizard::OnButtonsChanged(WPARAM, LPARAM) {
  m_buttons.ArrangeButtons();
  return 0;
}

// ---- Next and Back -----------------------------------------------------------------------------

// The counter begins again after 49 days.
bool CLocationWizard::IsTooSoon() const { return GetTickCount() - lastTurn <= shortestStay; }

// An installation that is broken off goes on there.
void CLocationWizard::TurnTo(int page) {
  m_nPage = page;
  UpdateBack();
  CSetupData().SetMinorStatus(static_cast<WORD>(page));
  lastTurn = GetTickCount();
  FocusPage();
}

BOOL CLocationWizard::OnNext() {
  auto* const page = dynamic_cast<CLocationPage*>(GetActivePage());
  if (IsTooSoon() || !page || !page->OnWizardNext()) return FALSE;
  // The device may have changed, so the pages behind this one are removed, from the last to the
  // first, and chosen again.
  if (m_nPage == GetDevicePage()) {
    while (m_tabs.GetSize() - 1 > m_nPage) m_tabs.RemovePage(m_tabs.GetSize() - 1);
    CDevice device;
    m_location.GetDevice(device);
    AddDevicePages(device);
  }
  if (m_nPage + 1 < m_tabs.GetSize()) {
    const int next = m_nPage + 1;
    // Another result than 0 means the page was not changed. TurnTo must wait for this, or m_nPage
    // would no longer match the visible page.
    if (m_tabs.ActivatePage(CETabCtrl::nextPage) != 0) return FALSE;
    TurnTo(next);
    return TRUE;
  }
  // Saving comes last, after the page has agreed to close and is complete. If it fails, the wizard
  // stays open.
  if (!page->OnKillActive(TRUE) || !page->IsPageComplete() || !OnFinish()) return FALSE;
  // Set before EndDialog, so an activation while the window closes does not wake the page again.
  m_bFinished = true;
  EndDialog(locationWizardFinished);
  return TRUE;
}

BOOL CLocationWizard::OnBack() {
  CETabPage* const page = GetActivePage();
  if (IsTooSoon() || !page) return FALSE;
  // Leaving by Back saves nothing; the caller learns of it from locationWizardBack.
  if (Has(wizardBackLeaves) || (m_nPage == 0 && Has(wizardIsStep))) {
    if (!page->OnKillActive(TRUE)) return FALSE;
    m_bFinished = true;
    EndDialog(locationWizardBack);
    return TRUE;
  }
  if (m_nPage == 0 || !page->OnWizardBack()) return FALSE;
  const int previous = m_nPage - 1;
  if (m_tabs.ActivatePage(CETabCtrl::previousPage) != 0) return FALSE;
  TurnTo(previous);
  return TRUE;
}

BOOL CLocationWizard::OnFinish() {
  // With wizardDoesNotSave the location is neither stored nor made the default.
  if (!Has(wizardDoesNotSave)) {
    if (m_location.Save() != 0) {
      CString text, title;
      AfxFormatString1(text, IDS_LOCATION_NOT_SAVED, m_location.m_entry.m_strName);
      GetWindowText(title);
      MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
      return FALSE;
    }
    m_location.SetDefault();
  }
  // Clears the page number that TurnTo recorded, since there is nothing left to resume.
  CSetupData().SetMinorStatus(0);
  return TRUE;
}

// ---- Locations that exist ----------------------------------------------------------------------

bool CLocationWizard::MayReplace(UINT question, const CString& location) {
  // A Yes holds for the name, not for the question. Whoever agreed to replace a location is not
  // asked again about its numbers; a No is not remembered. The box proposes No.
  if (m_strReplaced == location) return true;
  CString text, title;
  AfxFormatString1(text, question, location);
  GetWindowText(title);
  if (MessageBox(text, title, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES) return false;
  m_strReplaced = location;
  return true;
}

// Looks at the numbers of a CLocation made from the name, not at those being edited. Without
// numbers there or without a default profile, nothing is at stake and no question appears.
bool CLocationWizard::MayReplaceNumbers() {
  const CString& name = m_location.m_entry.m_strName;
  CLocation::Numbers numbers;
  CLocation(name).GetPhoneNumbers(numbers);
  const bool areUsed = !numbers.IsEmpty() && !CProfile::GetDefault().IsEmpty();
  return !areUsed || MayReplace(IDS_REPLACE_NUMBERS, name);
}

// ---- Giving up ---------------------------------------------------------------------------------

void CLocationWizard::OnCancel() {
  m_bFinished = true;
  CSetupData().SetMinorStatus(0);
  CLocationDialog::OnCancel();
}

void CLocationWizard::OnClose() {
  CETabPage* const page = GetActivePage();
  // The page may object to closing the window; OnCancel itself does not ask it.
  if (!page || page->OnWizardCancel()) OnCancel();
}

void CLocationWizard::OnSysCommand(UINT command, LPARAM lParam) {
  // Windows uses the low four bits of the command itself, so 0xF063 must also be recognized as
  // SC_CLOSE, 0xF060.
  constexpr UINT commandBits = 0xFFF0;
  if ((command & commandBits) == SC_CLOSE) return OnClose();
  CLocationDialog::OnSysCommand(command, lParam);
}
