// Bars around other windows: a rebar with bands, and a bar made from a dialog
// template.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/manager/dialogs/dialog_class.h"

// Fits two kinds of window into the control bar layout: the system's rebar with child windows in
// its bands, and a modeless dialog made from a template. InsertBar measures a child, adds a band
// for it and asks the dock site for a new layout, and a later change of the rebar's height asks
// for one again. The rebar reads its height from the live control, while the dialog bar answers
// from m_sizeDefault, which is set once at creation.
IMPLEMENT_DYNAMIC(CReBar, CControlBar)
IMPLEMENT_DYNAMIC(CDialogBar, CControlBar)

BEGIN_MESSAGE_MAP(CReBar, CControlBar)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(RB_SHOWBAND, &CReBar::OnShowBand)
ON_NOTIFY_REFLECT(RBN_HEIGHTCHANGE, &CReBar::OnHeightChange)
END_MESSAGE_MAP()

CReBar::CReBar() { SetBorders(); }

BOOL CReBar::Create(CWnd* parent, DWORD controlStyle, DWORD style, UINT id) {
  m_dwStyle = style & CBRS_ALL;
  // The CCS flags keep the control from placing and sizing itself, which would work against the
  // frame's layout.
  style = (style & ~CBRS_ALL) | WS_CHILD | CCS_NODIVIDER | CCS_NOPARENTALIGN | CCS_NOMOVEY |
          CCS_NORESIZE | controlStyle;
  return CWnd::Create(REBARCLASSNAME, nullptr, style, CRect(0, 0, 0, 0), parent, id);
}

CReBarCtrl& CReBar::GetReBarCtrl() const {
  // Refreshed at each call, so the wrapper follows the bar's window from before its creation on.
  control_.m_hWnd = m_hWnd;
  return control_;
}

BOOL CReBar::InsertBar(CWnd* bar, REBARBANDINFO& band, LPCSTR text, DWORD style) {
  // The band holds a bare pointer to the text, so this copy has to live until RB_INSERTBAND has
  // returned.
  CString caption(text);
  band.cbSize = sizeof band;
  band.fMask |= RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_STYLE | RBBIM_ID | RBBIM_SIZE;
  band.fStyle = style;
  if (text) {
    band.fMask |= RBBIM_TEXT;
    band.lpText = caption.GetBuffer();
  }
  CSize size;
  if (auto* const controlBar = dynamic_cast<CControlBar*>(bar)) {
    // The band draws the borders now; commands still go to the frame.
    constexpr DWORD free = CBRS_BORDER_ANY | CBRS_GRIPPER | CBRS_ALIGN_ANY;
    // The border bits go before the bar is measured, since its layout size includes its borders
    // and the band would come out too large.
    controlBar->SetBarStyle((controlBar->GetBarStyle() & ~free) | CBRS_ALIGN_TOP);
    size = controlBar->CalcFixedLayout(FALSE, TRUE);
  } else {
    CRect rect;
    bar->GetWindowRect(rect);
    size = rect.Size();
  }
  bar->SetOwner(GetParentFrame());
  band.wID = LOWORD(static_cast<DWORD>(bar->GetDlgCtrlID()));
  band.hwndChild = bar->m_hWnd;
  // The child may be squeezed to no width at all, but the band never gets lower than the child's
  // height.
  band.cxMinChild = 0;
  band.cyMinChild = static_cast<UINT>(size.cy);
  band.cx = static_cast<UINT>(size.cx);
  if (!SendMessage(RB_INSERTBAND, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&band)))
    return FALSE;
  // The gripper and the caption take their part of the band.
  const auto index = static_cast<WPARAM>(SendMessage(RB_GETBANDCOUNT) - 1);
  RECT borders{};
  SendMessage(RB_GETBANDBORDERS, index, reinterpret_cast<LPARAM>(&borders));
  // The mask is narrowed so that this second message changes nothing but the width. A child 200
  // wide with band borders of 12 and 4 gets a band of 216.
  band.fMask = RBBIM_SIZE;
  band.cx = static_cast<UINT>(size.cx + borders.left + borders.right);
  SendMessage(RB_SETBANDINFO, index, reinterpret_cast<LPARAM>(&band));
  if (m_pDockSite) m_pDockSite->RecalcLayout();
  return TRUE;
}

BOOL CReBar::AddBar(CWnd* bar, LPCSTR text, CBitmap* background, DWORD style) {
  REBARBANDINFO band{};
  if (background) {
    band.fMask = RBBIM_BACKGROUND;
    band.hbmBack = *background;
  }
  return InsertBar(bar, band, text, style);
}

BOOL CReBar::AddBar(CWnd* bar, COLORREF textColor, COLORREF background, LPCSTR text, DWORD style) {
  REBARBANDINFO band{};
  band.fMask = RBBIM_COLORS;
  band.clrFore = textColor;
  band.clrBack = background;
  return InsertBar(bar, band, text, style);
}

