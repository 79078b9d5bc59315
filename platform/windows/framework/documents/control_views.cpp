/*
 * Lets a whole window control serve as a view. CCtrlView puts the control's class name and default
 * styles into the creation data and leaves painting to the control. CEditView adds what a text
 * document needs: changes typed into the control mark the document as modified, Serialize moves
 * the text between window and archive, and the edit commands are enabled by the state of
 * selection, clipboard and undo. The text is kept in the window alone, so these methods need the
 * window to exist.
 */
#include "platform/windows/framework/documents/control_views.h"

#include "platform/windows/framework/documents/document.h"

IMPLEMENT_DYNCREATE(CCtrlView, CView)
IMPLEMENT_DYNCREATE(CEditView, CCtrlView)
IMPLEMENT_DYNCREATE(CListView, CCtrlView)
IMPLEMENT_DYNCREATE(CTreeView, CCtrlView)

BEGIN_MESSAGE_MAP(CCtrlView, CView)
ON_WM_PAINT()
END_MESSAGE_MAP()

BOOL CCtrlView::PreCreateWindow(CREATESTRUCT& description) {
  description.lpszClass = m_strClass;
  // What the caller says about visibility and borders goes together with the control's own styles.
  constexpr LONG given = static_cast<LONG>(WS_CHILD | WS_VISIBLE | WS_BORDER);
  // True only if the style has no bits besides these three. WS_CHILD | WS_VISIBLE gets the
  // defaults added, while WS_CHILD | WS_VSCROLL counts as a deliberate choice and stays as it is.
  if ((description.style | given) == given)
    description.style |= static_cast<LONG>(m_dwDefaultStyle);
  return CView::PreCreateWindow(description);
}

BEGIN_MESSAGE_MAP(CEditView, CCtrlView)
ON_CONTROL_REFLECT_EX(EN_CHANGE, &CEditView::OnEditChange)
ON_UPDATE_COMMAND_UI(ID_EDIT_CUT, &CEditView::OnUpdateNeedSel)
ON_UPDATE_COMMAND_UI(ID_EDIT_COPY, &CEditView::OnUpdateNeedSel)
ON_UPDATE_COMMAND_UI(ID_EDIT_CLEAR, &CEditView::OnUpdateNeedSel)
ON_UPDATE_COMMAND_UI(ID_EDIT_PASTE, &CEditView::OnUpdateNeedClip)
ON_UPDATE_COMMAND_UI(ID_EDIT_SELECT_ALL, &CEditView::OnUpdateNeedText)
ON_UPDATE_COMMAND_UI(ID_EDIT_UNDO, &CEditView::OnUpdateEditUndo)
ON_COMMAND(ID_EDIT_CLEAR, &CEditView::OnEditClear)
ON_COMMAND(ID_EDIT_COPY, &CEditView::OnEditCopy)
ON_COMMAND(ID_EDIT_CUT, &CEditView::OnEditCut)
ON_COMMAND(ID_EDIT_PASTE, &CEditView::OnEditPaste)
ON_COMMAND(ID_EDIT_UNDO, &CEditView::OnEditUndo)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CEditView::OnEditSelectAll)
END_MESSAGE_MAP()

CEditView::CEditView()
    : CCtrlView("Edit", WS_HSCROLL | WS_VSCROLL | ES_AUTOHSCROLL | ES_AUTOVSCROLL | ES_MULTILINE |
                            ES_NOHIDESEL) {}

BOOL CEditView::OnEditChange() {
  // A view can be without a document, since the document clears the pointer when it lets the view
  // go.
  if (CDocument* const document = GetDocument()) document->SetModifiedFlag();
  return FALSE;  // the parent may want to hear of it too
}

void CEditView::Serialize(CArchive& archive) {
  CString text;
  if (archive.IsStoring()) {
    GetWindowText(text);
    archive.Write(LPCSTR(text), static_cast<UINT>(text.GetLength()));
    return;
  }
  // CString counts in int, so a longer file is read only up to 0x7FFFFFFF bytes.
  const auto size =
      static_cast<int>(std::min<ULONGLONG>(archive.GetFile()->GetLength(), 0x7FFFFFFF));
  const UINT read = archive.Read(text.GetBuffer(size), static_cast<UINT>(size));
  // Read adds no terminator and may deliver less than asked, so the length is set from the count
  // actually read.
  text.ReleaseBuffer(static_cast<int>(read));
  SetWindowText(text);
}

// Selects the match and returns TRUE, or leaves the selection alone and returns FALSE. It doesn't
// wrap round at either end of the text.
BOOL CEditView::FindText(LPCSTR wanted, BOOL next, BOOL matchCase) {
  CString text, sought(wanted);
  GetWindowText(text);
  if (!matchCase) {
    text.MakeLower();
    sought.MakeLower();
  }
  int start = 0, end = 0;
  GetEditCtrl().GetSel(start, end);
  int found = -1;
  if (next) {
    // Starting behind the selection keeps a match that is selected now from being found again.
    found = text.Find(sought, end);
  } else {
    // Backwards means walking forward and keeping the last match that begins before the selection.
    // In "ab ab ab" with 6 to 8 selected, "ab" is met at 0, 3 and 6; 6 ends the loop and 3 is the
    // result.
    for (int at = text.Find(sought); at >= 0 && at < start; at = text.Find(sought, at + 1))
      found = at;
  }
  if (found < 0 || sought.IsEmpty()) return FALSE;
  GetEditCtrl().SetSel(found, found + sought.GetLength());
  return TRUE;
}

void CEditView::OnUpdateNeedSel(CCmdUI* item) {
  int start = 0, end = 0;
  GetEditCtrl().GetSel(start, end);
  item->Enable(start != end);
}
void CEditView::OnUpdateNeedClip(CCmdUI* item) {
  item->Enable(::IsClipboardFormatAvailable(CF_TEXT));
}
void CEditView::OnUpdateNeedText(CCmdUI* item) { item->Enable(GetWindowTextLength() != 0); }
void CEditView::OnUpdateEditUndo(CCmdUI* item) { item->Enable(GetEditCtrl().CanUndo()); }
