// Windows that play a sound or a film and are asked and told by messages, and the devices behind
// them.
#pragma once

#include "platform/messages/messages.h"

// Commands: to a window as messages, to a device through mciSendCommand.
inline constexpr UINT MCI_OPEN = 0x803;
inline constexpr UINT MCI_CLOSE = 0x804;
inline constexpr UINT MCI_PLAY = 0x806;
inline constexpr UINT MCI_SEEK = 0x807;  // lParam: the place
inline constexpr UINT MCI_STOP = 0x808;
inline constexpr UINT MCI_PAUSE = 0x809;
inline constexpr UINT MCI_RESUME = 0x855;

inline constexpr LONG MCIWND_START = -1;
inline constexpr LONG MCIWND_END = -2;

inline constexpr LRESULT MCI_MODE_STOP = 525;
inline constexpr LRESULT MCI_MODE_PLAY = 526;
inline constexpr LRESULT MCI_MODE_PAUSE = 529;

// Places are frames of a film and milliseconds of a sound.
inline constexpr UINT MCIWNDM_GETDEVICEID = WM_USER + 100;
inline constexpr UINT MCIWNDM_GETPOSITION = WM_USER + 102;
inline constexpr UINT MCIWNDM_GETSTART = WM_USER + 103;
inline constexpr UINT MCIWNDM_GETLENGTH = WM_USER + 104;
inline constexpr UINT MCIWNDM_GETEND = WM_USER + 105;
inline constexpr UINT MCIWNDM_GETMODE = WM_USER + 106;
inline constexpr UINT MCIWNDM_SETZOOM = WM_USER + 108;     // lParam: percent
inline constexpr UINT MCIWNDM_GET_SOURCE = WM_USER + 140;  // lParam: a RECT for the film's own size
// To the parent, with the window and its new mode. At the end of a clip it comes before anybody
// else can see that the place is the end.
inline constexpr UINT MCIWNDM_NOTIFYMODE = WM_USER + 200;

inline constexpr DWORD MCIWNDF_NOPLAYBAR = 0x2;  // there never is one
inline constexpr DWORD MCIWNDF_NOMENU = 0x8;     // nor a menu
inline constexpr DWORD MCIWNDF_NOTIFYMODE = 0x100;

// As large as its film; a sound needs no room. Null when the file can't be played.
HWND MCIWndCreate(HWND parent, HINSTANCE module, DWORD style, LPCSTR file);

using MCIERROR = DWORD;
using MCIDEVICEID = UINT;
inline constexpr MCIERROR MCIERR_INVALID_DEVICE_ID = 257;
inline constexpr MCIERROR MCIERR_UNRECOGNIZED_COMMAND = 261;
inline constexpr MCIERROR MCIERR_INVALID_DEVICE_NAME = 263;
inline constexpr MCIERROR MCIERR_WAVE_OUTPUTSINUSE = 320;

inline constexpr DWORD MCI_FROM = 0x4;
inline constexpr DWORD MCI_TO = 0x8;
inline constexpr DWORD MCI_OPEN_TYPE = 0x2000;

struct MCI_OPEN_PARMS {
  DWORD_PTR dwCallback;
  MCIDEVICEID wDeviceID;
  LPCSTR lpstrDeviceType;  // "avivideo", "waveaudio"
  LPCSTR lpstrElementName;
  LPCSTR lpstrAlias;
};
struct MCI_PLAY_PARMS {
  DWORD_PTR dwCallback;
  DWORD dwFrom;
  DWORD dwTo;
};

// Opens a device by its type and closes it; plays and stops the one of a window. To play from a
// place to the same place only tells whether it could be played now.
MCIERROR mciSendCommand(MCIDEVICEID device, UINT command, DWORD_PTR flags, DWORD_PTR parameters);
