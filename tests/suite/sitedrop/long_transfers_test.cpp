// Transfers by the thousand, and races against lftp for the table of speeds. QUORVANTA_KILLS sets
// how often one is killed; QUORVANTA_MEGABYTES and QUORVANTA_FILES how much is carried in a race.
// For one over a slow line, start this program by tests/servers/ftp_servers/slow_line.
#include <list>
#include <random>

#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "tests/bench/speed.h"
#include "tests/suite/sitedrop/web_space.h"
#include "tests/support/other_program.h"

namespace {

int setting(const char* name, int usual) {
  const char* const value = getenv(name);
  return value ? std::atoi(value) : usual;
}

class LongTransfers : public WebSpace {
 protected:
  static void finish() {
    while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  }
  static void carry(CProgressDlg::Direction direction, const FtpServer& server,
                    const CFileDataList& items, int job = -1) {
    const HWND nobody;
    CTransferThread::Start(
        {direction, valuesOf(server), "C:\\Here", "/there", items, {}, nobody, job});
    finish();
  }
};

// Brings it at the first call, before a race begins.
std::string lftp() {
  static const std::string program = ServerProcess::unpack({"lftp"}) + "/usr/bin/lftp";
  return program;
}

void runLftp(const FtpServer& server, const std::string& commands) {
  const std::string address = server.address();
  const std::size_t colon = address.find(':');
  const std::string line = "'" + lftp() + "' -u ann,secret -p " + address.substr(colon + 1) +
                           " -e 'set ftp:prefer-epsv yes; " + commands + "; exit' " +
                           address.substr(0, colon);
  EXPECT_EQ(std::system(line.c_str()), 0) << line;
}

}  // namespace

TEST_F(LongTransfers, TakeNoMoreTimeThanLftp) {
  if (!speed::tableFile()) GTEST_SKIP() << "it needs a quiet computer and an optimised build";
  const int megabytes = setting("QUORVANTA_MEGABYTES", 1024);
  lftp();
  constexpr int folders = 10;
  const int filesInEach = setting("QUORVANTA_FILES", 1000) / folders;
  const FtpServer server;
  const std::string aside = server.home() + "/../lftp";
  const std::string line = getenv("IN_SLOW_NETWORK") ? ", slow line" : "";
  // The server sleeps for some tenths of a second once somebody has left, and the next one waits.
  // So a guest wakes it before each run, and stays.
  std::list<CFtpSite> guests;
  const auto timeOf = [&](const std::function<void()>& run) {
    EXPECT_EQ(guests.emplace_back(valuesOf(server)).Connect(), CFtpSite::connected);
    return speed::secondsOf(run);
  };
  // The best of two runs each. Who comes first finds another machine, so that changes. A slow line
  // is always the same.
  const int turns = line.empty() ? 2 : 1;
  struct Best {
    double ours = 1e9, theirs = 1e9;
  };
  const auto race = [&](const std::string& what, const CFileDataList& down) {
    Best fetched, putUp;
    for (int turn = 0; turn < turns; ++turn) {
      const bool areFirst = turn > 0;
      for (const bool isOurs : {areFirst, !areFirst}) {
        double& best = isOurs ? fetched.ours : fetched.theirs;
        best = std::min(best, timeOf([&] {
                          if (isOurs) return carry(CProgressDlg::download, server, down);
                          runLftp(server, "mirror /there " + aside);
                        }));
      }
      CFileDataList up;
      up.m_bKeepsFolders = TRUE;
      up.AddTree("C:\\Here", "*.*");
      for (const bool isOurs : {areFirst, !areFirst}) {
        std::filesystem::remove_all(server.home() + "/there");
        server.write("there/empty", "");
        double& best = isOurs ? putUp.ours : putUp.theirs;
        best = std::min(best, timeOf([&] {
                          if (isOurs) return carry(CProgressDlg::upload, server, up);
                          runLftp(server, "mirror -R " + aside + " /there");
                        }));
      }
      std::filesystem::remove_all(aside);
      std::filesystem::remove_all(platform::hostPath("C:\\Here"));
    }
    speed::report({what + " fetched by FTP" + line, fetched.ours, "lftp", fetched.theirs});
    speed::report({what + " put up by FTP" + line, putUp.ours, "lftp", putUp.theirs});
    std::filesystem::remove_all(server.home() + "/there");
  };
  CFileDataList items;
  for (int folder = 0; folder < folders; ++folder) {
    const std::string name = "folder" + std::to_string(folder);
    for (int file = 0; file < filesInEach; ++file)
      server.write("there/" + name + "/page" + std::to_string(file) + ".htm",
                   std::string(2000, 'p'));
    items.Add(CFileData(name.c_str(), TRUE, ("/there/" + name).c_str(), 0));
  }
  items.m_bKeepsFolders = TRUE;
  race(std::to_string(folders * filesInEach) + " small files", items);

  for (int transfers = 0; transfers < 2 * turns; ++transfers)
    answerBox("You are about to make a large data transfer");
  const std::size_t size = static_cast<std::size_t>(megabytes) << 20;
  server.write("there/film", std::string(size, 'f'));
  items = {};
  items.Add(CFileData("film", FALSE, "/there/film", size));
  race("a file of " + std::to_string(megabytes) + " MB", items);
}

