#include "platform/windows/framework/dialogs/dialog.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/dialogs/interruption.h"

IMPLEMENT_DYNAMIC(CDialog, CWnd)

BEGIN_MESSAGE_MAP(CDialog, CWnd)
ON_COMMAND(IDOK, &CDialog::OnOK)
ON_COMMAND(IDCANCEL, &CDialog::OnCancel)
ON_MESSAGE(WM_COMMANDHELP, &CDialog::OnCommandHelp)
ON_MESSAGE(WM_HELPHITTEST, &CDialog::OnHelpHitTest)
END_MESSAGE_MAP()

CDialog::CDialog(LPCSTR templateName, CWnd* parent)
    : m_nIDHelp(static_cast<UINT>(platform::ResourceName(templateName).number())),
      m_lpszTemplateName(templateName),
      m_pParentWnd(parent) {}
CDialog::CDialog(UINT templateId, CWnd* parent)
    : CDialog(MAKEINTRESOURCE(static_cast<int>(templateId)), parent) {}

CDialog::~CDialog() {
  // While this is still a dialog, so that it hears of its window's end.
  if (m_hWnd) DestroyWindow();
}

// ---- Making ------------------------------------------------------------------------------------

INT_PTR CALLBACK AfxDlgProc(HWND window, UINT message, WPARAM, LPARAM) {
  if (message != WM_INITDIALOG) return 0;
  auto* const dialog = dynamic_cast<CDialog*>(CWnd::FromHandlePermanent(window));
  if (!dialog) return 1;
  dialog->PreInitDialog();
  const BOOL focusFirst = dialog->OnInitDialog();
  dialog->m_bInitialized = TRUE;
  return focusFirst;
}

bool CDialog::LoadTemplate() {
  module_ = AfxFindResourceHandle(m_lpszTemplateName, RT_DIALOG);
  template_ = platform::loadDialogTemplate(module_, m_lpszTemplateName);
  return template_ != nullptr;
}

BOOL CDialog::CreateDlgIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent, HINSTANCE module) {
  AfxHookWindowCreate(this);
  const HWND window = CreateDialogIndirectParam(module, dialogTemplate,
                                                parent ? parent->m_hWnd : HWND(), AfxDlgProc, 0);
  // PostNcDestroy frees a modeless dialog that came to nothing; a modal one is its caller's.
  if (!AfxUnhookWindowCreate() && !(m_nFlags & WF_CONTINUEMODAL)) PostNcDestroy();
  if (!window) return FALSE;
  if (const auto state = platform::dialogState(window))
    state->number = platform::ResourceName(m_lpszTemplateName).number();
  return TRUE;
}

BOOL CDialog::Create(LPCSTR templateName, CWnd* parent) {
  m_lpszTemplateName = templateName;
  if (IS_INTRESOURCE(templateName) && !m_nIDHelp)
    m_nIDHelp = static_cast<UINT>(platform::ResourceName(templateName).number());
  if (!LoadTemplate()) return FALSE;
  return CreateIndirect(template_.get(), parent);
}

BOOL CDialog::CreateIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent) {
  return CreateDlgIndirect(dialogTemplate, parent ? parent : AfxGetMainWnd(),
                           module_ ? module_ : AfxGetResourceHandle());
}

BOOL CDialog::InitModalIndirect(LPCDLGTEMPLATE dialogTemplate, CWnd* parent) {
  m_lpDialogTemplate = dialogTemplate;
  if (parent) m_pParentWnd = parent;
  return dialogTemplate != nullptr;
}

// ---- Running modally ---------------------------------------------------------------------------

HWND CDialog::PreModal() { return GetSafeOwner(m_pParentWnd, &m_hWndTop); }

void CDialog::PostModal() {
  if (m_hWndTop) ::EnableWindow(std::exchange(m_hWndTop, HWND()), TRUE);
}

