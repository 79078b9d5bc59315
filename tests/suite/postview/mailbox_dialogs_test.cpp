// The smaller windows of the mailbox: pictures, layout, and what they make of an answer.
#include "platform/windows/framework/framework.h"
#include "suite/postview/message/message_ids.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/support/dialog_layout.h"

namespace {

using platform::test::answer;
using testing::IsEmpty;

// Idles first, so that painting and layout still pending are done before the picture is taken.
void look(HWND dialog, const std::string& name) {
  MailShell::idle();
  savePicture(dialog, name);
  EXPECT_THAT(layoutFaults(dialog), IsEmpty()) << name;
}
// Does what a click on the button would tell the dialog. SendMessage returns only after the
// handler has run, including any dialog that it opens, so the answer to such a dialog has to be
// set up beforehand.
void press(HWND dialog, int button) {
  SendMessage(dialog, WM_COMMAND, static_cast<WPARAM>(button), 0);
}
std::vector<std::string> rowsOf(HWND window) {
  auto& list = *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(window));
  std::vector<std::string> rows;
  for (int row = 0; row < list.GetItemCount(); ++row)
    rows.emplace_back(list.GetItemText(row, 0).GetString());
  return rows;
}

// Each answer is set up before the action that opens its window, which is why they are nested: the
// command opens the editor, its Add button opens the wizard, and the wizard may bring up a box.
TEST(MailboxDialogs, ARuleIsMadeInThreeStepsAndFilesMail) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  answer(IDD_FILTER_EDITOR, [](HWND editor) {
    look(editor, "filters-empty");
    answer("Conditions", [](HWND wizard) {
      // Each step of the wizard is a window of its own. A control that occurs on only one of them
      // leads to it through its parent.
      const auto page = [wizard](int control) {
        return GetParent(MailboxWindow::find(wizard, control));
      };
      look(wizard, "filter-conditions");
      const HWND conditions = page(IDC_IF_SUBJECT);
      answerBox("", 1);
      press(wizard, 12324);  // Next: nothing is chosen
      EXPECT_TRUE(IsWindowVisible(conditions));
      CheckDlgButton(conditions, IDC_IF_SUBJECT, BST_CHECKED);
      // CheckDlgButton sets the mark without telling the dialog, so the notice of a click is sent
      // by hand.
      SendMessage(conditions, WM_COMMAND, IDC_IF_SUBJECT, 0);
      SetDlgItemText(conditions, IDC_SUBJECT_TEXT, "roses");
      CheckDlgButton(conditions, IDC_IF_TO, BST_CHECKED);
      SetDlgItemText(conditions, IDC_TO_TEXT, "gardeners");
      // With any condition, one match is enough: "Ten roses" is caught by its subject, whoever it
      // is addressed to.
      CheckRadioButton(conditions, IDC_ALL_CONDITIONS, IDC_ANY_CONDITION, IDC_ANY_CONDITION);
      press(wizard, 12324);
      const HWND action = page(IDC_COPY_MESSAGE);
      look(wizard, "filter-action");
      // Moving is chosen only to see that it enables the choice of a folder. The deleting chosen
      // next replaces it and is what the rule does in the end.
      platform::test::click(GetDlgItem(action, IDC_MOVE_MESSAGE));
      MailShell::idle();
      EXPECT_TRUE(IsWindowEnabled(GetDlgItem(action, IDC_CHOOSE_MOVE_FOLDER)));
      platform::test::click(GetDlgItem(action, IDC_DELETE_MESSAGE));
      MailShell::idle();
      press(wizard, 12324);
      const HWND name = page(IDC_RULE_NAME);
      MailShell::idle();
      EXPECT_EQ(GetFocus(), GetDlgItem(name, IDC_RULE_NAME)) << "what is typed now is the name";
      platform::test::type("No flowers");
      MailShell::idle();
      look(wizard, "filter-name");
      press(wizard, 12325);  // Finish
    });
    press(editor, IDC_ADD);
    look(editor, "filters");
    EXPECT_THAT(rowsOf(GetDlgItem(editor, IDC_FILTER_LIST)), testing::Contains("No flowers"));
    press(editor, IDC_CLOSE_EDITOR);
  });
  mailbox.command(ID_EDIT_FILTERS);
  shell.receive(letter("news@garden.example", "Ten roses", "Tue, 15 May 2001 06:00:00 +0000", ""));
  shell.receive(letter("bob@example.org", "Plans", "Tue, 15 May 2001 07:00:00 +0000", ""));
  // "Ten roses" arrives first and would be listed too if the rule had not removed it.
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.subjects().front() == "Plans"; }));
  // A fresh mailbox holds one message already, so "Plans" makes two.
  EXPECT_EQ(mailbox.count(), 2);
}

