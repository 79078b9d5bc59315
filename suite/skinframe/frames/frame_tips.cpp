#include "suite/skinframe/frames/frame_tips.h"

#include "suite/profilestore/profilestore.h"

bool profileShowsTooltips() {
  return CProfile(CProfile::GetDefault()).GetBOOL(CProfile::ShowTooltips);
}

void prepareFrameTip(const NMHDR& header) {
  constexpr int widestTip = 300;
  const RECT margins{1, 1, 1, 1};
  ::SendMessage(header.hwndFrom, TTM_SETMAXTIPWIDTH, 0, widestTip);
  ::SendMessage(header.hwndFrom, TTM_SETMARGIN, 0, reinterpret_cast<LPARAM>(&margins));
}
