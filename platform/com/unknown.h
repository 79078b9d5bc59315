// The interfaces that every COM object and class has. An interface is a struct with the constant
// `interfaceId` and pure virtual functions in the documented order.
#pragma once

#include "platform/com/guid.h"

// Calls go by place in the virtual table, so adding or reordering functions changes the interface
// for everything built against it.
struct IUnknown {
  static constexpr IID interfaceId = platform::guid("{00000000-0000-0000-C000-000000000046}");
  virtual HRESULT QueryInterface(REFIID iid, void** object) = 0;
  virtual ULONG AddRef() = 0;
  virtual ULONG Release() = 0;
  // Objects end in Release; this only lets them be destroyed by whatever pointer.
  virtual ~IUnknown() = default;

  // Takes the id from the pointer's type, so the two can't disagree. An interface derived from
  // another must declare its own `interfaceId`, or the base's would be asked for. A class that
  // overrides the other QueryInterface hides this one; call it through an interface pointer.
  template <class Interface>
  HRESULT QueryInterface(Interface** object) {
    return QueryInterface(Interface::interfaceId, reinterpret_cast<void**>(object));
  }
};

struct IClassFactory : IUnknown {
  static constexpr IID interfaceId = platform::guid("{00000001-0000-0000-C000-000000000046}");
  virtual HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) = 0;
  virtual HRESULT LockServer(BOOL lock) = 0;
};

struct ISequentialStream : IUnknown {
  static constexpr IID interfaceId = platform::guid("{0C733A30-2A1C-11CE-ADE5-00AA0044773D}");
  virtual HRESULT Read(void* buffer, ULONG size, ULONG* read) = 0;
  virtual HRESULT Write(const void* buffer, ULONG size, ULONG* written) = 0;
};

// MemoryStream::Stat fills in `type` and `cbSize` and leaves the rest zero, so there is no name to
// free.
struct STATSTG {
  LPOLESTR pwcsName;
  DWORD type;
  std::uint64_t cbSize;
  FILETIME mtime, ctime, atime;
  DWORD grfMode;
  DWORD grfLocksSupported;
  CLSID clsid;
  DWORD grfStateBits;
  DWORD reserved;
};
// An origin of 0, which has no constant here, counts from the start.
inline constexpr DWORD STREAM_SEEK_CUR = 1;
inline constexpr DWORD STREAM_SEEK_END = 2;
inline constexpr DWORD STGTY_STREAM = 2;

// Extends ISequentialStream, so Read and Write keep their places ahead of these functions.
struct IStream : ISequentialStream {
  static constexpr IID interfaceId = platform::guid("{0000000C-0000-0000-C000-000000000046}");
  virtual HRESULT Seek(std::int64_t move, DWORD origin, std::uint64_t* position) = 0;
  virtual HRESULT SetSize(std::uint64_t size) = 0;
  virtual HRESULT CopyTo(IStream* target, std::uint64_t size, std::uint64_t* read,
                         std::uint64_t* written) = 0;
  virtual HRESULT Commit(DWORD flags) = 0;
  virtual HRESULT Revert() = 0;
  virtual HRESULT LockRegion(std::uint64_t offset, std::uint64_t size, DWORD type) = 0;
  virtual HRESULT UnlockRegion(std::uint64_t offset, std::uint64_t size, DWORD type) = 0;
  virtual HRESULT Stat(STATSTG* status, DWORD flags) = 0;
  virtual HRESULT Clone(IStream** copy) = 0;
};

inline constexpr IID IID_IUnknown = IUnknown::interfaceId;
