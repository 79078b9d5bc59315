#include "suite/webpane/favorites/select_folder_dialog.h"

#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

CSelectDirectoryDlg::CSelectDirectoryDlg(const CString& root, CWnd* parent)
    : CFavoritesDialog(IDD_SELECT_FOLDER, parent), m_strRoot(root) {}

BOOL CSelectDirectoryDlg::OnInitDialog() {
  CFavoritesDialog::OnInitDialog();
  m_folders.SubclassDlgItem(IDC_FOLDERS, this);
  m_folders.Initialize();
  m_folders.Scan(m_strRoot, textOf(IDS_FAVORITES));
  m_folders.SelectItem(m_folders.GetRootItem());
  return TRUE;
}

void CSelectDirectoryDlg::OnOK() {
  m_strFolder = m_folders.GetSelectedPath();
  CFavoritesDialog::OnOK();
}
