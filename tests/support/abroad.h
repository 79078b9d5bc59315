// A test program that includes this runs in Turkey: prices have a comma, "i" and "I" are no pair.
#pragma once

#include <stdlib.h>

inline const bool isAbroad = [] {
  setenv("LOCPATH", LOCALES ":/usr/lib/locale", 1);
  return setenv("LC_ALL", "tr_TR.UTF-8", 1) == 0;
}();
