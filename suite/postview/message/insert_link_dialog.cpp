#include "suite/postview/message/insert_link_dialog.h"

#include "suite/pathkit/url.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/open_link.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

// "ann@example.org" and "www.example.org" as they belong into a page.
CString makeAddress(const CString& typed) {
  if (typed.Find(':') < 0 && LooksLikeInternetAddress(typed)) return "mailto:" + typed;
  CString address;
  CURL::MakeURL(typed, address);
  return address;
}

}  // namespace

CInsertLinkDlg::CInsertLinkDlg(BOOL hasText, CWnd* parent)
    : CEDialog(IDD_INSERT_LINK, parent), m_bHasText(hasText), m_strAddress("http://") {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_INSERT_LINK;
}

BOOL CInsertLinkDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  GetDlgItem(IDC_LINK_TEXT)->EnableWindow(!m_bHasText);
  SendDlgItemMessage(IDC_LINK_ADDRESS, EM_SETSEL, static_cast<WPARAM>(m_strAddress.GetLength()),
                     m_strAddress.GetLength());
  GetDlgItem(IDC_LINK_ADDRESS)->SetFocus();
  return FALSE;
}

void CInsertLinkDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_LINK_ADDRESS, m_strAddress);
  DDX_Text(exchange, IDC_LINK_TEXT, m_strText);
}

void CInsertLinkDlg::OnOK() {
  UpdateData();
  const CString address = makeAddress(m_strAddress.Trim());
  if (!isLinkAddress(address)) {
    AppMessageBox(this, IDS_BAD_LINK, MB_OK | MB_ICONEXCLAMATION);
    GetDlgItem(IDC_LINK_ADDRESS)->SetFocus();
    return;
  }
  m_strAddress = address;
  if (m_strText.Trim().IsEmpty()) m_strText = address;
  EndDialog(IDOK);
}
