/*
 * Joins two stores into one dialing location: the system's telephony entry, held in m_entry, and a
 * registry key named after the location, with its device, access numbers and settings. Load reads
 * the telephony part first and then the key; Save writes them in the opposite order within one
 * transaction. Load's answer tells how far it got, and Delete, SetDefault and GetLocations decide
 * by it whether a location will do. The remaining methods choose what to dial, remember the last
 * number and keep the toll prefixes in step with the access numbers.
 */
#include "suite/accessbook/location.h"

#include "platform/kernel/errors.h"
#include "suite/accessbook/numbered_name.h"
#include "suite/accessbook/rows.h"
#include "suite/accessbook/telephony_store.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/windows_system.h"

using namespace accessbook;

namespace {

constexpr char locationsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Locations";
constexpr char countriesKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Country List\\";
constexpr char dialUpNetworkingKey[] =
    "Software\\Microsoft\\windows\\CurrentVersion\\Setup\\OptionalComponents\\RNA";
constexpr DWORD unitedStates = 1;

// What loading answers.
constexpr LONG noSuchLocation = 1;
constexpr LONG noDevice = 2;
constexpr LONG noNumbers = 3;
// What the others answer; a device without a name is noDevice for Save too.
constexpr LONG notStored = 1;
constexpr LONG noNameToStoreUnder = 1;
constexpr LONG notAmongTheNumbers = -1;

CString keyOf(const CString& name) { return CString(locationsKey) + "\\" + name; }

// A name with a backslash would be several keys.
bool isKeyName(const CString& name) { return !name.IsEmpty() && name.Find('\\') < 0; }

// LoadPhoneNumbers hands this text to the constructor of CPhoneNumber, so the order of the ten
// fields can't change on this side alone.
CString commaForm(const CPhoneNumber& number) {
  CString text;
  text.Format("%lu,%s,%s,%s,%s,%s,%d,%d,%d,%s", number.m_dwID, asField(number.m_strAreaCode, ','),
              asField(number.m_strExchange, ','), asField(number.m_strNumber, ','),
              asField(number.m_strCity, ','), asField(number.m_strState, ','),
              number.m_dwCountryCode, number.m_dwCountryID, number.m_lLoginScriptID,
              asField(number.m_strServices, ','));
  return text;
}

// In any letter case: the registry knows no other key by another spelling either.
LONG findInTelephony(CLineLocationEntry& location, const CString& name) {
  const LONG error = GetLocation(location, name, FALSE);
  // Only a name that wasn't found is looked for again in another letter case; other errors go
  // straight to the caller.
  if (error != static_cast<LONG>(ERROR_NO_MORE_ITEMS)) return error;
  CStringArray names;
  GetLocations(names);
  const auto other = std::ranges::find_if(
      names, [&name](const CString& each) { return each.CompareNoCase(name) == 0; });
  return other == names.end() ? error : GetLocation(location, *other, FALSE);
}

// A location whose device loads will do even if its access numbers are lacking.
bool isUsable(LONG loadResult) { return loadResult == 0 || loadResult == noNumbers; }

}  // namespace

CLocation::CLocation(const char* name) {
  m_entry.m_dwPermanentLocationID = noLocation;
  m_entry.m_dwCountryID = unitedStates;
  m_entry.m_dwOptions = optionTone;
  // The value may be stored as the text "1" or as the number 1, so both forms are tried.
  m_bDialUpNetworkingInstalled = basekit::readText(HKEY_LOCAL_MACHINE, dialUpNetworkingKey,
                                                   "Installed", CRegistry::permissionRead) == "1" ||
                                 basekit::readNumber(dialUpNetworkingKey, "Installed") == 1;
  // The result of Load is lost here. A caller who has to know it creates the object without a name
  // and calls Load, as GetLocations does.
  if (name && *name) Load(name);
}

// Numbers and rules must also agree in order. The settings for the local, custom and last dialed
// number don't count.
bool CLocation::operator==(const CLocation& other) const {
  return m_entry == other.m_entry && m_device == other.m_device &&
         std::ranges::equal(m_numbers, other.m_numbers,
                            [](const CPhoneNumber& first, const CPhoneNumber& second) {
                              return first.IsEqual(second, FALSE) != 0;
                            }) &&
         std::ranges::equal(m_rules, other.m_rules);
}

// --- Loading ---

