/*
 * Opens documents of one kind, keeps track of them and closes them. OpenDocumentFile in the
 * derived classes drives the work: CreateNewDocument makes and registers a document,
 * CreateNewFrame builds the windows around it, Fill loads or initialises it, and
 * InitialUpdateFrame comes last, when there are contents to show. The base class walks the open
 * documents through GetFirstDocPosition and GetNextDoc, so a derived class decides how they are
 * stored. While a frame is being made the document's m_bAutoDelete is switched off, and it is put
 * back straight afterwards.
 */
#include "platform/windows/framework/documents/document_template.h"

#include "platform/kernel/files/files.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"

IMPLEMENT_DYNAMIC(CDocTemplate, CCmdTarget)
IMPLEMENT_DYNAMIC(CSingleDocTemplate, CDocTemplate)
IMPLEMENT_DYNAMIC(CMultiDocTemplate, CDocTemplate)

BOOL CDocTemplate::GetDocString(CString& part, DocStringIndex index) const {
  // The module with the texts may have joined the chain after the template was made.
  if (m_strDocStrings.IsEmpty()) m_strDocStrings.LoadString(m_nIDResource);
  // The string is split at line feeds: with "App\nSheet" the index docName, which is 1, gives
  // "Sheet". FALSE means that there is no such part.
  return AfxExtractSubString(part, m_strDocStrings, index);
}

// The derived classes call this first and then update their own record, so the back pointer and
// the record change together.
void CDocTemplate::AddDocument(CDocument* document) { document->m_pDocTemplate = this; }
void CDocTemplate::RemoveDocument(CDocument* document) { document->m_pDocTemplate = nullptr; }

CDocument* CDocTemplate::CreateNewDocument() {
  CObject* const made = m_pDocClass ? m_pDocClass->CreateObject() : nullptr;
  // CreateObject returns a plain CObject, so the cast checks that the class really makes
  // documents. If it doesn't, the object is freed here, since nobody else holds it.
  auto* const document = dynamic_cast<CDocument*>(made);
  if (!document) {
    delete made;
    return nullptr;
  }
  // Being virtual, this enters the document in the derived class's record, so it counts as open
  // before it has a frame or contents.
  AddDocument(document);
  return document;
}

CFrameWnd* CDocTemplate::CreateNewFrame(CDocument* document, CFrameWnd* other) {
  // The context lives on the stack and LoadFrame gets its address, so nobody may keep that pointer
  // after the call.
  CCreateContext context;
  context.m_pCurrentFrame = other;
  context.m_pCurrentDoc = document;
  context.m_pNewViewClass = m_pViewClass;
  context.m_pNewDocTemplate = this;
  CObject* const made = m_pFrameClass ? m_pFrameClass->CreateObject() : nullptr;
  auto* const frame = dynamic_cast<CFrameWnd*>(made);
  if (!frame) {
    delete made;
    return nullptr;
  }
  // A frame that can't be made frees itself.
  return frame->LoadFrame(m_nIDResource, WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, nullptr, &context)
             ? frame
             : nullptr;
}

void CDocTemplate::InitialUpdateFrame(CFrameWnd* frame, CDocument* document, BOOL makeVisible) {
  frame->InitialUpdateFrame(document, makeVisible);
}

namespace {
// Documents may close, and with them others, while the list is gone through.
std::vector<CDocument*> documentsOf(const CDocTemplate& kind) {
  std::vector<CDocument*> documents;
  for (POSITION position = kind.GetFirstDocPosition(); position;)
    documents.push_back(kind.GetNextDoc(position));
  return documents;
}
// Compares addresses without touching the document, so it may be asked about one that has already
// been deleted.
bool isOpen(const CDocTemplate& kind, const CDocument* document) {
  return std::ranges::count(documentsOf(kind), document) != 0;
}
}  // namespace

BOOL CDocTemplate::SaveAllModified() {
  // Stops at the first document that refuses, and the later ones are not asked.
  for (CDocument* const document : documentsOf(*this))
    if (isOpen(*this, document) && !document->SaveModified()) return FALSE;
  return TRUE;
}

