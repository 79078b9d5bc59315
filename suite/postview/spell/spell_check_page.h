// The place of a spelling check in a message that is written as a page. The checker only knows the
// words in their order; here they are found, shown and replaced.
#pragma once

#include <set>
#include <vector>

#include "platform/html/html.h"

class CSpellCheckPage {
 public:
  explicit CSpellCheckPage(IHTMLDocument2* page);

  CString GetText() const;  // with ">" before what is quoted

  // Selects the next occurrence; of a repeated word the second one. False: there is none.
  bool LocateWord(const CString& word, BOOL repeated);
  void SkipWord();  // the search goes on behind it
  void ReplaceWord(const CString& word, const CString& replacement);
  void ReplaceAll(const CString& word, const CString& replacement);  // from there on
  void UndoChange();
  void ClearSelection();

 private:
  CComPtr<IHTMLTxtRange> GetBody() const;
  static CComPtr<IHTMLTxtRange> CopyOf(IHTMLTxtRange* range);
  static bool Find(IHTMLTxtRange* range, const CString& word);
  static CString GetTextBefore(IHTMLTxtRange* range, int count);

  const CComPtr<IHTMLDocument2> m_pPage;
  CComPtr<IHTMLTxtRange> m_pSearch;  // begins where the search goes on
  CComPtr<IHTMLTxtRange> m_pWord;    // the one that was found
  // Before the word that was changed last, which may repeat another one now.
  CComPtr<IHTMLTxtRange> m_pChanged;
  std::set<CString> m_changedEverywhere;
  std::vector<CComPtr<IHTMLTxtRange>> m_before;  // where the search was before each change
};
