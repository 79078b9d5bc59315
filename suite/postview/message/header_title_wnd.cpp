/*
 * Paints the names of a message's header rows in white on grey, aligned to the right. Configure
 * comes first, since creating the window reads the positions, the fonts and whether buttons are
 * allowed. The To, Cc and Bcc rows can have push buttons in place of the painted names; a click
 * posts a message to the parent. SetPositions moves names and buttons along with the rows, and
 * ShowButtons switches between the two looks.
 */
#include "suite/postview/message/header_title_wnd.h"

#include "suite/postview/message/message_ids.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMailHeaderTitleWnd, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_BN_CLICKED(toButtonID, &CMailHeaderTitleWnd::OnTo)
ON_BN_CLICKED(ccButtonID, &CMailHeaderTitleWnd::OnCc)
ON_BN_CLICKED(bccButtonID, &CMailHeaderTitleWnd::OnBcc)
END_MESSAGE_MAP()

namespace {

constexpr COLORREF ground = RGB(128, 128, 128), ink = RGB(255, 255, 255);
constexpr int left = 5, right = 8;
// Indexed by EHeaderRow, so the order here must follow that of the enum.
constexpr UINT labels[headerRowCount] = {IDS_HEADER_FROM, IDS_HEADER_TO,   IDS_HEADER_CC,
                                         IDS_HEADER_BCC,  IDS_HEADER_DATE, IDS_HEADER_SUBJECT};

}  // namespace

void CMailHeaderTitleWnd::Configure(const CRowPositions& positions, BOOL buttonsAllowed,
                                    CFont& font, CFont& boldFont) {
  m_positions = positions;
  m_bButtonsAllowed = buttonsAllowed;
  m_pFont = &font;
  m_pBoldFont = &boldFont;
  m_nLabelWidth = 0;
  // The widest name in bold sets the column's width. GetWidth adds 13 to it, the margins of 5 on
  // the left and 8 on the right, so OnPaint has just enough room for that name.
  for (const UINT label : labels)
    m_nLabelWidth =
        std::max(m_nLabelWidth, GetTextWidth(boldFont, CString(MAKEINTRESOURCE(label))));
  m_nLineHeight = GetFontHeight(boldFont) + 4;
}

bool CMailHeaderTitleWnd::Create(CWnd* parent) {
  return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 0, 0),
                      parent, id);
}

int CMailHeaderTitleWnd::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  if (!m_bButtonsAllowed) return 0;
  for (const TButton& each : GetButtons()) {
    const CString text(MAKEINTRESOURCE(labels[each.m_eRow]));
    // Without WS_VISIBLE the buttons stay hidden until ShowButtons asks for them.
    if (!each.m_pButton->Create(text, WS_CHILD | BS_PUSHBUTTON, CRect(0, 0, 0, 0), this,
                                each.m_nID))
      return -1;
    each.m_pButton->SetFont(m_pFont);
  }
  PlaceButtons();
  return 0;
}

std::array<CMailHeaderTitleWnd::TButton, 3> CMailHeaderTitleWnd::GetButtons() {
  return {{{rowTo, toButtonID, &m_to}, {rowCc, ccButtonID, &m_cc}, {rowBcc, bccButtonID, &m_bcc}}};
}

void CMailHeaderTitleWnd::PlaceButtons() {
  for (const TButton& each : GetButtons()) {
    const int top = m_positions[each.m_eRow];
    // A button has no window when Configure didn't allow buttons.
    if (top == hiddenRow || !each.m_pButton->m_hWnd) continue;
    // With a bold font 13 pixels high, m_nLineHeight is 17: the button is 19 high and starts 2
    // above the row.
    each.m_pButton->MoveWindow(left, top - 2, m_nLabelWidth + 4, m_nLineHeight + 2);
  }
}

void CMailHeaderTitleWnd::SetPositions(const CRowPositions& positions) {
  m_positions = positions;
  PlaceButtons();
  if (m_hWnd) Invalidate();
}

void CMailHeaderTitleWnd::ShowButtons(BOOL show) {
  // Where buttons aren't allowed this stays FALSE, so that OnPaint goes on writing the names of
  // those rows.
  m_bButtonsShown = show && m_bButtonsAllowed;
  for (const TButton& each : GetButtons())
    if (each.m_pButton->m_hWnd && m_positions[each.m_eRow] != hiddenRow)
      each.m_pButton->ShowWindow(m_bButtonsShown ? SW_SHOW : SW_HIDE);
  if (m_hWnd) Invalidate();
}

// Beside the round corners of the buttons.
HBRUSH CMailHeaderTitleWnd::OnCtlColor(CDC*, CWnd*, UINT) {
  return HBRUSH(::GetStockObject(GRAY_BRUSH));
}

BOOL CMailHeaderTitleWnd::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, ground);
  return TRUE;
}

void CMailHeaderTitleWnd::OnPaint() {
  CPaintDC context(this);
  CRect area;
  GetClientRect(&area);
  CFont* const before = context.SelectObject(m_pBoldFont);
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(ink);
  for (int row = 0; row < headerRowCount; ++row) {
    // Relies on To, Cc and Bcc standing next to each other in EHeaderRow.
    const BOOL hasButton = m_bButtonsShown && row >= rowTo && row <= rowBcc;
    if (m_positions[row] == hiddenRow || hasButton) continue;
    const int top = m_positions[row] + 1;  // fields write a pixel below their upper edge
    CRect line(left, top, area.right - right, top + m_nLineHeight - 4);
    context.DrawText(CString(MAKEINTRESOURCE(labels[row])), &line,
                     DT_SINGLELINE | DT_RIGHT | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
  }
  context.SelectObject(before);
}
