// Files on their way between this computer and real servers.
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "platform/kernel/processes/session.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/journal/transfer_journal.h"
#include "suite/sitedrop/journal/unfinished_uploads.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/progress_texts.h"
#include "suite/sitedrop/transfer/synchronisation.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "tests/suite/sitedrop/web_space.h"
#include "tests/support/languages.h"

using testing::IsEmpty;

namespace {

constexpr std::time_t spring = 1775000000, summer = 1785000000;

std::string namesOf(const CFileDataList& files) {
  std::string names;
  for (const CFileData& file : files) names += std::string(file.m_strName.GetString()) + " ";
  return names;
}

CFileDataList tree(const char* folder) {
  CFileDataList files;
  files.AddTree(folder, "*.*");
  return files;
}

void expectMessage(const char* expected) {
  platform::test::answer(IDD_MESSAGE_BOX, [expected](HWND box) {
    char text[2000] = "";
    GetDlgItemText(box, IDC_MESSAGE_TEXT, text, sizeof text);
    EXPECT_THAT(std::string(text), testing::StartsWith(expected));
    SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
  });
}

class Transfers : public WebSpace {
 protected:
  void connect(FtpServer::Kind kind = FtpServer::proftpd, int speed = 0) {
    server_ = std::make_unique<FtpServer>(kind, speed);
    site_ = std::make_unique<CFtpSite>(valuesOf(*server_));
    ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  }
  BOOL upload(const CFileDataList& files, BOOL confirm = FALSE) {
    LONGLONG added = 0;
    return CFileTransfer(*site_, watcher_, confirm).Upload(files, "C:\\Web", "/site", added);
  }
  BOOL download(const char* folder, BOOL confirm = FALSE) {
    CFileDataList files;
    EXPECT_TRUE(site_->CollectTree(folder, files));
    return CFileTransfer(*site_, watcher_, confirm).Download(files, folder, "C:\\Copy");
  }
  std::pair<std::string, std::string> compare(SynchChoices choices = {}) {
    CSynchronisation synchronisation(*site_, choices);
    EXPECT_TRUE(synchronisation.Compare("C:\\Web", "/site"));
    return {namesOf(synchronisation.GetDownloads()), namesOf(synchronisation.GetUploads())};
  }

  void synchronize(SynchChoices choices = {}) {
    CTransferThread::Start(
        {CProgressDlg::synchronize, site_->m_values, "C:\\Web", "/site", {}, choices, {}});
    while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  }
  // What uploads have left on the site.
  std::vector<std::string> unfinished() const {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(server_->home() + "/site"))
      if (isUpload(entry.path().filename().c_str())) names.push_back(entry.path().filename());
    return names;
  }

  std::unique_ptr<FtpServer> server_;
  std::unique_ptr<CFtpSite> site_;
  Watcher watcher_;
};

}  // namespace

TEST_F(Transfers, CarryFoldersBothWays) {
  connect();
  write("C:\\Web\\index.htm", "<html>");
  write("C:\\Web\\img\\Café.gif", std::string(200000, 'g'));
  server_->write("site/old.txt", "old");
  ASSERT_TRUE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/index.htm"), "<html>");
  ASSERT_TRUE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\img\\Café.gif").size(), 200000u);
  EXPECT_EQ(read("C:\\Copy\\old.txt"), "old");
  EXPECT_EQ(compare(), std::pair(std::string("old.txt "), std::string()));
}

TEST_F(Transfers, KeepNamesInEveryScript) {
  connect();
  for (const Greeting& each : greetings)
    write(CString("C:\\Web\\") + each.text + "\\" + each.text + ".txt", each.text);
  server_->write("site/old \xE9.txt", "from older days");
  ASSERT_TRUE(upload(tree("C:\\Web")));
  ASSERT_TRUE(download("/site"));
  for (const Greeting& each : greetings) {
    const std::string text = each.text;
    EXPECT_EQ(server_->read("site/" + text + "/" + text + ".txt"), text);
    EXPECT_EQ(read(("C:\\Copy\\" + text + "\\" + text + ".txt").c_str()), text);
  }
  EXPECT_EQ(read("C:\\Copy\\old é.txt"), "from older days");

  CFileDataList old;
  ASSERT_TRUE(site_->List("/site", old));
  const auto file = std::ranges::find(old, "old \xE9.txt", &CFileData::m_strName);
  ASSERT_NE(file, old.end());
  EXPECT_TRUE(site_->Rename(file->m_strPath, "/site/new é.txt"));
  EXPECT_TRUE(server_->has("site/new é.txt"));
}

