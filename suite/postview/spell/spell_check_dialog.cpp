/*
 * Takes a message through the spelling control and lets the person decide on each reported word.
 * StartText gives the control a text, and its events lead to ShowProblem, which finds the word in
 * the page or text field and fills the dialog. A button tells the control what was chosen and lets
 * it resume. The message itself is changed in the handlers for the control's replace, delete and
 * undo events, except that Change All edits a page directly. OnEndOfText goes on with the next
 * text field or closes the dialog.
 */
#include "suite/postview/spell/spell_check_dialog.h"

#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/spell/spell_check_page.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

// To itself: the reported word isn't there, so the check goes on.
constexpr UINT WM_SKIP_WORD = WM_APP + 938;

struct TProblem {
  SpellingEvent m_eKind;
  UINT m_nLabelID;
  BOOL m_bSuggestions;
};
// ShowProblem uses the row it finds without a check, so each kind passed to it needs one here. The
// last value says whether suggestions are fetched.
constexpr TProblem problems[] = {
    {SPELL_UNKNOWN_WORD, IDS_UNKNOWN_WORD, TRUE},
    {SPELL_CAPITALS, IDS_CAPITALIZATION, FALSE},
    {SPELL_CONSIDER_CHANGING, IDS_CONSIDER_CHANGING, FALSE},
    {SPELL_DOUBLE_WORD, IDS_DOUBLE_WORD, FALSE},
    {SPELL_MIXED_CASE, IDS_MIXED_CASE, FALSE},
    {SPELL_WORD_WITH_DIGITS, IDS_CONTAINS_DIGITS, TRUE},
};

// What others wrote is theirs, and often in another language. All else keeps its place.
CString withoutQuotes(const CString& text) {
  // Quoted lines are overwritten with as many dots, so the control's positions also fit the real
  // text. In "Hi\n> teh\nok" the five characters of the second line become "....." and "ok" still
  // begins at 9.
  std::string own(text.view());
  for (std::size_t begin = 0; begin < own.size();) {
    const std::size_t end = std::min(own.find('\n', begin), own.size());
    const std::size_t first = own.find_first_not_of(' ', begin);
    // The search for a non-blank can run past the line's end or find nothing at all; the
    // comparison with end rules out both.
    if (first < end && own[first] == '>') own.replace(begin, end - begin, end - begin, '.');
    begin = end + 1;
  }
  return CString(std::move(own));
}

}  // namespace

BEGIN_MESSAGE_MAP(CSpellCheckDlg, CEDialog)
ON_EN_CHANGE(IDC_CHANGE_TO, &CSpellCheckDlg::OnReplacementEdited)
ON_LBN_SELCHANGE(IDC_SPELLING_SUGGESTIONS, &CSpellCheckDlg::OnSuggestionSelected)
ON_LBN_DBLCLK(IDC_SPELLING_SUGGESTIONS, &CSpellCheckDlg::OnSuggestionTaken)
ON_BN_CLICKED(IDC_CHANGE, &CSpellCheckDlg::OnChange)
ON_BN_CLICKED(IDC_CHANGE_ALL, &CSpellCheckDlg::OnChangeAll)
ON_BN_CLICKED(IDC_IGNORE, &CSpellCheckDlg::OnIgnore)
ON_BN_CLICKED(IDC_IGNORE_ALL, &CSpellCheckDlg::OnIgnoreAll)
ON_BN_CLICKED(IDC_ADD_TO_DICTIONARY, &CSpellCheckDlg::OnAddToDictionary)
ON_BN_CLICKED(IDC_UNDO_CHANGE, &CSpellCheckDlg::OnUndo)
ON_MESSAGE(WM_SKIP_WORD, &CSpellCheckDlg::OnSkipWord)
END_MESSAGE_MAP()

BEGIN_EVENTSINK_MAP(CSpellCheckDlg, CEDialog)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_UNKNOWN_WORD, &CSpellCheckDlg::OnUnknownWord)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_WORD_WITH_DIGITS, &CSpellCheckDlg::OnDigits)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_MIXED_CASE, &CSpellCheckDlg::OnMixedCase)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_DOUBLE_WORD, &CSpellCheckDlg::OnDoubleWord)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_CAPITALS, &CSpellCheckDlg::OnCapitals)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_CONSIDER_CHANGING,
         &CSpellCheckDlg::OnConsiderChanging)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_END_OF_TEXT, &CSpellCheckDlg::OnEndOfText)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_UNDO_CHANGE, &CSpellCheckDlg::OnUndoChange)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_REPLACE_WORD, &CSpellCheckDlg::OnReplaceWord)
ON_EVENT(CSpellCheckDlg, IDC_SPELLING_CONTROL, SPELL_DELETE_WORD, &CSpellCheckDlg::OnDeleteWord)
END_EVENTSINK_MAP()

CSpellCheckDlg::CSpellCheckDlg(CSpellCheckSource& source, CWnd* parent)
    : CEDialog(IDD_CHECK_SPELLING, parent),
      m_source(source),
      m_strUserDictionary(GetMailEngine().GetUserDictionaryPath()) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_CHECK_SPELLING;
}

