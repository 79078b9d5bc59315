#include "suite/basekit/registry/registry.h"

#include "tests/suite/basekit/support.h"

namespace {

class Registry : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(registry.Connect(HKEY_LOCAL_MACHINE)); }

  bool exists(LPCSTR key) {
    CRegistry other;
    return other.Connect(HKEY_LOCAL_MACHINE) && other.OpenKey(key);
  }
  std::string text(LPCSTR key, LPCSTR name) {
    CRegistry other;
    CString value;
    other.Connect(HKEY_LOCAL_MACHINE);
    return other.OpenKey(key) && other.GetValue(name, value) ? textOf(value) : "(missing)";
  }

  CRegistry registry;
};

TEST_F(Registry, ConnectsToRootsOfThisComputer) {
  EXPECT_STREQ(registry.GetRegistryName(), "HKEY_LOCAL_MACHINE");
  EXPECT_FALSE(registry.GetComputerName().IsEmpty());
  EXPECT_FALSE(registry.Connect(HKEY_CURRENT_USER, "PC7"));
  EXPECT_EQ(registry.GetErrorCode(), 6);
  ASSERT_TRUE(registry.Connect(HKEY_CURRENT_USER));
  EXPECT_TRUE(registry.CreateKey("Software\\Letters"));
  EXPECT_TRUE(registry.Disconnect());
  EXPECT_FALSE(registry.SetValue("Late", 1));
}

