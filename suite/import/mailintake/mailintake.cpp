// Imports the mail of another program into a profile's mailbox. The mail client loads the library
// by name, with its own profile closed.
#include "suite/basekit/basekit.h"
#include "suite/import/mailintake/wizard.h"
#include "suite/profilestore/profilestore.h"

class CMailIntakeApp : public CWinApp {
 public:
  CMailIntakeApp() : CWinApp("mailintake") {}

  // Loading the library must not open windows; the theme is the program's, if it has one.
  void Start() {
    if (std::exchange(m_bStarted, true)) return;
    InitUtilsDLL();
    InitGuiDLL();
    InitProfileDLL();
    if (!VerifyGraphics()) InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  }

 private:
  bool m_bStarted = false;
};
static CMailIntakeApp theApp;

// Always 1. Without a profile the user chooses one. Setup offers it to those who have old mail.
extern "C" BOOL WINAPI MailImport(HWND parent, const char* profile) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  theApp.Start();
  CoInitialize(nullptr);
  if (!IsSetupMode() || isMailThere())
    CMailImportWizard(profile, parent ? CWnd::FromHandle(parent) : nullptr).DoModal();
  CoUninitialize();
  return TRUE;
}
