#include "suite/skinframe/frames/mdi_background.h"

IMPLEMENT_DYNCREATE(CMDIBackgroundWnd, SECWorkbookClient)

BEGIN_MESSAGE_MAP(CMDIBackgroundWnd, SECWorkbookClient)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CMDIBackgroundWnd::OnEraseBkgnd(CDC* context) {
  CRect area;
  context->GetClipBox(area);
  context->FillSolidRect(area, RGB(128, 128, 128));
  return TRUE;
}
