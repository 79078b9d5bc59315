// The menu of the tool bar's Favorites button.
#pragma once

#include <atomic>

#include "suite/mfcplus/text_menu.h"

// Offers to add and organise favourites, and below that all favourites with their folders as
// submenus. All browser windows share it. It reads the disk when it is opened first, and again when
// it is opened after a change.
class CFavoritesPopup {
 public:
  CFavoritesPopup() = default;
  ~CFavoritesPopup() = default;
  CFavoritesPopup(const CFavoritesPopup&) = delete;
  CFavoritesPopup& operator=(const CFavoritesPopup&) = delete;

  // From any thread.
  static void RebuildNextTime() { s_outdated = true; }

  // The chosen command; 0: none. The owner draws the favourites with the functions below.
  UINT Show(CWnd& owner, CPoint screen);
  // The shortcut that a command stands for; empty for the commands of the menu itself.
  CString GetFavorite(UINT command) const;
  // A new favourite, without reading the disk again.
  void Add(const CString& path);

  static void MeasureItem(MEASUREITEMSTRUCT& item);
  static void DrawItem(const DRAWITEMSTRUCT& item, CImageList& images);

  CMenu* GetMenu();  // as it would show now; lent until the thread is idle

 private:
  enum Kind : DWORD { favorite = 1, folder = 2 };

  void Build();
  void Fill(HMENU menu, const CString& path);
  void Insert(HMENU menu, Kind kind, const CString& name, UINT_PTR commandOrMenu, UINT position);
  UINT PlaceFor(HMENU menu, Kind kind, const CString& name) const;
  UINT NewCommand(const CString& path);

  static inline std::atomic<bool> s_outdated = true;
  std::unique_ptr<CEMenu> m_menu;
  std::vector<std::unique_ptr<CMenuItemData>> m_items;  // the menu points to them
  std::vector<CString> m_favorites;                     // by command
};
