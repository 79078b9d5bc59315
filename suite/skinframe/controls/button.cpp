#include "suite/skinframe/controls/button.h"

#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/picture_dc.h"
#include "suite/skinframe/theme/theme_data.h"

IMPLEMENT_DYNAMIC(CEButton, CButton)

BEGIN_MESSAGE_MAP(CEButton, CButton)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CAPTURECHANGED()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_GETDLGCODE()
ON_MESSAGE(BM_GETCHECK, &CEButton::OnGetCheck)
ON_MESSAGE(BM_SETCHECK, &CEButton::OnSetCheck)
END_MESSAGE_MAP()

namespace {

struct ButtonKind {
  DWORD style;
  CEButton::Kind kind;
  int image;
};
constexpr ButtonKind buttonKinds[] = {
    {BS_PUSHBUTTON, CEButton::pushButton, CECtrlImg::pushButton},
    {BS_DEFPUSHBUTTON, CEButton::pushButton, CECtrlImg::pushButton},
    {BS_CHECKBOX, CEButton::checkBox, CECtrlImg::checkBox},
    {BS_AUTOCHECKBOX, CEButton::checkBox, CECtrlImg::checkBox},
    {BS_RADIOBUTTON, CEButton::radioButton, CECtrlImg::radioButton},
    {BS_AUTORADIOBUTTON, CEButton::radioButton, CECtrlImg::radioButton},
};

const ButtonKind* findKind(DWORD style) {
  const auto entry = std::ranges::find(buttonKinds, style & BS_TYPEMASK, &ButtonKind::style);
  return entry == std::end(buttonKinds) ? nullptr : entry;
}

// Which button the Enter key presses when none has the focus.
int defaultIdOf(const CWnd& dialog) {
  const auto answer = static_cast<DWORD>(dialog.SendMessage(DM_GETDEFID));
  return HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : int{IDOK};
}

bool isInActiveWindow(HWND window) {
  const HWND active = GetActiveWindow();
  for (; window; window = GetParent(window))
    if (window == active) return true;
  return false;
}

}  // namespace

// Flat buttons, and choices that look like push buttons or stand behind their text, stay plain.
bool CEButton::CanSkin(DWORD style) {
  return findKind(style) && !(style & (BS_FLAT | BS_PUSHLIKE | BS_LEFTTEXT));
}

void CEButton::Init(CWnd* parent, UINT id, const char*) {
  const CWnd* const control = parent->GetDlgItem(static_cast<int>(id));
  if (!control) return;
  if (const ButtonKind* const entry = findKind(control->GetStyle())) {
    m_nKind = entry->kind;
    m_nImage = entry->image;
  }
  m_nID = id;
  m_pParent = parent;
  m_bDown = m_nKind != pushButton && control->SendMessage(BM_GETCHECK) == BST_CHECKED;
  SubclassDlgItem(id, parent);
}

void CEButton::PreSubclassWindow() {
  if (m_pParent && m_nID) {
    ModifyStyle(BS_TYPEMASK, BS_OWNERDRAW);
    GetWindowText(m_strCaption);
  }
  CButton::PreSubclassWindow();
}

void CEButton::SetImage(int index) { m_nImage = index; }

void CEButton::SetImage(const char*, UINT) {}

// ---- Painting ----------------------------------------------------------------------------------

namespace {
enum PushButtonState { atRest = 0, pressed = 1, underMouse = 2, disabled = 3 };
constexpr int outline = 2;

// The theme's pictures leave out a button's corners, and most of a check box.
void paintGround(const CWnd& button, CDC& target, const CRect& place, CDC& picture) {
  const HBRUSH ground(::SendMessage(::GetParent(button.m_hWnd), WM_CTLCOLORBTN,
                                    picture.m_hDC.number(), button.m_hWnd.number()));
  LOGBRUSH kind{};
  ::GetObject(ground, sizeof kind, &kind);
  const CRect whole(CPoint(0, 0), place.Size());
  if (kind.lbStyle == BS_NULL)  // a watermark lies below
    picture.BitBlt(0, 0, whole.right, whole.bottom, &target, place.left, place.top, SRCCOPY);
  else
    ::FillRect(picture, &whole, ground);
}
}  // namespace

