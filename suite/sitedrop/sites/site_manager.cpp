/*
 * Runs the dialog that edits the site tree through one set of fields, and works out the login for
 * the user's own web space. m_shown names the item whose values the fields hold: a change of
 * selection first passes CheckName, then StoreFields writes the fields back to the old item and
 * ShowFields loads the new one. Code that deletes or moves items empties m_shown first, so that
 * nothing is stored into them. Both OK and Cancel go through Save, which writes the file only when
 * the tree differs from m_stored.
 */
#include "suite/sitedrop/sites/site_manager.h"

#include "suite/basekit/basekit.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/site_names.h"
#include "suite/siteprefs/ftp.h"

namespace {

// Usable only while a site is shown; EnableFields greys them for a folder.
constexpr int fields[] = {IDC_SITE_NAME,    IDC_SITE_DESCRIPTION, IDC_SITE_ADDRESS,
                          IDC_SITE_FOLDER,  IDC_SITE_ANONYMOUS,   IDC_SITE_USER,
                          IDC_SITE_PASSWORD};

// The one that the mail is fetched from, too. Who keeps the account may fetch mail from elsewhere.
bool isOfMailsProvider(const CString& server, const CProfile& profile) {
  // Cuts off a port and ignores case: Ftp.Host:2121 becomes ftp.host.
  const auto hostOf = [](const CString& place) { return place.SpanExcluding(":").MakeLower(); };
  const CString host = hostOf(server), mailHost = hostOf(profile.GetSTR(CProfile::InServer));
  const auto areBothIn = [&](const CString& domain) {
    // The dot in front makes the match begin at a whole label: x.ab.c ends with .ab.c, but xab.c
    // doesn't.
    const CString end = "." + hostOf(domain);
    return !domain.IsEmpty() && host.view().ends_with(end.view()) &&
           mailHost.view().ends_with(end.view());
  };
  return host == mailHost || areBothIn(provider::domain) ||
         areBothIn(profile.GetSTR(CProfile::Domain));
}

}  // namespace

// Server and login come from the first source that has them: the FTP settings, then the profile,
// then the provider's host or the mail login.
FtpSiteValues getWebSpaceSite() {
  const CString name = CProfileReg::GetDefaultProfileName();
  FtpSiteValues site;
  site.name = webSpaceSiteName;
  site.description = "Quorvanta WebSpace";
  site.anonymous = FALSE;
  CProfile profile;
  profile.Load(name);
  CFtp settings;
  settings.Load(name);
  const auto firstOf = [](const CString& value, const CString& other) {
    return value.IsEmpty() ? other : value;
  };
  const CString given = firstOf(profile.GetSTR(CProfile::FtpServer), provider::webSpaceHost);
  site.server = firstOf(settings.GetFTPServer(), given);
  site.userName = settings.GetAccount();
  site.password = settings.GetPassword();
  // A password is for the server that it was given for, and the mail's for the provider's alone.
  if (site.server.CompareNoCase(given) != 0) return site;
  CString user = profile.GetSTR(CProfile::FtpUserName),
          password = profile.GetSTR(CProfile::PW4, TRUE);
  // Both are replaced even if only one is missing, so the profile's FTP user name isn't joined
  // with the mail password.
  if ((user.IsEmpty() || password.IsEmpty()) && isOfMailsProvider(given, profile)) {
    user = profile.GetSTR(CProfile::PrimEmailID);
    password = profile.GetSTR(CProfile::PW2, TRUE);
  }
  site.userName = firstOf(site.userName, user);
  site.password = firstOf(site.password, password);
  return site;
}

