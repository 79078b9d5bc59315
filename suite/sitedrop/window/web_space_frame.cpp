/*
 * Holds the local and the remote pane side by side and carries out what concerns both: transfers,
 * synchronizing and the choice of a site. A transfer is handed to CTransferThread with copies or
 * names of what it needs and this window's handle; the messages that come back refresh the pane
 * that has changed. Closing may take several rounds: EndWork stops searches and the remote work, a
 * flag notes what was wanted, and OnBusy or OnFindClosed lets FinishClosing try again. m_pLocal
 * and m_pRemote are set in OnCreateClient, and handlers that can run earlier test for that.
 */
#include "suite/sitedrop/window/web_space_frame.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/browser/component.h"
#include "suite/sitedrop/dialogs/synchronize_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/journal/transfer_journal.h"
#include "suite/sitedrop/site_names.h"
#include "suite/sitedrop/sites/site_manager.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "suite/siteprefs/ftp.h"

IMPLEMENT_DYNCREATE(CChildFrame, CToolBarMDIChildWnd)

BEGIN_MESSAGE_MAP(CChildFrame, CToolBarMDIChildWnd)
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_COMMAND(ID_SITES, &CChildFrame::OnSites)
ON_COMMAND(ID_STOP, &CChildFrame::OnStop)
ON_COMMAND(ID_CONNECT_WEBSPACE, &CChildFrame::OnConnectWebSpace)
ON_COMMAND(ID_DOWNLOAD, &CChildFrame::OnDownload)
ON_COMMAND(ID_UPLOAD, &CChildFrame::OnUpload)
ON_COMMAND(ID_SYNCHRONIZE, &CChildFrame::OnSynchronize)
ON_UPDATE_COMMAND_UI(ID_STOP, &CChildFrame::OnUpdateStop)
ON_UPDATE_COMMAND_UI(ID_DOWNLOAD, &CChildFrame::OnUpdateDownload)
ON_UPDATE_COMMAND_UI(ID_UPLOAD, &CChildFrame::OnUpdateUpload)
ON_UPDATE_COMMAND_UI(ID_SYNCHRONIZE, &CChildFrame::OnUpdateSynchronize)
ON_UPDATE_COMMAND_UI(IDS_QUOTA_PANE, &CChildFrame::OnUpdateQuota)
ON_UPDATE_COMMAND_UI(IDS_USAGE_PANE, &CChildFrame::OnUpdateQuota)
ON_NOTIFY(TBN_DROPDOWN, toolBarBand, &CChildFrame::OnViewsMenu)
ON_MESSAGE(WM_FILES_DROPPED, &CChildFrame::OnFilesDropped)
ON_MESSAGE(WM_UPLOAD_DROPPED, &CChildFrame::OnUploadDropped)
ON_MESSAGE(WM_DOWNLOAD_DONE, &CChildFrame::OnDownloadDone)
ON_MESSAGE(WM_UPLOAD_DONE, &CChildFrame::OnUploadDone)
ON_MESSAGE(WM_SITE_BUSY, &CChildFrame::OnBusy)
ON_MESSAGE(WM_FIND_CLOSED, &CChildFrame::OnFindClosed)
END_MESSAGE_MAP()

namespace {

constexpr int leastPane = 250;         // that a person can make
constexpr int leastVisiblePane = 100;  // in a small window

CFtp profileSettings() {
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  return settings;
}

}  // namespace

void CCustomSplit::TrackColumnSize(int x, int column) {
  CRect client;
  GetClientRect(&client);
  // In a window 800 wide, x is kept between 250 and 550. At 400 the upper limit would be 150,
  // below the lower one, which std::clamp doesn't allow; the inner max makes both 250.
  CSplitterWnd::TrackColumnSize(
      std::clamp<int>(x, leastPane, std::max<int>(leastPane, client.Width() - leastPane)), column);
}

CChildFrame::CChildFrame() {
  // Read in the constructor, so that the values are there when the bars are made; OnDestroy writes
  // them back.
  const CFtp settings = profileSettings();
  m_strHelpFile = "Webspace.hlp";
  m_bShowToolBar = settings.GetShowToolbar();
  m_bTextLabels = settings.GetShowToolbarText();
}

// --- Making ---

