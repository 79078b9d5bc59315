/*
 * Two dialogs that settle whom a typed name means: one chooses among several matches, the other
 * among similar names or a new entry. The caller adds the candidates before DoModal(), since the
 * list boxes are filled in OnInitDialog(). Each line carries a number as item data, which OnOK()
 * reads to find the choice. The caller fetches the result afterwards.
 */
#include "suite/postview/address/resolution_dialogs.h"

#include "suite/postview/address/person_list_editor_dialog.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/widgets/app_message_box.h"

// A double click on an entry selects it and then counts as OK.
BEGIN_MESSAGE_MAP(CMultipleMatchesFoundDlg, CEDialog)
ON_LBN_DBLCLK(IDC_MATCHES, &CMultipleMatchesFoundDlg::OnOK)
END_MESSAGE_MAP()
BEGIN_MESSAGE_MAP(CSuggestionsDlg, CEDialog)
ON_LBN_DBLCLK(IDC_SUGGESTIONS, &CSuggestionsDlg::OnOK)
ON_BN_CLICKED(IDC_ADD_NEW, &CSuggestionsDlg::OnAddNew)
END_MESSAGE_MAP()

namespace {

void setQuestion(CWnd& dialog, UINT textID, const CString& name) {
  CString question;
  // Format() takes variable arguments, so the name is passed as a plain pointer.
  question.Format(CString(MAKEINTRESOURCE(textID)), name.GetString());
  dialog.SetDlgItemText(IDC_QUESTION, question);
}

void addEntry(CWnd& dialog, int listID, const CString& text, std::size_t index) {
  // A sorted list box may put the line anywhere, so the returned row is used and the index stored
  // with it.
  const LRESULT row = dialog.SendDlgItemMessage(listID, LB_ADDSTRING, 0,
                                                reinterpret_cast<LPARAM>(text.GetString()));
  dialog.SendDlgItemMessage(listID, LB_SETITEMDATA, static_cast<WPARAM>(row),
                            static_cast<LPARAM>(index));
}

// -1: nothing is selected.
LRESULT getSelectedEntry(CWnd& dialog, int listID) {
  // Without a selection the list box answers LB_ERR, which is negative.
  const LRESULT row = dialog.SendDlgItemMessage(listID, LB_GETCURSEL);
  return row < 0 ? -1 : dialog.SendDlgItemMessage(listID, LB_GETITEMDATA, static_cast<WPARAM>(row));
}

}  // namespace

CMultipleMatchesFoundDlg::CMultipleMatchesFoundDlg(const CString& typedName, CWnd* parent)
    : CEDialog(IDD_MULTIPLE_MATCHES, parent), m_strTypedName(typedName) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_MULTIPLE_MATCHES;
}

BOOL CMultipleMatchesFoundDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  setQuestion(*this, IDS_WHICH_ONE, m_strTypedName);
  for (const TMatchedAddress& match : m_matches)
    addEntry(*this, IDC_MATCHES, match.m_strAddress, match.m_uPersonID);
  // The lines now carry the persons' IDs themselves, so the matches are no longer needed.
  m_matches.clear();
  return TRUE;
}

void CMultipleMatchesFoundDlg::OnOK() {
  const LRESULT person = getSelectedEntry(*this, IDC_MATCHES);
  // Without a choice the dialog stays open. If it is cancelled then, the ID is still
  // CPerson::noPerson.
  if (person < 0) {
    AppMessageBox(this, IDS_SELECT_ADDRESS, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  m_uPersonID = static_cast<unsigned int>(person);
  CEDialog::OnOK();
}

CSuggestionsDlg::CSuggestionsDlg(const CString& typedName, CPersonList& persons, CWnd* parent)
    : CEDialog(IDD_SUGGESTIONS, parent), m_strTypedName(typedName), m_persons(persons) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_SUGGESTIONS;
}

BOOL CSuggestionsDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  setQuestion(*this, IDS_SIMILAR_NAMES, m_strTypedName);
  for (std::size_t i = 0; i < m_suggestions.size(); ++i) {
    const TAddress& suggestion = m_suggestions[i];
    // Here the line carries the index into m_suggestions, which must therefore stay unchanged
    // until OnOK().
    addEntry(*this, IDC_SUGGESTIONS,
             suggestion.m_strDisplayName + " (" + suggestion.m_strAddress + ")", i);
  }
  return TRUE;
}

void CSuggestionsDlg::OnOK() {
  const LRESULT index = getSelectedEntry(*this, IDC_SUGGESTIONS);
  if (index < 0) {
    AppMessageBox(this, IDS_SELECT_SUGGESTION, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  m_chosen = m_suggestions[static_cast<std::size_t>(index)];
  CEDialog::OnOK();
}

void CSuggestionsDlg::OnAddNew() {
  const auto store = [this](const CPerson& person) {
    unsigned int id = 0;
    // The new entry becomes the choice, so GetSelectedAddress() returns it just like a suggestion.
    m_chosen = {person.GetDisplayName(), person.GetAddress()};
    return m_persons.AddPerson(person.GetDisplayName(), person.GetAddress(), id);
  };
  // The typed name is filled in beforehand. If the entry is cancelled, the suggestions stay open.
  if (askForPerson(IDS_ADD_ADDRESS, CPerson(0, m_strTypedName, ""), store, this)) EndDialog(IDOK);
}

// Meaningful once DoModal() has returned IDOK.
void CSuggestionsDlg::GetSelectedAddress(CString& name, CString& address) const {
  name = m_chosen.m_strDisplayName;
  address = m_chosen.m_strAddress;
}
