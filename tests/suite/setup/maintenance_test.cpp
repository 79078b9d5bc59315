// The small programs that keep an installation in order.
#include "tests/suite/setup/programs.h"

using namespace setup_test;

namespace {

constexpr char bootList[] = "C:\\WINDOWS\\bootfix.ini";
CString program(const char* name) { return ownFolder() + "\\" + name; }

TEST(BootFix, FinishesWhatWaitedForTheRestart) {
  platform::hurryTime(20);
  CreateDirectoryPath("C:\\t");
  for (const char* file : {"a", "b", "new", "old", "x.dll"}) write(CString("C:\\t\\") + file, file);
  write(bootList,
        "[rename]\r\nnul=c:\\t\\a\r\n;x\r\nc:\\t\\made.dll=c:\\t\\b\r\nc:\\t\\x.dll=c:\\t\\new\r\n"
        "c:\\t\\x.dll=c:\\t\\old\r\nc:\\t\\done.dll=c:\\t\\gone\r\n");
  write("C:\\t\\done.dll", "replaced by Windows");
  EXPECT_EQ(Program(program("bootfix.exe"), bootList).exitCode(), 0u);
  EXPECT_EQ(read("C:\\t\\a"), "(missing)");
  EXPECT_EQ(read("C:\\t\\made.dll"), "b");
  EXPECT_EQ(read("C:\\t\\x.dll"), "new") << "the newest comes first";
  EXPECT_EQ(read("C:\\t\\old"), "(missing)");
  EXPECT_EQ(read("C:\\t\\done.dll"), "replaced by Windows");
  EXPECT_THAT(read(bootList), testing::Not(testing::HasSubstr("=")));
  EXPECT_THAT(read(bootList), testing::HasSubstr(";x"));
}

TEST(BootFix, AsksForARestartWhileAFileIsInUse) {
  platform::hurryTime(20);
  CreateDirectoryPath("C:\\t");
  for (const char* file : {"a", "b", "c"}) write(CString("C:\\t\\") + file, file);
  write(bootList, "[Rename]\r\nnul=c:\\t\\a\r\nnul=c:\\t\\b\r\nnul=c:\\t\\c\r\n");
  CFile held("C:\\t\\b", CFile::modeRead | CFile::shareDenyWrite);
  const Program bootfix(program("bootfix.exe"), bootList);
  answer("Quorvanta 5.0 Setup", IDOK);
  EXPECT_TRUE(bootfix.ends());
  EXPECT_EQ(read("C:\\t\\a"), "(missing)");
  EXPECT_EQ(read("C:\\t\\c"), "c") << "what stands behind it waits too";
  EXPECT_STREQ(registryText(basekit::windowsRunOnceKey, "update"),
               "bootfix.EXE C:\\Windows\\bootfix.ini");
  EXPECT_TRUE(platform::restartRequest().requested);
}

// Held by a program of the suite, which ends when it is asked to.
TEST(BootFix, NeedsNoRestartForWhatOnlyTheSuiteUses) {
  platform::hurryTime(20);
  CreateDirectoryPath("C:\\t");
  write("C:\\t\\a", "a");
  write(bootList, "[Rename]\r\nnul=c:\\t\\a\r\n");
  static CFile held("C:\\t\\a", CFile::modeRead | CFile::shareDenyWrite);
  static const UINT exitNow = RegisterWindowMessage("OHExitNow");
  WNDCLASS kind{};
  kind.lpszClassName = "Suite";
  kind.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
    if (message == exitNow && held.m_hFile != CFile::hFileNull) held.Close();
    return DefWindowProc(window, message, wParam, lParam);
  };
  RegisterClass(&kind);
  CreateWindowEx(0, kind.lpszClassName, "", WS_POPUP, 0, 0, 1, 1, HWND(), HMENU(), HINSTANCE(),
                 nullptr);
  EXPECT_EQ(Program(program("bootfix.exe"), bootList).exitCode(), 0u);
  EXPECT_EQ(read("C:\\t\\a"), "(missing)");
  EXPECT_STREQ(registryText(basekit::windowsRunOnceKey, "update"), "");
  EXPECT_FALSE(platform::restartRequest().requested);
}

