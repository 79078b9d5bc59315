// A person with a modem: dials, reads mail over it, loses the line, dials again, hangs up.
#include <fcntl.h>
#include <sys/mount.h>

#include "platform/internet/lost_connections.h"
#include "platform/internet/sockets.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/mailstore/pop3.h"
#include "suite/dialhub/resource.h"
#include "tests/platform/line/other_computer.h"
#include "tests/platform/line/played_modem.h"
#include "tests/suite/dialhub/support.h"
#include "tests/support/desktop_crash.h"
#include "tests/support/other_kernel.h"

using namespace dialtest;

namespace {

// Makes whole calls in a kernel of their own, from dialing to hanging up, with a played modem or a
// DSL exchange and a provider at the other end. The fixture sets up network, modem and settings,
// then starts the manager, while its listener counts the notices of each connection state. Tests
// script the modem's answers by number, some of them in the middle of a call through
// progress.atStep, and compare what progress, notices and status window say. Notices are counted
// from the fixture's start, so later waits name a total, not a difference.
constexpr char letter[] = "Subject: Dinner\r\n\r\nAt eight?\r\n";

// Listener and manager are optional because they may start only once modem and settings are ready.
// Members are destroyed in reverse order: the manager goes first, while listener and modem are
// still there.
class Calls : public testing::Test {
 protected:
  void SetUp() override {
    // Outside the other kernel nothing is set up, and both optionals stay empty; so each test has
    // IN_OTHER_KERNEL as its first line.
    if (!isInOtherKernel()) return;
    line_test::prepareNetwork("ann@isp.example", "secret1");
    prepareComputer();
    setSetting("", "ShowConnectedDlg", DWORD(0));            // the first window takes minutes there
    platform::setHostVariable("QUORVANTA_DIAL_PACE", "20");  // modems take their time
    platform::setDevices(
        {{.kind = platform::DeviceKind::modem, .name = modemName, .port = modem.port()}});
    modem.callsReach(line_test::providerProgram("+chap"));
    serveProgress();
    // Before the manager, so that its first notices are heard.
    listener.emplace();
    manager.emplace();
    ASSERT_TRUE(waitFor(managerRuns, 3 * patience));  // programs start slowly there
  }

  // Stores the one error after which to dial again and the number of tries; 0 tries turns
  // redialing off. The options are loaded first, so that those not named here keep their values.
  static void redials(DWORD tries, DWORD error) {
    setSetting("RedialCodes", "Error", error);
    CDialup options;
    options.Load(nullptr);
    options.m_dwEnableRedial = tries != 0;
    options.m_dwRedialTry = tries;
    options.m_dwRedialWait = 1;
    options.m_dwDisconnectIdleTime = 1;
    static_cast<void>(options.Save(nullptr));
  }
  static std::optional<Progress::End> dials() {
    // Else the end of an earlier call could be taken for this one's.
    progress.ends.clear();
    EXPECT_EQ(dial(), S_OK);
    return waitForEnd(3 * patience);
  }
  static HWND statusWindow() { return FindWindow(nullptr, "Quorvanta Home - Connection Status"); }
  static std::string status(int id) { return textIn(statusWindow(), id); }
  void hangsUp() {
    // An earlier loss of the line counts as well: after one, this waits for the second notice.
    const int before = listener->count(noticeState, stateDisconnected);
    PostMessage(statusWindow(), WM_COMMAND, ID_DISCONNECT, 0);
    EXPECT_TRUE(listener->hears(noticeState, stateDisconnected, before + 1));
  }

  static void showsWhatComes(pid_t provider) {
    // In KB: 300,000 / 1024 gives at least 292, and a tenth more for headers gives at most 321.
    // Bytes counted from before the call would go beyond that.
    constexpr int size = 300'000, least = size / 1024, most = least * 11 / 10;  // with headers
    EXPECT_EQ(line_test::fetch(provider, size), size);
    // atoi stops at the blank before "KB". Polled, as the window follows the line with a delay.
    const auto received = [] { return std::atoi(status(IDC_RECEIVED).c_str()); };
    EXPECT_TRUE(waitFor([&] { return received() >= least; })) << status(IDC_RECEIVED);
    EXPECT_LE(received(), most) << "what came before counts too";
    EXPECT_THAT(status(IDC_RECEIVED), testing::EndsWith(" KB"));
    EXPECT_THAT(status(IDC_SENT), testing::EndsWith(" KB"));
  }

