/*
 * Asks for the country and the number the user dials from, and puts both into the location.
 * OnInitDialog fills the fields from the location, and UpdateControls then shows what suits the
 * country and the page's mode. Next checks the area code, takes the local number and then the
 * special one. This order matters: taking the local number can delete the location's numbers, and
 * it sets the country that the special number is stored with.
 */
#include "suite/dialprefs/wizard/area_code_page.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/numbers/number_lists.h"
#include "suite/installdata/setup_cfg.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CLocationAnalogPage, CLocationWizardPage)
ON_CBN_SELCHANGE(IDC_LOCATION_COUNTRY, &CLocationAnalogPage::UpdateControls)
ON_CONTROL_RANGE(EN_CHANGE, IDC_AREA_CODE, IDC_SPECIAL_NUMBER,
                 &CLocationAnalogPage::OnNumberChanged)
END_MESSAGE_MAP()

namespace {

constexpr DWORD unitedStates = 1, canada = 107;
constexpr int longestAreaCode = 5;
constexpr char specialState[] = "  ";  // marks the special number among the others

// One entry field with the length of a full one. The table serves the input limits, the jump to
// the next field and the check of the special number.
struct NumberPart {
  int id;
  int length;
  int next;  // 0: the last one
};
constexpr NumberPart numberParts[] = {{IDC_AREA_CODE, 3, IDC_LOCAL_EXCHANGE},
                                      {IDC_LOCAL_EXCHANGE, 3, IDC_LOCAL_NUMBER},
                                      {IDC_LOCAL_NUMBER, 4, 0},
                                      {IDC_SPECIAL_AREA_CODE, 3, IDC_SPECIAL_EXCHANGE},
                                      {IDC_SPECIAL_EXCHANGE, 3, IDC_SPECIAL_NUMBER},
                                      {IDC_SPECIAL_NUMBER, 4, 0}};

// Gives false if SETUP.CFG is not in the run directory or cannot be read, and the special fields
// then stay hidden.
bool offersSpecialNumber() {
  CString path = CSetupData().GetRunDir();
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  return FileExists(path) && script.SetFile(path) == 0 && script.GetSpecialPOP();
}

}  // namespace

BOOL CLocationAnalogPage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  CString text;
  text.LoadString(m_nMode == inSequence ? IDS_LOCAL_NUMBER_EXPLANATION : IDS_AREA_CODE_EXPLANATION);
  SetDlgItemText(IDC_EXPLANATION, text);
  // UpdateControls sets another limit for the area code, so it has to run after this loop.
  for (const NumberPart& part : numberParts)
    SendDlgItemMessage(part.id, EM_LIMITTEXT, static_cast<WPARAM>(part.length));
  GetCountries(GetCountry(), Location().m_entry.m_dwCountryID);
  m_bOffersSpecialNumber = offersSpecialNumber();
  ShowLocalNumber();
  ShowSpecialNumber();
  UpdateControls();
  return TRUE;
}

void CLocationAnalogPage::ShowLocalNumber() {
  // atoi gives 0 for an empty code and for one of zeros; the field is then left as it is.
  if (atoi(Location().m_entry.m_strAreaCode))
    SetDlgItemText(IDC_AREA_CODE, Location().m_entry.m_strAreaCode);
  const CString& own = Location().m_strLocalNumber;
  // Six digits are the least that fill area code and exchange. 2125551234 becomes 212, 555 and
  // 1234, while a bare area code of up to five digits is not split.
  if (m_nMode != inSequence || own.GetLength() <= 5) return;
  SetDlgItemText(IDC_AREA_CODE, own.Left(3));
  SetDlgItemText(IDC_LOCAL_EXCHANGE, own.Mid(3, 3));
  SetDlgItemText(IDC_LOCAL_NUMBER, own.Mid(6));
}

void CLocationAnalogPage::ShowSpecialNumber() {
  CLocation::Numbers numbers;
  Location().GetPhoneNumbers(numbers);
  // The special number lies among the location's other numbers and is known by its state of two
  // spaces.
  const auto special = std::ranges::find(numbers, CString(specialState), &CPhoneNumber::m_strState);
  if (special == numbers.end()) return;
  SetDlgItemText(IDC_SPECIAL_AREA_CODE, special->m_strAreaCode);
  SetDlgItemText(IDC_SPECIAL_EXCHANGE, special->m_strExchange);
  SetDlgItemText(IDC_SPECIAL_NUMBER, special->m_strNumber);
}

// Runs at the start and when another country is chosen. The whole number is asked for only in the
// United States and within a sequence; Canada shares the limit of three digits, but there the area
// code is enough.
void CLocationAnalogPage::UpdateControls() {
  const DWORD country = GetCountryID(GetCountry());
  const bool needsAreaCode = IsAreaCodeRequired(country) != 0;
  const bool isNorthAmerican = country == unitedStates || country == canada;
  SendDlgItemMessage(IDC_AREA_CODE, EM_LIMITTEXT, isNorthAmerican ? 3 : longestAreaCode);
  const bool wholeNumber = country == unitedStates && m_nMode == inSequence;
  Enable({IDC_LOCAL_EXCHANGE, IDC_LOCAL_NUMBER, IDC_LOCAL_EXAMPLE, IDC_AREA_CODE_EXAMPLE,
          IDC_LOCAL_NOTE},
         needsAreaCode);
  Show({IDC_LOCAL_EXCHANGE, IDC_LOCAL_NUMBER, IDC_LOCAL_SEPARATOR_1, IDC_LOCAL_SEPARATOR_2,
        IDC_LOCAL_LABEL, IDC_LOCAL_EXAMPLE, IDC_LOCAL_NOTE},
       wholeNumber);
  Show({IDC_AREA_CODE_LABEL, IDC_AREA_CODE_EXAMPLE}, !wholeNumber);
  Show({IDC_SPECIAL_LINE, IDC_SPECIAL_GROUP, IDC_SPECIAL_NOTE, IDC_SPECIAL_LABEL,
        IDC_SPECIAL_AREA_CODE, IDC_SPECIAL_SEPARATOR_1, IDC_SPECIAL_EXCHANGE,
        IDC_SPECIAL_SEPARATOR_2, IDC_SPECIAL_NUMBER},
       m_bOffersSpecialNumber && country == unitedStates);
}

