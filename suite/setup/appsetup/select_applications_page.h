// The wizard's page on which the user chooses applications.
#pragma once

#include "suite/setup/appsetup/application_installer.h"
#include "suite/skinframe/skinframe.h"

struct ApplicationChoice {
  CWnd* wizard = nullptr;
  bool settingUp = false;
  bool launchMode = false;
};

// The wizard owns the page.
class CSelAppsDlg : public CETabPage {
 public:
  CSelAppsDlg(const ApplicationList& applications, const ApplicationChoice& choice);

  void SetWizardButtons(int keep) override;
  BOOL OnWizardNext() override;
  BOOL OnWizardCancel() override;

 protected:
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  BOOL OnInitDialog() override;
  void OnItemChanging(NMHDR* notice, LRESULT* result);
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnDefault();
  void OnSelectAll();
  DECLARE_MESSAGE_MAP()

 private:
  void FillList();
  void ShowDrives();
  const CCapsuleEntry& At(int item) const;
  bool MayUncheck(const CCapsuleEntry& application);
  bool MayCheck(int item);
  Applications Chosen();
  void InstallAndGoOn(const Applications& selection);
  int Ask(const CString& text, UINT type);

  const ApplicationList m_applications;
  const ApplicationChoice m_choice;
  CEListCtrl m_list;
  CImageList m_icons;
  CFont m_titleFont;
  bool m_bFilling = true;
  bool m_bChecksOthers = false;  // because of the one that the user has clicked
  bool m_bSkipped = false;
  bool m_bAsksAboutRecommended = true;
};
