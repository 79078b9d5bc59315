// The device through which a dialing location goes on line, with its network settings.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CDevice : public CObject {
 public:
  enum DeviceType : BYTE {
    typePhoneBookEntry = 0,
    typeNetworkAdapter = 1,
    typeDialUpDevice = 2,
    typeDialUpAdapter = 3,
  };
  enum DeviceFlags : DWORD { flagPPPOE = 0x10000000, flagWirelessModem = 0x20000000 };

  CDevice() = default;
  CDevice(const CDevice& other) = default;
  CDevice& operator=(const CDevice& other) = default;
  ~CDevice() override = default;
  // Names match without regard to letter case; what the second device of a PPPoE device is, beyond
  // its name, doesn't count.
  bool operator==(const CDevice& other) const;
  void Clear();

  // Setting one of these works out anew whether it is a PPPoE device or a wireless modem.
  CString Name() const { return m_strName; }
  void SetName(const char* name);
  BYTE Type() const { return m_type; }
  void SetType(BYTE type);
  BYTE SubType() const { return m_subType; }
  void SetSubType(BYTE subType);

  int IsPPPOE() const { return m_dwFlags == flagPPPOE; }
  void SetPPPOE() { m_dwFlags = flagPPPOE; }
  int IsWirelessModem() const { return m_dwFlags == flagWirelessModem; }
  void SetWirelessModem() { m_dwFlags = flagWirelessModem; }
  void ClearPPPOE() { m_dwFlags = 0; }
  void ClearWirelessModem() { m_dwFlags = 0; }
  static int IsPPPOEByNature(BYTE subType, const char* name);
  static int IsWirelessModemByNature(BYTE subType, const char* name);

  int IsDisplayable() const;
  // Whether a location needs access numbers for it.
  int RequiresPOPPhoneNumbers() const;
  // Whether it is dialed through an entry of the system's phone book.
  int RequiresConnectoid() const;

  // Looks the name up among the devices that the connection manager lists and takes name, type and
  // kind from there. FALSE, and nothing changed, when it isn't there or nobody answers.
  int Find(const char* name);

 private:
  CString m_strName;
  BYTE m_type = 0;
  BYTE m_subType = 0;

 public:
  BYTE m_pppoeType = 0;  // of the second device of a PPPoE device
  BYTE m_pppoeSubType = 0;
  // Addresses have their first octet in the high byte; 0 is none.
  DWORD m_dwIPAddress = 0;
  DWORD m_dwSubnetMask = 0;
  DWORD m_dwGateway = 0;
  CString m_strHost;
  CString m_strDomain;
  CDWordArray m_dnsServers;
  DWORD m_dwFlags = 0;
  CString m_strService;  // name of the high-speed offer
  CString m_strPPPOEName;

 protected:
  friend class CLocation;
  // From and to a key below HKEY_LOCAL_MACHINE. 0; 1 for a key or value that fails; Save gives 13
  // for a device without a name, before it writes anything.
  LONG Load(const char* key);
  [[nodiscard]] LONG Save(const char* key) const;
  // The form of version 7.3: one text for each device. It is replaced by the present one.
  LONG LoadAndUpgrade73(const char* key, const CString& old);
  void ParseOld(const char* text);

 private:
  void _CalcDevFlags();
};

// The devices that the suite has met before. 0, or 1 when there is no such list or it can't be
// written.
EXPORTED LONG GetKnownDeviceNames(CStringArray& names);
EXPORTED LONG SetKnownDeviceNames(const CStringArray& names);
