// Dials and their ends, with the connection manager as a program of its own.
#include "platform/telephony/ras.h"
#include "suite/dialhub/resource.h"
#include "suite/dialjournal/dialjournal.h"
#include "tests/suite/dialhub/turns.h"

using namespace dialtest;

namespace {

class Dialing : public testing::Test {
 protected:
  void SetUp() override {
    prepareComputer();
    serveProgress();
    listener.emplace();
    manager.emplace();
    ASSERT_TRUE(managerRuns());
  }
  // Dials until the line stands.
  void connect() {
    ASSERT_EQ(dial(), S_OK);
    const auto end = waitForEnd();
    ASSERT_TRUE(end);
    ASSERT_EQ(end->result, S_OK) << end->text;
    ASSERT_TRUE(listener->hears(noticeState, stateConnected));
  }
  // As a person does it in the status window.
  static void pressDisconnect() {
    const HWND window = FindWindow(nullptr, "Quorvanta Home - Connection Status");
    ASSERT_TRUE(window);
    PostMessage(window, WM_COMMAND, ID_DISCONNECT, 0);
  }
  static void redialAfter(DWORD error, DWORD tries, WORD seconds) {
    setSetting("RedialCodes", "Line busy", error);
    CDialup options;
    options.Load(nullptr);
    options.m_dwRedialTry = tries;
    options.m_dwRedialWait = seconds;
    options.Save(nullptr);
  }

  std::optional<Listener> listener;
  std::optional<Manager> manager;
};

TEST_F(Dialing, AProfileDialsConnectsAndHangsUpAndAllProgramsAreTold) {
  ASSERT_EQ(dial(), S_OK);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
  EXPECT_EQ(end->rasError, 0);
  EXPECT_TRUE(progress.says("Phone number: 555-1212 (Atlanta, GA)"));
  EXPECT_TRUE(progress.says("Connection completed successfully"));
  EXPECT_GE(progress.steps.size(), 5u);
  for (const auto& [status, number, command] : progress.steps) {
    EXPECT_EQ(number, status.empty() ? "" : "Phone number: 555-1212 (Atlanta, GA)") << status;
  }
  EXPECT_TRUE(listener->hears(noticeState, stateConnected));
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_OK);
  const auto calls = platform::dialedCalls();
  ASSERT_EQ(calls.size(), 1u);
  EXPECT_EQ(calls[0].user, "ann@isp.example");
  EXPECT_EQ(calls[0].password, "secret1");

  COHEnumConnData connections;
  ASSERT_TRUE(connections.Load(CLSID_ActiveRASConnections));
  ASSERT_TRUE(connections.Next());
  EXPECT_STREQ(connections.GetEntryName(), entryName);
  EXPECT_TRUE(connections.IsOwnConnection());
  EXPECT_TRUE(connections.IsConnected());
  CDialup options;
  options.Load(entryName);
  EXPECT_TRUE(options.m_bPromptBit2Clear) << "the system's question was off for the dial only";

  EXPECT_EQ(connection()->HangUp(nullptr), S_OK);
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_FALSE);
  EXPECT_EQ(listener->count(noticeState, stateConnected), 1);
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 1);
}

// The library of sounds is loaded with the first one.
TEST_F(Dialing, ASoundTellsThatTheLineStands) {
  const auto hasPlayed = [&] {
    std::ifstream libraries("/proc/" + std::to_string(manager->program().id()) + "/maps");
    const std::string text(std::istreambuf_iterator<char>(libraries), {});
    return text.find("platform-codecs") != std::string::npos;
  };
  connect();
  EXPECT_EQ(connection()->HangUp(nullptr), S_OK);
  ASSERT_TRUE(listener->hears(noticeState, stateDisconnected));
  EXPECT_FALSE(hasPlayed()) << "it is switched off";
  CDialup options;
  options.Load(nullptr);
  options.m_dwPlaySound = 1;
  options.Save(nullptr);
  progress.ends.clear();
  ASSERT_EQ(dial(), S_OK);
  EXPECT_TRUE(waitFor(hasPlayed));
}

// "/Status" is how the applications menu starts it.
TEST_F(Dialing, ASecondStartShowsTheConnection) {
  connect();
  const HWND window = FindWindow(nullptr, "Quorvanta Home - Connection Status");
  for (const char* const start : {"dialhub.exe", "dialhub.exe /Status"}) {
    ShowWindow(window, SW_HIDE);
    EXPECT_EQ(Program(start).exitCode(), 0u);
    EXPECT_TRUE(IsWindowVisible(window)) << start;
  }
}

