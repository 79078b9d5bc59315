// The window class "MDICLIENT": the area of a frame in which child frames lie over each other. It
// answers the WM_MDI* messages, lists its children in the frame's window menu and gives the buttons
// of a maximised child a place in the menu bar. Children paint their own frames, also minimised.
#pragma once

#include "platform/windows/windows.h"

inline constexpr const char* MDICLIENTCLASSNAME = "MDICLIENT";
inline constexpr DWORD MDIS_ALLCHILDSTYLES = 1;  // children keep the styles that they were given

struct CLIENTCREATESTRUCT {
  HMENU hWindowMenu;  // where the children are listed
  UINT idFirstChild;  // the first child's command there
};

struct MDICREATESTRUCT {
  LPCSTR szClass;
  LPCSTR szTitle;
  HINSTANCE hOwner;
  int x;
  int y;
  int cx;
  int cy;
  DWORD style;
  LPARAM lParam;
};

// WM_MDITILE and WM_MDICASCADE
inline constexpr UINT MDITILE_VERTICAL = 0;
inline constexpr UINT MDITILE_HORIZONTAL = 1;
inline constexpr UINT MDITILE_SKIPDISABLED = 2;

// The defaults of the frame around an MDI client and of the frames in it.
LRESULT DefFrameProc(HWND frame, HWND client, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT DefMDIChildProc(HWND child, UINT message, WPARAM wParam, LPARAM lParam);
// Ctrl+F4 closes the active child, Ctrl+F6 and Ctrl+Tab go to the next.
BOOL TranslateMDISysAccel(HWND client, MSG* message);
