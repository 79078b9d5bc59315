// The phone book: a registry key for each entry, under which the system and the suite also keep the
// entry's settings.
#include "platform/telephony/phonebook.h"

#include "platform/kernel/letters.h"
#include "platform/protection/protection.h"
#include "platform/registry/transaction.h"
#include "platform/telephony/line_client.h"

namespace platform {
namespace {

constexpr char propertiesValue[] = "Entry";
constexpr char passwordValue[] = "Password";

// Ties a registry value to the field it fills. Reading and writing the dial parameters both go
// through the table below, so a further text needs just one more row.
struct StoredText {
  const char* value;
  std::string (*get)(const RASDIALPARAMS&);
  bool (*set)(RASDIALPARAMS&, const std::string&);
};
constexpr StoredText storedTexts[] = {
    {"Phone", [](const RASDIALPARAMS& from) { return fieldText(from.szPhoneNumber); },
     [](RASDIALPARAMS& to, const std::string& text) { return setField(to.szPhoneNumber, text); }},
    {"Callback", [](const RASDIALPARAMS& from) { return fieldText(from.szCallbackNumber); },
     [](RASDIALPARAMS& to, const std::string& text) {
       return setField(to.szCallbackNumber, text);
     }},
    {"User", [](const RASDIALPARAMS& from) { return fieldText(from.szUserName); },
     [](RASDIALPARAMS& to, const std::string& text) { return setField(to.szUserName, text); }},
    {"Domain", [](const RASDIALPARAMS& from) { return fieldText(from.szDomain); },
     [](RASDIALPARAMS& to, const std::string& text) { return setField(to.szDomain, text); }},
};

// The name becomes part of a registry path, so a backslash would lead to another key. The test for
// a character other than a blank also rules out the empty name, before name[0] is looked at.
bool isEntryName(const std::string& name) {
  return name.size() <= RAS_MaxEntryName && name.find_first_not_of(' ') != std::string::npos &&
         name[0] != '.' && name.find_first_of("|><?*\\/:\"") == std::string::npos;
}

std::string keyOf(const std::string& entry) { return phoneBookKey + ('\\' + entry); }

// A name that isn't allowed gives an empty key, from which findEntry gets no record, so it reports
// the entry as not found.
RegistryKey openEntry(const std::string& name, REGSAM access = KEY_READ) {
  return isEntryName(name) ? RegistryKey::open(HKEY_CURRENT_USER, keyOf(name), access)
                           : RegistryKey();
}

bool isInUse(const std::string& entry) {
  // Compared without regard to case, as the registry does with the names of keys.
  return std::ranges::any_of(lineConnections(), [&](const LineConnection& connection) {
    return equalIgnoringCase(connection.entry, entry);
  });
}

// All fields that are texts end within their field.
bool isSound(const RASENTRY& entry) {
  const auto ends = [](const auto&... fields) {
    // strnlen gives the full size when a field has no zero: 11 characters in a char[11] fail, 10
    // pass. The fields come by reference, so sizeof still sees arrays and not pointers.
    return ((::strnlen(fields, sizeof fields) < sizeof fields) && ...);
  };
  return ends(entry.szAreaCode, entry.szLocalPhoneNumber, entry.szScript, entry.szAutodialDll,
              entry.szAutodialFunc, entry.szDeviceType, entry.szDeviceName, entry.szX25PadType,
              entry.szX25Address, entry.szX25Facilities, entry.szX25UserData);
}

DWORD storeEntry(const std::string& name, const RASENTRY& entry) {
  // Opens the key if it is there already, so changing an entry leaves its password, its other
  // texts and the suite's settings in place.
  const RegistryKey key = RegistryKey::create(HKEY_CURRENT_USER, keyOf(name));
  return key.setBytes(propertiesValue, REG_BINARY, &entry, sizeof entry)
             ? 0
             : ERROR_CANNOT_WRITE_PHONEBOOK;
}

// The suite keeps settings of its own beside the entry's.
bool copyKey(const std::string& from, const std::string& to) {
  HKEY key;
  const RegistryKey source = RegistryKey::open(HKEY_CURRENT_USER, from),
                    target = RegistryKey::create(HKEY_CURRENT_USER, to);
  // The plain handle is for RegEnumValue below; source and target do the reading and writing.
  if (!source || !target || RegOpenKeyEx(HKEY_CURRENT_USER, from.c_str(), 0, KEY_READ, &key) != 0)
    return false;
  char name[300];
  DWORD type = 0, length = sizeof name;
  bool isDone = true;
  // RegEnumValue puts the length of the name it found into length, so the full room has to be
  // restored for each value.
  for (DWORD i = 0;
       RegEnumValue(key, i, name, &length, nullptr, &type, nullptr, nullptr) == ERROR_SUCCESS;
       ++i, length = sizeof name) {
    const std::string data = source.bytes(name, type);
    // After a failure nothing more is written, and the result stays false. What was copied before
    // remains in the target; RasRenameEntry then returns without its commit.
    isDone = isDone && target.setBytes(name, type, data.data(), data.size());
  }
  RegCloseKey(key);
  // The keys below are copied in the same way, to whatever depth they go.
  for (const std::string& each : source.subKeys())
    isDone = isDone && copyKey(from + "\\" + each, to + "\\" + each);
  return isDone;
}

}  // namespace

DWORD findEntry(const std::string& name, RASENTRY& entry) {
  const std::string stored = openEntry(name).bytes(propertiesValue, REG_BINARY);
  // A forbidden name, a missing key, a missing value and a record of another size all end here
  // with the same error, and the caller's structure is untouched.
  if (stored.size() != sizeof entry) return ERROR_CANNOT_FIND_PHONEBOOK_ENTRY;
  std::memcpy(&entry, stored.data(), sizeof entry);
  return 0;
}

}  // namespace platform

