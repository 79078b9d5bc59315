// What covers the desktop while the suite is being installed.
#pragma once

#include "suite/skinframe/skinframe.h"

// The setup program's main window. It shows the product's title and logo or a picture as large as
// the screen, and before that nothing but black.
class CScreenWnd : public CWnd {
 public:
  CScreenWnd(const CString& title, const CString& logo);
  explicit CScreenWnd(const CString& picture);

  BOOL Create();
  void ShowPicture();

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  void Paint(CDC& dc);
  void DrawTitle(CDC& dc, const CRect& area);
  void CloseClip();

  CString m_strTitle;
  CPoint m_textOrigin{10, 10};
  CSize m_logoMargin{10, 10};
  CEBitmap m_logo;
  bool m_bHasLogo = false;
  CString m_strPicture;
  CBrush m_ground;
  bool m_bBlank = true;
  std::unique_ptr<CDib> m_pPicture;
  UINT m_nInitCOM = 0;
  UINT m_nIcon;
  int m_nPoints = 30;
};
