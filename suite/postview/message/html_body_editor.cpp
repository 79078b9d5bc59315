/*
 * Lets a message be written in the DHTML editing control and looks after the pictures in it.
 * SetBody gathers the pictures, names their folder as the page's base address and then loads the
 * HTML; GetBody reads the HTML back and has m_pictures finish it. Commands go to the control
 * through Run, Ask and GetStatus, while places in the text are found as text ranges of its page.
 * Create has to succeed first: until then m_pEditor is null, and what needs the control does
 * nothing or gives an empty answer.
 */
#include "suite/postview/message/html_body_editor.h"

#include "suite/mfcplus/doc_host_ui_handler.h"
#include "suite/postcore/messages/html_document_localizer.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/mail_body_rich_edit_ctrl.h"

// Gives the page the menu of the message's window, and Shift+Tab the way out of it.
class CHtmlBodyEditorHandler : public CDocHostUIHandler {
 public:
  explicit CHtmlBodyEditorHandler(CHtmlBodyEditor* editor)
      : CDocHostUIHandler(editor), m_pEditor(editor) {}
  void Forget() { m_pEditor = nullptr; }

  HRESULT ShowContextMenu(DWORD, POINT* at, IUnknown*, IDispatch*) override {
    // Even without an editor the answer is S_OK, so that the control doesn't bring up its own
    // menu.
    if (m_pEditor)
      showBodyMenu(*at, m_pEditor->CanRun(DECMD_CUT), m_pEditor->CanRun(DECMD_COPY),
                   m_pEditor->CanRun(DECMD_PASTE), *m_pEditor->GetParent());
    return S_OK;
  }
  HRESULT TranslateAccelerator(MSG* message, const GUID*, DWORD) override {
    // Only Shift+Tab is taken; S_FALSE leaves other keys to the control, plain Tab too.
    if (!m_pEditor || message->message != WM_KEYDOWN || message->wParam != VK_TAB ||
        GetKeyState(VK_SHIFT) >= 0)
      return S_FALSE;
    m_pEditor->GetParent()->PostMessage(WM_FOCUS_HEADER);
    return S_OK;
  }

 private:
  CHtmlBodyEditor* m_pEditor;  // null once it is gone
};

CHtmlBodyEditor::CHtmlBodyEditor() : m_pHandler(new CHtmlBodyEditorHandler(this)) {}

CHtmlBodyEditor::~CHtmlBodyEditor() {
  m_pHandler->Forget();
  // The interface is given back while the control still exists; m_pictures, a member, is destroyed
  // only after this body.
  m_pEditor.Release();
  if (m_hWnd) DestroyWindow();  // before its pictures go
}

bool CHtmlBodyEditor::Create(CWnd* parent) {
  if (!CreateControl(CLSID_DHTMLEdit, "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 0, 0),
                     parent, id))
    return false;
  m_pEditor = CComQIPtr<IDHTMLEdit>(GetControlUnknown());
  return m_pEditor != nullptr;
}

// ---- The body ----------------------------------------------------------------------------------

bool CHtmlBodyEditor::SetBody(const CString& html, const CString& pictureFolder) {
  if (!m_pEditor) return false;
  if (!pictureFolder.IsEmpty()) m_pictures.TakeAll(html, pictureFolder);
  // Set before the HTML, which may name its pictures relative to this folder.
  m_pEditor->put_BaseURL(CComBSTR(m_pictures.GetFolder()));
  // The blank in an empty line would stay behind what is written there, and no second Enter would
  // end a list.
  CString page = html;
  // The order matters: the next replacement would take the blank out of an empty line first,
  // leaving a DIV with nothing in it that this one no longer matches.
  page.Replace("<P><DIV> </DIV>", "<P><DIV><BR></DIV>");
  page.Replace("<P><DIV> ", "<P><DIV>");
  page.Replace("<DIV>&nbsp;</DIV>", "<DIV><BR></DIV>");
  if (FAILED(m_pEditor->put_DocumentHTML(CComBSTR(page)))) return false;
  if (const CComQIPtr<ICustomDoc> document(GetPage()); document) document->SetUIHandler(m_pHandler);
  return true;
}

bool CHtmlBodyEditor::GetBody(CString& html) {
  CComBSTR text;
  if (!m_pEditor || FAILED(m_pEditor->get_DocumentHTML(&text))) return false;
  html = m_pictures.GetFinishedBody(CString(text.text()));
  return true;
}

DWORD CHtmlBodyEditor::GetPicturesSizeInKB() {
  CString html;
  return GetBody(html) ? m_pictures.GetSizeInKB(html) : 0;
}

CString CHtmlBodyEditor::GetText() {
  const CComPtr<IHTMLDocument2> page = GetPage();
  CComPtr<IHTMLElement> body;
  CComBSTR text;
  if (page && SUCCEEDED(page->get_body(&body)) && body) body->get_innerText(&text);
  return CString(text.text());
}

