// What programs and the desktop say to each other about COM classes (Service::classes).
#pragma once

#include <cstdint>

namespace platform {

enum class ClassVerb : std::uint8_t {
  announce = 1,  // class, cookie, single use
  withdraw,      // cookie; wants no answer
  find,          // class, may be started -> ClassPlace, program
  await,         // class -> ClassPlace, program, once it is announced or its start has failed
  startFailed,   // class; wants no answer
};
enum class ClassPlace : std::uint8_t {
  nowhere,
  running,    // in the program that is named
  startHere,  // the caller shall start the class's program, and then await it
};

}  // namespace platform