LONG CLocation::Load(const char* name) {
  // Null loads the object's own location again, and an empty name stands for the current location.
  CString wanted = name ? CString(name) : m_entry.m_strName;
  if (name && !*name) wanted = GetDefault();
  if (wanted.IsEmpty()) return noSuchLocation;
  CRegistryTransaction loading;
  // On an error here the object still has all its former contents.
  if (const LONG error = LoadTelephonyPart(wanted)) return error;
  const CString key = keyOf(wanted);
  LoadSettings(key);
  // Device and numbers are emptied before anything can fail, so those of a former location don't
  // survive an answer of noDevice. The telephony part and settings are the new ones by then.
  m_device.Clear();
  m_numbers.RemoveAll();
  if (!isKeyName(wanted) || m_device.Load(key) != 0) return noDevice;
  loading.commitIfPossible();  // the device may have been stored in an older form
  if (m_device.Type() == CDevice::typeDialUpDevice) LoadPhoneNumbers(key);
  // A modem without access numbers gives noNumbers; a network adapter without them gives 0.
  return m_numbers.IsEmpty() && m_device.RequiresPOPPhoneNumbers() ? noNumbers : 0;
}

LONG CLocation::LoadTelephonyPart(const CString& name) {
  // Loading into a local entry leaves m_entry whole if the name isn't found.
  CLineLocationEntry entry;
  if (const LONG error = findInTelephony(entry, name)) {
    return error == static_cast<LONG>(ERROR_NO_MORE_ITEMS) ? noSuchLocation : error;
  }
  // Empty places in the stored list are no prefixes.
  for (int i = entry.m_arTollPrefixes.GetSize() - 1; i >= 0; --i)
    if (!entry.m_arTollPrefixes[i]) entry.m_arTollPrefixes.RemoveAt(i);
  m_entry = entry;

  m_rules.RemoveAll();
  const CString key = telephonyKey(entry.m_dwPermanentLocationID);
  // Without a key for this location there are no rules to read, which isn't an error.
  if (key.IsEmpty()) return 0;
  CByteArray numbers;
  basekit::readValue(HKEY_LOCAL_MACHINE, key, "NoPrefAC", numbers, CRegistry::permissionRead);
  // The value is a row of four-byte numbers, and an incomplete one at the end is dropped: 10 bytes
  // give 2 numbers.
  const int count = numbers.GetSize() / static_cast<int>(sizeof(DWORD));
  m_entry.m_arNoPrefixAreaCodes.SetSize(count);
  if (count) {
    std::memcpy(m_entry.m_arNoPrefixAreaCodes.GetData(), numbers.GetData(),
                static_cast<std::size_t>(count) * sizeof(DWORD));
  }
  if (WindowsNT()) LoadAreaCodeRules(key);
  return 0;
}

void CLocation::LoadPhoneNumbers(const CString& key) {
  CString text;
  // The size of the list is the number asked for next, so the list must be empty at the start, and
  // reading ends at the first gap: with Phone0 and Phone2 stored, only the first is loaded.
  while (basekit::readValue(HKEY_LOCAL_MACHINE, key, numbered("Phone", m_numbers.GetSize()), text,
                            CRegistry::permissionRead)) {
    CPhoneNumber number(text);
    m_numbers.Add(number);
  }
}

void CLocation::LoadSettings(const CString& key) {
  const auto number = [&key](const char* name) { return basekit::readNumber(key, name); };
  const auto text = [&key](const char* name) {
    return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
  };
  m_dwLastDialedID = number("LastDialedID");
  m_bDialAsLongDistance = static_cast<BOOL>(number("DialAsLongDistance"));
  m_bNewLocalNumber = static_cast<BOOL>(number("NewLocalNumber"));
  m_strLocalNumber = text("LocalNumber");
  m_bUseCustomNumber = static_cast<BOOL>(number("UseCustomNumber"));
  m_strCustomNumber = text("CustomNumber");
}

void CLocation::LoadAreaCodeRules(const char* locationKey) {
  const CString path = CString(locationKey) + "\\AreaCodeRules";
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, path, CRegistry::permissionRead)) return;
  for (const CString& name : basekit::subkeysOf(registry)) {
    // The names of the subkeys don't matter, and one that can't be opened is skipped.
    // SaveAreaCodeRules numbers them anew.
    if (!registry.OpenKey(path + "\\" + name, CRegistry::permissionRead)) continue;
    // A new rule for each subkey keeps values of the previous one from being carried over.
    CAreaCodeRule rule;
    registry.GetValue("Flags", rule.m_dwFlags);
    registry.GetValue("AreaCodeToCall", rule.m_strAreaCodeToCall);
    registry.GetValue("NumberToDial", rule.m_strNumberToDial);
    registry.GetValue("Prefixes", rule.m_prefixes);
    m_rules.Add(rule);
  }
}

