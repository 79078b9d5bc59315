// Arrays (declared in automation.h). The record is preceded by its element type.
#include <cstdlib>

#include "platform/com/automation.h"

namespace {

constexpr USHORT hasType = 0x80;
// A VARTYPE needs only two of these bytes. The full 16 keep the record behind it on a 16-byte
// boundary of the block.
constexpr std::size_t typeRoom = 16;
constexpr std::uint64_t largestArray = 0x7FFFFFF0;

// Zero marks a type that arrays can't hold; SafeArrayCreate refuses it, so a finished array has a
// `cbElements` above zero.
ULONG elementSize(VARTYPE type) {
  switch (type) {
    case VT_I1:
    case VT_UI1:
      return 1;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL:
      return 2;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_R4:
    case VT_ERROR:
      return 4;
    case VT_R8:
    case VT_CY:
    case VT_DATE:
      return 8;
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN:
      return sizeof(void*);
    case VT_VARIANT:
      return sizeof(VARIANT);
    default:
      return 0;
  }
}

// Gives nothing when the size passes the limit. Checking after each factor keeps the product from
// wrapping: at most 0x7FFFFFF0 times a 32-bit count stays below 2^63. Three by five elements of
// VT_I4 make 4 * 3 = 12, then 12 * 5 = 60 bytes.
std::optional<std::size_t> dataSize(ULONG size, UINT dimensions, const SAFEARRAYBOUND* bounds) {
  std::uint64_t total = size;
  for (UINT i = 0; i < dimensions; ++i) {
    total *= bounds[i].cElements;
    if (total > largestArray) return {};
  }
  return total;
}

// The bounds are stored in reverse, so a huge count may now come before a count of zero and pass
// the limit, although SafeArrayCreate accepted the array. Such an array is empty, and the 0 given
// here is its true size.
std::size_t bytesOf(const SAFEARRAY* array) {
  return dataSize(array->cbElements, array->cDims, array->rgsabound).value_or(0);
}

// Works only for records made by SafeArrayCreate, as no others have a type in front of them.
VARTYPE& typeOf(SAFEARRAY* array) {
  return *reinterpret_cast<VARTYPE*>(reinterpret_cast<char*>(array) - typeRoom);
}

// Lets go of what the element owns, then zeroes it, so that clearing it again finds a null pointer
// or an empty variant.
void clearElement(VARTYPE type, void* element) {
  if (type == VT_BSTR) {
    SysFreeString(*static_cast<BSTR*>(element));
  } else if (type == VT_VARIANT) {
    VariantClear(static_cast<VARIANT*>(element));
  } else if (type == VT_DISPATCH || type == VT_UNKNOWN) {
    if (IUnknown* object = *static_cast<IUnknown**>(element)) object->Release();
  }
  std::memset(element, 0, elementSize(type));
}

// Makes a copy that owns its own text, object reference or variant content. The target is treated
// as raw memory: what it held is overwritten without being freed, so callers clear it beforehand
// or pass fresh room.
HRESULT copyElement(VARTYPE type, void* target, const void* source) {
  if (type == VT_BSTR) {
    const BSTR text = *static_cast<const BSTR*>(source);
    // Counted in bytes, so that null characters inside the text and an odd length survive.
    const BSTR copy =
        text ? SysAllocStringByteLen(reinterpret_cast<LPCSTR>(text), SysStringByteLen(text))
             : nullptr;
    if (text && !copy) return E_OUTOFMEMORY;
    *static_cast<BSTR*>(target) = copy;
    return S_OK;
  }
  if (type == VT_VARIANT) {
    // VariantCopy clears its target first; without this it would try to free whatever bytes happen
    // to lie there.
    VariantInit(static_cast<VARIANT*>(target));
    return VariantCopy(static_cast<VARIANT*>(target), static_cast<const VARIANT*>(source));
  }
  std::memcpy(target, source, elementSize(type));
  if (type == VT_DISPATCH || type == VT_UNKNOWN) {
    if (IUnknown* object = *static_cast<IUnknown* const*>(source)) object->AddRef();
  }
  return S_OK;
}

// Elements of these types own nothing, so they can be copied as bytes and dropped without
// clearing.
bool isPlain(VARTYPE type) {
  return type != VT_BSTR && type != VT_VARIANT && type != VT_DISPATCH && type != VT_UNKNOWN;
}

void clearFrom(SAFEARRAY* array, std::size_t firstByte) {
  char* data = static_cast<char*>(array->pvData);
  const VARTYPE type = typeOf(array);
  if (isPlain(type)) return;
  for (std::size_t at = firstByte; at < bytesOf(array); at += array->cbElements) {
    clearElement(type, data + at);
  }
}

// With 3 elements from 1 and 4 elements from 0, the indices {2, 3} give position 1 * 1 + 3 * 3 =
// 10, which is byte 40 for VT_I4. A dimension without elements refuses every index.
HRESULT findElement(SAFEARRAY* array, const LONG* indices, void*& element) {
  if (!array || !indices) return E_INVALIDARG;
  std::size_t position = 0;
  std::size_t step = 1;
  for (UINT i = 0; i < array->cDims; ++i) {  // the first index varies fastest
    const SAFEARRAYBOUND& bound = array->rgsabound[array->cDims - 1 - i];
    // Taken in 64 bits, since a large index less a negative lower bound can leave the range of
    // LONG.
    const std::int64_t index = std::int64_t{indices[i]} - bound.lLbound;
    if (index < 0 || index >= bound.cElements) return DISP_E_BADINDEX;
    position += static_cast<std::size_t>(index) * step;
    step *= bound.cElements;
  }
  element = static_cast<char*>(array->pvData) + position * array->cbElements;
  return S_OK;
}

}  // namespace

