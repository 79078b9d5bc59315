/*
 * Runs each download, upload or synchronisation on a thread with its own connection and progress
 * window. Start counts the thread and creates it; InitInstance does the whole job and returns
 * FALSE, so MFC goes straight on to ExitInstance, which tears down and counts back. The Run
 * methods connect, gather the items, ask about large sizes and hand over to Download or Upload,
 * which strike finished files from the journal. A job that ends early stays there, unless it was
 * cancelled, declined, given up or refused.
 */
#include "suite/sitedrop/transfer/transfer_thread.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/waiting_filter.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/sites/site_manager.h"
#include "suite/sitedrop/transfer/progress_texts.h"

namespace {

constexpr ULONGLONG largeTransfer = 50 * 1024 * 1024;
constexpr ULONGLONG usualQuota = 6 * 1024 * 1024;
constexpr DWORD patienceAtEnd = 10000;

std::atomic<int> running = 0;

// What the server has now of files that the journal names; what is gone there is left out. False
// when it can't be told.
bool findOnServer(CFtpSite& site, const CFileDataList& items, CFileDataList& current) {
  std::map<std::string, CFileDataList> folders;
  for (const CFileData& item : items) {
    // Folders are taken over without asking the server; only files are looked up.
    if (item.m_bFolder) {
      current.Add(item);
      continue;
    }
    const CString folder = GetParentPath(item.m_strPath);
    const auto [known, isNew] = folders.try_emplace(folder.GetString());
    // Each folder is listed once, however many of its files are named. A list that fails on a
    // standing connection counts as empty, so its files are left out as gone; without a connection
    // nothing can be told.
    if (isNew && !site.List(folder, known->second) && !site.IsConnected()) return false;
    for (const CFileData& each : known->second)
      if (each.m_strName == item.m_strName) current.Add(each);
  }
  return true;
}

// The same for files of this computer.
CFileDataList findHere(const CFileDataList& items) {
  CFileDataList current;
  current.m_bKeepsFolders = items.m_bKeepsFolders;
  current.m_bResumed = TRUE;
  for (const CFileData& item : items) {
    CFileFind search;
    if (!search.FindFile(item.m_strPath)) continue;
    // CFileFind gives out the data of the file it found only after this call.
    search.FindNextFile();
    current.Add(CFileData(search));
  }
  return current;
}

}  // namespace

bool CTransferThread::Start(Order order) {
  const bool needsItems = order.direction != CProgressDlg::synchronize;
  if (needsItems && order.items.IsEmpty()) return false;
  // Counted before the thread exists, so that BreakOff and StopAll take it into account at once.
  // All transfers share the abort flag, so it is lifted only when no other one runs.
  if (running++ == 0) setFtpAbort(FALSE);  // what was given up before has ended
  auto thread = std::make_unique<CTransferThread>(std::move(order));
  if (!thread->CreateThread()) return --running, false;
  static_cast<void>(thread.release());  // frees itself at its end
  return true;
}

int CTransferThread::CountRunning() { return running; }

void CTransferThread::BreakOff() {
  if (running > 0) setFtpAbort(TRUE);
}

void CTransferThread::StopAll() {
  setFtpAbort(TRUE);
  // Messages must go on being dispatched here: an ending upload uses SendMessage, which would hang
  // if its window belonged to this waiting thread. After 10 seconds the wait ends, even if a
  // transfer still runs.
  const DWORD start = GetTickCount();
  while (running > 0 && GetTickCount() - start < patienceAtEnd) SleepAndDispatch(10);
}

BOOL CTransferThread::InitInstance() {
  m_progress = std::make_unique<CProgressDlg>(m_order.direction, m_order.site.name);
  if (!m_progress->Create()) return FALSE;
  m_pMainWnd = m_progress.get();
  setWaitingFilter([](MSG* message) { return AfxGetThread()->PreTranslateMessage(message); });
  m_progress->ShowWindow(SW_SHOW);
  m_site = std::make_unique<CFtpSite>(m_order.site);
  m_progress->SetSite(m_site.get());
  switch (m_order.direction) {
    case CProgressDlg::download:
      RunDownload();
      break;
    case CProgressDlg::upload:
      RunUpload();
      break;
    case CProgressDlg::synchronize:
      RunSynchronisation();
      break;
  }
  // The call also dispatches waiting messages, so a click at the last moment still counts.
  // BreakOff doesn't set this flag, so it doesn't by itself make the job be forgotten here.
  if (m_progress->IsCancelled()) ForgetJob();  // only what broke off by itself is taken up again
  return FALSE;
}

int CTransferThread::ExitInstance() {
  m_pMainWnd = nullptr;
  if (m_progress) {
    // OnCancel uses this pointer, so the dialog must lose it before the site is freed below.
    m_progress->SetSite(nullptr);
    if (m_progress->m_hWnd) m_progress->DestroyWindow();
  }
  m_site.reset();
  m_progress.reset();
  const int result = CWinThread::ExitInstance();
  // Comes last, because StopAll takes 0 as the sign that no thread uses its site or window any
  // more.
  --running;
  return result;
}

bool CTransferThread::Connect() { return m_site->Connect() == CFtpSite::connected; }

// --- Questions ---

bool CTransferThread::Ask(UINT textId, ULONGLONG bytes) {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(static_cast<int>(textId))),
              FormatTransferSize(bytes).GetString());
  return m_progress->MessageBox(text, "Continue Transfer", MB_YESNO | MB_ICONQUESTION) == IDYES;
}

