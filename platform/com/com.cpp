#include "platform/com/com.h"

#include <cstdlib>

namespace {

thread_local int initialised = 0;

constexpr DWORD oleVersion = 23 << 16 | 639;

}  // namespace

HRESULT CoInitializeEx(LPVOID, DWORD) { return ++initialised == 1 ? S_OK : S_FALSE; }
HRESULT CoInitialize(LPVOID reserved) { return CoInitializeEx(reserved, COINIT_APARTMENTTHREADED); }
void CoUninitialize() {
  if (initialised > 0) --initialised;
}
HRESULT OleInitialize(LPVOID reserved) { return CoInitialize(reserved); }
void OleUninitialize() { CoUninitialize(); }

LPVOID CoTaskMemAlloc(SIZE_T size) { return std::malloc(size ? size : 1); }
LPVOID CoTaskMemRealloc(LPVOID memory, SIZE_T size) {
  if (size > 0) return std::realloc(memory, size);
  std::free(memory);
  return nullptr;
}
void CoTaskMemFree(LPVOID memory) { std::free(memory); }