// The elements start as zeros, which means null pointers and empty variants; clearElement and the
// clean-up in SafeArrayCopy count on that.
SAFEARRAY* SafeArrayCreate(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds) {
  const ULONG size = elementSize(type);
  if (size == 0 || dimensions == 0 || dimensions > 60 || !bounds) return nullptr;
  const auto bytes = dataSize(size, dimensions, bounds);
  if (!bytes) return nullptr;
  // SAFEARRAY itself has room for one bound, so only the further ones are added.
  const std::size_t record = sizeof(SAFEARRAY) + (dimensions - 1) * sizeof(SAFEARRAYBOUND);
  auto* block = static_cast<char*>(std::calloc(1, typeRoom + record));
  // An empty array gets one byte, so that a null here can only mean that memory ran out.
  void* data = std::calloc(1, *bytes ? *bytes : 1);
  if (!block || !data) {
    std::free(block);
    std::free(data);
    return nullptr;
  }
  auto* array = reinterpret_cast<SAFEARRAY*>(block + typeRoom);
  typeOf(array) = type;
  array->cDims = static_cast<USHORT>(dimensions);
  array->fFeatures = hasType;
  array->cbElements = size;
  array->pvData = data;
  // Stored last dimension first. findElement, SafeArrayGetLBound and SafeArrayCopy all turn the
  // order back.
  for (UINT i = 0; i < dimensions; ++i) array->rgsabound[dimensions - 1 - i] = bounds[i];
  return array;
}

SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG count) {
  const SAFEARRAYBOUND bound{count, lowerBound};
  return SafeArrayCreate(type, 1, &bound);
}

// A locked array is refused before anything is freed, so it stays whole. The elements go before
// the data that holds their pointers, and the block is freed from its real start, ahead of the
// record.
HRESULT SafeArrayDestroy(SAFEARRAY* array) {
  if (!array) return S_OK;
  if (array->cLocks > 0) return DISP_E_ARRAYISLOCKED;
  clearFrom(array, 0);
  std::free(array->pvData);
  std::free(reinterpret_cast<char*>(array) - typeRoom);
  return S_OK;
}

