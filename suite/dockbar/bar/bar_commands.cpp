// The commands of the toolbar's menu.
#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/dialogs/link_sheets.h"
#include "suite/dockbar/dialogs/manager_shutdown.h"
#include "suite/dockbar/resource.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char product[] = "Quorvanta Toolbar 5.0";
constexpr int touchingDistance = 10;

CString startupShortcut() {
  char folder[MAX_PATH] = "";
  if (!SHGetSpecialFolderPath(nullptr, folder, WindowsNT() ? CSIDL_COMMON_STARTUP : CSIDL_STARTUP,
                              TRUE))
    return {};
  CString path = folder;
  QvaPathAppend(path, "Quorvanta Toolbar 5.0.lnk");
  return path;
}

}  // namespace

void CABarWndRoot::OnRButtonDown(UINT, CPoint point) {
  m_subfolder.Hide();
  ClientToScreen(&point);
  ShowMenu(IDM_BAR, point);
}

void CABarWndRoot::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) == SC_CLOSE) {
    PostMessage(WM_CLOSE);
  } else {
    CWndBtnHolder::OnSysCommand(command, lParam);
  }
}

void CABarWndRoot::ShowMenu(UINT menuId, CPoint point) {
  CMenu menu;
  if (!menu.LoadMenu(menuId)) return;
  CMenu& popup = *menu.GetSubMenu(0);
  const auto check = [&](UINT command, BOOL on) {
    popup.CheckMenuItem(command, MF_BYCOMMAND | (on ? MF_CHECKED : MF_UNCHECKED));
  };
  check(ID_ALWAYS_ON_TOP, m_status.m_bAlwaysOnTop);
  check(ID_DOCKABLE, m_status.m_bDockable);
  check(ID_AUTO_HIDE, m_status.m_bAutoHide);
  check(ID_SMALL_BUTTONS, !m_status.m_bLargeButtons);
  check(ID_START_WITH_WINDOWS, m_status.m_bStartWithWindows);
  popup.EnableMenuItem(ID_AUTO_HIDE, MF_BYCOMMAND | (IsDocked() ? MF_ENABLED : MF_GRAYED));
  UINT command = 0;
  {
    const CBarDialogOpen open(*this);
    SetForegroundWindow();
    command = static_cast<UINT>(popup.TrackPopupMenu(
        TPM_LEFTALIGN | TPM_LEFTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY, point.x, point.y, this));
  }
  if (command) PostMessage(WM_COMMAND, command);
}

BOOL CABarWndRoot::OnCommand(WPARAM wParam, LPARAM lParam) {
  const UINT command = LOWORD(wParam);
  if (command == ID_DOCK) {
    if (lParam) {
      Dock(FALSE);
    } else {
      Float();
    }
    return TRUE;
  }
  if (CWndBtnHolder::OnCommand(wParam, lParam)) return TRUE;
  RunCommand(command);
  return TRUE;
}

void CABarWndRoot::RunCommand(UINT command) {
  m_subfolder.Hide();
  switch (command) {
    case ID_CLOSE_BAR:
      DestroyWindow();
      return;
    case ID_NEW_BUTTON:
      return AddNewButton(m_root);
    case ID_NEW_FOLDER:
      return AddNewFolder();
    case ID_ABOUT:
      return ShowAbout();
    case ID_HELP_TOPICS: {
      CString file = GetInstallDir();
      QvaPathAppend(file, "dockbar.hlp");
      ::WinHelp(m_hWnd, file, HELP_CONTENTS, 0);
      return;
    }
    case ID_ALWAYS_ON_TOP:
      m_status.m_bAlwaysOnTop = !m_status.m_bAlwaysOnTop;
      SetAlwaysOnTop();
      break;
    case ID_DOCKABLE:
      ToggleDockable();
      break;
    case ID_AUTO_HIDE:
      ToggleAutoHide();
      break;
    case ID_SMALL_BUTTONS:
      m_status.m_bLargeButtons = !m_status.m_bLargeButtons;
      Resize();
      break;
    case ID_START_WITH_WINDOWS:
      ToggleStartWithWindows();
      break;
    case ID_HIDE_TO_TRAY:
      HideToTray();
      break;
    case ID_RESTORE_FROM_TRAY:
      RestoreFromTray();
      break;
    default:
      return;
  }
  m_status.Save();
}

