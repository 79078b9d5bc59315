// The fonts of a theme.
#pragma once

#include "platform/windows/framework/framework.h"

// A theme may name a face of its own; then sizes are sought in which its letters have about the
// width that dialogs are laid out for. Else captions and dialogs take the system's fonts.
class ThemeFonts {
 public:
  explicit ThemeFonts(HMODULE theme);
  void Create(CFont& caption, CFont& dialog, CFont& button);

 private:
  void CreateWithFace(CFont& caption, CFont& dialog);

  CString m_face;  // empty: the system's fonts
  NONCLIENTMETRICS m_system{};
};
