/*
 * Sets values under one registry key and reads them back by name, by size alone and by index. The
 * fixture asks for that key anew for each test, and the counts and indexes expected below hold
 * only if the key has no values when a test begins. Most checks by name go through one helper that
 * hands back result, type and bytes together.
 */
#include "tests/platform/registry/registry_helpers.h"

using testing::ElementsAre;

namespace {

using Bytes = std::vector<BYTE>;

struct Kept {
  LONG result;
  DWORD type;
  Bytes data;
};

Kept query(HKEY key, const std::string& name, DWORD room) {
  Bytes data(room);
  DWORD size = room;
  // None of the types set below is 99, so a successful call that left the type unwritten would
  // fail the comparison.
  DWORD type = 99;
  const LONG result =
      RegQueryValueEx(key, name.c_str(), nullptr, &type, room ? data.data() : nullptr, &size);
  // The call has put the stored length into size, so 100 bytes of room shrink to 2 for {'d', 0}.
  // After a failure the data keeps its full room and means nothing.
  if (result == ERROR_SUCCESS) data.resize(size);
  return {result, type, data};
}

class RegistryValues : public testing::Test {
 protected:
  const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Values");
};

}  // namespace

TEST_F(RegistryValues, KeepTypeAndBytesUnderAnyName) {
  // Bytes must come back as given: the text without an end stays two bytes long with no zero
  // added, and a type such as 4711 is kept as a plain number.
  const struct {
    std::string name;
    DWORD type;
    Bytes data;
  } values[] = {
      {"", REG_SZ, {'d', 0}},
      {"No end", REG_SZ, {'a', 'b'}},
      {"Multi", REG_MULTI_SZ, {'a', 0, 'b', 0, 0}},
      {"Time", REG_BINARY, {0, 255, 0, 1}},
      {"Empty", REG_BINARY, {}},
      {"<a\\b'\"@x;--> C:\\Mail/in%s", 4711, {1}},
      {std::string(2048, 'i'), REG_DWORD, {1, 2, 3, 4}},
  };
  for (const auto& [name, type, data] : values) {
    ASSERT_EQ(RegSetValueEx(key, name.c_str(), 0, type, data.data(), DWORD(data.size())),
              ERROR_SUCCESS);
  }
  // Reading waits until all are set, so a value that overwrote an earlier one would show.
  for (const auto& [name, type, data] : values) {
    const Kept kept = query(key, name, 100);
    EXPECT_EQ(kept.result, ERROR_SUCCESS) << name;
    EXPECT_EQ(kept.type, type) << name;
    EXPECT_EQ(kept.data, data) << name;
  }
}

TEST_F(RegistryValues, SayHowMuchRoomTheyNeed) {
  setText(key, "Server", "mail.example.net");
  BYTE buffer[5];
  DWORD size = sizeof buffer;
  EXPECT_EQ(RegQueryValueEx(key, "SERVER", nullptr, nullptr, buffer, &size), ERROR_MORE_DATA);
  // The text has 16 letters and its closing zero counts too. The size is reported even though the
  // 5 bytes were too few.
  EXPECT_EQ(size, 17u);
  size = 0;
  EXPECT_EQ(RegQueryValueEx(key, "Server", nullptr, nullptr, nullptr, &size), ERROR_SUCCESS);
  EXPECT_EQ(size, 17u);
  EXPECT_EQ(query(key, "Missing", 10).result, ERROR_FILE_NOT_FOUND);

  DWORD values = 0, longestName = 0, longestData = 0;
  RegQueryInfoKey(key, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, &values, &longestName,
                  &longestData, nullptr, nullptr);
  // The longest name is "Server", 6 without a closing zero, whereas the 17 of the data include
  // one.
  EXPECT_THAT((std::vector{values, longestName, longestData}), ElementsAre(1u, 6u, 17u));
}

TEST_F(RegistryValues, EnumerateInTheOrderInWhichTheyWereFirstSet) {
  for (const char* name : {"2", "10", "1"}) setText(key, name, name);
  setText(key, "2", "again");
  std::vector<std::string> names;
  // Runs through 2, 1 and 0, because each value is deleted once it is read. Going upwards, a
  // deletion would move the later values down and the next index would skip one.
  for (DWORD index = 3; index-- > 0;) {
    char name[10];
    DWORD nameSize = sizeof name;
    char data[10];
    DWORD dataSize = sizeof data;
    DWORD type = 0;
    ASSERT_EQ(RegEnumValue(key, index, name, &nameSize, nullptr, &type,
                           reinterpret_cast<BYTE*>(data), &dataSize),
              ERROR_SUCCESS);
    // Goes in as the room of 10 and comes out as the length without the closing zero.
    EXPECT_EQ(nameSize, std::strlen(name));
    names.push_back(std::string(name) + "=" + data);
    ASSERT_EQ(RegDeleteValue(key, name), ERROR_SUCCESS);
  }
  EXPECT_THAT(names, ElementsAre("1=1", "10=10", "2=again"));
  EXPECT_EQ(RegDeleteValue(key, "1"), ERROR_FILE_NOT_FOUND);
}
