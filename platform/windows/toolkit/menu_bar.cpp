/*
 * Lays out and paints a list of button objects, sends mouse input to them and, in the menu bars,
 * runs the popups they open. CalcLayout stores each button's rectangle, and hit tests, painting
 * and popup positions all rely on it. A popup runs in its own modal loop, where a message hook
 * decides when to leave for another button; OpenMenu then carries on with that one. The MDI bar
 * also moves two kept buttons in and out as a child is maximised or restored. Presses and commands
 * can destroy the bar, so the code checks the window handle before it touches members again.
 */
#include "platform/windows/toolkit/menu_bar.h"

#include "platform/windows/toolkit/workbook.h"

IMPLEMENT_DYNCREATE(SECCustomToolBar, SECControlBar)
IMPLEMENT_DYNCREATE(SECMenuBar, SECCustomToolBar)
IMPLEMENT_DYNCREATE(SECMDIMenuBar, SECMenuBar)

// ---- A bar of buttons --------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECCustomToolBar, SECControlBar)
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

SECCustomToolBar::SECCustomToolBar(SECToolBarManager* manager)
    : m_pManager(manager ? manager : &ownManager_) {
  SetBorders(0, 0, 0, 0);
}

SECCustomToolBar::~SECCustomToolBar() {
  // The window goes while the buttons still exist, as messages during its destruction may reach
  // handlers that use them.
  if (m_hWnd) DestroyWindow();
}

BOOL SECCustomToolBar::Create(CWnd* parent, DWORD style, UINT id, LPCSTR title) {
  return SECControlBar::Create(parent, title, CSize(0, 0), id, style);
}

BOOL SECCustomToolBar::SetButtonMap(const SECButtonMapEntry* map) {
  m_buttons.clear();
  // This points into the list just cleared.
  pressed_ = nullptr;
  // An entry without a class ends the map, and a null map gives an empty bar. A class that isn't a
  // button stops the work with FALSE; the buttons made before it stay.
  for (; map && map->m_pButtonClass; ++map) {
    std::unique_ptr<CObject> made(map->m_pButtonClass->CreateObject());
    auto* const button = dynamic_cast<SECStdBtn*>(made.get());
    if (!button) return FALSE;
    static_cast<void>(made.release());
    button->Init(this, map, 0);
    m_buttons.emplace_back(button);
  }
  RecalcLayout(TRUE);
  return TRUE;
}

void SECCustomToolBar::AddBtn(std::unique_ptr<SECStdBtn> button, int index) {
  const auto place =
      index < 0 || index > GetBtnCount() ? m_buttons.end() : m_buttons.begin() + index;
  // Nothing is laid out here, so the caller has to call RecalcLayout once its changes are done.
  m_buttons.insert(place, std::move(button));
}

std::unique_ptr<SECStdBtn> SECCustomToolBar::TakeBtn(const SECStdBtn* button) {
  const auto place =
      std::ranges::find_if(m_buttons, [button](const auto& each) { return each.get() == button; });
  if (place == m_buttons.end()) return nullptr;
  std::unique_ptr<SECStdBtn> taken = std::move(*place);
  m_buttons.erase(place);
  // The bar must not keep a pointer to a button that it no longer owns.
  if (pressed_ == button) pressed_ = nullptr;
  return taken;
}

int SECCustomToolBar::GetBtnIndex(CPoint point) const {
  for (int i = 0; i < GetBtnCount(); ++i)
    if (GetBtn(i)->m_rect.PtInRect(point)) return i;
  return -1;
}

