/*
 * Checks the library's file classes against the computer's disk: plain files, text files, files in
 * memory and searches. write() and contentOf() go around the text translation, so tests can
 * compare what CStdioFile does with the bytes that are really there. causeOf() turns a thrown
 * CFileException into a number that can be compared. Several tests build on the state left by
 * their earlier steps, so their order matters.
 */
#include "platform/classlib/classlib.h"
#include "platform/kernel/errors.h"

using testing::ElementsAre;

namespace {

void write(LPCSTR name, std::string_view bytes) {
  CFile file(name, CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

std::string contentOf(LPCSTR name) {
  // Denies nothing to others, so it can read a file that is still open for writing elsewhere.
  CFile file(name, CFile::modeRead | CFile::shareDenyNone);
  std::string bytes(file.GetLength(), '\0');
  // Read returns how much it got, and the text is cut to that.
  bytes.resize(file.Read(bytes.data(), static_cast<UINT>(bytes.size())));
  return bytes;
}

// 0 when the call succeeds.
template <class Call>
int causeOf(Call call) {
  try {
    call();
    return 0;
  } catch (CFileException* error) {
    const int cause = error->m_cause;
    error->Delete();
    return cause;
  }
}

}  // namespace

TEST(File, FailuresNameTheirCauseAndTheFile) {
  CFile file;
  CFileException error;
  EXPECT_FALSE(file.Open("C:\\missing.txt", CFile::modeRead, &error));
  EXPECT_EQ(error.m_cause, CFileException::fileNotFound);
  EXPECT_EQ(error.m_lOsError, LONG{ERROR_FILE_NOT_FOUND});
  char text[200];
  EXPECT_TRUE(error.GetErrorMessage(text, sizeof text));
  EXPECT_STREQ(text, "C:\\missing.txt was not found.");

  write("C:\\held.txt", "x");
  // A missing folder has another cause than a missing file.
  EXPECT_EQ(causeOf([] { CFile("C:\\no folder\\a.txt", CFile::modeRead); }),
            CFileException::badPath);
  // Opened under HELD.txt and then held.txt: sharing must see one file, whatever the case of its
  // name.
  CFile held("C:\\HELD.txt", CFile::modeReadWrite | CFile::shareDenyWrite);
  EXPECT_EQ(causeOf([] { CFile("C:\\held.txt", CFile::modeWrite | CFile::shareDenyNone); }),
            CFileException::sharingViolation);
  // Otherwise the next failure would come from sharing and not from the attribute.
  held.Close();
  SetFileAttributes("C:\\held.txt", FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(causeOf([] { CFile("C:\\held.txt", CFile::modeWrite); }), CFileException::accessDenied);
}

TEST(File, KeepsWhatIsThereWhenAskedTo) {
  write("C:\\a.log", "old");
  {
    CFile file("C:\\a.log", CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite);
    // Even without truncating, writing starts at the front; without this step, "+new" would
    // overwrite "old".
    EXPECT_EQ(file.SeekToEnd(), 3u);
    file.Write("+new", 4);
    EXPECT_STREQ(file.GetFileName(), "a.log");
    EXPECT_STREQ(file.GetFileTitle(), "a");
  }
  EXPECT_EQ(contentOf("C:\\a.log"), "old+new");
}

TEST(File, StatusIsReadAndSet) {
  write("C:\\a.txt", "12345");
  CFileStatus status;
  ASSERT_TRUE(CFile::GetStatus("C:\\a.txt", status));
  EXPECT_EQ(status.m_size, 5u);
  EXPECT_STREQ(status.m_szFullName, "C:\\a.txt");
  status.m_mtime = CTime(1999, 12, 31, 23, 59, 58);
  status.m_attribute = CFile::readOnly;
  CFile::SetStatus("C:\\a.txt", status);
  status.m_mtime = CTime(2000, 1, 1, 0, 0, 0);
  CFile::SetStatus("C:\\a.txt", status);  // although it is read-only by now
  CFileStatus changed;
  CFile::GetStatus("C:\\a.txt", changed);
  EXPECT_STREQ(changed.m_mtime.Format("%Y-%m-%d %H:%M:%S"), "2000-01-01 00:00:00");
  // Setting the status a second time must change the time and leave the file read-only.
  EXPECT_EQ(changed.m_attribute & CFile::readOnly, CFile::readOnly);
  EXPECT_FALSE(CFile::GetStatus("C:\\b.txt", status));
}

TEST(File, RenamingNeverReplaces) {
  write("C:\\a.txt", "a");
  write("C:\\b.txt", "b");
  // The target exists, so this must fail. After its removal the same call works.
  EXPECT_NE(causeOf([] { CFile::Rename("C:\\a.txt", "C:\\b.txt"); }), 0);
  CFile::Remove("C:\\b.txt");
  CFile::Rename("C:\\a.txt", "C:\\b.txt");
  EXPECT_EQ(contentOf("C:\\b.txt"), "a");
  EXPECT_EQ(causeOf([] { CFile::Remove("C:\\a.txt"); }), CFileException::fileNotFound);
}

TEST(TextFile, LinesEndInCarriageReturnAndLineFeedOnDisk) {
  // Denying only writers lets contentOf() look in while the file is open.
  CStdioFile file("C:\\log.txt", CFile::modeCreate | CFile::modeReadWrite | CFile::shareDenyWrite);
  file.WriteString("one\ntwo\n");
  EXPECT_EQ(contentOf("C:\\log.txt"), "one\r\ntwo\r\n");  // others can read it at once
  // Has no line feed, yet must come back below as the last line.
  file.WriteString("end");
  file.SeekToBegin();
  CString line;
  std::vector<std::string> lines;
  while (file.ReadString(line)) lines.emplace_back(line);
  EXPECT_THAT(lines, ElementsAre("one", "two", "end"));
}

TEST(TextFile, OddBytesAreText) {
  // The length is given because the text contains a zero, where a plain literal would end.
  const std::string_view bytes("a\x1A\0b\nc\rd\r\n\r\nlong line\r\n", 23);
  write("C:\\mail.txt", bytes);
  CStdioFile file("C:\\mail.txt", CFile::modeRead);
  CString line;
  ASSERT_TRUE(file.ReadString(line));
  // Neither the 0x1A nor the zero ends the text, and a line feed alone ends a line.
  EXPECT_EQ(line.view(), std::string_view("a\x1A\0b", 4));
  ASSERT_TRUE(file.ReadString(line));
  // A carriage return without a line feed belongs to the line.
  EXPECT_STREQ(line, "c\rd");
  // Room for five characters and the closing zero. "long line" therefore comes in two pieces, and
  // unlike the CString form, this one keeps the line feed.
  char buffer[6];
  EXPECT_STREQ(file.ReadString(buffer, sizeof buffer), "\n");
  EXPECT_STREQ(file.ReadString(buffer, sizeof buffer), "long ");
  EXPECT_STREQ(file.ReadString(buffer, sizeof buffer), "line\n");
  EXPECT_EQ(file.ReadString(buffer, sizeof buffer), nullptr);

  file.Close();
  // With typeBinary nothing is translated, so all 23 bytes come back.
  CStdioFile binary("C:\\mail.txt", CFile::modeRead | CFile::typeBinary);
  std::string all(100, '\0');
  all.resize(binary.Read(all.data(), 100));
  EXPECT_EQ(all, bytes);
}

TEST(TextFile, ReadingAndWritingTakeTurns) {
  write("C:\\a.txt", "one\r\ntwo\r\nthree\r\n");
  {
    CStdioFile file("C:\\a.txt", CFile::modeReadWrite);
    CString line;
    file.ReadString(line);
    // The position is that behind "one\r\n", however much was read ahead, and the writing below
    // must start there.
    EXPECT_EQ(file.GetPosition(), 5u);
    // Becomes five bytes on disk and so covers "two\r\n" exactly.
    file.WriteString("TWO\n");
    file.ReadString(line);
    EXPECT_STREQ(line, "three");
  }
  EXPECT_EQ(contentOf("C:\\a.txt"), "one\r\nTWO\r\nthree\r\n");
}

TEST(MemoryFile, GrowsAndHandsItsBlockOver) {
  CMemFile file;
  const std::string part(700, 'x');
  for (int i = 0; i < 10; ++i) file.Write(part.data(), 700);
  // Ten parts end at 7000, so this leaves a gap that must read as zeros once the byte at 8000 is
  // written.
  file.Seek(8000, CFile::begin);
  file.Write("!", 1);
  EXPECT_EQ(file.GetLength(), 8001u);
  // From here on the test owns the block and the file is empty.
  BYTE* const block = file.Detach();
  EXPECT_EQ(block[6999], 'x');
  EXPECT_EQ(block[7000], 0);
  EXPECT_EQ(block[8000], '!');
  EXPECT_EQ(file.GetLength(), 0u);

  // An attached block stays the property of the test, which frees it at the end.
  CMemFile fixed(block, 8001);
  EXPECT_EQ(fixed.SeekToEnd(), 8001u);
  try {
    fixed.Write("?", 1);
    ADD_FAILURE() << "an attached block has no room to grow";
  } catch (CMemoryException* error) {
    error->Delete();
  }
  std::free(block);
}

TEST(FileFind, WalksWhatMatches) {
  CreateDirectory("C:\\Mail", nullptr);
  for (const char* name : {"C:\\Mail\\a.EML", "C:\\Mail\\b.eml", "C:\\Mail\\notes"})
    write(name, "x");
  CFileFind find;
  std::vector<std::string> found;
  for (BOOL more = find.FindFile("C:\\Mail\\*.eml"); more;) {
    // FindNextFile loads the next match and tells whether another follows. It must come before the
    // match is read, and the last match is still read after it returns false.
    more = find.FindNextFile();
    found.emplace_back(find.GetFilePath());
    EXPECT_EQ(find.GetLength(), 1u);
  }
  // The pattern ignores case, and the order of matches isn't promised.
  EXPECT_THAT(found, testing::UnorderedElementsAre("C:\\Mail\\a.EML", "C:\\Mail\\b.eml"));
  EXPECT_FALSE(find.FindFile("C:\\Mail\\*.txt"));
}
