// A program without a WinMain. Its command line says how it ends: "/quit" by a message that
// InitInstance posts, "/refuse" by an InitInstance that answers FALSE.
#include "platform/windows/framework/framework.h"

class CTestApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    if (CString(m_lpCmdLine) == "/refuse") return FALSE;
    PostQuitMessage(18);
    return TRUE;
  }
  int ExitInstance() override {
    const int code = CWinApp::ExitInstance();
    return code ? code : AfxGetThread() == this && m_pszExeName == "test-app" ? 7 : 1;
  }
};

static CTestApp theApp;
