/*
 * Carries a document through opening, saving and closing, and keeps its views and frames in step
 * with it. Opening and saving both run the virtual Serialize over an archive on a file, and report
 * failures to the user instead of passing exceptions on. The save commands go through DoFileSave
 * or DoSave to OnSaveDocument, and SaveModified puts the same path behind a question before
 * closing. The view list decides the lifetime: when it runs empty and m_bAutoDelete is set,
 * OnCloseDocument deletes the object.
 */
#include "platform/windows/framework/documents/document.h"

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"

IMPLEMENT_DYNAMIC(CDocument, CCmdTarget)

BEGIN_MESSAGE_MAP(CDocument, CCmdTarget)
ON_COMMAND(ID_FILE_CLOSE, &CDocument::OnFileClose)
ON_COMMAND(ID_FILE_SAVE, &CDocument::OnFileSave)
ON_COMMAND(ID_FILE_SAVE_AS, &CDocument::OnFileSaveAs)
END_MESSAGE_MAP()

CDocument::~CDocument() {
  while (!m_viewList.IsEmpty()) static_cast<CView*>(m_viewList.RemoveHead())->m_pDocument = nullptr;
  if (m_pDocTemplate) m_pDocTemplate->RemoveDocument(this);
}

// ---- Views -------------------------------------------------------------------------------------

void CDocument::AddView(CView* view) {
  m_viewList.AddTail(view);
  view->m_pDocument = this;
  OnChangedViewList();
}

// Taking out the last view can delete the document through OnChangedViewList, so a caller mustn't
// count on the document afterwards. A view that isn't in the list is ignored.
void CDocument::RemoveView(CView* view) {
  const POSITION place = m_viewList.Find(view);
  if (!place) return;
  m_viewList.RemoveAt(place);
  view->m_pDocument = nullptr;
  OnChangedViewList();
}

CView* CDocument::GetNextView(POSITION& position) const {
  return static_cast<CView*>(m_viewList.GetNext(position));
}

void CDocument::OnChangedViewList() {
  if (m_viewList.IsEmpty() && m_bAutoDelete)
    OnCloseDocument();
  else
    UpdateFrameCounts();
}

namespace {
// Returns a copy of the list, gathered through the virtual iteration methods, so a derived class
// that overrides them is respected.
std::vector<CView*> viewsOf(const CDocument& document) {
  std::vector<CView*> views;
  for (POSITION position = document.GetFirstViewPosition(); position;)
    views.push_back(document.GetNextView(position));
  return views;
}
std::vector<CFrameWnd*> framesOf(const CDocument& document) {
  std::vector<CFrameWnd*> frames;
  for (CView* const view : viewsOf(document)) {
    CFrameWnd* const frame = view->GetParentFrame();
    // Several views can share one frame, as in a split window; it is listed once, at the place of
    // its first view.
    if (frame && !std::ranges::count(frames, frame)) frames.push_back(frame);
  }
  return frames;
}
}  // namespace

// Several frames of one document are told apart by numbers.
void CDocument::UpdateFrameCounts() {
  const std::vector<CFrameWnd*> frames = framesOf(*this);
  int number = 1;
  for (CFrameWnd* const frame : frames) {
    // A lone frame gets -1, meaning no number. Three frames get 1, 2 and 3 in view order, and when
    // two of them go the one left returns to -1.
    const int wanted = frames.size() == 1 ? -1 : number++;
    // The title is redrawn only where the number really changed.
    if (std::exchange(frame->m_nWindow, wanted) != wanted) frame->OnUpdateFrameTitle(TRUE);
  }
}

// ---- Name --------------------------------------------------------------------------------------

void CDocument::SetTitle(LPCSTR title) {
  m_strTitle = title;
  for (CFrameWnd* const frame : framesOf(*this)) frame->OnUpdateFrameTitle(TRUE);
}

void CDocument::SetPathName(LPCSTR path, BOOL addToRecentFiles) {
  char full[MAX_PATH] = {};
  LPSTR name = nullptr;
  const DWORD length = GetFullPathName(path, sizeof full, full, &name);
  // GetFullPathName returns 0 on failure and the size needed if the buffer is too small; in both
  // cases the path is kept as given.
  m_strPathName = length && length < sizeof full ? full : path;
  // "C:\a\b.txt" has its last backslash at 4, so the title is what starts at 5, "b.txt". Without a
  // backslash ReverseFind gives -1 and the whole name is used.
  SetTitle(m_strPathName.Mid(m_strPathName.ReverseFind('\\') + 1));
  CWinApp* const app = AfxGetApp();
  if (addToRecentFiles && app) app->AddToRecentFileList(m_strPathName);
}

// ---- Contents ----------------------------------------------------------------------------------