BOOL CChildFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
  CRect client;
  GetClientRect(&client);
  // The frame may still be small here: a client width of 400 gives 250, not 200.
  const int half = std::max<int>(leastPane, client.Width() / 2);
  if (!m_splitter.CreateStatic(this, 1, 2) ||
      !m_splitter.CreateView(0, 0, RUNTIME_CLASS(CLocalDrives), CSize(half, 250), context) ||
      !m_splitter.CreateView(0, 1, RUNTIME_CLASS(CRemoteDrives), CSize(half, 250), context))
    return FALSE;
  m_pLocal = static_cast<CLocalDrives*>(m_splitter.GetPane(0, 0));
  m_pRemote = static_cast<CRemoteDrives*>(m_splitter.GetPane(0, 1));
  SetActiveView(m_pLocal, FALSE);
  return TRUE;
}

BOOL CChildFrame::CreateToolBar(LPCREATESTRUCT) {
  static const std::vector<Tool> tools = {
      {ID_SITES, IDS_TOOL_SITES},     {ID_NEW_FOLDER, IDS_TOOL_NEW_FOLDER},
      {ID_DELETE, IDS_TOOL_DELETE},   {ID_STOP, IDS_TOOL_STOP},
      {ID_REFRESH, IDS_TOOL_REFRESH}, {ID_PROPERTIES, IDS_TOOL_PROPERTIES},
      {ID_FIND, IDS_TOOL_FIND},       {ID_VIEWS, IDS_TOOL_VIEWS, TRUE}};
  return CreateTools(tools, {IDB_TOOLS, IDB_TOOLS_HOT, IDB_TOOLS_DISABLED},
                     {IDB_SMALL_TOOLS, IDB_SMALL_TOOLS_HOT, IDB_SMALL_TOOLS_DISABLED});
}

BOOL CChildFrame::CreateStatusBar(LPCREATESTRUCT) {
  // The order gives the panes their numbers: 1 and 2 below are the quota and the usage.
  m_indicators = {ID_SEPARATOR, IDS_QUOTA_PANE, IDS_USAGE_PANE};
  m_pStatusBar = std::make_unique<CCustomStatusBar>();
  if (!m_pStatusBar->Create(this) ||
      !m_pStatusBar->SetIndicators(m_indicators.data(), static_cast<int>(m_indicators.size())))
    return FALSE;
  m_pStatusBar->SetPaneInfo(1, IDS_QUOTA_PANE, SBPS_NORMAL, 100);
  m_pStatusBar->SetPaneInfo(2, IDS_USAGE_PANE, SBPS_NORMAL, 150);
  // SetIndicators fills the panes with the strings of their ids, which here are the formats that
  // OnUpdateQuota uses, so they are emptied before anyone sees them.
  m_pStatusBar->SetPaneText(1, "");
  m_pStatusBar->SetPaneText(2, "");
  return TRUE;
}

// Both panes are empty where nobody tells how much room there is.
void CChildFrame::OnUpdateQuota(CCmdUI* pane) {
  const WebSpaceQuota room = m_pRemote ? m_pRemote->GetQuota() : WebSpaceQuota();
  CString text;
  if (room.quota > 0)
    text.Format(CString(MAKEINTRESOURCE(static_cast<int>(pane->m_nID))),
                pane->m_nID == IDS_QUOTA_PANE ? room.quota : room.usage);
  // A status bar pane that is disabled doesn't draw its text.
  pane->Enable();
  pane->SetText(text);
}

void CChildFrame::ActivateFrame(int command) {
  CToolBarMDIChildWnd::ActivateFrame(command);
  // What follows belongs to the first activation; the flag is set at once, so that an activation
  // caused by a question below doesn't start it over.
  if (std::exchange(m_bOpened, TRUE)) return;
  const CFtp settings = profileSettings();
  m_pLocal->GetList().SetViewStyle(settings.GetLocalView());
  m_pRemote->GetList().SetViewStyle(settings.GetRemoteView());
  // An abort left over from before would otherwise still be seen by isFtpAborted.
  setFtpAbort(FALSE);
  UpdateBars();  // they are seen behind a question
  ResumeTransfers();
  // Posted, so that the frame is completely activated before connecting begins, which may open
  // dialogs.
  PostMessage(WM_COMMAND, ID_CONNECT_WEBSPACE);
}

