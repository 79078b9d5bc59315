#pragma once

#include "suite/dialprefs/location_dialog.h"

class CLocationPropertiesPage;

// One location: its device, and the settings of that device. OK saves it.
class CLocationPropertiesDlg : public CLocationDialog {
 public:
  CLocationPropertiesDlg(const CLocation& location, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  CLocationPropertiesPage* m_pPage = nullptr;  // the tab control's
};
