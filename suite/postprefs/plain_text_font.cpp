#include "suite/postprefs/plain_text_font.h"

namespace {
enum Style : DWORD { bold = 1, italic = 2, underline = 4, strikeOut = 8 };
}  // namespace

LOGFONT CPlainTextFont::Describe() const {
  LOGFONT font{};
  const int dotsPerInch = CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY);
  font.lfHeight = -MulDiv(static_cast<int>(m_font.size), dotsPerInch, 720);
  font.lfWeight = m_font.style & bold ? FW_BOLD : FW_NORMAL;
  font.lfItalic = (m_font.style & italic) != 0;
  font.lfUnderline = (m_font.style & underline) != 0;
  font.lfStrikeOut = (m_font.style & strikeOut) != 0;
  m_font.name.view().copy(font.lfFaceName, LF_FACESIZE - 1);
  return font;
}

void CPlainTextFont::Show(CWnd& page, const TextFont& font) {
  m_font = font;
  CString text;
  text.Format(IDS_FONT, font.name, font.size / 10);
  CWnd& sample = *page.GetDlgItem(IDC_FONT_SAMPLE);
  CFont next;
  const LOGFONT description = Describe();
  next.CreateFontIndirect(&description);
  sample.SetFont(&next);
  m_sampleFont.DeleteObject();
  m_sampleFont.Attach(next.Detach());

  CRect area;
  sample.GetClientRect(&area);
  CClientDC context(&sample);
  CFont* const old = context.SelectObject(&m_sampleFont);
  const bool fits = context.GetTextExtent(text).cx <= area.Width();
  context.SelectObject(old);
  sample.ModifyStyle(SS_TYPEMASK, fits ? SS_CENTER : SS_LEFT);
  sample.SetWindowText(text);
}

bool CPlainTextFont::Choose(CWnd& page) {
  if (m_font.name.IsEmpty()) m_font = TextFont();
  LOGFONT description = Describe();
  CFontDialog dialog(&description, CF_SCREENFONTS | CF_EFFECTS | CF_FORCEFONTEXIST, nullptr, &page);
  if (dialog.DoModal() != IDOK) return false;
  TextFont chosen;
  chosen.name = dialog.GetFaceName();
  chosen.size = static_cast<DWORD>(dialog.GetSize());
  chosen.style = (dialog.IsBold() ? bold : 0u) | (dialog.IsItalic() ? italic : 0u) |
                 (dialog.IsUnderline() ? underline : 0u) | (dialog.IsStrikeOut() ? strikeOut : 0u);
  Show(page, chosen);
  return true;
}
