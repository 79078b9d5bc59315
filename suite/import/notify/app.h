// Tells the people in the user's address book a new mail address.
#pragma once

#include "platform/windows/framework/framework.h"

// Started with "/P<profile>" by the import dialog, and
// without arguments by the connection manager while a notice is pending; then it shows no window.
class CNotifyApp : public CWinApp {
 public:
  BOOL InitInstance() override;
};
