#include "suite/webpane/favorites/add_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

namespace {
constexpr DWORD nameTooLong = 206;
}

// ---- Folder ------------------------------------------------------------------------------------

CCreateNewFolderDlg::CCreateNewFolderDlg(const CString& parentFolder, CWnd* parent)
    : CFavoritesDialog(IDD_NEW_FOLDER, parent), m_strParent(parentFolder) {}

void CCreateNewFolderDlg::OnOK() {
  m_strName = GetText(IDC_NAME).Trim();
  if (m_strName.IsEmpty()) {
    Report(IDS_FOLDER_NAME_MISSING);
    return;
  }
  m_strFolder = joinPath(m_strParent, m_strName);
  if (mayBeName(m_strName) && CreateDirectory(m_strFolder, nullptr))
    return CFavoritesDialog::OnOK();
  Report(GetLastError() == nameTooLong ? IDS_FOLDER_NAME_TOO_LONG : IDS_FOLDER_NOT_MADE);
}

bool CCreateNewFolderDlg::AddTo(CDirectoryTreeCtrl& tree, CWnd* parent) {
  CCreateNewFolderDlg dialog(tree.GetSelectedPath(), parent);
  if (dialog.DoModal() != IDOK) return false;
  if (const HTREEITEM item = tree.AddNewFolder(tree.GetSelectedItem(), dialog.GetName())) {
    tree.EnsureVisible(item);
    tree.SelectItem(item);
  }
  notifyFavoritesPane({FOLDER_ADDED, dialog.GetFolder(), {}});
  return true;
}

// ---- Favourite ---------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CAddToFavoritesDlg, CFavoritesDialog)
ON_BN_CLICKED(IDC_NEW_FOLDER, &CAddToFavoritesDlg::OnNewFolder)
END_MESSAGE_MAP()

CAddToFavoritesDlg::CAddToFavoritesDlg(const CString& favorites, const CString& name,
                                       const CString& address, CWnd* parent)
    : CFavoritesDialog(IDD_ADD_FAVORITE, parent),
      m_strFavorites(favorites),
      m_strName(name),
      m_strAddress(address) {}

BOOL CAddToFavoritesDlg::OnInitDialog() {
  CFavoritesDialog::OnInitDialog();
  SetDlgItemText(IDC_NAME, proposedName(StripHttpPrefix(m_strName)));
  m_folders.SubclassDlgItem(IDC_FOLDERS, this);
  m_folders.Initialize();
  m_folders.Scan(m_strFavorites, textOf(IDS_FAVORITES));
  m_folders.SelectItem(m_folders.GetRootItem());
  return TRUE;
}

void CAddToFavoritesDlg::OnOK() {
  m_strName = GetText(IDC_NAME);
  if (m_strName.IsEmpty()) {
    Report(IDS_NAME_MISSING);
    return;
  }
  m_strPath = favoritePath(m_folders.GetSelectedPath(), m_strName);
  m_bReplaces = FileExists(m_strPath);
  if (m_bReplaces && Report(IDS_NAME_EXISTS, MB_YESNO) != IDNO) return;
  const bool valid = mayBeName(m_strName);
  if (valid && CURL(m_strPath).CreateURLFile(m_strAddress)) return CFavoritesDialog::OnOK();
  Report(valid && GetLastError() == nameTooLong ? IDS_NAME_TOO_LONG : IDS_NOT_ADDED);
}

void CAddToFavoritesDlg::OnNewFolder() {
  if (m_folders.GetSelectedItem())
    CCreateNewFolderDlg::AddTo(m_folders, this);
  else
    Report(IDS_PARENT_MISSING);
}
