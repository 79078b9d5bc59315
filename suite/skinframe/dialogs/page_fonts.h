// The fonts of a wizard's pages: one for the headline, one for labels that matter.
#pragma once

#include "platform/windows/framework/framework.h"

class PageFonts {
 public:
  // Of all pages of a module, made with the first one.
  static PageFonts& Of(CWnd& page) {
    static PageFonts fonts(page);
    return fonts;
  }
  CFont bold;
  CFont title;

 private:
  explicit PageFonts(CWnd& page) {
    LOGFONT font{};
    page.GetFont()->GetLogFont(&font);
    font.lfWeight = FW_BOLD;
    bold.CreateFontIndirect(&font);

    constexpr int points = 14;
    const CClientDC screen(nullptr);
    LOGFONT heading{};
    heading.lfHeight = -MulDiv(points, screen.GetDeviceCaps(LOGPIXELSY), 72);
    heading.lfWeight = FW_BOLD;
    heading.lfOutPrecision = OUT_TT_PRECIS;
    heading.lfQuality = PROOF_QUALITY;
    lstrcpyn(heading.lfFaceName, "Arial", LF_FACESIZE);
    title.CreateFontIndirect(&heading);
  }
};
