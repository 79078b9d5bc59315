/*
 * Shows a colour dialog built in memory instead of the system's own: a grid of owner-drawn fields
 * and three number boxes. The member chosen_ is the one current colour. A click sets it and
 * rewrites the numbers, typing sets it from the numbers, and both then have the dialog repainted
 * so that the frame follows. The caller's record m_cc supplies the start colour and the custom
 * colours and receives the result on OK.
 */
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"

using platform::controlAt;

IMPLEMENT_DYNAMIC(CColorDialog, CCommonDialog)

namespace {

// The ids run without a gap, so a field's index is its id minus 0x500: basic 0x500 to 0x52F,
// custom 0x530 to 0x53F.
constexpr UINT firstBasic = 0x500;  // 48 fields, then 16 of the program's own
constexpr UINT basicCount = 48;
constexpr UINT firstCustom = firstBasic + basicCount;
constexpr UINT customCount = 16;

// Indexed by field, eight to a row from the top left. A COLORREF holds red in its low byte, so the
// literals read blue, green, red.
constexpr COLORREF basicColors[basicCount] = {
    0x8080FF, 0x80FFFF, 0x80FF80, 0x80FF00, 0xFFFF80, 0xFF8000, 0xC080FF, 0xFF80FF,
    0x0000FF, 0x00FFFF, 0x00FF80, 0x40FF00, 0xFFFF00, 0xC08000, 0xC08080, 0xFF00FF,
    0x404080, 0x4080FF, 0x00FF00, 0x808000, 0x804000, 0xFF8080, 0x400080, 0x8000FF,
    0x000080, 0x0080FF, 0x008000, 0x408000, 0xFF0000, 0xA00000, 0x800080, 0xFF0080,
    0x000040, 0x004080, 0x004000, 0x404000, 0x800000, 0x400000, 0x400040, 0x800040,
    0x000000, 0x008080, 0x408080, 0x808080, 0x808040, 0xC0C0C0, 0x404040, 0xFFFFFF,
};

platform::DialogTemplate layout() {
  std::vector<platform::DialogItem> items{
      controlAt({7, 5, 147, 14}, "Static", -1, "&Basic colors:", SS_LEFT),
      controlAt({7, 111, 147, 120}, "Static", -1, "&Custom colors:", SS_LEFT),
  };
  for (UINT i = 0; i < basicCount + customCount; ++i) {
    const int column = static_cast<int>(i % 8), row = static_cast<int>(i / 8);
    // The extra 16 leaves room for the second heading: field 47 lies in row 5 at 91, field 48 in
    // row 6 at 16 + 90 + 16 = 122.
    const int top = 16 + row * 15 + (i >= basicCount ? 16 : 0);
    items.push_back(controlAt({7 + column * 18, top, 21 + column * 18, top + 12}, "Button",
                              static_cast<int>(firstBasic + i), "",
                              BS_OWNERDRAW | (i % 8 ? 0 : WS_TABSTOP) | (i ? 0 : WS_GROUP)));
  }
  const struct {
    const char* label;
    int id, left;
  } numbers[] = {{"&Red:", edt1, 7}, {"&Green:", edt2, 54}, {"Bl&ue:", edt3, 102}};
  for (const auto& number : numbers) {
    // A label must come right before its box: its shortcut key moves the focus to the next control
    // that can take it.
    items.push_back(controlAt({number.left, 159, number.left + 24, 168}, "Static", -1, number.label,
                              SS_LEFT | WS_GROUP));
    items.push_back(controlAt({number.left + 25, 157, number.left + 45, 169}, "Edit", number.id, "",
                              ES_NUMBER | WS_BORDER | WS_TABSTOP));
  }
  items.push_back(controlAt({43, 176, 93, 190}, "Button", IDOK, "OK",
                            BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP));
  items.push_back(
      controlAt({97, 176, 147, 190}, "Button", IDCANCEL, "Cancel", BS_PUSHBUTTON | WS_TABSTOP));
  return platform::dialogOf({154, 197}, "Color", std::move(items));
}

}  // namespace

BEGIN_MESSAGE_MAP(CColorDialog, CCommonDialog)
ON_WM_DRAWITEM()
ON_CONTROL_RANGE(BN_CLICKED, firstBasic, firstBasic + basicCount + customCount - 1,
                 &CColorDialog::OnColorPressed)
ON_EN_CHANGE(edt1, &CColorDialog::OnNumberTyped)
ON_EN_CHANGE(edt2, &CColorDialog::OnNumberTyped)
ON_EN_CHANGE(edt3, &CColorDialog::OnNumberTyped)
END_MESSAGE_MAP()

