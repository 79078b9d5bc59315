#include "suite/postview/print/html_print_mgr.h"

#include "suite/basekit/basekit.h"
#include "suite/postview/print/print_document.h"

BEGIN_MESSAGE_MAP(CHTMLPrintMgr, CWebBrowser2)
ON_WM_TIMER()
END_MESSAGE_MAP()

BEGIN_EVENTSINK_MAP(CHTMLPrintMgr, CWebBrowser2)
ON_EVENT(CHTMLPrintMgr, -1, DISPID_BEFORENAVIGATE2, &CHTMLPrintMgr::OnBeforeNavigate2)
ON_EVENT(CHTMLPrintMgr, -1, DISPID_DOCUMENTCOMPLETE, &CHTMLPrintMgr::OnDocumentComplete)
ON_EVENT(CHTMLPrintMgr, -1, DISPID_PRINTTEMPLATETEARDOWN, &CHTMLPrintMgr::OnPrinted)
END_EVENTSINK_MAP()

namespace {

constexpr UINT windowID = 7054;
// Pictures of the web may never come. Then the page is printed without them.
constexpr UINT_PTR patienceTimer = 1;
constexpr UINT patience = 30'000;

}  // namespace

bool CHTMLPrintMgr::CreatePrintWindow() {
  return Create(nullptr, "MailBox_PrintMgr_WB", WS_CHILD, CRect(100, 100, 300, 300),
                GetDesktopWindow(), windowID);
}

BOOL CHTMLPrintMgr::PrintMessage(DWORD folder, DWORD message) {
  if (!m_use.Open(folder, message)) return FALSE;
  const CString& body = m_use.GetFile();
  m_pFiles = std::make_unique<CTempFileCreator>();
  const CString page = m_pFiles->CreateTempFile("QVP", body.Left(body.ReverseFind('\\')),
                                                CTempFileCreator::kindHtml);
  try {
    RewriteFile(page, buildPrintDocument(m_use));
  } catch (CFileException* failure) {
    failure->Delete();
    m_use.Close();
    return FALSE;
  }
  SetTimer(patienceTimer, patience);
  m_bHasPage = FALSE;
  Navigate(page);
  return TRUE;
}

// What comes behind the message isn't it, and would run where nobody sees it.
void CHTMLPrintMgr::OnBeforeNavigate2(IDispatch*, VARIANT*, VARIANT*, VARIANT*, VARIANT*, VARIANT*,
                                      BOOL* cancel) {
  *cancel = std::exchange(m_bHasPage, TRUE);
}

void CHTMLPrintMgr::OnDocumentComplete(IDispatch* frame, VARIANT*) {
  CComPtr<IDispatch> whole;
  whole.Attach(GetApplication());
  if (frame != whole.p || !m_use.IsOpen()) return;
  KillTimer(patienceTimer);
  ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_DONTPROMPTUSER);
}

void CHTMLPrintMgr::OnTimer(UINT_PTR timer) {
  if (timer != patienceTimer) return CWebBrowser2::OnTimer(timer);
  KillTimer(patienceTimer);
  Stop();
  ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_DONTPROMPTUSER);
}

void CHTMLPrintMgr::Finish() {
  if (!m_use.IsOpen()) return;
  m_use.Close();
  m_pFiles.reset();
  m_finished();
}
