/*
 * Lets the person enter a search text and closes with IDOK only when something is left after
 * trimming.
 */
#include "suite/postview/widgets/find_dialog.h"

#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

CFindDlg::CFindDlg(const CString& text, CWnd* parent)
    : CEDialog(IDD_FIND_MESSAGE, parent), m_strText(text) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_FIND_MESSAGE;
}

void CFindDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_TEXT_TO_FIND, m_strText);
}

void CFindDlg::OnOK() {
  UpdateData();
  m_strText.TrimLeft();
  m_strText.TrimRight();
  // Ends the dialog directly, because CDialog::OnOK would read the field again and undo the
  // trimming.
  if (!m_strText.IsEmpty()) return EndDialog(IDOK);
  AppMessageBox(this, IDS_ENTER_TEXT_TO_FIND, MB_OK | MB_ICONEXCLAMATION);
  GetDlgItem(IDC_TEXT_TO_FIND)->SetFocus();
}
