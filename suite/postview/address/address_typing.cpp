/*
 * Turns letters, Backspace, Delete and arrow steps into changes of text and selection, with a
 * marked person treated as one piece. A letter replaces the selection, then looks for a name to
 * complete; the suggested rest stands selected, so that the next letter overwrites it and a
 * delimiter accepts it. Deleting and moving work out a plain span first and let the marked ranges
 * widen or narrow it. Remember comes before the text is touched.
 */
#include "suite/postview/address/address_typing.h"

#include "suite/postview/address/address_format.h"
#include "suite/postview/address/name_resolution.h"

BEGIN_MESSAGE_MAP(CAddressTyping, CAddressEdit)
ON_NOTIFY_REFLECT(EN_SELCHANGE, &CAddressTyping::OnSelectionChanged)
END_MESSAGE_MAP()

// ---- Letters -----------------------------------------------------------------------------------

void CAddressTyping::TypeCharacter(char character) {
  if (m_bCompletionPending && isAddressDelimiter(character)) return AcceptCompletion();
  // While add gives back nothing, the selection must stay, as there is nothing yet to replace it
  // with.
  const std::string letter = m_typed.add(character);
  if (letter.empty()) return;
  Remember(letters);
  DeleteSpan(GetSelection());
  InsertAtCaret(CString(letter));
  AutoComplete();
  TextChanged();
}

// Completes only where nothing but spaces stands between the caret and the next delimiter or the
// end of the text. With "an" typed into an empty field and "Anna Berg" as the first match, "na
// Berg" goes in at 2 and {2, 9} is selected; the typed letters keep their case.
void CAddressTyping::AutoComplete() {
  const TSpan selection = GetSelection();
  const CString text = GetText();
  int next = selection.m_nEnd;
  while (next < text.GetLength() && text[next] == ' ') ++next;
  if (next < text.GetLength() && !isAddressDelimiter(text[next])) return;
  int start = selection.m_nStart;
  while (start > 0 && !isAddressDelimiter(text[start - 1])) --start;
  while (start < selection.m_nStart && text[start] == ' ') ++start;
  const CString piece = text.Mid(start, selection.m_nStart - start);
  CString name, address;
  if (piece.IsEmpty() || !FindFirstPrefixMatch(piece, name, address)) return;
  const CString rest = name.Mid(piece.GetLength());
  if (rest.IsEmpty()) return;
  InsertAtCaret(rest);
  Select({selection.m_nStart, selection.m_nStart + rest.GetLength()});
  m_bCompletionPending = TRUE;
  // The selection counts as grown to the right, so Shift with Left shortens it from its end.
  m_eShiftDirection = right;
}

void CAddressTyping::AcceptCompletion() {
  Remember(letters);
  // The suggested rest stays, and "; " goes behind it in place of the typed delimiter.
  Select(GetSelection().m_nEnd);
  InsertAtCaret("; ");
  EndCompletion();
  EndStep();
  TextChanged();
}

// ---- Other keys --------------------------------------------------------------------------------

int CAddressTyping::GetPlaceBefore(int place) const {
  return static_cast<int>(
      platform::previousCharacter(GetText().view(), static_cast<std::size_t>(place)));
}
int CAddressTyping::GetPlaceBehind(int place) const {
  return static_cast<int>(
      platform::nextCharacter(GetText().view(), static_cast<std::size_t>(place)));
}

// Where a key leads: a letter on, with Ctrl a word.
int CAddressTyping::GetStep(int position, Direction direction) {
  if (GetKeyState(VK_CONTROL) >= 0)
    return direction == left ? GetPlaceBefore(position) : GetPlaceBehind(position);
  return static_cast<int>(SendMessage(
      EM_FINDWORDBREAK, direction == left ? WB_MOVEWORDLEFT : WB_MOVEWORDRIGHT, position));
}

void CAddressTyping::OnBackspace() {
  const TSpan selection = GetSelection();
  Delete(selection.IsEmpty() ? TSpan{GetStep(selection.m_nStart, left), selection.m_nStart}
                             : selection);
}

