// Favourites: a folder of shortcuts on disk, in a menu, a pane and dialogs.
#include <thread>

#include "platform/kernel/files/origin.h"
#include "suite/pathkit/pathkit.h"
#include "tests/bench/speed.h"
#include "tests/suite/webpane/browser_shell.h"
#include "tests/support/languages.h"
#include "tests/support/message_box.h"
#include "tests/support/shown_area.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Everything a test saves goes into this folder of the test profile, and the shell reads its
// favourites from the same place, so files can be prepared before it starts or changed while it
// runs.
CString favorites() {
  return CString(BrowserShell::folder) + "\\" + BrowserShell::profileName + "\\Favorites";
}

// The name is given without ".url" and may hold folders: "plants\\Garden" becomes
// plants\Garden.url, and cutting the path at its last backslash gives the folder to create before
// the file can be written. Returns the full path.
CString save(const CString& name, const std::string& address = "http://example.org/") {
  const CString path = favorites() + "\\" + name + ".url";
  CreateDirectoryPath(path.Left(path.ReverseFind('\\')));
  EXPECT_TRUE(CURL(path).CreateURLFile(address.c_str())) << path;
  return path;
}
// Reads the address back from the file itself, so a test sees what is on disk and not only what a
// tree or list shows.
std::string addressOf(const CString& name) {
  return CURL(favorites() + "\\" + name + ".url").GetURL().GetString();
}

// Favourites have numbers in the order of the menu, folders first.
constexpr UINT firstFavorite = 62'000;

// As the arrow beside the button does.
void openMenu(BrowserShell& shell, UINT choice) {
  // The choice has to be arranged before the message is sent, because SendMessage returns only
  // when the handler that shows the menu is done.
  const BrowserWindow window = shell.active();
  platform::test::chooseFromMenu(choice);
  NMTOOLBAR notice{};
  notice.hdr.hwndFrom = window.tools().m_hWnd;
  notice.hdr.idFrom = 59393;
  notice.hdr.code = static_cast<UINT>(TBN_DROPDOWN);
  notice.iItem = ID_FAVORITES;
  window.frame().SendMessage(WM_NOTIFY, 59393, reinterpret_cast<LPARAM>(&notice));
}

// Gives the tree in the side bar, opening a window first if there is none. The command is sent
// only when the active tab is not a tree already. The tests click the tree afterwards to have it
// read the folder.
CTreeCtrl& favoritesPane(BrowserShell& shell) {
  if (!shell.active())
    shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  CWnd* pane = nullptr;
  shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  if (!dynamic_cast<CTreeCtrl*>(pane)) {
    shell.command(ID_FAVORITES);
    shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  }
  shell.idle();
  return *dynamic_cast<CTreeCtrl*>(pane);
}

// "Root(Folder(name),name)"
std::string textOf(const CTreeCtrl& tree, HTREEITEM item) {
  // Each level puts its children, joined by commas, in brackets after its own text. An empty
  // folder gets no brackets and so reads like a favourite.
  std::string text = tree.GetItemText(item).GetString();
  std::string children;
  for (HTREEITEM child = tree.GetChildItem(item); child; child = tree.GetNextSiblingItem(child))
    children += (children.empty() ? "" : ",") + textOf(tree, child);
  return children.empty() ? text : text + "(" + children + ")";
}

// Searches depth first, an item's children before its next sibling, and takes the first item with
// that text, so names should be unique in the tree. The rectangle is that of the text alone, and
// exists only while the item's parents are expanded. The result is in screen coordinates, as the
// mouse needs them.
POINT middleOf(const CTreeCtrl& tree, const char* name) {
  const std::function<HTREEITEM(HTREEITEM)> find = [&](HTREEITEM item) {
    for (; item; item = tree.GetNextSiblingItem(item)) {
      if (tree.GetItemText(item) == name) return item;
      if (const HTREEITEM below = find(tree.GetChildItem(item))) return below;
    }
    return HTREEITEM();
  };
  CRect area;
  EXPECT_TRUE(tree.GetItemRect(find(tree.GetRootItem()), area, TRUE)) << name;
  CPoint point = area.CenterPoint();
  tree.ClientToScreen(&point);
  return point;
}

// ---- Menu and pane -----------------------------------------------------------------------------

