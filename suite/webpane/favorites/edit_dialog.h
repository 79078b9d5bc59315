// Changing one favourite.
#pragma once

#include "suite/webpane/favorites/favorites_dialog.h"

class CEditFavoriteDlg : public CFavoritesDialog {
 public:
  CEditFavoriteDlg(const CString& folder, const CString& name, CWnd* parent);
  CString GetName() const { return m_strName; }
  CString GetOldPath() const { return m_strOldPath; }
  CString GetNewPath() const { return m_strNewPath; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  [[nodiscard]] bool Save(const CString& address);

  CString m_strFolder;
  CString m_strOldName;
  CString m_strName;
  CString m_strOldPath;
  CString m_strNewPath;
};