COLORREF* CColorDialog::GetSavedCustomColors() {
  static COLORREF colors[customCount];
  // The initializer runs once, on the first call. Without it the static array would start as
  // zeros, which is black.
  [[maybe_unused]] static const bool white = [] {
    std::ranges::fill(colors, RGB(255, 255, 255));
    return true;
  }();
  return colors;
}

CColorDialog::CColorDialog(COLORREF initial, DWORD flags, CWnd* parent) : CCommonDialog(parent) {
  m_cc.rgbResult = initial;
  // CC_RGBINIT is always added, so the colour given here is the one shown first.
  m_cc.Flags = flags | CC_RGBINIT;
  m_cc.lpCustColors = GetSavedCustomColors();
}

INT_PTR CColorDialog::DoModal() {
  // An owner set in the record counts only if the constructor got no parent.
  if (m_cc.hwndOwner && !m_pParentWnd) m_pParentWnd = FromHandle(m_cc.hwndOwner);
  // Kept in a member because the dialog works from its address until DoModal ends.
  layout_ = layout();
  InitModalIndirect(&layout_);
  // Anything but IDOK, a failure to open included, is reported as IDCANCEL.
  return CDialog::DoModal() == IDOK ? IDOK : IDCANCEL;
}

// Expects an id from 0x500 to 0x53F; nothing is checked. 0x52F takes the last basic colour and
// 0x530 the first custom one, which is white if the caller removed the array.
COLORREF CColorDialog::colorOf(UINT id) const {
  if (id < firstCustom) return basicColors[id - firstBasic];
  return m_cc.lpCustColors ? m_cc.lpCustColors[id - firstCustom] : RGB(255, 255, 255);
}

BOOL CColorDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  // Three digits still allow 999; OnNumberTyped caps the value.
  for (const int id : {edt1, edt2, edt3}) SendDlgItemMessage(id, EM_LIMITTEXT, 3);
  SetCurrentColor(m_cc.Flags & CC_RGBINIT ? m_cc.rgbResult : 0);
  return TRUE;
}

void CColorDialog::SetCurrentColor(COLORREF color) {
  chosen_ = color;
  // Before the window exists the colour is just stored.
  if (m_hWnd) ShowNumbers();
}

void CColorDialog::ShowNumbers() {
  // SetDlgItemInt raises EN_CHANGE at once. Without this flag, writing the red box would make
  // OnNumberTyped rebuild chosen_ from the new red and the old green and blue, and those old
  // values would then be written back.
  showing_ = true;
  SetDlgItemInt(edt1, GetRValue(chosen_), FALSE);
  SetDlgItemInt(edt2, GetGValue(chosen_), FALSE);
  SetDlgItemInt(edt3, GetBValue(chosen_), FALSE);
  showing_ = false;
  Invalidate(FALSE);
}

void CColorDialog::OnColorPressed(UINT id) { SetCurrentColor(colorOf(id)); }

void CColorDialog::OnNumberTyped() {
  if (showing_) return;
  // An empty box counts as 0, and 300 becomes 255.
  const auto part = [this](int id) { return static_cast<int>(std::min(GetDlgItemInt(id), 255u)); };
  chosen_ = RGB(part(edt1), part(edt2), part(edt3));
  Invalidate(FALSE);
}

void CColorDialog::OnDrawItem(int id, LPDRAWITEMSTRUCT item) {
  const COLORREF color = colorOf(static_cast<UINT>(id));
  CRect rect = item->rcItem;
  FillRect(item->hDC, rect, GetSysColorBrush(COLOR_3DFACE));
  // Compares colours, not ids, so several fields are framed when they share the chosen colour.
  if (color == chosen_) FrameRect(item->hDC, rect, HBRUSH(GetStockObject(BLACK_BRUSH)));
  rect.DeflateRect(2, 2);
  // BF_ADJUST shrinks the rectangle, so the colour below fills just the inside of the edge.
  DrawEdge(item->hDC, rect, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
  CBrush brush(color);
  FillRect(item->hDC, rect, brush);
  // Uses the full field again, since rect has shrunk by now.
  if (item->itemState & ODS_FOCUS) DrawFocusRect(item->hDC, &item->rcItem);
}

void CColorDialog::OnOK() {
  // Written on OK alone; after Cancel the record still holds the start colour.
  m_cc.rgbResult = chosen_;
  EndDialog(IDOK);
}