// --- Saving ---

LONG CLocation::Save() {
  // Both checks come before the first change, so a refused location stays as it was.
  if (!isKeyName(m_entry.m_strName)) return noNameToStoreUnder;
  if (m_device.Name().IsEmpty()) return noDevice;
  // The flag is turned into toll prefixes for the exchanges of the nearby numbers. Without numbers
  // there is nothing to derive them from, so the flag stays and is stored itself. This must come
  // before the next step, which may empty the list.
  if (m_bDialAsLongDistance && !m_numbers.IsEmpty()) {
    m_bDialAsLongDistance = FALSE;
    ManageTollPrefixList(TRUE);
  }
  if (m_device.Type() != CDevice::typeDialUpDevice) m_numbers.RemoveAll();

  CRegistryTransaction saving;
  // The telephony part isn't touched if the suite's part fails.
  const bool isSaved = SaveSuitePart(keyOf(m_entry.m_strName)) && SaveTelephonyPart();
  return isSaved && saving.commit() == ERROR_SUCCESS ? 0 : notStored;
}

bool CLocation::SaveTelephonyPart() {
  CLineLocationEntry stored;
  // The name is already stored under another id. If this object's id still has a key, the name
  // belongs to a different location and saving is refused. Otherwise the stored id is taken over,
  // so that the existing entry is replaced instead of a second one being made under the same name.
  if (findInTelephony(stored, m_entry.m_strName) == 0 &&
      stored.m_dwPermanentLocationID != m_entry.m_dwPermanentLocationID) {
    // One that was made anew under an old name is that location; another one isn't.
    if (!telephonyKey(m_entry.m_dwPermanentLocationID).IsEmpty()) return false;
    m_entry.m_dwPermanentLocationID = stored.m_dwPermanentLocationID;
  }
  if (!saveToTelephony(m_entry)) return false;
  const CString key = telephonyKey(m_entry.m_dwPermanentLocationID);
  if (!key.IsEmpty() && WindowsNT()) SaveAreaCodeRules(key);
  return true;
}

bool CLocation::SaveSuitePart(const CString& key) const {
  CRegistry registry;
  if (!registry.Connect(HKEY_LOCAL_MACHINE)) return false;
  // The key must start out empty: CDevice::Save leaves out zero addresses, and loading takes phone
  // numbers up to the first gap, so leftovers would come back as part of the location.
  registry.DeleteKey(key);
  if (!registry.CreateKey(key) || m_device.Save(key) != 0) return false;
  bool written = true;
  const auto write = [&](const char* name, const auto& value) {
    // The value is written before the former result is looked at, so one failure doesn't keep the
    // later values from being tried.
    written = registry.SetValue(name, value) && written;
  };
  if (m_bDialAsLongDistance) write("DialAsLongDistance", static_cast<DWORD>(TRUE));
  if (m_device.Type() == CDevice::typeDialUpDevice) {
    for (int i = 0; i < m_numbers.GetSize(); ++i)
      write(numbered("Phone", i), commaForm(m_numbers[i]));
    write("NewLocalNumber", static_cast<DWORD>(m_bNewLocalNumber));
    write("LocalNumber", m_strLocalNumber);
    write("UseCustomNumber", static_cast<DWORD>(m_bUseCustomNumber));
    write("CustomNumber", m_strCustomNumber);
  }
  // Zero stands for no number dialed yet and is left out.
  if (m_dwLastDialedID) write("LastDialedID", m_dwLastDialedID);
  return written;
}

void CLocation::SaveAreaCodeRules(const char* locationKey) const {
  const CString path = CString(locationKey) + "\\AreaCodeRules";
  CRegistry registry;
  if (!registry.Connect(HKEY_LOCAL_MACHINE)) return;
  // Old rules go first; otherwise three rules replaced by one would leave two behind, and loading
  // takes every subkey.
  registry.DeleteKey(path);
  for (int i = 0; i < m_rules.GetSize(); ++i) {
    const CAreaCodeRule& rule = m_rules[i];
    if (!registry.CreateKey(path + "\\" + numbered("Rule", i))) return;
    registry.SetValue("Flags", rule.m_dwFlags);
    registry.SetValue("AreaCodeToCall", rule.m_strAreaCodeToCall);
    registry.SetValue("NumberToDial", rule.m_strNumberToDial);
    registry.SetValue("Prefixes", rule.m_prefixes);
  }
}

