// The small dialogs: options, a busy program's line of text, setup's questions.
#include "suite/installdata/installdata.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

namespace {

// GoogleTest builds this fixture anew for each TEST_F, so the program exists before a test body
// makes its first dialog and goes only after the body's own dialogs are gone.
struct SmallDialogs : testing::Test {
  SkinnedProgram program;
};

CRect placeOf(HWND window) {
  CRect place;
  GetWindowRect(window, &place);
  return place;
}

}  // namespace

TEST_F(SmallDialogs, TellTheirOptionHoweverTheyClose) {
  // The answer is registered before DoModal, which returns only once the dialog has closed. Alt+D
  // turns the option from FALSE to TRUE, and Escape then closes with IDCANCEL: the new state must
  // be readable even so.
  answer(IDD_NOTICE, [](HWND dialog) {
    savePicture(dialog, "notice");
    pressKey('D', alt);
    pressKey(VK_ESCAPE);
  });
  CDontShowDlg first(IDD_NOTICE, IDC_DONT_SHOW, FALSE);
  EXPECT_EQ(first.DoModal(), IDCANCEL);
  EXPECT_TRUE(first.GetDontShow());
  answer(IDD_NOTICE, IDOK);
  CAlwaysShowDlg second(IDD_NOTICE, IDC_DONT_SHOW, TRUE);
  EXPECT_EQ(second.DoModal(), IDOK);
  EXPECT_TRUE(second.GetAlwaysShow());
}

TEST_F(SmallDialogs, ShowWhatABusyProgramDoes) {
  CUpdateDlg dialog;
  dialog.DoIt(nullptr, "Copying files.\nPlease wait...", 0, "Quorvanta", TRUE);
  const HWND window = dialog;
  EXPECT_TRUE(IsWindowVisible(window));
  savePicture(window, "busy");
  CString text;
  dialog.GetWindowText(text);
  EXPECT_EQ(text, "Setup - Quorvanta");
  // A second DoIt reuses the open window: the caption changes while m_hWnd stays equal to the
  // handle kept above.
  dialog.DoIt(nullptr, IDS_CLEANING_UP, "Quorvanta 5.0", TRUE);
  dialog.GetWindowText(text);
  EXPECT_EQ(text, "Uninstalling Quorvanta 5.0");
  EXPECT_EQ(dialog.m_hWnd, window);
  dialog.GetDlgItemText(IDC_UPDATE_TEXT, text);
  EXPECT_EQ(text, "Cleaning up.  Please wait...\n");
  dialog.HideIt();
  EXPECT_FALSE(IsWindowVisible(window));
}

TEST_F(SmallDialogs, AskWhetherToLeaveSetup) {
  answer("Exit Quorvanta Setup", [](HWND dialog) {
    savePicture(dialog, "exit");
    pressKey('X', alt);
  });
  EXPECT_EQ(CExitDlg("Quorvanta").DoModal(), IDCANCEL);
}

TEST_F(SmallDialogs, AskWhetherToRestart) {
  CreateDirectoryPath("C:\\Source\\Access");
  // The 29 bytes are 8 for the first line and 21 for the second, line ends included, without the
  // closing zero. The temporary CFile closes at the end of this statement, before setup reads the
  // folder.
  CFile("C:\\Source\\Access\\SETUP.CFG", CFile::modeCreate | CFile::modeWrite)
      .Write("[Misc]\r\nTitle=Quorvanta 5.0\r\n", 29);
  CSetupData setup;
  setup.Init();
  setup.SetSourceDir("C:\\Source");
  answer(IDD_RESTART, [](HWND dialog) {
    savePicture(dialog, "restart");
    pressKey('L', alt);
  });
  EXPECT_EQ(CRestartDlg().DoModal(), IDCANCEL);

  CSetupData::SetRebootFlag(3);
  answer(IDD_RESTART, [](HWND dialog) {
    savePicture(dialog, "restart_now");
    EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, IDCANCEL)));
    RECT client;
    GetClientRect(dialog, &client);
    const CRect button = placeOf(GetDlgItem(dialog, IDOK));
    // The client area's bottom edge is turned into screen coordinates because placeOf gives the
    // button in those.
    POINT corner{0, client.bottom};
    ClientToScreen(dialog, &corner);
    EXPECT_EQ(corner.y, button.bottom + 10);
    pressKey('R', alt);
  });
  EXPECT_EQ(CRestartDlg().DoModal(), IDOK);
}
