/*
 * Lets the user enter an access number by country, state, city and three groups of digits. The
 * country governs the rest: it decides which states are offered, how long the digit fields may be
 * and whether their length is checked. OnOK builds the number from the fields, compares it with
 * the given list and closes the dialog only if it is new. The list is held by reference and must
 * outlive the dialog.
 */
#include "suite/dialprefs/numbers/custom_number_dialog.h"

#include "suite/accessbook/location.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/tips.h"
#include "suite/dialprefs/resource.h"

BEGIN_MESSAGE_MAP(CCustomNumberDlg, CEDialog)
ON_WM_DESTROY()
ON_CBN_SELCHANGE(IDC_COUNTRY, &CCustomNumberDlg::OnCountryChanged)
ON_EN_CHANGE(IDC_AREA_CODE, &CCustomNumberDlg::OnNumberChanged)
ON_EN_CHANGE(IDC_EXCHANGE, &CCustomNumberDlg::OnNumberChanged)
ON_EN_CHANGE(IDC_NUMBER, &CCustomNumberDlg::OnNumberChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT longestCity = 25;
constexpr UINT longestNumber = 4;
constexpr DWORD unitedStates = 1, canada = 107;

// Whoever entered it. The same digits in another state are another number.
bool isSameNumber(const CPhoneNumber& one, const CPhoneNumber& other) {
  // The city is not compared, so the same digits under another city are still refused.
  const auto digits = [](const CPhoneNumber& number) {
    return std::tie(number.m_dwCountryID, number.m_dwCountryCode, number.m_strState,
                    number.m_strAreaCode, number.m_strExchange, number.m_strNumber);
  };
  return digits(one) == digits(other);
}

}  // namespace

CCustomNumberDlg::CCustomNumberDlg(const CPhoneList& list, DWORD countryId, const CString& state,
                                   CWnd* parent)
    : CEDialog(IDD_CUSTOM_NUMBER, parent), m_list(list) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_CUSTOM_NUMBER;
  // Until OK, m_number only carries the country and state to begin with; OnInitDialog reads them
  // from here.
  m_number.m_dwCountryID = countryId;
  m_number.m_strState = state;
}

CComboBox& CCustomNumberDlg::GetCountry() {
  return *static_cast<CComboBox*>(GetDlgItem(IDC_COUNTRY));
}
CComboBox& CCustomNumberDlg::GetState() { return *static_cast<CComboBox*>(GetDlgItem(IDC_STATE)); }

CString CCustomNumberDlg::GetText(int id) const {
  CString text;
  GetDlgItemText(id, text);
  return text.Trim();
}

BOOL CCustomNumberDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  // The countries come first, because both FillStates and LimitNumber go by the country selected
  // in the box.
  GetCountries(GetCountry(), m_number.m_dwCountryID);
  FillStates(m_number.m_strState);
  SendDlgItemMessage(IDC_CITY, EM_LIMITTEXT, longestCity);
  SendDlgItemMessage(IDC_NUMBER, EM_LIMITTEXT, longestNumber);
  LimitNumber();
  EnableToolTips();
  basekit::showTips(m_hWnd, "CustomPhoneNumber");
  return TRUE;
}

void CCustomNumberDlg::OnDestroy() {
  basekit::endTips(m_hWnd);
  CEDialog::OnDestroy();
}

void CCustomNumberDlg::FillStates(const CString& state) {
  GetState().ResetContent();
  GetStates(GetState(), GetCountryID(GetCountry()));
  const bool hasStates = GetState().GetCount() > 0;
  // SelectString looks for an entry that begins with the text and returns a negative value if
  // there is none; then the first state is taken.
  if (hasStates && GetState().SelectString(-1, state.IsEmpty() ? "" : state.GetString()) < 0)
    GetState().SetCurSel(0);
  for (const int id : {IDC_STATE, IDC_STATE_LABEL}) GetDlgItem(id)->EnableWindow(hasStates);
}

bool CCustomNumberDlg::IsNorthAmerican() {
  const DWORD country = GetCountryID(GetCountry());
  return country == unitedStates || country == canada;
}