BOOL CDocument::OnNewDocument() {
  DeleteContents();
  m_strPathName.Empty();
  SetModifiedFlag(FALSE);
  return TRUE;
}

// The caller owns the file returned and hands it back through ReleaseFile. On failure the result
// is null and the reason is in the error object.
CFile* CDocument::GetFile(LPCSTR path, UINT mode, CFileException* error) {
  auto file = std::make_unique<CFile>();
  return file->Open(path, mode, error) ? file.release() : nullptr;
}

void CDocument::ReleaseFile(CFile* file, BOOL abort) {
  // Takes ownership first, so the object is deleted even if Close throws.
  const std::unique_ptr<CFile> released(file);
  if (abort)
    file->Abort();
  else
    file->Close();
}

BOOL CDocument::OnOpenDocument(LPCSTR path) {
  CFileException error;
  CFile* const file = GetFile(path, CFile::modeRead | CFile::shareDenyWrite, &error);
  if (!file) {
    ReportSaveLoadException(path, &error, FALSE, 0);
    return FALSE;
  }
  // Only now is the old content dropped; a file that can't be opened leaves the document as it
  // was.
  DeleteContents();
  SetModifiedFlag();  // until all of it is there
  try {
    const CWaitCursor wait;
    // Serialize isn't called for an empty file, so the document stays as DeleteContents left it.
    if (file->GetLength() != 0) {
      CArchive archive(file, CArchive::load | CArchive::bNoFlushOnDelete);
      Serialize(archive);
      archive.Close();
    }
    ReleaseFile(file, FALSE);
  } catch (CException* exception) {
    ReleaseFile(file, TRUE);
    DeleteContents();
    ReportSaveLoadException(path, exception, FALSE, 0);
    exception->Delete();
    return FALSE;
  }
  SetModifiedFlag(FALSE);
  return TRUE;
}

namespace {

// The new contents go into a file beside the old one and take its place only when they are whole.
// Empty where the disk has no room for them.
CString placeBeside(LPCSTR path) {
  // With no file there yet, nothing needs protecting and the path itself is written.
  if (GetFileAttributes(path) == INVALID_FILE_ATTRIBUTES) return path;
  const std::string draft = platform::makeDraft(path);
  const bool isFull = draft.empty() && GetLastError() == ERROR_DISK_FULL;
  // If no draft can be made for a reason other than a full disk, the file is written in place. On
  // a full disk the result is empty, and the caller gives up before touching the old file.
  return draft.empty() && !isFull ? path : draft.c_str();
}

}  // namespace

BOOL CDocument::OnSaveDocument(LPCSTR path) {
  const DWORD attributes = GetFileAttributes(path);
  CFileException error;
  // Checked up front, because the replacement is written to another file and the read-only mark
  // might otherwise show only at the end.
  if (attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY)) {
    error.m_cause = CFileException::accessDenied;
    ReportSaveLoadException(path, &error, TRUE, 0);
    return FALSE;
  }
  const CString target = placeBeside(path);
  // No file is opened in this case, so the cause for the report has to be set by hand.
  if (target.IsEmpty()) error.m_cause = CFileException::diskFull;
  constexpr UINT create = CFile::modeCreate | CFile::modeReadWrite | CFile::shareExclusive;
  CFile* const file = target.IsEmpty() ? nullptr : GetFile(target, create, &error);
  if (!file) {
    ReportSaveLoadException(path, &error, TRUE, 0);
    return FALSE;
  }
  try {
    const CWaitCursor wait;
    CArchive archive(file, CArchive::store | CArchive::bNoFlushOnDelete);
    Serialize(archive);
    // With bNoFlushOnDelete the destructor writes nothing, so this Close is what brings the last
    // buffered bytes into the file. It has to come before the file is closed.
    archive.Close();
    ReleaseFile(file, FALSE);
    // They differ only if a draft was written. The file at the path existed then, so the
    // attributes read at the start are valid and can be put on its replacement.
    if (target != CString(path)) {
      if (!platform::replaceFile(target.GetString(), path)) {
        // Read at once, before another call can overwrite the error code.
        const auto reason = static_cast<LONG>(GetLastError());
        CFileException::ThrowOsError(reason, path);
      }
      SetFileAttributes(path, attributes);
    }
  } catch (CException* exception) {
    if (GetFileAttributes(target) != INVALID_FILE_ATTRIBUTES) {
      // Closing may have been what failed; the file is the object's then no more.
      DeleteFile(target);
    }
    ReportSaveLoadException(path, exception, TRUE, 0);
    exception->Delete();
    return FALSE;
  }
  SetModifiedFlag(FALSE);
  return TRUE;
}

