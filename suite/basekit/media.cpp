#include "suite/basekit/media.h"

#include <optional>

#include "platform/kernel/modules/modules.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/programs.h"
#include "suite/basekit/registry/settings.h"

namespace {

// The media player library, loaded as long as there are clips.
class MediaPlayer {
 public:
  using OpenFunction = int(_MEDIASTRUCT*);
  using ClipFunction = int(void*);
  using InitializeFunction = int();

  MediaPlayer() : m_library(LoadOHLibraryEx("mediaplay.DLL")) {
    m_complete = m_library && find("MediaOpen", open) && find("MediaPlay", play) &&
                 find("MediaPause", pause) && find("MediaStop", stop) &&
                 find("MediaClose", close) && find("MediaGetStatus", status) &&
                 find("MediaInitialize", initialize);
  }
  ~MediaPlayer() {
    if (m_library) FreeLibrary(m_library);
  }
  MediaPlayer(const MediaPlayer&) = delete;
  MediaPlayer& operator=(const MediaPlayer&) = delete;

  bool isComplete() const { return m_complete; }

  OpenFunction* open = nullptr;
  ClipFunction* play = nullptr;
  ClipFunction* pause = nullptr;
  ClipFunction* stop = nullptr;
  ClipFunction* close = nullptr;
  ClipFunction* status = nullptr;
  InitializeFunction* initialize = nullptr;

 private:
  template <class Function>
  bool find(LPCSTR name, Function*& function) {
    function = reinterpret_cast<Function*>(GetProcAddress(m_library, name));
    return function != nullptr;
  }

  HINSTANCE m_library;
  bool m_complete = false;
};

CCriticalSection playerSection;
int clips = 0;
std::optional<MediaPlayer> player;

bool tell(MediaPlayer::ClipFunction* MediaPlayer::*action, void* clip) {
  if (player && clip) ((*player).*action)(clip);
  return true;
}

}  // namespace

CMedia::CMedia() {
  CSingleLock lock(&playerSection, TRUE);
  ++clips;
  if (player || GetDisableMedia()) return;
  player.emplace();
  if (!player->isComplete()) player.reset();
}

CMedia::~CMedia() {
  MediaClose();
  CSingleLock lock(&playerSection, TRUE);
  if (--clips == 0) player.reset();
}

int CMedia::MediaOpen(_MEDIASTRUCT* block) {
  if (!player) return TRUE;
  block->pPlayer = m_pPlayer;
  const int result = player->open(block);
  const bool opened = result >= 0 && result <= 2;
  // The player destroys itself when it can't open a clip.
  m_pPlayer = opened ? block->pPlayer : nullptr;
  return opened;
}

int CMedia::MediaPlay() { return tell(&MediaPlayer::play, m_pPlayer); }
int CMedia::MediaPause() { return tell(&MediaPlayer::pause, m_pPlayer); }
int CMedia::MediaStop() { return tell(&MediaPlayer::stop, m_pPlayer); }
int CMedia::MediaClose() { return tell(&MediaPlayer::close, std::exchange(m_pPlayer, nullptr)); }
int CMedia::MediaGetMode() { return player && m_pPlayer ? player->status(m_pPlayer) : 0; }
int CMedia::MediaInitialize() { return player ? player->initialize() : TRUE; }

BOOL VerifyMediaControlDevice(const char* type) {
  constexpr UINT openDevice = 0x0803, closeDevice = 0x0804;
  constexpr DWORD_PTR byType = 0x2000;
  struct OpenParameters {
    DWORD_PTR callback;
    UINT device;
    const char* type;
    const char* element;
    const char* alias;
  } parameters{0, 0, type, nullptr, nullptr};
  using SendCommand = DWORD(UINT device, UINT message, DWORD_PTR flags, DWORD_PTR parameters);
  const BoundLibrary library("WINMM.DLL");
  SendCommand* send;
  if (!type || !library.find("mciSendCommandA", send) ||
      send(0, openDevice, byType, reinterpret_cast<DWORD_PTR>(&parameters)) != 0) {
    return FALSE;
  }
  send(parameters.device, closeDevice, 0, 0);
  return TRUE;
}
