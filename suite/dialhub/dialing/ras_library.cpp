#include "suite/dialhub/dialing/ras_library.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/dialing/pace.h"

namespace {

constexpr int statusChecks = 15;
constexpr DWORD checkInterval = 1000;

}  // namespace

RasLibrary& RasLibrary::instance() {
  static RasLibrary& library = *new RasLibrary;
  return library;
}

HINSTANCE RasLibrary::library(HINSTANCE& held, LPCSTR name) {
  if (!held) held = LoadSystemDLL(name);
  return held;
}

FARPROC RasLibrary::find(LPCSTR name) {
  CSingleLock lock(&m_lock, TRUE);
  for (const HINSTANCE module :
       {library(m_dialing, "RASAPI32.DLL"), library(m_phoneBook, "RNAPH.DLL")}) {
    const FARPROC function = module ? GetProcAddress(module, name) : nullptr;
    if (function) return function;
  }
  return nullptr;
}

DWORD hangUp(HRASCONN connection) {
  const DWORD result = RAS(RasHangUp, connection);
  if (result != 0) return result;
  for (int i = 0; i < statusChecks; ++i) {
    RASCONNSTATUS status{};
    status.dwSize = sizeof status;
    if (RAS(RasGetConnectStatus, connection, &status) == ERROR_INVALID_HANDLE) break;
    Sleep(paced(checkInterval));
  }
  return result;
}

CString rasErrorText(DWORD error) {
  char text[256] = "";
  if (error == 0) return text;
  // A full disk, for one, is an error of the system's and not of the dial-up service's own.
  if (RAS(RasGetErrorString, error, text, DWORD(sizeof text)) != 0)
    FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0,
                  text, sizeof text, nullptr);
  return CString(text).Trim();
}
