/*
 * Lets the user choose and order the access numbers of a location, out of either the whole list or
 * the numbers recommended for the user's own telephone number. ShowView sets up one of these views
 * and posts WM_FILL_PAGE; OnFill then reads the list and fills countries, states and available
 * numbers, in that order, since each step reads the selection of the one before. A number moves
 * between m_available and m_selected, and FillAvailable leaves out what is already chosen. The
 * location itself is changed only in IsPageComplete, which may also save it.
 */
#include "suite/dialprefs/numbers/phone_numbers_page.h"

#include <set>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/messages.h"
#include "suite/dialprefs/numbers/custom_number_dialog.h"
#include "suite/dialprefs/phone_book.h"
#include "suite/dialprefs/registration.h"
#include "suite/installdata/installdata.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CPhoneNumbersPage, CLocationPage)
ON_MESSAGE(WM_FILL_PAGE, &CPhoneNumbersPage::OnFill)
ON_CBN_SELCHANGE(IDC_COUNTRY, &CPhoneNumbersPage::OnCountryChanged)
ON_CBN_SELCHANGE(IDC_STATE, &CPhoneNumbersPage::OnStateChanged)
ON_BN_CLICKED(IDC_ADD_NUMBER, &CPhoneNumbersPage::OnAdd)
ON_BN_CLICKED(IDC_REMOVE_NUMBER, &CPhoneNumbersPage::OnRemove)
ON_BN_CLICKED(IDC_UP, &CPhoneNumbersPage::OnUp)
ON_BN_CLICKED(IDC_DOWN, &CPhoneNumbersPage::OnDown)
ON_BN_CLICKED(IDC_CUSTOM_NUMBER, &CPhoneNumbersPage::OnCustom)
ON_BN_CLICKED(IDC_UPDATE_NUMBERS, &CPhoneNumbersPage::OnUpdate)
ON_NOTIFY(NM_DBLCLK, IDC_AVAILABLE, &CPhoneNumbersPage::OnDoubleClickAvailable)
ON_NOTIFY(NM_DBLCLK, IDC_SELECTED, &CPhoneNumbersPage::OnDoubleClickSelected)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_AVAILABLE, &CPhoneNumbersPage::OnSelectionChanged)
ON_NOTIFY(LVN_ODSTATECHANGED, IDC_AVAILABLE, &CPhoneNumbersPage::OnSelectionChanged)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_SELECTED, &CPhoneNumbersPage::OnSelectionChanged)
ON_NOTIFY(LVN_KEYDOWN, IDC_AVAILABLE, &CPhoneNumbersPage::OnKeyAvailable)
ON_NOTIFY(LVN_KEYDOWN, IDC_SELECTED, &CPhoneNumbersPage::OnKeySelected)
END_MESSAGE_MAP()

namespace {

constexpr DWORD unitedStates = 1;
constexpr int noRecommendationUpTo = 5;  // digits of the user's own number

// The location that numbers are dialed from meanwhile.
class CurrentLocation {
 public:
  // The former default is fetched in the initializer, before the body replaces it.
  explicit CurrentLocation(CLocation& location) : m_former(CLocation::GetDefault()) {
    location.SetDefault();
  }
  // Runs on every way out of the block, so a transaction that fails also leaves the former default
  // in place.
  ~CurrentLocation() { CLocation::SetDefault(m_former); }
  CurrentLocation(const CurrentLocation&) = delete;
  CurrentLocation& operator=(const CurrentLocation&) = delete;

 private:
  const CString m_former;
};

}  // namespace

// ---- The two views -----------------------------------------------------------------------------

