// How windows of the browser tell each other that favourites have changed.
#pragma once

#include "platform/windows/framework/framework.h"

// wParam: a FavoritesChange, valid while the message is sent
inline constexpr UINT WM_FAVORITES_CHANGED = 12027;
// To the Favorites pane: its folder is another one, or holds something else.
inline constexpr UINT WM_FAVORITES_RELOAD = 12028;
// A window to itself: a drag has begun. wParam: the COleDataSource; lParam: the picture.
inline constexpr UINT WM_FAVORITES_BEGINDRAG = 13025;
// From the folder tree of Organize Favorites to its dialog.
inline constexpr UINT WM_FAVORITES_TREE_FOCUS = 13026;

enum FavoritesAction : int {
  FAVORITE_ADDED = 1,
  FAVORITE_DELETED = 2,
  FAVORITE_MOVED = 3,
  FAVORITE_RENAMED = 4,
  FOLDER_ADDED = 11,
  FOLDER_DELETED = 12,
  FOLDER_MOVED = 13,
  FOLDER_RENAMED = 14,
};

// Full paths below the favourites folder; those of favourites end in ".url".
struct FavoritesChange {
  FavoritesAction action;
  CString path;
  CString newPath;  // only of what was moved or renamed
};

// Nothing happens without a window.
void NotifyFavoritesChanged(CWnd* window, const FavoritesChange& change);
// Tells the Favorites pane.
void notifyFavoritesPane(const FavoritesChange& change);
