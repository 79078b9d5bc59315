#include "suite/prefskit/settings_page.h"

IMPLEMENT_DYNCREATE(CSettingsPage, CETabPage)

CSettingsDlg* CSettingsPage::GetSettingsDlg() {
  return m_pTabs ? static_cast<CSettingsDlg*>(m_pTabs->GetParent()) : nullptr;
}

void CSettingsPage::SetModified(BOOL modified) {
  if (!m_hWnd || !m_bInitialized) return;
  m_bChanged = modified;
  GetSettingsDlg()->SetModified(modified);
}

bool CSettingsPage::IsModified() { return GetSettingsDlg()->IsModified(); }

void CSettingsPage::PlayMedia(const char* entry) {
  if (CSettingsDlg* const dialog = GetSettingsDlg()) dialog->PlayMedia(entry, FALSE);
}

void CSettingsPage::ShowWarning(UINT textId, UINT controlId) {
  CString text, title;
  text.LoadString(textId);
  GetSettingsDlg()->GetWindowText(title);
  MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
  if (CWnd* const control = GetDlgItem(static_cast<int>(controlId))) GotoDlgCtrl(control);
}

BOOL CSettingsPage::OnSetActive(void* data) {
  if (CSettingsDlg* const dialog = GetSettingsDlg()) {
    CString title;
    GetWindowText(title);
    dialog->SetPageTitle(title);
  }
  return CETabPage::OnSetActive(data);
}

BOOL CSettingsPage::OnKillActive(BOOL) { return CETabPage::OnKillActive(TRUE); }