TEST(MailboxDialogs, PersonsAreEnteredCorrectedAndConfirmed) {
  MailShell::prepare();
  // prepare() turned this setting off. It has to be back on before the shell starts, for the
  // questions about unknown senders in the second half.
  CMail settings;
  settings.Load(profileName);
  settings.SetAutoAddToAddressBook(TRUE);
  settings.Save();
  MailShell shell;
  MailboxWindow mailbox;
  answer(IDD_PERSON_LIST_EDITOR, [](HWND editor) {
    answer(IDD_EDIT_PERSON, [](HWND dialog) {
      look(dialog, "person");
      SetDlgItemText(dialog, IDC_DISPLAY_NAME, "Zoe");
      SetDlgItemText(dialog, IDC_ADDRESS, "zoe");
      // "zoe" alone is refused with a box, and the dialog must stay open for the correction.
      answerBox("");
      press(dialog, IDOK);
      EXPECT_TRUE(IsWindow(dialog)) << "no address";
      SetDlgItemText(dialog, IDC_ADDRESS, "zoe@example.org");
      press(dialog, IDOK);
    });
    press(editor, IDC_ADD);
    look(editor, "address-book");
    SetFocus(GetDlgItem(editor, IDC_PERSON_LIST));
    // This answer declines: Zoe has to be in the book still when the editor is closed.
    answerBox("delete this Address Book entry?", 1);
    platform::test::pressKey(VK_DELETE);
    MailShell::idle();
    // Who is gone by the time of the answer leaves his place to somebody else.
    unsigned int gone = 0;
    GetAddressBook().AddPerson("Al", "al@x.org", gone);
    MailShell::idle();
    const HWND list = GetDlgItem(editor, IDC_PERSON_LIST);
    auto& persons = *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(list));
    // Index -1 stands for all rows: the selection is cleared first, so that only Al in row 0 is
    // selected.
    persons.SetItemState(-1, 0, LVIS_SELECTED);
    persons.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(persons.GetItemText(0, 0), "Al");
    // The capture copies gone, which AddPerson has filled in by now. While the box is open Al is
    // deleted behind its back, and the row that moves up is selected in his place; confirming must
    // not delete that one.
    answer(IDD_MESSAGE_BOX, [=](HWND box) {
      GetAddressBook().DeletePerson(gone);
      MailShell::idle();
      EXPECT_EQ(SendMessage(list, LVM_GETSELECTEDCOUNT, 0, 0), 1);
      press(box, IDC_MESSAGE_BUTTON);
    });
    press(editor, IDC_DELETE);
    press(editor, IDCANCEL);
  });
  mailbox.command(ID_EDIT_ADDRESS_BOOK);
  // Fails if the declined or the outdated deletion took Zoe. Had it taken another entry, the box
  // below would not speak of 3.
  EXPECT_TRUE(GetAddressBook().AddressIsInList("zoe@example.org"));
  unsigned int id = 0;
  GetAddressBook().AddPerson("Eve", "eve@x.org", id);
  answer(IDD_PERSON_LIST_EDITOR, [](HWND editor) {
    const HWND list = GetDlgItem(editor, IDC_PERSON_LIST);
    LVITEM chosen{};
    chosen.state = chosen.stateMask = LVIS_SELECTED;
    // As above, -1 addresses all rows, this time to select every one.
    SendMessage(list, LVM_SETITEMSTATE, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&chosen));
    answerBox("delete these 3 entries?");
    press(editor, IDC_DELETE);
    press(editor, IDCANCEL);
  });
  mailbox.command(ID_EDIT_ADDRESS_BOOK);
  EXPECT_FALSE(GetAddressBook().AddressIsInList("zoe@example.org"));

  answer(IDD_CONFIRM_PERSON, [](HWND dialog) {
    look(dialog, "confirm-person");
    SetDlgItemText(dialog, IDC_DISPLAY_NAME, "Bob");
    press(dialog, IDYES);
  });
  shell.receive(letter("bob@example.org", "Plans", "Tue, 15 May 2001 07:00:00 +0000", ""));
  // There is no idling in between: the question is asked and answered within receive().
  EXPECT_TRUE(GetAddressBook().AddressIsInList("bob@example.org"));
  // Four ways to say no, each with an address of its own, so that none is known from an earlier
  // pass. WM_CLOSE is posted, so it is handled only after the answer has returned.
  const struct {
    const char* person;
    void (*refuse)(HWND dialog);
  } strangers[] = {{"eve@example.org", [](HWND dialog) { press(dialog, IDNO); }},
                   {"eva@example.org", [](HWND) { platform::test::pressKey(VK_ESCAPE); }},
                   {"ava@example.org", [](HWND dialog) { PostMessage(dialog, WM_CLOSE, 0, 0); }},
                   {"ada@example.org", [](HWND dialog) {
                      CheckDlgButton(dialog, IDC_DONT_SHOW_AGAIN, BST_CHECKED);
                      press(dialog, IDNO);
                    }}};
  for (const auto& [person, refuse] : strangers) {
    answer(IDD_CONFIRM_PERSON, refuse);
    shell.receive(letter(person, "Plans", "Tue, 15 May 2001 07:00:00 +0000", ""));
    EXPECT_FALSE(GetAddressBook().AddressIsInList(person));
  }
  settings.Load(profileName);
  // Refusing with "don't show again" turns the adding off altogether. It must not be kept as leave
  // to add without asking, which is what the second setting would mean.
  EXPECT_FALSE(settings.GetAutoAddToAddressBook());
  EXPECT_FALSE(settings.GetDontConfirmOnAddingPersonToAddressBook());
}

