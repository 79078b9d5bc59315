// The connection dialog with the real connection manager, a scripted telephone line, the real
// registration client and the provider's registration server.
#include "suite/interfaces/progress.h"
#include "suite/skinframe/controls/shockwave_flash.h"
#include "suite/skinframe/dialogs/progress_object.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/dialhub/support.h"
#include "tests/suite/skinframe/program.h"
#include "tests/suite/velt/registration_server.h"

using namespace dialtest;
using namespace platform::test;

namespace {

// Runs connection dialogs modally and then reads their return value, error number and error text.
// Since DoModal blocks, whatever has to happen midway is armed beforehand: as an action that the
// dialog's own window procedure fires at the n-th arrival of a message, or as a queued answer to a
// message box. The fixture prepares the computer first, then the connection manager, then the
// class of the progress object. Line outcomes and server faults are likewise set before the dialog
// starts.
constexpr CLSID ownProgressClass = platform::guid("{2B1C5E5F-5B0E-4B57-9D5B-0F0B2E7D7C11}");

// Does something at a chosen moment, as a person at the keyboard or a fault would.
class WatchedDialog : public CConnectionDlg {
 public:
  using CConnectionDlg::CConnectionDlg;
  // Counts arrivals from this call on, and a second call replaces the first. With a count of 4 the
  // counter goes 3, 2, 1, 0 and the action runs once, because a counter at 0 is not lowered again.
  void at(UINT message, int count, std::function<void()> action) {
    message_ = message;
    left_ = count;
    action_ = std::move(action);
  }
  // Also true when nothing was armed, since the counter starts at 0. False after DoModal means
  // that the dialog ended before the message had come often enough, which is how the step loops
  // find their end.
  bool reached() const { return left_ == 0; }

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    const LRESULT result = CConnectionDlg::WindowProc(message, wParam, lParam);
    // The base class goes first, so the action finds the message already handled. The counter is
    // at 0 before the action runs, so messages that arrive while the action itself waits cannot
    // start it again.
    if (message == message_ && left_ && --left_ == 0) action_();
    return result;
  }

 private:
  UINT message_ = 0;
  int left_ = 0;
  std::function<void()> action_;
};

class Connecting : public testing::Test {
 protected:
  void SetUp() override {
    prepareComputer();
    manager_.emplace();
    // Static, so that the table handed to the module outlives SetUp and is still there while the
    // test runs.
    static const ClassEntry classes[] = {classEntry<ProgressObject>(ownProgressClass)};
    _Module.Init(classes, GetModuleHandle(nullptr));
    _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
    SetProgressCLSID(ownProgressClass);
    setPatience(std::chrono::milliseconds(patience));
  }
  void TearDown() override { Manager::ask(requestClose); }

  // An account that is asked for at the registration server.
  void prepareRegistration(const RegistrationServer& server, const char* user = "joe") {
    // Loaded just to run its DllRegisterServer, and released as soon as that has returned.
    const HMODULE library = LoadLibrary(programFolder() + "\\velt.dll");
    reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
    FreeLibrary(library);
    // Address and port lead the client to the test's own server, which therefore has to exist
    // before this is called. A test that makes a new server for each case calls this again for
    // each.
    setSetting("", "AltRegServer", CString("127.0.0.1"));
    setSetting("", "AltPortNumber", DWORD{server.port()});
    setSetting("", "AltRegUserName", CString("guest"));
    setSetting("", "AltRegPassword", CString("pass"));
    CProfile profile;
    profile.SetSTR(CProfile::PrimEmailID, user);
    profile.SetSTR(CProfile::PW2, "secret", TRUE);
    profile.SetSTR(CProfile::Domain, "quorvanta.example");
    ASSERT_TRUE(profile.SerializeEx(0));
  }
  // Returns the dialog it was given, so that naming the entry and calling DoModal fit in one
  // expression. Registrations name no entry and do without it.
  static WatchedDialog& dialing(WatchedDialog& dialog) {
    dialog.SetData(entryName, "Atlanta");
    return dialog;
  }
  // Topic and file are fetched only because GetErrorInfo takes them. The text is copied into a
  // std::string, so it outlives the local CString.
  static std::string errorText(CConnectionDlg& dialog) {
    CString text, file;
    DWORD topic = 0;
    dialog.GetErrorInfo(text, topic, file);
    return text.GetString();
  }

