/*
 * Runs the folder tree control against folders made under C:\Fav and compares its items with what
 * is there. The fixture makes the folders first, then the window, the control and the scan, since
 * a scan shows only what exists at that moment. Tests look items up by path with find, turn items
 * back into paths with pathOf, and list one level with below. Folders are read on opening, so
 * several tests depend on whether a branch was opened before.
 */
#include "suite/mfcplus/directory_tree.h"

#include "tests/suite/mfcplus/folder_window.h"

using platform::test::pump;

namespace {

// Hides folders called Channels at whatever depth, without regard to case. That is why
// C:\Fav\Channels has no item, and why Music, which holds nothing else, gets no button to open it.
class FavoritesTree : public CDirectoryTreeCtrl {
 public:
  BOOL IncludeFolder(const char* name) override {
    return CString("Channels").CompareNoCase(name) != 0;
  }
};

class DirectoryTree : public testing::Test {
 protected:
  DirectoryTree() {
    for (const char* folder :
         {"news\\Papers\\Local", "Art", "Sport", "Channels\\x", "Music\\Channels"})
      CreateDirectoryPath(CString("C:\\Fav\\") + folder);
    // A file among the folders; it must never turn up as an item.
    RewriteFile("C:\\Fav\\home.url", "");
    tree.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | TVS_EDITLABELS | TVS_SHOWSELALWAYS,
                controlPlace(), &window, 1);
    tree.Initialize();
    tree.Scan("C:\\Fav", "Favorites");
    pump();
  }
  // Lists direct children only, in the order shown. A null first child ends the loop at once, so a
  // leaf or a branch not yet read gives an empty list.
  std::vector<std::string> below(HTREEITEM parent) {
    std::vector<std::string> texts;
    for (HTREEITEM item = tree.GetChildItem(parent); item; item = tree.GetNextSiblingItem(item))
      texts.emplace_back(tree.GetItemText(item));
    return texts;
  }
  HTREEITEM find(const char* path) { return tree.FindItemForDirectory(path); }
  CString pathOf(HTREEITEM item) {
    CString path;
    tree.GetPathFromNode(item, path);
    return path;
  }
  HTREEITEM root() { return tree.GetRootItem(); }

  using Texts = std::vector<std::string>;
  // Declared before the tree, so it is built first and destroyed last: it is the tree's parent.
  FolderWindow window;
  FavoritesTree tree;
};

TEST_F(DirectoryTree, ReadsAFolderOnceWhenItIsOpened) {
  EXPECT_STREQ(tree.GetItemText(root()), "Favorites");
  EXPECT_EQ(below(root()), (Texts{"Art", "Music", "news", "Sport"}));
  // Neither the case nor a backslash at the end matters when looking up a path.
  const HTREEITEM news = find("c:\\fav\\NEWS\\");
  EXPECT_TRUE(tree.ItemHasChildren(news));
  EXPECT_FALSE(tree.ItemHasChildren(find("C:\\Fav\\Music"))) << "nothing in it would show";

  tree.Expand(news, TVE_EXPAND);
  const HTREEITEM papers = find("C:\\Fav\\news\\Papers");
  ASSERT_TRUE(papers);
  EXPECT_STREQ(pathOf(papers), "C:\\Fav\\news\\Papers");
  EXPECT_GE(window.told(TVN_ITEMEXPANDING), 1) << "the window hears of it too";
  tree.SelectItem(papers);
  savePicture(window, "directory-tree");

  // Made after news was read. Closing and opening again keeps the same items, so Later stays out
  // and the handle of Papers remains valid.
  CreateDirectory("C:\\Fav\\news\\Later", nullptr);
  tree.Expand(news, TVE_COLLAPSE);
  tree.Expand(news, TVE_EXPAND);
  EXPECT_EQ(find("C:\\Fav\\news\\Papers"), papers);
  EXPECT_EQ(below(news), Texts{"Papers"});
}

TEST_F(DirectoryTree, FindsOnlyWhatShows) {
  EXPECT_EQ(find("C:\\FAV"), root());
  // C:\Favorites merely begins with the same letters as the root. Channels is hidden by the
  // filter, and Papers is on the disk but has no item because news was not opened.
  for (const char* path : {"C:\\", "C:\\Favorites", "C:\\Fav\\Missing", "C:\\Fav\\Channels",
                           "C:\\Fav\\news\\Papers", "", "D:\\Fav\\news"})
    EXPECT_FALSE(find(path)) << path;
  tree.SelectItem(nullptr);
  EXPECT_STREQ(tree.GetSelectedPath(), "");
}

