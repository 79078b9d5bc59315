#include "suite/skinframe/dialogs/dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/profilestore/profile.h"
#include "suite/skinframe/controls/child_skin.h"
#include "suite/skinframe/controls/control_tips.h"
#include "suite/skinframe/dialogs/tab_control.h"
#include "suite/skinframe/dialogs/work_area.h"
#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/theme_data.h"

IMPLEMENT_DYNCREATE(CEDialog, CDialog)

BEGIN_MESSAGE_MAP(CEDialog, CDialog)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_QUERYDRAGICON()
ON_WM_NCHITTEST()
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
ON_WM_NCRBUTTONDOWN()
ON_WM_SYSCOMMAND()
ON_WM_ACTIVATE()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_SETTEXT, &CEDialog::OnSetText)
ON_MESSAGE(WM_REFRESHTHEME, &CEDialog::OnRefreshTheme)
ON_COMMAND(IDHELP, &CEDialog::OnHelp)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_WM_QUERYNEWPALETTE()
ON_WM_PALETTECHANGED()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CEDialog::OnToolTipNotify)
END_MESSAGE_MAP()

namespace {

constexpr int iconSize = 16;
constexpr int iconTop = 3;
constexpr int extraWidth = 3;
constexpr int sizableExtra = 12;

bool isOfClass(CWnd& window, const char* name) {
  char found[32] = "";
  GetClassName(window, found, sizeof found);
  return lstrcmpi(found, name) == 0;
}

// A new font for a window, and for all windows in it.
void setFonts(HWND window, WPARAM font) {
  SendMessage(window, WM_SETFONT, font, TRUE);
  RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE);
  for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
    setFonts(child, font);
}

}  // namespace

CEDialog::CEDialog() { PlaceIcon(); }

CEDialog::CEDialog(UINT templateId, CWnd* parent) : CDialog(templateId, parent) { PlaceIcon(); }

CEDialog::~CEDialog() = default;

void CEDialog::PlaceIcon() {
  m_rcIcon = {0, iconTop, iconSize, iconTop + iconSize};
  if (const CEDlgFrame* const frame = CEDialog::GetEDlgFrame())
    m_rcIcon.OffsetRect(frame->GetTextMargins().left, frame->GetTextMargins().top);
}

CEDlgFrame* CEDialog::GetEDlgFrame() { return CEButton::GetskinframeData()->GetDlgFrame(); }

LONG CEDialog::SetDlgItemImg(UINT id, const CString& image, UINT flags) {
  const auto button = std::ranges::find(m_listButtons, static_cast<int>(id),
                                        [](const auto& entry) { return entry->GetDlgCtrlID(); });
  if (button == m_listButtons.end()) return 1;
  (*button)->SetImage(image, flags);
  return 0;
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CEDialog::PreTranslateMessage(MSG* message) {
  for (CWnd* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
    if (auto* const tabs = dynamic_cast<CETabCtrl*>(child); tabs && tabs->TurnPage(*message))
      return TRUE;
  return CDialog::PreTranslateMessage(message);
}

BOOL CEDialog::OnInitDialog() {
  ModifyStyle(WS_CLIPCHILDREN | WS_CAPTION | WS_THICKFRAME, 0);
  CDialog::OnInitDialog();
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) {
    EndDialog(IDCANCEL);
    return FALSE;
  }
  m_sizeLast = {0, 0};
  SetFont(frame->GetDialogFont());
  skinControls(*this, frame->GetClientOffset(), m_listButtons);
  if (!m_strTitle.IsEmpty()) SetWindowText(m_strTitle);
  GetSystemMenu(FALSE);

  // The client area is still that of the template.
  CRect client;
  CWnd::GetClientRect(&client);
  const int extra = GetStyle() & WS_THICKFRAME ? sizableExtra : 0;
  SetWindowPos(nullptr, 0, 0, client.Width() + 2 * frame->GetClientOffset().cx + extraWidth + extra,
               client.Height() + frame->GetClientOffset().cy +
                   frame->GetDlgBorder(CEDlgFrame::bottomLeft).Height() + extra,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  m_bInitDone = TRUE;
  return FALSE;
}

void CEDialog::OnDestroy() { Default(); }

// ---- Size --------------------------------------------------------------------------------------

void CEDialog::GetClientRect(RECT* rect) const {
  CWnd::GetClientRect(rect);
  const CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  if (!frame) return;
  rect->left += frame->GetDlgBorder(CEDlgFrame::left).Width();
  rect->right -= frame->GetDlgBorder(CEDlgFrame::right).Width();
  rect->top += frame->GetCaption(TRUE).Height();
  rect->bottom -= frame->GetDlgBorder(CEDlgFrame::bottom).Height();
}

void CEDialog::OnSize(UINT type, int width, int height) {
  Default();
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!m_bInitDone || !frame) return;
  const bool sizable = GetStyle() & WS_THICKFRAME;
  const CSize border = sizable
                           ? CSize(GetSystemMetrics(SM_CXDLGFRAME), GetSystemMetrics(SM_CYDLGFRAME))
                           : CSize(0, 0);
  if (type == SIZE_MAXIMIZED) KeepInWorkArea(border);
  if (sizable) {
    // The system's frame stays for sizing, out of sight.
    CRgn visible;
    visible.CreateRectRgn(border.cx, border.cy, width + border.cx, height + border.cy);
    SetWindowRgn(HRGN(visible.Detach()), TRUE);
  }
  if (type == SIZE_RESTORED) {
    Invalidate();
  } else {
    const int right = width - frame->GetCaption(TRUE).Width() / 2 - (width - m_sizeLast.cx);
    const int bottom =
        height - frame->GetDlgBorder(CEDlgFrame::bottomLeft).Height() - (height - m_sizeLast.cy);
    InvalidateRect(CRect(right, 0, width, height), FALSE);
    InvalidateRect(CRect(0, bottom, width, height), FALSE);
  }
  m_sizeLast = {width, height};
}

void CEDialog::KeepInWorkArea(CSize border) {
  CRect window;
  GetWindowRect(&window);
  const CRect work = workAreaAround(*this);
  if (window.right <= work.right && window.bottom <= work.bottom) return;
  SetWindowPos(nullptr, work.left, work.top, work.right + border.cx - window.left,
               work.bottom + border.cy - window.top, SWP_NOZORDER | SWP_NOACTIVATE);
}

void CEDialog::OnGetMinMaxInfo(MINMAXINFO* info) {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return;
  info->ptMinTrackSize =
      CPoint(frame->GetCaption(TRUE).Width(),
             frame->GetCaption(TRUE).Height() + frame->GetDlgBorder(CEDlgFrame::bottom).Height() +
                 frame->GetDlgBorder(CEDlgFrame::bottomLeft).Height());
}

// ---- Colours -----------------------------------------------------------------------------------

BOOL CEDialog::OnEraseBkgnd(CDC* dc) {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return static_cast<BOOL>(Default());
  CRect area;
  GetClientRect(&area);
  if (CECtrlImg* const watermark = m_bWatermark ? frame->GetDlgWatermark() : nullptr)
    FramePainter::Tile(*dc, area, *watermark);
  else
    dc->FillRect(&area, frame->GetFaceBrush());
  return TRUE;
}

HBRUSH CEDialog::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CDialog::OnCtlColor(dc, control, type);
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (type == CTLCOLOR_EDIT || type == CTLCOLOR_LISTBOX || !frame) {
    dc->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    return usual;
  }
  constexpr DWORD scrollsAcross = 0x80;  // an edit field, here one that can't be changed
  const int mode = dc->SetBkMode(TRANSPARENT);
  if (type == CTLCOLOR_STATIC && (control->GetStyle() & scrollsAcross))
    dc->SetBkColor(frame->GetFaceColor());

  const bool watermark = m_bWatermark && frame->GetDlgWatermark();
  if (control != this && !watermark) return HBRUSH(*frame->GetFaceBrush());
  if (isOfClass(*control, "msctls_trackbar32")) {
    dc->SetBkMode(mode);
    return HBRUSH(*frame->GetFaceBrush());
  }
  constexpr DWORD otherThanPushButton = 7;
  if (isOfClass(*control, "Static") ||
      (isOfClass(*control, "Button") && (control->GetStyle() & otherThanPushButton)))
    return HBRUSH(*frame->GetFaceBrush());
  return HBRUSH(*frame->GetHollowBrush());
}

