#include "suite/skinframe/frames/skinned_frame.h"

#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/frames/frame_theme.h"

bool CSkinnedFrame::HasSkin() const { return GetTheme() != nullptr; }

const CEDlgFrame* CSkinnedFrame::GetTheme() { return currentTheme(); }

// ---- Measures ----------------------------------------------------------------------------------

int CSkinnedFrame::GetWindowMetrics(int index) const {
  const CEDlgFrame* const theme = GetTheme();
  if (!theme) return GetSystemMetrics(index);
  switch (index) {
    case SM_CYCAPTION:
      return GetCaptionPieces(*theme, m_bActive).ends.Height();
    case SM_CXFRAME:
      return theme->GetDlgBorder(CEDlgFrame::left).Width();
    case SM_CYFRAME:
      return theme->GetDlgBorder(CEDlgFrame::bottom).Height();
    default:
      return 0;
  }
}

void CSkinnedFrame::ScreenToWindow(POINT* point) const {
  m_window.ScreenToClient(point);
  point->x += GetWindowMetrics(SM_CXFRAME);
  if (!m_window.IsIconic()) point->y += m_rcCaption.Height();
}

CRect CSkinnedFrame::GetCaptionRect() const {
  CRect window;
  m_window.GetWindowRect(window);
  return {0, 0, window.Width(), GetWindowMetrics(SM_CYCAPTION)};
}

CRect CSkinnedFrame::GetCaptionTextRect() const {
  const CRect& margins = GetTheme()->GetTextMargins();
  CRect window;
  m_window.GetWindowRect(window);
  return {margins.left, margins.top, window.Width() - margins.right, margins.top + margins.bottom};
}

void CSkinnedFrame::CalculateCaptionButtons() {
  const CEDlgFrame* const theme = GetTheme();
  if (!theme) return;
  m_rcCaption = GetCaptionRect();
  m_rcCaptionText = GetCaptionTextRect();
  constexpr int gap = 2;
  int right = m_rcCaption.right - GetSystemMetrics(SM_CXFRAME) - 1;
  const int top = theme->GetGlyph(CEDlgFrame::close).top;
  const auto place = [&](CEDlgFrame::Glyph glyph) {
    const CSize size = theme->GetGlyph(glyph).Size();
    return CRect(CPoint(std::exchange(right, right - size.cx) - size.cx, top), size);
  };
  m_rcClose = place(CEDlgFrame::close);
  right -= gap;
  m_rcMaximize = place(CEDlgFrame::maximize);
  m_rcMinimize = place(CEDlgFrame::minimize);
}

// The system takes off its own caption and frame afterwards; what remains is the theme's.
void CSkinnedFrame::ShrinkToClient(RECT& proposed) const {
  const CEDlgFrame& theme = *GetTheme();
  const int frameX = GetSystemMetrics(SM_CXFRAME), frameY = GetSystemMetrics(SM_CYFRAME);
  proposed.left += theme.GetDlgBorder(CEDlgFrame::left).Width() - frameX;
  proposed.top += GetWindowMetrics(SM_CYCAPTION) - GetSystemMetrics(SM_CYCAPTION) - frameY;
  proposed.right -= theme.GetDlgBorder(CEDlgFrame::right).Width() - frameX;
  proposed.bottom -= theme.GetDlgBorder(CEDlgFrame::bottom).Height() - frameY;
}

LRESULT CSkinnedFrame::HitTest(LRESULT systemAnswer, CPoint screen) const {
  // The system's own buttons never act.
  if (systemAnswer == HTMINBUTTON || systemAnswer == HTMAXBUTTON || systemAnswer == HTCLOSE)
    return HTCAPTION;
  if (systemAnswer != HTNOWHERE) return systemAnswer;
  const CEDlgFrame& theme = *GetTheme();
  const int frameX = GetSystemMetrics(SM_CXFRAME), frameY = GetSystemMetrics(SM_CYFRAME);
  CRect window;
  m_window.GetWindowRect(window);
  if (screen.x - window.left < theme.GetDlgBorder(CEDlgFrame::left).Width() - frameX) return HTLEFT;
  if (window.right - screen.x <= theme.GetDlgBorder(CEDlgFrame::right).Width() - frameX)
    return HTRIGHT;
  if (window.bottom - screen.y <= theme.GetDlgBorder(CEDlgFrame::bottom).Height() - frameY)
    return HTBOTTOM;
  return HTCLIENT;
}

