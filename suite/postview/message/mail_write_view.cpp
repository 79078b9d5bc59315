#include "suite/postview/message/mail_write_view.h"

#include "platform/markup/character_references.h"
#include "platform/shell/shell.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/attach/attach_list_ctrl.h"
#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/insert_link_dialog.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame.h"
#include "suite/postview/spell/spell_check_dialog.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/find_dialog.h"

IMPLEMENT_DYNCREATE(CMailWriteView, CView)

BEGIN_MESSAGE_MAP(CMailWriteView, CView)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_WM_DROPFILES()
ON_MESSAGE(WM_FOCUS_HEADER, &CMailWriteView::OnFocusHeader)
ON_COMMAND_RANGE(ID_FORMAT_BOLD, ID_FORMAT_UNDERLINE, &CMailWriteView::OnFormat)
ON_COMMAND_RANGE(ID_FORMAT_BULLETS, ID_FORMAT_RIGHT, &CMailWriteView::OnFormat)
ON_UPDATE_COMMAND_UI_RANGE(ID_FORMAT_BOLD, ID_FORMAT_UNDERLINE, &CMailWriteView::OnUpdateFormat)
ON_UPDATE_COMMAND_UI_RANGE(ID_FORMAT_BULLETS, ID_FORMAT_RIGHT, &CMailWriteView::OnUpdateFormat)
ON_COMMAND(ID_FORMAT_COLOR, &CMailWriteView::OnColor)
ON_COMMAND(ID_INSERT_LINK, &CMailWriteView::OnInsertLink)
ON_COMMAND(ID_INSERT_PICTURE, &CMailWriteView::OnInsertPicture)
ON_COMMAND(ID_INSERT_LINE, &CMailWriteView::OnInsertLine)
ON_UPDATE_COMMAND_UI(ID_FORMAT_COLOR, &CMailWriteView::OnUpdatePageCommand)
ON_UPDATE_COMMAND_UI_RANGE(ID_INSERT_LINK, ID_INSERT_LINE, &CMailWriteView::OnUpdatePageCommand)
ON_COMMAND(ID_FORMAT_HTML, &CMailWriteView::OnWriteHTML)
ON_COMMAND(ID_FORMAT_PLAIN_TEXT, &CMailWriteView::OnWritePlainText)
ON_UPDATE_COMMAND_UI(ID_FORMAT_HTML, &CMailWriteView::OnUpdateHTML)
ON_UPDATE_COMMAND_UI(ID_FORMAT_PLAIN_TEXT, &CMailWriteView::OnUpdatePlainText)
ON_COMMAND(ID_EDIT_UNDO, &CMailWriteView::OnUndo)
ON_COMMAND(ID_EDIT_REDO, &CMailWriteView::OnRedo)
ON_UPDATE_COMMAND_UI(ID_EDIT_UNDO, &CMailWriteView::OnUpdateUndo)
ON_UPDATE_COMMAND_UI(ID_EDIT_REDO, &CMailWriteView::OnUpdateRedo)
END_MESSAGE_MAP()

BEGIN_EVENTSINK_MAP(CMailWriteView, CView)
ON_EVENT(CMailWriteView, CHtmlBodyEditor::id, DISPID_EDIT_DISPLAYCHANGED,
         &CMailWriteView::OnDisplayChanged)
ON_EVENT(CMailWriteView, CHtmlBodyEditor::id, DISPID_EDIT_GONE, &CMailWriteView::OnPageGone)
END_EVENTSINK_MAP()