void CDocTemplate::CloseAllDocuments(BOOL) {
  for (CDocument* const document : documentsOf(*this))
    if (isOpen(*this, document)) document->OnCloseDocument();
}

CDocTemplate::Confidence CDocTemplate::MatchDocType(LPCSTR path, CDocument*& openDocument) {
  openDocument = nullptr;
  for (CDocument* const document : documentsOf(*this)) {
    // Paths are compared as text without regard to case, so a relative and a full path to the same
    // file don't match.
    if (document->GetPathName().CompareNoCase(path) != 0) continue;
    openDocument = document;
    return yesAlreadyOpen;
  }
  CString extension;
  const CString file(path);
  if (GetDocString(extension, filterExt) && !extension.IsEmpty()) {
    const int dot = file.ReverseFind('.');
    // Mid(dot) keeps the dot, so the template's string needs it too: "a.b.TXT" gives ".TXT", which
    // matches ".txt" but not "txt".
    if (dot >= 0 && file.Mid(dot).CompareNoCase(extension) == 0) return yesAttemptNative;
  }
  // A file with another extension is still accepted, only with less confidence; this method never
  // declines one.
  return yesAttemptForeign;
}

BOOL CDocTemplate::Fill(CDocument* document, LPCSTR path) {
  if (!path) {
    SetDefaultTitle(document);
    return document->OnNewDocument();
  }
  const CWaitCursor wait;
  if (!document->OnOpenDocument(path)) return FALSE;
  // Set only after the file has been read, so a failed opening doesn't get this far and the new
  // path is not taken over.
  document->SetPathName(path);
  return TRUE;
}

// ---- One document ------------------------------------------------------------------------------

CSingleDocTemplate::~CSingleDocTemplate() {
  // The document is not deleted here, so its pointer back to this template has to be cleared.
  if (m_pOnlyDoc) RemoveDocument(m_pOnlyDoc);
}

// Any place that isn't null will do for the only one.
POSITION CSingleDocTemplate::GetFirstDocPosition() const {
  return reinterpret_cast<POSITION>(m_pOnlyDoc);
}
CDocument* CSingleDocTemplate::GetNextDoc(POSITION& position) const {
  // Null ends the caller's loop after one round.
  position = nullptr;
  return m_pOnlyDoc;
}
void CSingleDocTemplate::AddDocument(CDocument* document) {
  CDocTemplate::AddDocument(document);
  m_pOnlyDoc = document;
}
void CSingleDocTemplate::RemoveDocument(CDocument* document) {
  CDocTemplate::RemoveDocument(document);
  // Removing some other document must leave the current one on record.
  if (m_pOnlyDoc == document) m_pOnlyDoc = nullptr;
}

void CSingleDocTemplate::SetDefaultTitle(CDocument* document) {
  CString title;
  if (!GetDocString(title, docName) || title.IsEmpty()) title = "Untitled";
  document->SetTitle(title);
}

// An open document keeps its frame and views and only gets new contents; otherwise document and
// frame are made first and filled afterwards.
CDocument* CSingleDocTemplate::OpenDocumentFile(LPCSTR path, BOOL makeVisible) {
  CDocument* document = m_pOnlyDoc;
  const bool isNew = !document;
  CFrameWnd* frame = nullptr;
  if (document) {  // its contents are replaced
    // Asked before anything is changed, so a refusal leaves the open document as it was.
    if (!document->SaveModified()) return nullptr;
    // The main window serves only when the document has no view to lead to its frame.
    frame = dynamic_cast<CFrameWnd*>(AfxGetMainWnd());
    if (const POSITION first = document->GetFirstViewPosition()) {
      POSITION position = first;
      frame = document->GetNextView(position)->GetParentFrame();
    }
  } else {
    document = CreateNewDocument();
    if (!document) return nullptr;
    // If a view were destroyed while the frame is being made, automatic deletion would free the
    // document that is still in use here. Without a frame it is deleted by hand below.
    const BOOL deletes = std::exchange(document->m_bAutoDelete, FALSE);
    frame = CreateNewFrame(document, nullptr);
    document->m_bAutoDelete = deletes;
    if (!frame) {
      delete document;
      return nullptr;
    }
  }
  const CString pathBefore = document->GetPathName();
  const BOOL wasModified = document->IsModified();
  if (!Fill(document, path)) {
    if (isNew) {
      frame->DestroyWindow();  // and the document with it
    } else if (!document->IsModified()) {
      document->SetModifiedFlag(wasModified);  // untouched
    } else {
      SetDefaultTitle(document);
      document->OnNewDocument();
    }
    return nullptr;
  }
  CWinThread* const thread = AfxGetThread();
  // A main window that is already there stays. A first frame is entered before the initial update,
  // so that views can find it by then.
  if (isNew && thread && !thread->m_pMainWnd) thread->m_pMainWnd = frame;
  InitialUpdateFrame(frame, document, makeVisible);
  return document;
}

