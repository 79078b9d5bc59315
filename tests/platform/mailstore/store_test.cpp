/*
 * Exercises the mail store through its sessions: folders, raw and composed messages, flags,
 * copies, compacting and repair. The messages of a folder lie in its .msf file, with an SQLite
 * index in the .mif file that can be rebuilt from them. Stores made one after another work on the
 * same files under C:\Mail, so a later one shows what has reached the disk. Tests of damage fill a
 * folder in an inner block, change its files once that Store is gone, and then look at them
 * through a new one.
 */
#include "platform/mailstore/store.h"

#include <sqlite3.h>

#include "tests/platform/mailstore/support.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(MailStore, KeepsFoldersUnderTheirNumbersAndPaths) {
  Store store;
  EXPECT_EQ(store.addFolder("Qvnt\\Inbox"), 1u);
  EXPECT_EQ(store.addFolder("Qvnt\\Inbox\\Family"), 2u);
  // Paths that differ in case alone are two folders.
  EXPECT_EQ(store.addFolder("Qvnt\\Inbox\\family"), 3u);
  for (const char* name : {"mailstore.fdf", "001.msf", "001.mif", "002.msf", "003.mif"})
    EXPECT_NE(GetFileAttributes(store.file(name).c_str()), INVALID_FILE_ATTRIBUTES) << name;

  EXPECT_EQ(MailStore_RenameFolder(store.session, "Qvnt\\Inbox", "Qvnt\\Post"), 0);
  // The old path has gone with the first renaming, so nothing is found under it. The folder below
  // moved along and kept its number 2, as the list at the end shows.
  EXPECT_EQ(MailStore_RenameFolder(store.session, "Qvnt\\Inbox", "Qvnt\\Mail"),
            MAILSTORE_NO_FOLDER);
  EXPECT_EQ(MailStore_RenameFolder(store.session, "Qvnt\\Post", "Qvnt\\Post\\Family"),
            MAILSTORE_FOLDER_EXISTS);
  EXPECT_EQ(MailStore_DeleteFolder(store.session, 3), 0);
  EXPECT_EQ(MailStore_DeleteFolder(store.session, 3), MAILSTORE_NO_FOLDER);
  EXPECT_EQ(GetFileAttributes(store.file("003.msf").c_str()), INVALID_FILE_ATTRIBUTES);
  EXPECT_EQ(store.addFolder("Qvnt\\New"), 4u);  // a number isn't given out again

  // Set for folder 2 alone: its first byte reads 1 in the list at the end, while the other two
  // folders show the 7 they had from the start.
  BYTE userData[mailFolderUserDataSize] = {1, 2, 3};
  EXPECT_EQ(MailStore_SetFolderUserData(store.session, 2, userData), 0);
  std::vector<std::string> folders;
  MailStore_EnumFolders(
      store.session,
      [](const char* path, DWORD folder, const BYTE* data, void* found) {
        static_cast<std::vector<std::string>*>(found)->push_back(
            std::to_string(folder) + " " + path + " " + std::to_string(data[0]));
        return 0;
      },
      &folders);
  EXPECT_THAT(folders, ElementsAre("1 Qvnt\\Post 7", "2 Qvnt\\Post\\Family 1", "4 Qvnt\\New 7"));
}

TEST(MailStore, OpensOnlyWhatIsAStore) {
  MailStoreSession* const session = MailStore_OpenSession();
  CreateDirectory("C:\\Empty", nullptr);
  EXPECT_EQ(MailStore_OpenStore(session, "C:\\Empty"), MAILSTORE_NO_STORE);
  EXPECT_EQ(MailStore_OpenStore(session, "C:\\Nowhere"), MAILSTORE_NO_STORE);
  DWORD message = 0;
  // Without an open folder there is nothing to walk over, which is a different result from the end
  // of a folder.
  EXPECT_EQ(MailStore_MoveFirst(session, &message), MAILSTORE_NO_FOLDER);

  const std::string damaged = "this is no list of folders, but there may be mail beside it";
  writeFile("C:\\Empty\\mailstore.fdf", damaged);
  EXPECT_EQ(MailStore_OpenStore(session, "C:\\Empty"), MAILSTORE_NO_STORE);
  // A list that can't be read is put aside under another name with its content unchanged. This
  // also clears the way for a new store in the same directory, as the next line shows.
  EXPECT_EQ(contentOf("C:\\Empty\\mailstore.bad"), damaged);
  EXPECT_EQ(MailStore_CreateStore(session, "C:\\Empty"), 0);
  EXPECT_EQ(MailStore_CreateStore(session, "C:\\Empty"), MAILSTORE_STORE_EXISTS);
  MailStore_CloseSession(session);
}

