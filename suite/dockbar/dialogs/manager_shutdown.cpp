#include "suite/dockbar/dialogs/manager_shutdown.h"

#include "suite/basekit/programs/other_programs.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr WPARAM noticeClose = 0x3000;
constexpr LPARAM closeProgram = 5;

}  // namespace

BEGIN_MESSAGE_MAP(CManagerShutdownDlg, CEDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

CManagerShutdownDlg::CManagerShutdownDlg(CWnd* owner) : CEDialog(IDD_MANAGER_SHUTDOWN, owner) {}

BOOL CManagerShutdownDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  BroadcastSystemMessage(BSF_POSTMESSAGE | BSF_IGNORECURRENTTASK, nullptr,
                         RegisterWindowMessage("QuorvantaConnectionManager"), noticeClose,
                         closeProgram);
  SetTimer(1, 500);
  return TRUE;
}

void CManagerShutdownDlg::OnTimer(UINT_PTR) {
  if (!basekit::isHeld("Q50_ConnMngr_Mutex")) EndDialog(IDOK);
}
