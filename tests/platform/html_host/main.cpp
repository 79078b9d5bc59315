// html-host.exe [ADDRESS [PICTURE.png]]: with a picture's name it ends once the page is there.
#include "tests/platform/html_host/browser_frame.h"

class CHostApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    const CString commandLine = m_lpCmdLine;
    CString address, picture;
    AfxExtractSubString(address, commandLine, 0, ' ');
    AfxExtractSubString(picture, commandLine, 1, ' ');
    m_pMainWnd = new CBrowserFrame(address.IsEmpty() ? "about:blank" : address, picture);
    m_pMainWnd->ShowWindow(SW_SHOW);
    return TRUE;
  }
};
CHostApp theApp;
