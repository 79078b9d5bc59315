#pragma once

#include "suite/import/mailintake/mail_converters.h"
#include "suite/import/mailintake/resource.h"
#include "suite/skinframe/skinframe.h"

inline constexpr char productName[] = "Quorvanta 5.0";

// A page of the mail import wizard. The wizard tells it, before each step, which program was
// chosen.
class CImportWizardPage : public CETabPage {
 public:
  explicit CImportWizardPage(UINT templateId) : CETabPage(templateId) {}

  void SetConverter(CMailConverterEntry* converter) { m_pConverter = converter; }
  void EnableWizardButton(UINT id, BOOL enable) {
    GetParent()->GetDlgItem(static_cast<int>(id))->EnableWindow(enable);
  }
  void SetWizardButtons(int) override {}  // the wizard does it

 protected:
  // False, for a check that fails.
  bool Refuse(UINT textId) {
    MessageBox(CString(MAKEINTRESOURCE(static_cast<int>(textId))), productName, MB_ICONWARNING);
    return false;
  }

  CMailConverterEntry* m_pConverter = nullptr;  // the wizard's; null: none is selected
};
