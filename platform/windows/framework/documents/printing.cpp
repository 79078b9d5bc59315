// A view's print job, from the question for printer and pages to the last page.
#include "platform/windows/framework/documents/printing.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"
#include "platform/windows/painting/printer.h"

CPrintInfo::CPrintInfo()
    : m_pPD(new CPrintDialog(FALSE, PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOSELECTION)) {
  SetMinPage(1);
  SetMaxPage(0xFFFF);  // nobody knows yet
}

CPrintInfo::~CPrintInfo() {
  // The device context that the dialog or CreatePrinterDC left in the structure is owned here.
  if (m_pPD->m_pd.hDC) ::DeleteDC(m_pPD->m_pd.hDC);
  delete m_pPD;
}

BOOL CView::DoPreparePrinting(CPrintInfo* info) {
  CPrintDialog& dialog = *info->m_pPD;
  PRINTDLG& print = dialog.m_pd;
  // A range that ends before it begins becomes one page: 5 to 3 turns into 5 to 5.
  if (info->GetMinPage() > info->GetMaxPage()) info->SetMaxPage(info->GetMinPage());
  print.nFromPage = static_cast<WORD>(info->GetMinPage());
  print.nToPage = static_cast<WORD>(info->GetMaxPage());
  if (CWinApp* const app = AfxGetApp()) app->GetPrinterDeviceDefaults(&print);
  if (info->m_bDirect ? !dialog.GetDefaults() : dialog.DoModal() != IDOK) return FALSE;
  return print.hDC || dialog.CreatePrinterDC();
}

void CView::OnFilePrint() {
  CPrintInfo info;
  const MSG& message = *GetCurrentMessage();
  info.m_bDirect = message.message == WM_COMMAND && LOWORD(message.wParam) == ID_FILE_PRINT_DIRECT;
  if (!OnPreparePrinting(&info) || !info.m_pPD->m_pd.hDC) return;

  class PrinterDC : public CDC {
   public:
    explicit PrinterDC(HDC context) {
      Attach(context);
      m_bPrinting = TRUE;
    }
    // Detaching leaves the handle to CPrintInfo, whose destructor deletes it; otherwise it would
    // be deleted twice.
    ~PrinterDC() override { Detach(); }
  } context(info.m_pPD->m_pd.hDC);

  const CDocument* const document = GetDocument();
  const CString name = document ? document->GetTitle() : CString(AfxGetAppName());
  const DOCINFO job{sizeof(DOCINFO), name, nullptr, nullptr, 0};
  OnBeginPrinting(&context, &info);
  bool done = ::StartDoc(context, &job) > 0;
  const UINT first =
      std::max(info.m_pPD->PrintRange() ? info.GetFromPage() : info.GetMinPage(), 1u);
  // A chosen range is cut to the pages there are: 2 to 9 with a maximum of 5 prints 2 to 5. If the
  // maximum is still 0xFFFF, OnPrepareDC has to end the loop.
  const UINT last =
      info.m_pPD->PrintRange() ? std::min(info.GetToPage(), info.GetMaxPage()) : info.GetMaxPage();
  const CWaitCursor wait;
  for (info.m_nCurPage = first; done && info.m_nCurPage <= last; ++info.m_nCurPage) {
    OnPrepareDC(&context, &info);
    // Leaving before StartPage avoids an empty page, and done stays true, so the job is finished
    // with EndDoc.
    if (!info.m_bContinuePrinting) break;
    // Converted after OnPrepareDC, because the logical units depend on the mapping mode set there.
    info.m_rectDraw = CRect(0, 0, context.GetDeviceCaps(HORZRES), context.GetDeviceCaps(VERTRES));
    context.DPtoLP(info.m_rectDraw);
    done = ::StartPage(context) > 0;
    if (done) OnPrint(&context, &info);
    done = done && ::EndPage(context) > 0;
  }
  if (done) done = ::EndDoc(context) > 0;
  // A failure at any step drops the whole job. OnEndPrinting still follows, so that what
  // OnBeginPrinting made can be released.
  if (!done) ::AbortDoc(context);
  OnEndPrinting(&context, &info);
  if (!done) AfxMessageBox("The document could not be printed.");
}
