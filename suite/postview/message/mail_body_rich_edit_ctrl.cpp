#include "suite/postview/message/mail_body_rich_edit_ctrl.h"

#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/plain_text_font.h"
#include "suite/postview/message/text_clipboard.h"
#include "suite/skinframe/shared_strings.h"

BEGIN_MESSAGE_MAP(CMailBodyRichEditCtrl, CRichEditCtrl)
ON_WM_CREATE()
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_MESSAGE(WM_CUT, &CMailBodyRichEditCtrl::OnCut)
ON_MESSAGE(WM_COPY, &CMailBodyRichEditCtrl::OnCopy)
ON_MESSAGE(WM_PASTE, &CMailBodyRichEditCtrl::OnPaste)
ON_COMMAND(ID_EDITOR_CUT, &CMailBodyRichEditCtrl::Cut)
ON_COMMAND(ID_EDITOR_COPY, &CMailBodyRichEditCtrl::Copy)
ON_COMMAND(ID_EDITOR_PASTE, &CMailBodyRichEditCtrl::Paste)
ON_COMMAND(ID_EDITOR_SELECT_ALL, &CMailBodyRichEditCtrl::SelectAll)
END_MESSAGE_MAP()

namespace {
constexpr LONG longestText = 4'000'000;
constexpr UINT undoSteps = 1000;
}  // namespace

int CMailBodyRichEditCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CRichEditCtrl::OnCreate(description) == -1) return -1;
  LimitText(longestText);
  SetUndoLimit(undoSteps);
  ApplyFont();
  m_drag.Register(this);
  return 0;
}

void CMailBodyRichEditCtrl::ApplyFont() { applyPlainTextFont(*this, plainTextWritten); }

CString CMailBodyRichEditCtrl::GetText() const {
  CString text;
  GetWindowText(text);
  return text;
}

void CMailBodyRichEditCtrl::SetText(const CString& text) {
  SetSel(0, -1);
  ReplaceSel(text);
  SetSel(0, 0);
  EmptyUndoBuffer();
}

bool CMailBodyRichEditCtrl::HasSelection() const {
  LONG start = 0, end = 0;
  GetSel(start, end);
  return start != end;
}

void CMailBodyRichEditCtrl::Copy() {
  if (CanCopy()) putTextOnClipboard(*this, GetSelText());
}

void CMailBodyRichEditCtrl::Cut() {
  if (!CanCut()) return;
  Copy();
  ReplaceSel("", TRUE);
}

void CMailBodyRichEditCtrl::Paste() {
  if (CanPaste()) PasteSpecial(CF_TEXT);
}

void CMailBodyRichEditCtrl::OnChar(UINT character, UINT repeat, UINT flags) {
  if (character == VK_ESCAPE) return;
  if (character == VK_TAB && GetKeyState(VK_SHIFT) < 0) {
    GetParent()->PostMessage(WM_FOCUS_HEADER, 0, m_hWnd.number());
    return;
  }
  CRichEditCtrl::OnChar(character, repeat, flags);
  // Undo takes back word by word.
  if (character == ' ' || character == VK_RETURN) SendMessage(EM_STOPGROUPTYPING);
}

// The third press at one place selects more, whatever is selected.
void CMailBodyRichEditCtrl::OnLButtonDown(UINT keys, CPoint point) {
  const BOOL isThird = GetTickCount() - m_dwWordTime < GetDoubleClickTime();
  if ((keys & MK_SHIFT) || isThird || !m_drag.Press(point))
    CRichEditCtrl::OnLButtonDown(keys, point);
}
void CMailBodyRichEditCtrl::OnLButtonDblClk(UINT keys, CPoint point) {
  CRichEditCtrl::OnLButtonDblClk(keys, point);
  m_dwWordTime = GetTickCount();
}

void CMailBodyRichEditCtrl::TakeText(const CString& text, int place) {
  SetSel(place, place);
  ReplaceSel(text, TRUE);
  SetSel(place, place + text.GetLength());
}
void CMailBodyRichEditCtrl::GiveText(CHARRANGE range) {
  SetSel(range);
  ReplaceSel("", TRUE);
}
// In one step, as it is taken back.
void CMailBodyRichEditCtrl::MoveText(CHARRANGE range, int place) {
  const CString moved = GetTextRange(range.cpMin, range.cpMax);
  const BOOL isBefore = place < range.cpMin;
  const CHARRANGE passed = isBefore ? CHARRANGE{place, range.cpMin} : CHARRANGE{range.cpMax, place};
  const CString others = GetTextRange(passed.cpMin, passed.cpMax);
  SetSel(std::min(range.cpMin, passed.cpMin), std::max(range.cpMax, passed.cpMax));
  ReplaceSel(isBefore ? moved + others : others + moved, TRUE);
  const LONG start = isBefore ? place : place - moved.GetLength();
  SetSel(start, start + moved.GetLength());
}

void CMailBodyRichEditCtrl::OnRButtonDown(UINT, CPoint point) {
  SetFocus();
  LONG start = 0, end = 0;
  GetSel(start, end);
  const int place = CharFromPos(point);
  if (place < start || place >= end) SetSel(place, place);
  ClientToScreen(&point);
  showBodyMenu(point, CanCut(), CanCopy(), CanPaste(), *GetParent());
}

void showBodyMenu(CPoint screen, BOOL canCut, BOOL canCopy, BOOL canPaste, CWnd& owner) {
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&](UINT command, UINT textID, BOOL enabled = TRUE) {
    menu.AppendMenu(MF_STRING | (enabled ? 0u : MF_GRAYED), command,
                    CString(MAKEINTRESOURCE(textID)));
  };
  add(ID_EDIT_CUT, IDS_CUT, canCut);
  add(ID_EDIT_COPY, IDS_COPY, canCopy);
  add(ID_EDIT_PASTE, IDS_PASTE, canPaste);
  menu.AppendMenu(MF_SEPARATOR);
  add(ID_EDIT_SELECT_ALL, IDS_SELECT_ALL);
  menu.AppendMenu(MF_SEPARATOR);
  add(ID_FILE_PRINT, IDS_PRINT_ITEM);
  add(ID_CHECK_SPELLING, IDS_EDITOR_SPELLING);
  add(ID_ATTACH_FILE, IDS_EDITOR_ATTACH);
  menu.TrackPopupMenu(TPM_LEFTBUTTON, screen.x, screen.y, &owner);
}
