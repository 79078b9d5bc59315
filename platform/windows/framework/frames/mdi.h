// A frame with many child frames, one for each open document's window.
#pragma once

#include "platform/windows/framework/frames/frame.h"
#include "platform/windows/framework/frames/mdi_client.h"

class CMDIChildWnd;

class CMDIFrameWnd : public CFrameWnd {
  DECLARE_DYNCREATE(CMDIFrameWnd)
 public:
  // The popup that lists the child windows; by default the one that holds the window commands.
  virtual HMENU GetWindowMenuPopup(HMENU menuBar);
  virtual BOOL CreateClient(LPCREATESTRUCT description, CMenu* windowMenu);
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  BOOL PreTranslateMessage(MSG* message) override;

  CFrameWnd* GetActiveFrame() override;  // the active child, or the frame itself
  CMDIChildWnd* MDIGetActive(BOOL* maximized = nullptr) const;
  void MDIActivate(CWnd* child);
  void MDINext();
  void MDIMaximize(CWnd* child);
  void MDIRestore(CWnd* child);
  void MDICascade(int flags = 0);
  void MDITile(int flags = MDITILE_HORIZONTAL);
  void MDIIconArrange();
  virtual void ShowMenu(HMENU menu);  // with the children listed in its window popup

  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  void OnUpdateFrameTitle(BOOL addToTitle) override;
  void OnUpdateFrameMenu(HMENU alternative) override;
  HACCEL GetDefaultAccelerator() override;

  HWND m_hWndMDIClient;

 protected:
  void OnDestroy() override;
  void OnSize(UINT type, int width, int height) override;
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  void OnWindowNew();
  BOOL OnMDIWindowCmd(UINT id);
  void OnUpdateMDIWindowCmd(CCmdUI* item);
  LRESULT OnCommandHelp(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()
};

class CMDIChildWnd : public CFrameWnd {
  DECLARE_DYNCREATE(CMDIChildWnd)
 public:
  using CFrameWnd::Create;
  virtual BOOL Create(LPCSTR className, LPCSTR text,
                      DWORD style = WS_CHILD | WS_VISIBLE | WS_OVERLAPPEDWINDOW,
                      const RECT& rect = rectDefault, CMDIFrameWnd* parent = nullptr,
                      CCreateContext* context = nullptr);
  BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE,
                 CWnd* parent = nullptr, CCreateContext* context = nullptr) override;
  // The menu and keys that hold while this child is active; they stay the caller's.
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  BOOL PreTranslateMessage(MSG* message) override;
  BOOL DestroyWindow() override;

  CMDIFrameWnd* GetMDIFrame() const;
  void MDIDestroy();
  void MDIActivate();
  void MDIMaximize();
  void MDIRestore();
  void ActivateFrame(int command = -1) override;

  BOOL AsksProgram() const override;  // not when the frame around asks: it comes before
  CWnd* GetMessageBar() override;     // the frame's
  void OnUpdateFrameTitle(BOOL addToTitle) override;
  void OnUpdateFrameMenu(HMENU alternative) override;
  virtual void OnUpdateFrameMenu(BOOL activate, CWnd* activated, HMENU alternative);
  LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

  HMENU m_hMenuShared;

 protected:
  friend class CMDIFrameWnd;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnSize(UINT type, int width, int height) override;
  void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) override;
  BOOL OnNcActivate(BOOL active) override;
  DECLARE_MESSAGE_MAP()
};
