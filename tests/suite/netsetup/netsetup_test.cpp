// What the network's installers find on computers of all kinds, told by tables of their registries.
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/skinframe/skinframe.h"
#include "tests/support/message_box.h"

namespace {

// Writes below HKEY_LOCAL_MACHINE. A null name creates just the key, for places where its presence
// alone counts.
void write(LPCSTR key, LPCSTR name, LPCSTR text) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  if (name) registry.SetValue(name, text);
}

void remove(LPCSTR key) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.DeleteKey(key);
}

template <class Function>
Function* find(LPCSTR library, LPCSTR name) {
  // Null when either the library or the function is missing. The cast checks nothing, so the
  // caller's type must match the exported function exactly.
  const HINSTANCE module = LoadOHLibraryEx(library);
  return module ? reinterpret_cast<Function*>(GetProcAddress(module, name)) : nullptr;
}

// One comparison of builds. Both flags may be false, but no row has both true.
struct DriverBuild {
  const char* installed;  // null: no driver
  const char* latest;
  bool current;
  bool older;
};

TEST(HighSpeedAccess, ComparesTheDriversBuilds) {
  constexpr char driverKey[] = "SOFTWARE\\iVasion\\WinPPPoverEthernet";
  auto* isInstalled = find<BOOL()>("broadbandsetup.dll", "IsHSDriverInstalled");
  auto* isPrevious = find<BOOL()>("broadbandsetup.dll", "IsPreviousHSDriverInstalled");
  ASSERT_TRUE(isInstalled && isPrevious);
  CreateDirectoryPath("C:\\Suite");
  // Leads the library to C:\Suite, where each round writes a new SETUP.CFG.
  write("SOFTWARE\\Quorvanta Network\\5.0", "InstallDir", "C:\\Suite");
  // Builds compare as decimal numbers: 2.10 counts as 2.1 and is older than 2.5. A key with an
  // empty build is neither current nor older, and with no latest build given the installed one
  // passes as current.
  for (const auto& [installed, latest, current, older] :
       std::vector<DriverBuild>{{"2.5", "2.5", true, false},
                                {"2.6", "2.5", true, false},
                                {"2.10", "2.5", false, true},
                                {"", "2.5", false, false},
                                {nullptr, "2.5", false, false},
                                {"2.5", "", true, false}}) {
    // Otherwise the build of the round before would remain when this one has none.
    remove(driverKey);
    if (installed) write(driverKey, "BuildInfo", installed);
    RewriteFile("C:\\Suite\\SETUP.CFG",
                CString("[Misc Values]\r\nRW_LATEST_BUILD=") + latest + "\r\n");
    EXPECT_EQ(isInstalled() != 0, current) << (installed ? installed : "none") << "/" << latest;
    EXPECT_EQ(isPrevious() != 0, older) << (installed ? installed : "none") << "/" << latest;
  }
}

using platform::WindowsVersion;

