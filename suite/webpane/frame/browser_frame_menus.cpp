// What a browser window adds to the shell's menus, and its commands for favourites, side panes and
// the traces of browsing.
#include "platform/html/web_browser.h"
#include "platform/internet/page_cache.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/tips.h"
#include "suite/browser/component.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/add_dialog.h"
#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/favorites/favorites_view.h"
#include "suite/webpane/favorites/organize_dialog.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/panes/search_view.h"
#include "suite/webpane/panes/side_panes.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_view.h"

// ---- The shell's menus -------------------------------------------------------------------------

namespace {

// Command 0 marks a separator in the table, so no real item may use it.
constexpr UINT separator = 0;

struct AddedItem {
  UINT command;  // or `separator`
  UINT textId;
};
// Items stand behind one of the shell's own.
struct AddedItems {
  UINT menuName;
  // The command the items follow. If the menu doesn't have it, they are left out.
  UINT anchor;
  std::vector<AddedItem> items;
};
// Each list needs at least one real command, because removeItems finds its way by the first of
// them. The items also have to stay together in the menu, as they are deleted as one block.
const AddedItems addedItems[] = {
    {IDS_MENU_VIEW,
     shell::commandRefresh,
     {{ID_STOP, IDS_STOP_ITEM}, {separator, 0}, {ID_SOURCE, IDS_SOURCE_ITEM}}},
    {IDS_MENU_FILE, ID_FILE_SAVE_AS, {{separator, 0}, {ID_SEND_LINK, IDS_SEND_LINK}}},
    {IDS_MENU_TOOLS,
     shell::commandConfigure,
     {{separator, 0},
      {ID_CLEAR_HISTORY, IDS_CLEAR_HISTORY},
      {ID_DELETE_TEMPORARY_FILES, IDS_DELETE_TEMPORARY_FILES}}}};

// Gives a menu its texts for as long as it is looked through.
class LentMenu : public CEMenu {
 public:
  explicit LentMenu(HMENU menu) { Attach(menu); }
  // The menu belongs to the shell; without the detaching, the base class would destroy it.
  ~LentMenu() override { Detach(); }
};

// Null if there is no main window, if the frame is itself the main window, or if there is no menu.
HMENU shellMenu(const CWnd& frame) {
  CWnd* const main = AfxGetMainWnd();
  if (!main || main == &frame) return HMENU();
  const auto* const shell = dynamic_cast<const CBaseMDIFrameWnd*>(main);
  const CMenu* const menu = shell ? shell->GetMainMenu() : main->GetMenu();
  return menu ? menu->m_hMenu : HMENU();
}

void insertItems(CEMenu& menu, const AddedItems& added) {
  // The place is raised before each insertion, which keeps the order of the table: with the anchor
  // at 4, the items go to 5, 6 and 7.
  int place = menu.FindMenuItemPos(added.anchor);
  if (place < 0) return;
  for (const AddedItem& item : added.items)
    menu.InsertMenu(static_cast<UINT>(++place),
                    MF_BYPOSITION | (item.command == separator ? MF_SEPARATOR : MF_STRING),
                    item.command, item.command == separator ? CString() : textOf(item.textId));
}

// From the first of the commands on, with the separators around it that came with them.
void removeItems(CEMenu& menu, const AddedItems& added) {
  // A separator has no command to be found by, so the search goes by the first item that has one.
  const auto command = std::ranges::find_if(
      added.items, [](const AddedItem& item) { return item.command != separator; });
  const int found = menu.FindMenuItemPos(command->command);
  // Items that were never inserted are not missed: nothing is deleted.
  if (found < 0) return;
  // In the File menu the link stands second in its list. Found at 6, it puts the start of the
  // block at 5, and two items are deleted from there.
  const auto first = static_cast<UINT>(found - (command - added.items.begin()));
  // The position stays the same because the items below move up after each deletion.
  for (std::size_t i = 0; i < added.items.size(); ++i) menu.DeleteMenu(first, MF_BYPOSITION);
}

}  // namespace

// Called with TRUE it puts the items of the table into the shell's menus, with FALSE it takes them
// out again. The two must take turns, since a second activation would insert everything twice.
BOOL CBrowserChildWnd::ModifyMDISpecificMenu(BOOL activate) {
  const HMENU main = shellMenu(*this);
  // Without a shell menu there is nothing to change; the result is FALSE only if this frame is
  // itself the main window.
  if (!main) return AfxGetMainWnd() != this;
  LentMenu bar(main);
  for (const AddedItems& added : addedItems) {
    // Menus are found by their text, so these names must match those in the shell's menu bar.
    const CMenu* const popup = bar.FindSubMenu(textOf(added.menuName));
    if (!popup) continue;
    LentMenu menu(popup->m_hMenu);
    const bool isView = added.menuName == IDS_MENU_VIEW;
    if (activate) {
      // This has to come before insertItems, for which Refresh is the anchor in the View menu.
      if (isView && menu.FindMenuItemPos(shell::commandRefresh) < 0) {
        menu.AppendMenu(MF_STRING, shell::commandRefresh, textOf(IDS_REFRESH_ITEM));
        m_bAddedRefresh = true;
      }
      insertItems(menu, added);
    } else {
      removeItems(menu, added);
      // Only the window that appended Refresh removes it; the exchange clears the mark for the
      // next activation.
      if (isView && std::exchange(m_bAddedRefresh, false))
        menu.DeleteMenu(shell::commandRefresh, MF_BYCOMMAND);
    }
  }
  return TRUE;
}

