/*
 * Builds a view from a dialog template, so that its controls come from a resource while the view
 * scrolls like others. Create turns the template into a child window and takes the scroll sizes
 * from it; OnCreate picks up the creation context from m_pCreateContext, which Create sets
 * beforehand. When the view or its frame is deactivated, the focused control is stored in
 * m_hWndFocus, and OnSetFocus hands the focus back to it.
 */
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/documents/document.h"
#include "platform/windows/framework/documents/scroll_view.h"
#include "platform/windows/manager/dialogs/dialog_class.h"

IMPLEMENT_DYNAMIC(CFormView, CScrollView)

BEGIN_MESSAGE_MAP(CFormView, CScrollView)
ON_WM_CREATE()
ON_WM_SETFOCUS()
END_MESSAGE_MAP()

BOOL CFormView::Create(LPCSTR, LPCSTR, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                       CCreateContext* context) {
  m_pCreateContext = context;  // for OnCreate, which a dialog's parameter doesn't reach
  const HINSTANCE module = AfxFindResourceHandle(m_lpszTemplateName, RT_DIALOG);
  const auto found = platform::loadDialogTemplate(module, m_lpszTemplateName);
  if (!found) {
    PostNcDestroy();
    return FALSE;
  }
  platform::DialogTemplate form = *found;
  // Without WS_VISIBLE the window stays hidden until the SetWindowPos at the end, when its scroll
  // sizes are known. WS_CHILD takes the place of WS_POPUP so that it sits inside its parent.
  form.style = (form.style & ~(WS_POPUP | WS_CAPTION | WS_VISIBLE | WS_SYSMENU | WS_THICKFRAME)) |
               WS_CHILD | WS_CLIPSIBLINGS;
  if (style & WS_BORDER) form.exStyle |= WS_EX_CLIENTEDGE;
  AfxHookWindowCreate(this);
  const HWND window = ::CreateDialogIndirectParam(
      module, &form, parent ? parent->m_hWnd : HWND(),
      [](HWND, UINT, WPARAM, LPARAM) -> INT_PTR { return 0; }, 0);
  if (!AfxUnhookWindowCreate()) PostNcDestroy();
  m_pCreateContext = nullptr;
  if (!window) return FALSE;
  SetDlgCtrlID(static_cast<int>(id));
  // Measured while the window still has the template's size; after SetWindowPos the caller's
  // rectangle would decide instead.
  CRect size;
  GetClientRect(size);
  SetScrollSizes(MM_TEXT, size.Size());  // as large as the template
  UINT flags = SWP_NOZORDER | SWP_NOACTIVATE;
  // An empty rectangle keeps the template's size and only moves the window.
  if (::IsRectEmpty(&rect)) flags |= SWP_NOSIZE;
  if (style & WS_VISIBLE) flags |= SWP_SHOWWINDOW;
  SetWindowPos(nullptr, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, flags);
  return TRUE;
}

int CFormView::OnCreate(LPCREATESTRUCT description) {
  CREATESTRUCT with = *description;
  with.lpCreateParams = m_pCreateContext;
  return CScrollView::OnCreate(&with);
}

void CFormView::OnInitialUpdate() {
  if (!UpdateData(FALSE)) return;
  CScrollView::OnInitialUpdate();
}

BOOL CFormView::PreTranslateMessage(MSG* message) {
  if (CView::PreTranslateMessage(message)) return TRUE;
  // The frame's keys come before those that move between the controls.
  for (CFrameWnd* frame = GetParentFrame(); frame; frame = frame->GetParentFrame())
    if (frame->PreTranslateMessage(message)) return TRUE;
  return PreTranslateInput(message);
}

// ---- The control with the focus is remembered while another window is active -------------------

BOOL CFormView::SaveFocusControl() {
  const HWND focus = ::GetFocus();
  // A focus outside this view leaves the control stored earlier in place.
  if (!focus || !::IsChild(m_hWnd, focus)) return FALSE;
  m_hWndFocus = focus;
  return TRUE;
}

void CFormView::OnActivateView(BOOL activate, CView* activated, CView* deactivated) {
  if (!activate) SaveFocusControl();
  CScrollView::OnActivateView(activate, activated, deactivated);
}

void CFormView::OnActivateFrame(UINT state, CFrameWnd*) {
  if (state == WA_INACTIVE) SaveFocusControl();
}

void CFormView::OnSetFocus(CWnd*) {
  // The stored control may be gone by now, and Windows can give its handle to another window, so
  // it has to be an enabled child of this view still.
  if (::IsWindow(m_hWndFocus) && ::IsChild(m_hWnd, m_hWndFocus) && ::IsWindowEnabled(m_hWndFocus)) {
    ::SetFocus(m_hWndFocus);
    return;
  }
  Default();
}
