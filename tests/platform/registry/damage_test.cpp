// A registry file that is damaged: by the disk, or by somebody who wrote into it.
#include <fstream>
#include <random>
#include <sstream>

#include "platform/kernel/processes/notice.h"
#include "platform/kernel/processes/session.h"
#include "tests/platform/registry/registry_helpers.h"
#include "tests/support/second_program.h"

using testing::HasSubstr;

namespace {

// Turns page numbers into places in the file, so it has to match the page size of the database.
constexpr std::size_t pageSize = 4096;
constexpr int accounts = 200;

std::string registryFile() { return platform::sessionFile("registry.sqlite"); }

std::string contentOf(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return (std::ostringstream() << file.rdbuf()).str();
}

// What was set aside.
std::vector<std::string> damagedRegistries() {
  std::vector<std::string> contents;
  for (const auto& entry : std::filesystem::directory_iterator(platform::sessionFolder())) {
    const std::string name = entry.path().filename();
    if (name.starts_with("registry-damaged-") && name.ends_with(".sqlite")) {
      contents.push_back(contentOf(entry.path()));
    }
  }
  return contents;
}

// Creates the key when it is missing, so a lost account shows up as one without its password and
// not as a failed open.
HKEY account(int number) {
  return made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Accounts\\" + std::to_string(number));
}

// The 100 dots make "password 7 1" 112 bytes long. 200 such texts need more than five pages, so a
// single bad page can't hold them all.
std::string passwordOf(int number, const std::string& version) {
  return "password " + std::to_string(number) + ' ' + version + std::string(100, '.');
}

void writeAccounts(const std::string& version) {
  for (int i = 0; i < accounts; ++i) {
    const HKEY key = account(i);
    setText(key, "Password", passwordOf(i, version));
    RegCloseKey(key);
  }
}

std::uint32_t countAccounts(const std::string& version) {
  std::uint32_t found = 0;
  for (int i = 0; i < accounts; ++i) {
    const HKEY key = account(i);
    // The comparison adds 1 or 0. An account that fell back to an older version doesn't count, nor
    // does a missing password, which textOf gives as an error text.
    found += textOf(key, "Password") == passwordOf(i, version);
    RegCloseKey(key);
  }
  return found;
}

// A program that starts, does this, and ends. What it tells, or 0.
std::uint32_t inAProgram(const std::function<std::uint32_t()>& run) {
  SecondProgram program([&](const auto& tell) { tell(run()); });
  const std::uint32_t told = program.told();
  program.end();
  return told;
}

void damage(std::size_t page, std::mt19937& random) {
  // Opened for reading and writing, the file keeps its content and its size; with out alone it
  // would be emptied.
  std::fstream file(registryFile(), std::ios::binary | std::ios::in | std::ios::out);
  file.seekp(static_cast<std::streamoff>(page * pageSize));
  for (std::size_t i = 0; i < pageSize; ++i) file.put(static_cast<char>(random()));
}

// One that holds accounts, and whose loss hides no other.
std::size_t pageOfAccounts() {
  const std::string content = contentOf(registryFile());
  // SQLite begins a b-tree page with its type, and 0x0A is a leaf of an index. A leaf has no pages
  // below it, so only its own entries are lost with it.
  constexpr char leaf = 0x0A;
  for (std::size_t place = 0;
       (place = content.find("password ", place + 1)) != std::string::npos;) {
    // Rounds down to the start of the page: place 10000 is on page 2, whose type is at 8192.
    if (content[place / pageSize * pageSize] == leaf) return place / pageSize;
  }
  // ADD_FAILURE marks the test as failed but goes on, so a page number still has to be returned.
  ADD_FAILURE() << "no page with accounts";
  return 0;
}

}  // namespace