TEST_F(Dialing, FailuresTellTheClientWhyAndLeaveTheWayFree) {
  struct Case {
    const char* outcome;
    LONG error;
    LONG helpId;
    const char* text;
  };
  for (const auto& [outcome, error, helpId, text] :
       {Case{"busy", 676, IDS_LINE_BUSY, "The number you are dialing is busy."},
        Case{"login refused", 691, IDS_UNKNOWN_RAS_ERROR, "\"\n\nFor more"},
        Case{"2:10:112", ERROR_DISK_FULL, IDS_UNKNOWN_RAS_ERROR, "space on the disk"},
        Case{"no dial tone", 680, IDS_NO_DIAL_TONE, "There is no dial tone."}}) {
    platform::setLine("*", outcome);
    progress.ends.clear();
    ASSERT_EQ(dial(), S_OK) << outcome;
    const auto end = waitForEnd();
    ASSERT_TRUE(end) << outcome;
    EXPECT_EQ(end->result, E_FAIL) << outcome;
    EXPECT_EQ(end->rasError, error) << outcome;
    EXPECT_EQ(end->helpId, helpId) << outcome;
    EXPECT_THAT(end->text, testing::HasSubstr("The following error occurred while dialing:"));
    EXPECT_THAT(end->text, testing::HasSubstr(text));
  }
  EXPECT_TRUE(listener->heard.empty() || listener->count(noticeState, stateConnected) == 0);
  platform::setLine("*", "connected");
  progress.ends.clear();
  connect();

  CLogFile journal;
  std::vector<LONG> errors;
  for (CLogEntry entry; journal.Read(entry);) errors.push_back(entry.GetError());
  EXPECT_THAT(errors, testing::ElementsAre(676, 691, ERROR_DISK_FULL, 680, 0));
}

TEST_F(Dialing, RedialsABusyNumberThenTriesTheNextOne) {
  redialAfter(676, 2, 3);
  platform::setLine("5551212", "busy");
  connect();
  std::vector<std::string> numbers;
  for (const auto& call : platform::dialedCalls()) numbers.push_back(call.number);
  EXPECT_THAT(numbers, testing::ElementsAre("T5551212", "T5551212", "T5551212", "T5551313"));
  EXPECT_TRUE(progress.says("Failed to dial: 555-1212 (Retries left = 2)."));
  EXPECT_TRUE(progress.says("(Retries left = 1)."));
  EXPECT_TRUE(progress.says("Start redialing in 3 secs..."));
  EXPECT_TRUE(progress.says("Start redialing in 1 sec..."));
  CLocation location("Atlanta");
  EXPECT_EQ(location.m_dwLastDialedID, 8u);
}

TEST_F(Dialing, ANumberThatTheUserTypedIsTheOneThatIsDialed) {
  CLocation location("Atlanta");
  location.m_strCustomNumber = " 9,1-770 555 0142";
  for (const bool own : {true, false}) {
    location.m_bUseCustomNumber = own;
    ASSERT_EQ(location.Save(), 0);
    connect();
    const std::string number = own ? "9,1-770 555 0142" : "T5551212";
    EXPECT_EQ(platform::dialedCalls().back().number, number);
    EXPECT_EQ(progress.says("Phone number: 9,1-770 555 0142"), own);
    CComPtr<IConnectoid> entry;
    ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entry), S_OK);
    ASSERT_EQ(entry->FindByName(CComBSTR(entryName)), S_OK);
    SAFEARRAY* properties = nullptr;
    ASSERT_EQ(entry->GetProperties(&properties), S_OK);
    RASENTRY record;
    std::memcpy(&record, platform::arrayBytes(properties).data(), sizeof record);
    SafeArrayDestroy(properties);
    EXPECT_STREQ(record.szLocalPhoneNumber, own ? "9,1-770 555 0142" : "555-1212");
    EXPECT_EQ((record.dwfOptions & RASEO_UseCountryAndAreaCodes) == 0, own);
    connection()->HangUp(nullptr);
    ASSERT_TRUE(listener->hears(noticeState, stateDisconnected, own ? 1 : 2));
    progress.ends.clear();
    progress.steps.clear();
  }
}

