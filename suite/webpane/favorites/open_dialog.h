// Asking for an address or a file to show.
#pragma once

#include "suite/webpane/favorites/favorites_dialog.h"

class COpenFavoritesDlg : public CFavoritesDialog {
 public:
  explicit COpenFavoritesDlg(CWnd* parent = nullptr);
  CString GetURL() const { return m_strURL; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnBrowse();
  DECLARE_MESSAGE_MAP()

 private:
  CString m_strURL;
};
