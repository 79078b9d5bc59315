// The toolbar's window.
#pragma once

#include "suite/dockbar/bar/bar_layout.h"
#include "suite/dockbar/bar/button_holder.h"
#include "suite/dockbar/bar/logo_button.h"
#include "suite/dockbar/bar/screen_edge.h"
#include "suite/dockbar/bar/subfolder_window.h"
#include "suite/dockbar/bar_status.h"

// Shows the root's links. Stands at an edge of a screen, where it can hide itself, or floats in
// several rows; the user drags it from one to the other. Owns the links; the settings are the
// program's and outlive it.
class CABarWndRoot : public CWndBtnHolder {
 public:
  CABarWndRoot(CABarStatus& status, const CString& programFolder);

  bool Create();
  // Reads the links, or with `onlyUpdates` takes over what was added since.
  int LoadTree(BOOL onlyUpdates);
  // After a change by the user, who is told once when it can't be kept.
  void SaveTree();
  void ShowAtStart(bool toFront);
  void RestoreFromTray();

  const CABarStatus& GetStatus() const { return m_status; }
  CSize GetCellSize() const;
  CRect GetVirtualScreen() const;
  HCURSOR GetDragCursor() const { return m_hDragCursor; }
  CABarWndSubfolder& GetSubfolder() { return m_subfolder; }
  const CABarWndSubfolder& GetSubfolder() const { return m_subfolder; }

  BOOL AddButton(std::unique_ptr<CABarLink> link, int position = -1) override;
  CRect GetButtonRect(int position) const override;
  CRect GetStaticRect() const override;
  void Resize() override;
  void ResizeAll();  // with the open folder
  void OpenLink(int position) override;
  void LinkGoes(const CABarLink& link);  // it is about to be deleted

  void ShowMessage(const CString& text);
  void ShowProperties(CABarLink& link, const CABarLinkFolder& folder);
  void AddNewButton(CABarLinkFolder& folder);

 protected:
  // --- Window
  int OnCreate(LPCREATESTRUCT description) override;
  void OnClose() override { DestroyWindow(); }
  void OnDestroy() override;
  BOOL OnQueryEndSession() override;
  void OnKillFocus(CWnd* next) override;
  void OnDropFiles(HDROP drop) override;
  void OnRButtonDown(UINT keys, CPoint point) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
  LRESULT OnTray(WPARAM icon, LPARAM mouse);
  LRESULT OnExitNow(WPARAM, LPARAM);
  LRESULT OnUpdateToolbar(WPARAM, LPARAM);
  // --- Place
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  LRESULT OnNcHitTest(CPoint point) override;
  void OnMoving(UINT edge, LPRECT place) override;
  void OnSizing(UINT edge, LPRECT place) override;
  void OnGetMinMaxInfo(MINMAXINFO* limits) override;
  void OnWindowPosChanging(WINDOWPOS* position) override;
  void OnWindowPosChanged(WINDOWPOS* position) override;
  LRESULT OnExitSizeMove(WPARAM, LPARAM);
  LRESULT OnEdgeNotice(WPARAM notice, LPARAM data);
  void OnTimer(UINT_PTR id) override;
  DECLARE_MESSAGE_MAP()

 private:
  friend class CBarDialogOpen;

  // --- bar_window.cpp
  [[nodiscard]] bool StoreLinks();
  LRESULT OnTellUnreadable(WPARAM, LPARAM);
  void AddTrayIcon();
  void AddDroppedFile(const CString& path, CPoint screen);

  // --- bar_place.cpp
  bool IsDocked() const { return m_status.m_nDockSide != CABarStatus::floating; }
  void Dock(BOOL whereMouseIs);
  void Float();
  void PlaceDocked();
  void PlaceFloating();
  void TakePlace(const CRect& place);
  void PlaceAt(const CRect& place);
  bool IsMisplaced() const;
  void InsistOnPlace();
  void ArrangeButtons(const BarGrid& grid);
  BarGrid GridAt(int side, HMONITOR monitor) const;
  static CRect GetMonitorRect(HMONITOR monitor);
  CRect GetFreeArea(HMONITOR monitor) const;
  CSize FrameSize() const;
  CRect GetFloatingRect() const;
  CRect GetDockedRect(int side, HMONITOR monitor) const;
  int GetDockingSide(CPoint point) const;
  void KeepFloatingPlace();

  // Some hosts fit the bar into what it left free where it was before, and slow ones do so late: it
  // asks again a little later, though not for ever.
  static constexpr UINT_PTR settleTimer = 4;
  static constexpr UINT settleTime = 300;
  static constexpr int mostRequests = 5;
  int m_nRequestsLeft = 0;

  void WaitForPanels();
  void LookAtPanels();
  static constexpr UINT_PTR panelTimer = 5;
  static constexpr UINT panelTime = 700;
  BOOL m_bPanelsChange = FALSE;  // the bar keeps its distance from the edge until that is over
  CRect m_rcTold;                // what they left free a moment ago

  // --- bar_hiding.cpp
  void HideOut();
  void ShowUp();
  void Slide(const CRect& target);
  bool IsMouseNear() const;
  bool IsInUse() const;
  void WatchMouse();
  void FollowFullScreenWindow(bool opened);

  // --- bar_commands.cpp
  void ShowMenu(UINT menuId, CPoint point);
  void RunCommand(UINT command);
  void SetAlwaysOnTop();
  void ToggleDockable();
  void ToggleAutoHide();
  void ToggleStartWithWindows();
  void HideToTray();
  void AddNewFolder();
  void ShowAbout();
  void ShutDownManager();
  int GetTouchedSide() const;

  CABarStatus& m_status;
  const CString m_strProgramFolder;
  CABarLinkFolder m_root;
  BOOL m_bLoaded = FALSE;        // else the root lacks the stored links
  BOOL m_bToldUnsaved = FALSE;   // since the links were stored last
  CStringArray m_strUnreadable;  // shortcuts that the user doesn't know of yet
  CABarWndSubfolder m_subfolder;
  CLogoButton m_logo;
  CScreenEdge m_edge;
  HMONITOR m_hMonitor;  // on which it is docked
  CRect m_rcDocked;     // in full
  CRect m_rcScreen;     // at whose edge that is
  HICON m_hIcon;
  HCURSOR m_hDragCursor;
  BOOL m_bMoving = FALSE;  // the user may be dragging it
  BOOL m_bSized = FALSE;   // by the user, since the last time it was arranged
  BOOL m_bShown = TRUE;    // a bar that hides itself is out
  int m_nDialogs = 0;      // that are open: it doesn't hide meanwhile
  int m_nTicksOutside = 0;
  int m_nFormerSide = CABarStatus::floating;  // where it was docked until it might no longer
  HWND m_windowAbove;                         // while a window covers the screen
};

// While it lives, a dialog of the toolbar is open.
class CBarDialogOpen {
 public:
  explicit CBarDialogOpen(CABarWndRoot& bar) : m_bar(bar) { ++m_bar.m_nDialogs; }
  ~CBarDialogOpen() { --m_bar.m_nDialogs; }
  CBarDialogOpen(const CBarDialogOpen&) = delete;
  CBarDialogOpen& operator=(const CBarDialogOpen&) = delete;

 private:
  CABarWndRoot& m_bar;
};
