// How the connection manager starts, lives and ends.
#include "platform/messages/programs.h"
#include "tests/suite/dialhub/support.h"

using namespace dialtest;

namespace {

// Runs dialhub.exe as a separate process and checks its whole life: registering, starting once
// only, announcing connections, serving clients and ending. Manager starts it the usual way and
// Listener collects its broadcasts, while other tests let COM start it. What happens in the other
// process is mostly waited for by polling, and the counts of notices show that nothing was told
// twice or too early.
class Startup : public testing::Test {
 protected:
  void SetUp() override { prepareComputer(); }
};

// A class that isn't registered gives the empty default, which is what the check after
// /UnregServer expects.
CString serverOf(const CLSID& clsid) {
  return basekit::readText(
      HKEY_CLASSES_ROOT, CString("CLSID\\") + platform::guidText(clsid).c_str() + "\\LocalServer32",
      "");
}

// All that another program's message box shows.
std::string saidBy(HWND box) {
  constexpr DWORD mostControls = 5;
  std::string said;
  // The controls are expected to have the numbers right after the box's own; numbers without a
  // window are skipped.
  for (DWORD i = 1; i <= mostControls; ++i) {
    const auto control = platform::askAboutWindow(HWND(box.number() + i));
    if (control) said += control->text + "\n";
  }
  return said;
}

TEST_F(Startup, RegistersItsClassesInAnySpellingOfTheSwitch) {
  EXPECT_EQ(Program("dialhub.exe -regserver").exitCode(), 0u);
  EXPECT_FALSE(managerRuns());
  for (const CLSID& clsid :
       {CLSID_RASDevices, CLSID_Modems, CLSID_NetworkAdapters, CLSID_AccessDevices,
        CLSID_ActiveRASConnections, CLSID_PhoneBookEntries, CLSID_Connectoid, CLSID_OHConnect,
        CLSID_Dummy}) {
    // The text is searched, not compared, because it may hold a folder and arguments around the
    // name.
    EXPECT_GE(serverOf(clsid).Find("dialhub.exe"), 0) << platform::guidText(clsid);
  }
  EXPECT_EQ(Program("dialhub.exe /UnregServer").exitCode(), 0u);
  EXPECT_EQ(serverOf(CLSID_OHConnect), "");
}

TEST_F(Startup, TellsTheProgramsOfItsStartTheConnectionAndItsEnd) {
  Listener listener;
  // Has to be set before the manager starts, since the start is what clears it.
  setSetting("", "ResetAutoDial", DWORD(1));
  Manager manager;
  EXPECT_EQ(readSetting("", "ResetAutoDial"), 0u);
  EXPECT_TRUE(listener.hears(noticeStarted, 0));
  EXPECT_EQ(Program("dialhub.exe").exitCode(), 0u) << "a second one ends silently";
  // Before the first connection the value is 0xFFFFFFFF, not 0. A missing value would read as
  // 0xDEAD.
  EXPECT_EQ(readSetting("Watch", "Connected"), 0xFFFFFFFFu);

  platform::Device card{platform::DeviceKind::networkCard, "Card"};
  card.address = "192.168.0.7";
  platform::setDevices({card});
  EXPECT_TRUE(listener.hears(noticeState, stateConnected));
  EXPECT_EQ(readSetting("Watch", "Connected"), 1u);
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(TRUE), 1);
  EXPECT_EQ(CConnectionHelper::IsDialupConnection(TRUE), 0);
  platform::setDevices({});
  EXPECT_TRUE(listener.hears(noticeState, stateDisconnected));
  platform::setDevices({card});
  // The notice of the first connection is still in the list, so only a second one proves the
  // reconnection.
  EXPECT_TRUE(listener.hears(noticeState, stateConnected, 2));

  Manager::ask(requestClose);
  EXPECT_TRUE(listener.hears(noticeExits, 0));
  EXPECT_EQ(manager.program().exitCode(), 0u);
  EXPECT_FALSE(managerRuns());
  // The one notice is from removing the card earlier; closing adds none.
  EXPECT_EQ(listener.count(noticeState, stateDisconnected), 1) << "the network is still there";
}

TEST_F(Startup, TheMenuTellsOfTheStatusAlsoWithoutADial) {
  platform::Device card{platform::DeviceKind::networkCard, "Card"};
  card.address = "192.168.0.7";
  for (const bool isConnected : {false, true}) {
    platform::setDevices(isConnected ? std::vector{card} : std::vector<platform::Device>());
    const Program status("dialhub.exe /Status");
    const std::string expected = isConnected ? "Connected to Card" : "You are either not connected";
    // Outlives the lambda, which leaves the last window found here for the message below. The wait
    // covers the text as well as the box.
    HWND box;
    EXPECT_TRUE(waitFor([&] {
      box = FindWindow(nullptr, "Connection Status");
      return box && saidBy(box).find(expected) != std::string::npos;
    })) << saidBy(box);
    // The program runs until its box is closed, so OK has to be sent before its exit code is
    // waited for.
    PostMessage(box, WM_COMMAND, IDOK, 0);
    EXPECT_EQ(status.exitCode(), 0u);
  }
  EXPECT_FALSE(managerRuns());
}

