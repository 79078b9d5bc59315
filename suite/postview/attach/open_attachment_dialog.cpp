/*
 * Offers opening and saving as two radio buttons, with opening chosen at first. The choice stays
 * cancelled until OK is pressed.
 */
#include "suite/postview/attach/open_attachment_dialog.h"

#include "suite/postview/message/message_ids.h"

BEGIN_MESSAGE_MAP(COpenAttachmentDlg, CEDialog)
ON_BN_CLICKED(IDC_EDITOR_HELP, &COpenAttachmentDlg::OnHelp)
END_MESSAGE_MAP()

COpenAttachmentDlg::COpenAttachmentDlg(CWnd* parent) : CEDialog(IDD_OPEN_ATTACHMENT, parent) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_OPEN_ATTACHMENT;
}

BOOL COpenAttachmentDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CheckRadioButton(IDC_OPEN_COPY, IDC_SAVE_ATTACHMENT, IDC_OPEN_COPY);
  return TRUE;
}

void COpenAttachmentDlg::OnOK() {
  // Read before the base class ends the dialog, since the caller asks for it afterwards.
  m_eChoice = IsDlgButtonChecked(IDC_SAVE_ATTACHMENT) ? save : open;
  CEDialog::OnOK();
}
