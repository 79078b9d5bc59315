#include "suite/dialhub/errors.h"

#include "platform/windows/framework/framework.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/windows/trace.h"

CString messageOf(const CCMException& error) {
  CString message = error.text;
  if (error.stringId != 0) message.LoadString(static_cast<UINT>(error.stringId));
  if (const CString reason = rasErrorText(error.rasError); !reason.IsEmpty()) {
    if (!message.IsEmpty()) message += "\n";
    message += "RAS Error: " + reason;
  }
  return message.IsEmpty() ? CString("Unknown error occurred") : message;
}

void report(const CCMException& error, bool showBox, const char* source) {
  if (error.stringId == CCMException::silent) return;
  const CString message = messageOf(error);
  traceLine(source, message);
  if (!showBox) return;
  const CWnd* const main = AfxGetMainWnd();
  MessageBox(main ? main->m_hWnd : HWND(), message, "Connection Manager Error", MB_ICONERROR);
}