TEST(Favorites, AreReachedFromTheToolBar) {
  WebServer server;
  server.write("garden.htm", "<title>Garden</title>In bloom");
  save("Zinnias & Co");
  save("plants\\Garden", server.address("/garden.htm"));
  // Has to stay out of the menu: if it were counted, its folder would come before "plants" and
  // take the first number from Garden.
  save("Channels\\Hidden");
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/"));
  openMenu(shell, firstFavorite);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Garden"; }));

  // Made by another program while the menu is known already.
  save("Fresh", server.address("/"));
  // The menu is opened again on each try, as the new file may not be noticed at once. With folders
  // first and names in order, Garden keeps 62000 and Fresh gets 62001.
  EXPECT_TRUE(shell.idleUntil([&] {
    openMenu(shell, firstFavorite + 1);
    return shell.active().title() != "Web - Garden";
  }));
}

TEST(Favorites, OnlyThePersonsOwnRunInThePageThatIsOpen) {
  WebServer server;
  server.write("bank.htm", "<title>Bank</title>1,000");
  save("1 Own", "javascript:void(document.title += ' own')");
  const CString sent = save("2 Sent", "javascript:void(document.title += ' sent')");
  // Apart from names and the word they add, this mark is the only difference between the two
  // scripts.
  platform::markFileFromOutside(sent.GetString());
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/bank.htm"));
  // The marked one is chosen first on purpose. Had it run, the title would end in "sent own" and
  // the wait for "Bank own" would fail.
  openMenu(shell, firstFavorite + 1);
  openMenu(shell, firstFavorite);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Bank own"; }))
      << shell.active().title();
}

TEST(Favorites, AnEmptyPaneSaysWhatBelongsThere) {
  BrowserShell shell;
  shell.start();
  const CTreeCtrl& tree = favoritesPane(shell);
  platform::test::click(tree.m_hWnd);
  shell.idle();
  savePicture(shell.frame(), "favorites_empty");
  // The root is the only item, so the text looked for below it is not an item of the tree.
  EXPECT_EQ(tree.GetCount(), 1u);
  EXPECT_TRUE(showsSomething(tree.m_hWnd, {0, 25, 100, 40}));
}

TEST(Favorites, FiveThousandAreShownAndFollowedOnDisk) {
  for (int i = 0; i < 5000; ++i) {
    CString name;
    // The remainder spreads the files evenly, 125 to each of 40 folders. Number 7 lands in "Folder
    // 07", where it is deleted further down.
    name.Format("Folder %02d\\Favorite %04d", i % 40, i);
    save(name);
  }
  BrowserShell shell;
  shell.start();
  CTreeCtrl& tree = favoritesPane(shell);
  constexpr DWORD soon = 15'000;  // half a second on an idle machine
  // The difference of two tick counts is unsigned, so it stays right even if the counter wraps in
  // between.
  const DWORD begin = GetTickCount();
  platform::test::click(tree.m_hWnd);
  shell.idle();
  // Root, folders and favourites make 5041, so the contents of all folders are counted, not just
  // the top level.
  EXPECT_EQ(tree.GetCount(), 1u + 40u + 5000u);
  const DWORD taken = GetTickCount() - begin;
  EXPECT_LT(taken, soon);
  speed::reportWait("5,000 favourites shown in the side pane", taken / 1000.0, 1);
  savePicture(shell.frame(), "favorites_pane");
  const DWORD menuBegin = GetTickCount();
  // 0 lies below firstFavorite, so the menu is built and timed without opening a favourite.
  openMenu(shell, 0);
  const DWORD menuTaken = GetTickCount() - menuBegin;
  EXPECT_LT(menuTaken, soon);
  speed::reportWait("- in the menu", menuTaken / 1000.0, speed::atOnce);

  DeleteFile(favorites() + "\\Folder 07\\Favorite 0007.url");
  // A change on disk first shrinks the tree to two items. Only the click below has the folder read
  // again, which gives 5040.
  EXPECT_TRUE(shell.idleUntil([&] { return tree.GetCount() == 2; })) << "read when somebody looks";
  platform::test::click(tree.m_hWnd);
  shell.idle();
  EXPECT_EQ(tree.GetCount(), 1u + 40u + 4999u);
}

