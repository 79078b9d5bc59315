#include "platform/windows/manager/popupmenu.h"

#include "platform/kernel/system.h"
#include "platform/windows/manager/hardware.h"
#include "platform/windows/manager/input.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/menuart.h"
#include "platform/windows/manager/menubar.h"
#include "platform/windows/manager/modalwatch.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/screenviews.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

constexpr int border = 3;
constexpr int separatorHeight = 9;
constexpr int leftSpace = 18;   // the check mark's column
constexpr int rightSpace = 18;  // the arrow's column
constexpr int shortcutGap = 14;
constexpr int nothing = -1;

std::string shortcutOf(const std::string& text) {
  const size_t tab = text.find('\t');
  return tab == std::string::npos ? std::string() : text.substr(tab + 1);
}

// One open popup: its window, its items and where they lie.
struct Popup {
  HMENU menu;
  HWND owner;
  HWND window;
  std::vector<MenuItem> items;
  std::vector<RECT> places;  // in the popup's window
  SIZE extent{};
  int selected = nothing;
  bool system = false;
  int position = 0;  // of its item in the menu above

  void layOut(int mostHeight);
  int at(POINT screen) const;
  void draw(HDC context) const;
  void drawItem(HDC context, size_t index) const;
};

void Popup::layOut(int mostHeight) {
  items = itemsOf(menu);
  places.clear();
  int left = border, top = border, bottom = border;
  size_t first = 0;
  int textWidth = 0, shortcutWidth = 0;
  const auto endColumn = [&] {
    const int width =
        leftSpace + textWidth + (shortcutWidth ? shortcutGap + shortcutWidth : 0) + rightSpace;
    for (size_t i = first; i < places.size(); ++i) {
      places[i].left = left;
      places[i].right = left + width;
    }
    left += width;
    first = places.size();
    textWidth = shortcutWidth = 0;
    top = border;
  };
  for (const MenuItem& item : items) {
    int height = separatorHeight;
    int width = 0;
    if (!item.isSeparator() || item.isOwnerDrawn()) {
      const SIZE size = measureMenuItem(owner, item);
      width = size.cx;
      height = item.isOwnerDrawn() ? size.cy : std::max(size.cy + 4, 17);
    }
    const bool breaks =
        (item.type & (MFT_MENUBREAK | MFT_MENUBARBREAK)) || top + height > mostHeight;
    if (breaks && places.size() > first) endColumn();
    textWidth = std::max(textWidth, width);
    const std::string shortcut = shortcutOf(item.text);
    if (!shortcut.empty()) shortcutWidth = std::max(shortcutWidth, menuTextWidth(shortcut, false));
    places.push_back({0, top, 0, top + height});
    top += height;
    bottom = std::max(bottom, top);
  }
  endColumn();
  extent = {left + border, bottom + border};
}

int Popup::at(POINT screen) const {
  RECT area;
  if (!GetWindowRect(window, &area)) return nothing;
  const POINT point{screen.x - area.left, screen.y - area.top};
  for (size_t i = 0; i < places.size(); ++i)
    if (PtInRect(&places[i], point)) return items[i].isSeparator() ? nothing : static_cast<int>(i);
  return nothing;
}

