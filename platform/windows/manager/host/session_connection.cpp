/*
 * Gets the file number of an ICE connection from a short-lived connection watch.
 */
#include "platform/windows/manager/host/session_connection.h"

#include <X11/ICE/ICElib.h>

namespace platform {

int sessionConnection() {
  IceSetIOErrorHandler([](IceConn) {});
  int file = -1;
  const auto note = [](IceConn connection, IcePointer found, Bool isOpen, IcePointer*) {
    if (isOpen) *static_cast<int*>(found) = IceConnectionNumber(connection);
  };
  // Adding a watch reports connections that are already open at once.
  IceAddConnectionWatch(note, &file);
  IceRemoveConnectionWatch(note, &file);
  return file;
}

}  // namespace platform
