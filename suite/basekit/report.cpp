#include "suite/basekit/report.h"

#include "platform/kernel/errors.h"
#include "platform/windows/manager/dialogs/dialogs.h"

LONG reportAndDelete(CException* exception) {
  auto error = static_cast<LONG>(GetLastError());
  if (const auto file = dynamic_cast<CFileException*>(exception); file && file->m_lOsError > 0) {
    error = file->m_lOsError;
  }
  exception->ReportError(MB_ICONERROR);
  exception->Delete();
  return error ? error : E_FAIL;
}
