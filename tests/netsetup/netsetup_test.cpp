// What the network's installers find on computers of all kinds, told by tables of their registries.
#include "platform/kernel/system.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"

namespace {

// Without a name only the key is made, for places where its presence is what counts.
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
  // Null if the library can't be loaded or lacks the function, so callers check before they call.
  // Nothing here frees the module, and the address stays usable.
  const HINSTANCE module = LoadOHLibraryEx(library);
  return module ? reinterpret_cast<Function*>(GetProcAddress(module, name)) : nullptr;
}

// The last two are the answers expected from the two functions. Both are false where no build is
// known to be installed.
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
  write("SOFTWARE\\Quorvanta Network\\5.0", "InstallDir", "C:\\Suite");
  // 2.10 counts as older than 2.5, so the digits after the dot aren't compared as the whole
  // numbers 10 and 5. An empty latest build makes the installed one current.
  for (const auto& [installed, latest, current, older] :
       std::vector<DriverBuild>{{"2.5", "2.5", true, false},
                                {"2.6", "2.5", true, false},
                                {"2.10", "2.5", false, true},
                                {"", "2.5", false, false},
                                {nullptr, "2.5", false, false},
                                {"2.5", "", true, false}}) {
    // Otherwise the build of the row before would remain, and the row without a driver would find
    // one.
    remove(driverKey);
    if (installed) write(driverKey, "BuildInfo", installed);
    RewriteFile("C:\\Suite\\SETUP.CFG",
                CString("[Misc Values]\r\nRW_LATEST_BUILD=") + latest + "\r\n");
    EXPECT_EQ(isInstalled() != 0, current) << (installed ? installed : "none") << "/" << latest;
    EXPECT_EQ(isPrevious() != 0, older) << (installed ? installed : "none") << "/" << latest;
  }
}

class Windows98 : public testing::Test {
 protected:
  // Lays out a registry in which dial-up networking, its adapter, TCP/IP and the Microsoft client
  // are all installed. Each test then takes away the part it is about, so a new component that the
  // installer looks for must be added here, too.
  Windows98() {
    platform::setWindowsVersion(platform::WindowsVersion::Windows98);
    write("Software\\Microsoft\\Windows\\CurrentVersion\\Setup\\OptionalComponents\\RNA",
          "Installed", "1");
    write("System\\CurrentControlSet\\Services\\Class\\Net\\0000", "DriverDesc", "Dial-Up Adapter");
    write("Enum\\Network\\MSTCP", nullptr, nullptr);
    write("Enum\\Network\\VREDIR\\0000", "DeviceDesc", "Client for Microsoft Networks");
    write("Enum\\Root\\Net\\0000", "DeviceDesc", "Dial-Up Adapter");
    write("Enum\\Root\\Net\\0000", "CompatibleIDs", "*PNP8387");
    // Ties the adapter to TCP/IP. The protocol's own key above isn't enough, as the test with
    // NETBEUI shows.
    write("Enum\\Root\\Net\\0000\\Bindings", "MSTCP\\0000", "");
  }
  int install(BOOL ask) {
    // -100 is a result that no test expects, so a missing function fails the comparison instead of
    // crashing.
    auto* function = find<int(HWND, BOOL)>("netsetup.dll", "InstallNetComponents");
    return function ? function(HWND(), ask) : -100;
  }
};

TEST_F(Windows98, WithAllComponentsNeedsNothing) {
  EXPECT_EQ(install(TRUE), 0);
  EXPECT_EQ(install(FALSE), 0);
  remove("Enum\\Network\\VREDIR");
  EXPECT_EQ(install(TRUE), 0) << "the client is needed only where nobody is asked";
  // Covers the three calls above together: none of them may have opened anything.
  EXPECT_TRUE(platform::test::opened().empty());
}

// MSTCP itself is still installed, but the only adapter is bound to NETBEUI alone. That makes both
// answers false, the one about dial-up networking included.
TEST_F(Windows98, ForgetsAnAdapterWithoutTcpIp) {
  remove("Enum\\Root\\Net\\0000\\Bindings");
  write("Enum\\Root\\Net\\0000\\Bindings", "NETBEUI\\0000", "");
  EXPECT_FALSE(find<BOOL()>("netsetup.dll", "IsTCPIPStackInstalled")());
  EXPECT_FALSE(find<BOOL()>("netsetup.dll", "IsDialUpNetworkingInstalled")());
}

TEST_F(Windows98, RefusedComponentsEndTheSetup) {
  remove("Enum\\Network\\MSTCP");
  // The answers must be ready before the call, because install() asks its questions before it
  // returns.
  platform::test::answer("Quorvanta 5.0", IDNO);
  platform::test::answer("Exit", IDCANCEL);
  EXPECT_EQ(install(TRUE), 1);
}

// Uses no fixture, so none of the Windows 98 keys are there, and still nothing has to be
// installed.
TEST(Windows2000, HasItsNetwork) {
  auto* function = find<int(HWND, BOOL)>("netsetup.dll", "InstallNetComponents");
  ASSERT_TRUE(function);
  EXPECT_EQ(function(HWND(), TRUE), 0);
}

}  // namespace
