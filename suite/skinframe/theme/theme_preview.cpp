#include "suite/skinframe/theme/theme_preview.h"

#include "suite/basekit/registry/settings.h"
#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/picture_dc.h"
#include "suite/skinframe/theme/theme_data.h"

BEGIN_MESSAGE_MAP(CThemePreview, CStatic)
ON_WM_PAINT()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_SETTEXT, &CThemePreview::OnSetText)
END_MESSAGE_MAP()

namespace {
constexpr const char* sample = "Sample";
constexpr int iconTop = 3;
constexpr int iconSize = 16;
}  // namespace

CThemePreview::CThemePreview() = default;
CThemePreview::~CThemePreview() = default;

void CThemePreview::Initialize() {
  LOGFONT font{};
  font.lfHeight = 30;
  font.lfWeight = FW_BOLD;
  font.lfEscapement = font.lfOrientation = 350;  // upwards
  font.lfCharSet = OEM_CHARSET;
  font.lfOutPrecision = OUT_TT_PRECIS;
  font.lfQuality = PROOF_QUALITY;
  font.lfPitchAndFamily = FF_ROMAN;
  strcpy(font.lfFaceName, "Arial");
  m_fontWatermark.CreateFontIndirect(&font);
  m_bInit = TRUE;
  CString theme = GetCurrentTheme();
  Reload(theme);
}

void CThemePreview::Reload(CString& theme) {
  if (!m_bInit) return;
  m_pData = std::make_unique<CskinframeData>();
  m_pData->LoadTheme(theme, themeBesideProgram);
  Invalidate();
  UpdateWindow();
}

void CThemePreview::OnPaint() {
  if (!m_bInit) Initialize();
  CPaintDC window(this);
  CRect client;
  GetClientRect(&client);
  CEDlgFrame* const frame = m_pData->GetDlgFrame();
  if (!frame) {
    window.FillSolidRect(&client, GetSysColor(COLOR_3DFACE));
    return;
  }
  CPictureDC dc(window, client.Size());
  dc.FillRect(&client, frame->GetFaceBrush());
  dc.SetBkMode(TRANSPARENT);
  FramePainter painter(dc, *frame);
  painter.DrawCaption(client.Width(), TRUE);
  DrawTitle(dc, *frame, client.Width());
  DrawWatermark(dc, client);
  DrawCaptionButtons(dc, *frame, client.Width());
  painter.DrawBorders(client.Size(), frame->GetCaption(TRUE).Height(), TRUE);
  window.BitBlt(0, 0, client.Width(), client.Height(), &dc, 0, 0, SRCCOPY);
}

void CThemePreview::DrawTitle(CDC& dc, const CEDlgFrame& frame, int width) {
  CRect text = frame.GetTextMargins();
  text.right = width;
  text.OffsetRect(0, 4);
  if (const HICON icon = GetParent()->GetIcon(FALSE)) {
    const int left = frame.GetTextMargins().left;
    ::DrawIconEx(dc, left, iconTop, icon, iconSize, iconSize, 0, nullptr, DI_NORMAL);
    text.left += left + iconSize;
  }
  dc.SetTextColor(frame.GetCaptionTextColor(TRUE));
  CFont* const before = dc.SelectObject(frame.GetCaptionFont());
  dc.DrawText(sample, &text, DT_SINGLELINE);
  dc.SelectObject(before);
}

void CThemePreview::DrawWatermark(CDC& dc, const CRect& client) {
  CString text = sample;
  text.MakeUpper();
  dc.SetTextColor(GetSysColor(COLOR_3DSHADOW));
  CFont* const before = dc.SelectObject(&m_fontWatermark);
  const CSize size = dc.GetTextExtent(text, text.GetLength());
  dc.TextOut((client.Width() - size.cx) / 2, client.Height() / 2 + client.Height() / 4, text);
  dc.SelectObject(before);
}

void CThemePreview::DrawCaptionButtons(CDC& dc, const CEDlgFrame& frame, int width) {
  const CRect& glyph = frame.GetGlyph(CEDlgFrame::close);
  const int close =
      width - frame.GetDlgBorder(CEDlgFrame::right).Width() - frame.GetTextMargins().left - 7;
  const int maximize = close - 2 - glyph.Width();
  CPoint cursor;
  ::GetCursorPos(&cursor);
  ScreenToClient(&cursor);
  for (const auto& [kind, left] :
       {std::pair(CEDlgFrame::close, close),
        {IsZoomed() ? CEDlgFrame::restore : CEDlgFrame::maximize, maximize},
        {CEDlgFrame::minimize, maximize - glyph.Width()}}) {
    const CRect place(CPoint(left, glyph.top), glyph.Size());
    const CSize state =
        place.PtInRect(cursor) ? frame.GetStateOffset(CEDlgFrame::pressed) : CSize(0, 0);
    FramePainter(dc, frame).DrawGlyph(kind, state, place.TopLeft());
  }
}

HBRUSH CThemePreview::OnCtlColor(CDC* dc, CWnd* window, UINT type) {
  const HBRUSH standard = CStatic::OnCtlColor(dc, window, type);
  CEDlgFrame* const frame = m_pData ? m_pData->GetDlgFrame() : nullptr;
  if (!frame) return standard;
  dc->SetBkMode(TRANSPARENT);
  if (type == CTLCOLOR_EDIT || type == CTLCOLOR_LISTBOX) {
    dc->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    return standard;
  }
  return window == this ? *frame->GetPageFaceBrush() : *frame->GetFaceBrush();
}

LRESULT CThemePreview::OnSetText(WPARAM, LPARAM) {
  Invalidate();
  return Default();
}
