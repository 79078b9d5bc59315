#include "suite/postcore/persons/person_list.h"

#include "tests/suite/postcore/mailbox.h"
#include "tests/support/full_disk.h"

namespace {

constexpr char path[] = "C:\\addbook.dat";

class AddressList : public testing::Test {
 protected:
  AddressList() {
    EXPECT_TRUE(CPersonList::CreateNew(path, FALSE));
    EXPECT_TRUE(list.Open(path));
  }
  unsigned int add(const char* name, const char* address) {
    unsigned int id = CPerson::noPerson;
    EXPECT_TRUE(list.AddPerson(name, address, id));
    return id;
  }
  std::string names() {
    std::string all;
    CPerson person;
    for (unsigned int id = 0; id <= list.GetMaxPersonID(); ++id)
      if (list.GetPerson(id, person)) all += std::to_string(id) + person.GetDisplayName() + " ";
    return all;
  }
  CPersonList list{nullptr};
};

TEST_F(AddressList, HasAFixedForm) {
  EXPECT_EQ(add("Smith, John", "js@example.org"), 0u);
  list.Close();
  const CString content = contentOf(path);
  EXPECT_EQ(content.GetLength(), 151);
  EXPECT_EQ(content.Left(33), "Qvnt;plist;500Qple;500 Smith John");
  EXPECT_EQ(content.Mid(87, 14), "js@example.org");
}

TEST_F(AddressList, KeepsNumbersUntilItIsCompacted) {
  for (const char* name : {"Ann", "Bob", "Cid"}) add(name, "x@example.org");
  EXPECT_TRUE(list.DeletePerson(1));
  EXPECT_EQ(names(), "0Ann 2Cid ");
  EXPECT_FALSE(list.EditPerson(7, "Eve", "e@example.org"));
  EXPECT_TRUE(list.EditPerson(2, "Cid", "cid@example.org"));
  EXPECT_TRUE(list.PersonIsInList("Cid", "cid@example.org"));
  EXPECT_FALSE(list.PersonIsInList("Cid", "x@example.org"));
  list.Close();
  EXPECT_EQ(contentOf(path)[159], 'X');
  EXPECT_TRUE(CPersonList::CompactPersonList(path));
  EXPECT_EQ(contentOf(path).GetLength(), 14 + 2 * 137);
  ASSERT_TRUE(list.Open(path));
  EXPECT_EQ(names(), "0Ann 1Cid ");
}

TEST_F(AddressList, LosesNobodyBehindADamagedRecord) {
  for (const char* name : {"Ann", "Bob", "Cid"}) add(name, "x@example.org");
  list.Close();
  CString content = contentOf(path);
  content.SetAt(14 + 137, '?');
  RewriteFile(path, content + "piece");
  ASSERT_TRUE(list.Open(path));
  EXPECT_EQ(names(), "0Ann ");
  unsigned int id = 0;
  EXPECT_FALSE(list.AddPerson("Dan", "d@example.org", id));
  EXPECT_FALSE(CPersonList::CompactPersonList(path));  // it is open
  list.Close();
  ASSERT_TRUE(CPersonList::CompactPersonList(path));
  ASSERT_TRUE(list.Open(path));
  EXPECT_EQ(names(), "0Ann 1Cid ");
}

TEST_F(AddressList, StaysWholeWhenTheDiskHasNoRoomToMendIt) {
  constexpr unsigned int count = 60;
  for (unsigned int i = 0; i < count; ++i) add("Ann", "ann@example.org");
  list.Close();
  {
    const FullDisk full;  // after half of them
    EXPECT_FALSE(CPersonList::CompactPersonList(path));
  }
  ASSERT_TRUE(list.Open(path));
  EXPECT_EQ(list.GetMaxPersonID(), count - 1);
}

TEST_F(AddressList, AddsWhoIsNew) {
  unsigned int id = 0;
  add("Ann", "ann@example.org");
  EXPECT_TRUE(list.AddPersonIfUnique("ANN", "Ann@Example.org", id));
  EXPECT_TRUE(list.AddPersonIfNew("Other", "ANN@example.org", id));
  EXPECT_EQ(names(), "0Ann ");
  EXPECT_TRUE(list.AddPersonIfUnique("Annie", "ann@example.org", id));
  EXPECT_FALSE(list.AddPersonIfNew("Mail Delivery System", "mailer-daemon@example.org", id));
  EXPECT_EQ(names(), "0Ann 1Annie ");
  add(CString('n', 70), CString('a', 70));
  CPerson person;
  EXPECT_TRUE(list.GetPerson(2, person));
  EXPECT_EQ(CString(person.GetDisplayName()), CString('n', 64));
  EXPECT_TRUE(list.AddressIsInList(CString('A', 70)));
  EXPECT_TRUE(list.AddPersonIfUnique(CString('n', 70) + ",", CString('a', 70), id));
  EXPECT_EQ(list.GetMaxPersonID(), 2u);
}

TEST(AddressLists, OpenForOneAtATime) {
  ASSERT_TRUE(CPersonList::CreateNew(path, FALSE));
  EXPECT_FALSE(CPersonList::CreateNew(path, FALSE));
  CPersonList first(nullptr), second(nullptr);
  EXPECT_TRUE(first.Open(path));
  EXPECT_FALSE(second.Open(path));
  first.Close();
  EXPECT_TRUE(second.Open(path));
  second.Close();
}

TEST(AddressLists, KnowWhatAnAddressLooksLike) {
  const std::pair<const char*, int> cases[] = {{"a@b.c", 1},   {"@b.c", 0},    {"a@b", 0},
                                               {"a b@c.d", 0}, {"a@b.c d", 0}, {"a.b@c", 0}};
  for (const auto& [address, expected] : cases)
    EXPECT_EQ(CPersonList::AddressIsValidInternetAddress(address), expected) << address;
  EXPECT_FALSE(CPersonList::IsValidAddress("<a@b.c>"));
  EXPECT_TRUE(CPersonList::IsValidName(""));
}

}  // namespace
