#include "suite/dialprefs/properties/dialing_properties_page.h"

#include "platform/telephony/tapi.h"
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialing_rules.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/messages.h"
#include "suite/dialprefs/properties/area_code_rules_dialog.h"
#include "suite/dialprefs/system_dialogs.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CDialingPropertiesPage, CLocationPage)
ON_BN_CLICKED(IDC_AREA_CODE_RULES, &CDialingPropertiesPage::OnAreaCodeRules)
ON_BN_CLICKED(IDC_MODEM_PROPERTIES, &CDialingPropertiesPage::OnModemProperties)
ON_BN_CLICKED(IDC_ADVANCED, &CDialingPropertiesPage::OnAdvanced)
ON_BN_CLICKED(IDC_WIRELESS, &CDialingPropertiesPage::OnWireless)
END_MESSAGE_MAP()

namespace {

// Stored under a free name as long as it lives: the telephone system translates numbers only for
// locations that it knows. Nobody else gets to see it.
class TemporaryLocation {
 public:
  explicit TemporaryLocation(const CLocation& location) : m_location(location) {
    m_location.m_entry.m_strName = CLocation::GetUniqueLocationName();
    m_location.m_entry.m_dwPermanentLocationID = CLocation().m_entry.m_dwPermanentLocationID;
    m_isStored = m_location.Save() == 0;
  }
  ~TemporaryLocation() {
    if (m_isStored) static_cast<void>(m_location.Delete());  // it was never committed
  }
  TemporaryLocation(const TemporaryLocation&) = delete;
  TemporaryLocation& operator=(const TemporaryLocation&) = delete;
  CLocation* Get() { return m_isStored ? &m_location : nullptr; }

 private:
  const CRegistryTransaction m_neverCommitted;
  CLocation m_location;
  bool m_isStored = false;
};

bool hasRule(const CLocation::Rules& rules, const CAreaCodeRule& rule) {
  return std::ranges::find(rules, rule) != rules.end();
}

void setRule(CLocation& location, CAreaCodeRule rule, bool wanted) {
  if (!WindowsNT()) return;
  CLocation::Rules rules;
  location.GetAreaCodeRules(rules);
  if (wanted && !hasRule(rules, rule)) rules.Add(rule);
  for (int index = rules.GetSize() - 1; !wanted && index >= 0; --index)
    if (rules[index] == rule) rules.RemoveAt(index);
  location.SetAreaCodeRules(rules);
}

bool hasLongDistanceRule(const CLocation& location) {
  CLocation::Rules rules;
  location.GetAreaCodeRules(rules);
  return hasRule(rules, longDistanceRule(location.m_entry.m_strAreaCode));
}

// Whether numbers of the location's own area code are dialed as long-distance calls.
bool isLongDistance(const CLocation& location) {
  return location.CheckTollPrefixList() || hasLongDistanceRule(location);
}

// What one window changed is carried over; what else differs between the locations stays.
void takeChanges(CLocation& location, const CLocation& before, const CLocation& after) {
  CLineLocationEntry& entry = location.m_entry;
  const auto take = [&](auto member) {
    if (before.m_entry.*member != after.m_entry.*member) entry.*member = after.m_entry.*member;
  };
  for (const auto text :
       {&CLineLocationEntry::m_strAreaCode, &CLineLocationEntry::m_strOutsideAccess,
        &CLineLocationEntry::m_strLongDistanceAccess, &CLineLocationEntry::m_strCancelCallWaiting})
    take(text);
  for (const auto number :
       {&CLineLocationEntry::m_dwCountryID, &CLineLocationEntry::m_dwCountryCode})
    take(number);
  const DWORD options = before.m_entry.m_dwOptions ^ after.m_entry.m_dwOptions;
  entry.m_dwOptions = (entry.m_dwOptions & ~options) | (after.m_entry.m_dwOptions & options);
  CLocation::Rules former, rest;
  before.GetAreaCodeRules(former);
  after.GetAreaCodeRules(rest);
  for (const CAreaCodeRule& rule : former)
    if (!hasRule(rest, rule)) setRule(location, rule, false);
}

}  // namespace