BEGIN_MESSAGE_MAP(CSiteManagerDlg, CEDialog)
ON_BN_CLICKED(IDC_NEW_SITE, &CSiteManagerDlg::OnNewSite)
ON_BN_CLICKED(IDC_NEW_SITE_FOLDER, &CSiteManagerDlg::OnNewFolder)
ON_BN_CLICKED(IDC_DELETE_SITE, &CSiteManagerDlg::OnDelete)
ON_BN_CLICKED(IDC_SITE_ANONYMOUS, &CSiteManagerDlg::OnAnonymous)
ON_EN_KILLFOCUS(IDC_SITE_NAME, &CSiteManagerDlg::OnLeaveName)
ON_NOTIFY(TVN_SELCHANGING, IDC_SITE_TREE, &CSiteManagerDlg::OnSelectionChanging)
ON_NOTIFY(TVN_SELCHANGED, IDC_SITE_TREE, &CSiteManagerDlg::OnSelectionChanged)
ON_NOTIFY(TVN_ENDLABELEDIT, IDC_SITE_TREE, &CSiteManagerDlg::OnEndLabelEdit)
ON_NOTIFY(TVN_BEGINDRAG, IDC_SITE_TREE, &CSiteManagerDlg::OnBeginDrag)
ON_NOTIFY(TVN_KEYDOWN, IDC_SITE_TREE, &CSiteManagerDlg::OnTreeKey)
ON_NOTIFY(NM_DBLCLK, IDC_SITE_TREE, &CSiteManagerDlg::OnDoubleClick)
END_MESSAGE_MAP()

CSiteManagerDlg::CSiteManagerDlg(const CString& selectedSite, CWnd* owner)
    : CEDialog(IDD_SITE_MANAGER, owner), m_strSelected(selectedSite) {
  m_strHelpFile = "Webspace.hlp";
  m_nHelpID = IDD_SITE_MANAGER;
}

BOOL CSiteManagerDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SendDlgItemMessage(IDC_SITE_NAME, EM_LIMITTEXT, 25);
  m_tree.SubclassDlgItem(IDC_SITE_TREE, this);
  m_tree.Initialize();
  SiteFolder top;
  m_bKeeps = LoadSiteFile(GetSiteFilePath(), top);
  m_tree.Show(top, getWebSpaceSite());
  // Taken from the tree and not from the file, because sorting may have changed the order;
  // otherwise Save would see a difference that the user didn't make.
  m_stored = m_tree.GetFolders();
  const HTREEITEM selected = m_strSelected.IsEmpty() ? HTREEITEM() : m_tree.FindSite(m_strSelected);
  m_tree.SelectItem(selected ? selected : m_tree.GetRootItem());
  ShowFields();
  if (!m_bKeeps)
    MessageBox(CString(MAKEINTRESOURCE(IDS_SITES_NOT_READ)), "Error", MB_OK | MB_ICONEXCLAMATION);
  return TRUE;
}

// --- Fields ---

CString CSiteManagerDlg::TextOf(int id) const {
  CString text;
  GetDlgItemText(id, text);
  return text;
}

void CSiteManagerDlg::ShowFields() {
  m_shown = m_tree.GetSelectedItem();
  const FtpSiteValues* const shown = m_tree.GetSite(m_shown);
  FtpSiteValues empty;
  empty.anonymous = FALSE;
  const FtpSiteValues& site = shown ? *shown : empty;
  SetDlgItemText(IDC_SITE_NAME, site.name);
  SetDlgItemText(IDC_SITE_DESCRIPTION, site.description);
  SetDlgItemText(IDC_SITE_ADDRESS, site.server);
  SetDlgItemText(IDC_SITE_FOLDER, site.startFolder);
  SetDlgItemText(IDC_SITE_USER, site.userName);
  SetDlgItemText(IDC_SITE_PASSWORD, site.password);
  CheckDlgButton(IDC_SITE_ANONYMOUS, site.anonymous != FALSE);
  EnableFields();
}

void CSiteManagerDlg::EnableFields() {
  const BOOL isSite = m_tree.GetSite(m_shown) != nullptr;
  for (const int id : fields) GetDlgItem(id)->EnableWindow(isSite);
  GetDlgItem(IDOK)->EnableWindow(isSite);
  GetDlgItem(IDC_DELETE_SITE)->EnableWindow(m_shown && !m_tree.IsFixed(m_shown));
  const BOOL hasLogin = isSite && !IsDlgButtonChecked(IDC_SITE_ANONYMOUS);
  // Must follow the loop above, which enables these two for every site, anonymous or not.
  for (const int id : {IDC_SITE_USER, IDC_SITE_PASSWORD}) GetDlgItem(id)->EnableWindow(hasLogin);
}

