// What the import uses of the library of the Windows Address Book.
#pragma once

#include "platform/com/com.h"

enum class WabProperty : DWORD {
  displayName,
  givenName,
  surname,
  eMailAddress,
  company,
  businessPhone,
  homePhone,
  businessFax,
  street,
  locality,
  state,
  postalCode,
  country,
};

struct WabValue {
  WabProperty property;
  const char* text;
};
struct WabRow {
  DWORD count;
  const WabValue* values;
};

struct IWabTable : IUnknown {
  static constexpr IID interfaceId = platform::guid("{00020301-0000-0000-C000-000000000046}");
  virtual HRESULT GetRowCount(DWORD* count) = 0;
  // The rows stay the table's.
  virtual HRESULT QueryRows(DWORD count, const WabRow** rows) = 0;
};
struct IWabContainer : IUnknown {
  static constexpr IID interfaceId = platform::guid("{0002030D-0000-0000-C000-000000000046}");
  virtual HRESULT GetContentsTable(IWabTable** table) = 0;
};
struct IWabAddressBook : IUnknown {
  static constexpr IID interfaceId = platform::guid("{00020309-0000-0000-C000-000000000046}");
  // The personal address book; the ID is freed through the library's object.
  virtual HRESULT GetPAB(DWORD* size, void** entryId) = 0;
  virtual HRESULT OpenEntry(DWORD size, const void* entryId, IWabContainer** container) = 0;
};
struct IWabObject : IUnknown {
  static constexpr IID interfaceId = platform::guid("{9A7D1D40-6C5B-11D0-B0F4-00C04FD7BB54}");
  virtual HRESULT FreeBuffer(void* buffer) = 0;
};

extern "C" HRESULT WABOpen(IWabAddressBook** book, IWabObject** object, void* parameters,
                           DWORD reserved);
