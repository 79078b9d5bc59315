#include "suite/connclient/sign_on.h"

#include "suite/basekit/basekit.h"

BOOL SignOnAsNeeded() {
  if (GetOfflineMode() || !GetAutoDial()) return FALSE;
  CString program;
  GetModulePath(program);
  QvaPathAppend(program, "Quorvanta.EXE");
  return CreateOHProcess(program, "\"/A" + CProfileReg::GetDefaultProfileName() + '"');
}
