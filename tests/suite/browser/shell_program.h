// The shell as a part of the test's own program, on a computer with an account.
#pragma once

#include <gmock/gmock.h>

#include "suite/browser/app.h"
#include "suite/browser/main_frame.h"
#include "suite/browser/resource.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/skinframe/skinframe.h"
#include "tests/suite/browser/guest/guest.h"
#include "tests/suite/browser/guest/invitation.h"
#include "tests/suite/dialhub/support.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/skinframe/program.h"
#include "tests/support/idle.h"

using namespace dialtest;

class Shell {
 public:
  // Without a profile there is no shell.
  static void prepare() {
    // The order matters: the computer comes first, then the folder and registry entry, and the
    // connection program registers itself last. exitCode waits for that, so a Shell made
    // afterwards finds everything in place.
    prepareComputer();
    CreateDirectoryPath("C:\\Quorvanta");
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", programFolder());
    Program("dialhub.exe /RegServer").exitCode();
  }
  explicit Shell(const char* commandLine = "") : m_line(commandLine) {
    // The application gets a pointer into m_line, so the string has to live as long as the shell.
    AfxWinInit(GetModuleHandle(nullptr), nullptr, m_line.GetBuffer(), SW_SHOWNORMAL);
    started = shellApp().InitInstance();
    idle();
  }
  ~Shell() {
    // There is no frame when the start failed or the test has already ended the shell.
    if (CMainFrame* const frame = shellApp().GetFrame()) {
      // Closing may ask what to do. The answer is lined up first, or the close would wait for a
      // person.
      platform::test::answer(IDD_LOGOUT, [](HWND dialog) {
        CheckRadioButton(dialog, IDC_EXIT_DISCONNECT, IDC_WORK_OFFLINE, IDC_EXIT);
        SendMessage(dialog, WM_COMMAND, IDOK, 0);
      });
      frame->SendMessage(WM_CLOSE);
    }
    // The window is still there if a component refused the exit; it goes without further
    // questions, so that the next test can start afresh.
    if (shellApp().m_pMainWnd) shellApp().m_pMainWnd->DestroyWindow();
    shellApp().ExitInstance();
    AfxWinTerm();
    Manager::ask(requestClose);
  }

  CMainFrame& frame() { return *shellApp().GetFrame(); }
  CToolBarCtrl& toolBar() {
    // FromHandlePermanent gives the shell's own object and no temporary wrapper, which is what
    // makes the cast to CToolBar valid.
    return static_cast<CToolBar*>(
               CWnd::FromHandlePermanent(GetDlgItem(GetDlgItem(frame(), AFX_IDW_TOOLBAR), 59393)))
        ->GetToolBarCtrl();
  }
  bool shows(int command) { return toolBar().IsButtonHidden(command) == 0; }
  LRESULT send(LPCSTR message, WPARAM wParam = 0, LPARAM lParam = 0) {
    // The same text gives the same message number everywhere in the session, so tests can send the
    // shell's messages by name.
    return frame().SendMessage(RegisterWindowMessage(message), wParam, lParam);
  }

  // What happens between two actions of a person.
  static void idle() { ::idle(shellApp()); }

  BOOL started = FALSE;

 private:
  CString m_line;
};
