// A mail client without windows that never rests: it sends, receives, throws away and compacts
// until somebody kills it.
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"

int main() {
  CMailEngine& engine = *new CMailEngine;
  if (engine.OpenProfile(CProfileReg::GetDefaultProfileName()) != profileOpened) return 1;
  CMailCommunicator& communicator = engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  CList<DWORD, DWORD> messages;
  for (;;) {
    communicator.SendAndReceiveNow(FALSE);
    do {
      const DWORD inbox = engine.GetMailFolderTree().GetInboxFolderID();
      engine.GetMailFolderTree().GetMessageIDs(inbox, messages);
      if (messages.IsEmpty()) {
        Sleep(1);
        continue;
      }
      engine.GetMessageMgr().DeleteMessage(inbox, messages.GetHead());
    } while (communicator.IsCommunicating());
    engine.CompactFolders();
  }
}
