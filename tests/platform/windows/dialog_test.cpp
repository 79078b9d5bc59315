// Dialogs and message boxes, worked by their keys and answered by tests.
#include "platform/kernel/processes/notice.h"
#include "platform/kernel/processes/session.h"
#include "platform/windows/manager/dialogs/notices.h"
#include "tests/platform/windows/dialog_item.h"
#include "tests/platform/windows/test_window.h"

using namespace platform;
using namespace platform::test;

namespace {

// The numbers run on from 100, so mail is 101, dial 102 and browse 103.
enum Control { name = 100, mail, dial, browse, isp, help = 110 };

// The order of the items is the order of the Tab key, so Mail has the focus at first. WS_GROUP at
// Dial-up and again at OK encloses the two radio buttons, and the arrow keys stay between them.
DialogTemplate accountDialog() {
  DialogTemplate dialog;
  dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_SETFONT;
  dialog.caption = "Account";
  dialog.fontName = "MS Sans Serif";
  dialog.fontSize = 8;
  dialog.width = 200;
  dialog.height = 100;
  dialog.items = {
      item("Static", "Services of this account:", -1, SS_LEFT, 7, 7, 120, 8),
      item("Button", "&Mail", mail, BS_AUTOCHECKBOX | WS_TABSTOP, 12, 20, 60, 10),
      item("Button", "Connect", -1, BS_GROUPBOX, 7, 36, 120, 40),
      item("Button", "&Dial-up", dial, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP, 12, 48, 60, 10),
      item("Button", "&Browser only", browse, BS_AUTORADIOBUTTON, 12, 60, 60, 10),
      item("Button", "OK", IDOK, BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP, 143, 7, 50, 14),
      item("Button", "Cancel", IDCANCEL, BS_PUSHBUTTON | WS_TABSTOP, 143, 24, 50, 14),
  };
  return dialog;
}

// The tests read the state of the dialog from its result: the button times 100, plus 10 for Mail,
// plus 1 for Browser only. OK is 1 and Cancel is 2. Other commands leave the dialog open.
INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_INITDIALOG) {
    CheckRadioButton(dialog, dial, browse, dial);
    // Only a test that passes 7 ends the dialog before it is shown. DialogBoxIndirect passes 0.
    if (lParam == 7) EndDialog(dialog, 7);
    return TRUE;
  }
  if (message == WM_COMMAND && (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)) {
    EndDialog(dialog, LOWORD(wParam) * 100 +
                          static_cast<int>(IsDlgButtonChecked(dialog, mail)) * 10 +
                          static_cast<int>(IsDlgButtonChecked(dialog, browse)));
    return TRUE;
  }
  return FALSE;
}

bool hasNotice() { return std::filesystem::exists(sessionFile("notice")); }

}  // namespace

TEST(Dialog, KeysMoveCheckAndConfirm) {
  const DialogTemplate source = accountDialog();
  // The answer has to be arranged beforehand, as the call below returns only when the dialog has
  // ended.
  answer("Account", [](HWND dialog) {
    savePicture(dialog, "dialog");
    EXPECT_EQ(GetDlgItem(dialog, mail), GetFocus());
    pressKey(VK_SPACE);  // checks Mail
    // Leads from Mail to the group of radio buttons, where Dial-up is chosen.
    pressKey(VK_TAB);
    pressKey(VK_DOWN);  // the other radio button
    pressKey(VK_RETURN);
  });
  // OK gives 100, the ticked Mail 10 and Browser only 1.
  EXPECT_EQ(111, DialogBoxIndirect(nullptr, &source, nullptr, procedure));
}

