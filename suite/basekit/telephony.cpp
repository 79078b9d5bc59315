#include "suite/basekit/telephony.h"

#include <mutex>
#include <new>

#include "platform/kernel/errors.h"
#include "platform/kernel/modules/modules.h"
#include "platform/telephony/tapi.h"
#include "platform/windows/controls/combo/combo_box.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/framework_handles.h"
#include "suite/basekit/library.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/resource.h"
#include "suite/basekit/text.h"
#include "suite/basekit/windows_system.h"

using namespace basekit;

namespace {

constexpr char locationsKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations";

// --- The telephone system, which not every computer has ---

// One of its functions, looked up at the first call and kept.
template <class Function>
class TelephonyFunction {
 public:
  explicit TelephonyFunction(LPCSTR name) : m_name(name) {}

  template <class... Arguments>
  LONG operator()(Arguments... arguments) {
    std::call_once(m_looked, [&] {
      static const HMODULE library = LoadLibrary("TAPI32.DLL");
      if (library) m_function = reinterpret_cast<Function*>(GetProcAddress(library, m_name));
    });
    return m_function ? m_function(arguments...) : LINEERR_OPERATIONUNAVAIL;
  }

 private:
  LPCSTR m_name;
  std::once_flag m_looked;
  Function* m_function = nullptr;
};

TelephonyFunction<decltype(lineGetCountry)> getCountry("lineGetCountry");
TelephonyFunction<decltype(lineGetTranslateCaps)> getTranslateCaps("lineGetTranslateCaps");
TelephonyFunction<decltype(lineInitialize)> initialize("lineInitialize");
TelephonyFunction<decltype(lineSetCurrentLocation)> setCurrentLocation("lineSetCurrentLocation");
TelephonyFunction<decltype(lineShutdown)> shutDown("lineShutdown");
TelephonyFunction<decltype(lineTranslateAddress)> translateAddress("lineTranslateAddress");

// The suite as a user of the telephone system, for the length of a scope.
class LineApplication {
 public:
  LineApplication() {
    DWORD devices = 0;
    m_error = initialize(&m_application, AfxGetInstanceHandle(), _TapiCallback, nullptr, &devices);
  }
  ~LineApplication() { close(); }
  LineApplication(const LineApplication&) = delete;
  LineApplication& operator=(const LineApplication&) = delete;

  LONG error() const { return m_error; }
  HLINEAPP handle() const { return m_application; }
  LONG close() {
    const HLINEAPP open = std::exchange(m_application, 0);
    return open ? shutDown(open) : ERROR_SUCCESS;
  }

 private:
  HLINEAPP m_application = 0;
  LONG m_error;
};

// What a telephony call filled: a fixed record with texts and lists behind it.
template <class Record>
class FilledRecord {
 public:
  explicit FilledRecord(std::size_t size) { resize(size); }

  // Calls until everything fits.
  template <class Call>
  LONG fill(Call call) {
    for (;;) {
      if (const LONG error = call(record())) return error;
      if (fits()) return ERROR_SUCCESS;
      resize(record()->dwNeededSize);
    }
  }
  Record* record() { return reinterpret_cast<Record*>(m_bytes.data()); }
  bool fits() { return record()->dwNeededSize <= m_bytes.size(); }
  std::size_t size() const { return m_bytes.size(); }
  void resize(std::size_t size) {
    m_bytes.assign(size, 0);
    record()->dwTotalSize = static_cast<DWORD>(size);
  }

  // Empty when it doesn't lie in the record.
  CString text(DWORD offset, DWORD size) const {
    if (offset > m_bytes.size() || size > m_bytes.size() - offset) return CString();
    const std::string_view text(reinterpret_cast<const char*>(m_bytes.data()) + offset, size);
    return CString(text.substr(0, text.find('\0')));
  }
  template <class Entry>
  std::vector<Entry> list(DWORD offset, DWORD count) const {
    std::vector<Entry> entries;
    if (count == 0 || offset > m_bytes.size() ||
        count > (m_bytes.size() - offset) / sizeof(Entry)) {
      return entries;
    }
    entries.resize(count);
    std::memcpy(entries.data(), m_bytes.data() + offset, count * sizeof(Entry));
    return entries;
  }

