#pragma once

#include "suite/profilestore/profile.h"
#include "suite/skinframe/skinframe.h"

// Asks for a profile's password, as often as it takes. IDOK: the right one was entered.
class CPasswordDlg : public CEDialog {
 public:
  // Without a prompt it says that settings are protected.
  CPasswordDlg(const CProfile& profile, const CString& prompt, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnPasswordChanged();
  DECLARE_MESSAGE_MAP()

 private:
  const CProfile& m_profile;
  const CString m_strPrompt;
  CFont m_boldFont;
};