TEST(MailStore, KeepsMessagesByteForByte) {
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  // After a normal letter come the 256 values of a byte, zero among them, so nothing may treat the
  // content as text that ends at a zero.
  std::string everyByte = mailNumber(1);
  for (int byte = 0; byte < 256; ++byte) everyByte += static_cast<char>(byte);
  // The empty mail gets a number like any other, and the large one ends in a line feed and a
  // carriage return in the wrong order, which must not be tidied up.
  const std::string mails[] = {everyByte, "", "no header at all",
                               mailNumber(2, 3'000'000) + "\n\r"};
  DWORD expected = 0;
  for (const std::string& mail : mails) {
    const DWORD message = store.add(mail);
    EXPECT_EQ(message, ++expected);
    EXPECT_EQ(store.extract(message), mail);
  }
  char file[MAX_PATH] = "";
  EXPECT_EQ(MailStore_GetRawHeader(store.session, 4, file), 0);
  EXPECT_EQ(contentOf(file) + "\r\n", mailNumber(2).substr(0, mailNumber(2).size() - 2));
  EXPECT_EQ(MailStore_AddMessage(store.session, "C:\\missing.eml", &expected), MAILSTORE_NO_FILE);
}

TEST(MailStore, TellsWhatAListShows) {
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  // The name "Lee, Ann" has a comma that doesn't part two addresses. The subject comes in two
  // encoded words with different character sets: the line break between them vanishes, and the
  // underscore in the second gives the space. The second part of the body has no file name but
  // counts as an attachment.
  const DWORD message = store.add(
      "Received: by mx (x; y); Tue, 15 May 2001 00:00:10 +0000\r\n"
      "From: =?utf-8?Q?J=C3=BCrgen?= <j@example.org>\r\nTo: a@x.org, \"Lee, Ann\" <l@x.org>\r\n"
      "Cc: c@x.org\r\nSubject: =?iso-8859-1?Q?Gr=FC=DFe?=\r\n =?utf-8?Q?_aus_Pozna=C5=84?=\r\n"
      "Date: Mon, 14 May 2001 18:03:27 -0700\r\n"
      "Content-Type: multipart/mixed; boundary=b\r\n\r\n--b\r\n\r\nHi\r\n--b\r\n"
      "Content-Type: image/gif\r\n\r\nGIF\r\n--b--\r\n",
      0x110);
  MAILSTORE_ENVELOPE* envelope = nullptr;
  ASSERT_EQ(MailStore_GetEnvelope(store.session, message, &envelope), 0);
  EXPECT_EQ(envelope->kind, MAILSTORE_RFC822);
  EXPECT_EQ(envelope->flags, 0x110u);
  EXPECT_EQ(envelope->attachmentCount, 1u);
  EXPECT_STREQ(envelope->subject, "Grüße aus Poznań");
  EXPECT_STREQ(envelope->sender->name, "Jürgen");
  EXPECT_STREQ(envelope->sender->address, "j@example.org");
  std::string recipients;
  for (const MAILSTORE_ADDRESS* entry = envelope->recipients; entry; entry = entry->next) {
    // Writes kind, name and address in one line, with "-" for a missing name, so one comparison
    // also covers the order and the kinds: 1 for To and 2 for Cc.
    recipients += std::to_string(entry->kind) + (entry->name ? entry->name : "-") + " " +
                  entry->address + "; ";
  }
  EXPECT_EQ(recipients, "1- a@x.org; 1Lee, Ann l@x.org; 2- c@x.org; ");
  // 18:03 on the 14th, seven hours behind UTC, is 01:03 on the 15th.
  EXPECT_EQ(envelope->written.wDay, 15);
  EXPECT_EQ(envelope->written.wHour, 1);  // in UTC
  EXPECT_EQ(envelope->received.wSecond, 10);
  SYSTEMTIME now{};
  GetSystemTime(&now);
  EXPECT_EQ(envelope->added.wYear, now.wYear);
  MailStore_FreeEnvelope(envelope);
}

