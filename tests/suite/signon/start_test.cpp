// The sign-on program as other programs start it: its switches and exit codes.
#include <gmock/gmock.h>

#include "platform/desktop/objects.h"
#include "suite/connclient/sign_on.h"
#include "suite/signon/command_line.h"
#include "suite/signon/sign_on_dialog.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/dialhub/support.h"

using namespace dialtest;

namespace {

void prepare() {
  prepareComputer();
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", programFolder());
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "UpdatePhoneType", DWORD(1));
  Program("dialhub.exe /RegServer").exitCode();
  CProfile profile("Home");
  profile.SetBOOL(CProfile::StartupTips, FALSE);
  profile.Save();
  CStringArray modem;  // else it is offered as a new one
  modem.Add(modemName);
  SetKnownDeviceNames(modem);
}

HWND signOnWindow() { return FindWindow(nullptr, CProfileMgrDlg::windowTitle); }

bool isOpen() { return static_cast<bool>(signOnWindow()); }

struct Closing {
  ~Closing() { Manager::ask(requestClose); }
};

}  // namespace

TEST(SignOnStart, ReadsItsSwitches) {
  CProfileMgrCommandLineInfo info;
  for (const char* const each : {"B\"C:\\x y\\m.eml\"", "n", "Uhttp://x/", "zoom"})
    info.ParseParam(each, TRUE, FALSE);
  info.ParseParam("D", FALSE, TRUE);  // no switch
  EXPECT_TRUE(info.m_bFromShell && !info.m_bMayStartManager && !info.m_bShowDialog);
  EXPECT_STREQ(withoutQuotes(info.m_strArgument), "C:\\x y\\m.eml");
  EXPECT_STREQ(info.m_strOpenAfter, "http://x/");
  EXPECT_STREQ(withoutQuotes("\"http://x/\" /Ucalc.exe"), "http://x/\" /Ucalc.exe");
}

