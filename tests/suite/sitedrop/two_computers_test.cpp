// One site, edited by hand there and on two computers that synchronise with it. Whatever happens,
// no file is older, cut or missing afterwards. QUORVANTA_ROUNDS sets how long that goes on, and
// QUORVANTA_SEED how; from the tenth round on both work at once, and are killed now and then.
#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>

#include <fstream>
#include <random>
#include <thread>

#include "platform/kernel/files/paths.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "tests/suite/sitedrop/web_space.h"
#include "tests/support/other_program.h"
#include "tests/support/scratch_folder.h"

namespace {

namespace fs = std::filesystem;

// The child programs are separate processes, so the server's address reaches them through the
// environment.
constexpr char siteVariable[] = "QUORVANTA_TEST_SITE";
// Rounds count from 0, so the usual 3 never get this far; QUORVANTA_ROUNDS must be at least 11 for
// one round at once.
constexpr int sequentialRounds = 10;

int setting(const char* name, int usual) {
  const char* const value = getenv(name);
  return value ? std::atoi(value) : usual;
}

// Several pairs differ only in letter case or in how an umlaut is composed: two files on the site,
// but possibly one on a computer.
const std::vector<std::string> names = {"index.html",
                                        "Index.html",
                                        "news.htm",
                                        "NEWS.HTM",
                                        " led by a blank.txt",
                                        "two  blanks .txt",
                                        "Gr\u00FC\u00DFe.htm",
                                        "Gru\u0308\u00DFe.htm",
                                        "#1 100% & more.htm",
                                        "-rf",
                                        ".hidden",
                                        "what?.htm",
                                        "CON.htm",
                                        std::string(250, 'l'),
                                        "sub/page.htm",
                                        "Sub/page.htm",
                                        "sub/\u65E5\u672C.htm"};

// A version begins with its date and size, so that it can be told whether all of it is there.
std::string contentOf(std::int64_t date) {
  // Runs from 0 to 6 and changes with each minute, so successive versions differ in size: kind 0
  // is just the date and a blank, kind 6 has at least 1,080,000 bytes.
  const std::int64_t kind = date / 60 % 7;
  const auto size = static_cast<std::size_t>(kind * kind * 30'000);
  std::string content = std::to_string(date) + " ";
  while (content.size() < size) content += std::to_string(date + static_cast<int>(content.size()));
  return content;
}

// Where somebody keeps the pages: a computer, whose names differ in more than letter case, or the
// site.
class Place {
 public:
  Place(std::string name, std::string folder, bool isSite)
      : name_(std::move(name)), folder_(std::move(folder)), isSite_(isSite) {
    fs::create_directories(folder_);
  }

  // The version is finished outside the folder, with its time and owner, and then renamed into
  // place, so a synchronisation at work meets the former file or the new one, but no half of
  // either.
  void edit(const std::string& name, std::int64_t date) {
    const fs::path draft = folder_ + "/../draft";
    // The stream is a temporary and closes at the end of this statement; a later flush would undo
    // the time that is set next.
    std::ofstream(draft, std::ios::binary) << contentOf(date);
    const timespec times[] = {{date, 0}, {date, 0}};
    ::utimensat(AT_FDCWD, draft.c_str(), times, 0);
    give(draft);
    const fs::path path = find(name);
    makeFolder(path.parent_path());
    fs::rename(draft, path);
    newest_[keyOf(path)] = date;
  }
  void rename(const std::string& from, const std::string& to) {
    const fs::path source = find(from), target = find(to);
    if (!fs::exists(source) || fs::exists(target)) return;
    makeFolder(target.parent_path());
    // A file without an entry gets date 0 here, which afterwards asks no more than that it exists.
    const std::int64_t date = newest_[keyOf(source)];
    newest_.erase(keyOf(source));
    // A synchronisation may have put a file there since the look above; the flag makes the kernel
    // refuse instead of replacing it.
    if (::renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0)
      newest_[keyOf(target)] = date;
  }
  void remove(const std::string& name) {
    const fs::path path = find(name);
    newest_.erase(keyOf(path));
    fs::remove(path);
  }

  // By their keys.
  std::map<std::string, std::int64_t> check() {
    std::map<std::string, std::int64_t> found;
    for (const auto& entry : fs::recursive_directory_iterator(folder_)) {
      const std::string name = entry.path().filename();
      // The test's own error_log holds an x, which would read as date 0 and fail against the
      // expected "0 ".
      if (!entry.is_regular_file() || isUpload(name.c_str()) || isPart(name.c_str()) ||
          name == "error_log")
        continue;
      // An unreadable file counts as empty and so fails below, since even the shortest version has
      // a date and a blank.
      const std::string content = platform::readHostFile(entry.path()).value_or("");
      const std::int64_t date = std::atoll(content.c_str());
      EXPECT_TRUE(content == contentOf(date))
          << name_ << " " << entry.path() << " is cut: " << content.size() << " bytes of " << date;
      const auto [place, isNew] = found.emplace(keyOf(entry.path()), date);
      EXPECT_TRUE(isNew) << name_ << " has " << entry.path() << " twice";
    }
    // Newer is fine, as another place may have brought it. Missing is a failure even if the file
    // was removed or renamed elsewhere, because a place forgets only what was done in it.
    for (const auto& [key, date] : newest_) {
      const auto now = found.find(key);
      if (now == found.end())
        ADD_FAILURE() << name_ << " has lost " << key << " of " << date;
      else
        EXPECT_GE(now->second, date) << name_ << " has an old " << key;
    }
    // From now on, versions that came by synchronisation may not be lost either.
    newest_ = found;
    return found;
  }

 private:
  // The site tells Index.html from index.html; a computer has one key for both.
  std::string keyOf(const fs::path& path) const {
    const std::string relative = path.lexically_relative(folder_);
    return isSite_ ? relative : platform::foldedName(relative);
  }
  // A person sees one file, however its name is written.
  fs::path find(const std::string& name) const {
    const fs::path wanted = fs::path(folder_) / name;
    if (!isSite_)
      for (const auto& entry : fs::recursive_directory_iterator(folder_))
        if (keyOf(entry.path()) == keyOf(wanted)) return entry.path();
    // Nothing there has this name yet, but its folder may exist in another spelling: with "sub"
    // present, "Sub/page.htm" becomes "sub/page.htm". The recursion ends at a name without a
    // folder.
    const fs::path folder = fs::path(name).parent_path();
    return folder.empty() || isSite_ ? wanted : find(folder) / wanted.filename();
  }
  void makeFolder(const fs::path& path) const {
    fs::create_directories(path);
    give(path);
  }
  void give(const fs::path& path) const {
    EXPECT_TRUE(!isSite_ || ::chown(path.c_str(), 65534, 65534) == 0);
  }

  const std::string name_, folder_;
  const bool isSite_;
  std::map<std::string, std::int64_t> newest_;
};

}  // namespace

// The program on each of them. Whoever doesn't want to be asked about each file says no to what he
// is asked all the same.
TEST_F(WebSpace, DISABLED_SynchronisesOnce) {
  FtpSiteValues site;
  site.name = "Site";
  site.server = getenv(siteVariable);
  site.userName = "ann";
  site.password = "secret";
  site.anonymous = FALSE;
  // Nobody sits at this process, so the answers must be waiting before the transfer starts.
  for (int i = 0; i < 20; ++i) {
    platform::test::answer("Warning", IDC_NO_TO_ALL);
    platform::test::answer(IDD_MESSAGE_BOX, IDC_MESSAGE_BUTTON);
  }
  SynchChoices choices;
  choices.confirmOverwrites = FALSE;
  CTransferThread::Start({CProgressDlg::synchronize, site, "C:\\Web", "/site", {}, choices, {}});
  while (CTransferThread::CountRunning() > 0) SleepAndDispatch(10);
  // Leaves at once, without destructors or the rest of the test run; synchronise() expects the 0.
  std::_Exit(0);
}

class TwoComputers : public WebSpace, public testing::WithParamInterface<FtpServer::Kind> {};
INSTANTIATE_TEST_SUITE_P(Real, TwoComputers,
                         testing::Values(FtpServer::vsftpd, FtpServer::proftpd,
                                         FtpServer::pureftpd));

TEST_P(TwoComputers, LoseNothingThatSomebodyHasWritten) {
  constexpr char program[] = "WebSpace.DISABLED_SynchronisesOnce";
  const int rounds = setting("QUORVANTA_ROUNDS", 3);
  std::mt19937 chance(static_cast<unsigned>(setting("QUORVANTA_SEED", 1)));
  const FtpServer server(GetParam());
  server.write("site/error_log", "x");
  ASSERT_EQ(::chmod((server.home() + "/site/error_log").c_str(), 0), 0);
  platform::setHostVariable(siteVariable, server.address());
  const ScratchFolder computers[] = {ScratchFolder("first"), ScratchFolder("second")};
  Place places[] = {{"the site", server.home() + "/site", true},
                    {"the first computer", computers[0].path() + "/drives/c/Web", false},
                    {"the second computer", computers[1].path() + "/drives/c/Web", false}};
  // Each edit adds a minute, so no two versions share a date. Sixty days are 86,400 minutes, which
  // leaves room for as many edits before dates reach the present. Whole minutes matter because
  // common FTP listings show no seconds.
  std::int64_t date = std::time(nullptr) / 60 * 60 - 60 * 24 * 60 * 60;
  const auto nameByChance = [&] { return names[chance() % names.size()]; };
  // Of ten changes about seven are edits, two renames and one a removal. A firstPlace of 1 leaves
  // the site out and picks one of the two computers.
  const auto work = [&](int changes, unsigned firstPlace = 0) {
    for (int i = 0; i < changes; ++i) {
      Place& place = places[firstPlace + chance() % (3 - firstPlace)];
      const unsigned kind = chance() % 10;
      const std::string name = nameByChance(), other = nameByChance();
      if (kind < 7)
        place.edit(name, date += 60);
      else if (kind < 9)
        place.rename(name, other);
      else
        place.remove(name);
    }
  };
  const auto waitUpTo = [&](unsigned milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(chance() % milliseconds));
  };
  // One after the other, so what the second computer uploads reaches the first only at the next
  // call.
  const auto synchronise = [&] {
    for (const ScratchFolder& computer : computers)
      EXPECT_EQ(OtherProgram(program, computer).end(), 0);
  };
  for (int round = 0; round < rounds && !HasFailure(); ++round) {
    SCOPED_TRACE("round " + std::to_string(round));
    work(8);
    if (round >= sequentialRounds) {
      OtherProgram first(program, computers[0]), second(program, computers[1]);
      // Not on the site: no server can compare a file and replace it in one step.
      for (int i = 0; i < 10; ++i) {
        waitUpTo(120);
        work(1, 1);
      }
      // About one round in three. The exit codes of this pair aren't compared, as a killed program
      // has no good one; both must have ended before the folders are checked.
      if (chance() % 3 == 0) first.kill();
      first.end();
      second.end();
      for (Place* const computer : {&places[1], &places[2]}) computer->check();
    }
    synchronise();
    for (Place& place : places) place.check();
  }
  // Once more, so that the first computer also gets what the second uploaded last.
  synchronise();

  // Names are folded because the site may hold both index.html and Index.html while a computer has
  // one of them; its version must match either.
  std::set<std::pair<std::string, std::int64_t>> onSite;
  for (const auto& [name, version] : places[0].check())
    onSite.emplace(platform::foldedName(name), version);
  // Checked in this direction only: the site may have more than a computer can show. Names with a
  // leading dot are left out.
  for (Place* const computer : {&places[1], &places[2]})
    for (const auto& each : computer->check())
      EXPECT_TRUE(each.first[0] == '.' || onSite.contains(each))
          << each.first << " " << each.second;
}
