// What a rule asks of a message.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

// Declared ahead because MessageMeetsCondition takes it by reference, so this header needs no
// definition of it.
class CFilteredMessage;

enum EFilterType : DWORD {
  filterUserTest = 0,
  filterStandardJunkTest = 1,    // a stranger writes, and not to one of the person's own addresses
  filterAggressiveJunkTest = 2,  // a stranger writes
};
// Counted from 1, so EFilterField{}, the 0 that junkRule passes for a junk test, is none of these.
enum EFilterField : DWORD {
  filterSender = 1,
  filterRecipients = 2,  // To and Cc
  filterSubject = 3,
  filterBody = 4,
  filterHeaders = 5,
};
enum EFilterComparison : DWORD {
  filterContains = 1,
  filterDoesNotContain = 2,
  filterIsInAddressBook = 3,
  filterIsNotInAddressBook = 4,
};

// A plain value: CFilterRule keeps its conditions by copy and hands out copies, so a changed
// condition has to be added to the rule again.
class EXPORTED CFilterCondition {
 public:
  CFilterCondition() = default;
  CFilterCondition(EFilterType type, EFilterField field, EFilterComparison comparison, CString text)
      : m_eType(type), m_eField(field), m_eComparison(comparison), m_strText(text) {}
  CFilterCondition(const CFilterCondition&) = default;
  CFilterCondition& operator=(const CFilterCondition&) = default;
  virtual ~CFilterCondition() = default;

  // 0 when the record can't be read; CFilterRule::Load then gives up the whole rule.
  int Load(HANDLE file);
  [[nodiscard]] int Save(HANDLE file) const;

  EFilterType GetType() const { return m_eType; }
  void SetType(EFilterType type) { m_eType = type; }
  EFilterField GetField() const { return m_eField; }
  void SetField(EFilterField field) { m_eField = field; }
  EFilterComparison GetComparison() const { return m_eComparison; }
  void SetComparison(EFilterComparison comparison) { m_eComparison = comparison; }
  CString GetText() const { return m_strText; }
  void SetText(const char* text) { m_strText = text; }

  // The message isn't const because it prepares its searchable body and headers at the first
  // question and keeps them.
  int MessageMeetsCondition(CFilteredMessage& message) const;

 private:
  bool MeetsUserTest(CFilteredMessage& message) const;
  bool MatchesText(bool contains) const;

  // These defaults are also what CFilterRule::GetNextCondition returns for a null position.
  EFilterType m_eType = filterUserTest;
  EFilterField m_eField = filterSender;
  EFilterComparison m_eComparison = filterContains;
  CString m_strText;
};
