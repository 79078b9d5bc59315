/*
 * Keeps the state behind each "MDICLIENT" window and supplies the default procedures for the frame
 * around it and the children in it. Messages come in three ways: WM_MDI* to the client's own
 * handle(), the frame's through DefFrameProc, and the children's through DefMDIChildProc; the last
 * two look up the client's MdiClient and call it. All of them work on one list of children and one
 * active child, from which the window menu and the menu bar buttons are derived. Showing, moving
 * or focusing a child sends messages that come back in here, so the code sets its state before it
 * sends and tests windows again afterwards.
 */
#include "platform/windows/framework/frames/mdi_client.h"

#include <cmath>
#include <utility>

#include "platform/messages/geometry.h"
#include "platform/messages/window.h"
#include "platform/windows/manager/control_procedure.h"

namespace platform {

namespace {

// An offset, not a command: the list takes the numbers firstId_ to firstId_ + 0xFF, so at most 256
// children are considered for the menu.
constexpr UINT lastChild = 0xFF;  // of the list, from the first one's number on
// From here up to 0xFEFF, DefFrameProc takes a WM_COMMAND for a system command of the maximised
// child, if there is one.
constexpr UINT firstSystemCommand = 0xF000;

// True if at least one of the given bits is set, not necessarily all of them.
bool has(HWND window, DWORD style) {
  return (GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(style)) != 0;
}
int widthOf(const RECT& rect) { return rect.right - rect.left; }
int heightOf(const RECT& rect) { return rect.bottom - rect.top; }

void bringToFront(HWND window) {
  SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

std::string titleOf(HWND window) {
  // One character more than the length, because GetWindowText also writes a closing zero; the
  // count that it returns then cuts that off again.
  std::string title(static_cast<std::size_t>(GetWindowTextLength(window)) + 1, '\0');
  title.resize(static_cast<std::size_t>(
      GetWindowText(window, title.data(), static_cast<int>(title.size()))));
  return title;
}

// The pictures of the buttons that a maximised child has in the menu bar.
HBITMAP buttonPicture(UINT kind) {
  const int width = GetSystemMetrics(SM_CXMENUSIZE) - 2;
  const int height = GetSystemMetrics(SM_CYMENUSIZE) - 4;
  const HDC screen = GetDC(nullptr);
  const HDC memory = CreateCompatibleDC(screen);
  // Made to match the screen, not the memory context: a new memory context holds a monochrome
  // bitmap, and one made to match it would have no colours.
  const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
  const HGDIOBJ before = SelectObject(memory, bitmap);
  RECT area{0, 0, width, height};
  DrawFrameControl(memory, &area, DFC_CAPTION, kind);
  // A bitmap can't be deleted while it is selected, so it has to leave the context before it is
  // handed to the caller, who owns it from then on.
  SelectObject(memory, before);
  DeleteDC(memory);
  ReleaseDC(nullptr, screen);
  return bitmap;
}

HBITMAP iconPicture(HWND child) {
  const int size = GetSystemMetrics(SM_CXSMICON);
  // Asks the window first, then its class for the small and the large icon, and ends with the
  // system's standard icon, so that there is something to draw.
  HICON icon(SendMessage(child, WM_GETICON, ICON_SMALL, 0));
  if (!icon) icon = HICON(GetClassLong(child, GCL_HICONSM));
  if (!icon) icon = HICON(GetClassLong(child, GCL_HICON));
  if (!icon) icon = LoadIcon(nullptr, IDI_APPLICATION);
  const HDC screen = GetDC(nullptr);
  const HDC memory = CreateCompatibleDC(screen);
  const HBITMAP bitmap = CreateCompatibleBitmap(screen, size, size);
  const HGDIOBJ before = SelectObject(memory, bitmap);
  const RECT area{0, 0, size, size};
  // The see-through parts of the icon let the background show, so the menu's colour has to be
  // there before the icon is drawn.
  FillRect(memory, &area, GetSysColorBrush(COLOR_MENU));
  DrawIconEx(memory, 0, 0, icon, size, size, 0, nullptr, DI_NORMAL);
  SelectObject(memory, before);
  DeleteDC(memory);
  ReleaseDC(nullptr, screen);
  return bitmap;
}

// The system menu and the buttons of the maximised child, as items of the frame's menu bar.
class MenuBarButtons {
 public:
  ~MenuBarButtons() { remove(); }
  HWND child() const { return child_; }

  // If the frame has no menu bar or the child no system menu, child_ stays null after remove(),
  // and updateButtons() tries again at its next call.
  void show(HWND frame, HWND child) {
    remove();
    const HMENU menu = GetMenu(frame);
    if (!menu || !has(child, WS_SYSMENU)) return;
    frame_ = frame;
    menu_ = menu;
    child_ = child;
    // Numbers by which the items are found again.
    systemMenu_ = GetSystemMenu(child, FALSE);
    // Position 0 puts the child's system menu at the far left; -1 in the loop below appends, which
    // gives minimise, restore, close from left to right.
    add(0, iconPicture(child), MF_POPUP, systemMenu_.number());
    struct Button {
      UINT command;
      UINT picture;
      DWORD style;
    };
    for (const Button& button :
         {Button{SC_MINIMIZE, DFCS_CAPTIONMIN, WS_MINIMIZEBOX},
          Button{SC_RESTORE, DFCS_CAPTIONRESTORE, 0}, Button{SC_CLOSE, DFCS_CAPTIONCLOSE, 0}}) {
      // A style of 0 sets no condition; only the minimise button depends on the child having the
      // matching box.
      if (button.style && !has(child, button.style)) continue;
      add(-1, buttonPicture(button.picture), MFT_RIGHTJUSTIFY, button.command);
    }
    DrawMenuBar(frame);
  }

  void remove() {
    // child_ tells whether items are in place, so a second call does nothing.
    if (!child_) return;
    child_ = nullptr;
    // The menu may have been destroyed in the meantime. The loops run from the last item to the
    // first, as each removal shifts the items behind it.
    if (IsMenu(menu_)) {
      for (const UINT command : {SC_MINIMIZE, SC_RESTORE, SC_CLOSE})
        for (int i = GetMenuItemCount(menu_) - 1; i >= 0; --i)
          if (GetMenuItemID(menu_, i) == command)
            RemoveMenu(menu_, static_cast<UINT>(i), MF_BYPOSITION);
      // RemoveMenu takes the item out but leaves its popup alive; DeleteMenu would destroy the
      // system menu, which still belongs to the child.
      if (GetSubMenu(menu_, 0) == systemMenu_) RemoveMenu(menu_, 0, MF_BYPOSITION);
      if (IsWindow(frame_)) DrawMenuBar(frame_);
    }
    // Only now, when no item shows them any more: a menu doesn't own the bitmaps of its items.
    for (const HBITMAP picture : pictures_) DeleteObject(picture);
    pictures_.clear();
  }

 private:
  // Takes over the picture and keeps it until remove(). With MF_BITMAP the last argument of
  // InsertMenu is read as a bitmap handle instead of text.
  void add(int position, HBITMAP picture, UINT flags, UINT_PTR item) {
    pictures_.push_back(picture);
    InsertMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_BITMAP | flags, item,
               reinterpret_cast<LPCSTR>(static_cast<UINT_PTR>(picture.number())));
  }

  HWND frame_;
  HWND child_;
  HMENU menu_;
  HMENU systemMenu_;
  std::vector<HBITMAP> pictures_;
};

// The state of one client window. The place of a child in children_ fixes its command: the child
// at index i has firstId_ + i, and number(), childOfCommand() and refreshMenu() all count on that.
class MdiClient {
 public:
  explicit MdiClient(HWND window) : window_(window) {}

  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

