// Windows 98 asks the name servers of its network settings only: those of the entries go there.
#include "tests/suite/dialhub/support.h"

using namespace dialtest;

namespace {

// Checks how name servers get into the NameServer value of the network settings and out again. One
// test creates entries over different existing values and compares the merged result; the other
// dials the registration server, reads the value while the dial reports its steps, and expects the
// old value back after hanging up.
constexpr char networkKey[] = "System\\CurrentControlSet\\Services\\VxD\\MSTCP";

CString networkServers() { return basekit::readText(HKEY_LOCAL_MACHINE, networkKey, "NameServer"); }
void setNetworkServers(const char* servers) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, networkKey, "NameServer", CString(servers));
}

class NameServers : public testing::Test {
 protected:
  void SetUp() override {
    platform::setWindowsVersion(platform::WindowsVersion::Windows98);
    prepareComputer();
    basekit::writeValue(HKEY_LOCAL_MACHINE, networkKey, "EnableDNS", CString("1"));
    Program("dialhub.exe /RegServer").exitCode();
  }
};

TEST_F(NameServers, OfAnEntryJoinThoseOfTheNetwork) {
  CProfile home("Home");
  home.SetSTR(CProfile::DNS, "10.1.1.1,10.1.1.2");
  ASSERT_EQ(home.Save(), 0);
  CComPtr<IConnectoid> connectoid;
  ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_LOCAL_SERVER, &connectoid), S_OK);
  // The value holds three servers at most. Into an empty one goes the entry's first server; into a
  // full one its second, at the front, which pushes out the last; a value that already has one of
  // them stays as it is.
  const struct {
    const char* before;
    const char* after;
  } cases[] = {
      {"", "10.1.1.1"},
      {"10.9.9.1,10.9.9.2,10.9.9.3", "10.1.1.2,10.9.9.1,10.9.9.2"},
      {"10.9.9.1,10.1.1.2", "10.9.9.1,10.1.1.2"},
  };
  for (const auto& [before, after] : cases) {
    setNetworkServers(before);
    ASSERT_EQ(connectoid->Create(nullptr, CComBSTR("Home"), CComBSTR("Atlanta")), S_OK);
    EXPECT_STREQ(networkServers(), after) << before;
    // The next pass creates an entry of the same derived name, which would be refused if this one
    // remained.
    EXPECT_EQ(connectoid->Delete(), S_OK);
  }
  // The manager's own key keeps both servers of the entry, although the network's value took only
  // one at a time.
  EXPECT_STREQ(basekit::readText(HKEY_LOCAL_MACHINE, managerKey, "NameServer"),
               "10.1.1.1,10.1.1.2");
}

TEST_F(NameServers, OfTheRegistrationStayOnlyForItsDial) {
  setSetting("", "AltRegUserName", CString("guest"));
  setSetting("", "AltRegPassword", CString("pass"));
  serveProgress();
  const CComPtr<IOHConnect> client = connection();
  for (const char* const usual : {"", "10.9.9.1,10.9.9.2,10.9.9.3"}) {
    setNetworkServers(usual);
    CString meanwhile;
    // Runs while waitForEnd() dispatches messages, so it sees the value in the middle of the dial;
    // the last step's reading remains.
    progress.atStep = [&](const Progress::Step&) { meanwhile = networkServers(); };
    SAFEARRAY* const clsid = platform::newByteArray(&progressClass, sizeof progressClass);
    ASSERT_EQ(client->DialRegServer(clsid), S_OK);
    SafeArrayDestroy(clsid);
    ASSERT_TRUE(waitForEnd());
    // The registration's server goes in front, and a third usual one drops out for the time being.
    EXPECT_STREQ(meanwhile, *usual ? "192.168.0.1,10.9.9.1,10.9.9.2" : "192.168.0.1");
    client->HangUp(nullptr);
    // The old value may come back only after HangUp has returned, so it is waited for.
    EXPECT_TRUE(waitFor([&] { return networkServers() == usual; })) << networkServers();
    // Otherwise the next waitForEnd() would be satisfied by this pass's end.
    progress.ends.clear();
  }
}

}  // namespace
