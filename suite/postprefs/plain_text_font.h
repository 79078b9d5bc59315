#pragma once

#include "suite/postprefs/mail_tabs.h"

// The font of plain text on a page: a sample of it and the button that changes it.
class CPlainTextFont {
 public:
  void Show(CWnd& page, const TextFont& font);
  bool Choose(CWnd& page);  // False: the user has kept it
  const TextFont& Get() const { return m_font; }

 private:
  LOGFONT Describe() const;

  TextFont m_font;
  CFont m_sampleFont;
};
