/*
 * Writes dialling locations into the registry and checks what the TAPI translation calls make of
 * them. liveAt rebuilds the Locations key; translate then opens a line application, translates one
 * number, shuts the application down and returns either two strings or an error as text. The
 * registry is the shared state, so a location has to be written before a number is translated. The
 * other tests read TAPI records of variable size in two calls, one that learns the needed size and
 * one with a buffer of that size, and compare the country table with the metadata of
 * libphonenumber.
 */
#include <phonenumbers/phonenumberutil.h>

#include <set>
#include <variant>

#include "platform/registry/countries.h"
#include "platform/registry/registry.h"
#include "platform/telephony/tapi.h"

namespace {

constexpr char locations[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations";

// The type held in content decides the registry type: text becomes REG_SZ, a DWORD becomes
// REG_DWORD. Numbers are spelled DWORD(3) because the variant rejects a plain int as a narrowing
// conversion.
struct Value {
  const char* name;
  std::variant<DWORD, const char*> content;
};

// Creates the key or opens the one that is there, and leaves values alone that are not in the
// list. A failed ASSERT_EQ returns from this helper alone; the calling test runs on.
void write(const std::string& path, const std::vector<Value>& values) {
  HKEY key;
  ASSERT_EQ(RegCreateKey(HKEY_LOCAL_MACHINE, path.c_str(), &key), 0);
  for (const Value& value : values) {
    if (const auto* const text = std::get_if<const char*>(&value.content)) {
      // The size includes the closing null: "404" is stored as 4 bytes.
      RegSetValueEx(key, value.name, 0, REG_SZ, reinterpret_cast<const BYTE*>(*text),
                    static_cast<DWORD>(std::strlen(*text) + 1));
    } else {
      RegSetValueEx(key, value.name, 0, REG_DWORD,
                    reinterpret_cast<const BYTE*>(&std::get<DWORD>(value.content)), sizeof(DWORD));
    }
  }
  RegCloseKey(key);
}

// A location in Atlanta, with more or other values.
void liveAt(const std::vector<Value>& values) {
  // Deletes the subkeys too, so area code rules or lists of an earlier case can't change the next
  // one.
  SHDeleteKey(HKEY_LOCAL_MACHINE, locations);
  write(locations, {{"CurrentID", DWORD(3)}});
  const std::string home = std::string(locations) + "\\Location3";
  write(home, {{"ID", DWORD(3)},
               {"Name", "Home"},
               {"Country", DWORD(1)},
               {"AreaCode", "404"},
               {"Flags", LINELOCATIONOPTION_TONEDIAL}});
  // Written second so that a value of the same name replaces the default: {"AreaCode", "20"} takes
  // the place of "404", and DWORD(0) in Flags turns tone dialling off.
  write(home, values);
}

struct Translated {
  std::string dialable;
  std::string displayable;
};

// The default option asks for the call waiting code, yet the code appears only if the location's
// Flags ask for it as well. A failure is returned in dialable as "error " and the number, so a
// test can compare it like any other result.
Translated translate(const std::string& number,
                     DWORD options = LINETRANSLATEOPTION_CANCELCALLWAITING) {
  HLINEAPP application = 0;
  EXPECT_EQ(lineInitialize(&application, HINSTANCE(), nullptr, nullptr, nullptr), 0);
  // The record begins with DWORD fields, hence the alignment; its strings must fit into the same
  // 400 bytes.
  alignas(8) std::array<char, 400> buffer{};
  auto* const output = reinterpret_cast<LINETRANSLATEOUTPUT*>(buffer.data());
  output->dwTotalSize = buffer.size();
  const LONG result = lineTranslateAddress(application, 0, TAPI_CURRENT_VERSION, number.c_str(), 0,
                                           options, output);
  // Comes before the result is looked at, so a failed translation closes the application too.
  EXPECT_EQ(lineShutdown(application), 0);
  if (result) return {"error " + std::to_string(result), ""};
  // Offsets count from the start of the record. The strings are copied here, before the buffer
  // goes out of scope.
  return {buffer.data() + output->dwDialableStringOffset,
          buffer.data() + output->dwDisplayableStringOffset};
}

TEST(Translation, DialsWhatTheLocationNeeds) {
  const DWORD tone = LINELOCATIONOPTION_TONEDIAL;
  struct Case {
    const char* what;
    std::vector<Value> location;
    const char* number;
    const char* dialable;
    const char* displayable;
  };
  // Digits show how a number is composed. For "abroad" they are T, the access code "9,", 011, then
  // 44, 20 and 79460018, which makes T9,011442079460018. TollList entries match whole: ",444,555,"
  // makes 555 a toll call, while ",55,5551," does not, although one entry is shorter and the other
  // longer than 555. OutsideAccess serves calls in the own area and LongDistanceAccess the others.
  // A number without the leading plus comes back as it is, with neither T nor access code.
  const Case cases[] = {
      {"own area", {}, "+1 (404) 555-1212", "T5551212", "555-1212"},
      {"pulse", {{"Flags", DWORD(0)}}, "+1 (404) 555-1212", "P5551212", "555-1212"},
      {"toll prefix",
       {{"TollList", ",444,555,"}},
       "+1 (404) 555-1212",
       "T14045551212",
       "1 (404) 555-1212"},
      {"other prefix", {{"TollList", ",55,5551,"}}, "+1 (404) 555-1212", "T5551212", "555-1212"},
      {"ten digits",
       {{"Flags", tone | LINELOCATIONOPTION_ALWAYSAREACODE}},
       "+1 (404) 555-1212",
       "T4045551212",
       "(404) 555-1212"},
      {"far away", {}, "+1 (212) 555-1212", "T12125551212", "1 (212) 555-1212"},
      {"Canada", {}, "+1 (416) 555-1212", "T14165551212", "1 (416) 555-1212"},
      {"outside line",
       {{"OutsideAccess", "9,"}, {"LongDistanceAccess", "8,"}},
       "+1 (404) 555-1212",
       "T9,5551212",
       "9, 555-1212"},
      {"outside line, far away",
       {{"OutsideAccess", "9,"}, {"LongDistanceAccess", "8,"}},
       "+1 (212) 555-1212",
       "T8,12125551212",
       "8, 1 (212) 555-1212"},
      {"call waiting",
       {{"Flags", tone | LINELOCATIONOPTION_CANCELCALLWAITING}, {"DisableCallWaiting", "*70,"}},
       "+1 (404) 555-1212",
       "T*70,5551212",
       "*70, 555-1212"},
      {"call waiting is off",
       {{"DisableCallWaiting", "*70,"}},
       "+1 (404) 555-1212",
       "T5551212",
       "555-1212"},
      {"abroad",
       {{"LongDistanceAccess", "9,"}},
       "+44 (20) 7946 0018",
       "T9,011442079460018",
       "9, 011 44 (20) 7946 0018"},
      {"abroad without area", {}, "+45 33 12 34 56", "T0114533123456", "011 45 33 12 34 56"},
      {"from London",
       {{"Country", DWORD(44)}, {"AreaCode", "20"}},
       "+44 (161) 496 0000",
       "T01614960000",
       "0 (161) 496 0000"},
      {"inside Paris",
       {{"Country", DWORD(33)}, {"AreaCode", "1"}},
       "+33 (1) 99 00 12 34",
       "T0199001234",
       "0 (1) 99 00 12 34"},
      {"inside Madrid",
       {{"Country", DWORD(34)}, {"AreaCode", "91"}},
       "+34 (91) 555 1234",
       "T915551234",
       "(91) 555 1234"},
      {"not canonical", {{"OutsideAccess", "9,"}}, "555-1212", "555-1212", "555-1212"},
      {"with a name behind it", {}, "+1 (404) 555-1212 | 7 ^ Ann", "T5551212", "555-1212"},
  };
  for (const Case& test : cases) {
    liveAt(test.location);
    const Translated result = translate(test.number);
    EXPECT_EQ(result.dialable, test.dialable) << test.what;
    EXPECT_EQ(result.displayable, test.displayable) << test.what;
  }
}

TEST(Translation, FollowsAreaCodeRulesAndListsBeforeTheCountrysRule) {
  liveAt({});
  const std::string home = std::string(locations) + "\\Location3";
  const std::string rules = home + "\\AreaCodeRules\\Rule";
  // For 770 this gives the area code and the number without the long distance 1: 7705551212.
  write(rules + "0", {{"AreaCodeToCall", "770"}, {"Flags", DWORD(1 | 2)}});
  // This is the location's own area. Without the rule the call would be dialled as 5551212; with
  // it, NumberToDial and the area code come first: 14045551212.
  write(rules + "1",
        {{"AreaCodeToCall", "404"}, {"NumberToDial", "1"}, {"Flags", DWORD(1 | 2 | 4)}});
  // This rule is bound to the prefixes added below, so 678 666 is dialled without the 1, while 678
  // 777 falls back to the country's rule and becomes 16787771212.
  write(rules + "2", {{"AreaCodeToCall", "678"}, {"NumberToDial", ""}, {"Flags", DWORD(2)}});
  HKEY key;
  ASSERT_EQ(RegOpenKey(HKEY_LOCAL_MACHINE, (rules + "2").c_str(), &key), 0);
  // write knows neither this type nor the next, so the values are set by hand. The 9 bytes are two
  // texts of 4 with their nulls, and the null that ends the list, which the literal supplies
  // itself.
  RegSetValueEx(key, "Prefixes", 0, REG_MULTI_SZ,
                reinterpret_cast<const BYTE*>("555\0"
                                              "666\0"),
                9);
  RegCloseKey(key);
  ASSERT_EQ(RegOpenKey(HKEY_LOCAL_MACHINE, home.c_str(), &key), 0);
  // One area code as a binary DWORD. 912 has no rule of its own, so this list alone takes the 1
  // away.
  const DWORD without = 912;
  RegSetValueEx(key, "NoPrefAC", 0, REG_BINARY, reinterpret_cast<const BYTE*>(&without), 4);
  RegCloseKey(key);

  EXPECT_EQ(translate("+1 (770) 555-1212").dialable, "T7705551212");
  EXPECT_EQ(translate("+1 (404) 555-1212").dialable, "T14045551212");
  EXPECT_EQ(translate("+1 (678) 666-1212").dialable, "T6786661212");
  EXPECT_EQ(translate("+1 (678) 777-1212").dialable, "T16787771212");
  EXPECT_EQ(translate("+1 (912) 555-1212").dialable, "T9125551212");
}

// Nothing is written first, so the registry must hold no location when this test begins.
TEST(Translation, NeedsALocation) {
  EXPECT_EQ(translate("+1 (404) 555-1212").dialable,
            "error " + std::to_string(LINEERR_INIFILECORRUPT));
}

TEST(Translation, TellsTheNeededSizeOfARecord) {
  liveAt({{"OutsideAccess", "9,"}});
  LINETRANSLATECAPS small{};
  small.dwTotalSize = sizeof small;
  // Room for the fixed part is enough for success: the call reports zero locations and the size it
  // would need.
  ASSERT_EQ(lineGetTranslateCaps(0, TAPI_CURRENT_VERSION, &small), 0);
  EXPECT_EQ(small.dwNumLocations, 0u);
  ASSERT_GT(small.dwNeededSize, sizeof small);
  std::vector<DWORD> buffer(small.dwNeededSize / sizeof(DWORD));
  auto* const caps = reinterpret_cast<LINETRANSLATECAPS*>(buffer.data());
  caps->dwTotalSize = small.dwNeededSize;
  ASSERT_EQ(lineGetTranslateCaps(0, TAPI_CURRENT_VERSION, caps), 0);
  ASSERT_EQ(caps->dwNumLocations, 1u);
  const char* const start = reinterpret_cast<const char*>(caps);
  LINELOCATIONENTRY entry;
  // The entry is copied out of the buffer, but its string offsets still count from the start of
  // the whole record, not from the entry.
  std::memcpy(&entry, start + caps->dwLocationListOffset, sizeof entry);
  EXPECT_EQ(entry.dwPermanentLocationID, caps->dwCurrentLocationID);
  EXPECT_EQ(entry.dwOptions, LINELOCATIONOPTION_TONEDIAL);
  EXPECT_STREQ(start + entry.dwLocationNameOffset, "Home");
  EXPECT_STREQ(start + entry.dwLocalAccessCodeOffset, "9,");
  // Less than the fixed part is an error, unlike the first call, because not even the needed size
  // could be reported.
  caps->dwTotalSize = 8;
  EXPECT_EQ(lineGetTranslateCaps(0, TAPI_CURRENT_VERSION, caps), LINEERR_STRUCTURETOOSMALL);
}

// Checks both directions. A listed country must have the code of its region, and a supported
// region must have its code somewhere in the table, though the region itself may be absent. Codes
// may repeat, as 1 does for several countries; ids may not.
TEST(Countries, AgreeWithThePublishedNumberingPlans) {
  const auto& plans = *i18n::phonenumbers::PhoneNumberUtil::GetInstance();
  std::set<int> codes;
  std::set<DWORD> ids;
  for (const platform::registry::Country& country : platform::registry::countries()) {
    EXPECT_EQ(plans.GetCountryCodeForRegion(country.region), static_cast<int>(country.code))
        << country.name;
    EXPECT_TRUE(ids.insert(country.id).second) << country.name;
    codes.insert(static_cast<int>(country.code));
  }
  std::set<std::string> regions;
  plans.GetSupportedRegions(&regions);
  for (const std::string& region : regions) {
    EXPECT_TRUE(codes.contains(plans.GetCountryCodeForRegion(region))) << region;
  }
}

TEST(Countries, AreListedWithTheirRules) {
  LINECOUNTRYLIST small{};
  small.dwTotalSize = sizeof small;
  // Id 0 asks for the whole list.
  ASSERT_EQ(lineGetCountry(0, TAPI_CURRENT_VERSION, &small), 0);
  std::vector<DWORD> buffer(small.dwNeededSize / sizeof(DWORD));
  auto* const list = reinterpret_cast<LINECOUNTRYLIST*>(buffer.data());
  list->dwTotalSize = small.dwNeededSize;
  ASSERT_EQ(lineGetCountry(0, TAPI_CURRENT_VERSION, list), 0);
  EXPECT_EQ(list->dwNumCountries, platform::registry::countries().size());

  list->dwTotalSize = small.dwNeededSize;
  // Canada's id is 107 while its country code is 1, so the lookup goes by id. The buffer was sized
  // for the whole list and has room for one entry.
  ASSERT_EQ(lineGetCountry(107, TAPI_CURRENT_VERSION, list), 0);
  LINECOUNTRYENTRY canada;
  const char* const start = reinterpret_cast<const char*>(list);
  std::memcpy(&canada, start + list->dwCountryListOffset, sizeof canada);
  EXPECT_EQ(canada.dwCountryCode, 1u);
  EXPECT_STREQ(start + canada.dwCountryNameOffset, "Canada");
  EXPECT_STREQ(start + canada.dwInternationalRuleOffset, "011EFG");
  EXPECT_EQ(lineGetCountry(9999, TAPI_CURRENT_VERSION, list), LINEERR_INVALCOUNTRYCODE);
}

}  // namespace