namespace {

constexpr UINT textID = 7058;

struct TFormatCommand {
  UINT m_nID;
  DHTMLEDITCMDID m_eCommand;
};
constexpr TFormatCommand formatCommands[] = {{ID_FORMAT_BOLD, DECMD_BOLD},
                                             {ID_FORMAT_ITALIC, DECMD_ITALIC},
                                             {ID_FORMAT_UNDERLINE, DECMD_UNDERLINE},
                                             {ID_FORMAT_BULLETS, DECMD_UNORDERLIST},
                                             {ID_FORMAT_NUMBERS, DECMD_ORDERLIST},
                                             {ID_FORMAT_OUTDENT, DECMD_OUTDENT},
                                             {ID_FORMAT_INDENT, DECMD_INDENT},
                                             {ID_FORMAT_LEFT, DECMD_JUSTIFYLEFT},
                                             {ID_FORMAT_CENTER, DECMD_JUSTIFYCENTER},
                                             {ID_FORMAT_RIGHT, DECMD_JUSTIFYRIGHT}};

DHTMLEDITCMDID editCommandOf(UINT id) {
  return std::ranges::find(formatCommands, id, &TFormatCommand::m_nID)->m_eCommand;
}

CString escaped(const CString& text) { return CString(platform::markup::escaped(text.view())); }

// Lines lose the spaces at their end, but not the one where the person is about to go on.
CString withTextBeforeCaret(const CString& text, const CString& before) {
  CString words = before;
  words.TrimRight(' ');
  const bool isEnd = text.Left(words.GetLength()) == words && text[words.GetLength()] != ' ';
  return isEnd ? before + text.Mid(words.GetLength()) : text;
}

}  // namespace

// ---- The editors -------------------------------------------------------------------------------

int CMailWriteView::OnCreate(LPCREATESTRUCT description) {
  if (CView::OnCreate(description) == -1) return -1;
  ModifyStyleEx(WS_EX_CLIENTEDGE, 0);
  DragAcceptFiles();
  return 0;
}

bool CMailWriteView::UseEditor(BOOL html) {
  constexpr DWORD style = WS_CHILD | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL |
                          ES_NOHIDESEL | ES_WANTRETURN;
  if (html && !m_page.m_hWnd && !(m_page.Create(this) && m_formatBar.Create(this))) return false;
  if (!html && !m_text.m_hWnd && !m_text.Create(style, CRect(0, 0, 0, 0), this, textID))
    return false;
  m_bHTML = html;
  if (m_page.m_hWnd) {
    m_page.ShowWindow(html ? SW_SHOW : SW_HIDE);
    m_formatBar.ShowWindow(html ? SW_SHOW : SW_HIDE);
  }
  if (m_text.m_hWnd) m_text.ShowWindow(html ? SW_HIDE : SW_SHOW);
  LayOut();
  return true;
}

void CMailWriteView::ApplyFont() {
  if (m_text.m_hWnd) m_text.ApplyFont();
}

void CMailWriteView::LayOut() {
  CRect area;
  GetClientRect(&area);
  if (m_bHTML && m_formatBar.m_hWnd) {
    const int height = m_formatBar.LayOut(area.Width());
    m_formatBar.MoveWindow(0, 0, area.right, height);
    area.top = std::min<LONG>(height, area.bottom);
  }
  if (GetEditor().m_hWnd) GetEditor().MoveWindow(&area);
}

void CMailWriteView::OnSize(UINT kind, int width, int height) {
  CView::OnSize(kind, width, height);
  LayOut();
}

BOOL CMailWriteView::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, GetSysColor(COLOR_WINDOW));
  return TRUE;
}

void CMailWriteView::OnDisplayChanged() { m_formatBar.ShowFont(); }

void CMailWriteView::OnPageGone() {
  AppMessageBox(this, IDS_PAGE_GONE, MB_OK | MB_ICONEXCLAMATION);
}

// ---- The body ----------------------------------------------------------------------------------

bool CMailWriteView::SetBody(BOOL html, const CString& body, const CString& pictureFolder) {
  m_bFormerKept = FALSE;
  if (!UseEditor(html)) return false;
  if (html) return m_page.SetBody(body, pictureFolder);
  m_text.SetText(body);
  m_text.SetModify(FALSE);
  return true;
}

bool CMailWriteView::GetBody(CString& text, CString& html) {
  text.Empty();
  html.Empty();
  if (m_bHTML) return m_page.GetBody(html);
  text = m_text.GetText();
  return true;
}

CString CMailWriteView::GetPictureFolder() {
  return m_bHTML ? m_page.GetPictureFolder() : CString();
}

bool CMailWriteView::IsEmpty() { return m_bHTML ? m_page.IsEmpty() : m_text.GetTextLength() == 0; }

bool CMailWriteView::IsChanged() const {
  return m_bFormatChanged || (m_bHTML ? m_page.IsChanged() : m_text.m_hWnd && m_text.GetModify());
}

