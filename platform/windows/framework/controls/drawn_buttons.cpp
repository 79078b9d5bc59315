// The controls that draw themselves: buttons with pictures, lists with check boxes.
#include "platform/windows/framework/controls/controls.h"

// Paints two owner-drawn controls: a button made of up to four pictures, and a list box with a
// check box before each text. The list keeps its checks and enabled flags in marks_, by item
// position; WindowProc moves the entries when items come and go, and SetCheck and Enable bring the
// vector to the list's length before they index it. Clicks in the box column and the space key go
// through Toggle, which changes the check and tells the parent.
IMPLEMENT_DYNAMIC(CBitmapButton, CButton)
IMPLEMENT_DYNAMIC(CCheckListBox, CListBox)

// ---- CBitmapButton -----------------------------------------------------------------------------

BOOL CBitmapButton::LoadBitmaps(LPCSTR up, LPCSTR down, LPCSTR focus, LPCSTR disabled) {
  const struct {
    CBitmap& bitmap;
    LPCSTR name;
  } pictures[] = {
      {m_bitmap, up}, {m_bitmapSel, down}, {m_bitmapFocus, focus}, {m_bitmapDisabled, disabled}};
  BOOL all = TRUE;
  for (const auto& picture : pictures) {
    // Dropping the old picture first means that a null name leaves the slot empty, and DrawItem
    // then falls back to the up picture. That one has to exist for TRUE.
    picture.bitmap.DeleteObject();
    if (picture.name && !picture.bitmap.LoadBitmap(picture.name)) all = FALSE;
  }
  return all && m_bitmap.m_hObject;
}

BOOL CBitmapButton::LoadBitmaps(UINT up, UINT down, UINT focus, UINT disabled) {
  const auto name = [](UINT id) { return id ? MAKEINTRESOURCE(static_cast<int>(id)) : nullptr; };
  return LoadBitmaps(name(up), name(down), name(focus), name(disabled));
}

void CBitmapButton::SizeToContent() {
  BITMAP picture{};
  m_bitmap.GetBitmap(&picture);
  // Only the size is taken: SWP_NOMOVE makes the two -1 meaningless. Without an up picture the
  // zeroed record gives 0 by 0, so load it first.
  SetWindowPos(nullptr, -1, -1, picture.bmWidth, picture.bmHeight,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOREDRAW | SWP_NOACTIVATE);
}

void CBitmapButton::DrawItem(LPDRAWITEMSTRUCT item) {
  // The first state that applies and has a picture wins: pressed, then focused, then disabled.
  CBitmap* picture = &m_bitmap;
  if ((item->itemState & ODS_SELECTED) && m_bitmapSel.m_hObject)
    picture = &m_bitmapSel;
  else if ((item->itemState & ODS_FOCUS) && m_bitmapFocus.m_hObject)
    picture = &m_bitmapFocus;
  else if ((item->itemState & ODS_DISABLED) && m_bitmapDisabled.m_hObject)
    picture = &m_bitmapDisabled;
  CDC memory;
  memory.Attach(CreateCompatibleDC(item->hDC));
  const HGDIOBJ before = memory.SelectObject(picture->m_hObject);
  const CRect rect = item->rcItem;
  ::BitBlt(item->hDC, rect.left, rect.top, rect.Width(), rect.Height(), memory, 0, 0, SRCCOPY);
  memory.SelectObject(before);
}

// ---- CCheckListBox -----------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CCheckListBox, CListBox)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

namespace {
constexpr int boxSize = 13;
constexpr int boxMargin = 3;
}  // namespace

BOOL CCheckListBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
  // The items must be owner-drawn for DrawItem to be called, and LBS_HASSTRINGS keeps the texts in
  // the list, where DrawItem reads them with GetText.
  if (!(style & LBS_OWNERDRAWVARIABLE)) style |= LBS_OWNERDRAWFIXED;
  return CListBox::Create(style | LBS_HASSTRINGS, rect, parent, id);
}

// The marks follow the items wherever a message moves them.
LRESULT CCheckListBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  const LRESULT result = CListBox::WindowProc(message, wParam, lParam);
  // For an added item the result is the place the list chose, which in a sorted list need not be
  // the end. Errors are negative and would become huge here, so place is used only after the test
  // for that.
  const auto place = static_cast<std::size_t>(result);
  switch (message) {
    case LB_ADDSTRING:
    case LB_INSERTSTRING:
      if (result >= 0)
        marks_.insert(marks_.begin() + static_cast<std::ptrdiff_t>(std::min(place, marks_.size())),
                      Mark());
      break;
    case LB_DELETESTRING:
      if (result != LB_ERR && wParam < marks_.size())
        marks_.erase(marks_.begin() + static_cast<std::ptrdiff_t>(wParam));
      break;
    case LB_RESETCONTENT:
      marks_.clear();
      break;
    default:
      break;
  }
  return result;
}

