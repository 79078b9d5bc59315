#include "suite/dialprefs/properties/wireless_pages.h"

#include "suite/dialprefs/messages.h"

namespace {

constexpr char usualCode[] = "3333";

// The code that the location has, whatever other numbers are left of a former device.
CString accessCodeOf(const CLocation& location) {
  CLocation::Numbers numbers;
  location.GetPhoneNumbers(numbers);
  for (const CPhoneNumber& number : numbers)
    if (number.m_strState.IsEmpty() && !number.m_strNumber.IsEmpty()) return number.m_strNumber;
  return usualCode;
}

void setAccessCode(CLocation& location, const CString& code) {
  CPhoneNumber number;
  number.m_strNumber = code.IsEmpty() ? CString(usualCode) : code;
  CLocation::Numbers numbers;
  numbers.Add(number);
  location.SetPhoneNumbers(numbers);
}

}  // namespace

// ---- In the wizard -----------------------------------------------------------------------------

BOOL WirelessConfigPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  CDevice device;
  Location().GetDevice(device);
  CString format, text;
  GetDlgItemText(IDC_TEXT, format);
  text.Format(format, device.Name().GetString());
  SetDlgItemText(IDC_TEXT, text);
  SetDlgItemText(IDC_ACCESS_CODE, accessCodeOf(Location()));
  return TRUE;
}

BOOL WirelessConfigPage::IsPageComplete() {
  setAccessCode(Location(), GetText(IDC_ACCESS_CODE));
  return SaveLocation();
}

// ---- In Location Properties --------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CWirelessModemPage, CLocationPage)
ON_BN_CLICKED(IDC_WIRELESS, &CWirelessModemPage::OnWireless)
END_MESSAGE_MAP()

BOOL CWirelessModemPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  SetDlgItemText(IDC_ACCESS_CODE, accessCodeOf(Location()));
  CheckDlgButton(IDC_WIRELESS, TRUE);
  return TRUE;
}

BOOL CWirelessModemPage::OnSetActive(void* data) {
  PlayMedia();  // there is none: that of the former page ends
  return CLocationPage::OnSetActive(data);
}

BOOL CWirelessModemPage::OnWizardNext() {
  setAccessCode(Location(), GetText(IDC_ACCESS_CODE));
  return TRUE;
}

void CWirelessModemPage::OnWireless() {
  if (IsChecked(IDC_WIRELESS)) return;
  CDevice device;
  Location().GetDevice(device);
  device.ClearWirelessModem();
  Location().SetDevice(device);
  Location().DeletePhoneNumbers();
  GetParent()->PostMessage(WM_DEVICE_CHANGED);  // which destroys this page
}