CSize SECCustomToolBar::CalcLayout(int length, DWORD mode) {
  const bool upright = (mode & LM_VERTDOCK) != 0;
  CRect borders(0, 0, 0, 0);
  CalcInsideRect(borders, !upright);
  CClientDC context(this);
  const HGDIOBJ font = context.SelectObject(HGDIOBJ(::GetStockObject(DEFAULT_GUI_FONT)));
  // A negative length means no limit, which puts a horizontal bar's buttons in one row.
  const int room = length < 0 ? 32767 : length;
  int x = borders.left, y = borders.top, row = 0, right = x;
  for (const auto& button : m_buttons) {
    const CSize size = button->GetSize(&context);
    // An upright bar starts a row for every button. Otherwise, with no borders, a length of 100
    // and three buttons 40 wide, the third would reach 120 and wraps, giving a width of 80 and two
    // rows. The first button of a row never wraps, however wide it is.
    if (upright || (x > borders.left && x + size.cx > room)) {
      x = borders.left;
      y += row;
      row = 0;
    }
    row = std::max(row, std::max<int>(size.cy, GetRowHeight()));
    // In a row 22 high, a button 18 high is set 2 lower to centre it.
    if (mode & LM_COMMIT) button->m_rect = CRect(CPoint(x, y + (row - size.cy) / 2), size);
    x += size.cx;
    right = std::max(right, x);
  }
  context.SelectObject(font);
  if (row == 0) row = GetRowHeight();
  // Insetting an empty rectangle leaves its right and bottom at zero or below, so subtracting them
  // adds the far borders.
  return {right - borders.right, y + row - borders.bottom};
}

CSize SECCustomToolBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  return CalcDynamicLayout(
      -1, (stretch ? LM_STRETCH : 0) | (horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK));
}

CSize SECCustomToolBar::CalcDynamicLayout(int length, DWORD mode) {
  // Buttons are placed even when the caller only asks for a size, so their rectangles come from
  // the latest call.
  CSize size = CalcLayout(length, mode | LM_COMMIT);
  // The huge value asks for all the room along the bar, and the frame cuts it to what there is.
  if (mode & LM_STRETCH) (mode & LM_VERTDOCK ? size.cy : size.cx) = 32767;
  return size;
}

void SECCustomToolBar::RecalcLayout(BOOL resize) {
  if (!m_hWnd) return;
  CalcLayout(-1, LM_COMMIT | (m_dwStyle & CBRS_ORIENT_VERT ? LM_VERTDOCK : LM_HORZ | LM_HORZDOCK));
  if (resize && m_pDockSite) m_pDockSite->DelayRecalcLayout();
  Invalidate();
}

void SECCustomToolBar::DoPaint(CDC* context) {
  CRect area;
  GetClientRect(area);
  DrawBorders(context, area);
  const HGDIOBJ font = context->SelectObject(HGDIOBJ(::GetStockObject(DEFAULT_GUI_FONT)));
  context->SetBkMode(TRANSPARENT);
  for (const auto& button : m_buttons) {
    const CRect& rect = button->m_rect;
    button->Draw(context, rect.left, rect.top, rect.Width(), rect.Height());
  }
  context->SelectObject(font);
}

BOOL SECCustomToolBar::IsDragArea(CPoint client) const { return GetBtnIndex(client) < 0; }

void SECCustomToolBar::OnLButtonDown(UINT keys, CPoint point) {
  const int index = GetBtnIndex(point);
  if (index < 0) return CControlBar::OnLButtonDown(keys, point);
  // OnPress may open a menu whose command destroys this bar, so the handle is kept in a local
  // variable for the check afterwards.
  const HWND window = m_hWnd;
  SECStdBtn* const button = GetBtn(index);
  pressed_ = button;
  button->m_bPressed = TRUE;
  SetCapture();
  Invalidate();
  button->OnPress(point);
  if (!::IsWindow(window)) return;
  Invalidate();
}

void SECCustomToolBar::OnLButtonDblClk(UINT keys, CPoint point) {
  // Windows sends a double click in place of the second press, so without this every other fast
  // click would be lost.
  if (GetBtnIndex(point) >= 0)
    OnLButtonDown(keys, point);
  else
    CControlBar::OnLButtonDblClk(keys, point);
}

void SECCustomToolBar::OnMouseMove(UINT, CPoint point) {
  if (pressed_ && ::GetCapture() == m_hWnd) {
    // While the button is held, it looks pressed only as long as the pointer is over it.
    pressed_->m_bPressed = pressed_->m_rect.PtInRect(point);
    pressed_->OnMove(point);
    Invalidate();
    return;
  }
  SetHot(GetBtnIndex(point));
  // Windows reports leaving once per request, so the request is renewed with each move.
  TRACKMOUSEEVENT leaving{sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_hWnd, 0};
  ::TrackMouseEvent(&leaving);
}

