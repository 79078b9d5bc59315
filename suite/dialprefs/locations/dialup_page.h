#pragma once

#include "suite/accessbook/dialup_options.h"
#include "suite/prefskit/edited_page.h"

// When the computer dials, how often it tries, and when it hangs up.
class CDialupPage : public CEditedPage {
 public:
  CDialupPage();
  BOOL OnSetActive(void* options) override;  // CDialup to show; null: the stored ones
  BOOL OnKillActive(BOOL validate) override;
  BOOL OnApply() override;

 protected:
  BOOL OnInitDialog() override;
  void UpdateControls();
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void Show(const CDialup& options);
  bool Take();  // False, and the user was told, when a field can't be taken
  // -1, and the user was told, when the field holds no number of its range.
  int GetNumber(int index);

  CDialup m_options;
};
