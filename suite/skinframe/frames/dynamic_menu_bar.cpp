#include "suite/skinframe/frames/dynamic_menu_bar.h"

#include "suite/skinframe/frames/caption_buttons.h"
#include "suite/skinframe/frames/frame_theme.h"

IMPLEMENT_DYNCREATE(CDynamicMDIMenuBar, SECMDIMenuBar)

BEGIN_MESSAGE_MAP(CDynamicMDIMenuBar, SECMDIMenuBar)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

int CDynamicMDIMenuBar::SetDynamicMenuInfo(UINT menuId, HMENU menu) {
  constexpr UINT firstCommand = 0x80000001;
  constexpr DWORD buttonStyle = 0x30000000, everyMenu = 1;
  SetButtonMap(nullptr);  // the old buttons' texts go
  m_map.clear();
  texts_.RemoveAll();
  m_menuBits.clear();
  const int items = ::GetMenuItemCount(menu);
  for (int i = 0; i < items; ++i) {
    char text[256] = "";
    if (!::GetMenuString(menu, static_cast<UINT>(i), text, sizeof text, MF_BYPOSITION)) break;
    texts_.Add(text);
  }
  const int count = static_cast<int>(texts_.GetSize());
  if (count == items) m_menuBits[menuId] = everyMenu;
  m_nCurrentItem = -1;
  if (count == 0) return 0;
  for (int i = 0; i < count; ++i)
    m_map.push_back({RUNTIME_CLASS(SECTBMenuBtn), firstCommand + static_cast<UINT>(i), buttonStyle,
                     menuId, static_cast<UINT>(i), texts_[i], everyMenu, 0});
  m_map.push_back({});
  return SetButtonMap(m_map.data());
}

void CDynamicMDIMenuBar::AddCaptionBtns() {
  ShowCaptionBtns(RUNTIME_CLASS(COwnerDrawnBtnCaption), RUNTIME_CLASS(CIconCapMenuBtn));
}

void CDynamicMDIMenuBar::CalcInsideRect(CRect& rect, BOOL) const {
  if (m_dwStyle & CBRS_BORDER_LEFT) rect.left += 2;
  if (m_dwStyle & CBRS_BORDER_RIGHT) rect.right -= 2;
  if (m_dwStyle & CBRS_BORDER_BOTTOM) rect.bottom -= 4;
}

BOOL CDynamicMDIMenuBar::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(area);
  context->FillSolidRect(area, themeFaceColor());
  return TRUE;
}
