// Ties the suite to the browsers and mail programs of other firms: one job a start.
#include "suite/basekit/basekit.h"
#include "suite/helperapp/automation.h"
#include "suite/helperapp/command_line.h"
#include "suite/helperapp/launching.h"
#include "suite/helperapp/resource.h"
#include "suite/helperapp/setup_jobs.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

namespace {

const ClassEntry classes[] = {classEntry<CQvahelperDlgAutoProxy>(CLSID_Qvahelper, IDR_HELPER)};

class CQvahelperApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    if (!AfxOleInit()) {
      AfxMessageBox(IDS_OLE_FAILED, MB_OK);
      return FALSE;
    }
    InitGuiDLL();
    InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
    InitSetDataDLL();
    if (IsUpdateInProgress()) return FALSE;
    CQvahelperCommandLineInfo info;
    ParseCommandLine(info);
    _Module.Init(classes, m_hInstance);
    CCommandLineInfo usual;
    ParseCommandLine(usual);
    if (RunEmbedded() || RunAutomated())
      Serve();
    else
      Work(info);
    return FALSE;
  }

 private:
  void Serve() {
    CQvahelperDlg dialog;
    m_pMainWnd = &dialog;
    _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_SINGLEUSE);
    dialog.DoModal();
    m_pMainWnd = nullptr;
    _Module.RevokeClassObjects();
    _Module.Term();
  }

  static void Work(const CQvahelperCommandLineInfo& info) {
    _Module.RegisterServer();
    CString title;
    GetApplicationTitle(title, nullptr);
    if (info.m_bLaunchBrowser) LaunchBrowser(title);
    if (info.m_bCheckMail)
      CheckMail(title);
    else if (info.m_bSendAndReceive)
      SendAndReceive(info.m_strClient);
    else if (info.m_bUninstall)
      runUninstall(title);
    else if (info.m_bSetup)
      runSetup(title);
  }
};

CQvahelperApp theApp;

}  // namespace
