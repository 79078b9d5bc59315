/*
 * Plays the manager's side of the X session protocol for one program at a time. The constructor
 * opens the listeners, announces their address in SESSION_MANAGER and starts a thread that accepts
 * a connection, handles its messages and sends what the test wishes. The test's thread and the
 * serving thread meet in atomics: wishes go in through one, the program's answer comes back
 * through another. The library calls the callbacks from within IceProcessMessages, so they run on
 * the serving thread as well. A program must start after the constructor to find the address.
 */
#include "tests/realscreen/session_manager.h"

#include <X11/ICE/ICElib.h>
#include <X11/ICE/ICEutil.h>
#include <poll.h>
#include <sys/socket.h>

#include <cstdlib>
#include <cstring>

#include "platform/kernel/processes/host_environment.h"

namespace {

// Admits every host. It is needed twice, as the ICE connection and the session protocol on top of
// it each ask for themselves.
Bool everybodyMay(char*) { return True; }

}  // namespace

SessionManager::SessionManager() {
  char trouble[200] = "";
  // The callback below captures nothing, so it finds the living manager through this pointer. Each
  // new manager puts itself there before it listens.
  static SessionManager* current;  // the library can't forget the first one
  current = this;
  // Being static, this registers once in a process, and later managers reuse the result.
  static const Status ready = SmsInitialize(
      const_cast<char*>("Test"), const_cast<char*>("1"),
      [](SmsConn client, SmPointer, unsigned long* mask, SmsCallbacks* callbacks, char** reason) {
        return welcome(client, current, mask, callbacks, reason);
      },
      nullptr, everybodyMay, sizeof trouble, trouble);
  // The library's own handler ends the process when a connection breaks. With an empty one,
  // IceProcessMessages returns an I/O error and serve() closes the connection.
  IceSetIOErrorHandler([](IceConn) {});
  if (!ready || !IceListenForConnections(&count_, &listeners_, sizeof trouble, trouble)) return;
  for (int i = 0; i < count_; ++i) IceSetHostBasedAuthProc(listeners_[i], everybodyMay);
  char* const address = IceComposeNetworkIdList(count_, listeners_);
  platform::setHostVariable("SESSION_MANAGER", address);
  ::free(address);
  thread_ = std::thread([this] { serve(); });
}

// The thread polls the listeners until it ends, so it is joined before they are freed. After a
// failed start there may be neither, hence both checks.
SessionManager::~SessionManager() {
  platform::removeHostVariable("SESSION_MANAGER");
  over_ = true;
  if (thread_.joinable()) thread_.join();
  if (listeners_) IceFreeListenObjs(count_, listeners_);
}

void SessionManager::asksToEnd() {
  // Cleared before the wish is given, or a quick answer could be wiped out. It also removes what
  // an earlier save left, such as the one after registration, which counts as agreed.
  answer_ = Answer::none;
  wish_ = Wish::ask;
}

std::optional<bool> SessionManager::answer() const {
  const Answer answer = answer_;
  return answer == Answer::none ? std::nullopt : std::optional(answer == Answer::agreed);
}