 private:
  std::vector<BYTE> m_bytes;
};

// --- Locations ---

using Locations = FilledRecord<LINETRANSLATECAPS>;

LONG readLocations(Locations& locations) {
  return locations.fill(
      [](auto* record) { return getTranslateCaps(HLINEAPP{0}, TAPI_CURRENT_VERSION, record); });
}

std::vector<LINELOCATIONENTRY> entriesOf(Locations& locations) {
  return locations.list<LINELOCATIONENTRY>(locations.record()->dwLocationListOffset,
                                           locations.record()->dwNumLocations);
}

CString nameOf(const Locations& locations, const LINELOCATIONENTRY& entry) {
  return locations.text(entry.dwLocationNameOffset, entry.dwLocationNameSize);
}

void takeOver(const Locations& locations, const LINELOCATIONENTRY& entry,
              CLineLocationEntry& location) {
  location.m_dwPermanentLocationID = entry.dwPermanentLocationID;
  location.m_dwCountryCode = entry.dwCountryCode;
  location.m_dwPreferredCardID = entry.dwPreferredCardID;
  location.m_dwCountryID = entry.dwCountryID;
  location.m_dwOptions = entry.dwOptions;
  location.m_strAreaCode = locations.text(entry.dwCityCodeOffset, entry.dwCityCodeSize);
  location.m_strOutsideAccess =
      locations.text(entry.dwLocalAccessCodeOffset, entry.dwLocalAccessCodeSize);
  location.m_strLongDistanceAccess =
      locations.text(entry.dwLongDistanceAccessCodeOffset, entry.dwLongDistanceAccessCodeSize);
  location.m_strCancelCallWaiting =
      locations.text(entry.dwCancelCallWaitingOffset, entry.dwCancelCallWaitingSize);
  CStringArray prefixes;
  StringToStringArray(locations.text(entry.dwTollPrefixListOffset, entry.dwTollPrefixListSize),
                      prefixes, ',');
  location.m_arTollPrefixes.RemoveAll();
  for (int i = 0; i < prefixes.GetSize(); ++i) {
    location.m_arTollPrefixes.Add(static_cast<DWORD>(std::strtoul(prefixes.GetAt(i), nullptr, 10)));
  }
}

bool sameNumbers(const CDWordArray& first, const CDWordArray& second) {
  if (first.GetSize() != second.GetSize()) return false;
  for (int i = 0; i < first.GetSize(); ++i) {
    if (first.GetAt(i) != second.GetAt(i)) return false;
  }
  return true;
}

// --- Combo boxes ---

int ask(CComboBox& combo, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
  return static_cast<int>(SendMessage(handleOf(combo), message, wParam, lParam));
}

int addText(CComboBox& combo, const CString& text) {
  return ask(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.GetString()));
}

void fill(CComboBox& combo, const CStringArray& texts) {
  for (int i = 0; i < texts.GetSize(); ++i) addText(combo, texts.GetAt(i));
}

// --- Countries ---

struct Country {
  DWORD id;
  DWORD code;
  CString name;
};

LONG readCountries(std::vector<Country>& countries) {
  FilledRecord<LINECOUNTRYLIST> list(sizeof(LINECOUNTRYLIST));
  const LONG error =
      list.fill([](auto* record) { return getCountry(DWORD{0}, TAPI_CURRENT_VERSION, record); });
  if (error) return error;
  for (const auto& entry : list.list<LINECOUNTRYENTRY>(list.record()->dwCountryListOffset,
                                                       list.record()->dwNumCountries)) {
    countries.push_back({entry.dwCountryID, entry.dwCountryCode,
                         list.text(entry.dwCountryNameOffset, entry.dwCountryNameSize)});
  }
  return ERROR_SUCCESS;
}

bool contains(const CDWordArray& numbers, DWORD number) {
  for (int i = 0; i < numbers.GetSize(); ++i) {
    if (numbers.GetAt(i) == number) return true;
  }
  return false;
}

// --- Numbers ---

using Translation = FilledRecord<LINETRANSLATEOUTPUT>;

LONG translate(const CString& canonical, Translation& output) {
  LineApplication application;
  if (application.error()) return application.error();
  const auto attempt = [&] {
    return translateAddress(application.handle(), DWORD{0}, TAPI_CURRENT_VERSION,
                            canonical.GetString(), DWORD{0}, LINETRANSLATEOPTION_CANCELCALLWAITING,
                            output.record());
  };
  if (const LONG error = attempt()) return error;
  if (!output.fits()) {
    output.resize(output.record()->dwNeededSize);
    if (const LONG error = attempt()) {
      CString text;
      text.Format(
          "lineTranslateAddress #2(%ld, %ld, TAPI_CURRENT_VERSION, %s, 0, dwTranslateOptions, "
          "pBuffer)\nBufferSize = %ld. Error = 0x%08lX",
          application.handle(), 0, canonical, static_cast<DWORD>(output.size()),
          static_cast<DWORD>(error));
      MessageBox(nullptr, text, "lineTranslateAddress", MB_OK | MB_ICONSTOP);
      return error;
    }
  }
  return application.close();
}

