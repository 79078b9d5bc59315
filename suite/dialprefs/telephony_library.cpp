/*
 * Reaches the telephony functions of Windows by name at run time, so the program does not need
 * TAPI32.DLL to start. The three public functions pass their arguments through one template, which
 * loads the library at its first use.
 */
#include "suite/dialprefs/telephony_library.h"

#include "platform/kernel/modules/modules.h"

namespace dialprefs::telephony {
namespace {

// Tried once; it stays loaded.
HINSTANCE library() {
  static const HINSTANCE module = LoadLibrary("TAPI32.DLL");
  return module;
}

// Function gives the looked-up address its type, so it must be the declaration that belongs to the
// name. A missing library and a missing function both end in LINEERR_OPERATIONUNAVAIL.
template <class Function, class... Arguments>
LONG call(LPCSTR name, Arguments... arguments) {
  auto* const function =
      reinterpret_cast<Function*>(library() ? GetProcAddress(library(), name) : nullptr);
  return function ? function(arguments...) : LINEERR_OPERATIONUNAVAIL;
}

}  // namespace

LONG initialize(LPHLINEAPP application, HINSTANCE instance, LINECALLBACK callback, LPCSTR name,
                LPDWORD deviceCount) {
  return call<decltype(lineInitialize)>("lineInitialize", application, instance, callback, name,
                                        deviceCount);
}

LONG shutdown(HLINEAPP application) {
  return call<decltype(lineShutdown)>("lineShutdown", application);
}

LONG translateDialog(HLINEAPP application, DWORD device, DWORD version, HWND owner,
                     LPCSTR address) {
  return call<decltype(lineTranslateDialog)>("lineTranslateDialog", application, device, version,
                                             owner, address);
}

}  // namespace dialprefs::telephony