// The panes share what is there as they did before, and equally when one had no room.
void CChildFrame::OnSize(UINT type, int width, int height) {
  // A minimized window reports a width of 0; skipping it keeps the shares for when it is restored.
  if (m_pRemote && width > 0) {
    int left = 0, right = 0, least = 0;
    m_splitter.GetColumnInfo(0, left, least);
    m_splitter.GetColumnInfo(1, right, least);
    CRect before;
    // Still the old size, as the base class resizes the splitter further down; that is why the
    // share is worked out first.
    m_splitter.GetClientRect(&before);
    // A left pane of 300 in 600 gets 400 when the width becomes 800. If either column has no
    // width, each gets half.
    const int share = left > 0 && right > 0 ? ::MulDiv(left, width, before.Width()) : width / 2;
    m_splitter.SetColumnInfo(0, share, leastVisiblePane);
  }
  CToolBarMDIChildWnd::OnSize(type, width, height);
  // SetColumnInfo merely notes the width; this places the panes by it.
  if (m_pRemote) m_splitter.RecalcLayout();
}

// --- Transfers ---

void CChildFrame::ResumeTransfers() {
  // A running transfer has a journal too, which must not be taken for one that was broken off.
  if (CTransferThread::CountRunning() > 0) return;
  const CTransferJournal downloads(CTransferJournal::download), uploads(CTransferJournal::upload);
  if (!downloads.HasJobs() && !uploads.HasJobs()) return;
  const int answer = EMessageBox(
      "A previous data transfer did not successfully complete!\nWould you like to continue the "
      "transfer?",
      "Continue Transfer", MB_YESNO | MB_ICONQUESTION);
  if (answer != IDYES) {
    CTransferJournal::DeleteAll();
    m_pLocal->GetList().Refresh();  // without what had come of them
    return;
  }
  const auto resume = [&](const CTransferJournal& journal, CProgressDlg::Direction direction) {
    for (const int number : journal.GetJobs()) {
      TransferJob job;
      const bool starts = journal.ReadJob(number, job) && CTransferThread::Start({direction,
                                                                                  job.site,
                                                                                  job.localFolder,
                                                                                  job.remoteFolder,
                                                                                  job.items,
                                                                                  {},
                                                                                  m_hWnd,
                                                                                  number});
      // A job that can't be read or started is dropped from the journal, or the same question
      // would come back with the next window.
      if (!starts) journal.DeleteJob(number);
    }
  };
  resume(downloads, CProgressDlg::download);
  resume(uploads, CProgressDlg::upload);
}

void CChildFrame::Download(const CFileDataList& files) {
  if (!m_pRemote->IsConnected()) return;
  // Without a target the files go to the folder that the local list shows.
  const CString folder =
      files.m_strTarget.IsEmpty() ? m_pLocal->GetList().GetFolder() : files.m_strTarget;
  CTransferThread::Start({CProgressDlg::download,
                          m_pRemote->GetList().GetSite()->m_values,
                          folder,
                          m_pRemote->GetList().GetFolder(),
                          files,
                          {},
                          m_hWnd});
}

void CChildFrame::Upload(const CFileDataList& files, const CString& localFolder) {
  if (!m_pRemote->IsConnected()) return;
  CFileDataList all;
  all.m_bKeepsFolders = files.m_bKeepsFolders;
  for (const CFileData& file : files) {
    // A folder is added before what lies in it.
    all.Add(file);
    if (file.m_bFolder) all.AddTree(file.m_strPath, "*.*");
  }
  // This just informs: the upload starts afterwards whatever the person does with the message.
  if (!all.m_hidden.empty()) {
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_HIDDEN_STAY)), linesFor(all.m_hidden).GetString());
    EMessageBox(text, "Upload", MB_OK | MB_ICONINFORMATION);
  }
  const CString folder =
      files.m_strTarget.IsEmpty() ? m_pRemote->GetList().GetFolder() : files.m_strTarget;
  CTransferThread::Start({CProgressDlg::upload,
                          m_pRemote->GetList().GetSite()->m_values,
                          localFolder,
                          folder,
                          all,
                          {},
                          m_hWnd});
}

void CChildFrame::OnDownload() { Download(m_pRemote->GetList().GetSelected()); }

void CChildFrame::OnUpload() {
  Upload(m_pLocal->GetList().GetSelected(), m_pLocal->GetList().GetFolder());
}

