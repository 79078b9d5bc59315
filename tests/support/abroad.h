// A test program that includes this runs in Turkey: prices have a comma, "i" and "I" are no pair.
#pragma once

#include "platform/kernel/processes/host_environment.h"

inline const bool isAbroad = [] {
  platform::setHostVariable("LOCPATH", LOCALES ":/usr/lib/locale");
  return platform::setHostVariable("LC_ALL", "tr_TR.UTF-8");
}();