TEST_F(DirectoryTree, ShowsNewFolders) {
  CreateDirectory("C:\\Fav\\Games", nullptr);
  // The folder must be on the disk before it is added. The item takes its spelling from there,
  // Games, and not from the name passed in.
  const HTREEITEM games = tree.AddNewFolder(root(), "games");
  EXPECT_EQ(below(root()), (Texts{"Art", "Games", "Music", "news", "Sport"}));
  EXPECT_STREQ(pathOf(games), "C:\\Fav\\Games");
  EXPECT_EQ(tree.AddNewFolder(root(), "Games"), games) << "it is there already";

  // Below folders that are closed, one without any before and one that was never open.
  for (const char* parent : {"C:\\Fav\\Games", "C:\\Fav\\news"}) {
    CreateDirectory(CString(parent) + "\\New", nullptr);
    const HTREEITEM added = tree.AddNewFolder(find(parent), "New");
    ASSERT_TRUE(added) << parent;
    tree.SelectItem(added);
    EXPECT_STREQ(tree.GetSelectedPath(), CString(parent) + "\\New");
  }
  // Papers was never read before, but adding New to the unopened folder brought it in too, without
  // a second New.
  EXPECT_EQ(below(find("C:\\Fav\\news")), (Texts{"New", "Papers"}));

  // Refused in turn: no such folder, a file, a filtered name, a wildcard, the two dot entries, a
  // path of two parts, and no name.
  for (const char* name : {"Missing", "home.url", "Channels", "*", ".", "..", "news\\Papers", ""})
    EXPECT_FALSE(tree.AddNewFolder(root(), name)) << name;
  EXPECT_FALSE(tree.AddNewFolder(nullptr, "Art"));
  EXPECT_EQ(tree.GetChildItem(root()), find("C:\\Fav\\Art"));
}

TEST_F(DirectoryTree, PathsFollowNewNames) {
  const HTREEITEM news = find("C:\\Fav\\news");
  tree.Expand(news, TVE_EXPAND);
  const HTREEITEM papers = tree.GetChildItem(news);
  EXPECT_FALSE(tree.IsEditingName());
  const auto rename = [&](const char* name) {
    // A failed assertion leaves only this lambda, not the test.
    CEdit* const edit = tree.EditLabel(news);
    ASSERT_TRUE(edit);
    EXPECT_TRUE(tree.IsEditingName());
    edit->SetWindowText(name);
    // FALSE means that the edit is kept, not cancelled, so the parent window is asked whether it
    // takes the name.
    tree.SendMessage(TVM_ENDEDITLABELNOW, FALSE);
    EXPECT_FALSE(tree.IsEditingName());
  };
  // A tree control needs the focus before it can edit a label.
  tree.SetFocus();
  rename("Zeitung");
  // Only the label of the parent changed, yet the path of the child follows it without another
  // scan.
  EXPECT_STREQ(pathOf(papers), "C:\\Fav\\Zeitung\\Papers");
  EXPECT_EQ(below(root()), (Texts{"Art", "Music", "Zeitung", "Sport"})) << "it keeps its place";
  // The window now answers the end of an edit with FALSE, so the label stays Zeitung and the old
  // path still finds the item.
  window.takesNames = false;
  rename("Refused");
  EXPECT_EQ(find("C:\\Fav\\Zeitung\\Papers"), papers);
}

TEST_F(DirectoryTree, StandsAtADriveOrAtNothing) {
  tree.Scan("C:\\", "Disk");
  const HTREEITEM favorites = find("C:\\Fav");
  ASSERT_TRUE(favorites);
  // The root's path already ends with a backslash here, so joining must not add a second one.
  EXPECT_STREQ(pathOf(favorites), "C:\\Fav");
  EXPECT_STREQ(pathOf(root()), "C:\\");
  tree.Scan("C:\\Missing", "Nothing");
  // A new scan drops the earlier items; for a missing folder just the root is left.
  EXPECT_EQ(tree.GetCount(), 1u);
}

}  // namespace
