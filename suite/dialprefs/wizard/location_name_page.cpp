/*
 * Lets the user name the location with one of three usual names or a text of his own.
 * OnPlaceChosen and UpdateNext keep the text field and Next in step with the buttons. On Next, the
 * name decides what happens to the wizard's location: it replaces a stored one, is loaded from it,
 * or goes on under a new name.
 */
#include "suite/dialprefs/wizard/location_name_page.h"

#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/location_names.h"
#include "suite/dialprefs/messages.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CLocationNamePage, CLocationWizardPage)
ON_BN_CLICKED(IDC_HOME, &CLocationNamePage::OnPlaceChosen)
ON_BN_CLICKED(IDC_OFFICE, &CLocationNamePage::OnPlaceChosen)
ON_BN_CLICKED(IDC_HOTEL, &CLocationNamePage::OnPlaceChosen)
ON_BN_CLICKED(IDC_OTHER, &CLocationNamePage::OnPlaceChosen)
ON_EN_CHANGE(IDC_OTHER_NAME, &CLocationNamePage::UpdateNext)
ON_MESSAGE(WM_FILL_PAGE, &CLocationNamePage::OnFocusName)
END_MESSAGE_MAP()

namespace {

struct UsualPlace {
  int button;
  UINT name;
};
constexpr UsualPlace usualPlaces[] = {
    {IDC_HOME, IDS_AT_HOME}, {IDC_OFFICE, IDS_AT_OFFICE}, {IDC_HOTEL, IDS_AT_HOTEL}};

CString textOf(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}

}  // namespace

BOOL CLocationNamePage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  SetDlgItemText(IDC_EXPLANATION, textOf(IDS_NAME_EXPLANATION));
  SendDlgItemMessage(IDC_OTHER_NAME, EM_LIMITTEXT, longestLocationName);
  const CString& name = Location().m_entry.m_strName;
  int chosen = IDC_HOME;
  // Only in a sequence is the present name shown again. One that matches no usual place goes into
  // the text field under Other; otherwise Home is chosen.
  if (m_nMode == inSequence && !name.IsEmpty()) {
    chosen = IDC_OTHER;
    for (const UsualPlace& place : usualPlaces)
      if (name == textOf(place.name)) chosen = place.button;
    if (chosen == IDC_OTHER) SetDlgItemText(IDC_OTHER_NAME, name);
  }
  CheckRadioButton(IDC_HOME, IDC_OTHER, chosen);
  OnPlaceChosen();
  return TRUE;
}

void CLocationNamePage::SetWizardButtons(int keep) {
  CLocationWizardPage::SetWizardButtons(keep);
  UpdateNext();
}

void CLocationNamePage::OnPlaceChosen() {
  Enable({IDC_OTHER_NAME}, IsChecked(IDC_OTHER));
  // Posted, so the focus moves after the current message, be it the click or the start of the
  // dialog, has been dealt with.
  if (IsChecked(IDC_OTHER)) PostMessage(WM_FILL_PAGE);
  UpdateNext();
}

LRESULT CLocationNamePage::OnFocusName(WPARAM, LPARAM) {
  GotoDlgCtrl(GetDlgItem(IDC_OTHER_NAME));
  return 0;
}

void CLocationNamePage::UpdateNext() {
  EnableNext(!IsChecked(IDC_OTHER) || !GetText(IDC_OTHER_NAME).IsEmpty());
}

CString CLocationNamePage::GetName() {
  for (const UsualPlace& place : usualPlaces)
    if (IsChecked(place.button)) return textOf(place.name);
  return GetText(IDC_OTHER_NAME);
}

BOOL CLocationNamePage::OnWizardNext() {
  CString name = GetName();
  // Coming back and going on with the same name neither asks again nor loads over what was
  // entered.
  if (name == Location().m_entry.m_strName) return TRUE;
  // If the caller supplied the location, its data must survive: a stored one of that name is
  // replaced after a Yes. Otherwise the stored one is loaded and edited.
  const bool isCallers = GetWizard().Has(wizardWithLocation);
  const CString existing = findLocation(name);
  if (!existing.IsEmpty()) {
    // The spelling that findLocation gives is used from here on.
    name = existing;
    if (isCallers && !GetWizard().MayReplace(IDS_REPLACE_LOCATION, name)) return FALSE;
    if (!isCallers) Location().Load(name);
  } else if (!isUsableLocationName(name)) {
    return Refuse(IDS_INVALID_LOCATION_NAME, IDC_OTHER_NAME, MB_ICONEXCLAMATION);
  } else if (!isCallers) {
    UseNewName();
  }
  Location().m_entry.m_strName = name;
  return TRUE;
}

// Nothing of the location that it was copied from may be changed or taken over. What was entered
// for a new one stays when it only gets another name.
void CLocationNamePage::UseNewName() {
  // A fresh CLocation has the ID of a location that was not stored yet. With that ID there is no
  // original to protect, and the entries stay.
  if (Location().m_entry.m_dwPermanentLocationID == CLocation().m_entry.m_dwPermanentLocationID)
    return;
  CDevice device;
  Location().GetDevice(device);
  // With type 0 the devices page ignores the settings of this device, but its name still selects
  // it in the list.
  device.SetType(0);
  Location().SetDevice(device);
  Location().ClearExtra();
}