  SkinnedProgram program_;
  // Optional, so that SetUp can start it after the computer is prepared and a test can end and
  // restart it in the middle of a dial. Declared after program_, it is destroyed first.
  std::optional<Manager> manager_;
};

constexpr DWORD dialType = PD_DIAL | PD_BITMAPS;
constexpr DWORD registrationType = PD_REGSERVER | PD_MOVIE;

}  // namespace

TEST_F(Connecting, ADialSucceeds) {
  platform::setLinePace(30);
  WatchedDialog dialog(dialType, MT_NONE);
  // A successful dial has to give at least four updates for this to fire; the test that cancels
  // step by step relies on the same least number.
  dialog.at(WM_PROGRESS_UPDATE, 4, [&] { savePicture(dialog, "connecting"); });
  EXPECT_EQ(dialing(dialog).DoModal(), IDOK) << errorText(dialog);
  EXPECT_EQ(dialog.GetError(), connectionSucceeded);
  EXPECT_TRUE(dialog.reached());
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_OK) << "it stays up";
}

TEST_F(Connecting, ADialThatFailsTellsWhy) {
  // Only the refused login has an error of its own; the three troubles on the line share
  // connectionFailed.
  const struct {
    const char* outcome;
    int error;
  } cases[] = {{"login refused", connectionRefused},
               {"busy", connectionFailed},
               {"no answer", connectionFailed},
               {"no dial tone", connectionFailed}};
  for (const auto& [outcome, error] : cases) {
    platform::setLine("*", outcome);
    WatchedDialog dialog(dialType, MT_NONE);
    EXPECT_EQ(dialing(dialog).DoModal(), IDCANCEL) << outcome;
    EXPECT_EQ(dialog.GetError(), error) << outcome;
    EXPECT_FALSE(errorText(dialog).empty()) << outcome;
  }
}

TEST_F(Connecting, ADialCanBeCancelledAtAnyStep) {
  platform::setLinePace(30);
  // Has no upper bound: the cancel comes at update 1, then 2, and so on, until a dial is over
  // before the wanted update arrives. That last run was never cancelled and has to succeed.
  for (int step = 1;; ++step) {
    WatchedDialog dialog(dialType, MT_NONE);
    // Posted, not sent, so the cancel is handled from the message loop once the current update is
    // finished.
    dialog.at(WM_PROGRESS_UPDATE, step, [&] { dialog.PostMessage(WM_COMMAND, IDCANCEL); });
    const INT_PTR result = dialing(dialog).DoModal();
    if (!dialog.reached()) {
      // The loop may end at step 5 at the earliest, so that at least four cancelled dials have
      // been checked.
      EXPECT_GT(step, 4);
      EXPECT_EQ(result, IDOK);
      break;
    }
    EXPECT_EQ(result, IDCANCEL) << step;
    EXPECT_EQ(dialog.GetError(), connectionCancelled) << step;
    EXPECT_EQ(connection()->IsRasConnectionValid(), S_FALSE) << step;
  }
}

// Whether or not another program starts it again at once.
TEST_F(Connecting, AConnectionManagerThatDiesEndsTheDial) {
  platform::setLinePace(100);
  for (const bool startsAgain : {true, false}) {
    WatchedDialog dialog(dialType, MT_NONE);
    dialog.at(WM_PROGRESS_UPDATE, 3, [&] {
      // The old manager is gone before a new one is made, in the middle of the dialog's message
      // handling. The dial has to fail in both cases, so a successor is not expected to carry it
      // on.
      manager_.reset();
      if (startsAgain) manager_.emplace();
    });
    EXPECT_EQ(dialing(dialog).DoModal(), IDCANCEL) << startsAgain;
    EXPECT_EQ(dialog.GetError(), connectionFailed) << startsAgain;
  }
}

