/*
 * Lists the results of a mail transfer and offers up to two ways on: fetching the large messages
 * that were skipped, and opening the support site when the account with the profile's own address
 * failed. Each button is shown only when its case applies, and both close the dialog.
 */
#include "suite/postview/transfer/communication_status_dialog.h"

#include "platform/shell/shell.h"
#include "suite/mfcplus/whole_lines.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/provider/provider.h"

BEGIN_MESSAGE_MAP(CCommunicationStatusDlg, CEDialog)
ON_COMMAND(IDC_RECEIVE_LARGE, &CCommunicationStatusDlg::OnReceiveLarge)
ON_COMMAND(IDC_GO_TO_SUPPORT, &CCommunicationStatusDlg::OnGoToSupport)
END_MESSAGE_MAP()

CCommunicationStatusDlg::CCommunicationStatusDlg(const TLastCommunicationStatus& status,
                                                 CWnd* parent)
    : CEDialog(IDD_TRANSFER_RESULTS, parent), m_status(status) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_TRANSFER_RESULTS;
}

BOOL CCommunicationStatusDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const BOOL hasSkipped = m_status.m_dwSkipped > 0, needsSupport = PrimaryServerFailed();
  CWnd& large = *GetDlgItem(IDC_RECEIVE_LARGE);
  CWnd& support = *GetDlgItem(IDC_GO_TO_SUPPORT);
  large.ShowWindow(hasSkipped ? SW_SHOW : SW_HIDE);
  support.ShowWindow(needsSupport ? SW_SHOW : SW_HIDE);
  // Support moves into the place of the hidden button, with the right edges in line. If that edge
  // is at 300 and Support is 80 wide, it begins at 220; its height and top stay.
  if (needsSupport && !hasSkipped) {
    CRect free, place;
    large.GetWindowRect(free);
    support.GetWindowRect(place);
    // GetWindowRect gives screen coordinates, but MoveWindow takes those of the dialog's client
    // area for a child.
    ScreenToClient(free);
    ScreenToClient(place);
    support.MoveWindow(CRect(CPoint(free.right - place.Width(), place.top), place.Size()));
  }
  auto& results = *static_cast<CListBox*>(GetDlgItem(IDC_RESULT_LIST));
  for (const CString& line : describeTransfer(m_status, needsSupport)) results.AddString(line);
  showWholeLines(results);
  return TRUE;
}

// The provider's own server.
bool CCommunicationStatusDlg::PrimaryServerFailed() const {
  const CString ownAddress = GetMailProfile().GetSTR(CProfile::EmailAddress);
  for (const TReceiveServerResult& result : m_status.m_results) {
    // Relies on the order of the error values: whatever lies from receiveNotConnected to
    // receiveWrongPassword counts as a failure. Other accounts are passed over, and one match is
    // enough.
    if (result.m_account.m_strEmailAddress.CompareNoCase(ownAddress) == 0 &&
        result.m_eError >= receiveNotConnected && result.m_eError <= receiveWrongPassword) {
      return true;
    }
  }
  return false;
}

void CCommunicationStatusDlg::OnReceiveLarge() {
  GetMailCommunicator().ReceiveSkippedLargeMessagesNow(FALSE);
  EndDialog(IDOK);
}

void CCommunicationStatusDlg::OnGoToSupport() {
  // EndDialog only marks the dialog as finished; it closes after this handler returns, so the site
  // is still opened.
  EndDialog(IDOK);
  ShellExecute(nullptr, "open", provider::supportSite, nullptr, nullptr, SW_SHOWNORMAL);
}
