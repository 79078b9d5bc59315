#include "suite/pathkit/string_convert.h"

#include "platform/kernel/kernel.h"

char* CStringConvert::ToMBS(const WCHAR* text) {
  if (!text) return nullptr;
  const int size = WideCharToMultiByte(CP_ACP, 0, text, -1, nullptr, 0, nullptr, nullptr);
  auto* const copy = static_cast<char*>(::operator new(static_cast<std::size_t>(size)));
  WideCharToMultiByte(CP_ACP, 0, text, -1, copy, size, nullptr, nullptr);
  return copy;
}

BSTR CStringConvert::ToBSTR(const char* text) { return text ? platform::newBstr(text) : nullptr; }