TEST_F(Connecting, WhatCannotBeginEndsAtOnce) {
  WatchedDialog offline(PD_DIAL | PD_LAN, MT_NONE);
  EXPECT_EQ(offline.DoModal(), IDCANCEL);
  EXPECT_EQ(offline.GetError(), connectionFailed) << "on line only by name";

  // No entry is named here, which counts as not started, whereas the case above counts as failed.
  WatchedDialog withoutEntry(PD_DIAL, MT_NONE);
  EXPECT_EQ(withoutEntry.DoModal(), IDCANCEL);
  EXPECT_EQ(withoutEntry.GetError(), connectionNotStarted);

  CRegistry settings;
  settings.Connect(CRegistry::keyLocalMachine);
  settings.OpenKey(managerKey);
  // Missing for one dial only: it is set again below, because the dial after that has to succeed.
  settings.DeleteKey("ProgressCLSID");
  WatchedDialog withoutProgress(dialType, MT_NONE);
  EXPECT_EQ(dialing(withoutProgress).DoModal(), IDCANCEL);
  EXPECT_EQ(withoutProgress.GetError(), connectionNotStarted);
  SetProgressCLSID(ownProgressClass);

  WatchedDialog dialog(dialType, MT_NONE);
  ASSERT_EQ(dialing(dialog).DoModal(), IDOK);
  // The dial just made is still up, so the registration is turned away. Comparing the number of
  // calls before and after shows that it did not dial first.
  const std::size_t calls = platform::dialedCalls().size();
  WatchedDialog registration(registrationType, MT_GET_PHONE_LIST);
  EXPECT_EQ(registration.DoModal(), IDCANCEL);
  EXPECT_EQ(registration.GetError(), connectionInUse);
  EXPECT_EQ(platform::dialedCalls().size(), calls);
}

TEST_F(Connecting, AnAccountIsFetched) {
  const RegistrationServer server;
  prepareRegistration(server);
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  dialog.at(WM_PROGRESS_DONE, 1, [&] { savePicture(dialog, "registering"); });
  EXPECT_EQ(dialog.DoModal(), IDOK) << dialog.GetError() << errorText(dialog);
  CProfile profile;
  // Filled from the store into a fresh object. prepareRegistration sets no InServer, so a value
  // found there was brought by the registration.
  EXPECT_TRUE(profile.SerializeEx(1));
  EXPECT_FALSE(profile.GetSTR(CProfile::InServer).IsEmpty());
  // The line may still be up when DoModal returns, hence a wait and not a single look.
  EXPECT_TRUE(waitFor([] { return connection()->IsRasConnectionValid() == S_FALSE; }))
      << "the line to the server is done with";
}

TEST_F(Connecting, ARefusedAccountMayBeCorrectedThreeTimesOnOneLine) {
  const RegistrationServer server({"--fault", "all*answer@AUTHORIZE:ERROR=8="});
  prepareRegistration(server);
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  // One dialog object is run four times. The first three refusals give 13, and the fourth, after
  // three corrections, gives 103.
  for (const int error : {13, 13, 13, 103}) {
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    EXPECT_EQ(dialog.GetError(), error);
    EXPECT_EQ(dialog.GetLastCommand(), progressUserName | progressMessage);
    EXPECT_FALSE(errorText(dialog).empty());
  }
  // One call for four runs: the line is kept from one attempt to the next, and has to be dropped
  // after the last.
  EXPECT_EQ(platform::dialedCalls().size(), 1u);
  EXPECT_TRUE(waitFor([] { return connection()->IsRasConnectionValid() == S_FALSE; }));
}

TEST_F(Connecting, ARegistrationThatFailsTellsWhy) {
  // An error that the server states counts as refused, a connection that it closes or resets as
  // failed.
  const struct {
    const char* fault;
    int error;
  } cases[] = {{"all*answer@AUTHORIZE:ERROR=14=Wrong", connectionRefused},
               {"all*close@AUTHORIZE", connectionFailed},
               {"all*reset@GETALLFIELDS", connectionFailed}};
  for (const auto& [fault, error] : cases) {
    const RegistrationServer server({"--fault", fault});
    prepareRegistration(server);
    WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
    EXPECT_EQ(dialog.DoModal(), IDCANCEL) << fault;
    EXPECT_EQ(dialog.GetError(), error) << fault;
    EXPECT_FALSE(errorText(dialog).empty()) << fault;
    EXPECT_TRUE(waitFor([] { return connection()->IsRasConnectionValid() == S_FALSE; })) << fault;
  }
}

TEST_F(Connecting, ASilentServerCanBeLeft) {
  const RegistrationServer server({"--fault", "silence@AUTHORIZE"});
  prepareRegistration(server);
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  dialog.at(WM_PROGRESS_DONE, 1, [&] {
    // Waits until the request has reached the server, so that the cancel falls into the wait for
    // its answer and not into an earlier step.
    EXPECT_TRUE(waitFor([&] { return server.session(1).find("AUTHORIZE") != std::string::npos; }));
    dialog.PostMessage(WM_COMMAND, IDCANCEL);
  });
  EXPECT_EQ(dialog.DoModal(), IDCANCEL);
  EXPECT_EQ(dialog.GetError(), connectionCancelled);
}

