/*
 * Keeps the text of a rich edit control and the ranges of the persons in it in step: whatever is
 * inserted or deleted here is also reported to m_ranges. Undo works on whole snapshots of text,
 * ranges and selection, which TakeBack moves between two stacks. The editing methods take no
 * snapshot themselves, so a caller whose step should be undoable calls Remember first.
 */
#include "suite/postview/address/address_edit.h"

#include "suite/postview/address/address_format.h"

BEGIN_MESSAGE_MAP(CAddressEdit, CRichEditCtrl)
ON_MESSAGE(WM_UNDO, &CAddressEdit::OnUndo)
ON_MESSAGE(EM_UNDO, &CAddressEdit::OnUndo)
ON_MESSAGE(EM_REDO, &CAddressEdit::OnRedo)
ON_MESSAGE(EM_CANUNDO, &CAddressEdit::OnCanUndo)
ON_MESSAGE(EM_CANREDO, &CAddressEdit::OnCanRedo)
END_MESSAGE_MAP()

CString CAddressEdit::GetText() const {
  CString text;
  GetWindowText(text);
  return text;
}

TSpan CAddressEdit::GetSelection() const {
  LONG start = 0, end = 0;
  GetSel(start, end);
  return {static_cast<int>(start), static_cast<int>(end)};
}

void CAddressEdit::Select(TSpan span) {
  const CSilence silence(*this);
  SetSel(span.m_nStart, span.m_nEnd);
}

void CAddressEdit::SetBold(BOOL bold) {
  CHARFORMAT format{};
  format.dwMask = CFM_BOLD;
  format.dwEffects = bold ? CFE_BOLD : 0;
  SetSelectionCharFormat(format);
}

// Each change lays out the whole text anew, so that persons with nothing but "; " between them are
// changed together.
void CAddressEdit::ShowRangesBold() {
  if (!m_bBold) return;
  const TSpan before = GetSelection();
  const auto& ranges = m_ranges.GetAll();
  for (std::size_t i = 0; i < ranges.size(); ++i) {
    // Ranges 0-3 and 5-9 lie 2 apart and become one bold run 0-9, its separator included.
    const int start = ranges[i].m_nStart;
    while (i + 1 < ranges.size() && ranges[i + 1].m_nStart - ranges[i].m_nEnd <= 2) ++i;
    Select({start, ranges[i].m_nEnd});
    SetBold(TRUE);
  }
  Select(before);
}

void CAddressEdit::SetContent(const CString& text, const CMarkedRanges& ranges) {
  const CSilence silence(*this);
  m_ranges = ranges;
  SetSel(0, -1);
  ReplaceSel("");
  // With the text gone this sets the format at the caret; otherwise the new text could take on the
  // bold of the old.
  SetBold(FALSE);
  ReplaceSel(text);
  ShowRangesBold();
}

void CAddressEdit::InsertAtCaret(const CString& text) {
  // Expects an empty selection: ReplaceSel would overwrite a selected part, but m_ranges hears
  // only of the insertion.
  const int place = GetSelection().m_nStart;
  {
    const CSilence silence(*this);
    SetBold(FALSE);
    ReplaceSel(text);
  }
  m_ranges.TextInserted(place, text.GetLength());
  Select(place + text.GetLength());
}

void CAddressEdit::MarkPerson(TSpan span, const TAddress& address) {
  m_ranges.Add({span.m_nStart, span.m_nEnd, address});
  if (!m_bBold) return;
  const TSpan before = GetSelection();
  Select(span);
  SetBold(TRUE);
  Select(before);
}

void CAddressEdit::InsertPerson(const TAddress& person) {
  const CString text = GetText();
  const int place = GetSelection().m_nStart;
  const CString before = text.Left(place).TrimRight(' '), after = text.Mid(place).TrimLeft(' ');
  // Behind "ann" goes "; ", behind "ann;" only a blank, and behind "ann; " nothing, because there
  // the trimmed text is shorter than place.
  if (!before.IsEmpty() && !isAddressDelimiter(before[before.GetLength() - 1]))
    InsertAtCaret("; ");
  else if (!before.IsEmpty() && before.GetLength() == place)
    InsertAtCaret(" ");
  // Read again, since a separator may have moved the caret.
  const int start = GetSelection().m_nStart;
  InsertAtCaret(getTrueText(person));
  const TSpan span{start, GetSelection().m_nStart};
  if (!person.m_strAddress.IsEmpty() && !person.m_strDisplayName.IsEmpty())
    MarkPerson(span, person);
  if (!after.IsEmpty() && !isAddressDelimiter(after[0])) InsertAtCaret("; ");
}

void CAddressEdit::DeleteSpan(TSpan span) {
  if (span.IsEmpty()) return;
  {
    const CSilence silence(*this);
    SetSel(span.m_nStart, span.m_nEnd);
    ReplaceSel("");
  }
  m_ranges.TextDeleted(span);
  Select(span.m_nStart);
  TextChanged();
}

void CAddressEdit::DeletePersons(TSpan span) {
  const CString text = GetText();
  const CString before = text.Left(span.m_nStart).TrimRight(' ');
  // At the start of the text or behind a delimiter, the delimiter that follows would be left over.
  // Taking 5-8 out of "ann; bob; carl" therefore removes 5-10 and leaves "ann; carl".
  const BOOL isFirst = before.IsEmpty() || isAddressDelimiter(before[before.GetLength() - 1]);
  int end = span.m_nEnd;
  while (end < text.GetLength() && text[end] == ' ') ++end;
  if (isFirst && end < text.GetLength() && isAddressDelimiter(text[end])) {
    span.m_nEnd = end + 1;
    while (span.m_nEnd < text.GetLength() && text[span.m_nEnd] == ' ') ++span.m_nEnd;
  }
  DeleteSpan(span);
}

// ---- Undo --------------------------------------------------------------------------------------

void CAddressEdit::Remember(EChange change) {
  constexpr std::size_t most = 100;
  // Typing "bob" stores one snapshot, from before the "b". A change of another kind, or EndStep in
  // between, starts a new one; otherChange gets its own each time.
  const BOOL goesOn = change != otherChange && change == m_eLastChange;
  m_eLastChange = change;
  m_redo.clear();
  if (goesOn) return;
  m_undo.push_back(GetState());
  if (m_undo.size() > most) m_undo.pop_front();
}

LRESULT CAddressEdit::TakeBack(std::deque<TState>& from, std::deque<TState>& to) {
  if (from.empty()) return FALSE;
  to.push_back(GetState());
  const TState state = std::move(from.back());
  from.pop_back();
  SetContent(state.m_strText, state.m_ranges);
  Select(state.m_selection);
  // The next letter has to store a new snapshot, as the one of its run may just have been used up.
  EndStep();
  TextChanged();
  return TRUE;
}
