/*
 * Saves shell links to files, loads them again and repairs them after their target has moved. The
 * first tests work through the COM interfaces, where what is set on the link is written when its
 * file side saves. The later ones call writeLink and readLink on plain bytes, which lets them
 * build or damage a file directly.
 */
#include "platform/shell/links.h"

#include "platform/shell/link_file.h"
#include "tests/platform/shell/support.h"

namespace {

// Two interfaces of one object: what is set through link is what file saves, and what file loads
// can be read through link.
struct LinkPair {
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> file;
  LinkPair() {
    EXPECT_EQ(link.CoCreateInstance(CLSID_ShellLink), S_OK);
    EXPECT_EQ(link.QueryInterface(&file), S_OK);
  }
};

// A call that fills in nothing gives an empty string, as the buffer starts with a zero.
std::string pathOf(IShellLink* link) {
  char path[MAX_PATH] = "";
  link->GetPath(path, sizeof path, nullptr, 0);
  return path;
}

TEST(Links, AreKeptInFiles) {
  writeFile("C:\\tool.exe", "x");
  LinkPair made;
  made.link->SetPath("C:\\tool.exe");
  made.link->SetArguments("/a \"b c\"");
  made.link->SetIconLocation("C:\\icons.dll", 3);
  made.link->SetDescription("Café");
  ASSERT_EQ(made.file->Save(CComBSTR("C:\\Tool.lnk"), TRUE), S_OK);

  LinkPair read;
  // Loaded under another spelling of the name, as case does not matter on the drive.
  ASSERT_EQ(read.file->Load(CComBSTR("C:\\tool.LNK"), 0), S_OK);
  char text[MAX_PATH] = "";
  int index = 0;
  EXPECT_EQ(pathOf(read.link), "C:\\tool.exe");
  read.link->GetArguments(text, sizeof text);
  EXPECT_STREQ(text, "/a \"b c\"");
  read.link->GetIconLocation(text, sizeof text, &index);
  EXPECT_STREQ(text, "C:\\icons.dll");
  EXPECT_EQ(index, 3);
  read.link->GetDescription(text, sizeof text);
  EXPECT_STREQ(text, "Café");
}

TEST(Links, FindATargetThatMovedWithThem) {
  writeFile("C:\\tool.exe", "x");
  LinkPair made;
  made.link->SetPath("C:\\tool.exe");
  CreateDirectory("C:\\New", nullptr);
  ASSERT_EQ(made.file->Save(CComBSTR("C:\\New\\Tool.lnk"), TRUE), S_OK);
  MoveFile("C:\\tool.exe", "C:\\New\\tool.exe");
  // The stored path leads nowhere now, so the target is looked for beside the link's own file, and
  // the new path is taken over into the link.
  EXPECT_EQ(made.link->Resolve(nullptr, SLR_NO_UI), S_OK);
  EXPECT_EQ(pathOf(made.link), "C:\\New\\tool.exe");
  DeleteFile("C:\\New\\tool.exe");
  EXPECT_LT(made.link->Resolve(nullptr, SLR_NO_UI), 0);
}

// The drive, a folder and the file.
TEST(Links, OfOlderProgramsNameTheirTargetItemByItem) {
  const auto item = [](char kind, const std::string& content) {
    // The first two bytes give the item's length, low byte first, and count themselves, the kind
    // and the closing zero: "C:\" has 3 letters and makes 7. The cast suits short items like
    // these.
    return std::string{static_cast<char>(content.size() + 4), '\0', kind} + content + '\0';
  };
  // Takes up the 11 bytes between the kind and the name in items for folders and files.
  const std::string dateAndSize(11, 'x');
  const std::string items = item(0x2F, "C:\\") + item(0x31, dateAndSize + "TOOLS") +
                            item(0x32, dateAndSize + "TOOL.EXE") + std::string(2, '\0');
  constexpr std::size_t partsOfLink = 20, headerSize = 76;
  std::string link = platform::shell::writeLink({});
  // Bit 0 of this byte says that a list of items follows the header. The list goes in there, led
  // by its own length in two bytes: 7 + 20 + 23 and the 2 closing zeros make 52.
  link[partsOfLink] = 1;
  link.insert(headerSize, std::string{static_cast<char>(items.size()), '\0'} + items);
  EXPECT_EQ(platform::shell::readLink(link)->target, "C:\\TOOLS\\TOOL.EXE");
}

// Cut at any place or with any byte changed, a file from elsewhere is read or refused.
TEST(Links, SurviveDamagedFiles) {
  platform::shell::Link link;
  link.target = "C:\\Program Files\\tool.exe";
  link.arguments = "/x";
  const std::string whole = platform::shell::writeLink(link);
  EXPECT_EQ(platform::shell::readLink(whole)->target, link.target);
  // One byte short of the 76 of the header, so there is nothing to read from.
  EXPECT_FALSE(platform::shell::readLink(whole.substr(0, 75)));
  for (std::size_t i = 0; i < whole.size(); ++i) {
    // The result is of no interest here, as either outcome is allowed. What counts is that reading
    // ends without a crash for each length and each changed byte.
    platform::shell::readLink(whole.substr(0, i));
    // None, the largest signed byte and all bits set: in a length or offset these point to
    // nothing, or far past the end.
    for (const char value : {'\0', '\x7F', '\xFF'}) {
      std::string changed = whole;
      changed[i] = value;
      platform::shell::readLink(changed);
    }
  }
}

}  // namespace
