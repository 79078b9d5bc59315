#include "suite/update/patchcore/library.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"

static CWinApp theApp("patchcore");

void startLibraries() {
  static const bool started =
      InitUtilsDLL() && InitGuiDLL() && InitProfileDLL() && InitSetDataDLL();
  static_cast<void>(started);
}
