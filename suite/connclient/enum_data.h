// Lists of the connection manager, fetched and walked by the program that asks:
//
//   COHEnumDevData devices;
//   if (devices.Load(CLSID_AccessDevices))
//     while (devices.Next()) use(devices.GetName());
#pragma once

#include <vector>

#include "platform/com/com.h"
#include "suite/interfaces/enum_item.h"

// The items of one list and the place of the current one. Both the reading side below and the
// writing side in the connection manager stand on it.
class COHEnumData {
 public:
  COHEnumData() = default;
  COHEnumData(const COHEnumData&) = delete;
  COHEnumData& operator=(const COHEnumData&) = delete;
  virtual ~COHEnumData() = default;
  virtual void Clear();

 protected:
  static constexpr DWORD noItem = 0xFFFFFFFF;

  std::vector<char> m_buffer;
  DWORD m_dwDataSize = 0;
  DWORD m_dwCount = 0;
  DWORD m_dwFlags = 0;
  DWORD m_dwCursor = noItem;  // the current item's place in the buffer
};

// Fetches a list. What isn't laid out as it must be is refused whole and leaves the list empty.
class COHEnumDataOut : public virtual COHEnumData {
 public:
  virtual DWORD GetCount() const { return m_dwCount; }
  // False behind the last item; the call after that begins again.
  virtual bool Next();
  virtual bool Reset();
  // Of one of the connection manager's lists. False when it can't be had.
  virtual bool Load(const CLSID& clsid);
  virtual bool FromSafeArray(SAFEARRAY* array, bool destroy);
  virtual void SkipItem();

 protected:
  // Valid after Next said so.
  const EnumItem& Item() const;
  const char* FirstName() const;
  const char* SecondName() const;

 private:
  bool Unpack(std::string_view bytes);
};

// The texts stay valid until the list is loaded anew or cleared.
class COHEnumDevData : public virtual COHEnumDataOut, public virtual COHEnumData {
 public:
  virtual const char* GetName() const { return FirstName(); }
  virtual const char* GetEntryName() const { return SecondName(); }
  virtual BYTE GetType() const { return Item().type; }
  virtual BYTE GetSubType() const { return Item().subType; }
  virtual const char* GetNetKey() const { return Item().netKey; }
  virtual const char* GetNetTransKey() const { return Item().netTransKey; }
  virtual WORD GetFlags() const { return Item().flags; }
  virtual bool HasTcpIp() const { return GetFlags() & itemTcpIp; }
  virtual bool IsDialUpAdapterInstalled() const { return m_dwFlags & enumDialUpAdapter; }
  virtual bool IsDialUpAdapterTcpIpBound() const { return m_dwFlags & enumDialUpAdapterTcpIp; }
};

class COHEnumConnData : public virtual COHEnumDevData,
                        public virtual COHEnumDataOut,
                        public virtual COHEnumData {
 public:
  virtual DWORD GetConnectionHandle() const { return Item().connection; }
  const char* GetEntryName() const override { return SecondName(); }
  virtual const char* GetDeviceName() const { return FirstName(); }
  virtual bool IsOwnConnection() const { return GetFlags() & itemOwnConnection; }
  virtual bool IsConnected() const { return m_dwFlags & enumConnected; }
};
