// Mail of another program on its way into a profile's mailbox.
#include <random>
#include <set>

#include "suite/interfaces/mail_converter.h"
#include "tests/bench/speed.h"
#include "tests/suite/import/converters.h"
#include "tests/suite/import/express_store.h"
#include "tests/support/other_program.h"
#include "tests/support/patience.h"

namespace {

// Writes stores of Outlook Express into this folder, has the converter in expressmail.dll import
// them and looks at what reached the profile's mailbox. importAll() goes through the folders as a
// caller of the converter would and turns each outcome into a line of text. The result is read
// back through Mailbox, through the MailStore functions in ArrivedMail, or by Python from a
// mailbox file. The fixture prepares profile, mailbox and library, so a test only has to write
// Folders.dbx and the files it names before it imports.
constexpr char storeFolder[] = "C:\\Express";

// Works only after expressmail.dll has been registered, which the fixture does.
CComPtr<IMailConverter> expressMail() {
  CLSID clsid;
  CComPtr<IMailConverter> converter;
  CLSIDFromString("{AE0482D8-B2CA-4A95-A01A-7E52F3B256AA}", &clsid);
  CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &converter);
  return converter;
}

// "path: result message" of each folder.
std::vector<std::string> importAll(int goOn = 1) {
  const CComPtr<IMailConverter> converter = expressMail();
  MailFolderList list;
  EXPECT_EQ(converter->GetFolderList(storeFolder, &list), 0);
  std::vector<std::string> results;
  for (DWORD i = 0; i < list.count; ++i) {
    // Both are set afresh for each folder, so one folder's stop or message doesn't show up in the
    // line of the next.
    int stop = 0;
    char message[260] = "";
    // Has no captures, so it can be passed as a plain function. The answer comes through the
    // context, which is the address of goOn: 0 tells the converter to stop.
    const auto answer = [](int, const char*, void* context) { return *static_cast<int*>(context); };
    const HRESULT result =
        converter->ImportFolder(list.items[i], profileName, &stop, message, &goOn, answer);
    // The path is copied here because the items go with list.Free().
    results.push_back(std::string(list.items[i]->path) + ": " + std::to_string(result) +
                      (stop ? " stop " : " ") + message);
  }
  list.Free();
  return results;
}

// The profile's store as other programs see it.
class ArrivedMail {
 public:
  // The session is already open here, as session_ gets its value before this body runs.
  explicit ArrivedMail(DWORD folder) {
    MailStore_OpenStore(session_, GetProfileDir(profileName) + "\\mailbox");
    MailStore_OpenFolder(session_, folder);
  }
  ~ArrivedMail() { MailStore_CloseSession(session_); }
  bool hasBehind(DWORD message) {
    DWORD next = 0;
    return MailStore_MoveBehind(session_, message, &next) == 0;
  }
  // Those that came after a message, each behind a line, as in a mailbox file.
  std::string allBehind(DWORD message) {
    std::string text;
    // The same variable is start and result, so each round goes on behind the message just found,
    // until there is none.
    while (MailStore_MoveBehind(session_, message, &message) == 0) {
      char file[MAX_PATH] = "";
      MailStore_ExtractMessage(session_, message, file);
      text += "From somebody\r\n" + std::string(readFileContent(file).view());
      // Extraction leaves a file for each message, which would pile up with thousands of them.
      DeleteFile(file);
    }
    return text;
  }

 private:
  MailStoreSession* const session_ = MailStore_OpenSession();
};

