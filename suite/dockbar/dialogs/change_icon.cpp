#include "suite/dockbar/dialogs/change_icon.h"

#include "suite/basekit/basekit.h"
#include "suite/dockbar/links/link.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr int iconBorder = 2;
constexpr UINT mostIcons = 1000;

}  // namespace

BEGIN_MESSAGE_MAP(CChangeIconDlg, CEDialog)
ON_WM_DRAWITEM()
ON_WM_MEASUREITEM()
ON_EN_KILLFOCUS(IDC_ICON_FILE, &CChangeIconDlg::OnLeaveFile)
ON_BN_CLICKED(IDC_BROWSE, &CChangeIconDlg::OnBrowse)
ON_BN_CLICKED(IDC_ICON_OK, &CChangeIconDlg::OnChosen)
ON_LBN_DBLCLK(IDC_ICONS, &CChangeIconDlg::OnChosen)
END_MESSAGE_MAP()

CChangeIconDlg::CChangeIconDlg(const CString& file, int index, CWnd* owner)
    : CEDialog(IDD_CHANGE_ICON, owner), m_strFile(file), m_nIndex(index) {}

CListBox& CChangeIconDlg::GetList() { return static_cast<CListBox&>(*GetDlgItem(IDC_ICONS)); }

BOOL CChangeIconDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CRect place;
  GetList().GetWindowRect(&place);
  const int height = GetSystemMetrics(SM_CYICON) + GetSystemMetrics(SM_CYHSCROLL) + 6;
  GetList().SetWindowPos(nullptr, 0, 0, place.Width(), height, SWP_NOMOVE | SWP_NOZORDER);
  GetList().SetColumnWidth(GetSystemMetrics(SM_CXICON) + 2 * iconBorder);
  Fill(TRUE);
  if (m_nIndex > 0 && m_nIndex < GetList().GetCount()) GetList().SetCurSel(m_nIndex);
  return TRUE;
}

void CChangeIconDlg::FreeIcons() {
  for (const HICON icon : m_icons) DestroyIcon(icon);
  m_icons.clear();
}

void CChangeIconDlg::Fill(BOOL useOwnIcons) {
  FreeIcons();
  GetList().ResetContent();
  UINT count = std::min(mostIcons, ExtractIconEx(m_strFile, -1, nullptr, nullptr, 0));
  if (count == 0 && useOwnIcons) {
    char program[MAX_PATH] = "";
    GetModuleFileName(nullptr, program, sizeof program);
    m_strFile = program;
    count = std::min(mostIcons, ExtractIconEx(m_strFile, -1, nullptr, nullptr, 0));
  }
  SetDlgItemText(IDC_ICON_FILE, m_strFile);
  for (UINT i = 0; i < count; ++i) {
    HICON icon;
    ExtractIconEx(m_strFile, static_cast<int>(i), &icon, nullptr, 1);
    m_icons.push_back(icon);
    GetList().AddString("");
  }
  GetList().SetCurSel(0);
}

void CChangeIconDlg::OnLeaveFile() {
  CString file;
  GetDlgItemText(IDC_ICON_FILE, file);
  if (file == m_strFile) return;
  m_strFile = file;
  Fill(FALSE);
}

void CChangeIconDlg::OnOK() {
  GetDlgItemText(IDC_ICON_FILE, m_strFile);
  Fill(TRUE);
}

void CChangeIconDlg::OnBrowse() {
  CFileDialog dialog(TRUE, nullptr, nullptr,
                     OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | OFN_NOCHANGEDIR |
                         OFN_NONETWORKBUTTON,
                     CString(MAKEINTRESOURCE(IDS_ICON_FILTER)), this);
  const CString title(MAKEINTRESOURCE(IDS_ICON_TITLE));
  dialog.m_ofn.lpstrTitle = title;
  if (dialog.DoModal() != IDOK) return;
  m_strFile = dialog.GetPathName();
  Fill(TRUE);
}

void CChangeIconDlg::OnChosen() {
  if (GetList().GetCount() == 0) {
    CString text;
    text.Format("The file %s does not contain any icons.", m_strFile.GetString());
    MessageBox(text, toolBarCaption, MB_OK | MB_ICONSTOP);
    return;
  }
  m_nIndex = std::max(0, GetList().GetCurSel());
  EndDialog(IDOK);
}

void CChangeIconDlg::OnMeasureItem(int id, LPMEASUREITEMSTRUCT item) {
  if (id != IDC_ICONS) return CEDialog::OnMeasureItem(id, item);
  item->itemWidth = static_cast<UINT>(GetSystemMetrics(SM_CXICON) + 2 * iconBorder);
  item->itemHeight = static_cast<UINT>(GetSystemMetrics(SM_CYICON) + 2 * iconBorder);
}

void CChangeIconDlg::OnDrawItem(int id, LPDRAWITEMSTRUCT item) {
  if (id != IDC_ICONS) return CEDialog::OnDrawItem(id, item);
  const bool selected = (item->itemState & ODS_SELECTED) != 0;
  CDC& dc = *CDC::FromHandle(item->hDC);
  dc.FillSolidRect(&item->rcItem, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
  if (item->itemID < m_icons.size())
    dc.DrawIcon(item->rcItem.left + iconBorder, item->rcItem.top + iconBorder,
                m_icons[item->itemID]);
}