TEST_F(Startup, StaysForItsClientsButNotForDeadOnes) {
  Manager manager;
  CComPtr<IOHConnect> held = connection();
  Manager::ask(requestClose);
  // Nothing is expected to happen, so there is nothing to wait for; the request just gets time to
  // arrive.
  SleepAndDispatch(100);
  EXPECT_TRUE(manager.program().runs());
  held.Release();
  Manager::ask(requestClose);
  EXPECT_EQ(manager.program().exitCode(), 0u);
}

TEST_F(Startup, AProgramThatNeedsItStartsIt) {
  Program("dialhub.exe /RegServer").exitCode();
  // Replaces the folder set by prepareComputer() with the one where the tests run dialhub.exe
  // from.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", programFolder());
  EXPECT_TRUE(Startdialhub(TRUE));
  EXPECT_TRUE(managerRuns());
  Manager::ask(requestClose);
  EXPECT_TRUE(waitFor([] { return !managerRuns(); }));
}

TEST_F(Startup, StartedByComItServesAndEndsWithItsLastObject) {
  Program("dialhub.exe /RegServer").exitCode();
  serveProgress();
  CComPtr<IOHConnect> client = connection();
  ASSERT_TRUE(client);
  // A server started by COM doesn't count as a running manager, which is why its end is checked by
  // process name below.
  EXPECT_FALSE(managerRuns());
  ASSERT_EQ(dial(), S_OK);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
  EXPECT_EQ(client->HangUp(nullptr), S_OK);
  progress.ends.clear();
  EXPECT_EQ(dial(), S_OK) << "the way is free without a main window too";
  EXPECT_TRUE(waitForEnd());
  client->HangUp(nullptr);
  // The last reference. Until here it kept the server alive between the dials, whose own
  // connections end with each call of dial().
  client.Release();
  EXPECT_TRUE(waitFor([] { return !IsProcessRunning("dialhub.exe"); }));
}

TEST_F(Startup, StartedByComItEndsWhenNobodyComes) {
  // No client ever connects, so the program has to end by itself before exitCode() gives up with
  // 0xFFFFFFFF.
  EXPECT_EQ(Program("dialhub.exe -Embedding").exitCode(), 0u);
}

TEST_F(Startup, StartedByComItTellsTheRealState) {
  Program("dialhub.exe /RegServer").exitCode();
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(TRUE), 0);
  platform::Device card{platform::DeviceKind::networkCard, "Card"};
  card.address = "192.168.0.7";
  platform::setDevices({card});
  // The answer must follow the devices of the moment, with no manager running that could have
  // watched the change.
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(TRUE), 1);
  EXPECT_FALSE(managerRuns());
}

TEST_F(Startup, AfterOneThatWasKilledTheNextTellsThatTheLineIsGone) {
  Listener listener;
  serveProgress();
  {
    // The destructor terminates the process at the end of this block, so it has no chance to
    // announce the lost connection; the zero count below confirms it.
    Manager killed;
    ASSERT_EQ(dial(), S_OK);
    ASSERT_TRUE(waitForEnd());
    ASSERT_TRUE(listener.hears(noticeState, stateConnected));
  }
  EXPECT_EQ(listener.count(noticeState, stateDisconnected), 0);
  Manager next;
  EXPECT_TRUE(listener.hears(noticeState, stateDisconnected));
}

TEST_F(Startup, QuittingWhileConnectedTellsTheProgramsFirst) {
  Listener listener;
  serveProgress();
  Manager manager;
  ASSERT_EQ(dial(), S_OK);
  ASSERT_TRUE(waitForEnd());
  ASSERT_TRUE(listener.hears(noticeState, stateConnected));
  // Another way to end the manager than requestClose, with a message of its own.
  BroadcastSystemMessage(BSF_POSTMESSAGE, nullptr, RegisterWindowMessage("OHExitNow"), 3, 0);
  EXPECT_EQ(manager.program().exitCode(), 0u);
  EXPECT_TRUE(listener.hears(noticeExits, 0));
  // Here the dialled line ends with the manager, so the disconnection is told, and once only.
  EXPECT_EQ(listener.count(noticeState, stateDisconnected), 1);
}

}  // namespace