void CMailWriteView::SetChanged(BOOL changed) {
  m_bFormatChanged = changed;
  m_bHTML ? m_page.SetChanged(changed) : m_text.SetModify(changed);
}

void CMailWriteView::SwitchFormat(BOOL html) {
  if (html == m_bHTML) return;
  if (html) {
    const CString text = m_text.GetText();
    LONG caret = 0, end = 0;
    m_text.GetSel(caret, end);
    CString before = text.Left(caret);
    before.Remove('\r');
    if (!SetBody(TRUE, TextToHTMLDocument(text), CString())) {
      UseEditor(FALSE);
      return;
    }
    m_page.SetCaretBehind(static_cast<LONG>(CComBSTR(before).Length()));
  } else {
    if (!IsEmpty() && AppMessageBox(this, IDS_LOSE_FORMAT, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
      return;
    CString text, body;
    if (!GetBody(text, body)) return;
    constexpr int anyWidth = 0;
    const CString before = GetTextBeforeCaret();
    SetBody(FALSE, withTextBeforeCaret(HTMLToText(body, anyWidth, TRUE), before), CString());
    m_text.SetSel(before.GetLength(), before.GetLength());
    m_text.SendMessage(EM_SCROLLCARET);
  }
  m_bFormerKept = m_bFormatChanged = TRUE;
  FocusBody();
}

// What the page is up to its caret, once it is text.
CString CMailWriteView::GetTextBeforeCaret() const {
  CString html = m_page.GetHTMLBeforeCaret();
  while (html.Right(1) == ">" && html.ReverseFind('<') == html.ReverseFind('/') - 1)
    html = html.Left(html.ReverseFind('<'));
  constexpr int anyWidth = 0;
  const CString text = HTMLToText(html + "|", anyWidth, TRUE);
  return text.Left(text.GetLength() - 1);
}

void CMailWriteView::ReturnToFormat() {
  m_bFormerKept = FALSE;
  UseEditor(!m_bHTML);
  m_bFormatChanged = TRUE;
  FocusBody();
}

// ---- The format bar ----------------------------------------------------------------------------

void CMailWriteView::OnFormat(UINT command) {
  m_page.Run(editCommandOf(command));
  m_page.SetFocus();
}

void CMailWriteView::OnUpdateFormat(CCmdUI* item) {
  const DWORD status = m_bHTML ? m_page.GetStatus(editCommandOf(item->m_nID)) : DECMDF_DISABLED;
  item->Enable((status & DECMDF_ENABLED) == DECMDF_ENABLED);
  item->SetCheck(status == DECMDF_LATCHED);
}

void CMailWriteView::OnColor() {
  const CComVariant now = m_page.Ask(DECMD_GETFORECOLOR);
  CColorDialog dialog(now.vt == VT_I4 ? static_cast<COLORREF>(now.lVal) : 0, CC_FULLOPEN, this);
  if (dialog.DoModal() == IDOK)
    m_page.Run(DECMD_SETFORECOLOR, CComVariant(static_cast<LONG>(dialog.GetColor())));
  m_page.SetFocus();
}

void CMailWriteView::OnInsertLink() {
  const BOOL hasText = m_page.CanRun(DECMD_HYPERLINK);
  CInsertLinkDlg dialog(hasText, this);
  if (dialog.DoModal() == IDOK) {
    const CString& address = dialog.GetAddress();
    if (hasText)
      m_page.Run(DECMD_HYPERLINK, CComVariant(address.GetString()));
    else
      m_page.InsertHTML("<a href=\"" + escaped(address) + "\">" + escaped(dialog.GetText()) +
                        "</a>");
  }
  m_page.SetFocus();
}

void CMailWriteView::OnInsertPicture() {
  CFileDialog dialog(TRUE, nullptr, nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST | OFN_EXPLORER,
                     CString(MAKEINTRESOURCE(IDS_PICTURE_FILES)), this);
  const CString title(MAKEINTRESOURCE(IDS_PICTURE_TITLE)), folder = getMyPicturesFolder();
  dialog.m_ofn.lpstrTitle = title;
  dialog.m_ofn.lpstrInitialDir = folder;
  if (dialog.DoModal() == IDOK && !m_page.InsertPicture(dialog.GetPathName()))
    AppMessageBox(this, IDS_PICTURE_NOT_TAKEN, MB_OK | MB_ICONEXCLAMATION);
  WarnOfPictures();
  m_page.SetFocus();
}

bool CMailWriteView::HasLargePictures() {
  return m_bHTML && !m_bWarnedOfPictures && m_page.GetPicturesSizeInKB() >= largeSize &&
         (m_bWarnedOfPictures = TRUE);
}

static CString describeLargePictures() {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_LARGE_PICTURES)), largeSize);
  return text;
}

