#include "suite/basekit/telephony.h"

#include "platform/kernel/modules/modules.h"
#include "platform/telephony/tapi.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

// A telephone system of the test's own: one location, and numbers that translate to long texts.
namespace {

int translations = 0, openApplications = 0;
DWORD chosenLocation = 0;

DWORD add(char* record, DWORD& used, DWORD total, const std::string& text) {
  const DWORD offset = used;
  used += static_cast<DWORD>(text.size()) + 1;
  if (used <= total) std::memcpy(record + offset, text.c_str(), text.size() + 1);
  return offset;
}

LONG getLocations(HLINEAPP, DWORD, LPLINETRANSLATECAPS caps) {
  auto* record = reinterpret_cast<char*>(caps);
  LINELOCATIONENTRY home{};
  DWORD used = sizeof *caps + sizeof home;
  home.dwPermanentLocationID = 7;
  home.dwCountryID = home.dwCountryCode = 1;
  home.dwLocationNameSize = 5;
  home.dwLocationNameOffset = add(record, used, caps->dwTotalSize, "Home");
  home.dwCityCodeSize = 4;
  home.dwCityCodeOffset = add(record, used, caps->dwTotalSize, "404");
  home.dwTollPrefixListSize = 10;
  home.dwTollPrefixListOffset = add(record, used, caps->dwTotalSize, ",555,556,");
  used += 5000;  // needs a second attempt
  caps->dwNeededSize = used;
  if (used > caps->dwTotalSize) return 0;
  caps->dwNumLocations = 1;
  caps->dwLocationListOffset = sizeof *caps;
  caps->dwCurrentLocationID = 7;
  std::memcpy(record + sizeof *caps, &home, sizeof home);
  return 0;
}

LONG start(LPHLINEAPP application, HINSTANCE, LINECALLBACK, LPCSTR, LPDWORD) {
  *application = 0x77;
  ++openApplications;
  return 0;
}
LONG stop(HLINEAPP) {
  --openApplications;
  return 0;
}
LONG choose(HLINEAPP, DWORD location) {
  chosenLocation = location;
  return 0;
}
LONG translate(HLINEAPP, DWORD, DWORD, LPCSTR address, DWORD, DWORD, LPLINETRANSLATEOUTPUT output) {
  ++translations;
  if (std::string(address) == "bad") return LINEERR_INVALADDRESS;
  DWORD used = sizeof *output;
  const std::string text = "T" + std::string(address);
  output->dwDialableStringSize = static_cast<DWORD>(text.size()) + 1;
  output->dwDialableStringOffset =
      add(reinterpret_cast<char*>(output), used, output->dwTotalSize, text);
  output->dwNeededSize = used;
  return 0;
}

void installTelephony() {
  using platform::systemExport;
  platform::setSystemLibraryAbsent("TAPI32", false);
  platform::registerSystemLibrary(
      "TAPI32",
      {systemExport("lineGetTranslateCaps", getLocations), systemExport("lineInitialize", start),
       systemExport("lineShutdown", stop), systemExport("lineSetCurrentLocation", choose),
       systemExport("lineTranslateAddress", translate)});
}

TEST(Telephony, TellsItsLocations) {
  installTelephony();
  CLineLocationEntry location;
  EXPECT_EQ(GetLocation(location, nullptr, FALSE), 0);
  EXPECT_STREQ(location.m_strName, "Home");
  EXPECT_STREQ(location.m_strAreaCode, "404");
  ASSERT_EQ(location.m_arTollPrefixes.GetSize(), 4);
  EXPECT_EQ(location.m_arTollPrefixes.GetAt(1), 555u);
  CLineLocationEntry copy = location;
  EXPECT_EQ(copy, location);
  copy.m_arTollPrefixes.SetAt(1, 5);
  EXPECT_NE(copy, location);
  EXPECT_EQ(GetLocation(location, "home", TRUE), 259);
  CString name = "Home";
  EXPECT_EQ(SetCurrentLocation(name), 0);
  EXPECT_EQ(chosenLocation, 7u);
  EXPECT_EQ(openApplications, 0);
}

TEST(Telephony, TranslatesNumbersOfAnyLength) {
  installTelephony();
  CString dialable, number(std::string(200, '5'));
  EXPECT_EQ(GetDialAddress(number, dialable), 0);
  EXPECT_STREQ(dialable, "T" + number);
  EXPECT_EQ(translations, 2);
  number = "bad";
  EXPECT_EQ(GetDialAddress(number, dialable), LINEERR_INVALADDRESS);
  EXPECT_EQ(openApplications, 0);
}

TEST(Telephony, MayBeMissing) {
  platform::setSystemLibraryAbsent("TAPI32", true);
  CLineLocationEntry location;
  EXPECT_EQ(GetLocation(location, nullptr, FALSE), LINEERR_OPERATIONUNAVAIL);
  CString text;
  EXPECT_EQ(GetCurrentLocation(text), LINEERR_OPERATIONUNAVAIL);
}

TEST(Telephony, KnowsStates) {
  CStringArray states;
  EXPECT_EQ(GetStates(states, 107), 0);
  EXPECT_EQ(states.GetSize(), 12);
  EXPECT_STREQ(states.GetAt(11), "YUK");
  EXPECT_EQ(GetStates(states, 2), 1);
  EXPECT_EQ(states.GetSize(), 0);
}

TEST(Telephony, NeedsALocationWithAnAreaCode) {
  const CString key = "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations";
  EXPECT_FALSE(IsLocationInitialized());
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  registry.SetValue("CurrentID", 3);
  registry.CreateKey(key + "\\Location1");
  registry.SetValue("ID", 3);
  EXPECT_FALSE(IsLocationInitialized());
  registry.SetValue("AreaCode", "404");
  EXPECT_TRUE(IsLocationInitialized());
  registry.SetValue("AreaCode", "800");
  EXPECT_FALSE(IsLocationInitialized());
}

}  // namespace
