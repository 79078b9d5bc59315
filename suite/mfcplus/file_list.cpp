/*
 * Lists the files of one folder by name. Scan stores folder, pattern and the wish for extensions,
 * and ScanDirectory builds the whole list from these, so it can be called again to refresh.
 * Initialize comes first, as it supplies the pictures and the column.
 */
#include "suite/mfcplus/file_list.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/controls/lists/sorting.h"
#include "suite/mfcplus/folder_images.h"
#include "suite/mfcplus/resource.h"
#include "suite/pathkit/pathkit.h"

namespace {

// Empty when nothing matches or the folder can't be read; folders that match are left out.
std::vector<CString> filesIn(const CString& folder, const CString& pattern) {
  std::vector<CString> names;
  CString wanted;
  CPathParser::MakePath(wanted, folder, pattern);
  WIN32_FIND_DATA found;
  const HANDLE find = FindFirstFile(wanted, &found);
  if (find == INVALID_HANDLE_VALUE) return names;
  do {
    if (!(found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY)) names.emplace_back(found.cFileName);
  } while (FindNextFile(find, &found));
  FindClose(find);
  return names;
}

}  // namespace

IMPLEMENT_DYNAMIC(CFileListCtrl, CListCtrl)

void CFileListCtrl::Initialize(ShowFieldType type) {
  RetrieveImageList();
  if (type != showName) return;
  std::string heading;
  platform::loadResourceString(platform::thisModule(), IDS_NAME, heading);
  CRect area;
  GetClientRect(&area);
  InsertColumn(0, heading.c_str(), LVCFMT_LEFT, area.Width());
}

void CFileListCtrl::Scan(const char* folder, const char* pattern, BOOL showExtension) {
  m_strFolder = folder;
  m_strPattern = pattern;
  m_bShowExtension = showExtension;
  ScanDirectory();
}

void CFileListCtrl::ScanDirectory() {
  std::vector<CString> names = filesIn(m_strFolder, m_strPattern);
  if (!m_bShowExtension) {
    for (CString& name : names) {
      // Shortens the text inside the string's own buffer; ReleaseBuffer then sets the new length.
      CPathParser::StripExt(name.GetBuffer());
      name.ReleaseBuffer();
    }
  }
  // Sorts after the extensions are gone, so the order fits what is shown. Files that now have
  // equal names stay in the order in which they were found.
  std::stable_sort(names.begin(), names.end(), [](const CString& first, const CString& second) {
    return platform::compareForSorting(first.view(), second.view()) < 0;
  });
  SetRedraw(FALSE);
  DeleteAllItems();
  // Lets the control reserve room for all items at once.
  SetItemCount(static_cast<int>(names.size()));
  for (int i = 0; const CString& name : names) InsertItem(i++, name, mfcplus::plainFile);
  SetRedraw(TRUE);
  Invalidate();
  if (GetItemCount() > GetCountPerPage()) MakeRoomForScrollBar();
}

// A vertical scroll bar narrows the client area: a column of 300 in an area of 283 is cut to 283,
// which avoids a horizontal bar. A narrower column stays as it is.
void CFileListCtrl::MakeRoomForScrollBar() {
  CRect area;
  GetClientRect(&area);
  if (GetColumnWidth(0) > area.Width()) SetColumnWidth(0, area.Width());
}

void CFileListCtrl::RetrieveImageList() {
  mfcplus::loadFolderImages(m_ImageList);
  SetImageList(&m_ImageList, LVSIL_SMALL);
}
