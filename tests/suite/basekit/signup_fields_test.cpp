#include "suite/basekit/signup_fields.h"

#include <sys/syscall.h>
#include <unistd.h>

#include "tests/suite/basekit/support.h"

static time_t secondsAhead = 0;

// The computer's clock, in place of the system's own function.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
  const int result = static_cast<int>(::syscall(SYS_clock_gettime, clock, time));
  if (clock == CLOCK_REALTIME) time->tv_sec += secondsAhead;
  return result;
}

namespace {

// The field, and what the user reads when it is refused.
struct Case {
  std::string field;
  std::string message;
};

void expectMessages(std::initializer_list<Case> cases,
                    const std::function<bool(const CString&, CString&)>& valid) {
  for (const auto& [field, message] : cases) {
    CString told;
    EXPECT_EQ(valid(CString(field), told), message.empty()) << field;
    EXPECT_THAT(textOf(told), testing::StartsWith(message)) << field;
    EXPECT_EQ(told.IsEmpty(), message.empty()) << textOf(told);
  }
}

TEST(SignupFields, PasswordsAndUserNamesGetACode) {
  CString message;
  EXPECT_EQ(IsValidPassword("secret1", message), 0);
  EXPECT_EQ(IsValidPassword("   ", message), 4306);
  EXPECT_EQ(IsValidPassword("short", message), 24);
  EXPECT_STREQ(message, "Password should be 6 to 8 characters long");
  EXPECT_EQ(IsValidPassword("Größe123", message), 0) << "eight letters";
  EXPECT_EQ(IsValidPassword("пароль1", message), 1216);
  EXPECT_EQ(IsValidPassword(" abcde ", message), 1216);
  EXPECT_STREQ(message,
               "Password cannot contain spaces or the following characters  #@\\/:*?\"<>|");

  EXPECT_EQ(IsValidUsername("a1", message), 0);
  EXPECT_EQ(IsValidUsername("ab_c", message), 0);
  EXPECT_TRUE(message.IsEmpty());
  EXPECT_EQ(IsValidUsername("", message), 4306);
  EXPECT_EQ(IsValidUsername("a", message), 24);
  EXPECT_EQ(IsValidUsername("ab c", message), 2202);
  EXPECT_EQ(IsValidUsername("1abc", message), 123);
}

TEST(SignupFields, CardExpiryIsAMonthToCome) {
  CTime expiry;
  const CTime now = CTime::GetCurrentTime();
  const std::string tooLate = std::to_string(std::max(2038, now.GetYear() + 11));
  const auto valid = [&](const CString& date, CString& message) {
    return IsValidCCExpDate(date, expiry, message) != 0;
  };
  expectMessages(
      {{"", "Your credit card expiration date is required"},
       {"1/2005", "Please enter a valid expiration date for your credit card.  Enter"},
       {"01/2005/", "Please enter a valid expiration date for your credit card.  Enter"},
       {"012005", "Please enter a valid expiration date for your credit card.  Enter"},
       {"13/2005", "Please enter a valid expiration date for your credit card. The month"},
       {"01/" + tooLate, "The year you enter"},
       {"01/0099", "The credit card expiration date as you entered it has expired"}},
      valid);
  CString message;
  EXPECT_TRUE(valid(now.Format("%m-%Y"), message)) << textOf(message);
  EXPECT_EQ(expiry, CTime(now.GetYear(), now.GetMonth(), 1, 0, 0, 0));
}

TEST(SignupFields, CardsAreTakenAfter2037Too) {
  secondsAhead = CTime(2039, 5, 1, 0, 0, 0).GetTime() - std::time(nullptr);
  CTime expiry;
  CString message;
  EXPECT_TRUE(IsValidCCExpDate("12/2043", expiry, message)) << textOf(message);
  EXPECT_FALSE(IsValidCCExpDate("04/2039", expiry, message));
  secondsAhead = 0;
}

TEST(SignupFields, CardNumbersTellTheirType) {
  const Case cases[] = {{"4111111111111", "Visa"},          {"5500000000000004", "Mastercard"},
                        {"5600000000000004", "Other"},      {"340000000000009", "American Express"},
                        {"30000000000004", "Diner's Card"}, {"6011000000000004", "Discover"},
                        {"35280000000000", "JCB"},          {"411111111111111", "Other"}};
  for (const auto& [digits, type] : cases) {
    CString number = "  " + CString(digits), cardType, message;
    EXPECT_TRUE(IsValidCCNumber(number, cardType, message));
    EXPECT_EQ(textOf(number), digits);
    EXPECT_EQ(textOf(cardType), type) << digits;
  }
  CString blank = " ", cardType, message;
  EXPECT_FALSE(IsValidCCNumber(blank, cardType, message));
}

TEST(SignupFields, AddressAndTelephone) {
  expectMessages({{"Atlanta", ""}, {" ", "A city is required"}}, IsValidCity);
  expectMessages({{"GA", ""},
                  {"WY", ""},
                  {"NWT", ""},
                  {"PEI", ""},
                  {"ca", "Please enter a valid state"},
                  {"AL,AK", "Please enter a valid state"},
                  {"", "A state is required"}},
                 IsValidState);
  expectMessages({{"30303", ""},
                  {"", "A zip code is required"},
                  {"1234a", "Zip code should only contain digits."},
                  {"123456", "Zip code should be 5 digits long."}},
                 IsValidZip);
  expectMessages({{"(555) 123-4567", ""},
                  {"555-1234", "A phone number should contain an area code"},
                  {"555.1234", "A phone number should only contain digits."},
                  {"", "A phone number is required"}},
                 [](const CString& number, CString& message) {
                   return IsValidPhoneNumber(number, message, TRUE) != 0;
                 });
  CString message;
  EXPECT_TRUE(IsValidPhoneNumber("555-1234", message, FALSE));
}

TEST(SignupFields, Paths) {
  expectMessages({{"C:\\temp\\a b", ""},
                  {"\\\\server\\share", ""},
                  {"", "A path is required"},
                  {"temp\\a",
                   "The path requires a reference to a root directory.  Please start "
                   "your path with a valid root directory (such as C:\\)."},
                  {"C:\\" + std::string(258, 'a'), "The path you entered is too long."},
                  {"C:\\\\temp", "A path cannot have a double backslash (\\\\)."},
                  {"C:\\temp\\\\a", "A path cannot have a double backslash"},
                  {"C:\\temp\\a|b",
                   "A path cannot contain any of the following characters:\n\n\t"
                   "/:*?\"<>|\n\n"}},
                 IsValidPath);
}

TEST(SignupFields, MailAddresses) {
  const std::string refused = "Invalid e-mail address";
  expectMessages({{"a@b.com", ""},
                  {"ann@isp.example.org", ""},
                  {"ann@quorvanta.example", ""},
                  {"ann@isp.de", refused},
                  {"@bcd.com", refused},
                  {"ann.isp.com", refused}},
                 IsValidEmailAddress);
  expectMessages({{"ann@isp.de", ""},
                  {"ann@museum.info", ""},
                  {"a@b.com", ""},
                  {"abcdef.com", refused},  // the ending alone makes no address
                  {"ann", refused}},
                 IsValidNotifyEmailAddress);
}

}  // namespace
