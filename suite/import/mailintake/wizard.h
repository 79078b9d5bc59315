#pragma once

#include "suite/import/mailintake/folders_page.h"
#include "suite/import/mailintake/pages.h"

// Leads from a mail program over its folders to the import. Without a profile the user is asked
// for one.
class CMailImportWizard : public CEDialog {
 public:
  CMailImportWizard(const CString& profile, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnOK() override { OnNext(); }
  void OnCancel() override;
  void OnHelp();
  DECLARE_MESSAGE_MAP()

 private:
  template <class Page>
  Page* AddPage(Page* page);  // the tabs own it
  CETabPage* GetActivePage() const { return m_tabs.GetPage(m_tabs.GetActivePageID()); }
  bool IsLastPage() const { return m_tabs.GetActivePageID() == m_tabs.GetSize() - 1; }
  void OnNext();
  void OnBack();
  bool Import();  // False: the wizard stays or ends here
  void UpdateButtons();

  const CString m_strProfile;
  const CMailConverterList m_converters;
  CETabCtrl m_tabs;
  std::vector<CImportWizardPage*> m_pages;
  CSelectProgramPage* m_pProgramPage = nullptr;
  CSelectFoldersPage* m_pFoldersPage = nullptr;
  CSelectProfilePage* m_pProfilePage = nullptr;  // null: the profile is given
};