using namespace platform;

DWORD RasValidateEntryName(LPCSTR, LPCSTR entry) {
  // The form is checked first, so a forbidden name gets ERROR_INVALID_NAME and not the 0 of a free
  // one.
  if (!entry || !isEntryName(entry)) return ERROR_INVALID_NAME;
  RASENTRY existing;
  return findEntry(entry, existing) == 0 ? ERROR_ALREADY_EXISTS : 0;
}

DWORD RasEnumEntries(LPCSTR, LPCSTR, LPRASENTRYNAME names, LPDWORD size, LPDWORD count) {
  std::vector<RASENTRYNAME> list;
  for (const std::string& name : RegistryKey::open(HKEY_CURRENT_USER, phoneBookKey).subKeys()) {
    RASENTRY entry;
    RASENTRYNAME record{};
    record.dwSize = sizeof record;
    // A key without a valid record is passed over, and so is a name that setField doesn't accept.
    if (findEntry(name, entry) == 0 && setField(record.szEntryName, name)) list.push_back(record);
  }
  return giveList(list, names, size, count);
}

DWORD RasGetEntryProperties(LPCSTR, LPCSTR entry, LPRASENTRY properties, LPDWORD size, LPBYTE,
                            LPDWORD deviceInfoSize) {
  if (!size) return ERROR_INVALID_PARAMETER;
  if (deviceInfoSize) *deviceInfoSize = 0;
  // The caller learns the needed size in any case, while its own figure is kept for the check.
  // With null for the properties it gets ERROR_BUFFER_TOO_SMALL and the size to provide.
  const DWORD room = std::exchange(*size, static_cast<DWORD>(sizeof(RASENTRY)));
  if (!properties || room < sizeof(RASENTRY)) return ERROR_BUFFER_TOO_SMALL;
  if (properties->dwSize != sizeof(RASENTRY)) return ERROR_INVALID_SIZE;
  // Overwrites the whole structure, dwSize included, with the stored record. Without a name the
  // caller gets the defaults below.
  if (entry && *entry) return findEntry(entry, *properties);
  *properties = {};  // what a new entry begins with
  properties->dwSize = sizeof(RASENTRY);
  properties->dwfNetProtocols = RASNP_Ip;
  properties->dwFramingProtocol = RASFP_Ppp;
  return 0;
}

DWORD RasSetEntryProperties(LPCSTR, LPCSTR entry, LPRASENTRY properties, DWORD size, LPBYTE,
                            DWORD) {
  if (!properties || !entry) return ERROR_INVALID_PARAMETER;
  if (!isEntryName(entry)) return ERROR_INVALID_NAME;
  // Comes before the structure is looked into, as isSound and storeEntry read it to its full
  // length.
  if (size < sizeof(RASENTRY)) return ERROR_BUFFER_INVALID;
  if (properties->dwSize != sizeof(RASENTRY)) return ERROR_INVALID_SIZE;
  return isSound(*properties) ? storeEntry(entry, *properties) : ERROR_INVALID_PARAMETER;
}

DWORD RasDeleteEntry(LPCSTR, LPCSTR entry) {
  RASENTRY existing;
  if (!entry) return ERROR_INVALID_PARAMETER;
  // Also guards the deletion below: an empty name fails here, while its path would otherwise be
  // that of the phone book itself with a backslash behind it.
  if (const DWORD error = findEntry(entry, existing)) return error;
  if (isInUse(entry)) return ERROR_ACCESS_DENIED;
  // Takes the keys under the entry along, and with them what the suite keeps there.
  return SHDeleteKey(HKEY_CURRENT_USER, keyOf(entry).c_str()) == 0 ? 0
                                                                   : ERROR_CANNOT_WRITE_PHONEBOOK;
}