// ---- Many documents ----------------------------------------------------------------------------

CMultiDocTemplate::CMultiDocTemplate(UINT id, CRuntimeClass* document, CRuntimeClass* frame,
                                     CRuntimeClass* view)
    : CDocTemplate(id, document, frame, view) {}

// RemoveDocument takes the head out of the list, which is what ends the loop. The documents are
// detached, not deleted.
CMultiDocTemplate::~CMultiDocTemplate() {
  while (!m_docList.IsEmpty()) RemoveDocument(static_cast<CDocument*>(m_docList.GetHead()));
  if (m_hMenuShared) ::DestroyMenu(m_hMenuShared);
}

void CMultiDocTemplate::LoadTemplate() {
  // Menu and accelerators are looked up separately, since they may be in different modules.
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(m_nIDResource));
  if (!m_hMenuShared) m_hMenuShared = ::LoadMenu(AfxFindResourceHandle(name, RT_MENU), name);
  if (!m_hAccelTable)
    m_hAccelTable = ::LoadAccelerators(AfxFindResourceHandle(name, RT_ACCELERATOR), name);
}

CDocument* CMultiDocTemplate::GetNextDoc(POSITION& position) const {
  return static_cast<CDocument*>(m_docList.GetNext(position));
}
void CMultiDocTemplate::AddDocument(CDocument* document) {
  CDocTemplate::AddDocument(document);
  m_docList.AddTail(document);
}
void CMultiDocTemplate::RemoveDocument(CDocument* document) {
  CDocTemplate::RemoveDocument(document);
  // A document that is not in the list is passed over.
  if (const POSITION place = m_docList.Find(document)) m_docList.RemoveAt(place);
}

void CMultiDocTemplate::SetDefaultTitle(CDocument* document) {
  CString title;
  if (GetDocString(title, docName) && !title.IsEmpty()) {
    CString number;
    // OpenDocumentFile raises the count only after a new document has succeeded, so the next
    // number is one more: after two of them "Sheet" becomes "Sheet3", and a failed attempt uses up
    // no number.
    number.Format("%u", m_nUntitledCount + 1);
    title += number;
  } else {
    title = "Untitled";
  }
  document->SetTitle(title);
}

CDocument* CMultiDocTemplate::OpenDocumentFile(LPCSTR path, BOOL makeVisible) {
  LoadTemplate();
  CDocument* const document = CreateNewDocument();
  if (!document) return nullptr;
  // A view that comes and goes while the frame is being made must not take the document along.
  const BOOL deletes = std::exchange(document->m_bAutoDelete, FALSE);
  CFrameWnd* const frame = CreateNewFrame(document, nullptr);
  // From here on the document may again go with its last view.
  document->m_bAutoDelete = deletes;
  if (!frame) {
    delete document;
    return nullptr;
  }
  if (!Fill(document, path)) {
    // The document goes with its last view; without one nobody else would free it.
    const bool hasViews = document->GetFirstViewPosition() != nullptr;
    // The views had to be looked for before this call, because it can free the document and leave
    // the pointer dangling.
    frame->DestroyWindow();
    if (!hasViews) delete document;
    return nullptr;
  }
  if (!path) ++m_nUntitledCount;
  InitialUpdateFrame(frame, document, makeVisible);
  // Views run their own code during the initial update and may close the document, so the pointer
  // is handed out only if it is still listed.
  return isOpen(*this, document) ? document : nullptr;
}