BOOL CPhoneNumbersPage::OnInitDialog() {
  CLocationPage::OnInitDialog();
  m_up.Attach(*this, IDC_UP, CECtrlImg::upArrow);
  m_down.Attach(*this, IDC_DOWN, CECtrlImg::downArrow);
  m_available.SubclassDlgItem(IDC_AVAILABLE, this);
  m_selected.SubclassDlgItem(IDC_SELECTED, this);
  m_available.SetEmptyText(CString(MAKEINTRESOURCE(IDS_NO_OTHER_NUMBERS)));
  m_selected.SetEmptyText(CString(MAKEINTRESOURCE(IDS_NO_CHOSEN_NUMBERS)));
  m_viewLink.SetAutoSize(FALSE);
  m_viewLink.SubclassDlgItem(IDC_SWITCH_VIEW, this);
  m_available.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_selected.SetExtendedStyle(LVS_EX_FULLROWSELECT);

  CLocation::Numbers numbers;
  Location().GetPhoneNumbers(numbers);
  m_selected.AddColumns();
  // The chosen numbers must be in place before the first fill, which leaves them out of the
  // available ones and may take its starting place from them.
  m_selected.SetNumbers({numbers.begin(), numbers.end()});
  basekit::readValue(HKEY_CURRENT_USER, basekit::dialerKey, "MaxPhoneNumbers", m_dwMostNumbers);
  CachePopMessages(TRUE);
  // Each new page reads the recommended numbers afresh, as the file may have been replaced since.
  recommendedNumbers().Forget();

  // The local view needs all three: numbers chosen in sequence, a file of recommendations, and at
  // least 6 digits of the user's own number. Otherwise the page starts with all numbers and hides
  // the link.
  const bool recommends = m_nMode == inSequence && hasRecommendedNumbers() &&
                          Location().m_strLocalNumber.GetLength() > noRecommendationUpTo;
  m_bViewAll = !recommends;
  if (recommends)
    ShowRecommendation();
  else
    m_viewLink.ShowWindow(SW_HIDE);
  ShowView();
  return TRUE;
}

void CPhoneNumbersPage::ShowRecommendation() {
  const CString& own = Location().m_strLocalNumber;
  // The first six digits make two groups, the rest the third. 2125550147 gives 212, 555 and 0147;
  // 21255501 leaves only 01, which is shown as xxxx.
  CString number = own.Mid(6), text;
  if (number.GetLength() < 4) number = "xxxx";
  text.Format(IDS_RECOMMENDED, own.Left(3).GetString(), own.Mid(3, 3).GetString(),
              number.GetString());
  SetDlgItemText(IDC_LOCAL_EXPLANATION, text);
}

// The link would open an address.
BOOL CPhoneNumbersPage::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (LOWORD(wParam) != IDC_SWITCH_VIEW) return CLocationPage::OnCommand(wParam, lParam);
  // Other notices of the link end here as well, without reaching the base class.
  if (HIWORD(static_cast<DWORD>(wParam)) == STN_CLICKED) OnSwitchView();
  return TRUE;
}

void CPhoneNumbersPage::OnSwitchView() {
  m_bViewAll = !m_bViewAll;
  ShowView();
  basekit::noteValue(HKEY_CURRENT_USER, basekit::dialerKey, "ViewAllNumbers",
                     static_cast<DWORD>(m_bViewAll));
}

void CPhoneNumbersPage::ShowView() {
  CString link;
  link.LoadString(m_bViewAll ? IDS_VIEW_LOCAL : IDS_VIEW_ALL);
  m_viewLink.SetWindowText(link);
  m_viewLink.SetVisited(FALSE);
  Show({IDC_ALL_EXPLANATION, IDC_COUNTRY_LABEL, IDC_COUNTRY, IDC_STATE_LABEL, IDC_STATE,
        IDC_CUSTOM_NUMBER, IDC_UPDATE_NUMBERS},
       m_bViewAll != 0);
  Show({IDC_LOCAL_EXPLANATION}, !m_bViewAll);

  using List = CAvailableList;
  // The state gets a column only in the local view, where numbers of several states may stand
  // together; in the other view the state box already narrows them down. SetColumns also empties
  // the list until it is filled again.
  if (m_bViewAll)
    m_available.SetColumns({List::phone, List::city, List::comment, List::services});
  else
    m_available.SetColumns({List::phone, List::city, List::state, List::comment, List::services});
  // Posted, not called, so that the caller, such as OnInitDialog, finishes before the slow reading
  // begins.
  PostMessage(WM_FILL_PAGE);
}

