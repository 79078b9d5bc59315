// Views that are larger than their windows.
#pragma once

#include "platform/windows/framework/documents/view.h"

class CScrollView : public CView {
  DECLARE_DYNAMIC(CScrollView)
 public:
  // In units of the mapping mode; page and line default to a tenth and a hundredth of the whole.
  void SetScrollSizes(int mapMode, SIZE total, const SIZE& page = CSize(),
                      const SIZE& line = CSize());
  void SetScaleToFitSize(SIZE total);  // the whole is drawn as large as the window
  CSize GetTotalSize() const { return m_totalLog; }
  CPoint GetDeviceScrollPosition() const;  // pixels

  void OnPrepareDC(CDC* context, CPrintInfo* info = nullptr) override;
  BOOL OnScroll(UINT code, UINT position, BOOL doScroll = TRUE) override;
  BOOL OnScrollBy(CSize by, BOOL doScroll = TRUE) override;
  void CalcWindowRect(LPRECT client, UINT adjust = adjustBorder) override;

 protected:
  void OnDraw(CDC*) override {}
  void OnSize(UINT type, int width, int height) override;
  void OnHScroll(UINT code, UINT position, CScrollBar* bar) override;
  void OnVScroll(UINT code, UINT position, CScrollBar* bar) override;
  BOOL OnMouseWheel(UINT keys, SHORT distance, CPoint point) override;
  void ScrollToDevicePosition(POINT position);
  void UpdateBars();
  DECLARE_MESSAGE_MAP()

  int m_nMapMode = 0;  // 0: no sizes yet; -1: scaled to fit
  CSize m_totalLog;
  CSize m_totalDev;
  CSize m_pageDev;
  CSize m_lineDev;
  BOOL m_bCenter = FALSE;
  BOOL m_bInsideUpdate = FALSE;

 private:
  CPoint scrolled_;  // pixels
};

// A view made from a dialog template.
class CFormView : public CScrollView {
  DECLARE_DYNAMIC(CFormView)
 public:
  using CScrollView::Create;
  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context) override;
  void OnInitialUpdate() override;  // fills the controls from the members
  BOOL PreTranslateMessage(MSG* message) override;
  void OnActivateView(BOOL activate, CView* activated, CView* deactivated) override;
  void OnActivateFrame(UINT state, CFrameWnd* frame) override;

 protected:
  explicit CFormView(LPCSTR templateName) : m_lpszTemplateName(templateName) {}
  explicit CFormView(UINT templateId) : CFormView(MAKEINTRESOURCE(static_cast<int>(templateId))) {}

  void OnDraw(CDC*) override {}
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSetFocus(CWnd* before) override;
  BOOL SaveFocusControl();
  DECLARE_MESSAGE_MAP()

  LPCSTR m_lpszTemplateName;
  CCreateContext* m_pCreateContext = nullptr;
  HWND m_hWndFocus;  // the control that had the focus when another window became active
};
