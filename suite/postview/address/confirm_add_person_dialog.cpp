/*
 * Shows one person who may be added, lets name and address be corrected, and turns the button
 * pressed into an answer that may cover the persons still to come. confirmAddPerson skips the
 * dialog when the profile says not to ask; otherwise it saves a lasting choice there before it
 * answers.
 */
#include "suite/postview/address/confirm_add_person_dialog.h"

#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"

BEGIN_MESSAGE_MAP(CConfirmAddPersonDlg, CPersonEntryDlg)
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_COMMAND(IDYES, &CConfirmAddPersonDlg::OnYes)
ON_COMMAND(IDC_YES_TO_ALL, &CConfirmAddPersonDlg::OnYesToAll)
ON_COMMAND(IDNO, &CConfirmAddPersonDlg::OnNo)
END_MESSAGE_MAP()

CConfirmAddPersonDlg::CConfirmAddPersonDlg(const CString& name, const CString& address,
                                           BOOL moreFollow, CWnd* parent)
    : CPersonEntryDlg(IDD_CONFIRM_PERSON, name, address, parent), m_bMoreFollow(moreFollow) {}

BOOL CConfirmAddPersonDlg::OnInitDialog() {
  CPersonEntryDlg::OnInitDialog();
  if (!m_bMoreFollow)
    for (const int id : {int{IDC_YES_TO_ALL}, int{IDCANCEL}}) GetDlgItem(id)->EnableWindow(FALSE);
  return TRUE;
}

// Cancel means the others too. Without others, Escape and the close box say no to this one.
BOOL CConfirmAddPersonDlg::PreTranslateMessage(MSG* message) {
  if (m_bMoreFollow || message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
    return CPersonEntryDlg::PreTranslateMessage(message);
  OnNo();
  return TRUE;
}
void CConfirmAddPersonDlg::OnClose() { EndDialog(m_bMoreFollow ? IDCANCEL : IDNO); }

void CConfirmAddPersonDlg::EndWith(int answer) {
  // Both yes answers come through here, and a wrong entry keeps the dialog open. The check also
  // fetches and trims the texts that confirmAddPerson reads after DoModal.
  if (ValidatePersonEntry()) EndDialog(answer);
}
void CConfirmAddPersonDlg::OnYesToAll() { EndWith(IDC_YES_TO_ALL); }

void CConfirmAddPersonDlg::OnDestroy() {
  // The box has to be read while its window exists; IsLastTime is asked only after DoModal.
  m_bLastTime = IsDlgButtonChecked(IDC_DONT_SHOW_AGAIN) != 0;
  CPersonEntryDlg::OnDestroy();
}

// From now on others are added unasked, or nobody is.
static void keepForGood(BOOL isYes) {
  CMail& settings = GetMailProfile();
  if (isYes) {
    settings.SetDontConfirmOnAddingPersonToAddressBook(TRUE);
  } else {
    settings.SetAutoAddToAddressBook(FALSE);
    settings.SetAutoAddToAddressBookOnSend(FALSE);
  }
  settings.SaveAnswer();
}

UserResponseType confirmAddPerson(CString& name, CString& address, int moreFollow) {
  if (GetMailProfile().GetDontConfirmOnAddingPersonToAddressBook()) return answerYesToAll;
  CConfirmAddPersonDlg dialog(name, address, moreFollow, AfxGetMainWnd());
  const INT_PTR answer = dialog.DoModal();
  const BOOL isYes = answer == IDYES || answer == IDC_YES_TO_ALL;
  if (dialog.IsLastTime()) keepForGood(isYes);
  // A no for good is answered like Cancel, since it holds for the others too. Name and address
  // change only after a yes.
  if (!isYes) return answer == IDNO && !dialog.IsLastTime() ? answerNo : answerCancel;
  name = dialog.GetDisplayName();
  address = dialog.GetAddress();
  return answer == IDYES ? answerYes : answerYesToAll;
}