LRESULT CChildFrame::OnFilesDropped(WPARAM onRemote, LPARAM data) {
  const auto& files = *reinterpret_cast<const CFileDataList*>(data);
  // The side the files were dropped on decides the direction: on the remote pane it is an upload,
  // otherwise a download.
  if (onRemote) {
    Upload(files, m_pLocal->GetList().GetFolder());
  } else {
    Download(files);
  }
  return 0;
}

LRESULT CChildFrame::OnUploadDropped(WPARAM, LPARAM data) {
  const auto& files = *reinterpret_cast<const CFileDataList*>(data);
  // The list must not be empty. The first file's folder stands for the local side of them all:
  // "C:\a\b.htm" gives "C:\a".
  Upload(files, GetParentPath(files[0].m_strPath));
  return 0;
}

LRESULT CChildFrame::OnDownloadDone(WPARAM, LPARAM) {
  m_pLocal->GetList().Refresh();
  return 0;
}

LRESULT CChildFrame::OnUploadDone(WPARAM bytes, LPARAM data) {
  // The data points to the address of the server, by which the usage is added even if another site
  // is shown by now.
  m_pRemote->AddUsage(*reinterpret_cast<const CString*>(data), static_cast<LONGLONG>(bytes));
  UpdateBars();  // what another thread sends leaves this one as idle as it was
  // A busy list is left alone, since its site is in use.
  if (!m_pRemote->IsBusy()) m_pRemote->GetList().Refresh();
  return 0;
}

void CChildFrame::OnSynchronize() {
  if (!m_pRemote->IsConnected() || m_pRemote->IsBusy()) return;
  const CString local = m_pLocal->GetList().GetFolder(), remote = m_pRemote->GetList().GetFolder();
  const CString windows = basekit::windowsFolder();
  // With Windows in "C:\WINDOWS" these are "C:\WINDOWS\", "C:\WINDOWS\System\" and "C:\". The
  // drive has three characters, by which the message below picks its word.
  const CString forbidden[] = {withSlash(windows, '\\'), withSlash(windows, '\\') + "System\\",
                               windows.Left(3)};
  for (const CString& folder : forbidden) {
    if (local.CompareNoCase(folder) != 0) continue;
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_CANNOT_SYNCHRONIZE)), local.GetString(),
                folder.GetLength() == 3 ? "drive" : "directory");
    EMessageBox(text, "Invalid Operation", MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  // Both folders were read before the dialog opened, so the transfer works on the ones that the
  // person has confirmed.
  CSynchronizeDlg dialog(local, remote, this);
  if (dialog.DoModal() != IDOK) return;
  // No items are passed: the choices and the two folders describe the work.
  CTransferThread::Start({CProgressDlg::synchronize,
                          m_pRemote->GetList().GetSite()->m_values,
                          local,
                          remote,
                          {},
                          dialog.GetChoices(),
                          m_hWnd});
}

// --- Sites ---

void CChildFrame::OnConnectWebSpace() {
  // This is also reached by the message that ActivateFrame posts, so it has to do nothing if a
  // connection is already being made.
  if (!m_pRemote->IsBusy()) m_pRemote->ConnectToWebSpace();
}

void CChildFrame::OnSites() {
  if (m_pRemote->IsBusy()) return;
  const HWND window = m_hWnd;
  for (;;) {
    CSiteManagerDlg dialog(m_strLastSite, this);
    if (dialog.DoModal() != IDOK) return;
    // Remembered before connecting, after which this frame may be gone. The dialog starts with
    // this site when it is opened again.
    m_strLastSite = dialog.GetSite().name;
    if (dialog.IsWebSpace()) {
      m_pRemote->ConnectToWebSpace(dialog.GetSite());  // which asks for what it lacks
      return;
    }
    const CFtpSite::ConnectResult result = m_pRemote->ConnectToSite(dialog.GetSite());
    // After a failure the loop shows the sites again. The window is tested first, and an abort by
    // the user ends it without another dialog.
    if (!::IsWindow(window) || result == CFtpSite::connected || isFtpAborted()) return;
  }
}

