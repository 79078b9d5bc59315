#include "suite/import/mailintake/wizard.h"

BEGIN_MESSAGE_MAP(CMailImportWizard, CEDialog)
ON_COMMAND(IDHELP, &CMailImportWizard::OnHelp)
END_MESSAGE_MAP()

CMailImportWizard::CMailImportWizard(const CString& profile, CWnd* parent)
    : CEDialog(IDD_WIZARD, parent), m_strProfile(profile), m_converters(findMailConverters()) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_WIZARD;
}

template <class Page>
Page* CMailImportWizard::AddPage(Page* page) {
  m_pages.push_back(page);
  m_tabs.AddPage(page, "");
  return page;
}

BOOL CMailImportWizard::OnInitDialog() {
  CEDialog::OnInitDialog();
  m_tabs.Init(this, IDC_PAGE, CETabCtrl::withoutTabs);
  m_pProgramPage = AddPage(new CSelectProgramPage(m_converters));
  AddPage(new CStoreLocationPage);
  m_pFoldersPage = AddPage(new CSelectFoldersPage);
  if (m_strProfile.IsEmpty()) m_pProfilePage = AddPage(new CSelectProfilePage);
  AddPage(new CImportDonePage(*m_pFoldersPage));
  m_tabs.ActivatePage(0);
  GetDlgItem(ID_WIZBACK)->EnableWindow(FALSE);
  return TRUE;
}

BOOL CMailImportWizard::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (LOWORD(wParam) == ID_WIZNEXT) OnNext();
  if (LOWORD(wParam) == ID_WIZBACK) OnBack();
  return CEDialog::OnCommand(wParam, lParam);
}

void CMailImportWizard::OnNext() {
  for (CImportWizardPage* const page : m_pages) page->SetConverter(m_pProgramPage->GetSelected());
  CETabPage* const page = GetActivePage();
  if (!page->OnWizardNext() || !Import()) return;
  if (m_tabs.ActivatePage(CETabCtrl::nextPage) == ERROR_NO_MORE_ITEMS) {
    if (page->OnKillActive(TRUE)) EndDialog(ID_WIZNEXT);
    return;
  }
  UpdateButtons();
}

bool CMailImportWizard::Import() {
  CETabPage* const importsAfter = m_pProfilePage ? static_cast<CETabPage*>(m_pProfilePage)
                                                 : static_cast<CETabPage*>(m_pFoldersPage);
  if (GetActivePage() != importsAfter) return true;
  if (m_pProfilePage && !m_pProfilePage->IsPasswordRight()) return false;
  const CString profile = m_pProfilePage ? m_pProfilePage->GetProfile() : m_strProfile;
  if (m_pFoldersPage->Import(profile) == S_OK) return true;
  MessageBox(CString(MAKEINTRESOURCE(IDS_IMPORT_FAILED)), productName, MB_ICONEXCLAMATION);
  EndDialog(IDCANCEL);
  return false;
}

void CMailImportWizard::OnBack() {
  if (GetActivePage()->OnWizardBack() && m_tabs.ActivatePage(CETabCtrl::previousPage) == 0)
    UpdateButtons();
}

void CMailImportWizard::UpdateButtons() {
  const BOOL canGoBack = m_tabs.GetActivePageID() > 0 && !IsLastPage();
  GetDlgItem(ID_WIZBACK)->EnableWindow(canGoBack);
  SetDlgItemText(ID_WIZNEXT, IsLastPage() ? "&Finish" : "&Next>>");
  if (!canGoBack) GetDlgItem(ID_WIZNEXT)->SetFocus();
}

void CMailImportWizard::OnCancel() {
  if (IsLastPage()) return OnNext();
  if (MessageBox(CString(MAKEINTRESOURCE(IDS_EXIT_QUESTION)), productName,
                 MB_YESNO | MB_ICONQUESTION) == IDYES)
    CEDialog::OnCancel();
}

void CMailImportWizard::OnHelp() {
  if (const int topic = GetActivePage()->GetHelpID()) m_nHelpID = static_cast<DWORD>(topic);
  CEDialog::OnHelp();
}
