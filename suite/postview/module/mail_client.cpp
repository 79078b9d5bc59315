#include "suite/postview/module/mail_client.h"

#include "suite/pathkit/pathkit.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/module/new_mail_notification_wnd.h"
#include "suite/postview/module/wm_consumer_wnd.h"

namespace {

// In the order in which they need each other.
struct TMailClientState {
  CMailEngine m_engine;
  CMailMessageFrameMgr m_frameMgr;
  CWmConsumerWnd m_consumerWnd;
  CNewMailNotificationWnd m_newMailWnd;
};

TMailClientState& clientState() {
  static TMailClientState state;
  return state;
}

bool createHidden(CWnd& window, const char* title) {
  constexpr DWORD style = WS_POPUP | WS_CHILD | WS_BORDER | WS_SYSMENU;
  return window.CreateEx(0, AfxRegisterWndClass(0), title, style,
                         CRect(-10000, -10000, -9900, -9900), CWnd::GetDesktopWindow(), 0);
}

}  // namespace

CMailEngine& GetMailEngine() { return clientState().m_engine; }
CMailMessageFrameMgr& GetMailFrameMgr() { return clientState().m_frameMgr; }

bool CMailClient::Initialize() {
  TMailClientState& state = clientState();
  if (createHidden(state.m_consumerWnd, "WmProducer_ConsumerWnd"))
    state.m_consumerWnd.AttachToEngine();
  return createHidden(state.m_newMailWnd, "NewMailNotificationWnd");
}

void CMailClient::Uninitialize() {
  CLogTrace::Trace(3, "Entering CMailClient::Uninitialize()");
  TMailClientState& state = clientState();
  state.m_consumerWnd.DetachFromEngine();
  state.m_consumerWnd.DestroyWindow();
  state.m_newMailWnd.DestroyWindow();
  CleanTempFiles();
  state.m_engine.Uninitialize();
  CLogTrace::Trace(3, "Leaving CMailClient::Uninitialize()");
}

// What mail windows left behind. The folder is the person's own.
void CMailClient::CleanTempFiles() {
  char folder[MAX_PATH + 1] = "";
  GetTempPath(sizeof folder, folder);
  for (const char* const pattern : {"qvm*.*", "eml*.*", "qpl*.*", "*.gif", "*.jpg"}) {
    WIN32_FIND_DATA found{};
    const HANDLE search = FindFirstFile(CString(folder) + pattern, &found);
    if (search == INVALID_HANDLE_VALUE) continue;
    do {
      if (!(found.dwFileAttributes & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_SYSTEM)))
        DeleteFile(CString(folder) + found.cFileName);
    } while (FindNextFile(search, &found));
    FindClose(search);
  }
}
