// The program's frame, drawn from the theme.
#pragma once

#include "platform/windows/toolkit/toolkit.h"
#include "suite/skinframe/frames/skinned_frame.h"

// A document's window tells the program's frame so: wParam is the window, lParam the SW_* command.
// lParam 0: the theme has changed (what skinned dialogs tell their parents).
inline constexpr UINT WM_MDICHILD_SHOWWINDOW_CHANGE = WM_USER + 1000;
// To the owner of the program's frame: the type and lParam of its WM_SIZE.
inline constexpr UINT WM_FRAME_SIZE_CHANGED = WM_USER + 1001;

// Remembers in the default profile whether documents are shown maximised. Its system menu is its
// own.
class EXPORTED CCustomDrawnMDIFrameWnd : public SECWorkbook, public CSkinnedFrame {
  DECLARE_DYNCREATE(CCustomDrawnMDIFrameWnd)
 public:
  CCustomDrawnMDIFrameWnd();
  ~CCustomDrawnMDIFrameWnd() override;
  BOOL PreCreateWindow(CREATESTRUCT& description) override;

  BOOL IsChildrenMaximized() const { return m_bChildrenMaximized; }
  void SetChildrenMaximized(BOOL maximized) { m_bChildrenMaximized = maximized; }
  void ShowSystemMenu(CPoint* screen = nullptr);  // null: below the icon

 protected:
  virtual BOOL OnNcRButtonDownProcessSystemBtn(UINT hitTest, CPoint screen);
  BOOL OnNcLButtonDownProcessSystemBtn(UINT hitTest, CPoint screen) override;
  CaptionPieces GetCaptionPieces(const CEDlgFrame& theme, bool active) const override;
  void ToggleMaximized() override;
  void ToggleMinimized() override;

  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT type, int width, int height) override;
  void OnMove(int x, int y) override;
  void OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) override;
  void OnNcPaint() override;
  BOOL OnNcActivate(BOOL active) override;
  LRESULT OnNcHitTest(CPoint screen) override;
  void OnNcLButtonDown(UINT hitTest, CPoint screen) override;
  void OnNcLButtonDblClk(UINT hitTest, CPoint screen) override;
  void OnNcRButtonDown(UINT hitTest, CPoint screen) override;
  void OnLButtonUp(UINT keys, CPoint client) override;
  void OnMouseMove(UINT keys, CPoint client) override;
  void OnCaptureChanged(CWnd* window) override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  LRESULT OnSetText(WPARAM wParam, LPARAM text);
  LRESULT OnMDIChildShowWindowChange(WPARAM child, LPARAM command);
  DECLARE_MESSAGE_MAP()

  BOOL m_bChildrenMaximized;

 private:
  bool IsOnIcon(CPoint screen) const;
  void RefreshTheme();  // in all windows of the frame
};