// A bar that hides itself must come out above the others.
void CABarWndRoot::SetAlwaysOnTop() {
  const BOOL onTop = m_status.m_bAlwaysOnTop || m_edge.HidesItself();
  SetWindowPos(onTop ? &wndTopMost : &wndNoTopMost, 0, 0, 0, 0,
               SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

// In a corner the one where it was docked before, if any.
int CABarWndRoot::GetTouchedSide() const {
  CRect place;
  GetWindowRect(&place);
  const CRect screen = GetVirtualScreen();
  const std::pair<int, bool> sides[] = {
      {CABarStatus::left, place.left <= screen.left + touchingDistance},
      {CABarStatus::top, place.top <= screen.top + touchingDistance},
      {CABarStatus::right, place.right >= screen.right - touchingDistance},
      {CABarStatus::bottom, place.bottom >= screen.bottom - touchingDistance}};
  int first = CABarStatus::floating;
  for (const auto& [side, isTouched] : sides) {
    if (isTouched && side == m_nFormerSide) return side;
    if (isTouched && first == CABarStatus::floating) first = side;
  }
  return first;
}

void CABarWndRoot::ToggleDockable() {
  m_status.m_bDockable = !m_status.m_bDockable;
  if (m_status.m_bDockable) {
    m_status.m_nDockSide = GetTouchedSide();
    Dock(FALSE);
    return;
  }
  m_nFormerSide = m_status.m_nDockSide;
  if (!IsDocked()) return;
  const int side = m_status.m_nDockSide;
  const CRect screen = GetVirtualScreen(), size = GetFloatingRect();
  m_status.m_position = {screen.left + touchingDistance, screen.top + touchingDistance};
  if (side == CABarStatus::right)
    m_status.m_position.x = screen.right - touchingDistance - size.Width();
  if (side == CABarStatus::bottom)
    m_status.m_position.y = screen.bottom - touchingDistance - size.Height();
  Float();
}

void CABarWndRoot::ToggleAutoHide() {
  m_status.m_bAutoHide = !m_status.m_bAutoHide;
  if (!m_status.m_bAutoHide) m_edge.HideNowhere();
  m_bShown = TRUE;
  Dock(FALSE);
}

void CABarWndRoot::ToggleStartWithWindows() {
  m_status.m_bStartWithWindows = !m_status.m_bStartWithWindows;
  const CString path = startupShortcut();
  if (path.IsEmpty()) return;
  if (!m_status.m_bStartWithWindows) {
    DeleteFile(path);
  } else if (!FileExists(path)) {
    char program[MAX_PATH] = "";
    GetModuleFileName(nullptr, program, sizeof program);
    m_status.m_bStartWithWindows = CreateLink(program, path, product, "", program, 0) == 0;
  }
}

void CABarWndRoot::HideToTray() {
  const int side = m_status.m_nDockSide;
  if (IsDocked()) Float();
  m_status.m_nDockSide = side;  // for its return
  m_status.m_bHidden = TRUE;
  ShowWindow(SW_HIDE);
  EnableWindow(FALSE);
}

void CABarWndRoot::RestoreFromTray() {
  m_status.m_bHidden = FALSE;
  Resize();
  EnableWindow();
  ShowWindow(SW_SHOW);
  SetForegroundWindow();
}

void CABarWndRoot::AddNewFolder() {
  const CBarDialogOpen open(*this);
  if (auto folder = makeNewFolder(*this)) AddButton(std::move(folder), m_root.CountFolders());
}

void CABarWndRoot::ShowAbout() {
  const CBarDialogOpen open(*this);
  COHAboutBox(m_hIcon, product, this).DoModal();
}

void CABarWndRoot::ShutDownManager() {
  const CBarDialogOpen open(*this);
  CManagerShutdownDlg(this).DoModal();
}
