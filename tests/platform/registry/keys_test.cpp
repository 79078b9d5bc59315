/*
 * Checks how registry keys are created, opened, enumerated, deleted and refused, mostly by the
 * error codes that the Win32 calls return. The tests build small trees with made and look at them
 * through opening, subKeys and textOf. Steps within a test build on each other: a refused call is
 * often followed by a look at the tree, which must be as it was before.
 */
#include "platform/kernel/system.h"
#include "tests/platform/registry/registry_helpers.h"

using testing::Contains;
using testing::ElementsAre;

namespace {
const std::string profiles = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
}

TEST(RegistryKeys, CreateMakesThePathAndSaysWhatWasNew) {
  HKEY key;
  DWORD disposition = 0;
  ASSERT_EQ(RegCreateKeyEx(HKEY_LOCAL_MACHINE, profiles.c_str(), 0, "Account", 0, KEY_ALL_ACCESS,
                           nullptr, &key, &disposition),
            ERROR_SUCCESS);
  EXPECT_EQ(disposition, REG_CREATED_NEW_KEY);
  char className[20];
  // Goes in as the room in the buffer, the closing zero included.
  DWORD size = sizeof className;
  RegQueryInfoKey(key, className, &size, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                  nullptr, nullptr, nullptr);
  EXPECT_STREQ(className, "Account");
  EXPECT_EQ(RegCloseKey(key), ERROR_SUCCESS);
  // A closed handle must not be taken for an open one, so the second close fails.
  EXPECT_EQ(RegCloseKey(key), ERROR_INVALID_HANDLE);

  // Another spelling is the same key.
  RegCreateKeyEx(HKEY_LOCAL_MACHINE, "software\\QUORVANTA network\\5.0\\DIALER", 0, nullptr, 0,
                 KEY_ALL_ACCESS, nullptr, &key, &disposition);
  // Names are compared without regard to case. The path ends at the Dialer key this time, so its
  // one subkey is Profiles.
  EXPECT_EQ(disposition, REG_OPENED_EXISTING_KEY);
  EXPECT_THAT(subKeys(key), ElementsAre("Profiles"));
}

TEST(RegistryKeys, EnumerateInTheOrderOfTheirMakingWhileTheLastAreDeleted) {
  const HKEY key = made(HKEY_LOCAL_MACHINE, profiles);
  for (const char* name : {"b@example.net", "Alice (home), 2/1", "Ärger 100%", "c"}) {
    made(key, name);
  }
  // Case is ignored beyond ASCII, too: the ä of this spelling finds the Ä of the key.
  EXPECT_EQ(opening(key, "äRGER 100%"), ERROR_SUCCESS);
  // The order is that of creation; by the alphabet, Alice would come before b.
  EXPECT_THAT(subKeys(key), ElementsAre("b@example.net", "Alice (home), 2/1", "Ärger 100%", "c"));
  char name[20];
  // Goes down from the last index, since deleting a key moves those behind it up by one. Going
  // upwards would skip every second key.
  for (DWORD index = 3; index > 0; --index) {
    ASSERT_EQ(RegEnumKey(key, index, name, sizeof name), ERROR_SUCCESS) << index;
    ASSERT_EQ(RegDeleteKey(key, name), ERROR_SUCCESS) << name;
  }
  EXPECT_EQ(RegEnumKey(key, 1, name, sizeof name), ERROR_NO_MORE_ITEMS);
  // The name at index 0 has 13 characters and needs 14 with its closing zero, so 5 are too few.
  EXPECT_EQ(RegEnumKey(key, 0, name, 5), ERROR_MORE_DATA);
  EXPECT_THAT(subKeys(key), ElementsAre("b@example.net"));
}

