/*
 * Declares the page that lists the account summary and keeps the path and outcome of the last save
 * between clicks.
 */
#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// What the account is, to be saved or printed.
class CPrintPage : public CWizardPage {
  DECLARE_DYNCREATE(CPrintPage)
 public:
  CPrintPage() : CWizardPage(IDD_SUMMARY) {}
  void SetWizardButtons(int keep) override;
  BOOL OnWizardCancel() override;

 protected:
  BOOL OnInitDialog() override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  void OnSave();
  void OnPrint();
  DECLARE_MESSAGE_MAP()

 private:
  bool FillList();
  [[nodiscard]] bool WriteSummary(const CString& path);
  void OfferPrinter();
  int Tell(UINT textId, UINT type);

  CString m_strPath = "AcctSum.txt";
  // Set by each save that gets past the file dialog; false again after a failed write.
  bool m_bSaved = false;
};
