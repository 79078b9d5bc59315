#pragma once

#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/resource.h"

// A page of the wizard. Next leaves it only once ValidatePage has nothing to say; a click that
// comes right after it appeared was meant for the page before.
class CWizardPage : public CETabPage {
  DECLARE_DYNCREATE(CWizardPage)
 public:
  explicit CWizardPage(UINT templateId = 0);

  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;
  BOOL OnWizardBack() override;
  void SetWizardButtons(int keep) override;
  // Fills the fields anew: the registration server had the account corrected.
  virtual void ShowProfile() {}

 protected:
  // The control whose content is wrong, or 0. An empty message is not shown.
  virtual int ValidatePage(CString& message);
  BOOL OnInitDialog() override;

  static CProfile& Profile() { return *theApp.GetProfile(); }
  CFont& GetBoldFont();
  CString GetText(int id) const;
  CString GetTrimmed(int id) const { return GetText(id).Trim(); }
  void SetText(int id, UINT textId) { SetDlgItemText(id, CString(MAKEINTRESOURCE(int(textId)))); }
  void Enable(std::initializer_list<int> controls, bool enable);
  void Show(std::initializer_list<int> controls, bool show);
  bool IsChecked(int id) const { return IsDlgButtonChecked(id) != 0; }
  // What is longer can be typed, but Next refuses it: a field that is cut unseen looks right.
  void LimitText(int id, int letters) { m_limits.emplace_back(id, letters); }
  CEdit& GetEdit(int id) const { return *static_cast<CEdit*>(GetDlgItem(id)); }
  // For ValidatePage.
  static int Refuse(CString& message, UINT textId, int control) {
    message.LoadString(textId);
    return control;
  }

 private:
  int FindTooLong(CString& message) const;

  std::vector<std::pair<int, int>> m_limits;  // controls and the letters that they take
};
