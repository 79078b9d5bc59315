// A bar with a title that holds any window. Docked it shows a thin title with a close box and can
// be sized by its inner edge; floating it has a frame of its own.
#pragma once

#include "platform/windows/framework/framework.h"

class SECControlBar : public CControlBar {
  DECLARE_DYNCREATE(SECControlBar)
 public:
  SECControlBar();

  using CWnd::Create;
  virtual BOOL Create(CWnd* parent, LPCSTR title, CSize size, UINT id,
                      DWORD style = WS_CHILD | WS_VISIBLE | CBRS_LEFT | CBRS_SIZE_DYNAMIC);

  // What the bar leaves for its contents, in client coordinates.
  virtual void GetInsideRect(CRect& rect) const;
  void SetDockedSize(CSize size) { m_szDock = size; }

  CSize GetStateSize() const override { return m_szDock; }
  void SetStateSize(CSize size) override { m_szDock = size; }
  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  CSize CalcDynamicLayout(int length, DWORD mode) override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;

 protected:
  void DoPaint(CDC* context) override;
  BOOL IsDragArea(CPoint client) const override;
  void OnSize(UINT type, int width, int height) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnCaptureChanged(CWnd* window) override;
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  DECLARE_MESSAGE_MAP()

  CSize m_szDock{200, 200};
  CSize m_szFloat{200, 440};

 private:
  CRect TitleRect() const;
  CRect CloseRect() const;
  CRect EdgeRect() const;  // where it is sized
  bool sizing_ = false;
  bool closing_ = false;
  CPoint start_;
  CSize startSize_;
};
