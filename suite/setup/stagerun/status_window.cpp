#include "suite/setup/stagerun/status_window.h"

#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/resource.h"

CStatusDlg::CStatusDlg(CWnd* parent) : CEDialog(IDD_STATUS, parent) {}

CStatusDlg::~CStatusDlg() {
  if (GetSafeHwnd()) DestroyWindow();
}

BOOL CStatusDlg::Create() {
  if (m_pParentWnd) m_pParentWnd->UpdateWindow();
  return CEDialog::Create(IDD_STATUS, m_pParentWnd);
}

void CStatusDlg::SetStatus(UINT textId, const char* title) {
  if (!GetSafeHwnd()) return;
  if (title)
    SetWindowText(
        installTextOf(textId == IDS_CLEANING_UP ? IDS_UNINSTALLING : IDS_SETUP_STATUS, title));
  SetDlgItemText(IDC_STATUS_TEXT, installText(textId));
  ShowWindow(SW_SHOW);
  UpdateWindow();
}

void CStatusDlg::Hide() {
  if (GetSafeHwnd()) ShowWindow(SW_HIDE);
}
