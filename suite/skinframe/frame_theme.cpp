#include "suite/skinframe/frame_theme.h"

#include "suite/skinframe/button.h"
#include "suite/skinframe/theme_data.h"

const CEDlgFrame* CurrentTheme() { return CEButton::GetskinframeData()->GetDlgFrame(); }

COLORREF ThemeFaceColor() {
  const CEDlgFrame* const theme = CurrentTheme();
  return theme ? theme->GetFaceColor() : GetSysColor(COLOR_3DFACE);
}