TEST(Favorites, AreMovedByDraggingInThePane) {
  save("alpha\\one");
  save("beta\\two");
  save("three");
  BrowserShell shell;
  shell.start();
  CTreeCtrl& tree = favoritesPane(shell);
  platform::test::click(tree.m_hWnd);
  shell.idle();
  // This handle is used until the end of the test, so the root item has to survive each refresh
  // after a move.
  const HTREEITEM root = tree.GetRootItem();
  EXPECT_EQ(textOf(tree, root), "Favorites(alpha(one),beta(two),three)");

  // The mouse is moved from a second thread because this one must keep handling messages in
  // idleUntil while the drag goes on. Both points are worked out before that thread starts, and it
  // is joined when the lambda ends.
  const auto drag = [&](const char* from, const char* to) {
    const POINT start = middleOf(tree, from), end = middleOf(tree, to);
    std::jthread hand([&tree, start, end] {
      platform::test::moveMouse(start);
      platform::test::pressMouse();
      // A small step away from the start, beyond the usual drag threshold of a few pixels, so that
      // the press becomes a drag and not a click.
      platform::test::moveMouse({start.x + 9, start.y + 9});
      // Keeps moving over the target until the tree highlights a drop item, for about 5 seconds at
      // most (500 times 10 ms). Letting go earlier would drop on nothing.
      for (int tries = 0; tries < 500 && !tree.GetDropHilightItem(); ++tries) {
        platform::test::moveMouse(end);
        Sleep(10);
      }
      platform::test::releaseMouse();
    });
    const CString before = textOf(tree, root).c_str();
    EXPECT_TRUE(shell.idleUntil([&] { return before != textOf(tree, root).c_str(); }));
  };
  drag("three", "beta");
  // "three" comes before "two" because the folder is in order of names, not of arrival.
  EXPECT_EQ(textOf(tree, root), "Favorites(alpha(one),beta(three,two))");
  EXPECT_EQ(addressOf("beta\\three"), "http://example.org/");
  // A folder takes its contents along, which the address read from alpha\beta below confirms on
  // disk.
  drag("beta", "alpha");
  EXPECT_EQ(textOf(tree, root), "Favorites(alpha(beta(three,two),one))");
  EXPECT_EQ(addressOf("alpha\\beta\\two"), "http://example.org/");
}

// ---- Dialogs -----------------------------------------------------------------------------------

void press(HWND dialog, int control) { platform::test::click(GetDlgItem(dialog, control)); }

TEST(Favorites, APageIsAddedInAFolderOfItsOwn) {
  WebServer server;
  server.write("page.htm", "<title>http://Prices: A/B?</title>Text");
  save("plants\\rose");
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/page.htm"));
  platform::test::answer(IDD_ADD_FAVORITE, [](HWND dialog) {
    char name[200] = "";
    GetDlgItemText(dialog, IDC_NAME, name, sizeof name);
    EXPECT_STREQ(name, "Prices AB");
    savePicture(dialog, "add_favorite");
    // Nested for the same reason: SendMessage below returns when the inner dialog has closed. The
    // new folder must then be the selected one, as OK is pressed without choosing any.
    platform::test::answer(IDD_NEW_FOLDER, [](HWND folder) {
      savePicture(folder, "new_folder");
      SetDlgItemText(folder, IDC_NAME, "Shops");
      press(folder, IDOK);
    });
    SendMessage(dialog, WM_COMMAND, IDC_NEW_FOLDER, 0);
    press(dialog, IDOK);
  });
  shell.command(ID_ADD_FAVORITE);
  EXPECT_EQ(addressOf("Shops\\Prices AB"), server.address("/page.htm"));
}

