#include "suite/skinframe/theme/theme_fonts.h"

#include "platform/kernel/kernel.h"

namespace {

constexpr UINT faceNameId = 101;  // a string of theme libraries

// Fails also when the system would take another face instead.
bool createExactly(CFont& font, const LOGFONT& wish) {
  if (!font.CreateFontIndirect(&wish)) return false;
  CDC context;
  context.CreateCompatibleDC(nullptr);
  CFont* const previous = context.SelectObject(&font);
  CString face;
  context.GetTextFace(face);
  context.SelectObject(previous);
  if (face.CompareNoCase(wish.lfFaceName) == 0) return true;
  font.DeleteObject();
  return false;
}

void create(CFont& font, const LOGFONT& wish) {
  font.DeleteObject();
  font.CreateFontIndirect(&wish);
}

int heightOf(int points) {
  return -MulDiv(points, CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY), 72);
}

void setFace(LOGFONT& font, const CString& face) {
  font.lfWeight = FW_NORMAL;
  font.lfQuality = DRAFT_QUALITY;
  lstrcpyn(font.lfFaceName, face, LF_FACESIZE);
}

CSize alphabetSize(CFont& font) {
  CClientDC screen(nullptr);
  CFont* const previous = screen.SelectObject(&font);
  const CSize size =
      screen.GetTextExtent(CString("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"));
  screen.SelectObject(previous);
  return size;
}

}  // namespace

ThemeFonts::ThemeFonts(HMODULE theme) {
  char face[256] = "";
  if (theme) LoadString(theme, faceNameId, face, sizeof face);
  m_face = face;
  m_system.cbSize = sizeof m_system;
  SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof m_system, &m_system, 0);
}

void ThemeFonts::Create(CFont& caption, CFont& dialog, CFont& button) {
  if (m_face.IsEmpty()) {
    create(caption, m_system.lfCaptionFont);
    create(dialog, m_system.lfMenuFont);
    create(button, m_system.lfMenuFont);
    return;
  }
  LOGFONT large = m_system.lfMenuFont;
  large.lfHeight = heightOf(16);
  setFace(large, "Calderfont");
  if (!createExactly(button, large)) create(button, m_system.lfMenuFont);
  CreateWithFace(caption, dialog);
}

void ThemeFonts::CreateWithFace(CFont& caption, CFont& dialog) {
  LOGFONT captionFont = m_system.lfCaptionFont, dialogFont = m_system.lfMenuFont;
  for (LOGFONT* const font : {&captionFont, &dialogFont}) {
    setFace(*font, m_face);
    font->lfCharSet = DEFAULT_CHARSET;
    font->lfOutPrecision = OUT_TT_PRECIS;
    font->lfClipPrecision = CLIP_DEFAULT_PRECIS;
    font->lfPitchAndFamily = DEFAULT_PITCH | FF_DONTCARE;
  }
  captionFont.lfHeight = heightOf(10);
  dialogFont.lfHeight = heightOf(8);

  // A face may have no size that suits.
  for (int round = 0; round < 20; ++round) {
    create(caption, captionFont);
    create(dialog, dialogFont);
    const CSize size = alphabetSize(dialog);
    double factor = 1;
    if (size.cx <= 300) {
      factor = 1.1;
      dialogFont.lfWeight = FW_THIN;
    } else if (size.cy > 16) {
      factor = 0.9;
    } else {
      return;
    }
    captionFont.lfHeight = static_cast<LONG>(captionFont.lfHeight * factor);
    dialogFont.lfHeight = static_cast<LONG>(dialogFont.lfHeight * factor);
  }
}
