#include "suite/dialprefs/system_dialogs.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/dialprefs/telephony_library.h"

namespace dialprefs {
namespace {

void openControlPanel(CWnd& owner, const CString& page) {
  ShellExecute(owner, "open", "Rundll32.exe", "shell32.dll,Control_RunDLL " + page, nullptr,
               SW_SHOWNORMAL);
}

}  // namespace

void openModemProperties(CWnd& owner) { openControlPanel(owner, "modem.cpl"); }

void openNetworkProperties(CWnd& owner) {
  openControlPanel(owner, WindowsNT() ? "ncpa.cpl" : "netcpl.cpl");
}

LONG showDialingProperties(CWnd& owner, const CString& number) {
  HLINEAPP application{};
  DWORD deviceCount = 0;
  const LONG started = telephony::initialize(&application, AfxGetInstanceHandle(), _TapiCallback,
                                             AfxGetAppName(), &deviceCount);
  if (started != 0) return started;
  const LONG result =
      telephony::translateDialog(application, 0, TAPI_CURRENT_VERSION, owner, number);
  telephony::shutdown(application);
  return result;
}

}  // namespace dialprefs
