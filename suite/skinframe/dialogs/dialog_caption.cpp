// The caption that a skinned dialog paints itself, and what the mouse does there.
#include "suite/skinframe/dialogs/dialog.h"
#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/theme_data.h"

namespace {

CEDlgFrame::Glyph glyphOf(const CSysButton& button, bool zoomed) {
  switch (button.m_nKind) {
    case CSysButton::maximize:
      return zoomed ? CEDlgFrame::restore : CEDlgFrame::maximize;
    case CSysButton::minimize:
      return CEDlgFrame::minimize;
    case CSysButton::help:
      return CEDlgFrame::help;
    default:
      return CEDlgFrame::close;
  }
}

bool isPossible(const CMenu* systemMenu, UINT command) {
  if (!systemMenu) return true;
  const UINT state = systemMenu->GetMenuState(command, MF_BYCOMMAND);
  return state != 0xFFFFFFFF && !(state & (MF_GRAYED | MF_DISABLED));
}

// The innermost control at the point, also one inside a group or a page; null when there is none.
HWND controlAt(HWND window, POINT screen) {
  HWND found;
  CRect area;
  for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    CRect place, common;
    GetWindowRect(child, &place);
    if (!IsWindowVisible(child) || !place.PtInRect(screen) || GetDlgCtrlID(child) <= 0) continue;
    common.IntersectRect(&place, &area);
    if (found && common != place) continue;
    found = child;
    area = place;
  }
  const HWND inner = found ? controlAt(found, screen) : HWND();
  return inner ? inner : found;
}

}  // namespace

// ---- Painting ----------------------------------------------------------------------------------

void CEDialog::OnPaint() {
  CPaintDC dc(this);
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return;
  CRect client;
  CWnd::GetClientRect(&client);
  if (IsIconic()) {
    SendMessage(WM_ICONERASEBKGND, dc.m_hDC.number());
    dc.DrawIcon((client.Width() - GetSystemMetrics(SM_CXICON) + 1) / 2,
                (client.Height() - GetSystemMetrics(SM_CYICON) + 1) / 2, OnQueryDragIcon());
    return;
  }
  AdjustSysBtns(0);
  DrawCaption(&dc);
  DrawSysBtns(dc);
  FramePainter(dc, *frame)
      .DrawBorders(client.Size(), frame->GetCaption(m_bActive).Height(), m_bActive);
}

