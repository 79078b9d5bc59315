/*
 * Paints the area behind the document windows: the constructor loads one picture, each erase fills
 * the area and draws the picture in its middle, and a change of size asks for a repaint.
 */
#include "suite/browser/background_window.h"

#include "suite/browser/resource.h"
#include "suite/pathkit/pathkit.h"

BEGIN_MESSAGE_MAP(CBrambleMDIBackgroundWnd, CMDIBackgroundWnd)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
END_MESSAGE_MAP()

CBrambleMDIBackgroundWnd::CBrambleMDIBackgroundWnd() {
  CString file;
  CPathParser::MakeModulePath(file, "MDIBkg.bmp");
  if (!m_picture.Load(file))
    m_picture.Load(AfxGetResourceHandle(), MAKEINTRESOURCE(IDB_BACKGROUND));
}

BOOL CBrambleMDIBackgroundWnd::OnEraseBkgnd(CDC* context) {
  const CSize size(m_picture.GetWidth(), m_picture.GetHeight());
  // With no picture loaded the base class paints, and the divisions below never see a zero.
  if (size.cx <= 0 || size.cy <= 0) return CMDIBackgroundWnd::OnEraseBkgnd(context);
  CDC picture;
  picture.CreateCompatibleDC(context);
  CBitmap* const before = picture.SelectObject(static_cast<CBitmap*>(&m_picture));
  CRect area;
  GetClientRect(area);
  context->FillSolidRect(area, picture.GetPixel(0, 0));
  if (!CDisplayUtility::IsLowColorResolution()) {
    // At most 1, so a small picture isn't enlarged. 800 x 600 in an area of 400 x 450 gives min(1,
    // 0.5, 0.75) = 0.5: it is shown as 400 x 300 with its corner at (0, 75).
    const double scale =
        std::min({1.0, double(area.Width()) / size.cx, double(area.Height()) / size.cy});
    const CSize shown(static_cast<int>(size.cx * scale), static_cast<int>(size.cy * scale));
    const CPoint corner((area.Width() - shown.cx) / 2, (area.Height() - shown.cy) / 2);
    if (scale == 1.0)
      context->BitBlt(corner.x, corner.y, size.cx, size.cy, &picture, 0, 0, SRCCOPY);
    else
      context->StretchBlt(corner.x, corner.y, shown.cx, shown.cy, &picture, 0, 0, size.cx, size.cy,
                          SRCCOPY);
  }
  picture.SelectObject(before);
  return TRUE;
}

void CBrambleMDIBackgroundWnd::OnSize(UINT type, int width, int height) {
  CMDIBackgroundWnd::OnSize(type, width, height);
  Invalidate();  // the picture stays in the middle
}