// ---- Painting ----------------------------------------------------------------------------------

void CSkinnedFrame::RepaintNonClient() { m_window.SendMessage(WM_NCPAINT); }

void CSkinnedFrame::PaintNonClient() {
  PaintAllNcAreaExceptionCaption();
  CWindowDC target(&m_window);
  CDC memory;
  memory.CreateCompatibleDC(&target);
  CBitmap picture;
  picture.CreateCompatibleBitmap(&target, m_rcCaption.Width(), m_rcCaption.Height());
  CBitmap* const before = memory.SelectObject(&picture);
  DrawCaption(&memory);
  target.BitBlt(0, 0, m_rcCaption.Width(), m_rcCaption.Height(), &memory, 0, 0, SRCCOPY);
  memory.SelectObject(before);
  if (!m_window.IsIconic()) DrawBorders(&target);
}

// The theme's own parts are left out, so that the system's frame never shows for a moment.
void CSkinnedFrame::PaintAllNcAreaExceptionCaption() {
  MSG& message = *CWnd::GetCurrentMessage();
  CRect window;
  m_window.GetWindowRect(window);
  CRect inside = window;
  inside.top += m_rcCaption.Height();
  inside.DeflateRect(GetWindowMetrics(SM_CXFRAME), 0, GetWindowMetrics(SM_CXFRAME),
                     GetWindowMetrics(SM_CYFRAME));
  CRgn rest;
  rest.CreateRectRgnIndirect(inside);
  constexpr WPARAM wholeWindow = 1;
  if (message.wParam > wholeWindow)
    rest.CombineRgn(&rest, CRgn::FromHandle(HRGN(message.wParam)), RGN_AND);
  const WPARAM region = std::exchange(message.wParam, HRGN(rest).number());
  m_window.DefWindowProc(WM_NCPAINT, message.wParam, message.lParam);
  message.wParam = region;
}

