#include "suite/skinframe/controls/free_space_list.h"

#include "platform/shell/shell.h"
#include "suite/basekit/files/disks.h"
#include "suite/skinframe/resource.h"

HRESULT CFreeSpaceCtrl::Init() {
  CString drives;
  GetListOfDrives(drives, driveKindFixed | driveKindNetwork);
  if (drives.IsEmpty()) return E_FAIL;

  m_pImages = std::make_unique<CImageList>();
  m_pImages->Create(IDB_DRIVES, 16, 1, RGB(0, 0, 0));
  SetImageList(m_pImages.get(), LVSIL_SMALL);
  CRect window;
  GetWindowRect(&window);
  InsertColumn(0, "", LVCFMT_LEFT, window.Width() / 3 * 2 - 4);
  InsertColumn(1, "", LVCFMT_RIGHT, window.Width() / 3 - GetSystemMetrics(SM_CXVSCROLL));

  for (int row = 0; row < drives.GetLength(); ++row) {
    const char letter = drives[row];
    CString root;
    root.Format("%c:\\", letter);
    SHFILEINFO info{};
    SHGetFileInfo(root, 0, &info, sizeof info, SHGFI_DISPLAYNAME | SHGFI_TYPENAME);
    InsertItem(row, info.szDisplayName, GetDriveType(root) == DRIVE_REMOTE);
    LONGLONG total = 0, free = 0;
    GetDiskSpace(static_cast<unsigned char>(letter), &total, &free);
    CString space;
    FormatDiskSpaceString(space, free * 1024);
    SetItemText(row, 1, space);
  }
  return S_OK;
}
