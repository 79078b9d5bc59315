// A download, upload or synchronisation beside the window that started it.
#pragma once

#include "suite/sitedrop/journal/transfer_journal.h"
#include "suite/sitedrop/transfer/progress_dialog.h"
#include "suite/sitedrop/transfer/synchronisation.h"

// Tell the window that started a transfer when it has ended; some files may have come even when
// others failed.
#define WM_DOWNLOAD_DONE 16027
// wParam: by how many bytes the site has grown; lParam: a CString with its server.
#define WM_UPLOAD_DONE 16028

// Has a connection and a progress window of its own, and frees itself at its end. Until then the
// journal knows what is left to do.
class CTransferThread : public CWinThread {
 public:
  struct Order {
    CProgressDlg::Direction direction = CProgressDlg::download;
    FtpSiteValues site;
    CString localFolder;
    CString remoteFolder;
    CFileDataList items;       // not for a synchronisation
    SynchChoices synchronize;  // only for one
    HWND notify;
    int job = -1;  // of the journal, that is taken up again
  };
  // False: there is nothing to do, or it can't be started.
  static bool Start(Order order);
  static int CountRunning();
  // With the connection: all stop as soon as they can. One may be asking the person something.
  static void BreakOff();
  // At the component's end they are also waited for, as long as that takes sense.
  static void StopAll();

  explicit CTransferThread(Order order) : m_order(std::move(order)) {}
  BOOL InitInstance() override;
  int ExitInstance() override;

 private:
  bool Connect();
  void RunDownload();
  void RunUpload();
  void RunSynchronisation();
  bool Download(const CFileDataList& items, BOOL confirm);
  bool Upload(const CFileDataList& items, BOOL confirm);
  CTransferJournal GetJournal() const;
  void WriteJob(const CFileDataList& items);
  void ForgetJob() const { GetJournal().DeleteJob(m_order.job); }
  bool ConfirmSize(ULONGLONG all, ULONGLONG uploaded);
  bool Ask(UINT textId, ULONGLONG bytes);

  Order m_order;
  std::unique_ptr<CProgressDlg> m_progress;
  std::unique_ptr<CFtpSite> m_site;
};
