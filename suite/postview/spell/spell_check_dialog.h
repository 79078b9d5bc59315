// Walks the person through the words of a message that may be wrong.
#pragma once

#include "suite/postview/spell/spell_check_source.h"
#include "suite/postview/spell/spelling_control.h"
#include "suite/skinframe/skinframe.h"

// A modal check of one message, which is either a page or a series of text fields. The caller
// passes a source that hands these out and, once the dialog has closed, asks whether problems were
// found and whether there was a dictionary.
class CSpellCheckDlg : public CEDialog {
 public:
  CSpellCheckDlg(CSpellCheckSource& source, CWnd* parent);

  bool HasFoundProblems() const { return m_bProblemsFound; }
  bool HasDictionary() const { return m_bHasDictionary; }

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;
  // Enter works like the Change button and doesn't close the dialog.
  void OnOK() override { OnChange(); }

  // --- What the control tells
  void OnUnknownWord() { ShowProblem(SPELL_UNKNOWN_WORD); }
  void OnDigits() { ShowProblem(SPELL_WORD_WITH_DIGITS); }
  void OnMixedCase() { ShowProblem(SPELL_MIXED_CASE); }
  void OnDoubleWord() { ShowProblem(SPELL_DOUBLE_WORD); }
  void OnCapitals() { ShowProblem(SPELL_CAPITALS); }
  void OnConsiderChanging() { ShowProblem(SPELL_CONSIDER_CHANGING); }
  void OnEndOfText();
  void OnUndoChange();
  void OnReplaceWord();
  void OnDeleteWord(LONG position);

  // --- What the person does
  void OnReplacementEdited();
  void OnSuggestionSelected();
  void OnSuggestionTaken();
  void OnChange();
  void OnChangeAll();
  void OnIgnore();
  void OnIgnoreAll();
  void OnAddToDictionary();
  void OnUndo();
  LRESULT OnSkipWord(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()

 private:
  // Only changeAll makes a difference: OnReplaceWord then leaves a page untouched.
  enum LastAction { change = 0, changeAll = 1, undo = 3 };

  void StartText(const CString& text);
  void ShowProblem(SpellingEvent kind);
  // False when the word isn't found or follows a slash; ShowProblem then skips it.
  bool LocateWord(SpellingEvent kind);
  void FillSuggestions();
  void SetReplacement(const CString& text);
  void RefreshButtons();
  void ReplaceInText(LONG position, const CString& before, const CString& now);

  CWSpell m_control;
  // Held by reference, so the source must outlive the dialog.
  CSpellCheckSource& m_source;
  CSpellCheckPage* m_pPage = nullptr;  // null for a text
  CRichEditCtrl* m_pText = nullptr;    // null for a page
  // Both the first of the control's word lists and the file that Add writes to.
  const CString m_strUserDictionary;
  LastAction m_eLastAction = change;
  BOOL m_bDoubleWord = FALSE;
  BOOL m_bProblemsFound = FALSE;
  BOOL m_bUndoLocked = FALSE;  // changes everywhere can't be taken back
  // Holds until a start fails, and stays FALSE from then on.
  BOOL m_bHasDictionary = TRUE;
};