// With all parts of the network, the suite's medium in C:\\cd, and what the DSL driver needs.
class Computer : public testing::Test {
 protected:
  // Sets up a computer that lacks nothing, so that a test need only take away or replace the one
  // part it is about.
  Computer() {
    InitGuiDLL();
    EXPECT_TRUE(InitGuiData("SK001.DLL", themeBesideProgram, FALSE));
    write("Software\\Microsoft\\Windows\\CurrentVersion\\Setup\\OptionalComponents\\RNA",
          "Installed", "1");
    write("System\\CurrentControlSet\\Services\\Class\\Net\\0000", "DriverDesc", "Dial-Up Adapter");
    write("Enum\\Network\\MSTCP", nullptr, nullptr);
    write("Enum\\Network\\VREDIR\\0000", "DeviceDesc", "Client for Microsoft Networks");
    write("Enum\\Root\\Net\\0000", "DeviceDesc", "Dial-Up Adapter");
    write("Enum\\Root\\Net\\0000", "CompatibleIDs", "*PNP8387");
    // This binding ties the dial-up adapter to TCP/IP; without it neither of the two counts as
    // installed.
    write("Enum\\Root\\Net\\0000\\Bindings", "MSTCP\\0000", "");
    write(basekit::windowsSetupKey, "SourcePath", "C:\\WINDOWS\\CABS");
    write(basekit::versionKey, "SourceDir", "C:\\cd");
    write(basekit::versionKey, "InstallDir", "C:\\Suite");
    for (const char* folder :
         {"C:\\Suite", "C:\\cd\\Access", "C:\\cd\\Config", "C:\\cd\\HSCONFIG", "C:\\WINDOWS\\INF"})
      CreateDirectoryPath(folder);
    // The content serves as a mark: after each installation Network compares it, and SourcePath
    // above, to see that Windows has its own back.
    RewriteFile("C:\\WINDOWS\\INF\\LAYOUT.INF", "Windows' own");
    RewriteFile("C:\\cd\\Config\\QVA.INF", "cabinet {QVACAB}\r\n");
    for (const char* cabinet : {"QVA950.CAB", "QVA98.CAB"})
      RewriteFile(CString("C:\\cd\\Config\\") + cabinet, "");
    RewriteFile("C:\\cd\\HSCONFIG\\BROADBANDSETUP.CFG", "[Misc Values]\r\nUniqueName=DSL\r\n");
    RewriteFile("C:\\cd\\HSCONFIG\\setup.exe", "");
    CString programs;
    GetModulePath(programs);
    // Copies of the test's own program under both names, so that starting either of them runs
    // nothing else.
    FileCopy(programs + "\\test-reporter.exe", "C:\\Suite\\CONFIG.EXE");
    FileCopy(programs + "\\test-reporter.exe", "C:\\Suite\\MSDUN13.EXE");
  }
  static int install(BOOL ask) {
    auto* function = find<int(HWND, BOOL)>("netsetup.dll", "InstallNetComponents");
    // No case expects -100, so a library that can't be loaded fails the test instead of looking
    // like a result.
    return function ? function(HWND(), ask) : -100;
  }
};

class Windows98 : public Computer {
 protected:
  // Computer's constructor has already run by now, so the version is set after the registry is
  // filled.
  Windows98() { platform::setWindowsVersion(WindowsVersion::Windows98); }
};

TEST_F(Windows98, ForgetsAnAdapterWithoutTcpIp) {
  remove("Enum\\Root\\Net\\0000\\Bindings");
  // The adapter remains but is bound to another protocol. Dial-up networking then counts as
  // missing too, not just TCP/IP.
  write("Enum\\Root\\Net\\0000\\Bindings", "NETBEUI\\0000", "");
  EXPECT_FALSE(find<BOOL()>("netsetup.dll", "IsTCPIPStackInstalled")());
  EXPECT_FALSE(find<BOOL()>("netsetup.dll", "IsDialUpNetworkingInstalled")());
}

// One run of the installer. In the table a result of 0 means nothing is left to do and 1 that the
// person refused; 2 comes with Reboot set to 2, and 3 with RebootNum set to 2 while Reboot stays
// 0.
struct Case {
  const char* name;
  WindowsVersion version;
  BOOL ask;
  const char* wanted;    // by the script
  const char* adapters;  // as the driver's library finds them
  // An empty text removes nothing.
  const char* missing;   // a key
  // The boxes expected, each by a part of its text and the number of the button to press, counted
  // from 0. An empty list means that no box may appear.
  std::vector<std::pair<const char*, int>> answers;
  int result;
  DWORD restart = 0;
};

constexpr char noTcpIp[] = "Enum\\Network\\MSTCP", noClient[] = "Enum\\Network\\VREDIR";
constexpr char wantsDsl[] = "InstallHighspeed=1", wantsDun[] = "InstallDun13=1";
constexpr char components[] = "required to connect", noCard[] = "could not detect a network card";

