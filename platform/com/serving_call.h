// Calls to other programs, during which the calling thread goes on with what is sent to it.
#pragma once

#include "platform/desktop/channel.h"
#include "platform/kernel/types.h"

namespace platform {

// Serves sent messages, posted calls and painting until `done`; false after the time.
bool serveAndPaintUntil(const std::function<bool()>& done, DWORD milliseconds = INFINITE);

// `program` may be thisProgram (exports.h), for an object of another thread.
CallResult callServing(ProgramNumber program, Service service, std::string_view request);

}  // namespace platform
