// Mail of another program on its way into a profile's mailbox.
#include <random>

#include "suite/interfaces/mail_converter.h"
#include "tests/import/converters.h"
#include "tests/import/express_store.h"

namespace {

constexpr char storeFolder[] = "C:\\Express";

class MailImportTest : public testing::Test {
 protected:
  MailImportTest() {
    makeProfile();
    { const Mailbox first; }
    // Comes before CoCreateInstance, which finds the converter's library by its registered class
    // id.
    registerLibraries({"expressmail.dll"});
    CLSID clsid;
    CLSIDFromString("{AE0482D8-B2CA-4A95-A01A-7E52F3B256AA}", &clsid);
    CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &converter_);
    CreateDirectoryPath(storeFolder);
  }
  static void write(const char* file, const std::string& content) {
    RewriteFile(CString(storeFolder) + "\\" + file, CString(content));
  }
  static void writeFolders() {
    ExpressStoreWriter folders;
    // The second number is the parent: 12 lies in 11, which lies in store 1, so its path becomes
    // \Bücher\2000. Folder 5 names parent 99, which is not in the list, and the import must leave
    // it out.
    folders.addFolder(12, 11, "2000", "old.dbx");  // before its parent
    folders.addStore(1, "LocalStore");
    folders.addFolder(4, 1, "Inbox", "Inbox.dbx");
    // The literal is split because \xFC would otherwise take the c of "cher" as another hex digit.
    folders.addFolder(11, 1,
                      "B\xFC"
                      "cher",
                      "books.dbx");
    folders.addFolder(5, 99, "News", "news.dbx");  // of a server
    folders.addFolder(6, 1, "Outbox", "Outbox.dbx");
    write("Folders.dbx", folders.finish());
  }
  // "path: result message" of each folder.
  std::vector<std::string> importAll(int goOn = 1) {
    MailFolderList list;
    EXPECT_EQ(converter_->GetFolderList(storeFolder, &list), 0);
    std::vector<std::string> results;
    for (DWORD i = 0; i < list.count; ++i) {
      // Fresh for each folder, so that a line shows only what its own import reported.
      int stop = 0;
      char message[260] = "";
      // Captures nothing and reaches goOn through the context that ImportFolder is given; with
      // goOn 0 the converter hears "no" whenever it asks.
      const auto answer = [](int, const char*, void* context) {
        return *static_cast<int*>(context);
      };
      const HRESULT result =
          converter_->ImportFolder(list.items[i], profileName, &stop, message, &goOn, answer);
      // A blank stands before the message even when that is empty: success reads "\Inbox: 0 ", a
      // stopped import "\Inbox: 1 stop ".
      results.push_back(std::string(list.items[i]->path) + ": " + std::to_string(result) +
                        (stop ? " stop " : " ") + message);
    }
    list.Free();
    return results;
  }
  // Compares the bare name without its parents, so "2000" is found although it lies within another
  // folder. The first match wins; noFolder means there was none.
  static DWORD folderNamed(Mailbox& mailbox, const char* name) {
    CList<DWORD, DWORD> folders;
    mailbox.engine.GetMailFolderTree().GetMailFoldersID(folders);
    TFolderInfo* info = nullptr;
    while (!folders.IsEmpty()) {
      const DWORD folder = folders.RemoveHead();
      if (mailbox.engine.GetMailFolderTree().GetFolderInfo(folder, info) && info->m_strName == name)
        return folder;
    }
    return noFolder;
  }
  CComPtr<IMailConverter> converter_;
};

