// People who become members, and members who come to another computer.
#include "tests/suite/enrollwiz/wizard.h"
#include "tests/support/abroad.h"

using namespace enrollwiz_test;

namespace {

using SignUp = WizardTest;

// Profiles are stored under the full address, so this is both the address that "joel" gets at the
// provider's domain and the name under which the tests look for the new account.
constexpr char joel[] = "joel@quorvanta.example";

// The steps are handed to work() before runWizard() starts, because runWizard() returns only when
// the wizard has ended. What is checked after it is what the wizard left behind: the profile, the
// server's records and the files.
TEST_F(SignUp, MakesAMemberWithAllThatWasTyped) {
  answerLocationWizard();
  work(wizardDialog, [](const Window& window) {
    window.check("menu");
    Choose(window, newMember);
    window.check("member");
    // An answer has to be prepared before the step that raises the box, since Turn() can't go on
    // while a box waits for someone.
    answerBox("Your first name is missing");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(firstName));
    EXPECT_EQ(window.text(state), "GA") << "where the numbers of the location are";
    enterMember(window);
    // Not every accented letter is refused: the "Müller" that enterMember() types passes, while
    // "Ł" has to be reported by name and the focus led to its field.
    window.type(city, "Łódź");
    answerBox("The letter \"Ł\" can't be registered");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(city));
    window.type(city, "Atlanta");
    Turn(window);
    // The longest name is there only for the check of the layout; it is replaced before the page
    // is turned.
    window.type(userName, longestName);
    window.check("access");
    window.type(userName, "ann");
    // This has 10 characters where 8 are the most. It must be refused as a whole, for a password
    // cut to 8 would be one the person doesn't know.
    window.type(password, "Summer2027");
    answerBox("6 to 8 characters");
    Turn(window);
    EXPECT_EQ(window.text(password), "Summer2027") << "nothing is cut off unseen";
    window.type(password, "peach12");
    EXPECT_EQ(window.text(emailPreview), "Your email address will be: ann@quorvanta.example");
    Turn(window);
    window.check("products");
    EXPECT_GT(window.rows(products), 1);
    EXPECT_EQ(window.row(products, 0, 1), "$19.95") << "the provider's dollars, in every country";
    Turn(window);
    window.check("payment");
    EXPECT_TRUE(window.hasFocus(cardNumber)) << "what is typed at once is lost";
    window.type(cardNumber, "4000000000009995");
    window.type(cardExpiry, "12/2037");
    // The 1 declines the question; without it the box is agreed to, as in the second try below.
    answerBox("Do you authorize these payments?", 1);
    Turn(window);
    EXPECT_TRUE(window.visible(cardNumber)) << "who doesn't authorize it stays";
    answerBox("Do you authorize these payments?");
    Turn(window);
    window.check("referral");
    // Somebody has that name already.
    work(serverMessageDialog, [](const Window& message) {
      message.check("name-taken");
      EXPECT_EQ(message.text(correctedName), "ann");
      // The correction is made in the message itself, without a way back to the access page, and
      // the account must then bear the corrected name throughout.
      message.type(correctedName, "joel");
      message.press(IDOK);
    });
    Turn(window);
    window.check("summary");
    EXPECT_EQ(window.text(ID_WIZNEXT), "&Finish");
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardAddProfile), 0);
  EXPECT_STREQ(CProfile::GetDefault(), joel);
  const CProfile profile(joel);
  EXPECT_STREQ(profile.GetSTR(CProfile::LName, TRUE), "Müller");
  EXPECT_STREQ(profile.GetSTR(CProfile::PW1, TRUE), "peach12");
  // Dirty would still be set if the server hadn't confirmed the account, as it is after a sign-up
  // with dialing bypassed.
  EXPECT_FALSE(profile.GetBOOL(CProfile::Dirty));
  EXPECT_FALSE(profile.GetSTR(CProfile::Connectoid).IsEmpty());
  EXPECT_TRUE(IsAtServer("12 Peach Street"));
  // With its quotes this finds only the whole value; without them the address would match too.
  EXPECT_TRUE(IsAtServer("\"joel\""));
  // The archive is what an interrupted sign-up is resumed from, so none may remain after a
  // finished one.
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