TEST_F(Dialing, TheCountdownStandsWhileAnotherProgramHasTheLine) {
  redialAfter(676, 9, 50 * 60);
  platform::setLine("*", "busy");
  ASSERT_EQ(dial(), S_OK);
  ASSERT_TRUE(waitFor([] { return progress.says("Start redialing in 49 mins"); }));
  platform::setLine("*", "connected");
  RASDIALPARAMS parameters{};
  parameters.dwSize = sizeof parameters;
  std::strcpy(parameters.szEntryName, entryName);
  HRASCONN other;
  ASSERT_EQ(RasDial(nullptr, nullptr, &parameters, 0, static_cast<LPVOID>(nullptr), &other), 0u);
  const auto hearMore = [] {
    const std::size_t heard = progress.steps.size();
    return waitFor([=] { return progress.steps.size() >= heard + 5; });
  };
  ASSERT_TRUE(hearMore());  // the first may have been on its way
  const std::string left = progress.steps.back().status;
  ASSERT_TRUE(hearMore());
  EXPECT_EQ(progress.steps.back().status, left);
  EXPECT_EQ(RasHangUp(other), 0u);
  EXPECT_TRUE(waitFor([&] { return progress.steps.back().status != left; }));
  EXPECT_EQ(connection()->HangUp(CComBSTR("")), S_OK);
  EXPECT_TRUE(waitForEnd());
}

TEST_F(Dialing, HangingUpDuringTheCountdownCancels) {
  redialAfter(676, 9, 60000 / 1000 * 50);
  platform::setLine("*", "busy");
  ASSERT_EQ(dial(), S_OK);
  ASSERT_TRUE(waitFor([] { return progress.says("Start redialing in 49 mins"); }));
  EXPECT_EQ(connection()->HangUp(CComBSTR("")), S_OK);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, E_ABORT);
  EXPECT_EQ(end->rasError, 631);
  EXPECT_EQ(progress.ends.size(), 1u);
  platform::setLine("*", "connected");
  progress.ends.clear();
  connect();
}

TEST_F(Dialing, OneDialAtATimeAndAnUnknownClassHarmsNobody) {
  EXPECT_EQ(dial("No such entry"), E_FAIL);
  constexpr CLSID nobody = platform::guid("{0D2E5EA3-24BF-4C15-8F0C-000000000000}");
  ASSERT_EQ(dial(entryName, nobody), S_OK);
  connect();
  const CComPtr<IOHConnect> client = connection();
  EXPECT_EQ(client->Dial(CComBSTR(entryName), CComBSTR("Atlanta"), nullptr), S_FALSE);
  SAFEARRAY* const half = platform::newByteArray("12345678", 8);
  EXPECT_EQ(client->Dial(CComBSTR(entryName), CComBSTR("Atlanta"), half), E_INVALIDARG);
  SafeArrayDestroy(half);
}

TEST_F(Dialing, ALineThatDropsIsToldOnceAndFreesTheWay) {
  connect();
  platform::dropLines();
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  progress.ends.clear();
  connect();
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 1);
}

// Or whatever runs over the card would be ended with the line.
TEST_F(Dialing, ALineThatDropsIsNoLossWhileANetworkCardConnectsTheComputer) {
  platform::Device card{platform::DeviceKind::networkCard, "Card"};
  card.address = "192.168.0.7";
  platform::setDevices({{platform::DeviceKind::modem, modemName}, card});
  ASSERT_TRUE(listener->hears(noticeState, stateConnected));
  for (const int times : {1, 2}) {
    progress.ends.clear();
    connect();
    if (times == 1)
      platform::dropLines();
    else
      pressDisconnect();
    EXPECT_TRUE(listener->hears(noticeState, stateResumed, times));
    EXPECT_EQ(listener->count(noticeState, stateDisconnected), 0);
  }
  EXPECT_EQ(listener->count(noticeState, stateConnected), 1);
  platform::setDevices({});
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
}

TEST_F(Dialing, ALineThatGoesWhileTheComputerSleepsIsMissedOnceItIsAwake) {
  connect();
  const auto tellManager = [](int event) {
    for (const char* const title : {"Connection Manager", "Quorvanta Home - Connection Status"})
      if (const HWND window = FindWindow(nullptr, title))
        SendMessage(window, WM_POWERBROADCAST, static_cast<WPARAM>(event), 0);
  };
  tellManager(PBT_APMSUSPEND);
  platform::dropLines();
  EXPECT_TRUE(listener->hears(noticeState, stateSuspended));
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 0);
  tellManager(PBT_APMRESUMESUSPEND);
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  progress.ends.clear();
  connect();
}

TEST_F(Dialing, AClientKilledAtAnyStageLeavesTheWayFree) {
  for (const char* const stage : {"start", "step", "connected", "end"}) {
    constexpr DWORD killed = 0xC0000005;
    EXPECT_EQ(Program(CString("test-dialclient.exe /die ") + stage).exitCode(), killed) << stage;
    connection()->HangUp(nullptr);
    progress.ends.clear();
    ASSERT_EQ(dial(), S_OK) << stage;
    const auto end = waitForEnd();
    ASSERT_TRUE(end) << stage;
    EXPECT_EQ(end->result, S_OK) << stage;
    connection()->HangUp(nullptr);
  }
  Manager::ask(requestClose);
  EXPECT_EQ(manager->program().exitCode(), 0u);
}

