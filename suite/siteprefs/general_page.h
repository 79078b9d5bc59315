#pragma once

#include "suite/prefskit/component_page.h"
#include "suite/siteprefs/ftp.h"
#include "suite/siteprefs/resource.h"

using CWebSpacePage = CComponentPage<CFtp>;

// How the web space is reached.
class CWebSpaceGeneralPage : public CWebSpacePage {
 public:
  CWebSpaceGeneralPage() : CWebSpacePage(IDD_GENERAL) {}

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void Show(const CFtp& ftp) override;
  BOOL Take(CFtp& ftp) override;
  void OnRestoreDefaults();
  DECLARE_MESSAGE_MAP()

 private:
  CString GetValue(int id) const;
};