TEST(RegistryKeys, PredefinedKeysAreViewsOfOneTree) {
  // HKEY_CLASSES_ROOT shows Software\Classes of HKEY_LOCAL_MACHINE, so what is written through one
  // must be readable through the other.
  setText(made(HKEY_CLASSES_ROOT, "QuorvantaBrowser.Application"), "", "Browser");
  HKEY key;
  ASSERT_EQ(RegOpenKey(HKEY_LOCAL_MACHINE, "Software\\CLASSES\\quorvantabrowser.application", &key),
            ERROR_SUCCESS);
  EXPECT_EQ(textOf(key, ""), "Browser");

  made(HKEY_CURRENT_USER, "Software\\Quorvanta Network");
  const auto users = subKeys(HKEY_USERS);
  ASSERT_THAT(users, Contains(".DEFAULT"));
  // The current user's branch lies in HKEY_USERS under a name that the test doesn't know, so it
  // tries each of them.
  const bool found = std::any_of(users.begin(), users.end(), [](const std::string& user) {
    return opening(HKEY_USERS, user + "\\Software\\Quorvanta Network") == ERROR_SUCCESS;
  });
  EXPECT_TRUE(found);

  EXPECT_EQ(opening(HKEY_DYN_DATA, ""), ERROR_INVALID_HANDLE);
  EXPECT_EQ(RegConnectRegistry("OTHER-PC", HKEY_USERS, &key), ERROR_BAD_NETPATH);
  // No computer name means this computer, while the name of another one above fails as a bad
  // network path.
  EXPECT_EQ(RegConnectRegistry(nullptr, HKEY_LOCAL_MACHINE, &key), ERROR_SUCCESS);
}

TEST(RegistryKeys, DeletingTakesBranchesOnlyWhereAsked) {
  const HKEY root = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Test");
  const HKEY inner = made(root, "A\\B\\C");
  setText(inner, "x", "1");
  // RegDeleteKey refuses a key that still has subkeys. SHDeleteKey takes the whole branch, and
  // again ignores case.
  EXPECT_EQ(RegDeleteKey(root, "A"), ERROR_ACCESS_DENIED);
  EXPECT_EQ(SHDeleteKey(root, "a"), ERROR_SUCCESS);
  EXPECT_EQ(opening(root, "A\\B"), ERROR_FILE_NOT_FOUND);
  EXPECT_EQ(RegDeleteKey(root, "A"), ERROR_FILE_NOT_FOUND);

  // Whoever still has it open is told, also when the path is there again.
  made(root, "A\\B\\C");
  // The old handle must not find its way to the new key at the same path. 1018 is
  // ERROR_KEY_DELETED, which textOf gives as text.
  EXPECT_EQ(textOf(inner, "x"), "error 1018");
  HKEY key;
  EXPECT_EQ(RegCreateKey(inner, "D", &key), ERROR_KEY_DELETED);

  // On Windows 98 RegDeleteKey takes the subkeys along, so the same call that was refused above
  // now succeeds.
  platform::setWindowsVersion(platform::WindowsVersion::Windows98);
  EXPECT_EQ(RegDeleteKey(root, "A"), ERROR_SUCCESS);
  EXPECT_THAT(subKeys(root), ElementsAre());
}

TEST(RegistryKeys, AnEmptyNameNeverMeansTheKeyAbove) {
  const HKEY root = made(HKEY_LOCAL_MACHINE, profiles);
  made(root, "alice\\Mail");
  // Each path has an empty part: at its end, at its start, in the middle or on both sides. If such
  // parts were skipped, deleting "alice\" would delete alice with all her mail.
  for (const char* path : {"alice\\", "\\alice", "alice\\\\Mail", "\\"}) {
    EXPECT_EQ(opening(root, path), LONG{ERROR_BAD_PATHNAME}) << path;
    EXPECT_EQ(SHDeleteKey(root, path), LONG{ERROR_BAD_PATHNAME}) << path;
  }
  // An empty path may open the key itself, as the last line shows, but must not delete it.
  EXPECT_EQ(SHDeleteKey(root, ""), ERROR_INVALID_PARAMETER);
  EXPECT_EQ(SHDeleteKey(HKEY_LOCAL_MACHINE, "SOFTWARE"), ERROR_ACCESS_DENIED);
  // None of the refused deletions may have taken anything.
  EXPECT_EQ(opening(root, "alice\\Mail"), ERROR_SUCCESS);
  EXPECT_EQ(opening(root, ""), ERROR_SUCCESS);
}