DWORD RasDeleteEntryW(LPCWSTR, LPCWSTR entry) {
  char name[RAS_MaxEntryName + 1];
  // The -1 includes the closing zero, so a result fits with at most RAS_MaxEntryName bytes. A
  // longer name makes the conversion fail instead of being cut.
  if (!entry || !WideCharToMultiByte(CP_ACP, 0, entry, -1, name, sizeof name, nullptr, nullptr)) {
    return ERROR_INVALID_PARAMETER;
  }
  return RasDeleteEntry(nullptr, name);
}

DWORD RasRenameEntry(LPCSTR, LPCSTR oldName, LPCSTR newName) {
  if (!oldName || !newName) return ERROR_INVALID_PARAMETER;
  // Begun before the checks, so that they, the copying and the deletion belong together. The
  // returns on error leave it without a commit.
  RegistryTransaction renaming;
  RASENTRY entry;
  if (const DWORD error = findEntry(oldName, entry)) return error;
  // A new name that differs just in case is refused as existing, because the registry finds the
  // old key under it.
  if (const DWORD error = RasValidateEntryName(nullptr, newName)) return error;
  if (isInUse(oldName)) return ERROR_ACCESS_DENIED;
  if (!copyKey(keyOf(oldName), keyOf(newName))) return ERROR_CANNOT_WRITE_PHONEBOOK;
  // Deleted after the copy has succeeded, and through the same checks as any other deletion.
  if (const DWORD error = RasDeleteEntry(nullptr, oldName)) return error;
  return renaming.commit() == 0 ? 0 : ERROR_CANNOT_WRITE_PHONEBOOK;
}

DWORD RasGetEntryDialParams(LPCSTR, LPRASDIALPARAMS parameters, LPBOOL hasPassword) {
  if (!parameters) return ERROR_INVALID_PARAMETER;
  // Has to match before fields are read or filled, since a caller with another layout would have
  // them elsewhere.
  if (parameters->dwSize != sizeof *parameters) return ERROR_INVALID_SIZE;
  const std::string name = fieldText(parameters->szEntryName);
  // Spans the check and the reads after it. Nothing is written, so there is no commit.
  const RegistryTransaction reading;
  RASENTRY entry;
  if (const DWORD error = findEntry(name, entry)) return error;
  const RegistryKey key = openEntry(name);
  for (const StoredText& text : storedTexts) text.set(*parameters, key.text(text.value));
  const std::string enciphered = key.bytes(passwordValue, REG_BINARY);
  // A missing password and one that can't be deciphered look the same to the caller: an empty
  // field, and FALSE in hasPassword.
  const auto password = enciphered.empty() ? std::nullopt : revealSecret(enciphered);
  setField(parameters->szPassword, password.value_or(""));
  if (hasPassword) *hasPassword = password.has_value();
  return 0;
}

DWORD RasSetEntryDialParams(LPCSTR, LPRASDIALPARAMS parameters, BOOL removePassword) {
  if (!parameters) return ERROR_INVALID_PARAMETER;
  if (parameters->dwSize != sizeof *parameters) return ERROR_INVALID_SIZE;
  const std::string name = fieldText(parameters->szEntryName);
  RegistryTransaction writing;
  RASENTRY entry;
  // An entry must exist already; setting dial parameters doesn't create one.
  if (const DWORD error = findEntry(name, entry)) return error;
  const RegistryKey key = openEntry(name, KEY_ALL_ACCESS);
  bool written = true;
  for (const StoredText& text : storedTexts) {
    // The call stands on the left of &&, so the remaining texts are still tried after one has
    // failed.
    written = key.setText(text.value, text.get(*parameters)) && written;
  }
  if (removePassword) {
    key.remove(passwordValue);
  } else {
    // Stored enciphered. If that fails, the result is empty and written becomes false, so the
    // texts set above aren't committed either.
    const auto enciphered = protectSecret(fieldText(parameters->szPassword));
    written = enciphered &&
              key.setBytes(passwordValue, REG_BINARY, enciphered->data(), enciphered->size()) &&
              written;
  }
  // The commit is reached just when the writes have succeeded; a failed one and a failed commit
  // give the same error.
  return written && writing.commit() == 0 ? 0 : ERROR_CANNOT_WRITE_PHONEBOOK;
}
