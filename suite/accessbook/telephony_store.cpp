#include "suite/accessbook/telephony_store.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/profile.h"
#include "suite/accessbook/numbered_name.h"
#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/windows_system.h"

namespace accessbook {
namespace {

constexpr char locationsKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Telephony\\Locations";

CString keyOf(const CString& name) { return CString(locationsKey) + "\\" + name; }

CString locationName(DWORD number) { return numbered("Location", static_cast<int>(number)); }

// ",555,556,"
CString tollList(const CDWordArray& prefixes) {
  CString list;
  for (const DWORD prefix : prefixes)
    if (prefix) list.AppendFormat(",%lu", prefix);
  return list.IsEmpty() ? list : list + ",";
}

// --- Registry ---

struct LocationKey {
  CString name;
  DWORD id;
};

std::vector<LocationKey> locationKeys() {
  std::vector<LocationKey> keys;
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, locationsKey))
    keys.push_back({name, basekit::readNumber(keyOf(name), "ID", noLocation)});
  std::erase_if(keys, [](const LocationKey& key) { return key.id == noLocation; });
  return keys;
}

CString findKey(DWORD id) {
  for (const LocationKey& key : locationKeys())
    if (key.id == id) return keyOf(key.name);
  return CString();
}

// Never one that is in use, whatever the stored counter says.
DWORD nextId(const std::vector<LocationKey>& keys) {
  DWORD next = std::max<DWORD>(basekit::readNumber(locationsKey, "NextID"), 1);
  for (const LocationKey& key : keys) next = std::max(next, key.id + 1);
  return next;
}

CString makeKey(DWORD& id) {
  const std::vector<LocationKey> keys = locationKeys();
  id = nextId(keys);
  DWORD number = id;
  CRegistry registry;
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, locationsKey)) return CString();
  if (!WindowsNT()) {  // the keys are numbered without gaps there
    number = static_cast<DWORD>(keys.size());
    registry.SetValue("NumEntries", number + 1);
  }
  registry.SetValue("NextID", std::max(id, number) + 1);
  return keyOf(locationName(number));
}

void writeLocation(const CString& key, const CLineLocationEntry& location) {
  CRegistry registry;
  if (!basekit::createKey(registry, HKEY_LOCAL_MACHINE, key)) return;
  registry.SetValue("Name", location.m_strName);
  registry.SetValue("AreaCode", location.m_strAreaCode);
  registry.SetValue("Country", location.m_dwCountryID);
  registry.SetValue("DisableCallWaiting", location.m_strCancelCallWaiting);
  registry.SetValue("Flags", location.m_dwOptions);
  registry.SetValue("ID", location.m_dwPermanentLocationID);
  registry.SetValue("LongDistanceAccess", location.m_strLongDistanceAccess);
  registry.SetValue("OutsideAccess", location.m_strOutsideAccess);
  registry.SetValue("TollList", tollList(location.m_arTollPrefixes));
  CByteArray numbers;
  numbers.SetSize(location.m_arNoPrefixAreaCodes.GetSize() * static_cast<int>(sizeof(DWORD)));
  if (!numbers.IsEmpty()) {
    std::memcpy(numbers.GetData(), location.m_arNoPrefixAreaCodes.GetData(),
                static_cast<std::size_t>(numbers.GetSize()));
  }
  registry.SetValue("NoPrefAC", numbers);
  basekit::noteValue(HKEY_CURRENT_USER, key, "CallingCard", location.m_dwPreferredCardID);
}

// Keys that are numbered by their count move up.
bool closeGaps() {
  const std::vector<LocationKey> keys = locationKeys();
  for (DWORD i = 0; i < keys.size(); ++i) {
    const CString wanted = locationName(i);
    if (keys[i].name.CompareNoCase(wanted) == 0) continue;
    for (const HKEY root : {HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER}) {
      CRegistry registry;
      if (basekit::openKey(registry, root, keyOf(keys[i].name)) &&
          !registry.RenameRegistryKey(keyOf(wanted))) {
        return false;
      }
    }
  }
  basekit::noteValue(HKEY_LOCAL_MACHINE, locationsKey, "NumEntries",
                     static_cast<DWORD>(keys.size()));
  return true;
}

bool deleteKey(DWORD id) {
  const CString key = findKey(id);
  if (key.IsEmpty()) return true;
  for (const HKEY root : {HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER}) {
    CRegistry registry;
    if (registry.Connect(root)) registry.DeleteKey(key);
  }
  if (basekit::readNumber(locationsKey, "CurrentID", noLocation) == id) {
    basekit::deleteValue(HKEY_LOCAL_MACHINE, locationsKey, "CurrentID");
  }
  if (!WindowsNT()) return closeGaps();
  const std::vector<LocationKey> rest = locationKeys();
  DWORD next = static_cast<DWORD>(rest.size()) + 1;
  for (const LocationKey& each : rest) next = std::max(next, each.id + 1);
  basekit::noteValue(HKEY_LOCAL_MACHINE, locationsKey, "NextID", next);
  return true;
}

// --- TELEPHON.INI: a line for each location, numbered without gaps ---

constexpr char oldFile[] = "TELEPHON.INI";

