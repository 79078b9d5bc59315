// The toolbar's window: how it begins and ends, its links, and what others tell it.
#include "suite/dockbar/bar/bar_window.h"

#include "suite/basekit/basekit.h"
#include "suite/dockbar/app.h"
#include "suite/dockbar/bar/bar_button.h"
#include "suite/dockbar/dialogs/link_sheets.h"
#include "suite/dockbar/links/link_storage.h"
#include "suite/dockbar/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char title[] = "Quorvanta ToolBar";
constexpr UINT messageEdge = 2034;
constexpr UINT messageTray = 2035;
constexpr UINT messageReserved = 2037;
// The window posts this to itself, to show a message after the current work is done.
constexpr UINT messageTellUnreadable = WM_APP;
constexpr UINT trayIcon = 100;

// The system gives the same number to every program that registers this text, which lets other
// programs send it. The number is known at run time only, so WindowProc compares it.
UINT messageExitNow() {
  static const UINT message = RegisterWindowMessage("OHExitNow");
  return message;
}

UINT messageUpdateToolbar() {
  static const UINT message = RegisterWindowMessage("OHUpdateToolbar");
  return message;
}

}  // namespace

BEGIN_MESSAGE_MAP(CABarWndRoot, CWndBtnHolder)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_QUERYENDSESSION()
ON_WM_KILLFOCUS()
ON_WM_DROPFILES()
ON_WM_RBUTTONDOWN()
ON_WM_SYSCOMMAND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_NCHITTEST()
ON_WM_MOVING()
ON_WM_SIZING()
ON_WM_GETMINMAXINFO()
ON_WM_WINDOWPOSCHANGING()
ON_WM_WINDOWPOSCHANGED()
ON_WM_TIMER()
ON_MESSAGE(WM_EXITSIZEMOVE, &CABarWndRoot::OnExitSizeMove)
ON_MESSAGE(messageEdge, &CABarWndRoot::OnEdgeNotice)
ON_MESSAGE(messageTray, &CABarWndRoot::OnTray)
ON_MESSAGE(messageTellUnreadable, &CABarWndRoot::OnTellUnreadable)
END_MESSAGE_MAP()

CABarWndRoot::CABarWndRoot(CABarStatus& status, const CString& programFolder)
    : CWndBtnHolder(*this),
      m_status(status),
      m_strProgramFolder(programFolder),
      m_subfolder(*this),
      m_edge(messageEdge) {}

// --- Begin and end ---

bool CABarWndRoot::Create() {
  // Loaded before the window exists, because OnCreate runs inside CreateEx and already needs the
  // icon.
  m_hIcon = AfxGetApp()->LoadIcon(IDI_DOCKBAR);
  const LPCSTR kind =
      AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, LoadCursor(nullptr, IDC_ARROW),
                          HBRUSH(COLOR_BTNFACE + 1), m_hIcon);
  const DWORD onTop = m_status.m_bAlwaysOnTop ? WS_EX_TOPMOST : 0;
  // Neither visible nor in its final place: the size is provisional until Resize, and ShowAtStart
  // brings it up. The thick frame lets a floating bar be sized, and as a tool window it gets no
  // button in the taskbar.
  if (!CreateEx(WS_EX_WINDOWEDGE | WS_EX_TOOLWINDOW | onTop, kind, title,
                WS_POPUP | WS_CLIPCHILDREN | WS_SYSMENU | WS_THICKFRAME, 0, 0, 100, 100, HWND(),
                HMENU()))
    return false;
  if (m_subfolder.Create()) return true;
  ShowMessage("Cannot create subfolder window");
  return false;
}

int CABarWndRoot::OnCreate(LPCREATESTRUCT description) {
  // Returning -1 makes CreateEx fail, and with it Create.
  if (CWndBtnHolder::OnCreate(description) != 0) return -1;
  SetIcon(m_hIcon, TRUE);
  SetIcon(m_hIcon, FALSE);
  m_hDragCursor = LoadCursor(nullptr, IDC_SIZEALL);
  DragAcceptFiles();
  m_logo.Create(*this);
  // Needs the window's handle, to which the icon's messages go.
  AddTrayIcon();
  EnableToolTips();
  SetFolder(&m_root);
  return 0;
}

void CABarWndRoot::AddTrayIcon() {
  NOTIFYICONDATA data{};
  data.cbSize = sizeof data;
  data.hWnd = m_hWnd;
  // Window and number together identify the icon. OnDestroy must give the same pair to remove it.
  data.uID = trayIcon;
  data.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP;
  data.uCallbackMessage = messageTray;
  data.hIcon = m_hIcon;
  lstrcpyn(data.szTip, title, sizeof data.szTip);
  Shell_NotifyIcon(NIM_ADD, &data);
}

void CABarWndRoot::OnDestroy() {
  ShowWindow(SW_HIDE);
  // Gives the strip at the edge back while the window that reserved it still exists.
  m_edge.Unregister();
  m_status.Save();
  static_cast<void>(StoreLinks());  // each change has told already when it can't
  if (m_subfolder.m_hWnd) m_subfolder.DestroyWindow();
  NOTIFYICONDATA data{};
  data.cbSize = sizeof data;
  data.hWnd = m_hWnd;
  data.uID = trayIcon;
  Shell_NotifyIcon(NIM_DELETE, &data);
  CWndBtnHolder::OnDestroy();
}

