// Folders, pictures, sizes and help.
#include "platform/messages/messages.h"
#include "platform/shell/shell.h"
#include "platform/windows/manager/test.h"
#include "platform/windows/painting/image_list.h"
#include "platform/windows/painting/surface.h"
#include "tests/platform/shell/support.h"
#include "tests/platform/windows/test_window.h"

namespace {

TEST(Folders, AreFoundByPathAndByPlace) {
  char path[MAX_PATH] = "", listed[MAX_PATH] = "";
  EXPECT_TRUE(SHGetSpecialFolderPath(nullptr, path, CSIDL_STARTUP, FALSE));
  EXPECT_THAT(path, testing::EndsWith("\\Startup"));
  LPITEMIDLIST list = nullptr;
  // The list belongs to the caller, who frees it through the shell's allocator or, as further
  // below, with CoTaskMemFree.
  ASSERT_EQ(SHGetSpecialFolderLocation(nullptr, CSIDL_STARTUP, &list), S_OK);
  EXPECT_TRUE(SHGetPathFromIDList(list, listed));
  EXPECT_STREQ(listed, path);
  IMalloc* allocator = nullptr;
  SHGetMalloc(&allocator);
  allocator->Free(list);
  // The network is a place without a path in the file system, so there is a list to free but no
  // path to be had from it.
  SHGetSpecialFolderLocation(nullptr, CSIDL_NETWORK, &list);
  EXPECT_FALSE(SHGetPathFromIDList(list, listed));
  CoTaskMemFree(list);
}

// Digits past the third are dropped and not rounded: 1340 / 1024 is 1.3086 and gives 1.30, 23506 /
// 1024 is 22.955 and gives 22.9. The unit changes only at 1024, which is why 1023 KB has four
// digits.
TEST(Sizes, AreCutToThreeDigits) {
  constexpr struct {
    LONGLONG bytes;
    const char* text;
  } cases[] = {{0, "0 bytes"},           {1023, "1023 bytes"},          {1340, "1.30 KB"},
               {23506, "22.9 KB"},       {2400016, "2.28 MB"},          {3000000000, "2.79 GB"},
               {1023 * 1024, "1023 KB"}, {LONGLONG{5} << 40, "5.00 TB"}};
  for (const auto& [bytes, text] : cases) {
    WCHAR buffer[20];
    StrFormatByteSizeW(bytes, buffer, 20);
    // The expected texts are plain ASCII, so narrowing each wide character loses nothing.
    EXPECT_EQ(std::string(buffer, buffer + std::char_traits<WCHAR>::length(buffer)), text);
  }
}

TEST(FileInfo, ShowsNameKindAndPicture) {
  writeFile("C:\\Home.lnk", "x");
  writeFile("C:\\notes.txt", "x");
  constexpr struct {
    LPCSTR path, name, type;
  } cases[] = {{"C:\\Home.lnk", "Home", "Shortcut"},
               {"C:\\notes.txt", "notes.txt", "Text Document"},
               {"C:\\Windows", "Windows", "File Folder"}};
  // A link loses its ending in the name shown, while a text file keeps it.
  for (const auto& [path, name, type] : cases) {
    SHFILEINFO info{};
    EXPECT_TRUE(SHGetFileInfo(path, 0, &info, sizeof info, SHGFI_DISPLAYNAME | SHGFI_TYPENAME));
    EXPECT_STREQ(info.szDisplayName, name);
    EXPECT_STREQ(info.szTypeName, type);
  }
  SHFILEINFO folder{}, file{};
  // With SHGFI_USEFILEATTRIBUTES the name and the attributes passed in are enough, so neither
  // "any" nor "any.xyz" has to exist.
  constexpr UINT flags = SHGFI_SYSICONINDEX | SHGFI_SMALLICON | SHGFI_USEFILEATTRIBUTES;
  // With SHGFI_SYSICONINDEX the result is the handle of the image list, and iIcon is a place in
  // it. Both calls must name the same list, or the two indexes could not be compared.
  const DWORD_PTR list =
      SHGetFileInfo("any", FILE_ATTRIBUTE_DIRECTORY, &folder, sizeof folder, flags);
  EXPECT_EQ(SHGetFileInfo("any.xyz", 0, &file, sizeof file, flags), list);
  EXPECT_NE(folder.iIcon, file.iIcon);
  // One picture for the folder and one for the file. The loop above asked for names and kinds
  // alone.
  EXPECT_EQ(ImageList_GetImageCount(HIMAGELIST(list)), 2);
  // Without SHGFI_USEFILEATTRIBUTES the file has to be there.
  EXPECT_FALSE(SHGetFileInfo("C:\\none", 0, &file, sizeof file, SHGFI_DISPLAYNAME));
}

TEST(FileInfo, KindsOfFilesCanBeToldApart) {
  constexpr UINT flags = SHGFI_ICON | SHGFI_SMALLICON | SHGFI_USEFILEATTRIBUTES;
  // Holds the raw pixels, so equal pictures fall together: nine names give eight entries, as
  // "a.xyz" and "a" share the picture for unknown files. "a.JPG" has one of its own despite its
  // capitals.
  std::set<std::string> pictures;
  for (const char* const name :
       {"a.zip", "a.pdf", "a.mp3", "a.JPG", "a.odt", "a.ods", "a.mp4", "a.xyz", "a"}) {
    SHFILEINFO info{};
    SHGetFileInfo(name, FILE_ATTRIBUTE_NORMAL, &info, sizeof info, flags);
    const QImage picture = platform::imageOf(info.hIcon);
    // The length is passed along because pixels may contain zeros, at which a plain C string would
    // end.
    pictures.emplace(reinterpret_cast<const char*>(picture.constBits()), picture.sizeInBytes());
    // SHGFI_ICON hands the icon over to the caller. It goes after its pixels have been copied into
    // the set.
    DestroyIcon(info.hIcon);
  }
  EXPECT_EQ(pictures.size(), 8u) << "only the last two look alike";
}

// Also for installed programs, which don't have the layer's files beside them.
TEST(FileInfo, PicturesOfTheSystemLieInItsFolder) {
  EXPECT_GT(ExtractIconEx("C:\\Windows\\System32\\shell32.dll", -1, nullptr, nullptr, 0), 1u);
}

TEST(Help, ShowsTopicsAndPopups) {
  // A help file has topics headed by a name or number in brackets, with an optional title line
  // before the text. The topic 262145 has no title and is shown as a popup.
  writeFile("C:\\Windows\\Help\\q.hlp",
            "[Contents]\nTitle=Quorvanta\nWelcome.\n[262145]\nType your name here.\n");
  EXPECT_FALSE(WinHelp(nullptr, "none.hlp", HELP_CONTENTS, 0));
  // A popup for a missing topic fails, whereas HELP_CONTEXT with the same number 5 shows the
  // contents further below.
  EXPECT_FALSE(WinHelp(nullptr, "q.hlp", HELP_CONTEXTPOPUP, 5));
  EXPECT_TRUE(WinHelp(nullptr, "q.hlp", HELP_CONTEXTPOPUP, 262145));
  const HWND popup = FindWindow("HelpPopup", nullptr);
  ASSERT_TRUE(popup);
  platform::test::pump();
  savePicture(popup, "help-popup");
  platform::test::click(popup);
  // Messages have to be pumped until the window is gone, as it need not close within the click
  // itself.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !IsWindow(popup); }));

  EXPECT_TRUE(WinHelp(nullptr, "q.hlp", HELP_CONTEXT, 5)) << "instead of a missing topic";
  const HWND topic = FindWindow("HelpTopic", "Quorvanta - Help");
  ASSERT_TRUE(topic);
  platform::test::pump();
  savePicture(topic, "help-topic");
  PostMessage(topic, WM_CLOSE, 0, 0);
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !IsWindow(topic); }));
  // Counts the four calls above, the two that failed included.
  EXPECT_EQ(platform::helpRequests().size(), 4u);
}

