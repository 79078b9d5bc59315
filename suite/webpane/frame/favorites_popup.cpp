/*
 * Turns the favourites folder into a popup menu and a chosen item back into the path of its file.
 * The menu is built from disk when it is first asked for and again after it was marked outdated;
 * in between, Add puts single favourites in place. A favourite's command number is its index in
 * the list of paths plus a fixed start. The data behind each item belongs to this object and is
 * what measuring and drawing read, so it must live as long as the menu.
 */
#include "suite/webpane/frame/favorites_popup.h"

#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/resource.h"

namespace {

// A WM_COMMAND carries 16 bits, so only 3536 numbers, 62000 to 65535, would fit.
constexpr UINT firstFavorite = 62'000;
constexpr int ownItems = 3;  // of the menu's resource
constexpr int imageSize = 16;
enum Image : UINT { folderImage = 0, favoriteImage = 2 };

constexpr UINT atEnd = 0xFFFFFFFF;

const CMenuItemData* dataOf(HMENU menu, UINT position) {
  MENUITEMINFO info{};
  info.cbSize = sizeof info;
  info.fMask = MIIM_TYPE | MIIM_DATA;
  // Only items drawn by their owner carry a CMenuItemData; the data of others must not be read as
  // one.
  if (!GetMenuItemInfo(menu, position, TRUE, &info) || !(info.fType & MFT_OWNERDRAW))
    return nullptr;
  return reinterpret_cast<const CMenuItemData*>(info.dwItemData);
}

}  // namespace

// ---- Contents ----------------------------------------------------------------------------------

void CFavoritesPopup::Build() {
  const CWaitCursor wait;
  // The old menu goes before its item data, to which its items point.
  m_menu = std::make_unique<CEMenu>();
  m_items.clear();
  m_favorites.clear();
  m_menu->LoadMenu(UINT{IDR_FAVORITES_MENU});
  Fill(::GetSubMenu(*m_menu, 0), BrowserSettings().GetFavoritesFolder());
}

// Works its way down through the folders. Each submenu is filled before it is inserted, and from
// then on belongs to the menu above it.
void CFavoritesPopup::Fill(HMENU menu, const CString& path) {
  const FavoritesFolder found = readFavoritesFolder(path);
  for (const CString& name : found.folders) {
    const HMENU popup = CreatePopupMenu();
    Fill(popup, joinPath(path, name));
    Insert(menu, folder, name, popup.number(), atEnd);
  }
  for (const CString& name : found.favorites)
    Insert(menu, favorite, name, NewCommand(favoritePath(path, name)), atEnd);
}

UINT CFavoritesPopup::NewCommand(const CString& path) {
  // Paths are only ever appended until the next Build, so numbers already given out stay valid:
  // the third is 62002.
  m_favorites.push_back(path);
  return firstFavorite + static_cast<UINT>(m_favorites.size()) - 1;
}

void CFavoritesPopup::Insert(HMENU menu, Kind kind, const CString& name, UINT_PTR commandOrMenu,
                             UINT position) {
  const UINT image = kind == folder ? folderImage : favoriteImage;
  // The menu keeps a bare pointer to this data. Each lies in its own allocation, so it stays put
  // when the vector grows.
  m_items.push_back(std::make_unique<CMenuItemData>(name, image, kind));
  ::InsertMenu(menu, position,
               MF_BYPOSITION | MF_OWNERDRAW | (kind == folder ? MF_POPUP : MF_STRING),
               commandOrMenu, reinterpret_cast<LPCSTR>(m_items.back().get()));
}

// Folders come before favourites, each kind in the order of its names.
UINT CFavoritesPopup::PlaceFor(HMENU menu, Kind kind, const CString& name) const {
  const auto count = static_cast<UINT>(::GetMenuItemCount(menu));
  for (UINT position = 0; position < count; ++position) {
    const CMenuItemData* const other = dataOf(menu, position);
    if (!other) continue;
    // With folders A and C before favourites B and D, a new favourite C passes both folders and B
    // and lands at 3, before D.
    if (other->m_dwData == kind ? isSortedBefore(name, other->m_strText) : kind == folder)
      return position;
  }
  return count;
}

