// How the toolbar looks and where it stands.
#pragma once

#include "platform/windows/framework/framework.h"

class CABarStatus {
 public:
  enum Side { floating = -1, left = 0, top = 1, right = 2, bottom = 3 };
  static constexpr int unknownPlace = -1;  // either part of m_position: the screen's lower right

  void Load();
  bool Save() const;
  bool IsPlaceKnown() const { return m_position.x != unknownPlace && m_position.y != unknownPlace; }

  BOOL m_bDockable = TRUE;
  BOOL m_bAutoHide = FALSE;
  int m_nDockSide = floating;
  BOOL m_bHidden = FALSE;  // to its tray icon; not stored
  CPoint m_position;       // of the floating window
  int m_nLayout = 0;       // columns of the floating window; 0: as many as it has buttons
  BOOL m_bLargeButtons = TRUE;
  BOOL m_bAlwaysOnTop = FALSE;
  DWORD m_dwTipOfTheDay = 0xFFFF0000;  // kept for others
  BOOL m_bStartWithWindows = TRUE;

 private:
  bool LoadOlderForm();
};