  PlayedModem modem;
  std::optional<Listener> listener;
  std::optional<Manager> manager;
};

// The provider's mail server, with one letter.
void serveMail(int connection) {
  // Looked up by a command's first four letters; whatever isn't listed, such as USER or PASS, gets
  // a plain +OK. The letter ends with a line break, so the closing dot stands on a line of its
  // own.
  const std::map<std::string, std::string> answers = {
      {"CAPA", "-ERR\r\n"},
      {"LIST", "+OK\r\n1 " + std::to_string(strlen(letter)) + "\r\n.\r\n"},
      {"RETR", std::string("+OK\r\n") + letter + ".\r\n"}};
  // The first answer is the greeting, sent before anything is heard.
  std::string heard, answer = "+OK\r\n";
  char part[512];
  // Answers and listens in turn until the client is gone. MSG_NOSIGNAL makes a send to a closed
  // connection fail instead of ending the program with a signal.
  for (ssize_t count; send(connection, answer.data(), answer.size(), MSG_NOSIGNAL) > 0;) {
    // Collects pieces up to the end of a line, as a command may arrive in parts. The body sets
    // count before the loop's last expression appends that many bytes.
    for (heard.clear(); !heard.ends_with('\n'); heard.append(part, static_cast<std::size_t>(count)))
      if ((count = recv(connection, part, sizeof part, 0)) <= 0) return;
    const auto found = answers.find(heard.substr(0, 4));
    answer = found == answers.end() ? "+OK\r\n" : found->second;
  }
}

// Retrieving puts the name of a new file into the buffer; it is read through its path on the host
// and then deleted. The checks are EXPECT, so the client is destroyed even after a failure.
std::string fetchedMail() {
  const int client = POP3_Create();
  char file[MAX_PATH] = "";
  EXPECT_EQ(POP3_OpenConnection(client, line_test::providerAddress, 110), 0);
  EXPECT_EQ(POP3_Login(client, "ann", "secret"), 0);
  EXPECT_EQ(POP3_RetrieveMessage(client, 1, file), 0);
  POP3_Destroy(client);
  std::ifstream content(platform::hostPath(file));
  std::string mail(std::istreambuf_iterator<char>(content), {});
  DeleteFile(file);
  return mail;
}

TEST_F(Calls, BringMailAndAreMadeAnewWhenTheLineIsLost) {
  IN_OTHER_KERNEL();
  auto end = dials();
  ASSERT_TRUE(end);
  ASSERT_EQ(end->rasError, 0) << end->text;
  EXPECT_TRUE(progress.says("Verifying user information..."));
  EXPECT_TRUE(listener->hears(noticeState, stateConnected));
  {
    // The block ends the mail service before the carrier is lost.
    const line_test::ProviderService mail(modem.provider(), 110, serveMail);
    EXPECT_THAT(fetchedMail(), testing::HasSubstr("At eight?"));
  }
  modem.losesCarrier();
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));

  redials(1, ERROR_LINE_BUSY);
  modem.sets("1212", "BUSY");
  // The number stays busy until the progress mentions the tries left, and only then can it be
  // reached. So the first attempt surely fails and the single redial gets through.
  progress.atStep = [this](const Progress::Step& step) {
    if (step.error.find("Retries left") != std::string::npos) modem.sets("1212", "CONNECT 31200");
  };
  end = dials();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->rasError, 0) << end->text;
  EXPECT_TRUE(progress.says("Start redialing in"));
  // The second notice: the first belongs to the call that was lost.
  EXPECT_TRUE(listener->hears(noticeState, stateConnected, 2));
  showsWhatComes(modem.provider());
  // The speed from the modem's last answer, "CONNECT 31200".
  EXPECT_EQ(status(IDC_SPEED), "31,200 bps");

  hangsUp();
  EXPECT_TRUE(waitFor([this] { return !modem.isConnected(); }));
}