void SECCustomToolBar::OnMouseLeave() { SetHot(-1); }

void SECCustomToolBar::SetHot(int index) {
  bool changed = false;
  for (int i = 0; i < GetBtnCount(); ++i)
    changed |= std::exchange(GetBtn(i)->m_bHot, i == index) != (i == index);
  if (changed) Invalidate();
}

void SECCustomToolBar::OnLButtonUp(UINT, CPoint point) {
  // This is cleared before the capture is released, since the release calls OnCaptureChanged,
  // which would otherwise cancel the press. OnClick comes last because it may destroy the bar.
  SECStdBtn* const button = std::exchange(pressed_, nullptr);
  if (!button) return;
  const bool inside = button->m_rect.PtInRect(point);
  button->m_bPressed = FALSE;
  ::ReleaseCapture();
  Invalidate();
  if (inside) button->OnClick(point);
}

void SECCustomToolBar::OnCaptureChanged(CWnd*) {
  // Losing the capture in the middle of a press cancels it without a click.
  if (SECStdBtn* const button = std::exchange(pressed_, nullptr)) button->m_bPressed = FALSE;
  Invalidate();
}

// ---- Menus -------------------------------------------------------------------------------------

HMENU SECMenuBar::GetMainMenu() const {
  const CFrameWnd* const frame = m_pDockSite ? m_pDockSite : GetTopLevelFrame();
  if (!frame) return nullptr;
  const auto* const workbook = dynamic_cast<const SECWorkbook*>(frame);
  return workbook && workbook->m_hMainMenu ? workbook->m_hMainMenu : ::GetMenu(frame->m_hWnd);
}

namespace {
// The hook gets no pointer of ours, so it finds the bar here. It is set only while OpenMenu runs.
thread_local SECMenuBar* openBar = nullptr;
}

void SECMenuBar::NoteSelection(UINT flags, HMENU menu) {
  m_selectedMenu = menu;
  // Flags of 0xFFFF report that the menu has closed, so their MF_POPUP bit means nothing.
  selectedPopup_ = flags != 0xFFFF && (flags & MF_POPUP);
}

// Whether a message that the open popup is about to get leads to another button.
bool SECMenuBar::Leaves(const MSG& message) {
  if (message.message == WM_MOUSEMOVE) {
    // The message's own point is in screen coordinates, whichever window the message is for.
    CPoint point = message.pt;
    ScreenToClient(&point);
    const int index = GetBtnIndex(point);
    if (index < 0 || index == m_nCurrentItem || GetBtn(index)->GetType() == SECStdBtn::caption)
      return false;
    m_nNextItem = index;
    return true;
  }
  if (message.message != WM_KEYDOWN) return false;
  // Left leaves from the popup itself, while inside a submenu it is passed on and closes that
  // submenu. Right is passed on when the chosen item of the popup has a submenu to open.
  const bool atTop = !m_selectedMenu || m_selectedMenu == open_;
  const int step = message.wParam == VK_LEFT && atTop                         ? -1
                   : message.wParam == VK_RIGHT && !(atTop && selectedPopup_) ? 1
                                                                              : 0;
  if (step == 0) return false;
  m_nNextItem = NextButton(m_nCurrentItem, step);
  return true;
}

LRESULT CALLBACK SECMenuBar::FollowMenu(int code, WPARAM, LPARAM lParam) {
  if (code != MSGF_MENU || !openBar) return 0;
  if (!openBar->Leaves(*reinterpret_cast<const MSG*>(lParam))) return 0;
  ::EndMenu();
  // A nonzero result keeps the message from the menu. EndMenu makes the tracking call in Popup
  // return, and OpenMenu goes on with the button noted by Leaves.
  return 1;
}

