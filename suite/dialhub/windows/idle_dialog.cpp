#include "suite/dialhub/windows/idle_dialog.h"

#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/resource.h"

namespace {

constexpr int patience = 30;

}  // namespace

BEGIN_MESSAGE_MAP(CIdleDialog, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

CIdleDialog::CIdleDialog(CWnd* owner) : CDialog(IDD_IDLE, owner), m_secondsLeft(patience) {}

BOOL CIdleDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  SendDlgItemMessage(IDC_TIME_LEFT, PBM_SETRANGE, 0, MAKELPARAM(0, patience));
  ShowTimeLeft();
  SetTimer(1, pacedTimer(1000), nullptr);
  MessageBeep(MB_ICONEXCLAMATION);
  SetForegroundWindow();
  return TRUE;
}

void CIdleDialog::OnTimer(UINT_PTR) {
  if (--m_secondsLeft <= 0) {
    EndDialog(IDOK);
  } else {
    ShowTimeLeft();
  }
}

void CIdleDialog::ShowTimeLeft() {
  CString text;
  text.Format(m_secondsLeft == 1 ? IDS_DISCONNECTING_SOON : IDS_DISCONNECTING_IN, m_secondsLeft);
  SetDlgItemText(IDC_COUNTDOWN, text);
  SendDlgItemMessage(IDC_TIME_LEFT, PBM_SETPOS, static_cast<WPARAM>(m_secondsLeft));
}
