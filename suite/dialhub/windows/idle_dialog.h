// Asks whether to stay connected when nothing has been sent or received for a while.
#pragma once

#include "platform/windows/framework/framework.h"

// IDOK: disconnect. So it ends by itself when nobody answers.
class CIdleDialog : public CDialog {
 public:
  explicit CIdleDialog(CWnd* owner);
  BOOL OnInitDialog() override;

 protected:
  void OnTimer(UINT_PTR id) override;
  DECLARE_MESSAGE_MAP()

 private:
  void ShowTimeLeft();

  int m_secondsLeft;
};