bool CTransferThread::ConfirmSize(ULONGLONG all, ULONGLONG uploaded) {
  // Whoever accepts the quota question isn't asked about the large size too. A download passes 0
  // as uploaded and so never gets here.
  if (m_order.site.server.CompareNoCase(getWebSpaceSite().server) == 0 && uploaded > usualQuota)
    return Ask(IDS_OVER_QUOTA, uploaded);
  return all <= largeTransfer || Ask(IDS_LARGE_TRANSFER, all);
}

// --- Work ---

CTransferJournal CTransferThread::GetJournal() const {
  return CTransferJournal(m_order.direction == CProgressDlg::upload ? CTransferJournal::upload
                                                                    : CTransferJournal::download);
}

void CTransferThread::WriteJob(const CFileDataList& items) {
  // A job that is taken up again has its number already and isn't written a second time.
  if (m_order.job >= 0) return;
  const TransferJob job{m_order.site, m_order.localFolder, m_order.remoteFolder, items};
  GetJournal().DeleteJobsWithin(job);
  m_order.job = GetJournal().WriteJob(job);
}

bool CTransferThread::Download(const CFileDataList& items, BOOL confirm) {
  const CTransferJournal journal = GetJournal();
  CFileTransfer transfer(*m_site, *m_progress, confirm);
  // The callback holds the journal by reference, so the journal is declared before the transfer
  // and outlives it.
  transfer.m_onDone = [&](const CFileDataList& done) { journal.RemoveFiles(m_order.job, done); };
  m_progress->SetDirection(CProgressDlg::download);
  const bool isDone = transfer.Download(items, m_order.remoteFolder, m_order.localFolder);
  // After any other failure the job stays in the journal with the files that are still to do.
  if (isDone || transfer.IsGivenUp() || transfer.IsRefused()) ForgetJob();
  ::PostMessage(m_order.notify, WM_DOWNLOAD_DONE, 0, 0);
  return isDone;
}

bool CTransferThread::Upload(const CFileDataList& items, BOOL confirm) {
  const CTransferJournal journal = GetJournal();
  CFileTransfer transfer(*m_site, *m_progress, confirm);
  transfer.m_onDone = [&](const CFileDataList& done) { journal.RemoveFiles(m_order.job, done); };
  m_progress->SetDirection(CProgressDlg::upload);
  LONGLONG added = 0;
  const bool isDone = transfer.Upload(items, m_order.localFolder, m_order.remoteFolder, added);
  // The message below carries a pointer into m_order, so it is sent and not posted: the window has
  // handled it before this thread can end and free the string.
  if (isDone || transfer.IsGivenUp() || transfer.IsRefused()) ForgetJob();
  ::SendMessage(m_order.notify, WM_UPLOAD_DONE, static_cast<WPARAM>(added),
                reinterpret_cast<LPARAM>(&m_order.site.server));
  return isDone;
}

void CTransferThread::RunDownload() {
  m_progress->SetStatus("Preparing for Download...");
  if (!Connect()) return;
  const BOOL isResumed = m_order.items.m_bResumed;
  CFileDataList items;
  items.m_bKeepsFolders = m_order.items.m_bKeepsFolders;
  items.m_bResumed = isResumed;
  if (isResumed && !findOnServer(*m_site, m_order.items, items)) return;
  for (const CFileData& item : m_order.items) {
    if (isResumed) break;  // it has its folders' content already
    items.Add(item);
    if (item.m_bFolder && !m_site->CollectTree(item.m_strPath, items)) return;
  }
  if (m_progress->IsCancelled()) return;
  // A no also deletes a job that was being taken up again.
  if (!ConfirmSize(items.GetTotalSize(), 0)) return ForgetJob();
  // Written only when every tree has been read, because a resumed job isn't walked again.
  WriteJob(items);
  m_progress->Start(items.GetTotalSize());
  Download(items, TRUE);
}

void CTransferThread::RunUpload() {
  if (m_order.items.m_bResumed) m_order.items = findHere(m_order.items);
  const ULONGLONG size = m_order.items.GetTotalSize();
  m_progress->SetStatus("Preparing for Upload...");
  // The sizes are known without the server, so the question can come before the connection.
  if (!ConfirmSize(size, size)) return ForgetJob();
  if (!Connect()) return;
  WriteJob(m_order.items);
  m_progress->Start(size);
  Upload(m_order.items, TRUE);
}

void CTransferThread::RunSynchronisation() {
  m_progress->SetStatus("Preparing for Synchronize...");
  if (!Connect()) return;
  CSynchronisation synchronisation(*m_site, m_order.synchronize);
  if (!synchronisation.Compare(m_order.localFolder, m_order.remoteFolder) ||
      m_progress->IsCancelled())
    return;
  const CFileDataList &downloads = synchronisation.GetDownloads(),
                      &uploads = synchronisation.GetUploads();
  const ULONGLONG up = uploads.GetTotalSize(), all = up + downloads.GetTotalSize();
  if (!ConfirmSize(all, up)) return;
  // One total for both directions, so the bar runs on from the downloads into the uploads. No job
  // is written for a synchronisation.
  m_progress->Start(all);
  const BOOL confirm = m_order.synchronize.confirmOverwrites;
  if (Download(downloads, confirm)) Upload(uploads, confirm);
}
