// Hands the mail engine's notices out to the windows, in their order and between the person's own
// doings. Never seen; there is one while the component is in use.
#pragma once

#include "platform/windows/framework/framework.h"

class CWmConsumerWnd : public CWnd {
 public:
  void AttachToEngine();
  void DetachFromEngine();

 protected:
  LRESULT OnConsume(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()
};
