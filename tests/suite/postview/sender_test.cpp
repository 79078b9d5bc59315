// Whom a letter is from: anybody can call himself a bank.
#include <gtest/gtest.h>

#include "platform/kernel/unicode.h"
#include "suite/postview/address/address_format.h"

namespace {

struct Sender {
  const char* name;
  const char* address;
  std::size_t room;  // letters
  const char* shown;
};

// When the room is short the name is cut first and the address kept whole: in a room of 30, ten
// letters of the name, the dots, a blank and 18 for the address in brackets. If even the address
// doesn't fit, it loses its front, as its end tells where it really belongs.
const Sender senders[] = {
    {"Bob Miller", "bob@example.org", 90, "Bob Miller <bob@example.org>"},
    {"", "bob@example.org", 90, "bob@example.org"},
    {"Mail Delivery System", "", 90, "Mail Delivery System"},
    {"service@bank.example", "eve@evil.example", 90, "service@bank.example <eve@evil.example>"},
    {"service@bank.example", "eve@evil.example", 30, "service@ba… <eve@evil.example>"},
    {"service@bank.example", "eve@evil.example", 10, "…l.example"},
    // The room that is left is full of blanks, or the address reads backwards.
    {"Your Bank\u3000\u3000\u3000\u3000\u2003\u2003 \u00A0 \u3164", "eve@evil.example", 90,
     "Your Bank <eve@evil.example>"},
    {"Your Bank\u202E", "eve@evil.example", 90, "Your Bank <eve@evil.example>"},
    {"", "\u202Eelpmaxe.knab@ecivres\u202C@evil.example", 90, "elpmaxe.knab@ecivres@evil.example"},
    {"Your Bank", "service@bank.example.0123456789.evil.example", 30,
     "…ample.0123456789.evil.example"}};

TEST(Senders, ShowTheirTrueAddress) {
  for (const Sender& each : senders) {
    const CString shown = getTrueText({each.name, each.address}, [&](const CString& text) {
      // Counts code points, not bytes: the dots take three bytes in UTF-8 but one place here.
      return platform::toUtf32(text.view()).size() <= each.room;
    });
    EXPECT_STREQ(shown, each.shown);
  }
  // The second name has a full-width @, which must count as well.
  for (const char* const name : {"service@bank.example", "service＠bank.example"})
    EXPECT_TRUE(looksLikeAddress(name)) << name;
  EXPECT_FALSE(looksLikeAddress("Bob Miller"));
}

}  // namespace