TEST(SignOnStart, EndsQuietlyWhenItIsNotNeeded) {
  prepare();
  const Closing closing;
  const HANDLE update = CreateMutex(nullptr, FALSE, "Q50_Update_In_Prog_Mutex");
  EXPECT_EQ(Program("Quorvanta.exe /D").exitCode(), 1u);
  CloseHandle(update);

  Program first("Quorvanta.exe");
  ASSERT_TRUE(waitFor(isOpen));
  EXPECT_EQ(Program("Quorvanta.exe /D").exitCode(), 1u) << "there is one already";
  PostMessage(signOnWindow(), RegisterWindowMessage("OHExitNow"), 0, 0);
  EXPECT_EQ(first.exitCode(), 2u);

  // A program that wants to go on line tries again at once: the user isn't asked twice.
  SetAutoDialCancelTime(GetTickCount() - 1000);
  EXPECT_EQ(Program("Quorvanta.exe /AHome").exitCode(), 1u);
  SetAutoDialCancelTime(GetTickCount() - 31'000);
  Program later("Quorvanta.exe /AHome");
  ASSERT_TRUE(waitFor(isOpen));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_EQ(later.exitCode(), 2u);
  CProfile("Home").Delete();
  ResetAutoDialCancelTime();
  EXPECT_EQ(Program("Quorvanta.exe /AHome").exitCode(), 2u);
}

TEST(SignOnStart, ComesWhenAProgramNeedsAConnectionAndThePersonWantsThat) {
  prepare();
  const Closing closing;
  EXPECT_FALSE(SignOnAsNeeded());
  SetAutoDial(TRUE);
  SetOfflineMode(TRUE);
  EXPECT_FALSE(SignOnAsNeeded());
  SetOfflineMode(FALSE);
  ASSERT_TRUE(SignOnAsNeeded());
  ASSERT_TRUE(waitFor(isOpen));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_TRUE(waitFor([] { return !IsProfileManagerRunning(); }));
}

// Each can sign on by itself, and is the default one afterwards.
TEST(SignOnStart, TakesTheProfileThatIsMeantAlsoWhenItsNameHasBlanks) {
  prepare();
  const Closing closing;
  for (const char* const name : {"Home", "Bill", "Bill Home"}) {
    CProfile profile(name);
    profile.SetSTR(CProfile::PW2, "Garden7", TRUE);
    profile.SetBOOL(CProfile::SavePW, TRUE);
    profile.SetBOOL(CProfile::PromptBeforeUsingActiveDevice, FALSE);
    profile.Save();
  }
  CByteArray asksNothing;
  asksNothing.SetSize(sizeof(DWORD));
  asksNothing[0] = 1;
  basekit::writeValue(HKEY_CURRENT_USER, "RemoteAccess", "DialUI", asksNothing);
  const std::pair<const char*, const char*> cases[] = {{"\"/ABill Home\"", "Bill Home"},
                                                       {"\"/AQuorvanta Bill Home\"", "Bill Home"},
                                                       {"/A\"Bill Home\"", "Bill Home"},
                                                       {"\"/AThe way Home\"", "Home"}};
  for (const auto& [wish, expected] : cases) {
    CProfile("Bill").SetDefault();
    ResetAutoDialCancelTime();
    EXPECT_EQ(Program(CString("Quorvanta.exe ") + wish).exitCode(), 1u) << wish;
    EXPECT_STREQ(CProfile::GetDefault(), expected) << wish;
  }

  CProfile("Bill Home").SetDefault();
  ResetAutoDialCancelTime();
  SetAutoDial(TRUE);
  ASSERT_TRUE(SignOnAsNeeded());
  EXPECT_TRUE(waitFor([] { return IsProfileManagerRunning() != FALSE; }));
  EXPECT_TRUE(waitFor([] { return !IsProfileManagerRunning(); }));
  EXPECT_STREQ(CProfile::GetDefault(), "Bill Home") << "not Bill";
}

TEST(SignOnStart, TellsTheShellHowAReconnectWent) {
  prepare();
  const Closing closing;
  const UINT message = RegisterWindowMessage("OHReconnect");
  std::vector<WPARAM> results;
  const TestWindow shell(WS_POPUP, {0, 0, 10, 10}, nullptr,
                         [&](UINT number, WPARAM result, LPARAM) -> std::optional<LRESULT> {
                           if (number != message) return std::nullopt;
                           results.push_back(result);
                           return 0;
                         });
  Program cancelled("Quorvanta.exe /R");
  ASSERT_TRUE(waitFor(isOpen));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_EQ(cancelled.exitCode(), 2u);
  CProfile profile("Home");
  profile.SetSTR(CProfile::PW2, "Garden7", TRUE);
  profile.SetBOOL(CProfile::SavePW, TRUE);
  profile.Save();
  EXPECT_EQ(Program("Quorvanta.exe /R").exitCode(), 1u) << "it signs on by itself";
  EXPECT_THAT(results, testing::ElementsAre(0u, 1u));
}

// One that waits out of sight for the sign-on isn't needed after its cancellation.
TEST(SignOnStart, ACancelledSignOnEndsTheShellThatWaits) {
  prepare();
  const Closing closing;
  static UINT end;
  static int ends = 0;
  end = RegisterWindowMessage("OHTerminateBramble");
  WNDCLASS shellClass{};
  shellClass.lpszClassName = "QuorvantaBrowserMainframe";
  shellClass.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
    if (message == end) ++ends;
    return DefWindowProc(window, message, wParam, lParam);
  };
  RegisterClass(&shellClass);
  const HWND shell = CreateWindowEx(0, shellClass.lpszClassName, "", WS_POPUP, 0, 0, 9, 9, HWND(),
                                    HMENU(), nullptr, nullptr);
  const Program program("Quorvanta.exe /B\"http://x.test/ \"");
  ASSERT_TRUE(waitFor(isOpen));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_EQ(program.exitCode(), 2u);
  EXPECT_TRUE(waitFor([] { return ends == 1; }));
  DestroyWindow(shell);
}

TEST(SignOnStart, OpensWhatWasAskedForOnceItIsConnected) {
  prepare();
  const Closing closing;
  CProfile profile("Home");
  profile.SetSTR(CProfile::PW2, "Garden7", TRUE);
  profile.SetBOOL(CProfile::SavePW, TRUE);
  profile.Save();
  const CString program = programFolder() + "\\standin.exe";
  EXPECT_EQ(Program("Quorvanta.exe /SHome \"/U" + program + "\"").exitCode(), 1u);
  EXPECT_TRUE(waitFor([] { return FileExists("C:\\started.txt") != FALSE; }));
}