TEST(TickBox, SpaceTicksItWhenItIsReleased) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HWND box = CreateWindow("Button", "&Mail", WS_CHILD | WS_VISIBLE | BS_AUTOCHECKBOX, 10, 10,
                                80, 20, window, HMENU(int{mail}), nullptr, nullptr);
  SetFocus(box);
  pump();
  // The first round ticks the box and the second clears it again.
  for (const LRESULT ticked : {1, 0}) {
    holdKey(VK_SPACE);
    pump();
    // While the key is down the old state still holds, 0 in the first round and 1 in the second,
    // though the box already looks pressed.
    EXPECT_EQ(!ticked, SendMessage(box, BM_GETCHECK, 0, 0));
    EXPECT_TRUE(SendMessage(box, BM_GETSTATE, 0, 0) & BST_PUSHED);
    releaseKey(VK_SPACE);
    pump();
    EXPECT_EQ(ticked, SendMessage(box, BM_GETCHECK, 0, 0));
  }
  // One command for each release and none for pressing the key.
  EXPECT_EQ(2, window.count(WM_COMMAND));
}

TEST(Dialog, TheClickedButtonAloneLooksLikeTheDefault) {
  DialogTemplate source = accountDialog();
  source.items.push_back(item("Button", "&Help", help, BS_PUSHBUTTON | WS_TABSTOP, 143, 41, 50, 14));
  answer("Account", [](HWND dialog) {
    // A button names itself the default in its answer to WM_GETDLGCODE, the same state that gives
    // it the heavier frame.
    const auto looksDefault = [dialog](int button) {
      return SendDlgItemMessage(dialog, button, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON;
    };
    const auto clickOn = [dialog](int control) {
      RECT place;
      GetWindowRect(GetDlgItem(dialog, control), &place);
      click({place.left + 5, place.top + 5});
      pump();
    };
    // The procedure ignores the command of Help, so the dialog stays open and the look can be
    // examined.
    clickOn(help);
    EXPECT_TRUE(looksDefault(help));
    EXPECT_FALSE(looksDefault(IDOK));
    // A tick box cannot be the default, so the role goes back to OK. This click also ticks Mail.
    clickOn(mail);
    EXPECT_FALSE(looksDefault(help));
    EXPECT_TRUE(looksDefault(IDOK));
    pressKey(VK_RETURN);
  });
  // Return pressed OK although Help was clicked before: 100, and 10 for Mail.
  EXPECT_EQ(110, DialogBoxIndirect(nullptr, &source, nullptr, procedure));
}

TEST(Dialog, MnemonicsAndEscape) {
  const DialogTemplate source = accountDialog();
  answer("Account", [](HWND) {
    pressKey('M', alt);
    pressKey('B', alt);
    pressKey(VK_ESCAPE);
  });
  // Escape acts as Cancel and gives 200. Both letters have worked as well, which adds 10 and 1.
  EXPECT_EQ(211, DialogBoxIndirect(nullptr, &source, nullptr, procedure));
}

TEST(Dialog, KeysPressNothingWhileItWaits) {
  const DialogTemplate source = accountDialog();
  answer("Account", [](HWND dialog) {
    // With the focus on a button the letters would work without Alt, so only the disabled dialog
    // can hold them back.
    EnableWindow(dialog, FALSE);
    pressKey('M');
    pressKey('B');
    pressKey(VK_ESCAPE);
    // The keys must be handled while the dialog is still disabled. Otherwise they would arrive
    // after it is enabled and count after all.
    pump();
    EnableWindow(dialog, TRUE);
    pressKey(VK_RETURN);
  });
  // OK with nothing ticked, so the earlier keys were dropped and not saved up.
  EXPECT_EQ(100, DialogBoxIndirect(nullptr, &source, nullptr, procedure));
}

TEST(Dialog, EndedWhileItBeginsIsNeverShown) {
  // Clears what earlier tests have opened, or the check for an empty list below would mean
  // nothing.
  forgetOpened();
  const DialogTemplate source = accountDialog();
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  EXPECT_EQ(7, DialogBoxIndirectParam(nullptr, &source, owner, procedure, 7));
  EXPECT_TRUE(opened().empty());
  // The owner is disabled for a modal dialog and has to be released on this short way too.
  EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST(Dialog, OwnerIsDisabledAndBecomesActiveAgain) {
  const DialogTemplate source = accountDialog();
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  pump();
  answer("Account", [&](HWND dialog) {
    EXPECT_FALSE(IsWindowEnabled(owner));
    RECT area;
    GetWindowRect(owner, &area);
    // A point inside the owner. The click must neither reach it nor take the foreground from the
    // dialog.
    click(POINT{area.left + 5, area.bottom - 10});
    pump();
    EXPECT_EQ(0, owner.count(WM_LBUTTONDOWN));
    EXPECT_EQ(dialog, GetForegroundWindow());
    click(GetDlgItem(dialog, IDCANCEL));
  });
  EXPECT_EQ(200, DialogBoxIndirect(nullptr, &source, owner, procedure));
  // The owner has to be enabled again before the dialog goes, or another window would become
  // active.
  EXPECT_EQ(HWND(owner), GetActiveWindow());
}

// With a minimised owner it is hidden, and some hosts make it active before it is shown again.
TEST(Dialog, ComesBackWhereThePersonWas) {
  const DialogTemplate source = accountDialog();
  answer("Account", [](HWND dialog) {
    // OK is not the first stop of the Tab key, so a focus set anew to Mail would be noticed.
    SetFocus(GetDlgItem(dialog, IDOK));
    ShowWindow(dialog, SW_HIDE);
    // Arrives while the dialog is hidden, when its controls cannot take the focus. The remembered
    // control must survive this.
    SendMessage(dialog, WM_ACTIVATE, WA_ACTIVE, 0);
    ShowWindow(dialog, SW_SHOW);
    EXPECT_EQ(GetDlgItem(dialog, IDOK), GetFocus());
    EndDialog(dialog, IDCANCEL);
  });
  DialogBoxIndirectParam(nullptr, &source, nullptr, procedure, 0);
}

TEST(Dialog, OffScreenOwnerLeavesTheDialogInSight) {
  const DialogTemplate source = accountDialog();
  // Centred over this owner, the dialog would lie far outside the screen.
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {10000, 10000, 10300, 10200});
  answer("Account", [](HWND dialog) {
    RECT area;
    GetWindowRect(dialog, &area);
    // The right edge may equal the width of the screen, but not exceed it.
    EXPECT_LT(area.right, GetSystemMetrics(SM_CXSCREEN) + 1);
    EndDialog(dialog, 1);
  });
  EXPECT_EQ(1, DialogBoxIndirect(nullptr, &source, owner, procedure));
  EXPECT_TRUE(IsWindowVisible(owner));
}

struct BoxCase {
  UINT type;
  int press;  // a key
  int result;
};

// The notice is a file of the session, so it outlasts the program that left it. It may go only
// after the box has been answered.
TEST(MessageBox, ShowsANoticeUntilSomebodyHasReadIt) {
  leaveNotice("Your settings were damaged.");
  answer("Your settings were damaged.", IDOK);
  showNotice();
  EXPECT_TRUE(pumpUntil([] { return !hasNotice(); }));
}

TEST(MessageBox, ButtonsDefaultsAndEscape) {
  // Escape means OK where that is the only button. The default button has the focus at first, so
  // Return takes No in the third case and Space takes Ignore in the fifth.
  const BoxCase cases[] = {
      {MB_OK, VK_ESCAPE, IDOK},
      {MB_OKCANCEL, VK_ESCAPE, IDCANCEL},
      {MB_YESNO | MB_DEFBUTTON2, VK_RETURN, IDNO},
      {MB_YESNOCANCEL | MB_ICONQUESTION, 'Y', IDYES},
      {MB_ABORTRETRYIGNORE | MB_DEFBUTTON3, VK_SPACE, IDIGNORE},
      {MB_RETRYCANCEL, VK_RIGHT, IDRETRY},
  };
  for (const BoxCase& each : cases) {
    // Found by a part of its text, while the dialogs above are found by their title.
    answer("disk is full", [&](HWND) {
      pressKey(each.press);
      // Right goes to Cancel and Left back to Retry, so Return has to give IDRETRY. The arrow
      // alone would not close the box.
      if (each.press == VK_RIGHT) {
        pressKey(VK_LEFT);
        pressKey(VK_RETURN);
      }
    });
    EXPECT_EQ(each.result, MessageBox(nullptr, "The disk is full.", "Mail", each.type))
        << "type " << each.type;
  }
}
