// Dial-up networking as this Windows has it: its functions are looked up by name at each call.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/telephony/ras.h"

class RasLibrary {
 public:
  static constexpr DWORD missingFunction = 0xFFFFFFFF;

  static RasLibrary& instance();
  RasLibrary(const RasLibrary&) = delete;
  RasLibrary& operator=(const RasLibrary&) = delete;

  // The function's result, or `missingFunction`. Windows 9x has some in its phone-book library.
  template <class... Parameters, class... Arguments>
  DWORD call(DWORD (*)(Parameters...), LPCSTR name, Arguments... arguments) {
    const auto function = reinterpret_cast<DWORD (*)(Parameters...)>(find(name));
    return function ? function(arguments...) : missingFunction;
  }

 private:
  RasLibrary() = default;
  FARPROC find(LPCSTR name);
  HINSTANCE library(HINSTANCE& held, LPCSTR name);

  CCriticalSection m_lock;
  HINSTANCE m_dialing;
  HINSTANCE m_phoneBook;
};

// RAS(RasHangUp, handle) calls "RasHangUpA".
#define RAS(function, ...) RasLibrary::instance().call(&::function, #function "A", __VA_ARGS__)

// The connection is gone when this returns, unless that takes too long.
DWORD hangUp(HRASCONN connection);
// Empty when the system has no text for it.
CString rasErrorText(DWORD error);
