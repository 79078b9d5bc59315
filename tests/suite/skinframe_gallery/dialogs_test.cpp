// The library's own dialogs, with short and with long texts.
#include "suite/skinframe/resource.h"
#include "tests/suite/skinframe_gallery/gallery.h"

using namespace platform::test;

namespace {

// Long sentences, quotation marks and a blank line between two paragraphs: the box has to wrap the
// text and also keep its own line breaks.
constexpr const char* longText =
    "The message \"Summer in the mountains\" has three attachments that together are larger than "
    "your mailbox allows. You can send it without them, or put them into your web space and send "
    "their addresses instead.\n\nDo you want to send the message without its attachments?";

}  // namespace

// EMessageBox doesn't return until its window is closed, so the handler is set up with answer
// before the call and does the looking from inside. For the first row, keep gets "message
// information" and puts the theme's five letters before it.
TEST_P(Gallery, MessageBoxes) {
  const struct {
    const char* name;
    const char* text;
    UINT type;
    const char* check;
    // Labels in place of the usual ones, parted by a comma, in the order of the buttons: the last
    // row gives two for MB_OKCANCEL.
    const char* buttons;
  } boxes[] = {
      {"information", "All messages were sent.", MB_OK | MB_ICONINFORMATION, nullptr, nullptr},
      {"warning", "Your password expires in three days.", MB_OKCANCEL | MB_ICONWARNING, nullptr,
       nullptr},
      {"error", "The server refused the password.", MB_RETRYCANCEL | MB_ICONERROR, nullptr,
       nullptr},
      {"question", longText, MB_YESNOCANCEL | MB_ICONQUESTION, "&Don't ask again", nullptr},
      {"plain", "Done.", MB_OK, nullptr, nullptr},
      {"own buttons", "Quorvanta 5.0 was installed.", MB_OKCANCEL | MB_ICONINFORMATION, nullptr,
       "Restart &Now,Restart &Later"}};
  for (const auto& box : boxes) {
    answer(IDD_MESSAGE_BOX, [&](HWND window) {
      keep(window, std::string("message ") + box.name);
      // Message boxes pass true here, as the two in SetupDialogs do; the dialogs with other
      // templates keep the default.
      EXPECT_THAT(layoutFaults(window, true), testing::IsEmpty()) << box.name;
      // Ends the modal loop, without which the next row would never come. The answer doesn't
      // matter, so IDCANCEL also serves boxes that have just an OK button.
      EndDialog(window, IDCANCEL);
    });
    EMessageBox(nullptr, box.text, "Quorvanta 5.0", box.type, box.check, FALSE, box.buttons);
  }
}

TEST_P(Gallery, SetupDialogs) {
  // This one isn't modal: DoIt comes back with the window still up, so it is looked at directly,
  // without answer, and then hidden.
  CUpdateDlg update;
  update.DoIt(nullptr, "Copying the files of the mail program.\nPlease wait...", 0, "Quorvanta 5.0",
              TRUE);
  keep(update, "update");
  EXPECT_THAT(layoutFaults(update), testing::IsEmpty());
  update.HideIt();
  // Makes a handler for one dialog. It captures by value, since name and measured are gone by the
  // time the dialog opens.
  const auto look = [&](const char* name, bool measured = false) {
    return [=](HWND window) {
      keep(window, name);
      EXPECT_THAT(layoutFaults(window, measured), testing::IsEmpty()) << name;
      EndDialog(window, IDCANCEL);
    };
  };
  answer(IDD_EXIT, look("exit setup"));
  CExitDlg("Quorvanta 5.0").DoModal();
  answer(IDD_RESTART, look("restart"));
  CRestartDlg().DoModal();
  // The next two messages use the same template, so each gets its handler just before it opens;
  // otherwise the pictures could swap names.
  answer(IDD_MESSAGE_BOX, look("restart message", true));
  RestartMessage(nullptr, "Quorvanta Setup", "Quorvanta 5.0", FALSE);
  answer(IDD_MESSAGE_BOX, look("exit message", true));
  ExitMessageBox(nullptr, "Quorvanta 5.0");
}

TEST_P(Gallery, AboutBox) {
  answer(IDD_ABOUT, [&](HWND window) {
    keep(window, "about");
    EXPECT_THAT(layoutFaults(window), testing::IsEmpty());
    // The same as a click on the button, as the upper word of the command is 0 (BN_CLICKED).
    // SendMessage returns after the dialog has handled it, so the second picture shows the
    // details.
    SendMessage(window, WM_COMMAND, IDC_ABOUT_DETAILS, 0);
    keep(window, "about with details");
    EndDialog(window, IDOK);
  });
  COHAboutBox(AfxGetApp()->LoadIcon(60), "Quorvanta Mail 5.0").DoModal();
}

TEST_P(Gallery, TipOfTheDay) {
  {
    // The inner block closes the file before CTipOfDay opens it. modeCreate empties an older one,
    // so the run for the next theme finds the same tips.
    CStdioFile tips("C:\\TIPS.TXT", CFile::modeCreate | CFile::modeWrite | CFile::typeText);
    tips.WriteString(
        "Tips\nDrag a message onto a folder to file it. With the Control key held down, "
        "a copy stays where it was.\n");
  }
  answer(IDD_TIP, [&](HWND window) {
    keep(window, "tip");
    EXPECT_THAT(layoutFaults(window), testing::IsEmpty());
    EndDialog(window, IDOK);
  });
  CTipOfDay("C:\\TIPS.TXT", 1, TRUE, FALSE, nullptr).DoModal();
}

// Its look alone; what it does is tested with a real line.
TEST_P(Gallery, ConnectionDialog) {
  CENotifyDlg dialog(IDD_CONNECTION);
  answer(IDD_CONNECTION, [&](HWND window) {
    // The controls exist only while DoModal runs, so the texts are set in the handler. They are
    // long, and the second has two lines, to show whether the fields have room for them.
    SetDlgItemText(window, IDC_CONNECTION_STATUS,
                   "Connected to the Quorvanta Registration Server.  Please wait...");
    SetDlgItemText(window, IDC_CONNECTION_DETAIL,
                   "Failed to dial: 1-404-555-0115 (Retries left = 99).\nAccess was denied because "
                   "the user name or the password is not valid.");
    keep(window, "connection");
    EXPECT_THAT(layoutFaults(window), testing::IsEmpty());
    EndDialog(window, IDCANCEL);
  });
  dialog.DoModal();
}
