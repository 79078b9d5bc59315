// The text of an address field with the persons that its names stand for. What a person changes in
// it can be taken back.
#pragma once

#include <deque>

#include "suite/postview/address/marked_ranges.h"
#include "suite/skinframe/skinframe.h"

class CAddressEdit : public CRichEditCtrl {
 protected:
  enum EChange { noChange, letters, deletion, otherChange };
  class CSilence;  // the control's own changes of the selection aren't the person's

  CString GetText() const;
  TSpan GetSelection() const;
  void Select(TSpan span);
  void Select(int position) { Select({position, position}); }
  bool HasSelection() const { return !GetSelection().IsEmpty(); }

  const CMarkedRanges& GetRanges() const { return m_ranges; }
  void SetContent(const CString& text, const CMarkedRanges& ranges);
  void InsertAtCaret(const CString& text);  // behind it stands the caret
  void MarkPerson(TSpan span, const TAddress& address);
  // With what separates it from its neighbours.
  void InsertPerson(const TAddress& person);
  void DeleteSpan(TSpan span);
  // With the separator that would be left over.
  void DeletePersons(TSpan span);
  virtual void TextChanged() = 0;

  // Before each change by the person. Letters that follow each other go back together.
  void Remember(EChange change);
  void EndStep() { m_eLastChange = noChange; }

  // In place of the control's own, which knows no persons.
  LRESULT OnUndo(WPARAM, LPARAM) { return TakeBack(m_undo, m_redo); }
  LRESULT OnRedo(WPARAM, LPARAM) { return TakeBack(m_redo, m_undo); }
  LRESULT OnCanUndo(WPARAM, LPARAM) { return !m_undo.empty(); }
  LRESULT OnCanRedo(WPARAM, LPARAM) { return !m_redo.empty(); }
  DECLARE_MESSAGE_MAP()

  BOOL m_bBold = FALSE;  // shows known persons so

 private:
  struct TState {
    CString m_strText;
    CMarkedRanges m_ranges;
    TSpan m_selection;
  };
  void SetBold(BOOL bold);
  void ShowRangesBold();
  TState GetState() const { return {GetText(), m_ranges, GetSelection()}; }
  LRESULT TakeBack(std::deque<TState>& from, std::deque<TState>& to);

  CMarkedRanges m_ranges;
  std::deque<TState> m_undo;
  std::deque<TState> m_redo;
  EChange m_eLastChange = noChange;
};

class CAddressEdit::CSilence {
 public:
  explicit CSilence(CAddressEdit& field)
      : m_field(field), m_dwMask(static_cast<DWORD>(field.GetEventMask())) {
    m_field.SetEventMask(m_dwMask & ~DWORD{ENM_SELCHANGE});
  }
  ~CSilence() { m_field.SetEventMask(m_dwMask); }
  CSilence(const CSilence&) = delete;
  CSilence& operator=(const CSilence&) = delete;

 private:
  CAddressEdit& m_field;
  const DWORD m_dwMask;
};
