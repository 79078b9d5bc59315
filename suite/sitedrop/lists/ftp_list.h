// Files on a server.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"
#include "suite/sitedrop/lists/file_list.h"

// To the parent. lParam: whether the list waits for the server.
#define WM_SITE_BUSY 16034
// Files were deleted there.
#define WM_SITE_SHRUNK (WM_APP + 2)
// lParam: a CFileDataList* of local files that were dropped from the desktop.
#define WM_UPLOAD_DROPPED 16035

// Shows folders of the site that it is given. While it waits for the server, further wishes are
// refused; the site then lives on, also when the window is closed meanwhile.
class CFtpList : public sitedrop::CFileListCtrl {
 public:
  void SetSite(std::shared_ptr<CFtpSite> site);
  CFtpSite* GetSite() const { return m_pSite.get(); }
  bool IsConnected() const { return m_pSite && m_pSite->IsConnected(); }
  bool IsBusy() const { return m_bBusy; }
  // With the site's start folder, or when that is gone with the one that the server begins in.
  CFtpSite::ConnectResult Connect();

  void Fill(const CString& folder) override;
  void MoveUp() override;
  void Delete() override;
  void NewFolder() override;
  void MoveTo() override;
  BOOL MoveFiles(const CString& folder, const CFileDataList& files) override;
  BOOL RenameItem(CFileData& item, const CString& name) override;
  void Open(const CFileData& item) override;  // here, by fetching it

 protected:
  BOOL HasGenericIcons() const override { return TRUE; }
  void OnDropFiles(HDROP drop) override;
  DECLARE_MESSAGE_MAP()

 private:
  friend class CSiteWork;
  bool FillOnce(const CString& folder, BOOL tellsWhyNot = TRUE);

  std::shared_ptr<CFtpSite> m_pSite;
  BOOL m_bBusy = FALSE;
};