LONG translatedText(const CString& canonical, CString& text, DWORD LINETRANSLATEOUTPUT::*offset,
                    DWORD LINETRANSLATEOUTPUT::*size) {
  constexpr std::size_t usualSize = 120;
  try {
    Translation output(usualSize);
    if (const LONG error = translate(canonical, output)) return error;
    text = output.text(output.record()->*offset, output.record()->*size);
    return ERROR_SUCCESS;
  } catch (const std::bad_alloc&) {
    return ERROR_NOT_ENOUGH_MEMORY;
  }
}

}  // namespace

// --- One location ---

CLineLocationEntry::CLineLocationEntry(const CLineLocationEntry& other) : CObject() {
  *this = other;
}

CLineLocationEntry& CLineLocationEntry::operator=(const CLineLocationEntry& other) {
  if (this == &other) return *this;
  m_dwPermanentLocationID = other.m_dwPermanentLocationID;
  m_dwCountryCode = other.m_dwCountryCode;
  m_dwPreferredCardID = other.m_dwPreferredCardID;
  m_dwCountryID = other.m_dwCountryID;
  m_dwOptions = other.m_dwOptions;
  m_strName = other.m_strName;
  m_strAreaCode = other.m_strAreaCode;
  m_strOutsideAccess = other.m_strOutsideAccess;
  m_strLongDistanceAccess = other.m_strLongDistanceAccess;
  m_strCancelCallWaiting = other.m_strCancelCallWaiting;
  m_arTollPrefixes.Copy(other.m_arTollPrefixes);
  m_arNoPrefixAreaCodes.Copy(other.m_arNoPrefixAreaCodes);
  return *this;
}

bool CLineLocationEntry::operator==(const CLineLocationEntry& other) const {
  return m_dwPermanentLocationID == other.m_dwPermanentLocationID &&
         m_dwCountryCode == other.m_dwCountryCode &&
         m_dwPreferredCardID == other.m_dwPreferredCardID && m_dwCountryID == other.m_dwCountryID &&
         m_dwOptions == other.m_dwOptions && m_strName == other.m_strName &&
         m_strAreaCode == other.m_strAreaCode && m_strOutsideAccess == other.m_strOutsideAccess &&
         m_strLongDistanceAccess == other.m_strLongDistanceAccess &&
         m_strCancelCallWaiting == other.m_strCancelCallWaiting &&
         sameNumbers(m_arTollPrefixes, other.m_arTollPrefixes) &&
         sameNumbers(m_arNoPrefixAreaCodes, other.m_arNoPrefixAreaCodes);
}

// --- Locations ---

int IsLocationInitialized() {
  if (IsWin95()) {
    CLineLocationEntry location;
    return GetLocation(location, nullptr, FALSE) == ERROR_SUCCESS &&
           !IsTollFree(location.m_strAreaCode);
  }
  CRegistry registry;
  DWORD current = 0;
  if (!openKey(registry, HKEY_LOCAL_MACHINE, locationsKey) ||
      !registry.GetValue("CurrentID", current)) {
    return FALSE;
  }
  for (const CString& name : subkeysOf(registry)) {
    DWORD id = 0;
    CString areaCode;
    if (registry.OpenKey(CString(locationsKey) + "\\" + name) && registry.GetValue("ID", id) &&
        id == current && registry.GetValue("AreaCode", areaCode)) {
      return !IsTollFree(areaCode);
    }
  }
  return FALSE;
}

LONG GetLocation(CLineLocationEntry& location, const char* name, int nameOnly) {
  Locations locations(4096);
  if (const LONG error = readLocations(locations)) return error;
  const bool byName = name && *name;
  for (const auto& entry : entriesOf(locations)) {
    const CString found = nameOf(locations, entry);
    const bool wanted =
        byName ? found == name
               : entry.dwPermanentLocationID == locations.record()->dwCurrentLocationID;
    if (!wanted) continue;
    location.m_strName = found;
    if (!nameOnly) takeOver(locations, entry, location);
    return ERROR_SUCCESS;
  }
  return ERROR_NO_MORE_ITEMS;
}

LONG GetLocations(CStringArray& names) {
  Locations locations(4096);
  if (const LONG error = readLocations(locations)) return error;
  for (const auto& entry : entriesOf(locations)) names.Add(nameOf(locations, entry));
  return ERROR_SUCCESS;
}

