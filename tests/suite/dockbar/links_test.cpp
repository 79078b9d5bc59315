// The toolbar's links: their records, their storage, and what others add.
#include <sys/resource.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "platform/kernel/files/host_file.h"
#include "suite/interfaces/converter.h"
#include "tests/suite/dockbar/toolbar.h"
#include "tests/support/other_program.h"
#include "tests/support/patience.h"

using testing::ElementsAre;

namespace {

// Checks the toolbar's links as objects, as text records and as stored registry values, and what
// happens when updates, shortcuts or a crash meet them. Most tests put values into the registry or
// save a tree, load it into a CABarLinkFolder and compare the names in order. The registry
// outlives a process, which lets one test kill a second program in the middle of saving and then
// read what it left. The last test leaves the toolbar aside and packs and unpacks entries of the
// item store.
CString numbered(const char* name, int number) {
  CString text;
  text.Format("%s%d", name, number);
  return text;
}

// This program has as many files open as it may have.
class NoMoreFiles {
 public:
  NoMoreFiles() {
    ::getrlimit(RLIMIT_NOFILE, &before_);
    // Only the soft limit drops to 0; the hard one stays, because a process without special rights
    // may raise its soft limit again only up to that. Files already open stay open.
    const rlimit none{0, before_.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoMoreFiles() { ::setrlimit(RLIMIT_NOFILE, &before_); }
  NoMoreFiles(const NoMoreFiles&) = delete;
  NoMoreFiles& operator=(const NoMoreFiles&) = delete;

 private:
  rlimit before_{};
};

}  // namespace

TEST_F(Toolbar, KeepsWhatItsLinksAreCalledAndOpen) {
  struct Case {
    int kind;
    // Fields of a record are separated by commas, so commas and percent signs must survive the way
    // there and back. Only the address differs after loading: its comma comes back as %2C, while
    // the %41 and %2C it already had stay as they are.
    const char *name, *command, *loadedCommand;
  };
  const Case cases[] = {
      {CABarLink::kindFile, "Notes", "C:\\Programs\\notes.txt", "C:\\Programs\\notes.txt"},
      {CABarLink::kindFile, "News, daily", "rundll32 shell32.dll,Control_RunDLL",
       "rundll32 shell32.dll,Control_RunDLL"},
      {CABarLink::kindFile, "50%2C%252C", "C:\\a%2Cb%25.txt", "C:\\a%2Cb%25.txt"},
      {CABarLink::kindUrl, "Site", "http://x.test/a,b?c=%41%2C", "http://x.test/a%2Cb?c=%41%2C"},
      {CABarLink::kindFolder, "Empty", "", ""},
  };
  for (const Case& each : cases) {
    const auto link = CABarLink::Make(each.kind);
    // The icon file has a comma too and the index is negative, so each kind is tried with both.
    link->Set(each.name, each.command, "C:\\a,b.ico", -3);
    const auto loaded = CABarLink::FromRecord(link->GetRecord());
    ASSERT_TRUE(loaded) << link->GetRecord().GetString();
    EXPECT_EQ(loaded->GetKindCode(), each.kind);
    EXPECT_EQ(loaded->GetName(), each.name);
    EXPECT_EQ(loaded->GetCommand(), each.loadedCommand);
    EXPECT_EQ(loaded->GetIconFile(), "C:\\a,b.ico");
    EXPECT_EQ(loaded->GetIconIndex(), -3);
  }
  // Without an icon file in the record, the program in the command serves as one, without its
  // quotes and arguments.
  EXPECT_EQ(CABarLink::FromRecord("1,Notes,\"C:\\Programs\\notes.txt\" -x,,0")->GetIconFile(),
            "C:\\Programs\\notes.txt");
  // Refused are an empty record, two with too few fields, a file link without a command, an
  // unknown kind, and a shortcut that does not exist. A folder may have an empty command, as the
  // cases above show.
  for (const char* record : {"", "1,a,b", "1,a,b,c", "1,Name,,,0", "7,a,b,c,0", "no such.lnk"})
    EXPECT_FALSE(CABarLink::FromRecord(record)) << record;
}

// Browsers have options that start other programs, and a shortcut may come from anybody.
TEST_F(Toolbar, GivesBrowsersAddressesOnly) {
  const CString browser = makeFile("C:\\Programs\\browse.exe");
  const std::string host = platform::hostPath(browser.GetString()), told = host + ".told";
  // The browser is a shell script that writes its arguments as one line. It writes to another name
  // and renames the file when it is complete, so whoever waits for the final name never reads half
  // a line.
  std::ofstream(host) << "#!/bin/sh\nprintf '%s\\n' \"$*\" >'" + told + ".new'\nmv '" + told +
                             ".new' '" + told + "'\n";
  ASSERT_EQ(::chmod(host.c_str(), 0755), 0);
  storeValue("SOFTWARE\\Classes\\http\\shell\\open\\command", "", browser + " %1");
  for (const auto& [address, expected] :
       {std::pair("http://x.test/a b", "http://x.test/a%20b"), std::pair("x.test", "x.test"),
        std::pair("--gpu-launcher=sh", "http://--gpu-launcher=sh"),
        std::pair("/o:mailbox", "http:///o:mailbox")}) {
    ASSERT_TRUE(WritePrivateProfileString("InternetShortcut", "URL", address, "C:\\Site.url"));
    const auto link = CABarLink::FromFile("C:\\Site.url");
    ASSERT_TRUE(link);
    CWnd owner;
    EXPECT_TRUE(link->Open(&owner));
    // The browser runs as a process of its own, so its file may appear only after Open has
    // returned.
    EXPECT_TRUE(platform::test::pumpUntil([&] { return std::filesystem::exists(told); }));
    EXPECT_EQ(platform::readHostFile(told).value_or(""), std::string(expected) + "\n");
    // If the file stayed, the next turn would stop waiting at once and read the address of this
    // one.
    std::filesystem::remove(told);
  }
}

// Never ends by itself.
TEST_F(Toolbar, DISABLED_SavesOneTreeAfterTheOther) {
  // Runs only when asked for by name, as the crash test below does in a second process. The trees
  // have the same shape, 5 folders and 15 files, and differ only in the names, so a mixture of
  // both can be recognized.
  CABarLinkFolder trees[2];
  for (CABarLinkFolder& tree : trees) {
    for (int i = 0; i < 20; ++i) {
      auto link = CABarLink::Make(i < 5 ? CABarLink::kindFolder : CABarLink::kindFile);
      link->Set(&tree == trees ? "old" : "new", "C:\\Programs\\notes.txt", "", 0);
      tree.Add(std::move(link));
    }
  }
  for (int i = 0;; ++i) saveLinks(trees[i % 2]);
}

TEST_F(Toolbar, HasOldOrNewLinksAfterACrash) {
  for (int i = 0; i < 5; ++i) {
    OtherProgram toolbar("Toolbar.DISABLED_SavesOneTreeAfterTheOther");
    const DWORD start = GetTickCount();
    // Files are numbered apart from folders, so the 15 files of a tree are Link0 to Link14 and
    // this is the last of them. The limit on the wait keeps a program that fails to start from
    // holding up the test.
    while (storedText(toolBarKey, "Link14").IsEmpty() && GetTickCount() - start < patience)
      Sleep(1);
    // Waits 0, 7, 14, 21 and 28 milliseconds, so that the kill meets the saving at different
    // points.
    Sleep(static_cast<DWORD>(7 * i));
    toolbar.kill();
    CABarLinkFolder root;
    loadLinks(root, FALSE);
    // All 20 links must be there and have the name of the first one: either tree will do, but not
    // parts of both.
    ASSERT_EQ(root.Count(), 20);
    for (int link = 1; link < root.Count(); ++link)
      EXPECT_EQ(root.GetLink(link)->GetName(), root.GetLink(0)->GetName()) << link;
  }
}

// Whoever can't read the stored links now must not write the few that he has in their place.
TEST_F(Toolbar, KeepsLinksThatCouldNotBeReadAtItsStart) {
  for (int i = 0; i < 3; ++i) storeValue(toolBarKey, numbered("Link", i), "1,Notes,C:\\a.txt,,0");
  CABarStatus status;
  CABarWndRoot toolbar(status, "C:\\Programs\\");
  ASSERT_TRUE(toolbar.Create());
  {
    // The limit holds only within this block. It has to be lifted before AddButton, which must
    // read the stored links and write them again.
    const NoMoreFiles nothingOpens;
    EXPECT_EQ(toolbar.LoadTree(FALSE), 0);
  }
  toolbar.AddButton(CABarLink::FromRecord("1,New,C:\\Programs\\plan.txt,,0"), -1);
  CABarLinkFolder stored;
  loadLinks(stored, FALSE);
  // The bar knew of no links when "New" was added, yet the three stored ones are still there
  // behind it.
  EXPECT_EQ(namesIn(stored), "New Notes Notes Notes");
  toolbar.DestroyWindow();
}

TEST_F(Toolbar, KeepsItsLinksInOrder) {
  CABarLinkFolder root;
  for (const char* name : {"a", "b", "c"}) {
    auto link = CABarLink::Make(CABarLink::kindFile);
    link->Set(name, "C:\\Programs\\notes.txt", "", 0);
    root.Add(std::move(link));
  }
  for (const char* name : {"Work", "Home"}) {
    auto folder = CABarLink::Make(CABarLink::kindFolder);
    folder->Set(name, "", "", 0);
    // Add puts folders before the other links, so the number of folders is also the position of
    // the first file. That is "a" both times: position 0 for "Work", then 1 for "Home". The folder
    // gets a copy because root keeps its own link.
    static_cast<CABarLinkFolder&>(*folder).Add(root.GetLink(root.CountFolders())->Copy());
    root.Add(std::move(folder));
  }
  root.Move(2, 4);  // "a" to the end
  ASSERT_TRUE(saveLinks(root));
  CABarLinkFolder loaded;
  // The count includes what is inside folders: 5 at the top and 1 in each of the two folders.
  EXPECT_EQ(loadLinks(loaded, FALSE), 7);
  EXPECT_EQ(namesIn(loaded), "[Work] [Home] b c a");
  EXPECT_EQ(namesIn(static_cast<CABarLinkFolder&>(*loaded.GetLink(1))), "a");

  loaded.Remove(0);
  ASSERT_TRUE(saveLinks(loaded));
  CRegistry key;
  // With "Work" gone, "Home" is stored as Folder0. A Folder1 left behind would bring back a folder
  // at the next loading.
  EXPECT_FALSE(basekit::openKey(key, HKEY_LOCAL_MACHINE, CString(toolBarKey) + "\\Folder1"));
}

TEST_F(Toolbar, NeverDropsALinkForWantOfRoom) {
  for (int i = 0; i < 34; ++i)
    storeValue(toolBarKey, numbered("Link", i), "1,Notes,C:\\Programs\\notes.txt,,0");
  CABarLinkFolder root;
  loadLinks(root, FALSE);
  // A folder takes 32 links. The two that found no place must stay in the registry, which the
  // check of Link33 shows.
  EXPECT_EQ(root.Count(), 32);
  EXPECT_FALSE(root.HasRoom(*root.GetLink(0)));
  EXPECT_EQ(root.Add(root.GetLink(0)->Copy()), -1);
  EXPECT_NE(storedText(toolBarKey, "Link33"), "");

  // What an update brings waits until there is room.
  storeValue(toolBarUpdateKey, "Plan", ",1,C:\\Programs\\plan.txt,,0");
  storeValue(toolBarUpdateKey, "Ideas", ",1,C:\\Programs\\plan.txt,,0");
  // TRUE reads the waiting entries under the update key instead of the bar's own links. The result
  // is how many were added, so a full bar gives 0 and the entries stay for a later call.
  EXPECT_EQ(loadLinks(root, TRUE), 0);
  root.Remove(0);
  EXPECT_EQ(loadLinks(root, TRUE), 1);
  // Each removal makes room for one entry, which goes to the last place, 31. "Ideas" comes before
  // "Plan" although it was stored after it.
  EXPECT_EQ(root.GetLink(31)->GetName(), "Ideas");
  root.Remove(0);
  EXPECT_EQ(loadLinks(root, TRUE), 1);
  EXPECT_EQ(root.GetLink(31)->GetName(), "Plan");
}

TEST_F(Toolbar, KeepsWhatStandsBehindAMissingLink) {
  storeValue(toolBarKey, "Link0", "1,Notes,C:\\Programs\\notes.txt,,0");
  // Link1 and Link2 are missing, and loading must not stop at the gap.
  storeValue(toolBarKey, "Link3", "1,Plan,C:\\Programs\\plan.txt,,0");
  CABarLinkFolder root;
  EXPECT_EQ(loadLinks(root, FALSE), 2);
  EXPECT_EQ(namesIn(root), "Notes Plan");
}

TEST_F(Toolbar, TakesOverWhatAnUpdateBrings) {
  storeValue(basekit::versionKey, "InstallDir", "C:\\Programs");
  storeValue(toolBarKey, "Link0", "1,Mine,C:\\Programs\\notes.txt,,0");
  storeValue(CString(toolBarKey) + "\\Folder0", "", "0,News,News,,0");
  CString folder;
  GetModulePath(folder);
  QvaPathAppend(folder, "update-test");
  CreateDirectoryPath(folder + "\\Toolbar");
  {
    CStringArray lines;
    // After the name come the folder, empty for the top level, then kind, command, icon file and
    // index. "Second" leaves out the last two and still counts; "Damaged" has nothing after the
    // folder and gives no link.
    for (const char* line :
         {"[Update]", "First=,1,{INSTALL_DIR}\\plan.txt,,0", "Second=,2,http://news.test/",
          "Daily=News,2,http://daily.test/,,0", "Damaged=,", "[TOD]", "Tip1=Drag files here"})
      lines.Add(line);
    rewriteTextFile(folder + "\\ToolBar.up", lines);
  }
  // This shortcut opens what "Mine" already opens, so it adds no link, but its file is removed all
  // the same. The next one has an argument and comes in as "Plan".
  ASSERT_EQ(CreateLink("C:\\Programs\\notes.txt", folder + "\\Toolbar\\Old.lnk", "", "", "", 0), 0);
  ASSERT_EQ(CreateLink("C:\\Programs\\plan.txt", folder + "\\Toolbar\\Plan.lnk", "", "-w", "", 0),
            0);
  // The file holds a single letter and is no shortcut. It must be reported and left in place.
  makeFile(folder + "\\Toolbar\\Damaged.lnk");
  ProcessUpdateFile(folder);
  CStringArray unreadable;
  ImportToolbarShortcuts(folder, unreadable);
  EXPECT_FALSE(FileExists(folder + "\\ToolBar.up"));
  EXPECT_FALSE(FileExists(folder + "\\Toolbar\\Old.lnk"));
  EXPECT_TRUE(FileExists(folder + "\\Toolbar\\Damaged.lnk"));
  ASSERT_EQ(unreadable.GetSize(), 1);
  EXPECT_EQ(unreadable[0], folder + "\\Toolbar\\Damaged.lnk");
  DeleteFile(unreadable[0]);
  char tip[64] = "";
  GetPrivateProfileString("TOD", "Tip1", "", tip, sizeof tip, folder + "\\ToolBar.tod");
  EXPECT_STREQ(tip, "Drag files here");

  CABarLinkFolder root;
  loadLinks(root, FALSE);
  // The shortcut's link stands before those from the update file, although that file was processed
  // first.
  EXPECT_EQ(namesIn(root), "[News] Mine Plan First Second");
  EXPECT_EQ(namesIn(static_cast<CABarLinkFolder&>(*root.GetLink(0))), "Daily");
  EXPECT_EQ(root.GetLink(2)->GetCommand(), "C:\\Programs\\plan.txt -w");
  EXPECT_EQ(root.GetLink(3)->GetCommand(), "C:\\Programs\\plan.txt");

  // The same again, and one for the running bar.
  storeValue(toolBarUpdateKey, "first", ",1,C:\\Programs\\plan.txt,,0");
  storeValue(toolBarUpdateKey, "Weekly", "News,2,http://weekly.test/");
  // "first" differs from the link already there only in case and is not added again, so only
  // "Weekly" counts. The update key goes away once nothing in it is waiting.
  EXPECT_EQ(loadLinks(root, TRUE), 1);
  EXPECT_EQ(namesIn(static_cast<CABarLinkFolder&>(*root.GetLink(0))), "Daily Weekly");
  CRegistry key;
  EXPECT_FALSE(basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarUpdateKey));
  DeleteFile(folder + "\\ToolBar.tod");
}

TEST(ItemStore, PacksEntriesWithAnyText) {
  const HINSTANCE library = LoadLibrary("itemstore.dll");
  ASSERT_TRUE(library);
  reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
  CComPtr<IItemStore> store;
  ASSERT_EQ(CoCreateInstance(CLSID_ItemStore, CLSCTX_INPROC_SERVER, &store), S_OK);
  const std::string longText(5000, 'x');
  store->SetField(bookmarkTitle, "Café, \"daily\"");
  store->SetField(bookmarkUrl, longText.c_str());
  ConverterEntry* entry = nullptr;
  ASSERT_EQ(store->Save(&entry), S_OK);
  // Emptying the store shows that the entry holds its own copy of the fields. The entry belongs to
  // the caller, who frees it after Load.
  store->Clear();
  char text[260];
  DWORD size = sizeof text;
  EXPECT_NE(store->GetField(bookmarkTitle, text, &size), S_OK);
  ASSERT_EQ(store->Load(entry), S_OK);
  ::operator delete(entry);
  // GetField writes a length into size, so size is set back to the buffer's length before each
  // call.
  EXPECT_EQ(store->GetField(bookmarkTitle, text, &(size = sizeof text)), S_OK);
  EXPECT_STREQ(text, "Café, \"daily\"");
  // The address does not fit: the call fails, but the buffer gets the first 259 characters and a
  // closing null, and size tells the room needed, 5000 characters and the null.
  EXPECT_NE(store->GetField(bookmarkUrl, text, &(size = sizeof text)), S_OK);
  EXPECT_EQ(std::string(text), longText.substr(0, sizeof text - 1));
  EXPECT_EQ(size, 5001u);
  CComPtr<IItemStoreFields> fields;
  store->QueryInterface(IItemStoreFields::interfaceId, reinterpret_cast<void**>(&fields));
  std::vector<int> indexes;
  // Unlike GetField, Next still returns S_OK for the address that is too long for the buffer. The
  // address comes first although the title was set first.
  for (int index; fields->Next(&index, text, &(size = sizeof text)) == S_OK;)
    indexes.push_back(index);
  EXPECT_THAT(indexes, ElementsAre(bookmarkUrl, bookmarkTitle));
}