// Elsewhere area codes and exchanges are longer. What is too long now is cut.
void CCustomNumberDlg::LimitNumber() {
  const bool northAmerica = IsNorthAmerican();
  const auto limit = [this](int id, int length) {
    // The limit holds only for what is typed from now on, so longer text already there has to be
    // cut by hand. On a change to the United States, an area code 12345 becomes 123.
    SendDlgItemMessage(id, EM_LIMITTEXT, static_cast<WPARAM>(length));
    CString text;
    GetDlgItemText(id, text);
    if (text.GetLength() > length) SetDlgItemText(id, text.Left(length));
  };
  limit(IDC_AREA_CODE, northAmerica ? 3 : 5);
  limit(IDC_EXCHANGE, northAmerica ? 3 : 4);
}

void CCustomNumberDlg::OnCountryChanged() {
  FillStates(CString());
  LimitNumber();
}

// A full field leads to the next one.
void CCustomNumberDlg::OnNumberChanged() {
  // GetText trims, so a field with nothing but blanks counts as empty.
  GetDlgItem(IDOK)->EnableWindow(!GetText(IDC_AREA_CODE).IsEmpty() &&
                                 !GetText(IDC_EXCHANGE).IsEmpty() &&
                                 !GetText(IDC_NUMBER).IsEmpty());
  for (const auto& [id, next] :
       {std::pair(IDC_AREA_CODE, IDC_EXCHANGE), {IDC_EXCHANGE, IDC_NUMBER}}) {
    CWnd* const field = GetDlgItem(id);
    // Only the field being typed in may lead on: LimitNumber also causes change notices when it
    // cuts a text, and the focus must not jump then. With a limit of 3, the third digit of the
    // area code moves to the exchange. The last field has no successor.
    if (GetFocus() == field && field->GetWindowTextLength() == field->SendMessage(EM_GETLIMITTEXT))
      return GotoDlgCtrl(GetDlgItem(next));
  }
}

// Where all numbers have the same length, half a one is a slip.
bool CCustomNumberDlg::CheckLength() {
  constexpr std::pair<int, int> lengths[] = {
      {IDC_AREA_CODE, 3}, {IDC_EXCHANGE, 3}, {IDC_NUMBER, 4}};
  if (!IsNorthAmerican()) return true;
  for (const auto& [id, length] : lengths) {
    // For an area code of two digits this stops at the first field; Tell then puts the focus
    // there.
    if (GetText(id).GetLength() == length) continue;
    Tell(IDS_NUMBER_INCOMPLETE, id);
    return false;
  }
  return true;
}

void CCustomNumberDlg::Tell(UINT textId, int control) {
  CString text, title;
  text.LoadString(textId);
  GetWindowText(title);
  MessageBox(text, title, MB_OK | MB_ICONINFORMATION);
  GotoDlgCtrl(GetDlgItem(control));
}

void CCustomNumberDlg::OnOK() {
  if (!CheckLength()) return;
  CString state, services;
  services.LoadString(IDS_CUSTOM_NUMBER);
  // A country without states has no selection, and the state stays empty.
  if (const int index = GetState().GetCurSel(); index >= 0) GetState().GetLBText(index, state);
  // Starts from a blank number, so that nothing remains of the initial values or of an attempt
  // that was refused.
  m_number = CPhoneNumber();
  const DWORD country = GetCountryID(GetCountry());
  m_number.Set(GetAreaCodeFrom(GetText(IDC_AREA_CODE), country), GetText(IDC_EXCHANGE),
               GetText(IDC_NUMBER), GetText(IDC_CITY), state, GetCountryCode(GetCountry()), country,
               0, TRUE, FALSE);
  // The page of phone numbers lists only numbers with this flag.
  m_number.m_bDisplay = TRUE;
  m_number.m_strServices = services;
  for (int index = 0; index < m_list.GetSize(); ++index) {
    // Returns without ending the dialog, so the user can correct the digits.
    if (isSameNumber(m_list[index], m_number)) return Tell(IDS_NUMBER_EXISTS, IDC_AREA_CODE);
  }
  EndDialog(IDOK);
}
