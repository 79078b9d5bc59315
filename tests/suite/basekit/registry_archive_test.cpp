/*
 * Checks that objects survive a round trip through the registry, where the data and its length are
 * two separate values. String arrays serve as the objects. Tests save and load through CRegArchive
 * and, to play a damaged entry, change the length through CRegistry behind its back.
 */
#include "suite/basekit/registry/registry_archive.h"

#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char key[] = "Software\\Kept";

CStringArray list(std::initializer_list<LPCSTR> texts) {
  CStringArray result;
  for (const LPCSTR text : texts) result.Add(text);
  return result;
}

TEST(RegistryArchive, KeepsObjectsApartByTheirValueNames) {
  CRegArchive archive;
  CStringArray names = list({"Ann", "Bob"});
  CStringArray places = list({"Home"});
  ASSERT_TRUE(archive.SaveObject(names, HKEY_CURRENT_USER, key));
  // Other value names let a second object live under the same key without overwriting the first.
  ASSERT_TRUE(archive.SaveObject(places, HKEY_CURRENT_USER, key, "placesSize", "places"));
  CStringArray read;
  ASSERT_TRUE(archive.LoadObject(read, HKEY_CURRENT_USER, key));
  EXPECT_THAT(textsOf(read), testing::ElementsAre("Ann", "Bob"));
  ASSERT_TRUE(archive.LoadObject(read, HKEY_CURRENT_USER, key, "placesSize", "places"));
  // Loading replaces what the array held, so Ann and Bob are gone.
  EXPECT_THAT(textsOf(read), testing::ElementsAre("Home"));
}

TEST(RegistryArchive, DoesNotBelieveADamagedLength) {
  CRegArchive archive;
  CStringArray names = list({"Ann"});
  EXPECT_FALSE(archive.LoadObject(names, HKEY_CURRENT_USER, key));
  ASSERT_TRUE(archive.SaveObject(names, HKEY_CURRENT_USER, key));
  CRegistry registry;
  ASSERT_TRUE(registry.Connect(HKEY_CURRENT_USER) && registry.OpenKey(key));
  // The stored length must fit the stored data. The largest DWORD, a length that is too short and
  // one that is too long are all refused.
  for (const DWORD length : {0xFFFFFFFFu, 3u, 100u}) {
    registry.SetValue("size", length);
    EXPECT_FALSE(archive.LoadObject(names, HKEY_CURRENT_USER, key)) << length;
  }
  registry.DeleteValue("size");
  EXPECT_FALSE(archive.LoadObject(names, HKEY_CURRENT_USER, key));
  // None of the failed loads emptied the caller's array.
  EXPECT_THAT(textsOf(names), testing::ElementsAre("Ann"));
}

TEST(RegistryArchive, TellsWhenNothingCouldBeWritten) {
  CRegArchive archive;
  CStringArray names = list({"Ann"});
  // The first save creates the key, so that it exists when it is made read-only.
  ASSERT_TRUE(archive.SaveObject(names, HKEY_LOCAL_MACHINE, key));
  platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, key, true);
  EXPECT_FALSE(archive.SaveObject(names, HKEY_LOCAL_MACHINE, key));
}

}  // namespace
