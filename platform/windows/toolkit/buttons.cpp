/*
 * Sizes and draws the buttons of the toolkit's bars and turns mouse events on them into commands,
 * popups or window messages. A plain button posts its command when released, a menu button has its
 * bar open the popup as soon as it is pressed, and the caption glyphs follow the mouse from press
 * to release before they act. They reach their bar through m_pToolBar, so Init must come before a
 * plain button is measured or clicked. The maximised child is asked of the bar at each use and not
 * kept.
 */
#include "platform/windows/toolkit/buttons.h"

#include "platform/windows/painting/shaded_box.h"
#include "platform/windows/toolkit/menu_bar.h"

IMPLEMENT_DYNCREATE(SECStdBtn, CObject)
IMPLEMENT_DYNCREATE(SECTBMenuBtn, SECStdBtn)
IMPLEMENT_DYNCREATE(SECCapMenuBtn, SECTBMenuBtn)
IMPLEMENT_DYNCREATE(SECBtnCaption, SECStdBtn)

namespace {

void drawButtonEdge(CDC* context, CRect rect, bool pressed, bool hot) {
  if (!pressed && !hot) return;
  platform::painting::drawShadedBox(*context, rect, platform::painting::barButtonFace(pressed));
}

}  // namespace

// ---- A command ---------------------------------------------------------------------------------

void SECStdBtn::Init(SECCustomToolBar* bar, const SECButtonMapEntry* data, DWORD) {
  // Set before the check of `data`, so a button made without an entry still knows its bar.
  m_pToolBar = bar;
  if (!data) return;
  m_nID = data->m_nID;
  m_dwStyle = data->m_dwStyle;
  m_text = data->m_lpszText;
}

CSize SECStdBtn::GetSize(CDC*) const {
  return {m_pToolBar->GetButtonWidth(), m_pToolBar->GetButtonHeight()};
}

