/*
 * Checks that a location, with its dialing rules, device and access numbers, survives being saved,
 * loaded, renamed and deleted. Save() writes to two places, the suite's key and the telephony key
 * of the system, and a CLocation made with a name loads what belongs to it. The tests compare such
 * objects or read the keys directly. Dialing follows the current location, so SetDefault() comes
 * after Save() and before any number is dialed. Two tests use programs of their own to kill and to
 * read.
 */
#include "tests/suite/accessbook/support.h"
#include "tests/support/second_program.h"

namespace {

constexpr char suiteKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Locations\\";
constexpr char systemKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations";

CString keyOf(const char* name) { return CString(suiteKey) + name; }

// Puts a blank after each name, the last one too, so two locations give "Home Work ". The order is
// that of the store.
std::string names() {
  CStringArray list;
  CLocation::GetLocations(list, FALSE);
  std::string text;
  for (const CString& name : list) text += std::string(name.view()) + ' ';
  return text;
}

// The system's part lies in another place on each family of Windows.
class Location : public testing::TestWithParam<platform::WindowsVersion> {
 protected:
  // The version has to be set before the first Save(), as it decides where the system's part goes.
  void SetUp() override { platform::setWindowsVersion(GetParam()); }
};

INSTANTIATE_TEST_SUITE_P(OnWindows, Location,
                         testing::Values(platform::WindowsVersion::Windows95,
                                         platform::WindowsVersion::Windows98,
                                         platform::WindowsVersion::Windows2000),
                         [](const auto& each) -> std::string {
                           // GoogleTest takes letters and digits only in the name of a parameter.
                           if (each.param == platform::WindowsVersion::Windows95) return "95";
                           return each.param == platform::WindowsVersion::Windows98 ? "98" : "2000";
                         });

TEST_P(Location, ComesBackAsItWasSaved) {
  CLocation home = atlanta();
  home.m_entry.m_strOutsideAccess = "9,";
  home.m_entry.m_strLongDistanceAccess = "8,";
  home.SetDisableCallWaitingPrefix(" *70, ");
  home.m_bNewLocalNumber = TRUE;
  home.m_strLocalNumber = "555-0100";
  home.m_dwLastDialedID = 77;
  choose(home, {accessNumber("404", "555", "1212", 77), accessNumber("770", "666", "1212", 78)});
  // Save() turns this wish into toll prefixes and clears it. Only 555 gets on the list, because
  // the other number has another area code, 770, hence the one prefix below.
  home.m_bDialAsLongDistance = TRUE;
  ASSERT_EQ(home.Save(), 0);
  EXPECT_FALSE(home.m_bDialAsLongDistance);
  EXPECT_TRUE(home.CheckTollPrefixList());

  CLocation loaded("Home");
  EXPECT_EQ(loaded, home);
  EXPECT_EQ(loaded.m_entry.m_arTollPrefixes.GetSize(), 1);
  EXPECT_EQ(loaded.m_entry.m_dwOptions,
            DWORD(CLocation::optionTone | CLocation::optionCallWaiting));
  EXPECT_TRUE(loaded.m_bNewLocalNumber);
  EXPECT_STREQ(loaded.m_strLocalNumber, "555-0100");
  // Saving again changes nothing, neither here nor there.
  ASSERT_EQ(loaded.Save(), 0);
  // Found through the ID 77 saved above, which has to survive the second Save() as well.
  CPhoneNumber last;
  CLocation again("Home");
  EXPECT_EQ(again, home);
  EXPECT_EQ(again.GetLastDialedNumber(last), 0);
  EXPECT_EQ(last.m_dwID, 77u);
  EXPECT_EQ(names(), "Home ");
}

TEST_P(Location, AnotherBecomesCurrentWhenTheCurrentOneGoes) {
  for (const char* name : {"A", "B", "C"}) {
    CLocation location = atlanta(name);
    ASSERT_EQ(location.Save(), 0);
  }
  ASSERT_EQ(CLocation::SetDefault("A"), 0);
  EXPECT_STREQ(CLocation::GetDefault(), "A");
  // B moves up as the first one left. Deleting A again gives 1, as there is no such location,
  // while an empty name gives 0 and deletes nothing.
  EXPECT_EQ(CLocation().Delete("A"), 0);
  EXPECT_STREQ(CLocation::GetDefault(), "B");
  EXPECT_EQ(CLocation().Delete("A"), 1);
  EXPECT_EQ(CLocation().Delete(""), 0);
  // A new one takes no other's place.
  CLocation fourth = atlanta("D");
  ASSERT_EQ(fourth.Save(), 0);
  EXPECT_EQ(names(), "B C D ");
  EXPECT_STREQ(CLocation::GetDefault(), "B");
  EXPECT_EQ(CLocation("C").m_entry.m_strName, CString("C"));
}

TEST_P(Location, LetterCaseMakesNoOtherName) {
  CLocation home = atlanta("Home");
  ASSERT_EQ(home.Save(), 0);
  CLocation work = atlanta("Work");
  ASSERT_EQ(work.Save(), 0);
  // A new object with the same name in other letters replaces the stored one. It keeps its place
  // before Work and takes the new spelling.
  CLocation again = atlanta("HOME");
  again.m_strLocalNumber = "555-0100";
  ASSERT_EQ(again.Save(), 0);
  EXPECT_EQ(names(), "HOME Work ");
  EXPECT_STREQ(CLocation("home").m_strLocalNumber, "555-0100");
  EXPECT_EQ(CLocation::SetDefault("home"), 0);
  EXPECT_EQ(CLocation().Delete("hOME"), 0);
  EXPECT_EQ(names(), "Work ");
  EXPECT_STREQ(CLocation::GetDefault(), "Work");
}

TEST(LocationStore, NoneTakesTheNameOfAnother) {
  CLocation home = atlanta("Home"), work = atlanta("Work");
  ASSERT_EQ(home.Save(), 0);
  ASSERT_EQ(work.Save(), 0);
  // Unlike a new object, this one was loaded as Work, so saving it as "home" would be a renaming
  // onto another location. That is refused, and both stay as they were.
  CLocation renamed("Work");
  renamed.m_entry.m_strName = "home";
  EXPECT_EQ(renamed.Save(), 1);
  EXPECT_EQ(CLocation("Home"), home);
  EXPECT_EQ(CLocation("Work"), work);
}

TEST(LocationStore, KeepsTheNumbersFormWhateverACityIsCalled) {
  CLocation home = atlanta();
  CPhoneNumber number = accessNumber("202", "555", "1212", 77);
  number.m_strCity = "Washington, DC";
  number.m_strServices = "V90";
  choose(home, {number});
  ASSERT_EQ(home.Save(), 0);
  // A comma separates the fields, so the one in the city becomes a blank beside the blank that was
  // already there. Otherwise DC would be read as the state and the rest would shift.
  EXPECT_EQ(textIn(keyOf("Home"), "Phone0"), "77,202,555,1212,Washington  DC,GA,1,1,0,V90");
  CLocation::Numbers numbers;
  CLocation("Home").GetPhoneNumbers(numbers);
  ASSERT_EQ(numbers.GetSize(), 1);
  CString canonical;
  numbers[0].GetCanonical(canonical);
  EXPECT_STREQ(canonical, "+1 (202) 555-1212");
}

TEST(LocationStore, StaysAsItWasWhenItCantBeSaved) {
  CLocation home = atlanta();
  choose(home, {accessNumber("404", "555", "1212", 77)});
  ASSERT_EQ(home.Save(), 0);
  CLocation broken = home;
  // Without a device the location can't be saved. The changed area code shows whether anything was
  // written before the refusal.
  broken.SetDevice(CDevice());
  broken.m_entry.m_strAreaCode = "999";
  EXPECT_EQ(broken.Save(), 2);
  EXPECT_EQ(CLocation("Home"), home);
  CLocation nameless = home;
  // A backslash would make a key below another one in the registry, so it can't be part of a name.
  for (const char* name : {"", "Home\\Sub"}) {
    nameless.m_entry.m_strName = name;
    EXPECT_EQ(nameless.Save(), 1) << name;
  }
  EXPECT_EQ(CLocation("Home"), home);
}

TEST(LocationStore, ADamagedOneCanBeDeleted) {
  for (const char* const name : {"Home", "Work"}) {
    CLocation location = atlanta(name);
    ASSERT_EQ(location.Save(), 0);
  }
  CRegistry registry;
  // Only the suite's part goes, and with it the device. The system's part still lists the
  // location, so Delete() has to work on what Load() refuses.
  ASSERT_TRUE(registry.Connect(HKEY_LOCAL_MACHINE) && registry.DeleteKey(keyOf("Home")));
  ASSERT_EQ(CLocation().Load("Home"), 2) << "it has lost its device";
  EXPECT_EQ(CLocation().Delete("Home"), 0);
  EXPECT_EQ(names(), "Work ");
}

// What belongs together says the same number everywhere.
TEST(LocationStore, AKillLeavesTheOldOneOrTheNewOne) {
  // Area code and both numbers carry the same three digits, so a mixture of two savings can be
  // told from a whole one.
  const auto numbered = [](int number) {
    const std::string text = std::to_string(number);
    CLocation location = atlanta();
    location.m_entry.m_strAreaCode = text.c_str();
    choose(location, {accessNumber(text.c_str(), "555", "1212", 77),
                      accessNumber(text.c_str(), "666", "1212", 78)});
    return location;
  };
  for (int run = 0; run < 40; ++run) {
    SecondProgram writer([&](const auto& tell) {
      // The first saving is complete before the test hears of it, so there is a location to find
      // however early the kill comes. After 999 the numbers begin again at 100.
      numbered(100).Save();
      tell(1);
      for (int i = 101;; i = i == 999 ? 100 : i + 1) numbered(i).Save();
    });
    // The pause below differs from run to run and stays under 5 milliseconds: run 1 waits 997
    // microseconds, run 6 waits 982. So the kills meet different steps of a saving.
    ASSERT_EQ(writer.told(), 1u);
    ::usleep(static_cast<unsigned>(run) * 997 % 5000);
    writer.kill();
    // Reads in a new program, which has only the registry to go by and nothing left over in
    // memory.
    SecondProgram reader([&](const auto& tell) {
      const CLocation found("Home");
      CLocation::Numbers numbers;
      found.GetPhoneNumbers(numbers);
      const bool fit = std::ranges::all_of(numbers, [&](const CPhoneNumber& number) {
        return number.m_strAreaCode == found.m_entry.m_strAreaCode;
      });
      // The count is needed as well, since all_of() is also true for an empty list.
      tell(numbers.GetSize() == 2 && fit ? 1 : 2);
    });
    ASSERT_EQ(reader.told(), 1u) << "run " << run;
  }
}

TEST(LocationStore, ANetworkLocationHasNoNumbers) {
  CLocation home = atlanta();
  choose(home, {accessNumber("404", "555", "1212", 77)});
  ASSERT_EQ(home.Save(), 0);
  CDevice card;
  card.SetName("Card");
  card.SetType(CDevice::typeNetworkAdapter);
  home.SetDevice(card);
  ASSERT_EQ(home.Save(), 0);
  // A network card dials nothing, so saving removes the numbers of the modem. Loading succeeds
  // without them, whereas a modem without a number is refused.
  EXPECT_EQ(textIn(keyOf("Home"), "Phone0"), "no value");
  EXPECT_EQ(home.Load(), 0);
}

TEST(LocationStore, WritesWhatTheTelephoneSystemReads) {
  CLocation home = atlanta();
  home.m_entry.m_arTollPrefixes.Add(555);
  home.m_entry.m_arNoPrefixAreaCodes.Add(770);
  CLocation::Rules rules;
  // Asks for the area code but not for the 1 before it, and only for the exchange 555.
  CAreaCodeRule rule;
  rule.m_strAreaCodeToCall = "678";
  rule.m_dwFlags = CAreaCodeRule::dialAreaCode;
  rule.m_prefixes.Add("555");
  rules.Add(rule);
  home.SetAreaCodeRules(rules);
  ASSERT_EQ(home.Save(), 0);
  const CString key = CString(systemKey) + "\\Location1";
  EXPECT_EQ(textIn(key, "TollList"), ",555,");
  EXPECT_EQ(numberIn(key, "Country"), 1u);
  EXPECT_EQ(CLocation("Home"), home);
  ASSERT_EQ(home.SetDefault(), 0);
  // One case for each way to dial from area code 404: the exchange 555 is on the toll list, so
  // even the own area gets 1 and its code. 770 is among the codes without a 1, 678 follows the
  // rule, and 212 is plain long distance.
  for (const auto& [areaCode, dialed] :
       {std::pair("404", "T14045551212"), std::pair("770", "T7705551212"),
        std::pair("678", "T6785551212"), std::pair("212", "T12125551212")}) {
    CString text;
    accessNumber(areaCode, "555", "1212").GetDialPhone(text);
    EXPECT_STREQ(text, dialed);
  }
}

TEST(LocationStore, ForgetsALastNumberThatIsNotChosenAnyMore) {
  CLocation home = atlanta();
  choose(home, {accessNumber("404", "555", "1212", 77)});
  ASSERT_EQ(home.Save(), 0);
  // An ID that isn't among the chosen numbers is accepted here. Asking for the number then fails,
  // empties the one passed in and removes the stored ID, so the mistake doesn't come up again.
  EXPECT_EQ(home.SetLastDialedNumber(99), 0);
  CPhoneNumber number = accessNumber("1", "2", "3", 4);
  EXPECT_LT(home.GetLastDialedNumber(number), 0);
  EXPECT_EQ(number.m_dwID, 0u);
  EXPECT_EQ(numberIn(keyOf("Home"), "LastDialedID"), 0xDEADu);
  EXPECT_EQ(CLocation().GetLastDialedNumber(number), 1);
}

// The whole number stands in one field; there is no exchange to put on the list.
TEST(LocationStore, DialsANumberWithoutExchangeAsTheOthers) {
  CLocation home = atlanta();
  choose(home, {accessNumber("404", "", "5551212"), accessNumber("404", "666", "1212")});
  // The exchange 666 is missing from the list. Once it is added the check holds, so the number
  // without an exchange must not count as missing.
  EXPECT_FALSE(home.CheckTollPrefixList());
  home.ManageTollPrefixList(TRUE);
  EXPECT_TRUE(home.CheckTollPrefixList());
}

TEST(LocationStore, FindsAFreeName) {
  EXPECT_STREQ(CLocation::GetUniqueLocationName(), "MyLocation");
  for (const char* name : {"MyLocation", "MyLocation (2)"}) {
    CLocation location = atlanta(name);
    ASSERT_EQ(location.Save(), 0);
  }
  // The first free suffix is taken, counting from 2.
  EXPECT_STREQ(CLocation::GetUniqueLocationName(), "MyLocation (3)");
  EXPECT_EQ(CLocation().Load("Nowhere"), 1);
  EXPECT_EQ(CLocation().Load("MyLocation"), 3) << "a modem without a number";
}

TEST(LocationStore, KnowsWhereAreaCodesAreDialed) {
  EXPECT_TRUE(IsAreaCodeRequired(1));
  EXPECT_TRUE(IsAreaCodeRequired(44));
  // A country that doesn't dial area codes gives FALSE, and so does a code that belongs to no
  // country.
  EXPECT_FALSE(IsAreaCodeRequired(45));
  EXPECT_FALSE(IsAreaCodeRequired(9999));
  // The leading zero is dropped where it is only dialed within the country, so 030 becomes 30 for
  // 49. A lone 0 stays, as nothing would be left, and for 39 the zero is part of the code.
  for (const auto& [written, country, areaCode] : {std::tuple("030", DWORD{49}, "30"),
                                                   {"30", DWORD{49}, "30"},
                                                   {"0", DWORD{49}, "0"},
                                                   {"02", DWORD{39}, "02"},  // Milan's own
                                                   {"812", DWORD{7}, "812"},
                                                   {"", DWORD{49}, ""}})
    EXPECT_STREQ(GetAreaCodeFrom(written, country), areaCode) << country;
}

}  // namespace