void CMailWriteView::WarnOfPictures() {
  if (HasLargePictures()) warnOfSize(this, describeLargePictures());
}

bool CMailWriteView::ConfirmPictures() {
  if (!HasLargePictures() || GetMailProfile().GetDontWarnAttachments()) return true;
  const CString question = describeLargePictures() + CString(MAKEINTRESOURCE(IDS_SEND_ANYWAY));
  return AppMessageBox(this, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void CMailWriteView::OnInsertLine() {
  m_page.InsertHTML("<hr>");
  m_page.SetFocus();
}

// ---- Files that are dropped --------------------------------------------------------------------

// A picture becomes part of the text where there can be pictures; all else is attached.
void CMailWriteView::OnDropFiles(HDROP files) {
  const UINT count = DragQueryFile(files, 0xFFFFFFFF, nullptr, 0);
  BOOL isAllTaken = TRUE;
  for (UINT i = 0; i < count; ++i) {
    char path[MAX_PATH * 4] = "";
    if (!DragQueryFile(files, i, path, sizeof path)) continue;
    if (m_bHTML && CBodyPictures::IsPictureFile(path) && m_page.InsertPicture(path)) continue;
    if (!GetParentFrame()->SendMessage(WM_FILES_DROPPED, 0, reinterpret_cast<LPARAM>(path)))
      isAllTaken = FALSE;
  }
  DragFinish(files);
  if (!isAllTaken) AppMessageBox(this, IDS_FILE_IN_USE, MB_OK | MB_ICONEXCLAMATION);
  WarnOfPictures();
}

// ---- Focus, clipboard, undo --------------------------------------------------------------------

void CMailWriteView::FocusBody() {
  if (GetEditor().m_hWnd) GetEditor().SetFocus();
}
void CMailWriteView::OnSetFocus(CWnd*) {
  if (!static_cast<CMailMessageFrame*>(GetParentFrame())->ReturnFocus()) FocusBody();
}
LRESULT CMailWriteView::OnFocusHeader(WPARAM, LPARAM) {
  return GetParentFrame()->SendMessage(WM_FOCUS_HEADER);
}
bool CMailWriteView::HasFocus() const {
  return m_bHTML ? m_page.HasFocus() : m_text.m_hWnd && CWnd::GetFocus() == &m_text;
}

bool CMailWriteView::CanCut() const { return m_bHTML ? m_page.CanRun(DECMD_CUT) : m_text.CanCut(); }
bool CMailWriteView::CanCopy() const {
  return m_bHTML ? m_page.CanRun(DECMD_COPY) : m_text.CanCopy();
}
BOOL CMailWriteView::CanPaste() const {
  return m_bHTML ? m_page.CanRun(DECMD_PASTE) : m_text.CanPaste();
}
void CMailWriteView::Cut() { m_bHTML ? m_page.Run(DECMD_CUT) : m_text.Cut(); }
void CMailWriteView::Copy() { m_bHTML ? m_page.Run(DECMD_COPY) : m_text.Copy(); }
void CMailWriteView::Paste() { m_bHTML ? m_page.Run(DECMD_PASTE) : m_text.Paste(); }
void CMailWriteView::SelectAll() { m_bHTML ? m_page.Run(DECMD_SELECTALL) : m_text.SelectAll(); }
void CMailWriteView::Find() {
  if (m_bHTML) return m_page.Run(DECMD_FINDTEXT);
  CFindDlg dialog(m_strFind, this);
  if (dialog.DoModal() != IDOK) return;
  m_strFind = dialog.GetText();
  LONG start = 0, end = 0;
  m_text.GetSel(start, end);
  // From the caret on, then from the beginning.
  for (const LONG from : {end, LONG{0}}) {
    FINDTEXTEX find{};
    find.chrg = {from, -1};
    find.lpstrText = m_strFind;
    if (m_text.FindText(FR_DOWN, &find) < 0) continue;
    m_text.SetSel(find.chrgText);
    m_text.SendMessage(EM_SCROLLCARET);
    return;
  }
  AppMessageBox(this, IDS_NOTHING_FOUND, MB_OK | MB_ICONINFORMATION);
}

bool CMailWriteView::CanUndoChange() const {
  return m_bHTML ? m_page.CanRun(DECMD_UNDO) : m_text.m_hWnd && m_text.CanUndo();
}

// The editors take their own changes back by the same key.
BOOL CMailWriteView::PreTranslateMessage(MSG* message) {
  if (message->message != WM_KEYDOWN || message->wParam != 'Z' || GetKeyState(VK_CONTROL) >= 0 ||
      GetKeyState(VK_SHIFT) < 0 || !HasFocus() || !CanReturnToFormat())
    return CView::PreTranslateMessage(message);
  ReturnToFormat();
  return TRUE;
}

// What the field of the header that has the keyboard answers.
static LRESULT askField(UINT message) {
  CWnd* const field = CWnd::GetFocus();
  return field ? field->SendMessage(message) : FALSE;
}

void CMailWriteView::OnUndo() {
  if (!HasFocus()) return void(askField(EM_UNDO));
  if (CanReturnToFormat()) return ReturnToFormat();
  m_bHTML ? m_page.Run(DECMD_UNDO) : static_cast<void>(m_text.Undo());
}
void CMailWriteView::OnRedo() {
  if (!HasFocus()) return void(askField(EM_REDO));
  m_bHTML ? m_page.Run(DECMD_REDO) : static_cast<void>(m_text.SendMessage(EM_REDO));
}
void CMailWriteView::OnUpdateUndo(CCmdUI* item) {
  item->Enable(HasFocus() ? CanReturnToFormat() || CanUndoChange() : askField(EM_CANUNDO) != 0);
}
void CMailWriteView::OnUpdateRedo(CCmdUI* item) {
  if (!HasFocus()) return item->Enable(askField(EM_CANREDO) != 0);
  item->Enable(m_bHTML ? m_page.CanRun(DECMD_REDO)
                       : m_text.m_hWnd && m_text.SendMessage(EM_CANREDO) != 0);
}

// ---- Spelling ----------------------------------------------------------------------------------

CWnd* CMailWriteView::GetNextTextWindow() {
  if (m_bHTML || m_bTextGiven) return nullptr;
  m_bTextGiven = TRUE;
  return &m_text;
}

void CMailWriteView::EndCheck() {
  if (!m_bHTML) {
    LONG start = 0, end = 0;
    m_text.GetSel(start, end);
    m_text.SetSel(start, start);
  }
  m_bTextGiven = FALSE;
}

bool CMailWriteView::CheckSpelling(BOOL report) {
  const CComPtr<IHTMLTxtRange> caret = m_bHTML ? m_page.GetSelection() : nullptr;
  if (m_bHTML)
    m_pCheckedPage = std::make_unique<CSpellCheckPage>(m_page.GetPage());
  else
    m_text.SetSel(0, 0);
  CSpellCheckDlg dialog(*this, nullptr);
  const INT_PTR result = dialog.DoModal();
  m_pCheckedPage.reset();
  if (caret) caret->select();
  if (result == IDCANCEL) return false;
  if (!dialog.HasDictionary()) {
    if (report) AppMessageBox(this, IDS_NO_DICTIONARY, MB_OK | MB_ICONEXCLAMATION);
    return true;
  }
  if (report && !dialog.HasFoundProblems())
    AppMessageBox(this, IDS_NO_SPELLING_PROBLEMS, MB_OK | MB_ICONINFORMATION);
  else if (report && m_bHTML)
    AppMessageBox(this, IDS_SPELLING_COMPLETE, MB_OK | MB_ICONINFORMATION);
  return true;
}
