#include "suite/dialhub/devices/enum_data_in.h"

#include "platform/windows/manager/dialogs/dialogs.h"

namespace {

constexpr DWORD blockSize = 256;

void tellMemoryError() { MessageBox(nullptr, "Memory error", "Fatal error", MB_ICONERROR); }

}  // namespace

BOOL COHEnumDataIn::Reserve(DWORD size) {
  const std::size_t needed = std::size_t(m_dwDataSize) + size;
  if (m_buffer.size() >= needed) return TRUE;
  try {
    m_buffer.resize((needed + blockSize - 1) / blockSize * blockSize);
  } catch (const std::exception&) {
    tellMemoryError();
    return FALSE;
  }
  return TRUE;
}

BOOL COHEnumDataIn::Append(const EnumEntry& entry) { return Insert(m_dwDataSize, entry); }
BOOL COHEnumDataIn::Prepend(const EnumEntry& entry) { return Insert(0, entry); }

bool COHEnumDataIn::Insert(DWORD place, const EnumEntry& entry) {
  const auto nameSize = std::strlen(entry.name) + 1;
  const auto secondSize = std::strlen(entry.secondName) + 1;
  EnumItem fields = entry.fields;
  fields.length = static_cast<DWORD>(sizeof fields + nameSize + secondSize);
  if (!Reserve(fields.length)) return false;
  char* const target = m_buffer.data() + place;
  std::memmove(target + fields.length, target, m_dwDataSize - place);
  std::memcpy(target, &fields, sizeof fields);
  std::memcpy(target + sizeof fields, LPCSTR(entry.name), nameSize);
  std::memcpy(target + sizeof fields + nameSize, LPCSTR(entry.secondName), secondSize);
  m_dwDataSize += fields.length;
  ++m_dwCount;
  return true;
}

HRESULT COHEnumDataIn::ToSafeArray(SAFEARRAY** array) const {
  const EnumHeader header{m_dwDataSize, m_dwCount, m_dwFlags};
  *array = SafeArrayCreateVector(VT_UI1, 0, static_cast<ULONG>(sizeof header + m_dwDataSize));
  char* bytes = nullptr;
  if (!*array || FAILED(SafeArrayAccessData(*array, &bytes))) {
    SafeArrayDestroy(std::exchange(*array, nullptr));
    tellMemoryError();
    return E_OUTOFMEMORY;
  }
  std::memcpy(bytes, &header, sizeof header);
  if (m_dwDataSize) std::memcpy(bytes + sizeof header, m_buffer.data(), m_dwDataSize);
  SafeArrayUnaccessData(*array);
  return S_OK;
}
