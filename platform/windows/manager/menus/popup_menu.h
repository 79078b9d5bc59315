// One popup menu that is open on the screen: its window, its items and where they lie.
#pragma once

#include <string>
#include <vector>

#include "platform/windows/manager/menus/menu_data.h"

namespace platform {

inline constexpr char popupMenuClass[] = "#32768";
void registerPopupMenu();

inline constexpr int noMenuItem = -1;

struct OpenPopup {
  static constexpr int border = 3;

  HMENU menu;
  HWND owner;
  HWND window;
  std::vector<MenuItem> items;
  SIZE extent{};
  int selected = noMenuItem;
  bool system = false;

  // With more items than fit there is an arrow above and one below them.
  void layOut(int mostHeight);
  void show(POINT corner);
  void close();
  int at(POINT screen) const;
  RECT placeOnScreen(size_t index) const;
  bool hasSubmenuSelected() const;
  void select(int item);  // and show it
  void draw(HDC context) const;
  // While the pointer rests on an arrow the items move.
  void pointerAt(POINT screen);
  void scrollBy(int distance);
  void reveal(size_t index);
  void scrollOn();  // at the timer's beat

 private:
  bool scrolls() const { return contentHeight_ > extent.cy; }
  RECT view() const;  // where items show
  RECT placeOf(size_t index) const;
  RECT arrowArea(int direction) const;
  void drawScrollArrow(HDC context, int direction) const;
  void drawItem(HDC context, size_t index) const;
  void drawCheck(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;
  void drawArrow(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;
  void drawWords(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;

  std::vector<RECT> places_;  // in the popup's window, before any scrolling
  int contentHeight_ = 0;
  int scrolled_ = 0;
  int scrolling_ = 0;  // -1 up, 1 down
};

}  // namespace platform
