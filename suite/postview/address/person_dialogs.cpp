/*
 * Two small dialogs around persons: one shows a name and an address, the other lets several
 * persons be chosen from a list. The second copies the chosen ones when OK is pressed, so the
 * caller can walk through them with GetFirstPerson() and GetNextPerson() after the list's window
 * is gone.
 */
#include "suite/postview/address/person_dialogs.h"

#include "suite/postview/message/message_ids.h"

CPersonPropertiesDlg::CPersonPropertiesDlg(const char* caption, const char* name,
                                           const char* address, CWnd* parent)
    : CEDialog(IDD_PERSON_PROPERTIES, parent),
      m_strCaption(caption),
      m_strName(name),
      m_strAddress(address) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_PERSON_PROPERTIES;
}

BOOL CPersonPropertiesDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(m_strCaption);
  SetDlgItemText(IDC_DISPLAY_NAME, m_strName);
  SetDlgItemText(IDC_ADDRESS, m_strAddress);
  return TRUE;
}

CPersonSelectDlg::CPersonSelectDlg(const char* caption, const char* label, CPersonList& persons,
                                   CWnd* parent)
    : CEDialog(IDD_SELECT_PERSON, parent),
      m_strCaption(caption),
      m_strLabel(label),
      m_list(persons) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_SELECT_PERSON;
}

BOOL CPersonSelectDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(m_strCaption);
  SetDlgItemText(IDC_PROMPT, m_strLabel);
  m_list.SubclassDlgItem(IDC_PERSON_LIST, this);
  m_list.Initialize(100, 0, FALSE);
  // Takes the single selection away, so several rows can be chosen, and hides the header.
  m_list.ModifyStyle(LVS_SINGLESEL, LVS_NOCOLUMNHEADER);
  return TRUE;
}

void CPersonSelectDlg::OnOK() {
  // The search begins behind the given row, so -1 includes row 0; the -1 at the end stops the
  // loop.
  for (int row = -1; (row = m_list.GetNextItem(row, LVNI_SELECTED)) >= 0;) {
    CPerson person = m_list.GetPerson(row);
    m_lstChosen.AddTail(person);
  }
  CEDialog::OnOK();
}

bool CPersonSelectDlg::GetFirstPerson(CPerson& person) {
  m_next = m_lstChosen.GetHeadPosition();
  return GetNextPerson(person);
}

bool CPersonSelectDlg::GetNextPerson(CPerson& person) {
  // Also ends here if GetFirstPerson() was never called, as the position starts out null.
  if (!m_next) return false;
  person = m_lstChosen.GetNext(m_next);
  return true;
}
