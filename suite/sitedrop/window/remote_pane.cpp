/*
 * Keeps the sites that have been connected, shows one of them in the list and offers the others in
 * the combo. A request first looks for an open connection in ShowOpenSite; otherwise Connect gives
 * the list a new site, and on success ShowConnected and FindQuota bring the combo and the room up
 * to date. An index means the same in m_connections, m_nCurrent and the combo's roots; entries are
 * added or replaced but not removed, so an index stays valid. The window can go while a connection
 * or a dialog runs, so callers save its handle and test it before they touch members again.
 */
#include "suite/sitedrop/window/remote_pane.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/tips.h"
#include "suite/browser/component.h"
#include "suite/connclient/connclient.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"
#include "suite/sitedrop/dialogs/login_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/site_names.h"
#include "suite/sitedrop/sites/site_manager.h"
#include "suite/sitedrop/window/open_page.h"
#include "suite/sitedrop/window/pane_layout.h"
#include "suite/siteprefs/ftp.h"

IMPLEMENT_DYNCREATE(CRemoteDrives, CBaseFormView)

namespace {

constexpr UINT messageQuotaKnown = WM_APP + 1;
constexpr char notConnectedTitle[] = "Not Connected";
constexpr COLORREF imageMask = RGB(255, 0, 255);

// Where the provider shows the web space of this user. Such addresses end with "~" and the name.
CString webPageOf(const CString& user, const CProfile& profile) {
  const CString former = profile.GetSTR(CProfile::Webspace);
  const int name = former.ReverseFind('~');
  // A former page ".../~old" and the user "new" give ".../~new"; without a "~" the provider's
  // prefix is used instead.
  return (name < 0 ? CString(provider::homePagePrefix) : former.Left(name + 1)) + user;
}

}  // namespace

BEGIN_MESSAGE_MAP(CRemoteDrives, CBaseFormView)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_SETCURSOR()
ON_CBN_SELENDOK(IDC_DRIVES, &CRemoteDrives::OnFolderChosen)
ON_MESSAGE(WM_FOLDER_CHANGED, &CRemoteDrives::OnFolderChanged)
ON_MESSAGE(WM_FILES_DROPPED, &CRemoteDrives::OnFilesDropped)
ON_MESSAGE(WM_UPLOAD_DROPPED, &CRemoteDrives::OnUploadDropped)
ON_MESSAGE(WM_SITE_BUSY, &CRemoteDrives::OnBusy)
ON_MESSAGE(WM_SITE_SHRUNK, &CRemoteDrives::OnSiteShrunk)
ON_MESSAGE(messageQuotaKnown, &CRemoteDrives::OnQuotaKnown)
ON_COMMAND(ID_NEW_FOLDER, &CRemoteDrives::OnNewFolder)
ON_COMMAND(ID_DELETE, &CRemoteDrives::OnDelete)
ON_COMMAND(ID_REFRESH, &CRemoteDrives::OnRefresh)
ON_COMMAND(ID_PROPERTIES, &CRemoteDrives::OnProperties)
ON_COMMAND(ID_FIND, &CRemoteDrives::OnFind)
ON_COMMAND(shell::commandRefresh, &CRemoteDrives::OnRefresh)  // by the shell's keys
ON_COMMAND(ID_EDIT_FIND, &CRemoteDrives::OnFind)
ON_COMMAND(ID_VIEWS, &CRemoteDrives::OnViews)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CRemoteDrives::OnSelectAll)
ON_COMMAND_RANGE(ID_VIEW_ICONS, ID_VIEW_DETAILS, &CRemoteDrives::OnViewStyle)
ON_UPDATE_COMMAND_UI(ID_DELETE, &CRemoteDrives::OnUpdateSelected)
ON_UPDATE_COMMAND_UI(ID_PROPERTIES, &CRemoteDrives::OnUpdateSelected)
END_MESSAGE_MAP()

CRemoteDrives::CRemoteDrives() : CBaseFormView(IDD_REMOTE_PANE) {}