TEST_F(LongTransfers, SynchroniseTreesToTheLastFile) {
  const int filesInEach = (speed::tableFile() ? 10'000 : 200) / 20;
  const FtpServer server;
  for (int folder = 0; folder < 10; ++folder) {
    for (int file = 0; file < filesInEach; ++file) {
      const std::string name = std::to_string(folder) + "/" + std::to_string(file);
      server.write("there/both" + name + ".there", name);
      write(("C:\\Here\\both" + name + ".here").c_str(), name);
    }
  }
  double theirTime = 0;
  if (speed::tableFile()) {
    lftp();
    theirTime = speed::secondsOf([&] {
      runLftp(server, "mirror /there " + server.home() + "/../lftp; mirror -R " +
                          platform::hostPath("C:\\Here") + " /lftp");
    });
  }
  const double ourTime = speed::secondsOf([&] {
    CTransferThread::Start({CProgressDlg::synchronize,
                            valuesOf(server),
                            "C:\\Here",
                            "/there",
                            {},
                            SynchChoices(),
                            {}});
    finish();
  });
  if (speed::tableFile())
    speed::report(
        {"two folders with 10,000 files synchronised", ourTime, "lftp, both ways", theirTime});
  CFileDataList here;
  here.AddTree("C:\\Here", "*.*");
  EXPECT_EQ(here.GetSize(), 10 + 20 * filesInEach);
  CFtpSite site(valuesOf(server));
  ASSERT_EQ(site.Connect(), CFtpSite::connected);
  CSynchronisation again(site, {});
  ASSERT_TRUE(again.Compare("C:\\Here", "/there"));
  EXPECT_EQ(again.GetDownloads().GetSize(), 0);
  EXPECT_EQ(again.GetUploads().GetSize(), 0);
}

// --- Kills ---

namespace {

constexpr int files = 6, kilobytesASecond = 2000;
constexpr char killedServer[] = "SOFTWARE\\Killed Server";

std::string nameOf(int file) { return "page" + std::to_string(file); }
// Each version is longer than the one before.
std::string contentOf(int version, int file) {
  std::string content;
  const std::size_t size = 150'000 + static_cast<std::size_t>(version) * 7;
  while (content.size() < size)
    content += std::to_string(version) + "/" + std::to_string(file * size + content.size()) + " ";
  return content;
}

}  // namespace

// The program that is killed; it goes on with what is unfinished, as the window does.
TEST_F(LongTransfers, DISABLED_GoOn) {
  const auto direction = static_cast<CProgressDlg::Direction>(
      std::atoi(basekit::readText(HKEY_LOCAL_MACHINE, killedServer, "Direction")));
  const bool isUpload = direction == CProgressDlg::upload;
  FtpSiteValues site;
  site.name = "Site";
  site.server = basekit::readText(HKEY_LOCAL_MACHINE, killedServer, "Server");
  site.userName = "ann";
  site.password = "secret";
  site.anonymous = FALSE;
  for (int i = 0; i < 4; ++i) {
    platform::test::answer("Warning", IDC_YES_TO_ALL);
    platform::test::answer(IDD_MESSAGE_BOX, [](HWND box) {  // the server has gone
      char said[1000] = "";
      GetDlgItemText(box, IDC_MESSAGE_TEXT, said, sizeof said);
      std::printf("%s\n", said);
      std::fflush(stdout);
      SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
    });
  }
  const CTransferJournal journal(isUpload ? CTransferJournal::upload : CTransferJournal::download);
  const std::vector<int> jobs = journal.GetJobs();
  TransferJob job{site, "C:\\Here", "/there", {}};
  if (!jobs.empty()) {
    ASSERT_TRUE(journal.ReadJob(jobs[0], job));
  } else if (isUpload) {
    job.items.AddTree("C:\\Here", "*.*");
  } else {
    CFtpSite server(site);
    ASSERT_EQ(server.Connect(), CFtpSite::connected);
    ASSERT_TRUE(server.List("/there", job.items));
  }
  basekit::writeValue(HKEY_LOCAL_MACHINE, killedServer, "Running", DWORD{1});
  CTransferThread::Start({direction,
                          job.site,
                          job.localFolder,
                          job.remoteFolder,
                          job.items,
                          {},
                          {},
                          jobs.empty() ? -1 : jobs[0]});
  finish();
  std::_Exit(journal.HasJobs() ? 1 : 0);
}

TEST_F(LongTransfers, LeaveOldOrNewFilesWhateverIsKilled) {
  const int kills = setting("QUORVANTA_KILLS", 2);
  const unsigned seed = std::random_device()();
  std::mt19937 chance(seed);
  SCOPED_TRACE("seed " + std::to_string(seed));
  FtpServer server(FtpServer::proftpd, kilobytesASecond);
  basekit::writeValue(HKEY_LOCAL_MACHINE, killedServer, "Server",
                      CString(server.address().c_str()));
  const std::string here = platform::hostPath("C:\\Here"), there = server.home() + "/there";
  server.write("there/" + nameOf(0), "");
  CreateDirectoryPath("C:\\Here");
  const auto content = [](const std::string& folder, int file) {
    return platform::readHostFile(folder + "/" + nameOf(file)).value_or("");
  };
  for (int kill = 1, cut = 0; kill <= kills; ++kill) {
    const bool isUpload = chance() % 2, killsServer = chance() % 3 == 0;
    const std::string& target = isUpload ? there : here;
    std::vector<std::string> before;
    for (int file = 0; file < files; ++file) {
      before.push_back(content(target, file));
      if (isUpload) {
        write(("C:\\Here\\" + nameOf(file)).c_str(), contentOf(kill, file));
      } else {
        server.write("there/" + nameOf(file), contentOf(kill, file));
      }
    }
    basekit::writeValue(HKEY_LOCAL_MACHINE, killedServer, "Direction",
                        CString(isUpload ? "1" : "0"));
    const std::string where = std::to_string(kill) + (isUpload ? " up" : " down") +
                              (killsServer ? ", server killed" : ", program killed");
    basekit::writeValue(HKEY_LOCAL_MACHINE, killedServer, "Running", DWORD{0});
    {
      OtherProgram program("LongTransfers.DISABLED_GoOn");
      while (basekit::readNumber(killedServer, "Running") == 0) std::this_thread::yield();
      std::this_thread::sleep_for(std::chrono::milliseconds(chance() % 800));
      if (killsServer) {
        server.kill();
        program.end();
        server.restart();
      }
    }
    for (int file = 0; file < files; ++file) {
      const std::string now = content(target, file), whole = contentOf(kill, file);
      const bool isNewThere = isUpload && before[static_cast<std::size_t>(file)].empty();
      EXPECT_TRUE(now == before[static_cast<std::size_t>(file)] || now == whole ||
                  (isNewThere && whole.starts_with(now)))
          << where << ": " << nameOf(file) << " has " << now.size() << " bytes";
      cut += now != whole;
    }
    EXPECT_EQ(OtherProgram("LongTransfers.DISABLED_GoOn").end(), 0) << where;
    int count = 0;
    for (const auto& entry : std::filesystem::directory_iterator(target)) {
      ++count;
      EXPECT_TRUE(entry.path().filename().string().starts_with("page")) << where << entry.path();
    }
    EXPECT_EQ(count, files) << where;
    for (int file = 0; file < files; ++file)
      EXPECT_EQ(content(target, file) == contentOf(kill, file), true) << where << nameOf(file);
    if (HasFailure()) return;
    if (kill == kills) std::printf("%d kills, %d files weren't there yet\n", kills, cut);
  }
}
