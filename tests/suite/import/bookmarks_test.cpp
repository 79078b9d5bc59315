// Bookmarks of other browsers on their way into a profile's favorites.
#include "tests/suite/import/converters.h"

namespace {

constexpr char netscape[] = "{4EF95361-97C1-11D1-91E0-00A024D1D4D6}";
constexpr char explorer[] = "{4EF95362-97C1-11D1-91E0-00A024D1D4D6}";
constexpr char aol[] = "{EADDC261-4E7C-11D4-BBFC-00105AC69477}";
constexpr char own[] = "{E393A23A-23CF-4E12-A96C-D72C0A7409B9}";
constexpr char netscapeFile[] = "C:\\Netscape\\users\\jo\\bookmark.htm";

class BookmarkImport : public testing::Test {
 protected:
  BookmarkImport() {
    makeProfile();
    registerLibraries(
        {"itemstore.dll", "netscapemarks.dll", "iemarks.dll", "ownmarks.dll", "aolmarks.dll"});
    const CString key = "SOFTWARE\\Netscape\\Netscape Navigator";
    const auto store = [&](HKEY root, const char* below, const char* name, const char* text) {
      basekit::writeValue(root, key + below, name, CString(text));
    };
    store(HKEY_LOCAL_MACHINE, "", "CurrentVersion", "4.75 (en)");
    store(HKEY_CURRENT_USER, "\\biff", "CurrentUser", "jo");
    store(HKEY_CURRENT_USER, "\\Main", "Install Directory", "C:\\Netscape\\Communicator\\Program");
    CreateDirectoryPath("C:\\Netscape\\users\\jo");
    CreateDirectoryPath(GetProfileDir(profileName));
  }
  static std::vector<std::string> favorites() {
    std::vector<std::string> files;
    const std::filesystem::path root =
        platform::hostPath((GetProfileDir(profileName) + "\\Favorites").GetString());
    for (const auto& file : std::filesystem::recursive_directory_iterator(root))
      if (file.is_regular_file()) files.push_back(relative(file.path(), root).string());
    std::ranges::sort(files);
    return files;
  }
  static CString favorite(const char* path) {
    return contentOf(GetProfileDir(profileName) + "\\Favorites\\" + path);
  }
};

TEST_F(BookmarkImport, ReadsNetscapesFoldersAndLinks) {
  RewriteFile(netscapeFile,
              "<!DOCTYPE NETSCAPE-Bookmark-file-1>\r\n<H1>Bookmarks</H1>\r\n<DL><p>\r\n"
              "<DT><A HREF=\"http://a.example/\" ADD_DATE=\"977\" LAST_VISIT=\"978\">First </A>\r\n"
              "<DD>A description\r\n"
              "<DT><H3 ADD_DATE=\"5\">News &amp; Ärger</H3>\r\n<DL><p>\r\n"
              "<DT><A HREF=\"http://a.example\">Second</A>\r\n"
              "<DT><A HREF=\"http://a.example/\">Again</A>\r\n"
              "<DT><H3>Daily</H3>\r\n<DL><p>\r\n<DT><A HREF=\"http://b.example/?a=1&amp;b=2\">"
              "B</A>\r\n</DL><p>\r\n"
              "<DT><A HREF=\"http://e.example\">E &#8211; "
              "&eacute;&#x0A;&#39;</A>\r\n</DL><p>\r\n</DL><p>\r\n"
              "<DT><A HREF=\"http://broken.exam");
  const CComPtr<IConverter> source = find(netscape);
  ASSERT_TRUE(source);
  EXPECT_THAT(entriesOf(source, {bookmarkFolder, bookmarkTitle, bookmarkUrl, bookmarkAdded,
                                 bookmarkVisited, bookmarkDescription}),
              testing::ElementsAre("\\|First|http://a.example/|977|978|",
                                   "\\News & Ärger\\|Second|http://a.example|||",
                                   "\\News & Ärger\\Daily\\|B|http://b.example/?a=1&b=2|||",
                                   "\\News & Ärger\\|E – é '|http://e.example|||"));
  EXPECT_FALSE(find(netscape, converterDestination));
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Netscape\\Netscape Navigator",
                      "CurrentVersion", CString("6.0"));
  EXPECT_FALSE(find(netscape));
}