void CCheckListBox::SetCheck(int index, int check) {
  if (index < 0 || index >= GetCount()) return;
  marks_.resize(static_cast<std::size_t>(GetCount()));
  marks_[static_cast<std::size_t>(index)].check = check;
  CRect rect;
  GetItemRect(index, rect);
  InvalidateRect(rect, FALSE);
}
int CCheckListBox::GetCheck(int index) const {
  const auto place = static_cast<std::size_t>(index);
  return place < marks_.size() ? marks_[place].check : 0;
}
void CCheckListBox::Enable(int index, BOOL enabled) {
  if (index < 0 || index >= GetCount()) return;
  marks_.resize(static_cast<std::size_t>(GetCount()));
  marks_[static_cast<std::size_t>(index)].enabled = enabled;
  Invalidate(FALSE);
}
BOOL CCheckListBox::IsEnabled(int index) const {
  const auto place = static_cast<std::size_t>(index);
  return place >= marks_.size() || marks_[place].enabled;
}

void CCheckListBox::Toggle(int index) {
  if (index < 0 || !IsEnabled(index)) return;
  // With BS_AUTO3STATE the checks run 0, 1, 2, 0; with BS_AUTOCHECKBOX 0, 1, 0. Another style
  // changes nothing here and leaves the new state to the parent, which is told in each case.
  const int states = checkStyle_ == BS_AUTO3STATE ? 3 : 2;
  if (checkStyle_ == BS_AUTOCHECKBOX || checkStyle_ == BS_AUTO3STATE)
    SetCheck(index, (GetCheck(index) + 1) % states);
  GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), CLBN_CHKCHANGE), m_hWnd.number());
}

void CCheckListBox::OnLButtonDown(UINT, CPoint point) {
  // The list handles the click first, so the parent finds the new selection when it hears of the
  // check.
  Default();
  BOOL outside = FALSE;
  const int index = static_cast<int>(ItemFromPoint(point, outside));
  // The box column is 13 + 2 * 3 = 19 pixels wide, so x from 0 to 18 toggles.
  if (!outside && point.x < boxSize + 2 * boxMargin) Toggle(index);
}
void CCheckListBox::OnLButtonDblClk(UINT flags, CPoint point) { OnLButtonDown(flags, point); }

void CCheckListBox::OnKeyDown(UINT key, UINT, UINT) {
  if (key == VK_SPACE) Toggle(GetCaretIndex());
  Default();
}

void CCheckListBox::MeasureItem(LPMEASUREITEMSTRUCT item) {
  CClientDC context(this);
  CFont* const before = context.SelectObject(GetFont());
  TEXTMETRIC metrics{};
  context.GetTextMetrics(&metrics);
  context.SelectObject(before);
  // Leaves room for the box: a font 11 pixels high gives 14, one of 16 gives 16.
  item->itemHeight = static_cast<UINT>(std::max<int>(metrics.tmHeight, boxSize + 1));
}

void CCheckListBox::DrawItem(LPDRAWITEMSTRUCT item) {
  if (item->itemID == static_cast<UINT>(-1)) {
    DrawFocusRect(item->hDC, &item->rcItem);
    return;
  }
  const int index = static_cast<int>(item->itemID);
  const bool selected = item->itemState & ODS_SELECTED;
  const bool usable = IsEnabled(index) && IsWindowEnabled();
  CRect text = item->rcItem;
  text.left += boxSize + 2 * boxMargin;
  CRect box(CPoint(item->rcItem.left + boxMargin, 0), CSize(boxSize, boxSize));
  // Centres the box on the row: from 0 to 16 the middle is 8, and 8 less 13 / 2 = 6 gives a top of
  // 2.
  box.MoveToXY(box.left, text.CenterPoint().y - boxSize / 2);
  const CRect margin(item->rcItem.left, text.top, text.left, text.bottom);
  FillRect(item->hDC, margin, GetSysColorBrush(COLOR_WINDOW));
  const int check = GetCheck(index);
  UINT look = check == 2 ? DFCS_BUTTON3STATE : DFCS_BUTTONCHECK;
  if (check) look |= DFCS_CHECKED;
  if (!usable) look |= DFCS_INACTIVE;
  DrawFrameControl(item->hDC, box, DFC_BUTTON, look);
  FillRect(item->hDC, text, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
  SetBkMode(item->hDC, TRANSPARENT);
  SetTextColor(item->hDC, GetSysColor(!usable    ? COLOR_GRAYTEXT
                                      : selected ? COLOR_HIGHLIGHTTEXT
                                                 : COLOR_WINDOWTEXT));
  CString label;
  GetText(index, label);
  CRect inside = text;
  inside.left += 2;
  DrawText(item->hDC, label, label.GetLength(), inside, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
  if (item->itemState & ODS_FOCUS) DrawFocusRect(item->hDC, text);
}