int CEButton::GetImageState(UINT itemState) const {
  const bool enabled = !(itemState & ODS_DISABLED);
  if (m_nKind == pushButton) {
    if (!enabled) return disabled;
    // The space key presses it without the mouse.
    if ((m_bDown && m_bHovered) || (itemState & ODS_SELECTED)) return pressed;
    return m_bHovered && !m_bDown ? underMouse : atRest;
  }
  if (!enabled) return m_bDown ? 5 : 3;
  if (m_bDown) return m_bHovered ? 4 : 1;
  return m_bHovered ? 2 : 0;
}

void CEButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CskinframeData* const theme = GetskinframeData();
  CECtrlImg* const image = theme->GetImage(static_cast<UINT>(m_nImage));
  const CEDlgFrame* const frame = theme->GetDlgFrame();
  if (!image || !frame) return;
  CDC& target = *CDC::FromHandle(item->hDC);
  const CRect place = item->rcItem;
  CRect whole(CPoint(0, 0), place.Size());
  CPictureDC picture(target, whole.Size());
  paintGround(*this, target, place, picture);
  CString text;
  GetWindowText(text);
  const int state = GetImageState(item->itemState);
  if (state == atRest && IsDefault()) {
    // The outline of a button under the mouse, around the look of one at rest.
    image->Draw(picture, whole, "", nullptr, underMouse, FALSE);
    picture.IntersectClipRect(outline, outline, whole.right - outline, whole.bottom - outline);
  }
  image->Draw(picture, whole, text, frame->GetButtonFont(), state, GetFocus() == this);
  if (const HICON icon = GetIcon()) {
    const int pressed = m_bDown && m_bHovered;
    const CPoint middle = whole.CenterPoint();
    picture.DrawIcon(middle.x - GetSystemMetrics(SM_CXICON) / 2 + pressed,
                     middle.y - GetSystemMetrics(SM_CYICON) / 2 + pressed, icon);
  }
  picture.SelectClipRgn(nullptr);
  target.BitBlt(place.left, place.top, whole.right, whole.bottom, &picture, 0, 0, SRCCOPY);
}

// The focused push button takes the Enter key; without one the dialog's default does.
bool CEButton::IsDefault() const {
  if (m_nKind != pushButton || !m_pParent) return false;
  const auto* const focus = dynamic_cast<const CEButton*>(FromHandlePermanent(::GetFocus()));
  if (focus && focus->m_nKind == pushButton && focus->m_pParent) return focus == this;
  return ::GetAncestor(m_hWnd, GA_ROOT) == m_pParent->m_hWnd &&
         defaultIdOf(*m_pParent) == GetDlgCtrlID();
}

void CEButton::RedrawDefault() const {
  if (m_nKind != pushButton) return;
  const CWnd* const dialog = FromHandle(::GetAncestor(m_hWnd, GA_ROOT));
  if (CWnd* const button = dialog->GetDlgItem(defaultIdOf(*dialog))) button->Invalidate(FALSE);
}

void CEButton::OnSetFocus(CWnd* before) {
  CButton::OnSetFocus(before);
  RedrawDefault();
}

void CEButton::OnKillFocus(CWnd* next) {
  CButton::OnKillFocus(next);
  RedrawDefault();
}

// ---- Mouse and keyboard ------------------------------------------------------------------------

void CEButton::SetHovered(BOOL hovered) {
  if (m_bHovered == hovered) return;
  m_bHovered = hovered;
  Invalidate(FALSE);
}

// The button holds the mouse while it is above, so that it learns when it leaves.
void CEButton::OnMouseMove(UINT, CPoint point) {
  const bool captured = GetCapture() == this;
  const bool pressed = m_nKind == pushButton && m_bDown;
  CRect area;
  GetClientRect(&area);
  if (!isInActiveWindow(m_hWnd)) {
    if (captured) ReleaseCapture();
    SetHovered(FALSE);
  } else if (!captured) {
    SetCapture();
    SetHovered(TRUE);
  } else if (area.PtInRect(point)) {
    SetHovered(TRUE);
  } else {
    SetHovered(FALSE);
    if (!pressed) ReleaseCapture();
  }
  Default();
}

void CEButton::OnLButtonDown(UINT, CPoint) {
  if (m_nKind == pushButton && m_bHovered) m_bDown = TRUE;
  m_bPressedHere = true;
  Default();
}

