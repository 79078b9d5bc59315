// The Sign On button: from the typed password to the connection.
#include "platform/messages/messages.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/configuration_dialog.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/resource.h"
#include "suite/signon/sign_on_dialog.h"
#include "suite/skinframe/skinframe.h"

namespace {

// After a dial the hidden dialog stays for two more seconds before OnTimer ends it.
constexpr UINT_PTR closeTimer = 1000;
constexpr UINT closeDelay = 2000;

template <std::size_t size>
void put(CHAR (&field)[size], const CString& text) {
  // Cuts a text that is too long and ends it with a null character, so a field of 10 takes 9
  // characters.
  lstrcpyn(field, text, static_cast<int>(size));
}

// The provider's web mail knows the user by these.
void refreshCookies(const CString& profile) {
  constexpr DWORD explorer = 0x10;
  if (!QvaCookieFound(profile, FALSE)) {
    DeleteNS6ComponentDotReg();
    WriteCookies(profile, TRUE, FALSE);
    ReconfigureBrowsers(FALSE, explorer);
  }
  if (!QvaCookieFound(profile, TRUE)) WriteCookies(profile, TRUE, FALSE);
}

}  // namespace

// The answer is the button's id, with messageBoxChecked added if the box was ticked, so a caller
// that passes checkId must mask that bit out. An id of 0 leaves out the check box or the special
// button texts.
int CProfileMgrDlg::Ask(UINT textId, const char* first, const char* second, UINT type,
                        UINT buttonsId, UINT checkId) {
  CString text, title, buttons, check;
  AfxFormatString2(text, textId, first, second);
  if (buttonsId) buttons.LoadString(buttonsId);
  if (checkId) check.LoadString(checkId);
  return MessageBox(text, GetApplicationTitle(title, nullptr), type,
                    checkId ? check.GetString() : nullptr, FALSE,
                    buttonsId ? buttons.GetString() : nullptr);
}