void Popup::drawItem(HDC context, size_t index) const {
  const MenuItem& item = items[index];
  const RECT& place = places[index];
  const bool chosen = static_cast<int>(index) == selected;
  if (item.isOwnerDrawn()) {
    askOwnerToDraw(owner, menu, item, context, place, chosen);
    return;
  }
  const int ground = chosen ? COLOR_HIGHLIGHT : COLOR_MENU;
  FillRect(context, &place, GetSysColorBrush(ground));
  if (item.isSeparator()) {
    const int middle = (place.top + place.bottom) / 2 - 1;
    RECT line{place.left + 1, middle, place.right - 1, middle + 2};
    DrawEdge(context, &line, EDGE_ETCHED, BF_TOP);
    return;
  }
  const MenuTextLook look = item.isDisabled()
                                ? (chosen ? MenuTextLook::disabledSelected : MenuTextLook::disabled)
                                : (chosen ? MenuTextLook::selected : MenuTextLook::normal);
  const COLORREF color = GetSysColor(item.isDisabled() ? COLOR_GRAYTEXT
                                     : chosen          ? COLOR_HIGHLIGHTTEXT
                                                       : COLOR_MENUTEXT);
  const RECT mark{place.left, place.top, place.left + leftSpace, place.bottom};
  const bool checked = item.state & MFS_CHECKED;
  if (const HBITMAP own = checked ? item.checked : item.unchecked) {
    BITMAP size{};
    GetObject(own, sizeof size, &size);
    const HDC memory = CreateCompatibleDC(context);
    const HGDIOBJ old = SelectObject(memory, own);
    BitBlt(context, mark.left + (leftSpace - size.bmWidth) / 2,
           (place.top + place.bottom - size.bmHeight) / 2, size.bmWidth, size.bmHeight, memory, 0,
           0, SRCCOPY);
    SelectObject(memory, old);
    DeleteDC(memory);
  } else if (checked) {
    drawMenuMark(context, mark, item.type & MFT_RADIOCHECK ? DFCS_MENUBULLET : DFCS_MENUCHECK,
                 color, GetSysColor(ground));
  }
  RECT words{place.left + leftSpace, place.top, place.right - rightSpace, place.bottom};
  if (item.picture) {
    BITMAP size{};
    GetObject(item.picture, sizeof size, &size);
    const HDC memory = CreateCompatibleDC(context);
    const HGDIOBJ old = SelectObject(memory, item.picture);
    BitBlt(context, words.left, words.top + 2, size.bmWidth, size.bmHeight, memory, 0, 0, SRCCOPY);
    SelectObject(memory, old);
    DeleteDC(memory);
  } else {
    const HGDIOBJ old =
        SelectObject(context, item.state & MFS_DEFAULT ? menuFontBold() : menuFont());
    drawMenuText(context, words, item.text.substr(0, item.text.find('\t')), look, DT_LEFT);
    if (const std::string shortcut = shortcutOf(item.text); !shortcut.empty())
      drawMenuText(context, words, shortcut, look, DT_RIGHT | DT_NOPREFIX);
    SelectObject(context, old);
  }
  if (item.popup) {
    const RECT arrow{place.right - rightSpace, place.top, place.right, place.bottom};
    drawMenuMark(context, arrow, DFCS_MENUARROW, color, GetSysColor(ground));
  }
}

void Popup::draw(HDC context) const {
  RECT area{0, 0, extent.cx, extent.cy};
  FillRect(context, &area, GetSysColorBrush(COLOR_MENU));
  DrawEdge(context, &area, EDGE_RAISED, BF_RECT);
  for (size_t i = 0; i < items.size(); ++i) drawItem(context, i);
}

// One visit to menus: popups and perhaps a bar, from the first opening to the last closing.
class MenuSession {
 public:
  struct Result {
    UINT command = 0;
    bool chosen = false;
    bool system = false;
  };

  MenuSession(HWND owner, UINT flags) : owner_(owner), flags_(flags) {
    before_ = std::exchange(current, this);
  }
  ~MenuSession() { current = before_; }

  static thread_local MenuSession* current;

  Result trackPopup(HMENU menu, POINT place, const RECT* exclude, bool system) {
    begin(menu);
    if (exclude) opener_ = *exclude;
    openPopup(menu, place, exclude, system, 0);
    return run();
  }
  Result trackBar(POINT press) {
    bar_ = GetMenu(owner_);
    begin(bar_);
    openedByPress_ = true;
    selectBar(barAt(press), true);
    return run();
  }
  Result trackBarByKey(char key) {
    bar_ = GetMenu(owner_);
    begin(bar_);
    if (!key) {
      selectBar(0, false);
      return run();
    }
    const std::vector<MenuItem> items = itemsOf(bar_);
    for (size_t i = 0; i < items.size(); ++i)
      if (mnemonicOf(items[i].text) == lowerCase(key)) {
        selectBar(static_cast<int>(i), true);
        if (!popups_.empty()) selectFirst();
        return run();
      }
    MessageBeep(0);
    done_ = true;
    return run();
  }
  void stop() {
    done_ = true;
    PostMessage(owner_, WM_NULL, 0, 0);  // the loop may be waiting
  }

