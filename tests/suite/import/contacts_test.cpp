// Address books of other programs on their way into a profile's own.
#include <sys/resource.h>

#include "tests/suite/import/converters.h"

namespace {

constexpr char netscape[] = "{FEA4827C-D615-46CA-9F13-6BA768A3E8CD}";
constexpr char windows[] = "{77269102-9702-11D1-91E0-00A024D1D4D6}";
constexpr char aol[] = "{EADDC260-4E7C-11D4-BBFC-00105AC69477}";
constexpr char own[] = "{A70B6F0B-3514-471B-8E8C-63F6CD588098}";

class ContactImport : public testing::Test {
 protected:
  ContactImport() {
    makeProfile();
    registerLibraries(
        {"itemstore.dll", "netscapecards.dll", "wabcards.dll", "owncards.dll", "aolcards.dll"});
  }
  static void writeNetscapeBook(const CString& ldif) {
    const CString key = "SOFTWARE\\Netscape\\Netscape Navigator";
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, "CurrentVersion", CString("4.75"));
    basekit::writeValue(HKEY_LOCAL_MACHINE, key + "\\Users\\jo", "DirRoot", CString("C:\\NS\\jo"));
    basekit::writeValue(HKEY_CURRENT_USER, key + "\\biff", "CurrentUser", CString("jo"));
    CreateDirectoryPath("C:\\NS\\jo");
    RewriteFile("C:\\NS\\jo\\book.ldif", ldif);
  }
  static void writeWindowsBook(const CString& cards) {
    const CString folder = basekit::readText(
        HKEY_CURRENT_USER, "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders",
        "AppData");
    CreateDirectoryPath(folder + "\\Microsoft\\Address Book");
    RewriteFile(folder + "\\Microsoft\\Address Book\\all.vcf", cards);
  }
  static CString path() { return GetProfileDir(profileName) + "\\mailbox\\addbook.dat"; }
  static std::vector<std::string> book() {
    CPersonList list(nullptr);
    EXPECT_TRUE(list.Open(path()));
    std::vector<std::string> persons;
    CPerson person;
    for (unsigned int id = 0; id <= list.GetMaxPersonID(); ++id)
      if (list.GetPerson(id, person))
        persons.push_back(std::string(person.GetDisplayName()) + " <" + person.GetAddress() + ">");
    list.Close();
    return persons;
  }
};

TEST_F(ContactImport, ReadsNetscapesPersons) {
  writeNetscapeBook(
      "dn: cn=Jo,mail=jo@x.org\r\ncn:: SsO2cmcgTcO8bGxlcg==\r\nsn: Müller\r\n"
      "givenName: Jörg\r\nfacsimiletelephonenumber: 77\r\nmail: jo@x.org\r\n"
      "mozillaSecondEmail: jo@ho\r\n me.org\r\n\r\ncn: Doe, Jane\r\nmail: jane@x.org\r\n"
      "telephoneNumber: 55\r\n\r\nmail: only@x.org");
  const CComPtr<IConverter> source = find(netscape);
  ASSERT_TRUE(source);
  const std::vector<std::string> persons = entriesOf(
      source, {addressDisplayName, addressFirstName, addressEMail, addressWorkPhone, addressFax});
  EXPECT_THAT(persons, testing::ElementsAre("Jörg Müller|Jörg|jo@x.org||77",
                                            "Jörg Müller|Jörg|jo@home.org||77",
                                            "Doe||jane@x.org|55|", "only@x.org||only@x.org||"));
}

TEST_F(ContactImport, ReadsTheWindowsAddressBook) {
  writeWindowsBook(
      "BEGIN:VCARD\r\nFN:Doe\\, Jane\r\nPHOTO;ENCODING=b:R0lG\r\n "
      "ODk=\r\nEMAIL;TYPE=HOME:jane@x.org\r\nitem1.EMAIL:doe@y.org\r\n"
      "TEL;HOME:12\r\nADR:;;Main St 1;Atlanta;GA;30303;USA\r\nEND:VCARD\r\n"
      "BEGIN:VCARD\nFN;ENCODING=QUOTED-PRINTABLE;CHARSET=UTF-8:Mary=\n Ann L=C3=\n=B6we\n"
      "EMAIL:mary@x.org\nEND:VCARD\nBEGIN:VCARD\nN:Lee;Ann\nEMAIL;QUOTED-PRINTABLE:ann@x.org=0D="
      "0ATo:\nEND:VCARD\n"
      "BEGIN:VCARD\nN;CHARSET=KOI8-R;ENCODING=QUOTED-PRINTABLE:=F0=C5;=E1=CE\nEMAIL:a@x.org\n"
      "END:VCARD\n"
      "BEGIN:VCARD\nFN:Broken");
  EXPECT_THAT(entriesOf(find(windows), {addressFirstName, addressLastName, addressEMail,
                                        addressHomePhone, addressCity}),
              testing::ElementsAre(" Jane|Doe|jane@x.org|12|Atlanta",
                                   " Jane|Doe|doe@y.org|12|Atlanta", "Mary Ann|Löwe|mary@x.org||",
                                   "Ann|Lee|ann@x.org  To:||", "Ан|Пе|a@x.org||"));
}