TEST_F(Calls, TakeAlongWhatRanOverThemButNotTheNetworkOfACard) {
  IN_OTHER_KERNEL();
  platform::setHostNetwork(true);
  platform::setDevices(
      {{.kind = platform::DeviceKind::modem, .name = modemName, .port = modem.port()},
       {.kind = platform::DeviceKind::networkCard, .name = "Card"}});
  // The card alone already counts as connected, before any call.
  ASSERT_TRUE(listener->hears(noticeState, stateConnected));
  const auto end = dials();
  ASSERT_TRUE(end);
  ASSERT_EQ(end->rasError, 0) << end->text;
  {
    const platform::Descriptor store(open("/run/store", O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    // A lock of this kind belongs to the process and is lost as soon as the process closes any
    // descriptor of the file. Ending the lost connections must not cause that.
    struct flock lock {};
    lock.l_type = F_WRLCK;
    ASSERT_EQ(fcntl(store.number(), F_SETLK, &lock), 0);
    std::atomic<bool> isOver = false;
    // Greets and then holds the connection open, so that the end the client sees comes from the
    // lost line and not from the server.
    const line_test::ProviderService server(modem.provider(), 110, [&isOver](int connection) {
      send(connection, "+OK", 3, MSG_NOSIGNAL);
      while (!isOver) usleep(1000);
    });
    platform::TcpConnection mail;
    ASSERT_EQ(mail.connect(platform::addressOf(line_test::providerAddress), 110, patience), 0);
    std::string received;
    EXPECT_EQ(mail.read(received, patience), 0);
    modem.losesCarrier();
    // Resumed, not disconnected: the card still leads to the network.
    EXPECT_TRUE(listener->hears(noticeState, stateResumed));
    platform::endLostConnections();  // as the programs do that hear it
    EXPECT_EQ(mail.read(received, patience), WSAECONNRESET);
    // F_GETLK would not report the process's own lock. The query for open file descriptions does:
    // the type stays F_WRLCK while the lock is held and would become F_UNLCK if it were gone.
    ASSERT_EQ(fcntl(store.number(), F_OFD_GETLK, &lock), 0);
    EXPECT_EQ(lock.l_type, F_WRLCK) << "another program could write into the store, too";
    // Lets the server's loop end before the block destroys the service.
    isOver = true;
  }
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 0);
  // Takes the card's network away as well; only now is nothing left, and the notice comes.
  ASSERT_EQ(system("ip link delete eth0"), 0);
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
}

// Replaces the modem by a PPPoE device and saves a location that dials with it. The same name
// appears in the device list and in the saved device, which ties the two together.
void useDslLine() {
  constexpr char name[] = "iVasion PPPoE Adapter";
  constexpr BYTE serial = 11;
  platform::setDevices({{.kind = platform::DeviceKind::pppoe, .name = name, .port = "dsl"}});
  CDevice device;
  device.SetName(name);
  device.SetType(CDevice::typeDialUpDevice);
  device.SetSubType(serial);
  device.m_strPPPOEName = name;
  device.m_pppoeSubType = serial;
  CLocation location("Atlanta");
  location.SetDevice(device);
  EXPECT_EQ(location.Save(), 0);
}

// What the desktop, and nobody else, reads as the host's count of the line.
void playReceived(std::uint64_t bytes) {
  // Binds the folder, not the file, over the desktop's view of the network: each rename puts a new
  // file in place, and a bound file would go on showing the old one.
  const std::string folder = "/run/traffic", file = folder + "/dev";
  // True only when the folder is new, so the mount is made once and later calls just replace the
  // file.
  const bool isFirst = std::filesystem::create_directory(folder);
  // Written under another name and renamed, so that a reader never meets half a line. The first
  // number is the bytes received, the ninth those sent.
  std::ofstream(file + ".new") << line_test::wayToInternet() << ": " << bytes
                               << " 0 0 0 0 0 0 0 9000 0 0 0 0 0 0 0\n";
  std::filesystem::rename(file + ".new", file);
  if (!isFirst) return;
  const std::string place = "/proc/" + std::to_string(desktopProcess()) + "/net";
  ASSERT_EQ(mount(folder.c_str(), place.c_str(), nullptr, MS_BIND, nullptr), 0);
}

TEST_F(Calls, OverADslLineShowWhatCameHoweverMuch) {
  IN_OTHER_KERNEL();
  const line_test::DslExchange exchange;
  useDslLine();
  const auto end = dials();
  ASSERT_TRUE(end);
  ASSERT_EQ(end->rasError, 0) << end->text;
  showsWhatComes(exchange.provider());
  // More than a signed 32-bit number holds, which ends at 2,147,483,647.
  EXPECT_EQ(status(IDC_SPEED), "4,000,000,000 bps") << "the card's";
  constexpr std::uint64_t gigabyte = 1 << 30;
  // From 4 on the count no longer fits into 32 bits: 4 GB and 1,000,000 bytes would wrap to
  // 1,000,000. That extra is about 0.001 GB and leaves the decimals at .00.
  for (const int gigabytes : {1, 2, 3, 4, 5}) {
    playReceived(gigabytes * gigabyte + 1'000'000);
    const std::string text = std::to_string(gigabytes) + ".00 GB";
    EXPECT_TRUE(waitFor([&] { return status(IDC_RECEIVED) == text; })) << status(IDC_RECEIVED);
  }
}

TEST_F(Calls, AreRedialedWhenTheLineIsLostAtTheLogOnAndEndWhenNobodyUsesThem) {
  IN_OTHER_KERNEL();
  redials(1, ERROR_NO_CONNECTION);
  endUnusedConnections(true);
  bool isLost = false;
  progress.atStep = [&](const Progress::Step& step) {
    // exchange gives back the old value, so the carrier is lost at the first log-on only: false
    // the first time, true at the redial, which then gets through.
    if (step.status == "Verifying user information..." && !std::exchange(isLost, true))
      modem.losesCarrier();
  };
  const auto end = dials();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->rasError, 0) << end->text;
  EXPECT_TRUE(progress.says("Retries left"));
  // What the two sides say to each other is no use of the line. What comes while the person is
  // asked is one.
  const auto isAsked = [] { return static_cast<bool>(FindWindow(nullptr, "Quorvanta")); };
  ASSERT_TRUE(waitFor(isAsked));
  // Made while the question is open; this use must close it without an answer.
  EXPECT_EQ(line_test::fetch(modem.provider(), 100), 100u);
  EXPECT_TRUE(waitFor([&] { return !isAsked(); }));
  // The loss during the log-on isn't counted, since that call was never reported as connected.
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 0);
  // Nothing uses the line any more, so now the connection has to end by itself.
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  EXPECT_TRUE(waitFor([this] { return !modem.isConnected(); }));
}

