/*
 * Carries a check box's state into and out of a dialog: OnInitDialog sets the box from m_bChecked,
 * and OK and Cancel read it back before the base class closes the window.
 */
#include "suite/skinframe/dialogs/option_dialogs.h"

COptionDlg::COptionDlg(UINT templateId, UINT checkId, BOOL checked, CWnd* parent)
    : CEDialog(templateId, parent), m_bChecked(checked), m_nCheckID(checkId) {}

BOOL COptionDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  if (m_bChecked) CheckDlgButton(static_cast<int>(m_nCheckID), BST_CHECKED);
  return FALSE;
}

void COptionDlg::OnOK() {
  ReadCheckBox();
  CEDialog::OnOK();
}

void COptionDlg::OnCancel() {
  ReadCheckBox();
  CEDialog::OnCancel();
}

void COptionDlg::ReadCheckBox() {
  // A template without the box keeps the constructor's value.
  if (GetDlgItem(static_cast<int>(m_nCheckID)))
    m_bChecked = IsDlgButtonChecked(static_cast<int>(m_nCheckID)) == BST_CHECKED;
}
