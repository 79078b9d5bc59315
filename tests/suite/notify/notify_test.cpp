// A person tells friends the new address.
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/notify/app.h"
#include "suite/import/notify/resource.h"
#include "suite/import/shared/refused_people.h"
#include "tests/platform/internet/local_server.h"
#include "tests/platform/windows/test_window.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postcore/mailbox.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/full_disk.h"
#include "tests/support/message_box.h"

using namespace platform::test;

namespace {

// The letter that waits for a connection. Whether this file exists decides if the next start asks
// the person or just tries to send again.
constexpr char pending[] = "C:\\Quorvanta\\ABMAIL.TXT";

// Doesn't know "gone", and takes nothing for "busy" until it is told to.
class ChoosyServer {
 public:
  ChoosyServer() : thread_([this] { serve(); }) {}
  // The flag must be set before the socket is closed: closing ends the waiting accept, and the
  // loop then leaves instead of serving. The join comes last, while the members that the thread
  // uses still exist.
  ~ChoosyServer() {
    isEnding_ = true;
    server_.close();
    thread_.join();
  }
  WORD port() const { return server_.port(); }
  int mails() const { return mails_; }
  int calls() const { return calls_; }
  // Changed by the test while the server's thread reads it, hence atomic.
  std::atomic<bool> isBusy = true;

 private:
  // Serves one client at a time. An empty line from receive means that the connection has ended,
  // since even a blank line would still carry its carriage return.
  void serve() {
    for (;;) {
      Peer client = server_.accept();
      if (isEnding_) return;
      ++calls_;
      client.send("220 hi\r\n");
      for (std::string line; !(line = client.receive('\n')).empty();) {
        client.send(answerTo(line));
        if (line.starts_with("DATA"))
          while (client.receive('\n') != ".\r") continue;
        // The 354 went out before the text was read; this second answer may follow only after the
        // line with the single dot.
        if (line.starts_with("DATA")) client.send("250 kept\r\n");
        mails_ += line.starts_with("DATA");
      }
    }
  }
  // In SMTP a 550 is final and a 450 is temporary, and the notifier must treat the two
  // differently: the first person is reported, the second is kept for later.
  std::string answerTo(const std::string& line) const {
    if (line.starts_with("RCPT TO:<gone")) return "550 no such user\r\n";
    if (line.starts_with("RCPT TO:<busy") && isBusy) return "450 try again later\r\n";
    return line.starts_with("DATA") ? "354 go\r\n" : "250 ok\r\n";
  }

  LocalServer server_;
  std::atomic<bool> isEnding_ = false;
  std::atomic<int> mails_ = 0;
  std::atomic<int> calls_ = 0;
  // Declared last, so the server and the counters are ready before the thread starts to use them.
  std::thread thread_;
};

class Notifier : public testing::Test {
 protected:
  // Members are built before this body runs, so the application object exists when the framework
  // is set up.
  Notifier() {
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
  }
  ~Notifier() override { AfxWinTerm(); }

