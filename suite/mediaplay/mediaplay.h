// Plays one clip for a calling program: a sound, a film or a Flash movie, in a place of the
// caller's own dialog or in a window of the player's. Programs use it through CMedia
// (suite/basekit/media.h), which tells what the request holds.
#pragma once

#include "suite/basekit/media.h"

class CPlayBar;

extern "C" {

// 0; E_FAIL when the clip can't be played; for the player's own window its result. The request's
// player is used again; when that fails it is gone.
int MediaOpen(_MEDIASTRUCT* request);
// These do nothing without a player.
int MediaPlay(CPlayBar* player);
int MediaPause(CPlayBar* player);
int MediaStop(CPlayBar* player);
int MediaClose(CPlayBar* player);
// 525 stopped, 526 playing, 529 paused; 0 without a player.
int MediaGetStatus(CPlayBar* player);
// Whether the computer can play the suite's sounds; installs what it lacks.
int MediaInitialize();

}  // extern "C"
