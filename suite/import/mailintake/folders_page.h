#pragma once

#include "suite/import/mailintake/import_progress.h"
#include "suite/import/mailintake/wizard_page.h"

// Lets the user choose folders, and imports them.
class CSelectFoldersPage : public CImportWizardPage {
 public:
  CSelectFoldersPage() : CImportWizardPage(IDD_FOLDERS) {}

  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;
  // 0, or why it ended early. What came over until then stays.
  HRESULT Import(const CString& profile);
  // Their names with commas; empty when all of them came over whole.
  CString GetUnreadFolders() const { return m_strUnread; }

 protected:
  BOOL OnInitDialog() override;
  void OnChoice();
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void Fill();
  HRESULT ImportFolder(MailFolderInfo& folder, const CString& profile);
  BOOL IsSelection() const { return IsDlgButtonChecked(IDC_SELECTED_FOLDERS) != 0; }

  CListCtrl m_lstFolders;
  CImageList m_images;
  std::vector<std::unique_ptr<MailFolderInfo>> m_folders;  // the list's rows
  const CMailConverterEntry* m_pFilledFor = nullptr;
  CString m_strFilledFor;
  CString m_strUnread;
  std::unique_ptr<CImportProgressDlg> m_pProgress;  // during an import
};