INT_PTR CDialog::DoModal() {
  if (m_lpszTemplateName && !LoadTemplate()) return -1;
  const platform::DialogTemplate* const source =
      m_lpDialogTemplate ? m_lpDialogTemplate : template_.get();
  if (!source) return -1;
  m_nModalResult = -1;
  m_nFlags |= WF_CONTINUEMODAL;
  const CWnd* const above = m_pParentWnd ? m_pParentWnd : AfxGetMainWnd();
  const platform::Interruption interruption(above ? above->m_hWnd : HWND(),
                                            [this] { return CWnd::ContinueModal() != FALSE; });
  if (!CWnd::ContinueModal()) return m_nModalResult;  // it was ended before it opened
  // The loop shows the dialog when its start is over.
  platform::DialogTemplate hidden = *source;
  hidden.style &= ~WS_VISIBLE;

  const HWND owner = PreModal();
  const bool disabled = owner && ::IsWindowEnabled(owner);
  if (disabled) ::EnableWindow(owner, FALSE);
  try {
    CWnd parent(owner);
    if (CreateDlgIndirect(&hidden, owner ? &parent : nullptr,
                          module_ ? module_ : AfxGetResourceHandle())) {
      const auto state = platform::dialogState(m_hWnd);
      if (state && disabled && !state->ended) state->disabledOwner = owner;
      if (ContinueModal())
        RunModalLoop(MLF_SHOWONIDLE | (GetStyle() & DS_NOIDLEMSG ? MLF_NOIDLEMSG : 0));
    }
  } catch (CException* exception) {
    exception->ReportError();
    exception->Delete();
    m_nModalResult = IDABORT;
  }
  m_nFlags &= ~(WF_MODALLOOP | WF_CONTINUEMODAL);
  // The owner first, so that it is the one to become active.
  if (disabled) ::EnableWindow(owner, TRUE);
  if (m_hWnd) {
    const bool wasActive = ::GetActiveWindow() == m_hWnd;
    if (IsWindowVisible())
      SetWindowPos(nullptr, 0, 0, 0, 0,
                   SWP_HIDEWINDOW | SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOZORDER);
    if (wasActive && platform::findWindow(owner)) ::SetActiveWindow(owner);
    platform::leaveMainDialog(*this);
    DestroyWindow();
  }
  PostModal();
  return m_nModalResult;
}

BOOL CDialog::ContinueModal() {
  // EndDialog may also be called with the window alone.
  const auto state = platform::dialogState(m_hWnd);
  if (state && state->ended && (m_nFlags & WF_CONTINUEMODAL)) {
    m_nModalResult = static_cast<int>(state->result);
    return FALSE;
  }
  return CWnd::ContinueModal();
}

void CDialog::EndDialog(int result) {
  if (m_nFlags & (WF_MODALLOOP | WF_CONTINUEMODAL)) EndModalLoop(result);
  ::EndDialog(m_hWnd, result);
}

// ---- What every dialog answers -----------------------------------------------------------------

BOOL CDialog::OnInitDialog() {
  ExecuteDlgInit(m_lpszTemplateName);
  if (!UpdateData(FALSE)) {
    EndDialog(-1);
    return FALSE;
  }
  return TRUE;
}

void CDialog::OnOK() {
  if (UpdateData(TRUE)) EndDialog(IDOK);
}
void CDialog::OnCancel() { EndDialog(IDCANCEL); }

BOOL CDialog::CheckAutoCenter() {
  const platform::DialogTemplate* const source =
      m_lpDialogTemplate ? m_lpDialogTemplate : template_.get();
  return !source || (!(source->style & (DS_CENTER | DS_CENTERMOUSE | DS_ABSALIGN)) && !source->x &&
                     !source->y);
}

BOOL CDialog::PreTranslateMessage(MSG* message) {
  return CWnd::PreTranslateMessage(message) || PreTranslateInput(message);
}

BOOL CDialog::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  if (CWnd::OnCmdMsg(id, code, extra, handler)) return TRUE;
  // Commands of the program go on to the owner and the thread; those of controls end here.
  constexpr UINT firstCommand = 0x8000, firstSystemCommand = 0xF000;
  if ((code != CN_COMMAND && code != CN_UPDATE_COMMAND_UI) || id < firstCommand ||
      id >= firstSystemCommand)
    return FALSE;
  CWnd* const owner = GetParent();
  if (owner && owner->OnCmdMsg(id, code, extra, handler)) return TRUE;
  CWinThread* const thread = AfxGetThread();
  return thread && thread->OnCmdMsg(id, code, extra, handler);
}

LRESULT CDialog::OnCommandHelp(WPARAM, LPARAM lParam) {
  if (!lParam && m_nIDHelp) lParam = static_cast<LPARAM>(HID_BASE_RESOURCE + m_nIDHelp);
  if (!lParam) return FALSE;
  if (CWinApp* const app = AfxGetApp()) app->WinHelp(static_cast<DWORD_PTR>(lParam));
  return TRUE;
}
LRESULT CDialog::OnHelpHitTest(WPARAM, LPARAM) {
  return m_nIDHelp ? static_cast<LRESULT>(HID_BASE_RESOURCE + m_nIDHelp) : 0;
}