CSize CReBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  const int extent = static_cast<int>(SendMessage(RB_GETBARHEIGHT));
  // An empty rectangle shrunk by the borders gives the insets, with right and bottom negative.
  // With a top of 2 and a bottom of -2, a control 26 high needs 26 + 2 + 2 = 30.
  CRect edges(0, 0, 0, 0);
  CalcInsideRect(edges, horizontal);
  CRect now;
  GetWindowRect(now);
  const int length = stretch ? 32767 : horizontal ? now.Width() : now.Height();
  return horizontal ? CSize(length, extent + edges.top - edges.bottom)
                    : CSize(extent + edges.left - edges.right, length);
}

CSize CReBar::CalcDynamicLayout(int, DWORD mode) {
  // How high it is depends on its width: the bands may need more rows.
  if (mode & LM_HORZDOCK) {
    CRect area;
    if (CWnd* const parent = GetParent()) parent->GetClientRect(area);
    CRect now;
    GetWindowRect(now);
    // The window gets its new width before CalcFixedLayout asks for the height, so the bands have
    // already wrapped for that width. A parent without any width is passed over.
    if (now.Width() != area.Width() && area.Width() > 0)
      SetWindowPos(nullptr, 0, 0, area.Width(), now.Height(),
                   SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
  return CalcFixedLayout((mode & LM_STRETCH) != 0, (mode & LM_HORZ) != 0);
}

void CReBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
  UpdateDialogControls(target, disableIfNoHandler);
}

INT_PTR CReBar::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  const HWND child = ::ChildWindowFromPointEx(m_hWnd, point, CWP_SKIPINVISIBLE);
  // The control returns its own handle where no child lies under the point, so that case goes to
  // the base class. A child that is found gets the point in its own coordinates.
  CWnd* const bar = child && child != m_hWnd ? FromHandlePermanent(child) : nullptr;
  if (!bar) return CWnd::OnToolHitTest(point, info);
  MapWindowPoints(bar, &point, 1);
  return bar->OnToolHitTest(point, info);
}

LRESULT CReBar::OnShowBand(WPARAM, LPARAM) {
  // The control has to change the band first, so that the layout asked for next sees the new
  // state.
  const LRESULT result = Default();
  if (m_pDockSite) m_pDockSite->DelayRecalcLayout();
  return result;
}

void CReBar::OnHeightChange(NMHDR*, LRESULT* result) {
  *result = 0;
  if (m_pDockSite) m_pDockSite->RecalcLayout();
}

// ---- A bar from a template ----------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CDialogBar, CControlBar)
ON_WM_PAINT()
END_MESSAGE_MAP()

CDialogBar::CDialogBar() { SetBorders(); }
CDialogBar::~CDialogBar() = default;

BOOL CDialogBar::Create(CWnd* parent, LPCSTR templateName, UINT style, UINT id) {
  m_dwStyle = style & CBRS_ALL;
  const HINSTANCE module = AfxFindResourceHandle(templateName, RT_DIALOG);
  const auto found = platform::loadDialogTemplate(module, templateName);
  if (!found) return FALSE;
  platform::DialogTemplate form = *found;
  // A child can't keep the popup and caption styles of a dialog. WS_VISIBLE is taken out as well,
  // so the window shows only after it has its id and its size is known.
  form.style = (form.style & ~(WS_POPUP | WS_CAPTION | WS_VISIBLE | WS_SYSMENU)) | WS_CHILD |
               WS_CLIPSIBLINGS;
  AfxHookWindowCreate(this);
  const HWND window = ::CreateDialogIndirectParam(
      module, &form, parent ? parent->m_hWnd : HWND(),
      [](HWND, UINT, WPARAM, LPARAM) -> INT_PTR { return 0; }, 0);
  // The hook ties the new window to this object and must be taken off whether or not creation
  // worked. If it was never used, no window exists to send the last message, so PostNcDestroy is
  // called by hand.
  if (!AfxUnhookWindowCreate()) PostNcDestroy();
  if (!window) return FALSE;
  SetDlgCtrlID(static_cast<int>(id));
  CRect rect;
  GetWindowRect(rect);
  // The dialog manager has turned the template's units into pixels by now, so the layout can use
  // this size as it is.
  m_sizeDefault = rect.Size();
  if (style & WS_VISIBLE)
    SetWindowPos(nullptr, 0, 0, 0, 0,
                 SWP_SHOWWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  if (m_pDockSite) m_pDockSite->RecalcLayout();
  return TRUE;
}

CSize CDialogBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  if (!stretch) return m_sizeDefault;
  return horizontal ? CSize(32767, m_sizeDefault.cy) : CSize(m_sizeDefault.cx, 32767);
}

void CDialogBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
  UpdateDialogControls(target, disableIfNoHandler);
}

void CDialogBar::OnPaint() {
  CPaintDC context(this);
  CRect rect;
  GetClientRect(rect);
  DrawBorders(&context, rect);
}
