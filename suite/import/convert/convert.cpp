// Copies bookmarks and address books of other programs into the suite. Hosts load the library by
// name.
#include "suite/import/convert/convert_dialog.h"
#include "suite/profilestore/profilestore.h"

class CConvertApp : public CWinApp {
 public:
  CConvertApp() : CWinApp("convert") {}

  // Loading the library must not open windows; the theme is the program's, if it has one.
  void Start() {
    if (std::exchange(m_bStarted, true)) return;
    InitUtilsDLL();
    InitGuiDLL();
    InitSetDataDLL();
    InitProfileDLL();
    if (!VerifyGraphics()) InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  }

 private:
  bool m_bStarted = false;
};
static CConvertApp theApp;

static bool run(int mode, const char* caller) {
  CoInitialize(nullptr);
  const INT_PTR result = CConvertDlg(mode, caller).DoModal();
  CoUninitialize();
  return result == IDOK;
}

extern "C" {

// `mode` is a ConvertMode, `caller` "bramble" from the shell's components. TRUE when something was
// converted.
BOOL WINAPI RunConvert(int mode, const char* caller) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  theApp.Start();
  EMessageBox(nullptr,
              "Quorvanta Converter may not convert properly from browsers "
              "or email programs while they are running. Please close any "
              "such program (like Internet Explorer, Netscape browser or "
              "AOL) that you wish to convert addresses or bookmarks from.",
              converterTitle, MB_ICONINFORMATION);
  return run(mode, caller);
}

BOOL WINAPI Convert() {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  theApp.Start();
  return run(convertAll, "");
}

}  // extern "C"
