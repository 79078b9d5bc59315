/*
 * Checks product records and the list that hands them from one program to another through a file
 * in the temporary folder. A record is parsed from a line of fields separated by bars. Save writes
 * the list, Serialize(1) reads it into another one, and GetNext then walks through the records.
 */
#include "suite/basekit/programs/products.h"

#include "suite/basekit/files/paths.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char basic[] = "ITEM=A1|name=Basic|MULTIPLES=no|DEFAULT=YES";

std::string archivePath() {
  CString path;
  GetWindowsTempDir(path);
  QvaPathAppend(path, "ohprod.dta");
  return textOf(path);
}

// GetNext moves the list's position, so a second call on the same list finds nothing more.
std::vector<std::string> itemsOf(CProductList& list) {
  std::vector<std::string> items;
  for (CProductData product; list.GetNext(product) == 0;) items.push_back(textOf(product[0]));
  return items;
}

TEST(Products, AreReadFromALine) {
  const CProductData product(basic);
  EXPECT_STREQ(product[CProductData::fieldName], "Basic");
  EXPECT_TRUE(product.IsDefault());
  EXPECT_FALSE(product.IsExclusive());
  // "no" is not a number, and the quantity is then -1.
  EXPECT_EQ(product.GetQuantity(), -1);
  EXPECT_EQ(CProductData("ITEM=A2|MULTIPLES=3|NAME=a=b").GetQuantity(), 3);
  // A record has all 15 fields, however few the line fills.
  EXPECT_EQ(CProductData("A3|Gold").GetSize(), 15);
}

TEST(Products, GoFromOneProgramToAnother) {
  CProductList chosen;
  CProductData first(basic);
  chosen.Add(first);
  chosen.Save();
  // Pins the exact bytes, since both programs must agree on them.
  EXPECT_EQ(readFile(archivePath().c_str()),
            bytesOf("01 00 00 00 0D 00 02 41 31 05 42 61 73 69 63 00 00 00 00 00 02 6E 6F 00 03 "
                    "59 45 53 00 00 00"));
  CProductData second("ITEM=B2");
  chosen.Add(second);
  CProductData seen;
  chosen.GetNext(seen);  // saving after a look at the first keeps them all
  chosen.Save();

  CProductList taken;
  ASSERT_TRUE(taken.Serialize(1));
  EXPECT_THAT(itemsOf(taken), testing::ElementsAre("A1", "B2"));
  EXPECT_EQ(taken.GetNext(seen), 259);
}

TEST(Products, MayBeNone) {
  CProductList list;
  EXPECT_FALSE(list.Load());
  EXPECT_TRUE(list.Serialize(0));
  // Saving an empty list succeeds, but loading afterwards still reports that there is nothing.
  EXPECT_FALSE(list.Load());
}

}  // namespace
