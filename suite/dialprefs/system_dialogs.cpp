/*
 * Holds a telephony session just as long as the system's dialing dialog needs it. If the start
 * fails, its error is returned and nothing is shut down; otherwise the dialog's result is kept
 * across the shutdown.
 */
#include "suite/dialprefs/system_dialogs.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/telephony_library.h"

namespace dialprefs {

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
