// Variants (declared in automation.h).
#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "platform/com/automation.h"

namespace {

bool isReference(VARTYPE type) { return type & VT_BYREF; }

// Gives nothing for what has no number, such as objects, arrays and references. An empty variant
// counts as 0, and true as -1, the value of VARIANT_TRUE.
std::optional<double> numberOf(const VARIANT& variant) {
  switch (variant.vt) {
    case VT_EMPTY:
      return 0;
    case VT_I1:
      return variant.cVal;
    case VT_UI1:
      return variant.bVal;
    case VT_I2:
      return variant.iVal;
    case VT_UI2:
      return variant.uiVal;
    case VT_I4:
    case VT_INT:
    case VT_ERROR:
      return variant.lVal;
    case VT_UI4:
    case VT_UINT:
      return variant.ulVal;
    case VT_R4:
      return variant.fltVal;
    case VT_R8:
    case VT_DATE:
      return variant.dblVal;
    case VT_BOOL:
      return variant.boolVal;
    case VT_BSTR: {
      const std::string text = platform::bstrText(variant.bstrVal);
      char* end = nullptr;
      const double number = std::strtod(text.c_str(), &end);
      while (*end == ' ') ++end;
      // Spaces may follow the number but nothing else: "12 " is 12, while "12a" gives nothing.
      // strtod also takes forms such as "1e3".
      if (end == text.c_str() || *end) return {};
      return number;
    }
    default:
      return {};
  }
}

std::optional<std::string> textOf(const VARIANT& variant) {
  if (variant.vt == VT_BSTR) return platform::bstrText(variant.bstrVal);
  if (variant.vt == VT_EMPTY) return "";
  // Handled before numberOf, which would turn true into "-1".
  if (variant.vt == VT_BOOL) return variant.boolVal ? "True" : "False";
  const auto number = numberOf(variant);
  if (!number) return {};
  char text[64];
  // Fifteen digits hide the rounding of binary fractions: 0.1 + 0.2 comes out as 0.3. Dates come
  // out as their plain number.
  std::snprintf(text, sizeof text, "%.15g", *number);
  return text;
}

template <class Number>
HRESULT store(double value, Number& target) {
  const double whole = std::nearbyint(value);  // halves go to the even neighbour
  // Written as a negation so that NaN, which fails every comparison, is refused too. The range is
  // checked after rounding and before the cast, which is undefined outside it: for an unsigned
  // byte 255.4 becomes 255, but 255.5 becomes 256 and overflows.
  if (!(whole >= static_cast<double>(std::numeric_limits<Number>::min()) &&
        whole <= static_cast<double>(std::numeric_limits<Number>::max()))) {
    return DISP_E_OVERFLOW;
  }
  target = static_cast<Number>(whole);
  return S_OK;
}

// Sets the value only; the caller sets `vt`.
HRESULT storeNumber(double number, VARIANT& target, VARTYPE type) {
  switch (type) {
    case VT_I1:
      return store(number, target.cVal);
    case VT_UI1:
      return store(number, target.bVal);
    case VT_I2:
      return store(number, target.iVal);
    case VT_UI2:
      return store(number, target.uiVal);
    case VT_I4:
    case VT_INT:
    case VT_ERROR:
      return store(number, target.lVal);
    case VT_UI4:
    case VT_UINT:
      return store(number, target.ulVal);
    case VT_R4:
      target.fltVal = static_cast<float>(number);
      return S_OK;
    case VT_R8:
    case VT_DATE:
      target.dblVal = number;
      return S_OK;
    case VT_BOOL:
      target.boolVal = number != 0 ? VARIANT_TRUE : VARIANT_FALSE;
      return S_OK;
    default:
      return DISP_E_TYPEMISMATCH;
  }
}

// A variant of its own for what another one refers to.
VARIANT dereferenced(const VARIANT& variant) {
  // A variant may refer to another that is itself a reference, so this goes on to the last one.
  if (variant.vt == (VT_BYREF | VT_VARIANT)) return dereferenced(*variant.pvarVal);
  // A plain copy that borrows its text, array or object from the original. It must not be cleared.
  VARIANT value = variant;
  if (!isReference(variant.vt)) return value;
  value.vt = variant.vt & static_cast<VARTYPE>(~VT_BYREF);
  switch (value.vt) {
    case VT_BSTR:
      value.bstrVal = *variant.pbstrVal;
      break;
    case VT_I4:
      value.lVal = *variant.plVal;
      break;
    case VT_BOOL:
      value.boolVal = *variant.pboolVal;
      break;
    case VT_DISPATCH:
      value.pdispVal = *variant.ppdispVal;
      break;
    default:
      // Other references stay as they are, and numberOf then finds no number in them.
      return variant;
  }
  return value;
}

}  // namespace

