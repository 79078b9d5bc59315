// Finding files by their names, here or on a site.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"
#include "suite/sitedrop/lists/found_list.h"
#include "suite/skinframe/skinframe.h"

// To the owner: a find window that was asked to close has done so.
#define WM_FIND_CLOSED 2535

// Modeless; frees itself with its window. The search runs on while the window answers.
class CFileFindDlg : public CEDialog {
 public:
  CFileFindDlg(const CString& folder, CWnd* owner);
  bool Create();
  // Ends the search first; the owner hears when the window is gone.
  void RequestClose();
  bool IsSearching() const { return m_bSearching; }

 protected:
  virtual sitedrop::CFileListCtrl& GetList() = 0;
  virtual void Search(const CString& folder, const CString& pattern, BOOL subfolders,
                      CFileDataList& found) = 0;
  virtual void StopSearch() = 0;
  virtual BOOL Browse(CString& folder) = 0;

  BOOL OnInitDialog() override;
  void OnOK() override;  // Find Now
  void OnCancel() override;
  void OnStop();
  void OnBrowse();
  void PostNcDestroy() override { delete this; }
  DECLARE_MESSAGE_MAP()

 private:
  void ShowFolder();
  void ShowState(BOOL searching);

  CString m_strFolder;
  CWnd* const m_pFindOwner;
  BOOL m_bSearching = FALSE;
  BOOL m_bStopped = FALSE;
  BOOL m_bClosing = FALSE;
  BOOL m_bTellsOwner = FALSE;
};

class CLocalFindDlg : public CFileFindDlg {
 public:
  using CFileFindDlg::CFileFindDlg;

 protected:
  sitedrop::CFileListCtrl& GetList() override { return m_list; }
  void Search(const CString& folder, const CString& pattern, BOOL subfolders,
              CFileDataList& found) override;
  void StopSearch() override { m_bStop = TRUE; }
  BOOL Browse(CString& folder) override;

 private:
  CLocalFoundList m_list;
  std::atomic<BOOL> m_bStop = FALSE;
};

// With a connection of its own.
class CFTPFileFindDlg : public CFileFindDlg {
 public:
  CFTPFileFindDlg(const FtpSiteValues& site, const CString& folder, CWnd* owner)
      : CFileFindDlg(folder, owner), m_site(site) {}

 protected:
  sitedrop::CFileListCtrl& GetList() override { return m_list; }
  void Search(const CString& folder, const CString& pattern, BOOL subfolders,
              CFileDataList& found) override;
  void StopSearch() override { m_site.Cancel(); }
  BOOL Browse(CString& folder) override;

 private:
  CSiteFoundList m_list;
  CFtpSite m_site;
};
