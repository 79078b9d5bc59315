// Measuring and shortening texts.
#pragma once

#include "platform/windows/framework/framework.h"

int GetFontHeight(CFont& font);
int GetTextWidth(CFont& font, const CString& text);
// The text, or as much of its beginning as fits with "..." behind it.
CString FitTextWithEllipsis(CDC& context, const CString& text, int width, int margin = 0);
// A copy of the font that all windows use.
void createGuiFont(CFont& font, BOOL bold);
