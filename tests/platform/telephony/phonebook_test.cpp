/*
 * Checks how phone book entries are stored, listed, refused, renamed and deleted through the RAS
 * functions, and looks into the registry where they are kept. Entry names count in any case. A
 * rename takes the password and the suite's own keys below the entry along. The longest test kills
 * a program again and again while it renames, and lets a new program check that the entry is
 * whole. The last test finds functions by name in two libraries and reads error texts.
 */
#include "tests/platform/telephony/phonebook.h"

#include "platform/kernel/modules/modules.h"
#include "platform/registry/registry.h"
#include "tests/support/second_program.h"

namespace {

std::vector<std::string> entryNames() {
  DWORD size = 0;
  DWORD count = 0;
  // The first call has no buffer and reports the size to provide. The book must hold at least one
  // entry, because the second call needs a first element to carry dwSize.
  EXPECT_EQ(RasEnumEntries(nullptr, nullptr, nullptr, &size, &count), ERROR_BUFFER_TOO_SMALL);
  std::vector<RASENTRYNAME> names(size / sizeof(RASENTRYNAME));
  names.front().dwSize = sizeof(RASENTRYNAME);
  EXPECT_EQ(RasEnumEntries(nullptr, nullptr, names.data(), &size, &count), 0u);
  std::vector<std::string> texts;
  for (const RASENTRYNAME& name : names) texts.emplace_back(name.szEntryName);
  return texts;
}

TEST(PhoneBook, EntriesAreKeptByNameInAnyCase) {
  makeEntry("Work", "555-0100");
  makeEntry("Home", "555-0101");
  makeEntry("WORK", "555-0102");
  // "WORK" changed the entry that was there: it keeps its first spelling and its place in the
  // list, and the number below is the new one.
  EXPECT_THAT(entryNames(), testing::ElementsAre("Work", "Home"));

  RASENTRY entry{};
  entry.dwSize = sizeof entry;
  DWORD size = 0;
  EXPECT_EQ(RasGetEntryProperties(nullptr, "work", nullptr, &size, nullptr, nullptr),
            ERROR_BUFFER_TOO_SMALL);
  EXPECT_EQ(size, 1768u);
  EXPECT_EQ(RasGetEntryProperties(nullptr, "work", &entry, &size, nullptr, nullptr), 0u);
  EXPECT_STREQ(entry.szLocalPhoneNumber, "555-0102");

  // The suite finds the settings of every entry there.
  HKEY key;
  EXPECT_EQ(RegOpenKey(HKEY_CURRENT_USER, "RemoteAccess\\Profile\\Work", &key), 0);
  RegCloseKey(key);
  EXPECT_EQ(RasDeleteEntryW(nullptr, u"Work"), 0u);
  // The entry's key has to go with it, or the suite would still find settings for an entry that no
  // longer exists.
  EXPECT_NE(RegOpenKey(HKEY_CURRENT_USER, "RemoteAccess\\Profile\\Work", &key), 0);
  EXPECT_EQ(RasGetEntryProperties(nullptr, "Work", &entry, &size, nullptr, nullptr),
            ERROR_CANNOT_FIND_PHONEBOOK_ENTRY);
}

TEST(PhoneBook, RefusesWhatCouldOnlyBeStoredWrong) {
  RASENTRY entry = modemEntry("1");
  // A name becomes a registry key below RemoteAccess\Profile, where a backslash would split "a\b"
  // into two keys.
  for (const char* name : {"", " ", ".hidden", "a\\b", "Home\\"}) {
    EXPECT_EQ(RasSetEntryProperties(nullptr, name, &entry, sizeof entry, nullptr, 0),
              ERROR_INVALID_NAME)
        << name;
  }
  EXPECT_EQ(RasSetEntryProperties(nullptr, "Short", &entry, 100, nullptr, 0), ERROR_BUFFER_INVALID);
  // Fills the field to its last char, so there is no terminating null and the number has no end
  // within it.
  std::memset(entry.szLocalPhoneNumber, '5', sizeof entry.szLocalPhoneNumber);
  EXPECT_EQ(RasSetEntryProperties(nullptr, "Endless", &entry, sizeof entry, nullptr, 0),
            ERROR_INVALID_PARAMETER);
}

TEST(PhoneBook, KeepsPasswordsEnciphered) {
  makeEntry("Home", "555-0101");
  RASDIALPARAMS parameters = dialParameters("Home", "p/ann@isp.example", "correct horse");
  ASSERT_EQ(RasSetEntryDialParams(nullptr, &parameters, FALSE), 0u);

  HKEY key;
  ASSERT_EQ(RegOpenKey(HKEY_CURRENT_USER, "RemoteAccess\\Profile\\Home", &key), 0);
  std::string stored(500, '\0');
  DWORD storedSize = static_cast<DWORD>(stored.size());
  EXPECT_EQ(RegQueryValueEx(key, "Password", nullptr, nullptr,
                            reinterpret_cast<BYTE*>(stored.data()), &storedSize),
            0);
  RegCloseKey(key);
  // Searches the raw value for a part of the password. The buffer is longer than the value, and
  // the zeros behind it can't match.
  EXPECT_EQ(stored.find("correct"), std::string::npos);

  BOOL hasPassword = FALSE;
  RASDIALPARAMS read = dialParameters("Home");
  EXPECT_EQ(RasGetEntryDialParams(nullptr, &read, &hasPassword), 0u);
  EXPECT_TRUE(hasPassword);
  EXPECT_STREQ(read.szPassword, "correct horse");
  EXPECT_STREQ(read.szUserName, "p/ann@isp.example");

  // The shared beginning of both names: with "me\Suite" it gives the key below Home, with
  // "use\Suite" the one below House after the rename.
  const std::string place = "RemoteAccess\\Profile\\Ho";
  RegSetValue(HKEY_CURRENT_USER, (place + "me\\Suite").c_str(), REG_SZ, "its own", 0);
  EXPECT_EQ(RasRenameEntry(nullptr, "Home", "House"), 0u);
  char kept[20] = "";
  LONG room = sizeof kept;
  RegQueryValue(HKEY_CURRENT_USER, (place + "use\\Suite").c_str(), kept, &room);
  // The key that the suite added below the old name has to be found below the new one.
  EXPECT_STREQ(kept, "its own");
  read = dialParameters("House");
  EXPECT_EQ(RasGetEntryDialParams(nullptr, &read, &hasPassword), 0u);
  EXPECT_STREQ(read.szPassword, "correct horse");
  // TRUE removes the stored password, whatever password the structure holds.
  EXPECT_EQ(RasSetEntryDialParams(nullptr, &read, TRUE), 0u);
  EXPECT_EQ(RasGetEntryDialParams(nullptr, &read, &hasPassword), 0u);
  EXPECT_FALSE(hasPassword);
  // The structure still held the old password from the call before, so the function must clear the
  // field and not just leave it alone.
  EXPECT_STREQ(read.szPassword, "");
}

// Under one of its two names, and with its password, whenever the renaming program dies.
TEST(PhoneBook, AnEntryIsWholeWhateverBecomesOfItsRenaming) {
  const auto passwordOf = [](const char* name) {
    RASDIALPARAMS parameters = dialParameters(name);
    BOOL hasPassword = FALSE;
    const DWORD error = RasGetEntryDialParams(nullptr, &parameters, &hasPassword);
    // "none" stands for a name without an entry. An entry that lost its password would give an
    // empty text instead, and the check below tells the two apart.
    return error == 0 ? std::string(parameters.szPassword) : "none";
  };
  {
    // Making, renaming and reading happen in separate programs, so the result comes from what is
    // stored and not from the memory of one process.
    SecondProgram begin([](const auto&) {
      makeEntry("Home", "555-1212");
      RASDIALPARAMS parameters = dialParameters("Home", "ann", "secret");
      RasSetEntryDialParams(nullptr, &parameters, FALSE);
    });
    begin.end();
  }
  for (int run = 0; run < 40; ++run) {
    SecondProgram renamer([](const auto& tell) {
      // The run before may have been killed while the entry was called Away. If it is Home
      // already, this rename fails and its result doesn't matter.
      RasRenameEntry(nullptr, "Away", "Home");
      // Told before the endless loop, so the kill falls into the renaming and not into the start
      // of the program.
      tell(1);
      for (;;) {
        RasRenameEntry(nullptr, "Home", "Away");
        RasRenameEntry(nullptr, "Away", "Home");
      }
    });
    ASSERT_EQ(renamer.told(), 1u);
    ::usleep(static_cast<unsigned>(run) * 997 % 3000);
    // The pause before this differs from run to run and stays below 3 ms: run 1 waits 997
    // microseconds, run 4 waits 3988 % 3000 = 988. The kills therefore hit different points of a
    // rename.
    renamer.kill();
    SecondProgram reader([&](const auto& tell) {
      // Exactly one name must exist, and with its password. Both names, neither of them or an
      // empty password give other texts and so the answer 2.
      const std::string found = passwordOf("Home") + passwordOf("Away");
      tell(found == "secretnone" || found == "nonesecret" ? 1 : 2);
    });
    ASSERT_EQ(reader.told(), 1u) << "run " << run;
  }
}

TEST(PhoneBook, FunctionsAreFoundByTheirNames) {
  // One library is named by its full path in capitals and the other by its bare name without
  // extension; both forms have to be found.
  const HMODULE ras = LoadLibrary("C:\\WINDOWS\\SYSTEM32\\RASAPI32.DLL");
  const HMODULE old = LoadLibrary("RNAPH");
  for (const char* name : {"RasDialA", "RasHangUpA", "RasEnumDevicesA", "RasGetErrorStringA",
                           "RasGetConnectionStatistics", "RasDeleteEntryW"}) {
    EXPECT_NE(GetProcAddress(ras, name), nullptr) << name;
  }
  EXPECT_NE(GetProcAddress(old, "RasDeleteEntryA"), nullptr);
  char text[64];
  EXPECT_EQ(RasGetErrorString(ERROR_LINE_BUSY, text, sizeof text), 0u);
  EXPECT_STREQ(text, "The phone line is busy.");
  EXPECT_EQ(RasGetErrorString(752, text, sizeof text), 0u);
  EXPECT_STREQ(text, "The log-on script has an error.");
  // 752 still has a text, while the number after it is refused instead of getting a made-up one.
  EXPECT_EQ(RasGetErrorString(753, text, sizeof text), ERROR_INVALID_PARAMETER);
}

}  // namespace
