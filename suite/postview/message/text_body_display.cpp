/*
 * Shows plain text in a read-only rich edit control. A file, the notice for a locked message and
 * the blank state all end in ShowText, which sets limit and font, replaces the text and returns to
 * its top.
 */
#include "suite/postview/message/text_body_display.h"

#include "suite/basekit/basekit.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/plain_text_font.h"

BEGIN_MESSAGE_MAP(CRichEditBodyDisplay, CRichEditCtrl)
ON_WM_RBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CRichEditBodyDisplay::PreCreateWindow(CREATESTRUCT& description) {
  description.style |= ES_MULTILINE | ES_AUTOVSCROLL | ES_READONLY | ES_SUNKEN | WS_VSCROLL;
  return CRichEditCtrl::PreCreateWindow(description);
}

void CRichEditBodyDisplay::ApplyFont() { applyPlainTextFont(*this, plainTextRead); }

void CRichEditBodyDisplay::ShowText(const CString& text) {
  // A text of 5,000,000 characters raises the limit to its own length; shorter ones get 4,000,000.
  LimitText(std::max(text.GetLength(), 4'000'000));
  ApplyFont();
  SetWindowText(text);
  SetSel(0, 0);
  LineScroll(-GetFirstVisibleLine());
}

void CRichEditBodyDisplay::DisplayFile(CString path) {
  CString text;
  try {
    text = readFileContent(path);
  } catch (CFileException* failure) {
    failure->Delete();
    return ShowBlank();
  }
  // SetWindowText stops at the first zero byte; blanks instead keep the rest of the file in view.
  text.Replace('\0', ' ');
  ShowText(text);
}

void CRichEditBodyDisplay::ShowLocked() { ShowText(CString(MAKEINTRESOURCE(IDS_LOCKED_TEXT))); }

void CRichEditBodyDisplay::ShowBlank() { ShowText(CString()); }

BOOL CRichEditBodyDisplay::CanCopy() {
  LONG start = 0, end = 0;
  GetSel(start, end);
  return start != end;
}
void CRichEditBodyDisplay::Copy() {
  if (CanCopy()) CRichEditCtrl::Copy();
}

BOOL CRichEditBodyDisplay::PageDown() {
  CRect area;
  GetRect(&area);
  // Once the last line starts within the view there is nothing to page to, and FALSE says so.
  if (GetCharPos(LineIndex(GetLineCount() - 1)).y <= area.bottom) return FALSE;
  SendMessage(EM_SCROLL, SB_PAGEDOWN);
  return TRUE;
}
// The low word of the answer is the number of lines scrolled, 0 at the top.
BOOL CRichEditBodyDisplay::PageUp() { return LOWORD(SendMessage(EM_SCROLL, SB_PAGEUP)) != 0; }

void CRichEditBodyDisplay::OnRButtonDown(UINT, CPoint point) {
  CMenu menu;
  menu.CreatePopupMenu();
  menu.AppendMenu(MF_STRING | (CanCopy() ? 0u : MF_GRAYED), ID_BODY_COPY,
                  CString(MAKEINTRESOURCE(IDS_BODY_COPY)));
  menu.AppendMenu(MF_STRING, ID_BODY_SELECT_ALL, CString(MAKEINTRESOURCE(IDS_BODY_SELECT_ALL)));
  ClientToScreen(&point);
  // The commands go to the owner; CPreviewPane has handlers for both.
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, m_pOwner);
}