TEST_F(Calls, ThatFailTellThePersonWhy) {
  IN_OTHER_KERNEL();
  // Without redialing, each attempt ends with its own error.
  redials(0, 0);
  struct Case {
    const char* word;
    const char* text;
  };
  for (const auto& [word, text] :
       {Case{"BUSY", "The number you are dialing is busy.  Try again later."},
        Case{"NO DIALTONE", "There is no dial tone. Check your phone line then try again."},
        Case{"NO ANSWER", "There is no answer at the number you are dialing."},
        Case{"VOICE", "A person answered instead of a modem."},
        Case{"NO CARRIER", "Cannot detect carrier."}}) {
    modem.sets("1212", word);
    const auto end = dials();
    ASSERT_TRUE(end) << word;
    EXPECT_THAT(end->text, testing::HasSubstr(text)) << word;
  }
  modem.sets("1212", "CONNECT 33600");
  // Changes the password at the provider only, so the modems connect and the log-on is what fails.
  line_test::setAccount("ann@isp.example", "another");
  const auto refused = dials();
  ASSERT_TRUE(refused);
  EXPECT_THAT(refused->text, testing::HasSubstr("the user name or the password is not valid"));
  // Comes last, as no call can be made after it.
  modem.isUnplugged();
  const auto missing = dials();
  ASSERT_TRUE(missing);
  EXPECT_THAT(missing->text, testing::HasSubstr("The port was not found."));
}

}  // namespace