TEST_F(Transfers, ReplaceAFileOnlyByAWholeOne) {
  connect(FtpServer::proftpd, 1000);
  server_->write("site/page.htm", std::string(600'000, 'n'));
  write("C:\\Copy\\page.htm", "old");
  watcher_.limit = 1;
  EXPECT_FALSE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\page.htm"), "old");
  watcher_ = {};
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  ASSERT_TRUE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\page.htm"), std::string(600'000, 'n'));
  EXPECT_EQ(tree("C:\\Copy").GetSize(), 1) << "nothing half remains";

  write("C:\\Web\\page.htm", std::string(600'000, 'w'));
  watcher_ = {};
  watcher_.limit = 1;
  EXPECT_FALSE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/page.htm"), std::string(600'000, 'n'));
  EXPECT_THAT(unfinished(), IsEmpty());
  watcher_ = {};
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  ASSERT_TRUE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/page.htm"), std::string(600'000, 'w'));
}

TEST_F(Transfers, GoOnAfterTheServerWasKilled) {
  connect(FtpServer::proftpd, 1000);
  const auto restart = [&] {
    server_->restart();
    watcher_ = {};
    ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  };
  std::string page;
  while (page.size() < 600'000) page += std::to_string(page.size()) + " ";
  server_->write("site/page.htm", page);
  write("C:\\Copy\\page.htm", "old");
  watcher_.onFirstBytes = [&] { server_->kill(); };
  answerBox("connection");
  EXPECT_FALSE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\page.htm"), "old");
  restart();
  ASSERT_TRUE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\page.htm"), page);
  EXPECT_LT(watcher_.count, page.size()) << "it went on where it stopped";

  write("C:\\Web\\page.htm", std::string(600'000, 'w'));
  watcher_ = {};
  watcher_.onFirstBytes = [&] { server_->kill(); };
  answerBox("connection");
  EXPECT_FALSE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/page.htm"), page);
  EXPECT_THAT(unfinished(), testing::SizeIs(1));
  restart();
  ASSERT_TRUE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/page.htm"), std::string(600'000, 'w'));
  EXPECT_THAT(unfinished(), IsEmpty());
}

// Of a new page, which another computer has put up meanwhile.
TEST_F(Transfers, LeaveAFinishedPageWhereTheirOwnBrokeOff) {
  connect(FtpServer::proftpd, 1000);
  server_->write("site/old.htm", "x");
  write("C:\\Web\\page.htm", std::string(600'000, 'w'));
  watcher_.onFirstBytes = [&] { server_->kill(); };
  answerBox("connection");
  EXPECT_FALSE(upload(tree("C:\\Web")));
  server_->write("site/page.htm", "shorter");
  server_->restart();
  watcher_ = {};
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  EXPECT_TRUE(upload({}));
  EXPECT_EQ(server_->read("site/page.htm"), "shorter");
  EXPECT_THAT(unfinished(), IsEmpty());
}

// From two computers, or because somebody has clicked twice.
TEST_F(Transfers, OfTheSamePagesAtOnceLoseNone) {
  const std::string here(300'000, 'h');
  const auto uploadMeanwhile = [&](const char* folder) {
    return [this, folder] {
      CFtpSite other(site_->m_values);
      ASSERT_EQ(other.Connect(), CFtpSite::connected);
      Watcher nobody;
      LONGLONG added = 0;
      EXPECT_TRUE(CFileTransfer(other, nobody, FALSE).Upload(tree(folder), folder, "/site", added));
    };
  };
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    SCOPED_TRACE(kind);
    connect(kind);
    server_->write("site/there before.htm", "old");
    for (const char* name : {"there before.htm", "new.htm"}) {
      write(CString("C:\\Web\\") + name, here, spring);
      write(CString("C:\\Other\\") + name, std::string("from the other computer"), spring);
    }
    watcher_ = {};
    watcher_.onFirstBytes = uploadMeanwhile("C:\\Web");
    EXPECT_TRUE(upload(tree("C:\\Web")));
    EXPECT_THAT(platform::test::unanswered(), IsEmpty()) << "they are the same";
    EXPECT_EQ(server_->read("site/there before.htm"), here);
    EXPECT_EQ(server_->read("site/new.htm"), here);

    std::filesystem::remove(server_->home() + "/site/new.htm");
    watcher_ = {};
    watcher_.onFirstBytes = uploadMeanwhile("C:\\Other");
    platform::test::answer("Warning", IDC_NO_TO_ALL);
    EXPECT_TRUE(upload(tree("C:\\Web")));
    EXPECT_THAT(platform::test::unanswered(), IsEmpty());
    EXPECT_EQ(server_->read("site/new.htm"), "from the other computer");
    EXPECT_THAT(unfinished(), IsEmpty());
  }
}

TEST_F(Transfers, NeedRoomOnlyForWhatIsMissing) {
  connect();
  const std::string page(60'000, 'p');
  server_->write("site/page.htm", page);
  platform::defineDrive({.letter = 'F', .totalBytes = 80'000, .freeBytes = 80'000});
  CFileDataList files;
  ASSERT_TRUE(site_->List("/site", files));
  write(partPathOf("F:\\page.htm", files[0]), page.substr(0, 50'000));
  EXPECT_TRUE(tree("F:\\").IsEmpty()) << "a part isn't for others";
  EXPECT_TRUE(CFileTransfer(*site_, watcher_, FALSE).Download(files, "/site", "F:\\"));
  EXPECT_EQ(read("F:\\page.htm"), page);

  server_->write("site/film.avi", page);
  CFileDataList film;
  ASSERT_TRUE(site_->List("/site", film));
  expectMessage("You are attempting to download");
  EXPECT_FALSE(CFileTransfer(*site_, watcher_, FALSE).Download(film, "/site", "F:\\"));
  EXPECT_EQ(tree("F:\\").GetSize(), 1) << "nothing was begun";
}

// The disk fills while a file comes; another time the rest follows.
// A disk fills while a file comes or goes; another time the rest follows.
TEST_F(Transfers, AFullDiskIsToldAndKeepsTheOldFile) {
  const std::string page(5'000'000, 'n');
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit{};
  ::getrlimit(RLIMIT_FSIZE, &limit);
  const rlimit full{2'000'000, limit.rlim_max};
  write("C:\\Web\\page.htm", page);
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    ::setrlimit(RLIMIT_FSIZE, &full);
    connect(kind);
    ::setrlimit(RLIMIT_FSIZE, &limit);
    server_->write("site/page.htm", "old");
    expectMessage("page.htm could not be written on the server.");
    EXPECT_FALSE(upload(tree("C:\\Web"))) << kind;
    EXPECT_EQ(server_->read("site/page.htm"), "old") << kind;
  }
  server_->write("site/page.htm", page);
  write("C:\\Copy\\page.htm", "old");
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  expectMessage("page.htm could not be written.");
  ::setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_FALSE(download("/site"));
  ::setrlimit(RLIMIT_FSIZE, &limit);
  EXPECT_EQ(read("C:\\Copy\\page.htm"), "old");
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  EXPECT_TRUE(download("/site"));
  EXPECT_EQ(read("C:\\Copy\\page.htm"), page);
}

TEST_F(Transfers, NameWhatTheyHaveNoRightTo) {
  write("C:\\Web\\page.htm", "new");
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    server_->write("site/page.htm", "old");
    ASSERT_EQ(::chown((server_->home() + "/site").c_str(), 0, 0), 0);
    expectMessage("page.htm could not be written on the server.");
    EXPECT_FALSE(upload(tree("C:\\Web")));
    expectMessage(
        "The new directory could not be created.\nA file or directory with the same name");
    EXPECT_FALSE(site_->MakeFolder("/site/new"));
    expectMessage("");
    EXPECT_FALSE(site_->Rename("/site/page.htm", "/site/other.htm"));
    EXPECT_EQ(server_->read("site/page.htm"), "old");
  }
}

TEST_F(Transfers, ReplaceFilesWhereTheServerReplacesNone) {
  connect(FtpServer::keepingProftpd);
  server_->write("site/page.htm", "old");
  write("C:\\Web\\page.htm", "new");
  EXPECT_TRUE(upload(tree("C:\\Web")));
  EXPECT_EQ(server_->read("site/page.htm"), "new");
  EXPECT_THAT(unfinished(), IsEmpty());
}

// Another computer has deleted it while this one still shows it.
TEST_F(Transfers, SayThatTheirFolderIsGone) {
  write("C:\\Web\\page.htm", "new");
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    expectMessage("/site not found, file could not be uploaded?");
    EXPECT_FALSE(upload(tree("C:\\Web"))) << kind;
  }
}

TEST_F(Transfers, CleanUpAfterKilledOnes) {
  connect();
  const auto note = [&](const std::string& sent, const std::string& text) {
    basekit::noteValue(HKEY_LOCAL_MACHINE, journalKeyOf(site_->m_values, "Unfinished"),
                       ("/" + sent).c_str(), CString(text.c_str()));
  };
  // By an older version, which put new files up under their own names.
  const struct {
    const char *name, *sent, *before, *after;
  } files[] = {
      {"whole", "new", "", "new"},         // killed between the old file's end and the new name
      {"part", "ne", "old", "old"},        //
      {"other", "not ours", "old", "old"}  // somebody has given the name to another file
  };
  for (const auto& file : files) {
    const std::string target = std::string("site/") + file.name, sent = target + ".new";
    server_->write(sent, file.sent);
    if (*file.before) server_->write(target, file.before);
    note(sent, "3 /" + target);
  }
  server_->write("site/shorter", "by now");
  note("site/shorter", "9 /site/shorter");
  // By this one; the second server replaces nothing, so the old file had made way.
  const std::string stem = "site/upload-0123456789abcde";
  for (const char* end : {"0.tmp", "1.tmp"}) server_->write(stem + end, "half");
  server_->write(stem + "1.old", "old");
  note(stem + "0.tmp", "0 ");
  note(stem + "1.tmp", "0 /site/made way");
  EXPECT_TRUE(upload({}));
  for (const auto& file : files)
    EXPECT_EQ(server_->read(std::string("site/") + file.name), file.after) << file.name;
  EXPECT_FALSE(server_->has("site/whole.new"));
  EXPECT_FALSE(server_->has("site/part.new"));
  EXPECT_TRUE(server_->has("site/other.new"));
  EXPECT_EQ(server_->read("site/shorter"), "by now");
  EXPECT_EQ(server_->read("site/made way"), "old");
  EXPECT_THAT(unfinished(), IsEmpty());
}

TEST_F(Transfers, AskBeforeTheyReplace) {
  connect();
  for (const char* name : {"a", "b", "c"}) {
    server_->write(std::string("site/") + name, "new");
    write(CString("C:\\Copy\\") + name, "old");
  }
  const auto answerWith = [](int button) { platform::test::answer("Warning", button); };
  answerWith(IDNO);
  answerWith(IDC_YES_TO_ALL);
  EXPECT_TRUE(download("/site", TRUE));
  int kept = 0;
  for (const char* path : {"C:\\Copy\\a", "C:\\Copy\\b", "C:\\Copy\\c"})
    kept += read(path) == "old";
  EXPECT_EQ(kept, 1);
  answerWith(IDC_NO_TO_ALL);
  EXPECT_TRUE(download("/site", TRUE));
  answerWith(IDCANCEL);
  EXPECT_FALSE(download("/site", TRUE));
}

// Whoever said yes has agreed to lose the file as it was then.
TEST_F(Transfers, AskAgainWhenTheFileHasChangedMeanwhile) {
  constexpr char page[] = "C:\\Copy\\page.htm";
  connect(FtpServer::proftpd, 1000);
  server_->write("site/page.htm", std::string(600'000, 'n'));
  write(page, "old");
  const auto answerWith = [](int button) { platform::test::answer("Warning", button); };
  const auto breaksOff = [&] {
    watcher_.onFirstBytes = [&] { server_->kill(); };
    answerBox("connection");
    EXPECT_FALSE(download("/site", TRUE));
    server_->restart();
    watcher_ = {};
    ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  };
  answerWith(IDYES);
  breaksOff();
  breaksOff();
  EXPECT_THAT(platform::test::unanswered(), IsEmpty()) << "it was the same file";
  write(page, "edited");
  answerWith(IDNO);
  EXPECT_TRUE(download("/site", TRUE));
  EXPECT_EQ(read(page), "edited");
  EXPECT_EQ(tree("C:\\Copy").GetSize(), 1);

  answerWith(IDYES);
  watcher_.onFirstBytes = [&] {
    write(page, "edited while it came");
    answerWith(IDNO);
  };
  EXPECT_TRUE(download("/site", TRUE));
  EXPECT_EQ(read(page), "edited while it came");
}

TEST_F(Transfers, TakeEveryNameThatTheDiskTakesAndTellOnceOfTheOthers) {
  connect();
  const std::vector<std::string> names = {"a & b, c = {d}.txt",
                                          "100%.htm",
                                          "it's (1) [2].gif",
                                          "#$@!+~`^;.txt",
                                          "\"why\"?.htm",
                                          "..\\..\\evil.txt",
                                          "C:evil",
                                          "nul.txt",
                                          "end.",
                                          "-rf",
                                          " blank ",
                                          std::string(254, 'l') + "1",
                                          std::string(254, 'l') + "2"};
  for (const std::string& name : names) server_->write("site/" + name, name);
  server_->write("site/CON/inner.txt", "x");
  server_->write("site/" + std::string(253, 'l') + "??", "too long, as this disk names it");
  std::string told;
  platform::test::answer(IDD_MESSAGE_BOX, [&](HWND box) {
    char text[2000] = "";
    GetDlgItemText(box, IDC_MESSAGE_TEXT, text, sizeof text);
    told = text;
    savePicture(box, "left-out");
    SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
  });
  EXPECT_TRUE(download("/site"));
  EXPECT_THAT(told, testing::HasSubstr("lll"));
  EXPECT_EQ(std::ranges::count(told, '\n'), 2) << told;
  const std::string copy = platform::hostPath("C:\\Copy");
  EXPECT_TRUE(std::filesystem::exists(copy + "/CON/inner.txt"));
  for (const std::string& name : names)
    EXPECT_EQ(platform::readHostFile(copy + "/" + name).value_or("(none)"), name) << name;
}

TEST_F(Transfers, BringTheOtherFilesWhenTheServerKeepsOneToItself) {
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    for (const char* name : {"a", "closed", "z"}) server_->write(std::string("site/") + name, "x");
    server_->write("site/large", std::string(100'000, 'x'));
    for (const char* name : {"/site/closed", "/site/large"})
      ASSERT_EQ(::chmod((server_->home() + name).c_str(), 0), 0);
    write("C:\\Copy\\closed", "old");
    expectMessage("What follows could not be read on the server, and is left out.");
    EXPECT_TRUE(download("/site")) << kind;
    EXPECT_EQ(read("C:\\Copy\\a") + read("C:\\Copy\\closed") + read("C:\\Copy\\z"), "xoldx")
        << kind;
    EXPECT_EQ(namesOf(tree("C:\\Copy")), "a closed z ") << kind;
    EXPECT_FALSE(CFileFind().FindFile("C:\\Copy\\*.part")) << kind;
    std::filesystem::remove_all(platform::hostPath("C:\\Copy"));
  }
}

TEST_F(Transfers, PutFilesUpUnderTheirNamesAndTellOnceOfThoseThatCannotBeRead) {
  connect();
  server_->write("site/old.txt", "old");
  CreateDirectoryPath("C:\\Web\\sub");
  const std::string web = platform::hostPath("C:\\Web") + "/sub/";
  const std::vector<std::string> names = {"\"why\"?.htm", "back\\slash",  "CON",
                                          "end.",         " two  blanks", "-rf",
                                          "日本",         "~tilde",       std::string(255, 'l')};
  for (const std::string& name : names) std::ofstream(web + name) << name;
  std::ofstream(web + "line\nbreak") << "x";
  CFile used("C:\\Web\\sub\\used", CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
  expectMessage("What follows could not be read on this computer, and is left out.");
  EXPECT_TRUE(upload(tree("C:\\Web")));
  for (const std::string& name : names) EXPECT_EQ(server_->read("site/sub/" + name), name) << name;
  EXPECT_TRUE(server_->has("site/sub/line~000Abreak"));
  EXPECT_FALSE(server_->has("site/sub/used"));
  used.Close();
  EXPECT_EQ(compare().second, "used ") << "all others are there";
}

// A folder may hold itself, as far as its server says.
TEST_F(Transfers, SayWhenFoldersLieTooDeep) {
  connect();
  std::string folders = "site/";
  for (int i = 0; i < 70; ++i) folders += "d/";
  server_->write(folders + "file", "x");
  CFileDataList files, found;
  expectMessage("The d folder lies in too many others.");
  EXPECT_FALSE(site_->CollectTree("/site", files));
  site_->FindFiles("/site", "*", TRUE, found);
  EXPECT_TRUE(found.IsEmpty());
}

// A server that dates files itself leaves those of this computer alone.
TEST_F(Transfers, KeepTheDatesOfFilesThatTheyPutUp) {
  connect(FtpServer::datelessProftpd);
  server_->write("site/page.htm", "old");
  write("C:\\Web\\page.htm", "mine", spring);
  ASSERT_TRUE(upload(tree("C:\\Web")));
  EXPECT_EQ(tree("C:\\Web")[0].m_time.GetTime(), spring);
  EXPECT_EQ(compare(), std::pair(std::string(), std::string())) << "both are the same";
  write("C:\\Web\\page.htm", "edited", summer);
  EXPECT_EQ(compare().second, "page.htm ");
}

TEST_F(Transfers, LeaveNoPartsOnceTheUserHasGivenThemUp) {
  TransferJob job;
  job.site.server = "ftp.test";
  job.localFolder = "C:\\Copy";
  job.remoteFolder = "/site";
  const CFileData film("film.avi", FALSE, "/site/films/film.avi", 400);
  job.items.Add(film);
  const CString longName(std::string(255, 'l').c_str());
  const CFileData letter(longName, FALSE, "/site/films/" + longName, 400);
  job.items.Add(letter);
  CTransferJournal(CTransferJournal::download).WriteJob(job);
  write(partPathOf("C:\\Copy\\films\\film.avi", film), "begun");
  write(partPathOf("C:\\Copy\\films\\other.avi", film), "of another transfer");
  write(longPath(partPathOf("C:\\Copy\\films\\" + longName, letter)), "begun");
  EXPECT_TRUE(CTransferJournal::DeleteAll());
  CFileFind search;
  ASSERT_TRUE(search.FindFile("C:\\Copy\\films\\*.part"));
  EXPECT_FALSE(search.FindNextFile());
  EXPECT_EQ(search.GetFileName().Find("other.avi"), 0);
}

TEST_F(Transfers, FindWhatIsNewer) {
  for (const auto kind : {FtpServer::proftpd, FtpServer::vsftpd}) {
    connect(kind);
    server_->write("site/same", "1");
    server_->write("site/newer there", "1");
    server_->write("site/only there/file", "1");
    server_->write("site/both/newer here", "1");
    server_->write("site/.htaccess", "1");
    const auto date = [&](const char* name, std::time_t time) {
      site_->Run([&](platform::FtpClient& client) { return client.setTime(name, time); });
    };
    date("/site/same", spring);
    date("/site/newer there", summer);
    date("/site/both/newer here", spring);
    write("C:\\Web\\same", "1", spring);
    write("C:\\Web\\newer there", "2", spring);
    write("C:\\Web\\both\\newer here", "2", summer);
    write("C:\\Web\\only here\\file", "1", spring);
    const auto [down, up] = compare();
    EXPECT_EQ(down, "newer there only there file ");
    EXPECT_EQ(up, "newer here only here file ");
    SynchChoices mirror;
    mirror.updateLocal = FALSE;
    mirror.deleteExtra = TRUE;
    EXPECT_EQ(compare(mirror).first, "");
    EXPECT_FALSE(server_->has("site/only there"));
    EXPECT_TRUE(server_->has("site/newer there"));
    EXPECT_TRUE(server_->has("site/.htaccess")) << "of the server, and nobody sees it here";
  }
}

// Pages that were edited here and there within minutes, on servers that list their local time.
TEST_F(Transfers, FindWhatIsNewerOnServersInOtherTimeZones) {
  const std::time_t now = std::time(nullptr), breakfast = now - now % 60 - 3 * 3600;
  for (const FtpServer::Kind kind : {FtpServer::vsftpd, FtpServer::proftpd}) {
    for (const char* const zone : {"Asia/Tokyo", "America/New_York", "Asia/Kolkata", "UTC"}) {
      SCOPED_TRACE(testing::Message() << zone << " " << kind);
      server_ = std::make_unique<FtpServer>(kind, zone);
      site_ = std::make_unique<CFtpSite>(valuesOf(*server_));
      ASSERT_EQ(site_->Connect(), CFtpSite::connected);
      const auto edit = [&](const std::string& name, int here, int there) {
        write(("C:\\Web\\" + name).c_str(), "here", breakfast + here * 60);
        server_->write("site/" + name, "there");
        const timespec times[] = {{breakfast + there * 60, 0}, {breakfast + there * 60, 0}};
        ::utimensat(AT_FDCWD, (server_->home() + "/site/" + name).c_str(), times, 0);
      };
      edit("index.htm", 10, 0);
      edit("news.htm", 0, 10);
      edit("same.htm", 5, 5);
      EXPECT_EQ(compare(), std::pair(std::string("news.htm "), std::string("index.htm ")));
      ASSERT_TRUE(upload(tree("C:\\Web")));
      EXPECT_EQ(compare(), std::pair(std::string(), std::string()));
      ASSERT_EQ(site_->Connect(), CFtpSite::connected);
      EXPECT_EQ(compare(), std::pair(std::string(), std::string())) << "the next day";
      EXPECT_FALSE(server_->has("site/time-zone-check.tmp"));
    }
  }
}

TEST_F(Transfers, AskWhichFileIsNewerWhereTheTimeZoneStaysUnknown) {
  server_ = std::make_unique<FtpServer>(FtpServer::vsftpd, "Asia/Tokyo");
  site_ = std::make_unique<CFtpSite>(valuesOf(*server_));
  ASSERT_EQ(site_->Connect(), CFtpSite::connected);
  server_->write("site/index.htm", "ten minutes older");
  ASSERT_EQ(::chown((server_->home() + "/site").c_str(), 0, 0), 0);
  write("C:\\Web\\index.htm", "just edited", std::time(nullptr) + 600);
  CSynchronisation synchronisation(*site_, {});
  ASSERT_TRUE(synchronisation.Compare("C:\\Web", "/site"));
  std::string question;
  platform::test::answer("Warning", [&](HWND box) {
    char text[2000] = "";
    GetDlgItemText(box, IDC_OVERWRITE_TEXT, text, sizeof text);
    question = text;
    savePicture(box, "which-is-newer");
    SendMessage(box, WM_COMMAND, IDNO, 0);
  });
  EXPECT_TRUE(CFileTransfer(*site_, watcher_, FALSE)
                  .Download(synchronisation.GetDownloads(), "/site", "C:\\Web"));
  EXPECT_THAT(question, testing::HasSubstr("on this computer in C:\\Web\\, 11 bytes, "));
  EXPECT_THAT(question, testing::HasSubstr("on the site in /site/, 17 bytes, "));
  EXPECT_EQ(read("C:\\Web\\index.htm"), "just edited");
}

// A host's log, or a link that leads nowhere.
TEST_F(Transfers, SynchroniseTheRestWhenOneFileCannotBeFetched) {
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    server_->write("site/error_log", "x");
    ASSERT_EQ(::chmod((server_->home() + "/site/error_log").c_str(), 0), 0);
    std::filesystem::create_symlink("nowhere", server_->home() + "/site/dead");
    write("C:\\Web\\page.htm", "mine");
    answerBox("error_log");
    synchronize();
    EXPECT_EQ(server_->read("site/page.htm"), "mine") << kind;
  }
}

// Such as a folder that belongs to the host.
TEST_F(Transfers, PutTheOtherFilesUpWhenTheServerRefusesOne) {
  for (const char* name : {"a.htm", "stats\\page.htm", "z.htm"})
    write(CString("C:\\Web\\") + name, "mine");
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    server_->write("site/stats/log", "x");
    ASSERT_EQ(::chown((server_->home() + "/site/stats").c_str(), 0, 0), 0);
    expectMessage("What follows could not be written on the server, and is left out.");
    EXPECT_TRUE(upload(tree("C:\\Web"))) << kind;
    EXPECT_EQ(server_->read("site/a.htm") + server_->read("site/z.htm"), "minemine") << kind;
    EXPECT_FALSE(server_->has("site/stats/page.htm"));
  }
}

// A web server tells them apart, this computer's disk doesn't.
TEST_F(Transfers, SynchroniseNamesThatDifferInCapitals) {
  connect();
  const auto put = [&](const std::string& name, const char* content, std::time_t time) {
    server_->write("site/" + name, content);
    const timespec times[] = {{time, 0}, {time, 0}};
    ::utimensat(AT_FDCWD, (server_->home() + "/site/" + name).c_str(), times, 0);
  };
  put("Index.html", "old", spring);
  put("Img/Rose.gif", "old", spring);
  put("NEWS.htm", "new", summer);
  put("twin.htm", "old", spring);
  put("Twin.htm", "another page", summer);
  write("C:\\Web\\index.html", "edited", summer);
  write("C:\\Web\\img\\rose.gif", "edited", summer);
  write("C:\\Web\\news.htm", "old", spring);
  write("C:\\Web\\twin.htm", "edited", summer);
  expectMessage("What follows cannot be saved under its name on this computer, and is left out.");
  SynchChoices choices;
  choices.confirmOverwrites = FALSE;
  synchronize(choices);
  EXPECT_EQ(server_->read("site/Index.html"), "edited");
  EXPECT_EQ(server_->read("site/Img/Rose.gif"), "edited");
  EXPECT_EQ(server_->read("site/twin.htm") + server_->read("site/Twin.htm"), "editedanother page");
  EXPECT_EQ(read("C:\\Web\\index.html"), "edited");
  EXPECT_EQ(read("C:\\Web\\news.htm"), "new");
  EXPECT_FALSE(server_->has("site/index.html") || server_->has("site/img"));
  expectMessage("What follows");
  synchronize(choices);
  EXPECT_EQ(read("C:\\Web\\twin.htm"), "edited");
}

// Between the comparison and its turn: then even those who don't want to be asked are.
TEST_F(Transfers, AskAboutFilesThatHaveChangedSinceTheyWereCompared) {
  connect();
  server_->write("site/theirs.htm", "old");
  write("C:\\Web\\theirs.htm", "newer", std::time(nullptr) + 60);
  server_->write("site/mine.htm", "newer");
  write("C:\\Web\\mine.htm", "old", spring);
  CSynchronisation synchronisation(*site_, {});
  ASSERT_TRUE(synchronisation.Compare("C:\\Web", "/site"));
  server_->write("site/theirs.htm", "edited meanwhile");
  write("C:\\Web\\mine.htm", "edited meanwhile");
  platform::test::answer("Warning", IDNO);
  EXPECT_TRUE(CFileTransfer(*site_, watcher_, FALSE)
                  .Download(synchronisation.GetDownloads(), "/site", "C:\\Web"));
  platform::test::answer("Warning", IDNO);
  EXPECT_TRUE(upload(synchronisation.GetUploads()));
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
  EXPECT_EQ(read("C:\\Web\\mine.htm"), "edited meanwhile");
  EXPECT_EQ(server_->read("site/theirs.htm"), "edited meanwhile");
}

// Such as the one on a disk that isn't there any more.
TEST_F(Transfers, DeleteNothingOnTheSiteForAFolderThatIsMissingHere) {
  connect();
  server_->write("site/page.htm", "x");
  SynchChoices mirror;
  mirror.updateLocal = FALSE;
  mirror.deleteExtra = TRUE;
  CSynchronisation synchronisation(*site_, mirror);
  expectMessage("The folder C:\\Gone cannot be read");
  EXPECT_FALSE(synchronisation.Compare("C:\\Gone", "/site"));
  EXPECT_TRUE(server_->has("site/page.htm"));
}

// The server says that all has come, and hasn't sent it.
TEST_F(Transfers, KeepTheGoodFileWhenTheNewOneComesCut) {
  for (const std::size_t size : {10'000u, 200'000u}) {
    connect();
    server_->write("site/page.htm", std::string(size, 'n'));
    write("C:\\Copy\\page.htm", "good");
    CFileDataList files;
    ASSERT_TRUE(site_->List("/site", files));
    server_->write("site/page.htm", std::string(size / 2, 'n'));
    answerBox("connection");
    EXPECT_FALSE(CFileTransfer(*site_, watcher_, FALSE).Download(files, "/site", "C:\\Copy"));
    EXPECT_EQ(read("C:\\Copy\\page.htm"), "good") << size;
  }
}

TEST_F(Transfers, DeleteNothingAfterAFailedListing) {
  connect();
  write("C:\\Web\\page.htm", "mine");
  SynchChoices mirror;
  mirror.updateRemote = FALSE;
  mirror.deleteExtra = TRUE;
  CSynchronisation synchronisation(*site_, mirror);
  expectMessage("/no such folder: ");
  EXPECT_FALSE(synchronisation.Compare("C:\\Web", "/no such folder"));
  server_.reset();
  answerBox("connection");
  EXPECT_FALSE(synchronisation.Compare("C:\\Web", "/"));
  EXPECT_EQ(read("C:\\Web\\page.htm"), "mine");
}

TEST_F(Transfers, LeaveOutClosedFoldersAndTellOnce) {
  for (const FtpServer::Kind kind : {FtpServer::proftpd, FtpServer::pureftpd, FtpServer::vsftpd}) {
    connect(kind);
    server_->write("site/closed/page.htm", "x");
    server_->write("site/page.htm", "x");
    ASSERT_EQ(::chmod((server_->home() + "/site/closed").c_str(), 0), 0);
    CFileDataList files;
    answerBox("/site/closed");
    EXPECT_TRUE(site_->CollectTree("/site", files)) << kind;
    EXPECT_EQ(files.GetSize(), 2) << "the folder, and the page beside it";
  }
}

TEST_F(Transfers, AskBeforeAMoveReplacesAFile) {
  connect();
  for (const char* name : {"a", "b", "c"}) server_->write(std::string("site/") + name, "moved");
  for (const char* name : {"a", "b"}) server_->write(std::string("old/") + name, "there");
  CFileDataList files;
  ASSERT_TRUE(site_->List("/site", files));
  platform::test::answer("Warning", IDC_NO_TO_ALL);
  EXPECT_TRUE(site_->MoveItems("/old", files));
  EXPECT_EQ(server_->read("old/a") + server_->read("old/b"), "therethere");
  EXPECT_EQ(server_->read("old/c"), "moved");
  EXPECT_TRUE(server_->has("site/a"));
}

TEST_F(Transfers, DeleteLinksWithoutTheirTargets) {
  connect();
  server_->write("precious/file", "x");
  server_->write("site/page", "x");
  std::filesystem::create_directory_symlink("../precious", server_->home() + "/site/link");
  CFileDataList files;
  ASSERT_TRUE(site_->List("/site", files));
  ASSERT_EQ(files.GetSize(), 2);
  EXPECT_TRUE(files[0].m_bFolder || files[1].m_bFolder);
  EXPECT_TRUE(site_->DeleteItems(files));
  EXPECT_TRUE(server_->has("precious/file"));
  EXPECT_FALSE(server_->has("site/page"));
}

TEST_F(WebSpace, RemembersTransfersThatWereCutOff) {
  const CTransferJournal journal(CTransferJournal::upload);
  TransferJob job;
  job.site.name = "Site";
  job.site.server = "ftp.test";
  job.site.anonymous = FALSE;
  job.site.userName = "ann";
  job.site.password = "secret";
  job.localFolder = "C:\\Web";
  job.items.Add(CFileData("img", TRUE, "C:\\Web\\img", 0));
  job.items.Add(CFileData("a.htm", FALSE, "C:\\Web\\a.htm", 6'000'000'000));
  EXPECT_EQ(journal.WriteJob(job), 0);
  EXPECT_EQ(journal.WriteJob(job), 1);
  EXPECT_EQ(journal.WriteJob(job), 2);
  journal.DeleteJob(1);
  EXPECT_EQ(journal.WriteJob(job), 1);
  const CString key = CFtp().GetUploadKey();
  CFileDataList done;
  done.Add(job.items[0]);
  journal.RemoveFiles(0, done);
  TransferJob read;
  ASSERT_TRUE(journal.ReadJob(0, read));
  EXPECT_EQ(read.site.password, "secret");
  EXPECT_EQ(namesOf(read.items), "a.htm ");
  std::filesystem::resize_file(platform::sessionFile("secrets.key"), 5);
  ASSERT_TRUE(journal.ReadJob(0, read));
  EXPECT_EQ(read.site.password, "");
  EXPECT_FALSE(read.site.anonymous);
  EXPECT_TRUE(CTransferJournal::DeleteAll());
  EXPECT_THAT(journal.GetJobs(), IsEmpty());
  CProfile::SetDefault("");
  EXPECT_EQ(CTransferJournal(CTransferJournal::upload).WriteJob(job), -1);
}

// They come from many folders and go into one.
TEST_F(Transfers, KeepFoundFilesTogetherWhenTheyGoOn) {
  connect();
  server_->write("docs/deep/there.txt", "there");
  server_->write("docs/here.txt", "");
  write("C:\\Web\\deep\\here.txt", "here");
  const auto goOn = [&](CTransferJournal::Direction direction, const CFileData& found) {
    TransferJob job{site_->m_values, "C:\\Web", "/docs", {}}, later;
    job.items.m_bKeepsFolders = FALSE;
    job.items.Add(found);
    const CTransferJournal journal(direction);
    const int number = journal.WriteJob(job);
    ASSERT_TRUE(journal.ReadJob(number, later));
    const bool isUpload = direction == CTransferJournal::upload;
    CTransferThread::Start({isUpload ? CProgressDlg::upload : CProgressDlg::download,
                            later.site,
                            later.localFolder,
                            later.remoteFolder,
                            later.items,
                            {},
                            {},
                            number});
    while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  };
  platform::test::answer("Warning", IDYES);
  goOn(CTransferJournal::download, {"there.txt", FALSE, "/docs/deep/there.txt", 5});
  goOn(CTransferJournal::upload, {"here.txt", FALSE, "C:\\Web\\deep\\here.txt", 4});
  EXPECT_EQ(read("C:\\Web\\there.txt"), "there");
  EXPECT_EQ(server_->read("docs/here.txt"), "here");
}

// The program was killed in the middle of a new file. To continue asks nothing, and finishes it.
TEST_F(Transfers, FinishTheirOwnHalfFilesUnasked) {
  connect();
  const std::string page(300'000, 'n');
  write("C:\\Web\\page.htm", page);
  const CString half = newUploadPath("/site/page.htm");
  server_->write(half.GetString() + 1, page.substr(0, 100'000));
  CUnfinishedUploads(site_->m_values).Add(half, {});
  CFileDataList files = tree("C:\\Web");
  files.m_bResumed = TRUE;
  EXPECT_TRUE(upload(files, TRUE));
  EXPECT_EQ(server_->read("site/page.htm"), page);
  CFileDataList there;
  EXPECT_TRUE(site_->List("/site", there));
  EXPECT_EQ(there.GetSize(), 1);
}

TEST_F(Transfers, ThatTheServerRefusesForGoodAreNotTakenUpAgain) {
  connect();
  server_->write("site/page.htm", "theirs");
  ASSERT_EQ(::chown((server_->home() + "/site").c_str(), 0, 0), 0);
  write("C:\\Web\\page.htm", "mine");
  CreateDirectoryPath("C:\\Web\\img");
  for (const auto& [refused, isFolder] : {std::pair("page.htm", FALSE), {"img", TRUE}}) {
    CFileDataList files;
    files.Add(CFileData(refused, isFolder, CString("C:\\Web\\") + refused, 4));
    platform::test::answer("Warning", IDYES);
    answerBox(refused);
    CTransferThread::Start(
        {CProgressDlg::upload, site_->m_values, "C:\\Web", "/site", files, {}, {}});
    while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
    EXPECT_FALSE(CTransferJournal(CTransferJournal::upload).HasJobs()) << refused;
  }
}

TEST_F(Transfers, GivenUpAtAQuestionAreNotTakenUpAgain) {
  connect();
  server_->write("site/page.htm", "theirs");
  write("C:\\Web\\page.htm", "mine");
  platform::test::answer("Warning", IDCANCEL);
  CTransferThread::Start(
      {CProgressDlg::upload, site_->m_values, "C:\\Web", "/site", tree("C:\\Web"), {}, {}});
  while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  EXPECT_FALSE(CTransferJournal(CTransferJournal::upload).HasJobs());
  EXPECT_EQ(server_->read("site/page.htm"), "theirs");
}

TEST_F(Transfers, ThatEndWithTheConnectionAreTakenUpAgain) {
  constexpr int slow = 100;  // KB in a second
  connect(FtpServer::proftpd, slow);
  server_->write("site/page.htm", "theirs");
  write("C:\\Web\\film.avi", std::string(5'000'000, 'x'));
  const CTransferJournal journal(CTransferJournal::upload);
  CTransferThread::Start(
      {CProgressDlg::upload, site_->m_values, "C:\\Web", "/site", tree("C:\\Web"), {}, {}});
  while (CTransferThread::CountRunning() > 0 && unfinished().empty()) SleepAndDispatch(10);
  CTransferThread::BreakOff();
  while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  EXPECT_TRUE(journal.HasJobs());
}

TEST_F(Transfers, TakeThePlaceOfThoseThatBrokeOff) {
  connect();
  server_->write("site/old.htm", "x");
  write("C:\\Web\\page.htm", "mine");
  const CTransferJournal journal(CTransferJournal::upload);
  const TransferJob broken{site_->m_values, "C:\\Web", "/site", tree("C:\\Web")};
  journal.WriteJob(broken);
  TransferJob other = broken;
  other.remoteFolder = "/other";
  journal.WriteJob(other);
  CTransferThread::Start(
      {CProgressDlg::upload, broken.site, "C:\\Web", "/site", tree("C:\\Web"), {}, {}});
  while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  EXPECT_EQ(server_->read("site/page.htm"), "mine");
  EXPECT_THAT(journal.GetJobs(), testing::ElementsAre(1));
}

TEST(ProgressTexts, TellSizesAndTimes) {
  EXPECT_EQ(FormatTransferSize(1024), "1024 bytes ");
  EXPECT_EQ(FormatTransferSize(1025), "  1.00 KB");
  EXPECT_EQ(FormatTransferSize(52428801), " 50.00 MB");
  EXPECT_EQ(formatRemainingTime(30), "30 secs");
  EXPECT_EQ(formatRemainingTime(121), "2 mins 1 sec");
  EXPECT_EQ(formatRemainingTime(3600), "1 hr 0 min 0 sec");
}
