#include "suite/skinframe/frames/frame_theme.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/theme/theme_data.h"

const CEDlgFrame* CurrentTheme() { return CEButton::GetskinframeData()->GetDlgFrame(); }

COLORREF ThemeFaceColor() {
  const CEDlgFrame* const theme = CurrentTheme();
  return theme ? theme->GetFaceColor() : GetSysColor(COLOR_3DFACE);
}
