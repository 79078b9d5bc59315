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
  std::vector<RECT> places;  // in the popup's window
  SIZE extent{};
  int selected = noMenuItem;
  bool system = false;

  void layOut(int mostHeight);
  void show(POINT corner);
  void close();
  int at(POINT screen) const;
  RECT placeOnScreen(size_t index) const;
  bool hasSubmenuSelected() const;
  void select(int item);  // and show it
  void draw(HDC context) const;

 private:
  void drawItem(HDC context, size_t index) const;
  void drawCheck(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;
  void drawArrow(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;
  void drawWords(HDC context, const RECT& place, const MenuItem& item, bool chosen) const;
};

}  // namespace platform
