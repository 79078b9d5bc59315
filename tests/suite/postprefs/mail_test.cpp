#include "suite/postprefs/mail.h"

#include "tests/suite/prefskit/stand_in_program.h"

namespace {

constexpr char profile[] = "ann@isp.example";
constexpr char mailKey[] =
    "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\ann@isp.example\\Mail";

// Accounts lie in numbered subkeys of the mail key, counted from 0: keyOf(1) ends in
// "\Mail\Server1".
CString keyOf(int server) {
  CString key;
  key.Format("%s\\Server%d", mailKey, server);
  return key;
}

// The two ports differ on purpose: 0 stands for none and must turn into the default, while 1110
// must be taken as it is.
void makeProfile() {
  CProfile ann;
  ann.SetSTR(CProfile::FName, "Ann", TRUE);
  ann.SetSTR(CProfile::LName, "Lee", TRUE);
  ann.SetSTR(CProfile::EmailAddress, profile);
  ann.SetSTR(CProfile::OutServer, "smtp.isp.example");
  ann.SetDWORD(CProfile::OutServerPort, 0);
  ann.SetDWORD(CProfile::InServerPort, 1110);
  ASSERT_EQ(ann.Save(profile), 0);
}

CMailServer account(const char* name, const char* password) {
  CMailServer server;
  server.SetAccountName(name);
  server.SetAccountPassword(password);
  server.SetEmailAddress(CString(name) + "@club.example");
  return server;
}

TEST(MailSettings, OfANewProfileFollowFromItsAccount) {
  makeProfile();
  CMail mail;
  // Load returns 1 when the profile has no mail settings yet, but still fills the object from the
  // profile. Once they have been saved it returns 0.
  EXPECT_EQ(mail.Load(profile), 1);
  EXPECT_STREQ(mail.GetSendName(), "Ann Lee");
  // The 36 letters are the two full lines with their line ends, 13 and 21, and the first two
  // dashes of the third line. What follows there is left open.
  EXPECT_STREQ(mail.GetSignature().Left(36), "--- Ann Lee\r\n--- ann@isp.example\r\n--");
  EXPECT_STREQ(mail.GetOutServer(), "smtp.isp.example");
  EXPECT_EQ(mail.GetOutServerPort(), 25u);
  EXPECT_EQ(mail.GetInServerPort(), 1110u);
}

TEST(MailSettings, ComeBackAsTheyWereSaved) {
  makeProfile();
  CMail mail;
  mail.Load(profile);
  // 7 is no client of the list, and such a number counts as the suite's own client.
  mail.SetClient(7);
  EXPECT_TRUE(mail.IsQuorvantaClientUsed());
  mail.SetCheckMinutes(5);
  mail.SetDontWarnAttachments(TRUE);
  // Neither this empty name nor the size below is fit for use. After loading they are "Courier
  // New" and 100, so the size is limited and not rejected.
  mail.SetReadPlaintextFontName("");
  mail.SetReadPlaintextFontSize(240);
  mail.SetOutServerPort(587);
  for (const char* const name : {"a", "b", "c", "d"}) mail.AddServer(account(name, "secret"));
  ASSERT_EQ(mail.Save(), 0);
  // Of a, b, c and d this takes out b and c. The second Save has to number the rest anew, so that
  // d moves to Server1, and to delete the keys Server2 and Server3 of the first Save.
  mail.GetServers().RemoveAt(1, 2);
  ASSERT_EQ(mail.Save(), 0);

  CMail loaded;
  ASSERT_EQ(loaded.Load(profile), 0);
  EXPECT_EQ(loaded.GetCheckMinutes(), 5u);
  EXPECT_TRUE(loaded.GetDontWarnAttachments());
  EXPECT_STREQ(loaded.GetReadPlaintextFontName(), "Courier New");
  EXPECT_EQ(loaded.GetReadPlaintextFontSize(), 100u);
  EXPECT_EQ(loaded.GetOutServerPort(), 587u);
  ASSERT_EQ(loaded.GetServers().GetSize(), 2);
  EXPECT_STREQ(loaded.GetServers()[1].GetEmailAddress(), "d@club.example");
  EXPECT_STREQ(loaded.GetServers()[1].GetAccountPassword(), "secret");
  CRegistry registry;
  EXPECT_TRUE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(1)));
  EXPECT_FALSE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(2)));
}

