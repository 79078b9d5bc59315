#pragma once

#include "suite/skinframe/skinframe.h"

// Asks whether an attachment is to be opened or saved.
class COpenAttachmentDlg : public CEDialog {
 public:
  enum Choice { cancelled = 0, open = 1, save = 2 };

  explicit COpenAttachmentDlg(CWnd* parent);
  Choice GetChoice() const { return m_eChoice; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  DECLARE_MESSAGE_MAP()

 private:
  Choice m_eChoice = cancelled;
};
