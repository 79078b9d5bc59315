/*
 * Checks how a setup that needs restarts finds its way back, and how Windows is pointed to its
 * installation files. The boot manager keeps its state in the registry, so the tests prepare
 * values there, call it and read them back. Whether a restart has happened follows from comparing
 * a stored reboot time with the start time of Windows, which the tests shift instead of
 * restarting.
 */
#include "suite/basekit/programs/boot_manager.h"

#include "platform/kernel/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/startup_programs.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char setupKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Setup";
constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network\\5.0";

CString valueOf(LPCSTR key, LPCSTR name) {
  CRegistry registry;
  CString value;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.OpenKey(key);
  registry.GetValue(name, value);
  return value;
}

// Stores a reboot time one hour before Windows started, so that to the manager a restart has taken
// place since.
void startedEarlier(CBootManager& manager) {
  CTime time;
  manager.WindowsStartTime(time);
  time -= CTimeSpan(0, 1, 0, 0);
  manager.SetRebootTime(time, "RebootTime");
}

TEST(BootManager, GivesUpWithoutARestart) {
  CBootManager manager;
  EXPECT_FALSE(manager.IsSameBoot(100));
  manager.SetNumberOfReboots(2);
  manager.SetRebootTime("RebootTime");
  // The time stored just now belongs to the running Windows, so no restart has happened. The
  // manager then gives up and clears both the time and the count of 2.
  EXPECT_TRUE(manager.IsSameBoot(5));
  EXPECT_FALSE(manager.IsDialUpNetworkingInstalling("C:\\Q", "_Setup.exe", "/x"));
  CTime time;
  EXPECT_FALSE(manager.GetRebootTime(time));
  EXPECT_EQ(manager.GetNumberOfReboots(), 0u);
}

TEST(BootManager, GoesOnAfterARestart) {
  CBootManager manager;
  manager.SetNumberOfReboots(2);
  startedEarlier(manager);
  EXPECT_FALSE(manager.IsSilentMode(1));
  SetRunOnce("x", "RnaReboot");
  // The first restart uses up one of the two reboots and leaves 1. It also stores a new time, so
  // the same boot is recognised again, removes the RnaReboot entry and enters the setup program to
  // run at the next start.
  EXPECT_TRUE(manager.IsDialUpNetworkingInstalling("C:\\Q", "_Setup.exe", "/x"));
  EXPECT_EQ(manager.GetNumberOfReboots(), 1u);
  EXPECT_TRUE(manager.IsSameBoot(5));
  EXPECT_TRUE(manager.IsSilentMode(2));
  EXPECT_FALSE(ResetRunOnce("RnaReboot"));
  CString command;
  GetAutoRun("Quorvanta 5.0 Setup", command);
  EXPECT_STREQ(command, "\"C:\\Q\\Access\\_Setup.exe\" /x");
  // A second restart is simulated, and with it the waiting ends.
  startedEarlier(manager);
  EXPECT_FALSE(manager.IsSilentMode(2));
  EXPECT_FALSE(manager.IsDialUpNetworkingInstalling("C:\\Q", "_Setup.exe", "/x"));
}

TEST(BootManager, CutsFields) {
  CBootManager manager;
  // Fields are counted from 0 and end at a comma: number 1 of a,b,c is b.
  constexpr struct {
    int number;
    LPCSTR text, field;
  } cases[] = {{0, "1,x", "1"}, {1, "a,b,c", "b"}, {2, "a,b,c", ""}, {0, "a", ""}};
  for (const auto& [number, text, wanted] : cases) {
    CString field;
    manager.GetParamNo(number, text, field);
    EXPECT_STREQ(field, wanted) << text;
  }
}

TEST(BootManager, PointsWindowsToItsFilesAndRemembersTheFirstPlace) {
  char windows[MAX_PATH] = "";
  GetWindowsDirectory(windows, sizeof windows);
  // The layout leads from a file to its cabinet: rasapi32.dll is on disk 3, and disk 3 is net.cab.
  writeFile(CString(windows) + "\\INF\\LAYOUT.INF",
            "[SourceDisksNames]\r\n3=Disk 3,\"net.cab\",0\r\n"
            "[SourceDisksFiles]\r\nrasapi32.dll=3,,200\r\nnote.txt=0,,1\r\n");
  CreateDirectoryPath("C:\\Config");
  writeFile("C:\\Config\\config.inf", "[SourceDiskFiles]\r\nrasapi32.dll\r\nnote.txt\r\n");
  CreateDirectoryPath("C:\\First");
  CreateDirectoryPath("C:\\Second");
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(setupKey);
  registry.SetValue("SourcePath", "C:\\Original");

  CBootManager manager;
  // SourcePath follows each call, but SavedMSDH is written only once. In the second round it still
  // holds C:\Original and not C:\First.
  for (const LPCSTR place : {"C:\\First", "C:\\Second"}) {
    EXPECT_TRUE(manager.SetWindowsSourcePath(place, "C:\\Config"));
    EXPECT_STREQ(valueOf(setupKey, "SourcePath"), place);
    EXPECT_STREQ(valueOf(suiteKey, "SavedMSDH"), "C:\\Original");
  }
  // Now the cabinet needed by config.inf lies in the current source folder. The manager therefore
  // keeps C:\Second and still reports success when it is offered C:\First.
  writeFile("C:\\Second\\net.cab", "x");
  EXPECT_TRUE(manager.LocalCabFilesExist("C:\\Config"));
  EXPECT_TRUE(manager.SetWindowsSourcePath("C:\\First", "C:\\Config"));
  EXPECT_STREQ(valueOf(setupKey, "SourcePath"), "C:\\Second");
}

}  // namespace
