#include "suite/skinframe/frames/custom_bars.h"

#include "suite/skinframe/frames/frame_theme.h"

IMPLEMENT_DYNCREATE(CCustomToolBar, CToolBar)
IMPLEMENT_DYNCREATE(CCustomReBar, CReBar)
IMPLEMENT_DYNCREATE(CCustomStatusBar, SECStatusBar)

namespace {

bool fillWithFace(const CWnd& bar, CDC* context) {
  CRect area;
  bar.GetClientRect(area);
  context->FillSolidRect(area, themeFaceColor());
  return true;
}

}  // namespace

// ---- Tool bar ----------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CCustomToolBar, CToolBar)
ON_WM_ERASEBKGND()
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, &CCustomToolBar::OnNotifyNmCustomDraw)
END_MESSAGE_MAP()

BOOL CCustomToolBar::OnEraseBkgnd(CDC* context) { return fillWithFace(*this, context); }

void CCustomToolBar::OnNotifyNmCustomDraw(NMHDR* header, LRESULT* result) {
  auto* const drawing = reinterpret_cast<NMTBCUSTOMDRAW*>(header);
  *result = CDRF_DODEFAULT;
  if (drawing->nmcd.dwDrawStage == CDDS_PREPAINT) {
    *result = CDRF_NOTIFYITEMDRAW;
  } else if (drawing->nmcd.dwDrawStage == CDDS_ITEMPREPAINT &&
             (drawing->nmcd.uItemState & CDIS_CHECKED)) {
    const COLORREF face = themeFaceColor();
    if (std::exchange(m_crFace, face) != face) {
      m_brFace.DeleteObject();
      m_brFace.CreateSolidBrush(face);
    }
    drawing->hbrMonoDither = m_brFace;
  }
}

// ---- Rebar -------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CCustomReBar, CReBar)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CCustomReBar::OnEraseBkgnd(CDC* context) { return fillWithFace(*this, context); }

// ---- Status bar --------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CCustomStatusBar, SECStatusBar)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

void CCustomStatusBar::SetPaneIcon(int pane, HICON icon) {
  if (pane >= 0 && pane < static_cast<int>(m_icons.size()))
    m_icons[static_cast<std::size_t>(pane)] = icon;
}
HICON CCustomStatusBar::GetPaneIcon(int pane) const {
  const bool known = pane >= 0 && pane < static_cast<int>(m_icons.size());
  return known ? m_icons[static_cast<std::size_t>(pane)] : HICON();
}

BOOL CCustomStatusBar::PreCreateWindow(CREATESTRUCT& description) {
  description.style &= ~static_cast<LONG>(SBARS_SIZEGRIP);
  SetBkColor(themeFaceColor());
  return SECStatusBar::PreCreateWindow(description);
}

BOOL CCustomStatusBar::OnEraseBkgnd(CDC* context) { return fillWithFace(*this, context); }

void CCustomStatusBar::DrawItem(LPDRAWITEMSTRUCT item) {
  constexpr int iconSize = 16, behindIcon = 18, textGap = 2;
  CDC& context = *CDC::FromHandle(item->hDC);
  const int pane = static_cast<int>(item->itemID);
  const COLORREF face = themeFaceColor();
  CRect area = item->rcItem;
  context.FillSolidRect(area, face);
  const COLORREF background = context.SetBkColor(face);
  if (const HICON icon = GetPaneIcon(pane)) {
    ::DrawIconEx(item->hDC, area.left, area.top, icon, iconSize, iconSize, 0, nullptr, DI_NORMAL);
    area.left += behindIcon;
  }
  area.left += textGap;
  const CString text = GetPaneText(pane);
  CRect needed = area;
  context.DrawText(text, needed, DT_CALCRECT | DT_NOPREFIX);
  area.top += std::max(0, (area.Height() - needed.Height()) / 2);
  context.DrawText(text, area, DT_NOPREFIX);
  context.SetBkColor(background);
}
