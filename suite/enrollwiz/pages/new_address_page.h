#pragma once

#include "suite/enrollwiz/pages/wizard_page.h"

// A page with a user name, its domain, and the addresses that an account of that name will have.
class CNewAddressPage : public CWizardPage {
 public:
  CNewAddressPage(UINT templateId, int userNameId, int homepagePreviewId)
      : CWizardPage(templateId),
        m_nUserNameID(userNameId),
        m_nHomepagePreviewID(homepagePreviewId) {}

 protected:
  virtual void UpdatePreview();
  DECLARE_MESSAGE_MAP()

 private:
  void OnNameChanged(UINT) { UpdatePreview(); }
  void OnDomainChosen();

  const int m_nUserNameID;
  const int m_nHomepagePreviewID;
};