TEST(MailStore, WalksOverMessagesWhileTheyChange) {
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  for (int i = 1; i <= 5; ++i) store.add(mailNumber(i));
  std::vector<DWORD> walk;
  DWORD message = 0, flags = 0;
  // Each step goes on from the message just visited. Deleting 2 or 4 must not break the walk, so
  // the folder keeps their places until it is opened again.
  for (int end = MailStore_MoveFirst(store.session, &message); end == 0;
       end = MailStore_MoveNext(store.session, &message)) {
    walk.push_back(message);
    EXPECT_EQ(MailStore_Seek(store.session, message, &flags), 0);
    // Adds the number to the flags the message had. Message 3 began with 0x10 and therefore shows
    // 0x13 below.
    EXPECT_EQ(MailStore_SetFlags(store.session, message, flags + message), 0);
    if (message % 2 == 0) {
      EXPECT_EQ(MailStore_DeleteMessage(store.session, message), 0);
    }
  }
  EXPECT_THAT(walk, ElementsAre(1, 2, 3, 4, 5));
  EXPECT_THAT(store.messages(), ElementsAre(1, 3, 5));
  // With 1 the list still has the deleted messages, which the plain list above leaves out.
  EXPECT_THAT(store.messages(1), ElementsAre(1, 2, 3, 4, 5));
  EXPECT_EQ(MailStore_Seek(store.session, 3, &flags), 0);
  EXPECT_EQ(flags, 0x13u);
  EXPECT_EQ(MailStore_Seek(store.session, 2, &flags), MAILSTORE_NO_MESSAGE);
  EXPECT_EQ(MailStore_DeleteMessage(store.session, 2), MAILSTORE_NO_MESSAGE);

  store.open(1);  // which walks over the deleted ones no more
  std::vector<DWORD> again;
  for (int end = MailStore_MoveFirst(store.session, &message); end == 0;
       end = MailStore_MoveNext(store.session, &message)) {
    again.push_back(message);
  }
  EXPECT_THAT(again, ElementsAre(1, 3, 5));
}

