// A settings page that notices by itself what the user changes.
#pragma once

#include <initializer_list>

#include "suite/prefskit/settings_page.h"

// Whatever the user changes enables the dialog's Apply button. Help is found by the template's
// number.
class CEditedPage : public CSettingsPage {
 public:
  explicit CEditedPage(UINT templateId) : CSettingsPage(templateId) {
    m_strHelpFile = "QUORVANTA.HLP";
    m_nHelpID = static_cast<int>(templateId);
  }

 protected:
  // Without the blanks around it that come with a pasted text.
  CString GetText(int id) const {
    CString text;
    GetDlgItemText(id, text);
    return text.Trim();
  }
  void Enable(std::initializer_list<int> controls, bool enable) {
    for (const int id : controls) GetDlgItem(id)->EnableWindow(enable);
  }

  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    const BOOL handled = CSettingsPage::OnCommand(wParam, lParam);
    if (lParam && IsChange(HWND(lParam), HIWORD(static_cast<DWORD>(wParam)))) SetModified();
    return handled;
  }

 private:
  // Push buttons change nothing by themselves.
  static bool IsChange(HWND control, int notice) {
    if (!(::SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON))
      return notice == EN_CHANGE || notice == CBN_SELCHANGE;
    const auto* const button = dynamic_cast<const CEButton*>(CWnd::FromHandlePermanent(control));
    return notice == BN_CLICKED && button && button->IsChoice();
  }
};