  HWND active() const { return active_; }
  // Only the active child counts as maximised here; childSized() and activate() restore the
  // others.
  HWND maximized() const { return active_ && has(active_, WS_MAXIMIZE) ? active_ : HWND(); }
  UINT firstChildId() const { return firstId_; }
  // The child that a command of the window menu stands for.
  HWND childOfCommand(UINT id) const {
    // The first test keeps the unsigned subtraction from wrapping round. With firstId_ 100 and
    // three children, 102 gives the third child, while 99 and 103 give none.
    return id >= firstId_ && id - firstId_ < children_.size() ? children_[id - firstId_] : HWND();
  }
  void activate(HWND child);
  void childSized(HWND child, WPARAM how);
  void childRenamed() { refreshMenu(); }

 private:
  HWND create(const MDICREATESTRUCT& wish);
  void next(HWND from, bool previous);
  void join(HWND child);
  void number() const;
  void destroy(HWND child);
  void childEnds(HWND child);
  void setActive(HWND child);
  void passFocusOn();
  HWND candidate(HWND except, bool iconsToo) const;
  void refreshMenu();
  void clearMenu();
  HMENU setMenu(HMENU frameMenu, HMENU windowMenu);
  void updateButtons();
  void fit(HWND child) const;
  void resized();
  std::vector<HWND> arranged(UINT flags);
  void cascade(UINT flags);
  void tile(UINT flags);
  HWND frame() const { return GetParent(window_); }
  bool frameIsActive() const { return GetActiveWindow() == GetAncestor(window_, GA_ROOT); }
  RECT area() const {
    RECT rect{};
    GetClientRect(window_, &rect);
    return rect;
  }
  RECT cascadePlace(int number) const;

