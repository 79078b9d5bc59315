/*
 * Runs OLE drags of selected text for one rich edit control, as source in Press and as target in
 * OnDragOver and OnDrop. While Press waits in DoDragDrop, m_range holds the dragged range, by
 * which the target side tells a move inside this field from text that comes from elsewhere. The
 * edits themselves are left to CTextDragField.
 */
#include "suite/postview/message/text_drag.h"

#include <cstring>

bool CTextDrag::Press(CPoint point) {
  CHARRANGE selected{};
  m_window.GetSel(selected);
  const int place = m_window.CharFromPos(point);
  // The end is exclusive: with 5 to 8 selected, 7 starts a drag and 8 doesn't, and an empty
  // selection never does.
  if (place < selected.cpMin || place >= selected.cpMax) return false;
  m_window.SetFocus();
  const CString text = m_field.GetDraggedText();
  const std::size_t size = static_cast<std::size_t>(text.GetLength()) + 1;
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, size);
  std::memcpy(GlobalLock(memory), text.GetString(), size);
  GlobalUnlock(memory);
  COleDataSource source;
  // The data source owns the memory from here on.
  source.CacheGlobalData(CF_TEXT, memory);

  CRect start(point, point);
  start.InflateRect(GetSystemMetrics(SM_CXDRAG), GetSystemMetrics(SM_CYDRAG));
  // DoDragDrop and GetMessagePos both work in screen coordinates.
  m_window.ClientToScreen(&start);
  m_range = selected;
  const DWORD allowed = m_field.CanTakeText() ? DROPEFFECT_COPY | DROPEFFECT_MOVE : DROPEFFECT_COPY;
  const DROPEFFECT effect = source.DoDragDrop(allowed, start);
  const CHARRANGE range = std::exchange(m_range, nothing);
  // A move inside this field was done by OnDrop, which has reset m_range; the -1 keeps the text
  // from being given away as well.
  if (effect == DROPEFFECT_MOVE && range.cpMin >= 0) m_field.GiveText(range);
  const CPoint end(GetMessagePos());
  if (effect == DROPEFFECT_NONE && start.PtInRect(end)) m_window.SetSel(place, place);  // a click
  return true;
}

DROPEFFECT CTextDrag::OnDragOver(CWnd*, COleDataObject* data, DWORD keys, CPoint point) {
  if (!m_field.CanTakeText() || !data->IsDataAvailable(CF_TEXT)) return DROPEFFECT_NONE;
  const int place = m_window.CharFromPos(point);
  // While nothing is dragged from here the range is -1 to -1 and matches no place.
  if (IsFromHere(place)) return DROPEFFECT_NONE;
  if (CWnd::GetFocus() == &m_window) CWnd::SetCaretPos(m_window.GetCharPos(place));
  return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

BOOL CTextDrag::OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect, CPoint point) {
  const int place = m_window.CharFromPos(point);
  const HGLOBAL memory = data->GetGlobalData(CF_TEXT);
  if (!memory || IsFromHere(place)) return FALSE;
  const CString text(static_cast<const char*>(GlobalLock(memory)));
  GlobalUnlock(memory);
  GlobalFree(memory);
  if (effect == DROPEFFECT_MOVE && m_range.cpMin >= 0)
    m_field.MoveText(std::exchange(m_range, nothing), place);
  else
    m_field.TakeText(text, place);
  return TRUE;
}