LRESULT CEDialog::OnRefreshTheme(WPARAM, LPARAM) {
  if (const CEDlgFrame* const frame = GetEDlgFrame())
    setFonts(m_hWnd, HFONT(*frame->GetDialogFont()).number());
  SendMessageToDescendants(WM_SYSCOLORCHANGE, 0, 0, TRUE, TRUE);
  if (CWnd* const parent = GetParent()) parent->PostMessage(WM_REFRESHTHEME);
  return 1;
}

BOOL CEDialog::OnQueryNewPalette() {
  CPalette* const palette = CEButton::GetskinframeData()->GetPalette();
  if (!palette->GetSafeHandle() || !m_hWnd) return FALSE;
  CClientDC dc(this);
  CPalette* const previous =
      dc.SelectPalette(palette, GetCurrentMessage()->message == WM_PALETTECHANGED);
  const UINT changed = dc.RealizePalette();
  dc.SelectPalette(previous, TRUE);
  if (changed == 0) return FALSE;
  Invalidate();
  return TRUE;
}

void CEDialog::OnPaletteChanged(CWnd* window) {
  if (window != this && !IsChild(window)) OnQueryNewPalette();
}

// ---- Tips and help -----------------------------------------------------------------------------

BOOL CEDialog::OnToolTipNotify(UINT, NMHDR* notice, LRESULT*) {
  const int id = skinframe::controlOfTip(*notice);
  if (!id || !m_strToolTip.LoadString(static_cast<UINT>(id)) || !skinframe::showsTips())
    return FALSE;
  return skinframe::giveTip(*notice, m_strToolTip);
}

void CEDialog::OnHelp() {
  _STDHELPSTRUCT help{m_hWnd, {}, m_strHelpFile, m_nHelpID};
  StdHelpFromDialog(&help);
}

BOOL CEDialog::OnHelpInfo(HELPINFO* info) {
  if (m_strHelpFile.IsEmpty()) return FALSE;
  _STDHELPSTRUCT help{m_hWnd, info->MousePos, m_strHelpFile, 0};
  if (!StdHelpWhatsThis(&help, info) && info->iCtrlId) OnHelp();
  return TRUE;
}

void CEDialog::OnContextMenu(CWnd*, CPoint point) {
  _STDHELPSTRUCT help{m_hWnd, point, m_strHelpFile, m_nHelpID};
  StdHelpContextMenu(&help);
}