void CFavoritesPopup::Add(const CString& path) {
  if (!m_menu || s_outdated) return;  // it will be read from disk
  // The 1 is for the backslash: below C:\Fav, the path C:\Fav\News\a.url becomes News\a.url.
  CString relative = path.Mid(BrowserSettings().GetFavoritesFolder().GetLength() + 1);
  HMENU menu = ::GetSubMenu(*m_menu, 0);
  for (int slash = relative.Find('\\'); slash >= 0 && menu; slash = relative.Find('\\')) {
    CEMenu level;
    level.Attach(menu);
    const CMenu* const popup = level.FindSubMenu(relative.Left(slash));
    menu = popup ? popup->m_hMenu : HMENU();
    // Otherwise `level` would destroy the submenu at the end of each round.
    level.Detach();
    relative = relative.Mid(slash + 1);
  }
  // The menu doesn't know one of the folders yet, so everything is read anew at the next opening.
  if (!menu) return RebuildNextTime();
  const CString name = relative.Left(relative.ReverseFind('.'));
  Insert(menu, favorite, name, NewCommand(path), PlaceFor(menu, favorite, name));
}

CMenu* CFavoritesPopup::GetMenu() {
  // The mark is cleared before building, so a change reported meanwhile leads to another Build.
  if (s_outdated.exchange(false) || !m_menu) Build();
  return m_menu->GetSubMenu(0);
}

// ---- Use ---------------------------------------------------------------------------------------

// The command is asked for instead of being sent: there may be more favourites than a WM_COMMAND
// has numbers.
UINT CFavoritesPopup::Show(CWnd& owner, CPoint screen) {
  return static_cast<UINT>(
      GetMenu()->TrackPopupMenu(TPM_LEFTALIGN | TPM_RETURNCMD, screen.x, screen.y, &owner));
}

CString CFavoritesPopup::GetFavorite(UINT command) const {
  // Numbers below the start wrap round to huge ones; the first comparison below rejects them.
  const std::size_t index = command - firstFavorite;
  return command >= firstFavorite && index < m_favorites.size() ? m_favorites[index] : CString();
}

void CFavoritesPopup::MeasureItem(MEASUREITEMSTRUCT& item) {
  const auto* const data = reinterpret_cast<const CMenuItemData*>(item.itemData);
  // Not that of a window, which would be painted again for each of thousands of items.
  CDC context;
  context.CreateCompatibleDC(nullptr);
  const HGDIOBJ before = context.SelectObject(GetStockObject(DEFAULT_GUI_FONT));
  const CSize text = context.GetTextExtent(data->m_strText);
  context.SelectObject(before);
  item.itemHeight = static_cast<UINT>(std::max<LONG>(imageSize, text.cy) + 2);
  // Matches DrawItem, where the text starts at 24: a text of 100 gives 128 and leaves 4 free on
  // the right.
  item.itemWidth = static_cast<UINT>(imageSize + text.cx + 12);
}

void CFavoritesPopup::DrawItem(const DRAWITEMSTRUCT& item, CImageList& images) {
  if (!(item.itemAction & (ODA_DRAWENTIRE | ODA_SELECT))) return;
  const auto* const data = reinterpret_cast<const CMenuItemData*>(item.itemData);
  const bool selected = item.itemState & ODS_SELECTED;
  CDC context;
  context.Attach(item.hDC);
  const int saved = context.SaveDC();
  context.SelectObject(GetStockObject(DEFAULT_GUI_FONT));
  context.SetTextColor(GetSysColor(selected                      ? COLOR_HIGHLIGHTTEXT
                                   : item.itemState & ODS_GRAYED ? COLOR_GRAYTEXT
                                                                 : COLOR_MENUTEXT));
  context.SetBkColor(GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_MENU));
  const CRect area(item.rcItem);
  const int height = context.GetTextExtent("X").cy;
  // ETO_OPAQUE fills the whole item with the background, so the picture has to be drawn
  // afterwards.
  context.ExtTextOut(area.left + imageSize + 8,
                     area.top + std::max(0, (area.Height() - height) / 2), ETO_OPAQUE, area,
                     data->m_strText, nullptr);
  images.Draw(&context, static_cast<int>(data->m_nID), CPoint(area.left + 4, area.top + 1),
              ILD_TRANSPARENT);
  context.RestoreDC(saved);
  // The context belongs to the menu and must outlive this object.
  context.Detach();
}