TEST(BootFix, DoesNothingByItself) {
  write(bootList, "[Rename]\r\nnul=c:\\t\\a\r\n");
  const Program bootfix(program("bootfix.exe"));
  answer("Error", IDOK);
  EXPECT_TRUE(bootfix.ends());
  EXPECT_THAT(read(bootList), testing::HasSubstr("nul="));
}

// Its note says meanwhile that the update is being installed.
TEST(BootFix, StaysUntilTheProgramThatItStartsHasAWindow) {
  const CString next = program("bootfix.exe");
  EXPECT_TRUE(Program(next, next).ends());
  EXPECT_TRUE(FindWindow(nullptr, "Error"));
  answer("Error", IDOK);
}

TEST(CompReg, RegistersAComponentAndTakesItOut) {
  constexpr char key[] =
      "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component\\{F1678323-E792-11D2-8596-0050041B9D8E}";
  EXPECT_EQ(Program(program("compreg.exe"), "/S /Rsiteprefs.dll").exitCode(), 0u);
  EXPECT_FALSE(registryText(key, "Component").IsEmpty());
  EXPECT_EQ(Program(program("compreg.exe"), "-s -usiteprefs.dll").exitCode(), 0u);
  EXPECT_TRUE(registryText(key, "Component").IsEmpty());
  EXPECT_EQ(Program(program("compreg.exe"), "/S /Rmissing.dll").exitCode(), 1u);
}

TEST(Remover, LeavesTheEntriesOfOtherProductsWhenAScriptHasNoTitle) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(uninstallKey) + "\\Other", "DisplayName",
                      CString("Other"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", CString("C:\\Suite"));
  CreateDirectoryPath("C:\\Suite");
  write("C:\\Suite\\ONE.CFG", "[Misc Values]\r\nUniqueName=One\r\n");
  write("C:\\Suite\\ONE.ILG", "2,C:\\Suite\\one.txt\n");
  write("C:\\Suite\\one.txt", "one");
  EXPECT_TRUE(Program(program("remover.exe"), "C:\\Suite\\ONE.CFG").ends());
  EXPECT_TRUE(FileExists("C:\\Suite\\one.txt"));
  const Program remover(program("remover.exe"), "\\uC:\\Suite\\ONE.CFG");
  answer(" Uninstall", IDYES);
  answer(" Uninstall", IDOK);
  EXPECT_TRUE(remover.ends());
  EXPECT_FALSE(FileExists("C:\\Suite\\one.txt"));
  EXPECT_STREQ(registryText(CString(uninstallKey) + "\\Other", "DisplayName"), "Other");
}

TEST(LegacyRemove, SaysThatTheOldLibraryIsMissing) {
  CreateDirectoryPath("C:\\OPENHARB");
  write("C:\\OPENHARB\\SETUP.CFG", "[Misc Values]\r\nTitle=OpenHarbour\r\n");
  const Program remover(program("legacyremove.exe"), "/UC:\\OPENHARB\\SETUP.CFG");
  answer("Uninstall Error", IDOK);
  EXPECT_TRUE(remover.ends());
  EXPECT_TRUE(FileExists("C:\\OPENHARB\\SETUP.CFG"));
}

TEST(LegacyRemove, ClearsTheOldFolderAfterTheRestart) {
  CreateDirectoryPath("C:\\OPENHARB\\Toolbar");
  CreateDirectoryPath("C:\\OPENHARB\\Registry");
  for (const char* file : {"a.GID", "b.gid", "c.GID", "x.FTS", "Toolbar\\Mail.lnk"})
    write(CString("C:\\OPENHARB\\") + file, "old");
  EXPECT_TRUE(Program(program("legacyremove.exe"), "/UC:\\OPENHARB").ends());
  EXPECT_FALSE(PathExists("C:\\OPENHARB"));
}

}  // namespace
