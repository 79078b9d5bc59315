#include "suite/import/itemstore/item_store.h"

#include <cstring>
#include <limits>
#include <new>

#include "platform/kernel/kernel.h"

// A block: its size, then for each field the index, the text's length and the text.
struct ConverterEntry {
  DWORD size;
};

namespace {

struct FieldHeader {
  LONG index;
  DWORD length;
};

HRESULT copyText(const std::string& text, char* buffer, DWORD* size) {
  const std::size_t room = *size;
  *size = static_cast<DWORD>(text.size() + 1);
  if (room == 0) return ERROR_MORE_DATA;
  const std::size_t length = std::min(text.size(), room - 1);
  std::memcpy(buffer, text.data(), length);
  buffer[length] = '\0';
  return length == text.size() ? S_OK : HRESULT{ERROR_MORE_DATA};
}

}  // namespace

HRESULT CItemStore::SetField(int index, const char* text) {
  if (index < 0 || !text) return E_INVALIDARG;
  m_fields[index] = text;
  return S_OK;
}

HRESULT CItemStore::GetField(int index, char* buffer, DWORD* size) {
  if (!buffer || !size) return E_INVALIDARG;
  const auto field = m_fields.find(index);
  return field == m_fields.end() ? S_FALSE : copyText(field->second, buffer, size);
}

HRESULT CItemStore::Load(const ConverterEntry* entry) {
  if (!entry) return E_INVALIDARG;
  Clear();
  const char* at = reinterpret_cast<const char*>(entry + 1);
  std::size_t left = entry->size - sizeof *entry;
  while (left >= sizeof(FieldHeader)) {
    FieldHeader header;
    std::memcpy(&header, at, sizeof header);
    at += sizeof header, left -= sizeof header;
    if (header.length > left) return E_INVALIDARG;
    m_fields[header.index].assign(at, header.length);
    at += header.length, left -= header.length;
  }
  return S_OK;
}

HRESULT CItemStore::Save(ConverterEntry** entry) {
  if (!entry) return E_INVALIDARG;
  *entry = nullptr;
  std::size_t size = sizeof(ConverterEntry);
  for (const auto& [index, text] : m_fields) size += sizeof(FieldHeader) + text.size();
  if (size > std::numeric_limits<DWORD>::max()) return E_OUTOFMEMORY;
  char* const block = static_cast<char*>(::operator new(size, std::nothrow));
  if (!block) return E_OUTOFMEMORY;
  *entry = new (block) ConverterEntry{static_cast<DWORD>(size)};
  char* at = block + sizeof(ConverterEntry);
  for (const auto& [index, text] : m_fields) {
    const FieldHeader header{index, static_cast<DWORD>(text.size())};
    std::memcpy(at, &header, sizeof header);
    std::memcpy(at + sizeof header, text.data(), text.size());
    at += sizeof header + text.size();
  }
  return S_OK;
}

HRESULT CItemStore::Clear() {
  m_fields.clear();
  m_nLastField = -1;
  return S_OK;
}

HRESULT CItemStore::Next(int* index, char* buffer, DWORD* size) {
  if (!index || !buffer || !size) return E_INVALIDARG;
  const auto field = m_fields.upper_bound(m_nLastField);
  if (field == m_fields.end()) return S_FALSE;
  *index = m_nLastField = field->first;
  copyText(field->second, buffer, size);
  return S_OK;
}
