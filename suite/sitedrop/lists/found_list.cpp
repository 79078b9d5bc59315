#include "suite/sitedrop/lists/found_list.h"

#include "suite/basekit/basekit.h"

BEGIN_MESSAGE_MAP(CSiteFoundList, sitedrop::CFileListCtrl)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

void CLocalFoundList::Refresh() {
  CFileDataList left;
  for (int row = 0; row < GetItemCount(); ++row)
    if (const CFileData* const file = GetFile(row); file && FileExists(file->m_strPath))
      left.Add(*file);
  Show(left, FALSE);
}