BOOL CABarWndRoot::OnQueryEndSession() {
  m_subfolder.Hide();
  if (!CWndBtnHolder::OnQueryEndSession()) return FALSE;
  // Windows may end the program after this answer without destroying the window, so everything
  // that OnDestroy would store is stored now. If the base class refuses, the session goes on and
  // nothing needs saving yet.
  m_status.Save();
  static_cast<void>(StoreLinks());  // each change has told already when it can't
  return TRUE;
}

// --- Links ---

int CABarWndRoot::LoadTree(BOOL onlyUpdates) {
  // Shortcuts that can't be read are gathered in m_strUnreadable, which OnTellUnreadable shows and
  // empties later.
  ImportToolbarShortcuts(m_strProgramFolder, m_strUnreadable);
  // Taking over just the updates makes sense when the stored links are in the root already. If no
  // reading has succeeded so far, all of them are read, whatever the caller asked for.
  const int count = loadLinks(m_root, onlyUpdates && m_bLoaded);
  // One success is enough: a later failure doesn't take back the links that are already there.
  m_bLoaded = m_bLoaded || count != linksUnreadable;
  ResizeAll();
  // Once the bar is there: neither it nor whoever sent the update waits for the user.
  if (!m_strUnreadable.IsEmpty()) PostMessage(messageTellUnreadable);
  return std::max(count, 0);
}

LRESULT CABarWndRoot::OnTellUnreadable(WPARAM, LPARAM) {
  constexpr int mostLines = 10;
  CString text;
  for (int i = 0; i < std::min<int>(mostLines, m_strUnreadable.GetSize()); ++i)
    text += (i ? "\n" : "") + ("Cannot open shortcut " + m_strUnreadable[i]);
  // Emptied before the dialog opens, so names that arrive while it is open wait for their own
  // message. If two messages were posted for one list, the second finds nothing and returns.
  m_strUnreadable.RemoveAll();
  if (text.IsEmpty()) return 0;
  const CBarDialogOpen open(*this);
  EMessageBox(this, text, "Quorvanta Toolbar 5.0", MB_OK | MB_ICONEXCLAMATION);
  return 0;
}

bool CABarWndRoot::StoreLinks() {
  if (!isSuiteThere()) return true;
  // Saving a root that lacks the stored links would replace them with the few that it has. So they
  // are read first, and if that fails, nothing is written.
  if (!m_bLoaded) m_bLoaded = loadLinks(m_root, FALSE) != linksUnreadable;
  return m_bLoaded && saveLinks(m_root);
}

void CABarWndRoot::SaveTree() {
  const BOOL failed = !StoreLinks();
  // The user hears of the first failure and not of those that follow it. A successful save clears
  // the flag, so a new failure is told again.
  if (failed && !std::exchange(m_bToldUnsaved, TRUE))
    ShowMessage(
        "The buttons can't be saved now.  Maybe the disk is full.  The toolbar tries "
        "again with the next change and when it closes.");
  if (!failed) m_bToldUnsaved = FALSE;
}

BOOL CABarWndRoot::AddButton(std::unique_ptr<CABarLink> link, int position) {
  const BarGrid before = GridAt(m_status.m_nDockSide, m_hMonitor);
  // A floating bar with a single row should still have one after the new button. A layout of 6
  // columns becomes 7 before the base class adds the link, since that already resizes the bar. If
  // the folder is full, the column is taken back.
  const bool isRow = !IsDocked() && before.rows == 1 && GetLinkCount() > 0;
  if (isRow && m_status.m_nLayout > 0) ++m_status.m_nLayout;  // stays one
  if (CWndBtnHolder::AddButton(std::move(link), position)) return TRUE;
  if (isRow && m_status.m_nLayout > 0) --m_status.m_nLayout;
  return FALSE;
}

void CABarWndRoot::LinkGoes(const CABarLink& link) {
  // The open subfolder would keep a pointer to a deleted folder. So this must be called while the
  // link still lives, as RemoveButton does.
  if (m_subfolder.GetFolder() != &link) return;
  m_subfolder.Hide();
  m_subfolder.SetFolder(nullptr);
}

void CABarWndRoot::OpenLink(int position) {
  // Takes a position or a button's control number, as GetLink understands both.
  CABarLink* const link = GetLink(position);
  if (link && link->IsFolder()) {
    const CBarDialogOpen open(*this);
    m_subfolder.Toggle(static_cast<CABarLinkFolder&>(*link));
  } else {
    CWndBtnHolder::OpenLink(position);
  }
}

void CABarWndRoot::ShowProperties(CABarLink& link, const CABarLinkFolder& folder) {
  const CBarDialogOpen open(*this);
  // Nothing is changed or saved when the dialog gives no result or the link is the same as before.
  if (const auto edited = editLink(*this, link, folder); edited && edited->Differs(link)) {
    link.Set(edited->GetName(), edited->GetCommand(), edited->GetIconFile(),
             edited->GetIconIndex());
    SaveTree();
  }
}