TEST(RegistryKeys, NamesThatNobodyCouldEnumerateAreRefused) {
  const HKEY root = made(HKEY_LOCAL_MACHINE, profiles);
  HKEY key;
  // 255 characters are the most that a key's name may have, so 256 is the first length to be
  // refused.
  EXPECT_EQ(RegCreateKey(root, std::string(255, 'x').c_str(), &key), ERROR_SUCCESS);
  // The first part, a, would be a good name. It must not be created either when a later part of
  // the path is refused.
  EXPECT_EQ(RegCreateKey(root, ("a\\" + std::string(256, 'x')).c_str(), &key),
            ERROR_INVALID_PARAMETER);
  EXPECT_EQ(subKeys(root).size(), 1u) << "nothing is left of the path";
  // The name of a value may have up to 16383 characters, so this is one too many.
  EXPECT_EQ(RegSetValueEx(root, std::string(16384, 'x').c_str(), 0, REG_SZ, nullptr, 0),
            ERROR_INVALID_PARAMETER);
}

TEST(RegistryKeys, AUserWithoutRightsCanOnlyRead) {
  made(HKEY_LOCAL_MACHINE, profiles);
  ASSERT_EQ(platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, "SOFTWARE", true), ERROR_SUCCESS);
  EXPECT_EQ(opening(HKEY_LOCAL_MACHINE, profiles), ERROR_SUCCESS);
  // The key is the one just opened for reading; asking for the right to write is what makes it
  // fail.
  EXPECT_EQ(opening(HKEY_LOCAL_MACHINE, profiles, KEY_READ | KEY_WRITE), ERROR_ACCESS_DENIED);
  HKEY key;
  EXPECT_EQ(RegCreateKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\New", &key), ERROR_ACCESS_DENIED);
  EXPECT_EQ(SHDeleteKey(HKEY_LOCAL_MACHINE, profiles.c_str()), ERROR_ACCESS_DENIED);
  platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, "SOFTWARE", false);
  // Full access works again on the same path, so the lock is gone and the refused deletion took
  // nothing.
  EXPECT_EQ(opening(HKEY_LOCAL_MACHINE, profiles, KEY_ALL_ACCESS), ERROR_SUCCESS);
}

TEST(RegistryKeys, EveryComputerHasItsUsualOnes) {
  const std::string current = "Software\\Microsoft\\Windows\\CurrentVersion\\";
  struct Usual {
    HKEY root;
    std::string path, name, text;
  };
  const Usual usual[] = {
      {HKEY_LOCAL_MACHINE, current + "Setup\\OptionalComponents\\acm", "Installed", "1"},
      {HKEY_LOCAL_MACHINE, current + "App Paths\\iexplore.exe", "",
       "C:\\Program Files\\Internet Explorer\\IEXPLORE.EXE"},
      {HKEY_CLASSES_ROOT, "MIME\\Database\\Content Type\\text/plain", "Extension", ".txt"},
      {HKEY_CLASSES_ROOT, ".jpg", "Content Type", "image/jpeg"},
  };
  for (const auto& [root, path, name, text] : usual) {
    HKEY key;
    ASSERT_EQ(RegOpenKey(root, path.c_str(), &key), ERROR_SUCCESS) << path;
    // An empty name asks for the default value of the key, as for the path of iexplore.exe.
    EXPECT_EQ(textOf(key, name), text) << path;
  }
  for (const char* key : {"Run", "RunOnce", "SharedDLLs", "Uninstall", "Telephony\\Locations"}) {
    EXPECT_EQ(opening(HKEY_LOCAL_MACHINE, current + key), ERROR_SUCCESS) << key;
  }
  HKEY folders;
  RegOpenKey(HKEY_CURRENT_USER, (current + "Explorer\\Shell Folders").c_str(), &folders);
  // The start is enough to tell a Windows path from the "error ..." that textOf gives when the
  // value is missing.
  EXPECT_THAT(textOf(folders, "Favorites"), testing::StartsWith("C:\\"));
}