  bool itemRect(HMENU menu, UINT position, RECT& area) const {
    for (const auto& popup : popups_) {
      if (popup->menu != menu || position >= popup->places.size()) continue;
      RECT window;
      GetWindowRect(popup->window, &window);
      area = popup->places[position];
      OffsetRect(&area, window.left, window.top);
      return true;
    }
    return false;
  }

 private:
  bool tells() const { return !(flags_ & TPM_NONOTIFY); }

  void begin(HMENU menu) {
    if (tells()) {
      SendMessage(owner_, WM_ENTERMENULOOP, !bar_, 0);
      SendMessage(owner_, WM_SETCURSOR, owner_.number(), MAKELPARAM(HTCAPTION, WM_MOUSEMOVE));
      SendMessage(owner_, WM_INITMENU, menu.number(), 0);
    }
    SetCapture(owner_);
    opened_ = pointerPosition();
  }

  Result run() {
    chooseForTest();
    while (!done_ && !(popups_.empty() && !bar_) && GetCapture() == owner_ && step()) {
    }
    while (!popups_.empty()) closeLast();
    if (bar_) selectBar(nothing, false);
    if (GetCapture() == owner_) ReleaseCapture();
    releaseMouse();
    if (tells() && IsWindow(owner_)) {
      SendMessage(owner_, WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
      SendMessage(owner_, WM_EXITMENULOOP, !bar_, 0);
    }
    if (pressOutside_) returnPress(*pressOutside_);
    return result_;
  }

  bool step() {
    MSG message;
    if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE) && tells())
      SendMessage(owner_, WM_ENTERIDLE, MSGF_MENU,
                  popups_.empty() ? 0 : static_cast<LPARAM>(popups_.back()->window.number()));
    if (done_) return false;
    if (!takeMessage(message)) return false;
    if (CallMsgFilter(&message, MSGF_MENU)) return true;
    switch (message.message) {
      case WM_MOUSEMOVE:
        hover(message.pt);
        break;
      case WM_LBUTTONDBLCLK:
        if (!popups_.empty() && popups_.front()->system && !popupAt(message.pt)) {
          result_ = {SC_CLOSE, true, true};  // the second click on the window's icon
          done_ = true;
          break;
        }
        [[fallthrough]];
      case WM_LBUTTONDOWN:
      case WM_RBUTTONDOWN:
      case WM_RBUTTONDBLCLK:
        press(message);
        break;
      case WM_LBUTTONUP:
        release(message.pt);
        break;
      case WM_RBUTTONUP:
        if (flags_ & TPM_RIGHTBUTTON) release(message.pt);
        break;
      case WM_KEYDOWN:
      case WM_SYSKEYDOWN:
        if (!key(static_cast<int>(message.wParam))) TranslateMessage(&message);
        break;
      case WM_CHAR:
      case WM_SYSCHAR:
        character(static_cast<char>(message.wParam));
        break;
      case WM_KEYUP:
      case WM_SYSKEYUP:
      case WM_MOUSEWHEEL:
      case WM_MBUTTONDOWN:
      case WM_MBUTTONUP:
        break;
      default:
        DispatchMessage(&message);
        break;
    }
    return IsWindow(owner_);
  }

  // --- the mouse ---
  Popup* popupAt(POINT screen) const {
    for (auto popup = popups_.rbegin(); popup != popups_.rend(); ++popup) {
      RECT area;
      if (GetWindowRect((*popup)->window, &area) && PtInRect(&area, screen)) return popup->get();
    }
    return nullptr;
  }
  int barAt(POINT screen) const {
    if (!bar_) return nothing;
    const RECT place = menuBarPlace(owner_);
    if (!PtInRect(&place, screen)) return nothing;
    const std::vector<RECT> items = menuBarItems(owner_, bar_, widthOf(place));
    for (size_t i = 0; i < items.size(); ++i)
      if (PtInRect(&items[i], {screen.x - place.left, screen.y - place.top}))
        return static_cast<int>(i);
    return nothing;
  }

  void hover(POINT screen) {
    if (Popup* popup = popupAt(screen)) {
      select(*popup, popup->at(screen), true, true);
      return;
    }
    const int item = barAt(screen);
    if (item != nothing && item != barSelected_) selectBar(item, !popups_.empty());
    if (item == nothing && !popups_.empty()) select(*popups_.back(), nothing, false, true);
  }

  void press(const MSG& message) {
    const POINT screen = message.pt;
    if (Popup* popup = popupAt(screen)) {
      select(*popup, popup->at(screen), true, true);
      return;
    }
    const int item = barAt(screen);
    if (item != nothing && (item != barSelected_ || popups_.empty())) {
      selectBar(item, true);
      return;
    }
    done_ = true;
    // Pressing the button that opened the menu only closes it.
    if (item == nothing && !PtInRect(&opener_, screen)) pressOutside_ = message;
  }

  void release(POINT screen) {
    Popup* popup = popupAt(screen);
    // The release of the press that opened the menu chooses nothing.
    const bool still = screen.x == opened_.x && screen.y == opened_.y;
    if (!popup) {
      const int inBar = barAt(screen);
      if (openedByPress_ && !still && inBar == nothing) done_ = true;
      if (inBar != nothing && inBar == barSelected_ && !GetSubMenu(bar_, inBar)) chooseBar(inBar);
      openedByPress_ = false;
      return;
    }
    openedByPress_ = false;
    if (still && !wasMoved_) return;
    const int item = popup->at(screen);
    if (item != nothing) choose(*popup, static_cast<size_t>(item));
  }

  // --- the keyboard ---
  bool key(int code) {
    Popup* popup = popups_.empty() ? nullptr : popups_.back().get();
    switch (code) {
      case VK_MENU:
      case VK_F10:
        done_ = true;
        return true;
      case VK_ESCAPE:
        if (popups_.size() > 1 || (bar_ && popup))
          closeLast();
        else
          done_ = true;
        return true;
      case VK_DOWN:
      case VK_UP:
        if (popup) {
          moveSelection(*popup, code == VK_DOWN ? 1 : -1);
        } else if (bar_) {
          selectBar(barSelected_, true);
          selectFirst();
        }
        return true;
      case VK_HOME:
      case VK_END:
        if (popup) {
          popup->selected = nothing;
          moveSelection(*popup, code == VK_HOME ? 1 : -1);
        }
        return true;
      case VK_RIGHT:
        if (popup && popup->selected != nothing &&
            popup->items[static_cast<size_t>(popup->selected)].popup) {
          openSelected(*popup);
          selectFirst();
        } else {
          moveBar(1);
        }
        return true;
      case VK_LEFT:
        if (popups_.size() > 1)
          closeLast();
        else
          moveBar(-1);
        return true;
      case VK_RETURN:
        if (popup && popup->selected != nothing)
          choose(*popup, static_cast<size_t>(popup->selected));
        else if (bar_ && !popup)
          chooseBar(barSelected_);
        else
          done_ = true;
        return true;
      default:
        return false;
    }
  }

  void moveSelection(Popup& popup, int direction) {
    const int count = static_cast<int>(popup.items.size());
    int next = popup.selected;
    for (int i = 0; i < count; ++i) {
      next = next == nothing ? (direction > 0 ? 0 : count - 1) : (next + direction + count) % count;
      if (!popup.items[static_cast<size_t>(next)].isSeparator()) break;
    }
    if (count) select(popup, next, false, false);
  }
  void selectFirst() {
    if (!popups_.empty() && popups_.back()->selected == nothing) moveSelection(*popups_.back(), 1);
  }
  void moveBar(int direction) {
    if (!bar_) return;
    const int count = GetMenuItemCount(bar_);
    const bool open = !popups_.empty();
    if (count <= 0) return;
    selectBar((barSelected_ + direction + count) % count, open);
    if (open) selectFirst();
  }

  void character(char typed) {
    const char letter = lowerCase(typed);
    Popup* popup = popups_.empty() ? nullptr : popups_.back().get();
    const std::vector<MenuItem> items = popup ? popup->items : itemsOf(bar_);
    for (size_t i = 0; i < items.size(); ++i) {
      if (mnemonicOf(items[i].text) != letter) continue;
      if (popup) {
        select(*popup, static_cast<int>(i), false, false);
        choose(*popup, i);
        if (!done_) selectFirst();
      } else {
        chooseBar(static_cast<int>(i));
      }
      return;
    }
    const HMENU menu = popup ? popup->menu : bar_;
    const LRESULT answer = SendMessage(owner_, WM_MENUCHAR, MAKEWPARAM(typed, popup ? MF_POPUP : 0),
                                       static_cast<LPARAM>(menu.number()));
    const int item = LOWORD(static_cast<DWORD>(answer));
    switch (HIWORD(static_cast<DWORD>(answer))) {
      case 1:
        done_ = true;
        break;
      case 2:
        if (popup && item < static_cast<int>(items.size()))
          choose(*popup, static_cast<size_t>(item));
        break;
      case 3:
        if (popup && item < static_cast<int>(items.size())) select(*popup, item, false, false);
        break;
      default:
        MessageBeep(0);
        break;
    }
  }

  // --- selecting, opening, choosing ---
  void report(HMENU menu, const MenuItem& item, int index, bool byMouse, bool system) {
    if (!tells()) return;
    const UINT what = (item.type & 0xFFFF) | (item.state & 0xFF) | MF_HILITE |
                      (item.popup ? MF_POPUP : 0) | (byMouse ? MF_MOUSESELECT : 0) |
                      (system ? MF_SYSMENU : 0);
    SendMessage(owner_, WM_MENUSELECT,
                MAKEWPARAM(item.popup ? index : static_cast<int>(item.id), static_cast<int>(what)),
                static_cast<LPARAM>(menu.number()));
  }

  void select(Popup& popup, int item, bool open, bool byMouse) {
    if (byMouse) wasMoved_ = true;
    if (popup.selected == item) return;
    while (popups_.back().get() != &popup) closeLast();
    const int before = popup.selected;
    popup.selected = item;
    const HDC context = GetDC(popup.window);
    for (const int each : {before, item})
      if (each != nothing) popup.drawItem(context, static_cast<size_t>(each));
    ReleaseDC(popup.window, context);
    if (item == nothing) return;
    const MenuItem chosen = popup.items[static_cast<size_t>(item)];
    report(popup.menu, chosen, item, byMouse, popup.system);
    if (open && chosen.popup && !chosen.isDisabled()) openSelected(popup);
  }

  void openSelected(Popup& popup) {
    const auto index = static_cast<size_t>(popup.selected);
    if (popup.items[index].isDisabled() || popups_.back().get() != &popup) return;
    RECT window;
    GetWindowRect(popup.window, &window);
    RECT item = popup.places[index];
    OffsetRect(&item, window.left, window.top);
    openPopup(popup.items[index].popup, {item.right - border, item.top - border}, &item, false,
              popup.selected);
  }

  void openPopup(HMENU menu, POINT place, const RECT* beside, bool system, int position) {
    if (tells()) SendMessage(owner_, WM_INITMENUPOPUP, menu.number(), MAKELPARAM(position, system));
    if (done_ || !IsMenu(menu)) return;
    auto popup = std::make_unique<Popup>();
    popup->menu = menu;
    popup->owner = owner_;
    popup->system = system;
    popup->position = position;
    const RECT work = workAreaAt(place);
    popup->layOut(heightOf(work) - 2 * border);
    const SIZE size = popup->extent;
    POINT corner = place;
    if (popups_.empty()) {
      if (flags_ & TPM_RIGHTALIGN) corner.x -= size.cx;
      if (flags_ & TPM_CENTERALIGN) corner.x -= size.cx / 2;
      if (flags_ & TPM_BOTTOMALIGN) corner.y -= size.cy;
      if (flags_ & TPM_VCENTERALIGN) corner.y -= size.cy / 2;
    }
    // On the other side of what it belongs to when there is no room on this one.
    const bool below = bar_ ? popups_.empty() : popups_.empty() && (flags_ & TPM_VERTICAL);
    if (corner.x + size.cx > work.right)
      corner.x = beside && !below ? beside->left - size.cx + border : work.right - size.cx;
    if (corner.y + size.cy > work.bottom)
      corner.y = beside && below ? beside->top - size.cy : work.bottom - size.cy;
    corner.x = std::max(corner.x, work.left);
    corner.y = std::max(corner.y, work.top);
    Popup* shown = popup.get();
    popups_.push_back(std::move(popup));
    shown->window = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE,
                                   popupMenuClass, "", WS_POPUP, corner.x, corner.y, size.cx,
                                   size.cy, owner_, nullptr, nullptr, nullptr);
    SetWindowLongPtr(shown->window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(shown));
    ShowWindow(shown->window, SW_SHOWNA);
    UpdateWindow(shown->window);
    grabMouse(shown->window);
  }

  void closeLast() {
    const std::unique_ptr<Popup> popup = std::move(popups_.back());
    popups_.pop_back();
    SetWindowLongPtr(popup->window, GWLP_USERDATA, 0);
    DestroyWindow(popup->window);
    if (!popups_.empty()) grabMouse(popups_.back()->window);
    if (tells() && IsWindow(owner_))
      SendMessage(owner_, WM_UNINITMENUPOPUP, popup->menu.number(),
                  MAKELPARAM(0, popup->system ? MF_SYSMENU : 0));
  }

  void selectBar(int item, bool open) {
    while (!popups_.empty()) closeLast();
    if (item != barSelected_) {
      if (barSelected_ != nothing) markBar(barSelected_, false);
      barSelected_ = item;
      if (item != nothing) markBar(item, true);
    }
    if (item == nothing) return;
    const std::vector<MenuItem> items = itemsOf(bar_);
    if (item >= static_cast<int>(items.size())) return;
    const MenuItem& chosen = items[static_cast<size_t>(item)];
    report(bar_, chosen, item, false, false);
    if (!open || !chosen.popup || chosen.isDisabled()) return;
    const RECT bar = menuBarPlace(owner_);
    RECT place = menuBarItems(owner_, bar_, widthOf(bar))[static_cast<size_t>(item)];
    OffsetRect(&place, bar.left, bar.top);
    openPopup(chosen.popup, {place.left, place.bottom}, &place, false, item);
  }
  void markBar(int item, bool marked) {
    {
      std::lock_guard guard(menuLock());
      const auto menu = findMenu(bar_);
      if (!menu || item >= static_cast<int>(menu->items.size())) return;
      UINT& state = menu->items[static_cast<size_t>(item)].state;
      state = marked ? state | MF_HILITE : state & ~MF_HILITE;
    }
    if (IsWindow(owner_)) SendMessage(owner_, WM_NCPAINT, 1, 0);
  }

  void choose(Popup& popup, size_t index) {
    const MenuItem item = popup.items[index];
    if (item.isDisabled() || item.isSeparator()) return;
    if (item.popup) {
      if (popups_.back().get() == &popup) {
        popup.selected = static_cast<int>(index);
        openSelected(popup);
      }
      return;
    }
    result_ = {item.id, true, popup.system};
    done_ = true;
  }
  void chooseBar(int index) {
    const std::vector<MenuItem> items = itemsOf(bar_);
    if (index < 0 || index >= static_cast<int>(items.size())) return;
    const MenuItem& item = items[static_cast<size_t>(index)];
    if (item.isDisabled()) return;
    if (item.popup) {
      selectBar(index, true);
      selectFirst();
      return;
    }
    result_ = {item.id, true, false};
    done_ = true;
  }

  // A test has said beforehand what the person picks.
  void chooseForTest() {
    ModalWatcher* watcher = modalWatcher();
    if (!watcher || done_) return;
    ModalOpening opening;
    opening.kind = ModalOpening::Kind::menu;
    opening.window = opening.owner = owner_;
    const std::optional<MenuChoice> choice = watcher->menuChoice(opening);
    if (!choice) return;
    if (!choice->path.empty())
      choosePath(choice->path);
    else if (choice->command && !popups_.empty())
      chooseCommand(choice->command);
    done_ = true;
  }
  void choosePath(const std::string& path) {
    for (size_t from = 0; from <= path.size();) {
      const size_t to = std::min(path.find('|', from), path.size());
      const std::string wanted = path.substr(from, to - from);
      from = to + 1;
      if (popups_.empty()) return;
      Popup& popup = *popups_.back();
      const auto found =
          std::find_if(popup.items.begin(), popup.items.end(),
                       [&](const auto& item) { return withoutPrefix(item.text) == wanted; });
      if (found == popup.items.end()) return;
      const auto index = static_cast<int>(found - popup.items.begin());
      select(popup, index, false, false);
      choose(popup, static_cast<size_t>(index));
      if (done_) return;
    }
  }
  // Opens every submenu in turn, since the program may fill or disable items only then.
  bool chooseCommand(UINT command) {
    Popup& popup = *popups_.back();
    for (size_t i = 0; i < popup.items.size(); ++i)
      if (!popup.items[i].popup && popup.items[i].id == command && !popup.items[i].isSeparator()) {
        select(popup, static_cast<int>(i), false, false);
        choose(popup, i);
        return true;
      }
    for (size_t i = 0; i < popup.items.size(); ++i) {
      if (!popup.items[i].popup) continue;
      const size_t depth = popups_.size();
      select(popup, static_cast<int>(i), true, false);
      if (popups_.size() == depth) continue;
      if (chooseCommand(command)) return true;
      while (popups_.size() > depth) closeLast();
    }
    return false;
  }

  HWND owner_;
  UINT flags_;
  MenuSession* before_ = nullptr;
  HMENU bar_;
  int barSelected_ = nothing;
  std::vector<std::unique_ptr<Popup>> popups_;
  POINT opened_{};
  bool openedByPress_ = false;
  bool wasMoved_ = false;
  bool done_ = false;
  RECT opener_{};
  std::optional<MSG> pressOutside_;
  Result result_;
};

