// Sounds and clips, played by the media player library where there is one.
#pragma once

#include "platform/classlib/classlib.h"

enum MediaFlags : DWORD {
  mediaNoBar = 0x01,
  mediaPlay = 0x02,
  mediaWait = 0x04,
  mediaHideBar = 0x08,
  mediaModal = 0x10,
  mediaFitWindow = 0x20,
  mediaSizable = 0x40,
  mediaNeedsSound = 0x80,
};

// What the player's MediaOpen is given. Set everything to 0 first.
struct _MEDIASTRUCT {
  HWND hwndOwner;
  HWND hwndTabOrder;
  DWORD dwVideoFrameId;   // control that the video is centred on
  DWORD dwPlaceholderId;  // control whose place the play bar takes
  CHAR szPath[MAX_PATH];  // afterwards the file that is played
  DWORD dwFlags;
  void* pPlayer;
  HWND hwndPlay;  // the bar's buttons
  HWND hwndStop;
  HWND hwndVideoFrame;
};

// One clip. The first object of a process loads the player, the last one frees it. Where media are
// switched off or the player is missing, everything succeeds and nothing is heard.
class EXPORTED CMedia {
 public:
  CMedia();
  virtual ~CMedia();
  CMedia(const CMedia&) = delete;
  CMedia& operator=(const CMedia&) = delete;

  int MediaOpen(_MEDIASTRUCT* block);
  int MediaPlay();
  int MediaPause();
  int MediaStop();
  int MediaClose();
  // 526 playing, 529 paused …; 0 without a clip.
  int MediaGetMode();
  // Whether the computer has what the suite's sounds need; installs it if possible.
  int MediaInitialize();

 private:
  void* m_pPlayer = nullptr;
};

// Whether a device such as "avivideo" can be opened.
EXPORTED BOOL VerifyMediaControlDevice(const char* type);
