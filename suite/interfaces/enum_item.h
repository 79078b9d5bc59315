// How the connection manager lists devices, connections and phone-book entries: a header, then the
// items without gaps, each a fixed part and two names with their closing zeros.
#pragma once

#include "platform/kernel/types.h"

#pragma pack(push, 1)
struct EnumHeader {
  DWORD dataSize;  // of the items
  DWORD count;
  DWORD flags;
};
struct EnumItem {
  DWORD length;  // with the names
  BYTE type;
  BYTE subType;
  char netKey[260];
  char netTransKey[260];
  DWORD connection;
  WORD flags;
};
#pragma pack(pop)
static_assert(sizeof(EnumHeader) == 12);
static_assert(sizeof(EnumItem) == 532);

enum EnumHeaderFlags : DWORD {
  enumDialUpAdapter = 0x1,
  enumDialUpAdapterTcpIp = 0x2,
  enumConnected = 0x4,
};
enum EnumItemFlags : WORD {
  itemTcpIp = 0x1,
  itemHardwareRevision = 0x2,
  itemIn16BitSetup = 0x8,
  itemNotInRoot = 0x10,
  itemExtraConfig = 0x40,
  itemOwnConnection = 0x100,
  itemDialing = 0x200,
  itemHangingUp = 0x400,
};
enum EnumItemType : BYTE {
  itemPhoneBookEntry = 0,
  itemNetworkAdapter = 1,
  itemDialUpDevice = 2,
  itemDialUpAdapter = 3,
};
inline constexpr BYTE usableAdapter = 8;  // its subtype
