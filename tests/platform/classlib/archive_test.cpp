/*
 * Pins down the bytes that CArchive writes and how it reads them back, including damaged ones.
 * stored() runs a function against a storing archive over a memory file and returns the bytes;
 * loading() runs one against given bytes and returns the cause of a failure. Most tests compare
 * these results with byte lists written by hand, and the last one shares a real file between
 * archives and direct calls.
 */
#include "platform/classlib/classlib.h"

namespace {

// The bytes that an archive writes.
template <class Store>
std::string stored(Store store) {
  CMemFile file;
  CArchive archive(&file, CArchive::store);
  store(archive);
  // The archive buffers, so the file's length is right only after closing.
  archive.Close();
  std::string bytes(file.GetLength(), '\0');
  file.SeekToBegin();
  file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
  return bytes;
}

// -1 when loading works, else the cause of the exception.
template <class Load>
int loading(std::string bytes, Load load) {
  // The file uses the memory of bytes directly; as a parameter taken by value, it is a copy that
  // outlives the archive.
  CMemFile file(reinterpret_cast<BYTE*>(bytes.data()), static_cast<UINT>(bytes.size()));
  CArchive archive(&file, CArchive::load);
  try {
    load(archive);
    return -1;
  } catch (CArchiveException* error) {
    // Copied first, because Delete() ends the exception.
    const int cause = error->m_cause;
    error->Delete();
    return cause;
  }
}

std::string bytesOf(std::initializer_list<int> bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

TEST(Archive, WritesItsFixedForm) {
  // Numbers go out lowest byte first: 503 is 0x1F7 and becomes F7 1 0 0. A string has its length
  // in front and keeps inner zeros, a time takes four bytes and a small count two.
  EXPECT_EQ(stored([](CArchive& archive) {
              archive << DWORD{503} << LONG{-2} << WORD{7} << BYTE{9} << CString("Hi\0!", 4);
              archive << CTime(std::time_t{0x01020304});
              archive.WriteCount(3);
            }),
            bytesOf({0xF7, 1,   0,   0, 0xFE, 0xFF, 0xFF, 0xFF, 7, 0, 9,
                     4,    'H', 'i', 0, '!',  4,    3,    2,    1, 3, 0}));
  CStringArray list;
  list.Add("a");
  list.Add("");
  EXPECT_EQ(stored([&](CArchive& archive) { list.Serialize(archive); }),
            bytesOf({2, 0, 1, 'a', 0}));
}

TEST(Archive, LengthsAndCountsGrowWithTheirNumbers) {
  struct Case {
    int length;
    std::string prefix;
  };
  // Up to 254 one byte is enough. From 255 on, FF announces a WORD, and from 0xFFFE on, FF FF FF
  // announces a DWORD.
  const Case cases[] = {{254, bytesOf({254})},
                        {255, bytesOf({0xFF, 0xFF, 0})},
                        {0xFFFD, bytesOf({0xFF, 0xFD, 0xFF})},
                        {0xFFFE, bytesOf({0xFF, 0xFF, 0xFF, 0xFE, 0xFF, 0, 0})}};
  for (const auto& [length, prefix] : cases) {
    const CString text('x', length);
    const std::string bytes = stored([&](CArchive& archive) { archive << text; });
    EXPECT_EQ(bytes.substr(0, prefix.size()), prefix) << length;
    EXPECT_EQ(bytes.size(), prefix.size() + static_cast<std::size_t>(length));
    CString loaded;
    EXPECT_EQ(loading(bytes, [&](CArchive& archive) { archive >> loaded; }), -1);
    EXPECT_TRUE(loaded == text) << length;
  }
  const std::string count = stored([](CArchive& archive) { archive.WriteCount(0xFFFF); });
  // Counts begin with a WORD, so FF FF alone announces the DWORD.
  EXPECT_EQ(count, bytesOf({0xFF, 0xFF, 0xFF, 0xFF, 0, 0}));
}

TEST(Archive, DamagedLengthsEndInAnErrorAndNotInMemory) {
  CString text;
  const auto loadText = [&](CArchive& archive) { archive >> text; };
  EXPECT_EQ(loading("", loadText), CArchiveException::endOfFile);
  EXPECT_EQ(loading(bytesOf({5, 'a', 'b'}), loadText), CArchiveException::endOfFile);
  // Claims 0x7FFFFFFF characters and has one. The end of the data must be noticed without first
  // reserving that much memory.
  EXPECT_EQ(loading(bytesOf({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0x7F, 'a'}), loadText),
            CArchiveException::endOfFile);
  // The same huge number as a count, followed by one whole string, so the string array fails only
  // at its second element.
  const std::string hugeCount = bytesOf({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0x7F, 1, 'a'});
  EXPECT_EQ(loading(hugeCount, [](CArchive& archive) { CStringArray().Serialize(archive); }),
            CArchiveException::endOfFile);
  EXPECT_EQ(loading(hugeCount, [](CArchive& archive) { CDWordArray().Serialize(archive); }),
            CArchiveException::endOfFile);
}

TEST(Archive, LeavesAFileWhereItStopped) {
  CFile file("C:\\two.dat", CFile::modeCreate | CFile::modeReadWrite);
  {
    CArchive archive(&file, CArchive::store);
    archive << CString("first") << DWORD{2};
  }
  // The block above has ended the archive, so its buffer is in the file before these bytes follow.
  file.Write("rest", 4);
  file.SeekToBegin();
  {
    CArchive archive(&file, CArchive::load);
    CString first;
    DWORD second;
    archive >> first >> second;
    EXPECT_STREQ(first, "first");
    EXPECT_EQ(second, 2u);
  }
  char rest[5] = "";
  // The loading archive may have read ahead. On closing it must set the file back to just behind
  // the ten bytes it used: six for the string, four for the number.
  file.Read(rest, 4);
  EXPECT_STREQ(rest, "rest");
}
