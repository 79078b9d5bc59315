// Removes the suite or one of its components:
//   remover /UC:\Program Files\Quorvanta\SETUP.CFG
// With a folder in place of a script it removes what was left there until the restart.
#include "platform/windows/framework/framework.h"
#include "suite/basekit/files/next_start.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/windows_system.h"
#include "suite/setup/remover/removal.h"
#include "suite/setup/remover/removal_steps.h"
#include "suite/setup/remover/suite_traces.h"

namespace {

class CRemoverApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    if (!HasAdminRights(FALSE)) return FALSE;
    const CString path = removal::pathFrom(m_lpCmdLine).MakeUpper();
    if (path.IsEmpty()) return FALSE;
    if (PathExists(path) || path.Right(4) != ".CFG") {
      finishRemoval(path);
      deleteRemainder(path);
      if (removal::isTemporaryCopy())
        AddFileToWinInit(nullptr, removal::ownPath(), nextStartByBootHelper);
    } else {
      Removal(path).Run();
    }
    return FALSE;
  }
};

CRemoverApp theApp;

}  // namespace
