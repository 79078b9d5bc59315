// The toolbar's place at a screen's edge, which other windows keep clear of.
#pragma once

#include "platform/shell/shell.h"
#include "platform/windows/framework/framework.h"

// What the desktop knows of one bar. Gives its place back when it goes.
class CScreenEdge {
 public:
  explicit CScreenEdge(UINT callbackMessage) : m_message(callbackMessage) {}
  ~CScreenEdge() { Unregister(); }
  CScreenEdge(const CScreenEdge&) = delete;
  CScreenEdge& operator=(const CScreenEdge&) = delete;

  bool Register(HWND window);
  void Unregister();
  bool IsRegistered() const { return m_window != nullptr; }

  // What the host and other bars leave of a screen.
  CRect GetFree(const CRect& screen) const;
  // The strip that was granted; without a registration the wish.
  CRect Reserve(int side, const CRect& wish);
  const CRect& GetReserved() const { return m_reserved; }
  int GetSide() const { return m_nSide; }               // where that is
  void ForgetReserved() { m_reserved.SetRectEmpty(); }  // its screen has gone
  void PositionChanged();

  // One bar at each edge may hide itself. False: another one does.
  bool HideAt(int side);
  void HideNowhere();
  bool HidesItself() const { return m_nHidingSide >= 0; }

 private:
  APPBARDATA Data() const;

  const UINT m_message;
  HWND m_window;
  CRect m_reserved;
  int m_nSide = -1;
  int m_nHidingSide = -1;
};