// ---- Filling -----------------------------------------------------------------------------------

void CPhoneNumbersPage::SetBusy(bool busy) {
  // While the list is read the whole page is disabled, so no click can act on a half-filled page.
  // The note stays after the page is enabled again, until FillAvailable clears it.
  EnableWindow(!busy);
  if (busy) {
    CString note;
    note.LoadString(IDS_LOADING);
    m_available.ShowNote(note);
  }
}

bool CPhoneNumbersPage::ReadList() {
  const CWaitCursor wait;
  if (GetNumbers().Read() == 0) return true;
  // Without recommended numbers the page falls back to all of them and hides the link back.
  // OnSwitchView posts another fill, so false tells OnFill to stop this one.
  if (!m_bViewAll) {
    m_viewLink.ShowWindow(SW_HIDE);
    OnSwitchView();  // fills again
    return false;
  }
  CString text, title;
  text.LoadString(IDS_NO_PHONE_LIST);
  MessageBox(text, GetApplicationTitle(title, nullptr), MB_OK | MB_ICONEXCLAMATION);
  // The user can still enter numbers, get a new list, or leave.
  if (CWnd* const cancel = GetLocationDialog()->GetDlgItem(IDCANCEL)) cancel->EnableWindow(TRUE);
  // True in spite of the error: OnFill goes on with whatever could be read, even if that is
  // nothing.
  return true;
}

LRESULT CPhoneNumbersPage::OnFill(WPARAM, LPARAM) {
  SetBusy(true);
  const bool isRead = ReadList();
  SetBusy(false);
  if (!isRead) return 0;
  if (auto* const page = dynamic_cast<CLocationPage*>(GetParent()); page && m_nMode != inProperties)
    PlayMedia(m_bViewAll ? "LocPhoneNumber" : "LocLocalPhoneNumber");
  const CWaitCursor wait;
  FillCountries();
  Place place = GetUsualPlace();
  // A country that the list doesn't have can't be selected. Then the whole place is given up, not
  // only the country, because its state and area code would mean nothing elsewhere.
  if (SetCurCountry(GetCountry(), place.country) < 0) {
    place = {};
    SetCurCountry(GetCountry(), place.country);
  }
  // No listed number has this area code, so the state comes from the default profile, or is CA if
  // there is no profile.
  if (place.state.IsEmpty() && place.country == unitedStates) {
    const CString name = CProfile::GetDefault();
    place.state = name.IsEmpty() ? "CA" : CProfile(name).GetSTR(CProfile::State, TRUE);
  }
  FillStates(place.state);
  FillAvailable(place.areaCode);
  GetDlgItem(m_bViewAll ? IDC_COUNTRY : IDC_AVAILABLE)->SetFocus();
  return 0;
}

// Where the chosen numbers are, else where the location is.
CPhoneNumbersPage::Place CPhoneNumbersPage::GetUsualPlace() {
  Place place{Location().m_entry.m_dwCountryID, {}, Location().m_entry.m_strAreaCode};
  const std::vector<CPhoneNumber>& chosen = m_selected.GetNumbers();
  // Chosen numbers count only in the properties; in other modes the location's own country and
  // area code decide.
  if (!chosen.empty() && m_nMode == inProperties) {
    place.country = chosen.front().m_dwCountryID;
    place.areaCode = chosen.front().m_strAreaCode;
  }
  // This searches the list, so the list must have been read before.
  place.state = FindState(place.country, place.areaCode);
  return place;
}

