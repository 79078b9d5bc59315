// Library-internal: the devices for going on line, as the connection manager lists them.
#pragma once

#include "platform/classlib/classlib.h"

namespace accessbook {

struct AccessDevice {
  CString name;
  BYTE type = 0;
  BYTE subType = 0;
};
// Empty when nobody answers.
std::vector<AccessDevice> accessDevices();

}  // namespace accessbook
