// Lists, orders, switches and edits the rules for received mail.
#pragma once

#include "suite/postview/filters/filter_rule_list_ctrl.h"

// The given rules change only when it is closed, by whatever button, and are saved then.
class CFilterEditorDlg : public CEDialog {
 public:
  CFilterEditorDlg(CFilterRules* rules, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override { OnCloseEditor(); }
  void OnOK() override { OnCloseEditor(); }
  void OnCloseEditor();
  void OnAdd();
  void OnEdit();
  void OnDelete();
  void OnMoveUp() { Move(-1); }
  void OnMoveDown() { Move(1); }
  void OnShowHelp();
  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  LRESULT OnAddKey(WPARAM, LPARAM) { return OnAdd(), 0; }
  LRESULT OnEditKey(WPARAM, LPARAM) { return OnEdit(), 0; }
  LRESULT OnDeleteKey(WPARAM, LPARAM) { return OnDelete(), 0; }
  DECLARE_MESSAGE_MAP()

 private:
  void Move(int by);
  void UpdateButtons();
  bool ConfirmDeletion();

  CFilterRules& m_rules;
  CFilterRuleListCtrl m_list;
};

// "Edit Filters": the rules of the open profile.
void editFilters(CWnd* parent);
