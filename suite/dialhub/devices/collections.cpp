#include "suite/dialhub/devices/collections.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/devices/device_info.h"
#include "suite/dialhub/devices/device_types.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/ras_entry.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/errors.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/settings.h"
#include "suite/dialhub/windows/trace.h"

namespace {

constexpr char dialUpAdapterId[] = "*PNP8387";

// A list of the dial-up system: asked for with room for one record, then with the room it names.
// An unexpected refusal at first is an empty list.
template <class Record, class Ask>
std::vector<Record> rasList(const Ask& ask) {
  std::vector<Record> records(1);
  records[0].dwSize = sizeof(Record);
  DWORD size = sizeof(Record);
  DWORD count = 0;
  DWORD error = ask(records.data(), &size, &count);
  if (error == ERROR_BUFFER_TOO_SMALL) {
    records.assign(size / sizeof(Record) + 1, Record{});
    records[0].dwSize = sizeof(Record);
    size = static_cast<DWORD>(records.size() * sizeof(Record));
    error = ask(records.data(), &size, &count);
    if (error != 0) throw CCMException(E_FAIL, 0, error);
  }
  records.resize(error == 0 ? std::min<std::size_t>(count, records.size()) : 0);
  return records;
}

void append(COHEnumDataIn& list, const EnumEntry& entry) {
  if (!list.Append(entry)) throw CCMException(E_OUTOFMEMORY, IDS_OUT_OF_MEMORY);
}

template <class Job>
HRESULT guarded(const char* source, const Job& job) {
  try {
    job();
    return S_OK;
  } catch (const CCMException& error) {
    report(error, true, source);
    return error.result;
  } catch (const std::exception&) {
    const CString text = CString("Unhandled exception in ") + source + "()";
    MessageBox(nullptr, text, "dialhub Error", MB_ICONERROR);
    return E_FAIL;
  }
}

HRESULT collectDialUpDevices(COHEnumDataIn& list, bool withModems) {
  return guarded("CRASDevicesBase::CollectData", [&] {
    for (const RASDEVINFO& device :
         rasList<RASDEVINFO>([](auto... arguments) { return RAS(RasEnumDevices, arguments...); })) {
      if (!withModems && lstrcmpi(device.szDeviceType, RASDT_Modem) == 0) continue;
      EnumEntry entry;
      entry.fields.type = itemDialUpDevice;
      entry.fields.subType = deviceTypeOf(device.szDeviceType);
      entry.name = device.szDeviceName;
      append(list, entry);
      _TRACE("%s", entry.name);
    }
  });
}

// --- Network adapters ---

// The cards of the 16-bit set-up file: every other part of its list, the rest are their parameters.
CStringArray cardsOf16BitSetup() {
  char text[512] = "";
  GetPrivateProfileString("data", "netcards", "", text, sizeof text, "protocol.ini");
  CStringArray parts, cards;
  StringToStringArray(text, parts, ',');
  for (int i = 0; i < parts.GetSize(); i += 2) cards.Add(parts[i]);
  return cards;
}

// Too long a key would lead somewhere else: the adapter is left out.
bool setKey(char (&field)[260], const CString& key) {
  if (static_cast<std::size_t>(key.GetLength()) >= sizeof field) return false;
  lstrcpyn(field, key, sizeof field);
  return true;
}

void collectAdapter(COHEnumDataIn& list, const CDeviceInfo& device, const CStringArray& oldCards) {
  constexpr char source[] = "CNetworkAdaptersBase::CollectData - ";
  EnumEntry entry;
  WORD& flags = entry.fields.flags;
  if (device.IsSet(SPDRP_HAS_EXTRA_CONFIG)) flags |= itemExtraConfig;
  if (!device.GetProperty(SPDRP_DEVICEDESC, entry.name)) {
    _TRACE("%scould not GetProperty _DEVICEDESC - ignoring this device", source);
    return;
  }
  if (device.IsSet(SPDRP_NOT_IN_ROOT)) flags |= itemNotInRoot;
  device.GetProperty(SPDRP_NOT_IN_ROOT, entry.secondName);
  CString revision, id, key;
  if (device.GetProperty(SPDRP_HARDWARE_REVISION, revision) && !revision.IsEmpty()) {
    flags |= itemHardwareRevision;
  }
  if (!device.GetProperty(SPDRP_DEVICE_ID, id)) {
    _TRACE("%scould not GetProperty _DEVICEID for %s - ignoring this device", source, entry.name);
    return;
  }
  if (std::ranges::any_of(oldCards,
                          [&](const CString& card) { return card.CompareNoCase(id) == 0; })) {
    flags |= itemIn16BitSetup;
  }
  if (CDeviceInfo::Uses32bApi() || flags != 0) {
    entry.fields.type = itemNetworkAdapter;
    entry.fields.subType = usableAdapter;
  }
  const bool isDialUpAdapter = id == dialUpAdapterId;
  if (isDialUpAdapter) list.AddFlags(enumDialUpAdapter);
  if (device.IsSet(SPDRP_HAS_TCPIP)) {
    if (isDialUpAdapter) {
      list.AddFlags(enumDialUpAdapterTcpIp);
    } else {
      flags |= itemTcpIp;
      device.GetProperty(SPDRP_NET_TRANS_KEY, key);
      if (!setKey(entry.fields.netTransKey, key)) return;
    }
  }
  if (isDialUpAdapter) {
    _TRACE("%s%s is of type _DIALUPADAPTER - ignoring this device", source, entry.name);
    return;
  }
  device.GetProperty(SPDRP_NET_KEY, key);
  if (!setKey(entry.fields.netKey, key)) return;
  append(list, entry);
  _TRACE("%s%s", source, entry.name);
}

// --- Connections ---

WORD ownConnectionFlags(COHEnumDataIn& list) {
  switch (dialState()) {
    case DialState::dialing:
      return itemOwnConnection | itemDialing;
    case DialState::connected:
      list.AddFlags(enumConnected);
      return itemOwnConnection;
    case DialState::disconnecting:
      return itemOwnConnection | itemHangingUp;
    default:
      return itemOwnConnection;
  }
}

void collectConnection(COHEnumDataIn& list, const RASCONN& connection) {
  RASENTRY properties{};
  CRasEntry phoneBookEntry(connection.szEntryName);
  if (FAILED(phoneBookEntry.ReadProperties(properties, false))) return;
  EnumEntry entry;
  entry.fields.type = itemDialUpDevice;
  entry.fields.subType = deviceTypeOf(properties.szDeviceType);
  entry.fields.connection = connection.hrasconn.number();
  entry.name = properties.szDeviceName;
  entry.secondName = connection.szEntryName;
  if (entry.secondName == COHDialer::currentEntry()) entry.fields.flags = ownConnectionFlags(list);
  if (properties.dwfNetProtocols & RASNP_Ip) entry.fields.flags |= itemTcpIp;
  append(list, entry);
}

}  // namespace