TEST(MailboxDialogs, TheMailboxShowsItsMessagesAgainAfterCompacting) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  answer(IDD_COMPACTING, [](HWND dialog) { savePicture(dialog, "compacting"); });
  mailbox.command(ID_COMPACT_FOLDERS);  // its dialog may have gone before it is seen
  // The one message of a fresh mailbox has to be listed again once the compacting is over.
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 1; }));
  EXPECT_TRUE(GetMailCommunicator().CanConnectAndSendAndReceiveNow());
}

TEST(MailboxDialogs, AClockThatWasAheadPutsCompactingOffForDaysOnly) {
  MailShell::prepare();
  MailShell shell;
  const CString profile = CString("SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\") +
                          CProfileReg::GetDefaultProfileName();
  const CTime now = CTime::GetCurrentTime();
  // A due date 4000 days ahead is what a clock set wrongly leaves behind. Closing the mailbox has
  // to replace it with one less than seven whole days away.
  CTime due = now + CTimeSpan(4000, 0, 0, 0);
  EXPECT_TRUE(basekit::writeValue(HKEY_LOCAL_MACHINE, profile, "Compact", due));
  // The temporary window object lives until the end of this statement, long enough for the close
  // to be handled.
  MailboxWindow().frame->SendMessage(WM_CLOSE);
  EXPECT_TRUE(basekit::readValue(HKEY_LOCAL_MACHINE, profile, "Compact", due));
  EXPECT_LT((due - now).GetDays(), 7);
}

}  // namespace