void CRemoteDrives::OnInitialUpdate() {
  CBaseFormView::OnInitialUpdate();
  SetScrollSizes(MM_TEXT, CSize(1, 1));  // its controls fit themselves to any size
  m_fontTitle.CreateFont(20, 0, 0, 0, FW_BOLD, FALSE, FALSE, 0, 0, 0, 0, 0, 0, "Arial");
  // The control keeps just the handle of the font, so the font is a member and lives as long as
  // the view.
  GetDlgItem(IDC_PANE_TITLE)->SetFont(&m_fontTitle);
  m_images.Create(UINT{IDB_SITE_IMAGES}, 16, 0, imageMask);
  m_folders.SubclassDlgItem(IDC_DRIVES, this);
  m_folders.Initialize(m_images, imageClosed, '/');
  // From here on m_list has a window, which is what OnSize looks for before it lays out the
  // controls.
  m_list.SubclassDlgItem(IDC_FILES, this);
  m_list.Initialize(FALSE);
  SetTitle(notConnectedTitle);
  LayOut();
}

// --- Connecting ---

CFtpSite::ConnectResult CRemoteDrives::Connect(const FtpSiteValues& values) {
  // The handle is kept in a local, because the view itself may be gone when m_list.Connect()
  // returns, and then no member may be read.
  const HWND window = m_hWnd;
  auto site = std::make_shared<CFtpSite>(values);
  m_list.SetSite(site);
  const CFtpSite::ConnectResult result = m_list.Connect();
  if (!::IsWindow(window)) return CFtpSite::notConnected;  // and the site with it
  if (result != CFtpSite::connected) {
    // A failed attempt changes neither m_connections nor m_nCurrent, so the list gets back the
    // site it showed before, or none if there was none.
    m_list.SetSite(m_nCurrent >= 0 ? m_connections[static_cast<std::size_t>(m_nCurrent)].site
                                   : nullptr);
    return result;
  }
  // A search belongs to the site shown so far, so it is ended before m_nCurrent moves on.
  StopFind();
  // Whoever connects to a site anew doesn't want it twice.
  const auto former = std::ranges::find_if(m_connections, [&values](const Connection& each) {
    // Server and user name decide here, not the password: a login with a new password replaces the
    // old connection instead of standing beside it.
    return each.site->m_values.server == values.server &&
           each.site->m_values.userName == values.userName;
  });
  // Taken before push_back, which may invalidate the iterator. With two connections and no match
  // this gives 2, the place where the new one is then put.
  m_nCurrent = static_cast<int>(former - m_connections.begin());
  if (former == m_connections.end())
    m_connections.push_back({std::move(site), {}});
  else
    *former = {std::move(site), {}};
  // Both calls read m_connections and m_nCurrent, so they follow the changes above.
  ShowConnected();
  FindQuota();
  return result;
}

void CRemoteDrives::ShowConnected() {
  // The own web space stands there by its page's address, as others see it.
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  const CString page = settings.GetWebspaceURL(), server = getWebSpaceSite().server;
  std::vector<CPathCombo::Root> roots;
  // The roots are made in the order of m_connections, as OnFolderChosen uses the chosen root as an
  // index into it.
  for (const Connection& each : m_connections) {
    const FtpSiteValues& site = each.site->m_values;
    const bool isWebSpace = site.server == server && !page.IsEmpty();
    roots.push_back({isWebSpace ? page : site.name, "/", imageSite});
  }
  m_folders.SetRoots(std::move(roots));
  ShowInCombo();
}

void CRemoteDrives::ShowInCombo() {
  // Before the first connection there is no name and no root to show.
  if (m_nCurrent < 0) return;
  m_folders.ShowFolder(m_nCurrent, m_list.GetFolder());
  SetTitle(m_connections[static_cast<std::size_t>(m_nCurrent)].site->m_values.name);
}

// The index must be one of m_connections. Choosing a folder of the current site leaves its search
// running; another site ends it.
void CRemoteDrives::ShowConnection(int index, const CString& folder) {
  if (index != m_nCurrent) StopFind();
  m_nCurrent = index;
  m_list.SetSite(m_connections[static_cast<std::size_t>(index)].site);
  // The window may go while the folder is filled, so the combo is brought up to date only if it is
  // still there.
  const HWND window = m_hWnd;
  m_list.Fill(folder);
  if (::IsWindow(window)) ShowInCombo();
}

bool CRemoteDrives::ShowOpenSite(const FtpSiteValues& site) {
  // This wants equal values throughout, unlike Connect, which compares server and user name. A
  // connection that has dropped doesn't count, so the caller connects again and Connect replaces
  // the entry.
  const auto open = std::ranges::find_if(m_connections, [&site](const Connection& each) {
    return each.site->m_values == site && each.site->IsConnected();
  });
  if (open == m_connections.end()) return false;
  const int index = static_cast<int>(open - m_connections.begin());
  // If the site is shown already, the person stays in the folder he is in; otherwise its start
  // folder is opened, or the root if it has none.
  if (index != m_nCurrent)
    ShowConnection(index, site.startFolder.IsEmpty() ? CString("/") : site.startFolder);
  return true;
}

