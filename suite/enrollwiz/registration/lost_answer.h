// A call to the registration server that broke off may have reached its aim all the same, and only
// the answer was lost. The next try is refused then: the user name is taken, by this very user, or
// the password is the new one already. Nobody shall order twice because of that.
#pragma once

#include "suite/interfaces/registration_client.h"
#include "suite/profilestore/profile.h"

class CWnd;

class CLostAnswer {
 public:
  enum Finding { none, done, tryAgain };

  // Until its outcome is known a call counts as broken, even if this program dies meanwhile.
  void NoteCall();
  void NoteRefusal();  // this call did nothing
  void NoteSuccess();
  // What to make of the server's refusal (its last command) of this transaction. The line of the
  // call that was refused is still up; `connection` is how it was made.
  Finding Find(LONG transaction, DWORD refusal, DWORD connection, CWnd* owner);

 private:
  bool TakeMailbox(DWORD connection, CWnd* owner);
  Finding UseChangedLogin();

  bool m_bWasBroken = false;                  // an earlier call
  std::unique_ptr<CProfile> m_pBeforeChange;  // once the changed login was tried
};
