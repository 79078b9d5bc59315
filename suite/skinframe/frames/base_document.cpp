#include "suite/skinframe/frames/base_document.h"

#include "suite/basekit/basekit.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/frames/base_mdi_frame.h"

IMPLEMENT_DYNAMIC(CBaseDocument, CDocument)

BEGIN_MESSAGE_MAP(CBaseDocument, CDocument)
END_MESSAGE_MAP()

// ---- Names -------------------------------------------------------------------------------------

void CBaseDocument::TakeNameFromTemplate() {
  if (m_pDocTemplate) m_pDocTemplate->GetDocString(m_strDocumentName, CDocTemplate::windowTitle);
}

BOOL CBaseDocument::OnNewDocument() {
  if (!CDocument::OnNewDocument()) return FALSE;
  return OnOpenDocument(nullptr);
}

BOOL CBaseDocument::OnOpenDocument(LPCSTR) {
  TakeNameFromTemplate();
  SetTitle(m_strDocumentName);
  return TRUE;
}

void CBaseDocument::InitialUpdateFrame(CFrameWnd*, BOOL) { TakeNameFromTemplate(); }

void CBaseDocument::SetTitle(LPCSTR title) {
  CDocument::SetTitle(title);
  CWnd* const main = AfxGetMainWnd();
  CFrameWnd* const frame = GetActiveFrame();
  if (!frame || frame == main) return;
  frame->OnUpdateFrameTitle(TRUE);
  CBaseMDIFrameWnd::RefreshWindowMenu();
}

// ---- Frame and views ---------------------------------------------------------------------------

CFrameWnd* CBaseDocument::GetActiveFrame() {
  POSITION position = GetFirstViewPosition();
  CView* const view = position ? GetNextView(position) : nullptr;
  return view ? view->GetParentFrame() : nullptr;
}

CView* CBaseDocument::GetView(CRuntimeClass* viewClass) {
  for (POSITION position = GetFirstViewPosition(); position;) {
    CView* const view = GetNextView(position);
    if (IsDynamicallyDerivedFrom(view->GetRuntimeClass(), viewClass)) return view;
  }
  return nullptr;
}

// ---- Files -------------------------------------------------------------------------------------

CString CBaseDocument::GetAppDir() const {
  char path[MAX_PATH] = "";
  if (!GetModuleFileName(nullptr, path, sizeof path)) {
    GetCurrentDirectory(sizeof path, path);
    return path;
  }
  const CString program = path;
  const int end = program.ReverseFind('\\');
  return end > 0 ? program.Left(end) : program;
}

CString CBaseDocument::GetHelpFile() {
  CString path;
  if (!m_strHelpFile.IsEmpty()) CPathParser::MakePath(path, GetHelpDir(), m_strHelpFile);
  return path;
}
