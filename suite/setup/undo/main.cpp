// Takes back the last update of the suite.
#include <cstdio>

#include "platform/kernel/kernel.h"
#include "platform/windows/framework/framework.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/setup/undo/channels.h"
#include "suite/setup/undo/resource.h"

namespace {

struct Program {
  LPCSTR mutex;
  int name;
};
constexpr Program programs[] = {{"Q50_patchtray_Mutex", IDS_UPDATE_MANAGER},
                                {"Q50_ConnMngr_Mutex", IDS_CONNECTION_MANAGER},
                                {"Q50_Toolbar_Mutex", IDS_TOOLBAR},
                                {"Q50_SupWiz_Mutex", IDS_SUPPORT_WIZARD},
                                {"OH_Browser_Mutex", IDS_OLD_SUPPORT_WIZARD},
                                {"Q50_ProfileMgr_Mutex", IDS_SIGN_ON},
                                {"OH_Setup_Mutex", IDS_OLD_SETUP},
                                {"OH_Access_Mutex", IDS_OLD_SUITE},
                                {"OH_Dialer_Mutex", IDS_OLD_DIALER},
                                {"Quorvanta_Toolbar_Is_Running", IDS_OLD_TOOLBAR},
                                {"OH_SupWiz_Mutex", IDS_OLD_SUPPORT_WIZARD}};

CString namesOfRunning() {
  CString names;
  for (const Program& program : programs)
    if (basekit::isHeld(program.mutex)) names += CString(MAKEINTRESOURCE(program.name));
  return names;
}

int say(int textId, const CString& names, UINT buttons) {
  CString text(MAKEINTRESOURCE(textId));
  text.Replace("%s", names);
  return MessageBox(nullptr, text, "", buttons | MB_ICONINFORMATION);
}

// The connection manager takes only the urgent request.
void askToEnd() {
  const UINT message = RegisterWindowMessage("OHExitNow");
  for (const WPARAM urgency : {0, 3})
    BroadcastSystemMessage(BSF_POSTMESSAGE | BSF_IGNORECURRENTTASK, nullptr, message, urgency, 0);
}

bool closePrograms() {
  constexpr DWORD untilTheyHaveEnded = 5000;
  CString names = namesOfRunning();
  if (names.IsEmpty()) return true;
  if (say(IDS_PROGRAMS_RUN, names, MB_OKCANCEL) != IDOK) return false;
  askToEnd();
  Sleep(untilTheyHaveEnded);
  names = namesOfRunning();
  if (!names.IsEmpty()) say(IDS_PROGRAMS_STAY, names, MB_OK);
  return names.IsEmpty();
}

}  // namespace

int WINAPI WinMain(HINSTANCE instance, HINSTANCE, LPSTR commandLine, int show) {
  CWinApp application("Undo");
  if (!AfxWinInit(instance, nullptr, commandLine, show)) {
    std::fputs("Fatal Error: MFC initialization failed\n", stderr);
    return 1;
  }
  const HANDLE only = CreateMutex(nullptr, FALSE, "Q50_Undo_Mutex");
  const bool isFirst = GetLastError() != ERROR_ALREADY_EXISTS;
  if (isFirst && closePrograms()) {
    const CString channel = lastUpdatedChannel();
    if (!channel.IsEmpty()) undoChannel(channel);
  }
  CloseHandle(only);
  AfxWinTerm();
  return 0;
}