void CChildFrame::OnViewsMenu(NMHDR* notice, LRESULT* result) {
  *result = TBDDRET_DEFAULT;
  const auto& button = *reinterpret_cast<const NMTOOLBAR*>(notice);
  CRect place;
  // The notice carries the button's command in iItem, which is what GetRect expects. The place is
  // relative to the tool bar and has to be turned into screen coordinates for the menu.
  m_wndToolBar.GetToolBarCtrl().GetRect(button.iItem, &place);
  m_wndToolBar.ClientToScreen(&place);
  CMenu menu;
  menu.LoadMenu(IDM_VIEWS);
  CView* const view = GetActiveView();
  const DWORD style =
      view == m_pRemote ? m_pRemote->GetList().GetViewStyle() : m_pLocal->GetList().GetViewStyle();
  // Relies on the view commands having consecutive ids, as the panes' ON_COMMAND_RANGE does.
  for (UINT command = ID_VIEW_ICONS; command <= ID_VIEW_DETAILS; ++command)
    if (styleOfViewCommand(command) == style) menu.CheckMenuItem(command, MF_CHECKED);
  // With the frame as its owner, the chosen command is routed to the active view, the one whose
  // style was checked above.
  menu.GetSubMenu(0)->TrackPopupMenu(TPM_LEFTALIGN | TPM_LEFTBUTTON, place.left, place.bottom,
                                     this);
}

// --- Closing ---

void CChildFrame::GetMessageString(UINT id, CString& text) const {
  // OnBusy asks for the idle message when work begins and ends, and this puts the waiting text in
  // its place in between.
  if (id == AFX_IDS_IDLEMESSAGE && m_pRemote && m_pRemote->IsBusy())
    text.LoadString(IDS_WAITING);
  else
    CToolBarMDIChildWnd::GetMessageString(id, text);
}

void CChildFrame::UpdateBars() {
  // Done by hand, because the bars are normally updated when the thread is idle. TRUE disables
  // commands that have no handler.
  m_wndToolBar.SendMessage(WM_IDLEUPDATECMDUI, TRUE);
  m_pStatusBar->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
}

LRESULT CChildFrame::OnBusy(WPARAM, LPARAM busy) {
  UpdateBars();  // nothing is idle until the work is done
  SetMessageText(AFX_IDS_IDLEMESSAGE);
  if (!busy) FinishClosing();
  return 0;
}

LRESULT CChildFrame::OnFindClosed(WPARAM, LPARAM) {
  FinishClosing();
  return 0;
}

// What was waited for has ended.
void CChildFrame::FinishClosing() {
  // A flag is cleared as it is read, so that the end of some later work doesn't act on it again.
  // Leaving the shell comes before closing this window alone.
  if (std::exchange(m_bExitsShell, FALSE)) {
    AfxGetMainWnd()->PostMessage(RegisterWindowMessage(shell::message::exitShell));
  } else if (std::exchange(m_bClosing, FALSE)) {
    PostMessage(WM_CLOSE);
  }
}

bool CChildFrame::EndWork(BOOL thenExitShell) {
  // If a local search had to be ended, the remote one isn't asked in this round; when the window
  // is closing, the next WM_CLOSE gets to it.
  const bool isSearching = m_pLocal->StopFind() || m_pRemote->StopFind();
  if (!isSearching && !m_pRemote->IsBusy()) return true;
  m_bExitsShell = thenExitShell;
  if (m_pRemote->IsBusy()) m_pRemote->Stop();
  // False means that something is still ending; OnBusy or OnFindClosed will report it.
  return false;
}

void CChildFrame::OnClose() {
  if (EndWork(FALSE)) {
    CToolBarMDIChildWnd::OnClose();
  } else {
    // The window stays for now. FinishClosing posts WM_CLOSE again, and this handler then checks
    // anew whether everything has ended.
    m_bClosing = TRUE;
  }
}

void CChildFrame::OnDestroy() {
  m_pRemote->Stop();
  // Loaded afresh, so that settings changed elsewhere while the window was open aren't overwritten
  // with old ones.
  CFtp settings = profileSettings();
  settings.SetLocalView(m_pLocal->GetList().GetViewStyle());
  settings.SetRemoteView(m_pRemote->GetList().GetViewStyle());
  settings.SetShowToolbar(m_bShowToolBar);
  settings.SetShowToolbarText(m_bTextLabels);
  settings.SaveToolBarSettings();
  settings.SaveListViewSettings();
  // Comes last: the panes still exist while WM_DESTROY is handled here, so their view styles could
  // be read above.
  CToolBarMDIChildWnd::OnDestroy();
}