TEST(MailSettings, KeepWhatAnotherProgramHasSavedMeanwhile) {
  makeProfile();
  CMail one, other;
  one.Load(profile);
  one.SetCheckMinutes(20);
  ASSERT_EQ(one.Save(), 0);
  // This object is loaded before the signature and the account are saved, so it holds old values
  // for both. Its Save may write only what it has changed itself; writing everything would wipe
  // them out.
  other.Load(profile);
  one.SetSignature("from the settings");
  one.AddServer(account("a", "secret"));
  ASSERT_EQ(one.Save(), 0);
  other.SetDontWarnConfirmJunk(TRUE);
  other.SetCheckMinutes(7);
  ASSERT_EQ(other.Save(), 0);
  // The first object in turn knows nothing of the junk setting that the other has saved. It must
  // leave that alone and still win with 9 over 7, because it changed the minutes last.
  one.SetCheckMinutes(9);
  ASSERT_EQ(one.Save(), 0);

  CMail stored;
  stored.Load(profile);
  EXPECT_EQ(stored.GetSignature().Find("from the settings"), 0);
  EXPECT_EQ(stored.GetServers().GetSize(), 1);
  EXPECT_TRUE(stored.GetDontWarnConfirmJunk());
  EXPECT_EQ(stored.GetCheckMinutes(), 9u) << "of two changes of one value the last one counts";
}

TEST(MailSettings, OfEarlierVersionsAreTakenOver) {
  makeProfile();
  // Earlier settings keep the client as a number; 2 has to come out as "* Other Mail Client".
  basekit::writeValue(HKEY_LOCAL_MACHINE, mailKey, "Client", 2);
  for (const char* const name : {"In", "Name", "Address"})
    basekit::writeValue(HKEY_LOCAL_MACHINE, keyOf(0), name, CString(name));
  basekit::writeValue(HKEY_LOCAL_MACHINE, keyOf(0), "LeaveOnServer", 1);
  basekit::writeValue(HKEY_LOCAL_MACHINE, keyOf(0), "PW", CString("c2VjcmV0"));
  // This account has a server but neither name nor address, so it is skipped and one account
  // remains.
  basekit::writeValue(HKEY_LOCAL_MACHINE, keyOf(1), "In", CString("half an account"));

  CMail mail;
  ASSERT_EQ(mail.Load(profile), 0);
  EXPECT_STREQ(mail.GetClient(), "* Other Mail Client");
  ASSERT_EQ(mail.GetServers().GetSize(), 1);
  EXPECT_STREQ(mail.GetServers()[0].GetAccountPassword(), "secret");
  // No port was stored for this account, so it gets the usual one of SMTP.
  EXPECT_EQ(mail.GetServers()[0].GetSMTPPortNumber(), 25u);

  ASSERT_EQ(mail.Save(), 0);
  // 99 is the default for a missing value: Save has removed the earlier number.
  EXPECT_EQ(basekit::readNumber(mailKey, "Client", 99), 99u);
  const CString stored = basekit::readText(HKEY_LOCAL_MACHINE, keyOf(0), "PW");
  EXPECT_FALSE(stored.IsEmpty());
  // Find gives -1 when nothing is found. Neither the password itself nor its earlier form may
  // remain in the registry, while loading again must still yield it.
  EXPECT_LT(stored.Find("secret"), 0);
  EXPECT_LT(stored.Find("c2VjcmV0"), 0);
  CMail again;
  again.Load(profile);
  EXPECT_STREQ(again.GetServers()[0].GetAccountPassword(), "secret");
}

TEST(MailSettings, WithoutAProfileAreNeitherSavedNorDeleted) {
  makeProfile();
  CMail mail;
  // An empty profile name gives 1 here and leaves the object without a profile. Each later call
  // then has to refuse with 1 instead of working on a key that belongs to no one, and ann's
  // profile must survive the Delete.
  EXPECT_EQ(mail.Load(""), 1);
  EXPECT_EQ(mail.Save(), 1);
  EXPECT_EQ(mail.SaveMailClient(), 1);
  EXPECT_EQ(mail.Delete(), 1);
  EXPECT_EQ(CProfile().Load(profile), 0);
}

TEST(Signature, EndsItsLastLine) {
  CMail mail;
  // A line end is added only where there is none. A bare "\n" is enough and isn't changed to
  // "\r\n", and an empty signature stays empty.
  for (const auto& [text, kept] : std::vector<std::pair<const char*, const char*>>{
           {"", ""}, {"Ann", "Ann\r\n"}, {"Ann\r\n", "Ann\r\n"}, {"Ann\n", "Ann\n"}}) {
    mail.SetSignature(text);
    EXPECT_STREQ(mail.GetSignature(), kept);
  }
}

// --- The chosen client ---

constexpr char mailtoClass[] = "SOFTWARE\\Classes\\mailto\\shell\\open\\command";
constexpr char versionKey[] = "SOFTWARE\\Quorvanta Network\\5.0";

CString mailtoCommand() { return basekit::readText(HKEY_LOCAL_MACHINE, mailtoClass, ""); }