TEST_F(SignUp, OrdersAsManyAsWereTyped) {
  // There may be mailboxes at the server already, so only the difference counts.
  const int before = CountAtServer("\"MAILBOX\"");
  answerLocationWizard();
  work(wizardDialog, [](const Window& window) {
    constexpr int mailbox = 3, quantity = 6;
    Choose(window, newMember);
    enterMember(window);
    Turn(window);
    window.type(userName, "joel");
    window.type(password, "peach12");
    Turn(window);
    const HWND list = window.control(products);
    EXPECT_FALSE(GetWindowLong(list, GWL_STYLE) & WS_HSCROLL) << "the last column is in sight";
    // The keys go to whatever has the focus, and selecting a row doesn't promise that the list has
    // it.
    SetFocus(list);
    window.select(products, mailbox);
    answerBox("You can order at most 5 of \"Additional mailbox\".");
    // 7 is over the limit of 5: the box tells so, the page stays, and the quantity becomes 5.
    Type(" 7\r");
    EXPECT_EQ(window.row(products, mailbox, quantity), "5");
    Type("  3");
    // Escape must end only the typing, so that the 3 is dropped and the 5 stays. If it reached the
    // dialog, it would count as Cancel.
    pressKey(VK_ESCAPE);
    pumpKeys();
    EXPECT_TRUE(window.hasFocus(products)) << "nobody is asked whether to cancel";
    EXPECT_EQ(window.row(products, mailbox, quantity), "5");
    Type("  3");
    savePicture(window, "quantity");
    // Enter takes the quantity and also turns to the payment, so Back leads to the products again,
    // where the 3 must have been kept.
    Type("\r");
    Turn(window, ID_WIZBACK);
    EXPECT_EQ(window.row(products, mailbox, quantity), "3");
    Turn(window);
    window.type(cardNumber, "4000 0000-0000 9995");  // as pasted
    window.type(cardExpiry, "12/2037");
    answerBox("Do you authorize these payments?");
    Turn(window);
    Turn(window);
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardAddProfile), 0);
  // Each mailbox is an entry of its own: if there were 2 before, there must be 5 now.
  EXPECT_EQ(CountAtServer("\"MAILBOX\"") - before, 3);
  // Nobody typed the kind of card; it has to be derived from the number, whose leading 4 stands
  // for Visa.
  EXPECT_THAT(server_.endedSession(2), HasSubstr("CREDITCARDNAME=Visa"));
}

int countLocations() {
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  return static_cast<int>(names.GetSize());
}

TEST_F(SignUp, ComesBackToEachPageWithWhatWasTyped) {
  // Both values are noted before the wizard runs, because it adds a location and the end of the
  // test must find the former state.
  const int locations = countLocations();
  const CString location = CLocation::GetDefault();
  answerLocationWizard();
  work(wizardDialog, [=](const Window& window) {
    Choose(window, newMember);
    enterMember(window);
    Turn(window);
    window.type(userName, "joel");
    // No password has been typed yet. Back must neither complain about that nor lose the name.
    Turn(window, ID_WIZBACK);
    EXPECT_EQ(window.text(city), "Atlanta");
    Turn(window);
    EXPECT_EQ(window.text(userName), "joel") << "though that page was left without Next";
    EXPECT_EQ(countLocations(), locations + 1);
    answerBox("You have not finished creating the account.", 1);
    // Declining the question keeps the wizard open with its contents; only the second cancel,
    // which is agreed to, ends it.
    window.end(IDCANCEL);
    EXPECT_EQ(window.text(userName), "joel");
    answerBox("You have not finished creating the account.");
    window.end(IDCANCEL);
  });
  EXPECT_EQ(runWizard(wizardAddProfile), S_FALSE);
  EXPECT_EQ(countLocations(), locations) << "the new one was for the new account only";
  EXPECT_STREQ(CLocation::GetDefault(), location);
  EXPECT_FALSE(isProfile(joel));
  EXPECT_STREQ(CProfile::GetDefault(), account);
}

