#include "suite/sitedrop/dialogs/properties_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"

CFilePropertiesPage::CFilePropertiesPage(const CFileData& file, BOOL generic, CWnd* owner)
    : CEDialog(IDD_PROPERTIES, owner), m_file(file), m_bGeneric(generic) {}

CFilePropertiesPage::~CFilePropertiesPage() {
  if (m_hIcon) DestroyIcon(m_hIcon);
}

BOOL CFilePropertiesPage::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(m_file.m_strName + " Properties");
  m_hIcon = m_file.GetIcon(m_bGeneric);
  SendDlgItemMessage(IDC_PROPERTIES_ICON, STM_SETICON, m_hIcon.number());
  CString size = "Not Applicable", location = GetParentPath(StripWebRoot(m_file.m_strPath));
  if (!m_file.m_bFolder) FormatDiskSpaceString(size, static_cast<LONGLONG>(m_file.m_nSize));
  CRect place;
  GetDlgItem(IDC_LOCATION)->GetClientRect(&place);
  CClientDC dc(this);
  CFont* const before = dc.SelectObject(GetFont());
  PathShortenFileNameRect(location, dc, place);
  dc.SelectObject(before);
  if (!m_file.m_strPath.IsEmpty() && m_file.m_strPath[0] == '/') location.Replace('\\', '/');
  SetDlgItemText(IDC_FILE_NAME, m_file.m_strName);
  SetDlgItemText(IDC_LOCATION, location);
  SetDlgItemText(IDC_SIZE, size);
  SetDlgItemText(IDC_TYPE, m_file.GetType(m_bGeneric));
  SetDlgItemText(IDC_MODIFIED, m_file.GetTimeText());
  return TRUE;
}