TEST(DamagedRegistry, NoBadPageCostsAnAccount) {
  // A fixed seed damages with the same sequence of numbers in each run of the test.
  std::mt19937 random(1);
  // writeAccounts returns nothing, so the comma supplies the number that inAProgram has to tell.
  inAProgram([] { return writeAccounts("1"), 1; });
  for (int run = 0; run < 20; ++run) {
    // The first start after a change keeps a copy.
    ASSERT_EQ(inAProgram([] { return countAccounts("1"); }), accounts) << "run " << run;
    const std::size_t pages = std::filesystem::file_size(registryFile()) / pageSize;
    // With few pages the random choice would hit the same ones again and again.
    ASSERT_GT(pages, 50u);
    damage(random() % pages, random);
    // Starts on the damaged file and gets less than 30 ms before it goes out of scope. The count
    // at the top of the next round then has to cope with a repair that may have stopped halfway.
    SecondProgram killedWhileItRepairs([](const auto&) { countAccounts("1"); });
    ::usleep(random() % 30'000);
  }
  // Not each round has to set a file aside, so more than half of the 20 is enough.
  EXPECT_GT(damagedRegistries().size(), 10u);
}

TEST(DamagedRegistry, NoBadByteInItsHeaderCostsAnAccountOrKeepsItFromSaving) {
  inAProgram([] { return writeAccounts("1"), 1; });
  // The header of an SQLite file is its first 100 bytes. They are changed one after the other,
  // each on top of the repairs before it.
  for (std::streamoff place = 0; place < 100; ++place) {
    // Each round saves a new version, so accounts from an older copy can't pass for those just
    // written.
    const std::string version = std::to_string(place);
    ASSERT_EQ(inAProgram([&] { return writeAccounts(version), countAccounts(version); }), accounts)
        << "can't be saved after byte " << place - 1;
    // One more start after the change, so that a copy with this version exists before the byte is
    // damaged.
    inAProgram([&] { return countAccounts(version); });
    std::fstream file(registryFile(), std::ios::binary | std::ios::in | std::ios::out);
    file.seekg(place);
    // Exclusive or with a number other than zero changes any byte, while a fixed value might
    // already be there. The first byte, 'S' or 0x53, becomes 0x40.
    const char changed = static_cast<char>(file.get() ^ 0x13);
    // Reading moved the position one byte on, and a file stream needs a seek between reading and
    // writing.
    file.seekp(place);
    file.put(changed);
    // Writes the byte out now; the stream itself lives until the end of the round, after the
    // count.
    file.close();
    EXPECT_EQ(inAProgram([&] { return countAccounts(version); }), accounts) << "byte " << place;
  }
}

TEST(DamagedRegistry, GivesWhatWasChangedSinceTheCopyToo) {
  std::mt19937 random(1);
  inAProgram([] { return writeAccounts("1"), 1; });
  // This start finds version 1 changed and copies it before it writes version 2, so registry.good
  // stays one version behind.
  inAProgram([] { return writeAccounts("2"), 1; });
  ASSERT_EQ(inAProgram([] {
              // Folds the log into the file without a new copy.
              std::filesystem::copy(platform::sessionFile("registry.good"),
                                    platform::sessionFile("older copy"));
              // Opening the registry renews registry.good, so the older copy is taken before this
              // and put back afterwards.
              return countAccounts("2");
            }),
            accounts);
  std::filesystem::rename(platform::sessionFile("older copy"),
                          platform::sessionFile("registry.good"));
  damage(pageOfAccounts(), random);
  const std::uint32_t read = inAProgram([] { return countAccounts("2"); });
  // A page of 4096 bytes has room for at most 36 passwords of 112 bytes, so one bad page costs
  // well under 60 accounts.
  EXPECT_GT(read, accounts - 60u);
  EXPECT_LT(read, std::uint32_t{accounts});
  // What the bad page held comes back from the copy as version 1. If 170 accounts have version 2,
  // the other 30 must have version 1, and none is gone.
  EXPECT_EQ(inAProgram([] { return countAccounts("1"); }), accounts - read);
}

TEST(DamagedRegistry, ProgramsThatRunGoOverToTheRepairedOne) {
  std::mt19937 random(1);
  inAProgram([] { return writeAccounts("1"), 1; });
  // Each byte in this pipe starts one round in the running program and is also the number it
  // writes, so the test decides when that program meets the repaired file.
  int go[2];
  ASSERT_EQ(::pipe(go), 0);
  SecondProgram running([&](const auto& tell) {
    tell(countAccounts("1"));
    char next;
    while (::read(go[0], &next, 1) == 1) {
      setText(account(0), "Number", std::string(1, next));
      tell(countAccounts("1"));
    }
  });
  ASSERT_EQ(running.told(), std::uint32_t{accounts});
  for (const char number : {'1', '2', '3'}) {
    damage(pageOfAccounts(), random);
    // Another program comes across the damage first and repairs it, while the running one still
    // has the earlier file open.
    EXPECT_EQ(inAProgram([] { return countAccounts("1"); }), std::uint32_t{accounts});
    ASSERT_EQ(::write(go[1], &number, 1), 1);
    EXPECT_EQ(running.told(), std::uint32_t{accounts});
    // Read by a third program, the number proves that the running one wrote into the repaired file
    // and not into the one set aside.
    EXPECT_EQ(
        inAProgram([] { return static_cast<std::uint32_t>(textOf(account(0), "Number")[0]); }),
        static_cast<std::uint32_t>(number));
  }
  EXPECT_EQ(damagedRegistries().size(), 3u);
}

// The damage shows only when somebody reads that far.
TEST(DamagedRegistry, AFileWithDamagedPagesIsNeverWrittenOver) {
  SecondProgram user([](const auto&) {
    const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Letters");
    for (int i = 0; i < 10; ++i) setText(key, std::to_string(i), std::string(500'000, 'x'));
  });
  user.end();
  const std::string path = platform::sessionFile("registry.sqlite");
  std::string content = contentOf(path);
  // The values must have reached the file itself and not just its log, or there would be little to
  // damage.
  ASSERT_GT(content.size(), 1'000'000u);
  // The first page stays whole, so the file still looks like a database when it is opened.
  std::fill(content.begin() + 4096, content.end(), 'x');
  // The temporary stream closes at the end of the statement, so the damage is on the disk before
  // the reader starts.
  std::ofstream(path, std::ios::binary) << content;

  SecondProgram reader([](const auto& tell) {
    HKEY key;
    const LONG result = RegOpenKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Letters", &key);
    tell(static_cast<std::uint32_t>(result));
  });
  // Either answer will do: the damage is reported, or the key is missing from a registry that was
  // begun anew.
  EXPECT_THAT(reader.told(), testing::AnyOf(ERROR_BADDB, ERROR_FILE_NOT_FOUND));
  reader.end();
  setText(made(HKEY_LOCAL_MACHINE, "SOFTWARE\\New"), "x", "works");
  const auto kept = damagedRegistries();
  ASSERT_EQ(kept.size(), 1u);
  // EXPECT_EQ would print both contents, megabytes of them, when they differ.
  EXPECT_TRUE(kept[0] == content) << "the damaged file was changed";
}

TEST(DamagedRegistry, IsSetAsideAndReported) {
  // Lacks even the text that an SQLite file starts with, unlike the files above that were damaged
  // inside.
  const std::string damage = "This is no database. " + std::string(5000, 'x');
  std::ofstream(platform::sessionFile("registry.sqlite"), std::ios::binary) << damage;
  setText(made(HKEY_LOCAL_MACHINE, "SOFTWARE\\New"), "x", "works");
  EXPECT_THAT(damagedRegistries(), testing::ElementsAre(damage));
  EXPECT_THAT(contentOf(platform::sessionFile("registry.log")), HasSubstr("is damaged"));
  const auto notice = platform::WaitingNotice::take();
  ASSERT_TRUE(notice) << "the user isn't told";
  EXPECT_THAT(notice->text(), HasSubstr("damaged"));
}
