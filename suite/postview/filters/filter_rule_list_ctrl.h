// The rules for received mail in their order, each with a mark that tells whether it is on.
#pragma once

#include <memory>
#include <vector>

#include "suite/postcore/filters/filter_rules.h"
#include "suite/skinframe/skinframe.h"

// To the dialog, for keys and double clicks.
inline constexpr UINT WM_FILTER_ADD_RULE = 13580;
inline constexpr UINT WM_FILTER_EDIT_RULE = 13581;
inline constexpr UINT WM_FILTER_DELETE_RULE = 13582;

// Works on copies; CommitRules puts them in the place of the given rules.
class CFilterRuleListCtrl : public CListCtrl {
 public:
  void Fill(CFilterRules& rules);
  void CommitRules(CFilterRules& rules) const;

  int GetSelectedRow() const { return GetNextItem(-1, LVNI_SELECTED); }  // -1: none
  const CFilterRule* GetSelectedRule() const;
  void AddRule(const CFilterRule& rule);  // behind the others
  void ReplaceSelectedRule(const CFilterRule& rule);
  void DeleteSelectedRule();
  void MoveSelectedRule(int by);
  void ToggleRuleState(int row);

 protected:
  void OnClick(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnKey(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void InsertRow(int row);
  void ShowRule(int row);
  void SelectRow(int row);

  std::vector<std::unique_ptr<CFilterRule>> m_rules;  // one for each row
  CImageList m_states;
};
