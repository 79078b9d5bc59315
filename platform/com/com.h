// COM: classes, found by their number in this program, in a library or in another program.
//
// A class in a library is named by CLSID\{…}\InprocServer32 and made by its DllGetClassObject. A
// class that a running program registered is served by that program, on the thread that
// registered it, as part of its message handling, also while that thread waits; otherwise the
// program under LocalServer32 is started with "-Embedding". An interface crosses programs and
// threads when it is described to the layer, see wire.h. A call to a program that has died gives
// RPC_E_SERVER_DIED; what a dead program held is released at once.
#pragma once

#include "platform/com/automation.h"
#include "platform/com/guid.h"
#include "platform/com/pointers.h"
#include "platform/com/unknown.h"

inline constexpr HRESULT CLASS_E_NOAGGREGATION = static_cast<HRESULT>(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = static_cast<HRESULT>(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
inline constexpr HRESULT REGDB_E_IIDNOTREG = static_cast<HRESULT>(0x80040155);
inline constexpr HRESULT CO_E_DLLNOTFOUND = static_cast<HRESULT>(0x800401F8);
inline constexpr HRESULT CO_E_SERVER_EXEC_FAILURE = static_cast<HRESULT>(0x80080005);
inline constexpr HRESULT RPC_E_SERVER_DIED = static_cast<HRESULT>(0x80010007);
inline constexpr HRESULT RPC_E_SERVERFAULT = static_cast<HRESULT>(0x80010105);
inline constexpr HRESULT RPC_E_DISCONNECTED = static_cast<HRESULT>(0x80010108);
inline constexpr HRESULT RPC_E_TIMEOUT = static_cast<HRESULT>(0x8001011F);

inline constexpr DWORD CLSCTX_INPROC_SERVER = 1;
inline constexpr DWORD CLSCTX_INPROC_HANDLER = 2;
inline constexpr DWORD CLSCTX_LOCAL_SERVER = 4;
inline constexpr DWORD CLSCTX_ALL = 7;
inline constexpr DWORD REGCLS_SINGLEUSE = 0;
inline constexpr DWORD REGCLS_MULTIPLEUSE = 1;
inline constexpr DWORD REGCLS_SUSPENDED = 4;
inline constexpr DWORD COINIT_APARTMENTTHREADED = 2;

// Counted for each thread; a thread may use COM without.
HRESULT CoInitialize(LPVOID reserved);
HRESULT CoInitializeEx(LPVOID reserved, DWORD model);
void CoUninitialize();
HRESULT OleInitialize(LPVOID reserved);
void OleUninitialize();

HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer, DWORD context, REFIID iid, void** object);
template <class Interface>
HRESULT CoCreateInstance(REFCLSID clsid, DWORD context, Interface** object) {
  return CoCreateInstance(clsid, nullptr, context, Interface::interfaceId,
                          reinterpret_cast<void**>(object));
}
HRESULT CoGetClassObject(REFCLSID clsid, DWORD context, LPVOID reserved, REFIID iid, void** object);

// With CLSCTX_LOCAL_SERVER for all programs, else for this one only.
HRESULT CoRegisterClassObject(REFCLSID clsid, IUnknown* factory, DWORD context, DWORD flags,
                              DWORD* cookie);
HRESULT CoRevokeClassObject(DWORD cookie);
// All of this program that were registered as suspended; suspending hides them all again.
HRESULT CoResumeClassObjects();
HRESULT CoSuspendClassObjects();

void CoFreeUnusedLibraries();

namespace platform {

// While it lives, this thread waits only so long for each answer of another program or thread; then
// the call gives RPC_E_TIMEOUT. The other side may still carry it out.
class CallPatience {
 public:
  explicit CallPatience(DWORD milliseconds);
  ~CallPatience();
  CallPatience(const CallPatience&) = delete;
  CallPatience& operator=(const CallPatience&) = delete;

 private:
  const DWORD before_;
};

}  // namespace platform

LPVOID CoTaskMemAlloc(SIZE_T size);
LPVOID CoTaskMemRealloc(LPVOID memory, SIZE_T size);
void CoTaskMemFree(LPVOID memory);

// Hands an object to another thread of this program; the stream is used once.
HRESULT CoMarshalInterThreadInterfaceInStream(REFIID iid, IUnknown* object, IStream** stream);
HRESULT CoGetInterfaceAndReleaseStream(IStream* stream, REFIID iid, void** object);