TEST(Help, TopicsLeadToOthersInTheSameWindow) {
  writeFile("C:\\Windows\\Help\\q.hlp",
            "[Contents]\nTitle=Quorvanta\nWelcome.\nSee=7\nSee=8\n"
            "[7]\nTitle=Mail\nWrite.\n[8]\nTitle=Web\nRead.\n[9]\nSame=8\n");
  // Topic 9 has no text of its own: Same=8 sends it to the topic titled Web.
  ASSERT_TRUE(WinHelp(nullptr, "q.hlp", HELP_CONTEXT, 9));
  const HWND window = FindWindow("HelpTopic", "Web - Help");
  ASSERT_TRUE(window);
  // Pumps messages before it reads the title, so that a key pressed just before has taken effect.
  const auto title = [&] {
    platform::test::pump();
    char text[100] = "";
    GetWindowText(window, text, sizeof text);
    return std::string(text);
  };
  // Called for its pumping alone, so that the new window has handled its messages before the first
  // key arrives.
  title();
  // Tab goes to the first link and Return follows it. Topic 8 names no other in the file, so its
  // first link is the one to the contents.
  platform::test::pressKey(VK_TAB);
  platform::test::pressKey(VK_RETURN);
  EXPECT_EQ(title(), "Quorvanta - Help") << "every topic leads to the contents";
  // In the contents the first link is See=7, the topic titled Mail.
  platform::test::pressKey(VK_TAB);
  platform::test::pressKey(VK_RETURN);
  EXPECT_EQ(title(), "Mail - Help");
  // The handle found at the start is still the one asked for its title, so this call must reuse
  // the open window.
  EXPECT_TRUE(WinHelp(nullptr, "q.hlp", HELP_CONTEXT, 8));
  EXPECT_EQ(title(), "Web - Help");
  DestroyWindow(window);
}

}  // namespace
