// The bars of frame windows, in the theme's colours.
#pragma once

#include <array>

#include "platform/windows/toolkit/toolkit.h"

class EXPORTED CCustomToolBar : public CToolBar {
  DECLARE_DYNCREATE(CCustomToolBar)
 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnNotifyNmCustomDraw(NMHDR* header, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  COLORREF m_crFace = CLR_INVALID;
  CBrush m_brFace;  // behind checked buttons
};

class EXPORTED CCustomReBar : public CReBar {
  DECLARE_DYNCREATE(CCustomReBar)
 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  DECLARE_MESSAGE_MAP()
};

// Its first ten panes may show an icon before their text, if they have the style SBPS_OWNERDRAW.
class EXPORTED CCustomStatusBar : public SECStatusBar {
  DECLARE_DYNCREATE(CCustomStatusBar)
 public:
  // The icon stays the caller's; the pane shows it when it is painted next.
  void SetPaneIcon(int pane, HICON icon);
  HICON GetPaneIcon(int pane) const;

  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  DECLARE_MESSAGE_MAP()

 private:
  std::array<HICON, 10> m_icons;
};
