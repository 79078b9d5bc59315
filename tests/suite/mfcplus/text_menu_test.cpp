/*
 * Looks up menu items by text and by command number, in a bar with popups and in a popup with
 * items its owner draws. Searches ignore case and ampersands, return positions, and stay within
 * the attached menu.
 */
#include "suite/mfcplus/text_menu.h"

namespace {

TEST(TextMenu, FindsItemsByTheirText) {
  CMenu bar;
  bar.CreateMenu();
  CMenu file, favorites;
  file.CreatePopupMenu();
  file.AppendMenu(MF_STRING, 101, "Favor&ites");
  favorites.CreatePopupMenu();
  const CMenuItemData news("News && &Views", 0, 2);
  favorites.AppendMenu(MF_STRING, 201, "&Add...");
  favorites.AppendMenu(MF_SEPARATOR);
  // An owner-drawn item without data: the search has to step over it.
  favorites.AppendMenu(MF_OWNERDRAW, 202, static_cast<const char*>(nullptr));
  favorites.AppendMenu(MF_OWNERDRAW, 203, reinterpret_cast<const char*>(&news));
  const HMENU fileMenu = file.Detach(), favoritesMenu = favorites.Detach();
  // A plain command with the same text as the popup after it. FindMenuItem gives this one, at 0,
  // while FindSubMenu must pass on to the popup.
  bar.AppendMenu(MF_STRING, 1, "F&avorites");
  bar.AppendMenu(MF_STRING, fileMenu, "&File");
  bar.AppendMenu(MF_STRING, favoritesMenu, "F&avorites");

  CEMenu menu;
  menu.Attach(bar);
  EXPECT_EQ(menu.FindMenuItem("FAV&ORITES"), 0);
  CMenu* const found = menu.FindSubMenu("favorites");
  ASSERT_TRUE(found);
  EXPECT_EQ(found->m_hMenu, favoritesMenu);
  EXPECT_FALSE(menu.FindSubMenu("Edit"));
  EXPECT_EQ(menu.FindMenuItemPos(1), 0);
  EXPECT_EQ(menu.FindMenuItemPos(101), -1) << "it is in a popup";
  // Detaching keeps the wrapper from destroying a menu that bar still owns.
  menu.Detach();

  menu.Attach(favoritesMenu);
  // All three ampersands of "News && &Views" are dropped, which leaves two spaces.
  EXPECT_EQ(menu.FindMenuItem("news  views"), 3) << "an item that its owner draws";
  EXPECT_EQ(menu.FindMenuItem(""), -1);
  EXPECT_EQ(menu.FindMenuItemPos(203), 3);
  menu.Detach();
  EXPECT_TRUE(IsMenu(bar));
}

}  // namespace
