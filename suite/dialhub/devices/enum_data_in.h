// The writing side of the lists that clients fetch.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/connclient/enum_data.h"

struct EnumEntry {
  EnumItem fields{};  // the length is worked out when it is added
  CString name;
  CString secondName;
};

class COHEnumDataIn : public virtual COHEnumData {
 public:
  // FALSE when there is no memory for it; the user was told.
  virtual BOOL Append(const EnumEntry& entry);
  virtual BOOL Prepend(const EnumEntry& entry);
  virtual BOOL Reserve(DWORD size);
  virtual HRESULT ToSafeArray(SAFEARRAY** array) const;

  void AddFlags(DWORD flags) { m_dwFlags |= flags; }
  DWORD GetDataSize() const { return m_dwDataSize; }

 private:
  bool Insert(DWORD place, const EnumEntry& entry);
};

// For use inside the connection manager: filled and read in place.
class CDeviceList : public COHEnumConnData, public COHEnumDataIn {};