// ---- Favourites --------------------------------------------------------------------------------

void CBrowserChildWnd::OnToolDropDown(NMHDR* notice, LRESULT*) {
  const auto& button = *reinterpret_cast<const NMTOOLBAR*>(notice);
  if (button.iItem != ID_FAVORITES) return;
  CRect area;
  m_wndToolBar.GetItemRect(m_wndToolBar.CommandToIndex(ID_FAVORITES), area);
  m_wndToolBar.ClientToScreen(area);
  // The menu returns its choice without sending it. A favourite's number leads to a path, other
  // commands are sent on from here, and 0, for a menu that was closed, does neither.
  const UINT command = m_shared->favorites.Show(*this, CPoint(area.left, area.bottom));
  if (const CString favorite = m_shared->favorites.GetFavorite(command); !favorite.IsEmpty())
    OpenFavorite(favorite);
  else if (command)
    SendMessage(WM_COMMAND, command);
}

void CBrowserChildWnd::OpenFavorite(const CString& path) {
  CBrowserView* const view = GetBrowserView();
  const CString address = readFavorite(path);
  if (view && !address.IsEmpty()) view->Navigate2(address);
}

void CBrowserChildWnd::OnDrawItem(int id, LPDRAWITEMSTRUCT item) {
  // Items of the favourites menu are drawn by their owner, and their messages arrive at this
  // frame. Other controls go to the base class.
  if (item->CtlType == ODT_MENU)
    CFavoritesPopup::DrawItem(*item, m_shared->menuImages);
  else
    CBaseMDIChildWnd::OnDrawItem(id, item);
}
void CBrowserChildWnd::OnMeasureItem(int id, LPMEASUREITEMSTRUCT item) {
  if (item->CtlType == ODT_MENU)
    CFavoritesPopup::MeasureItem(*item);
  else
    CBaseMDIChildWnd::OnMeasureItem(id, item);
}

LRESULT CBrowserChildWnd::OnFavoritesChanged(WPARAM, LPARAM) {
  // The folder isn't read now but when the menu is next opened, so many changes in a row cost one
  // reading.
  CFavoritesPopup::RebuildNextTime();
  return 1;
}

void CBrowserChildWnd::OnAddFavorite() {
  const CBrowserView* const view = GetBrowserView();
  const CString address = view ? view->GetLocationURL() : CString();
  // This also covers a missing view, which is why `view` can be used below without another check.
  if (address.IsEmpty()) return;
  const CString title = view->GetLocationName();
  CAddToFavoritesDlg dialog(BrowserSettings().GetFavoritesFolder(),
                            title.IsEmpty() ? address : title, address, this);
  // A favourite that replaced another already has its item in the menu, and adding it would show
  // it twice.
  if (dialog.DoModal() != IDOK || dialog.HasReplaced()) return;
  // The popup and the side pane keep separate lists, so each has to be told.
  m_shared->favorites.Add(dialog.GetFavoritePath());
  notifyFavoritesPane({FAVORITE_ADDED, dialog.GetFavoritePath(), {}});
}

void CBrowserChildWnd::OnOrganizeFavorites() {
  if (const CWnd* const main = AfxGetMainWnd()) basekit::showTips(main->m_hWnd, "Favorites");
  COrganizeFavoritesDlg::Run(this);
}

// ---- Side panes --------------------------------------------------------------------------------

void CBrowserChildWnd::OnSearchPane() {
  // The tips belong to opening the pane, so they are skipped when this call is going to close it.
  if (!isSidePaneShown(RUNTIME_CLASS(CSearchView)))
    if (const CWnd* const main = AfxGetMainWnd()) basekit::showTips(main->m_hWnd, "Search");
  toggleSidePane(RUNTIME_CLASS(CSearchView));
}
void CBrowserChildWnd::OnFavoritesPane() { toggleSidePane(RUNTIME_CLASS(CFavoritesView)); }

void CBrowserChildWnd::OnUpdateSearchPane(CCmdUI* item) {
  item->SetCheck(isSidePaneShown(RUNTIME_CLASS(CSearchView)));
}
void CBrowserChildWnd::OnUpdateFavoritesPane(CCmdUI* item) {
  item->SetCheck(isSidePaneShown(RUNTIME_CLASS(CFavoritesView)));
}

// ---- Traces ------------------------------------------------------------------------------------

void CBrowserChildWnd::OnClearHistory() {
  const CWaitCursor wait;
  // The addresses are kept in several places: the list of each open window, the common history,
  // the visited links and the profile. Any one left out would bring some of them back.
  for (CBrowserChildWnd* const frame : GetBrowserFrames()) frame->ClearAddressList();
  CAddressHistory::Get().Clear();
  platform::html::forgetVisitedLinks();
  forgetAddresses(CProfileReg::GetDefaultProfileName(), typedAddresses);
}

// All that pages have left, but not the cookies.
void CBrowserChildWnd::OnDeleteTemporaryFiles() {
  constexpr UINT helpOfText = 0xFFFFFFFF;
  if (EMessageBox(UINT{IDS_DELETE_TEMPORARY_QUESTION}, MB_YESNO, helpOfText) != IDYES) return;
  const CWaitCursor wait;
  // 100 is the share to be freed in percent; the last argument names the kind of entry that is
  // spared.
  FreeUrlCacheSpace(nullptr, 100, COOKIE_CACHE_ENTRY);
}