void CSiteManagerDlg::OnAnonymous() {
  if (IsDlgButtonChecked(IDC_SITE_ANONYMOUS))
    for (const int id : {IDC_SITE_USER, IDC_SITE_PASSWORD}) SetDlgItemText(id, "");
  EnableFields();
}

// Does nothing when m_shown is empty or a folder, which lets callers clear m_shown to discard the
// fields.
void CSiteManagerDlg::StoreFields() {
  FtpSiteValues* const site = m_tree.GetSite(m_shown);
  if (!site) return;
  site->name = TextOf(IDC_SITE_NAME);
  site->description = TextOf(IDC_SITE_DESCRIPTION);
  site->server = TextOf(IDC_SITE_ADDRESS);
  site->startFolder = TextOf(IDC_SITE_FOLDER);
  site->userName = TextOf(IDC_SITE_USER);
  site->password = TextOf(IDC_SITE_PASSWORD);
  site->anonymous = IsDlgButtonChecked(IDC_SITE_ANONYMOUS) != 0;
  // The password is left as typed, since blanks can belong to it.
  for (CString* text : {&site->name, &site->server}) {
    text->TrimLeft();
    text->TrimRight();
  }
}

bool CSiteManagerDlg::CheckName() {
  if (!m_tree.GetSite(m_shown)) return true;
  const CString name = TextOf(IDC_SITE_NAME);
  // The shown site is excepted, or it would be found as its own duplicate.
  if (m_tree.FindSite(name, m_shown)) {
    MessageBox(CString(MAKEINTRESOURCE(IDS_DUPLICATE_SITE)), "Duplicate Site",
               MB_OK | MB_ICONEXCLAMATION);
    GetDlgItem(IDC_SITE_NAME)->SetFocus();
    return false;
  }
  OnLeaveName();
  return true;
}

void CSiteManagerDlg::OnLeaveName() {
  FtpSiteValues* const site = m_tree.GetSite(m_shown);
  if (!site) return;
  site->name = TextOf(IDC_SITE_NAME);
  m_tree.SetItemText(m_shown, site->name);
  m_tree.Sort(m_tree.GetParentItem(m_shown));
}

// --- The tree ---

void CSiteManagerDlg::OnSelectionChanging(NMHDR*, LRESULT* result) { *result = !CheckName(); }

// The tree has already moved on, but the fields still hold the old item's values until ShowFields
// runs.
void CSiteManagerDlg::OnSelectionChanged(NMHDR* notice, LRESULT* result) {
  *result = 0;
  // An item that was deleted has no values any more.
  if (m_shown && reinterpret_cast<const NMTREEVIEW*>(notice)->itemOld.hItem == m_shown)
    StoreFields();
  ShowFields();
}

void CSiteManagerDlg::OnEndLabelEdit(NMHDR* notice, LRESULT* result) {
  *result = FALSE;
  const auto& item = reinterpret_cast<const NMTVDISPINFO*>(notice)->item;
  // The text is null when the user cancelled the edit.
  const CString text = item.pszText ? item.pszText : "";
  // A backslash separates folder names in the site file, so a folder name with one would come back
  // as two folders.
  if (text.IsEmpty() || text.Find('\\') >= 0) return;
  if (m_tree.GetSite(item.hItem)) {
    if (m_tree.FindSite(text, item.hItem)) return;
    // StoreFields later copies this field into the site, so without this line the old name would
    // return.
    SetDlgItemText(IDC_SITE_NAME, text);
  }
  *result = TRUE;
}

void CSiteManagerDlg::OnBeginDrag(NMHDR* notice, LRESULT* result) {
  *result = 0;
  // DropOn copies the stored values, so the fields must be written back before the move.
  StoreFields();
  m_shown = {};  // while it moves it stands there twice
  // Returns only when the drag is over; ShowFields then takes up whatever is selected.
  m_tree.BeginDrag(reinterpret_cast<const NMTREEVIEW*>(notice)->itemNew.hItem);
  ShowFields();
}

void CSiteManagerDlg::OnDoubleClick(NMHDR*, LRESULT* result) {
  *result = 0;
  // Posted, so the dialog closes after the tree has finished handling the click.
  if (m_tree.GetSite(m_tree.GetSelectedItem())) PostMessage(WM_COMMAND, IDOK);
}

