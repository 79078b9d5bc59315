/*
 * Holds the application's document templates and picks the right one when a document is created or
 * opened. OnFileNew asks the user if several kinds qualify, and OpenDocumentFile asks the
 * templates how well a path suits them. File names come from the dialog, the command line or a DDE
 * command; the dialog and DDE routes go through the application's OpenDocumentFile. Saving,
 * closing and counting are passed to the templates in the order in which they were added.
 */
#include "platform/windows/framework/documents/document_manager.h"

#include "platform/kernel/files/files.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"
#include "platform/windows/framework/documents/document.h"

IMPLEMENT_DYNAMIC(CDocManager, CObject)

void CWinApp::AddDocTemplate(CDocTemplate* documentTemplate) {
  // The manager is made with the first template, so a program without templates has none.
  if (!m_pDocManager) m_pDocManager = new CDocManager;
  m_pDocManager->AddDocTemplate(documentTemplate);
}

CDocManager::CDocManager() = default;

CDocManager::~CDocManager() {
  while (!m_templateList.IsEmpty()) {
    auto* const kind = static_cast<CDocTemplate*>(m_templateList.RemoveHead());
    // Templates that clear m_bAutoDelete belong to someone else and are only dropped from the
    // list.
    if (kind->m_bAutoDelete) delete kind;
  }
}

// ---- Templates ---------------------------------------------------------------------------------

void CDocManager::AddDocTemplate(CDocTemplate* documentTemplate) {
  documentTemplate->LoadTemplate();
  m_templateList.AddTail(documentTemplate);
}
POSITION CDocManager::GetFirstDocTemplatePosition() const {
  return m_templateList.GetHeadPosition();
}
CDocTemplate* CDocManager::GetNextDocTemplate(POSITION& position) const {
  return static_cast<CDocTemplate*>(m_templateList.GetNext(position));
}

namespace {
std::vector<CDocTemplate*> templatesOf(const CDocManager& manager) {
  // The loops below work on this copy, so they don't depend on the list staying unchanged while a
  // template runs.
  std::vector<CDocTemplate*> templates;
  for (POSITION position = manager.GetFirstDocTemplatePosition(); position;)
    templates.push_back(manager.GetNextDocTemplate(position));
  return templates;
}
}  // namespace

BOOL CDocManager::SaveAllModified() {
  // Stops at the first template that returns FALSE, so after a Cancel no further questions are
  // asked.
  return std::ranges::all_of(templatesOf(*this),
                             [](CDocTemplate* kind) { return kind->SaveAllModified(); });
}
void CDocManager::CloseAllDocuments(BOOL endSession) {
  for (CDocTemplate* const kind : templatesOf(*this)) kind->CloseAllDocuments(endSession);
}
int CDocManager::GetOpenDocumentCount() {
  int count = 0;
  for (const CDocTemplate* const kind : templatesOf(*this))
    for (POSITION position = kind->GetFirstDocPosition(); position; ++count)
      kind->GetNextDoc(position);
  return count;
}

// ---- New ---------------------------------------------------------------------------------------

namespace {

constexpr int listId = 100;

// Asks which kind of document is wanted.
class NewTypeDialog : public CDialog {
 public:
  explicit NewTypeDialog(std::vector<CDocTemplate*> kinds)
      : layout_(platform::dialogOf(
            {196, 92}, "New",
            {platform::controlAt({6, 6, 134, 16}, "Static", -1, "&New", SS_LEFT),
             platform::controlAt({6, 18, 134, 84}, "ListBox", listId, "",
                                 LBS_NOTIFY | WS_BORDER | WS_VSCROLL | WS_TABSTOP),
             platform::controlAt({140, 6, 190, 20}, "Button", IDOK, "OK",
                                 BS_DEFPUSHBUTTON | WS_TABSTOP),
             platform::controlAt({140, 24, 190, 38}, "Button", IDCANCEL, "Cancel",
                                 BS_PUSHBUTTON | WS_TABSTOP)})),
        kinds_(std::move(kinds)) {
    // The template is a member, so it lives as long as the dialog that is built from it.
    InitModalIndirect(&layout_);
  }
  CDocTemplate* chosen = nullptr;

 protected:
  BOOL OnInitDialog() override {
    for (CDocTemplate* const kind : kinds_) {
      CString name;
      kind->GetDocString(name, CDocTemplate::fileNewName);
      // The list box has no LBS_SORT, so its rows keep the order of kinds_. OnOK relies on this
      // when it uses the row as an index.
      SendDlgItemMessage(listId, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(LPCSTR(name)));
    }
    // The first kind is preselected, so that Enter works at once.
    SendDlgItemMessage(listId, LB_SETCURSEL, 0);
    return CDialog::OnInitDialog();
  }
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    if (LOWORD(wParam) == listId && HIWORD(wParam) == LBN_DBLCLK) OnOK();
    return CDialog::OnCommand(wParam, lParam);
  }
  void OnOK() override {
    const LRESULT index = SendDlgItemMessage(listId, LB_GETCURSEL);
    // No row is selected (LB_ERR is negative), so the dialog stays open and chosen stays null.
    if (index < 0) return;
    chosen = kinds_[static_cast<std::size_t>(index)];
    CDialog::OnOK();
  }

 private:
  platform::DialogTemplate layout_;
  std::vector<CDocTemplate*> kinds_;
};

}  // namespace

