#include "suite/skinframe/dialogs/update_dialog.h"

#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

CUpdateDlg::CUpdateDlg(CWnd* parent) : CEDialog(IDD_UPDATE, parent) {}

CUpdateDlg::~CUpdateDlg() {
  if (m_hWnd) DestroyWindow();
}

void CUpdateDlg::DoIt(CWnd* parent, const char* text, UINT textId, const char* appName, BOOL setup,
                      HICON icon) {
  if (!m_bCreated) {
    if (parent) parent->UpdateWindow();
    m_bCreated = Create(IDD_UPDATE, parent);
    if (!m_bCreated) return;
  }
  if (appName && *appName && m_strAppName != appName) {
    m_strAppName = appName;
    CString caption = m_strAppName;
    if (setup) {
      const UINT words = textId == IDS_CLEANING_UP ? IDS_UNINSTALLING : IDS_SETUP_OF;
      caption.Format(skinframe::libraryString(words), m_strAppName);
    }
    SetWindowText(caption);
  }
  SetText(text);
  if (icon) SetDisplayIcon(icon);
  ShowWindow(SW_SHOW);
  RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

void CUpdateDlg::DoIt(CWnd* parent, UINT textId, const char* appName, BOOL setup, HICON icon) {
  CString text;
  text.LoadString(textId);
  DoIt(parent, text, textId, appName, setup, icon);
}

void CUpdateDlg::SetText(const char* text) {
  m_strText = text;
  if (m_hWnd) UpdateData(FALSE);
}

HICON CUpdateDlg::SetDisplayIcon(HICON icon) { return m_icon.SetIcon(icon); }

void CUpdateDlg::HideIt() {
  if (m_bCreated) ShowWindow(SW_HIDE);
}

void CUpdateDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  constexpr int maxText = 255;
  DDX_Control(exchange, IDC_UPDATE_ICON, m_icon);
  DDX_Text(exchange, IDC_UPDATE_TEXT, m_strText);
  DDV_MaxChars(exchange, m_strText, maxText);
}

BOOL CUpdateDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CenterWindow(GetDesktopWindow());
  SetForegroundWindow();
  return FALSE;
}
