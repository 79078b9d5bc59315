// People whose way through the wizard isn't a straight one.
#include "tests/suite/enrollwiz/wizard.h"

using namespace enrollwiz_test;

namespace {

using Trouble = WizardTest;

// The order reaches the server but its answer doesn't reach the wizard. The repeated order must be
// recognized as the same one, or the member would pay twice.
TEST_F(Trouble, OrdersOnceThoughTheAnswerIsLost) {
  // This server takes the place of the fixture's own. It must live until runWizard() has returned,
  // since every call of the wizard goes to it.
  const RegistrationServer server({"--fault", "cut@ORDER:0"});
  CallServer(server);
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    enterAll(window, "joel");
    // The dialog appears inside the Turn() below, so its steps have to be ready before.
    work(dialErrorDialog, [](const Window& error) {
      error.check("dial-error");
      // Enter alone is then enough to try again.
      EXPECT_TRUE(error.hasFocus(IDRETRY));
      error.press(IDRETRY);
    });
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    EXPECT_TRUE(window.hasFocus(ID_WIZNEXT)) << GetDlgCtrlID(GetFocus());
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "joel@quorvanta.example");
  EXPECT_EQ(CountAtServer("12 Peach Street"), 1);
  // The card and the password are needed for the second try, but neither may be left in readable
  // form.
  EXPECT_FALSE(isAnywhere("4000000000009995"));
  EXPECT_FALSE(isAnywhere("peach12"));
}

TEST_F(Trouble, OrdersOnceThoughTheDiskIsFull) {
  constexpr char profiles[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
  skipLocation();
  work(wizardDialog, [&](const Window& window) {
    enterAll(window, "joel");
    answerBox("Make sure that the disk isn't full");
    {
      // The disk is full only within these braces; when the object goes, there is room again for
      // the steps that follow.
      const FullDisk full(0);
      Turn(window);
    }
    // The wizard has to find out that it lacks room before it calls, because an order whose answer
    // can't be kept might be sent again.
    EXPECT_FALSE(IsAtServer("12 Peach Street")) << "it has no room for the answer";
    // Here it fills up while the server is called.
    platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, profiles, true);
    answerBox("Make sure that the disk isn't full");
    Turn(window);
    platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, profiles, false);
    // The same order goes on once the profiles can be written, and the count of 1 below shows that
    // no second one was made.
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "joel@quorvanta.example");
  EXPECT_EQ(CountAtServer("12 Peach Street"), 1);
}

TEST_F(Trouble, ShowsWhatTheServerRefusesAndSendsTheCorrection) {
  // The text begins with 23 characters and grows by 40 at a time, so it ends at 423 after ten
  // rounds: long enough to show whether the dialog makes room for it.
  std::string longText = "Atlanta lies elsewhere.";
  while (longText.size() < 400) longText += " The provider has a lot to say about it.";
  // The faults are used up one after another: the first three orders are refused with 11, 12 and
  // 13, and the fourth gets the real answer.
  const RegistrationServer server({"--fault", "answer@ORDER:ERROR=11=" + longText, "--fault",
                                   "answer@ORDER:ERROR=12=", "--fault", "answer@ORDER:ERROR=13="});
  CallServer(server);
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    enterAll(window, "joel");
    // The three message handlers serve dialogs of the same kind, so they are used in the order in
    // which they are set up here.
    work(serverMessageDialog, [](const Window& message) {
      savePicture(message, "refused-city");
      constexpr bool isMeasured = true;
      EXPECT_THAT(layoutFaults(message, isMeasured), IsEmpty());
      EXPECT_EQ(message.text(correction3), "30303");
      // Four digits are too few for a ZIP code. The dialog must refuse them itself, stay open and
      // lead back to the field.
      message.type(correction3, "3030");
      answerBox("");
      message.press(IDOK);
      EXPECT_TRUE(message.hasFocus(correction3));
      message.type(correction3, "30305");
      message.press(IDOK);
    });
    work(serverMessageDialog, [](const Window& message) {
      message.check("refused-referral");
      // OK without a change is allowed and sends the order once more.
      message.press(IDOK);
    });
    work(serverMessageDialog, [](const Window& message) {
      message.check("refused-phones");
      message.press(IDOK);
    });
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), 0);
  // The correction has to reach the server, not only the field: 30303 was typed first.
  EXPECT_TRUE(IsAtServer("30305"));
  EXPECT_TRUE(IsAtServer("4045550100"));
}