BOOL CSpellCheckDlg::OnInitDialog() {
  m_source.BeginCheck();
  m_pPage = m_source.GetCheckedPage();
  m_pText = static_cast<CRichEditCtrl*>(m_source.GetNextTextWindow());
  CEDialog::OnInitDialog();
  if (!m_control.Create(this, IDC_SPELLING_CONTROL)) {
    OnCancel();
    return TRUE;
  }
  m_control.SetWordLists(m_strUserDictionary + ",qvntsupl.tlx");
  for (const SpellingMember option :
       {SPELL_CHECKS_DOUBLE_WORDS, SPELL_CHECKS_CAPITALS, SPELL_CHECKS_MIXED_CASE,
        SPELL_CHECKS_DIGITS, SPELL_SKIPS_ABBREVIATIONS})
    m_control.SetOption(option);
  CString text;
  if (m_pPage)
    text = m_pPage->GetText();
  else if (m_pText)
    m_pText->GetWindowText(text);
  StartText(text);
  GetDlgItem(IDC_CHANGE_TO)->SetFocus();
  // FALSE tells the framework that the focus was already set here.
  return FALSE;
}

void CSpellCheckDlg::StartText(const CString& text) {
  m_control.SetText(withoutQuotes(text));
  if (m_control.Start() != 0) m_bHasDictionary = FALSE;
}

void CSpellCheckDlg::OnEndOfText() {
  m_pText = static_cast<CRichEditCtrl*>(m_source.GetNextTextWindow());
  if (m_pText) {
    CString text;
    m_pText->GetWindowText(text);
    return StartText(text);
  }
  m_source.EndCheck();
  EndDialog(IDOK);
}

void CSpellCheckDlg::OnCancel() {
  m_source.EndCheck();
  // LocateWord leaves the word selected in the page, which would otherwise stay marked after the
  // dialog has closed.
  if (m_pPage) m_pPage->ClearSelection();
  EndDialog(IDCANCEL);
}

// ---- A problem ---------------------------------------------------------------------------------

void CSpellCheckDlg::ShowProblem(SpellingEvent kind) {
  if (!LocateWord(kind)) {
    // Posted rather than called, so that Ignore and Resume run after the control's event handler
    // has returned.
    PostMessage(WM_SKIP_WORD);
    return;
  }
  const TProblem& problem = *std::ranges::find(problems, kind, &TProblem::m_eKind);
  m_bProblemsFound = TRUE;
  m_bDoubleWord = kind == SPELL_DOUBLE_WORD;
  SetDlgItemText(IDC_PROBLEM_LABEL, CString(MAKEINTRESOURCE(problem.m_nLabelID)));
  SetDlgItemText(IDC_PROBLEM_WORD, m_control.GetWord());
  // For a double word the field stays empty, which turns Change into Delete, and the repeated word
  // is removed.
  SetReplacement(m_bDoubleWord ? CString() : m_control.GetReplacement());
  SendDlgItemMessage(IDC_SPELLING_SUGGESTIONS, LB_RESETCONTENT);
  if (problem.m_bSuggestions) FillSuggestions();
  RefreshButtons();
}

bool CSpellCheckDlg::LocateWord(SpellingEvent kind) {
  const CString word = m_control.GetWord();
  if (m_pPage) return m_pPage->LocateWord(word, kind == SPELL_DOUBLE_WORD);
  const LONG position = m_control.GetPosition();
  // A word right behind a slash is taken for part of an address or path. In "a/teh" the word is at
  // 2 and the slash at 1, so it is skipped.
  if (position > 0 && m_pText->GetTextRange(position - 1, position) == "/") return false;
  m_pText->SetSel(position, position + word.GetLength());
  m_pText->SendMessage(EM_SCROLLCARET);
  return true;
}

LRESULT CSpellCheckDlg::OnSkipWord(WPARAM, LPARAM) {
  m_control.Ignore();
  m_control.Resume();
  return 0;
}

void CSpellCheckDlg::FillSuggestions() {
  const CWaitCursor wait;
  m_control.Suggest();
  for (int i = 0; i < m_control.GetSuggestionCount(); ++i) {
    const CString suggestion = m_control.GetSuggestion(i);
    SendDlgItemMessage(IDC_SPELLING_SUGGESTIONS, LB_ADDSTRING, 0,
                       reinterpret_cast<LPARAM>(suggestion.GetString()));
  }
  // LB_SETCURSEL sends no selection notice, so the handler is called directly. With an empty list
  // it returns LB_ERR, which is negative, and the control's own replacement stays in the field.
  if (SendDlgItemMessage(IDC_SPELLING_SUGGESTIONS, LB_SETCURSEL, 0) >= 0) OnSuggestionSelected();
}

// The control hears of it by the field's own notice. What the person types takes its place.
void CSpellCheckDlg::SetReplacement(const CString& text) {
  SetDlgItemText(IDC_CHANGE_TO, text);
  SendDlgItemMessage(IDC_CHANGE_TO, EM_SETSEL, 0, -1);
}

