#include "suite/skinframe/dialogs/tab_page.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/controls/control_tips.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/skinframe/dialogs/tab_control.h"
#include "suite/skinframe/frames/frame_painter.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"
#include "suite/skinframe/theme/theme_data.h"

IMPLEMENT_DYNCREATE(CETabPage, CDialog)

BEGIN_MESSAGE_MAP(CETabPage, CDialog)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_WM_DESTROY()
ON_COMMAND(IDHELP, &CETabPage::OnHelp)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CETabPage::OnToolTipNotify)
END_MESSAGE_MAP()

namespace {

// A wizard's buttons with their usual labels.
struct WizardButton {
  UINT id;
  UINT label;
};
constexpr WizardButton wizardButtons[] = {{ID_WIZBACK, IDS_WIZARD_BACK},
                                          {ID_WIZNEXT, IDS_WIZARD_NEXT},
                                          {IDCANCEL, IDS_CANCEL},
                                          {IDHELP, IDS_HELP}};

bool isEditField(HWND window) {
  char name[32] = "";
  GetClassName(window, name, sizeof name);
  return lstrcmpi(name, "Edit") == 0;
}

}  // namespace

CETabPage::CETabPage() = default;
CETabPage::CETabPage(UINT templateId) : m_nTemplateID(templateId) {}

CETabPage::~CETabPage() {
  if (m_hWnd) DestroyWindow();
}

BOOL CETabPage::Create(const char* title, CRect& rect, CETabCtrl* tabs) {
  m_pTabs = tabs;
  m_rcPage = rect;
  AFX_MODULE_STATE* const state = GetStaticModuleState();
  AFX_MANAGE_STATE(state ? state : AfxGetModuleState());
  if (!CDialog::Create(m_nTemplateID, tabs->GetParent())) return FALSE;
  if (title) SetWindowText(title);
  return TRUE;
}

BOOL CETabPage::OnInitDialog() {
  CDialog::OnInitDialog();
  CRect client;
  GetClientRect(&client);
  const bool popup = !(GetStyle() & WS_CHILD);
  ModifyStyle(WS_POPUP | WS_CAPTION | DS_MODALFRAME, WS_CHILD | WS_CLIPSIBLINGS | WS_TABSTOP);
  ModifyStyleEx(WS_EX_DLGMODALFRAME, WS_EX_CONTROLPARENT);
  if (popup) SetParent(m_pTabs->GetParent());
  MoveWindow(&m_rcPage);
  const CSize margin(std::max((m_rcPage.Width() - client.Width()) / 2, 0),
                     std::max((m_rcPage.Height() - client.Height()) / 2, 0));
  skinControls(*this, margin, m_listButtons);
  EnableToolTips();
  return TRUE;
}

void CETabPage::OnDestroy() {
  Default();
  m_listButtons.clear();
}

BOOL CETabPage::OnSetActive(void*) { return TRUE; }
BOOL CETabPage::OnKillActive(BOOL) { return TRUE; }
BOOL CETabPage::OnApply() { return TRUE; }
BOOL CETabPage::OnWizardNext() { return TRUE; }
BOOL CETabPage::OnWizardBack() { return TRUE; }
BOOL CETabPage::OnWizardCancel() { return TRUE; }
BOOL CETabPage::OnWizardHelp() { return TRUE; }

BOOL CETabPage::EnablePage(BOOL enable) { return std::exchange(m_bEnabled, enable); }
BOOL CETabPage::IsPageEnabled() { return m_bEnabled; }
CWnd* CETabPage::GetParent() { return m_pTabs->GetParent(); }
CEDlgFrame* CETabPage::GetEDlgFrame() { return CEButton::GetskinframeData()->GetDlgFrame(); }

HRESULT CETabPage::SetDlgItemImg(UINT id, const CString& image, UINT flags) {
  const auto button = std::ranges::find(m_listButtons, static_cast<int>(id),
                                        [](const auto& entry) { return entry->GetDlgCtrlID(); });
  if (button == m_listButtons.end()) return E_FAIL;
  (*button)->SetImage(image, flags);
  return S_OK;
}

int CETabPage::MessageBox(const char* text, const char* caption, UINT type, const char* checkText,
                          BOOL checked, const char* buttons) {
  return EMessageBox(this, text, caption, type, checkText, checked, buttons);
}

