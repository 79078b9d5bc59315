// The right half of the WebSpace window: the files of a site.
#pragma once

#include "suite/sitedrop/dialogs/find_dialog.h"
#include "suite/sitedrop/items/quota_page.h"
#include "suite/sitedrop/lists/ftp_list.h"
#include "suite/sitedrop/lists/path_combo.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

class CRemoteDrives : public CBaseFormView {
  DECLARE_DYNCREATE(CRemoteDrives)
 public:
  CFtpList& GetList() { return m_list; }
  bool IsConnected() const { return m_list.IsConnected(); }
  BOOL IsBusy() const { return m_list.IsBusy(); }
  void Stop();

  // The user's own web space, with whatever login works; asks for one otherwise. Without values:
  // when the settings want it to be connected by itself.
  bool ConnectToWebSpace();
  bool ConnectToWebSpace(FtpSiteValues values);
  CFtpSite::ConnectResult ConnectToSite(const FtpSiteValues& site);
  bool StopFind();
  // A transfer has made the site with this address larger.
  void AddUsage(const CString& server, LONGLONG bytes);
  // How full the shown site is; nothing where that isn't known.
  WebSpaceQuota GetQuota() const;

 protected:
  CRemoteDrives();
  void OnInitialUpdate() override;
  void OnSize(UINT type, int width, int height) override;
  void OnDestroy() override;
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  void OnFolderChosen();
  LRESULT OnFolderChanged(WPARAM, LPARAM);
  LRESULT OnFilesDropped(WPARAM, LPARAM files);
  LRESULT OnUploadDropped(WPARAM, LPARAM files);
  LRESULT OnBusy(WPARAM, LPARAM busy);
  LRESULT OnSiteShrunk(WPARAM, LPARAM);
  LRESULT OnQuotaKnown(WPARAM wParam, LPARAM lParam);
  void OnNewFolder() { m_list.NewFolder(); }
  void OnDelete() { m_list.Delete(); }
  void OnRefresh() { m_list.Refresh(); }
  void OnProperties() { m_list.ShowProperties(); }
  void OnUpdateSelected(CCmdUI* item) { item->Enable(m_list.HasSelected()); }
  void OnSelectAll() { m_list.SelectAll(); }
  void OnViews() { m_list.CycleViewStyle(); }
  void OnViewStyle(UINT command);
  void OnFind();
  DECLARE_MESSAGE_MAP()

 private:
  struct Connection {
    std::shared_ptr<CFtpSite> site;
    WebSpaceQuota quota;
  };
  CFtpSite::ConnectResult Connect(const FtpSiteValues& values);
  CFtpSite::ConnectResult AskForLogin(FtpSiteValues& values);
  CFtpSite::ConnectResult ConnectAsTheProfileSays(FtpSiteValues& values);
  CFtpSite::ConnectResult OfferWebSpace(FtpSiteValues& values);
  void KeepLogin(const FtpSiteValues& values);
  void FindQuota();
  void ShowConnected();
  void ShowConnection(int index, const CString& folder);
  bool ShowOpenSite(const FtpSiteValues& site);  // False: it isn't connected
  void ShowInCombo();
  void ShowPointer();
  void SetTitle(const CString& text) { SetDlgItemText(IDC_PANE_TITLE, text); }
  void LayOut();

  CFtpList m_list;
  CPathCombo m_folders;
  CImageList m_images;
  CFont m_fontTitle;
  std::vector<Connection> m_connections;  // each has a root in the combo, in the same order
  int m_nCurrent = -1;
  CFTPFileFindDlg* m_pFind = nullptr;  // frees itself; its window may be gone
  HWND m_findWindow;
};