// Other programs of this computer export them there.
TEST_F(ContactImport, FindsCardsAmongTheDocuments) {
  CreateDirectoryPath("C:\\My Documents");
  RewriteFile("C:\\My Documents\\friends.vcf",
              "BEGIN:VCARD\nVERSION:3.0\nFN:Ann Lee\nEMAIL:ann@x.org\nEND:VCARD\n");
  EXPECT_THAT(entriesOf(find(windows), {addressDisplayName, addressEMail}),
              testing::ElementsAre("Ann Lee|ann@x.org"));
}

TEST_F(ContactImport, ReadsAolsPersons) {
  writeAolFile("version.inf", "[Application Information]\r\nVersion=5.0.123\r\n");
  EXPECT_FALSE(find(aol));
  writeAolFile("organize\\Jo1.ldif",
               "cn: Ann Lee\ngivenName: Ann\nsn: Lee\nmail: annlee\n\ncn: Bob\nmail: bob@x.org\n");
  EXPECT_FALSE(find(aol, converterDestination));
  const CComPtr<IConverter> source = find(aol);
  ASSERT_TRUE(source);
  EXPECT_THAT(entriesOf(source, {addressDisplayName, addressLastName, addressEMail}),
              testing::ElementsAre("Ann Lee|Lee|annlee@aol.com", "Bob ||bob@x.org"));
}

TEST_F(ContactImport, DamagedFilesGiveWhatCanBeRead) {
  const std::string ldif =
      "dn: cn=Jo\r\ncn:: SsO2cmcgTcO8bGxlcg==\r\nmail: jo@x.org\r\n me\r\n\r\n"
      "cn: Doe, Jane\r\nmail: jane@x.org\r\n";
  const std::string cards =
      "BEGIN:VCARD\r\nFN;ENCODING=QUOTED-PRINTABLE:L=C3=\r\n=B6we\r\nN:Lee;Ann\r\n"
      "item1.EMAIL:jo@x.org\r\nADR:;;Main St 1;Atlanta;GA\r\nEND:VCARD\r\n";
  std::mt19937 random(5);
  for (int i = 0; i < 100; ++i) {
    writeNetscapeBook(CString(damaged(ldif + ldif, random)));
    writeWindowsBook(CString(damaged(cards + cards, random)));
    for (const char* const program : {netscape, windows})
      if (const CComPtr<IConverter> source = find(program))
        copyAll(source, find(own, 3, profileName));
  }
}

