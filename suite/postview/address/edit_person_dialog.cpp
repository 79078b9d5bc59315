/*
 * Lets a person enter a name and an address and accepts them only when both pass a row of checks.
 * The base dialog moves the texts between fields and members and does the checking; the editing
 * dialog adds a caption, the first focus and a function that stores the result.
 */
#include "suite/postview/address/edit_person_dialog.h"

#include "suite/postcore/persons/person_list.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

CPersonEntryDlg::CPersonEntryDlg(UINT templateID, const CString& name, const CString& address,
                                 CWnd* parent)
    : CEDialog(templateID, parent), m_strDisplayName(name), m_strAddress(address) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = templateID;
}

void CPersonEntryDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_DISPLAY_NAME, m_strDisplayName);
  DDX_Text(exchange, IDC_ADDRESS, m_strAddress);
}

bool CPersonEntryDlg::ValidatePersonEntry() {
  UpdateData();
  for (CString* const text : {&m_strDisplayName, &m_strAddress}) {
    text->TrimLeft();
    text->TrimRight();
  }
  // The order decides which message appears, as only the first failure is told: an empty address
  // is reported as missing, not as malformed. All conditions are worked out before the loop, so
  // the checks get empty texts too. Lengths count without the blanks trimmed above.
  const struct {
    BOOL isWrong;
    UINT text;
    int field;
  } tests[] = {
      {m_strDisplayName.IsEmpty(), IDS_NO_DISPLAY_NAME, IDC_DISPLAY_NAME},
      {!CPersonList::IsValidName(m_strDisplayName), IDS_BAD_DISPLAY_NAME, IDC_DISPLAY_NAME},
      {m_strAddress.IsEmpty(), IDS_NO_ADDRESS, IDC_ADDRESS},
      {!CPersonList::AddressContainsNoDisallowedCharacters(m_strAddress), IDS_BAD_ADDRESS,
       IDC_ADDRESS},
      {!CPersonList::AddressIsValidInternetAddress(m_strAddress), IDS_NO_INTERNET_ADDRESS,
       IDC_ADDRESS},
      {m_strDisplayName.GetLength() > CPerson::GetMaxDisplayNameLength(), IDS_PERSON_TOO_LONG,
       IDC_DISPLAY_NAME},
      {m_strAddress.GetLength() > CPerson::GetMaxAddressLength(), IDS_PERSON_TOO_LONG, IDC_ADDRESS},
  };
  for (const auto& test : tests) {
    if (!test.isWrong) continue;
    AppMessageBox(this, test.text, MB_OK | MB_ICONEXCLAMATION);
    GetDlgItem(test.field)->SetFocus();
    return false;
  }
  return true;
}

CEditPersonDlg::CEditPersonDlg(const CString& caption, const CPerson& person, CStorePerson store,
                               CWnd* parent)
    : CPersonEntryDlg(IDD_EDIT_PERSON, person.GetDisplayName(), person.GetAddress(), parent),
      m_strCaption(caption),
      m_store(std::move(store)) {}

BOOL CEditPersonDlg::OnInitDialog() {
  CPersonEntryDlg::OnInitDialog();
  SetWindowText(m_strCaption);
  if (GetDisplayName().IsEmpty() || !GetAddress().IsEmpty()) return TRUE;
  GetDlgItem(IDC_ADDRESS)->SetFocus();  // the name is known
  // FALSE tells the framework that the focus has been set here.
  return FALSE;
}

void CEditPersonDlg::OnOK() {
  if (!ValidatePersonEntry()) return;
  // The person handed over has ID 0, whatever entry the dialog was opened with, so m_store itself
  // must know which one to replace. If it fails, the dialog stays open with what was entered.
  if (m_store(CPerson(0, GetDisplayName(), GetAddress()))) return EndDialog(IDOK);
  AppMessageBox(this, IDS_PERSON_NOT_STORED, MB_OK | MB_ICONEXCLAMATION);
}
