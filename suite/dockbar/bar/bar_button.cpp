#include "suite/dockbar/bar/bar_button.h"

#include "platform/windows/painting/shaded_box.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/bar/link_drop.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr DWORD doubleClickGuard = 1000;  // a second click starts no second program

}  // namespace

BEGIN_MESSAGE_MAP(CABarButton, CButton)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

bool CABarButton::Create(CWndBtnHolder& holder, int position) {
  m_pHolder = &holder;
  return CButton::Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, holder.GetButtonRect(-1),
                         &holder, static_cast<UINT>(IDC_FIRST_BUTTON + position));
}

int CABarButton::GetPosition() const { return GetDlgCtrlID() - IDC_FIRST_BUTTON; }

void CABarButton::SetOpenMark(int mark) {
  if (std::exchange(m_nOpenMark, mark) != mark) Invalidate();
}

bool CABarButton::IsInside(CPoint point) const {
  CRect client;
  GetClientRect(&client);
  return client.PtInRect(point) != FALSE;
}

// --- Picture ---

void CABarButton::DrawItem(LPDRAWITEMSTRUCT item) {
  const CABarLink* const link = GetLink();
  CDC* const dc = CDC::FromHandle(item->hDC);
  const CRect place = item->rcItem;
  dc->FillSolidRect(place, GetSysColor(COLOR_BTNFACE));
  if (!link) return;
  DrawGround(*dc, place);
  const BOOL large = m_pHolder->GetBar().GetStatus().m_bLargeButtons;
  const int size = GetSystemMetrics(large ? SM_CXICON : SM_CXSMICON);
  DrawIconEx(item->hDC, (place.Width() - size) / 2, (place.Height() - size) / 2,
             link->GetIcon(large), size, size, 0, nullptr, DI_NORMAL);
  if (link->IsFolder()) {  // there is more below
    const int right = place.right - 4, bottom = place.bottom - 4;
    for (int i = 0; i < 3; ++i)
      dc->FillSolidRect(right - 5 + i, bottom - 3 + i, 5 - 2 * i, 1, GetSysColor(COLOR_BTNTEXT));
  }
}

void CABarButton::DrawGround(CDC& dc, CRect place) const {
  const bool down = m_bPressed || m_nOpenMark == openDark;
  if (!down && GetCapture() != this && m_nOpenMark != open) return;
  place.DeflateRect(1, 1);
  platform::painting::drawShadedBox(dc, place, platform::painting::barButtonFace(down));
}

// --- Mouse ---

// The button holds the mouse as long as it hovers above.
void CABarButton::OnMouseMove(UINT, CPoint point) {
  if (GetCapture() != this) {
    SetCapture();
    Invalidate();
  } else if (!IsInside(point)) {
    if (m_bPressed) {
      SetCursor(m_pHolder->GetBar().GetDragCursor());
    } else {
      ReleaseCapture();
    }
  }
}

void CABarButton::OnCaptureChanged(CWnd* window) {
  m_bPressed = FALSE;
  Invalidate();
  CButton::OnCaptureChanged(window);
}

void CABarButton::OnLButtonDown(UINT, CPoint) {
  if (GetCapture() != this) SetCapture();
  m_bPressed = TRUE;
  Invalidate();
}

void CABarButton::OnLButtonDblClk(UINT, CPoint) {
  m_bPressed = FALSE;
  Invalidate();
  if (GetCapture() == this) ReleaseCapture();
}

void CABarButton::OnLButtonUp(UINT, CPoint point) {
  SetCursor(LoadCursor(nullptr, IDC_ARROW));
  const BOOL wasPressed = std::exchange(m_bPressed, FALSE);
  Invalidate();
  const bool inside = IsInside(point);
  if (GetCapture() == this) ReleaseCapture();
  const DWORD now = GetTickCount();
  if (!wasPressed || (m_bWasReleased && now - m_dwLastRelease < doubleClickGuard)) return;
  m_bWasReleased = TRUE;
  m_dwLastRelease = now;
  if (inside) {
    m_pHolder->SendMessage(WM_COMMAND, MAKEWPARAM(static_cast<WORD>(GetDlgCtrlID()), BN_CLICKED),
                           static_cast<LPARAM>(m_hWnd.number()));
    return;
  }
  ClientToScreen(&point);
  dropLink(*m_pHolder, GetPosition(), point);
}

void CABarButton::OnRButtonDown(UINT, CPoint point) {
  const CABarLink* const link = GetLink();
  CMenu menu;
  if (!link || !menu.LoadMenu(link->IsFolder() ? IDM_FOLDER : IDM_LINK)) return;
  if (GetCapture() == this) ReleaseCapture();
  ClientToScreen(&point);
  const HWND window = m_hWnd;  // the choice may remove this button
  const auto command = static_cast<UINT>(menu.GetSubMenu(0)->TrackPopupMenu(
      TPM_LEFTALIGN | TPM_LEFTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY, point.x, point.y, this));
  if (::IsWindow(window) && command != 0) ChooseFromMenu(command);
  if (::IsWindow(window)) ::InvalidateRect(window, nullptr, TRUE);
}

void CABarButton::ChooseFromMenu(UINT command) {
  CABarWndRoot& bar = m_pHolder->GetBar();
  CABarLink* const link = GetLink();
  if (!link) return;
  if (command == ID_LINK_OPEN) {
    m_pHolder->OpenLink(GetPosition());
  } else if (command == ID_LINK_PROPERTIES) {
    bar.ShowProperties(*link, *m_pHolder->GetFolder());
  } else if (command == ID_NEW_BUTTON && link->IsFolder()) {
    bar.AddNewButton(static_cast<CABarLinkFolder&>(*link));
  } else {
    m_pHolder->SendMessage(WM_COMMAND, command, GetPosition());
  }
}