TEST_F(Dialing, AClientThatHangsHoldsNobodyUp) {
  Program stalled("test-dialclient.exe /stall");
  EXPECT_TRUE(listener->hears(noticeState, stateConnected)) << "the dial goes on without it";
  connection()->HangUp(nullptr);
  ASSERT_TRUE(listener->hears(noticeState, stateDisconnected));
  ASSERT_EQ(dial(), S_OK);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
}

TEST_F(Dialing, AProgramMayRefuseTheDisconnectAndAHungOneCannot) {
  Program hung("test-dialclient.exe /hang");
  connect();
  listener->answerToQuery = BROADCAST_QUERY_DENY;
  pressDisconnect();
  EXPECT_TRUE(listener->hears(noticeDisconnectAnswer, answerRefused));
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_OK);

  listener->answerToQuery = 0;
  pressDisconnect();
  EXPECT_TRUE(listener->hears(noticeDisconnectAnswer, answerGoesAhead));
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
}

TEST_F(Dialing, AnUnusedConnectionEndsUnlessSomebodyWantsIt) {
  CDialup options;
  options.Load(nullptr);
  options.m_dwEnableAutodisconnect = TRUE;
  options.m_dwDisconnectIdleTime = 1;
  options.Save(nullptr);
  const DWORD begin = GetTickCount();
  connect();
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  EXPECT_EQ(listener->count(noticeMayDisconnect, 0), 0);

  options.m_dwEnableAutodisconnect = FALSE;
  options.Save(nullptr);
  const DWORD unused = GetTickCount() - begin;
  progress.ends.clear();
  connect();
  const DWORD connected = GetTickCount();
  EXPECT_TRUE(waitFor([&] { return GetTickCount() - connected > 2 * unused; }));
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_OK) << "nobody wanted it to end by itself";
}

TEST_F(Dialing, TheRegistrationServerIsReachedWithItsOwnAccount) {
  const CComPtr<IOHConnect> client = connection();
  SAFEARRAY* const clsid = platform::newByteArray(&progressClass, sizeof progressClass);
  EXPECT_EQ(client->DialRegServer(clsid), static_cast<HRESULT>(0x80040000)) << "no account is set";
  setSetting("", "AltRegUserName", CString("guest"));
  setSetting("", "AltRegPassword", CString("pass"));
  setSetting("", "AltRegPhoneNumber", CString("(888) 555-0199"));
  ASSERT_EQ(client->DialRegServer(clsid), S_OK);
  SafeArrayDestroy(clsid);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
  EXPECT_EQ(end->helpId, 1);
  const auto calls = platform::dialedCalls();
  ASSERT_EQ(calls.size(), 1u);
  EXPECT_EQ(calls[0].entry, "Quorvanta Guest");
  EXPECT_EQ(calls[0].user, "guest");
  EXPECT_THAT(calls[0].number, testing::HasSubstr("888"));
  client->HangUp(nullptr);
  EXPECT_TRUE(waitFor([] {
    COHEnumDevData entries;
    return entries.Load(CLSID_PhoneBookEntries) && !entries.Next();
  })) << "the guest entry stays";
}

TEST_F(Dialing, TheRegistrationServerIsTriedWithEachDevice) {
  using platform::DeviceKind;
  platform::setDevices(
      {{DeviceKind::isdn, "ISDN"}, {DeviceKind::modem, modemName}, {DeviceKind::modem, "Old"}});
  platform::setLine("*", "no carrier, no carrier, connected");
  setSetting("", "AltRegUserName", CString("guest"));
  setSetting("", "AltRegPassword", CString("pass"));
  SAFEARRAY* const clsid = platform::newByteArray(&progressClass, sizeof progressClass);
  ASSERT_EQ(connection()->DialRegServer(clsid), S_OK);
  SafeArrayDestroy(clsid);
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
  std::vector<std::string> devices;
  for (const auto& call : platform::dialedCalls()) devices.push_back(call.deviceName);
  EXPECT_THAT(devices, testing::ElementsAre(modemName, "Old", "ISDN"));
}

TEST_F(Dialing, ManyDialsOfSeveralProgramsLeaveNothingBehind) {
  const Turns turns = dialInTurns(*manager, 3, 18, 6);
  EXPECT_TRUE(turns.complete);
  EXPECT_LE(turns.late.threads, turns.early.threads);
  EXPECT_LE(turns.late.files, turns.early.files + 1);
}

}  // namespace
