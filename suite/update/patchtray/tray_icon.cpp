#include "suite/update/patchtray/tray_icon.h"

#include "suite/update/patchcore/patchcore.h"
#include "suite/update/patchtray/resource.h"

void CTrayIcon::Create(CWnd& window, UINT message) {
  m_data.cbSize = sizeof m_data;
  m_data.hWnd = window;
  m_data.uID = 3;
  m_data.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP;
  m_data.uCallbackMessage = message;
  m_data.hIcon = AfxGetApp()->LoadIcon(IDI_TRAY);
  lstrcpyn(m_data.szTip, CString(MAKEINTRESOURCE(IDS_TRAY_TIP)), sizeof m_data.szTip);
  Shell_NotifyIcon(NIM_ADD, &m_data);
}

CTrayIcon::~CTrayIcon() {
  if (m_data.cbSize) Shell_NotifyIcon(NIM_DELETE, &m_data);
}

void CTrayIcon::OnMouse(LPARAM mouse) {
  if (mouse == WM_LBUTTONDBLCLK) SendMessage(m_data.hWnd, WM_COMMAND, ID_SHOW_CHANNELS, 0);
  if (mouse == WM_RBUTTONUP) ShowMenu();
}

void CTrayIcon::ShowMenu() {
  CMenu menu;
  menu.LoadMenu(IDM_TRAY);
  CMenu* const popup = menu.GetSubMenu(0);
  SetMenuDefaultItem(*popup, ID_SHOW_CHANNELS, FALSE);
  CPoint point;
  GetCursorPos(&point);
  SetForegroundWindow(m_data.hWnd);  // else the menu stays when the user clicks elsewhere
  popup->TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y,
                        CWnd::FromHandle(m_data.hWnd));
  PostMessage(m_data.hWnd, WM_NULL, 0, 0);
}
