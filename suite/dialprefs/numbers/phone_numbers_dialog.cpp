/*
 * Wraps the page of phone numbers in a dialog for one location. It works on its own m_location,
 * and OK closes it only when the page reports that it is complete.
 */
#include "suite/dialprefs/numbers/phone_numbers_dialog.h"

#include "suite/dialprefs/messages.h"
#include "suite/dialprefs/numbers/phone_numbers_page.h"

BEGIN_MESSAGE_MAP(CPhoneNumbersDlg, CLocationDialog)
ON_MESSAGE(WM_FILL_PAGE, &CPhoneNumbersDlg::OnFocusPage)
END_MESSAGE_MAP()

CPhoneNumbersDlg::CPhoneNumbersDlg(const CLocation& location, bool store, CWnd* parent)
    : CLocationDialog(IDD_PHONE_NUMBERS, parent), m_bStore(store) {
  m_location = location;
}

BOOL CPhoneNumbersDlg::OnInitDialog() {
  const CWaitCursor wait;
  CLocationDialog::OnInitDialog();
  m_pPage = new CPhoneNumbersPage;
  m_pPage->SetStoreOnOK(m_bStore);
  ShowOnlyPage(m_pPage);
  CLocation::Numbers numbers;
  m_location.GetPhoneNumbers(numbers);
  // Nobody behind it asks again.
  GetDlgItem(IDCANCEL)->EnableWindow(!m_bStore || !numbers.IsEmpty());
  // Posted so that it runs after OnInitDialog has returned TRUE, which lets Windows set the focus
  // to the first control.
  PostMessage(WM_FILL_PAGE);
  return TRUE;
}

LRESULT CPhoneNumbersDlg::OnFocusPage(WPARAM, LPARAM) {
  m_pPage->SetFocus();
  return 0;
}

void CPhoneNumbersDlg::OnOK() {
  if (m_pPage->IsPageComplete()) EndDialog(IDOK);
}

// Also when the window is closed.
void CPhoneNumbersDlg::OnCancel() {
  // A disabled button doesn't stop Esc or the close box, so the state is checked here.
  if (GetDlgItem(IDCANCEL)->IsWindowEnabled()) CLocationDialog::OnCancel();
}
