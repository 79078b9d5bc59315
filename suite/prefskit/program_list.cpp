#include "suite/prefskit/program_list.h"

#include "platform/kernel/files/files.h"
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

static bool browse(CWnd& page, int fieldId, const CString& path, UINT filterId,
                   const char* extension) {
  CString filter;
  filter.LoadString(filterId);
  filter.Replace('%', '|');
  CFileDialog dialog(TRUE, extension, path,
                     OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY, filter, &page);
  if (dialog.DoModal() != IDOK) return false;
  page.SetDlgItemText(fieldId, dialog.GetPathName());
  return true;
}

static CString textOf(const CWnd& page, int fieldId) {
  CString text;
  page.GetDlgItemText(fieldId, text);
  return text.Trim();
}

bool browseForFile(CWnd& page, int fieldId, UINT filterId, const char* extension) {
  return browse(page, fieldId, textOf(page, fieldId), filterId, extension);
}

bool browseForProgram(CWnd& page, int fieldId, UINT filterId) {
  CString path = textOf(page, fieldId);
  if (path.IsEmpty()) path = CString(platform::reachHostFile("/usr/bin")) + "\\";
  return browse(page, fieldId, path, filterId, "EXE");
}

bool namesProgram(CWnd& page, int fieldId) {
  CString path = textOf(page, fieldId);
  if (path[0] == '/') {
    const CString own(platform::reachHostFile(path.GetString()));
    if (!own.IsEmpty()) page.SetDlgItemText(fieldId, path = own);
  }
  return FileExists(path);
}
