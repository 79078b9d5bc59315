/*
 * Follows the checker through a page by means of text ranges. LocateWord searches from m_pSearch
 * and keeps the hit in m_pWord, and skipping or replacing that word moves m_pSearch behind it.
 * ReplaceWord first saves the old search place, so that UndoChange can return to it. The checker
 * reports words in order, so the search place has to keep step with it.
 */
#include "suite/postview/spell/spell_check_page.h"

#include "suite/postcore/text/text_conversion.h"

namespace {

constexpr LONG everything = 9999999, wholeWord = findWholeWords | findMatchCase;

}  // namespace

CSpellCheckPage::CSpellCheckPage(IHTMLDocument2* page) : m_pPage(page), m_pSearch(GetBody()) {}

CComPtr<IHTMLTxtRange> CSpellCheckPage::GetBody() const {
  CComPtr<IHTMLElement> element;
  CComPtr<IHTMLTxtRange> range;
  if (m_pPage && SUCCEEDED(m_pPage->get_body(&element)))
    if (const CComQIPtr<IHTMLBodyElement> body(element); body) body->createTextRange(&range);
  return range;
}

CComPtr<IHTMLTxtRange> CSpellCheckPage::CopyOf(IHTMLTxtRange* range) {
  CComPtr<IHTMLTxtRange> copy;
  if (range) range->duplicate(&copy);
  return copy;
}

CString CSpellCheckPage::GetText() const {
  constexpr int anyWidth = 0;
  CComPtr<IHTMLElement> body;
  CComBSTR html;
  if (m_pPage && SUCCEEDED(m_pPage->get_body(&body)) && body) body->get_outerHTML(&html);
  return HTMLToText(CString(html.text()), anyWidth);
}

bool CSpellCheckPage::Find(IHTMLTxtRange* range, const CString& word) {
  VARIANT_BOOL found = VARIANT_FALSE;
  range->findText(CComBSTR(word), everything, wholeWord, &found);
  return found != VARIANT_FALSE;
}

CString CSpellCheckPage::GetTextBefore(IHTMLTxtRange* range, int count) {
  const CComPtr<IHTMLTxtRange> before = CopyOf(range);
  LONG moved = 0;
  CComBSTR text;
  if (!before) return CString();
  before->collapse(VARIANT_TRUE);
  // After the collapse the range is empty at the word's start; moving its start back leaves up to
  // count characters before the word.
  before->moveStart(CComBSTR("character"), -count, &moved);
  before->get_text(&text);
  return CString(text.text());
}

bool CSpellCheckPage::LocateWord(const CString& word, BOOL repeated) {
  const CComPtr<IHTMLTxtRange> changed = std::exchange(m_pChanged, {});
  // A correction can itself create a repetition: "the teh" becomes "the the". The second word then
  // lies before m_pSearch, so the search begins where it stood before that change.
  const CComPtr<IHTMLTxtRange> found = CopyOf(repeated && changed ? changed : m_pSearch);
  while (found && Find(found, word)) {
    // Three more characters leave room for blanks. Before the last word of "in the  the" this
    // reads " the  ", which is trimmed and cut to "the" and so counts as a repetition.
    CString before = GetTextBefore(found, word.GetLength() + 3);
    const bool isAddress = before.Right(1) == "/";
    before.Replace("\u00A0", " ");
    before = before.TrimRight(" \t\r\n").Right(word.GetLength());
    if (!isAddress && (!repeated || before.CompareNoCase(word) == 0)) {
      m_pWord = found;
      found->select();
      found->scrollIntoView(VARIANT_TRUE);
      return true;
    }
    found->collapse(VARIANT_FALSE);
  }
  return false;
}

void CSpellCheckPage::SkipWord() {
  if (!m_pWord) return;
  m_pSearch = CopyOf(m_pWord);
  m_pSearch->collapse(VARIANT_FALSE);
}

void CSpellCheckPage::ReplaceWord(const CString& word, const CString& replacement) {
  // ReplaceAll has already dealt with such a word.
  if (!m_pWord || m_changedEverywhere.contains(word)) return;
  m_before.push_back(CopyOf(m_pSearch));
  m_pChanged = m_before.back();
  SkipWord();
  // One of the blanks around it goes with the word.
  LONG moved = 0;
  // Deleting the second word of "the the end" with the blank before it leaves "the end" with a
  // single blank.
  if (replacement.IsEmpty() && GetTextBefore(m_pWord, 1) == " ")
    m_pWord->moveStart(CComBSTR("character"), -1, &moved);
  m_pWord->put_text(CComBSTR(replacement));
  m_pWord.Release();
}

void CSpellCheckPage::ReplaceAll(const CString& word, const CString& replacement) {
  m_changedEverywhere.insert(word);
  const CComPtr<IHTMLTxtRange> place = CopyOf(m_pWord ? m_pWord : m_pSearch);
  // Back to the start of the found word, so that it is replaced too.
  if (m_pWord) place->collapse(VARIANT_TRUE);
  m_pChanged = CopyOf(m_pSearch);
  SkipWord();
  while (place && Find(place, word)) {
    const CComPtr<IHTMLTxtRange> next = CopyOf(place);
    // Marks the place behind the old word. The search goes on from there and never enters the
    // replacement; otherwise changing "a" to "a a" would find new matches without end.
    next->collapse(VARIANT_FALSE);
    place->put_text(CComBSTR(replacement));
    place->setEndPoint(CComBSTR("StartToStart"), next);
    place->collapse(VARIANT_TRUE);
  }
  m_pWord.Release();
}

void CSpellCheckPage::UndoChange() {
  if (m_before.empty()) return;
  VARIANT_BOOL done = VARIANT_FALSE;
  m_pPage->execCommand(CComBSTR("Undo"), VARIANT_FALSE, CComVariant(), &done);
  // The search returns to where it stood before the change, so the restored word can be found
  // again.
  m_pSearch = m_before.back();
  m_before.pop_back();
}

void CSpellCheckPage::ClearSelection() {
  CComPtr<IHTMLSelectionObject> selection;
  if (m_pPage && SUCCEEDED(m_pPage->get_selection(&selection)) && selection) selection->empty();
}
