// Text and list controls inside a dialog, where keys belong to the dialog or to the control.
#include "tests/platform/controls/form.h"
#include "tests/platform/windows/dialog_item.h"

using namespace platform;

namespace {

// The values run 100, 101, 102, clear of IDOK and IDCANCEL, which reach the procedure in the same
// word of WM_COMMAND.
enum Field { name = 100, notes, place };

// notesStyle goes into the notes field alone, so the two tests that use this template differ just
// in who gets Enter there.
DialogTemplate profileDialog(DWORD notesStyle) {
  DialogTemplate dialog;
  dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_SETFONT;
  dialog.caption = "Profile";
  dialog.fontName = "MS Sans Serif";
  dialog.fontSize = 8;
  dialog.width = 200;
  dialog.height = 110;
  // Tab follows this order: name, notes, list, OK, Cancel. Each label stands right before its
  // field because a static cannot take the focus and its mnemonic leads to the next item.
  dialog.items = {
      item("Static", "&Name:", -1, SS_LEFT, 7, 9, 30, 8),
      item("Edit", "", name, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, 40, 7, 90, 14),
      item("Static", "N&otes:", -1, SS_LEFT, 7, 28, 30, 8),
      item("Edit", "", notes, ES_MULTILINE | ES_AUTOVSCROLL | WS_BORDER | WS_TABSTOP | notesStyle,
           40, 26, 90, 40),
      item("Static", "&From:", -1, SS_LEFT, 7, 74, 30, 8),
      item("ComboBox", "", place, CBS_DROPDOWNLIST | WS_TABSTOP | WS_VSCROLL, 40, 72, 90, 60),
      item("Button", "OK", IDOK, BS_DEFPUSHBUTTON | WS_TABSTOP, 143, 7, 50, 14),
      item("Button", "Cancel", IDCANCEL, BS_PUSHBUTTON | WS_TABSTOP, 143, 24, 50, 14),
  };
  return dialog;
}

// Belongs to the test and must outlive the modal call, since the procedure keeps a pointer to it.
// It is filled on OK and on Cancel alike.
struct Answers {
  std::string name, notes, place;
};

// The static pointer is set by WM_INITDIALOG and used by later messages, so this serves one dialog
// at a time.
INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
  static Answers* answers;
  if (message == WM_INITDIALOG) {
    answers = reinterpret_cast<Answers*>(lParam);
    for (const char* text : {"Home", "Office", "Hotel"})
      SendDlgItemMessage(dialog, place, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    // TRUE lets the dialog give the focus to the first tab stop, the name. The typed keys of both
    // tests start from there.
    return TRUE;
  }
  if (message != WM_COMMAND || (LOWORD(wParam) != IDOK && LOWORD(wParam) != IDCANCEL)) return FALSE;
  *answers = {windowText(GetDlgItem(dialog, name)), windowText(GetDlgItem(dialog, notes)),
              windowText(GetDlgItem(dialog, place))};
  // The texts are read before this call, while the controls still exist. The second argument
  // becomes the result of DialogBoxIndirectParam.
  EndDialog(dialog, LOWORD(wParam));
  return TRUE;
}

TEST(DialogControls, TabLeavesAndEnterConfirms) {
  const DialogTemplate source = profileDialog(0);
  Answers answers;
  // Given before the dialog opens, because the call below does not return until it has ended.
  test::answer("Profile", [](HWND) {
    test::type("Ann\tCall at six\t");  // into the name, the notes, and on to the list
    // F4 opens the list with nothing chosen, so the first Down goes to Home and the second to
    // Office. While the list is open, Enter closes it and does not reach the default button.
    test::pressKey(VK_F4);
    test::pressKey(VK_DOWN);
    test::pressKey(VK_DOWN);
    test::pressKey(VK_RETURN);  // chooses
    // Back from the list to the notes, which lack ES_WANTRETURN here, so the next Enter presses
    // OK.
    test::pressKey(VK_TAB, test::shift);
    test::pressKey(VK_RETURN);  // confirms, also from the notes
  });
  EXPECT_EQ(DialogBoxIndirectParam(nullptr, &source, nullptr, procedure,
                                   reinterpret_cast<LPARAM>(&answers)),
            IDOK);
  EXPECT_EQ(answers.name, "Ann");
  EXPECT_EQ(answers.notes, "Call at six");
  EXPECT_EQ(answers.place, "Office");
}

TEST(DialogControls, AnEditThatWantsEnterGetsIt) {
  const DialogTemplate source = profileDialog(ES_WANTRETURN);
  Answers answers;
  test::answer("Profile", [](HWND dialog) {
    // The tab skips the name, and the return stays in the notes as a line break, stored as two
    // bytes.
    test::type("\tone\rtwo");
    test::pump();
    savePicture(dialog, "profile-dialog");
    test::pressKey(VK_ESCAPE);
  });
  EXPECT_EQ(DialogBoxIndirectParam(nullptr, &source, nullptr, procedure,
                                   reinterpret_cast<LPARAM>(&answers)),
            IDCANCEL);
  EXPECT_EQ(answers.notes, "one\r\ntwo");
}

// The box comes first in most templates, so it lies above what it surrounds.
TEST(DialogControls, FieldsInAGroupBoxKeepTheirBorder) {
  TestWindow dialog(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
  const auto add = [&](const char* kind, DWORD style, DWORD exStyle, RECT place) {
    return CreateWindowEx(exStyle, kind, "Account", WS_CHILD | WS_VISIBLE | style, place.left,
                          place.top, place.right - place.left, place.bottom - place.top, dialog,
                          nullptr, nullptr, nullptr);
  };
  add("Button", BS_GROUPBOX, 0, {10, 10, 200, 100});
  add("Edit", 0, WS_EX_CLIENTEDGE, {20, 40, 180, 61});
  test::pump();
  // The edit covers x from 20 and y from 40 to 61, so this point is on its left edge, halfway
  // down, and inside the group box too.
  const QColor edge = test::screenshot(dialog).pixelColor(21, 50);
  EXPECT_EQ(GetSysColor(COLOR_3DSHADOW), RGB(edge.red(), edge.green(), edge.blue()));
}

}  // namespace
