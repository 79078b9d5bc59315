#include "suite/postview/transfer/stopping.h"

#include "suite/basekit/basekit.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/password_dialog.h"
#include "suite/postview/widgets/app_message_box.h"

bool AskStopMailCheck() {
  if (!GetMailCommunicator().IsCommunicating()) return true;
  // One that only waits for a password has nothing to lose.
  if (!isAskingForPassword() &&
      AppMessageBox(AfxGetMainWnd(), IDS_QUIT_WHILE_CHECKING, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return false;
  stopTransfer();
  return true;
}

// The transfer may be waiting for an answer of this thread.
void stopTransfer() {
  CMailCommunicator& communicator = GetMailCommunicator();
  if (!communicator.IsCommunicating()) return;
  const CNoPasswordQuestions silence;
  const CWaitCursor wait;
  communicator.CancelCommunication();
  while (communicator.IsCommunicating()) SleepAndDispatch(50);
}
