/*
 * Reads and writes one rule of the file of rules, and tries a rule on a message. In the file a
 * rule is a fixed record, then its action, then its conditions with a marker character before each
 * and a closing one behind them, so Load and Save have to keep the same order. ApplyRule asks the
 * state first, then the conditions, and then lets the action work.
 */
#include "suite/postcore/filters/filter_rule.h"

#include "suite/postcore/filters/filter_fields.h"
#include "suite/postcore/filters/filtered_message.h"
#include "suite/postcore/resource.h"

namespace {

constexpr char yes = 'X';
constexpr char itemFollows = ' ';
// The same letter as `yes`, but the two can't be confused, as a marker is read at a place of its
// own.
constexpr char endOfItems = 'X';

// Goes to the file byte for byte, so the order and size of the members are the file format: 64 for
// the name and five marks make 69.
struct [[gnu::packed]] TRuleFields {
  char m_name[64];
  char m_state;
  char m_allConditions;
  char m_stop;
  char m_mayBeEdited;
  char m_mayBeDeleted;
};
static_assert(sizeof(TRuleFields) == 69);

char markFor(BOOL value) { return value ? yes : ' '; }

// Earlier versions called the built-in rules otherwise.
CString presentName(const CString& name) {
  static constexpr std::pair<UINT, UINT> renamed[] = {
      {IDS_OLD_STANDARD_JUNK_RULE, IDS_STANDARD_JUNK_RULE},
      {IDS_OLD_AGGRESSIVE_JUNK_RULE, IDS_AGGRESSIVE_JUNK_RULE}};
  for (const auto& [old, present] : renamed)
    if (name == CString(MAKEINTRESOURCE(old))) return CString(MAKEINTRESOURCE(present));
  return name;
}

}  // namespace

// Everything is read into local variables first, so a rule keeps its old contents when the file
// breaks off halfway.
int CFilterRule::Load(HANDLE file) {
  TRuleFields fields;
  CFilterAction action;
  char marker = 0;
  if (!readRecord(file, fields) || !action.Load(file) || !readRecord(file, marker)) return 0;
  CList<CFilterCondition, const CFilterCondition&> conditions;
  // The marker read last decides: without conditions the first one is already 'X' and the loop
  // doesn't run.
  while (marker != endOfItems) {
    CFilterCondition condition;
    if (!condition.Load(file) || !readRecord(file, marker)) return 0;
    conditions.AddTail(condition);
  }
  m_strRuleName = presentName(textOfField(fields.m_name));
  // A mark that is neither 'X' nor 'I' reads as off, so an unknown one doesn't switch a rule on.
  m_eState = fields.m_state == yes ? ruleOn : fields.m_state == 'I' ? ruleInvalid : ruleOff;
  m_bAllConditionsMustBeTrue = fields.m_allConditions == yes;
  m_bStopIfActionTaken = fields.m_stop == yes;
  m_bMayBeEdited = fields.m_mayBeEdited == yes;
  m_bMayBeDeleted = fields.m_mayBeDeleted == yes;
  m_action = action;
  m_lstConditions = conditions;
  return 1;
}

int CFilterRule::Save(HANDLE file) const {
  TRuleFields fields{"",
                     m_eState == ruleOn    ? yes
                     : m_eState == ruleOff ? ' '
                                           : 'I',
                     markFor(m_bAllConditionsMustBeTrue),
                     markFor(m_bStopIfActionTaken),
                     markFor(m_bMayBeEdited),
                     markFor(m_bMayBeDeleted)};
  fillField(fields.m_name, m_strRuleName);
  if (!writeRecord(file, fields) || !GetAction().Save(file)) return 0;
  for (POSITION position = GetFirstConditionPosition(); position;)
    if (!writeRecord(file, itemFollows) || !GetNextCondition(position).Save(file)) return 0;
  return writeRecord(file, endOfItems);
}

CFilterCondition CFilterRule::GetNextCondition(POSITION& position) const {
  return position ? m_lstConditions.GetNext(position) : CFilterCondition();
}

bool CFilterRule::MessageMeetsConditions(CFilteredMessage& message) const {
  for (POSITION position = GetFirstConditionPosition(); position;) {
    const bool isMet = GetNextCondition(position).MessageMeetsCondition(message);
    // Stops at the first condition that decides: an unmet one when all must be true, a met one
    // when one is enough.
    if ((isMet == 0) == (m_bAllConditionsMustBeTrue != 0)) return isMet;
  }
  // No condition decided. With "all" that means every one was met, with "any" that none was; a
  // rule without conditions therefore applies under "all" and doesn't under "any".
  return m_bAllConditionsMustBeTrue;
}

void CFilterRule::ApplyRule(CFilteredMessage& message, int& stop, DWORD& newFolder) const {
  const CMessageInfo& info = message.GetInfo();
  newFolder = info.m_dwFolderID;
  // `stop` keeps its value here, so ApplyRules goes on to the next rule.
  if (m_eState != ruleOn || !MessageMeetsConditions(message)) return;
  GetAction().Do(info.m_dwFolderID, info.m_dwMessageID, message.GetEngine(), newFolder);
  stop = m_bStopIfActionTaken;
}