// Stays until the login works or the user gives up.
CFtpSite::ConnectResult CRemoteDrives::AskForLogin(FtpSiteValues& values) {
  for (;;) {
    CFtpLogin dialog(values.name, values.userName, values.password, this);
    if (dialog.DoModal() != IDOK) return CFtpSite::notConnected;
    // Written into the caller's values, so that a refused dialog comes back with what was typed,
    // and KeepLogin later saves the login that worked.
    values.userName = dialog.GetUser();
    values.password = dialog.GetPassword();
    values.anonymous = FALSE;
    const CFtpSite::ConnectResult result = Connect(values);
    // Connect says notConnected when the window is gone, so the loop doesn't open another dialog
    // on a view that no longer exists.
    if (result != CFtpSite::loginRefused) return result;
  }
}

CFtpSite::ConnectResult CRemoteDrives::OfferWebSpace(FtpSiteValues& values) {
  switch (CCreateWebspaceDlg(this).DoModal()) {
    case IDOK:
      openPage(CString(provider::webSpaceSignUpPage));
      // Posted, not sent: the calls that led here still run in this view and must return before
      // the frame closes.
      GetParentFrame()->PostMessage(WM_CLOSE);
      return CFtpSite::loginRefused;
    case IDC_OTHER_LOGIN:
      return AskForLogin(values);
    default:
      return CFtpSite::notConnected;
  }
}

// The own web space's, so that the next start needs no question.
void CRemoteDrives::KeepLogin(const FtpSiteValues& values) {
  const CString name = CProfileReg::GetDefaultProfileName();
  CProfile profile;
  profile.Load(name);
  // Compared before the new name is written below. The page's address is replaced for another
  // user; for the same one the saved address stays as it is.
  const BOOL isOtherUser = profile.GetSTR(CProfile::FtpUserName) != values.userName;
  const CString page = webPageOf(values.userName, profile);
  if (isOtherUser) profile.SetSTR(CProfile::Webspace, page);
  profile.SetSTR(CProfile::FtpServer, values.server);
  profile.SetSTR(CProfile::FtpUserName, values.userName);
  profile.SetSTR(CProfile::PW4, values.password, TRUE);
  static_cast<void>(profile.Save(name));  // else it is asked for again
  CFtp settings;
  settings.Load(name);
  if (isOtherUser) settings.SetWebspaceURL(page);
  settings.SetAccount(values.userName);
  settings.SetPassword(values.password);
  static_cast<void>(settings.Save(name));  // else it is asked for again
  // Connect has filled the combo with the address saved until then, so it is filled again with the
  // one that may have just changed.
  ShowConnected();
}

// The provider may have given the account another password than the one that was saved here.
CFtpSite::ConnectResult CRemoteDrives::ConnectAsTheProfileSays(FtpSiteValues& values) {
  // Here loginRefused also means that there was nothing else to try, which sends ConnectToWebSpace
  // on to asking the user.
  CProfile profile;
  profile.Load(CProfileReg::GetDefaultProfileName());
  const CString server = profile.GetSTR(CProfile::FtpServer);
  // A profile without a server is taken to mean this one; the login of another server isn't sent
  // here.
  if (!server.IsEmpty() && server.CompareNoCase(values.server) != 0) return CFtpSite::loginRefused;
  const CString password = profile.GetSTR(CProfile::PW4, TRUE);
  // The name stays in the caller's values even if this attempt fails, so the login dialog can
  // start with it.
  if (values.userName.IsEmpty()) values.userName = profile.GetSTR(CProfile::FtpUserName);
  // The same password would just be refused again, so no second attempt is made.
  if (values.userName.IsEmpty() || password.IsEmpty() || password == values.password)
    return CFtpSite::loginRefused;
  // Tried on a copy: the caller's password is replaced only when this one has worked.
  FtpSiteValues own = values;
  own.password = password;
  const CFtpSite::ConnectResult result = Connect(own);
  if (result == CFtpSite::connected) values = own;
  return result;
}

bool CRemoteDrives::ConnectToWebSpace() {
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  // False also when the settings don't want it; then no connection is tried and nothing is asked.
  return settings.GetAutoConnect() && ConnectToWebSpace(getWebSpaceSite());
}

