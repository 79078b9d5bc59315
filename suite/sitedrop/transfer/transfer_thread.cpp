#include "suite/sitedrop/transfer/transfer_thread.h"

#include "suite/basekit/basekit.h"
#include "suite/provider/provider.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/journal/transfer_journal.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/progress_texts.h"

namespace {

constexpr ULONGLONG largeTransfer = 50 * 1024 * 1024;
constexpr ULONGLONG usualQuota = 6 * 1024 * 1024;
constexpr DWORD patienceAtEnd = 10000;

std::atomic<int> running = 0;

// What the server has now of files that the journal names; what is gone there is left out.
CFileDataList asOnServer(CFtpSite& site, const CFileDataList& items) {
  CFileDataList current;
  std::map<std::string, CFileDataList> folders;
  for (const CFileData& item : items) {
    if (item.m_bFolder) {
      current.Add(item);
      continue;
    }
    const CString folder = GetParentPath(item.m_strPath);
    const auto [known, isNew] = folders.try_emplace(folder.GetString());
    if (isNew) site.List(folder, known->second);
    for (const CFileData& each : known->second)
      if (each.m_strName == item.m_strName) current.Add(each);
  }
  return current;
}

}  // namespace

BOOL CTransferThread::Start(Order order) {
  const bool needsItems = order.direction != CProgressDlg::synchronize;
  if (needsItems && order.items.IsEmpty()) return FALSE;
  ++running;
  auto thread = std::make_unique<CTransferThread>(std::move(order));
  if (!thread->CreateThread()) return --running, FALSE;
  static_cast<void>(thread.release());  // frees itself at its end
  return TRUE;
}

int CTransferThread::CountRunning() { return running; }

void CTransferThread::StopAll() {
  SetFtpAbort(TRUE);
  const DWORD start = GetTickCount();
  while (running > 0 && GetTickCount() - start < patienceAtEnd) SleepAndDispatch(10);
}

BOOL CTransferThread::InitInstance() {
  m_progress = std::make_unique<CProgressDlg>(m_order.direction, m_order.site.name);
  if (!m_progress->Create()) return FALSE;
  m_pMainWnd = m_progress.get();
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
  return FALSE;
}

int CTransferThread::ExitInstance() {
  m_pMainWnd = nullptr;
  if (m_progress) {
    m_progress->SetSite(nullptr);
    if (m_progress->m_hWnd) m_progress->DestroyWindow();
  }
  m_site.reset();
  m_progress.reset();
  const int result = CWinThread::ExitInstance();
  --running;
  return result;
}

BOOL CTransferThread::Connect() { return m_site->Connect() == CFtpSite::connected; }

// --- Questions ---

BOOL CTransferThread::Ask(UINT textId, ULONGLONG bytes) {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(static_cast<int>(textId))),
              FormatTransferSize(bytes).GetString());
  return m_progress->MessageBox(text, "Continue Transfer", MB_YESNO | MB_ICONQUESTION) == IDYES;
}

BOOL CTransferThread::ConfirmSize(ULONGLONG all, ULONGLONG uploaded) {
  if (m_order.site.server == provider::webSpaceHost && uploaded > usualQuota)
    return Ask(IDS_OVER_QUOTA, uploaded);
  return all <= largeTransfer || Ask(IDS_LARGE_TRANSFER, all);
}

// --- Work ---

int CTransferThread::WriteJob(const CFileDataList& items) {
  const CTransferJournal journal(m_order.direction == CProgressDlg::upload
                                     ? CTransferJournal::upload
                                     : CTransferJournal::download);
  return journal.WriteJob({m_order.site, m_order.localFolder, m_order.remoteFolder, items});
}

BOOL CTransferThread::Download(const CFileDataList& items, BOOL confirm, int job) {
  const CTransferJournal journal(CTransferJournal::download);
  CFileTransfer transfer(*m_site, *m_progress, confirm);
  transfer.m_onDone = [&](const CFileData& item) { journal.RemoveFile(job, item.m_strPath); };
  m_progress->SetDirection(CProgressDlg::download);
  const BOOL done = transfer.Download(items, m_order.remoteFolder, m_order.localFolder);
  // What broke off by itself can be taken up again; what the user stopped is over.
  if (done || m_progress->IsCancelled()) journal.DeleteJob(job);
  if (done) ::PostMessage(m_order.notify, WM_DOWNLOAD_DONE, 0, 0);
  return done;
}

BOOL CTransferThread::Upload(const CFileDataList& items, BOOL confirm, int job, LONGLONG& added) {
  const CTransferJournal journal(CTransferJournal::upload);
  CFileTransfer transfer(*m_site, *m_progress, confirm);
  transfer.m_onDone = [&](const CFileData& item) { journal.RemoveFile(job, item.m_strPath); };
  m_progress->SetDirection(CProgressDlg::upload);
  const BOOL done = transfer.Upload(items, m_order.localFolder, m_order.remoteFolder, added);
  if (done || m_progress->IsCancelled()) journal.DeleteJob(job);
  if (!done) return FALSE;
  auto server = std::make_unique<CString>(m_order.site.server);
  if (::PostMessage(m_order.notify, WM_UPLOAD_DONE, static_cast<WPARAM>(added),
                    reinterpret_cast<LPARAM>(server.get())))
    static_cast<void>(server.release());
  return TRUE;
}

void CTransferThread::RunDownload() {
  m_progress->SetStatus("Preparing for Download...");
  if (!Connect()) return;
  CFileDataList items;
  items.m_bKeepsFolders = m_order.items.m_bKeepsFolders;
  for (const CFileData& item : m_order.items) {
    items.Add(item);
    // A job from the journal has its folders' content already.
    const bool hasContent = m_order.items.m_bResumed || !item.m_bFolder;
    if (!hasContent && !m_site->CollectTree(item.m_strPath, items)) return;
  }
  if (m_order.items.m_bResumed) items = asOnServer(*m_site, items);
  if (m_progress->IsCancelled() || !ConfirmSize(items.GetTotalSize(), 0)) return;
  m_progress->Start(items.GetTotalSize());
  Download(items, !m_order.items.m_bResumed, WriteJob(items));
}

void CTransferThread::RunUpload() {
  const ULONGLONG size = m_order.items.GetTotalSize();
  m_progress->SetStatus("Preparing for Upload...");
  if (!ConfirmSize(size, size) || !Connect()) return;
  m_progress->Start(size);
  LONGLONG added = 0;
  Upload(m_order.items, !m_order.items.m_bResumed, WriteJob(m_order.items), added);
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
  m_progress->Start(all);
  const BOOL confirm = m_order.synchronize.confirmOverwrites;
  constexpr int noJob = -1;
  LONGLONG added = 0;
  if (Download(downloads, confirm, noJob)) Upload(uploads, confirm, noJob, added);
}