void CAddressTyping::OnDelete() {
  const TSpan selection = GetSelection();
  Delete(selection.IsEmpty() ? TSpan{selection.m_nStart, GetStep(selection.m_nStart, right)}
                             : selection);
}

// A letter alone leaves the separators as they are: the person may go on writing there.
void CAddressTyping::Delete(TSpan span) {
  EndCompletion();
  if (span.IsEmpty()) return;
  const TSpan whole = GetRanges().Expand(span);
  // With a person at {0, 4} and the caret at 4, Backspace asks for {3, 4}, which Expand makes {0,
  // 4}: no letter. A name of one letter is not widened by Expand, so FindExactly has to recognize
  // it.
  const BOOL isLetter = !HasSelection() && whole == span && !GetRanges().FindExactly(whole);
  Remember(isLetter ? deletion : otherChange);
  isLetter ? DeleteSpan(span) : DeletePersons(whole);
}

void CAddressTyping::MoveBy(Direction direction, BOOL extends) {
  if (!extends) return Move(direction);
  const int target = GetStep(GetMovingEnd(direction), direction);
  // Extend takes one letter or one person at a time, so a word needs several rounds. The limits 0
  // and text length end the loop where Extend can go no farther.
  do Extend(direction);
  while (direction == left ? GetMovingEnd(left) > std::max(target, 0)
                           : GetMovingEnd(right) < std::min(target, GetTextLength()));
}

void CAddressTyping::Move(Direction direction) {
  EndCompletion();
  const TSpan selection = GetSelection();
  if (!selection.IsEmpty()) {
    Select(direction == left ? selection.m_nStart : selection.m_nEnd);
  } else if (direction == left) {
    if (selection.m_nStart > 0)
      Select(GetRanges().Expand({GetStep(selection.m_nStart, left), selection.m_nStart}).m_nStart);
  } else {
    Select(GetRanges().Expand({selection.m_nStart, GetStep(selection.m_nStart, right)}).m_nEnd);
  }
}

// The end of the selection that Shift moves.
int CAddressTyping::GetMovingEnd(Direction direction) const {
  const TSpan selection = GetSelection();
  const Direction grown = m_eShiftDirection == none ? direction : m_eShiftDirection;
  return grown == left ? selection.m_nStart : selection.m_nEnd;
}

void CAddressTyping::Extend(Direction direction) {
  EndCompletion();
  TSpan span = GetSelection();
  if (m_eShiftDirection == none) m_eShiftDirection = direction;
  if (m_eShiftDirection == direction) {
    if (direction == left) {
      if (span.m_nStart == 0) return;
      span.m_nStart = GetPlaceBefore(span.m_nStart);
    } else {
      if (span.m_nEnd >= GetTextLength()) return;
      span.m_nEnd = GetPlaceBehind(span.m_nEnd);
    }
    return Select(GetRanges().Expand(span));
  }
  if (span.IsEmpty()) return;
  if (direction == left)
    span.m_nEnd = GetPlaceBefore(span.m_nEnd);
  else
    span.m_nStart = GetPlaceBehind(span.m_nStart);
  // A person is dropped whole: with {0, 12} selected and a person at {6, 12}, a step left gives
  // {0, 11} and then {0, 6}.
  span = GetRanges().Shrink(span);
  if (span.IsEmpty()) m_eShiftDirection = none;
  Select(span);
}

void CAddressTyping::OnSelectionChanged(NMHDR*, LRESULT* result) {
  *result = 1;
  EndCompletion();
  EndStep();
  m_eShiftDirection = none;
  const TSpan selection = GetSelection(), whole = GetRanges().Expand(selection);
  // A caret at 2 within a person at {0, 4} becomes the selection {0, 4}. Expand leaves that as it
  // is, so another notification wouldn't select again.
  if (!(whole == selection)) Select(whole);
}