TEST_F(MailImportTest, BringsFoldersAndMessagesOnce) {
  writeFolders();
  ExpressStoreWriter inbox, books, old, outbox;
  inbox.addMessage(std::string(mailFrom("a@x.org", "First", "Hello\r\nFrom here on\nFrom there")));
  // "From " lies across two blocks.
  std::string second(mailFrom("b@x.org", "Second", ""));
  // Fills up to four bytes short of a multiple of 512. From a size of 300, 208 are added to make
  // 508: then \r\n takes bytes 508 and 509, "Fr" the last two of the block, and "om " begins the
  // next.
  second.append(0x200 - second.size() % 0x200 - 4, 'x');
  inbox.addMessage(second + "\r\nFrom me");
  books.addMessage(std::string(mailFrom("c@x.org", "Third")));
  old.addMessage(std::string(mailFrom("d@x.org", "Fourth")));
  outbox.addMessage(std::string(mailFrom("ann@example.org", "Not sent yet")));
  write("Inbox.dbx", inbox.finish());
  write("books.dbx", books.finish());
  write("old.dbx", old.finish());
  write("Outbox.dbx", outbox.finish());
  // The second round imports the same stores again. Counts that stay at "1/1" show that messages
  // already there are not added twice.
  for (int time = 0; time < 2; ++time) {
    EXPECT_THAT(importAll(), testing::ElementsAre("\\Inbox: 0 ",
                                                  "\\B\xFC"
                                                  "cher: 0 ",
                                                  "\\Outbox: 0 ",
                                                  "\\B\xFC"
                                                  "cher\\2000: 0 "));
    Mailbox mailbox;
    EXPECT_THAT(mailbox.subjectsIn(mailbox.engine.GetMailFolderTree().GetInboxFolderID()),
                testing::IsSupersetOf({"First", "Second"}));
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox,
                                           "B\xFC"
                                           "cher")),
              "1/1");
    EXPECT_THAT(mailbox.subjectsIn(folderNamed(mailbox, "2000")), testing::ElementsAre("Fourth"));
    // Imported outgoing mail gets a folder of its own, and the mailbox's own Outbox stays empty.
    EXPECT_THAT(mailbox.subjectsIn(folderNamed(mailbox, "Outbox")), testing::IsEmpty());
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox, "Outbox (imported)")), "1/1");
  }
}

TEST_F(MailImportTest, StopsWhenTheUserSaysSo) {
  writeFolders();
  ExpressStoreWriter inbox;
  inbox.addMessage(std::string(mailFrom("a@x.org", "First")));
  write("Inbox.dbx", inbox.finish());
  write("books.dbx", ExpressStoreWriter().finish());
  // Answering "no" gives result 1 and sets stop. The second call answers "yes" and looks at the
  // store without messages: result 1 again, but with a message in place of stop.
  EXPECT_EQ(importAll(0)[0], "\\Inbox: 1 stop ");
  EXPECT_EQ(importAll()[1],
            "\\B\xFC"
            "cher: 1 No messages found in mailbox: B\xFC"
            "cher\n");
}

TEST_F(MailImportTest, DamagedStoresGiveWhatCanBeRead) {
  ExpressStoreWriter folders, inbox;
  folders.addStore(1, "LocalStore");
  folders.addFolder(4, 1, "Letters", "letters.dbx");
  write("Folders.dbx", folders.finish());
  // The filler alone makes 60 * 700 = 42000 bytes, so the damage done from byte 9500 on falls well
  // inside the store.
  for (int i = 0; i < 60; ++i)
    inbox.addMessage(std::string(mailFrom("a@x.org", ("Mail " + std::to_string(i)).c_str())) +
                     std::string(700, 'x'));
  const std::string whole = inbox.finish();
  // Bytes 9500 to 9599 become 0xFF while the length stays the same, so later positions in the
  // store still hold.
  write("letters.dbx", whole.substr(0, 9500) + std::string(100, '\xFF') + whole.substr(9600));
  EXPECT_EQ(importAll()[0], "\\Letters: 1 Error reading message from Letters \n");
  {
    Mailbox mailbox;
    // The import reports an error, yet all 60 messages must have arrived.
    EXPECT_EQ(mailbox.countsOf(folderNamed(mailbox, "Letters")), "60/60");
  }
  // A fixed seed makes the same damage in each run. The results below are not compared: the calls
  // only have to return.
  std::mt19937 random(5);
  for (int i = 0; i < 60; ++i) {
    std::string damaged = whole;
    for (int change = 0; change < 40; ++change)
      damaged[9500 + random() % (damaged.size() - 9500)] = static_cast<char>(random());
    write("letters.dbx", damaged);
    importAll(0);
    std::string list = folders.finish();
    for (int change = 0; change < 5; ++change)
      list[9500 + random() % (list.size() - 9500)] = static_cast<char>(random());
    write("Folders.dbx", list);
    MailFolderList read;
    converter_->GetFolderList(storeFolder, &read);
    read.Free();
    // Puts the sound list back, so that the next round reaches the damaged letters again.
    write("Folders.dbx", folders.finish());
  }
}

}  // namespace
