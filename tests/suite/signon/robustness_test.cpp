// Sign On in bad moments: killed, started several times at once, refused by another program.
#include <gmock/gmock.h>

#include "suite/signon/phone_book_entry.h"
#include "suite/signon/sign_on_dialog.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/signon/member.h"

using namespace dialtest;

namespace {

HWND signOnWindow() { return FindWindow(nullptr, CProfileMgrDlg::windowTitle); }

class Robustness : public Member {
 protected:
  void SetUp() override {
    Member::SetUp();
    CDialup options;
    options.m_bPromptBit0Clear = FALSE;  // it dials without a question
    options.Save(nullptr);
    CProfile profile("Home");
    profile.SetBOOL(CProfile::SavePW, TRUE);
    profile.Save();
  }
};

}  // namespace

TEST_F(Robustness, KilledAtAnyMomentItSignsOnTheNextTime) {
  platform::setLinePace(20);
  for (const DWORD moment : {300, 2000, 3000, 4000}) {
    Program killed("Quorvanta.exe /SHome");
    killed.exitCode(moment);
  }
  EXPECT_EQ(CLocation::GetDefault(), "Atlanta");
  connection()->HangUp(CComBSTR(entryName));  // the last one may have connected before its end
  EXPECT_TRUE(waitFor([] { return !IsConnectoidActive(entryName); }));
  EXPECT_EQ(Program("Quorvanta.exe /SHome").exitCode(), 1u);
  // The connection manager may have started another one for the dial of the last that was killed.
  // That one signs on then, and this one only brings it to the front.
  EXPECT_TRUE(waitFor([] { return IsConnectoidActive(entryName); }));
}

TEST_F(Robustness, SeveralStartsAtOnceGiveOneWindow) {
  const Program first("Quorvanta.exe /D"), second("Quorvanta.exe /D"), third("Quorvanta.exe /D");
  EXPECT_TRUE(waitFor([&] {
    return first.runs() + second.runs() + third.runs() == 1 && IsWindowVisible(signOnWindow());
  }));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_THAT((std::vector{first.exitCode(), second.exitCode(), third.exitCode()}),
              testing::UnorderedElementsAre(1u, 1u, 2u));
}

// It works out of sight then, and must come back for the person who can do something.
TEST_F(Robustness, ShowsItselfWhenAnotherProgramRefuses) {
  const UINT question = RegisterWindowMessage("OHQueryChangeProfile");
  const TestWindow shell(WS_POPUP, {0, 0, 10, 10}, nullptr,
                         [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                           if (message != question) return std::nullopt;
                           return FALSE;
                         });
  const Program program("Quorvanta.exe /AHome");
  EXPECT_TRUE(waitFor([&] { return shell.count(question) > 0; }));
  RECT place{};
  EXPECT_TRUE(
      waitFor([&] { return GetWindowRect(signOnWindow(), &place) && place.right < 10'000; }));
  PostMessage(signOnWindow(), WM_COMMAND, IDCANCEL, 0);
  EXPECT_EQ(program.exitCode(), 2u);
}
