#pragma once

#include "suite/skinframe/skinframe.h"

// The names and extensions of attachments that the mail client warns of. They are a text file of
// the default profile.
class CAttachmentFiltersDlg : public CEDialog {
 public:
  explicit CAttachmentFiltersDlg(CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowList();

  CString m_strFile;
  BOOL m_bUnreadable = FALSE;  // there is a list that must not be lost
};
