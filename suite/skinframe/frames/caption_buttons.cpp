#include "suite/skinframe/frames/caption_buttons.h"

#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/frames/frame_theme.h"

IMPLEMENT_DYNCREATE(COwnerDrawnBtnCaption, SECBtnCaption)
IMPLEMENT_DYNCREATE(CIconCapMenuBtn, SECCapMenuBtn)

CSize COwnerDrawnBtnCaption::GetGlyphSize() const {
  const CEDlgFrame* const theme = currentTheme();
  return theme ? theme->GetGlyph(CEDlgFrame::minimize).Size() : SECBtnCaption::GetGlyphSize();
}

void COwnerDrawnBtnCaption::Draw(CDC* context, int x, int y, int width, int height) {
  const CEDlgFrame* const theme = currentTheme();
  if (!theme) return SECBtnCaption::Draw(context, x, y, width, height);
  const CSize size = GetGlyphSize();
  context->FillSolidRect(x, y, std::max<int>(width, size.cx), std::max<int>(height, size.cy),
                         theme->GetFaceColor());
  if (!(m_dwChildStyle & WS_SYSMENU)) return;
  FramePainter painter(*context, *theme);
  int button = 0;
  for (const CEDlgFrame::Glyph glyph :
       {CEDlgFrame::minimize, CEDlgFrame::restore, CEDlgFrame::close}) {
    const bool pressed = m_nPressed == button;
    const int gap = glyph == CEDlgFrame::close ? 2 : 0;
    const CPoint corner(x + button * size.cx + gap, y);
    if (pressed)
      painter.DrawGlyph(glyph, theme->GetStateOffset(CEDlgFrame::pressed), corner);
    else
      painter.DrawSign(glyph, corner);
    ++button;
  }
}

// A second click closes the window, so the first has to wait for it.
void CIconCapMenuBtn::OnPress(CPoint point) {
  ::Sleep(::GetDoubleClickTime());
  MSG second;
  if (!::PeekMessage(&second, *m_pToolBar, WM_LBUTTONDBLCLK, WM_LBUTTONDBLCLK, PM_REMOVE))
    return SECCapMenuBtn::OnPress(point);
  ::ReleaseCapture();
  auto* const main = dynamic_cast<CMDIFrameWnd*>(AfxGetMainWnd());
  CFrameWnd* const child = main ? main->GetActiveFrame() : nullptr;
  if (child && child != main) child->PostMessage(WM_SYSCOMMAND, SC_CLOSE);
}