HRESULT collectRasDevices(COHEnumDataIn& list) { return collectDialUpDevices(list, true); }

HRESULT collectModems(COHEnumDataIn& list) {
  constexpr char source[] = "CModemsAdaptersBase::CollectData - ";
  return guarded("CModemsBase::CollectData", [&] {
    CDeviceInfo device(CDeviceInfo::Kind::modems);
    while (device.Next()) {
      EnumEntry entry;
      CString kind;
      if (!device.GetProperty(SPDRP_FRIENDLYNAME, entry.name)) {
        _TRACE("%sCannot get _FRIENDLYNAME", source);
      } else if (device.IsCableModem()) {
        _TRACE("%s%s is CableModem - ignoring this device", source, entry.name);
      } else if (device.GetProperty(SPDRP_REGISTRY_SUBKEY, entry.secondName);
                 !device.GetProperty(SPDRP_DEVICE_TYPE, kind)) {
        _TRACE("%scannot get _DEVICETYPE for %s - ignoring this device", source, entry.name);
      } else {
        entry.fields.type = itemDialUpDevice;
        entry.fields.subType = static_cast<BYTE>(std::atoi(kind));
        append(list, entry);
        _TRACE("%s%s", source, entry.name);
      }
    }
  });
}

HRESULT collectNetworkAdapters(COHEnumDataIn& list) {
  return guarded("CNetworkAdaptersBase::CollectData", [&] {
    const CStringArray oldCards = cardsOf16BitSetup();
    CDeviceInfo device(CDeviceInfo::Kind::networkAdapters);
    while (device.Next())
      if (device.HasDeviceID()) collectAdapter(list, device, oldCards);
  });
}

HRESULT collectAccessDevices(COHEnumDataIn& list) {
  HRESULT result = collectModems(list);
  if (result == S_OK && settings::number("", "RAS", TRUE)) {
    result = collectDialUpDevices(list, false);
  }
  return result == S_OK ? collectNetworkAdapters(list) : result;
}

HRESULT collectConnections(COHEnumDataIn& list) {
  return guarded("CActiveRASConnectionsBase::CollectData", [&] {
    if (isConnected()) list.AddFlags(enumConnected);
    for (const RASCONN& connection : rasList<RASCONN>(
             [](auto... arguments) { return RAS(RasEnumConnections, arguments...); })) {
      collectConnection(list, connection);
    }
  });
}

HRESULT collectPhoneBook(COHEnumDataIn& list) {
  return guarded("CPhoneBookEntriesBase::CollectData", [&] {
    for (const RASENTRYNAME& name : rasList<RASENTRYNAME>([](auto... arguments) {
           return RAS(RasEnumEntries, nullptr, nullptr, arguments...);
         })) {
      EnumEntry entry;
      entry.secondName = name.szEntryName;
      append(list, entry);
    }
  });
}
