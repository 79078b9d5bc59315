// The window of a running transfer.
#pragma once

#include "suite/sitedrop/transfer/file_transfer.h"
#include "suite/skinframe/skinframe.h"

// Modeless, on the transfer's own thread. Cancel only asks: the transfer ends by itself.
class CProgressDlg : public CEDialog, public CTransferWatcher {
 public:
  enum Direction { download, upload, synchronize };
  CProgressDlg(Direction direction, const CString& siteName);
  ~CProgressDlg() override;

  bool Create();
  void SetSite(CFtpSite* site) { m_pSite = site; }  // that Cancel stops; null: none
  void SetDirection(Direction direction) { m_direction = direction; }
  void SetStatus(const char* text);  // before the first file
  void Start(ULONGLONG bytes);       // of all files

  void ShowFile(const CString& source, const CString& destination) override;
  void AddBytes(ULONGLONG bytes) override;
  void SkipBytes(ULONGLONG bytes) override;
  BOOL IsCancelled() override;

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;

 private:
  void ShowSpeed();

  Direction m_direction;
  const CString m_strSite;
  const unsigned m_nPlace;  // no other running transfer has it
  CFtpSite* m_pSite = nullptr;
  BOOL m_bCancelled = FALSE;
  ULONGLONG m_nTotal = 0;
  ULONGLONG m_nDone = 0;
  ULONGLONG m_nSkipped = 0;
  DWORD m_dwStart = 0;
  DWORD m_dwLastNews = 0;
  DWORD m_dwLastSpeed = 0;
  int m_nPercent = -1;
};