thread_local MenuSession* MenuSession::current = nullptr;

LRESULT CALLBACK popupProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto* popup = reinterpret_cast<const Popup*>(GetWindowLongPtr(window, GWLP_USERDATA));
  switch (message) {
    case WM_PAINT: {
      PAINTSTRUCT paint;
      BeginPaint(window, &paint);
      if (popup) popup->draw(paint.hdc);
      EndPaint(window, &paint);
      return 0;
    }
    case WM_ERASEBKGND:
      return 1;
    case WM_MOUSEACTIVATE:
      return MA_NOACTIVATE;
    default:
      return DefWindowProc(window, message, wParam, lParam);
  }
}

// The system commands that make sense for the window as it is.
void updateSystemMenu(HWND window, HMENU menu) {
  const DWORD style = static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
  const bool small = style & WS_MINIMIZE, large = style & WS_MAXIMIZE;
  const std::pair<UINT, bool> commands[] = {{SC_RESTORE, small || large},
                                            {SC_MOVE, !large && !small},
                                            {SC_SIZE, !large && !small && (style & WS_THICKFRAME)},
                                            {SC_MINIMIZE, !small && (style & WS_MINIMIZEBOX)},
                                            {SC_MAXIMIZE, !large && (style & WS_MAXIMIZEBOX)}};
  for (const auto& [command, possible] : commands)
    EnableMenuItem(menu, command, possible ? MF_ENABLED : MF_GRAYED);
}