TEST(MailClient, IsStartedWithOneAddressWhateverIsInIt) {
  makeProfile();
  installStandIn("NETSCAPE.EXE");
  installStandIn("MSIMN.EXE");
  const CString other = installStandIn("other mail.exe");
  CMail mail;
  mail.Load(profile);
  // A quotation mark could end the argument early, the text after it looks like a switch, and
  // %HOME% could be expanded. The program must get all this as one argument, with the mark written
  // as %22.
  constexpr char hostile[] = "mailto:a@b.c?subject=x\" -evil %HOME%";
  struct Case {
    const char* client;
    const char* argument;
    // Each argument as the program received it, in angle brackets, so that a split argument shows
    // up as two pairs.
    const char* started;
  };
  for (const Case& each : {
           Case{"Netscape", "/o:mailbox", "<-mail>"},
           Case{"Netscape", "", "<-mail>"},
           Case{"Netscape", "C:\\My Programs\\other mail.exe", "<-mail>"},
           Case{"Netscape", hostile, "<-h><mailto:a@b.c?subject=x%22 -evil %HOME%>"},
           Case{"Outlook Express", "/o:mailbox", ""},
           Case{"* Other Mail Client", "", ""},
       }) {
    mail.SetClient(each.client);
    // The path is set in each round, but it counts only for "* Other Mail Client".
    mail.SetOtherClientPath(other);
    mail.MakeDefaultClient();
    EXPECT_TRUE(mail.LaunchDefaultMail(each.argument)) << each.client << " " << each.argument;
    EXPECT_EQ(takeStartArguments(), each.started) << each.client << " " << each.argument;
  }
  // The last round left the other client chosen, so the launch now looks for this file and has to
  // report that it can't be started.
  mail.SetOtherClientPath("C:\\none.exe");
  EXPECT_FALSE(mail.LaunchDefaultMail(""));
}

TEST(MailClient, BecomesTheOneOfTheSystem) {
  makeProfile();
  installStandIn("MSIMN.EXE");
  CMail mail;
  mail.Load(profile);
  mail.SetClient("Outlook Express");
  EXPECT_EQ(mail.ApplySettings(), 0);
  // The path is in quotation marks because of the space in "My Programs"; the shell puts the
  // address in place of %1.
  EXPECT_STREQ(mailtoCommand(), "\"C:\\My Programs\\MSIMN.EXE\" /mailurl:%1");
  EXPECT_STREQ(CMail::GetDefClient(), "Outlook Express");
  // An unknown name is no error for ApplySettings, but it must not replace the system's client
  // either.
  mail.SetClient("Another");
  EXPECT_EQ(mail.ApplySettings(), 0);
  EXPECT_STREQ(CMail::GetDefClient(), "Outlook Express");
}

TEST(MailClient, ThatSomebodyElseHasChosenIsNobodysDefault) {
  makeProfile();
  installStandIn("MSIMN.EXE");
  CMail mail;
  mail.Load(profile);
  mail.SetClient("Outlook Express");
  EXPECT_EQ(mail.ApplySettings(), 0);
  CMail others;
  // This object has loaded no profile. Its default is the suite's client, even though the system's
  // is now Outlook Express.
  others.RestoreDefaults();
  EXPECT_STREQ(others.GetClient(), "Quorvanta MailBox");
}

TEST(MailClient, OfTheSuiteNeedsItsProgramAndANewerSystem) {
  makeProfile();
  const CString program = installStandIn("BROWSER.EXE");
  constexpr char explorerKey[] = "SOFTWARE\\Microsoft\\Internet Explorer";
  basekit::writeValue(HKEY_LOCAL_MACHINE, versionKey, "MailClient", program + " /o:mailbox");
  // The program is installed and registered, so the system's version alone makes the difference:
  // with 4.72 there is no client and no launch, with 5.50 both work.
  basekit::writeValue(HKEY_LOCAL_MACHINE, explorerKey, "Version", CString("4.72"));
  CMail mail;
  mail.Load(profile);
  mail.SetClient(0);
  EXPECT_STREQ(GetQuorvantaMailClient(TRUE), "");
  EXPECT_FALSE(mail.LaunchDefaultMail("/o:mailbox"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, explorerKey, "Version", CString("5.50"));
  // TRUE gives the command with its arguments, FALSE the path of the program alone.
  EXPECT_STREQ(GetQuorvantaMailClient(TRUE), program + " /o:mailbox");
  EXPECT_STREQ(GetQuorvantaMailClient(FALSE), program);
  EXPECT_TRUE(mail.LaunchDefaultMail("/o:mailbox"));
  EXPECT_EQ(takeStartArguments(), "</F></o:mailbox>");
  EXPECT_TRUE(mail.LaunchDefaultMail("mailto:a@b.c?body=two words"));
  // The space in the address must not split it: it arrives as one argument behind the switch.
  EXPECT_EQ(takeStartArguments(), "</F><mailto:a@b.c?body=two words>");
}

}  // namespace
