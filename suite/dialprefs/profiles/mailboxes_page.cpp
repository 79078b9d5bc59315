/*
 * Lists an account's further mailboxes and runs the transactions with the registration server that
 * concern them. The rows point at mailbox objects inside the edited profile, so the list has to be
 * filled again when those are replaced. The button handlers for a mailbox work on a copy, which
 * Retrieve overwrites with the server's data, saves as a profile and makes the default. Adding a
 * profile leaves it at that; changing a mailbox puts the former default back and removes a profile
 * that was made only on the way.
 */
#include "suite/dialprefs/profiles/mailboxes_page.h"

#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/messages.h"
#include "suite/dialprefs/phone_book.h"
#include "suite/dialprefs/profiles/profile_files.h"
#include "suite/dialprefs/profiles/profile_settings_dialog.h"
#include "suite/dialprefs/prompts/password_dialog.h"
#include "suite/dialprefs/registration.h"
#include "suite/dialprefs/small_images.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/webmail_cookies.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CMailboxesPage, CAccountPage)
ON_BN_CLICKED(IDC_ADD_AS_PROFILE, &CMailboxesPage::OnAddAsProfile)
ON_BN_CLICKED(IDC_CHANGE_MAILBOX, &CMailboxesPage::OnChangeMailbox)
ON_BN_CLICKED(IDC_REFRESH_MAILBOXES, &CMailboxesPage::OnRefreshList)
ON_BN_CLICKED(IDC_CONNECT, &CMailboxesPage::OnConnect)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_MAILBOXES, &CMailboxesPage::OnListChanged)
ON_MESSAGE(WM_FILL_PAGE, &CMailboxesPage::OnFill)
END_MESSAGE_MAP()

// ---- The list ----------------------------------------------------------------------------------

BOOL CMailboxesPage::OnInitDialog() {
  CAccountPage::OnInitDialog();
  m_list.SubclassDlgItem(IDC_MAILBOXES, this);
  m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_list.SetImageList(&smallImages(), LVSIL_SMALL);
  m_list.SetEmptyText(CString(MAKEINTRESOURCE(IDS_NO_MAILBOXES)));
  if (GetSettingsDlg()->IsSingleProfile()) ShowWithoutButtons();
  CRect area;
  m_list.GetClientRect(&area);
  // Room for a vertical scroll bar is kept free, so that its appearance doesn't bring a horizontal
  // one with it.
  m_list.InsertColumn(0, "", LVCFMT_LEFT, area.Width() - GetSystemMetrics(SM_CXVSCROLL));
  EnableToolTips();
  return TRUE;
}

// While the user is signed on. The list takes their place.
void CMailboxesPage::ShowWithoutButtons() {
  CRect list, button;
  m_list.GetWindowRect(&list);
  GetDlgItem(IDC_CONNECT)->GetWindowRect(&button);
  // Both rectangles are in screen coordinates here, so the edges can be compared. MoveWindow wants
  // those of the page, hence the conversion after this.
  list.right = button.right;
  ScreenToClient(&list);
  m_list.MoveWindow(&list);
  for (const int id : {IDC_ADD_AS_PROFILE, IDC_CHANGE_MAILBOX, IDC_REFRESH_MAILBOXES, IDC_CONNECT})
    GetDlgItem(id)->ShowWindow(SW_HIDE);
  CString note;
  note.LoadString(IDS_MAILBOXES_SIGNED_ON);
  SetDlgItemText(IDC_MAILBOXES_NOTE, note);
}

void CMailboxesPage::Show(const CProfile& profile) {
  FillList(profile);
  const bool connected = CConnectionHelper::IsConnectedNow();
  // UpdateButtons reads the connection's state from this button, so it has to be set before that
  // call.
  Enable({IDC_REFRESH_MAILBOXES}, connected);
  Enable({IDC_CONNECT}, !connected);
  UpdateButtons();
}

