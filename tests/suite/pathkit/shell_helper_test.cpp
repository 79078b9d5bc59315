// What the helpers read from the system: its folders, its screen and the program's resources.
#include "suite/pathkit/shell_helper.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"

namespace {

TEST(ShellHelper, KnowsTheFoldersBehindAProfile) {
  const CString own = CShellHelper::GetSystemFavoritesFolder();
  EXPECT_TRUE(PathExists(own)) << own.GetString();
  EXPECT_TRUE(PathExists(CShellHelper::GetSystemCookiesFolder()));
  CRegistry saved;
  saved.Connect(HKEY_LOCAL_MACHINE);
  saved.CreateKey("SOFTWARE\\Quorvanta Network\\5.0\\Browser\\System");
  saved.SetValue("Favorites", "C:\\Saved");
  saved.SetValue("Cookies", "");
  EXPECT_STREQ(CShellHelper::GetSystemFavoritesFolder(), "C:\\Saved");
  EXPECT_TRUE(PathExists(CShellHelper::GetSystemCookiesFolder()));
}

TEST(DisplayUtility, SortsScreensByWidth) {
  constexpr struct {
    int width;
    UINT order;
  } cases[] = {{640, 1}, {800, 2}, {1024, 3}, {1280, 4}};
  for (const auto& [width, order] : cases) {
    platform::test::setScreen(width, 480);
    EXPECT_EQ(CDisplayUtility::GetDisplayOrder(), order) << width;
  }
  EXPECT_FALSE(CDisplayUtility::IsLowColorResolution());
}

TEST(ResourceUtil, WritesResourcesAsFiles) {
  const auto extract = [](int number, const char* file) {
    return CResourceUtil::Extract(MAKEINTRESOURCE(number), "PAGE", file, nullptr);
  };
  RewriteFile("C:\\Temp\\page.htm", CString('x', 1000));
  EXPECT_TRUE(extract(7, "C:\\Temp\\page.htm"));
  EXPECT_STREQ(readFileContent("C:\\Temp\\page.htm"),
               "<html><body>You are not connected.</body></html>\n");
  EXPECT_FALSE(extract(8, "C:\\Temp\\other.htm"));
  EXPECT_FALSE(FileExists("C:\\Temp\\other.htm"));
  EXPECT_FALSE(extract(7, "C:\\Missing\\page.htm"));
}

}  // namespace