TEST(Favorites, TakeLongTitlesAsTheyAreProposedAndWhatThePersonTypes) {
  WebServer server;
  // 412 characters with the "&" decoded, more than a file name can hold, so the proposal has to be
  // shortened.
  server.write("page.htm", "<title>Rock &amp; Roll " + std::string(400, 'o') + "</title>Text");
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/page.htm"));
  CString proposed;
  platform::test::answer(IDD_ADD_FAVORITE, [&](HWND dialog) {
    // The buffer is longer than the whole title, so any shortening seen is the dialog's and not
    // the test's.
    GetDlgItemText(dialog, IDC_NAME, proposed.GetBuffer(500), 500);
    proposed.ReleaseBuffer();
    press(dialog, IDOK);
  });
  shell.command(ID_ADD_FAVORITE);
  // The proposal drops "&" and leaves a single space where it stood. A name typed by the person
  // keeps it, as "Q&A" shows below.
  EXPECT_EQ(proposed.Left(12), "Rock Roll oo");
  // The proposed name must serve as the file name unchanged, or nothing would be found here.
  EXPECT_EQ(addressOf(proposed), server.address("/page.htm"));

  platform::test::answer(IDD_ADD_FAVORITE, [](HWND dialog) {
    // Each of these brings up a message and leaves the dialog open, so the next name can be typed
    // into the same one. The first would lead out of the folder, the others have characters not
    // allowed in a file name.
    for (const char* const bad : {"..\\out", "a/b", "Is it?"}) {
      answerBox("could not be added");
      SetDlgItemText(dialog, IDC_NAME, bad);
      press(dialog, IDOK);
    }
    SetDlgItemText(dialog, IDC_NAME, "Q&A, {2} = more");
    press(dialog, IDOK);
  });
  shell.command(ID_ADD_FAVORITE);
  EXPECT_EQ(addressOf("Q&A, {2} = more"), server.address("/page.htm"));

  // CON is a device name in Windows even with an extension, hence the underscore in front of the
  // proposed name.
  server.write("con.htm", "<title>con.example</title>");
  shell.open(server.address("/con.htm"));
  platform::test::answer(IDD_ADD_FAVORITE, [](HWND dialog) { press(dialog, IDOK); });
  shell.command(ID_ADD_FAVORITE);
  EXPECT_EQ(addressOf("_con.example"), server.address("/con.htm"));
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

TEST(Favorites, HaveTheTitlesOfTheirPagesInEveryScript) {
  WebServer server;
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/"));
  std::string all;
  // Each greeting has to work unchanged as a title and as a file name.
  for (const Greeting& each : greetings) {
    const std::string text = each.text, page = std::string("/") + each.language + ".htm";
    server.write(page, "<meta charset=utf-8><title>" + text + "</title>" + text);
    shell.typeAddress(server.address(page) + "\r");
    ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - " + text; }))
        << window.title();
    platform::test::answer(IDD_ADD_FAVORITE, [](HWND dialog) { press(dialog, IDOK); });
    shell.command(ID_ADD_FAVORITE);
    EXPECT_EQ(addressOf(each.text), server.address(page));
    // Collected in the order of the table and compared with the sorted pane below, so the
    // greetings must stand in the order in which the pane sorts them.
    all += (all.empty() ? "" : ",") + text;
  }
  CTreeCtrl& tree = favoritesPane(shell);
  platform::test::click(tree.m_hWnd);
  shell.idle();
  EXPECT_EQ(textOf(tree, tree.GetRootItem()), "Favorites(" + all + ")");
  savePicture(shell.frame(), "favorites_languages");

  // Here the address itself is not ASCII, and the window has to show it as typed, not escaped.
  server.write("/Ελλάδα.htm", "<title>Greece</title>");
  shell.typeAddress(server.address("/Ελλάδα.htm") + "\r");
  EXPECT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Greece"; })) << window.title();
  EXPECT_EQ(window.address(), server.address("/Ελλάδα.htm"));
}

TEST(Favorites, OrganizingTellsWhatWentWrongAndKeepsIt) {
  for (const char* const name : {"apple", "banana", "cherry", "damson", "fruits\\cherry"})
    save(name);
  // Read-only makes both deleting and overwriting this one fail, while its neighbours can be
  // changed.
  SetFileAttributes(favorites() + "\\banana.url", FILE_ATTRIBUTE_READONLY);
  BrowserShell shell;
  shell.start();
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  // Replaces the selection. Index -1 means all items, and with state still 0 the first message
  // clears them before the wanted ones are set. The focus goes to the list because the folder tree
  // can have it too, as at the end of this test.
  const auto select = [](HWND dialog, std::vector<int> items) {
    const HWND list = GetDlgItem(dialog, IDC_FAVORITES);
    SetFocus(list);
    LVITEM item{};
    item.stateMask = LVIS_SELECTED;
    SendMessage(list, LVM_SETITEMSTATE, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&item));
    item.state = LVIS_SELECTED;
    for (const int index : items)
      SendMessage(list, LVM_SETITEMSTATE, static_cast<WPARAM>(index),
                  reinterpret_cast<LPARAM>(&item));
  };
  const auto listed = [](HWND dialog) {
    const HWND list = GetDlgItem(dialog, IDC_FAVORITES);
    std::vector<std::string> names;
    for (int i = 0; i < SendMessage(list, LVM_GETITEMCOUNT, 0, 0); ++i) {
      char text[200] = "";
      LVITEM item{};
      item.pszText = text;
      item.cchTextMax = sizeof text;
      SendMessage(list, LVM_GETITEMTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&item));
      names.emplace_back(text);
    }
    return names;
  };
  platform::test::answer(IDD_ORGANIZE, [&](HWND dialog) {
    savePicture(dialog, "organize");
    // Only the favourites directly in the root are listed, so fruits and its own cherry are
    // missing.
    EXPECT_THAT(listed(dialog), ElementsAre("apple", "banana", "cherry", "damson"));

    // Boxes are answered in the order they appear: the question first, then the failure. Apple is
    // deleted although banana, in the same selection, is not.
    answerBox("Are you sure");
    answerBox("\"banana\" could not be deleted");
    select(dialog, {0, 1});
    SendMessage(dialog, WM_COMMAND, ID_DELETE_SELECTED, 0);
    EXPECT_THAT(listed(dialog), ElementsAre("banana", "cherry", "damson"));

    // Another one of that name is in the way and can't be written.
    platform::test::answer(IDD_EDIT_FAVORITE, [](HWND edit) {
      savePicture(edit, "edit_favorite");
      SetDlgItemText(edit, IDC_NAME, "banana");
      answerBox("already exist");
      answerBox("could not be saved");
      // Sent rather than clicked, so both boxes are over when it returns and the next line can
      // check that the failed save left the dialog open.
      SendMessage(edit, WM_COMMAND, IDOK, 0);
      EXPECT_TRUE(IsWindowVisible(edit));
      press(edit, IDCANCEL);
    });
    select(dialog, {2});
    SendMessage(dialog, WM_COMMAND, ID_EDIT_FAVORITE, 0);
    // The failed renaming must not have cost the favourite its old file.
    EXPECT_EQ(addressOf("damson"), "http://example.org/");
    platform::test::answer(IDD_EDIT_FAVORITE, [](HWND edit) {
      SetDlgItemText(edit, IDC_NAME, "date");
      press(edit, IDOK);
    });
    // Nothing is selected anew: damson, index 2, has to be still selected after the cancelled
    // edit.
    SendMessage(dialog, WM_COMMAND, ID_EDIT_FAVORITE, 0);
    EXPECT_THAT(listed(dialog), ElementsAre("banana", "cherry", "date"));
    EXPECT_FALSE(FileExists(favorites() + "\\damson.url"));

    // Into a folder that has one of them already.
    platform::test::answer(IDD_SELECT_FOLDER, [](HWND folders) {
      savePicture(folders, "select_folder");
      const HWND tree = GetDlgItem(folders, IDC_FOLDERS);
      const auto root = SendMessage(tree, TVM_GETNEXTITEM, TVGN_ROOT, 0);
      // The first folder below the root is fruits, the only one there is.
      const auto first = SendMessage(tree, TVM_GETNEXTITEM, TVGN_CHILD, root);
      SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, first);
      press(folders, IDOK);
    });
    answerBox("\"cherry\" could not be moved because");
    // Indexes 1 and 2 are cherry and date. Cherry is refused because fruits has one, yet date is
    // still moved: one failure does not stop the rest.
    select(dialog, {1, 2});
    SendMessage(dialog, WM_COMMAND, ID_MOVE_FAVORITES, 0);
    EXPECT_THAT(listed(dialog), ElementsAre("banana", "cherry"));
    EXPECT_EQ(addressOf("fruits\\date"), "http://example.org/");

    answerBox("cannot delete the root");
    // With the focus in the folder tree, deleting is about the selected folder, here the root, and
    // no longer about the favourites in the list.
    SetFocus(GetDlgItem(dialog, IDC_FOLDERS));
    SendMessage(dialog, WM_COMMAND, IDC_DELETE, 0);
    press(dialog, IDOK);
  });
  shell.command(ID_ORGANIZE_FAVORITES);
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

TEST(Favorites, OpenOffersWhatWasTyped) {
  WebServer server;
  server.write("page.htm", "<title>Page</title>Text");
  BrowserShell shell;
  shell.start();
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  platform::test::answer(IDD_OPEN, [&](HWND dialog) {
    savePicture(dialog, "open");
    // The address is still empty at the first OK, which must bring this message and keep the
    // dialog open for the second try.
    answerBox("Please enter the Internet address");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    SetDlgItemText(dialog, IDC_ADDRESS, server.address("/page.htm").c_str());
    press(dialog, IDOK);
  });
  shell.command(ID_FILE_OPEN);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Page"; }));
}

}  // namespace
