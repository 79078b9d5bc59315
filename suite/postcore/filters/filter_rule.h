// One rule for received mail: its conditions and its action.
#pragma once

#include <optional>
#include <vector>

#include "suite/postcore/filters/filter_action.h"
#include "suite/postcore/filters/filter_condition.h"

// The numbers are for memory; Save writes the states as ' ', 'X' and 'I'.
enum EFilterRuleState : DWORD {
  ruleOff = 0,
  ruleOn = 1,
  // Set by DisableRulesFor. ApplyRule skips such a rule like one that is off, but the file keeps
  // the two apart.
  ruleInvalid = 2,  // its folder is gone
};

class EXPORTED CFilterRule {
 public:
  int Load(HANDLE file);
  [[nodiscard]] int Save(HANDLE file) const;

  BOOL MayBeEdited() const { return m_bMayBeEdited; }
  void SetMayBeEdited(BOOL may) { m_bMayBeEdited = may; }
  BOOL MayBeDeleted() const { return m_bMayBeDeleted; }
  void SetMayBeDeleted(BOOL may) { m_bMayBeDeleted = may; }
  CString GetRuleName() const { return m_strRuleName; }
  void SetRuleName(CString name) { m_strRuleName = name; }
  EFilterRuleState GetState() const { return m_eState; }
  void SetState(EFilterRuleState state) { m_eState = state; }
  BOOL AllConditionsMustBeTrue() const { return m_bAllConditionsMustBeTrue; }
  void SetAllConditionsMustBeTrue(BOOL all) { m_bAllConditionsMustBeTrue = all; }
  BOOL StopIfActionTaken() const { return m_bStopIfActionTaken; }
  void SetStopIfActionTaken(BOOL stop) { m_bStopIfActionTaken = stop; }

  // Null when there are no conditions. GetNextCondition moves the position on and leaves it null
  // behind the last one, which ends the usual loop.
  POSITION GetFirstConditionPosition() const { return m_lstConditions.GetHeadPosition(); }
  CFilterCondition GetNextCondition(POSITION& position) const;  // an empty one without a position
  void AddCondition(const CFilterCondition& condition) { m_lstConditions.AddTail(condition); }
  void RemoveAllConditions() { m_lstConditions.RemoveAll(); }
  // A copy, and a default action as long as none was set or loaded; changes to it need SetAction
  // to reach the rule.
  CFilterAction GetAction() const { return m_action.value_or(CFilterAction()); }
  void SetAction(const CFilterAction& action) { m_action = action; }

  // `stop` becomes 1 when no further rule is to be asked, `newFolder` the folder where the message
  // lies then.
  void ApplyRule(CFilteredMessage& message, int& stop, DWORD& newFolder) const;

 private:
  bool MessageMeetsConditions(CFilteredMessage& message) const;

  // A new rule is on and wants all conditions met, so until it gets a condition it applies to
  // whatever message it is given.
  BOOL m_bMayBeEdited = TRUE;
  BOOL m_bMayBeDeleted = TRUE;
  CString m_strRuleName;
  EFilterRuleState m_eState = ruleOn;
  BOOL m_bAllConditionsMustBeTrue = TRUE;
  BOOL m_bStopIfActionTaken = TRUE;
  CList<CFilterCondition, const CFilterCondition&> m_lstConditions;
  // Empty until SetAction or a successful Load.
  std::optional<CFilterAction> m_action;
};
