/*
 * Pins down how CString formats, cuts, edits and compares, together with the helpers that fill
 * marks and split strings. The formatting tests go through one small template and compare whole
 * results; the others work on a string directly, and in the editing test each step starts from
 * what the step before left.
 */
#include "platform/classlib/classlib.h"

namespace {

template <class... Arguments>
std::string formatted(LPCSTR format, const Arguments&... arguments) {
  CString text;
  text.Format(format, arguments...);
  return std::string(text.view());
}

}  // namespace

TEST(String, FormatsNumbersAsWideAsTheFormatSays) {
  // As 32 signed bits this is -2147467259, as unsigned ones 2147500037, so the l in a format must
  // mean 32 bits even where long is wider.
  const HRESULT failure = static_cast<HRESULT>(0x80004005);
  EXPECT_EQ(formatted("%08lX %ld %lu", failure, failure, failure),
            "80004005 -2147467259 2147500037");
  EXPECT_EQ(formatted("%d%%, %05lu|%-6d|%+d|%.3d", 7, 42u, -3, 5, 9), "7%, 00042|-3    |+5|009");
  // %hu keeps 16 bits, 65537 - 65536 = 1, and %d keeps 32, 5000000000 - 4294967296 = 705032704.
  EXPECT_EQ(formatted("%I64d %lld %hu %d", LONGLONG{5'000'000'000}, ULONGLONG{6'000'000'000}, 65537,
                      std::size_t{5'000'000'000}),
            "5000000000 6000000000 1 705032704");
  EXPECT_EQ(formatted("%.2f %c%c %*d", 3.14159, 'o', 107, 4, 7), "3.14 ok    7");
  EXPECT_EQ(formatted("%x", HWND(0xABCD)), "abcd");
}

// A mark without an argument prints nothing, and %n prints its letter instead of writing through a
// pointer.
TEST(String, FormatsTextsAndNeverReadsWhatIsNotThere) {
  const CString name("Alice");
  EXPECT_EQ(formatted("%s <%s> %.2s|%8s|%-7s|", name, "a@b.c", name, name, name),
            "Alice <a@b.c> Al|   Alice|Alice  |");
  EXPECT_EQ(formatted("%s", LPCSTR(nullptr)), "(null)");
  EXPECT_EQ(formatted("%S", u"wide \u20AC"), "wide €");
  // Formats come from resources, and a translation may be wrong.
  EXPECT_EQ(formatted("%s %s %n %d|", 5), "5  n |");
  // The type of the argument wins over the letter in the format.
  EXPECT_EQ(formatted("%d of %s", "three", 4), "three of 4");
  EXPECT_EQ(formatted("100%"), "100");
  CString self("x");
  // The arguments are the target itself, so they must be read before it is overwritten.
  self.Format("%s%s", self, self);
  EXPECT_STREQ(self, "xx");
}

TEST(String, KeepsZerosAndCutsOutsideItsEnds) {
  CString text("a\0b", 3);
  text += "c";
  EXPECT_EQ(text.GetLength(), 4);
  EXPECT_EQ((text + CString("\0", 1)).GetLength(), 5);
  // The comparison uses the whole length; stopping at the first zero would call these equal.
  EXPECT_FALSE(text == "a");

  const CString path("C:\\Mail\\in.box");
  EXPECT_STREQ(path.Mid(path.ReverseFind('\\') + 1), "in.box");
  EXPECT_STREQ(path.Left(-1), "");
  EXPECT_STREQ(path.Right(3), "box");
  EXPECT_STREQ(path.Right(99), path);
  EXPECT_STREQ(path.Mid(99, 5), "");
  EXPECT_STREQ(path.Mid(3, 99), "Mail\\in.box");
  EXPECT_STREQ(path.SpanExcluding("\\"), "C:");
  EXPECT_EQ(path.Find("MAIL"), -1);
  EXPECT_EQ(path[99], '\0');
}

TEST(String, EditsInPlace) {
  CString text("  one, two, two  \r\n");
  text.TrimRight();
  text.TrimLeft();
  // The lengths run 13, 21 after replacing, 19 without commas, 20 with the mark, and 18 at the
  // end.
  EXPECT_EQ(text.Replace("two", "twofold"), 2);
  EXPECT_EQ(text.Remove(','), 2);
  EXPECT_EQ(text.Insert(3, "!"), 20);
  EXPECT_EQ(text.Delete(0, 2), 18);
  EXPECT_STREQ(text, "e! twofold twofold");
  // The source points into the string's own buffer, so the assignment has to cope with overlap.
  text = text.GetString() + 3;
  EXPECT_STREQ(text, "twofold twofold");
  LPSTR buffer = text.GetBuffer(MAX_PATH);
  std::strcpy(buffer, "C:\\");
  // ReleaseBuffer finds the new length by the closing zero; until then the length is not valid.
  text.ReleaseBuffer();
  EXPECT_EQ(text.GetLength(), 3);
}

TEST(String, ComparesLettersOfTheCodePage) {
  CString text("ÄRGER Š");
  EXPECT_EQ(text.CompareNoCase("ärger š"), 0);
  EXPECT_LT(text.CompareNoCase("ärger š."), 0);
  EXPECT_STREQ(text.MakeLower(), "ärger š");
  // Read as signed char, the second letter would be negative and sort first.
  EXPECT_LT(CString("b"), "Ä");
}

TEST(String, FillsMarksAndFindsParts) {
  CString text;
  const LPCSTR names[] = {"Alice", "100%1"};
  // The %1 that comes in with the second name is not filled again, and %3, beyond the two names,
  // becomes a question mark.
  AfxFormatStrings(text, "%2 for %1, %3 (5%)", names, 2);
  EXPECT_STREQ(text, "100%1 for Alice, ? (5%)");
  EXPECT_TRUE(AfxExtractSubString(text, "Mail\n\nMail Files (*.eml)\n.eml", 2));
  EXPECT_STREQ(text, "Mail Files (*.eml)");
  EXPECT_TRUE(AfxExtractSubString(text, "a\n\nb", 1));
  EXPECT_STREQ(text, "");
  EXPECT_FALSE(AfxExtractSubString(text, "a\nb", 2));
}
