// The frame of a document, drawn from the theme.
#pragma once

#include "platform/windows/toolkit/toolkit.h"
#include "suite/skinframe/frames/skinned_frame.h"

// Tells the program's frame whenever it is maximised, minimised or restored, so that the next
// document's window opens the same way.
class EXPORTED CCustomDrawnMDIChildWnd : public SECWorksheet, public CSkinnedFrame {
  DECLARE_DYNCREATE(CCustomDrawnMDIChildWnd)
 public:
  CCustomDrawnMDIChildWnd();

 protected:
  CaptionPieces GetCaptionPieces(const CEDlgFrame& theme, bool active) const override;
  void ToggleMaximized() override;
  void ToggleMinimized() override;
  bool HasSkin() const override;

  void OnSize(UINT type, int width, int height) override;
  void OnMove(int x, int y) override;
  void OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) override;
  void OnNcPaint() override;
  BOOL OnNcActivate(BOOL active) override;
  LRESULT OnNcHitTest(CPoint screen) override;
  void OnNcLButtonDown(UINT hitTest, CPoint screen) override;
  void OnNcLButtonDblClk(UINT hitTest, CPoint screen) override;
  void OnLButtonUp(UINT keys, CPoint client) override;
  void OnMouseMove(UINT keys, CPoint client) override;
  void OnCaptureChanged(CWnd* window) override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  LRESULT OnSetText(WPARAM wParam, LPARAM text);
  DECLARE_MESSAGE_MAP()

 private:
  void NoteShown(int command);
};