void SECMenuBar::Popup(int index) {
  auto* const button = dynamic_cast<SECTBMenuBtn*>(GetBtn(index));
  const HMENU popup = button ? button->GetPopup() : HMENU();
  CWnd* const owner = m_pDockSite ? m_pDockSite : GetOwner();
  if (!popup || !owner) return;
  m_nCurrentItem = index;
  open_ = popup;
  m_selectedMenu = nullptr;
  selectedPopup_ = false;
  button->m_bPressed = TRUE;
  Invalidate();
  // The pressed look must be painted now, before the menu's modal loop starts.
  UpdateWindow();
  CRect place = button->m_rect;
  ClientToScreen(place);
  // The popup may not cover this rectangle, so it opens on the other side of the button when there
  // is no room below.
  const TPMPARAMS beside{sizeof(TPMPARAMS), place};
  // System commands go to the child whose menu it is.
  const bool system = button->GetType() == SECStdBtn::systemMenu;
  const auto* const mdi = dynamic_cast<const SECMDIMenuBar*>(this);
  CWnd* const child = system && mdi ? mdi->GetMaximizedChild() : nullptr;
  const BOOL chosen =
      ::TrackPopupMenuEx(popup, TPM_LEFTALIGN | TPM_VERTICAL | (child ? TPM_RETURNCMD : 0),
                         place.left, place.bottom, owner->m_hWnd, &beside);
  // With TPM_RETURNCMD the menu sends no command itself but returns it, and 0 means nothing was
  // chosen.
  if (child && chosen) child->PostMessage(WM_SYSCOMMAND, static_cast<WPARAM>(chosen));
}

void SECMenuBar::OpenMenu(int index, bool byKeyboard) {
  if (IsMenuOpen() || index < 0 || index >= GetBtnCount()) return;
  const HWND window = m_hWnd;
  ::ReleaseCapture();
  openBar = this;
  const HHOOK hook = ::SetWindowsHookEx(WH_MSGFILTER, FollowMenu, nullptr, GetCurrentThreadId());
  m_nNextItem = index;
  while (m_nNextItem >= 0) {
    // Taking the value resets it to -1. If Leaves stores 3 while popup 2 is open, the loop runs
    // again for 3; if the menu closes in another way, -1 stays and the loop ends.
    const int next = std::exchange(m_nNextItem, -1);
    if (byKeyboard) {  // the first item is chosen at once
      ::PostMessage(m_pDockSite ? m_pDockSite->m_hWnd : m_hWnd, WM_KEYDOWN, VK_DOWN, 0);
    }
    Popup(next);
    // If the bar is gone, the loop is left without touching members, but the hook must still be
    // removed.
    if (!::IsWindow(window)) break;
    // A command may have rebuilt the bar.
    if (next < GetBtnCount()) GetBtn(next)->m_bPressed = FALSE;
    m_nCurrentItem = -1;
    Invalidate();
  }
  ::UnhookWindowsHookEx(hook);
  openBar = nullptr;
}

int SECMenuBar::FindButton(char letter) const {
  const auto lower = [](char each) { return std::tolower(static_cast<unsigned char>(each)); };
  for (int i = 0; i < GetBtnCount(); ++i) {
    if (GetBtn(i)->GetType() != SECStdBtn::menu) continue;
    const CString& text = GetBtn(i)->m_text;
    const int mark = text.Find('&');
    // For "&File" this is "F", and case is ignored. A text without a mark gives zero, which no
    // letter matches.
    const char own = mark >= 0 && mark + 1 < text.GetLength() ? text[mark + 1] : '\0';
    if (!letter || lower(own) == lower(letter)) return i;
  }
  return -1;
}

int SECMenuBar::NextButton(int button, int step) const {
  do {
    // Adding the count keeps the sum from going negative: with 4 buttons, a step of -1 from 0
    // gives 3. The bar needs at least one button that isn't a caption, or the loop would not end.
    button = (button + step + GetBtnCount()) % GetBtnCount();
  } while (GetBtn(button)->GetType() == SECStdBtn::caption);
  return button;
}

