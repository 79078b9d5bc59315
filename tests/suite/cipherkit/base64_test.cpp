#include <set>

#include "platform/kernel/modules/modules.h"
#include "suite/cipherkit/cipherkit.h"

namespace {

std::string decoded(const char* text) {
  CString bytes = "old";
  DecodeBase64(text, bytes);
  return std::string(bytes.view());
}

TEST(Base64, WritesAndReadsTheStandardForm) {
  const struct {
    std::string bytes;
    const char* text;
  } cases[] = {{"", ""},
               {"f", "Zg=="},
               {"fo", "Zm8="},
               {"foo", "Zm9v"},
               {"foobar", "Zm9vYmFy"},
               {std::string("\0\xFF\0", 3), "AP8A"},
               {"\xFB\xEF\xFF", "++//"}};
  for (const auto& [bytes, text] : cases) {
    CString encoded = "old";
    EncodeBase64(bytes.data(), static_cast<unsigned>(bytes.size()), encoded);
    EXPECT_STREQ(encoded, text);
    EXPECT_EQ(decoded(text), bytes);
  }
}

TEST(Base64, ReadsWhatIsThereOfACutOrBrokenText) {
  EXPECT_EQ(decoded("="), "");
  EXPECT_EQ(decoded("=="), "");
  EXPECT_EQ(decoded("Zm9vYm"), "foob");
  EXPECT_EQ(decoded("Zg==Zm9v"), std::string("f\0\0foo", 6));
  EXPECT_NE(decoded("Zm9v\nYmFy"), "foobar");
}

TEST(Base64, MakesNewKeysEachTime) {
  std::set<std::string> keys;
  for (int i = 0; i < 100; ++i) {
    CString key;
    BuildSeed(key);
    EXPECT_EQ(key.GetLength(), 24);
    EXPECT_EQ(decoded(key).size(), 16u);
    keys.emplace(key.view());
  }
  EXPECT_EQ(keys.size(), 100u);
}

// Other programs know these functions by number only.
TEST(Base64, IsFoundByNumber) {
  const HMODULE library = GetModuleHandle("cipherkit.dll");
  const auto decode =
      reinterpret_cast<decltype(DecodeBase64)*>(GetProcAddress(library, MAKEINTRESOURCE(1)));
  const auto encode =
      reinterpret_cast<decltype(EncodeBase64)*>(GetProcAddress(library, MAKEINTRESOURCE(2)));
  ASSERT_TRUE(decode && encode);
  CString text, bytes;
  encode("Ann", 3, text);
  decode(text, bytes);
  EXPECT_STREQ(bytes, "Ann");
}

}  // namespace
