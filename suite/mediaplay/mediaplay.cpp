/*
 * Carries out the calls by which a program opens and steers one clip. MediaOpen takes the player
 * out of the request, finds and checks the clip, and runs it in a modal dialog or a play bar. The
 * player goes back into the request unless the call failed or waited here for the end; then it is
 * destroyed. A player that went back is the caller's, who hands it to the other functions until
 * MediaClose frees it.
 */
#include "suite/mediaplay/mediaplay.h"

#include "platform/media/mci.h"
#include "platform/media/sound.h"
#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/mediaplay/player_dialog.h"
#include "suite/mediaplay/resource.h"
#include "suite/mediaplay/sound_support.h"
#include "suite/skinframe/library.h"

namespace {

// The library's own application: its resources come from here, whoever calls.
class CMediaPlayApp : public CWinApp {
 public:
  CMediaPlayApp() : CWinApp("mediaplay") {}

  void Start() {
    if (std::exchange(m_bStarted, true)) return;
    InitUtilsDLL();
    InitGuiDLL();
    InitSetDataDLL();
  }

 private:
  bool m_bStarted = false;
};
CMediaPlayApp application;

bool canShow(const CString& path) {
  constexpr DWORD fewestColors = 256;
  return clipKindOf(path) != ClipKind::video ||
         (VerifyMediaControlDevice("avivideo") && DisplayableColors() >= fewestColors);
}

// Until the clip has ended, which closes the player's window.
void waitForEnd(CPlayBar& player) {
  while (player.m_hWnd && player.CanGoOn()) {
    MSG message;
    if (!GetMessage(&message, nullptr, 0, 0)) {
      PostQuitMessage(static_cast<int>(message.wParam));  // it is the caller's
      return;
    }
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
}

bool openPlayer(_MEDIASTRUCT& request, std::unique_ptr<CPlayBar>& player) {
  if (!player) {
    player = std::make_unique<CPlayBar>();
    return player->Open(request);
  }
  player->ShowWindow(request.dwFlags & mediaHideBar ? SW_HIDE : SW_SHOW);
  // A player used again keeps the flags, owner and frame of its first Open; its clip is new.
  return player->Reopen(request.szPath);
}

int open(_MEDIASTRUCT& request, std::unique_ptr<CPlayBar>& player) {
  if ((request.dwFlags & mediaNeedsSound) && waveOutGetNumDevs() == 0) return E_FAIL;
  CString path = request.szPath;
  if (!findClip(path) || path.GetLength() >= MAX_PATH || !canShow(path)) return E_FAIL;
  // The caller gets back the path that was found, with wildcards resolved.
  lstrcpyn(request.szPath, path, sizeof request.szPath);
  if (request.dwFlags & mediaModal) {
    CMediaPlayerDlg dialog(path, request.dwFlags, CWnd::FromHandle(request.hwndOwner));
    return static_cast<int>(dialog.DoModal());
  }
  if (!openPlayer(request, player)) return E_FAIL;
  const auto button = [&](int id) { return ::GetDlgItem(player->m_hWnd, id); };
  request.hwndPlay = button(IDC_PLAY);
  request.hwndStop = button(IDC_STOP);
  return 0;
}

void close(std::unique_ptr<CPlayBar> player) {
  // The window has to go before the object. After a wait it may be gone already.
  if (player && player->m_hWnd) player->DestroyWindow();
}

}  // namespace

// Two statements, so it has to stand at the head of a function's block: the module state it
// switches to lasts until that block ends.
#define ENTER_LIBRARY()                        \
  AFX_MANAGE_STATE(AfxGetStaticModuleState()); \
  application.Start()

int MediaOpen(_MEDIASTRUCT* request) {
  ENTER_LIBRARY();
  std::unique_ptr<CPlayBar> player(
      static_cast<CPlayBar*>(std::exchange(request->pPlayer, nullptr)));
  const int result = open(*request, player);
  const bool isModal = (request->dwFlags & mediaModal) && result >= 0;
  // A dialog may end with 0 too, and there may be no player then, so isModal keeps it from the
  // wait.
  if (result == 0 && (request->dwFlags & mediaWait) && !isModal) {
    waitForEnd(*player);
  } else if (result == 0 || isModal) {
    request->pPlayer = player.release();
  }
  close(std::move(player));
  return result;
}

int MediaPlay(CPlayBar* player) {
  ENTER_LIBRARY();
  // TogglePlay would pause a running clip, and show a message when the device can't play; both are
  // checked first.
  if (player && MediaGetStatus(player) != MCI_MODE_PLAY && canPlay(player->GetMediaWindow()))
    player->TogglePlay();
  return 0;
}

int MediaPause(CPlayBar* player) {
  ENTER_LIBRARY();
  if (player && MediaGetStatus(player) == MCI_MODE_PLAY) player->TogglePlay();
  return 0;
}

int MediaStop(CPlayBar* player) {
  ENTER_LIBRARY();
  if (player) player->Stop();
  return 0;
}

int MediaClose(CPlayBar* player) {
  ENTER_LIBRARY();
  close(std::unique_ptr<CPlayBar>(player));
  return 0;
}

int MediaGetStatus(CPlayBar* player) {
  if (!player) return 0;
  return static_cast<int>(SendMessage(player->GetMediaWindow(), MCIWNDM_GETMODE, 0, 0));
}

int MediaInitialize() {
  ENTER_LIBRARY();
  return hasSoundSupport();
}