int SECMenuBar::ChooseButton() {
  const HWND window = m_hWnd, active = ::GetActiveWindow();
  int chosen = FindButton('\0');
  for (bool done = chosen < 0; !done;) {
    SetHot(chosen);
    MSG message;
    // The quit message was taken out of the queue here, so it is posted again for the outer
    // message loop.
    if (!::GetMessage(&message, nullptr, 0, 0)) {
      ::PostQuitMessage(static_cast<int>(message.wParam));
      return -1;
    }
    done = Chooses(message, chosen);
    // The choice is dropped when the bar is destroyed or another window becomes active.
    if (!::IsWindow(window) || ::GetActiveWindow() != active) return -1;
  }
  return chosen;
}

// Whether the choice is over.
bool SECMenuBar::Chooses(const MSG& message, int& chosen) {
  switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      // Keys are not dispatched, so the focused window doesn't see them. Translating them produces
      // the character messages that pick a button by its letter.
      if (ChoosesByKey(static_cast<int>(message.wParam), chosen)) return true;
      ::TranslateMessage(&message);
      return false;
    case WM_CHAR:
    case WM_SYSCHAR: {
      const int meant = FindButton(static_cast<char>(message.wParam));
      if (meant >= 0) chosen = meant;
      return meant >= 0;
    }
    case WM_KEYUP:
    case WM_SYSKEYUP:
      return false;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_NCLBUTTONDOWN:
    case WM_NCRBUTTONDOWN:
      chosen = -1;
      // The highlight is removed before the click is passed on, as handling the click may destroy
      // the bar. The click itself still takes effect.
      SetHot(chosen);
      ::DispatchMessage(&message);
      return true;
    default:
      ::DispatchMessage(&message);
      return false;
  }
}

bool SECMenuBar::ChoosesByKey(int key, int& chosen) const {
  switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
      chosen = NextButton(chosen, key == VK_LEFT ? -1 : 1);
      return false;
    case VK_ESCAPE:
    case VK_MENU:
    case VK_F10:
      chosen = -1;
      return true;
    default:
      // These keys accept the highlighted button; any other key lets the choice go on.
      return key == VK_DOWN || key == VK_UP || key == VK_RETURN;
  }
}

BOOL SECMenuBar::OpenMenuByKey(char key) {
  if (IsMenuOpen()) return TRUE;
  const HWND window = m_hWnd;
  const int button = key ? FindButton(key) : ChooseButton();
  if (!::IsWindow(window)) return TRUE;
  if (!key) SetHot(-1);
  if (button >= 0) OpenMenu(button, true);
  // FALSE comes back only for a letter that no button has, so the caller can use the key
  // elsewhere.
  return button >= 0 || !key;
}

// ---- With a maximised child --------------------------------------------------------------------

BEGIN_MESSAGE_MAP(SECMDIMenuBar, SECMenuBar)
END_MESSAGE_MAP()

int SECMDIMenuBar::OnCreate(LPCREATESTRUCT description) {
  if (SECMenuBar::OnCreate(description) == -1) return -1;
  if (auto* const workbook = dynamic_cast<SECWorkbook*>(m_pDockSite)) workbook->SetMenuBar(this);
  return 0;
}

void SECMDIMenuBar::OnDestroy() {
  auto* const workbook = dynamic_cast<SECWorkbook*>(m_pDockSite);
  // Another bar may have been registered since, and that one must stay.
  if (workbook && workbook->GetMenuBar() == this) workbook->SetMenuBar(nullptr);
  SECMenuBar::OnDestroy();
}

CWnd* SECMDIMenuBar::GetMaximizedChild() const {
  const auto* const frame = dynamic_cast<const CMDIFrameWnd*>(m_pDockSite);
  BOOL maximized = FALSE;
  CMDIChildWnd* const child = frame ? frame->MDIGetActive(&maximized) : nullptr;
  return maximized ? child : nullptr;
}