void finish(HWND window, const MenuSession::Result& result, LPARAM place) {
  if (result.chosen)
    PostMessage(window, result.system ? WM_SYSCOMMAND : WM_COMMAND, result.command, place);
}

}  // namespace

void registerPopupMenu() {
  WNDCLASS popup{};
  popup.style = CS_GLOBALCLASS | CS_SAVEBITS;
  popup.lpfnWndProc = popupProcedure;
  popup.hCursor = LoadCursor(nullptr, IDC_ARROW);
  popup.lpszClassName = popupMenuClass;
  RegisterClass(&popup);
}

void trackMenuBar(HWND window, POINT screen) {
  if (GetMenu(window)) finish(window, MenuSession(window, 0).trackBar(screen), 0);
}

void openMenuByKey(HWND window, char key) {
  if (key == ' ' || !GetMenu(window)) {
    if (key == ' ') openSystemMenu(window);
    return;
  }
  finish(window, MenuSession(window, 0).trackBarByKey(key), 0);
}

void openSystemMenu(HWND window) {
  RECT area;
  GetWindowRect(window, &area);
  openSystemMenuAt(window,
                   {area.left + GetSystemMetrics(SM_CXFRAME),
                    area.top + GetSystemMetrics(SM_CYFRAME) + GetSystemMetrics(SM_CYCAPTION)});
}

