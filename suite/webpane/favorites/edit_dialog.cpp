#include "suite/webpane/favorites/edit_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/resource.h"

CEditFavoriteDlg::CEditFavoriteDlg(const CString& folder, const CString& name, CWnd* parent)
    : CFavoritesDialog(IDD_EDIT_FAVORITE, parent),
      m_strFolder(folder),
      m_strOldName(name),
      m_strOldPath(favoritePath(folder, name)) {}

BOOL CEditFavoriteDlg::OnInitDialog() {
  CFavoritesDialog::OnInitDialog();
  SetDlgItemText(IDC_NAME, m_strOldName);
  SetDlgItemText(IDC_URL, readFavorite(m_strOldPath));
  return TRUE;
}

void CEditFavoriteDlg::OnOK() {
  m_strName = GetText(IDC_NAME).Trim();
  const CString address = GetText(IDC_URL).Trim();
  if (m_strName.IsEmpty())
    Report(IDS_FAVORITE_NAME_MISSING);
  else if (address.IsEmpty())
    Report(IDS_FAVORITE_ADDRESS_MISSING);
  else if (m_strName != m_strOldName && !CFileSystem::IsValidFileName(m_strName))
    Report(IDS_NAME_INVALID, m_strName);
  else if (Save(address))
    CFavoritesDialog::OnOK();
}

// The old shortcut stays until the new one is there.
bool CEditFavoriteDlg::Save(const CString& address) {
  m_strNewPath = favoritePath(m_strFolder, m_strName);
  const bool renamed = m_strName.CompareNoCase(m_strOldName) != 0;
  if (renamed && FileExists(m_strNewPath) &&
      Report(IDS_REPLACE_FAVORITE, m_strName, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return false;
  if (!CURL(m_strNewPath).CreateURLFile(address)) {
    Report(IDS_NOT_SAVED, m_strName);
    return false;
  }
  if (renamed && !DeleteFile(m_strOldPath)) {
    Report(IDS_OLD_NOT_DELETED, m_strOldName);
    return false;
  }
  return true;
}
