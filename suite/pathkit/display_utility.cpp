#include "suite/pathkit/display_utility.h"

#include "platform/windows/windows.h"
#include "suite/basekit/basekit.h"

BOOL CDisplayUtility::IsLowColorResolution() { return DisplayableColors() <= 256; }

UINT CDisplayUtility::GetDisplayOrder() {
  const int width = GetSystemMetrics(SM_CXSCREEN);
  return width <= 640 ? 1 : width <= 800 ? 2 : width <= 1024 ? 3 : 4;
}