  HWND window_;
  HWND active_;
  std::vector<HWND> children_;  // oldest first
  HMENU windowMenu_;
  UINT firstId_ = 0;
  // The next place in the cascade; it grows with each creation and is set anew by cascade().
  int created_ = 0;
  // The client height at the last WM_SIZE, from which resized() works out how far icons have to
  // move.
  int height_ = 0;
  // Set while children are being maximised or restored in here, so that the WM_SIZE and activation
  // messages this causes don't start another switch.
  bool switching_ = false;
  MenuBarButtons buttons_;
};

// Empty if the window has no such state, which callers must test. Holding the pointer for a whole
// message keeps the state alive even if the window ends meanwhile.
std::shared_ptr<MdiClient> clientOf(HWND window) {
  return ControlTable<MdiClient>::instance().find(window);
}

// ---- Making and ending -------------------------------------------------------------------------

RECT MdiClient::cascadePlace(int number) const {
  // With an area of 800 by 600 and a step of 24, a child is 600 by 450 and room is min(200, 150) /
  // 24 + 1 = 7. Number 6 is offset by 144, number 7 is back at 0. The lower bound of 1 keeps the
  // remainder defined when the area is smaller than the child.
  const RECT all = area();
  const int step = GetSystemMetrics(SM_CYCAPTION) + GetSystemMetrics(SM_CYFRAME);
  const int width = std::max(widthOf(all) * 3 / 4, GetSystemMetrics(SM_CXMINTRACK));
  const int height = std::max(heightOf(all) * 3 / 4, GetSystemMetrics(SM_CYMINTRACK));
  // As many as leave their frames inside; then from the corner again.
  const int room = std::max(1, std::min(widthOf(all) - width, heightOf(all) - height) / step + 1);
  const int offset = number % room * step;
  return {offset, offset, offset + width, offset + height};
}

HWND MdiClient::create(const MDICREATESTRUCT& wish) {
  MDICREATESTRUCT data = wish;
  // The number is used up even if the caller gives a place of its own.
  const RECT place = cascadePlace(created_++);
  // One default coordinate is enough to replace both, so that the child lies on the cascade's
  // diagonal.
  if (data.x == CW_USEDEFAULT || data.y == CW_USEDEFAULT) {
    data.x = place.left;
    data.y = place.top;
  }
  if (data.cx == CW_USEDEFAULT || data.cx == 0) data.cx = widthOf(place);
  if (data.cy == CW_USEDEFAULT || data.cy == 0) data.cy = heightOf(place);
  DWORD style = data.style | WS_CHILD | WS_CLIPSIBLINGS;
  // Without this style on the client, the caller decides only about minimised, maximised and
  // scroll bars; the rest is fixed, and the child is visible in any case.
  if (!has(window_, MDIS_ALLCHILDSTYLES)) {
    constexpr DWORD free = WS_MINIMIZE | WS_MAXIMIZE | WS_HSCROLL | WS_VSCROLL;
    style = (style & free) | WS_CHILD | WS_CLIPSIBLINGS | WS_VISIBLE | WS_OVERLAPPEDWINDOW;
  }
  // A maximised child makes place for the next one, which is then maximised too.
  const bool visible = style & WS_VISIBLE;
  if (visible && maximized() && !(style & WS_MINIMIZE)) style |= WS_MAXIMIZE;
  // Made hidden and in normal size, and shown only after join(), so that the messages of showing
  // find it in the list. The id is the next free number, which number() corrects if the list has
  // changed. The child gets the completed copy of the wish as its creation parameter.
  const HWND child = CreateWindowEx(
      WS_EX_MDICHILD, data.szClass, data.szTitle, style & ~(WS_VISIBLE | WS_MAXIMIZE | WS_MINIMIZE),
      data.x, data.y, data.cx, data.cy, window_,
      HMENU(firstId_ + static_cast<UINT>(children_.size())), data.hOwner, &data);
  if (!child) return {};
  join(child);
  if (style & WS_SYSMENU) {
    // GetSystemMenu with FALSE gives the child a copy of its own, so other windows keep theirs.
    // The keys named here are carried out by TranslateMDISysAccel.
    const HMENU menu = GetSystemMenu(child, FALSE);
    ModifyMenu(menu, SC_CLOSE, MF_BYCOMMAND | MF_STRING, SC_CLOSE, "&Close\tCtrl+F4");
    AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
    AppendMenu(menu, MF_STRING, SC_NEXTWINDOW, "Nex&t\tCtrl+F6");
  }
  if (visible) {
    // Minimised wins if both styles are given.
    ShowWindow(child, style & WS_MINIMIZE   ? SW_SHOWMINIMIZED
                      : style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                                            : SW_SHOW);
    // Showing runs the child's handlers, which may have destroyed it. An icon isn't made active
    // here.
    if (IsWindow(child) && !(style & WS_MINIMIZE)) activate(child);
  }
  refreshMenu();
  return IsWindow(child) ? child : HWND();
}

void MdiClient::join(HWND child) {
  // Both create() and activate() join a child, whichever comes first; the second call changes
  // nothing.
  if (std::ranges::count(children_, child)) return;
  children_.push_back(child);
  number();  // others may have been made while it was
}

// Their commands in the window menu.
void MdiClient::number() const {
  for (std::size_t i = 0; i < children_.size(); ++i)
    SetWindowLong(children_[i], GWL_ID, static_cast<LONG>(firstId_ + i));
}

// Leaves windows alone that aren't in the list, such as a handle that is no longer valid.
void MdiClient::destroy(HWND child) {
  if (std::ranges::count(children_, child)) DestroyWindow(child);
}

// Called while the child is being destroyed but its handle still works, so its style can be read.
// The notice also comes for windows deeper inside a child; those aren't in the list and end at the
// first line.
void MdiClient::childEnds(HWND child) {
  if (std::erase(children_, child) == 0) return;
  number();
  if (child == active_) {
    const bool wasMaximized = has(child, WS_MAXIMIZE);
    const HWND other = candidate(child, true);
    setActive(other);
    // The successor takes over the maximised state, unless it is an icon.
    if (other && wasMaximized && !has(other, WS_MINIMIZE)) ShowWindow(other, SW_MAXIMIZE);
  }
  updateButtons();
  refreshMenu();
}

// ---- Which child is active ---------------------------------------------------------------------

HWND MdiClient::candidate(HWND except, bool iconsToo) const {
  // Two passes from the top of the z-order down: first the children of normal or maximised size,
  // then, if wanted, the icons. An icon is thus chosen only when nothing else is left.
  for (const bool icons : {false, true}) {
    if (icons && !iconsToo) break;
    for (HWND child = GetTopWindow(window_); child; child = GetWindow(child, GW_HWNDNEXT))
      if (child != except && has(child, WS_VISIBLE) && !has(child, WS_DISABLED) &&
          has(child, WS_MINIMIZE) == icons && std::ranges::count(children_, child))
        return child;
  }
  return {};
}

// Tells both children; the new one gets the focus if the old one had it.
void MdiClient::setActive(HWND child) {
  if (child == active_) return;
  // active_ changes before a message goes out, so handlers that ask for the active child already
  // get the new one. Where the focus lies must also be read now, as the handlers may move it.
  const HWND before = std::exchange(active_, child);
  const HWND focus = GetFocus();
  const bool hasFocus = focus && (focus == window_ || IsChild(window_, focus));
  const WPARAM old = before.number();
  const LPARAM now = static_cast<LPARAM>(child.number());
  // The old child hears of it first. Both get the same pair: the one that was left in wParam, the
  // new one in lParam.
  if (before && IsWindow(before)) {
    SendMessage(before, WM_NCACTIVATE, FALSE, 0);
    SendMessage(before, WM_MDIACTIVATE, old, now);
  }
  // The old child's handlers may have activated another child or destroyed this one; then there is
  // nothing left to announce.
  if (!child || active_ != child || !IsWindow(child)) return;
  bringToFront(child);
  // The caption is drawn as active only while the top-level window is the active one.
  SendMessage(child, WM_NCACTIVATE, frameIsActive(), 0);
  SendMessage(child, WM_MDIACTIVATE, old, now);
  // The focus goes by way of the client, whose WM_SETFOCUS hands it to the active child. If the
  // client had it already, no such message comes, and passFocusOn() does the rest.
  if (active_ == child && (hasFocus || GetFocus() == frame())) SetFocus(window_);
  passFocusOn();
}

// It came here while there was no child to be seen.
void MdiClient::passFocusOn() {
  if (active_ && has(active_, WS_VISIBLE) && GetFocus() == window_) SetFocus(active_);
}

void MdiClient::activate(HWND child) {
  // A child can ask to be active while CreateWindowEx is still running, before create() has joined
  // it.
  if (GetParent(child) == window_ &&
      (GetWindowLong(child, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_MDICHILD)))
    join(child);  // active before its making was over
  if (switching_ || !std::ranges::count(children_, child) || has(child, WS_DISABLED)) return;
  if (child == active_) {
    bringToFront(child);
    return passFocusOn();
  }
  // From here on, the calls below come back through WM_SIZE and WM_CHILDACTIVATE; the flag makes
  // activate() and childSized() return at once.
  switching_ = true;
  const HWND wasMaximized = maximized();
  // The new child is maximised before the old one is restored, so the area stays covered in
  // between. Restoring can bring the old one to the front, hence the last call, which takes
  // active_ because handlers may have changed it. An icon that is activated leaves the maximised
  // child as it is.
  if (wasMaximized && !has(child, WS_MINIMIZE)) {
    if (has(child, WS_VISIBLE)) ShowWindow(child, SW_MAXIMIZE);
    setActive(child);
    if (IsWindow(wasMaximized)) ShowWindow(wasMaximized, SW_SHOWNORMAL);
    bringToFront(active_);
  } else {
    setActive(child);
  }
  switching_ = false;
  // childSized() skipped this while the flag was set, so it is made up for here.
  updateButtons();
  refreshMenu();
}

// Goes by the z-order, top first. With A B C and A active, next activates B and sends A to the
// back: B C A. Previous from there takes the last, A, and gives A B C again.
void MdiClient::next(HWND from, bool previous) {
  std::vector<HWND> order;
  for (HWND child = GetTopWindow(window_); child; child = GetWindow(child, GW_HWNDNEXT))
    if (has(child, WS_VISIBLE) && !has(child, WS_DISABLED) && std::ranges::count(children_, child))
      order.push_back(child);
  const auto place = std::ranges::find(order, from ? from : active_);
  // Nothing happens with fewer than two children to choose from, or if the starting one is hidden
  // or disabled.
  if (order.size() < 2 || place == order.end()) return;
  const HWND current = *place;
  const HWND chosen = previous                   ? order.back()
                      : place + 1 == order.end() ? order.front()
                                                 : *(place + 1);
  activate(chosen);
  // The one that was left goes behind the others, so that all get their turn.
  if (!previous && IsWindow(current))
    SetWindowPos(current, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void MdiClient::childSized(HWND child, WPARAM how) {
  if (switching_) return;
  if (how == SIZE_MAXIMIZED) {
    switching_ = true;
    // Works on a copy, since the handlers that run during ShowWindow may change the list.
    for (const HWND other : std::vector<HWND>(children_))
      if (other != child && IsWindow(other) && has(other, WS_MAXIMIZE))
        ShowWindow(other, SW_SHOWNORMAL);
    switching_ = false;
    if (has(child, WS_VISIBLE)) activate(child);
  } else if (how == SIZE_MINIMIZED && child == active_) {
    // If no child of normal size is left, the minimised one stays active.
    if (const HWND other = candidate(child, false)) activate(other);
  }
  updateButtons();
}

// ---- Menus -------------------------------------------------------------------------------------

// The list's separator has the number before that of the first child.
void MdiClient::clearMenu() {
  if (!IsMenu(windowMenu_)) return;
  // Backwards, because deleting shifts the later items. Popups in the menu report the number -1,
  // which lies above the range, and so they stay.
  for (int i = GetMenuItemCount(windowMenu_) - 1; i >= 0; --i) {
    const UINT id = GetMenuItemID(windowMenu_, i);
    if (id >= firstId_ - 1 && id <= firstId_ + lastChild)
      DeleteMenu(windowMenu_, static_cast<UINT>(i), MF_BYPOSITION);
  }
}

void MdiClient::refreshMenu() {
  if (!IsMenu(windowMenu_)) return;
  clearMenu();
  int number = 0;
  for (std::size_t i = 0; i < children_.size() && i <= lastChild; ++i) {
    // A hidden child is left out but keeps its command: if the second of three is hidden, the
    // third is shown as 2 and still sends firstId_ + 2.
    if (!has(children_[i], WS_VISIBLE)) continue;
    if (number++ == 0) AppendMenu(windowMenu_, MF_SEPARATOR, firstId_ - 1, nullptr);
    // The first nine get their digit as access key. An ampersand in a title is doubled so that it
    // is shown: "R&D" in second place becomes "&2 R&&D".
    std::string text = (number < 10 ? "&" : "") + std::to_string(number) + " ";
    for (const char letter : titleOf(children_[i]))
      text += letter == '&' ? "&&" : std::string(1, letter);
    AppendMenu(windowMenu_, MF_STRING | (children_[i] == active_ ? MF_CHECKED : 0), firstId_ + i,
               text.c_str());
  }
}

HMENU MdiClient::setMenu(HMENU frameMenu, HMENU windowMenu) {
  const HMENU before = GetMenu(frame());
  // The buttons must leave the old bar before it is exchanged; otherwise updateButtons() would
  // find the same child recorded and not put them into the new one.
  buttons_.remove();
  // A null menu means no change, for either argument. The list is taken out of the old window menu
  // while windowMenu_ still names it.
  if (windowMenu && windowMenu != windowMenu_) {
    clearMenu();
    windowMenu_ = windowMenu;
  }
  if (frameMenu && frameMenu != before) SetMenu(frame(), frameMenu);
  refreshMenu();
  updateButtons();
  return before;
}

void MdiClient::updateButtons() {
  const HWND child = maximized();
  // Compares only the child, so it can be called after each change without redrawing the bar.
  if (buttons_.child() == child) return;
  if (child)
    buttons_.show(frame(), child);
  else
    buttons_.remove();
}

// ---- Places ------------------------------------------------------------------------------------

// A maximised child covers the area with its client area; its frame lies outside.
void MdiClient::fit(HWND child) const {
  const WindowPointer record = findWindow(child);
  if (!record) return;
  const MINMAXINFO limits = askLimits(record);
  SetWindowPos(child, nullptr, limits.ptMaxPosition.x, limits.ptMaxPosition.y, limits.ptMaxSize.x,
               limits.ptMaxSize.y, SWP_NOZORDER | SWP_NOACTIVATE);
}

void MdiClient::resized() {
  const int height = heightOf(area());
  // The growth since the last size: from 600 to 650 gives 50, and an icon at 570 moves to 620.
  const int down = height - std::exchange(height_, height);
  for (const HWND child : std::vector<HWND>(children_)) {
    if (has(child, WS_MAXIMIZE)) fit(child);
    if (!has(child, WS_MINIMIZE) || down == 0) continue;
    RECT place{};  // icons stay at the lower edge
    GetWindowRect(child, &place);
    // GetWindowRect answers in screen coordinates, but a child is placed in those of its parent.
    MapWindowPoints(nullptr, window_, reinterpret_cast<POINT*>(&place), 2);
    SetWindowPos(child, nullptr, place.left, place.top + down, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
}

// The children to lay out, in the order of their making; none is maximised afterwards.
std::vector<HWND> MdiClient::arranged(UINT flags) {
  // Restoring the active child is enough, as the others aren't maximised beside it.
  if (const HWND child = maximized()) ShowWindow(child, SW_SHOWNORMAL);
  std::vector<HWND> windows;
  for (const HWND child : children_)
    if (has(child, WS_VISIBLE) && !has(child, WS_MINIMIZE) &&
        !((flags & MDITILE_SKIPDISABLED) && has(child, WS_DISABLED)))
      windows.push_back(child);
  ArrangeIconicWindows(window_);
  return windows;
}

void MdiClient::cascade(UINT flags) {
  std::vector<HWND> windows = arranged(flags);
  // The active one comes last and so lies in front.
  if (const auto place = std::ranges::find(windows, active_); place != windows.end())
    std::rotate(place, place + 1, windows.end());
  int number = 0;
  for (const HWND child : windows) {
    const RECT place = cascadePlace(number++);
    SetWindowPos(child, HWND_TOP, place.left, place.top, widthOf(place), heightOf(place),
                 SWP_NOACTIVATE);
  }
  // The next new child goes on where this cascade ends.
  created_ = number;
}

void MdiClient::tile(UINT flags) {
  const std::vector<HWND> windows = arranged(flags);
  const int count = static_cast<int>(windows.size());
  if (count == 0) return;
  RECT all = area();
  const bool icons = std::ranges::any_of(
      children_, [](HWND child) { return has(child, WS_MINIMIZE) && has(child, WS_VISIBLE); });
  if (icons) all.bottom -= GetSystemMetrics(SM_CYMINIMIZED);
  // As many strips as fit a square; the last ones hold one more if it doesn't come out even.
  const int strips = static_cast<int>(std::sqrt(count));
  const bool stacked = flags & MDITILE_HORIZONTAL;
  int index = 0;
  for (int strip = 0; strip < strips; ++strip) {
    const int inStrip = count / strips + (strip >= strips - count % strips ? 1 : 0);
    for (int i = 0; i < inStrip; ++i) {
      // With MDITILE_HORIZONTAL the strips are columns and their windows lie one above the other;
      // otherwise the strips are rows.
      const int column = stacked ? strip : i, columns = stacked ? strips : inStrip;
      const int row = stacked ? i : strip, rows = stacked ? inStrip : strips;
      // Each edge is reckoned from the whole width, so neighbours share it and rounding leaves no
      // gap: 100 in three columns gives 0, 33, 66, 100.
      const int left = widthOf(all) * column / columns,
                right = widthOf(all) * (column + 1) / columns;
      const int top = heightOf(all) * row / rows, bottom = heightOf(all) * (row + 1) / rows;
      SetWindowPos(windows[static_cast<std::size_t>(index++)], nullptr, left, top, right - left,
                   bottom - top, SWP_NOZORDER | SWP_NOACTIVATE);
    }
  }
}

// ---- Messages ----------------------------------------------------------------------------------

LRESULT MdiClient::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  // Holds a child only for the WM_MDI* messages that pass one in wParam; the other cases don't use
  // it.
  const HWND child(wParam);
  switch (message) {
    // Taken up this early because the first child already needs its number. The default still has
    // to run, as its result lets the creation go on.
    case WM_NCCREATE: {
      const auto* const create = reinterpret_cast<const CREATESTRUCT*>(lParam);
      if (const auto* const wish = static_cast<const CLIENTCREATESTRUCT*>(create->lpCreateParams)) {
        windowMenu_ = wish->hWindowMenu;
        firstId_ = wish->idFirstChild;
      }
      break;
    }
    case WM_DESTROY:
      buttons_.remove();
      clearMenu();
      return 0;
    case WM_MDICREATE:
      return static_cast<LRESULT>(
          create(*reinterpret_cast<const MDICREATESTRUCT*>(lParam)).number());
    case WM_MDIDESTROY:
      destroy(child);
      return 0;
    case WM_MDIACTIVATE:
      activate(child);
      return 0;
    case WM_MDINEXT:
      next(child, lParam != 0);
      return 0;
    case WM_MDIMAXIMIZE:
      // The WM_SIZE that follows reaches childSized(), which restores the others and activates
      // this child.
      if (IsWindow(child)) ShowWindow(child, SW_MAXIMIZE);
      return 0;
    case WM_MDIRESTORE:
      if (IsWindow(child)) ShowWindow(child, SW_SHOWNORMAL);
      return 0;
    case WM_MDIGETACTIVE:
      if (lParam) *reinterpret_cast<BOOL*>(lParam) = static_cast<bool>(maximized());
      return static_cast<LRESULT>(active_.number());
    case WM_MDICASCADE:
      cascade(static_cast<UINT>(wParam));
      return TRUE;
    case WM_MDITILE:
      tile(static_cast<UINT>(wParam));
      return TRUE;
    case WM_MDIICONARRANGE:
      ArrangeIconicWindows(window_);
      return 0;
    case WM_MDISETMENU:
      return static_cast<LRESULT>(setMenu(HMENU(wParam), HMENU(lParam)).number());
    case WM_MDIREFRESHMENU:
      refreshMenu();
      return static_cast<LRESULT>(GetMenu(frame()).number());
    case WM_SETFOCUS:
      if (active_ && has(active_, WS_VISIBLE)) SetFocus(active_);
      return 0;
    case WM_SIZE:
      resized();
      return 0;
    case WM_PARENTNOTIFY:
      if (LOWORD(wParam) == WM_DESTROY) childEnds(HWND(lParam));
      break;
    default:
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

// Registers the class during static initialisation; CS_GLOBALCLASS makes it usable whatever
// instance a creator passes.
[[maybe_unused]] const bool registered = [] {
  WNDCLASS kind{};
  kind.style = CS_GLOBALCLASS;
  kind.lpfnWndProc = controlProcedure<MdiClient>;
  kind.hCursor = LoadCursor(nullptr, IDC_ARROW);
  kind.hbrBackground = HBRUSH(COLOR_APPWORKSPACE + 1);
  kind.lpszClassName = MDICLIENTCLASSNAME;
  RegisterClass(&kind);
  return true;
}();

// So that the client area of a maximised child is exactly the MDI client's.
void limitMaximized(HWND child, MINMAXINFO& limits) {
  RECT area{};
  GetClientRect(GetParent(child), &area);
  const auto style = static_cast<DWORD>(GetWindowLong(child, GWL_STYLE));
  // Widens the area by the child's frame. With borders of 4 and a caption of 20, 800 by 600
  // becomes the place (-4, -24) and the size 808 by 628. Scroll bars and the sunken edge aren't
  // counted.
  AdjustWindowRectEx(&area, style & ~(WS_HSCROLL | WS_VSCROLL), FALSE,
                     static_cast<DWORD>(GetWindowLong(child, GWL_EXSTYLE)) & ~WS_EX_CLIENTEDGE);
  limits.ptMaxPosition = {area.left, area.top};
  limits.ptMaxSize = {widthOf(area), heightOf(area)};
  // The largest tracking size would otherwise cap the maximised size.
  limits.ptMaxTrackSize.x = std::max(limits.ptMaxTrackSize.x, limits.ptMaxSize.x);
  limits.ptMaxTrackSize.y = std::max(limits.ptMaxTrackSize.y, limits.ptMaxSize.y);
}

}  // namespace

}  // namespace platform

using namespace platform;

LRESULT DefFrameProc(HWND frame, HWND client, UINT message, WPARAM wParam, LPARAM lParam) {
  const std::shared_ptr<MdiClient> mdi = clientOf(client);
  if (!mdi) return DefWindowProc(frame, message, wParam, lParam);
  switch (message) {
    case WM_COMMAND: {
      const UINT id = LOWORD(wParam);
      // The buttons and the system menu of the maximised child lie in the frame's menu bar.
      if (id >= firstSystemCommand && id < 0xFF00 && mdi->maximized()) {
        // Posted, so the child acts on it after this command is done; closing, for one, takes the
        // very buttons out of the menu bar.
        PostMessage(mdi->maximized(), WM_SYSCOMMAND, id, 0);
        return 0;
      }
      if (const HWND child = mdi->childOfCommand(id)) {
        if (IsIconic(child)) ShowWindow(child, SW_RESTORE);
        mdi->activate(child);
        return 0;
      }
      break;
    }
    case WM_NCACTIVATE:
      // The active child's caption follows the frame's between active and inactive.
      if (mdi->active()) SendMessage(mdi->active(), WM_NCACTIVATE, wParam, 0);
      break;
    case WM_SETFOCUS:
      SetFocus(client);
      return 0;
    case WM_SIZE:
      // The client fills the frame's whole client area; when the frame is minimised it keeps its
      // size.
      if (wParam != SIZE_MINIMIZED)
        MoveWindow(client, 0, 0, LOWORD(static_cast<DWORD>(lParam)),
                   HIWORD(static_cast<DWORD>(lParam)), TRUE);
      return 0;
    case WM_MENUCHAR:
      // Alt and the minus key open the active child's system menu; the 1 in the high word tells
      // the system to close the frame's own menu.
      if (LOWORD(wParam) == '-' && mdi->active()) {
        PostMessage(mdi->active(), WM_SYSCOMMAND, SC_KEYMENU, ' ');
        return MAKELONG(0, 1);
      }
      break;
    default:
      break;
  }
  return DefWindowProc(frame, message, wParam, lParam);
}

LRESULT DefMDIChildProc(HWND child, UINT message, WPARAM wParam, LPARAM lParam) {
  const HWND client = GetParent(child);
  const std::shared_ptr<MdiClient> mdi = clientOf(client);
  if (!mdi) return DefWindowProc(child, message, wParam, lParam);
  switch (message) {
    case WM_SETTEXT: {
      // The default stores the title first; the menu would otherwise be rebuilt with the old one.
      const LRESULT result = DefWindowProc(child, message, wParam, lParam);
      mdi->childRenamed();
      return result;
    }
    case WM_GETMINMAXINFO:
      // The default fills the structure first, then the maximised values are replaced.
      DefWindowProc(child, message, wParam, lParam);
      limitMaximized(child, *reinterpret_cast<MINMAXINFO*>(lParam));
      return 0;
    case WM_CHILDACTIVATE:
    case WM_SETFOCUS:
      // A child that is still hidden, as during its making, doesn't become active this way.
      if (IsWindowVisible(child)) mdi->activate(child);
      break;
    case WM_MOUSEACTIVATE:
      mdi->activate(child);
      break;
    case WM_SIZE:
      mdi->childSized(child, wParam);
      break;
    case WM_CLOSE:
      // Goes through the client, so a program can end a child by the same message.
      SendMessage(client, WM_MDIDESTROY, child.number(), 0);
      return 0;
    case WM_MENUCHAR:
      return SendMessage(GetParent(client), message, wParam, lParam);
    case WM_SYSCOMMAND:
      // The system uses the low four bits itself, so they are masked off before comparing.
      switch (wParam & 0xFFF0) {
        case SC_MOVE:
          if (IsZoomed(child)) return 0;
          break;
        case SC_NEXTWINDOW:
        case SC_PREVWINDOW:
          SendMessage(client, WM_MDINEXT, child.number(), (wParam & 0xFFF0) == SC_PREVWINDOW);
          return 0;
        default:
          break;
      }
      break;
    default:
      break;
  }
  return DefWindowProc(child, message, wParam, lParam);
}

BOOL TranslateMDISysAccel(HWND client, MSG* message) {
  const std::shared_ptr<MdiClient> mdi = clientOf(client);
  if (!mdi || !mdi->active() || !IsWindowEnabled(mdi->active())) return FALSE;
  if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return FALSE;
  // A negative state means that the key is down: Ctrl must be held and Alt must not.
  if (GetKeyState(VK_CONTROL) >= 0 || GetKeyState(VK_MENU) < 0) return FALSE;
  const bool back = GetKeyState(VK_SHIFT) < 0;
  UINT command = 0;
  if (message->wParam == VK_F4)
    command = SC_CLOSE;
  else if (message->wParam == VK_F6 || message->wParam == VK_TAB)
    command = back ? SC_PREVWINDOW : SC_NEXTWINDOW;
  else
    return FALSE;
  // TRUE tells the message loop that the key is used up and must not be dispatched as well.
  SendMessage(mdi->active(), WM_SYSCOMMAND, command, static_cast<LPARAM>(message->wParam));
  return TRUE;
}
