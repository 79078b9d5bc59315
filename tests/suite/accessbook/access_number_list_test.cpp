/*
 * Checks how access numbers are read from text files, joined with the user's own, saved and
 * searched, and how the messages about them are cached. A CPhoneList knows its file from the start
 * but reads it only in Invoke(), where TRUE puts the user's rows before the provider's. Save()
 * writes back just the user's. Tests that depend on the installed suite call installTo() first,
 * because files are then looked for in the registered folder.
 */
#include "suite/basekit/registry/shared_keys.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/bench/speed.h"
#include "tests/suite/accessbook/support.h"

namespace {

// The program that runs may be another one, such as setup on its medium.
void installTo(const char* folder) {
  // Makes one level only, so the parent has to exist. A folder that is already there does no harm,
  // as the result isn't looked at.
  CreateDirectory(folder, nullptr);
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", CString(folder));
}

class AccessNumberList : public testing::Test {
 protected:
  void SetUp() override {
    CreateDirectory("C:\\Lists", nullptr);
    ASSERT_TRUE(SetCurrentDirectory("C:\\Lists"));
  }
  // Built before SetUp() has made the folder, so nothing may be read here. Each test writes the
  // file first and then calls Invoke().
  CPhoneList list{CString("C:\\Lists\\phones.txt")};
};

TEST_F(AccessNumberList, ReadsTheProvidersRows) {
  // Three of these seven lines are numbers. The heading, the stars, the empty line and the row
  // with too few fields are passed over without an error. The first row also has a seventeenth
  // field, one more than the list knows.
  writeFile("C:\\Lists\\phones.txt",
            "COLUMNS=COUNTRY|STATE|CITY\r\n"
            "1|NY|  NEW YORK |212|555|1212|V90|L|77|56K|3|Y|R|4|5|6|beyond\r\n"
            "*****\r\n\r\n"
            "1| |TOLL FREE|800|555|0100|||78\r\n"
            "999|999|9999\r\n"
            "44||o'neill-upon-sea|20||7946 0018||||||n|x\r\n");
  ASSERT_EQ(list.Invoke(FALSE), 0);
  ASSERT_EQ(list.GetSize(), 3);
  const CPhoneNumber& first = list[0];
  // The blanks around the name are gone and its capitals are kept only at the start of each word.
  // TOLL FREE below stays as written, and in O'Neill-Upon-Sea a word also begins after an
  // apostrophe or a hyphen.
  EXPECT_STREQ(first.m_strCity, "New York");
  EXPECT_EQ(first.m_dwCountryCode, 1u);
  EXPECT_EQ(first.m_dwID, 77u);
  EXPECT_STREQ(first.m_strSpeed, "56K");
  EXPECT_EQ(first.m_lLoginScriptID, 3);
  EXPECT_TRUE(first.m_bDisplay);
  EXPECT_EQ(first.m_lDeploymentStatus, CPhoneNumber::statusR);
  EXPECT_EQ(first.m_lMigrationID, 4);
  EXPECT_EQ(first.m_lShortMsgID, 5);
  EXPECT_EQ(first.m_lSelectionMsgID, 6);
  EXPECT_STREQ(list[1].m_strCity, "TOLL FREE");
  EXPECT_STREQ(list[1].m_strState, "");
  EXPECT_STREQ(list[2].m_strCity, "O'Neill-Upon-Sea");
  // The row says "x", which is no known status, and gets statusD.
  EXPECT_EQ(list[2].m_lDeploymentStatus, CPhoneNumber::statusD);
}

TEST_F(AccessNumberList, EndsAtARowOfAnUnknownCountry) {
  writeFile("C:\\Lists\\phones.txt",
            "1|GA|A|404|555|1|\n7777|GA|B|404|555|2|\n1|GA|C|404|555|3|\n");
  // The bad row ends the reading: A before it stays in the list, C after it is never reached.
  EXPECT_EQ(list.Invoke(FALSE), 13);
  EXPECT_EQ(list.GetSize(), 1);
  EXPECT_EQ(list.SetFile(""), 87);
  writeFile("C:\\Lists\\phones.txt", "");
  // An empty file counts as bad data, with the same 13 as above, while a missing one has its own
  // result.
  EXPECT_EQ(list.Invoke(FALSE), 13);
  DeleteFile("C:\\Lists\\phones.txt");
  EXPECT_EQ(list.Invoke(FALSE), CFileException::fileNotFound);
}

TEST_F(AccessNumberList, WritesTheUsersNumbersSoThatTheyComeBack) {
  CPhoneNumber own = accessNumber("404", "555", "1212");
  own.m_strServices = "svc";
  own.m_bUserEntered = TRUE;
  list.Add(own);
  list.Add(accessNumber("770", "555", "0000", 77));
  CPhoneNumber damaging = own;
  damaging.m_strCity = "Wash|ington\n1";
  list.Add(damaging);
  CPhoneNumber homeless = own;  // of no country
  homeless.m_dwCountryID = homeless.m_dwCountryCode = 0;
  list.Add(homeless);
  // Of the four numbers the one with ID 77 is left out, as the user didn't enter it. The separator
  // and the line break within a city become blanks, since either would break the row when it is
  // read again.
  ASSERT_EQ(list.Save("C:\\Lists\\UserPhones.txt"), 0);
  EXPECT_EQ(contentOf("C:\\Lists\\UserPhones.txt"),
            "1|GA|Atlanta|404|555|1212|svc|||||Y\r\n"
            "1|GA|Wash ington 1|404|555|1212|svc|||||Y\r\n"
            "0|GA|Atlanta|404|555|1212|svc|||||Y\r\n");

  writeFile("C:\\Lists\\phones.txt", "1|GA|ATLANTA|770|555|0000|||77\r\n");
  list.Reset();
  ASSERT_EQ(list.Invoke(TRUE), 0);
  // Three rows of the user and one of the provider. The user's number without a country comes back
  // too, although an unknown country such as 7777 ends the reading.
  ASSERT_EQ(list.GetSize(), 4);
  EXPECT_TRUE(list[0].m_bUserEntered);
  EXPECT_EQ(list[0].m_dwID, 0u);
  EXPECT_EQ(list[2].m_dwCountryCode, 0u);
  EXPECT_FALSE(list[3].m_bUserEntered);
}

TEST_F(AccessNumberList, KeepsTheUsersNumbersBesideTheInstalledList) {
  installTo("C:\\Suite");
  writeFile("C:\\Suite\\phones.txt", "1|GA|ATLANTA|770|555|0000|||77\r\n");
  CPhoneNumber own;
  own.Set("404", "555", "1212", "Atlanta", "GA", 1, 1, 0, TRUE, FALSE);
  list.Add(own);
  ASSERT_EQ(list.Save(), 0);
  // The current folder, C:\Lists, holds no phones.txt, so the bare name has to lead to the
  // installed folder.
  CPhoneList read(CString("phones.txt"));
  ASSERT_EQ(read.Invoke(TRUE), 0);
  ASSERT_EQ(read.GetSize(), 2);
  EXPECT_STREQ(read[0].m_strNumber, "1212");
}

TEST_F(AccessNumberList, LosesNoRowOfTheUsersOwnFile) {
  const std::string rows =
      "1|GA|Atlanta|404|555|0001||||||Y\r\n"
      "7777|XX|Nowhere|404|555|0002||||||Y\r\n"
      "1|GA|Atlanta|404|555|0003||||||Y\r\n";
  writeFile("C:\\Lists\\UserPhones.txt", rows);
  writeFile("C:\\Lists\\phones.txt", "1|GA|ATLANTA|770|555|0000|||77\r\n");
  ASSERT_EQ(list.Invoke(TRUE), 0);
  // Only 0001 and the provider's row are in the list, because 7777 ended the user's file. Save()
  // must still carry over 0002 and 0003, or one bad row would cost the user the rest.
  EXPECT_EQ(list.GetSize(), 2);
  ASSERT_EQ(list.Save("C:\\Lists\\UserPhones.txt"), 0);
  const std::string saved = contentOf("C:\\Lists\\UserPhones.txt");
  for (const char* number : {"|0001|", "|0002|", "|0003|"}) {
    EXPECT_NE(saved.find(number), std::string::npos) << number << " in\n" << saved;
  }
}

TEST_F(AccessNumberList, LoadsManyNumbersQuickly) {
  constexpr int count = 50000;
  std::string rows;
  for (int i = 0; i < count; ++i) {
    rows += "1|GA|SOME CITY OF GEORGIA|404|" + std::to_string(200 + i % 800) + '|' +
            std::to_string(100000 + i) + "|V90|L|" + std::to_string(i) + "|56K|0|Y|D|0|0|0\r\n";
  }
  writeFile("C:\\Lists\\phones.txt", rows);
  // In processor time, since other tests run beside this one.
  const auto milliseconds = [] { return std::clock() * 1000 / CLOCKS_PER_SEC; };
  const auto start = milliseconds();
  ASSERT_EQ(list.Invoke(FALSE), 0);
  const auto loaded = milliseconds();
  ASSERT_EQ(list.GetSize(), count);
  int found = 0;
  // The digits 149999 belong to i = 49999, the last row, so the one match also proves that the
  // whole file was loaded.
  for (int i = 0; i < count; ++i) found += list[i].IsPhoneNumberEqual("149-999") ? 1 : 0;
  const auto searched = milliseconds();
  EXPECT_EQ(found, 1);
  speed::reportWait("50,000 access numbers loaded", static_cast<double>(loaded - start) / 1000,
                    0.5);
  speed::reportWait("- searched", static_cast<double>(searched - loaded) / 1000);
#if defined __OPTIMIZE__ && !defined __SANITIZE_ADDRESS__ && !defined __SANITIZE_THREAD__
  // Limits in milliseconds, for optimized builds only: without optimization or with a sanitizer
  // the same work takes far longer.
  EXPECT_LT(loaded - start, 1500);
  EXPECT_LT(searched - loaded, 150);
#endif
}

TEST(AccessMessages, AreReadOnceAndKnowWhatWasShown) {
  installTo("C:\\Suite");
  const CString path = "C:\\Suite\\PhoneMsgs.txt";
  EXPECT_STREQ(GetPopMessage(5, nullptr), "");
  writeFile(path, "ID|TEXT\r\n5|old\r\nno message\r\n5|Call {ID}\\nnow | today\r\n");
  CMapStringToString tokens;
  tokens.SetAt("{ID}", "77");
  // The later of two rows with the same ID wins. Only the first bar separates, so the second stays
  // in the text, the written \n becomes a line break and {ID} is replaced from the map.
  EXPECT_STREQ(GetPopMessage(5, &tokens), "Call 77\nnow | today");
  writeFile(path, "ID|TEXT\r\n5|new\r\n");
  EXPECT_EQ(CachePopMessages(FALSE), 0);
  // FALSE keeps what was read before, even though the file has changed; TRUE reads it again.
  EXPECT_STREQ(GetPopMessage(5, &tokens), "Call 77\nnow | today");
  EXPECT_EQ(CachePopMessages(TRUE), 0);
  EXPECT_STREQ(GetPopMessage(5, &tokens), "new");
  DeleteFile(path);
  EXPECT_EQ(CachePopMessages(TRUE), CFileException::fileNotFound);

  EXPECT_FALSE(GetDisplayedPopMessage(77, 5, "new"));
  EXPECT_TRUE(SetDisplayedPopMessage(77, 5, "new"));
  EXPECT_TRUE(GetDisplayedPopMessage(77, 5, "new"));
  // A message counts as shown only for the same number, the same message ID and exactly the same
  // text, so a reworded one appears again.
  EXPECT_FALSE(GetDisplayedPopMessage(77, 5, "New"));
  EXPECT_FALSE(GetDisplayedPopMessage(77, 6, "new"));
}

}  // namespace
