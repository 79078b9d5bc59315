/*
 * Checks how ParseTypedAddresses takes apart lists of mail addresses as people type or paste them.
 * Each row of a table pairs a typed list with one flat string, and parsed turns the returned flag
 * and the filled vector into such a string. So a single comparison covers the result, the names,
 * the addresses and their order. Rows share no state, because the vector is made anew for each
 * call.
 */
#include "suite/postcore/persons/typed_address.h"

#include "tests/suite/postcore/mailbox.h"

namespace {

// "Name|address" of each, and "?" when one isn't understood.
std::string parsed(const char* list) {
  std::vector<TAddress> addresses;
  std::string all = ParseTypedAddresses(list, addresses) ? "" : "?";
  for (const TAddress& each : addresses)
    all += std::string(each.m_strDisplayName.view()) + "|" + std::string(each.m_strAddress.view()) +
           ";";
  return all;
}

TEST(TypedAddresses, AreUnderstoodAsPeopleCopyThem) {
  constexpr struct {
    const char* typed;
    const char* parsed;
  } cases[] = {{"bob@example.org", "|bob@example.org;"},
               {"Bob Miller <bob@example.org>", "Bob Miller|bob@example.org;"},
               {"<bob@example.org>", "|bob@example.org;"},
               {"Bob<bob@example.org>", "Bob|bob@example.org;"},
               {"\"Miller, Bob\" <bob@example.org>, ann@example.org",
                "Miller, Bob|bob@example.org;|ann@example.org;"},
               {"bob@example.org (Bob Miller)", "Bob Miller|bob@example.org;"},
               {"bob@example.org <bob@example.org>", "|bob@example.org;"},
               {"mailto:bob@example.org", "|bob@example.org;"},
               {"\u00A0bob@example.org\u200B.", "|bob@example.org;"},
               {"Jürgen Ött <j@müller.example>; ; taro..yamada@phone.example",
                "Jürgen Ött|j@müller.example;|taro..yamada@phone.example;"},
               {"Friends: Bob <bob@example.org>, 'ann@example.org';",
                "Bob|bob@example.org;|ann@example.org;"},
               {"Bob Miller [mailto:bob@example.org]", "Bob Miller|bob@example.org;"},
               {"bob@[192.0.2.1]", "|bob@[192.0.2.1];"},
               {"bob@[192.0.2.1] ann@[192.0.2.2]", "?"},
               {"bob@example.organn@example.org", "?"},
               {"bob@example.org|ann@example.org", "?"},
               {"Bob <bob@example.org> Ann <ann@example.org>", "?"},
               {"bob@example", "?"},
               {"@example.org", "?"},
               {"bob@example.org ann@example.org", "?"},
               {"bob@example.org>", "?"},
               {"Bob <bob@exa mple.org>; ann@example.org", "?|ann@example.org;"},
               {"bob@.org", "?"},
               {"Bob", "?"},
               {"", ""}};
  // EXPECT lets the remaining rows run after a mismatch, and the typed list is printed to tell
  // which row it was.
  for (const auto& each : cases) EXPECT_EQ(parsed(each.typed), each.parsed) << each.typed;
}

}  // namespace