LONG CLocation::Delete(const char* name) {
  const CString wanted = name ? CString(name) : m_entry.m_strName;
  if (wanted.IsEmpty()) return 0;
  CRegistryTransaction deleting;
  // A separate object finds the id to delete, so this one keeps its contents even when it is the
  // location being deleted.
  CLocation location;
  const LONG loaded = location.Load(wanted);
  // One whose device or numbers are damaged must be removable too.
  if (loaded != noDevice && !isUsable(loaded)) return loaded;
  // This has to be asked before the deletion, while the location is still there to be current.
  const bool wasCurrent = GetDefault() == location.m_entry.m_strName;
  if (!deleteFromTelephony(location.m_entry.m_dwPermanentLocationID)) return notStored;
  if (wasCurrent) {
    CStringArray rest;
    // The first location that can be used becomes current; if none can, the first one at all does.
    // If none is left, no other is chosen.
    GetLocations(rest, TRUE);
    if (rest.IsEmpty()) GetLocations(rest, FALSE);
    if (!rest.IsEmpty()) SetCurrentLocation(rest[0]);
  }
  CRegistry registry;
  if (isKeyName(wanted) && registry.Connect(HKEY_LOCAL_MACHINE)) registry.DeleteKey(keyOf(wanted));
  return deleting.commit() == ERROR_SUCCESS ? 0 : notStored;
}

// --- Which locations there are ---

CString CLocation::GetDefault() {
  CString name;
  GetCurrentLocation(name);
  return name;
}

LONG CLocation::SetDefault() { return SetCurrentLocation(m_entry.m_strName); }

// Loading first keeps a location that is missing or has no device from becoming the current one.
LONG CLocation::SetDefault(const char* name) {
  CLocation location;
  const LONG loaded = location.Load(name);
  return isUsable(loaded) ? location.SetDefault() : loaded;
}

LONG CLocation::GetLocations(CStringArray& names, int loadableOnly) {
  names.RemoveAll();
  if (const LONG error = ::GetLocations(names)) return error;
  // Going backwards keeps the places still to be checked from shifting when a name is removed.
  // Each check is a full Load, so it can also bring a device into the present form.
  for (int i = names.GetSize() - 1; loadableOnly && i >= 0; --i)
    if (!isUsable(CLocation().Load(names[i]))) names.RemoveAt(i);
  return 0;
}

DWORD CLocation::GetLocationCount(int loadableOnly) {
  CStringArray names;
  GetLocations(names, loadableOnly);
  return static_cast<DWORD>(names.GetSize());
}

CString CLocation::GetUniqueLocationName() {
  constexpr char usual[] = "MyLocation";
  CStringArray names;
  GetLocations(names, FALSE);
  const auto isUsed = [&names](const CString& name) {
    return std::ranges::any_of(
        names, [&name](const CString& other) { return other.CompareNoCase(name) == 0; });
  };
  CString name = usual;
  // Counting starts at 2 and letter case is ignored: if "MyLocation" and "mylocation (2)" exist,
  // the result is "MyLocation (3)".
  for (int i = 2; isUsed(name); ++i) name.Format("%s (%d)", usual, i);
  return name;
}

// --- What is dialed ---

void CLocation::GetNumbersToDial(Numbers& numbers) const {
  CPhoneNumber own;
  own.m_strNumber = m_strCustomNumber;
  own.m_strNumber.Trim();
  // A custom number of nothing but blanks counts as none, and the access numbers are used even
  // though the option is on.
  if (!m_bUseCustomNumber || own.m_strNumber.IsEmpty()) return GetPhoneNumbers(numbers);
  own.m_bUserEntered = TRUE;
  numbers.RemoveAll();
  numbers.Add(own);
}

// The id is written at once, without a Save of the whole location.
LONG CLocation::SetLastDialedNumber(DWORD id) {
  if (!isKeyName(m_entry.m_strName)) return noNameToStoreUnder;
  m_dwLastDialedID = id;
  const CString key = keyOf(m_entry.m_strName);
  return basekit::writeValue(HKEY_LOCAL_MACHINE, key, "LastDialedID", id) ? 0 : notStored;
}