class MailImportTest : public testing::Test {
 protected:
  // Opening and closing a Mailbox creates it with the welcome letter in its Inbox. The counts in
  // the tests include that letter.
  MailImportTest() {
    makeProfile();
    { const Mailbox first; }
    registerLibraries({"expressmail.dll"});
    CreateDirectoryPath(storeFolder);
  }
  static void write(const char* file, const std::string& content) {
    RewriteFile(CString(storeFolder) + "\\" + file, CString(content));
  }
  static void writeFolders() {
    ExpressStoreWriter folders;
    folders.addFolder(12, 11, "2000", "old.dbx");  // before its parent
    folders.addStore(1, "LocalStore");
    folders.addFolder(4, 1, "Inbox", "Inbox.dbx");
    // Split because the "c" would otherwise be read as another hex digit of the escape.
    folders.addFolder(11, 1,
                      "B\xFC"
                      "cher",
                      "books.dbx");
    // No record has the id 99, so this folder must not turn up in the list.
    folders.addFolder(5, 99, "News", "news.dbx");  // of a server
    folders.addFolder(6, 1, "Outbox", "Outbox.dbx");
    write("Folders.dbx", folders.finish());
  }
  // For tests that need just one folder: the Inbox, with these bytes as its file.
  static void writeInbox(const std::string& messages) {
    ExpressStoreWriter folders;
    folders.addStore(1, "LocalStore");
    folders.addFolder(4, 1, "Inbox", "Inbox.dbx");
    write("Folders.dbx", folders.finish());
    write("Inbox.dbx", messages);
  }
  static DWORD folderNamed(Mailbox& mailbox, const char* name) {
    CList<DWORD, DWORD> folders;
    mailbox.engine.GetMailFolderTree().GetMailFoldersID(folders);
    TFolderInfo* info = nullptr;
    while (!folders.IsEmpty()) {
      const DWORD folder = folders.RemoveHead();
      // Compares the bare name, at whatever depth the folder lies, and takes the first that fits.
      if (mailbox.engine.GetMailFolderTree().GetFolderInfo(folder, info) && info->m_strName == name)
        return folder;
    }
    return noFolder;
  }
};

TEST_F(MailImportTest, BringsFoldersAndMessagesOnce) {
  writeFolders();
  ExpressStoreWriter inbox, books, old, outbox;
  inbox.addMessage(std::string(mailFrom("a@x.org", "First", "Hello\r\nFrom here on\nFrom there")));
  // "From " lies across two blocks.
  std::string second(mailFrom("b@x.org", "Second", ""));
  // Fills up to 4 bytes before the end of a block: a mail of 100 bytes gets 408 more and ends at
  // 508. The line break and "Fr" still fit, and "om me" starts the next block.
  second.append(0x200 - second.size() % 0x200 - 4, 'x');
  inbox.addMessage(second + "\r\nFrom me");
  books.addMessage(std::string(mailFrom("c@x.org", "Third")), true);
  old.addMessage(std::string(mailFrom("d@x.org", "Fourth")));
  outbox.addMessage(std::string(mailFrom("ann@example.org", "Not sent yet")));
  write("Inbox.dbx", inbox.finish());
  write("books.dbx", books.finish());
  write("old.dbx", old.finish());
  write("Outbox.dbx", outbox.finish());
  // The second round imports the same files again and must find the same counts, so nothing may
  // arrive twice.
  for (int time = 0; time < 2; ++time) {
    EXPECT_THAT(importAll(), testing::ElementsAre("\\Inbox: 0 ", "\\Bücher: 0 ", "\\Outbox: 0 ",
                                                  "\\Bücher\\2000: 0 "));
    Mailbox mailbox;
    EXPECT_THAT(mailbox.subjectsIn(mailbox.engine.GetMailFolderTree().GetInboxFolderID()),
                testing::IsSupersetOf({"First", "Second"}));
    // Total and unread: this mail was marked as read in the store, and that has to survive.
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox, "Bücher")), "1/0");
    EXPECT_THAT(mailbox.subjectsIn(folderNamed(mailbox, "2000")), testing::ElementsAre("Fourth"));
    // Mail from the other program's Outbox goes to a folder of its own, and the profile's Outbox
    // stays empty.
    EXPECT_THAT(mailbox.subjectsIn(folderNamed(mailbox, "Outbox")), testing::IsEmpty());
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox, "Outbox (imported)")), "1/1");
  }
}