void CDocManager::OnFileNew() {
  // Kinds without a name for this are made by other means only.
  std::vector<CDocTemplate*> kinds;
  for (CDocTemplate* const kind : templatesOf(*this)) {
    CString name;
    if (kind->GetDocString(name, CDocTemplate::fileNewName) && !name.IsEmpty())
      kinds.push_back(kind);
  }
  // If no kind has such a name, all are offered rather than none.
  if (kinds.empty()) kinds = templatesOf(*this);
  if (kinds.empty()) return;
  CDocTemplate* kind = kinds.front();
  if (kinds.size() > 1) {
    NewTypeDialog dialog(kinds);
    // After IDOK, chosen is set, since OnOK closes the dialog only with a selected row.
    if (dialog.DoModal() != IDOK) return;
    kind = dialog.chosen;
  }
  kind->OpenDocumentFile(nullptr);
}

// ---- Open --------------------------------------------------------------------------------------

BOOL CDocManager::DoPromptFileName(CString& fileName, UINT titleId, DWORD flags, BOOL openDialog,
                                   CDocTemplate* documentTemplate) {
  CString filter, defaultExtension;
  for (CDocTemplate* const kind :
       documentTemplate ? std::vector<CDocTemplate*>{documentTemplate} : templatesOf(*this)) {
    CString name, extension;
    if (!kind->GetDocString(name, CDocTemplate::filterName) || name.IsEmpty() ||
        !kind->GetDocString(extension, CDocTemplate::filterExt) || extension.IsEmpty())
      continue;
    // The dialog wants the extension without its dot: ".txt" becomes "txt". The first template
    // with a usable filter provides it.
    if (defaultExtension.IsEmpty()) defaultExtension = extension.Mid(1);
    // A pair of label and pattern: "Text Files" and ".txt" give "Text Files|*.txt|".
    filter += name + "|*" + extension + "|";
  }
  // The double bar ends the filter list.
  filter += "All Files (*.*)|*.*||";
  CFileDialog dialog(openDialog, defaultExtension, fileName, flags | OFN_OVERWRITEPROMPT, filter);
  CString title;
  // Command ids usually name a prompt string, with status text and tooltip parted by a line break.
  // Such a string is no dialog title, so a plain one is used.
  if (!title.LoadString(titleId) || title.Find('\n') >= 0)
    title = openDialog ? "Open" : titleId == ID_FILE_SAVE_COPY_AS ? "Save Copy As" : "Save As";
  // Only the pointer is stored, so title has to outlive DoModal.
  dialog.m_ofn.lpstrTitle = title;
  if (dialog.DoModal() != IDOK) return FALSE;
  fileName = dialog.GetPathName();
  return TRUE;
}

void CDocManager::OnFileOpen() {
  CString name;
  if (DoPromptFileName(name, ID_FILE_OPEN, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, TRUE, nullptr))
    AfxGetApp()->OpenDocumentFile(name);
}

CDocument* CDocManager::OpenDocumentFile(LPCSTR fileName) {
  CString name(fileName);
  name.Trim();
  // The shell puts names with blanks between quotation marks.
  if (name.GetLength() > 1 && name[0] == '"' && name[name.GetLength() - 1] == '"')
    name = name.Mid(1, name.GetLength() - 2);
  // Made absolute so that the templates can compare it with the paths of open documents, which
  // SetPathName stores in the same form.
  char full[MAX_PATH] = {};
  const DWORD length = GetFullPathName(name, sizeof full, full, nullptr);
  const CString path = length && length < sizeof full ? CString(full) : name;

  CDocTemplate* best = nullptr;
  auto confidence = CDocTemplate::noAttempt;
  CDocument* open = nullptr;
  for (CDocTemplate* const kind : templatesOf(*this)) {
    CDocument* here = nullptr;
    const auto match = kind->MatchDocType(path, here);
    // Only a better match replaces the present one, so among equals the template added first wins.
    // One that answers noAttempt is never chosen.
    if (match <= confidence) continue;
    best = kind;
    confidence = match;
    open = here;
    // Nothing can beat a document that is already open, so the rest aren't asked.
    if (match == CDocTemplate::yesAlreadyOpen) break;
  }
  if (!open) {
    if (best) return best->OpenDocumentFile(path);
    AfxMessageBox("This kind of file can't be opened.");
    return nullptr;
  }
  POSITION position = open->GetFirstViewPosition();
  // A document can be open without a view or a frame; it is returned all the same.
  CFrameWnd* const frame = position ? open->GetNextView(position)->GetParentFrame() : nullptr;
  if (frame) frame->ActivateFrame();
  CFrameWnd* const top = dynamic_cast<CFrameWnd*>(AfxGetMainWnd());
  // The document's frame may be a child of the main window, which then has to come forward too.
  if (top && frame != top) top->ActivateFrame();
  return open;
}

// What the shell sends to a program that runs already: [open("path")].
BOOL CDocManager::OnDDECommand(LPSTR command) {
  const CString text(command);
  const int first = text.Find('"');
  const int last = text.ReverseFind('"');
  // In [open("C:\a.txt")] the quotation marks are at 6 and 15, so the 8 characters from 7 on are
  // the path. Upper and lower case of the command don't matter; anything of another form is
  // refused with FALSE.
  if (text.Left(6).CompareNoCase("[open(") != 0 || first < 0 || last <= first) return FALSE;
  CWinApp* const app = AfxGetApp();
  if (app->m_pMainWnd) app->m_pMainWnd->ShowWindow(SW_SHOW);
  return app->OpenDocumentFile(text.Mid(first + 1, last - first - 1)) != nullptr;
}
