/*
 * Checks that basekit.dll makes its string resources available to the program that loads it.
 * LoadString fails until the library's exported function has been called, so the order matters.
 */
#include "suite/basekit/library.h"

#include "platform/kernel/modules/modules.h"

namespace {

TEST(Library, AddsItsTextsToThoseOfTheProgramThatStartsIt) {
  CString text;
  EXPECT_FALSE(text.LoadString(2014));
  const HMODULE library = GetModuleHandle("basekit.dll");
  ASSERT_TRUE(library);
  // The function is exported by number, so ordinal 1 is passed in place of a name.
  const auto init = reinterpret_cast<BOOL (*)()>(GetProcAddress(library, MAKEINTRESOURCE(1)));
  ASSERT_TRUE(init);
  EXPECT_TRUE(init());
  EXPECT_TRUE(text.LoadString(2014));
  EXPECT_STREQ(text, "A city is required.  Please enter your city.");
}

}  // namespace