TEST_F(Connecting, TheServersQuestionsAreTheUsers) {
  const RegistrationServer server({"--fault", "2*answer@AUTHORIZE:YESNO=Open it again?"});
  prepareRegistration(server);
  // Both answers are queued before the dialog opens and are used in order, Y for the first box and
  // N for the second.
  answer(IDD_MESSAGE_BOX, [](HWND box) {
    savePicture(box, "question");
    pressKey('Y');
  });
  answer(IDD_MESSAGE_BOX, [](HWND) { pressKey('N'); });
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  EXPECT_EQ(dialog.DoModal(), IDOK);
  const std::string said = server.endedSession(1);
  // The Yes has to come before the No. A text that is not found gives npos, the largest value, so
  // this check alone would pass without any RESULT=0; the next one rules that out.
  EXPECT_LT(said.find("RESULT=1"), said.find("RESULT=0")) << said;
  EXPECT_NE(said.find("RESULT=0"), std::string::npos) << said;
}

// The server would wait for an answer, and the dialog for the server.
TEST_F(Connecting, AQuestionDoesNotHoldUpACancelledDialog) {
  const RegistrationServer server({"--fault", "2*answer@AUTHORIZE:YESNO=Open it again?"});
  prepareRegistration(server);
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  // The box gets no answer of its own. The cancel goes to the dialog behind it, which has to end
  // all the same and must not send a Yes.
  answer(IDD_MESSAGE_BOX, [&](HWND) { dialog.PostMessage(WM_COMMAND, IDCANCEL); });
  EXPECT_EQ(dialog.DoModal(), IDCANCEL);
  EXPECT_EQ(dialog.GetError(), connectionCancelled);
  EXPECT_EQ(server.endedSession(1).find("RESULT=1"), std::string::npos);
}

TEST_F(Connecting, TheClipOfTheInstallScriptPlaysMeanwhile) {
  const RegistrationServer server;
  prepareRegistration(server);
  constexpr char script[] = "[Media]\r\nRegConnection=C:\\Quorvanta\\connect.swf,0\r\n";
  // The file object is a temporary and closes at the end of this statement, before the dialog is
  // made. The length leaves out the terminating zero.
  CFile("C:\\Quorvanta\\SETUP.CFG", CFile::modeCreate | CFile::modeWrite)
      .Write(script, sizeof script - 1);
  ASSERT_TRUE(
      CopyFile(programFolder() + "\\media\\connect.swf", "C:\\Quorvanta\\connect.swf", FALSE));
  WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
  dialog.at(WM_PROGRESS_DONE, 1, [&] {
    auto* const movie = dynamic_cast<CShockwaveFlash*>(dialog.GetDlgItem(IDC_CONNECTION_PICTURE));
    ASSERT_TRUE(movie);
    // A frame beyond the third shows that the clip is running and not merely loaded.
    EXPECT_TRUE(pumpUntil([&] { return movie->CurrentFrame() > 3; }));
    savePicture(dialog, "registering_clip");
  });
  EXPECT_EQ(dialog.DoModal(), IDOK) << dialog.GetError() << errorText(dialog);
  // The checks on the clip sit inside the action, so without this line the test would pass even if
  // the action never ran.
  EXPECT_TRUE(dialog.reached());
}

TEST_F(Connecting, ARegistrationCanBeCancelledAtAnyStep) {
  const RegistrationServer server;
  prepareRegistration(server);
  // The same search for the last step as with a dial, but with no least number of steps. One
  // server takes all the runs.
  for (int step = 1;; ++step) {
    WatchedDialog dialog(registrationType, MT_RETRIEVE_ACCOUNT_NOLISTS);
    dialog.at(WM_PROGRESS_UPDATE, step, [&] { dialog.PostMessage(WM_COMMAND, IDCANCEL); });
    const INT_PTR result = dialog.DoModal();
    if (!dialog.reached()) {
      EXPECT_EQ(result, IDOK);
      break;
    }
    EXPECT_EQ(result, IDCANCEL) << step;
    EXPECT_EQ(dialog.GetError(), connectionCancelled) << step;
  }
}
