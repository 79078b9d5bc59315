/*
 * Measures texts in a given font, shortens them to a width and makes copies of the standard GUI
 * font.
 */
#include "suite/postview/widgets/text_drawing.h"

#include "suite/basekit/text.h"

namespace {

// Texts are measured before there is a window to measure them in.
class CMeasure {
 public:
  // A memory context compatible with the screen, so no window is needed.
  explicit CMeasure(CFont& font) {
    m_context.CreateCompatibleDC(nullptr);
    m_pBefore = m_context.SelectObject(&font);
  }
  // Puts the old font back before the context goes, so that the caller's font isn't left selected
  // in it.
  ~CMeasure() { m_context.SelectObject(m_pBefore); }
  CMeasure(const CMeasure&) = delete;
  CMeasure& operator=(const CMeasure&) = delete;
  CSize Of(const CString& text) const { return m_context.GetTextExtent(text); }

 private:
  CDC m_context;
  CFont* m_pBefore;
};

}  // namespace

int GetFontHeight(CFont& font) { return CMeasure(font).Of("Test").cy; }
int GetTextWidth(CFont& font, const CString& text) { return CMeasure(font).Of(text).cx; }

CString FitTextWithEllipsis(CDC& context, const CString& text, int width, int margin) {
  const auto fits = [&](const CString& shown) {
    return context.GetTextExtent(shown).cx + margin <= width;
  };
  if (text.IsEmpty() || fits(text)) return text;
  const auto shortened = [&text](int length) { return cutToSize(text, length) + "..."; };
  int least = 0, most = text.GetLength() - 1;  // the longest one that fits is between them
  while (least < most) {
    // Rounds up so that the search always advances: with 3 and 4 left it tries 4, while rounding
    // down would try 3 forever.
    const int middle = (least + most + 1) / 2;
    if (fits(shortened(middle)))
      least = middle;
    else
      most = middle - 1;
  }
  // Length 0 is never tested, so this result may be wider than asked.
  return shortened(least);
}

void createGuiFont(CFont& font, BOOL bold) {
  LOGFONT description{};
  ::GetObject(HFONT(GetStockObject(DEFAULT_GUI_FONT)), sizeof description, &description);
  if (bold) description.lfWeight = FW_BOLD;
  // Frees a font that the object already holds, so it can be used again.
  font.DeleteObject();
  font.CreateFontIndirect(&description);
}