TEST(MailStore, CopiesAndDeletesManyAtOnce) {
  Store store;
  const DWORD inbox = store.addFolder("Qvnt\\Inbox"), trash = store.addFolder("Qvnt\\Trash");
  store.open(trash);
  store.add(mailNumber(9));
  store.open(inbox);
  for (int i = 1; i <= 3; ++i) store.add(mailNumber(i, 300'000), 0x100u + static_cast<DWORD>(i));
  // 77 doesn't exist. It must not stop the others from being copied or deleted.
  const DWORD some[] = {3, 77, 1};
  // Filled with nines so that the 0 for the missing message is seen to be written. The trash
  // already holds message 1, so the copies of 3 and 1 get the numbers 2 and 3, in the order asked
  // for.
  DWORD copies[3] = {9, 9, 9};
  EXPECT_EQ(MailStore_CopyMessages(store.session, some, 3, trash, copies), 0);
  EXPECT_THAT(copies, ElementsAre(2u, 0u, 3u));
  // A copy into the open folder itself gets the next number there and stays when its original is
  // deleted.
  EXPECT_EQ(MailStore_CopyMessages(store.session, some, 1, inbox, copies), 0);
  EXPECT_EQ(copies[0], 4u);
  EXPECT_EQ(store.extract(4), mailNumber(3, 300'000));
  EXPECT_EQ(MailStore_CopyMessages(store.session, some, 3, 88, copies), MAILSTORE_NO_FOLDER);
  EXPECT_EQ(MailStore_DeleteMessages(store.session, some, 3), 0);
  EXPECT_THAT(store.messages(), ElementsAre(2u, 4u));

  const Store other;  // which finds it so on the disk
  EXPECT_EQ(MailStore_OpenFolder(other.session, trash), 0);
  DWORD flags = 0;
  EXPECT_EQ(MailStore_Seek(other.session, 3, &flags), 0);
  // Copy 3 was made from letter 1, which was stored with 0x100 + 1, so flags travel with a copy.
  EXPECT_EQ(flags, 0x101u);
  store.open(trash);
  EXPECT_EQ(store.subjectOf(2), "Letter 3");
  EXPECT_EQ(store.extract(3), mailNumber(1, 300'000));
}

TEST(MailStore, CompactingFreesTheSpaceOfDeletedMessagesOnly) {
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  for (int i = 1; i <= 20; ++i) store.add(mailNumber(i, 50'000), 0x10 + i % 2);
  for (DWORD i = 1; i <= 20; ++i)
    if (i != 7 && i != 12) MailStore_DeleteMessage(store.session, i);
  const std::size_t before = contentOf(store.file("001.msf")).size();
  MailStore_CloseFolder(store.session);
  EXPECT_EQ(MailStore_CompactFolder(store.session, 1), 0);
  // Two of twenty letters of equal size remain, about a tenth of the file, which leaves some room
  // below an eighth.
  EXPECT_LT(contentOf(store.file("001.msf")).size(), before / 8);
  store.open(1);
  EXPECT_THAT(store.messages(1), ElementsAre(7, 12));
  EXPECT_EQ(store.extract(7), mailNumber(7, 50'000));
  EXPECT_EQ(store.extract(12), mailNumber(12, 50'000));
  // Numbers 13 to 20 are no longer in the file, so the next number can't be found by looking at
  // the messages that are left.
  EXPECT_EQ(store.add(mailNumber(21)), 21u);  // also when the last ones are gone for good
}

TEST(MailStore, KeepsComposedMessagesWithAllTheirParts) {
  Store store;
  store.open(store.addFolder("Qvnt\\Drafts"));
  MAILSTORE_ADDRESS hidden{nullptr, "c@x.org", MAILSTORE_BCC, nullptr};
  MAILSTORE_ADDRESS to{"Bob", "b@x.org", MAILSTORE_TO, &hidden};
  MAILSTORE_ADDRESS sender{"Ann", "a@x.org", MAILSTORE_SENDER, nullptr};
  const std::string picture(700'000, 'p');
  writeFile("C:\\picture.gif", picture);
  MAILSTORE_ATTACHMENT attachment{"C:\\picture.gif", "Picture.gif", nullptr, 0, nullptr};
  // Holds many zero bytes, and 513 is more than one byte can count, so both the content and its
  // size must be stored in full.
  BYTE bytes[513] = {1, 'C', ':'};
  MAILSTORE_EXTENSION extension{500, sizeof bytes, bytes};
  // The text is missing while the HTML is there but empty. The two must come back different, as
  // null and as "".
  const MAILSTORE_BIN draft{
      &to, &sender, &attachment, nullptr, "", nullptr, {2001, 5, 1, 14, 0, 0, 0, 0}, &extension};
  DWORD message = 0;
  ASSERT_EQ(MailStore_AddBINMessage(store.session, &draft, &message, 0x111), 0);
  // From here on the picture can come from the store alone, as the message must not depend on the
  // file it was made from.
  DeleteFile("C:\\picture.gif");

  MAILSTORE_BIN* stored = nullptr;
  ASSERT_EQ(MailStore_GetBINMessage(store.session, message, &stored), 0);
  EXPECT_STREQ(stored->recipients->name, "Bob");
  EXPECT_EQ(stored->recipients->next->kind, MAILSTORE_BCC);
  EXPECT_EQ(stored->recipients->next->name, nullptr);
  EXPECT_STREQ(stored->sender->address, "a@x.org");
  EXPECT_EQ(stored->text, nullptr);
  EXPECT_STREQ(stored->html, "");
  EXPECT_EQ(stored->date.wDay, 14);
  EXPECT_EQ(stored->extension->size, 513u);
  EXPECT_EQ(std::memcmp(stored->extension->data, bytes, sizeof bytes), 0);
  EXPECT_STREQ(stored->attachments->name, "Picture.gif");
  EXPECT_EQ(stored->attachments->size, picture.size());
  // Copied because the structure is freed below. The picture was written to a file that belongs to
  // the structure, and freeing it deletes that file, so the message has to be added again before
  // that.
  const std::string file = stored->attachments->file;
  EXPECT_EQ(contentOf(file), picture);
  // As when it is moved to another folder.
  ASSERT_EQ(MailStore_AddBINMessage(store.session, stored, &message), 0);
  MailStore_FreeBINMessage(stored);
  EXPECT_EQ(GetFileAttributes(file.c_str()), INVALID_FILE_ATTRIBUTES);

  MAILSTORE_ENVELOPE* envelope = nullptr;
  // Reads the second copy, so these checks also show that nothing got lost between reading a
  // message and storing it again.
  ASSERT_EQ(MailStore_GetEnvelope(store.session, message, &envelope), 0);
  EXPECT_EQ(envelope->kind, MAILSTORE_STRUCTURED);
  EXPECT_EQ(envelope->subject, nullptr);
  EXPECT_EQ(envelope->attachmentCount, 1u);
  EXPECT_EQ(envelope->extension->size, 0x201u);
  EXPECT_EQ(std::memcmp(envelope->extension->data, bytes, sizeof bytes), 0);
  MailStore_FreeEnvelope(envelope);

  attachment.file = "C:\\gone.gif";
  EXPECT_EQ(MailStore_AddBINMessage(store.session, &draft, &message), MAILSTORE_NO_FILE);
  // The failed attempt left no half message behind.
  EXPECT_THAT(store.messages(), ElementsAre(1, 2));
}

TEST(MailStore, NoticesLostFilesOfAFolderAndBringsItBack) {
  {
    Store store;
    store.addFolder("Qvnt\\Inbox");
    store.open(store.addFolder("Qvnt\\Outbox"));
    store.add(mailNumber(1));
  }
  for (const char* name : {"001.msf", "001.mif", "002.mif"})
    EXPECT_TRUE(DeleteFile((std::string("C:\\Mail\\") + name).c_str())) << name;
  Store store;  // opens all the same
  // Folder 1 lost both files, so its messages can't come back; repairing gives it new, empty ones.
  // Folder 2 lost its index alone and gets it back from its messages.
  EXPECT_EQ(MailStore_OpenFolder(store.session, 1), MAILSTORE_FILES_MISSING);
  EXPECT_EQ(MailStore_RepairFolder(store.session, 1), 0);
  store.open(1);
  EXPECT_THAT(store.messages(), IsEmpty());
  EXPECT_EQ(MailStore_RepairFolder(store.session, 2), 0);
  store.open(2);
  EXPECT_EQ(store.subjectOf(1), "Letter 1");

  EXPECT_EQ(MailStore_DeleteFolder(store.session, 1), 0);
  // A folder can be made again under the number it had when that number is asked for.
  EXPECT_EQ(store.addFolder("Qvnt\\Inbox", 1), 1u);
}

// Overwrites `size` bytes from `place` on with question marks. `left` has the subjects that must
// be there after the repair.
struct Damage {
  const char* name;
  const char* file;
  std::size_t place;
  std::size_t size;
  std::vector<std::string> left;
};
void PrintTo(const Damage& damage, std::ostream* out) { *out << damage.name; }

class DamagedFolder : public testing::TestWithParam<Damage> {};

TEST_P(DamagedFolder, TellsWhoeverLooksAndIsRepaired) {
  const Damage& damage = GetParam();
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Inbox"));
    for (int i = 1; i <= 3; ++i) store.add(mailNumber(i, 1000), 0x10u + static_cast<DWORD>(i));
    MailStore_DeleteMessage(store.session, 2);
  }
  const std::string file = std::string("C:\\Mail\\") + damage.file;
  std::string content = contentOf(file);
  // replace would throw for a place behind the end of the file, hence the smaller of the two.
  content.replace(std::min(damage.place, content.size()), damage.size, damage.size, '?');
  writeFile(file, content);

  Store store;
  store.open(1);
  DWORD message = 0;
  // Opening a damaged folder works, and so does the first step. The walk then shows a single entry
  // whose envelope can't be read, so somebody who looks at the list sees trouble instead of an
  // empty folder.
  ASSERT_EQ(MailStore_MoveFirst(store.session, &message), 0);
  EXPECT_EQ(store.subjectOf(message), "result " + std::to_string(MAILSTORE_DAMAGED));
  EXPECT_EQ(MailStore_MoveNext(store.session, &message), MAILSTORE_END);
  // Nothing is added before the repair, so new mail can't end up in files that are in disorder.
  EXPECT_EQ(MailStore_AddMessage(store.session, writeFile("C:\\x", "y").c_str(), &message),
            MAILSTORE_DAMAGED);

  MailStore_CloseFolder(store.session);
  ASSERT_EQ(MailStore_RepairFolder(store.session, 1), 0);
  store.open(1);
  std::vector<std::string> left;
  for (const DWORD found : store.messages()) left.push_back(store.subjectOf(found));
  // Letter 2 was deleted and stays away even when the index is lost, so the deletion must be noted
  // beside the messages too. The same goes for the flags 0x13 that letter 3 was stored with.
  EXPECT_EQ(left, damage.left);
  DWORD flags = 0;
  EXPECT_EQ(MailStore_Seek(store.session, 3, &flags), 0);
  EXPECT_EQ(flags, 0x13u);
  EXPECT_EQ(store.add(mailNumber(4)), 4u);
}

INSTANTIATE_TEST_SUITE_P(
    MailStore, DamagedFolder,
    testing::Values(Damage{"Index", "001.mif", 0, 8192, {"Letter 1", "Letter 3"}},
                    Damage{"BeginningOfMessages", "001.msf", 0, 12, {"Letter 1", "Letter 3"}}),
    [](const auto& damage) { return damage.param.name; });

TEST(MailStore, CompactingBringsBackWhatADamagedIndexForgot) {
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Inbox"));
    for (int i = 1; i <= 4; ++i) store.add(mailNumber(i));
    MailStore_DeleteMessage(store.session, 1);
  }
  sqlite3* index = nullptr;
  // SQLite opens files of the host system, so the Windows path has to be translated first.
  ASSERT_EQ(sqlite3_open(platform::hostPath("C:\\Mail\\001.mif").c_str(), &index), SQLITE_OK);
  // Makes the index forget letter 3 while its content is still in the other file. Compacting by
  // the index alone would throw the letter away for good. Letter 1 was really deleted and must not
  // return.
  EXPECT_EQ(sqlite3_exec(index, "DELETE FROM messages WHERE id=3", nullptr, nullptr, nullptr),
            SQLITE_OK);
  sqlite3_close(index);
  Store store;
  EXPECT_EQ(MailStore_CompactFolder(store.session, 1), 0);
  store.open(1);
  EXPECT_THAT(store.messages(1), ElementsAre(2, 3, 4));
  EXPECT_EQ(store.extract(3), mailNumber(3));
}

TEST(MailStore, TakesUpWhatWasWrittenBeforeTheProgramDied) {
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Inbox"));
    store.add(mailNumber(1));
    // The store is closed before each look at the index or change to it, so the file is complete
    // when it is read and isn't written again after the old one is put back.
    MailStore_CloseStore(store.session);
    const std::string index = contentOf(store.file("001.mif"));
    EXPECT_EQ(MailStore_OpenStore(store.session, "C:\\Mail"), 0);
    store.open(1);
    store.add(mailNumber(2));
    MailStore_CloseStore(store.session);
    writeFile(store.file("001.mif"), index);  // as if the second change had never reached it
  }
  const std::string whole = contentOf("C:\\Mail\\001.msf");
  writeFile("C:\\Mail\\001.msf", whole + whole.substr(16, 100));  // the beginning of a third one
  Store store;
  store.open(1);
  // Letter 2 is in the file but not in the old index, so opening has to take it up. The broken
  // piece behind it is cut off, as the file's content shows below.
  EXPECT_THAT(store.messages(), ElementsAre(1, 2));
  EXPECT_EQ(store.subjectOf(2), "Letter 2");
  EXPECT_EQ(contentOf("C:\\Mail\\001.msf"), whole);
}

TEST(MailStore, IsNotMisledByMailThatHoldsAFileOfTheStore) {
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Drafts"));
    for (int i = 1; i <= 3; ++i) store.add(mailNumber(i));
    MailStore_DeleteMessage(store.session, 2);
  }
  // A draft with that file attached was being written when the program died: its header is missing.
  const std::string whole = contentOf("C:\\Mail\\001.msf");
  // The zeros stand where the header would be. Behind them lies a full copy of the file with its
  // own letters 1 to 3, which a search for the next readable message would take for mail of this
  // folder.
  writeFile("C:\\Mail\\001.msf", whole + std::string(300, '\0') + whole);
  Store store;
  store.open(1);
  EXPECT_THAT(store.messages(), ElementsAre(1, 3));
  EXPECT_EQ(contentOf("C:\\Mail\\001.msf"), whole);
}

TEST(MailStore, ServesTwoProgramsAtOnce) {
  Store one;
  one.open(one.addFolder("Qvnt\\Inbox"));
  Store other;
  other.open(1);
  EXPECT_EQ(one.add(mailNumber(1)), 1u);
  // Each program must see the number the other one has just given out, or both letters would be
  // number 1.
  EXPECT_EQ(other.add(mailNumber(2)), 2u);
  MailStore_DeleteMessage(one.session, 1);
  EXPECT_EQ(MailStore_CompactFolder(one.session, 1), 0);
  // Compacting has moved letter 2 while the other program had the folder open, so that one can't
  // rely on the place it knew from before.
  EXPECT_EQ(other.extract(2), mailNumber(2));
  EXPECT_EQ(other.add(mailNumber(3)), 3u);
  EXPECT_EQ(one.extract(3), mailNumber(3));
}

}  // namespace
