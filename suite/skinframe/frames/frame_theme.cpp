#include "suite/skinframe/frames/frame_theme.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/theme/theme_data.h"

const CEDlgFrame* currentTheme() { return CEButton::GetskinframeData()->GetDlgFrame(); }

COLORREF themeFaceColor() {
  const CEDlgFrame* const theme = currentTheme();
  return theme ? theme->GetFaceColor() : GetSysColor(COLOR_3DFACE);
}
