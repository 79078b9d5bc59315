// Choosing a folder of a site.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"
#include "suite/skinframe/skinframe.h"

// A tree that asks the server for a folder's content when it is opened, over a connection of its
// own.
class CFtpSelectDir : public CEDialog {
 public:
  CFtpSelectDir(const FtpSiteValues& site, UINT promptId, CWnd* owner);
  ~CFtpSelectDir() override;
  const CString& GetFolder() const { return m_strFolder; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnExpanding(NMHDR* notice, LRESULT* result);
  LRESULT OnConnect(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  CString PathOf(HTREEITEM item) const;
  void AddFolders(HTREEITEM parent);

  CFtpSite m_site;
  const UINT m_nPromptID;
  CTreeCtrl m_tree;
  CImageList m_images;
  CString m_strFolder;
};
