#include "suite/connclient/sign_on.h"

#include "suite/basekit/basekit.h"

bool SignOnAsNeeded() {
  if (GetOfflineMode() || !GetAutoDial()) return false;
  CString program;
  GetModulePath(program);
  QvaPathAppend(program, "Quorvanta.EXE");
  return CreateOHProcess(program, "\"/A" + CProfileReg::GetDefaultProfileName() + '"');
}