// The first card and three corrections make four refusals. The first three bring the dialog, the
// fourth brings the box that ends the attempts.
TEST_F(Trouble, GivesUpAfterFourRefusedCards) {
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    enterAll(window, "joel", "4000000000000002");
    // The handler copies the loop's variable, for the dialogs appear only after the loop has
    // ended.
    for (int time = 0; time < 3; ++time)
      work(serverMessageDialog, [=](const Window& message) {
        message.check("refused-card");
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), correction1) << time;
        message.type(correction1, "4000000000000127");
        message.press(IDOK);
      });
    answerBox("You have exceeded the maximum number of attempts allowed.");
    Turn(window);
    // The wizard stays on the page before the order, so that the person can go back and take
    // another card.
    EXPECT_TRUE(window.visible(referral));
    Turn(window, ID_WIZBACK);
    EXPECT_EQ(window.text(cardNumber), "4000000000000127") << "as it was corrected";
    // The corrected number may live in the window's field, but nowhere in readable form.
    EXPECT_FALSE(isAnywhere("4000000000000127"));
    answerBox("You have not finished creating the account.");
    window.end(IDCANCEL);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), S_FALSE);
  EXPECT_STREQ(CProfile::GetDefault(), account);
  EXPECT_FALSE(isProfile("joel@quorvanta.example"));
  EXPECT_FALSE(IsAtServer("joel"));
}

TEST_F(Trouble, StaysWhereItWasWhenTheCallIsCancelled) {
  // The server receives the request but doesn't answer, so the call stays open until it is
  // cancelled.
  const RegistrationServer server({"--fault", "silence@AUTHORIZE"});
  CallServer(server);
  skipLocation();
  work(wizardDialog, [&](const Window& window) {
    enterAll(window, "joel");
    work(IDD_CONNECTION, [&](const Window& call) {
      // Without this wait the cancel could come while the line is still being dialed, and another
      // stage of the call would be tried.
      dialtest::waitFor([&] { return server.session(1).find("AUTHORIZE") != std::string::npos; });
      call.check("call");
      call.press(IDC_CONNECTION_CANCEL);
    });
    answerBox("Are you sure you want to cancel the registration process?");
    Turn(window);
    EXPECT_TRUE(window.visible(referral));
    // The first wizard is still open here; a second one must give up at once and leave it alone.
    EXPECT_EQ(runWizard(wizardNewAccount), S_FALSE) << "there is one already";
    // The next try works.
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewAccount), 0);
  // The cancelled try must have ordered nothing, so the only order is that of the second try.
  EXPECT_EQ(CountAtServer("12 Peach Street"), 1);
}

TEST_F(Trouble, AddsAMailboxOnceThoughTheAnswerIsLost) {
  const RegistrationServer server({"--fault", "cut@ORDER:0"});
  CallServer(server);
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    answerBox("All fields are required.");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(userName));
    window.type(userName, "ann");
    window.type(currentPassword, "p:a%ss|w@rd/1=2");
    // This name is for the layout only and gives way to "zoe" before the page is turned.
    window.type(mailboxName, longestName);
    window.check("mailbox");
    window.type(mailboxName, "zoe");
    window.type(password, "zoe1234");
    Turn(window);
    window.check("mailbox-member");
    enterMember(window);
    Turn(window);
    EXPECT_TRUE(window.visible(products));
    // The one retry is the whole way out of the lost answer; after it the same Turn() must lead to
    // the summary.
    work(dialErrorDialog, [](const Window& error) { error.press(IDRETRY); });
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardNewMailbox), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "zoe@quorvanta.example");
  const CProfile mailbox("zoe@quorvanta.example");
  EXPECT_STREQ(mailbox.GetSTR(CProfile::PrimEmailID), "zoe");
  EXPECT_STREQ(mailbox.GetSTR(CProfile::PW2, TRUE), "zoe1234");
  // The mailbox becomes a profile of its own with its own name, and the account that pays for it
  // keeps "ann".
  EXPECT_STREQ(CProfile(account).GetSTR(CProfile::PrimEmailID), "ann");
  EXPECT_EQ(CountAtServer("\"zoe\""), 1);
}

TEST_F(Trouble, ChangesANameThoughTheAnswerIsLost) {
  // When the answer is cut off, the server may know the account by its new name already, so the
  // retry must not fail because the old name and password no longer fit.
  const RegistrationServer server({"--fault", "cut@UPDATE:0"});
  CallServer(server);
  CProfile(account).SerializeEx(0);
  work(wizardDialog, [](const Window& window) {
    window.type(currentPassword, "p:a%ss|w@rd/1=2");
    // The fields for the name and password are for those who want to change them, so the change is
    // chosen before anything is typed.
    window.press(changeAccess);
    window.type(newUserName, "anna");
    window.type(password, "peach12");
    window.check("change-mailbox");
    Turn(window);
    Turn(window);
    work(dialErrorDialog, [](const Window& error) { error.press(IDRETRY); });
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardChangeMailbox), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "anna@quorvanta.example");
  // The profile has to follow the server: with the old password stored, the renamed account
  // couldn't log in.
  EXPECT_STREQ(CProfile("anna@quorvanta.example").GetSTR(CProfile::PW2, TRUE), "peach12");
  EXPECT_TRUE(IsAtServer("\"anna\""));
}