void SECStdBtn::Draw(CDC* context, int x, int y, int width, int height) {
  CRect rect(CPoint(x, y), CSize(width, height));
  drawButtonEdge(context, rect, m_bPressed, m_bHot);
  // Moves the text alone, as the edge is already drawn.
  if (m_bPressed) rect.OffsetRect(1, 1);
  context->DrawText(m_text, rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

void SECStdBtn::OnClick(CPoint) {
  CWnd* const owner = m_pToolBar->GetOwner();
  // Posted and not sent, so the command runs after this handler has returned. An ID of 0 does
  // nothing.
  if (m_nID && owner) owner->PostMessage(WM_COMMAND, m_nID);
}

// ---- A popup of the main menu ------------------------------------------------------------------

void SECTBMenuBtn::Init(SECCustomToolBar* bar, const SECButtonMapEntry* data, DWORD mode) {
  SECStdBtn::Init(bar, data, mode);
  if (data) m_nPosition = data->m_nPosition;
}

// Text 40 pixels wide gives a button of 40 + 2 * 7 = 54. The context must already hold the font
// used for drawing, or the text will not fit.
CSize SECTBMenuBtn::GetSize(CDC* context) const {
  constexpr int sideSpace = 7;
  CRect text(0, 0, 0, 0);
  context->DrawText(m_text, text, DT_SINGLELINE | DT_CALCRECT);
  return {text.Width() + 2 * sideSpace, std::max(text.Height() + 6, GetSystemMetrics(SM_CYMENU))};
}

void SECTBMenuBtn::Draw(CDC* context, int x, int y, int width, int height) {
  CRect rect(CPoint(x, y), CSize(width, height));
  drawButtonEdge(context, rect, m_bPressed, m_bHot);
  if (m_bPressed) rect.OffsetRect(1, 1);
  context->SetTextColor(GetSysColor(COLOR_MENUTEXT));
  context->DrawText(m_text, rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

HMENU SECTBMenuBtn::GetPopup() const {
  const auto* const bar = dynamic_cast<const SECMenuBar*>(m_pToolBar);
  return bar ? ::GetSubMenu(bar->GetMainMenu(), static_cast<int>(m_nPosition)) : HMENU();
}

void SECTBMenuBtn::OnPress(CPoint) {
  auto* const bar = dynamic_cast<SECMenuBar*>(m_pToolBar);
  if (!bar) return;
  // The bar opens by index among its buttons, which need not equal m_nPosition, so the button
  // looks itself up.
  for (int i = 0; i < bar->GetBtnCount(); ++i)
    if (bar->GetBtn(i) == this) return bar->OpenMenu(i);
}

// ---- The maximised child's icon and buttons ----------------------------------------------------

namespace {
CWnd* maximizedChild(const SECCustomToolBar* bar) {
  const auto* const menuBar = dynamic_cast<const SECMDIMenuBar*>(bar);
  return menuBar ? menuBar->GetMaximizedChild() : nullptr;
}
}  // namespace

CSize SECCapMenuBtn::GetSize(CDC*) const {
  return {GetSystemMetrics(SM_CXSMICON) + 4, GetSystemMetrics(SM_CYMENU)};
}

void SECCapMenuBtn::Draw(CDC* context, int x, int y, int width, int height) {
  const CWnd* const child = maximizedChild(m_pToolBar);
  if (!child) return;
  // Tries the child's own small icon, then the small and the large one of its class, and last the
  // system's icon for programs.
  HICON icon = child->GetIcon(FALSE);
  if (!icon) icon = HICON(::GetClassLong(child->m_hWnd, GCL_HICONSM));
  if (!icon) icon = HICON(::GetClassLong(child->m_hWnd, GCL_HICON));
  if (!icon) icon = ::LoadIcon(nullptr, IDI_APPLICATION);
  const int size = GetSystemMetrics(SM_CXSMICON);
  ::DrawIconEx(context->m_hDC, x + (width - size) / 2, y + (height - size) / 2, icon, size, size, 0,
               nullptr, DI_NORMAL);
}

HMENU SECCapMenuBtn::GetPopup() const {
  const CWnd* const child = maximizedChild(m_pToolBar);
  // FALSE gives the child's own menu; TRUE would reset it.
  return child ? ::GetSystemMenu(child->m_hWnd, FALSE) : HMENU();
}

CSize SECBtnCaption::GetGlyphSize() const {
  return {GetSystemMetrics(SM_CXSIZE) - 2, GetSystemMetrics(SM_CYSIZE) - 3};
}

CSize SECBtnCaption::GetSize(CDC*) const {
  const CSize glyph = GetGlyphSize();
  return {3 * glyph.cx + 2, glyph.cy};
}

// Takes a point of the bar. With glyphs 16 wide, x from 0 to 31 within the button gives 0 or 1, 32
// and 33 fall in the gap, and 34 to 49 give 2. The offsets must match those in Draw.
int SECBtnCaption::HitTest(CPoint point) const {
  const CSize glyph = GetGlyphSize();
  const int x = point.x - m_rect.left, y = point.y - m_rect.top;
  if (x < 0 || y < 0 || y >= glyph.cy) return -1;
  if (x < 2 * glyph.cx) return x / glyph.cx;
  return x >= 2 * glyph.cx + 2 && x < 3 * glyph.cx + 2 ? 2 : -1;  // a gap before the last
}

UINT SECBtnCaption::CommandOf(int glyph) {
  constexpr UINT commands[] = {SC_MINIMIZE, SC_RESTORE, SC_CLOSE};
  return glyph >= 0 && glyph < 3 ? commands[glyph] : 0;
}

void SECBtnCaption::Draw(CDC* context, int x, int y, int, int) {
  constexpr UINT pictures[] = {DFCS_CAPTIONMIN, DFCS_CAPTIONRESTORE, DFCS_CAPTIONCLOSE};
  const CSize glyph = GetGlyphSize();
  for (int i = 0; i < 3; ++i) {
    CRect rect(CPoint(x + i * glyph.cx + (i == 2 ? 2 : 0), y), glyph);
    context->DrawFrameControl(rect, DFC_CAPTION,
                              pictures[i] | (m_nPressed == i ? UINT{DFCS_PUSHED} : 0));
  }
}

void SECBtnCaption::OnPress(CPoint point) { m_nArmed = m_nPressed = HitTest(point); }
void SECBtnCaption::OnMove(CPoint point) {
  // The glyph that was pressed first rises when the mouse leaves it and sinks again on return; the
  // others stay up meanwhile.
  m_nPressed = m_nArmed >= 0 && HitTest(point) == m_nArmed ? m_nArmed : -1;
}

void SECBtnCaption::OnClick(CPoint point) {
  const int glyph = HitTest(point) == m_nArmed ? m_nArmed : -1;
  m_nArmed = m_nPressed = -1;
  CWnd* const child = maximizedChild(m_pToolBar);
  if (child && glyph >= 0) child->PostMessage(WM_SYSCOMMAND, CommandOf(glyph));
}
