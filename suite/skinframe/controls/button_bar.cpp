#include "suite/skinframe/controls/button_bar.h"

namespace {

constexpr int gap = 4;

}  // namespace

void CEButtonBar::Init(CWnd* parent, UINT placeholderId, UINT style) {
  m_pParent = parent;
  m_nPlaceholderID = placeholderId;
  m_nStyle = style;
  if (CWnd* const placeholder = parent->GetDlgItem(static_cast<int>(placeholderId))) {
    placeholder->GetWindowRect(&m_rcArea);
    parent->ScreenToClient(&m_rcArea);
    SubclassDlgItem(placeholderId, parent);
  }
}

LONG CEButtonBar::AddButton(UINT buttonId, BOOL arrange) {
  if (!m_pParent->GetDlgItem(static_cast<int>(buttonId))) return E_FAIL;
  m_buttons.Add(buttonId);
  return arrange ? ArrangeButtons() : S_OK;
}

LONG CEButtonBar::RemoveButton(UINT buttonId, BOOL arrange) {
  for (int i = 0; i < m_buttons.GetSize(); ++i) {
    if (m_buttons[i] != buttonId) continue;
    m_buttons.RemoveAt(i);
    return arrange ? ArrangeButtons() : S_OK;
  }
  return E_FAIL;
}

// A row that is aligned to its end begins there, with the last button.
LONG CEButtonBar::ArrangeButtons() {
  if (m_buttons.IsEmpty()) return S_OK;
  const bool fromEnd = IsHorizontal() ? IsRightAlign() : IsBottomAlign();
  CPoint corner(fromEnd && IsHorizontal() ? m_rcArea.right : m_rcArea.left,
                fromEnd ? m_rcArea.bottom : m_rcArea.top);
  const int baseLine = GetBaseLine();
  const int count = static_cast<int>(m_buttons.GetSize());
  for (int i = 0; i < count; ++i) {
    const DWORD id = m_buttons[fromEnd ? count - 1 - i : i];
    CWnd* const button = m_pParent->GetDlgItem(static_cast<int>(id));
    if (!button || !(button->GetStyle() & WS_VISIBLE)) continue;
    CRect place;
    button->GetWindowRect(&place);
    const CSize size = place.Size();
    if (IsHorizontal()) {
      place = {{fromEnd ? corner.x - size.cx : corner.x, baseLine - size.cy}, size};
      corner.x = fromEnd ? place.left - gap : place.right + gap;
    } else {
      place = {{corner.x, fromEnd ? corner.y - size.cy : corner.y}, size};
      corner.y = fromEnd ? place.top - gap : place.bottom + gap;
    }
    if (!IsScrollable() && !HasRoomFor(place, fromEnd)) return E_FAIL;
    button->MoveWindow(&place);
  }
  return S_OK;
}

// On which the buttons of a horizontal bar stand.
int CEButtonBar::GetBaseLine() const {
  if (IsBottomAlign()) return m_rcArea.bottom;
  CRect first{0, 0, 0, 0};
  if (const CWnd* const button = m_pParent->GetDlgItem(static_cast<int>(m_buttons[0])))
    button->GetWindowRect(&first);
  return m_rcArea.top + first.Height();
}

bool CEButtonBar::HasRoomFor(const CRect& place, bool fromEnd) const {
  if (IsHorizontal()) return fromEnd ? place.left >= m_rcArea.left : place.right <= m_rcArea.right;
  return fromEnd ? place.top >= m_rcArea.top : place.bottom <= m_rcArea.bottom;
}
