/*
 * Shows filter rules as list rows and changes private copies of them. The index in m_rules is the
 * row number, so adding, deleting and moving must change the vector and the control together. Fill
 * has to run once before the rest, and CommitRules hands the result back. Clicks and keys either
 * switch a rule here or post a message to the parent, which does the editing, adding and deleting.
 */
#include "suite/postview/filters/filter_rule_list_ctrl.h"

#include "suite/basekit/tips.h"
#include "suite/postview/widgets/picture_ids.h"

BEGIN_MESSAGE_MAP(CFilterRuleListCtrl, CListCtrl)
ON_NOTIFY_REFLECT(NM_CLICK, &CFilterRuleListCtrl::OnClick)
ON_NOTIFY_REFLECT(NM_DBLCLK, &CFilterRuleListCtrl::OnDoubleClick)
ON_NOTIFY_REFLECT(LVN_KEYDOWN, &CFilterRuleListCtrl::OnKey)
END_MESSAGE_MAP()

static constexpr int stateWidth = 16;  // a click on it switches the rule on or off

void CFilterRuleListCtrl::Fill(CFilterRules& rules) {
  SetExtendedStyle(GetExtendedStyle() | LVS_EX_FULLROWSELECT);
  CRect area;
  GetClientRect(area);
  InsertColumn(0, "", LVCFMT_LEFT, area.Width() - 16);
  // Pixels in pure green become transparent. The pictures are as wide as stateWidth, the zone in
  // which a click counts as a click on the mark.
  m_states.Create(GetFilterStateIconsBitmapID(), 16, 1, RGB(0, 255, 0));
  SetImageList(&m_states, LVSIL_STATE);
  for (POSITION position = rules.GetRules().GetHeadPosition(); position;) {
    m_rules.push_back(std::make_unique<CFilterRule>(*rules.GetRules().GetNext(position)));
    InsertRow(static_cast<int>(m_rules.size()) - 1);
  }
  if (!m_rules.empty()) SelectRow(0);
}

// Clears the set first and adds fresh copies in row order. The list keeps its own rules, so this
// can be repeated after a failed save without doubling them.
void CFilterRuleListCtrl::CommitRules(CFilterRules& rules) const {
  rules.ClearRules();
  for (const auto& rule : m_rules) rules.GetRules().AddTail(new CFilterRule(*rule));
}

void CFilterRuleListCtrl::InsertRow(int row) {
  InsertItem(row, "");
  ShowRule(row);
}

void CFilterRuleListCtrl::ShowRule(int row) {
  const CFilterRule& rule = *m_rules[static_cast<std::size_t>(row)];
  // State pictures count from 1, as 0 means no picture: on is 1, off is 2, and whatever else a
  // rule may be is 3.
  const int image = rule.GetState() == ruleOn ? 1 : rule.GetState() == ruleOff ? 2 : 3;
  SetItemText(row, 0, rule.GetRuleName());
  SetItemState(row, INDEXTOSTATEIMAGEMASK(image), LVIS_STATEIMAGEMASK);
}

void CFilterRuleListCtrl::SelectRow(int row) {
  SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  EnsureVisible(row, FALSE);
}

// The pointer stays good when rules are added or moved, because the vector holds them by pointer;
// deleting the rule ends it.
const CFilterRule* CFilterRuleListCtrl::GetSelectedRule() const {
  const int row = GetSelectedRow();
  return row < 0 ? nullptr : m_rules[static_cast<std::size_t>(row)].get();
}

void CFilterRuleListCtrl::AddRule(const CFilterRule& rule) {
  // The rule has to be in the vector before InsertRow, which reads it there to fill the row.
  m_rules.push_back(std::make_unique<CFilterRule>(rule));
  const int row = static_cast<int>(m_rules.size()) - 1;
  InsertRow(row);
  SelectRow(row);
}

void CFilterRuleListCtrl::ReplaceSelectedRule(const CFilterRule& rule) {
  const int row = GetSelectedRow();
  if (row < 0) return;
  *m_rules[static_cast<std::size_t>(row)] = rule;
  ShowRule(row);
}