void CDocument::ReportSaveLoadException(LPCSTR path, CException* exception, BOOL saving, UINT) {
  char reason[512] = {};
  CString text;
  // The exception's own text is preferred; the general sentence serves when there is none.
  if (exception && exception->GetErrorMessage(reason, sizeof reason) && reason[0])
    text = reason;
  else
    text.Format(saving ? "%s could not be saved." : "%s could not be opened.", path);
  AfxMessageBox(text, MB_ICONEXCLAMATION);
}

// ---- Saving ------------------------------------------------------------------------------------

BOOL CDocument::SaveModified() {
  if (!IsModified()) return TRUE;
  CString name = m_strPathName.Mid(m_strPathName.ReverseFind('\\') + 1);
  if (name.IsEmpty()) name = m_strTitle.IsEmpty() ? CString("Untitled") : m_strTitle;
  switch (AfxMessageBox("Save changes to " + name + "?", MB_YESNOCANCEL)) {
    case IDYES:
      // If saving fails or its file dialog is cancelled, this is FALSE and the document stays
      // open.
      return DoFileSave();
    case IDNO:
      return TRUE;
    default:
      return FALSE;
  }
}

BOOL CDocument::DoFileSave() {
  const DWORD attributes = GetFileAttributes(m_strPathName);
  // What is read-only, or isn't there any more, is saved under a name that the person gives.
  const bool usable =
      attributes != INVALID_FILE_ATTRIBUTES && !(attributes & FILE_ATTRIBUTE_READONLY);
  // A document that has no path yet also ends up here with null, as its attributes can't be read,
  // so the first save asks for a name.
  return DoSave(usable ? LPCSTR(m_strPathName) : nullptr);
}

// With replace the document takes on the new name; without it a copy is written and the document
// keeps its path. FALSE means cancelled or failed.
BOOL CDocument::DoSave(LPCSTR path, BOOL replace) {
  CString name(path);
  if (name.IsEmpty()) {
    name = m_strPathName;
    if (replace && name.IsEmpty()) {
      name = m_strTitle;
      // The proposed name ends before the first of these characters: "Report #2" has a blank at 6
      // and becomes "Report", to which the template's extension is added.
      const int bad = name.FindOneOf(" #%;/\\");
      if (bad != -1) name = name.Left(bad);
      CString extension;
      if (m_pDocTemplate && m_pDocTemplate->GetDocString(extension, CDocTemplate::filterExt))
        name += extension;
    }
    CWinApp* const app = AfxGetApp();
    if (!app || !app->DoPromptFileName(name, replace ? ID_FILE_SAVE : ID_FILE_SAVE_COPY_AS,
                                       OFN_HIDEREADONLY | OFN_PATHMUSTEXIST, FALSE, m_pDocTemplate))
      return FALSE;
  }
  if (!OnSaveDocument(name)) return FALSE;
  if (replace) SetPathName(name);
  return TRUE;
}

void CDocument::OnFileSave() { DoFileSave(); }
void CDocument::OnFileSaveAs() { DoSave(nullptr); }

// ---- Closing -----------------------------------------------------------------------------------

void CDocument::OnFileClose() {
  if (SaveModified()) OnCloseDocument();
}

BOOL CDocument::CanCloseFrame(CFrameWnd* frame) {
  // Another frame keeps the document open.
  const std::vector<CFrameWnd*> frames = framesOf(*this);
  if (std::ranges::any_of(frames, [frame](const CFrameWnd* other) { return other != frame; }))
    return TRUE;
  // This is the last frame, or there is none, so closing it would lose unsaved changes.
  return SaveModified();
}

void CDocument::OnCloseDocument() {
  // Switched off while the views go. Otherwise removing the last one would enter this method again
  // through OnChangedViewList and delete the document in the middle of the loop.
  const BOOL deletes = std::exchange(m_bAutoDelete, FALSE);
  while (!m_viewList.IsEmpty()) {
    auto* const view = static_cast<CView*>(m_viewList.GetHead());
    CFrameWnd* const frame = view->GetParentFrame();
    if (!frame) {
      RemoveView(view);
      continue;
    }
    PreCloseFrame(frame);
    // This may destroy the view as well. Afterwards its address is only looked up in the list, and
    // used further only if it is still there.
    frame->DestroyWindow();
    // A frame that wouldn't go must not hold up the others for ever.
    if (m_viewList.Find(view)) RemoveView(view);
  }
  m_bAutoDelete = deletes;
  DeleteContents();
  // Nothing may touch the object after this, neither here nor in the callers.
  if (deletes) delete this;
}

BOOL CDocument::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  // The document's own handlers come first; the template gets only what they leave.
  if (CCmdTarget::OnCmdMsg(id, code, extra, handler)) return TRUE;
  return m_pDocTemplate && m_pDocTemplate->OnCmdMsg(id, code, extra, handler);
}