bool CRemoteDrives::ConnectToWebSpace(FtpSiteValues values) {
  if (ShowOpenSite(values)) return true;
  const HWND window = m_hWnd;
  // A login that lacks its name or password counts as refused without an attempt, and so takes the
  // same way through the profile and the dialogs.
  const bool hasLogin = !values.userName.IsEmpty() && !values.password.IsEmpty();
  CFtpSite::ConnectResult result = hasLogin ? Connect(values) : CFtpSite::loginRefused;
  bool wasAsked = false;
  // Just a refused login leads to another one. With notConnected a different password wouldn't
  // help, so the user isn't asked.
  if (result == CFtpSite::loginRefused && ::IsWindow(window)) {
    result = ConnectAsTheProfileSays(values);
    // The attempt before may have ended with the window gone, so it is tested again before a
    // dialog gets this view as its parent.
    wasAsked = result == CFtpSite::loginRefused && ::IsWindow(window);
    if (wasAsked) result = OfferWebSpace(values);
    // Reached only if the first login was missing or refused; one that worked at once is saved
    // already and isn't written again.
    if (result == CFtpSite::connected && ::IsWindow(window)) KeepLogin(values);
  }
  if (!::IsWindow(window)) return false;
  if (m_nCurrent < 0) SetTitle(notConnectedTitle);
  if (!wasAsked) basekit::showTips(m_hWnd, "QuorvantaWebspace");
  return result == CFtpSite::connected;
}

CFtpSite::ConnectResult CRemoteDrives::ConnectToSite(const FtpSiteValues& site) {
  if (!CConnectionHelper::IsConnectedToNetwork(FALSE)) return CFtpSite::notConnected;
  if (ShowOpenSite(site)) return CFtpSite::connected;
  const HWND window = m_hWnd;
  FtpSiteValues values = site;
  // Unlike the own web space, another site gets this single attempt: no other login is tried and
  // none is saved.
  const CFtpSite::ConnectResult result = Connect(values);
  if (result == CFtpSite::connected || !::IsWindow(window)) return result;
  if (result == CFtpSite::loginRefused) {
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_SITE_REFUSED)), site.name.GetString());
    EMessageBox(text, "Connection Failed", MB_OK | MB_ICONEXCLAMATION);
  }
  // The message box lets other messages through, so the window is tested once more. A site shown
  // before keeps its title.
  if (::IsWindow(window) && m_nCurrent < 0) SetTitle(notConnectedTitle);
  return result;
}

void CRemoteDrives::Stop() {
  // The frame also calls this while it is being destroyed, when there may have been no site at
  // all.
  if (m_list.GetSite()) m_list.GetSite()->Cancel();
}

// --- Room ---

// Only the own web space has a page about itself.
void CRemoteDrives::FindQuota() {
  // Needs a current connection; Connect sets m_nCurrent just before it calls this.
  const FtpSiteValues& site = m_connections[static_cast<std::size_t>(m_nCurrent)].site->m_values;
  if (site.server != getWebSpaceSite().server) return;
  CProfile profile;
  profile.Load(CProfileReg::GetDefaultProfileName());
  const CString search = profile.GetSTR(CProfile::Search);
  // The quota page is looked for beside the search page: "a/b/search" leaves "a/b/", and the page
  // and the user name are added. The answer comes later as messageQuotaKnown.
  askForQuota(search.Left(search.ReverseFind('/') + 1) + provider::quotaPage + site.userName,
              m_hWnd, messageQuotaKnown);
}

LRESULT CRemoteDrives::OnQuotaKnown(WPARAM wParam, LPARAM lParam) {
  const WebSpaceQuota quota = quotaOf(wParam, lParam);
  const CString server = getWebSpaceSite().server;
  // By now another site may be shown, so the answer is put where the server fits, not at
  // m_nCurrent.
  for (Connection& each : m_connections)
    if (each.site->m_values.server == server) each.quota = quota;
  return 0;
}

LRESULT CRemoteDrives::OnSiteShrunk(WPARAM, LPARAM) {
  // How much was freed isn't known here, so the provider is asked again, and its answer replaces
  // what AddUsage has added up.
  FindQuota();
  return 0;
}

void CRemoteDrives::AddUsage(const CString& server, LONGLONG bytes) {
  for (Connection& each : m_connections)
    if (each.site->m_values.server == server)
      each.quota.usage += static_cast<double>(bytes) / 1048576;
}

