/*
 * Checks that files are expanded through the LZ calls. A helper returns either the whole content
 * or the error number as text, so one comparison covers success and failure. The input is made by
 * the host's mscompress, which must be installed, or written by hand.
 */
#include <cstdlib>

#include "platform/kernel/processes/session.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

std::string expand(std::string path) {
  OFSTRUCT record;
  const INT file = LZOpenFile(path.data(), &record, OF_READ | OF_SHARE_DENY_WRITE);
  if (file < 0) return "error " + std::to_string(file);
  // Seeking to the end yields the expanded size, and the position must return to 0 before reading.
  std::string text(static_cast<std::size_t>(LZSeek(file, 0, 2)), '\0');
  LZSeek(file, 0, 0);
  text.resize(static_cast<std::size_t>(LZRead(file, text.data(), INT(text.size()) + 9)));
  LZClose(file);
  return text;
}

std::string story() {
  std::string text;
  for (int i = 0; i < 3000; ++i) text += "line " + std::to_string(i * i) + " of a long story\r\n";
  return text;
}

TEST(LzFiles, ExpandsWhatTheCompressorMade) {
  const std::string host = platform::hostPath("C:\\Temp") + "/story.txt";
  std::ofstream(host) << story();
  ASSERT_EQ(std::system(("mscompress '" + host + "' >/dev/null").c_str()), 0);
  // Shows that the input was really compressed; a mere copy would make the comparison below prove
  // little.
  ASSERT_LT(std::filesystem::file_size(host + "_"), story().size() / 2);
  EXPECT_EQ(expand("C:\\Temp\\STORY.TXT_"), story());

  std::filesystem::resize_file(host + "_", std::filesystem::file_size(host + "_") / 2);
  EXPECT_EQ(expand("C:\\Temp\\story.txt_"), "error -3") << "half a file must not pass for a whole";
}

TEST(LzFiles, OtherKinds) {
  // The length is given because the literal contains zero bytes: 14 of header and 6 of text make
  // 20.
  const std::string kwaj("KWAJ\x88\xF0\x27\xD1\0\0\x0E\0\0\0stored", 20);
  writeText("C:\\Temp\\a.kw_", kwaj);
  EXPECT_EQ(expand("C:\\Temp\\a.kw_"), "stored");
  writeText("C:\\Temp\\plain.txt", "just text");
  EXPECT_EQ(expand("C:\\Temp\\plain.txt"), "just text");
  writeText("C:\\Temp\\cut", std::string("SZDD\x88\xF0\x27\x33", 8));
  EXPECT_EQ(expand("C:\\Temp\\cut"), "error -3");
  EXPECT_EQ(expand("C:\\Temp\\missing"), "error -1");
}

}  // namespace