// A full field leads to the next one.
void CLocationAnalogPage::OnNumberChanged(UINT id) {
  const auto part = std::ranges::find(numberParts, static_cast<int>(id), &NumberPart::id);
  // The focus test keeps texts that the program sets from moving the user on. Where the exchange
  // is hidden, the third digit of a longer area code does not jump either.
  if (part == std::end(numberParts) || !part->next || GetFocus() != GetDlgItem(part->id)) return;
  CWnd* const next = GetDlgItem(part->next);
  if (GetText(part->id).GetLength() == part->length && next->IsWindowVisible()) GotoDlgCtrl(next);
}

BOOL CLocationAnalogPage::OnWizardNext() {
  const DWORD country = GetCountryID(GetCountry());
  return IsAreaCodeValid(country) && TakeLocalNumber(country) && TakeSpecialNumber();
}

// Other numbers are recommended for another telephone. Those that accounts dial stay if the user
// wants it, but not for another place.
bool CLocationAnalogPage::TakeLocalNumber(DWORD country) {
  // The visibility of the exchange field tells which layout UpdateControls chose.
  const bool wholeNumber = GetDlgItem(IDC_LOCAL_EXCHANGE)->IsWindowVisible() != 0;
  const CString areaCode = GetAreaCodeFrom(GetText(IDC_AREA_CODE), country);
  const CString beginning = areaCode + (wholeNumber ? GetText(IDC_LOCAL_EXCHANGE) : CString());
  CLineLocationEntry& place = Location().m_entry;
  // Must be compared before the entry is overwritten below.
  const bool isSamePlace = place.m_strAreaCode == areaCode && place.m_dwCountryID == country;
  // Elsewhere only the area code is known, and it may be longer.
  const CString& known = Location().m_strLocalNumber;
  // With a whole number the first six digits count: 212 and 555 against a known 2125551234 is not
  // new, whatever the last four are. With an area code alone, 2125551234 is cut to 212, but a
  // known 04021 is compared whole.
  const bool isNew = beginning != (wholeNumber                            ? known.Left(6)
                                   : known.GetLength() <= longestAreaCode ? known
                                                                          : known.Left(3));
  // The question comes up only for a new beginning. After a No the page can still be left if area
  // code and country are the same, as with another exchange, and the numbers stay.
  const bool replaces = isNew && GetWizard().MayReplaceNumbers();
  if (isNew && !replaces && !isSamePlace) return false;

  place.m_strAreaCode = areaCode;
  place.m_dwCountryID = country;
  place.m_dwCountryCode = GetCountryCode(GetCountry());
  // An unchanged area code on its own must not cut a longer known number down to that code.
  if (isNew || wholeNumber)
    Location().m_strLocalNumber = beginning + (wholeNumber ? GetText(IDC_LOCAL_NUMBER) : CString());
  Location().m_bNewLocalNumber = replaces;
  if (!replaces) return true;
  deleteRecommendedNumbers();
  Location().DeletePhoneNumbers();
  return true;
}

bool CLocationAnalogPage::TakeSpecialNumber() {
  if (!GetDlgItem(IDC_SPECIAL_AREA_CODE)->IsWindowVisible()) return true;
  const CString areaCode = GetText(IDC_SPECIAL_AREA_CODE), exchange = GetText(IDC_SPECIAL_EXCHANGE),
                number = GetText(IDC_SPECIAL_NUMBER);
  if ((areaCode + exchange + number).IsEmpty()) return true;
  // Once something is entered, the three fields must be full, with 3, 3 and 4 characters.
  for (const NumberPart& part : numberParts)
    if (part.id == IDC_SPECIAL_AREA_CODE || part.id == IDC_SPECIAL_EXCHANGE ||
        part.id == IDC_SPECIAL_NUMBER)
      if (GetText(part.id).GetLength() != part.length) return Refuse(IDS_SPECIAL_NUMBER, part.id);

  CString custom;
  custom.LoadString(IDS_CUSTOM_NUMBER);
  CPhoneNumber special;
  special.Set(areaCode, exchange, number, custom, specialState, Location().m_entry.m_dwCountryCode,
              Location().m_entry.m_dwCountryID, 0, TRUE, FALSE);
  special.m_bDisplay = TRUE;
  special.m_strServices = custom;
  addUserNumber(special);
  CLocation::Numbers numbers;
  Location().GetPhoneNumbers(numbers);
  // Earlier special numbers go before the new one is added, so the location holds just one. The
  // loop runs backwards because RemoveAt moves the later entries down.
  for (int index = numbers.GetSize() - 1; index >= 0; --index)
    if (numbers[index].m_strState == specialState) numbers.RemoveAt(index);
  numbers.Add(special);
  Location().SetPhoneNumbers(numbers);
  return true;
}
