// BSTR texts (declared in automation.h): the length in bytes lies before the first character, and
// a zero behind the last.
#include <cstdlib>

#include "platform/com/automation.h"
#include "platform/kernel/unicode.h"

namespace {

constexpr std::size_t headerSize = 8;  // keeps the text aligned; the length is in its last 4 bytes

BSTR allocate(const void* bytes, std::size_t size) {
  if (size > 0x7FFFFFF0) return nullptr;
  auto* block = static_cast<char*>(std::malloc(headerSize + size + sizeof(OLECHAR) + 1));
  if (!block) return nullptr;
  const auto length = static_cast<std::uint32_t>(size);
  std::memcpy(block + headerSize - sizeof length, &length, sizeof length);
  char* text = block + headerSize;
  if (bytes) std::memcpy(text, bytes, size);
  std::memset(text + size, 0, sizeof(OLECHAR) + 1);
  return reinterpret_cast<BSTR>(text);
}

}  // namespace

BSTR SysAllocString(LPCOLESTR text) {
  return text ? allocate(text, std::char_traits<OLECHAR>::length(text) * sizeof(OLECHAR)) : nullptr;
}

BSTR SysAllocStringLen(LPCOLESTR text, UINT length) {
  return allocate(text, std::size_t{length} * sizeof(OLECHAR));
}

BSTR SysAllocStringByteLen(LPCSTR bytes, UINT size) { return allocate(bytes, size); }

void SysFreeString(BSTR text) {
  if (text) std::free(reinterpret_cast<char*>(text) - headerSize);
}

UINT SysStringByteLen(BSTR text) {
  std::uint32_t length = 0;
  if (text) std::memcpy(&length, reinterpret_cast<char*>(text) - sizeof length, sizeof length);
  return length;
}

UINT SysStringLen(BSTR text) { return SysStringByteLen(text) / sizeof(OLECHAR); }

namespace platform {

BSTR newBstr(std::string_view text) {
  const std::u16string wide = toUtf16(text);
  return SysAllocStringLen(wide.data(), static_cast<UINT>(wide.size()));
}

std::string bstrText(BSTR text) {
  return text ? fromUtf16({text, SysStringLen(text)}) : std::string();
}

}  // namespace platform
