// Registers or unregisters one document or settings component of the suite; install scripts run it.
//   compreg /S /Rpostview.dll
// The exit code is 0 when that worked.
#include "platform/kernel/kernel.h"
#include "platform/windows/framework/framework.h"
#include "suite/setup/compreg/resource.h"

namespace {

class CCompRegCommandLine : public CCommandLineInfo {
 public:
  void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL) override {
    const CString text = parameter;
    if (!isFlag) {
      m_strComponent = text;
      return;
    }
    const char letter = text.Left(1).MakeUpper()[0];
    if (letter == 'S') m_bSilent = true;
    if (letter != 'R' && letter != 'U') return;
    m_bRegisters = letter == 'R';
    m_strComponent = text.Mid(1);
  }

  CString m_strComponent;
  bool m_bRegisters = true;
  bool m_bSilent = false;
};

// The answer of the last entry that the component has; 0 without any.
int callEntries(const CString& component, std::initializer_list<LPCSTR> names) {
  const HMODULE library = LoadLibrary(component);  // until the program's end
  int result = 0;
  try {
    for (const LPCSTR name : names)
      if (const auto enter =
              library ? reinterpret_cast<int (*)()>(GetProcAddress(library, name)) : nullptr)
        result = enter();
  } catch (CException* exception) {
    exception->Delete();
    return 0;
  } catch (...) {
    return 0;
  }
  return result;
}

class CCompRegApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    CCompRegCommandLine command;
    ParseCommandLine(command);
    if (command.m_strComponent.IsEmpty()) return FALSE;
    const bool done =
        command.m_bRegisters
            ? callEntries(command.m_strComponent, {"RegisterDocComponent", "RegisterCfgComponent"})
            : callEntries(command.m_strComponent,
                          {"UnRegisterDocComponent", "UnRegisterCfgComponent"});
    m_nExitCode = done ? 0 : 1;
    if (command.m_bSilent) return FALSE;
    const int text = command.m_bRegisters ? (done ? IDS_REGISTERED : IDS_NOT_REGISTERED)
                                          : (done ? IDS_UNREGISTERED : IDS_NOT_UNREGISTERED);
    ::MessageBox(nullptr, CString(MAKEINTRESOURCE(text)), AfxGetAppName(), MB_OK);
    return FALSE;
  }
  int ExitInstance() override {
    CWinApp::ExitInstance();
    return m_nExitCode;
  }

 private:
  int m_nExitCode = 1;
};

CCompRegApp theApp;

}  // namespace