WebSpaceQuota CRemoteDrives::GetQuota() const {
  return m_nCurrent < 0 ? WebSpaceQuota()
                        : m_connections[static_cast<std::size_t>(m_nCurrent)].quota;
}

// --- Events ---

void CRemoteDrives::OnFolderChosen() {
  const int root = m_folders.GetSelectedRoot();
  const CString path = m_folders.GetSelectedPath();
  // While the list is busy the choice is dropped, as ShowConnection would take the site away from
  // under the running work.
  if (root < 0 || root >= static_cast<int>(m_connections.size()) || m_list.IsBusy()) return;
  ShowConnection(root, path);
}

LRESULT CRemoteDrives::OnFolderChanged(WPARAM, LPARAM) {
  ShowInCombo();
  return 0;
}

LRESULT CRemoteDrives::OnFilesDropped(WPARAM, LPARAM files) {
  // Sent, not posted, as files is a pointer that must stay valid until the frame has read it. TRUE
  // tells the frame that the drop was on this side, which makes it an upload.
  return GetParentFrame()->SendMessage(WM_FILES_DROPPED, TRUE, files);
}

LRESULT CRemoteDrives::OnUploadDropped(WPARAM, LPARAM files) {
  return GetParentFrame()->SendMessage(WM_UPLOAD_DROPPED, 0, files);
}

LRESULT CRemoteDrives::OnBusy(WPARAM, LPARAM busy) {
  // Another site can't be chosen while this one works; the combo comes back when busy is 0.
  m_folders.EnableWindow(!busy);
  ShowPointer();
  GetParentFrame()->SendMessage(WM_SITE_BUSY, 0, busy);
  return 0;
}

// As if the mouse had moved: it may rest here when the work begins or ends.
void CRemoteDrives::ShowPointer() {
  CPoint place;
  GetCursorPos(&place);
  const HWND below = ::WindowFromPoint(place);
  // Windows outside this pane keep their pointer. Those within are asked anew and reach
  // OnSetCursor.
  if (below == m_hWnd || ::IsChild(m_hWnd, below))
    ::SendMessage(below, WM_SETCURSOR, below.number(), MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
}

// A child's default handling offers WM_SETCURSOR to its parent first, so the TRUE returned here
// sets the wait pointer over the controls as well.
BOOL CRemoteDrives::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
  if (!m_list.IsBusy()) return CBaseFormView::OnSetCursor(window, hitTest, message);
  SetCursor(LoadCursor(nullptr, IDC_WAIT));
  return TRUE;
}

void CRemoteDrives::OnDestroy() {
  // Ends what ConnectToWebSpace began with showTips, while the handle is still valid.
  basekit::endTips(m_hWnd);
  CBaseFormView::OnDestroy();
}

void CRemoteDrives::OnViewStyle(UINT command) { m_list.SetViewStyle(styleOfViewCommand(command)); }

void CRemoteDrives::OnFind() {
  // One search at a time. The handle is tested and not m_pFind, which may still point to a dialog
  // that has freed itself.
  if (!IsConnected() || ::IsWindow(m_findWindow)) return;
  m_pFind = new CFTPFileFindDlg(m_list.GetSite()->m_values, m_list.GetFolder(),
                                GetParentFrame());  // frees itself
  if (m_pFind->Create()) {
    m_findWindow = m_pFind->m_hWnd;
  } else {
    delete std::exchange(m_pFind, nullptr);
  }
}

// Also when another site is chosen: the files that were found would be fetched from there.
bool CRemoteDrives::StopFind() {
  // As long as the window exists, m_pFind may be used. True means that closing was requested, not
  // that it is done; the caller has to wait for the end.
  if (!::IsWindow(m_findWindow)) return false;
  m_pFind->RequestClose();
  return true;
}

void CRemoteDrives::OnSize(UINT type, int width, int height) {
  CBaseFormView::OnSize(type, width, height);
  // WM_SIZE comes before OnInitialUpdate too, when the controls aren't attached yet; LayOut is
  // called there at the end to make up for it.
  if (m_list.m_hWnd) LayOut();
}

void CRemoteDrives::LayOut() {
  // In a pane 400 wide the right edges come to 395. The list alone also passes a bottom, so it
  // grows in height, while title and combo keep theirs.
  stretchControl(*this, IDC_PANE_TITLE, paneMargin);
  stretchControl(*this, IDC_DRIVES, paneMargin);
  stretchControl(*this, IDC_FILES, paneMargin, paneMargin);
}