BOOL CDialingPropertiesPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  GetCountries(GetCountry(), Location().m_entry.m_dwCountryID);
  GetDlgItem(IDC_AREA_CODE_RULES)->ShowWindow(IsWin98() && !WindowsNT() ? SW_SHOW : SW_HIDE);
  fillCallWaitingCodes(*static_cast<CComboBox*>(GetDlgItem(IDC_WAITING_CODE)));
  return TRUE;
}

BOOL CDialingPropertiesPage::OnSetActive(void* location) {
  PlayMedia();  // there is none: that of the former page ends
  ShowLocation(location ? *static_cast<const CLocation*>(location) : Location());
  return CLocationPage::OnSetActive(location);
}

void CDialingPropertiesPage::ShowLocation(const CLocation& location) {
  m_bShowing = true;
  const CLineLocationEntry& entry = location.m_entry;
  SetCurCountry(GetCountry(), entry.m_dwCountryID);
  SetDlgItemText(IDC_AREA_CODE, entry.m_strAreaCode);
  SetDlgItemText(IDC_LOCAL_PREFIX, entry.m_strOutsideAccess);
  SetDlgItemText(IDC_LONG_DISTANCE_PREFIX, entry.m_strLongDistanceAccess);
  CheckDlgButton(IDC_CALL_WAITING, !entry.m_strCancelCallWaiting.IsEmpty());
  SetDlgItemText(IDC_WAITING_CODE, entry.m_strCancelCallWaiting);
  CheckRadioButton(IDC_TONE, IDC_PULSE,
                   entry.m_dwOptions & CLocation::optionTone ? IDC_TONE : IDC_PULSE);
  CLocation::Numbers numbers;
  location.GetPhoneNumbers(numbers);
  const bool hasNumberNearby = std::ranges::find(numbers, entry.m_strAreaCode,
                                                 &CPhoneNumber::m_strAreaCode) != numbers.end();
  // There it is chosen when a location is made; here it can be taken back.
  Show({IDC_LONG_DISTANCE}, WindowsNT() ? hasLongDistanceRule(location) : hasNumberNearby);
  CheckDlgButton(IDC_LONG_DISTANCE, isLongDistance(location));
  CheckDlgButton(IDC_WIRELESS, FALSE);
  Enable({IDC_WAITING_CODE}, IsChecked(IDC_CALL_WAITING));
  m_bShowing = false;
  ShowPreview();
}

// ---- What is stored ----------------------------------------------------------------------------

void CDialingPropertiesPage::StoreInto(CLocation& location) {
  CLineLocationEntry& entry = location.m_entry;
  entry.m_dwOptions &= ~DWORD{CLocation::optionTone};
  if (IsChecked(IDC_TONE)) entry.m_dwOptions |= CLocation::optionTone;
  entry.m_dwCountryID = GetCountryID(GetCountry());
  entry.m_dwCountryCode = GetCountryCode(GetCountry());
  const CString formerAreaCode = std::exchange(
      entry.m_strAreaCode, GetAreaCodeFrom(GetText(IDC_AREA_CODE), entry.m_dwCountryID));
  if (formerAreaCode != entry.m_strAreaCode)  // calls to it are no longer those of one's own area
    for (const CAreaCodeRule& rule :
         {alwaysDialRule(formerAreaCode), longDistanceRule(formerAreaCode)})
      setRule(location, rule, false);
  entry.m_strOutsideAccess = GetText(IDC_LOCAL_PREFIX);
  entry.m_strLongDistanceAccess = GetText(IDC_LONG_DISTANCE_PREFIX);
  location.SetDisableCallWaitingPrefix(IsChecked(IDC_CALL_WAITING) ? GetText(IDC_WAITING_CODE)
                                                                   : CString());
  // Nobody has chosen what a hidden box says.
  const bool isOffered = GetDlgItem(IDC_LONG_DISTANCE)->GetStyle() & WS_VISIBLE;
  const bool wantsLongDistance = IsChecked(IDC_LONG_DISTANCE);
  if (isOffered && wantsLongDistance != isLongDistance(location)) {
    location.ManageTollPrefixList(wantsLongDistance);
    setRule(location, longDistanceRule(entry.m_strAreaCode), wantsLongDistance);
  }
  const bool wantsAreaCode = entry.m_dwOptions & CLocation::optionAlwaysAreaCode;
  setRule(location, alwaysDialRule(entry.m_strAreaCode),
          wantsAreaCode && !hasLongDistanceRule(location));
}