void CFilterRuleListCtrl::DeleteSelectedRule() {
  const int row = GetSelectedRow();
  if (row < 0) return;
  m_rules.erase(m_rules.begin() + row);
  DeleteItem(row);
  // Selects the rule that moved up into the gap, or the new last one. Of four rules, deleting row
  // 1 selects row 1 again, and deleting row 3 selects min(3, 2) = 2.
  if (!m_rules.empty()) SelectRow(std::min(row, static_cast<int>(m_rules.size()) - 1));
}

void CFilterRuleListCtrl::MoveSelectedRule(int by) {
  const int row = GetSelectedRow(), target = row + by;
  // The row needs its own test: with nothing selected it is -1, and a step of 1 would give the
  // valid target 0.
  if (row < 0 || target < 0 || target >= static_cast<int>(m_rules.size())) return;
  std::swap(m_rules[static_cast<std::size_t>(row)], m_rules[static_cast<std::size_t>(target)]);
  ShowRule(row);
  ShowRule(target);
  // The selection goes along with the rule, so pressing the same button again moves it further.
  SelectRow(target);
}

// Swaps on and off. A rule in another state stays as it is and is only drawn again.
void CFilterRuleListCtrl::ToggleRuleState(int row) {
  CFilterRule& rule = *m_rules[static_cast<std::size_t>(row)];
  if (rule.GetState() == ruleOn) {
    rule.SetState(ruleOff);
  } else if (rule.GetState() == ruleOff) {
    rule.SetState(ruleOn);
    POSITION first = rule.GetFirstConditionPosition();
    // The first condition alone decides about a tip; a rule without conditions counts as
    // filterUserTest and gets none.
    const EFilterType type = first ? rule.GetNextCondition(first).GetType() : filterUserTest;
    if (type == filterStandardJunkTest) basekit::showTips(m_hWnd, "StandardFilter");
    if (type == filterAggressiveJunkTest) basekit::showTips(m_hWnd, "AggressiveFilter");
  }
  ShowRule(row);
}

void CFilterRuleListCtrl::OnClick(NMHDR* notice, LRESULT* result) {
  const auto& click = *reinterpret_cast<const NMITEMACTIVATE*>(notice);
  const int row = HitTest(click.ptAction);
  // HitTest gives -1 below the last row, where a click near the left edge must not switch
  // anything.
  if (row >= 0 && click.ptAction.x < stateWidth) ToggleRuleState(row);
  *result = 0;
}

void CFilterRuleListCtrl::OnDoubleClick(NMHDR* notice, LRESULT* result) {
  const auto& click = *reinterpret_cast<const NMITEMACTIVATE*>(notice);
  const CFilterRule* const rule = GetSelectedRule();
  // The second of two quick clicks arrives as a double click. Passing it on makes it switch the
  // rule once more instead of opening the wizard.
  if (click.ptAction.x < stateWidth)
    OnClick(notice, result);
  else if (rule && rule->MayBeEdited() && HitTest(click.ptAction) >= 0)
    GetParent()->PostMessage(WM_FILTER_EDIT_RULE);
  *result = 0;
}

void CFilterRuleListCtrl::OnKey(NMHDR* notice, LRESULT* result) {
  const CFilterRule* const rule = GetSelectedRule();
  switch (reinterpret_cast<const NMLVKEYDOWN*>(notice)->wVKey) {
    case VK_INSERT:
      // Posted rather than sent, so this notification is finished before the parent opens the
      // wizard. It needs no selected rule.
      GetParent()->PostMessage(WM_FILTER_ADD_RULE);
      break;
    case VK_SPACE:
      // With Ctrl it is switched on or off; so are rules that can't be edited.
      if (rule && (!rule->MayBeEdited() || GetKeyState(VK_CONTROL) < 0))
        ToggleRuleState(GetSelectedRow());
      else if (rule)
        GetParent()->PostMessage(WM_FILTER_EDIT_RULE);
      break;
    case VK_DELETE:
      if (rule && rule->MayBeDeleted()) GetParent()->PostMessage(WM_FILTER_DELETE_RULE);
      break;
    default:
      break;
  }
  *result = 0;
}
