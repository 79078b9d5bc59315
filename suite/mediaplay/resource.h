// Numbers of the library's resources.
#pragma once

// Ties strings, pictures, dialogs and their controls to the code that loads them; the resource
// script needs the same numbers.
#define IDS_DEVICE_IN_USE 28258
#define IDB_BUTTONS 28259

#define IDD_PLAYER 28262
#define IDI_PLAYER 28263
#define IDC_BAR_PLACE 28270
#define IDC_VIDEO_PLACE 28272

#define IDD_PLAY_BAR 28264
#define IDC_STOP 28274
#define IDC_PLAY 28275
#define IDC_POSITION 28276

#define IDD_FLASH_CLIP 132
#define IDC_MOVIE 28278
