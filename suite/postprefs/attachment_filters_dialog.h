#pragma once

#include "suite/basekit/basekit.h"
#include "suite/skinframe/skinframe.h"

// The names and extensions of attachments that the mail client warns of. They are a text file of
// the profile.
class CAttachmentFiltersDlg : public CEDialog {
 public:
  CAttachmentFiltersDlg(const CString& profile, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowList();

  CProfileReg m_settings;
  const CString m_strFolder;
  CString m_strFile;
  BOOL m_bUnreadable = FALSE;  // there is a list that must not be lost
};