// Overwrites without freeing, so it is for fresh memory; VariantClear is for a variant in use.
void VariantInit(VARIANT* variant) { *variant = VARIANT(); }

HRESULT VariantClear(VARIANT* variant) {
  if (!variant) return E_INVALIDARG;
  // A reference owns nothing, so what it points to is left alone.
  if (!isReference(variant->vt)) {
    if (variant->vt & VT_ARRAY) {
      const HRESULT result = SafeArrayDestroy(variant->parray);
      // A locked array can't be destroyed; the variant then keeps it unchanged.
      if (FAILED(result)) return result;
    } else if (variant->vt == VT_BSTR) {
      SysFreeString(variant->bstrVal);
    } else if ((variant->vt == VT_DISPATCH || variant->vt == VT_UNKNOWN) && variant->punkVal) {
      variant->punkVal->Release();
    }
  }
  VariantInit(variant);
  return S_OK;
}

HRESULT VariantCopy(VARIANT* target, const VARIANT* source) {
  if (!target || !source) return E_INVALIDARG;
  if (target == source) return S_OK;
  // Finished before the target is cleared, so a failure leaves the target as it was, and the
  // source may lie inside something that the target owns.
  VARIANT copy = *source;
  if (!isReference(source->vt)) {
    if (source->vt & VT_ARRAY) {
      const HRESULT result = SafeArrayCopy(source->parray, &copy.parray);
      if (FAILED(result)) return result;
    } else if (source->vt == VT_BSTR && source->bstrVal) {
      copy.bstrVal = SysAllocStringByteLen(reinterpret_cast<LPCSTR>(source->bstrVal),
                                           SysStringByteLen(source->bstrVal));
      if (!copy.bstrVal) return E_OUTOFMEMORY;
    } else if ((source->vt == VT_DISPATCH || source->vt == VT_UNKNOWN) && source->punkVal) {
      source->punkVal->AddRef();
    }
  }
  VariantClear(target);
  *target = copy;
  return S_OK;
}

// The target may be the source itself: the new value is complete before the target is cleared, and
// a failed conversion leaves it untouched.
HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, USHORT, VARTYPE type) {
  if (!target || !source) return E_INVALIDARG;
  const VARIANT value = dereferenced(*source);
  VARIANT changed;
  if (value.vt == type) {
    // `value` only borrows its content, so even without a conversion the target needs a copy of
    // its own.
    const HRESULT result = VariantCopy(&changed, &value);
    if (FAILED(result)) return result;
    VariantClear(target);
    *target = changed;
    return S_OK;
  }
  changed.vt = type;
  if (type == VT_BSTR) {
    const auto text = textOf(value);
    if (!text) return DISP_E_TYPEMISMATCH;
    changed.bstrVal = platform::newBstr(*text);
  } else if (type == VT_BOOL && value.vt == VT_BSTR) {
    const std::string text = platform::bstrText(value.bstrVal);
    // Exactly the words that textOf writes. Other text must be a number: "0" is false, "2" is
    // true, and "true" in small letters is a mismatch.
    if (text == "True" || text == "False") {
      changed.boolVal = text == "True" ? VARIANT_TRUE : VARIANT_FALSE;
    } else {
      const auto number = numberOf(value);
      if (!number) return DISP_E_TYPEMISMATCH;
      storeNumber(*number, changed, type);
    }
  } else {
    const auto number = numberOf(value);
    if (!number) return DISP_E_TYPEMISMATCH;
    // Text passes through a number as well, so "12.5" becomes 12 as VT_I4, and "300" overflows as
    // VT_UI1.
    const HRESULT result = storeNumber(*number, changed, type);
    if (FAILED(result)) return result;
  }
  VariantClear(target);
  *target = changed;
  return S_OK;
}