void CSkinnedFrame::DrawCaption(CDC* target) {
  constexpr int iconSize = 16, buttonGap = 2;
  const CEDlgFrame& theme = *GetTheme();
  const CaptionPieces pieces = GetCaptionPieces(theme, m_bActive);
  FramePainter painter(*target, theme);
  painter.DrawCaption(m_rcCaption.Width(), pieces.ends, pieces.tile);
  const auto drawButton = [&](CEDlgFrame::Glyph glyph, const CRect& place, BOOL pushed) {
    const CSize offset = pushed      ? theme.GetStateOffset(CEDlgFrame::pressed)
                         : m_bActive ? CSize(0, 0)
                                     : theme.GetStateOffset(CEDlgFrame::inactive);
    painter.DrawGlyph(glyph, offset, place.TopLeft());
  };
  drawButton(CEDlgFrame::close, m_rcClose, m_bClosePushed);
  drawButton(m_window.IsZoomed() ? CEDlgFrame::restore : CEDlgFrame::maximize, m_rcMaximize,
             m_bMaximizePushed);
  drawButton(m_window.IsIconic() ? CEDlgFrame::restore : CEDlgFrame::minimize, m_rcMinimize,
             m_bMinimizePushed);

  CRect text = m_rcCaptionText;
  text.right = m_rcMinimize.left - buttonGap;
  HICON icon = m_window.GetIcon(FALSE);
  if (!icon) icon = HICON(::GetClassLong(m_window, GCL_HICONSM));
  if (icon) {
    ::DrawIconEx(*target, m_rcIcon.left, m_rcIcon.top, icon, iconSize, iconSize, 0, nullptr,
                 DI_NORMAL);
    text.left += iconSize;
  }
  CString title;
  m_window.GetWindowText(title);
  const int saved = target->SaveDC();
  target->SetBkMode(TRANSPARENT);
  target->SetTextColor(theme.GetCaptionTextColor(m_bActive));
  target->SelectObject(theme.GetCaptionFont());
  target->DrawText(title, text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  target->RestoreDC(saved);
}

void CSkinnedFrame::DrawBorders(CDC* target) {
  CRect window;
  m_window.GetWindowRect(window);
  FramePainter(*target, *GetTheme())
      .DrawBorders(window.Size(), GetWindowMetrics(SM_CYCAPTION), m_bActive);
}

void CSkinnedFrame::RefreshSkin() {
  CalculateCaptionButtons();
  m_window.SetWindowPos(nullptr, 0, 0, 0, 0,
                        SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  m_window.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

// ---- State -------------------------------------------------------------------------------------

BOOL CSkinnedFrame::SetCaptionActive(BOOL active) {
  if (m_window.m_nFlags & WF_STAYACTIVE) active = TRUE;
  m_window.m_nFlags &= ~WF_STAYACTIVE;
  if (!m_window.IsWindowEnabled()) active = FALSE;
  constexpr LPARAM paintNothing = -1;
  m_window.DefWindowProc(WM_NCACTIVATE, static_cast<WPARAM>(active), paintNothing);
  m_bActive = active;
  RepaintNonClient();
  return TRUE;
}

// ---- Caption buttons ---------------------------------------------------------------------------

// In the order in which they are looked at.
const std::array<CSkinnedFrame::CaptionButton, 3> CSkinnedFrame::captionButtons{{
    {&CSkinnedFrame::m_rcClose, &CSkinnedFrame::m_bCloseArmed, &CSkinnedFrame::m_bClosePushed},
    {&CSkinnedFrame::m_rcMinimize, &CSkinnedFrame::m_bMinimizeArmed,
     &CSkinnedFrame::m_bMinimizePushed},
    {&CSkinnedFrame::m_rcMaximize, &CSkinnedFrame::m_bMaximizeArmed,
     &CSkinnedFrame::m_bMaximizePushed},
}};

const CSkinnedFrame::CaptionButton* CSkinnedFrame::FindArmedButton() const {
  const auto armed = std::ranges::find_if(
      captionButtons, [this](const CaptionButton& button) { return this->*button.armed != FALSE; });
  return armed == captionButtons.end() ? nullptr : &*armed;
}

BOOL CSkinnedFrame::OnNcLButtonDownProcessSystemBtn(UINT, CPoint screen) {
  ScreenToWindow(&screen);
  for (const CaptionButton& button : captionButtons) {
    if (!(this->*button.place).PtInRect(screen)) continue;
    this->*button.armed = this->*button.pushed = TRUE;
    m_bTrackingButton = TRUE;
    m_bMouseCaptured = TRUE;
    m_window.SetCapture();
    RepaintNonClient();
    return TRUE;
  }
  return FALSE;
}

BOOL CSkinnedFrame::OnMouseMoveProcessSystemBtn(UINT, CPoint client) {
  const CaptionButton* const button = FindArmedButton();
  if (!button) return FALSE;
  m_window.ClientToScreen(&client);
  ScreenToWindow(&client);
  const BOOL over = (this->*button->place).PtInRect(client);
  if (std::exchange(this->*button->pushed, over) != over) RepaintNonClient();
  return TRUE;
}

BOOL CSkinnedFrame::OnLButtonUpProcessSystemBtn(UINT, CPoint client) {
  const CaptionButton* const button = FindArmedButton();
  if (!button) return FALSE;
  m_window.ClientToScreen(&client);
  ScreenToWindow(&client);
  this->*button->armed = this->*button->pushed = FALSE;
  if (!(this->*button->place).PtInRect(client)) return TRUE;
  RepaintNonClient();
  if (button->armed == &CSkinnedFrame::m_bCloseArmed) {
    m_window.SendMessage(WM_CLOSE);
    return FALSE;  // the window may be gone
  }
  if (button->armed == &CSkinnedFrame::m_bMaximizeArmed)
    ToggleMaximized();
  else
    ToggleMinimized();
  return TRUE;
}

void CSkinnedFrame::EndButtonPress(UINT keys, CPoint client) {
  if (std::exchange(m_bMouseCaptured, FALSE)) ::ReleaseCapture();
  if (std::exchange(m_bTrackingButton, FALSE)) OnLButtonUpProcessSystemBtn(keys, client);
}

void CSkinnedFrame::CancelButtonPress() {
  if (!std::exchange(m_bMouseCaptured, FALSE)) return;
  m_bTrackingButton = FALSE;
  for (const CaptionButton& button : captionButtons)
    this->*button.armed = this->*button.pushed = FALSE;
  RepaintNonClient();
}
