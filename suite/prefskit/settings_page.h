// The base of all pages in settings windows.
#pragma once

#include "suite/prefskit/settings_dialog.h"

// A page that tells its dialog when the user has changed something.
class CSettingsPage : public CETabPage {
  DECLARE_DYNCREATE(CSettingsPage)

 public:
  CSettingsPage() = default;
  explicit CSettingsPage(UINT templateId) : CETabPage(templateId) {}

  BOOL OnSetActive(void* data) override;
  BOOL OnKillActive(BOOL validate) override;

 protected:
  CSettingsDlg* GetSettingsDlg();
  // Nothing before the page is initialised.
  void SetModified(BOOL modified = TRUE);
  bool IsModified();
  void PlayMedia(const char* entry);
  // Then the control in question has the focus.
  void ShowWarning(UINT textId, UINT controlId);

  // FALSE while the page fills its controls, which is no change by the user.
  BOOL m_bInitialized = FALSE;
  BOOL m_bChanged = FALSE;  // by the user, since the page was filled
};
