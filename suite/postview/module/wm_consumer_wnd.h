// Hands the mail engine's notices out to the windows, in their order and between the person's own
// doings: what is posted comes before what he does and before all painting, so that a flood has to
// let them through. Never seen; there is one while the component is in use.
#pragma once

#include "platform/windows/framework/framework.h"

class CWmConsumerWnd : public CWnd {
 public:
  void AttachToEngine();
  void DetachFromEngine();

 protected:
  LRESULT OnConsume(WPARAM wParam, LPARAM lParam);
  void OnTimer(UINT_PTR timer) override;
  DECLARE_MESSAGE_MAP()

 private:
  int m_nTurns = 0;  // since those who wait had theirs
};