BOOL CMailboxesPage::Take(CProfile&) { return TRUE; }

// An address that another listed one begins with isn't listed itself.
void CMailboxesPage::FillList(const CProfile& profile) {
  m_list.DeleteAllItems();
  for (POSITION place = profile.m_mailboxes.GetHeadPosition(); place;) {
    const CProfile* const mailbox = profile.m_mailboxes.GetNext(place);
    const CString address = mailbox->GetSTR(CProfile::EmailAddress);
    LVFINDINFO prefix{};
    // The search finds rows that begin with the address, equal ones included, so duplicates are
    // skipped too. It sees just the rows inserted so far: once "anna" is listed, "ann" is left
    // out.
    prefix.flags = LVFI_STRING | LVFI_PARTIAL;
    prefix.psz = address;
    if (m_list.FindItem(&prefix) >= 0) continue;
    const int row = m_list.InsertItem(m_list.GetItemCount(), address, imageMailbox);
    // The row borrows the object; the profile's mailbox list keeps owning it. A row must not
    // outlive that object, since GetSelected hands the pointer out again.
    m_list.SetItemData(row, reinterpret_cast<DWORD_PTR>(mailbox));
  }
  // The control reports the new selection with LVN_ITEMCHANGED, and OnListChanged then brings the
  // buttons up to date.
  if (m_list.GetItemCount())
    m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

CProfile* CMailboxesPage::GetSelected() {
  const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
  return row < 0 ? nullptr : reinterpret_cast<CProfile*>(m_list.GetItemData(row));
}

void CMailboxesPage::UpdateButtons() {
  const bool usable = GetSelected() && GetDlgItem(IDC_REFRESH_MAILBOXES)->IsWindowEnabled();
  Enable({IDC_ADD_AS_PROFILE, IDC_CHANGE_MAILBOX}, usable);
}

void CMailboxesPage::OnListChanged(NMHDR*, LRESULT* result) {
  *result = 0;
  UpdateButtons();
}

LRESULT CMailboxesPage::OnFill(WPARAM, LPARAM) {
  FillList(GetEdited());
  return 0;
}

// ---- With the registration server --------------------------------------------------------------

bool CMailboxesPage::Retrieve(CProfile& account) {
  // The connection can have ended since the buttons were enabled.
  if (!CConnectionHelper::IsConnectedNow()) {
    OnSetActive(nullptr);
    return false;
  }
  // Lives until the function returns, so it is still there when SerializeEx reads what the
  // transaction brought.
  const HandOver handOver(account);
  if (!handOver || !runTransaction(*this, MT_RETRIEVE_ACCOUNT_NOLISTS)) return false;
  const CWaitCursor wait;
  // What can't be read must not replace the profile.
  if (!account.SerializeEx(1)) return false;
  // Blanked before saving, else the general page would print this value between city and zip code.
  if (account.GetSTR(CProfile::State, TRUE) == noState) account.SetSTR(CProfile::State, "", TRUE);
  if (account.Save() != 0) return false;
  account.SetDefault();
  CLocation location(CLocation::GetDefault());
  CDevice device;
  location.GetDevice(device);
  if (device.RequiresConnectoid()) renewPhoneBookEntry(account);
  NotifyCfgComponents(account.GetName(), TRUE);
  return true;
}

void CMailboxesPage::OnAddAsProfile() {
  const CProfile* const mailbox = GetSelected();
  if (!mailbox || !HasAccessRights(FALSE)) return;
  // Retrieve overwrites what it is given. With a copy, a failed transaction leaves the listed
  // mailbox as it was.
  CProfile account = *mailbox;
  if (!Retrieve(account)) return;
  const CString name = account.GetName();
  if (!IsUpdateMode()) {
    for (const DWORD browser : {selectInternetExplorer, selectNetscape})
      ReconfigureBrowsers(TRUE, browser);
  }
  WriteCookies(name, FALSE, FALSE);
  // The new profile joins the dialog's box, but FillProfiles selects the edited one again, so the
  // pages don't switch.
  GetDialog().FillProfiles();
  CString text, title;
  AfxFormatString1(text, IDS_PROFILE_CREATED, name);
  MessageBox(text, GetApplicationTitle(title, nullptr), MB_OK | MB_ICONINFORMATION);
  UpdateButtons();
}

// The registration server knows the mailbox better, so its data come from there first.
void CMailboxesPage::OnChangeMailbox() {
  const CProfile* const selected = GetSelected();
  if (!selected || !HasAccessRights(FALSE)) return;
  const CProfile before = *selected;
  // To be asked before Retrieve, which saves the mailbox as a profile and so would make the answer
  // true in any case. The default is noted here for the same reason: Retrieve replaces it.
  const bool wasProfile = isProfile(before.GetName());
  CString defaultProfile = CProfile::GetDefault();
  CProfile mailbox = before;
  if (!Retrieve(mailbox)) return;
  if (!wasProfile) static_cast<void>(removeProfile(mailbox.GetName()));  // made just now
  const HandOver handOver(mailbox);
  if (handOver && ManageProfile(manageMailbox, *GetSettingsDlg(), TRUE, nullptr) == 0)
    TakeChangedMailbox(before, wasProfile, defaultProfile);
  // Reached also when the wizard was cancelled. The name may be a new one by now, because
  // TakeChangedMailbox changes it when the default profile itself was renamed.
  CProfile::SetDefault(defaultProfile);
  GetDialog().FillProfiles();
  FillList(GetEdited());
}

void CMailboxesPage::TakeChangedMailbox(const CProfile& before, bool wasProfile,
                                        CString& defaultProfile) {
  CProfile changed;
  if (!changed.SerializeEx(1)) return;
  const CString oldName = before.GetName(), newName = changed.GetName();
  if (!wasProfile) static_cast<void>(removeProfile(newName));
  // The row points into the edited profile, so this changes the mailbox in place, and the Save
  // below stores it along with that profile.
  if (CProfile* const listed = GetSelected()) *listed = changed;
  if (newName.CompareNoCase(oldName) != 0) {
    // When a profile with the new name exists, the old one's settings and folder move into it;
    // otherwise the old one is simply renamed. Without that argument renameProfile would refuse a
    // name that is taken.
    if (wasProfile && renameProfile(oldName, newName, isProfile(newName)) &&
        defaultProfile.CompareNoCase(oldName) == 0)
      defaultProfile = newName;
  }
  static_cast<void>(GetEdited().Save());  // else Refresh brings it
}

void CMailboxesPage::OnRefreshList() {
  // Works on the edited profile itself and not on a copy, so the rows are rebuilt from its mailbox
  // list at once.
  if (Retrieve(GetEdited())) FillList(GetEdited());
}

// ---- Connecting --------------------------------------------------------------------------------

void CMailboxesPage::OnConnect() {
  CProfile account(CProfile::GetDefault());
  if (!account.GetBOOL(CProfile::SavePW) && !GetEdited().GetBOOL(CProfile::SavePW)) {
    account = GetEdited();
    CString prompt;
    prompt.LoadString(IDS_ENTER_PASSWORD);
    if (CPasswordDlg(account, prompt, this).DoModal() != IDOK) return;
  }
  const CString entry = "Quorvanta " + account.GetName();
  CConnectionDlg dialog(PD_DIAL | PD_BITMAPS, MT_NONE, 0, this);
  {
    // Must exist before the dialog dials. It ends with this block, before an error message can
    // wait for the user.
    const LentPassword password(entry, account);
    dialog.SetData(entry, CLocation::GetDefault());
    dialog.DoModal();
  }
  showConnectionError(*this, dialog);
  // Dialling may have changed the connection, on which the buttons depend.
  OnSetActive(nullptr);
}
