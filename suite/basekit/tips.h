// Tips of the day about one window of the suite, which another firm's library shows where it is
// installed.
#pragma once

#include "suite/basekit/programs/programs.h"

namespace basekit {

template <class... Arguments>
void callTips(LPCSTR function, Arguments... arguments) {
  static const HINSTANCE library = LoadOHLibraryEx("tipshow.dll");  // its window outlives the call
  if (const auto address = library ? GetProcAddress(library, function) : nullptr)
    reinterpret_cast<void (*)(Arguments...)>(address)(arguments...);
}

inline void showTips(HWND window, LPCSTR topic) { callTips("Showtipshow", window, topic); }
inline void endTips(HWND window) { callTips("Endtipshow", window); }

}  // namespace basekit
