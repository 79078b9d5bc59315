#include "suite/postview/message/plain_text_font.h"

#include "suite/postview/module/mail_client.h"

namespace {

struct TPlainTextFont {
  CString m_strName;
  DWORD m_dwSize;  // in tenths of a point
  DWORD m_dwStyle;
};

TPlainTextFont getPlainTextFont(EPlainTextUse use) {
  const CMail& mail = GetMailProfile();
  if (use == plainTextRead) {
    return {mail.GetReadPlaintextFontName(), mail.GetReadPlaintextFontSize(),
            mail.GetReadPlaintextFontStyleFlags()};
  }
  return {mail.GetWritePlaintextFontName(), mail.GetWritePlaintextFontSize(),
          mail.GetWritePlaintextFontStyleFlags()};
}

}  // namespace

void applyPlainTextFont(CRichEditCtrl& edit, EPlainTextUse use) {
  TPlainTextFont wanted = getPlainTextFont(use);
  CFont font;
  if (!font.CreatePointFont(static_cast<int>(wanted.m_dwSize), wanted.m_strName)) {
    wanted.m_strName = "Courier New";
    wanted.m_dwSize = 100;
    font.CreatePointFont(static_cast<int>(wanted.m_dwSize), wanted.m_strName);
  }
  LOGFONT made{};
  font.GetLogFont(&made);

  constexpr struct {
    DWORD style;
    DWORD effect;
  } styles[] = {{1, CFE_BOLD}, {2, CFE_ITALIC}, {4, CFE_UNDERLINE}, {8, CFE_STRIKEOUT}};
  CHARFORMAT format{};
  format.dwMask = CFM_BOLD | CFM_ITALIC | CFM_UNDERLINE | CFM_STRIKEOUT | CFM_PROTECTED | CFM_SIZE |
                  CFM_FACE | CFM_CHARSET;
  for (const auto& each : styles)
    if (wanted.m_dwStyle & each.style) format.dwEffects |= each.effect;
  format.yHeight = static_cast<LONG>(wanted.m_dwSize) * 2;  // a tenth of a point is two twips
  format.bCharSet = made.lfCharSet;
  format.bPitchAndFamily = made.lfPitchAndFamily;
  wanted.m_strName.view().copy(format.szFaceName, sizeof format.szFaceName - 1);
  edit.SetDefaultCharFormat(format);
}

CString getPlainTextStyle() {
  TPlainTextFont font = getPlainTextFont(plainTextRead);
  font.m_strName.Remove('\'');
  font.m_strName.Remove('<');
  CString style;
  style.Format("<STYLE>BODY { font-family: '%s', monospace; font-size: %lu.%lupt",
               font.m_strName.GetString(), font.m_dwSize / 10, font.m_dwSize % 10);
  constexpr const char* styles[] = {"font-weight: bold", "font-style: italic",
                                    "text-decoration: underline", "text-decoration: line-through"};
  for (std::size_t i = 0; i < std::size(styles); ++i)
    if (font.m_dwStyle & 1u << i) style += CString("; ") + styles[i];
  return style + " }</STYLE>";
}