// Only the progress of the dial shows then.
void CProfileMgrDlg::LeaveScreen() {
  SetWindowPos(nullptr, offScreen, offScreen, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// It needs the user now, wherever it was until then.
void CProfileMgrDlg::LetTryAgain() {
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(TRUE);
  CRect place;
  GetWindowRect(place);
  // Left of offScreen the window is still where the user put it and stays there; LeaveScreen alone
  // moves it out to that point.
  if (place.left < offScreen) return;
  CenterWindow(GetDesktopWindow());
  SetForegroundWindow();
}

void CProfileMgrDlg::OnSignOn() {
  // Taken before the button is disabled, since a disabled button can't keep the focus.
  const CWnd* const focus = GetFocus();
  // Its own try goes without a question for the password; what a person does next doesn't.
  const BOOL byItself = std::exchange(m_wish.signsOnItself, FALSE);
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(FALSE);
  UpdateData(TRUE);
  const CString name = SelectedProfile();
  // FALSE means that the name belongs to a plain phone book entry. Such an entry has no stored
  // profile to compare, update or save, and later steps turn on this flag.
  m_bUsedSuiteProfile = m_profile.Load(name) == 0;
  if (m_bUsedSuiteProfile) refreshCookies(name);
  if (m_bUsedSuiteProfile && !byItself && !CheckPassword(name)) {
    // The window may have gone while the questions stood open; its controls can't be touched then.
    if (!m_hWnd) return;
    LetTryAgain();
    // Who clicked the button types the password next.
    const HWND before = focus ? focus->m_hWnd : HWND();
    if (::IsWindow(before) && before != GetDlgItem(IDC_SIGN_ON)->m_hWnd) ::SetFocus(before);
    return;
  }

  CLocation* const location = SelectedLocation();
  const CString locationName = SelectedLocationName();
  CDevice device;
  if (location) location->GetDevice(device);
  // These locations name a device that is gone, so a dial through them is stopped here.
  if (std::ranges::count(m_keptLocations, locationName)) {
    Ask(IDS_DEVICE_GONE_AT_SIGN_ON, device.Name(), "", MB_OK | MB_ICONEXCLAMATION);
    m_cboLocations.SetFocus();
    return LetTryAgain();
  }
  // Trimmed first, so that blanks alone count as no number.
  m_strOwnNumber.Trim();
  if (location && m_bEnterNumber && m_strOwnNumber.IsEmpty()) {
    Ask(IDS_NO_NUMBER, "", "", MB_OK | MB_ICONINFORMATION);
    GetDlgItem(IDC_OWN_NUMBER)->SetFocus();
    return LetTryAgain();
  }
  // Whoever works with the present profile may need it still.
  if (!m_wish.isReconnect &&
      !::SendMessage(HWND_BROADCAST, RegisterWindowMessage("OHQueryChangeProfile"), 0, 0))
    return LetTryAgain();
  // No location means working offline: SaveDefaults stores that, and the dialog ends as a success
  // without a connection.
  if (!location) {
    SaveDefaults();
    return EndDialog(IDOK);
  }
  // The style bit belongs to the control itself, so it holds even while the dialog is hidden. A
  // hidden choice isn't saved.
  if (GetDlgItem(IDC_ENTER_NUMBER)->GetStyle() & WS_VISIBLE && !SaveOwnNumber(*location))
    return LetTryAgain();

  switch (CheckForActiveConnections(*location)) {
    case Line::cancelled:
      return LetTryAgain();
    case Line::used:
      SaveDefaults();
      return EndDialog(IDOK);
    case Line::free:
      break;
  }
  // A plain network adapter needs no dial; one with PPPoE goes through Dial like a modem.
  if (device.Type() == CDevice::typeNetworkAdapter && !device.IsPPPOE()) {
    // ConnectByNetwork has already told the user and either cancelled or let him try again.
    if (!ConnectByNetwork(device)) return;
    SaveDefaults();
    return EndDialog(IDOK);
  }
  Dial(name, locationName);
}

bool CProfileMgrDlg::SaveOwnNumber(CLocation& location) {
  // Compared before the fields are overwritten. A failed save matters only if something changed; a
  // different number doesn't count while the choice is off on both sides.
  const bool isOther = location.m_bUseCustomNumber != m_bEnterNumber ||
                       (m_bEnterNumber && location.m_strCustomNumber != m_strOwnNumber);
  location.m_bUseCustomNumber = m_bEnterNumber;
  location.m_strCustomNumber = m_strOwnNumber;
  if (location.Save() == 0 || !isOther) return true;
  // The connection manager would dial the former one.
  Ask(IDS_NUMBER_NOT_SAVED, "", "", MB_OK | MB_ICONEXCLAMATION);
  return false;
}

// ---- Checks ------------------------------------------------------------------------------------

bool CProfileMgrDlg::CheckPassword(const CString& profile) {
  // The typed password is compared with the stored one before any dial, and a mismatch leads to
  // the offer of an update.
  return m_strPassword == m_profile.GetSTR(CProfile::PW2, TRUE) || OfferUpdate(profile);
}

// TRUE: the account was fetched anew, and the sign-on may go on with it.
bool CProfileMgrDlg::OfferUpdate(const CString& profile) {
  if (CInvalidPasswordDlg(profile, this).DoModal() == IDCANCEL ||
      ManageProfile(manageDirtyProfile, m_hWnd, TRUE, profile) != 0) {
    GoToPassword();
    return false;
  }
  // Filling the list anew may replace the user's choice about saving, so it is kept and put back.
  const BOOL wantsSaving = m_bSavePassword;
  FillProfiles(profile);
  m_bSavePassword = wantsSaving;
  CheckDlgButton(IDC_SAVE_PASSWORD, wantsSaving);
  // The sign-on is still under way here. DialFailed, the other caller, turns the button on again.
  GetDlgItem(IDC_SIGN_ON)->EnableWindow(FALSE);
  // The copy in memory dates from before the update.
  m_profile.Load(profile);
  return true;
}

CProfileMgrDlg::Line CProfileMgrDlg::CheckForActiveConnections(const CLocation& location) {
  CDevice device;
  location.GetDevice(device);
  // PPPoE connections are listed under a name of their own, not under the adapter's.
  const CString deviceName = device.IsPPPOE() ? device.m_strPPPOEName : device.Name();
  COHEnumConnData connections;
  if (!connections.Load(CLSID_ActiveRASConnections) || !connections.IsConnected())
    return Line::free;
  while (connections.Next()) {
    const CString entry = connections.GetEntryName();
    // A connection on another device doesn't decide the result: it is hung up if the user agrees,
    // and the search goes on either way.
    if (deviceName != connections.GetDeviceName()) {
      if (Ask(IDS_OTHER_DEVICE_IN_USE, "", "", MB_YESNO | MB_ICONQUESTION) == IDYES)
        HangUpAndWait(this, entry);
      continue;
    }
    // A device without an entry is simply shared, with no question.
    if (!device.RequiresConnectoid()) return Line::used;
    if (m_bUsedSuiteProfile && !m_profile.GetBOOL(CProfile::PromptBeforeUsingActiveDevice))
      return Line::used;
    const int answer =
        Ask(IDS_ALREADY_CONNECTED, "", "", MB_YESNOCANCEL | MB_ICONQUESTION,
            IDS_ALREADY_CONNECTED_BUTTONS, m_bUsedSuiteProfile ? IDS_DONT_SHOW_AGAIN : 0);
    if (m_bUsedSuiteProfile) {
      // Only Yes together with the tick stops the question for the future. No with the tick leaves
      // it on, since IDNO with the flag isn't the value compared here.
      const bool usesItAlways = answer == (IDYES | messageBoxChecked);
      m_profile.SetBOOL(CProfile::PromptBeforeUsingActiveDevice, !usesItAlways);
      static_cast<void>(m_profile.Save());  // else the question comes again
    }
    // The flag is masked out, or a ticked answer would match no case and count as cancelled.
    switch (answer & ~messageBoxChecked) {
      case IDYES:  // unless it ended while the question stood there
        return IsConnectoidActive(entry) ? Line::used : Line::free;
      case IDNO:
        HangUpAndWait(this, entry);
        return Line::free;
      default:
        return Line::cancelled;
    }
  }
  return Line::free;
}

bool CProfileMgrDlg::ConnectByNetwork(const CDevice& device) {
  if (CConnectionHelper::IsConnectedNow()) return true;
  Ask(IDS_NO_NETWORK, device.Name(), "", MB_OK | MB_ICONEXCLAMATION);
  // Nobody may be there to try again after a reconnect, so it ends as cancelled.
  if (m_wish.isReconnect)
    OnCancel();
  else
    LetTryAgain();
  return false;
}

// ---- The dial ----------------------------------------------------------------------------------

void CProfileMgrDlg::Dial(const CString& profile, const CString& location) {
  // A profile called Home is dialed through the entry "Quorvanta Home"; a plain entry goes by its
  // own name.
  const CString entryName =
      m_bUsedSuiteProfile ? CPhoneBookEntry::profilePrefix + profile : profile;
  // A profile's entry is made from the profile; another one gets what was typed, for this dial.
  std::optional<RASDIALPARAMS> before;
  BOOL hadPassword = FALSE;
  if (!m_bUsedSuiteProfile) {
    CPhoneBookEntry entry(entryName);
    // The former parameters are kept so that a failed dial can put them back. They must be read
    // before HasPassword is asked.
    before = entry.GetDialParams();
    hadPassword = entry.HasPassword();
    if (before) {
      RASDIALPARAMS typed = *before;
      put(typed.szUserName, m_strUser);
      put(typed.szPassword, m_strPassword);
      // The password is stored even if it isn't to be saved, because the dial takes it from the
      // entry. Connected or the failure path below settles what remains.
      entry.SetDialParams(typed, TRUE);
    }
  }
  LeaveScreen();
  // The default location and the offline mode change for the dial, so both old values are
  // remembered and restored if it fails.
  const CString defaultLocation = CLocation::GetDefault();
  CLocation::SetDefault(location);
  const int wasOffline = GetOfflineMode();
  SetOfflineMode(FALSE);  // before the other programs hear of the connection
  CConnectionDlg dial(PD_DIAL | PD_BITMAPS, 0, 0, this);
  dial.SetData(entryName, location);
  if (dial.DoModal() == IDOK) return Connected(entryName, location);

  SetOfflineMode(wasOffline);
  CLocation::SetDefault(defaultLocation);
  // hadPassword removes the typed password again if none was stored before.
  if (before) CPhoneBookEntry(entryName).SetDialParams(*before, hadPassword);
  DialFailed(dial, profile);
}

void CProfileMgrDlg::Connected(const CString& entryName, const CString&) {
  SaveDefaults();
  CPhoneBookEntry entry(entryName);
  if (const std::optional<RASDIALPARAMS> parameters = entry.GetDialParams())
    entry.SetDialParams(*parameters, m_bSavePassword);
  SetDefaultConnectoid(entryName);
  // The dialog is hidden but not ended, so DoModal returns to the application only when the timer
  // fires.
  ShowWindow(SW_HIDE);
  SetTimer(closeTimer, closeDelay, nullptr);
}

void CProfileMgrDlg::OnTimer(UINT_PTR timer) {
  if (timer != closeTimer) return CEDialog::OnTimer(timer);
  KillTimer(closeTimer);
  EndDialog(IDOK);
}

// Then the entry that is dialed can't be written.
static bool isDiskFull() {
  constexpr LONGLONG least = 1024;  // kilobytes
  // Starting at the limit means that a query which sets nothing counts as enough space. Of 1024
  // kilobytes, 1023 is too little and 1024 is enough.
  LONGLONG total = 0, free = least;
  GetDiskSpace('C', &total, &free);
  return free < least;
}

void CProfileMgrDlg::DialFailed(CConnectionDlg& dial, const CString& profile) {
  // Brings the window back from off the screen first, so the messages below have a visible owner.
  LetTryAgain();
  GetDlgItem(IDC_PASSWORD)->SetFocus();
  if (dial.GetError() == connectionRefused && m_bUsedSuiteProfile) {
    OfferUpdate(profile);
    // OfferUpdate may leave the button disabled. The account is dialed again only when the user
    // presses it.
    return LetTryAgain();
  }
  // The user stopped the dial himself and needs no message.
  if (dial.GetError() == connectionCancelled) return;
  CString text, file, title;
  DWORD topic = 0;
  dial.GetErrorInfo(text, topic, file);
  if (text.IsEmpty()) {  // nobody has begun to dial
    if (isDiskFull()) {
      Ask(IDS_DISK_FULL, "", "", MB_OK | MB_ICONEXCLAMATION);
      return;
    }
    CDevice device;
    // Without a selected location the device keeps its empty state, and the message uses that
    // name.
    if (CLocation* const location = SelectedLocation()) location->GetDevice(device);
    Ask(IDS_NO_NETWORK, device.Name(), "", MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = m_hWnd;
  // The box holds pointers into text, title and file, which must live until EMessageBoxEx returns.
  box.lpszText = text;
  box.lpszCaption = GetApplicationTitle(title, nullptr);
  // A help button appears only if the error has a topic.
  box.uType = topic ? MB_ICONEXCLAMATION | MB_HELP : MB_ICONEXCLAMATION;
  box.lpszHelpFile = file;
  box.dwHelpID = topic;
  EMessageBoxEx(&box);
}

void CProfileMgrDlg::SaveDefaults() {
  const CLocation* const location = SelectedLocation();
  // Choosing no location is what turns the offline mode on; the default location then stays as it
  // was.
  SetOfflineMode(!location);
  if (location) CLocation::SetDefault(location->m_entry.m_strName);
  // A plain entry has no profile to store, so the default profile is left alone.
  if (!m_bUsedSuiteProfile) return;
  m_profile.SetBOOL(CProfile::SavePW, m_bSavePassword);
  static_cast<void>(m_profile.Save());  // else the password is asked for the next time
  m_profile.SetDefault();
}