// ---- Wizard buttons ----------------------------------------------------------------------------

void CETabPage::SetWizardButtons(int keep) {
  if (!keep)
    for (const WizardButton& button : wizardButtons) ShowWizardButton(button.id, SW_SHOW, nullptr);
  GetParent()->SendMessage(WM_WIZARDBUTTONSCHANGED);
}

// A hidden button loses its label, so that its letter does nothing.
void CETabPage::ShowWizardButton(UINT id, int command, const char* text) {
  CWnd* const button = GetParent()->GetDlgItem(static_cast<int>(id));
  if (!button) return;
  CString label;
  if (command == SW_SHOW) {
    label = text;
    const auto usual = std::ranges::find(wizardButtons, id, &WizardButton::id);
    if (label.IsEmpty() && usual != std::end(wizardButtons))
      label = skinframe::libraryString(usual->label);
  }
  button->SetWindowText(label);
  button->ShowWindow(command);
}

// ---- Painting ----------------------------------------------------------------------------------

BOOL CETabPage::OnEraseBkgnd(CDC* dc) {
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame) return static_cast<BOOL>(Default());
  CRect client;
  GetClientRect(&client);
  dc->FillRect(&client, frame->GetPageFaceBrush());
  return TRUE;
}

void CETabPage::OnPaint() {
  CPaintDC dc(this);
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (!frame || !m_pTabs->PaintBorder()) return;
  CRect client;
  GetClientRect(&client);
  FramePainter(dc, *frame).DrawPageBorders(client.Size(), !m_pTabs->HasTabs());
}

HBRUSH CETabPage::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CDialog::OnCtlColor(dc, control, type);
  const CEDlgFrame* const frame = GetEDlgFrame();
  if (type == CTLCOLOR_EDIT || type == CTLCOLOR_LISTBOX || !frame) {
    dc->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    return usual;
  }
  if (type == CTLCOLOR_STATIC && isEditField(*control)) return usual;
  dc->SetBkMode(TRANSPARENT);
  return HBRUSH(*frame->GetPageFaceBrush());
}

// ---- Keyboard ----------------------------------------------------------------------------------

BOOL CETabPage::PreTranslateMessage(MSG* message) {
  if (m_pTabs && m_pTabs->TurnPage(*message)) return TRUE;
  if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN) {
    const HWND focus = ::GetFocus();
    const bool takesLines = focus && ::IsChild(m_hWnd, focus) && isEditField(focus) &&
                            (GetWindowLong(focus, GWL_STYLE) & static_cast<LONG>(ES_WANTRETURN));
    if (takesLines) ::SendMessage(focus, WM_CHAR, VK_RETURN, message->lParam);
    return takesLines;  // all others are the host dialog's
  }
  return CDialog::PreTranslateMessage(message);
}

// ---- Tips and help -----------------------------------------------------------------------------

BOOL CETabPage::OnToolTipNotify(UINT, NMHDR* notice, LRESULT*) {
  const int id = skinframe::controlOfTip(*notice);
  if (!id || !skinframe::showsTips()) return FALSE;
  m_strToolTip = GetToolTipText(static_cast<UINT>(id));
  return skinframe::giveTip(*notice, m_strToolTip);
}

CString CETabPage::GetToolTipText(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}

void CETabPage::OnHelp() {
  _STDHELPSTRUCT help{m_hWnd, {}, m_strHelpFile, static_cast<DWORD>(m_nHelpID)};
  StdHelpFromDialog(&help);
}

BOOL CETabPage::OnHelpInfo(HELPINFO* info) {
  if (m_strHelpFile.IsEmpty()) return TRUE;
  _STDHELPSTRUCT help{m_hWnd, info->MousePos, m_strHelpFile, static_cast<DWORD>(m_nHelpID)};
  if (!StdHelpWhatsThis(&help, info) && info->iCtrlId) OnHelp();
  return TRUE;
}

void CETabPage::OnContextMenu(CWnd*, CPoint point) {
  _STDHELPSTRUCT help{m_hWnd, point, m_strHelpFile, static_cast<DWORD>(m_nHelpID)};
  StdHelpContextMenu(&help);
}
