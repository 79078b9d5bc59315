// Files from the web (URLMON).
#pragma once

#include <string>

#include "platform/com/unknown.h"

struct IBinding;

enum BINDSTATUS : ULONG {
  BINDSTATUS_FINDINGRESOURCE = 1,
  BINDSTATUS_CONNECTING = 2,
  BINDSTATUS_REDIRECTING = 3,
  BINDSTATUS_BEGINDOWNLOADDATA = 4,
  BINDSTATUS_DOWNLOADINGDATA = 5,
  BINDSTATUS_ENDDOWNLOADDATA = 6,
};

inline constexpr HRESULT INET_E_INVALID_URL = static_cast<HRESULT>(0x800C0002);
inline constexpr HRESULT INET_E_CANNOT_CONNECT = static_cast<HRESULT>(0x800C0004);
inline constexpr HRESULT INET_E_RESOURCE_NOT_FOUND = static_cast<HRESULT>(0x800C0005);
inline constexpr HRESULT INET_E_OBJECT_NOT_FOUND = static_cast<HRESULT>(0x800C0006);
inline constexpr HRESULT INET_E_DOWNLOAD_FAILURE = static_cast<HRESULT>(0x800C0008);
inline constexpr HRESULT INET_E_CONNECTION_TIMEOUT = static_cast<HRESULT>(0x800C000B);
inline constexpr HRESULT INET_E_UNKNOWN_PROTOCOL = static_cast<HRESULT>(0x800C000D);
inline constexpr HRESULT INET_E_SECURITY_PROBLEM = static_cast<HRESULT>(0x800C000E);

struct IBindStatusCallback : IUnknown {
  static constexpr IID interfaceId = platform::guid("{79EAC9C1-BAF9-11CE-8C82-00AA004BA90B}");
  // On the thread of the download. E_ABORT ends it.
  virtual HRESULT OnProgress(ULONG progress, ULONG maximum, ULONG status, LPCWSTR text) = 0;
};

// Waits until the whole file is there. An http, https or file address, or a plain path. The target
// is replaced at the end or, if anything fails, left as it was. E_ABORT: the callback ended it.
HRESULT URLDownloadToFile(IUnknown* caller, LPCSTR address, LPCSTR path, DWORD reserved,
                          IBindStatusCallback* callback);

namespace platform {

// The same for an address that a stranger has written, when he may get to see the file: only from
// the web, and as anybody would get it, without the person's cookies and without passwords. Hosts
// of the home network count as none.
HRESULT downloadAsNobody(const std::string& address, const std::string& path,
                         IBindStatusCallback* callback);

}  // namespace platform
