/*
 * Reads and changes dialing locations in one of two stores: the registry, or TELEPHON.INI when the
 * Windows version is 95. usesOldFile() chooses at each call, and both ways fill the same
 * DialingLocation, so callers needn't know which it was. Countries come from the registry in
 * either case, and the old file's country codes are turned into ids with their help. Changes look
 * for the location by its id and rewrite only part of it, so what is stored has to be read or left
 * in place first.
 */
#include "platform/telephony/dialing_locations.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/profile.h"
#include "platform/registry/transaction.h"
#include "platform/telephony/registry_key.h"
#include "platform/telephony/tapi.h"

namespace platform {
namespace {

#define TELEPHONY "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\"
constexpr char countriesKey[] = TELEPHONY "Country List";
constexpr char locationsKey[] = TELEPHONY "Locations";
constexpr char oldFile[] = "TELEPHON.INI";

// The brackets matter: they make a std::string first, where key + '\\' alone would only move the
// pointer.
std::string below(const char* key, const std::string& name) { return key + ('\\' + name); }

DialingCountry readCountry(DWORD id, const RegistryKey& key) {
  return {.id = id,
          .code = key.number("CountryCode"),
          .name = key.text("Name"),
          .sameAreaRule = key.text("SameAreaRule"),
          .longDistanceRule = key.text("LongDistanceRule"),
          .internationalRule = key.text("InternationalRule")};
}

// Splits a list of texts that each end with a zero. "555", "556" and the closing zero take 9
// bytes: texts are cut at 0 and 4, the empty one at 8 is dropped, and 9 ends the loop. A last text
// without its zero counts too.
std::vector<std::string> texts(const std::string& list) {
  std::vector<std::string> all;
  for (std::size_t start = 0; start < list.size();) {
    const std::size_t end = std::min(list.find('\0', start), list.size());
    if (end > start) all.push_back(list.substr(start, end - start));
    start = end + 1;
  }
  return all;
}

std::vector<AreaRule> readRules(const std::string& locationKey) {
  const std::string path = locationKey + "\\AreaCodeRules";
  std::vector<AreaRule> rules;
  // The name of the subkey is kept as the rule's key, by which removeOtherRules() later knows
  // which rules are still wanted.
  for (const std::string& name : RegistryKey::open(HKEY_LOCAL_MACHINE, path).subKeys()) {
    const RegistryKey key = RegistryKey::open(HKEY_LOCAL_MACHINE, path + '\\' + name);
    rules.push_back({.key = name,
                     .flags = key.number("Flags"),
                     .areaCode = key.text("AreaCodeToCall"),
                     .numberToDial = key.text("NumberToDial"),
                     .prefixes = texts(key.bytes("Prefixes", REG_MULTI_SZ))});
  }
  return rules;
}

DialingLocation readLocation(const std::string& name) {
  const std::string path = below(locationsKey, name);
  const RegistryKey key = RegistryKey::open(HKEY_LOCAL_MACHINE, path);
  // The calling card is the current user's, below the same path in HKEY_CURRENT_USER; all else
  // belongs to the machine.
  DialingLocation location{.id = key.number("ID"),
                           .country = key.number("Country"),
                           .options = key.number("Flags"),
                           .card = RegistryKey::open(HKEY_CURRENT_USER, path).number("CallingCard"),
                           .name = key.text("Name"),
                           .areaCode = key.text("AreaCode"),
                           .outsideAccess = key.text("OutsideAccess"),
                           .longDistanceAccess = key.text("LongDistanceAccess"),
                           .cancelCallWaiting = key.text("DisableCallWaiting"),
                           .tollList = key.text("TollList"),
                           .areaCodesWithoutPrefix = {},
                           .rules = readRules(path)};
  const std::string numbers = key.bytes("NoPrefAC", REG_BINARY);
  // Only whole numbers are taken: of 10 bytes the first 8 give two, and the rest is ignored. They
  // are copied because the text's bytes need not be aligned for a DWORD.
  for (std::size_t at = 0; at + sizeof(DWORD) <= numbers.size(); at += sizeof(DWORD)) {
    std::memcpy(&location.areaCodesWithoutPrefix.emplace_back(), numbers.data() + at,
                sizeof(DWORD));
  }
  return location;
}

// --- Windows 95 keeps its locations in TELEPHON.INI, one line each ---

std::string oldValue(const std::string& key) {
  char text[512];
  GetPrivateProfileString("Locations", key.c_str(), "", text, sizeof text, oldFile);
  return text;
}

// Fields between commas; quotes hold commas together.
std::vector<std::string> oldFields(const std::string& line) {
  // There is one field from the start, so an empty line gives one empty field, and 1,"Home,
  // desk","" gives three: 1, then Home, desk without its quotes, then an empty one.
  std::vector<std::string> fields(1);
  bool quoted = false;
  for (const char character : line) {
    if (character == '"') {
      quoted = !quoted;
    } else if (character == ',' && !quoted) {
      fields.emplace_back();
    } else {
      fields.back() += character;
    }
  }
  return fields;
}

DWORD numberOf(const std::string& text) {
  // Reading stops at the first character that is no digit, so "2,1" gives 2. Callers rely on this
  // to get the id at the head of a line. An empty text gives 0.
  return static_cast<DWORD>(std::strtoul(text.c_str(), nullptr, 10));
}

// The file names a country by its dialing code; the largest country of a code has it as its id.
DWORD countryOfCode(DWORD code) {
  // A code that is itself an id needs no search. One that no country has is handed back as it is.
  if (dialingCountry(code)) return code;
  for (const DialingCountry& country : dialingCountries())
    if (country.code == code) return country.id;
  return code;
}

// The order is that of the fields in a line, so a new or moved name changes what is read and
// written.
enum OldField {
  oldId,
  oldName,
  oldOutside,
  oldLongDistance,
  oldAreaCode,
  oldCountry,
  oldCard,
  oldUnused,
  oldHasTollList,
  oldTollList,
  oldIsPulse,
  oldCallWaiting,
  oldFieldCount
};
// Which fields are written in quotes, in the order of OldField. A text without them would be split
// at its own commas when it is read again.
constexpr bool oldTexts[oldFieldCount] = {false, true,  true,  true, true,  false,
                                          false, false, false, true, false, true};

std::vector<DialingLocation> oldLocations() {
  std::vector<DialingLocation> list;
  const DWORD count = numberOf(oldValue("Locations"));
  for (DWORD i = 0; i < count; ++i) {
    auto fields = oldFields(oldValue("Location" + std::to_string(i)));
    // A line with too few fields is passed over, as the indexes below need all twelve.
    if (fields.size() < oldFieldCount) continue;
    DialingLocation location;
    location.id = numberOf(fields[oldId]);
    location.name = fields[oldName];
    location.outsideAccess = fields[oldOutside];
    location.longDistanceAccess = fields[oldLongDistance];
    location.areaCode = fields[oldAreaCode];
    location.country = countryOfCode(numberOf(fields[oldCountry]));
    location.card = numberOf(fields[oldCard]);
    location.tollList = fields[oldTollList];
    // The file notes pulse dialing, the option tone dialing, so the sense is turned round: 0 sets
    // the option.
    location.options = numberOf(fields[oldIsPulse]) ? 0 : LINELOCATIONOPTION_TONEDIAL;
    // Blanks alone mean that call waiting isn't cancelled; changeOldLine() writes a single one for
    // that.
    if (fields[oldCallWaiting].find_first_not_of(' ') != std::string::npos) {
      location.cancelCallWaiting = fields[oldCallWaiting];
      location.options |= LINELOCATIONOPTION_CANCELCALLWAITING;
    }
    list.push_back(std::move(location));
  }
  return list;
}

// The registry values that changeKey() writes as texts, each with the member it comes from. The
// location's name and toll list aren't among them and stay as they are stored.
constexpr std::pair<const char*, std::string DialingLocation::*> changeableTexts[] = {
    {"AreaCode", &DialingLocation::areaCode},
    {"OutsideAccess", &DialingLocation::outsideAccess},
    {"LongDistanceAccess", &DialingLocation::longDistanceAccess},
    {"DisableCallWaiting", &DialingLocation::cancelCallWaiting}};

bool removeOtherRules(const std::string& locationKey, const std::vector<AreaRule>& rules) {
  const RegistryKey key =
      RegistryKey::open(HKEY_LOCAL_MACHINE, locationKey + "\\AreaCodeRules", KEY_ALL_ACCESS);
  // Removes the rules that the location no longer has and stops at the first that can't be
  // removed. Rules that stay are not rewritten, and none is created.
  return std::ranges::all_of(key.subKeys(), [&](const std::string& name) {
    return std::ranges::count(rules, name, &AreaRule::key) != 0 || key.removeKey(name);
  });
}

bool changeKey(const DialingLocation& location) {
  // The commit is reached only when all values were written and the dropped rules removed, so that
  // no half-changed location is kept.
  RegistryTransaction change;
  for (const std::string& name : RegistryKey::open(HKEY_LOCAL_MACHINE, locationsKey).subKeys()) {
    const RegistryKey key =
        RegistryKey::open(HKEY_LOCAL_MACHINE, below(locationsKey, name), KEY_ALL_ACCESS);
    if (key.text("Name").empty() || key.number("ID") != location.id) continue;
    bool written = key.setNumber("Country", location.country);
    // The write stands before "&& written", so it is tried even when an earlier one failed.
    written = key.setNumber("Flags", location.options) && written;
    for (const auto& [value, member] : changeableTexts)
      written = key.setText(value, location.*member) && written;
    written = removeOtherRules(below(locationsKey, name), location.rules) && written;
    return written && change.commit() == 0;
  }
  return false;
}

bool changeOldLine(const DialingLocation& location) {
  const DWORD count = numberOf(oldValue("Locations"));
  for (DWORD i = 0; i < count; ++i) {
    const std::string key = "Location" + std::to_string(i);
    auto fields = oldFields(oldValue(key));
    if (fields.size() < oldFieldCount || numberOf(fields[oldId]) != location.id) continue;
    // The file wants the dialing code, not the id. A country that isn't known is written as 0.
    const auto country = dialingCountry(location.country);
    fields[oldOutside] = location.outsideAccess;
    fields[oldLongDistance] = location.longDistanceAccess;
    fields[oldAreaCode] = location.areaCode;
    fields[oldCountry] = std::to_string(country ? country->code : 0);
    fields[oldIsPulse] = location.options & LINELOCATIONOPTION_TONEDIAL ? "0" : "1";
    // The option decides, not the text: any text left here would switch the option on again when
    // the line is read.
    fields[oldCallWaiting] =
        location.options & LINELOCATIONOPTION_CANCELCALLWAITING ? location.cancelCallWaiting : " ";
    // The line is put together from all twelve fields, so name, card and toll list go back as they
    // were read.
    std::string line;
    for (int field = 0; field < oldFieldCount; ++field) {
      const std::string quote(oldTexts[field] ? "\"" : "");
      line += (field ? "," : "") + quote + fields[static_cast<std::size_t>(field)] + quote;
    }
    return WritePrivateProfileString("Locations", key.c_str(), line.c_str(), oldFile);
  }
  return false;
}

bool usesOldFile() { return windowsVersion() == WindowsVersion::Windows95; }

}  // namespace

std::optional<DialingCountry> dialingCountry(DWORD id) {
  const RegistryKey key =
      RegistryKey::open(HKEY_LOCAL_MACHINE, below(countriesKey, std::to_string(id)));
  if (!key) return std::nullopt;
  return readCountry(id, key);
}

std::vector<DialingCountry> dialingCountries() {
  std::vector<DialingCountry> list;
  for (const std::string& name : RegistryKey::open(HKEY_LOCAL_MACHINE, countriesKey).subKeys()) {
    if (auto country = dialingCountry(numberOf(name))) list.push_back(std::move(*country));
  }
  return list;
}

std::vector<DialingLocation> dialingLocations() {
  // Lives until the function returns, so that all reads fall within it. It is never committed, as
  // nothing is written.
  const RegistryTransaction reading;
  if (usesOldFile()) return oldLocations();
  std::vector<DialingLocation> list;
  for (const std::string& name : RegistryKey::open(HKEY_LOCAL_MACHINE, locationsKey).subKeys()) {
    DialingLocation location = readLocation(name);
    // A key without a name is no location; changeKey() passes over it too.
    if (!location.name.empty()) list.push_back(std::move(location));
  }
  return list;
}

bool changeLocation(const DialingLocation& location) {
  return usesOldFile() ? changeOldLine(location) : changeKey(location);
}

DWORD currentLocation() {
  if (usesOldFile()) return numberOf(oldValue("CurrentLocation"));
  return RegistryKey::open(HKEY_LOCAL_MACHINE, locationsKey).number("CurrentID");
}

bool setCurrentLocation(DWORD id) {
  if (!usesOldFile()) {
    // The registry takes any id, while the old file below needs a line that has it.
    return RegistryKey::create(HKEY_LOCAL_MACHINE, locationsKey).setNumber("CurrentID", id);
  }
  const DWORD count = numberOf(oldValue("Locations"));
  for (DWORD i = 0; i < count; ++i) {
    if (numberOf(oldValue("Location" + std::to_string(i))) != id) continue;
    // The file keeps the id and the number of its line: id 5 in Location1 gives "5,1".
    const std::string value = std::to_string(id) + ',' + std::to_string(i);
    return WritePrivateProfileString("Locations", "CurrentLocation", value.c_str(), oldFile);
  }
  return false;
}

}  // namespace platform
