// What a person types into an address field: known names complete themselves, and the keys go over
// a person as over one letter.
#pragma once

#include "platform/kernel/characters.h"
#include "suite/postview/address/address_edit.h"

class CAddressTyping : public CAddressEdit {
 protected:
  enum Direction { none, left, right };

  void TypeCharacter(char character);
  void AutoComplete();
  void AcceptCompletion();
  void EndCompletion() { m_bCompletionPending = FALSE; }
  bool IsCompletionPending() const { return m_bCompletionPending; }

  void OnBackspace();
  void OnDelete();
  void Delete(TSpan span);
  // With Ctrl by a word. `extends`: the selection, else the caret moves.
  void MoveBy(Direction direction, BOOL extends);

  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  // By whole letters.
  int GetPlaceBefore(int place) const;
  int GetPlaceBehind(int place) const;
  int GetStep(int position, Direction direction);
  int GetMovingEnd(Direction direction) const;
  void Move(Direction direction);
  void Extend(Direction direction);

  Direction m_eShiftDirection = none;  // in which Shift extends the selection
  BOOL m_bCompletionPending = FALSE;   // what was completed is selected
  platform::TypedBytes m_typed;
};
