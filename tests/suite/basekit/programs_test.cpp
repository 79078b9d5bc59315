/*
 * Checks how programs are started, found, asked to end and how command lines are taken apart. The
 * starting tests copy a small helper program below a folder with a blank in its name and run it.
 * It writes its search path and command line to C:\start.ini, where noted reads them back, and
 * ends with the code given as its second argument. Waiting for the helper matters wherever its
 * notes are read, since they may not be there before.
 */
#include "suite/basekit/programs/programs.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

CString ownFolder() {
  CString folder;
  GetModulePath(folder);
  return folder;
}

// The program below a folder with a blank in its name, as installers put it.
CString installProgram(LPCSTR name) {
  CreateDirectoryPath("C:\\Program Files\\Tools");
  const CString path = CString("C:\\Program Files\\Tools\\") + name;
  EXPECT_EQ(FileCopy(ownFolder() + "\\test-surroundings.exe", path), 0);
  return path;
}

// A missing file or key gives an empty text, so the comparison fails instead of the reading.
CString noted(LPCSTR key) {
  char text[1024] = "";
  GetPrivateProfileString("Start", key, "", text, sizeof text, "C:\\start.ini");
  return text;
}

CString searchPath() {
  char path[1024] = "";
  GetEnvironmentVariable("PATH", path, sizeof path);
  return path;
}

TEST(Programs, AreWaitedForWhenAsked) {
  const CString program = installProgram("tool.exe");
  const CString before = searchPath();
  DWORD exitCode = 0;
  EXPECT_TRUE(CreateOHProcess(program, "C:\\start.ini 7", TRUE, &exitCode));
  EXPECT_EQ(exitCode, 7u);
  // The search path is extended by a semicolon and the program's registered folder, which is empty
  // here. The change is meant for the started program alone, so our own path must be as before.
  EXPECT_STREQ(noted("Path"), before + ";");
  EXPECT_STREQ(searchPath(), before);
  // The helper sleeps 200 milliseconds, so it is still running when the call returns and has no
  // exit code yet.
  EXPECT_TRUE(CreateOHProcess(program, "C:\\start.ini 0 200", FALSE, &exitCode));
  EXPECT_EQ(exitCode, STILL_ACTIVE);
}

TEST(Programs, FindTheirLibrariesByTheRegistry) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("Software\\Microsoft\\Windows\\CurrentVersion\\App Paths\\tool.exe");
  registry.SetValue("PATH", "C:\\Program Files\\Tools");
  installProgram("tool.exe");
  DWORD exitCode = 0;
  // The registry key is found by the file name, whether the program is given by name alone or by a
  // quoted path.
  for (const LPCSTR program : {"tool.exe", "\"C:\\Program Files\\Tools\\tool.exe\""}) {
    EXPECT_TRUE(CreateOHProcess(program, "C:\\start.ini 3", TRUE, &exitCode)) << program;
    EXPECT_EQ(exitCode, 3u);
    // The semicolon and the 22 characters of the folder make 23.
    EXPECT_STREQ(noted("Path").Right(23), ";C:\\Program Files\\Tools") << program;
    // Keeps the second round from passing with the notes of the first.
    DeleteFile("C:\\start.ini");
  }
}

TEST(Programs, StartNothingButTheOneThatIsNamed) {
  // Windows tries C:\Program.exe for an unquoted path that begins with "C:\Program Files". This
  // copy stands there and would give itself away by writing C:\start.ini.
  EXPECT_EQ(FileCopy(installProgram("tool.exe"), "C:\\Program.exe"), 0);
  // Makes relative names such as "Program Files" resolve in the folder where the copy lies.
  SetCurrentDirectory("C:\\");
  for (const LPCSTR missing :
       {"C:\\Program Files\\Tools\\none.exe", "Program Files", "C:\\Program.exe\" C:\\start.ini",
        "C:\\Program.exe C:\\start.ini", "", "\"\"", "C:\\Program.exe;", "|Program.exe"}) {
    EXPECT_FALSE(CreateOHProcess(missing, "C:\\start.ini", TRUE)) << missing;
  }
  EXPECT_FALSE(CreateOHProcess(nullptr, "x"));
  EXPECT_FALSE(FileExists("C:\\start.ini"));
  // What a command interpreter would act on reaches the program as it is.
  EXPECT_TRUE(CreateOHProcess("C:\\Program.exe", "C:\\start.ini 0 & $(x) `y` > C:\\z", TRUE));
  EXPECT_STREQ(noted("Command"), "C:\\Program.exe C:\\start.ini 0 & $(x) `y` > C:\\z");
  EXPECT_FALSE(FileExists("C:\\z"));
}

