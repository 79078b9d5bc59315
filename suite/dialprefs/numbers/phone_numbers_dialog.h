#pragma once

#include "suite/dialprefs/location_dialog.h"

class CPhoneNumbersPage;

// Chooses the access numbers of one location. One that is stored can't be left without any; else
// the caller sees to that.
class CPhoneNumbersDlg : public CLocationDialog {
 public:
  // With `store` the location is saved, else only GetLocation tells.
  CPhoneNumbersDlg(const CLocation& location, bool store, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  LRESULT OnFocusPage(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  const bool m_bStore;
  CPhoneNumbersPage* m_pPage = nullptr;  // the tab control's
};