CString CPhoneNumbersPage::FindState(DWORD country, const CString& areaCode) {
  constexpr char specialNumber[] = "  ";
  const CPhoneList& list = GetNumbers().Get();
  for (int index = 0; index < list.GetSize(); ++index) {
    const CPhoneNumber& number = list[index];
    // The first number with this country and area code decides. Those with two blanks for a state
    // are passed over, as they belong to no state.
    if (number.m_dwCountryID == country && number.m_strAreaCode == areaCode &&
        number.m_strState != specialNumber)
      return number.m_strState;
  }
  return CString();
}

void CPhoneNumbersPage::FillCountries() {
  std::set<DWORD> countries;
  const CPhoneList& list = GetNumbers().Get();
  // The set leaves each country once, however many numbers it has.
  for (int index = 0; index < list.GetSize(); ++index) countries.insert(list[index].m_dwCountryID);
  CDWordArray filter;
  for (const DWORD country : countries) filter.Add(country);
  // With an empty list the United States are still offered, so that the country box has something
  // to select.
  if (filter.IsEmpty()) filter.Add(unitedStates);
  GetCountry().ResetContent();
  GetCountries(GetCountry(), Location().m_entry.m_dwCountryID, &filter);
}

void CPhoneNumbersPage::FillStates(const CString& state) {
  const DWORD country = GetCountryID(GetCountry());
  const CPhoneList& list = GetNumbers().Get();
  // The views point into the list's own strings; this holds because the list doesn't change during
  // the loop.
  std::set<std::string_view> known;
  GetState().ResetContent();
  for (int index = 0; index < list.GetSize(); ++index) {
    const CPhoneNumber& number = list[index];
    // Blank states, such as the two blanks of special numbers, get no entry in the box.
    if (number.m_dwCountryID != country || CString(number.m_strState).Trim().IsEmpty()) continue;
    if (known.insert(number.m_strState.view()).second) GetState().AddString(number.m_strState);
  }
  const bool hasStates = GetState().GetCount() > 0;
  // FindStringExact gives -1 for an unknown or empty state, and the maximum with 0 turns that into
  // the first entry.
  if (hasStates) GetState().SetCurSel(std::max(GetState().FindStringExact(-1, state), 0));
  Enable({IDC_STATE, IDC_STATE_LABEL}, hasStates);
}

CPhoneNumbersPage::Filter CPhoneNumbersPage::GetFilter() {
  Filter filter{GetCountryID(GetCountry()), {}};
  const int selected = GetState().GetCurSel();
  // In the local view the state stays empty, which lets numbers of every state pass.
  if (m_bViewAll && selected >= 0) GetState().GetLBText(selected, filter.state);
  return filter;
}

bool CPhoneNumbersPage::Filter::Passes(const CPhoneNumber& number) const {
  // With country 1 and state CA, a number in CA passes and so does one with no state at all, but
  // not one in NV, nor one whose state is two blanks. In other countries a number without a state
  // passes only if no state is selected.
  return number.m_dwCountryID == country &&
         (state.IsEmpty() || number.m_strState == state ||
          (number.m_strState.IsEmpty() && country == unitedStates));
}

void CPhoneNumbersPage::FillAvailable(const CString& areaCode) {
  const CWaitCursor wait;
  m_available.Clear();
  const CPhoneList& list = GetNumbers().Get();
  const Filter filter = GetFilter();
  for (int index = 0; index < list.GetSize(); ++index) {
    const CPhoneNumber& number = list[index];
    // Chosen numbers are left out, so that a number stands in only one of the two lists.
    if (number.m_bDisplay && filter.Passes(number) && !m_selected.Contains(number))
      m_available.Add(number);
  }
  m_available.ShowAdded();
  // This works because the displayed text is expected to begin with the area code. If nothing
  // matches, the first row is selected.
  const int found = areaCode.IsEmpty() ? -1 : m_available.FindPhone(areaCode);
  // Scrolling to the end first makes Select scroll back up, so the row found comes to the top with
  // its successors below. Of 500 rows, row 40 would otherwise show at the bottom.
  m_available.EnsureVisible(m_available.GetItemCount() - 1, FALSE);
  m_available.Select(std::max(found, 0));
  UpdateButtons();
}

