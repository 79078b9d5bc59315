/*
 * Keeps a row of owner-drawn tabs and their pages in the area of a dialog's placeholder control.
 * Init comes first: it makes the window and divides the area into header and page. Clicks, keys
 * and callers change pages through Activate, where the old page may refuse and the new one is
 * created when first shown; m_nActive moves after both agree. Tab rectangles are stored
 * unscrolled, and UpdateScrolling works out the offset and the visible range from them whenever
 * tabs are added, removed or scrolled. Stored pages belong to the control, which deletes them.
 */
#include "suite/skinframe/dialogs/tab_control.h"

#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/dialogs/tab_page.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/theme_data.h"

IMPLEMENT_DYNAMIC(CETabCtrl, CEButton)

BEGIN_MESSAGE_MAP(CETabCtrl, CEButton)
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

namespace {

// Handed to the theme's image as the state to draw; `rest` is for the strip to the right of the
// last tab.
enum TabState { selected = 0, enabled = 1, rest = 2, disabled = 3 };

CECtrlImg* tabImage() { return CEButton::GetskinframeData()->GetImage(CECtrlImg::tab); }

// The sign of the step sets the direction: with 1001 and 1002 taken, a search from 1001 by 1 ends
// at 1003.
int unusedId(const CWnd& dialog, int first, int step) {
  while (dialog.GetDlgItem(first)) first += step;
  return first;
}

}  // namespace

CETabCtrl::CETabCtrl() = default;

CETabCtrl::~CETabCtrl() { CleanUp(); }

// ---- Making ------------------------------------------------------------------------------------

