#include "suite/update/patchcore/dialogs/notice_dialog.h"

#include "suite/update/patchcore/resource.h"

CNoticeDlg::CNoticeDlg(HWND owner, UINT textId) : CWorkerDlg(owner) {
  if (Create(IDD_NOTICE))
    SetText(IDC_NOTICE_TEXT, CString(MAKEINTRESOURCE(static_cast<int>(textId))));
}