void CPhoneNumbersPage::OnCountryChanged() {
  // No state is asked for, so the first one of the new country is selected; it must be there
  // before the numbers are filtered.
  FillStates(CString());
  OnStateChanged();
}

void CPhoneNumbersPage::OnStateChanged() { FillAvailable(Location().m_entry.m_strAreaCode); }

// ---- Choosing ----------------------------------------------------------------------------------

int CPhoneNumbersPage::Tell(const CString& text, UINT type, const char* checkText) {
  CString title;
  if (IsSetupMode())
    GetApplicationTitle(title, nullptr);
  else
    GetLocationDialog()->GetWindowText(title);
  return MessageBox(text, title, type, checkText);
}

// Once for each number and text on this computer.
bool CPhoneNumbersPage::ShowMessageOf(const CPhoneNumber& number) {
  if (!number.m_lSelectionMsgID) return false;
  CString id;
  id.Format("%lu", number.m_dwID);
  CMapStringToString tokens;
  tokens.SetAt("{ID}", id);
  tokens.SetAt("{CON}", Location().m_entry.m_strName);
  tokens.SetAt("{CITY}", number.m_strCity);
  tokens.SetAt("{PHONE}", GetDisplayPhoneNumber(number));
  const auto message = static_cast<DWORD>(number.m_lSelectionMsgID);
  const CString text = GetPopMessage(message, &tokens);
  // An empty text or one already displayed counts as no message, and MayAdd then goes on to its
  // question about the area code.
  if (text.IsEmpty() || GetDisplayedPopMessage(number.m_dwID, message, text)) return false;
  Tell(text, MB_OK | MB_ICONINFORMATION);
  // Noted only after the user has closed the message.
  SetDisplayedPopMessage(number.m_dwID, message, text);
  return true;
}

bool CPhoneNumbersPage::MayAdd(const CPhoneNumber& number) {
  const CString& areaCode = Location().m_entry.m_strAreaCode;
  // ShowMessageOf stands first so that it runs for each number, even when the area code is no
  // concern. If it did show something, the number is accepted without a second question.
  if (ShowMessageOf(number) || !m_bWarnOfAreaCode || areaCode.IsEmpty() ||
      number.m_strAreaCode == areaCode)
    return true;
  CString text, check;
  text.LoadString(IDS_OTHER_AREA_CODE);
  check.LoadString(IDS_DONT_SHOW_AGAIN);
  const int answer = Tell(text, MB_YESNO | MB_ICONQUESTION, check);
  // The question is dropped only for Yes with the box checked. After No with the box checked it
  // will come again, since without it every number would be accepted.
  if (answer == (IDYES | messageBoxChecked)) m_bWarnOfAreaCode = FALSE;
  // The mark of the checked box is part of the answer and has to be masked out before comparing.
  return (answer & ~messageBoxChecked) == IDYES;
}

void CPhoneNumbersPage::OnAdd() {
  const std::vector<int> rows = m_available.GetSelectedRows();
  if (rows.empty()) return;
  std::vector<int> added;
  for (const int row : rows) {
    const CPhoneNumber& number = m_available.GetNumber(row);
    if (m_selected.Contains(number)) continue;
    // At the limit the loop ends, but the numbers added so far stay and are still taken out of the
    // available ones below.
    if (m_selected.GetNumbers().size() >= m_dwMostNumbers) {
      MessageBeep(MB_ICONINFORMATION);
      CString text;
      text.Format(IDS_TOO_MANY_NUMBERS, m_dwMostNumbers);
      Tell(text, MB_OK | MB_ICONINFORMATION);
      break;
    }
    if (!MayAdd(number)) continue;
    m_selected.Add(number);
    added.push_back(row);
  }
  // Rows are removed only now, since removing them in the loop would shift the ones still to come.
  // From the back, the lower row numbers stay right: of rows 2 and 5, 5 goes first and 2 is still
  // the same number.
  for (auto row = added.rbegin(); row != added.rend(); ++row) m_available.Remove(*row);
  // The number that moved up into the first gap is selected, so the user can go on adding from
  // there.
  if (!added.empty()) m_available.Select(added.front());
  UpdateButtons();
  m_available.SetFocus();
}

