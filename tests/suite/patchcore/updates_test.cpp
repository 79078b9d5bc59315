// The updater at work on one component, with the install engine and an update client that a test
// directs.
#include "platform/kernel/system.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/profilestore/profile.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchcore/patchcore.h"
#include "suite/update/patchcore/resource.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/patchcore/update_server.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"
#include "tests/support/other_program.h"

using platform::test::answer;
using platform::test::pumpUntil;

namespace {

// Runs a real CUpdateMng over one registered component and judges it by what it leaves behind: the
// installed file, the registry values and the channel's status. The fixture prepares the registry,
// the files and the played client; a test then sets an offer and a due time and calls start. The
// manager works on its own while the test pumps messages until a state is reached. Expected boxes
// and dialogs get their answers lined up before the step that opens them. Resetting the manager
// and calling start again plays a restart of the suite, with registry and folders kept.
constexpr char key[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\Demo";
constexpr char channelFolder[] = "C:\\Quorvanta\\Update\\Demo";
constexpr char installedFile[] = "C:\\Apps\\Demo\\a.txt";
constexpr int first = 0, second = 1;  // buttons

const std::string script =
    "[Misc Values]\r\nUniqueName=Demo\r\nTitle=Demo\r\n[Files]\r\n"
    "a.txt=CD,5,{USER_DIR},{SRC_DIR}\\Demo,,IDX\r\n";

// The content of a.txt tells the versions apart; the script goes along because an installation
// reads it from the channel folder.
UpdateServer::Files version(const std::string& content) {
  return {{"DEMO.CFG", script}, {"a.txt", content}};
}

class Updater : public testing::Test {
 protected:
  // Everything must be in place before start, since the manager reads the component from the
  // registry when it begins.
  Updater() {
    platform::hurryTime(200);
    UpdateServer::install();
    InitGuiDLL();
    InitGuiData("SK001.DLL", themeBesideProgram, TRUE);
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\Quorvanta"));
    writeFile("C:\\Apps\\Demo\\DEMO.CFG", script);
    writeFile(installedFile, "older");
    // Lies between the two ages that fill gives, so an offered "newer" is more recent than this
    // file and "old 1" is older.
    setAge(installedFile, 5000);
    set("", CString("DEMO.CFG"));
    set("UserDir", CString("C:\\Apps\\Demo"));
    set("URL", CString("https://updates.quorvanta.example/demo"));
    set("Name", CString("Demo"));
    set("Subscribed", DWORD{1});
    CUpdateMng::SetConnected(TRUE);
  }
  // The manager goes first, before the other parts of the fixture are taken down.
  ~Updater() override { manager.reset(); }

  template <class Value>
  static void set(LPCSTR name, const Value& value) {
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, name, value);
  }
  // A missing value reads as 0xDEAD, so a test that expects 0 also proves that the value was
  // written.
  static DWORD get(LPCSTR name) { return basekit::readNumber(key, name, 0xDEAD); }
  // Begins with CTime(0), the value that tests compare with when no successful update should be on
  // record.
  static CTime time(LPCSTR name) {
    CTime value(0);
    basekit::readValue(HKEY_LOCAL_MACHINE, key, name, value);
    return value;
  }
  static void setDue(int secondsFromNow) {
    set("ExpireTime", CTime::GetCurrentTime() + CTimeSpan(secondsFromNow));
  }
  // Tells something only after setDue has put the time in the past: setDue(-10) makes it false
  // until the updater writes a new time, whereas setDue(100'000) makes it true at once.
  static bool isScheduledAgain() {
    return time("ExpireTime") > CTime::GetCurrentTime() + CTimeSpan(3600);
  }
  static void offer(const std::string& content) {
    const std::lock_guard guard(server().lock);
    server().offered = version(content);
  }
  static UpdateServer& server() { return UpdateServer::instance(); }

  // Reset an earlier manager before calling this again, because the assignment builds the new one
  // before it destroys the old. The wait matters too, as status reads channel 0, which must exist
  // by then.
  void start() {
    manager = std::make_unique<CUpdateMng>();
    manager->Start();
    ASSERT_TRUE(pumpUntil([&] { return manager->GetChannelCount() == 1; }));
  }
  CChThread::Status status() const { return manager->GetChannel(0)->GetStatus(); }
  bool reaches(int state) const {
    return pumpUntil([&] { return status().state == state; });
  }
  // Asks for the waiting state as well, so that the checks that follow don't run while the channel
  // is still at work.
  bool does(CChThread::LastAction action) const {
    return pumpUntil(
        [&] { return status().lastAction == action && status().state == channelWaits; });
  }

  std::unique_ptr<CUpdateMng> manager;
};

// --- From the server to the component ---

TEST_F(Updater, InstallsASilentUpdateWhenItsTimeHasCome) {
  // The default account supplies the user name, password and profile name that the login data
  // below must contain.
  CProfile account;
  account.SetName("ann");
  account.SetSTR(CProfile::AccessID, "ann");
  account.SetSTR(CProfile::Domain, "isp.example");
  account.SetSTR(CProfile::PW1, "secret", TRUE);
  account.Save();
  account.SetDefault();
  offer("newer");
  setDue(-10);
  start();
  ASSERT_TRUE(does(CChThread::actionUpdate));
  EXPECT_EQ(readFile(installedFile), "newer");
  EXPECT_EQ(readFile("C:\\Quorvanta\\Update\\Demo\\properties.txt"), "list");
  // The installed file has left the channel folder, while the client's own list stays there for
  // later checks.
  EXPECT_FALSE(PathExists("C:\\Quorvanta\\Update\\Demo\\a.txt"));
  EXPECT_EQ(get("UserActNo"), 0u);
  EXPECT_EQ(get("Installing"), 0u);
  EXPECT_TRUE(isScheduledAgain());
  EXPECT_LT((CTime::GetCurrentTime() - time("LastTime")).GetTotalSeconds(), 100);
  using namespace std::string_literals;
  // The s suffix keeps the zero bytes within the text. "CompID" stands in a literal of its own
  // because its C is a hex digit and would otherwise be read as part of the escape before it.
  EXPECT_EQ(server().login,
            "\0\0\0\x05\0\x0EQ5.0 patchtray\0\0\0\0\0\0\0\0"
            "\0\x08UserName\0\0\0\x0F\0\0\0\0"
            "\0\x08Password\0\0\0\x06\0\0\0\x0F"
            "\0\x06"
            "CompID\0\0\0\0\0\0\0\0"
            "\0\x0BProfileName\0\0\0\x03\0\0\0\x15"
            "ann@isp.examplesecretann"s);
}

TEST_F(Updater, AsksBeforeItDownloadsAndInstalls) {
  set("Type", DWORD{1});
  // Far enough ahead that only StartUpdateNow sets the channel to work.
  setDue(100'000);
  start();
  offer("newer");
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  CWnd ui(window.handle);
  manager->RegesterUI(&ui);
  std::set<std::string> seen;
  // Called both during the download and during the check, so it looks for either window. The set
  // lets each be examined just once, however often this runs.
  server().watch = [&] {
    for (const char* title : {"Downloading channel: Demo", "Quorvanta Update Manager 5.0"}) {
      const HWND shown = FindWindow(nullptr, title);
      if (!shown || !seen.insert(title).second) continue;
      EXPECT_FALSE(IsWindowEnabled(window));
      EXPECT_THAT(layoutFaults(shown), testing::IsEmpty());
      savePicture(shown, std::string("update_") + std::string(title).substr(0, 5));
    }
  };
  // The three answers stand in the order of the questions: whether to download, whether to
  // install, and the final message.
  answerBox("An update is available for Demo.");
  answer(IDD_INSTALL, [](HWND question) {
    EXPECT_THAT(layoutFaults(question), testing::IsEmpty());
    savePicture(question, "update_install");
    SendMessage(question, WM_COMMAND, IDOK, 0);
  });
  answerBox("Your Quorvanta software has updated successfully.");
  manager->StartUpdateNow(0);
  ASSERT_TRUE(does(CChThread::actionUpdateNow));
  EXPECT_EQ(readFile(installedFile), "newer");
  EXPECT_TRUE(pumpUntil([&] { return window.count(UM_ACTION_DONE) >= 2; }));
  EXPECT_TRUE(IsWindowEnabled(window));
  EXPECT_EQ(seen.size(), 2u);

  // The download has used up the offer, so the same request now ends with this message. It brings
  // one more UM_ACTION_DONE, which is why the count rises from 2 to 3.
  answerBox("There is no update available for the Demo channel");
  manager->StartUpdateNow(0);
  EXPECT_TRUE(pumpUntil([&] { return window.count(UM_ACTION_DONE) >= 3; }));
}

TEST_F(Updater, KeepsANewerReleaseThatCameByAnotherWay) {
  // The parts must be compared as numbers: 10 is more than 9, though as text "5.06.9" would come
  // after "5.06.10".
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::suiteKey, "Version", CString("5.06.10"));
  set("Type", DWORD{1});
  setDue(100'000);
  offer("newer");
  server().release = "5.06.9";
  start();
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  CWnd ui(window.handle);
  manager->RegesterUI(&ui);
  answerBox("There is no update available for the Demo channel");
  manager->StartUpdateNow(0);
  ASSERT_TRUE(pumpUntil([&] { return window.count(UM_ACTION_DONE) >= 1; }));
  EXPECT_EQ(readFile(installedFile), "older");

  set("Type", DWORD{0});
  // The manager must be gone before release changes, since the client hands out a pointer into
  // that string.
  manager.reset();
  server().release = "5.06.11";
  start();
  manager->StartUpdateNow(0);
  EXPECT_TRUE(pumpUntil([] { return readFile(installedFile) == "newer"; }));
}

TEST_F(Updater, LeavesAllAsItIsWhenThePersonCancelsTheDownload) {
  set("Type", DWORD{1});
  setDue(100'000);
  offer("newer");
  // Gives the client a notice to answer after watch has pressed Cancel. Its nonzero answer ends
  // the download before any file is written.
  server().told = {{updatePercent, "60%"}};
  server().watch = [] {
    SendMessage(FindWindow(nullptr, "Downloading channel: Demo"), WM_COMMAND, IDCANCEL, 0);
  };
  start();
  answerBox("An update is available for Demo.");
  manager->StartUpdateNow(0);
  EXPECT_TRUE(reaches(channelCancelled));
  manager.reset();
  EXPECT_EQ(readFile(installedFile), "older");
  EXPECT_FALSE(FileExists(CString(channelFolder) + "\\a.txt"));
}

TEST_F(Updater, TakesAnUpdateBack) {
  setDue(100'000);
  {
    const std::lock_guard guard(server().lock);
    server().before = version("old 1");
  }
  start();
  // The manager learns from the client whether there is something to take back, so the test waits
  // for that before it asks for the undo.
  ASSERT_TRUE(pumpUntil([&] { return status().canUndo; }));
  manager->UndoNow(0);
  ASSERT_TRUE(does(CChThread::actionUndo));
  EXPECT_EQ(readFile(installedFile), "old 1") << "though it is older than what was there";
  EXPECT_FALSE(status().canUndo);
  // Taking a version back also clears the time of the last update.
  EXPECT_EQ(time("LastTime"), CTime(0));
}

// The client has forgotten the version then, though it is still installed.
TEST_F(Updater, GoesOnWithAnUndoThatWasBrokenOffBeforeItsInstallation) {
  setDue(100'000);
  set("UndoWanted", DWORD{1});
  set("UserActNo", DWORD{1});  // what is taken back was half installed
  // Needs no lock, as no manager is running yet.
  server().before = version("old 1");
  start();
  ASSERT_TRUE(does(CChThread::actionUndo));
  EXPECT_EQ(readFile(installedFile), "old 1");
  manager.reset();
  // A new version to take back is on offer now. If the wish for an undo had outlived the first
  // run, this start would install "old 0".
  server().before = version("old 0");
  start();
  // Shows that the channel has been looked at, so the unchanged file below isn't merely a check
  // made too early.
  ASSERT_TRUE(pumpUntil([&] { return status().canUndo; }));
  EXPECT_EQ(readFile(installedFile), "old 1") << "only once";
}

// --- What goes wrong ---

TEST_F(Updater, KeepsAnUpdateThatCouldNotBeInstalled) {
  offer("newer");
  {
    const std::lock_guard guard(server().lock);
    std::string& text = server().offered["DEMO.CFG"];
    // Inserts a line at the end of the first section by replacing no characters. It names a path
    // that isn't there, which makes the installation fail after a good download.
    text.replace(text.find("[Files]"), 0, "SetupVerification=C:\\missing\r\n");
  }
  setDue(-10);
  start();
  ASSERT_TRUE(pumpUntil([&] { return isScheduledAgain() && get("Installing") == 0; }));
  EXPECT_TRUE(reaches(channelWaits));
  // The update still counts as waiting and its files stay in the channel folder, so a later
  // attempt needs no new download.
  EXPECT_EQ(get("UserActNo"), 1u);
  EXPECT_EQ(time("LastTime"), CTime(0));
  EXPECT_EQ(status().lastAction, CChThread::actionNone);
  EXPECT_TRUE(FileExists("C:\\Quorvanta\\Update\\Demo\\DEMO.CFG"));
}

// One notice from the client and what must come of it: the answer given back, where nonzero stops
// the download, then the channel's state, the stored error and the number of attempts.
struct Trouble {
  WORD code;
  const char* text;
  int answer;
  int state;
  DWORD error;
  DWORD attempts;
};

TEST_F(Updater, TakesTheClientsNotices) {
  platform::hurryTime(100'000);
  CProfile account;
  account.SetName("ann");
  account.Save();
  account.SetDefault();
  // The text can matter as much as the code: a refusal with 401 is answered with 0 and isn't
  // counted, one with 503 fails. A name that leads out of the component's folder, by "..\\" or by
  // a drive, is refused as a damaged answer, while plain "gone.txt" is accepted.
  const std::vector<Trouble> table{
      {updateServerRefuses, "401", 0, channelWaits, 0, 0},
      {updateServerRefuses, "503", 1, channelFailed, updateServerRefuses, 1},
      {updateServerSilent, "", 0, channelFailed, updateServerSilent, 1},
      {updateChannelUnknown, "", 0, channelIsUnknown, updateChannelUnknown, 1},
      {updateSignatureBad, "", 1, channelFailed, updateSignatureBad, 1},
      {updateRemovesFile, "..\\..\\x", 1, channelFailed, updateAnswerDamaged, 1},
      {updateRemovesFile, "C:x", 1, channelFailed, updateAnswerDamaged, 1},
      {updateStopped, "", 1, channelWaits, 0, 1},
      {updateDiskFull, "", 1, channelCancelled, 0, 1},
      {updateRemovesFile, "gone.txt", 0, channelWaits, 0, 0}};
  writeFile("C:\\Apps\\Demo\\gone.txt", "no longer needed");
  for (const auto& [code, text, answer, state, error, attempts] : table) {
    offer("newer");
    {
      const std::lock_guard guard(server().lock);
      server().told = {{code, text}};
      server().answers.clear();
    }
    setDue(-10);
    start();
    // A cancelled channel gets no new time, so waiting for the schedule alone would not end for
    // the row with the full disk.
    EXPECT_TRUE(
        pumpUntil([&] { return isScheduledAgain() || status().state == channelCancelled; }));
    EXPECT_TRUE(reaches(state)) << code << " " << text << " gives " << status().state;
    manager.reset();
    // The braces make a list of one element, not a list of that length, so this also proves that
    // the client was asked exactly once.
    EXPECT_EQ(server().answers, std::vector{answer}) << code << " " << text;
    EXPECT_EQ(get("Err"), error) << code << " " << text;
    EXPECT_EQ(CUpdate::GetAttempts(), attempts) << code << " " << text;
  }
  // Only the last row gets as far as an installation, and that is what removes the file.
  EXPECT_FALSE(FileExists("C:\\Apps\\Demo\\gone.txt"));
}

struct Certificate {
  const char* field;
  const char* value;
  const char* said;
};

TEST_F(Updater, TakesOnlyWhatTheProviderHasSignedForThisAddress) {
  const std::map<std::string, std::string> good = server().owner;
  for (const auto& [field, value, said] :
       std::vector<Certificate>{{"CN", "Quorvanta", "does not belong"},
                                {"OU", "Beta", "not a valid address"},
                                {"L", "Shelbyville", "does not belong"}}) {
    offer("newer");
    {
      const std::lock_guard guard(server().lock);
      // Starts from the good owner each time, so exactly one field is wrong in a row. Replacing a
      // value also keeps the number of fields at three.
      server().owner = good;
      server().owner[field] = value;
    }
    answerBox(said);
    setDue(-10);
    start();
    EXPECT_TRUE(reaches(channelFailed)) << field;
    EXPECT_TRUE(pumpUntil(isScheduledAgain));
    manager.reset();
    EXPECT_EQ(readFile(installedFile), "older");
  }
}

TEST_F(Updater, RepairsADamagedDownloadOnce) {
  offer("newer");
  // The first check finds damage and the next doesn't, so one repair is enough.
  server().damage = 1;
  setDue(-10);
  start();
  EXPECT_TRUE(does(CChThread::actionUpdate));
  manager.reset();
  // Makes the installed file older than the next offer. Otherwise its age alone could keep "worse"
  // out, and the test would prove nothing about the damage.
  setAge(installedFile, 5000);
  offer("worse");
  // More damage than the updater has patience for: each repair is found damaged again, until it
  // gives up and keeps the installed file.
  server().damage = 100;
  setDue(-10);
  start();
  EXPECT_TRUE(pumpUntil(isScheduledAgain));
  manager.reset();
  EXPECT_EQ(readFile(installedFile), "newer");
}

// Another program of the suite that the user doesn't want to end.
TEST(OtherSuiteProgram, DISABLED_Stays) {
  // Windows gives the same number for this name in each process, so the updater's request is
  // recognised here.
  static const UINT exitNow = RegisterWindowMessage("OHExitNow");
  const TestWindow window(WS_OVERLAPPEDWINDOW, {0, 0, 10, 10}, nullptr,
                          [](UINT message, WPARAM, LPARAM reason) -> std::optional<LRESULT> {
                            if (message != exitNow) return std::nullopt;
                            EXPECT_EQ(reason, 0x8888);
                            return BROADCAST_QUERY_DENY;
                          });
  // The waiting test creates an event of the same name; whichever process comes second gets the
  // existing one. It is set only once the window can refuse.
  const HANDLE ready = CreateEvent(nullptr, TRUE, FALSE, "StaysReady");
  SetEvent(ready);
  // The condition stays false, which keeps this process answering messages while the updater asks
  // it to end.
  pumpUntil([] { return false; });
}

TEST_F(Updater, WaitsForTheNextStartWhileAProgramRefusesToEnd) {
  set("Type", DWORD{1});
  set("Installing", DWORD{1});
  set("UserActNo", DWORD{1});
  setDue(100'000);
  // Together with the values above, this is what a suite leaves behind that was closed between
  // download and installation.
  update_server::fill(channelFolder, version("newer"));
  const HANDLE ready = CreateEvent(nullptr, TRUE, FALSE, "StaysReady");
  {
    const OtherProgram other("OtherSuiteProgram.DISABLED_Stays");
    ASSERT_TRUE(pumpUntil([&] { return WaitForSingleObject(ready, 0) == WAIT_OBJECT_0; }));
    start();
    EXPECT_TRUE(reaches(channelInstalls));
    EXPECT_TRUE(reaches(channelWaits));
    // Ends the manager while the other program still runs, so that no further attempt can succeed
    // within this block.
    manager.reset();
  }
  EXPECT_EQ(get("Installing"), 1u);
  EXPECT_EQ(readFile(installedFile), "older");
  // Only the final message is expected: an installation already begun goes on without asking
  // again.
  answerBox("Your Quorvanta software has updated successfully.");
  start();
  EXPECT_TRUE(does(CChThread::actionInstall));
  EXPECT_EQ(readFile(installedFile), "newer");
  EXPECT_EQ(get("Installing"), 0u);
}

// --- What others say ---

TEST_F(Updater, LooksOnlyAfterSubscribedChannels) {
  set("Subscribed", DWORD{0});
  offer("newer");
  setDue(-10);
  start();
  manager->StartSubscribedThread(0);
  EXPECT_TRUE(pumpUntil([&] { return status().state == channelWaits; }));
  EXPECT_EQ(server().updates, 0);
  manager->Subscribe(0, TRUE);
  // There is no channel 7, and the call must leave channel 0 as it is.
  manager->Subscribe(7, TRUE);
  manager->StartSubscribedThread(0);
  EXPECT_TRUE(does(CChThread::actionUpdate));
  EXPECT_EQ(get("Subscribed"), 1u);
}

TEST_F(Updater, StopsADownloadWithTheSubscription) {
  offer("newer");
  setDue(-10);
  // Atomic because watch runs on the updater's side while the test reads it. The state alone
  // wouldn't do, as the channel may also wait before the download.
  std::atomic<bool> isUnsubscribed = false;
  server().watch = [&] {
    manager->Subscribe(0, FALSE);
    manager->StopSubscribedThread(0);
    isUnsubscribed = true;
  };
  start();
  EXPECT_TRUE(pumpUntil([&] { return isUnsubscribed && status().state == channelWaits; }));
  manager.reset();
  EXPECT_EQ(readFile(installedFile), "older");
  // Giving up the subscription is a wish of the user and isn't recorded as an error.
  EXPECT_EQ(get("Err"), 0u);
}

TEST_F(Updater, GoesOnWhenTheConnectionIsBack) {
  offer("newer");
  setDue(-10);
  CUpdateMng::SetConnected(FALSE);
  start();
  // Called without a connection, this must leave the channel marked, so that the counterpart below
  // knows what to start again.
  manager->StopThreadsOnLostConnection();
  EXPECT_EQ(status().state, channelLostConnection);
  EXPECT_EQ(server().updates, 0);
  CUpdateMng::SetConnected(TRUE);
  manager->StarThreadsAfterLostConnection();
  EXPECT_TRUE(does(CChThread::actionUpdate));
}

// Whoever closes the suite in the middle of a download has agreed to it already.
TEST_F(Updater, GoesOnWithADownloadAtTheNextStartWithoutAskingAgain) {
  set("Type", DWORD{1});
  setDue(100'000);
  offer("newer");
  std::atomic<bool> isBrokenOff = false;
  server().watch = [&] {
    // The second start downloads and checks too, and must not be broken off again.
    if (isBrokenOff) return;
    EXPECT_TRUE(basekit::isHeld(updatingMutex)) << "nobody ends it meanwhile";
    manager->StopThreadsOnLostConnection();
    isBrokenOff = true;
  };
  start();
  answerBox("An update is available for Demo.");
  manager->StartUpdateNow(0);
  ASSERT_TRUE(pumpUntil([&] { return isBrokenOff.load(); }));
  manager.reset();
  EXPECT_FALSE(basekit::isHeld(updatingMutex));
  // Only the question about the installation is prepared, because the one about the download was
  // answered before the interruption.
  answer(IDD_INSTALL, IDOK);
  answerBox("Your Quorvanta software has updated successfully.");
  start();
  EXPECT_TRUE(does(CChThread::actionUpdate));
  EXPECT_EQ(readFile(installedFile), "newer");
  EXPECT_TRUE(isScheduledAgain());
}

TEST_F(Updater, DoesNothingByItselfWhileThePersonWorksOffline) {
  SetOfflineMode(TRUE);
  offer("newer");
  set("Err", DWORD{7});
  setDue(-10);
  start();
  ASSERT_TRUE(pumpUntil([] { return get("Err") == 0; })) << "its time has come";
  manager->StartUpdateNow(0);
  EXPECT_TRUE(does(CChThread::actionUpdateNow));
  EXPECT_EQ(server().updates, 1) << "only the one that was wished for";
  EXPECT_EQ(readFile(installedFile), "newer");

  setDue(-10);
  platform::hurryTime(1000);  // it looks every two minutes
  SetOfflineMode(FALSE);
  // The first offer was used up by the wished-for update, so there must be a new one to find.
  offer("newest");
  EXPECT_TRUE(does(CChThread::actionUpdate));
}

void moveClock(int days) {
  SYSTEMTIME now;
  (CTime::GetCurrentTime() + CTimeSpan(days, 0, 0, 0)).GetAsSystemTime(now);
  platform::setSystemTime(now);
}

TEST_F(Updater, RemindsAfterAWeek) {
  // GetAsSystemTime gives local time, so moveClock can pass it on as system time only when the two
  // agree.
  platform::setTimeZone("UTC");
  set("Type", DWORD{1});
  set("UserActNo", DWORD{1});
  set("Snooze", DWORD{1});
  set("SnoozeTime", CTime::GetCurrentTime());
  // Twenty days are beyond the seven that the clock moves, so only the reminder can open the
  // question.
  setDue(20 * 86400);
  update_server::fill(channelFolder, version("newer"));
  start();
  moveClock(6);
  manager->RemindOfSnoozed();
  // Six days are not enough; the next day completes the week.
  EXPECT_EQ(get("Snooze"), 1u);
  moveClock(1);
  std::atomic<bool> isAsked = false;
  answer(IDD_INSTALL, [&](HWND question) {
    isAsked = true;
    SendMessage(question, WM_COMMAND, IDC_REMIND_LATER, 0);
  });
  EXPECT_TRUE(pumpUntil([&] {
    // Repeats the reminder until the question has appeared, but not after that, or a second one
    // could open without an answer.
    if (!isAsked) manager->RemindOfSnoozed();
    return isAsked && get("Snooze") == 1;
  }));
  EXPECT_LT((CTime::GetCurrentTime() - time("SnoozeTime")).GetTotalSeconds(), 100);
  EXPECT_EQ(readFile(installedFile), "older");
}

TEST_F(Updater, InstallsLaterWhatTheUserPutOff) {
  set("Type", DWORD{1});
  writeFile("C:\\Apps\\Demo\\gone.txt", "no longer needed");
  setDue(1000 * 86'400);  // by a clock that was wrong
  offer("newer");
  server().told = {{updateRemovesFile, "gone.txt"}};
  start();
  answerBox("An update is available for Demo.");
  answer(IDD_INSTALL, IDC_REMIND_LATER);
  manager->StartUpdateNow(0);
  ASSERT_TRUE(pumpUntil([&] { return get("Snooze") == 1 && status().state == channelWaits; }));
  // A time 1000 days ahead must be replaced by an ordinary one after the check; a regular delay is
  // at most 30 days, which leaves some room.
  EXPECT_LT(time("ExpireTime"), CTime::GetCurrentTime() + CTimeSpan(32, 0, 0, 0));
  manager.reset();
  start();
  // The offer is used up and the files already lie in the channel folder, so this time there is
  // only the question about the installation.
  answer(IDD_INSTALL, IDOK);
  answerBox("Your Quorvanta software has updated successfully.");
  manager->StartUpdateNow(0);
  EXPECT_TRUE(does(CChThread::actionUpdateNow));
  EXPECT_EQ(readFile(installedFile), "newer");
  // The client named this file in the first run only, so its removal must have been remembered
  // across the restart.
  EXPECT_FALSE(FileExists("C:\\Apps\\Demo\\gone.txt"));
}

TEST_F(Updater, EndsWhileAQuestionIsOpen) {
  set("Type", DWORD{1});
  offer("newer");
  setDue(-10);
  start();
  // The channel's work must be stuck in the open box before Exit is called, as that is the case to
  // be tested.
  EXPECT_TRUE(platform::test::waitForDialog(IDD_MESSAGE_BOX));
  platform::hurryTime(1);  // a busy machine gets the five seconds
  const DWORD begin = GetTickCount();
  manager->Exit();
  EXPECT_TRUE(manager->HasEnded());
  EXPECT_LT(GetTickCount() - begin, 5000u);
}

TEST_F(Updater, LooksAfterTenChannelsAtOnce) {
  setDue(-10);
  // Adds the keys Demo1 to Demo9 beside Demo, which makes ten channels. CTime(1) lies just after
  // the start of 1970, so they are due at once.
  for (int i = 1; i < 10; ++i) {
    CString name;
    name.Format("%s%d", key, i);
    basekit::writeValue(HKEY_LOCAL_MACHINE, name, "URL", CString("https://x.example/"));
    basekit::writeValue(HKEY_LOCAL_MACHINE, name, "Subscribed", DWORD{1});
    basekit::writeValue(HKEY_LOCAL_MACHINE, name, "ExpireTime", CTime(1));
  }
  // The fixture's start can't be used here, because it waits for exactly one channel.
  manager = std::make_unique<CUpdateMng>();
  manager->Start();
  ASSERT_TRUE(pumpUntil([&] { return manager->GetChannelCount() == 10; }));
  // Makes 200 requests without waiting for any, so many reach a channel that is already at work.
  for (int round = 0; round < 20; ++round)
    for (int channel = 0; channel < 10; ++channel) manager->StartUpdateNow(channel);
  EXPECT_TRUE(pumpUntil(isScheduledAgain));
}

}  // namespace