TEST_F(SignUp, RetrievesAnAccountOntoThisComputer) {
  answerLocationWizard();
  work(wizardDialog, [](const Window& window) {
    Choose(window, currentMember);
    answerBox("Please enter a valid username, domain and password.");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(userName));
    window.check("retrieve");
    window.type(userName, "joe");
    window.type(password, "secret");
    // The first turn calls the server and leads to the summary, the second one finishes.
    Turn(window);
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardAddProfile), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "joe@quorvanta.example");
  EXPECT_FALSE(isAnywhere("secret")) << "passwords are kept enciphered only";
}

TEST_F(SignUp, ChangesAnAddressAndThePayment) {
  // This writes the account's data to the archive, from which the wizard takes what is to be
  // changed.
  CProfile(account).SerializeEx(0);
  work(wizardDialog, [](const Window& window) {
    answerBox("The password you entered does not match the username");
    Turn(window);
    // The password is full of signs such as "|" and "=", which separate fields in the server's
    // records, so it passes only if they are kept apart from real separators.
    window.type(currentPassword, "p:a%ss|w@rd/1=2");
    window.check("change-access");
    Turn(window);
    window.press(changePayment);
    window.type(cardNumber, "4000000000009995");
    // The card's number is typed first and then given up for the bank account. What stays behind
    // in the unused field must not be sent.
    window.press(checkDebit);
    window.check("change-payment");
    // Eight digits are one too few for a routing number; the nine below are taken.
    window.type(routingNumber, "12345678");
    answerBox("Invalid bank routing number.");
    Turn(window);
    window.type(routingNumber, "123456789");
    window.type(bankAccount, "987654321");
    answerBox("Do you authorize these payments?");
    Turn(window);
    window.check("change-member");
    window.press(changeMember);
    enterMember(window);
    Turn(window);
    Turn(window);
  });
  EXPECT_EQ(runWizard(wizardChangeAccount, account), 0);
  EXPECT_STREQ(CProfile(account).GetSTR(CProfile::Address, TRUE), "12 Peach Street");
  EXPECT_FALSE(isAnywhere("987654321")) << "the bank account's number";
  EXPECT_FALSE(IsAtServer("4000000000009995")) << "the card isn't to pay";
  EXPECT_TRUE(IsAtServer("12 Peach Street"));
}

TEST_F(SignUp, LeavesTheUsersTollPrefixesAsTheyWere) {
  const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\enrollwiz.dll");
  // The function is fetched by its number in the library, and decltype takes the type from its
  // declaration, so a changed signature can't go unnoticed here.
  const auto init = reinterpret_cast<decltype(&InitRegServerLocation)>(
      GetProcAddress(library, MAKEINTRESOURCE(2)));
  ASSERT_TRUE(init);
  // The location is loaded anew at each call, so that the list shows what was saved and not an
  // older copy.
  const auto prefixes = [] {
    std::vector<DWORD> list;
    const CLocation location("Atlanta");
    for (int i = 0; i < location.m_entry.m_arTollPrefixes.GetSize(); ++i)
      list.push_back(location.m_entry.m_arTollPrefixes[i]);
    return list;
  };
  // For 800 one 792 is added, even if the user has one: {792} becomes {792, 792}, and taking one
  // away leaves the user's own. For 213 nothing is added, so nothing may be taken away.
  for (const auto& [areaCode, own, during] :
       {std::tuple<const char*, std::vector<DWORD>, std::vector<DWORD>>{"800", {}, {792}},
        {"800", {792}, {792, 792}},
        {"213", {792}, {792}}}) {
    CLocation location("Atlanta");
    location.m_entry.m_dwCountryID = 1;
    location.m_entry.m_strAreaCode = areaCode;
    location.m_entry.m_arTollPrefixes.RemoveAll();
    for (const DWORD prefix : own) location.m_entry.m_arTollPrefixes.Add(prefix);
    location.Save();
    init(TRUE);
    // A second start must not add another prefix, just as the second end below must not remove one
    // that belongs to the user.
    init(TRUE);
    EXPECT_EQ(prefixes(), during) << areaCode;
    init(FALSE);
    EXPECT_EQ(prefixes(), own) << areaCode;
    init(FALSE);
    EXPECT_EQ(prefixes(), own) << areaCode;
  }
}

}  // namespace