// What belongs there is offered again.
void CPhoneNumbersPage::OnRemove() {
  const Filter filter = GetFilter();
  const CPhoneList& list = GetNumbers().Get();
  // A location doesn't know who entered a number, nor all else that the list does.
  const auto find = [&](const CPhoneNumber& number) -> const CPhoneNumber* {
    for (int index = 0; index < list.GetSize(); ++index)
      if (list[index] == number) return &list[index];
    return nullptr;
  };
  for (const CPhoneNumber& number : m_selected.RemoveSelected()) {
    const CPhoneNumber* const listed = find(number);
    // A number outside the selected country and state isn't shown now, but comes back when its
    // place is selected. In the local view only numbers of that list return; in the full view one
    // the list doesn't have returns as the location knew it. The list's own copy is preferred,
    // because it has the remark and the mark of a user's number.
    if (filter.Passes(number) && (m_bViewAll || listed)) m_available.Add(listed ? *listed : number);
  }
  m_available.ShowAdded();
  UpdateButtons();
}

void CPhoneNumbersPage::Move(int step) {
  m_selected.Move(step);
  UpdateButtons();
}

void CPhoneNumbersPage::UpdateButtons() {
  // Fetched before the buttons change, to tell afterwards whether the focused one was disabled.
  const HWND focus = ::GetFocus();
  Enable({IDC_ADD_NUMBER}, !m_available.GetSelectedRows().empty());
  Enable({IDC_REMOVE_NUMBER}, !m_selected.GetSelectedRows().empty());
  Enable({IDC_UP}, m_selected.CanMove(-1));
  Enable({IDC_DOWN}, m_selected.CanMove(1));
  if (!focus || ::IsWindowEnabled(focus)) return;
  // From a button that has nothing more to do, to its counterpart.
  const int next = focus == m_up.m_hWnd     ? IDC_DOWN
                   : focus == m_down.m_hWnd ? IDC_UP
                                            : IDC_ADD_NUMBER;
  CWnd* const button = GetDlgItem(next);
  // When a number reaches the top, Up is disabled and the focus goes to Down. If the counterpart
  // is disabled too, the focus has to leave for some other control.
  if (button->IsWindowEnabled())
    button->SetFocus();
  else
    leaveDisabledControl(*this);
}

void CPhoneNumbersPage::OnSelectionChanged(NMHDR*, LRESULT* result) {
  *result = 0;
  UpdateButtons();
}

void CPhoneNumbersPage::OnDoubleClickAvailable(NMHDR*, LRESULT* result) {
  *result = 0;
  OnAdd();
}

void CPhoneNumbersPage::OnDoubleClickSelected(NMHDR*, LRESULT* result) {
  *result = 0;
  OnRemove();
}

void CPhoneNumbersPage::OnKeySelected(NMHDR* notice, LRESULT* result) {
  *result = 0;
  // Deletes only a single number; several selected ones need the button.
  if (reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey == VK_DELETE &&
      m_selected.GetSelectedRows().size() == 1)
    OnRemove();
}

void CPhoneNumbersPage::OnKeyAvailable(NMHDR* notice, LRESULT* result) {
  *result = 0;
  if (reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey == VK_DELETE) DeleteCustomNumber();
}

// ---- Numbers of the user's own, and new lists --------------------------------------------------

