// Remembered places of windows.
#pragma once

#include "platform/windows/framework/framework.h"

// The place of one window, kept in the default profile under the window's name. A second base
// class of frame windows; the static operations serve all others.
class EXPORTED CWindowState {
 public:
  CWindowState() = default;

  virtual BOOL GetWindowPosition(const char* name, CWnd* reference);
  virtual void SaveWindowPosition(const char* name);
  virtual ~CWindowState() = default;

  // FALSE: nothing was stored that lies on the screen. The rectangle is then a default one in the
  // middle of the reference window or of the screen, and the style stays as it was.
  static BOOL GetWindowPosition(const char* name, CRect& rect, int& maximized, int& minimized,
                                DWORD& style, CWnd* reference);
  static void SaveWindowPosition(const char* name, CRect& rect, int maximized, int minimized,
                                 DWORD style);
  // Where the next document's window goes, in the frame's free area. FALSE, and the rectangle
  // unchanged, when the program's main window holds no such windows.
  static BOOL GetNextMDIChildDefaultRect(CRect& rect);

  int m_bMaximized = 0;
  int m_bMinimized = 0;
  DWORD m_dwStyle = WS_VISIBLE;
  CRect m_rectWindow{0, 0, 0, 0};
  CRect m_rectCreate{0, 0, 0, 0};  // where the window is to be made
};
