#include "suite/prefskit/program_list.h"

#include "suite/basekit/basekit.h"

namespace {

constexpr int iconSize = 16;

HICON iconOf(const CString& program) {
  CString file;
  int index = 0;
  return program.IsEmpty() ? HICON()
                           : FileGetAssociatedIcon(program, file, index, associatedIconSmall);
}

}  // namespace

void CProgramList::Attach(CWnd& box) {
  m_box.SubclassWindow(box.m_hWnd);
  m_icons.Create(iconSize, iconSize, ILC_COLOR32 | ILC_MASK, 4, 1);
  m_box.SetImageList(&m_icons);
}

void CProgramList::Insert(const char* name, HICON icon) {
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT;
  item.iItem = m_box.GetCount();
  item.pszText = const_cast<char*>(name);
  if (icon) {
    item.mask |= CBEIF_IMAGE | CBEIF_SELECTEDIMAGE;
    item.iImage = item.iSelectedImage = m_icons.Add(icon);
    DestroyIcon(icon);
  }
  m_box.InsertItem(&item);
}

void CProgramList::Add(const char* name, const CString& program) {
  if (program.IsEmpty() || !FileExists(program)) return;
  if (const HICON icon = iconOf(program)) Insert(name, icon);
}

void CProgramList::AddAlways(const char* name, const CString& program) {
  Insert(name, iconOf(program));
}

void CProgramList::Select(const CString& name) {
  const int found = m_box.FindStringExact(-1, name);
  m_box.SetCurSel(std::max(found, 0));
}

CString CProgramList::GetSelected() const {
  CString name;
  if (const int selected = m_box.GetCurSel(); selected >= 0) m_box.GetLBText(selected, name);
  return name;
}

BOOL browseForFile(CWnd& page, int fieldId, UINT filterId, const char* extension) {
  CString path, filter;
  page.GetDlgItemText(fieldId, path);
  filter.LoadString(filterId);
  filter.Replace('%', '|');
  CFileDialog dialog(TRUE, extension, path,
                     OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY, filter, &page);
  if (dialog.DoModal() != IDOK) return FALSE;
  page.SetDlgItemText(fieldId, dialog.GetPathName());
  return TRUE;
}
