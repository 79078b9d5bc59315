// The objects that exist from the start and are never deleted.
#pragma once

#include "platform/windows/painting/context.h"

namespace platform::painting {

inline constexpr int stockBitmap = 9;  // what a memory context begins with

HGDIOBJ stockHandle(int index);

template <class Kind>
Selection<Kind> stockSelection(int index) {
  const HGDIOBJ handle = stockHandle(index);
  return {findGdiObject<Kind>(handle), handle};
}

const ContextState& initialState();

}  // namespace platform::painting
