// A mail client without windows that never rests: it sends, receives, files, throws away and
// compacts until somebody kills it.
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"

namespace {

// One message to the person's own folder, all of that back, and one into Trash, in turn.
void moveSomething(CMailEngine& engine, DWORD message) {
  static int turn = 0;
  CMailFolderTree& folders = engine.GetMailFolderTree();
  CMessageMgr& messages = engine.GetMessageMgr();
  const DWORD inbox = folders.GetInboxFolderID();
  POSITION position = folders.GetFirstChildFolderPosition(inbox);
  const DWORD own = folders.GetNextChildFolderID(inbox, position);
  DWORD newID = 0;
  switch (++turn % 3) {
    case 0:
      messages.MoveMessage(inbox, message, own, newID);
      break;
    case 1:
      messages.MoveAllMessages(own, inbox);
      break;
    default:
      messages.DeleteMessage(inbox, message);
  }
}

}  // namespace

int main() {
  CMailEngine& engine = *new CMailEngine;
  if (engine.OpenProfile(CProfileReg::GetDefaultProfileName()) != profileOpened) return 1;
  CEvent(FALSE, FALSE, "BusyMailbox").SetEvent();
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
      moveSomething(engine, messages.GetHead());
    } while (communicator.IsCommunicating());
    engine.CompactFolders();
  }
}