TEST_F(ContactImport, TenThousandArriveOnce) {
  std::string cards;
  for (int i = 0; i < 10'000; ++i)
    cards += "BEGIN:VCARD\nFN:Person, <" + std::to_string(i) + ">\nEMAIL:p" + std::to_string(i) +
             "@x.org\nEND:VCARD\n";
  writeWindowsBook(CString(cards));
  for (int time = 0; time < 2; ++time) {
    copyAll(find(windows), find(own, 3, profileName));
    const std::vector<std::string> persons = book();
    ASSERT_EQ(persons.size(), 10'001u);
    EXPECT_EQ(persons.front(), "Quorvanta Support <support@quorvanta.example>");
    EXPECT_EQ(persons.back(), "Person 9999 <p9999@x.org>");
  }
}

// Each of the addresses is an entry, with all that the file says of the person.
TEST_F(ContactImport, APersonWithManyAddressesTakesLittleRoom) {
  constexpr std::size_t count = 50'000;
  const std::string much(200'000, 'x');
  std::string addresses;
  for (std::size_t i = 0; i < count; ++i) addresses += "email:a" + std::to_string(i) + "@x\n";
  const auto kilobytes = [] {
    rusage usage{};
    ::getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
  };
  const auto before = kilobytes();
  writeWindowsBook(
      CString("BEGIN:VCARD\nFN:" + much + "\nORG:" + much + "\n" + addresses + "END:VCARD\n"));
  EXPECT_EQ(entriesOf(find(windows), {addressEMail}).size(), count);
  for (std::size_t place = 0; (place = addresses.find("email:", place)) != addresses.npos;)
    addresses.replace(place, 6, "mail: ");
  writeNetscapeBook(
      CString("cn: Jo\ndescription: " + much + "\ntitle: " + much + "\n" + addresses));
  EXPECT_EQ(entriesOf(find(netscape), {addressEMail}).size(), count);
#if defined __SANITIZE_ADDRESS__ || defined __SANITIZE_THREAD__  // they keep what was given back
  constexpr int most = 800'000;
#else
  constexpr int most = 200'000;
#endif
  EXPECT_LT(kilobytes() - before, most);
}

// Half a megabyte is looked at for each of many lines: that would take hours.
TEST_F(ContactImport, HalfOfAFileIsNotReadForEachLineOfTheOther) {
  constexpr std::size_t half = 500'000, count = half / 10;
  std::string breaks, addresses, attributes;
  while (breaks.size() < half) breaks += "=\n";
  for (std::size_t i = 0; i < count; ++i) {
    addresses += "mail: a" + std::to_string(i) + "@x\n";
    attributes += "a" + std::to_string(i) + ": x\n";
  }
  writeWindowsBook(CString("BEGIN:VCARD\nFN:Jo\nEMAIL:jo@x\nNOTE;X=" + std::string(half, 'x') +
                           ";ENCODING=QUOTED-PRINTABLE:" + breaks + "\nEND:VCARD\n"));
  EXPECT_EQ(entriesOf(find(windows), {addressEMail}).size(), 1u);
  writeNetscapeBook(CString("cn: Jo\n" + attributes + addresses));
  EXPECT_EQ(entriesOf(find(netscape), {addressEMail}).size(), count);
}

TEST_F(ContactImport, AFullDiskGetsWholePersons) {
  std::string cards;
  for (int i = 0; i < 9; ++i)
    cards += "BEGIN:VCARD\nFN:Person " + std::to_string(i) + "\nEMAIL:p@x.org\nEND:VCARD\n";
  writeWindowsBook(CString(cards));
  {
    const CComPtr<IConverter> source = find(windows), destination = find(own, 3, profileName);
    const FullDisk disk(20 + 4 * sizeof(TPersonRecord));
    EXPECT_EQ(putAll(source, destination), 3);
    EXPECT_NE(destination->Close(), 0);
  }
  EXPECT_EQ(book().size(), 4u);
  copyAll(find(windows), find(own, 3, profileName));
  EXPECT_EQ(book().size(), 10u);
}

TEST_F(ContactImport, SaysWhenTheBookIsOpenInAnotherProgram) {
  writeWindowsBook("BEGIN:VCARD\nFN:Jo Lee\nEMAIL:jo@x.org\nEND:VCARD\n");
  copyAll(find(windows), find(own, 3, profileName));
  CPersonList mailbox(nullptr);
  ASSERT_TRUE(mailbox.Open(path()));
  writeWindowsBook("BEGIN:VCARD\nFN:Ann Lee\nEMAIL:ann@x.org\nEND:VCARD\n");
  const CComPtr<IConverter> destination = find(own, 3, profileName);
  ASSERT_TRUE(destination) << "there would seem to be nothing to convert";
  EXPECT_EQ(putAll(find(windows), destination), 0);
  EXPECT_NE(destination->Close(), S_OK);
  mailbox.Close();
  copyAll(find(windows), find(own, 3, profileName));
  EXPECT_EQ(book().size(), 3u);
}

TEST_F(ContactImport, LeavesADamagedBookAlone) {
  writeWindowsBook("BEGIN:VCARD\nFN:Jo Lee\nEMAIL:jo@x.org\nEND:VCARD\n");
  const CComPtr<IConverter> destination = find(own, 3, profileName);
  RewriteFile(path(), "what is left of Ann's friends");
  EXPECT_EQ(putAll(find(windows), destination), 0);
  EXPECT_NE(destination->Close(), 0);
  EXPECT_EQ(contentOf(path()), "what is left of Ann's friends");
}

}  // namespace