void CSiteManagerDlg::OnTreeKey(NMHDR* notice, LRESULT* result) {
  *result = 0;
  if (reinterpret_cast<const NMTVKEYDOWN*>(notice)->wVKey == VK_DELETE) OnDelete();
}

void CSiteManagerDlg::OnNewSite() {
  // A duplicate name left in the fields would make OnSelectionChanging refuse the new item below.
  if (!CheckName()) return;
  FtpSiteValues site;
  site.name = "New Site";
  // With New Site and New Site1 taken, this ends at New Site2.
  for (int number = 1; m_tree.FindSite(site.name); ++number) site.name.Format("New Site%d", number);
  const HTREEITEM folder = m_tree.GetFolderFor(m_tree.GetSelectedItem());
  const HTREEITEM item = m_tree.AddSite(folder, site);
  m_tree.Sort(folder);
  m_tree.SelectItem(item);
  CWnd* const name = GetDlgItem(IDC_SITE_NAME);
  name->SetFocus();
  name->SendMessage(EM_SETSEL, 0, -1);
}

void CSiteManagerDlg::OnNewFolder() {
  const HTREEITEM item =
      m_tree.AddFolder(m_tree.GetFolderFor(m_tree.GetSelectedItem()), "New Folder");
  m_tree.SelectItem(item);
  // The tree needs the focus before a label can be edited.
  m_tree.SetFocus();
  m_tree.EditLabel(item);
}

void CSiteManagerDlg::OnDelete() {
  const HTREEITEM item = m_tree.GetSelectedItem();
  if (!item || m_tree.IsFixed(item)) return;
  CString question(MAKEINTRESOURCE(IDS_DELETE_ONE));
  if (!m_tree.GetSite(item))
    question.Format(CString(MAKEINTRESOURCE(IDS_DELETE_SITES)),
                    m_tree.GetItemText(item).GetString());
  if (MessageBox(question, "Site Manager", MB_YESNO | MB_ICONQUESTION) != IDYES) return;
  m_shown = {};  // nothing may be stored into it
  m_tree.Delete(item);
  ShowFields();
}

// --- End ---

bool CSiteManagerDlg::Save() {
  // Brings in the edits of the site still shown; without it the comparison would miss them.
  StoreFields();
  const SiteFolder now = m_tree.GetFolders();
  // An unreadable list counts as success although nothing is written, since the user was told at
  // the start; changes then last only as long as the dialog.
  if (now == m_stored || !m_bKeeps) return true;
  if (!WriteSiteFile(GetSiteFilePath(), now)) return false;
  // Set only after a successful write, so a failed one is tried again the next time.
  m_stored = now;
  return true;
}

bool CSiteManagerDlg::Require(int field, const char* text) {
  CString value = TextOf(field);
  value.TrimLeft();
  if (!value.IsEmpty()) return true;
  MessageBox(text, "Error", MB_OK | MB_ICONEXCLAMATION);
  GetDlgItem(field)->SetFocus();
  return false;
}

void CSiteManagerDlg::OnOK() {
  if (!m_tree.GetSite(m_shown) || !CheckName() ||
      !Require(IDC_SITE_NAME, "Please enter the FTP site name") ||
      !Require(IDC_SITE_ADDRESS, "Please enter the FTP site address"))
    return;
  if (!Save()) {
    MessageBox(CString(MAKEINTRESOURCE(IDS_SITES_NOT_SAVED)), "Error", MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  // Save has put the fields into the site by now. The copy outlives the tree items, which go with
  // the window.
  m_chosen = *m_tree.GetSite(m_shown);
  m_bWebSpace = m_tree.IsWebSpace(m_shown);
  CEDialog::OnOK();
}

void CSiteManagerDlg::OnCancel() {
  // Cancel stores changes too, so it also refuses a duplicate name.
  if (!CheckName()) return;
  const bool mayClose = Save() || MessageBox(CString(MAKEINTRESOURCE(IDS_LOSE_SITES)), "Error",
                                             MB_YESNO | MB_ICONEXCLAMATION) == IDYES;
  if (mayClose) CEDialog::OnCancel();
}