TEST_F(MailImportTest, MailFromFarBelowArrivesInAFolderAbove) {
  ExpressStoreWriter folders, letters;
  folders.addStore(1, "LocalStore");
  const std::string name(100, 'n');
  // Five folders, each inside the one before, with names of 100 characters.
  for (DWORD id = 2; id < 7; ++id) folders.addFolder(id, id - 1, name.c_str(), "letters.dbx");
  write("Folders.dbx", folders.finish());
  letters.addMessage(std::string(mailFrom("a@x.org", "First")));
  write("letters.dbx", letters.finish());
  // Two levels take 202 characters. The third gets a backslash and 56 more, 259 in all, which with
  // the closing zero fills MAX_PATH. The levels below it end up with the same path.
  const std::string whole = "\\" + name, cut = whole + whole + "\\" + name.substr(0, 56);
  EXPECT_THAT(importAll(), testing::ElementsAre(whole + ": 0 ", whole + whole + ": 0 ",
                                                cut + ": 0 ", cut + ": 0 ", cut + ": 0 "));
}

TEST_F(MailImportTest, TellsOfAFullDisk) {
  ExpressStoreWriter inbox;
  const std::string mail = std::string(mailFrom("a@x.org", "First")) + std::string(200'000, 'x');
  inbox.addMessage(mail);
  writeInbox(inbox.finish());
  // Also with room for it, but not beside the welcome letter.
  for (const rlim_t longestFile : {rlim_t{1000}, mail.size() + 200}) {
    // Lives for one round, so the disk has room again after the loop.
    const FullDisk disk(longestFile);
    EXPECT_THAT(importAll()[0], testing::EndsWith(" stop Import to Quorvanta Mail Client failed.\n"
                                                  "There is not enough space on the disk."));
  }
  EXPECT_EQ(importAll()[0], "\\Inbox: 0 ");
  // The welcome letter and one copy of the mail: the two failed attempts have left nothing behind.
  EXPECT_EQ(Mailbox().countsOf(1), "2/2");
}

TEST_F(MailImportTest, WaitsForNoOtherImport) {
  ExpressStoreWriter inbox;
  inbox.addMessage(std::string(mailFrom("a@x.org", "First")));
  writeInbox(inbox.finish());
  // Nobody owns this mutex. That it exists is enough for the import to refuse, and closing its
  // only handle removes it.
  const HANDLE other = CreateMutex(nullptr, FALSE, "Q50_MailImport_Mutex");
  EXPECT_THAT(importAll()[0], testing::HasSubstr("Another import is running."));
  CloseHandle(other);
  EXPECT_EQ(importAll()[0], "\\Inbox: 0 ");
}

TEST_F(MailImportTest, StopsWhenTheUserSaysSo) {
  writeFolders();
  ExpressStoreWriter inbox;
  inbox.addMessage(std::string(mailFrom("a@x.org", "First")));
  write("Inbox.dbx", inbox.finish());
  // A store without a record, which gives a message but no stop.
  write("books.dbx", ExpressStoreWriter().finish());
  EXPECT_EQ(importAll(0)[0], "\\Inbox: 1 stop ");
  // The import that was stopped doesn't keep this one from starting.
  EXPECT_EQ(importAll()[1], "\\Bücher: 0 No messages found in mailbox: Bücher\n");
}

// Lists the mails of a mailbox file.
constexpr char reader[] = R"(
import email.policy, mailbox, sys
def read(file):
    return email.message_from_binary_file(file, policy=email.policy.default)
for mail in mailbox.mbox(sys.argv[1], read):
    text = mail.get_body().get_content()
    files = [f'{part.get_filename()} {len(part.get_content())}' for part in mail.iter_attachments()]
    print(mail['subject'], mail['date'].datetime.isoformat(), len(text.split()), *files, sep='|')
)";