TEST_F(Registry, KeepsEveryKindOfValue) {
  ASSERT_TRUE(registry.CreateKey("Software\\Values"));
  CStringArray states;
  states.Add("a");
  states.Add("b");
  CByteArray bytes;
  for (const BYTE byte : {1, 0, 255}) bytes.Add(byte);
  const CTime noon(2001, 5, 17, 12, 0, 0);
  EXPECT_TRUE(registry.SetValue("Name", "Ann"));
  EXPECT_TRUE(registry.SetValue("Folder", CString("%TEMP%\\x"), TRUE));
  const CString letter('x', 100'000);
  EXPECT_TRUE(registry.SetValue("Letter", letter));
  EXPECT_TRUE(registry.SetValue("Port", 110));
  EXPECT_TRUE(registry.SetValue("States", states));
  EXPECT_TRUE(registry.SetValue("Bytes", bytes));
  EXPECT_TRUE(registry.SetValue("Noon", noon));

  ASSERT_TRUE(registry.OpenKey("SOFTWARE\\values"));
  EXPECT_EQ(registry.GetNumberOfValues(), 7u);
  CString name, folder, letterRead;
  int port = 0;
  CStringArray statesRead;
  CByteArray bytesRead;
  CTime noonRead;
  EXPECT_TRUE(registry.GetValue("Name", name));
  EXPECT_TRUE(registry.GetValue("Folder", folder));
  EXPECT_TRUE(registry.GetValue("Letter", letterRead));
  EXPECT_TRUE(registry.GetValue("Port", port));
  EXPECT_TRUE(registry.GetValue("States", statesRead));
  EXPECT_TRUE(registry.GetValue("Bytes", bytesRead));
  EXPECT_TRUE(registry.GetValue("Noon", noonRead));
  EXPECT_EQ(textOf(name), "Ann");
  EXPECT_EQ(textOf(folder), "%TEMP%\\x");
  EXPECT_EQ(letterRead, letter);
  EXPECT_EQ(port, 110);
  EXPECT_THAT(textsOf(statesRead), testing::ElementsAre("a", "b"));
  EXPECT_THAT(std::vector<BYTE>(bytesRead.begin(), bytesRead.end()),
              testing::ElementsAre(1, 0, 255));
  EXPECT_EQ(noonRead, noon);

  BYTE raw[16];
  DWORD size = sizeof raw;
  CRegistry::KeyValueTypes type;
  ASSERT_TRUE(registry.QueryValue("States", type, raw, size));
  EXPECT_EQ(type, CRegistry::typeMultipleString);
  EXPECT_EQ(std::string(reinterpret_cast<char*>(raw), size), std::string("a\0b\0\0", 5));
}

TEST_F(Registry, LeavesNumbersAndEmptiesTextsThatCannotBeRead) {
  ASSERT_TRUE(registry.CreateKey("Software\\Values"));
  registry.SetValue("Text", "12");
  DWORD number = 7;
  EXPECT_FALSE(registry.GetValue("Text", number));
  EXPECT_FALSE(registry.GetValue("Missing", number));
  EXPECT_EQ(registry.GetErrorCode(), 2);
  EXPECT_EQ(number, 7u);
  CString text = "before";
  EXPECT_FALSE(registry.GetValue("Missing", text));
  EXPECT_TRUE(text.IsEmpty());

  CByteArray eight;
  eight.SetSize(8);
  registry.SetValue("Eight", eight);
  CTime time;
  EXPECT_FALSE(registry.GetValue("Eight", time));
  EXPECT_EQ(registry.GetErrorCode(), 13);
  // The room for binary values is known only once the key was looked at.
  EXPECT_FALSE(registry.GetValue("Eight", eight));
  EXPECT_TRUE(registry.QueryInfo());
  EXPECT_TRUE(registry.GetValue("Eight", eight));
}

TEST_F(Registry, DeletesAKeyWithAllBelowItAndStaysAtItsParent) {
  ASSERT_TRUE(registry.CreateKey("A\\B\\C\\D\\E"));
  ASSERT_TRUE(registry.CreateKey("A\\B\\C\\F"));
  EXPECT_TRUE(registry.DeleteKey("A\\B\\C"));
  EXPECT_FALSE(exists("A\\B\\C"));
  EXPECT_TRUE(registry.SetValue("Here", "yes"));
  EXPECT_EQ(text("A\\B", "Here"), "yes");
  EXPECT_FALSE(registry.DeleteKey("A\\B\\C"));
  EXPECT_EQ(registry.GetErrorCode(), 2);
}

TEST_F(Registry, NeverTakesAMissingNameForTheParent) {
  ASSERT_TRUE(registry.CreateKey("Profiles\\Ann"));
  ASSERT_TRUE(registry.OpenKey("Profiles"));
  for (const LPCSTR name : {"", "Profiles\\", "\\", static_cast<LPCSTR>(nullptr)}) {
    EXPECT_FALSE(registry.DeleteKey(name)) << (name ? name : "(null)");
    EXPECT_EQ(registry.GetErrorCode(), 87);
  }
  EXPECT_TRUE(exists("Profiles\\Ann"));
}

TEST_F(Registry, RenamesAKeyWithEverythingInIt) {
  ASSERT_TRUE(registry.CreateKey("Old\\Mail\\Rules"));
  registry.SetValue("First", "junk");
  ASSERT_TRUE(registry.CreateKey("Old"));
  CByteArray picture;
  picture.SetSize(20000);
  picture.SetAt(19999, 42);
  registry.SetValue("Picture", picture);
  registry.SetValue("", "default");

  ASSERT_TRUE(registry.RenameRegistryKey("Moved\\New")) << registry.GetErrorCode();
  EXPECT_FALSE(exists("Old"));
  EXPECT_EQ(text("Moved\\New", ""), "default");
  EXPECT_EQ(text("Moved\\New\\Mail\\Rules", "First"), "junk");
  CByteArray moved;
  ASSERT_TRUE(registry.GetValue("Picture", moved));
  ASSERT_EQ(moved.GetSize(), 20000);
  EXPECT_EQ(moved.GetAt(19999), 42);
}

TEST_F(Registry, RefusesToMoveAKeyIntoItself) {
  ASSERT_TRUE(registry.CreateKey("Work"));
  registry.SetValue("Number", "555");
  for (const LPCSTR name : {"Work", "WORK", "work\\Inner", "", "Work\\"}) {
    EXPECT_FALSE(registry.RenameRegistryKey(name)) << name;
    EXPECT_EQ(text("Work", "Number"), "555") << name;
  }
  EXPECT_TRUE(registry.RenameRegistryKey("Workplace"));
  EXPECT_EQ(text("Workplace", "Number"), "555");
}

TEST(RegistryPaths, NameTheirRoot) {
  EXPECT_EQ(GetEntryKey("hkey_users"), HKEY_USERS);
  EXPECT_EQ(GetEntryKey("HKLM"), nullptr);

  HKEY root;
  CString key = "as before";
  SeparateRootAndKey("HKEY_CURRENT_USER", &root, key);
  EXPECT_EQ(root, HKEY_CURRENT_USER);
  EXPECT_EQ(textOf(key), "as before");

  HKEY opened;
  DWORD disposition = 0;
  EXPECT_EQ(_RegOpenKeyEx("HKEY_LOCAL_MACHINE\\T\\U", KEY_READ, &opened), 2);
  EXPECT_EQ(_RegCreateKeyEx("HKEY_LOCAL_MACHINE\\T\\U", nullptr, 0, KEY_READ | KEY_WRITE, nullptr,
                            &opened, &disposition),
            0);
  EXPECT_EQ(disposition, REG_CREATED_NEW_KEY);
  RegCloseKey(opened);
  EXPECT_EQ(_RegOpenKeyEx("HKEY_LOCAL_MACHINE", KEY_READ, &opened), 0);
  EXPECT_EQ(opened, HKEY_LOCAL_MACHINE);
  EXPECT_EQ(_RegOpenKeyEx("HKLM", KEY_READ, &opened), 123);
}

}  // namespace
