// What programs and the desktop say to each other about named objects (Service::desktop).
#pragma once

#include "platform/kernel/types.h"

namespace platform {

enum class ObjectKind : std::uint8_t { mutex = 1, event, mapping };

// Requests begin with the verb; all but open go on with the object's number.
enum class ObjectVerb : std::uint8_t {
  // kind, mayCreate, thread, two numbers by kind, name -> ObjectError, number, existed.
  // The two: owned at first; manual reset and signalled; size and unused.
  open = 1,
  close,
  // Tells `state` notices to the caller until as many unwatches came. -> nothing
  watch,
  unwatch,
  take,      // thread -> TakeResult
  giveBack,  // thread: undoes a take
  release,   // thread -> ObjectError; for mutexes
  set,
  reset,
  threadEnded,  // thread instead of an object
  // A mutex that a program had at a desktop that died: the thread that owns it, how often, name
  // -> as open
  bringBack,
  state,  // from the desktop: object, who may take it now
};

enum class TakeResult : std::uint8_t { notNow, taken, takenAbandoned };
enum class ObjectError : std::uint8_t { none, noSuchObject, otherKind, notOwner, noMemory };

// Who may take an object now: any thread, none, or else this one only.
inline constexpr std::uint32_t anyThread = 0;
inline constexpr std::uint32_t noThread = 0xFFFFFFFF;

}  // namespace platform