std::string linesOf(const std::string& command) {
  std::string text;
  FILE* const output = popen(command.c_str(), "r");
  // An int, because a char couldn't tell the byte 0xFF from EOF.
  for (int letter; (letter = std::fgetc(output)) != EOF;) text += static_cast<char>(letter);
  pclose(output);
  return text;
}

// For the same mails.
double secondsOfPython(const char* mails) {
  RewriteFile("C:\\copier.py",
              "import mailbox, sys\n"
              "copy = mailbox.Maildir(sys.argv[1] + '-copy')\n"
              "for mail in mailbox.mbox(sys.argv[1]): copy.add(mail)\n");
  // Times the whole run, with the start of Python.
  return speed::secondsOf([mails] {
    linesOf("python3 '" + platform::hostPath("C:\\copier.py") + "' '" + platform::hostPath(mails) +
            "'");
  });
}

TEST_F(MailImportTest, TwentyThousandArriveAsTheyWere) {
  constexpr int count = 20'000, first = 18'000;  // that Python reads
  ExpressStoreWriter inbox;
  std::string expected;
  for (int i = 0; i < count; ++i) {
    // From 10 to 59, so the seconds have two digits.
    const std::string number = std::to_string(i), second = std::to_string(10 + i % 50);
    std::string mail = "From: a@x.org\r\nSubject: =?iso-8859-1?Q?Gr=FC=DFe_" + number +
                       "?=\r\nDate: Mon, 14 May 2001 18:03:" + second + " +0200\r\n";
    // Every hundredth mail has a file attached, whose 8 base64 letters make 6 bytes. The others
    // have lines that start with "From ", which must not be taken for the start of another mail.
    const bool hasFile = i % 100 == 0;
    if (hasFile)
      mail +=
          "MIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary=b\r\n\r\n--b\r\n\r\nSee "
          "the picture\r\n--b\r\nContent-Type: image/gif\r\nContent-Transfer-Encoding: base64\r\n"
          "Content-Disposition: attachment; filename=cat.gif\r\n\r\nR0lGODlh\r\n--b--\r\n";
    else
      mail += "\r\nFrom me\r\n\r\nFrom us all " + number + "\r\n";
    // Mails with even numbers are read. That leaves 10,000 unread ones, and the welcome letter
    // makes 10,001.
    inbox.addMessage(mail, i % 2 == 0);
    if (i < first) continue;
    // What the Python reader prints for this mail: "See the picture" has 3 words, the two lines of
    // the other kind have 6.
    expected += "Grüße " + number + "|2001-05-14T18:03:" + second + "+02:00|" +
                (hasFile ? "3|cat.gif 6\n" : "6\n");
  }
  writeInbox(inbox.finish());
  const double taken =
      speed::secondsOf([] { EXPECT_THAT(importAll(), testing::ElementsAre("\\Inbox: 0 ")); });
  Mailbox mailbox;
  const DWORD folder = folderNamed(mailbox, "Inbox");
  EXPECT_EQ(mailbox.countsOf(folder), "20001/10001");  // with the welcome letter
  // The comparison with Python runs only if there is a table to report to.
  if (speed::tableFile()) {
    // Message 1 is the welcome letter, so this takes the imported ones.
    RewriteFile("C:\\arrived", CString(ArrivedMail(folder).allBehind(1)));
    speed::report({"20,000 mails of another program imported", taken,
                   "Python's mailbox into a maildir", secondsOfPython("C:\\arrived")});
  }
  RewriteFile("C:\\reader.py", reader);
  // Mail i arrives as message i + 2, so the last one left out, 17,999, is message 18,001.
  RewriteFile("C:\\arrived", CString(ArrivedMail(folder).allBehind(first + 1)));
  // Error output is included, so a failure of Python shows up in the comparison.
  const std::string read =
      linesOf("PYTHONIOENCODING=utf-8 python3 '" + platform::hostPath("C:\\reader.py") + "' '" +
              platform::hostPath("C:\\arrived") + "' 2>&1");
  // Compared outside the macro, which would otherwise print both texts with 2,000 lines each. This
  // shows only the start.
  EXPECT_TRUE(read == expected) << read.substr(0, 2000);
}

