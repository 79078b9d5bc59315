/*
 * Lists one high-speed offer if the driver library reports a present or a previous driver. The
 * library is loaded at the first question, and the result is kept for the whole run, even if
 * loading failed.
 */
#include "suite/accessbook/dsl_service.h"

#include "platform/kernel/modules/modules.h"
#include "suite/basekit/files/paths.h"

namespace {

// The library that installs the high-speed driver; loaded once, from this library's own folder.
HMODULE driverSetup() {
  static const HMODULE library = [] {
    char file[MAX_PATH] = "";
    GetModuleFileName(platform::thisModule(), file, sizeof file);
    CString path = file;
    PathCutFileName(path);
    QvaPathAppend(path, "BROADBANDSETUP.DLL");
    return LoadLibrary(path);
  }();
  return library;
}

bool isInstalled(const char* question) {
  const HMODULE library = driverSetup();
  // A missing library or function counts as a driver that isn't installed.
  const FARPROC function = library ? GetProcAddress(library, question) : nullptr;
  return function && reinterpret_cast<BOOL (*)()>(function)();
}

}  // namespace

LONG GetAvailableServices(CArray<CDSLService, CDSLService&>& services) {
  services.RemoveAll();
  if (isInstalled("IsHSDriverInstalled") || isInstalled("IsPreviousHSDriverInstalled")) {
    CDSLService offer("Quorvanta DSL");
    services.Add(offer);
  }
  return 0;
}
