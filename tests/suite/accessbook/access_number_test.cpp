/*
 * Checks the forms of a single access number: canonical, as stored with a location, as dialed and
 * as displayed. Dialing and display also depend on the current location, which therefore has to be
 * saved and made the default first.
 */
#include "tests/suite/accessbook/support.h"

namespace {

std::string canonical(const CPhoneNumber& number) {
  CString text;
  number.GetCanonical(text);
  return std::string(text.view());
}

TEST(AccessNumber, HasACanonicalForm) {
  struct Case {
    const char* areaCode;
    const char* exchange;
    DWORD countryCode;
    const char* expected;
  };
  for (const auto& [areaCode, exchange, countryCode, expected] :
       {Case{"404", "555", 1, "+1 (404) 555-1212"}, Case{"404", "", 1, "+1 (404) 1212"},
        Case{"", "555", 45, "+45 555-1212"}, Case{"", "", 45, "+45 1212"},
        Case{"404", "555", 0, "1212"}}) {
    // Missing parts take their punctuation with them. Without a country code only the number
    // itself remains, even if area code and exchange are known.
    CPhoneNumber number = accessNumber(areaCode, exchange, "1212");
    number.m_dwCountryCode = countryCode;
    EXPECT_EQ(canonical(number), expected);
  }
}

TEST(AccessNumber, ReadsTheFormOfALocation) {
  // The fourth field, the number, is empty here, so the third is taken for the whole of it. When
  // both are filled, as in the last check, the number comes from the fourth.
  const CPhoneNumber number("77,404,555-1212,,Atlanta,GA,1,1,3,svc,more");
  EXPECT_EQ(number.m_dwID, 77u);
  EXPECT_EQ(canonical(number), "+1 (404) 555-1212");
  EXPECT_STREQ(number.m_strState, "GA");
  EXPECT_EQ(number.m_lLoginScriptID, 3);
  EXPECT_STREQ(CPhoneNumber(",,555-1212,9999").m_strNumber, "9999");
}

TEST(AccessNumber, ComparesByDigits) {
  CPhoneNumber number = accessNumber("404", "", "555-1212");
  EXPECT_TRUE(number.IsPhoneNumberEqual("5551212"));
  EXPECT_FALSE(number.IsPhoneNumberEqual("555121"));
  EXPECT_FALSE(number.IsPhoneNumberEqual("55512123"));
  CPhoneNumber elsewhere = accessNumber("404", "", "5551212");
  // The city doesn't count in a comparison but the state does, unless IsEqual() is told FALSE.
  elsewhere.m_strCity = "ATLANTA";
  EXPECT_EQ(number, elsewhere);
  elsewhere.m_strState = "NY";
  EXPECT_NE(number, elsewhere);
  EXPECT_TRUE(number.IsEqual(elsewhere, FALSE));
}

TEST(AccessNumber, IsDialedAndShownFromTheCurrentLocation) {
  CLocation home = atlanta();
  home.m_entry.m_strOutsideAccess = "9,";
  ASSERT_EQ(home.Save(), 0);
  ASSERT_EQ(home.SetDefault(), 0);
  CPhoneNumber number = accessNumber("404", "555", "1212");
  CString text;
  EXPECT_EQ(number.GetDialPhone(text), 0);
  EXPECT_STREQ(text, "T9,5551212");
  EXPECT_EQ(number.GetDisplayPhone(text, TRUE), 0);
  EXPECT_STREQ(text, "9, 555-1212");
  number.m_bMaskedDisplay = TRUE;
  EXPECT_EQ(number.GetDisplayPhone(text, TRUE), 0);
  // The mask leaves the access code and the first digit readable.
  EXPECT_STREQ(text, "9, 5**-****");
  number.m_bUserEntered = TRUE;
  EXPECT_EQ(number.GetDialPhone(text), 0);
  // A number the user entered is dialed in canonical form, without the location's tone and outside
  // access.
  EXPECT_STREQ(text, "+1 (404) 555-1212");
}

}  // namespace
