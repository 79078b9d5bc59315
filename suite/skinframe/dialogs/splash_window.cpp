/*
 * Writes the build text in white, centred, over the splash picture, and does nothing there while
 * the text is empty. The base class does the rest.
 */
#include "suite/skinframe/dialogs/splash_window.h"

IMPLEMENT_DYNAMIC(CSplashWnd, SECSplashWnd)

CSplashWnd::CSplashWnd(UINT_PTR picture, UINT timeOut, BOOL stayUp, BOOL stayOnTop)
    : SECSplashWnd(picture, timeOut, stayUp, stayOnTop) {}

BOOL CSplashWnd::Create(CWnd* parent, DWORD style, DWORD exStyle) {
  // Without the tool window style the window can have a taskbar button, which shows this caption.
  if (!hasCaption_) caption_ = "Title1";
  return SECSplashWnd::Create(parent, style, exStyle & ~WS_EX_TOOLWINDOW);
}

void CSplashWnd::PostSplashDraw(CDC* context, CRect* rect) {
  if (m_strBuildNo.IsEmpty()) return;
  constexpr int points = 8, textTop = 100;
  LOGFONT wish{};
  // Negative means character height without leading: 8 points at 96 dpi give -768 / 72 = -10.
  wish.lfHeight = -points * context->GetDeviceCaps(LOGPIXELSY) / 72;
  wish.lfWeight = FW_NORMAL;
  wish.lfOutPrecision = OUT_TT_PRECIS;
  wish.lfQuality = PROOF_QUALITY;
  lstrcpyn(wish.lfFaceName, "Arial", LF_FACESIZE);
  CFont font;
  font.CreateFontIndirect(&wish);
  const int saved = context->SaveDC();
  context->SelectObject(&font);
  context->SetTextColor(RGB(255, 255, 255));
  context->SetBkMode(TRANSPARENT);
  rect->top = textTop;
  context->DrawText(m_strBuildNo, rect, DT_CENTER);
  // Also deselects the font before its destructor deletes it.
  context->RestoreDC(saved);
}
