// Texts as callers and the dial-up system hand them over.
#pragma once

#include "suite/dialhub/errors.h"

// Into a fixed field. A text that is too long fails the job: cut, it would name or dial something
// else.
template <std::size_t size>
void put(char (&field)[size], const CString& text) {
  if (static_cast<std::size_t>(text.GetLength()) >= size) {
    throw CCMException(E_INVALIDARG, "Too long: " + text);
  }
  std::memset(field, 0, size);
  std::memcpy(field, LPCSTR(text), static_cast<std::size_t>(text.GetLength()));
}

// The field may lack its closing zero.
template <std::size_t size>
CString textOf(const char (&field)[size]) {
  return CString(std::string_view(field, ::strnlen(field, size)));
}
inline CString textOf(BSTR text) { return CString(std::string_view(platform::bstrText(text))); }
