// An edit that takes a telephone number as it is usually written.
#include "tests/platform/documents/desk.h"

using namespace platform;

TEST(MaskEdit, TakesWhatTheMaskAllows) {
  Desk desk;
  DeskFrame& frame = desk.open();
  SECMaskEdit phone;
  ASSERT_TRUE(
      phone.Create(WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(10, 100, 200, 124), &frame, 77));
  phone.SetMask("(###) ###-####");
  // Places still to be filled are shown as blanks, while brackets and hyphen stand from the start.
  EXPECT_STREQ(titleOf(&phone), "(   )    -    ");
  phone.SetFocus();
  desk.idle();
  // The "a" is refused and the three digits fill the brackets.
  test::type("5a55");
  test::type("123");
  desk.idle();
  EXPECT_STREQ(titleOf(&phone), "(555) 123-    ") << "a letter is no digit";
  // Takes back the 3, leaving 12. Then 9 completes the group, and 4567 goes behind the hyphen,
  // which the caret skips.
  test::pressKey(VK_BACK);
  test::type("94567");
  desk.idle();
  EXPECT_STREQ(titleOf(&phone), "(555) 129-4567");
  // The data are the typed characters alone, without those of the mask.
  EXPECT_STREQ(phone.GetData(), "5551294567");
  EXPECT_TRUE(phone.IsComplete());
  EXPECT_TRUE(phone.SetData("2125550100"));
  EXPECT_STREQ(phone.GetDisplayText(), "(212) 555-0100");
  // Eleven digits for ten places are refused.
  EXPECT_FALSE(phone.SetData("21255501009"));
  phone.DestroyWindow();
}

TEST(Splash, ClosesItselfAfterItsTime) {
  Desk desk;
  auto* const splash = new SECSplashWnd(128, 50);
  ASSERT_TRUE(splash->Create());
  // The handle is kept, so that waiting for the end doesn't need the object any more.
  const HWND window = *splash;
  RECT area{};
  GetWindowRect(window, &area);
  EXPECT_EQ(area.right - area.left, 64) << "as large as the picture";
  EXPECT_TRUE(test::pumpUntil([window] { return !IsWindow(window); }));

  SECSplashWnd missing(4711, 50);
  EXPECT_FALSE(missing.Create());
}
