// Library-internal: the themes that lie beside the program.
#pragma once

#include "platform/classlib/classlib.h"

namespace dialprefs {

struct Theme {
  CString name;  // for people
  CString file;  // in upper case, without its folder
};

// Those that have a name, in the order of their files. Two may have the same one.
std::vector<Theme> installedThemes();

}  // namespace dialprefs
