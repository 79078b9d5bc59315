// The smaller pages of the mail import wizard.
#pragma once

#include "suite/import/mailintake/folders_page.h"

class CSelectProgramPage : public CImportWizardPage {
 public:
  explicit CSelectProgramPage(const CMailConverterList& converters)
      : CImportWizardPage(IDD_PROGRAM), m_converters(converters) {}

  CMailConverterEntry* GetSelected() const;
  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override { return GetSelected() || Refuse(IDS_SELECT_PROGRAM); }

 protected:
  BOOL OnInitDialog() override;
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  const CMailConverterList& m_converters;
  CListCtrl m_lstPrograms;
  CImageList m_images;
};

class CStoreLocationPage : public CImportWizardPage {
 public:
  CStoreLocationPage() : CImportWizardPage(IDD_LOCATION) {}

  BOOL OnSetActive(void* data) override;
  BOOL OnWizardNext() override;

 protected:
  void OnBrowse();
  void OnEdited();
  DECLARE_MESSAGE_MAP()
};

class CSelectProfilePage : public CImportWizardPage {
 public:
  CSelectProfilePage() : CImportWizardPage(IDD_PROFILE) {}

  CString GetProfile() const;
  bool IsPasswordRight();

 protected:
  BOOL OnInitDialog() override;

 private:
  CComboBoxEx m_cboProfiles;
  CImageList m_images;
};

class CImportDonePage : public CImportWizardPage {
 public:
  explicit CImportDonePage(const CSelectFoldersPage& folders)
      : CImportWizardPage(IDD_DONE), m_folders(folders) {}

 protected:
  BOOL OnInitDialog() override;

 private:
  const CSelectFoldersPage& m_folders;
};