BOOL CDialingPropertiesPage::OnApply() {
  if (!IsAreaCodeValid(GetCountryID(GetCountry()))) return FALSE;
  StoreInto(Location());
  return TRUE;
}

// ---- The preview -------------------------------------------------------------------------------

void CDialingPropertiesPage::ShowPreview() {
  CLocation dialed = Location();
  StoreInto(dialed);
  CLocation::Numbers numbers;
  dialed.GetPhoneNumbers(numbers);
  CString text;
  TemporaryLocation stored(dialed);
  if (stored.Get() && !numbers.IsEmpty()) GetNumberAsDialed(stored.Get(), text, &numbers[0]);
  SetDlgItemText(IDC_PREVIEW, text);
  Show({IDC_PREVIEW_LABEL}, !text.IsEmpty());
}

// Whatever the user changes may change how the number is dialed.
BOOL CDialingPropertiesPage::OnCommand(WPARAM wParam, LPARAM lParam) {
  const BOOL handled = CLocationPage::OnCommand(wParam, lParam);
  if (m_bShowing || !m_hWnd) return handled;
  const int notice = HIWORD(static_cast<DWORD>(wParam));
  switch (LOWORD(wParam)) {
    case IDC_CALL_WAITING:
      Enable({IDC_WAITING_CODE}, IsChecked(IDC_CALL_WAITING));
      [[fallthrough]];
    case IDC_LONG_DISTANCE:
    case IDC_TONE:
    case IDC_PULSE:
      if (notice == BN_CLICKED) ShowPreview();
      break;
    case IDC_AREA_CODE:
    case IDC_LOCAL_PREFIX:
    case IDC_LONG_DISTANCE_PREFIX:
      if (notice == EN_CHANGE) ShowPreview();
      break;
    case IDC_LOCATION_COUNTRY:
    case IDC_WAITING_CODE:
      if (notice == CBN_SELCHANGE || notice == CBN_EDITCHANGE) ShowPreview();
      break;
  }
  return handled;
}

// ---- Other windows -----------------------------------------------------------------------------

void CDialingPropertiesPage::OnAreaCodeRules() {
  StoreInto(Location());
  if (CAreaCodeRulesDlg(m_pLocation, GetLocationDialog()).DoModal() != IDOK) return;
  ShowLocation(Location());
}

void CDialingPropertiesPage::OnModemProperties() {
  if (!platform::showModemProperties(m_hWnd)) return;
  StoreInto(Location());
  GetParent()->PostMessage(WM_DEVICE_CHANGED);  // which destroys this page
}

// The system edits the stored location. What this page has changed is stored only meanwhile.
void CDialingPropertiesPage::OnAdvanced() {
  const CString name = Location().m_entry.m_strName;
  CLocation::Numbers numbers;
  Location().GetPhoneNumbers(numbers);
  CString number;
  if (!numbers.IsEmpty()) numbers[0].GetCanonical(number);
  CLocation stored(name), edited = Location();
  StoreInto(edited);
  if (edited.Save() != 0) return;
  edited.Load(name);
  const bool succeeded = showDialingProperties(*GetLocationDialog(), number) == 0;
  const CLocation changed(name);
  if (succeeded) takeChanges(stored, edited, changed);
  static_cast<void>(stored.Save());  // the page shows what holds
  if (!succeeded || changed == edited) return ShowLocation(edited);
  Location() = changed;
  ShowLocation(Location());
}

void CDialingPropertiesPage::OnWireless() {
  if (!IsChecked(IDC_WIRELESS)) return;
  CDevice device;
  Location().GetDevice(device);
  device.SetWirelessModem();
  Location().SetDevice(device);
  Location().DeletePhoneNumbers();
  GetParent()->PostMessage(WM_DEVICE_CHANGED);  // which destroys this page
}
