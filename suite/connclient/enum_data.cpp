#include "suite/connclient/enum_data.h"

#include <algorithm>

#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/connclient/manager_patience.h"
#include "suite/interfaces/connection_manager.h"

namespace {

bool endsWithin(std::string_view field) { return field.find('\0') != std::string_view::npos; }

// Whether that many items fill the data exactly, each with two names that end within it.
bool isSound(std::string_view data, DWORD count) {
  constexpr std::size_t smallest = sizeof(EnumItem) + 2;
  for (DWORD i = 0; i < count; ++i) {
    if (data.size() < smallest) return false;
    EnumItem item;
    std::memcpy(&item, data.data(), sizeof item);
    if (item.length < smallest || item.length > data.size()) return false;
    const std::string_view names = data.substr(sizeof item, item.length - sizeof item);
    if (names.back() != '\0' || std::ranges::count(names, '\0') < 2 ||
        !endsWithin({item.netKey, sizeof item.netKey}) ||
        !endsWithin({item.netTransKey, sizeof item.netTransKey})) {
      return false;
    }
    data.remove_prefix(item.length);
  }
  return data.empty();
}

}  // namespace

void COHEnumData::Clear() {
  m_buffer = {};
  m_dwDataSize = m_dwCount = m_dwFlags = 0;
  m_dwCursor = noItem;
}

const EnumItem& COHEnumDataOut::Item() const {
  static constexpr EnumItem none{};
  return m_dwCursor < m_dwDataSize
             ? *reinterpret_cast<const EnumItem*>(m_buffer.data() + m_dwCursor)
             : none;
}

const char* COHEnumDataOut::FirstName() const {
  return m_dwCursor < m_dwDataSize ? m_buffer.data() + m_dwCursor + sizeof(EnumItem) : "";
}

const char* COHEnumDataOut::SecondName() const {
  return m_dwCursor < m_dwDataSize ? FirstName() + std::strlen(FirstName()) + 1 : "";
}

void COHEnumDataOut::SkipItem() {
  if (m_dwCursor < m_dwDataSize) m_dwCursor += Item().length;
}

bool COHEnumDataOut::Next() {
  if (m_dwDataSize == 0) return false;
  if (m_dwCursor == noItem) {
    m_dwCursor = 0;
    return true;
  }
  SkipItem();
  if (m_dwCursor < m_dwDataSize) return true;
  m_dwCursor = noItem;
  return false;
}

bool COHEnumDataOut::Reset() {
  m_dwCursor = noItem;
  return true;
}

bool COHEnumDataOut::Load(const CLSID& clsid) {
  const CManagerPatience patience;
  SAFEARRAY* array = nullptr;
  {
    CComPtr<IEnumCMItems> list;
    if (FAILED(CoCreateInstance(clsid, CLSCTX_INPROC_SERVER | CLSCTX_LOCAL_SERVER, &list)) ||
        !list || FAILED(list->GetData(&array))) {
      return false;
    }
  }
  return !array || FromSafeArray(array, true);
}

bool COHEnumDataOut::Unpack(std::string_view bytes) {
  EnumHeader header;
  if (bytes.size() < sizeof header) return false;
  std::memcpy(&header, bytes.data(), sizeof header);
  bytes.remove_prefix(sizeof header);
  if (header.dataSize > bytes.size()) return false;
  const std::string_view data = bytes.substr(0, header.dataSize);
  if (!isSound(data, header.count)) return false;
  m_buffer.assign(data.begin(), data.end());
  m_dwDataSize = header.dataSize;
  m_dwCount = header.count;
  m_dwFlags = header.flags;
  return true;
}

bool COHEnumDataOut::FromSafeArray(SAFEARRAY* array, bool destroy) {
  Clear();
  void* start = nullptr;
  const bool accessible = SUCCEEDED(SafeArrayAccessData(array, &start));
  bool enoughMemory = accessible;
  bool loaded = false;
  try {
    loaded = accessible && Unpack(platform::arrayBytes(array));
  } catch (const std::bad_alloc&) {
    enoughMemory = false;
  }
  if (!enoughMemory) MessageBox(nullptr, "Memory error", "Fatal error", MB_ICONERROR);
  if (accessible) SafeArrayUnaccessData(array);
  if (destroy) SafeArrayDestroy(array);
  return loaded;
}