void CEDialog::DrawCaption(CDC* dc) {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return;
  if (!dc) {
    CClientDC window(this);
    DrawCaption(&window);
    return;
  }
  CRect client;
  CWnd::GetClientRect(&client);
  FramePainter(*dc, *frame).DrawCaption(client.Width(), m_bActive);

  CRect text = frame->GetTextMargins();
  text.right = client.right;
  for (const CSysButton& button : m_sysBtn)
    if (button.m_nKind) text.right = std::min(text.right, button.m_rect.left);
  const HICON icon = GetIcon(FALSE);
  if ((GetStyle() & WS_SYSMENU) && icon) {
    DrawIconEx(*dc, m_rcIcon.left, m_rcIcon.top, icon, m_rcIcon.Width(), m_rcIcon.Height(), 0,
               nullptr, DI_NORMAL);
    text.left += m_rcIcon.right;
  }
  CString title;
  GetWindowText(title);
  dc->SetBkMode(TRANSPARENT);
  dc->SetTextColor(frame->GetCaptionTextColor(m_bActive));
  CFont* const previous = dc->SelectObject(frame->GetCaptionFont());
  dc->DrawText(title, &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
  dc->SelectObject(previous);
}

void CEDialog::DrawSysBtns(CDC& dc) {
  const CEDlgFrame& frame = *GetEDlgFrame();
  CPoint cursor;
  GetCursorPos(&cursor);
  ScreenToClient(&cursor);
  for (const CSysButton& button : m_sysBtn) {
    if (!button.m_nKind) continue;
    CSize state(0, 0);
    if (!m_bActive)
      state = frame.GetStateOffset(CEDlgFrame::inactive);
    else if (!button.m_bEnabled)
      state = frame.GetStateOffset(CEDlgFrame::disabled);
    else if (button.m_bPressed && button.m_rect.PtInRect(cursor))
      state = frame.GetStateOffset(CEDlgFrame::pressed);
    FramePainter(dc, frame).DrawGlyph(glyphOf(button, IsZoomed()), state, button.m_rect.TopLeft());
  }
}

HCURSOR CEDialog::OnQueryDragIcon() { return HCURSOR(GetIcon(TRUE).number()); }

void CEDialog::FlashCaption() {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return;
  CRect caption;
  CWnd::GetClientRect(&caption);
  caption.bottom = frame->GetCaption(TRUE).Height();
  InvalidateRect(&caption);
  UpdateWindow();
}

void CEDialog::OnActivate(UINT state, CWnd*, BOOL) {
  Default();
  m_bActive = state != WA_INACTIVE;
  if (const CEDlgFrame* const frame = GetEDlgFrame()) {
    CRect client;
    CWnd::GetClientRect(&client);
    CRgn borders, inside;
    borders.CreateRectRgnIndirect(client);
    client.DeflateRect(frame->GetDlgBorder(CEDlgFrame::left).Width(), 0,
                       frame->GetDlgBorder(CEDlgFrame::right).Width(),
                       frame->GetDlgBorder(CEDlgFrame::bottom).Height());
    inside.CreateRectRgnIndirect(client);
    borders.CombineRgn(&borders, &inside, RGN_DIFF);
    RedrawWindow(nullptr, &borders, RDW_INVALIDATE | RDW_NOCHILDREN);
  }
  FlashCaption();
}

LRESULT CEDialog::OnSetText(WPARAM, LPARAM) {
  const LRESULT result = Default();
  if (IsWindowVisible()) FlashCaption();
  return result;
}

CRect CEDialog::GetCaptionRect(UINT which) const {
  CRect area;
  CWnd::GetClientRect(&area);
  const CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  if (!frame) return area;
  const CRect& margins = frame->GetTextMargins();
  area.left += margins.left;
  area.right -= margins.right;
  if (which == 1) {
    area.top += margins.top;
  } else {
    const int top = area.top + margins.bottom;
    area.top = top - 2;
    area.bottom = top + margins.right - margins.left + 6;
  }
  return area;
}

// ---- Caption buttons ---------------------------------------------------------------------------

void CEDialog::AdjustSysBtns(int width) {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return;
  if (width == 0) {
    CRect client;
    CWnd::GetClientRect(&client);
    width = client.Width();
  }
  const CRect& glyph = frame->GetGlyph(CEDlgFrame::minimize);
  constexpr int gap = 2;
  int x = width - frame->GetDlgBorder(CEDlgFrame::right).Width() - frame->GetTextMargins().left - 8;
  for (int i = 3; i >= 0; --i) {
    m_sysBtn[i].m_rect = {{x, glyph.top}, glyph.Size()};
    m_sysBtn[i].m_nKind = CSysButton::none;
    x -= glyph.Width() + (i == 3 ? gap : 0);
  }

  const DWORD style = GetStyle();
  const bool boxes = style & (WS_MAXIMIZEBOX | WS_MINIMIZEBOX);
  const CMenu* const menu = style & WS_SYSMENU ? GetSystemMenu(FALSE) : nullptr;
  int place = 3;
  const auto add = [&](CSysButton::Kind kind, bool enabled) {
    m_sysBtn[place].m_nKind = kind;
    m_sysBtn[place--].m_bEnabled = enabled;
  };
  if (style & WS_SYSMENU) add(CSysButton::close, isPossible(menu, SC_CLOSE));
  if (style & WS_MAXIMIZEBOX) add(CSysButton::maximize, isPossible(menu, SC_MAXIMIZE));
  if (style & WS_MINIMIZEBOX) add(CSysButton::minimize, isPossible(menu, SC_MINIMIZE));
  if ((style & WS_SYSMENU) && !boxes && (GetExStyle() & WS_EX_CONTEXTHELP))
    add(CSysButton::help, true);
}

CSysButton* CEDialog::SysBtnAt(CPoint client) {
  const auto button = std::ranges::find_if(m_sysBtn, [&](const CSysButton& entry) {
    return entry.m_nKind && entry.m_rect.PtInRect(client);
  });
  return button == m_sysBtn.end() ? nullptr : &*button;
}

CSysButton* CEDialog::PressedSysBtn() {
  const auto button = std::ranges::find_if(m_sysBtn, &CSysButton::m_bPressed);
  return button == m_sysBtn.end() ? nullptr : &*button;
}

void CEDialog::PaintSysBtn(CPoint&, BOOL all) {
  if (all) {
    for (const CSysButton& button : m_sysBtn) InvalidateRect(&button.m_rect, FALSE);
    return;
  }
  const CSysButton* const pressed = PressedSysBtn();
  InvalidateRect(pressed ? &pressed->m_rect : &m_sysBtn[3].m_rect, FALSE);
}

// ---- Mouse -------------------------------------------------------------------------------------

bool CEDialog::IsOnIcon(CPoint client) const {
  return (GetStyle() & WS_SYSMENU) && m_rcIcon.PtInRect(client);
}

LRESULT CEDialog::OnNcHitTest(CPoint point) {
  CPoint client = point;
  ScreenToClient(&client);
  if (SysBtnAt(client) || IsOnIcon(client)) return HTCAPTION;
  const LRESULT usual = Default();
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return usual;

  CRect area;
  CWnd::GetClientRect(&area);
  const int atSide = GetSystemMetrics(SM_CXDLGFRAME) + 2,
            atEnd = GetSystemMetrics(SM_CYDLGFRAME) + 2;
  if (GetStyle() & (WS_THICKFRAME | WS_BORDER)) {
    const int corner = atEnd + 2 * atSide;
    const auto side = [&](LRESULT upper, LRESULT middle, LRESULT lower) {
      if (client.y < area.top + corner) return upper;
      return client.y < area.bottom - corner ? middle : lower;
    };
    if (client.x < area.left + atSide) return side(HTTOPLEFT, HTLEFT, HTBOTTOMLEFT);
    if (client.x >= area.right - atSide) return side(HTTOPRIGHT, HTRIGHT, HTBOTTOMRIGHT);
    if (client.y < area.top + atEnd) return HTTOP;
    if (client.y >= area.bottom - atEnd) return HTBOTTOM;
  }
  const CRect caption(area.left + atSide, area.top + atEnd, area.right - atSide,
                      area.top + atEnd + frame->GetCaption(TRUE).Height());
  return caption.PtInRect(client) ? HTCAPTION : usual;
}

void CEDialog::OnNcLButtonDown(UINT, CPoint point) {
  CPoint client = point;
  ScreenToClient(&client);
  if (GetActiveWindow() != this) {
    Default();
  } else if (IsOnIcon(client)) {
    // A second click closes the window, one alone opens the menu.
    Sleep(GetDoubleClickTime());
    MSG second;
    if (PeekMessage(&second, m_hWnd, WM_NCLBUTTONDBLCLK, WM_NCLBUTTONDBLCLK, PM_REMOVE))
      PostMessage(WM_SYSCOMMAND, SC_CLOSE);
    else
      DisplaySystemMenu(point);
  } else if (CSysButton* const button = SysBtnAt(client)) {
    button->m_bPressed = TRUE;
    SetCapture();
    PaintSysBtn(client, FALSE);
  } else {
    Default();
  }
}

// Two quick presses of a caption button are two.
void CEDialog::OnNcLButtonDblClk(UINT hitTest, CPoint point) {
  CPoint client = point;
  ScreenToClient(&client);
  if (SysBtnAt(client))
    OnNcLButtonDown(hitTest, point);
  else
    Default();
}

void CEDialog::OnMouseMove(UINT, CPoint point) {
  if (PressedSysBtn()) PaintSysBtn(point, FALSE);
  Default();
}

void CEDialog::OnLButtonUp(UINT, CPoint point) {
  const CSysButton* const pressed = PressedSysBtn();
  if (!pressed) {
    Default();
    return;
  }
  const bool chosen = pressed == SysBtnAt(point) && pressed->m_bEnabled;
  const int kind = chosen ? pressed->m_nKind : int{CSysButton::none};
  for (CSysButton& button : m_sysBtn) button.m_bPressed = FALSE;
  PaintSysBtn(point, TRUE);
  if (kind == CSysButton::help) {
    m_bHelpMode = TRUE;
    m_hOldCursor = SetCursor(LoadCursor(nullptr, IDC_HELP));
    return;  // the next click is asked for help, wherever it is
  }
  ReleaseCapture();
  if (kind == CSysButton::close) PostMessage(WM_SYSCOMMAND, SC_CLOSE);
  if (kind == CSysButton::maximize) ShowWindow(IsZoomed() ? SW_RESTORE : SW_MAXIMIZE);
  if (kind == CSysButton::minimize) ShowWindow(SW_MINIMIZE);
  Default();
}

// Something else has taken the mouse.
void CEDialog::OnCaptureChanged(CWnd* window) {
  Default();
  if (window == this) return;
  for (CSysButton& button : m_sysBtn) button.m_bPressed = FALSE;
  if (m_bHelpMode) SetCursor(m_hOldCursor);
  m_bHelpMode = FALSE;
}

void CEDialog::OnLButtonDown(UINT, CPoint point) {
  if (!m_bHelpMode) {
    Default();
    return;
  }
  ReleaseCapture();
  PaintSysBtn(point, TRUE);
  ClientToScreen(&point);
  const HWND control = controlAt(m_hWnd, point);
  if (!control) return;
  HELPINFO info{sizeof info, HELPINFO_WINDOW, ::GetDlgCtrlID(control), HANDLE(control.number()), 0,
                point};
  ::SendMessage(control, WM_HELP, 0, reinterpret_cast<LPARAM>(&info));
}

void CEDialog::OnNcRButtonDown(UINT, CPoint point) {
  CPoint client = point;
  ScreenToClient(&client);
  if (SysBtnAt(client)) return;
  if ((GetStyle() & WS_SYSMENU) && GetCaptionRect(1).PtInRect(client))
    DisplaySystemMenu(point);
  else
    Default();
}

void CEDialog::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) != SC_KEYMENU || lParam != ' ') {
    Default();
    return;
  }
  CPoint corner(m_rcIcon.left, m_rcIcon.bottom);
  ClientToScreen(&corner);
  DisplaySystemMenu(corner);
}

void CEDialog::DisplaySystemMenu(CPoint point) {
  CMenu* const menu = GetSystemMenu(FALSE);
  if (!menu || !(GetStyle() & WS_SYSMENU)) return;
  const bool zoomed = IsZoomed(), iconic = IsIconic();
  const auto enable = [&](UINT command, bool possible) {
    menu->EnableMenuItem(command, MF_BYCOMMAND | (possible ? MF_ENABLED : MF_GRAYED));
  };
  enable(SC_RESTORE, zoomed || iconic);
  enable(SC_MOVE, !zoomed && !iconic);
  enable(SC_SIZE, !zoomed && !iconic && (GetStyle() & WS_THICKFRAME));
  // The caption buttons follow the state of these items.
  if (!(GetStyle() & WS_MINIMIZEBOX)) enable(SC_MINIMIZE, false);
  if (!(GetStyle() & WS_MAXIMIZEBOX)) enable(SC_MAXIMIZE, false);
  const int command = menu->TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, point.x, point.y, this);
  if (command) PostMessage(WM_SYSCOMMAND, static_cast<WPARAM>(command));
}
