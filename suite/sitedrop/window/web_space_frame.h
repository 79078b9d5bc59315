// The WebSpace window: this computer's files on the left, a site's on the right.
#pragma once

#include "suite/sitedrop/window/local_pane.h"
#include "suite/sitedrop/window/remote_pane.h"
#include "suite/skinframe/frames/tool_bar_child.h"

// Both panes keep a least width when the bar between them is dragged.
class CCustomSplit : public CSplitterWnd {
 protected:
  void TrackColumnSize(int x, int column) override;
};

// Starts the transfers that its panes ask for, each beside the window.
class CChildFrame : public CToolBarMDIChildWnd {
  DECLARE_DYNCREATE(CChildFrame)
 public:
  // True when nothing of the window is at work any more; else it is asked to stop, and the shell is
  // asked to exit again once it has.
  bool EndWork(BOOL thenExitShell);

 protected:
  CChildFrame();
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  BOOL CreateToolBar(LPCREATESTRUCT description) override;
  BOOL CreateStatusBar(LPCREATESTRUCT description) override;
  void ActivateFrame(int command) override;
  void OnClose() override;
  void OnDestroy() override;
  void OnSize(UINT type, int width, int height) override;
  void GetMessageString(UINT id, CString& text) const override;

  void OnSites();
  void OnStop() { m_pRemote->Stop(); }
  void OnConnectWebSpace();
  void OnDownload();
  void OnUpload();
  void OnSynchronize();
  void OnViewsMenu(NMHDR* notice, LRESULT* result);
  void OnUpdateStop(CCmdUI* item) { item->Enable(m_pRemote->IsBusy()); }
  void OnUpdateDownload(CCmdUI* item) {
    item->Enable(m_pRemote->IsConnected() && m_pRemote->GetList().HasSelected());
  }
  void OnUpdateUpload(CCmdUI* item) {
    item->Enable(m_pRemote->IsConnected() && m_pLocal->GetList().HasSelected());
  }
  void OnUpdateSynchronize(CCmdUI* item) {
    item->Enable(m_pRemote->IsConnected() && !m_pRemote->IsBusy());
  }
  void OnUpdateQuota(CCmdUI* pane);
  LRESULT OnFilesDropped(WPARAM onRemote, LPARAM files);
  LRESULT OnUploadDropped(WPARAM, LPARAM files);
  LRESULT OnDownloadDone(WPARAM, LPARAM);
  LRESULT OnUploadDone(WPARAM bytes, LPARAM server);
  LRESULT OnBusy(WPARAM, LPARAM busy);
  LRESULT OnFindClosed(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  void ResumeTransfers();
  void Download(const CFileDataList& files);
  void Upload(const CFileDataList& files, const CString& localFolder);
  void FinishClosing();
  void UpdateBars();

  CCustomSplit m_splitter;
  CLocalDrives* m_pLocal = nullptr;
  CRemoteDrives* m_pRemote = nullptr;
  CString m_strLastSite;
  BOOL m_bClosing = FALSE;
  BOOL m_bExitsShell = FALSE;
  BOOL m_bOpened = FALSE;
};
