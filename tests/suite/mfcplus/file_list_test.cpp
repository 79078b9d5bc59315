/*
 * Fills the file list control from C:\Fav and checks which names appear, in what order and how
 * fast. The fixture makes the files and the control, and each test then scans with a pattern and a
 * flag that says whether endings are shown. Rows are read back as text through shown.
 */
#include "suite/mfcplus/file_list.h"

#include "tests/bench/speed.h"
#include "tests/suite/mfcplus/folder_window.h"

namespace {

class FileList : public testing::Test {
 protected:
  FileList() {
    // A folder whose name fits the pattern *.url; the list must leave it out.
    CreateDirectoryPath("C:\\Fav\\Folder.url");
    for (const char* file : {"zoo.url", "Art.URL", "art b.url", "notes.txt"})
      RewriteFile(CString("C:\\Fav\\") + file, "");
    list.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS, controlPlace(),
                &window, 1);
    list.Initialize(CFileListCtrl::showName);
  }
  std::vector<std::string> shown() {
    std::vector<std::string> texts;
    for (int i = 0; i < list.GetItemCount(); ++i) texts.emplace_back(list.GetItemText(i, 0));
    return texts;
  }
  using Texts = std::vector<std::string>;
  FolderWindow window;
  CFileListCtrl list;
};

TEST_F(FileList, ShowsTheFilesOfAFolder) {
  list.Scan("C:\\Fav", "*.url", FALSE);
  EXPECT_EQ(shown(), (Texts{"Art", "art b", "zoo"}));
  EXPECT_STREQ(list.GetCurrentDir(), "C:\\Fav");
  savePicture(window, "file-list");

  RewriteFile("C:\\Fav\\new.url", "");
  // Reads the same folder again with the pattern and flag of the last Scan.
  list.ScanDirectory();
  EXPECT_EQ(shown(), (Texts{"Art", "art b", "new", "zoo"}));
  list.Scan("C:\\Fav", "*.*", TRUE);
  // With endings the order changes: a space sorts before a dot, so "art b.url" now precedes
  // "Art.URL".
  EXPECT_EQ(shown(), (Texts{"art b.url", "Art.URL", "new.url", "notes.txt", "zoo.url"}));
  list.Scan("C:\\Missing", "*.*", TRUE);
  EXPECT_EQ(shown(), Texts{});
}

TEST_F(FileList, ManyShowAtOnce) {
  const int count = speed::tableFile() ? 10'000 : 300;
  for (int i = 0; i < count; ++i)
    RewriteFile(CString("C:\\Fav\\page ") + std::to_string(i).c_str() + ".url", "");
  speed::reportWait("a folder of 10,000 files shown",
                    speed::bestOf(3,
                                  [&] {
                                    list.Scan("C:\\Fav", "*.url", FALSE);
                                    platform::test::pump();
                                  }),
                    speed::atOnce);
  // The fixture's zoo, Art and art b fit the pattern as well.
  EXPECT_EQ(list.GetItemCount(), count + 3);
}

TEST_F(FileList, NeedsNoSidewaysScrolling) {
  // With the fixture's three this makes 43 rows, too many for the height. The vertical bar takes
  // width from the rows, and the column must not become wider than what is left.
  for (int i = 0; i < 40; ++i) {
    CString name;
    name.Format("C:\\Fav\\page %d.url", i);
    RewriteFile(name, "");
  }
  list.Scan("C:\\Fav", "*.url", FALSE);
  platform::test::pump();
  savePicture(window, "long-file-list");
  EXPECT_TRUE(list.GetStyle() & WS_VSCROLL);
  EXPECT_FALSE(list.GetStyle() & WS_HSCROLL);
}

}  // namespace