  // Makes a profile for the given port, registers the mail sender and stores a list of two people.
  // Tests without a connection pass port 1, where no server of theirs listens.
  static void prepare(WORD port) {
    makeProfile(110, port);
    CreateDirectoryPath("C:\\Quorvanta");
    reinterpret_cast<HRESULT (*)()>(
        GetProcAddress(LoadLibrary("mailsender.dll"), "DllRegisterServer"))();
    CAddressList people;
    CAddressEntry zoe("Zoe", "bob@example.org"), ann("Ann", "ann@example.org");
    people.Add(zoe);
    people.Add(ann);
    // FALSE writes the file, as TRUE reads it. The list is what gets stored; the entry only lends
    // its method.
    ann.FileAddresses("C:\\Quorvanta\\NOTIFY.AB", people, FALSE);
  }
  // Counts the programs that the dialer is to start. One value means the notifier has asked to be
  // run again, and none that it has finished.
  static int programsToStart() {
    CRegistry key;
    basekit::openKey(key, HKEY_LOCAL_MACHINE, CString(basekit::dialerKey) + "\\Watch\\Processes");
    key.QueryInfo();
    return static_cast<int>(key.GetNumberOfValues());
  }
  void look(HWND dialog, const char* name) {
    pump();
    savePicture(dialog, name);
    // Faults are gathered rather than reported here, because this runs inside a dialog's callback;
    // the test checks them at the end.
    for (const std::string& fault : layoutFaults(dialog)) faults_.push_back(name + (": " + fault));
  }
  std::vector<std::string> faults_;
  CNotifyApp app_;
};

TEST_F(Notifier, KeepsTheEditedLetterUntilThereIsAConnection) {
  prepare(1);
  RewriteFile("C:\\Quorvanta\\MAIL.TXT", "New: {MAIL_ADDRESS} {NOTIFY_OLDADDRESS}\r\n");
  // Each answer is set up before the message that opens its dialog or box, as SendMessage doesn't
  // return until that has been closed again.
  answer(IDD_NOTIFY, [&](HWND dialog) {
    look(dialog, "notify");
    // Sending without an old address brings this box, and the dialog stays open for the steps
    // below.
    answerBox("Please enter your previous e-mail address");
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "old@x.org");
    answer(IDD_EDIT_MESSAGE, [&](HWND editor) {
      look(editor, "notify_letter");
      char text[500] = "";
      GetDlgItemText(editor, IDC_MESSAGE, text, sizeof text);
      EXPECT_THAT(text, testing::HasSubstr("New: ann@example.org"));
      // Replaces the whole letter but keeps the old address in it. The address is changed once
      // more below, and the stored letter must follow while the person's own words remain.
      SetDlgItemText(editor, IDC_MESSAGE,
                     "My own words. P.S. My old email address was (old@x.org)");
      SendMessage(editor, WM_COMMAND, IDOK, 0);
    });
    SendMessage(dialog, WM_COMMAND, IDC_EDIT_MESSAGE, 0);
    answer(IDD_ADD_ADDRESS, [&](HWND adder) {
      look(adder, "notify_add");
      // OK is enabled only after the fields are filled in.
      EXPECT_FALSE(IsWindowEnabled(GetDlgItem(adder, IDOK)));
      SetDlgItemText(adder, IDC_NAME, "Bea");
      SetDlgItemText(adder, IDC_ADDRESS, "bea@example.org");
      EXPECT_TRUE(IsWindowEnabled(GetDlgItem(adder, IDOK)));
      SendMessage(adder, WM_COMMAND, IDOK, 0);
    });
    SendMessage(dialog, WM_COMMAND, IDC_ADD, 0);
    LVITEM selected{};
    selected.state = selected.stateMask = LVIS_SELECTED;
    // Item 0 is Ann although Zoe was stored first.
    SendMessage(GetDlgItem(dialog, IDC_PEOPLE), LVM_SETITEMSTATE, 0,
                reinterpret_cast<LPARAM>(&selected));  // Ann
    answer(IDD_REMOVE_ADDRESS, [&](HWND question) {
      look(question, "notify_remove");
      SendMessage(question, WM_COMMAND, IDOK, 0);
    });
    SendMessage(dialog, WM_COMMAND, IDC_REMOVE, 0);
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "older@x.org");
    answerBox("will be sent the next time");
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
  });
  app_.InitInstance();
  EXPECT_THAT(faults_, testing::IsEmpty());
  CComposeMail mail;
  ASSERT_TRUE(mail.FileMail(pending, TRUE));
  EXPECT_THAT(mail.GetMailContent(), testing::StartsWith("My own words."));
  EXPECT_THAT(mail.GetMailContent(), testing::HasSubstr("(older@x.org)"));
  // Zoe stays, Ann was removed and Bea was added.
  ASSERT_EQ(mail.GetAddressesBCCSize(), 2);
  EXPECT_STREQ(mail.GetAddressesBCC()[0].GetUserName(), "Zoe");
  EXPECT_STREQ(mail.GetAddressesBCC()[1].GetUserName(), "Bea");
  EXPECT_EQ(programsToStart(), 1);
  // No dialog is answered this time: with a letter pending, the start only tries again, and must
  // keep the file when that fails.
  app_.InitInstance();  // once more without a connection, and without a window
  EXPECT_TRUE(FileExists(pending));
}

TEST_F(Notifier, SendsTheEditedLetterThoughTheDiskWasFull) {
  constexpr char words[] = "My own words.";
  // Optional, so that the disk can become full and free again in the middle of the dialog.
  std::optional<FullDisk> full;
  prepare(1);
  answer(IDD_NOTIFY, [&](HWND dialog) {
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "old@x.org");
    answer(IDD_EDIT_MESSAGE, [&](HWND editor) {
      SetDlgItemText(editor, IDC_MESSAGE, words);
      // Filled after the text is typed but before OK, so that storing the edited letter is what
      // fails.
      full.emplace(5);
      SendMessage(editor, WM_COMMAND, IDOK, 0);
    });
    SendMessage(dialog, WM_COMMAND, IDC_EDIT_MESSAGE, 0);
    // Needs to end before Send, which has to write the pending letter.
    full.reset();
    answerBox("will be sent the next time");
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
  });
  app_.InitInstance();
  CComposeMail mail;
  ASSERT_TRUE(mail.FileMail(pending, TRUE));
  // The words survived in memory, though they couldn't be stored when the editor closed.
  EXPECT_STREQ(mail.GetMailContent(), words);
}

