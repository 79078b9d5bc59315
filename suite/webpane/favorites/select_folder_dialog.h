// Choosing a folder for favourites.
#pragma once

#include "suite/mfcplus/mfcplus.h"
#include "suite/webpane/favorites/favorites_dialog.h"

class CSelectDirectoryDlg : public CFavoritesDialog {
 public:
  CSelectDirectoryDlg(const CString& root, CWnd* parent);
  CString GetFolder() const { return m_strFolder; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  CString m_strRoot;
  CString m_strFolder;
  CDirectoryTreeCtrl m_folders;
};