void openSystemMenuAt(HWND window, POINT screen) {
  if (!(GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(WS_SYSMENU))) return;
  const HMENU menu = GetSystemMenu(window, FALSE);
  updateSystemMenu(window, menu);
  const MenuSession::Result result = MenuSession(window, 0).trackPopup(menu, screen, nullptr, true);
  finish(window, result, MAKELPARAM(screen.x, screen.y));
}

}  // namespace platform

using namespace platform;

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* params) {
  const WindowPointer record = findWindow(owner);
  if (!record || !IsMenu(menu)) {
    SetLastError(record ? ERROR_INVALID_MENU_HANDLE : ERROR_INVALID_WINDOW_HANDLE);
    return FALSE;
  }
  if (MenuSession::current && !(flags & TPM_RECURSE)) return FALSE;
  const RECT* exclude = params ? &params->rcExclude : nullptr;
  const MenuSession::Result result =
      MenuSession(owner, flags).trackPopup(menu, {x, y}, exclude, false);
  if (flags & TPM_RETURNCMD) return result.chosen ? static_cast<BOOL>(result.command) : 0;
  if (result.chosen && !(flags & TPM_NONOTIFY))
    PostMessage(owner, WM_COMMAND, MAKEWPARAM(static_cast<int>(result.command), 0), 0);
  return TRUE;
}
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
  return TrackPopupMenuEx(menu, flags, x, y, owner, nullptr);
}

BOOL EndMenu() {
  if (!MenuSession::current) return FALSE;
  MenuSession::current->stop();
  return TRUE;
}

BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* area) {
  if (MenuSession::current && MenuSession::current->itemRect(menu, position, *area)) return TRUE;
  if (!window || GetMenu(window) != menu) return FALSE;
  const RECT bar = menuBarPlace(window);
  const std::vector<RECT> items = menuBarItems(window, menu, widthOf(bar));
  if (position >= items.size()) return FALSE;
  *area = items[position];
  OffsetRect(area, bar.left, bar.top);
  return TRUE;
}
