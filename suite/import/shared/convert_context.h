// What the import dialog gives the converters that it looks for.
#pragma once

#include "platform/classlib/classlib.h"

struct ConvertContext {
  static constexpr DWORD mark = 2516;

  DWORD tag = mark;  // other callers have records of their own
  void* owner = nullptr;
  CString profile;  // that gets the data

  static const ConvertContext* From(const void* context) {
    const auto* const found = static_cast<const ConvertContext*>(context);
    return found && found->tag == mark ? found : nullptr;
  }
};
