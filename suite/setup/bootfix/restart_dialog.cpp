#include "suite/setup/bootfix/restart_dialog.h"

#include "suite/setup/bootfix/resource.h"

static constexpr char product[] = "Quorvanta 5.0";

CRestartDlg::CRestartDlg(const CString& text, Mode mode)
    : CDialog(IDD_RESTART), m_strText(text), m_nMode(mode) {}

BOOL CRestartDlg::OnInitDialog() {
  CDialog::OnInitDialog();
  CString caption;
  GetWindowText(caption);
  caption.Replace("%s", product);
  SetWindowText(caption);
  SetDlgItemText(IDC_RESTART_TEXT, m_strText);
  if (m_nMode == onlyNow) LeaveOnlyOneButton();
  SetForegroundWindow();
  return TRUE;
}

void CRestartDlg::LeaveOnlyOneButton() {
  constexpr int aboveButton = 5, belowButton = 10;  // dialog units
  SetDlgItemText(IDC_RESTART_CHOICE, CString(MAKEINTRESOURCE(IDS_PRESS_RESTART)));
  GetDlgItem(IDCANCEL)->ShowWindow(SW_HIDE);
  GetDlgItem(IDC_RESTART_QUESTION)->ShowWindow(SW_HIDE);
  CRect space(0, aboveButton, 0, belowButton);
  MapDialogRect(&space);
  CRect text, button, client, window;
  GetDlgItem(IDC_RESTART_CHOICE)->GetWindowRect(text);
  ScreenToClient(text);
  GetDlgItem(IDOK)->GetWindowRect(button);
  GetClientRect(client);
  GetWindowRect(window);
  const int top = text.bottom + space.top;
  GetDlgItem(IDOK)->MoveWindow((client.Width() - button.Width()) / 2, top, button.Width(),
                               button.Height());
  const int height = top + button.Height() + space.bottom + window.Height() - client.Height();
  MoveWindow(window.left, window.top, window.Width(), height);
}

void CRestartDlg::OnCancel() {
  if (m_nMode != onlyNow) CDialog::OnCancel();
}
