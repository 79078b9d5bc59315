// Library-internal: texts of a dialog in bold.
#pragma once

#include <initializer_list>

#include "platform/windows/framework/framework.h"

// `font` must outlive the dialog's window.
inline void makeBold(CWnd& dialog, CFont& font, std::initializer_list<int> controls) {
  LOGFONT description{};
  dialog.GetDlgItem(*controls.begin())->GetFont()->GetLogFont(&description);
  description.lfWeight = FW_BOLD;
  if (!font.CreateFontIndirect(&description)) return;
  for (const int control : controls) dialog.GetDlgItem(control)->SetFont(&font);
}