LONG CLocation::GetLastDialedNumber(CPhoneNumber& number) {
  number = CPhoneNumber();
  if (!isKeyName(m_entry.m_strName)) return noNameToStoreUnder;
  const CString key = keyOf(m_entry.m_strName);
  // The id comes from the registry, not from the member, but is looked up among the numbers loaded
  // in this object.
  const DWORD id = basekit::readNumber(key, "LastDialedID");
  const auto found = std::ranges::find(m_numbers, id, &CPhoneNumber::m_dwID);
  // An id of 0 means none and must not match a number that happens to have id 0.
  if (id && found != m_numbers.end()) {
    number = *found;
    return 0;
  }
  // An id that no longer belongs to a number is forgotten in both places, so it isn't looked for
  // again.
  basekit::deleteValue(HKEY_LOCAL_MACHINE, key, "LastDialedID");
  m_dwLastDialedID = 0;
  return notAmongTheNumbers;
}

// --- Changes ---

LONG CLocation::ClearExtra() {
  m_entry.m_dwPermanentLocationID = noLocation;
  m_entry.m_strAreaCode.Empty();
  m_entry.m_arTollPrefixes.RemoveAll();
  m_entry.m_arNoPrefixAreaCodes.RemoveAll();
  m_numbers.RemoveAll();
  return 0;
}

// The option follows from the prefix: " *70 " is kept as "*70" and turns it on, while blanks alone
// turn it off.
void CLocation::SetDisableCallWaitingPrefix(const CString& prefix) {
  m_entry.m_strCancelCallWaiting = prefix;
  m_entry.m_strCancelCallWaiting.Trim();
  if (m_entry.m_strCancelCallWaiting.IsEmpty()) {
    m_entry.m_dwOptions &= ~DWORD(optionCallWaiting);
  } else {
    m_entry.m_dwOptions |= optionCallWaiting;
  }
}

// Zero means that the number has another area code or no usable exchange. For a location in 212, a
// number in 212 with exchange 555 gives 555, and one in 718 gives 0.
DWORD CLocation::ExchangeNearby(const CPhoneNumber& number) const {
  if (number.m_strAreaCode != m_entry.m_strAreaCode) return 0;
  return static_cast<DWORD>(numberOf(number.m_strExchange.view()));
}

void CLocation::ManageTollPrefixList(int add) {
  CDWordArray& prefixes = m_entry.m_arTollPrefixes;
  for (const CPhoneNumber& number : m_numbers) {
    const DWORD exchange = ExchangeNearby(number);
    if (!exchange) continue;
    // Several numbers can share an exchange, so it is added only once. Removal goes through the
    // whole list, backwards because places shift, and takes out duplicates too.
    if (add && std::ranges::count(prefixes, exchange) == 0) prefixes.Add(exchange);
    for (int i = prefixes.GetSize() - 1; !add && i >= 0; --i)
      if (prefixes[i] == exchange) prefixes.RemoveAt(i);
  }
}

// TRUE only if there is at least one nearby number and the exchange of each is listed. The first
// unlisted one ends the search; with no nearby number the answer is FALSE.
int CLocation::CheckTollPrefixList() const {
  bool isListed = false;
  for (const CPhoneNumber& number : m_numbers) {
    const DWORD exchange = ExchangeNearby(number);
    if (!exchange) continue;
    isListed = std::ranges::count(m_entry.m_arTollPrefixes, exchange) != 0;
    if (!isListed) break;
  }
  return isListed;
}

namespace {

// The country's key is named by its id in decimal, appended to a path that already ends in a
// backslash.
CString longDistanceRule(DWORD countryId) {
  CString key = countriesKey;
  key.AppendFormat("%lu", countryId);
  return basekit::readText(HKEY_LOCAL_MACHINE, key, "LongDistanceRule", CRegistry::permissionRead);
}

}  // namespace

int IsAreaCodeRequired(DWORD countryId) {
  // Country 1 needs an area code even if no rule is stored for it.
  return !longDistanceRule(countryId).IsEmpty() || countryId == unitedStates;
}

CString GetAreaCodeFrom(const CString& written, DWORD countryId) {
  // A rule that starts with "0F" dials a zero and then the area code, so a zero written with the
  // code would be dialed twice. In such a country "030" becomes "30"; a lone "0" stays, as do
  // codes for other rules.
  const bool isDialedAfterZero = longDistanceRule(countryId).view().starts_with("0F");
  return isDialedAfterZero && written.GetLength() > 1 && written[0] == '0' ? written.Mid(1)
                                                                           : written;
}