HRESULT SafeArrayCopy(SAFEARRAY* array, SAFEARRAY** copy) {
  if (!copy) return E_INVALIDARG;
  *copy = nullptr;
  if (!array) return S_OK;
  std::vector<SAFEARRAYBOUND> bounds(array->rgsabound, array->rgsabound + array->cDims);
  // SafeArrayCreate reverses the bounds again, so it must get them in the order in which they were
  // first given.
  std::reverse(bounds.begin(), bounds.end());
  SAFEARRAY* made = SafeArrayCreate(typeOf(array), array->cDims, bounds.data());
  if (!made) return E_OUTOFMEMORY;
  if (isPlain(typeOf(array))) {
    std::memcpy(made->pvData, array->pvData, bytesOf(array));
    *copy = made;
    return S_OK;
  }
  for (std::size_t at = 0; at < bytesOf(array); at += array->cbElements) {
    const HRESULT result = copyElement(typeOf(array), static_cast<char*>(made->pvData) + at,
                                       static_cast<char*>(array->pvData) + at);
    if (FAILED(result)) {
      // Elements not reached yet are still zero, so this frees just the copies already made.
      SafeArrayDestroy(made);
      return result;
    }
  }
  *copy = made;
  return S_OK;
}

// Locks are only counted, and hold off nothing but SafeArrayDestroy; elements can still be read
// and replaced.
HRESULT SafeArrayLock(SAFEARRAY* array) {
  if (!array) return E_INVALIDARG;
  ++array->cLocks;
  return S_OK;
}

HRESULT SafeArrayUnlock(SAFEARRAY* array) {
  if (!array) return E_INVALIDARG;
  if (array->cLocks == 0) return E_UNEXPECTED;
  --array->cLocks;
  return S_OK;
}

// Each success needs a SafeArrayUnaccessData, or the array can't be destroyed.
HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data) {
  if (!array || !data) return E_INVALIDARG;
  *data = array->pvData;
  return SafeArrayLock(array);
}

HRESULT SafeArrayUnaccessData(SAFEARRAY* array) { return SafeArrayUnlock(array); }

// Dimensions count from 1. In an array of two, dimension 1 is found at rgsabound[1] and dimension
// 2 at rgsabound[0].
HRESULT SafeArrayGetLBound(SAFEARRAY* array, UINT dimension, LONG* bound) {
  if (!array || !bound) return E_INVALIDARG;
  if (dimension == 0 || dimension > array->cDims) return DISP_E_BADINDEX;
  *bound = array->rgsabound[array->cDims - dimension].lLbound;
  return S_OK;
}

// The caller owns the copy and must free it. What `element` held before is overwritten, not freed.
HRESULT SafeArrayGetElement(SAFEARRAY* array, const LONG* indices, void* element) {
  void* found = nullptr;
  const HRESULT result = findElement(array, indices, found);
  if (FAILED(result) || !element) return FAILED(result) ? result : E_INVALIDARG;
  return copyElement(typeOf(array), element, found);
}

// Texts and objects are given as the pointers themselves, everything else by address.
HRESULT SafeArrayPutElement(SAFEARRAY* array, const LONG* indices, void* element) {
  void* found = nullptr;
  const HRESULT result = findElement(array, indices, found);
  if (FAILED(result)) return result;
  const VARTYPE type = typeOf(array);
  const bool pointer = type == VT_BSTR || type == VT_DISPATCH || type == VT_UNKNOWN;
  if (!pointer && !element) return E_INVALIDARG;
  // Copied first: it may be the very element that it replaces.
  alignas(VARIANT) char copy[sizeof(VARIANT)];
  // copyElement reads a pointer from the address it is given, hence the address of the parameter
  // itself for texts and objects. On failure the old element stays.
  const HRESULT copied = copyElement(type, copy, pointer ? &element : element);
  if (FAILED(copied)) return copied;
  clearElement(type, found);
  // Ownership moves into the array with the bytes, so `copy` isn't cleared afterwards.
  std::memcpy(found, copy, elementSize(type));
  return S_OK;
}

namespace platform {

SAFEARRAY* newByteArray(const void* bytes, std::size_t size) {
  // Checked before the cast to ULONG, which would cut a larger size short.
  if (size > largestArray) return nullptr;
  SAFEARRAY* array = SafeArrayCreateVector(VT_UI1, 0, static_cast<ULONG>(size));
  if (array && size > 0) std::memcpy(array->pvData, bytes, size);
  return array;
}

// A view into the array, not a copy: it is valid only until the array is destroyed. Null gives an
// empty view.
std::string_view arrayBytes(const SAFEARRAY* array) {
  if (!array) return {};
  return {static_cast<const char*>(array->pvData), bytesOf(array)};
}

}  // namespace platform