// What the other program of the next test does.
TEST(MailImportProgram, DISABLED_Import) {
  while (importAll()[0] != "\\Inbox: 0 ") Sleep(10);  // the last one may still count as running
}

TEST_F(MailImportTest, KilledImportsGoOnWhereTheyWere) {
  constexpr int count = 500;
  ExpressStoreWriter inbox;
  for (int i = 0; i < count; ++i)
    inbox.addMessage(std::string(mailFrom("a@x.org", ("Mail " + std::to_string(i)).c_str())));
  writeInbox(inbox.finish());
  // Stays open while the other process writes, to watch its mails arrive.
  ArrivedMail arrived(1);
  // The limits rise, so each run has to get further than the one before until it is killed: past
  // the welcome letter, past 100 and past 230.
  for (const DWORD message : {1u, 100u, 230u}) {
    OtherProgram program("MailImportProgram.DISABLED_Import");
    const DWORD begin = GetTickCount();
    while (!arrived.hasBehind(message) && GetTickCount() - begin < patience) Sleep(1);
    program.kill();
  }
  // The last run is left alone and has to finish what the killed ones began.
  EXPECT_EQ(OtherProgram("MailImportProgram.DISABLED_Import").end(), 0);
  Mailbox mailbox;
  std::vector<std::string> subjects = mailbox.subjectsIn(1);
  EXPECT_EQ(subjects.size(), count + 1u);
  // A set drops repeated subjects, so equal sizes mean that no mail came twice.
  EXPECT_EQ(std::set<std::string>(subjects.begin(), subjects.end()).size(), subjects.size());
  EXPECT_EQ(mailbox.countsOf(1), "501/501");
}

TEST_F(MailImportTest, DamagedStoresGiveWhatCanBeRead) {
  ExpressStoreWriter folders, inbox;
  folders.addStore(1, "LocalStore");
  folders.addFolder(4, 1, "Letters", "letters.dbx");
  write("Folders.dbx", folders.finish());
  for (int i = 0; i < 60; ++i)
    inbox.addMessage(std::string(mailFrom("a@x.org", ("Mail " + std::to_string(i)).c_str())) +
                     std::string(700, 'x'));
  const std::string whole = inbox.finish();
  // Behind the header of 9500 bytes comes the last block of Mail 0, as addMessage() starts from
  // the end. A hundred of its bytes are overwritten, and the length stays the same.
  write("letters.dbx", whole.substr(0, 9500) + std::string(100, '\xFF') + whole.substr(9600));
  EXPECT_EQ(importAll()[0], "\\Letters: 1 Error reading message from Letters \n");
  {
    Mailbox mailbox;
    // Mail 0 counts too, although part of it couldn't be read.
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox, "Letters")), "60/60");
  }
  // A fixed seed gives the same damage in every run.
  std::mt19937 random(5);
  for (int i = 0; i < 20; ++i) {
    std::string damaged = whole;
    // The header is spared, so the file is still taken for a store. Nothing is checked after the
    // import, which only has to come to an end.
    for (int change = 0; change < 40; ++change)
      damaged[9500 + random() % (damaged.size() - 9500)] = static_cast<char>(random());
    write("letters.dbx", damaged);
    importAll();
    // Another finish() adds a new index behind the old one, so the list is longer each time but
    // names the same folder.
    std::string list = folders.finish();
    for (int change = 0; change < 5; ++change)
      list[9500 + random() % (list.size() - 9500)] = static_cast<char>(random());
    write("Folders.dbx", list);
    MailFolderList read;
    expressMail()->GetFolderList(storeFolder, &read);
    read.Free();
    // Restores the list, so that the next round gets as far as the damaged letters.
    write("Folders.dbx", folders.finish());
  }
}

}  // namespace
