// Messages with one option, made from the caller's own template.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

// Keeps the state of the dialog's check box, whichever button closed it.
class EXPORTED COptionDlg : public CEDialog {
 protected:
  COptionDlg(UINT templateId, UINT checkId, BOOL checked, CWnd* parent);
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;

  BOOL m_bChecked;

 private:
  void ReadCheckBox();

  UINT m_nCheckID;
};

class EXPORTED CAlwaysShowDlg : public COptionDlg {
 public:
  CAlwaysShowDlg(UINT templateId, UINT checkId, BOOL checked, CWnd* parent = nullptr)
      : COptionDlg(templateId, checkId, checked, parent) {}
  BOOL GetAlwaysShow() const { return m_bChecked; }
};

class EXPORTED CDontShowDlg : public COptionDlg {
 public:
  CDontShowDlg(UINT templateId, UINT checkId, BOOL checked, CWnd* parent = nullptr)
      : COptionDlg(templateId, checkId, checked, parent) {}
  BOOL GetDontShow() const { return m_bChecked; }
};
