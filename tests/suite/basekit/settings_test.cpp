#include "suite/basekit/registry/settings.h"

#include "platform/kernel/files/files.h"
#include "suite/basekit/programs/auto_dial.h"
#include "suite/basekit/programs/startup_programs.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network";
constexpr char dialerKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer";
constexpr char internetKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";

template <class Value>
void write(LPCSTR key, LPCSTR name, const Value& value, HKEY root = HKEY_LOCAL_MACHINE) {
  CRegistry registry;
  ASSERT_TRUE(registry.Connect(root));
  ASSERT_TRUE(registry.CreateKey(key));
  ASSERT_TRUE(registry.SetValue(name, value));
}

std::string textIn(LPCSTR key, LPCSTR name) {
  CRegistry registry;
  CString text;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.OpenKey(key);
  registry.GetValue(name, text);
  return textOf(text);
}

TEST(Settings, HaveDefaults) {
  EXPECT_EQ(GetOfflineMode(), 0);
  EXPECT_EQ(GetAutoPlay(), TRUE);
  EXPECT_EQ(GetDisableMedia(), FALSE);
  EXPECT_STREQ(GetCurrentTheme(), "SK001.DLL");
  EXPECT_STREQ(GetInstallDir(), "");
  EXPECT_EQ(GetProgressCLSID(), GUID{});
  EXPECT_EQ(GetQuorvantaInstalledVer(), 0u);
  DWORD time = 7;
  EXPECT_FALSE(GetAutoDialCancelTime(time));
  EXPECT_EQ(time, 0u);
}

TEST(Settings, AreKept) {
  SetOfflineMode(2);
  EXPECT_EQ(GetOfflineMode(), 2);
  SetAutoPlay(5);
  EXPECT_EQ(GetAutoPlay(), 1);
  CString theme = "SK002.DLL";
  EXPECT_EQ(SetCurrentTheme(theme), 0);
  EXPECT_STREQ(GetCurrentTheme(), "SK002.DLL");
  SetAutoDialCancelTime(99);
  DWORD time = 0;
  EXPECT_TRUE(GetAutoDialCancelTime(time));
  EXPECT_EQ(time, 99u);
  ResetAutoDialCancelTime();
  EXPECT_FALSE(GetAutoDialCancelTime(time));
}

TEST(Settings, KnowWhereAProfileLies) {
  EXPECT_STREQ(GetProfileDir(nullptr), "");
  write("SOFTWARE\\Quorvanta Network\\5.0", "InstallDir", CString("C:\\Quorvanta"));
  EXPECT_STREQ(GetProfileDir("Ann"), "C:\\Quorvanta\\Ann");
}

TEST(Settings, KnowTheInstalledVersion) {
  constexpr struct {
    LPCSTR text;
    DWORD version;
  } cases[] = {{"5.2", 0x50002}, {"5", 0x50000}, {"5.0.1", 0x50000}};
  for (const auto& [text, version] : cases) {
    write(suiteKey, "Version", CString(text));
    EXPECT_EQ(GetQuorvantaInstalledVer(), version) << text;
  }
}

TEST(Settings, KeepTheProgressDisplayOfEachProgram) {
  const GUID clsid{0x57E6D6AD, 0xBF84, 0x11D2, {0xA5, 0x1A, 0, 0x10, 0x5A, 0xC6, 0x94, 0x71}};
  EXPECT_FALSE(SetProgressCLSID(GUID{}));
  EXPECT_TRUE(SetProgressCLSID(clsid));
  EXPECT_EQ(GetProgressCLSID(), clsid);
  const CString key = CString(dialerKey) + "\\ProgressCLSID";
  EXPECT_EQ(textIn(key, "basekit-test"), "{57E6D6AD-BF84-11D2-A51A-00105AC69471}");
  write(key, "basekit-test", CString("{57E6D6AD-BF84-11D2-A51A-00105AC6947g}"));
  EXPECT_EQ(GetProgressCLSID(), GUID{});
}

TEST(Settings, TellTollFreePrefixes) {
  for (const LPCSTR free : {"800", "888"}) EXPECT_TRUE(IsTollFree(free)) << free;
  for (const LPCSTR paid : {"", "8", "00", "88a", "404"}) EXPECT_FALSE(IsTollFree(paid)) << paid;
  write(dialerKey, "TollFree", CString(" 900;1-22"));
  CStringArray prefixes;
  GetTollFreeList(prefixes);
  EXPECT_THAT(textsOf(prefixes), testing::ElementsAre("900", "1", "22"));
  EXPECT_FALSE(IsTollFree("800"));
}

TEST(StartupPrograms, AreNamedInQuotes) {
  constexpr char runKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Run";
  EXPECT_TRUE(SetAutoRun("", "C:\\P F\\a.exe", "/x"));
  EXPECT_EQ(textIn(runKey, "Quorvanta 5.0 Setup"), "\"C:\\P F\\a.exe\" /x");
  EXPECT_TRUE(SetAutoRun("Tray", "\"C:\\b.exe\"", nullptr));
  CString command;
  EXPECT_TRUE(GetAutoRun("Tray", command));
  EXPECT_STREQ(command, "\"C:\\b.exe\"");
  EXPECT_FALSE(GetAutoRun(nullptr, command));
  EXPECT_STREQ(command, "");
  EXPECT_FALSE(SetAutoRun("Tray", nullptr, nullptr));
  EXPECT_TRUE(ResetAutoRun());
  EXPECT_FALSE(ResetAutoRun());
}

TEST(AutoDial, KeepsTheKindOfItsSwitch) {
  CByteArray off;
  off.SetSize(4);
  write(internetKey, "EnableAutoDial", off, HKEY_CURRENT_USER);
  EXPECT_FALSE(GetAutoDial());
  EXPECT_EQ(SetAutoDial(1), 0);
  EXPECT_TRUE(GetAutoDial());
  CRegistry registry;
  registry.Connect(HKEY_CURRENT_USER);
  registry.OpenKey(internetKey);
  CByteArray kept;
  EXPECT_TRUE(registry.GetValue("EnableAutoDial", kept));
  EXPECT_EQ(kept.GetSize(), 4);
  registry.SetValue("EnableAutoDial", 0);
  EXPECT_FALSE(GetAutoDial());
}

TEST(AutoDial, OffersTheSuitesHandlerToEveryEntry) {
  write("RemoteAccess\\Profile\\Home", "x", 1, HKEY_CURRENT_USER);
  write("RemoteAccess\\Profile\\Work", "x", 1, HKEY_CURRENT_USER);
  EXPECT_EQ(RegisterAutoDialDLL(), 0);
  for (const LPCSTR entry : {"Home", "Work"}) {
    CRegistry registry;
    CString function;
    registry.Connect(HKEY_CURRENT_USER);
    registry.OpenKey(CString("RemoteAccess\\Profile\\") + entry);
    EXPECT_TRUE(registry.GetValue("AutodialFcnName", function));
    EXPECT_STREQ(function, "AutoDial");
  }
}

}  // namespace
