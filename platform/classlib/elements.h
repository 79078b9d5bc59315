// How containers treat their elements. A type with other needs overloads SerializeElements or
// CompareElements, or specialises HashKey.
#pragma once

#include <functional>
#include <string_view>
#include <type_traits>

#include "platform/classlib/archive.h"
#include "platform/classlib/string.h"

namespace platform {

template <class Type>
concept SerializesItself = requires(Type& element, CArchive& archive) {
  element.Serialize(archive);
};
template <class Type>
concept Streamable = !std::is_pointer_v<Type> && requires(Type & element, CArchive& archive) {
  archive << element;
  archive >> element;
};

}  // namespace platform

// Numbers go as they lie in memory, objects through their own Serialize.
template <class TYPE>
void SerializeElements(CArchive& archive, TYPE* elements, int count) {
  if constexpr (std::is_arithmetic_v<TYPE>) {
    const auto size = static_cast<ULONGLONG>(count) * sizeof(TYPE);
    if (archive.IsLoading()) archive.RequireLeft(size);
    // 32-bit sizes: a block at a time.
    constexpr int block = 1 << 20;
    for (int done = 0; done < count; done += block) {
      const UINT part = static_cast<UINT>(std::min(block, count - done) * sizeof(TYPE));
      if (archive.IsStoring()) {
        archive.Write(elements + done, part);
      } else if (archive.Read(elements + done, part) != part) {
        AfxThrowArchiveException(CArchiveException::endOfFile);
      }
    }
  } else if constexpr (platform::SerializesItself<TYPE>) {
    for (int i = 0; i < count; ++i) elements[i].Serialize(archive);
  } else if constexpr (platform::Streamable<TYPE>) {
    for (int i = 0; i < count; ++i) {
      if (archive.IsStoring()) {
        archive << elements[i];
      } else {
        archive >> elements[i];
      }
    }
  } else {
    AfxThrowNotSupportedException();  // pointers and records have no form in a file
  }
}

template <class TYPE, class ARG_TYPE>
BOOL CompareElements(const TYPE* first, const ARG_TYPE* second) {
  return *first == *second;
}

// Texts hash by their characters, all else as std::hash has it.
template <class ARG_KEY>
UINT HashKey(ARG_KEY key) {
  using Key = std::remove_cvref_t<ARG_KEY>;
  if constexpr (std::is_same_v<Key, CString>) {
    return static_cast<UINT>(std::hash<std::string_view>{}(key.view()));
  } else if constexpr (std::is_same_v<Key, LPCSTR> || std::is_same_v<Key, LPSTR>) {
    return static_cast<UINT>(std::hash<std::string_view>{}(key ? key : ""));
  } else {
    return static_cast<UINT>(std::hash<Key>{}(key));
  }
}