// The section as it was read, until it is written back as a whole.
class OldLocations {
 public:
  OldLocations() {
    std::vector<char> lines(4096);
    while (GetPrivateProfileSection(section, lines.data(), static_cast<DWORD>(lines.size()),
                                    oldFile) == lines.size() - 2) {
      lines.resize(lines.size() * 2);
    }
    for (const char* line = lines.data(); *line; line += std::strlen(line) + 1) {
      const CString text = line;
      const int sign = text.Find('=');
      if (sign > 0) m_values.push_back({text.Left(sign), text.Mid(sign + 1)});
    }
  }
  [[nodiscard]] bool write() const {
    std::string lines;
    for (const Value& each : m_values)
      lines += std::string(each.name.view()) + '=' + std::string(each.text.view()) + '\0';
    return WritePrivateProfileSection(section, lines.c_str(), oldFile) != FALSE;
  }

  CString value(const CString& name) const {
    for (const Value& each : m_values)
      if (each.name.CompareNoCase(name) == 0) return each.text;
    return CString();
  }
  void set(const CString& name, const CString& text) {
    for (Value& each : m_values) {
      if (each.name.CompareNoCase(name) != 0) continue;
      each.text = text;
      return;
    }
    m_values.push_back({name, text});
  }
  void remove(const CString& name) {
    std::erase_if(m_values,
                  [&name](const Value& each) { return each.name.CompareNoCase(name) == 0; });
  }

 private:
  struct Value {
    CString name;
    CString text;
  };
  static constexpr char section[] = "Locations";

  std::vector<Value> m_values;
};

DWORD leadingNumber(const CString& text) {
  return static_cast<DWORD>(std::strtoul(text, nullptr, 10));
}

CString pair(DWORD first, DWORD second) {
  CString text;
  text.Format("%lu,%lu", first, second);
  return text;
}

std::vector<CString> linesOf(const OldLocations& stored) {
  std::vector<CString> lines(leadingNumber(stored.value("Locations")));
  for (DWORD i = 0; i < lines.size(); ++i) lines[i] = stored.value(locationName(i));
  return lines;
}

CString quotable(CString text) {
  text.Replace('"', ' ');
  return text;
}

CString oldLine(const CLineLocationEntry& location) {
  CString toll = tollList(location.m_arTollPrefixes);
  toll.Trim(",");
  CString line;
  line.Format(
      "%lu,\"%s\",\"%s\",\"%s\",\"%s\",%lu,%lu,%lu,%lu,\"%s\",%lu,\"%s\"",
      location.m_dwPermanentLocationID, quotable(location.m_strName),
      quotable(location.m_strOutsideAccess), quotable(location.m_strLongDistanceAccess),
      quotable(location.m_strAreaCode), location.m_dwCountryCode, location.m_dwPreferredCardID,
      DWORD(0), DWORD(!toll.IsEmpty()), toll, DWORD(!(location.m_dwOptions & 1)),
      location.m_strCancelCallWaiting.IsEmpty() ? CString(" ")
                                                : quotable(location.m_strCancelCallWaiting));
  return line;
}

bool saveOldLine(CLineLocationEntry& location) {
  OldLocations stored;
  const std::vector<CString> lines = linesOf(stored);
  DWORD place = 0;
  while (place < lines.size() && leadingNumber(lines[place]) != location.m_dwPermanentLocationID) {
    ++place;
  }
  if (place == lines.size()) {
    const CString counts = stored.value("Locations");
    DWORD next = leadingNumber(counts.Mid(counts.Find(',') + 1));
    for (const CString& line : lines) next = std::max(next, leadingNumber(line) + 1);
    location.m_dwPermanentLocationID = next;
    stored.set("Locations", pair(place + 1, next + 1));
    stored.set("Inited", "1");
  }
  stored.set(locationName(place), oldLine(location));
  return stored.write();
}

bool deleteOldLine(DWORD id) {
  OldLocations stored;
  std::vector<CString> lines = linesOf(stored);
  const std::size_t before = lines.size();
  std::erase_if(lines, [id](const CString& line) { return leadingNumber(line) == id; });
  if (lines.size() == before) return true;
  const CString counts = stored.value("Locations");
  const auto count = static_cast<DWORD>(lines.size());
  const DWORD current = leadingNumber(stored.value("CurrentLocation"));
  stored.remove(locationName(count));
  if (current == id) stored.remove("CurrentLocation");
  for (DWORD i = 0; i < count; ++i) {
    stored.set(locationName(i), lines[i]);
    if (leadingNumber(lines[i]) == current) stored.set("CurrentLocation", pair(current, i));
  }
  stored.set("Locations", pair(count, leadingNumber(counts.Mid(counts.Find(',') + 1))));
  return stored.write();
}

}  // namespace

CString telephonyKey(DWORD id) { return IsWin95() ? CString() : findKey(id); }

bool saveToTelephony(CLineLocationEntry& location) {
  if (IsWin95()) return saveOldLine(location);
  CString key = findKey(location.m_dwPermanentLocationID);
  if (key.IsEmpty()) key = makeKey(location.m_dwPermanentLocationID);
  writeLocation(key, location);
  return !key.IsEmpty();
}

bool deleteFromTelephony(DWORD id) { return IsWin95() ? deleteOldLine(id) : deleteKey(id); }

}  // namespace accessbook