bool CHtmlBodyEditor::IsChanged() const {
  VARIANT_BOOL changed = VARIANT_FALSE;
  if (m_pEditor) m_pEditor->get_IsDirty(&changed);
  return changed != VARIANT_FALSE;
}
void CHtmlBodyEditor::SetChanged(BOOL changed) {
  if (m_pEditor) m_pEditor->put_IsDirty(changed ? VARIANT_TRUE : VARIANT_FALSE);
}

// ---- Commands ----------------------------------------------------------------------------------

void CHtmlBodyEditor::Run(DHTMLEDITCMDID command, const CComVariant& value) {
  // ExecCommand wants a VARIANT that isn't const, so it gets a copy.
  CComVariant in(value);
  if (m_pEditor) m_pEditor->ExecCommand(command, OLECMDEXECOPT_DODEFAULT, &in, nullptr);
}
CComVariant CHtmlBodyEditor::Ask(DHTMLEDITCMDID command) const {
  CComVariant answer;
  if (m_pEditor) m_pEditor->ExecCommand(command, OLECMDEXECOPT_DODEFAULT, nullptr, &answer);
  return answer;
}
DWORD CHtmlBodyEditor::GetStatus(DHTMLEDITCMDID command) const {
  DHTMLEDITCMDF status = DECMDF_DISABLED;
  if (m_pEditor) m_pEditor->QueryStatus(command, &status);
  return status;
}

bool CHtmlBodyEditor::InsertPicture(const CString& path) {
  // An empty name means that the picture wasn't taken; nothing is inserted and the result is
  // false.
  const CString name = m_pictures.Take(path);
  // A photo is wider than any window.
  if (!name.IsEmpty()) InsertHTML("<img src=\"" + name + "\" style=\"max-width: 100%\">");
  return !name.IsEmpty();
}

void CHtmlBodyEditor::TakeWebPictures() {
  // Works on the live page, not on a copy of its HTML, with the same folder that SetBody made the
  // base address.
  if (const CComPtr<IHTMLDocument2> page = GetPage())
    CHtmlDocumentLocalizer().NormalizeHTMLToLocalFile("", page, m_pictures.GetFolder(), nullptr);
}

void CHtmlBodyEditor::InsertHTML(const CString& html) {
  if (const CComPtr<IHTMLTxtRange> range = GetSelection()) range->pasteHTML(CComBSTR(html));
}

// ---- Places in the page ------------------------------------------------------------------------

bool CHtmlBodyEditor::HasFocus() const {
  const CWnd* const focus = CWnd::GetFocus();
  return focus && m_hWnd && (focus == this || IsChild(focus));
}

CComPtr<IHTMLDocument2> CHtmlBodyEditor::GetPage() const {
  CComPtr<IHTMLDocument2> page;
  if (m_pEditor) m_pEditor->get_DOM(&page);
  return page;
}

CComPtr<IHTMLTxtRange> CHtmlBodyEditor::GetSelection() const {
  const CComPtr<IHTMLDocument2> page = GetPage();
  CComPtr<IHTMLSelectionObject> selection;
  CComPtr<IDispatch> range;
  if (!page || FAILED(page->get_selection(&selection)) || !selection) return {};
  selection->createRange(&range);
  CComPtr<IHTMLTxtRange> result;
  // A selected picture gives a control range, which has no IHTMLTxtRange; the result is then null,
  // as it is without a page.
  if (range) range.QueryInterface(&result);
  return result;
}

CComPtr<IHTMLTxtRange> CHtmlBodyEditor::GetWholeText() const {
  const CComPtr<IHTMLDocument2> page = GetPage();
  CComPtr<IHTMLElement> element;
  CComPtr<IHTMLTxtRange> range;
  if (!page || FAILED(page->get_body(&element))) return {};
  if (const CComQIPtr<IHTMLBodyElement> body(element); body) body->createTextRange(&range);
  return range;
}

void CHtmlBodyEditor::SetCaretBehind(LONG letters) {
  const CComPtr<IHTMLTxtRange> range = GetWholeText();
  if (!range) return;
  // With letters = 5 the range shrinks to the start of the text, moves 5 characters on and, being
  // empty, is shown by select as the caret. With 0 or less it stays at the start.
  range->collapse(VARIANT_TRUE);
  LONG moved = 0;
  if (letters > 0) range->move(CComBSTR("character"), letters, &moved);
  range->select();
}

CString CHtmlBodyEditor::GetHTMLBeforeCaret() const {
  const CComPtr<IHTMLTxtRange> range = GetWholeText(), caret = GetSelection();
  CComBSTR html;
  // The range begins as the whole body; its end is pulled back to where the caret or the selection
  // starts, so what remains is the HTML before it.
  if (range && caret && SUCCEEDED(range->setEndPoint(CComBSTR("EndToStart"), caret)))
    range->get_htmlText(&html);
  return CString(html.text());
}
