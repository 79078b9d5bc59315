// Adding favourites and folders for them.
#pragma once

#include "suite/webpane/favorites/favorites_dialog.h"
#include "suite/webpane/favorites/favorites_lists.h"

class CCreateNewFolderDlg : public CFavoritesDialog {
 public:
  CCreateNewFolderDlg(const CString& parentFolder, CWnd* parent);
  CString GetName() const { return m_strName; }
  CString GetFolder() const { return m_strFolder; }
  // Asks for a folder below the selected one, makes it and selects it there. False: none was made.
  static bool AddTo(CDirectoryTreeCtrl& tree, CWnd* parent);

 protected:
  void OnOK() override;

 private:
  CString m_strParent;
  CString m_strName;
  CString m_strFolder;
};

// Saves a page's address as a shortcut in a folder of the person's choice.
class CAddToFavoritesDlg : public CFavoritesDialog {
 public:
  CAddToFavoritesDlg(const CString& favorites, const CString& name, const CString& address,
                     CWnd* parent);
  CString GetFavoritePath() const { return m_strPath; }
  bool HasReplaced() const { return m_bReplaces; }  // one of that name was there

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnNewFolder();
  DECLARE_MESSAGE_MAP()

 private:
  CString m_strFavorites;
  CString m_strName;
  CString m_strAddress;
  CString m_strPath;
  bool m_bReplaces = false;
  CFavoritesTreeCtrl m_folders;
};