// Called when a program opens the session protocol on the accepted connection. From here on
// hasProgram() is true. Every callback gets the manager as its second argument.
Status SessionManager::welcome(SmsConn client, SmPointer self, unsigned long* mask,
                               SmsCallbacks* callbacks, char**) {
  static_cast<SessionManager*>(self)->client_ = client;
  *mask = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
          SmsSaveYourselfRequestProcMask | SmsSaveYourselfP2RequestProcMask |
          SmsSaveYourselfDoneProcMask | SmsCloseConnectionProcMask | SmsSetPropertiesProcMask |
          SmsDeletePropertiesProcMask | SmsGetPropertiesProcMask;
  callbacks->register_client = {[](SmsConn program, SmPointer, char* before) -> Status {
                                  char* const id = SmsGenerateClientID(program);
                                  SmsRegisterClientReply(program, id);
                                  ::free(id);
                                  ::free(before);
                                  // The protocol wants this first save after a new registration:
                                  // local, with no shutdown and no questions to the user.
                                  SmsSaveYourself(program, SmSaveLocal, False, SmInteractStyleNone,
                                                  False);
                                  return 1;
                                },
                                self};
  // There is one program, so nobody else's dialog has to finish first.
  callbacks->interact_request = {[](SmsConn program, SmPointer, int) { SmsInteract(program); },
                                 self};
  callbacks->interact_done = {
      [](SmsConn, SmPointer manager, Bool cancel) {
        // What comes first counts.
        Answer none = Answer::none;
        // Swaps only while there is no answer yet. After a refusal, the save that the program then
        // reports as done can't turn it into consent.
        static_cast<SessionManager*>(manager)->answer_.compare_exchange_strong(
            none, cancel ? Answer::refused : Answer::agreed);
      },
      self};
  callbacks->save_yourself_request = {[](SmsConn, SmPointer, int, Bool, int, Bool, Bool) {}, self};
  callbacks->save_yourself_phase2_request = {
      [](SmsConn program, SmPointer) { SmsSaveYourselfPhase2(program); }, self};
  callbacks->save_yourself_done = {
      [](SmsConn program, SmPointer manager, Bool) {
        Answer none = Answer::none;
        auto& answer = static_cast<SessionManager*>(manager)->answer_;
        // When the swap fails, none holds the answer that was there. If it was refused, the
        // program hears that the shutdown is off. If it agreed, it hears nothing here and waits
        // for ends() or goesOn().
        if (!answer.compare_exchange_strong(none, Answer::agreed) && none == Answer::refused)
          SmsShutdownCancelled(program);
      },
      self};
  callbacks->close_connection = {[](SmsConn, SmPointer manager, int count, char** reasons) {
                                   SmFreeReasons(count, reasons);
                                   static_cast<SessionManager*>(manager)->close();
                                 },
                                 self};
  // The properties belong to the callback, each one and the array. None is kept, so get_properties
  // returns an empty list.
  callbacks->set_properties = {[](SmsConn, SmPointer, int count, SmProp** properties) {
                                 for (int i = 0; i < count; ++i) SmFreeProperty(properties[i]);
                                 ::free(properties);
                               },
                               self};
  callbacks->delete_properties = {[](SmsConn, SmPointer, int count, char** names) {
                                    for (int i = 0; i < count; ++i) ::free(names[i]);
                                    ::free(names);
                                  },
                                  self};
  callbacks->get_properties = {
      [](SmsConn program, SmPointer) { SmsReturnProperties(program, 0, nullptr); }, self};
  return 1;
}

void SessionManager::serve() {
  constexpr int pause = 20;  // milliseconds until a wish is heard
  while (!over_) {
    std::vector<pollfd> files;
    // While a program is connected its socket alone is watched, and others wait at the listeners.
    if (connection_)
      files.push_back({IceConnectionNumber(connection_), POLLIN, 0});
    else
      for (int i = 0; i < count_; ++i)
        files.push_back({IceGetListenConnectionNumber(listeners_[i]), POLLIN, 0});
    const bool news = ::poll(files.data(), files.size(), pause) > 0;
    if (news && !connection_)
      accept();
    else if (news && IceProcessMessages(connection_, nullptr, nullptr) == IceProcessMessagesIOError)
      close();
    // Read again after the messages, which may have brought a program or taken it away. Without
    // one, a wish stays for the next program.
    const SmsConn program = client_;
    if (!program) continue;
    // Takes the wish out, so it is sent once. There is room for one: a second wish within the
    // pause replaces the first.
    const Wish wish = wish_.exchange(Wish::none);
    if (wish == Wish::ask)
      SmsSaveYourself(program, SmSaveBoth, True, SmInteractStyleAny, False);
    else if (wish == Wish::goOn)
      SmsShutdownCancelled(program);
    else if (wish == Wish::end)
      SmsDie(program);
    else if (wish == Wish::crash)
      ::shutdown(IceConnectionNumber(connection_), SHUT_RDWR);
  }
  close();
}

// The session layer goes before the connection it stands on. Both pointers are emptied as they are
// used, so a second call does nothing.
void SessionManager::close() {
  if (const SmsConn program = client_.exchange(nullptr)) SmsCleanUp(program);
  if (connection_) IceCloseConnection(std::exchange(connection_, nullptr));
}

void SessionManager::accept() {
  for (int i = 0; i < count_ && !connection_; ++i) {
    // Asks without waiting whether somebody is at this listener, because IceAcceptConnection would
    // block on a quiet one.
    pollfd waiting{IceGetListenConnectionNumber(listeners_[i]), POLLIN, 0};
    IceAcceptStatus status;
    if (::poll(&waiting, 1, 0) > 0) connection_ = IceAcceptConnection(listeners_[i], &status);
  }
  if (connection_) IceSetShutdownNegotiation(connection_, False);  // closed means gone
  // The handshake takes several messages. Until it is over, the connection can't carry the session
  // protocol.
  while (connection_ && IceConnectionStatus(connection_) == IceConnectPending)
    IceProcessMessages(connection_, nullptr, nullptr);
}