TEST_F(Notifier, NobodySeesTheOthers) {
  if (!SmtpServer::canRun()) GTEST_SKIP();
  const SmtpServer server;
  prepare(server.port());
  answer(IDD_NOTIFY, [&](HWND dialog) {
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "None");
    answer(IDD_ADD_ADDRESS, [&](HWND adder) {
      SetDlgItemText(adder, IDC_ADDRESS, "gone@example.org");  // the server refuses it
      SendMessage(adder, WM_COMMAND, IDOK, 0);
    });
    SendMessage(dialog, WM_COMMAND, IDC_ADD, 0);
    answerBox("didn't get your message:\r\n\r\ngone@example.org");
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
  });
  app_.InitInstance();
  // A final refusal leaves nothing to do later, so neither the file nor the entry for the next
  // start remains.
  EXPECT_FALSE(FileExists(pending));
  EXPECT_EQ(programsToStart(), 0);
  const std::vector<std::string> mails = server.mails(2);
  ASSERT_EQ(mails.size(), 2u);
  // Ann and Zoe each get a mail of their own. Zoe's name may be in neither, not even in the one
  // sent to her.
  for (const std::string& mail : mails) {
    EXPECT_THAT(mail, testing::HasSubstr("My new Quorvanta email address"));
    EXPECT_THAT(mail, testing::Not(testing::HasSubstr("Zoe")));
  }
}

TEST_F(Notifier, WhoCanNotGetTheLetterNowGetsItLater) {
  ChoosyServer server;
  prepare(server.port());
  answer(IDD_NOTIFY, [&](HWND dialog) {
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "None");
    for (const char* address : {"busy@example.org", "gone@example.org"}) {
      answer(IDD_ADD_ADDRESS, [&](HWND adder) {
        SetDlgItemText(adder, IDC_ADDRESS, address);
        SendMessage(adder, WM_COMMAND, IDOK, 0);
      });
      SendMessage(dialog, WM_COMMAND, IDC_ADD, 0);
    }
    // Together with "gone" this makes 31 refused people. The box names 20 and sums up the other
    // 11.
    for (int i = 0; i < 30; ++i) CRefusedPeople::Add({"Ann", "ann@elsewhere.example"});
    answerBox("will be sent the next time");
    answerBox("and 11 more.");  // or it wouldn't fit on the screen
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
  });
  app_.InitInstance();
  CComposeMail mail;
  ASSERT_TRUE(mail.FileMail(pending, TRUE));
  // Of all the people only the one who was refused for the moment stays in the letter.
  ASSERT_EQ(mail.GetAddressesBCCSize(), 1);
  EXPECT_STREQ(mail.GetAddressesBCC()[0].GetEmailAddress(), "busy@example.org");
  EXPECT_EQ(programsToStart(), 1);
  const int before = server.mails();
  server.isBusy = false;
  app_.InitInstance();
  // Exactly one more mail: those who got theirs the first time must not get it twice.
  EXPECT_EQ(server.mails(), before + 1);
  EXPECT_FALSE(FileExists(pending));
  EXPECT_EQ(programsToStart(), 0);
}

TEST_F(Notifier, AServerThatTakesNobodyIsCalledOnceForEach) {
  const ChoosyServer server;
  prepare(server.port());
  CAddressList people;
  CAddressEntry gone("Gone", "gone@example.org");
  constexpr int count = 50;
  for (int i = 0; i < count; ++i) people.Add(gone);
  // Overwrites the list from prepare, so all 50 entries are refused. The box again names 20, which
  // leaves 30.
  gone.FileAddresses("C:\\Quorvanta\\NOTIFY.AB", people, FALSE);
  answer(IDD_NOTIFY, [&](HWND dialog) {
    SetDlgItemText(dialog, IDC_OLD_ADDRESS, "None");
    answerBox("and 30 more.");
    SendMessage(dialog, WM_COMMAND, IDC_SEND, 0);
  });
  app_.InitInstance();
  // One call for each person makes 50, with room for fewer than 20 others. Trying everybody twice
  // would make 100.
  EXPECT_LT(server.calls(), count + 20);
}

TEST_F(Notifier, ADamagedLetterDoesNotStayInTheWay) {
  prepare(1);
  // Neither content can be read as a letter. The start must delete the file and ask for no other
  // start, or each later one would meet the same file again.
  for (const char* const damaged : {"\x05", "\xFF\xFF\xFF\xFF\xFF\x7F"}) {
    RewriteFile(pending, damaged);
    app_.InitInstance();
    EXPECT_FALSE(FileExists(pending));
    EXPECT_EQ(programsToStart(), 0);
  }
}

}  // namespace
