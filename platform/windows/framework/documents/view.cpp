/*
 * Ties a child window to its document and its frame. The view joins the document while its window
 * is being created, becomes the frame's active view on a mouse click, gives that up when the
 * window is destroyed, and leaves the document in its destructor. Commands are offered to the
 * window first and then to the document, while those for splitting and changing panes go to the
 * nearest splitter around the view. Painting and printing both end in OnDraw.
 */
#include "platform/windows/framework/documents/view.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"
#include "platform/windows/framework/documents/splitter.h"

IMPLEMENT_DYNAMIC(CView, CWnd)

BEGIN_MESSAGE_MAP(CView, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_INITIALUPDATE, &CView::OnInitialUpdateMessage)
ON_UPDATE_COMMAND_UI(ID_WINDOW_SPLIT, &CView::OnUpdateSplitCmd)
ON_COMMAND_EX(ID_WINDOW_SPLIT, &CView::OnSplitCmd)
ON_UPDATE_COMMAND_UI_RANGE(ID_NEXT_PANE, ID_PREV_PANE, &CView::OnUpdateNextPaneMenu)
ON_COMMAND_EX_RANGE(ID_NEXT_PANE, ID_PREV_PANE, &CView::OnNextPaneCmd)
END_MESSAGE_MAP()

CView::~CView() {
  // A view made without a document has nothing to leave.
  if (m_pDocument) m_pDocument->RemoveView(this);
}

BOOL CView::PreCreateWindow(CREATESTRUCT& description) {
  // A class that the caller or a derived view has chosen is kept.
  if (!description.lpszClass)
    description.lpszClass =
        AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW), HBRUSH(COLOR_WINDOW + 1));
  // A view's border is sunk.
  if (description.style & static_cast<LONG>(WS_BORDER)) {
    description.dwExStyle |= WS_EX_CLIENTEDGE;
    // Without this the view would have the thin line as well as the sunk edge.
    description.style &= ~static_cast<LONG>(WS_BORDER);
  }
  return TRUE;
}

int CView::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  // The cast isn't checked, so whoever creates a view must pass a CCreateContext or null as its
  // creation parameter.
  const auto* const context = static_cast<const CCreateContext*>(description->lpCreateParams);
  // Joining here means that the view has its document before WM_INITIALUPDATE arrives.
  if (context && context->m_pCurrentDoc) context->m_pCurrentDoc->AddView(this);
  return 0;
}

void CView::OnDestroy() {
  // PostNcDestroy deletes the view soon after, and the frame would be left with a dangling
  // pointer.
  if (CFrameWnd* const frame = GetParentFrame())
    if (frame->GetActiveView() == this) frame->SetActiveView(nullptr);
  CWnd::OnDestroy();
}

void CView::CalcWindowRect(LPRECT client, UINT adjust) {
  // In a frame the border is part of the place that the view gets.
  if (adjust == adjustOutside) ::AdjustWindowRectEx(client, GetStyle(), FALSE, GetExStyle());
}

// As a message this can be sent to a pane of unknown class, as CSplitterWnd::CreateView does.
LRESULT CView::OnInitialUpdateMessage(WPARAM, LPARAM) {
  OnInitialUpdate();
  return 0;
}

// Ignores sender and hint and repaints everything; a derived view can use them to do less.
void CView::OnUpdate(CView*, LPARAM, CObject*) { Invalidate(); }

// ---- Activation --------------------------------------------------------------------------------

void CView::OnActivateView(BOOL activate, CView*, CView*) {
  if (!activate || !m_hWnd) return;
  CFrameWnd* const top = GetTopLevelFrame();
  // Setting the focus in a window that isn't active would bring it to the front, so this is done
  // only when the view's own top-level window is the active one.
  if (top && top->IsWindowVisible() && ::GetActiveWindow() == ::GetAncestor(m_hWnd, GA_ROOT))
    SetFocus();
}

void CView::OnActivateFrame(UINT, CFrameWnd*) {}

int CView::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) {
  const int result = CWnd::OnMouseActivate(topLevel, hitTest, message);
  // The base class has refused activation, so the active view stays as it is.
  if (result == MA_NOACTIVATE || result == MA_NOACTIVATEANDEAT) return result;
  CFrameWnd* const frame = GetParentFrame();
  if (!frame) return result;
  // The focus may be in one of the view's own controls.
  const HWND focus = ::GetFocus();
  if (frame->GetActiveView() == this && m_hWnd != focus && !::IsChild(m_hWnd, focus))
    OnActivateView(TRUE, this, this);
  else
    frame->SetActiveView(this);
  return result;
}

// ---- Commands ----------------------------------------------------------------------------------

BOOL CView::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  // The view's own handlers win over those of the document.
  if (CWnd::OnCmdMsg(id, code, extra, handler)) return TRUE;
  return m_pDocument && m_pDocument->OnCmdMsg(id, code, extra, handler);
}

namespace {
// The search goes outwards and stops at the frame, so of nested splitters the innermost is used.
CSplitterWnd* splitterAround(const CView& view) {
  for (CWnd* window = view.GetParent(); window && !window->IsFrameWnd();
       window = window->GetParent())
    if (auto* const splitter = dynamic_cast<CSplitterWnd*>(window)) return splitter;
  return nullptr;
}
}  // namespace

void CView::OnUpdateSplitCmd(CCmdUI* item) {
  const CSplitterWnd* const splitter = splitterAround(*this);
  item->Enable(splitter && !splitter->IsTracking());
}
BOOL CView::OnSplitCmd(UINT) {
  CSplitterWnd* const splitter = splitterAround(*this);
  // FALSE lets the command go on to other handlers.
  return splitter && splitter->DoKeyboardSplit();
}
void CView::OnUpdateNextPaneMenu(CCmdUI* item) {
  CSplitterWnd* const splitter = splitterAround(*this);
  item->Enable(splitter && splitter->CanActivateNext(item->m_nID == ID_PREV_PANE));
}
BOOL CView::OnNextPaneCmd(UINT id) {
  CSplitterWnd* const splitter = splitterAround(*this);
  if (!splitter) return FALSE;
  // With a single pane this comes back to the same one, and the command still counts as handled.
  splitter->ActivateNext(id == ID_PREV_PANE);
  return TRUE;
}

// ---- Drawing -----------------------------------------------------------------------------------

void CView::OnPaint() {
  CPaintDC context(this);
  // Must come before OnDraw, so that a mapping or origin set by a derived view applies to the
  // drawing. On the screen there is no CPrintInfo.
  OnPrepareDC(&context);
  OnDraw(&context);
}

void CView::OnPrepareDC(CDC*, CPrintInfo* info) {
  // Without a last page one page is all.
  if (info && info->GetMaxPage() == 0xFFFF && info->m_nCurPage > 1)
    info->m_bContinuePrinting = FALSE;
}

BOOL CView::OnScroll(UINT, UINT, BOOL) { return FALSE; }
BOOL CView::OnScrollBy(CSize, BOOL) { return FALSE; }
// The page isn't looked at, so a view with several pages has to override this or set the origin in
// OnPrepareDC.
void CView::OnPrint(CDC* context, CPrintInfo*) { OnDraw(context); }