BOOL CETabCtrl::Init(CWnd* parent, UINT placeholderId, UINT mode) {
  m_pDialog = parent;
  m_nPlaceholderID = placeholderId;
  m_nMode = mode;
  m_nPages = 0;
  CWnd* const placeholder = parent->GetDlgItem(static_cast<int>(placeholderId));
  if (!placeholder) return FALSE;
  placeholder->GetWindowRect(&m_rcPlaceholder);
  parent->ScreenToClient(&m_rcPlaceholder);
  // Starts as the whole placeholder and loses the header's height below: one from 10 to 210 with
  // tabs of 24 pixels on top leaves 34 to 210 for the page.
  m_rcPage = m_rcPlaceholder;
  if (!(HasTabs() ? Create(parent, mode) : CreateWithoutTabs())) return FALSE;
  // Where the placeholder stands in the tab order.
  SetWindowPos(placeholder, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  if (!HasTabs()) return TRUE;
  ModifyStyle(0, WS_TABSTOP);
  // The header stays hidden until ShowHeader is called; the scroll buttons copy this state when
  // they are made.
  ShowWindow(SW_HIDE);
  GetWindowRect(&m_rcHeader);
  parent->ScreenToClient(&m_rcHeader);
  if (IsHeaderOnly())
    m_rcPage.SetRectEmpty();
  else if (mode == tabsAtBottom)
    m_rcPage.bottom = m_rcHeader.top;
  else
    m_rcPage.top = m_rcHeader.bottom;
  return TRUE;
}

BOOL CETabCtrl::Create(CWnd* parent, UINT side) {
  const CECtrlImg* const image = tabImage();
  const int height = image ? image->GetSize().cy : 0;
  CRect place = m_rcPlaceholder;
  if (side == tabsAtBottom)
    place.top = place.bottom - height;
  else
    place.bottom = place.top + height;
  return CButton::Create(
      "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_GROUP | WS_TABSTOP | BS_OWNERDRAW, place,
      parent, static_cast<UINT>(unusedId(*parent, -1, -1) - 1));
}

// Pages find their place in the tab order by this button, which nobody sees.
bool CETabCtrl::CreateWithoutTabs() {
  return CButton::Create("", WS_CHILD, CRect(0, 0, 0, 0), m_pDialog,
                         static_cast<UINT>(unusedId(*m_pDialog, 1001, 1)));
}

void CETabCtrl::CleanUp() {
  // A page that goes may move the focus here, and the tabs are painted.
  while (GetSize() > 0) {
    // Off the list before its window goes, so that painting in between doesn't ask a
    // half-destroyed page whether it is enabled. The object itself is deleted at the end of each
    // round.
    const std::unique_ptr<CETabPage> page(m_pages[0]);
    m_pages.RemoveAt(0);
    if (page->GetSafeHwnd()) page->DestroyWindow();  // while it still is what it is
  }
  m_labels.RemoveAll();
  m_tabs.RemoveAll();
  m_nActive = -1;
  m_nPages = m_nOffset = m_nFirstVisible = m_nFirstHidden = 0;
}

// ---- Pages -------------------------------------------------------------------------------------

CETabPage* CETabCtrl::GetPage(int index) const {
  return index >= 0 && index < GetSize() ? m_pages[index] : nullptr;
}

// Tab and page share one index, so both are added in step. With a header only, the page isn't
// stored and stays the caller's. Nothing is shown before a page is activated.
int CETabCtrl::AddPage(CETabPage* page, const char* title) {
  const int tab = HasTabs() ? AddTab(title) : -1;
  const int index = IsHeaderOnly() ? tab : static_cast<int>(m_pages.Add(page));
  ++m_nPages;
  return index;
}

int CETabCtrl::RemovePage(int index) {
  if (GetSize() == 1 || index < 0 || index >= m_nPages) return m_nPages;
  // Keeps the number on the same page when an earlier one goes: with 3 active, removing 1 makes it
  // 2. If the active page itself goes, the number passes to its predecessor, but showing that page
  // is left to a later activation.
  if (index < m_nActive || (index == m_nActive && m_nActive > 0)) --m_nActive;
  if (HasTabs()) RemoveTab(index);
  if (CETabPage* const page = GetPage(index)) {
    m_pages.RemoveAt(index);
    if (page->GetSafeHwnd()) page->DestroyWindow();
    delete page;
  }
  return --m_nPages;
}

LONG CETabCtrl::ActivatePage(int index) {
  switch (index) {
    case previousPage:
      // From the first page this gives -1, which Activate answers with ERROR_BAD_ARGUMENTS. Going
      // back passes FALSE, so the page is told not to validate.
      return Activate(m_nActive > 0 ? m_nActive - 1 : -1, FALSE);
    case nextPage:
      return Activate(m_nActive + 1, TRUE);
    case samePage:
      // Before the first activation m_nActive is negative, and this shows page 0.
      return Activate(std::max(m_nActive, 0), TRUE);
    default:
      return Activate(index, TRUE);
  }
}

// Gives 0 on success. On an error m_nActive still names the old page.
LONG CETabCtrl::Activate(int index, BOOL validate) {
  if (index < 0) return ERROR_BAD_ARGUMENTS;
  if (index >= m_nPages) return ERROR_NO_MORE_ITEMS;
  CETabPage* const before = GetPage(m_nActive);
  CETabPage* const page = GetPage(index);
  // Asked when the page really changes, and before the new one is created, so a refusal leaves
  // nothing to undo.
  if (before && before != page && !before->OnKillActive(validate)) return E_FAIL;
  if (page) {
    if (const LONG result = ShowPage(*page)) return result;
  }
  // Has to precede the assignment: ActivateTab compares with the old m_nActive and repaints that
  // tab as well as the new one.
  if (HasTabs()) ActivateTab(index);
  m_nActive = index;
  if (IsWizard() && page) page->SetWizardButtons(1);
  return 0;
}

LONG CETabCtrl::ShowPage(CETabPage& page) {
  CWnd* const before = GetPage(m_nActive);
  // Noted before anything is shown or hidden. A focus outside the old page, such as on the tabs,
  // is given back below; one inside it is invisible by then, so the new page takes the focus.
  const HWND focus = ::GetFocus();
  if (!page.IsPageEnabled()) return E_FAIL;
  if (!page.GetSafeHwnd()) {
    if (!page.Create(nullptr, m_rcPage, this)) return E_FAIL;
    // Placed behind the tabs, as the dialog's tab order follows the order of its windows.
    page.SetWindowPos(m_hWnd ? this : m_pDialog->GetDlgItem(static_cast<int>(m_nPlaceholderID)), 0,
                      0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  }
  if (!page.OnSetActive(nullptr)) return E_FAIL;
  if (IsWizard()) page.SetWizardButtons(0);
  page.ShowWindow(SW_SHOW);
  // Hidden after the new page is up, so that the area isn't bare in between.
  if (before && before != &page) before->ShowWindow(SW_HIDE);
  if (IsWindow(focus) && ::IsWindowVisible(focus) && ::IsWindowEnabled(focus))
    ::SetFocus(focus);
  else
    page.SetFocus();
  return 0;
}

BOOL CETabCtrl::DeactivatePage() {
  CETabPage* const page = GetPage(m_nActive);
  return page ? page->OnKillActive(TRUE) : TRUE;
}

// ---- Tabs --------------------------------------------------------------------------------------

bool CETabCtrl::IsTabEnabled(int index) const {
  // No page means a header without pages or a bad index; such a tab counts as enabled.
  CETabPage* const page = GetPage(index);
  return !page || page->IsPageEnabled();
}

// From stored to client coordinates: a tab from 120 to 180 with an offset of 100 appears from 20
// to 80.
CRect CETabCtrl::GetTabPlace(int index) const { return m_tabs[index] - CPoint(m_nOffset, 0); }

int CETabCtrl::AddTab(const CString& label) {
  CECtrlImg* const image = tabImage();
  const int count = static_cast<int>(m_tabs.GetSize());
  const int left = count ? m_tabs[count - 1].right : 0;
  const int width = image ? static_cast<int>(image->CalcWidth(label)) : 0;
  m_tabs.Add(CRect(left, 0, left + width, image ? image->GetSize().cy : 0));
  m_labels.Add(label);
  // Once the tabs outgrow the header the scroll buttons are made; if that fails, the next tab that
  // doesn't fit tries again.
  if (!m_pScrollLeft && left + width > m_rcHeader.Width()) MakeRoomForScrolling();
  UpdateScrolling();
  Invalidate();
  return count;
}

int CETabCtrl::RemoveTab(int index) {
  const int count = static_cast<int>(m_tabs.GetSize());
  if (count <= 1 || index < 0 || index >= count) return count;
  const int width = m_tabs[index].Width();
  m_tabs.RemoveAt(index);
  m_labels.RemoveAt(index);
  // The tabs behind close the gap, since each has to begin where the one before it ends. The array
  // is already one shorter, hence the bound.
  for (int i = index; i < count - 1; ++i) m_tabs[i].OffsetRect(-width, 0);
  UpdateScrolling();
  Invalidate();
  return count - 1;
}

void CETabCtrl::ActivateTab(int index) {
  if (index == m_nActive) return;
  InvalidateTab(m_nActive);
  InvalidateTab(index);
}

void CETabCtrl::EnableTab(int index, BOOL enable) {
  if (CETabPage* const page = GetPage(index)) page->EnablePage(enable);
  InvalidateTab(index);
}

void CETabCtrl::InvalidateTab(int index) {
  if (index < 0 || index >= m_tabs.GetSize()) return;
  const CRect place = GetTabPlace(index);
  InvalidateRect(&place, FALSE);
}

void CETabCtrl::ShowHeader(UINT command) {
  Invalidate();
  ShowWindow(static_cast<int>(command));
  for (const auto& button : {m_pScrollLeft.get(), m_pScrollRight.get()})
    if (button) button->ShowWindow(static_cast<int>(command));
}

int CETabCtrl::HitTest(CPoint& point) {
  // A disabled tab gives -1, just like a point beside the tabs.
  for (int i = 0; i < m_tabs.GetSize(); ++i)
    if (GetTabPlace(i).PtInRect(point)) return IsTabEnabled(i) ? i : -1;
  return -1;
}

void CETabCtrl::DrawItem(LPDRAWITEMSTRUCT item) {
  CECtrlImg* const image = tabImage();
  const CEDlgFrame* const frame = GetskinframeData()->GetDlgFrame();
  if (!image || !frame) return;
  FillRect(item->hDC, &item->rcItem, *frame->GetFaceBrush());
  CRect clip, visible;
  GetClipBox(item->hDC, &clip);
  int right = 0;
  for (int i = m_nFirstVisible; i < m_tabs.GetSize(); ++i) {
    CRect place = GetTabPlace(i);
    // Set for tabs outside the clip box too, because the strip painted last begins at the final
    // tab's edge.
    right = place.right;
    if (!visible.IntersectRect(&place, &clip)) continue;
    const bool isSelected = i == m_nActive;
    const int state = isSelected ? selected : IsTabEnabled(i) ? enabled : disabled;
    image->Draw(item->hDC, place, m_labels[i], frame->GetDialogFont(), state,
                isSelected && GetFocus() == this);
  }
  CRect remainder(right, item->rcItem.top, item->rcItem.right, item->rcItem.bottom);
  if (!remainder.IsRectEmpty())
    image->Draw(item->hDC, remainder, "", frame->GetDialogFont(), rest, FALSE);
}

// ---- Scrolling ---------------------------------------------------------------------------------

void CETabCtrl::MakeRoomForScrolling() {
  // Held in locals until both exist: if one fails, both are destroyed here and m_pScrollLeft stays
  // null, which the other methods take as no scrolling.
  auto left = std::make_unique<CTabScrollBtn>(), right = std::make_unique<CTabScrollBtn>();
  if (!left->Create(CTabScrollBtn::scrollLeft, this) ||
      !right->Create(CTabScrollBtn::scrollRight, this))
    return;
  // Narrowed after the buttons are made, because they place themselves at the ends of the full
  // header. A width of 300 with two buttons of 16 leaves 268 for tabs.
  m_rcHeader.DeflateRect(left->GetSize().cx, 0, right->GetSize().cx, 0);
  MoveWindow(&m_rcHeader);
  m_pScrollLeft = std::move(left);
  m_pScrollRight = std::move(right);
}

void CETabCtrl::UpdateScrolling() {
  const int count = static_cast<int>(m_tabs.GetSize());
  // Removed tabs may have left this number past the end. Then the offset and the first tab that
  // doesn't fit follow: with four tabs of 80, a width of 200 and tab 1 in front, the offset is 80,
  // tabs 1 and 2 end at 80 and 160, and tab 3 would end at 240, so m_nFirstHidden is 3.
  m_nFirstVisible = std::min(m_nFirstVisible, std::max(count - 1, 0));
  m_nOffset = count ? m_tabs[m_nFirstVisible].left : 0;
  m_nFirstHidden = m_nFirstVisible;
  while (m_nFirstHidden < count && GetTabPlace(m_nFirstHidden).right <= m_rcHeader.Width())
    ++m_nFirstHidden;
  if (!m_pScrollLeft) return;
  const HWND focus = ::GetFocus();
  m_pScrollLeft->EnableWindow(m_nFirstVisible > 0);
  m_pScrollRight->EnableWindow(m_nFirstHidden < count);
  // A button just disabled may hold the focus, where keys would be lost; the tabs take it over.
  if (focus && !::IsWindowEnabled(focus)) SetFocus();
}

void CETabCtrl::Scroll(UINT direction) {
  const bool toRight = direction == CTabScrollBtn::scrollRight;
  const CTabScrollBtn* const button = (toRight ? m_pScrollRight : m_pScrollLeft).get();
  // The button's state serves as the range check: UpdateScrolling disables the left one at the
  // first tab and the right one when the last tab fits.
  if (!button || !button->IsWindowEnabled()) return;
  m_nFirstVisible += toRight ? 1 : -1;
  UpdateScrolling();
  Invalidate(FALSE);
}

// ---- Mouse and keyboard ------------------------------------------------------------------------

void CETabCtrl::OnMouseMove(UINT, CPoint) {}

void CETabCtrl::OnLButtonDown(UINT, CPoint point) {
  const int tab = HitTest(point);
  if (tab < 0) return;
  // Taken before the page changes, so that ShowPage finds the focus on the tabs and gives it back
  // to them instead of to the page.
  SetFocus();
  if (tab != m_nActive) ActivatePage(tab);
  // A tab that was clicked while partly cut off moves one place into view.
  if (GetTabPlace(tab).right > m_rcHeader.Width()) Scroll(CTabScrollBtn::scrollRight);
  SetFocus();
}

// To the next page in this direction that can be shown.
void CETabCtrl::Step(int direction) {
  int next = m_nActive + direction;
  while (next >= 0 && next < m_nPages && !IsTabEnabled(next)) next += direction;
  // With no page left in this direction, `next` is -1 or m_nPages; Activate rejects both and the
  // page stays. Moving left skips validation, as previousPage does.
  Activate(next, direction > 0);
  if (m_nActive < m_nFirstVisible) Scroll(CTabScrollBtn::scrollLeft);
  if (m_nActive >= m_nFirstHidden) Scroll(CTabScrollBtn::scrollRight);
  SetFocus();
}

bool CETabCtrl::TurnPage(const MSG& message) {
  if (message.message != WM_KEYDOWN || message.wParam != VK_TAB || GetKeyState(VK_CONTROL) >= 0 ||
      !HasTabs() || m_nPages < 2)
    return false;
  // Going back is a step of m_nPages - 1, which keeps the remainder from turning negative: with 4
  // pages, (0 + 3) % 4 leads from page 0 to page 3.
  const int step = GetKeyState(VK_SHIFT) < 0 ? m_nPages - 1 : 1;
  int next = (m_nActive + step) % m_nPages;
  while (next != m_nActive && !IsTabEnabled(next)) next = (next + step) % m_nPages;
  Activate(next, TRUE);
  while (m_nActive < m_nFirstVisible) Scroll(CTabScrollBtn::scrollLeft);
  // The second condition ends the loop for a tab wider than the header, which counts as hidden
  // even when it stands first.
  while (m_nActive >= m_nFirstHidden && m_nActive > m_nFirstVisible)
    Scroll(CTabScrollBtn::scrollRight);
  return true;
}

BOOL CETabCtrl::PreTranslateMessage(MSG* message) {
  if (message->message == WM_KEYDOWN) {
    switch (message->wParam) {
      case VK_LEFT:
        Step(-1);
        return TRUE;
      case VK_RIGHT:
        Step(1);
        return TRUE;
      case VK_RETURN:
        // Enter on the tabs acts as the dialog's OK. It is posted, so the dialog handles it after
        // this message is done with.
        m_pDialog->PostMessage(WM_COMMAND, IDOK, m_hWnd.number());
        return TRUE;
    }
  }
  return CEButton::PreTranslateMessage(message);
}

// ---- The scroll buttons ------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTabScrollBtn, CEButton)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CTabScrollBtn::Create(int direction, CETabCtrl* tabs) {
  m_pTabs = tabs;
  m_nDirection = direction;
  m_nKind = pushButton;
  m_nImage = direction == scrollLeft ? CECtrlImg::tabScrollLeft : CECtrlImg::tabScrollRight;
  CECtrlImg* const image = GetskinframeData()->GetImage(static_cast<UINT>(m_nImage));
  if (!image) return FALSE;
  image->SetFlags(CECtrlImg::singleRow | CECtrlImg::unstretched);
  const CRect& header = tabs->GetHeaderRect();
  const CSize size = image->GetSize();
  const int x = direction == scrollLeft ? header.left : header.right - size.cx;
  // The button is a sibling of the tabs, not their child, since it stands beside the narrowed
  // header; its place is therefore in the dialog's coordinates.
  CWnd* const dialog = tabs->GetParent();
  const DWORD shown = tabs->GetStyle() & WS_VISIBLE;
  return CButton::Create("", WS_CHILD | WS_TABSTOP | BS_OWNERDRAW | shown,
                         CRect({x, header.bottom - size.cy}, size), dialog,
                         static_cast<UINT>(unusedId(*dialog, 1002, 1)));
}

CSize CTabScrollBtn::GetSize() const {
  CRect area;
  GetClientRect(&area);
  return area.Size();
}

void CTabScrollBtn::OnLButtonDown(UINT keys, CPoint point) {
  m_pTabs->Scroll(static_cast<UINT>(m_nDirection));
  CEButton::OnLButtonDown(keys, point);
}

BOOL CTabScrollBtn::PreTranslateMessage(MSG* message) {
  // Space and Enter scroll while this button has the focus; handled here, Enter doesn't reach the
  // dialog's default button.
  if (message->message != WM_KEYDOWN ||
      (message->wParam != VK_SPACE && message->wParam != VK_RETURN))
    return CEButton::PreTranslateMessage(message);
  m_pTabs->Scroll(static_cast<UINT>(m_nDirection));
  return TRUE;
}
