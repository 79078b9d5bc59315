#include "suite/update/patchcore/dialogs/worker_dialog.h"

#include "suite/skinframe/dialogs/waiting_messages.h"

CWorkerDlg::~CWorkerDlg() {
  if (m_owner.m_hWnd) m_owner.EnableWindow(TRUE);
  if (GetSafeHwnd()) DestroyWindow();
}

bool CWorkerDlg::Create(UINT templateId) {
  if (!CEDialog::Create(templateId, m_owner.m_hWnd ? &m_owner : GetDesktopWindow())) return false;
  if (m_owner.m_hWnd) m_owner.EnableWindow(FALSE);
  CenterWindow();
  ShowWindow(SW_SHOW);
  return true;
}

void CWorkerDlg::SetText(int control, const CString& text) {
  if (!GetSafeHwnd()) return;
  SetDlgItemText(control, text);
  dispatchWaitingMessages();
}
