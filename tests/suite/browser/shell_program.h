// The shell as a part of the test's own program, on a computer with an account.
#pragma once

#include <gmock/gmock.h>

#include "suite/browser/app.h"
#include "suite/browser/main_frame.h"
#include "suite/browser/resource.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/skinframe/skinframe.h"
#include "tests/suite/browser/guest/guest.h"
#include "tests/suite/dialhub/support.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/skinframe/program.h"
#include "tests/support/idle.h"

using namespace dialtest;

// Registers a copy of the guest component.
inline void invite(const CString& name, DWORD priority, bool isMissing = false) {
  const CString file = "C:\\Quorvanta\\" + name + ".dll";
  if (!isMissing) CopyFile(programFolder() + "\\guest.dll", file, FALSE);
  static int number = 0;
  CString key;
  key.Format("%s\\{0000000%d-E792-11D2-8596-0050041B9D8E}", CString(shell::componentsKey),
             ++number);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Component", file);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Internal Name", name);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Priority", priority);
}
inline void tell(const CString& guest, LPCSTR function, LPCSTR part) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Guests\\" + guest, function, CString(part));
}

// The calls that guests noted since they were last taken: "name.function", one a line.
inline std::vector<std::string> seeCalls() {
  std::vector<std::string> calls;
  CStdioFile file;
  CString line;
  if (file.Open("C:\\calls.txt", CFile::modeRead))
    while (file.ReadString(line)) calls.emplace_back(line.GetString());
  return calls;
}
inline std::vector<std::string> takeCalls() {
  std::vector<std::string> calls = seeCalls();
  DeleteFile("C:\\calls.txt");
  return calls;
}
inline std::vector<std::string> takeCalls(const std::string& function) {
  std::vector<std::string> calls = takeCalls();
  std::erase_if(calls, [&](const std::string& call) { return !call.ends_with("." + function); });
  return calls;
}

class Shell {
 public:
  // Without a profile there is no shell.
  static void prepare() {
    prepareComputer();
    CreateDirectoryPath("C:\\Quorvanta");
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", programFolder());
    Program("dialhub.exe /RegServer").exitCode();
  }
  explicit Shell(const char* commandLine = "") : m_line(commandLine) {
    AfxWinInit(GetModuleHandle(nullptr), nullptr, m_line.GetBuffer(), SW_SHOWNORMAL);
    started = shellApp().InitInstance();
    idle();
  }
  ~Shell() {
    if (CMainFrame* const frame = shellApp().GetFrame()) {
      platform::test::answer(IDD_LOGOUT, [](HWND dialog) {
        CheckRadioButton(dialog, IDC_EXIT_DISCONNECT, IDC_WORK_OFFLINE, IDC_EXIT);
        SendMessage(dialog, WM_COMMAND, IDOK, 0);
      });
      frame->SendMessage(WM_CLOSE);
    }
    if (shellApp().m_pMainWnd) shellApp().m_pMainWnd->DestroyWindow();
    shellApp().ExitInstance();
    AfxWinTerm();
    Manager::ask(requestClose);
  }

  CMainFrame& frame() { return *shellApp().GetFrame(); }
  CToolBarCtrl& toolBar() {
    return static_cast<CToolBar*>(
               CWnd::FromHandlePermanent(GetDlgItem(GetDlgItem(frame(), AFX_IDW_TOOLBAR), 59393)))
        ->GetToolBarCtrl();
  }
  bool shows(int command) { return toolBar().IsButtonHidden(command) == 0; }
  LRESULT send(LPCSTR message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return frame().SendMessage(RegisterWindowMessage(message), wParam, lParam);
  }

  // What happens between two actions of a person.
  static void idle() { ::idle(shellApp()); }

  BOOL started = FALSE;

 private:
  CString m_line;
};