// A missing client matters only when ask is FALSE: the same computer gives 0 with it and 2
// without. Refusing the components brings a second box, where button 1 ends with 1 and button 0
// goes on to install. Windows 2000 doesn't look for the TCP/IP key at all. For DSL, "D" has no
// network card; continuing anyway gives 0, as dial-up is complete. For the dialing update, a "V"
// among the adapters means that it is there already.
const Case cases[] = {
    {"Complete", WindowsVersion::Windows98, FALSE, "", "0", "", {}, 0},
    {"WithoutClient", WindowsVersion::Windows98, TRUE, "", "0", noClient, {}, 0},
    {"NeedsClient", WindowsVersion::Windows98, FALSE, "", "0", noClient, {}, 2, 2},
    {"NeedsTcpIp", WindowsVersion::Windows98, TRUE, "", "0", noTcpIp, {{components, 0}}, 2, 2},
    {"Refused",
     WindowsVersion::Windows98,
     TRUE,
     "",
     "0",
     noTcpIp,
     {{components, 1}, {"is not complete", 1}},
     1},
    {"RefusedAtFirst",
     WindowsVersion::WindowsMe,
     TRUE,
     "",
     "0",
     noTcpIp,
     {{components, 1}, {"is not complete", 0}},
     2,
     2},
    {"Nt", WindowsVersion::Windows2000, TRUE, "", "0", noTcpIp, {}, 0},
    {"NoCardAndNoDialUp", WindowsVersion::Windows98, TRUE, wantsDsl, "D", "", {{noCard, 1}}, 1},
    {"NoCardButDialUp", WindowsVersion::Windows98, TRUE, wantsDsl, "D", "", {{noCard, 0}}, 0},
    {"Dsl", WindowsVersion::Windows98, TRUE, wantsDsl, "CD", "", {}, 2, 2},
    {"DslOnNt", WindowsVersion::Windows2000, TRUE, wantsDsl, "C", "", {}, 2, 2},
    {"DunIsThere", WindowsVersion::Windows95, TRUE, wantsDun, "CDV", "", {}, 0},
    {"DunRefused", WindowsVersion::Windows95, TRUE, wantsDun, "CD", "", {{components, 1}}, 1},
    {"DunRestarts", WindowsVersion::Windows95, TRUE, wantsDun, "CD", "", {{components, 0}}, 3},
};

// Adds the table's parameter to the complete computer; each case gets a fresh one.
class Network : public Computer, public testing::WithParamInterface<Case> {};

TEST_P(Network, IsMadeReady) {
  const Case& given = GetParam();
  platform::setWindowsVersion(given.version);
  platform::setHostVariable("ADAPTERS", given.adapters);
  // The case's wish goes into the same section as the build number; an empty one leaves a blank
  // line.
  RewriteFile("C:\\cd\\Access\\SETUP.CFG",
              CString("[Misc Values]\r\nRW_LATEST_BUILD=2.5\r\n") + given.wanted + "\r\n");
  if (*given.missing) remove(given.missing);
  // Answers are lined up before the call, because install returns only after its boxes are closed.
  for (const auto& [text, button] : given.answers) answerBox(text, button);
  EXPECT_EQ(install(given.ask), given.result);
  // As many boxes as answers, so none came unexpectedly and none was left out.
  EXPECT_EQ(platform::test::opened().size(), given.answers.size());
  EXPECT_EQ(basekit::readNumber(basekit::versionKey, "Reboot"), given.restart);
  EXPECT_EQ(basekit::readNumber(basekit::versionKey, "RebootNum"), given.result == 3 ? 2u : 0u);
  if (given.version == WindowsVersion::Windows95) CleanUpTemps();  // as the next start does
  EXPECT_STREQ(readFileContent("C:\\WINDOWS\\INF\\LAYOUT.INF"), "Windows' own");
  EXPECT_STREQ(basekit::readText(HKEY_LOCAL_MACHINE, basekit::windowsSetupKey, "SourcePath"),
               "C:\\WINDOWS\\CABS");
}

// The names become part of the test names, so they must be unique and may hold only letters and
// digits.
INSTANTIATE_TEST_SUITE_P(Cases, Network, testing::ValuesIn(cases),
                         [](const auto& each) { return std::string(each.param.name); });

TEST(Windows2000, HasItsNetwork) {
  auto* function = find<int(HWND, BOOL)>("netsetup.dll", "InstallNetComponents");
  ASSERT_TRUE(function);
  // Runs without Computer's registry and folders, and still has nothing to install.
  EXPECT_EQ(function(HWND(), TRUE), 0);
}

}  // namespace