void CSpellCheckDlg::OnReplacementEdited() {
  // The field's notice may come while the control has no window; there is nothing to pass on then.
  if (!m_control.m_hWnd) return;
  CString text;
  GetDlgItemText(IDC_CHANGE_TO, text);
  m_control.SetReplacement(text);
  RefreshButtons();
}

void CSpellCheckDlg::OnSuggestionSelected() {
  auto& list = *static_cast<CListBox*>(GetDlgItem(IDC_SPELLING_SUGGESTIONS));
  CString suggestion;
  if (list.GetCurSel() < 0) return;
  list.GetText(list.GetCurSel(), suggestion);
  SetReplacement(suggestion);
}

void CSpellCheckDlg::OnSuggestionTaken() {
  OnSuggestionSelected();
  OnChange();
}

void CSpellCheckDlg::RefreshButtons() {
  CString word, replacement;
  GetDlgItemText(IDC_PROBLEM_WORD, word);
  GetDlgItemText(IDC_CHANGE_TO, replacement);
  // The label follows the same test as OnChange, which deletes the word when the field is empty.
  SetDlgItemText(IDC_CHANGE, CString(MAKEINTRESOURCE(replacement.IsEmpty() ? IDS_DELETE_BUTTON
                                                                           : IDS_CHANGE_BUTTON)));
  // With a double word it is the repetition that is wrong and not the word, so changing all,
  // ignoring all and adding it are turned off.
  const struct {
    int id;
    BOOL enabled;
  } buttons[] = {{IDC_CHANGE, !word.IsEmpty()},
                 {IDC_CHANGE_ALL, !replacement.IsEmpty() && !m_bDoubleWord},
                 {IDC_ADD_TO_DICTIONARY, !word.IsEmpty() && !m_bDoubleWord},
                 {IDC_IGNORE_ALL, !m_bDoubleWord},
                 {IDC_UNDO_CHANGE, !m_bUndoLocked && m_control.CanUndo()}};
  for (const auto& button : buttons) GetDlgItem(button.id)->EnableWindow(button.enabled);
}

// ---- What the person does ----------------------------------------------------------------------

void CSpellCheckDlg::OnChange() {
  // Set before the control is told, because OnReplaceWord reads it to know whether the page still
  // has to be changed.
  m_eLastAction = change;
  CString replacement;
  GetDlgItemText(IDC_CHANGE_TO, replacement);
  replacement.IsEmpty() ? m_control.Delete() : m_control.Change();
  m_control.Resume();
}

void CSpellCheckDlg::OnChangeAll() {
  m_eLastAction = changeAll;
  // The page is changed in one pass here, while the control still gives the current word.
  // OnReplaceWord then leaves the page alone.
  if (m_pPage) m_pPage->ReplaceAll(m_control.GetWord(), m_control.GetReplacement());
  m_control.ChangeAll();
  // It is not reset, so Undo stays off for the rest of the check, even for later single changes.
  m_bUndoLocked = TRUE;
  m_control.Resume();
}

void CSpellCheckDlg::OnIgnore() {
  // Moves the page's search behind this word. Otherwise the next report of the same word would
  // select this place again.
  if (m_pPage) m_pPage->SkipWord();
  m_control.Ignore();
  m_control.Resume();
}

void CSpellCheckDlg::OnIgnoreAll() {
  if (m_pPage) m_pPage->SkipWord();
  m_control.IgnoreAll();
  m_control.Resume();
}

void CSpellCheckDlg::OnAddToDictionary() {
  if (m_pPage) m_pPage->SkipWord();
  // The check goes on even if the word couldn't be stored; the person is only told.
  if (!m_control.AddWord(m_strUserDictionary, m_control.GetWord()))
    AppMessageBox(this, IDS_WORD_NOT_STORED, MB_OK | MB_ICONEXCLAMATION);
  m_control.Resume();
}

void CSpellCheckDlg::OnUndo() {
  m_eLastAction = undo;
  m_control.Undo();
  m_control.Resume();
}

// ---- Changes in the message --------------------------------------------------------------------

void CSpellCheckDlg::ReplaceInText(LONG position, const CString& before, const CString& now) {
  // The length is that of the old word: "teh" at 4 selects 4 to 7, whatever the length of its
  // replacement.
  m_pText->SetSel(position, position + before.GetLength());
  m_pText->SendMessage(EM_SCROLLCARET);
  m_pText->ReplaceSel(now, TRUE);
}

void CSpellCheckDlg::OnReplaceWord() {
  const CString word = m_control.GetWord(), replacement = m_control.GetReplacement();
  if (!m_pPage)
    ReplaceInText(m_control.GetPosition(), word, replacement);
  else if (m_eLastAction != changeAll)
    m_pPage->ReplaceWord(word, replacement);
}

void CSpellCheckDlg::OnDeleteWord(LONG position) {
  const CString word = m_control.GetWord();
  m_pPage ? m_pPage->ReplaceWord(word, CString()) : ReplaceInText(position, word, CString());
}

void CSpellCheckDlg::OnUndoChange() {
  if (m_pPage)
    m_pPage->UndoChange();
  else
    ReplaceInText(m_control.GetUndonePosition(), m_control.GetUndoneText(),
                  m_control.GetRestoredText());
}