TEST_F(BookmarkImport, TenThousandArriveOnce) {
  std::string file = "<DL>";
  for (int i = 0; i < 10'000; ++i) {
    const std::string number = std::to_string(i);
    if (i % 100 == 0) file += "</DL><DT><H3>Folder " + number + "</H3><DL>\n";
    file += "<DT><A HREF=\"http://" + number + ".example/\">Home</A>\n";
  }
  RewriteFile(netscapeFile, CString(file));
  for (int time = 0; time < 2; ++time) {
    copyAll(find(netscape), find(own, 3, profileName));
    EXPECT_EQ(favorites().size(), 10'000u);
  }
  EXPECT_EQ(favorite("Folder 9900\\Home (100).URL"),
            "[InternetShortcut]\r\nURL=http://9999.example/\r\n");
}

TEST_F(BookmarkImport, OwnFavoritesOfTheSameNameStay) {
  constexpr char ownOne[] = "[InternetShortcut]\r\nURL=http://own/\r\nModified=5\r\n";
  const CString folder = GetProfileDir(profileName) + "\\Favorites";
  CreateDirectoryPath(folder);
  RewriteFile(folder + "\\News.URL", ownOne);
  RewriteFile(netscapeFile, "<DL><DT><A HREF=\"http://their/\">News</A></DL>");
  for (int time = 0; time < 2; ++time) {
    copyAll(find(netscape), find(own, 3, profileName));
    EXPECT_THAT(favorites(), testing::ElementsAre("News (2).URL", "News.URL"));
  }
  EXPECT_EQ(favorite("News.URL"), ownOne);
  EXPECT_EQ(favorite("News (2).URL"), "[InternetShortcut]\r\nURL=http://their/\r\n");
}

TEST_F(BookmarkImport, AFullDiskGetsNoPartOfOne) {
  RewriteFile(netscapeFile, "<DL><DT><A HREF=\"http://a/\">A</A></DL>");
  const CComPtr<IConverter> source = find(netscape), destination = find(own, 3, profileName);
  {
    const FullDisk disk(5);
    putAll(source, destination);
    EXPECT_NE(destination->Close(), S_OK) << "or it would be told as done";
  }
  EXPECT_THAT(favorites(), testing::IsEmpty());
  copyAll(source, destination);
  EXPECT_THAT(favorites(), testing::ElementsAre("A.URL"));
}

TEST_F(BookmarkImport, NamesNeverLeadOutOfTheFolder) {
  RewriteFile(netscapeFile,
              "<DL><DT><H3>..</H3><DL><DT><H3>..</H3><DL><DT><A HREF=\"http://x/\">a/b: c?</A></DL>"
              "</DL><DT><H3>News: Daily</H3><DL><DT><A HREF=\"http://y/\">..</A>"
              "<DT><A HREF=\"http://con.example/\">con.example</A></DL></DL>");
  copyAll(find(netscape), find(own, 3, profileName));
  EXPECT_THAT(favorites(), testing::ElementsAre("-/-/a-b- c-.URL", "News- Daily/-.URL",
                                                "News- Daily/_con.example.URL"));
}

TEST_F(BookmarkImport, WhatLiesTooDeepStaysInAFolderAbove) {
  std::string file = "<DL>";
  for (int i = 0; i < 10; ++i)
    file +=
        "<DT><H3>A folder with a name of fifty letters, level " + std::to_string(i) + "</H3><DL>";
  for (std::string title :
       {"abc", "bcde", "cdefg"}) {  // where it is cut is within a letter of most
    for (int i = 0; i < 100; ++i) title += "書";
    file += "<DT><A HREF=\"http://" + title.substr(0, 3) + "/\">" + title + "</A>";
  }
  RewriteFile(netscapeFile, CString(file));
  copyAll(find(netscape), find(own, 3, profileName));
  EXPECT_EQ(favorites().size(), 3u);
  for (const std::string& name : favorites()) {
    const CString path = GetProfileDir(profileName) + "\\Favorites\\" + name.c_str();
    EXPECT_LT(path.GetLength(), MAX_PATH);
    EXPECT_THAT(name, testing::EndsWith("書.URL"));
  }
}

TEST_F(BookmarkImport, TakesAolsFavoritePlaces) {
  writeAolFile("version.inf", "[Application Information]\r\nVersion=5.0.123\r\n");
  writeAolFile("organize\\Jo1.htm",
               "<DL><DT><A HREF=\"http://top/\">Top</A><DT><H3>Travel</H3><DL><DT><H3>Maps</H3><DL>"
               "<DT><A HREF=\"http://maps/\">World</A><DT><A HREF=\"http://sea/\">Sea</A></DL>"
               "<DT><A HREF=\"http://trains/\">Trains</A></DL></DL>");
  const CComPtr<IConverter> source = find(aol);
  ASSERT_TRUE(source);
  for (int time = 0; time < 2; ++time)
    EXPECT_THAT(
        entriesOf(source, {bookmarkTitle, bookmarkFolder, bookmarkUrl}),
        testing::ElementsAre("Top||http://top/", "World|\\Travel\\Maps|http://maps/",
                             "Sea|\\Travel\\Maps|http://sea/", "Trains|\\Travel|http://trains/"));
  copyAll(source, find(own, 3, profileName));
  EXPECT_THAT(favorites(), testing::Contains("Travel/Maps/Sea.URL"));
}

TEST_F(BookmarkImport, DamagedFilesGiveWhatCanBeRead) {
  const std::string file =
      "<DL><p><DT><A HREF=\"http://a/?b&amp;c\" ADD_DATE=\"977\">First "
      "</A><DD>Text<DT><H3>News</H3>"
      "<DL><p><DT><A HREF=\"http://b/\">B</A></DL><p></DL>\r\n";
  std::mt19937 random(5);
  for (int i = 0; i < 300; ++i) {
    RewriteFile(netscapeFile, CString(damaged(file + file, random)));
    if (const CComPtr<IConverter> source = find(netscape))
      copyAll(source, find(own, 3, profileName));
  }
}

TEST_F(BookmarkImport, ManyOpenListsEnd) {
  std::string file;
  for (int i = 0; i < 200'000; ++i) file += "<DT><H3>x</H3><DL>";
  RewriteFile(netscapeFile, CString(file + "<DT><A HREF=\"http://deep/\">Deep</A>"));
  EXPECT_EQ(entriesOf(find(netscape), {bookmarkTitle}).size(), 1u);
}

TEST_F(BookmarkImport, TakesExplorersFavorites) {
  const CString folder = basekit::readText(
      HKEY_CURRENT_USER, "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders",
      "Favorites");
  // The suite's browser runs, and has put a profile's folder in the place of the system's.
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\System",
                      "Favorites", folder);
  basekit::writeValue(HKEY_CURRENT_USER,
                      "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders",
                      "Favorites", GetProfileDir(profileName) + "\\Favorites");
  CreateDirectoryPath(folder + "\\Links");
  EXPECT_FALSE(find(explorer));
  RewriteFile(folder + "\\Links\\Bücher.url", "[InternetShortcut]\r\nURL=http://books/\r\n");
  RewriteFile(folder + "\\notes.txt", "[InternetShortcut]\r\nURL=http://no/\r\n");
  const CComPtr<IConverter> source = find(explorer);
  ASSERT_TRUE(source);
  for (int time = 0; time < 2; ++time)
    EXPECT_THAT(entriesOf(source, {bookmarkFolder, bookmarkTitle, bookmarkUrl}),
                testing::ElementsAre("\\Links\\|Bücher|http://books/"));
  copyAll(source, find(own, 3, profileName));
  EXPECT_THAT(favorites(), testing::ElementsAre("Links/Bücher.URL"));
}

}  // namespace
