// Makes or changes a rule for received mail in three steps: conditions, action, name.
#pragma once

#include "suite/postcore/filters/filter_rule.h"
#include "suite/postview/dialogs/select_folder_client.h"
#include "suite/skinframe/skinframe.h"

// Edits the wizard's rule. Every control shows the text with its own number as a tip.
class CFilterRuleWizardPage : public CPropertyPage {
 protected:
  CFilterRuleWizardPage(UINT templateID, CFilterRule& rule)
      : CPropertyPage(templateID), m_rule(rule) {}
  BOOL OnInitDialog() override;
  BOOL PreTranslateMessage(MSG* message) override;

  void ShowWizardButtons(DWORD buttons);
  BOOL IsChecked(int control) const { return IsDlgButtonChecked(control) != 0; }
  CString GetTrimmedText(int control) const;
  void Enable(int control, BOOL enable) { GetDlgItem(control)->EnableWindow(enable); }
  LRESULT Refuse(UINT textID, int control);  // tells why and stays

  CFilterRule& m_rule;

 private:
  CToolTipCtrl m_tips;
};

class CFilterRuleWizardConditionPage : public CFilterRuleWizardPage {
 public:
  explicit CFilterRuleWizardConditionPage(CFilterRule& rule);

 protected:
  BOOL OnInitDialog() override;
  BOOL OnSetActive() override;
  BOOL OnKillActive() override;
  LRESULT OnWizardNext() override;
  void OnBoxClicked(UINT) { UpdateRows(); }
  DECLARE_MESSAGE_MAP()

 private:
  bool ShowCondition(const CFilterCondition& condition);
  void ClearRows();
  void UpdateRows();
  void StoreConditions();
};

class CFilterRuleWizardActionPage : public CFilterRuleWizardPage, public CSelectFolderClient {
 public:
  explicit CFilterRuleWizardActionPage(CFilterRule& rule);

  BOOL CanSelectFolder(DWORD folder) override;

 protected:
  BOOL OnInitDialog() override;
  BOOL OnSetActive() override;
  BOOL OnKillActive() override;
  LRESULT OnWizardNext() override;
  void OnActionClicked(UINT control);
  void OnChooseMoveFolder() { ChooseFolder(m_dwMoveFolder); }
  void OnChooseCopyFolder() { ChooseFolder(m_dwCopyFolder); }
  void OnChooseAddresses();
  void OnChooseReplyFile();
  DECLARE_MESSAGE_MAP()

 private:
  int GetChosenAction() const;  // the number of its button
  void ChooseFolder(DWORD& folder);
  void ShowFolders();
  void UpdateStopBox();
  void StoreAction();

  DWORD m_dwMoveFolder = 0xFFFFFFFF;
  DWORD m_dwCopyFolder = 0xFFFFFFFF;
};

class CFilterRuleWizardAddPage : public CFilterRuleWizardPage {
 public:
  explicit CFilterRuleWizardAddPage(CFilterRule& rule);

 protected:
  BOOL OnInitDialog() override;
  BOOL OnSetActive() override;
  BOOL OnKillActive() override;
  BOOL OnWizardFinish() override;

 private:
  CString GetName() const;
};

class CFilterRuleWizard : public CPropertySheet {
 public:
  CFilterRuleWizard(const CFilterRule* rule, CWnd* parent);  // null: a new one
  const CFilterRule& GetRule() const { return m_rule; }

 private:
  CFilterRule m_rule;
  CFilterRuleWizardConditionPage m_conditionPage{m_rule};
  CFilterRuleWizardActionPage m_actionPage{m_rule};
  CFilterRuleWizardAddPage m_addPage{m_rule};
};