void CABarWndRoot::AddNewButton(CABarLinkFolder& folder) {
  const CBarDialogOpen open(*this);
  CABarLinkFolder* target = &folder;
  // The target goes in as the folder that was asked for and may come back as another one.
  auto link = makeNewLink(*this, m_root, target);
  if (!link) return;
  // AddButton checks the room, resizes and saves by itself. For another folder these steps are
  // done here.
  if (target == &m_root) {
    AddButton(std::move(link));
  } else if (target->HasRoom(*link)) {
    target->Add(std::move(link));
    ResizeAll();
    SaveTree();
  } else {
    ShowMessage(CString(MAKEINTRESOURCE(IDS_FOLDER_FULL)));
  }
}

// --- Files from elsewhere ---

void CABarWndRoot::OnDropFiles(HDROP drop) {
  CPoint point;
  const BOOL inside = DragQueryPoint(drop, &point);
  // The index 0xFFFFFFFF asks for the number of files instead of a name.
  const UINT count = DragQueryFile(drop, 0xFFFFFFFF, nullptr, 0);
  char path[MAX_PATH] = "";
  DragQueryFile(drop, 0, path, sizeof path);
  // The handle is invalid from here on, so point, count and path are read before, and no message
  // box keeps the drop waiting.
  DragFinish(drop);
  if (!inside) return;
  ClientToScreen(&point);
  if (count > 1) {
    ShowMessage("You cannot drop more than one file at a time.");
  } else if (GetFileAttributes(path) & FILE_ATTRIBUTE_DIRECTORY) {
    ShowMessage("You cannot drag and drop a directory.");
  } else {
    AddDroppedFile(path, point);
  }
}

void CABarWndRoot::AddDroppedFile(const CString& path, CPoint screen) {
  auto link = CABarLink::FromFile(path);
  if (!link) {
    CString text;
    text.Format("Cannot create a link to %s\n", path.GetString());
    ShowMessage(text);
    return;
  }
  ScreenToClient(&screen);
  // The control number of the button under the mouse, less the first one's, is its link's
  // position. Dropped on a folder, the file goes into it; anywhere else it becomes a button of the
  // bar.
  const HWND child = ::ChildWindowFromPoint(m_hWnd, screen);
  CABarLink* const there = GetLink(::GetDlgCtrlID(child) - IDC_FIRST_BUTTON);
  if (!there || !there->IsFolder()) {
    AddButton(std::move(link));
    return;
  }
  auto& folder = static_cast<CABarLinkFolder&>(*there);
  // A negative result means that the folder has no room. Then nothing has changed and nothing
  // needs saving.
  if (folder.Add(std::move(link)) < 0) {
    ShowMessage(CString(MAKEINTRESOURCE(IDS_FOLDER_FULL)));
    return;
  }
  ResizeAll();
  SaveTree();
}

void CABarWndRoot::ShowMessage(const CString& text) {
  const CBarDialogOpen open(*this);
  EMessageBox(this, text, toolBarCaption, MB_OK | MB_ICONEXCLAMATION);
}

// --- What others say ---

LRESULT CABarWndRoot::OnTray(WPARAM icon, LPARAM mouse) {
  if (icon != trayIcon) return 0;
  if (mouse == WM_LBUTTONDOWN || mouse == WM_LBUTTONDBLCLK) {
    // A bar in the tray comes back; one that is already there just comes to the front.
    if (m_status.m_bHidden) {
      RestoreFromTray();
    } else {
      SetForegroundWindow();
    }
  } else if (mouse == WM_RBUTTONDOWN) {
    CPoint point;
    GetCursorPos(&point);
    ShowMenu(IDM_TRAY, point);
  }
  return 0;
}

LRESULT CABarWndRoot::OnExitNow(WPARAM, LPARAM) {
  CDockBarApp::instance().ReleaseInstance();
  DestroyWindow();
  return 0;
}

LRESULT CABarWndRoot::OnUpdateToolbar(WPARAM, LPARAM) { return LoadTree(TRUE); }

LRESULT CABarWndRoot::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  // The registered messages are compared before the message map sees them. The sender of an update
  // gets the number that LoadTree returns.
  if (message == messageExitNow()) return OnExitNow(wParam, lParam);
  if (message == messageUpdateToolbar()) return OnUpdateToolbar(wParam, lParam);
  if (message == messageReserved) return 1;
  return CWndBtnHolder::WindowProc(message, wParam, lParam);
}

void CABarWndRoot::OnKillFocus(CWnd* next) {
  CWndBtnHolder::OnKillFocus(next);
  // The subfolder stays open while the focus moves within the bar or the subfolder itself. A null
  // window means that the focus went elsewhere, which closes it.
  const bool stays =
      next && (next == this || IsChild(next) || next == &m_subfolder || m_subfolder.IsChild(next));
  if (!stays && m_subfolder.m_hWnd) m_subfolder.Hide();
}
