#include "suite/basekit/files/shortcuts.h"

#include "platform/kernel/files/files.h"
#include "platform/shell/link_file.h"
#include "platform/windows/painting/icons.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

TEST(Shortcuts, LeadToTheirTarget) {
  CreateDirectoryPath("C:\\Program Files\\Q");
  writeFile("C:\\Program Files\\Q\\q.exe", "x");
  EXPECT_EQ(CreateLink("C:\\Program Files\\Q\\q.exe", "C:\\Q.lnk", "", "/a b", "C:\\x.ico", 2), 0);
  CShellLink link;
  ASSERT_TRUE(link.Open("C:\\Q.lnk"));
  EXPECT_STREQ(link.GetCommandLineA(), "\"C:\\Program Files\\Q\\q.exe\" /a b");
  int index = 0;
  EXPECT_STREQ(link.GetIcon(&index), "C:\\x.ico");
  EXPECT_EQ(index, 2);
  EXPECT_FALSE(link.Open("C:\\none.lnk"));
  DeleteFile("C:\\Program Files\\Q\\q.exe");
  EXPECT_FALSE(link.Open("C:\\Q.lnk"));
  EXPECT_LT(CreateLink("C:\\x", "C:\\none\\Q.lnk", nullptr, nullptr, nullptr, 0), 0);
}

TEST(Shortcuts, LetProgramsWorkInTheirOwnFolder) {
  constexpr struct {
    LPCSTR target, folder;
  } cases[] = {{"C:\\Windows\\q.exe", "C:\\Windows"}, {"C:\\q.exe", "C:\\"}, {"q.exe", ""}};
  for (const auto& [target, folder] : cases) {
    EXPECT_EQ(CreateLink(target, "C:\\Q.lnk", nullptr, nullptr, nullptr, 0), 0);
    const auto link = platform::shell::readLink(readFile("C:\\Q.lnk"));
    ASSERT_TRUE(link);
    EXPECT_EQ(link->folder, folder) << target;
  }
}

TEST(Shortcuts, ShowTheIconOfTheirTargetsKind) {
  CRegistry registry;
  registry.Connect(HKEY_CLASSES_ROOT);
  registry.CreateKey(".qvt");
  registry.SetValue("", "qvtfile");
  registry.CreateKey("qvtfile\\DefaultIcon");
  registry.SetValue("", "\"C:\\a b\\q.dll\",-5");
  writeFile("C:\\note.qvt", "x");
  CShellLink link;
  int index = 0;
  EXPECT_TRUE(link.Create("C:\\note.qvt", "C:\\note.lnk", nullptr, nullptr, "C:\\Windows", 0));
  EXPECT_TRUE(link.Open("C:\\note.lnk"));
  EXPECT_STREQ(link.GetIcon(&index), "C:\\a b\\q.dll");
  EXPECT_EQ(index, -5);
}

TEST(AssociatedIcons, SayWhereTheyAreFrom) {
  writeFile("C:\\note.zzz", "x");
  CString iconFile;
  int index = 9;
  EXPECT_FALSE(FileGetAssociatedIcon("", iconFile, index, associatedIconLarge));
  EXPECT_EQ(index, 9);
  const HICON icon = FileGetAssociatedIcon("C:\\note.zzz", iconFile, index, associatedIconSmall);
  EXPECT_TRUE(icon);
  EXPECT_STREQ(iconFile, "shell32.dll");
  EXPECT_EQ(index, 0);
  DestroyIcon(icon);
}

}  // namespace
