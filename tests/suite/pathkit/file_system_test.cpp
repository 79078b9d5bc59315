#include "suite/pathkit/file_system.h"

#include <unistd.h>

#include <filesystem>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"

namespace {

// Favorites with two pages, one of them in a folder.
class Trees : public testing::Test {
 protected:
  Trees() {
    CreateDirectoryPath("C:\\Fav\\News\\Empty");
    RewriteFile("C:\\Fav\\home.url", "12345");
    RewriteFile("C:\\Fav\\News\\paper.url", "123");
  }
  BOOL remove(const char* folder, BOOL itself) {
    return CFileSystem::DelTree(folder, files, folders, bytes, itself);
  }
  BOOL copy(const char* source, const char* target, CFileSystem::CopyProc onFolder = nullptr,
            CFileSystem::CopyProc onFile = nullptr) {
    return CFileSystem::CopyDirectory(source, target, files, folders, onFolder, onFile);
  }
  // A link in a folder of Favorites; the target is a place of the host.
  static void link(const std::string& target, const std::string& name) {
    ASSERT_EQ(::symlink(target.c_str(), (platform::hostPath("C:\\Fav\\News") + name).c_str()), 0);
  }
  DWORD files = 7, folders = 7, bytes = 7;
};

TEST_F(Trees, AreDeletedAndCounted) {
  EXPECT_TRUE(remove("C:\\Fav\\", FALSE));
  EXPECT_EQ(files, 2u);
  EXPECT_EQ(folders, 2u);
  EXPECT_EQ(bytes, 8u);
  EXPECT_TRUE(PathExists("C:\\Fav"));
  EXPECT_TRUE(remove("C:\\Fav", TRUE));
  EXPECT_FALSE(PathExists("C:\\Fav"));
  EXPECT_TRUE(remove("C:\\Fav", TRUE)) << "nothing is left";
}

TEST_F(Trees, ThatCantGoAreReported) {
  SetFileAttributes("C:\\Fav\\News\\paper.url", FILE_ATTRIBUTE_READONLY);
  EXPECT_FALSE(remove("C:\\Fav", TRUE));
  EXPECT_TRUE(FileExists("C:\\Fav\\News\\paper.url"));
  EXPECT_FALSE(FileExists("C:\\Fav\\home.url")) << "the rest goes all the same";
  EXPECT_EQ(files, 1u);
}

TEST_F(Trees, AreNeverAWholeDriveOrAnUnclearPlace) {
  SetCurrentDirectory("C:\\");
  for (const char* const path : {"", "Fav", ".", "C:", "C:Fav", "C:\\", "C:\\Fav\\..", "C:/",
                                 "\\Fav", "\\\\server\\share"}) {
    EXPECT_FALSE(remove(path, TRUE)) << path;
    EXPECT_EQ(files + folders + bytes, 0u) << path;
  }
  EXPECT_FALSE(remove("C:\\Fav\\home.url", TRUE)) << "no folder";
  EXPECT_TRUE(FileExists("C:\\Fav\\News\\paper.url"));
  EXPECT_TRUE(FileExists("C:\\Fav\\home.url"));
}

TEST_F(Trees, EndAtLinks) {
  // One leads to another folder of the drive, one off the drive, one nowhere, one to a file.
  CreateDirectoryPath("C:\\Letters");
  RewriteFile("C:\\Letters\\dear.txt", "Dear Ann");
  const std::filesystem::path outside = std::filesystem::path(::getenv("HOME")) / "../outside";
  std::filesystem::create_directories(outside / "deep");
  link(platform::hostPath("C:\\Letters"), "/letters");
  link(std::filesystem::canonical(outside), "/outside");
  link("/nowhere", "/broken");
  link(platform::hostPath("C:\\Letters\\dear.txt"), "/dear.txt");

  EXPECT_TRUE(copy("C:\\Fav", "C:\\Copy"));
  EXPECT_EQ(files, 2u);
  EXPECT_FALSE(PathExists("C:\\Copy\\News\\letters"));
  EXPECT_FALSE(FileExists("C:\\Copy\\News\\dear.txt"));

  EXPECT_TRUE(remove("C:\\Fav\\News\\letters", TRUE)) << "a link itself";
  link(platform::hostPath("C:\\Letters"), "/letters");
  EXPECT_FALSE(remove("C:\\Fav\\News\\letters", FALSE));
  EXPECT_TRUE(remove("C:\\Fav", TRUE));
  EXPECT_FALSE(PathExists("C:\\Fav"));
  EXPECT_TRUE(FileExists("C:\\Letters\\dear.txt"));
  EXPECT_TRUE(std::filesystem::exists(outside / "deep"));
}

TEST_F(Trees, AreCopiedWithoutReplacingFiles) {
  CreateDirectoryPath("C:\\New");
  RewriteFile("C:\\New\\home.url", "mine");
  EXPECT_TRUE(copy("C:\\Fav", "C:\\New"));
  EXPECT_EQ(files, 1u);
  EXPECT_EQ(folders, 2u);
  EXPECT_STREQ(readFileContent("C:\\New\\home.url"), "mine");
  EXPECT_STREQ(readFileContent("C:\\New\\News\\paper.url"), "123");
  EXPECT_TRUE(PathExists("C:\\New\\News\\Empty"));
  EXPECT_TRUE(copy("C:\\Fav", "C:\\Deep\\er\\place")) << "missing folders are made";
}

TEST_F(Trees, AreCopiedInParts) {
  const auto refuse = [](const char* source, const char* target) -> BOOL {
    EXPECT_STREQ(source, "C:\\Fav\\News");
    EXPECT_STREQ(target, "C:\\New\\News");
    return FALSE;
  };
  EXPECT_TRUE(copy("C:\\Fav", "C:\\New", refuse));
  EXPECT_EQ(files, 1u);
  EXPECT_FALSE(PathExists("C:\\New\\News"));
  EXPECT_TRUE(copy("C:\\Fav", "C:\\New", nullptr, [](const char* source, const char*) -> BOOL {
    return CString(source).Find("paper") < 0;
  }));
  EXPECT_EQ(files + folders, 2u) << "both folders, and home.url was there already";
  EXPECT_FALSE(FileExists("C:\\New\\News\\paper.url"));
}

TEST_F(Trees, ReportWhatCouldNotBeCopied) {
  EXPECT_FALSE(copy("C:\\Missing", "C:\\New"));
  EXPECT_FALSE(PathExists("C:\\New"));
  EXPECT_FALSE(copy("C:\\Fav", "C:\\FAV\\News\\Copy")) << "would never end";
  CreateDirectoryPath("C:\\New");
  RewriteFile("C:\\New\\News", "a file where a folder must go");
  EXPECT_FALSE(copy("C:\\Fav", "C:\\New"));
  EXPECT_TRUE(FileExists("C:\\New\\home.url"));
}

TEST(FileNames, AreCleaned) {
  constexpr struct {
    const char* name;
    const char* clean;
  } cases[] = {{"News & \"Views\": 1/2", "News  Views 12"},
               {"a*b,c<d=e>f?g\\h{i|j}k\tl", "abcdefghijkl"},
               {"café.txt", "café.txt"},
               {". .", ""},
               {"?.?", ""},
               {"", ""}};
  for (const auto& [name, clean] : cases) {
    char buffer[MAX_PATH];
    EXPECT_STREQ(
        CFileSystem::RemoveInvalidFileNameCharacters(lstrcpyn(buffer, name, sizeof buffer)), clean);
    EXPECT_EQ(CFileSystem::IsValidFileName(name), *name && std::strcmp(name, clean) == 0) << name;
  }
}

}  // namespace
