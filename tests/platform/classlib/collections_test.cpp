/*
 * Checks the arrays, lists, maps and runtime classes of the class library where the suite's code
 * leans on their finer behavior. That includes elements passed back into their own container,
 * entries removed in the middle of a walk, and classes looked up by name. Address plays the part
 * of an element type that is awkward to assign, and it is also the class that the last test makes
 * by name.
 */
#include "platform/classlib/classlib.h"

using testing::ElementsAre;

namespace {

// As the suite's own records: it can only be assigned from an object with a name.
class Address : public CObject {
  DECLARE_SERIAL(Address)
 public:
  Address() = default;
  explicit Address(LPCSTR name) : m_name(name) {}
  Address(const Address&) = default;
  Address* operator=(Address& other) {
    m_name = other.m_name;
    return this;
  }
  void Serialize(CArchive& archive) override {
    if (archive.IsStoring()) {
      archive << m_name;
    } else {
      archive >> m_name;
    }
  }
  CString m_name;
};
// This also enters the class under its name, which FromName needs in the last test.
IMPLEMENT_SERIAL(Address, CObject, 1)

template <class Array>
std::vector<std::string> textsOf(const Array& array) {
  return {array.begin(), array.end()};
}

}  // namespace

TEST(Collections, ArraysInsertRemoveAndGrow) {
  CStringArray words;
  words.Add("b");
  // The argument refers into the array that is about to move its elements, so the value must
  // survive that.
  words.InsertAt(0, words[0], 2);
  // Index 4 lies beyond the three elements, so an empty one fills index 3.
  words.InsertAt(4, "e");
  EXPECT_THAT(textsOf(words), ElementsAre("b", "b", "b", "", "e"));
  words.RemoveAt(1, 3);
  // Inserts the array into itself: b, e becomes b, then b, e, then e.
  words.InsertAt(1, &words);
  EXPECT_THAT(textsOf(words), ElementsAre("b", "b", "e", "e"));
  // Again a reference into the array, now while it has to grow many times.
  for (int i = 0; i < 1000; ++i) words.Add(words[0]);
  EXPECT_EQ(words.GetSize(), 1004);

  CArray<Address, Address&> addresses;
  for (const char* name : {"Alice", "Bob", "Carol"}) {
    Address address(name);
    addresses.Add(address);
  }
  // Closing the gap has to work although an Address can't be assigned from a const object or a
  // temporary.
  addresses.RemoveAt(0);
  EXPECT_STREQ(addresses[0].m_name, "Bob");
  EXPECT_STREQ(addresses[1].m_name, "Carol");
}

TEST(Collections, AnIndexOutsideIsAnError) {
  CDWordArray numbers;
  numbers.Add(5);
  // With one element, these are the nearest indexes outside on either side.
  for (const int index : {-1, 1}) {
    try {
      numbers[index] = 1;
      ADD_FAILURE() << index;
    } catch (CInvalidArgException* error) {
      error->Delete();
    }
  }
}

TEST(Collections, ListsAreWalkedWhileElementsGo) {
  CList<int, int> jobs;
  for (int i = 1; i <= 6; ++i) jobs.AddTail(i);
  for (POSITION next = jobs.GetHeadPosition(); next;) {
    // GetNext moves on before the entry is removed, so next never points at one that is gone.
    const POSITION here = next;
    if (jobs.GetNext(next) % 2 == 0) jobs.RemoveAt(here);
  }
  jobs.AddHead(0);
  std::vector<int> backwards;
  for (POSITION next = jobs.GetTailPosition(); next;) backwards.push_back(jobs.GetPrev(next));
  EXPECT_THAT(backwards, ElementsAre(5, 3, 1, 0));
  EXPECT_EQ(jobs.Find(6), nullptr);
  EXPECT_EQ(jobs.RemoveHead(), 0);
  EXPECT_EQ(jobs.RemoveTail(), 5);
  EXPECT_EQ(jobs.GetCount(), 2);
}

TEST(Collections, MapsKeepTheOrderOfTheirKeys) {
  CMapStringToString tokens;
  for (int i = 0; i < 500; ++i) {
    CString key;
    key.Format("{T%d}", i);
    tokens[key] = "x";
  }
  tokens["{T7}"] = "seven";
  CString key, value;
  int index = 0;
  // The walk follows the order in which keys were first added: {T10} comes after {T9}, where
  // sorting as text would put it behind {T1}. Setting {T7} again doesn't move it, and removing the
  // current entry doesn't disturb the walk.
  for (POSITION next = tokens.GetStartPosition(); next; ++index) {
    tokens.GetNextAssoc(next, key, value);
    EXPECT_EQ(std::string(key), "{T" + std::to_string(index) + "}");
    if (index != 7) {
      EXPECT_TRUE(tokens.RemoveKey(key)) << key;
    }
  }
  EXPECT_EQ(index, 500);
  EXPECT_EQ(tokens.GetCount(), 1);
  EXPECT_TRUE(tokens.Lookup("{T7}", value));
  EXPECT_STREQ(value, "seven");
  EXPECT_FALSE(tokens.Lookup("{T8}", value));
  EXPECT_FALSE(tokens.RemoveKey("{T8}"));
}

TEST(RunTimeClasses, AreMadeByNameAndKnowTheirBases) {
  const CRuntimeClass* const found = CRuntimeClass::FromName("Address");
  ASSERT_EQ(found, RUNTIME_CLASS(Address));
  // The caller owns what CreateObject returns.
  const std::unique_ptr<CObject> made(found->CreateObject());
  EXPECT_TRUE(made->IsKindOf(RUNTIME_CLASS(CObject)));
  EXPECT_FALSE(made->IsKindOf(RUNTIME_CLASS(CException)));
  EXPECT_EQ(CRuntimeClass::FromName("address"), nullptr);
  // This class can't be made by name, which gives null and no exception.
  EXPECT_EQ(RUNTIME_CLASS(CFileException)->CreateObject(), nullptr);
  EXPECT_TRUE(CFileException().IsKindOf(RUNTIME_CLASS(CException)));

  CRuntimeClass other = *found;
  other.m_lpszClassName = "Guest";
  {
    // The entry makes the class known for as long as it lives, as a library does while it is
    // loaded.
    const platform::RuntimeClassEntry loaded(&other);
    EXPECT_EQ(CRuntimeClass::FromName("Guest"), &other);
  }
  EXPECT_EQ(CRuntimeClass::FromName("Guest"), nullptr);
}
