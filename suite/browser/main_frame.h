// The shell's main window.
#pragma once

#include "suite/browser/main_tool_bar.h"
#include "suite/interfaces/connection_manager.h"
#include "suite/mfcplus/window_state.h"
#include "suite/skinframe/frames/base_mdi_frame.h"
#include "suite/skinframe/frames/dynamic_menu_bar.h"
#include "suite/skinframe/frames/tabbed_control_bar.h"

class CDocumentComponents;

// Holds the components' windows, with one menu, one tool bar and one side bar made of their parts,
// and remembers how the user arranged them. To it other programs send what concerns the shell: the
// state of the connection, a change of the profile, the wish that it ends.
class CMainFrame : public CBaseMDIFrameWnd, public CWindowState {
  DECLARE_DYNAMIC(CMainFrame)
 public:
  CMainFrame();

  static constexpr char className[] = "QuorvantaBrowserMainframe";
  static constexpr UINT messageRunCommand = 13024;  // the command line is in the registry

  bool IsExiting() const { return m_bExiting; }
  void CloseForGood();  // without asking

  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void RebuildMenuBar() override;
  void CreateMDIBackgroundWindow() override;
  void OnUpdateFrameTitle(BOOL addToTitle) override;

 protected:
  // --- The window and its bars (main_frame.cpp)
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  void OnGetMinMaxInfo(MINMAXINFO* info) override;
  BOOL OnQueryNewPalette() override;
  void OnPaletteChanged(CWnd* changer) override;
  void OnSettingChange(UINT setting, LPCSTR section) override;
  void OnTextLabels();
  void OnToolBarSize(UINT id);
  void OnSideBar();
  void OnDockSideBar();
  void OnTabBar();
  void OnUpdateViewItem(CCmdUI* item);

  // --- Commands (main_frame_commands.cpp)
  void OnComponentCommand(UINT id);
  void OnUpdateComponentCommand(CCmdUI* item);
  void OnConfigure();
  void OnUpdateConfigure(CCmdUI* item);
  void OnChat();
  void OnSupport();
  void OnCloseAll();
  void OnFileNew() {}
  void OnUpdateDisabled(CCmdUI* item);
  void OnHelpContents();
  void OnAbout();

  // --- The connection, the profile and the end (main_frame_events.cpp)
  void OnClose() override;
  BOOL OnQueryEndSession() override;
  void OnEndSession(BOOL ending) override;
  void OnTimer(UINT_PTR timer) override;
  void OnSignOn();
  void OnSignOff();
  void OnUpdateSignOn(CCmdUI* item);
  LRESULT OnConnectionManager(WPARAM notice, LPARAM detail);
  LRESULT OnQueryChangeProfile(WPARAM, LPARAM);
  LRESULT OnChangeProfile(WPARAM, LPARAM);
  LRESULT OnReconnect(WPARAM result, LPARAM);
  LRESULT OnExitNow(WPARAM level, LPARAM);
  LRESULT OnConnectRequest(WPARAM window, LPARAM);
  LRESULT OnShowToolBarButton(WPARAM command, LPARAM show);
  LRESULT OnExitShell(WPARAM parts, LPARAM);
  LRESULT OnNewBrowserWindow(WPARAM stream, LPARAM address);
  LRESULT OnRunCommand(WPARAM, LPARAM);
  LRESULT OnRebuildSideBar(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  static const CDocumentComponents& Components();

  void RetrieveLayout();
  void SaveLayout();
  CString BarStateSection() const;
  bool CreateMenuBar();
  void FillMenu(CMenu& main) const;
  bool CreateToolBar();
  void SizeToolBar();
  void CreateSideBar();
  void FillSideBar(BOOL shown);
  void ReadProfileSettings();

  bool CanExitApplication() const;
  bool CanDisconnectFromNetwork() const;
  bool CanChangeProfile() const;
  static bool IsOnline();  // connected, and not off line by choice
  void ConnectionMade();
  void ConnectionUp();
  void ConnectionVerified();
  void ConnectionDown(LPARAM reason);
  void LeaveNetwork();
  void AskWhatNow();
  void WaitForSignOn();
  void MissManager();
  bool Connect();
  void AnswerRequester(WPARAM result);
  bool HangUpAll();
  bool Leave();  // asks how; true: the program ends
  void PrepareToExit();
  BOOL ExitByQuestion();  // one that came by itself
  void WorkOffline();
  void ShowSignOnButton(BOOL connected);

  CDynamicMDIMenuBar m_wndMenuBar;
  CCustomReBar m_wndReBar;
  CMainToolBar m_wndToolBar;
  CTabbedControlBar m_wndSideBar;
  CString m_strProfile;
  CString m_strChatProgram;  // empty: none is installed

  BOOL m_bTabs;
  BOOL m_bTextLabels;
  BOOL m_bSmallToolBar;
  BOOL m_bShowToolBar = TRUE;
  BOOL m_bConfigureLocked = FALSE;
  BOOL m_bSideBarEmpty = FALSE;  // no component puts anything there for this profile
  DWORD m_dwHelpTime = 0;
  BOOL m_bComponentsOnline = FALSE;  // as they were told last

  BOOL m_bExiting = FALSE;             // decided; nothing is asked any more
  BOOL m_bOwnHangUp = FALSE;           // the next news of a disconnection comes as no surprise
  BOOL m_bDialup = FALSE;              // the current connection is a dialed one
  BOOL m_bAsking = FALSE;              // one of the exit dialogs is open
  CDialog* m_pLossQuestion = nullptr;  // while it is open
  HWND m_hRequester;                   // asked to be connected
  BOOL m_bSigningOn = FALSE;   // the frame is disabled and waits for the program that signs on
  BOOL m_bFormerTold = FALSE;  // how it went: one from before, whose line is down again
  DWORD m_dwSignOnLimit = 0;   // when that program must be there
};