TEST(Programs, AreFoundByTheirNamesAndAskedToEnd) {
  const CString program = installProgram("MyAim2.exe");
  EXPECT_FALSE(IsProcessRunning("aim"));
  EXPECT_TRUE(CreateOHProcess(program, "C:\\start.ini 0 300"));
  // The new process may take a moment to appear, so the test asks up to 400 times, 5 milliseconds
  // apart. The name matches as a part and in any case: "aim" is found in MyAim2.exe.
  for (int tries = 0; !IsProcessRunning("aim") && tries < 400; ++tries) Sleep(5);
  EXPECT_TRUE(IsProcessRunning("aim"));
  // An empty text names no program: this one would get the message too.
  DisableEXE("");
  MSG message;
  EXPECT_FALSE(PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
  // The test names its own program, so that the WM_QUIT meant to end it lands in its own queue and
  // can be taken out.
  DisableEXE("basekit-TEST");
  EXPECT_TRUE(PeekMessage(&message, nullptr, 0, 0, PM_REMOVE));
  EXPECT_EQ(message.message, WM_QUIT);
}

TEST(Programs, AreKnownByTheirMutexes) {
  EXPECT_FALSE(IsProfileManagerRunning());
  const HANDLE mutex = CreateMutex(nullptr, TRUE, "Q50_ProfileMgr_Mutex");
  EXPECT_TRUE(IsProfileManagerRunning());
  EXPECT_FALSE(IsBrambleRunning());
  // The mutex disappears with its last handle, which is what makes the program count as ended.
  CloseHandle(mutex);
  EXPECT_FALSE(IsProfileManagerRunning());
}

TEST(CommandLines, AreSplitIntoProgramAndArguments) {
  // The path in the first case has blanks and no quotes, so only an existing file shows where the
  // program ends and the arguments begin.
  installProgram("tool.exe");
  constexpr struct {
    LPCSTR line, program, arguments;
    BOOL found;
  } cases[] = {
      {"  C:\\Program Files\\Tools\\tool.exe  /a b", "C:\\Program Files\\Tools\\tool.exe", "/a b",
       TRUE},
      {"\"C:\\Program Files\\Tools\\tool.exe\" x", "C:\\Program Files\\Tools\\tool.exe", "x", TRUE},
      {"C:\\none.exe /a", "C:\\none.exe", "/a", FALSE},
      {"\"C:\\none", "\"C:\\none", "as it was", FALSE},
      {"  ", "  ", "as it was", FALSE}};
  for (const auto& [line, program, rest, found] : cases) {
    CString command = line, arguments = "as it was";
    // A line can be split although its program is missing: C:\none.exe is cut off, yet the result
    // is FALSE. An open quote or a blank line changes neither text.
    EXPECT_EQ(PathSplitCommandLine(command, &arguments, TRUE), found) << line;
    EXPECT_STREQ(command, program);
    EXPECT_STREQ(arguments, rest) << line;
  }
}

TEST(CommandLines, SetUpTheSetupProgram) {
  constexpr struct {
    LPCSTR line;
    LONG result;
    LPCSTR text;
    int digit, cont;
  } cases[] = {{"/S\"D:\\My CD\" /m1 /C", 0, "D:\\My CD", 1, 1},
               {"/M7/SC:\\x ", 0, "C:\\x", -1, 0},
               {"/S /C", E_INVALIDARG, "", -1, 0},
               {"/X", E_INVALIDARG, "", -1, 0},
               {"x", 0, "", -1, 0}};
  for (const auto& [line, result, wanted, digitWanted, contWanted] : cases) {
    CString text;
    int digit = -1, cont = 0;
    // Switches may follow each other without a blank, and their case does not matter. /M7 is
    // passed over and leaves the digit at the caller's -1, while /S without a path ends the
    // parsing before /C is seen.
    EXPECT_EQ(ParseCommandLine(line, text, &digit, cont), result) << line;
    EXPECT_STREQ(text, wanted);
    EXPECT_EQ(digit, digitWanted) << line;
    EXPECT_EQ(cont, contWanted) << line;
  }
}

}  // namespace
