// Converters: COM classes that read the bookmarks, addresses and mail of other programs, or write
// those of the suite. The registry lists them by kind below the suite's key "Convert". All of a
// converter is called from the thread that made it.
#pragma once

#include "platform/com/com.h"

#pragma pack(push, 1)
struct ConverterInfo {
  DWORD cbSize;  // 336, set by the caller
  DWORD flags;   // ConverterFlags
  DWORD product;
  DWORD kind;
  char name[50];
  char version[10];
  char path[260];  // the data file or folder
};
#pragma pack(pop)
static_assert(sizeof(ConverterInfo) == 336);

enum ConverterFlags : DWORD { converterSource = 1, converterDestination = 2 };
enum ConverterProduct : DWORD {
  productAol = 0,
  productNetscape = 1,
  productMicrosoft = 2,
  productSuite = 3,
  productExpressMail = 4,
};
enum ConverterKind : DWORD { kindAddresses = 0, kindBookmarks = 1, kindMail = 2 };

// The fields of an entry, all texts. A folder path has a backslash at both ends, "\" is the top.
enum BookmarkField {
  bookmarkUrl,
  bookmarkTitle,
  bookmarkFolder,
  bookmarkDescription,
  bookmarkAdded,
  bookmarkVisited,
  bookmarkModified,
  bookmarkFieldCount
};
enum AddressField {
  addressFirstName,
  addressLastName,
  addressPostal,
  addressEMail,
  addressWorkPhone,
  addressHomePhone,
  addressNotes,
  addressCompany,
  addressDisplayName,
  addressNickname,
  addressCity,
  addressState,
  addressJobTitle,
  addressStreet,
  addressPostalCode,
  addressFax,
  addressCountry = 17,
  addressMobilePhone,
  addressPager,
  addressFieldCount
};

// An entry on its way from a source to a destination. Only the item store looks inside; who gets
// one frees it with operator delete.
struct ConverterEntry;

struct IConverter;
// Whether it takes the converter, with its reference.
using ConverterCallback = int (*)(IConverter* converter, void* context);

struct IConverter : IUnknown {
  static constexpr IID interfaceId = platform::guid("{22483140-A858-11D1-91E0-00A024D1D4D6}");
  // Calls back for the installed product when it has data and one of the flags fits. 0: it did.
  virtual HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) = 0;
  virtual HRESULT Open(const char* path) = 0;
  virtual HRESULT SetVersion(const char* version) = 0;
  virtual HRESULT Reserved(void* argument) = 0;  // E_NOTIMPL
  virtual HRESULT PutItem(ConverterEntry* entry) = 0;
  virtual HRESULT GetInfo(ConverterInfo* info) = 0;
  virtual HRESULT Close() = 0;  // a destination writes what it took
};

struct IConverterItems : IUnknown {
  static constexpr IID interfaceId = platform::guid("{77269104-9702-11D1-91E0-00A024D1D4D6}");
  virtual HRESULT Next(ConverterEntry** entry) = 0;  // not 0: there is none
  virtual HRESULT Reset() = 0;
};

// Holds the fields of one entry at a time and packs them into blocks.
struct IItemStore : IUnknown {
  static constexpr IID interfaceId = platform::guid("{08A16511-9650-11D1-91E0-00A024D1D4D6}");
  virtual HRESULT SetField(int index, const char* text) = 0;
  // `size`: in the buffer's, out the text's with its closing zero. Not 0: the field isn't set, or
  // the buffer is too small and got what fits.
  virtual HRESULT GetField(int index, char* buffer, DWORD* size) = 0;
  virtual HRESULT Load(const ConverterEntry* entry) = 0;  // copies
  virtual HRESULT Save(ConverterEntry** entry) = 0;
  virtual HRESULT Clear() = 0;
};

// The set fields of the store's entry in the order of their numbers. Each Load begins anew.
struct IItemStoreFields : IUnknown {
  static constexpr IID interfaceId = platform::guid("{5872F6B1-92FF-11D1-91E0-00A024D1D4D6}");
  virtual HRESULT Next(int* index, char* buffer, DWORD* size) = 0;  // not 0: there are no more
};

inline constexpr CLSID CLSID_ItemStore = platform::guid("{5872F68F-92FF-11D1-91E0-00A024D1D4D6}");
