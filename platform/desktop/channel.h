// The road between programs. Every program of the user holds one connection to the desktop
// program and is known there by its program number. A service (window messages, COM calls …)
// registers a handler and calls the same service in another program, or in the desktop itself
// (program 0). A call ends with an answer or with an error, also when the other side dies.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

class Descriptor;

// Given in the order of arrival and never used again, nor by a desktop that takes over.
using ProgramNumber = std::uint32_t;
inline constexpr ProgramNumber desktopProgram = 0;

enum class Service : std::uint16_t {
  desktop = 1,  // mutexes, events, mappings, settings: answered by the desktop program
  windows,      // window table: answered by the desktop program
  messages,     // messages to a window or thread of another program
  com,          // calls to objects of another program
  classes,      // COM class table: answered by the desktop program
  telephony,    // dial-up lines: answered by the desktop program
  shell,        // application bars, tray icons: answered by the desktop program
  power,        // suspend and resume: told by the desktop program, see power.h
};

enum class CallError { none, noSuchProgram, programDied, timedOut, refused, badData };

struct CallResult {
  CallError error = CallError::none;
  std::string data;
  std::shared_ptr<Descriptor> file = nullptr;  // memory that the desktop shares out
  explicit operator bool() const { return error == CallError::none; }
};

// Sends the answer of one call. It may be kept and used later from any thread; dropped
// without an answer it reports `refused`. For a notice it leads nowhere.
using Answer = std::function<void(std::string data)>;
using ServiceHandler =
    std::function<void(ProgramNumber caller, std::string_view request, Answer answer)>;

class Channel {
 public:
  // Connects at the first use and starts the desktop program where none runs.
  static Channel& instance();

  // 0 when no desktop can be reached.
  ProgramNumber ownNumber();
  // Handlers run on the channel's own reading thread: they must be quick and never wait for a
  // call; notices and callAsync are fine there. Calls and notices from others come here.
  void serve(Service service, ServiceHandler handler);
  // Blocks. `whileWaiting`, when given, runs on the calling thread once at the start and then
  // each time the thread is woken (see wake), so it goes on serving what is sent to it. Nobody
  // waits again for a program that let the time pass, until it has answered.
  CallResult call(ProgramNumber program, Service service, std::string_view request,
                  std::chrono::milliseconds limit = std::chrono::milliseconds::max(),
                  const std::function<void()>& whileWaiting = {});
  // After something was queued for a thread: it runs its `whileWaiting` if it waits in a call.
  static void wake(std::thread::id thread);
  // The answer comes to `done` on the reading thread; an error may come at once.
  void callAsync(ProgramNumber program, Service service, std::string_view request,
                 std::function<void(CallResult)> done);
  // No answer wanted. Calls and notices to one program arrive in the order they were sent.
  // False when the program is known to be gone.
  bool notify(ProgramNumber program, Service service, std::string_view message);
  // Called on the reading thread with each program that ends, however it ends. The number 0
  // tells that the desktop itself was lost: all numbers are void, the next use starts another.
  void onProgramGone(std::function<void(ProgramNumber)> handler);
  // After the desktop was lost: runs on a thread of its own and tells the next one what this
  // program still has there.
  void onNextDesktop(std::function<void()> enterAgain);
  // Notices for a service of the next desktop. It hears them before anything else that this program
  // says, so no answer of it lacks what they tell. Called under the channel's lock.
  void tellNextDesktopFirst(Service service, std::function<std::vector<std::string>()> notices);

 private:
  Channel();
  class Connections;
  Connections& connections_;
};

}  // namespace platform