TEST_F(Trouble, TellsWhyAnAccountIsntOpened) {
  CProfile joe;
  joe.SetName("joe@quorvanta.example");
  joe.SetSTR(CProfile::PrimEmailID, "joe");
  joe.SetSTR(CProfile::Domain, "quorvanta.example");
  // Dirty marks the account as not confirmed by the server; the retrieval at the end has to clear
  // it.
  joe.SetBOOL(CProfile::Dirty, TRUE);
  joe.Save();
  skipLocation();
  work(wizardDialog, [](const Window& window) {
    EXPECT_EQ(window.text(userName), "joe");
    window.type(userName, "blocked");
    window.type(password, "secret");
    // A blocked account can't be helped by a correction, so a box is enough and the page stays.
    // The wrong password below brings a dialog in which it can be typed anew.
    answerBox("This account is blocked.");
    Turn(window);
    EXPECT_TRUE(window.visible(userName));
    window.type(userName, "joe");
    window.type(password, "wrong");
    work(serverMessageDialog, [](const Window& message) {
      message.check("refused-login");
      // "wrong" has five letters and appears as five stars, so the refused password isn't shown in
      // the message.
      EXPECT_EQ(message.text(812), "*****");
      message.type(correction2, "secret");
      message.press(IDOK);
    });
    Turn(window);
    EXPECT_TRUE(window.visible(summary));
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardRetrieve, "joe@quorvanta.example"), 0);
  EXPECT_FALSE(CProfile("joe@quorvanta.example").GetBOOL(CProfile::Dirty));
}

TEST_F(Trouble, GoesOnAfterARestartButStartsAfreshAfterACrash) {
  for (const bool endedWell : {true, false}) {
    // Each round needs a new archive, because the cancel at the end of the round before deleted
    // it.
    CProfile(account).SerializeEx(0);
    markDone({"$18"}, endedWell);
    work(wizardDialog, [=](const Window& window) {
      // After an orderly end the wizard goes on at the member page; after a crash it starts with
      // the mailbox again.
      EXPECT_EQ(window.visible(firstName), endedWell);
      EXPECT_EQ(window.visible(mailboxName), !endedWell);
      // FileExists() gives a number, and the comparison with 0 makes it a bool that can be set
      // against endedWell.
      EXPECT_EQ(FileExists(CProfile::GetStdArchiveName()) != 0, endedWell);
      answerBox("You have not finished creating the mailbox.");
      window.end(IDCANCEL);
    });
    EXPECT_EQ(runWizard(wizardNewMailbox), S_FALSE);
    // Who gives up has nothing to resume, so the archive goes in both cases.
    EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
  }
}

TEST_F(Trouble, AnInstallationBeginsWithItsAgreement) {
  std::string agreement;
  // The agreement gets 59 numbered lines.
  for (int line = 1; line < 60; ++line)
    agreement += std::to_string(line) + ". The subscriber pays each month.\r\n";
  SetDisableMedia(TRUE);  // the welcome is read then
  RewriteFile("C:\\License.txt", CString(agreement));
  RewriteFile("C:\\Welcome.txt", "Welcome to Quorvanta 5.0!\r\n\r\nThis wizard installs it.");
  work(wizardDialog, [](const Window& window) {
    window.check("welcome");
    EXPECT_TRUE(window.visible(welcomeText));
    Turn(window);
    window.check("license");
    EXPECT_TRUE(window.visible(licenseText));
    Turn(window);
    window.check("install-type");
    EXPECT_TRUE(window.visible(destination));
    // The root of the drive is no destination: it is refused and the focus stays in the field.
    window.type(destination, "C:\\");
    answerBox("You have entered an invalid destination directory.");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(destination));
    // No box is prepared here, so Back must work although the field still holds the refused
    // folder. A destination is tested only on the way forward.
    Turn(window, ID_WIZBACK);
    EXPECT_TRUE(window.visible(licenseText));
    Turn(window);
    window.type(destination, "C:\\Quorvanta");
    Turn(window);
    window.check("first-menu");
    // Choosing a new member opens the location wizard, so its cancel must be ready before the
    // choice is made.
    work(IDD_LOCATION_WIZARD, [](const Window& location) { location.end(IDCANCEL); });
    Choose(window, newMember);
    EXPECT_TRUE(window.visible(newMember)) << "who cancels there chooses anew";
    answerBox("", 1);
    window.end(IDCANCEL);
  });
  EXPECT_EQ(runWizard(wizardFirstInstallation), S_FALSE);
}

}  // namespace