// Quick clicks are clicks too.
void CEButton::OnLButtonDblClk(UINT keys, CPoint point) {
  SendMessage(WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}

void CEButton::OnLButtonUp(UINT, CPoint point) {
  if (!std::exchange(m_bPressedHere, false)) {  // as after a click that asked for help
    Default();
    return;
  }
  switch (m_nKind) {
    case checkBox:
      m_bDown = !m_bDown;
      break;
    case radioButton:
      if (!m_bDown) UncheckGroup();
      SetChecked(TRUE);
      break;
    default:
      m_bDown = FALSE;
  }
  Invalidate(FALSE);
  CRect area;
  GetClientRect(&area);
  if (area.PtInRect(point)) {
    const HWND self = m_hWnd;
    Default();  // tells the parent, which may end this button
    CPoint mouse;
    GetCursorPos(&mouse);
    if (!::GetCapture() && ::WindowFromPoint(mouse) == self)
      ::PostMessage(self, WM_MOUSEMOVE, 0, MAKELPARAM(point.x, point.y));
  } else if (GetCapture() == this) {
    ReleaseCapture();
  }
}

// Without the mouse it wouldn't learn that the mouse leaves.
void CEButton::OnCaptureChanged(CWnd* window) {
  Default();
  if (window == this) return;
  m_bPressedHere = false;
  if (m_nKind == pushButton) m_bDown = FALSE;
  SetHovered(FALSE);
}

void CEButton::UncheckGroup() {
  CWnd* const dialog = CWnd::GetParent();
  const HWND first = ::GetNextDlgGroupItem(*dialog, m_hWnd, FALSE);
  HWND next = first;
  while (next && next != m_hWnd) {
    auto* const button = dynamic_cast<CEButton*>(CWnd::FromHandlePermanent(next));
    if (button && button->m_nKind == radioButton) button->SetChecked(FALSE);
    next = ::GetNextDlgGroupItem(*dialog, next, FALSE);
    if (next == first) break;  // this one is hidden or disabled
  }
}

void CEButton::OnKeyDown(UINT key, UINT, UINT flags) {
  constexpr UINT repeated = 0x4000;
  if (key == VK_SPACE && m_nKind != pushButton) {
    if (!(flags & repeated)) SendMessage(BM_CLICK);
    return;
  }
  Default();
}

BOOL CEButton::PreTranslateMessage(MSG* message) {
  if (message->message == WM_KEYDOWN) {
    CWnd* const focus = GetFocus();
    if (message->wParam == VK_RETURN && focus && m_nKind == pushButton) {
      CWnd::GetParent()->PostMessage(WM_COMMAND, MAKEWPARAM(focus->GetDlgCtrlID(), BN_CLICKED),
                                     focus->m_hWnd.number());
      return TRUE;
    }
    if (m_nKind == radioButton && MoveChoice(message->wParam)) return TRUE;
  }
  return CButton::PreTranslateMessage(message);
}

// The arrow keys choose the next radio button of the group.
bool CEButton::MoveChoice(WPARAM key) {
  const bool back = key == VK_LEFT || key == VK_UP;
  if (!back && key != VK_RIGHT && key != VK_DOWN) return false;
  const HWND next = ::GetNextDlgGroupItem(*CWnd::GetParent(), m_hWnd, back);
  auto* const button = dynamic_cast<CEButton*>(CWnd::FromHandlePermanent(next));
  if (!button || button->m_nKind != radioButton) return false;
  button->SetFocus();
  button->SendMessage(BM_CLICK);
  return true;
}

UINT CEButton::OnGetDlgCode() {
  const auto code = static_cast<UINT>(Default());
  if (m_nKind == checkBox) return code | DLGC_BUTTON;
  return m_nKind == radioButton ? code | DLGC_RADIOBUTTON : code;
}

LRESULT CEButton::OnGetCheck(WPARAM, LPARAM) { return m_bDown; }

LRESULT CEButton::OnSetCheck(WPARAM state, LPARAM) {
  if (m_nKind != pushButton) SetChecked(state != BST_UNCHECKED);
  return 0;
}

// The tab key comes to the chosen radio button of a group.
void CEButton::SetChecked(BOOL checked) {
  if (m_nKind == radioButton) ModifyStyle(checked ? 0 : WS_TABSTOP, checked ? WS_TABSTOP : 0);
  if (std::exchange(m_bDown, checked) != checked) Invalidate(FALSE);
}

CskinframeData* CEButton::GetskinframeData() { return skinframe::themeData(); }