LONG GetLocations(CComboBox& combo) {
  ask(combo, CB_RESETCONTENT);
  CStringArray names;
  if (const LONG error = GetLocations(names)) return error;
  fill(combo, names);
  return ask(combo, CB_GETCOUNT) == 0;
}

LONG GetCurrentLocation(CString& name) {
  name.Empty();
  CLineLocationEntry location;
  const LONG error = GetLocation(location, nullptr, TRUE);
  if (error == ERROR_SUCCESS) name = location.m_strName;
  return error;
}

LONG SetCurrentLocation(CString& name) {
  CLineLocationEntry location;
  if (const LONG error = GetLocation(location, name, FALSE)) return error;
  const LineApplication application;
  if (application.error()) return application.error();
  return setCurrentLocation(application.handle(), location.m_dwPermanentLocationID);
}

// --- Countries ---

LONG GetCountries(CComboBox& combo, DWORD countryId, CDWordArray* filter) {
  ask(combo, CB_RESETCONTENT);
  std::vector<Country> countries;
  if (const LONG error = readCountries(countries)) return error;
  for (const Country& country : countries) {
    if (filter && !contains(*filter, country.id)) continue;
    CString text;
    text.Format("%s%s(%lu)", country.name, CString(' ', 79), country.code);
    const int index = addText(combo, text);
    ask(combo, CB_SETITEMDATA, static_cast<WPARAM>(index), country.id);
  }
  SetCurCountry(combo, countryId);
  return ERROR_SUCCESS;
}

DWORD GetCountryID(CComboBox& combo) {
  return static_cast<DWORD>(
      ask(combo, CB_GETITEMDATA, static_cast<WPARAM>(ask(combo, CB_GETCURSEL))));
}

DWORD GetCountryCode(CComboBox& combo) {
  const auto selected = static_cast<WPARAM>(ask(combo, CB_GETCURSEL));
  const int length = ask(combo, CB_GETLBTEXTLEN, selected);
  if (length <= 0) return 0;
  CString text;
  ask(combo, CB_GETLBTEXT, selected, reinterpret_cast<LPARAM>(text.GetBuffer(length)));
  text.ReleaseBuffer();
  return static_cast<DWORD>(std::strtoul(text.Mid(text.ReverseFind('(') + 1), nullptr, 10));
}

int SetCurCountry(CComboBox& combo, DWORD countryId) {
  const int count = ask(combo, CB_GETCOUNT);
  for (int i = 0; i < count; ++i) {
    const auto index = static_cast<WPARAM>(i);
    if (static_cast<DWORD>(ask(combo, CB_GETITEMDATA, index)) != countryId) continue;
    ask(combo, CB_SETCURSEL, index);
    return i;
  }
  return -1;
}

LONG GetCountryCodeMap(CMapStringToString& codes) {
  std::vector<Country> countries;
  if (const LONG error = readCountries(countries)) return error;
  for (const Country& country : countries) {
    CString id, code;
    id.Format("%lu", country.id);
    code.Format("%lu", country.code);
    codes.SetAt(id, code);
  }
  return ERROR_SUCCESS;
}

LONG GetStates(CStringArray& states, UINT countryId) {
  static constexpr struct {
    UINT country;
    UINT states;
  } lists[] = {{1, IDS_STATES_UNITED_STATES}, {107, IDS_STATES_CANADA}};
  states.RemoveAll();
  for (const auto& list : lists) {
    if (list.country == countryId) {
      return StringToStringArray(libraryString(list.states), states, ',') == 0;
    }
  }
  return 1;
}

LONG GetStates(CComboBox& combo, UINT countryId) {
  ask(combo, CB_RESETCONTENT);
  CStringArray states;
  if (GetStates(states, countryId)) return 1;
  fill(combo, states);
  return ERROR_SUCCESS;
}

// --- Numbers ---

LONG GetDialAddress(CString& canonical, CString& dialable) {
  return translatedText(canonical, dialable, &LINETRANSLATEOUTPUT::dwDialableStringOffset,
                        &LINETRANSLATEOUTPUT::dwDialableStringSize);
}

LONG GetDisplayAddress(CString& canonical, CString& displayable) {
  return translatedText(canonical, displayable, &LINETRANSLATEOUTPUT::dwDisplayableStringOffset,
                        &LINETRANSLATEOUTPUT::dwDisplayableStringSize);
}

void CALLBACK _TapiCallback(DWORD, DWORD, DWORD_PTR, DWORD_PTR, DWORD_PTR, DWORD_PTR) {}
