#include "suite/dockbar/bar/screen_edge.h"

APPBARDATA CScreenEdge::Data() const {
  APPBARDATA data{};
  data.cbSize = sizeof data;
  data.hWnd = m_window;
  data.uCallbackMessage = m_message;
  return data;
}

bool CScreenEdge::Register(HWND window) {
  if (IsRegistered()) return true;
  m_window = window;
  APPBARDATA data = Data();
  if (SHAppBarMessage(ABM_NEW, &data)) return true;
  m_window = nullptr;
  return false;
}

void CScreenEdge::Unregister() {
  HideNowhere();
  m_reserved.SetRectEmpty();
  if (!IsRegistered()) return;
  APPBARDATA data = Data();
  SHAppBarMessage(ABM_REMOVE, &data);
  m_window = nullptr;
}

CRect CScreenEdge::GetFree(const CRect& screen) const {
  APPBARDATA data = Data();
  data.rc = screen;
  SHAppBarMessage(ABM_QUERYPOS, &data);
  return data.rc;
}

CRect CScreenEdge::Reserve(int side, const CRect& wish) {
  if (!IsRegistered()) return wish;
  APPBARDATA data = Data();
  data.uEdge = static_cast<UINT>(side);
  data.rc = wish;
  SHAppBarMessage(ABM_SETPOS, &data);
  m_nSide = side;
  return m_reserved = data.rc;
}

void CScreenEdge::PositionChanged() {
  if (!IsRegistered()) return;
  APPBARDATA data = Data();
  SHAppBarMessage(ABM_WINDOWPOSCHANGED, &data);
}

bool CScreenEdge::HideAt(int side) {
  if (m_nHidingSide == side) return true;
  HideNowhere();
  APPBARDATA data = Data();
  data.uEdge = static_cast<UINT>(side);
  if (SHAppBarMessage(ABM_GETAUTOHIDEBAR, &data)) return false;
  data.lParam = TRUE;
  if (!SHAppBarMessage(ABM_SETAUTOHIDEBAR, &data)) return false;
  m_nHidingSide = side;
  return true;
}

void CScreenEdge::HideNowhere() {
  if (!HidesItself()) return;
  APPBARDATA data = Data();
  data.uEdge = static_cast<UINT>(std::exchange(m_nHidingSide, -1));
  SHAppBarMessage(ABM_SETAUTOHIDEBAR, &data);
}
