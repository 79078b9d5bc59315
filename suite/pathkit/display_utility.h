// What kind of screen this is.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CDisplayUtility {
 public:
  static BOOL IsLowColorResolution();  // 256 colours or fewer
  // By width: 1 up to 640 pixels, 2 up to 800, 3 up to 1024, 4 above.
  static UINT GetDisplayOrder();
};
