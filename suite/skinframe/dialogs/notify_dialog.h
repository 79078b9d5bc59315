// A dialog that is told how a job is going.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

class EXPORTED CENotifyDlg : public CEDialog {
 public:
  explicit CENotifyDlg(CWnd* parent = nullptr);
  CENotifyDlg(UINT templateId, CWnd* parent = nullptr);
  // E_NOTIMPL unless a derived dialog does more.
  virtual LONG Update();
  virtual LONG Done();
};