void SECMDIMenuBar::ShowCaptionBtns(CRuntimeClass* group, CRuntimeClass* systemMenu) {
  const auto show = [this](std::unique_ptr<SECStdBtn>& spare, SECStdBtn*& shown,
                           CRuntimeClass* kind, int index) {
    // The second pointer keeps naming the button in or out of the bar, while the spare owns it
    // only outside. Both null means that it hasn't been made yet.
    if (shown && !spare) return;  // in the bar
    if (!spare) {
      spare.reset(dynamic_cast<SECStdBtn*>(kind->CreateObject()));
      if (!spare) return;
      spare->m_nID = 0x80000000;
      spare->m_nImage = 0;
      spare->m_dwStyle = 0x30000000;
      spare->Init(this, nullptr, 0);
    }
    // The pointer is taken before ownership moves to the bar, which empties the spare.
    shown = spare.get();
    AddBtn(std::move(spare), index);
  };
  // The group goes to the end and the system menu to the front, which shifts the index of every
  // other button by one.
  show(spareCaption_, m_pCaptionBtns, group, -1);
  show(spareSysMenu_, m_pSysMenuBtn, systemMenu, 0);
  const CWnd* const child = GetMaximizedChild();
  if (auto* const buttons = dynamic_cast<SECBtnCaption*>(m_pCaptionBtns); buttons && child)
    buttons->m_dwChildStyle = child->GetStyle();
  RecalcLayout(FALSE);
}

void SECMDIMenuBar::AddCaptionBtns() {
  ShowCaptionBtns(RUNTIME_CLASS(SECBtnCaption), RUNTIME_CLASS(SECCapMenuBtn));
}

void SECMDIMenuBar::RemoveCaptionBtns() {
  // This expects the buttons to be in the bar. TakeBtn gives null otherwise, and the assignment
  // would then delete the kept button.
  if (m_pCaptionBtns) spareCaption_ = TakeBtn(m_pCaptionBtns);
  if (m_pSysMenuBtn) spareSysMenu_ = TakeBtn(m_pSysMenuBtn);
  RecalcLayout(FALSE);
}

void SECMDIMenuBar::UpdateCaptionBtns() {
  const BOOL wanted = GetMaximizedChild() != nullptr;
  // The new state is stored as it is compared, so adding and removing take turns. Without a window
  // nothing is stored, and a later call still sees the change.
  if (!m_hWnd || std::exchange(m_bCaptionBtns, wanted) == wanted) return;
  if (wanted)
    AddCaptionBtns();
  else
    RemoveCaptionBtns();
}

BOOL SECMDIMenuBar::SetButtonMap(const SECButtonMapEntry* map) {
  // The caption buttons outlive the others.
  if (m_bCaptionBtns) RemoveCaptionBtns();
  // The base deletes every button in its list, so the two kept ones have to be out of it during
  // this call.
  const BOOL done = SECMenuBar::SetButtonMap(map);
  if (m_bCaptionBtns) AddCaptionBtns();
  return done;
}

// The child's buttons stand at the right end.
CSize SECMDIMenuBar::CalcLayout(int length, DWORD mode) {
  const CSize size = SECMenuBar::CalcLayout(length, mode);
  CRect area;
  GetClientRect(area);
  if (m_bCaptionBtns && m_pCaptionBtns && !spareCaption_ && !(mode & LM_VERTDOCK)) {
    CRect& rect = m_pCaptionBtns->m_rect;
    // In a client area 500 wide, a group ending at 300 moves by 198 to end at 498. It is never
    // moved left, so in a narrow bar it stays behind the other buttons.
    rect.OffsetRect(std::max<int>(area.right - 2 - rect.right, 0), 0);
  }
  return size;
}

void SECMDIMenuBar::OnSize(UINT type, int width, int height) {
  SECMenuBar::OnSize(type, width, height);
  // The group hangs on the right edge, so a new width means placing it again.
  if (m_bCaptionBtns) RecalcLayout(FALSE);
}

void SECMDIMenuBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
  // The frame updates its bars when idle, and that is when a maximised or restored child is
  // noticed.
  UpdateCaptionBtns();
  SECMenuBar::OnUpdateCmdUI(target, disableIfNoHandler);
}