void CPhoneNumbersPage::DeleteCustomNumber() {
  const std::vector<int> rows = m_available.GetSelectedRows();
  // Only a number that the user entered can be deleted, and only one at a time; those of the
  // provider's list stay.
  if (rows.size() != 1 || !m_available.GetNumber(rows.front()).m_bUserEntered) return;
  const CPhoneNumber number = m_available.GetNumber(rows.front());
  // If the file can't be saved, the number is back in the shared list, so its row stays as well.
  if (!deleteUserNumber(number)) return;
  m_available.Remove(rows.front());
  // The same row number now holds the next number; after the last row was removed, Select takes
  // the one before.
  m_available.Select(rows.front());
  UpdateButtons();
}

void CPhoneNumbersPage::OnCustom() {
  CString state;
  if (const int selected = GetState().GetCurSel(); selected >= 0)
    GetState().GetLBText(selected, state);
  // The dialog refuses numbers that are in this list, so it has to be read by now. If it has been,
  // the call returns at once.
  allNumbers().Read();
  CCustomNumberDlg dialog(allNumbers().Get(), GetCountryID(GetCountry()), state, this);
  if (dialog.DoModal() != IDOK) return;
  addUserNumber(dialog.GetNumber());
  // An entered number is chosen right away and goes to the front. It isn't added to the available
  // ones, where it would stand twice.
  m_selected.AddFirst(dialog.GetNumber());
  UpdateButtons();
}

void CPhoneNumbersPage::OnUpdate() {
  CProfile profile(CProfile::GetDefault());
  {
    // Both objects last only for the transaction. They are undone in reverse order at the end of
    // the block, also on the early return, so the message and the new fill below already run with
    // the former default location.
    const HandOver handOver(profile);
    const CurrentLocation location(Location());
    if (!runTransaction(*this, m_bViewAll ? MT_GET_PHONE_LIST : MT_GET_PREFERRED_PHONE_LIST))
      return;
  }
  SetPhoneListUpdateTime();
  CString text, title;
  text.LoadString(IDS_LIST_UPDATED);
  MessageBox(text, GetApplicationTitle(title, nullptr), MB_OK | MB_ICONINFORMATION);
  // Without this, Read would keep the old list and the numbers just fetched wouldn't show.
  GetNumbers().Forget();
  OnFill(0, 0);
}

// ---- The end -----------------------------------------------------------------------------------

BOOL CPhoneNumbersPage::IsPageComplete() {
  const bool hasOthers = m_available.HasNumbers();
  const std::vector<CPhoneNumber>& chosen = m_selected.GetNumbers();
  // No numbers at all is refused each time. A single one is refused once, and only if others are
  // on offer: the first OK warns and sets the flag, the second passes. An attempt with none clears
  // the flag, so the warning can come again.
  if (chosen.empty() || (chosen.size() == 1 && hasOthers && !m_bWarnedOfOneNumber)) {
    m_bWarnedOfOneNumber = !chosen.empty();
    CString text;
    text.LoadString(chosen.empty() ? IDS_NO_NUMBERS : IDS_ONE_NUMBER);
    Tell(text, MB_OK | MB_ICONINFORMATION);
    GotoDlgCtrl(&m_available);
    return FALSE;
  }
  CLocation::Numbers before, numbers;
  // Kept to undo the change if saving fails, and to see below whether the first number is another
  // one.
  Location().GetPhoneNumbers(before);
  for (CPhoneNumber number : chosen) numbers.Add(number);
  Location().SetPhoneNumbers(numbers);
  if (m_bStoreOnOK && !SaveLocation()) {
    Location().SetPhoneNumbers(before);
    return FALSE;
  }
  // Only the first number counts for the phone book, and a location that had none before has
  // nothing to replace there. numbers[0] exists, as an empty choice was turned away above.
  if (!before.IsEmpty() && !(before[0] == numbers[0])) replaceInPhoneBook(before[0], numbers[0]);
  return TRUE;
}
