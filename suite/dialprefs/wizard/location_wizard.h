#pragma once

#include "suite/dialprefs/location_dialog.h"

class CLocationPage;

// Makes a dialing location, or walks through one that exists: its name, its device, and what that
// device needs. The steps behind the device follow from it.
class CLocationWizard : public CLocationDialog {
 public:
  // `flags` are LocationWizardFlags. It opens on `page`; -1 is the last one. Without a location it
  // begins with a copy of the current one.
  CLocationWizard(int flags, int page, const CLocation* location, CWnd* parent);
  int GetPage() const { return m_nPage; }  // where it was left

  // Bits of the install script: which kind of device is to be preferred.
  static constexpr int onlyModems = 0x1;
  int GetBias() const { return m_nBias; }
  bool Has(int flag) const { return (m_nFlags & flag) != 0; }

  // The location may be one that accounts use. Asked until the user agrees.
  bool MayReplaceNumbers();
  bool MayReplace(UINT question, const CString& location);

  BOOL OnNext() override;
  BOOL OnBack() override;
  BOOL OnFinish() override;

 protected:
  BOOL OnInitDialog() override;
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  void OnCancel() override;
  void OnClose() override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  LRESULT OnButtonsChanged(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  void ShowTitle();
  void ReadBias();
  void AddPage(CLocationPage* page);
  void AddDevicePages(const CDevice& device);
  bool IsDeviceThere() const;
  int GetDevicePage() const;  // -1 without one
  bool IsTooSoon() const;
  void TurnTo(int page);
  void FocusPage();
  void UpdateBack();

  const int m_nFlags;
  int m_nPage;
  int m_nBias = 0;
  bool m_bFinished = false;
  CString m_strReplaced;  // the location that may be replaced
  CEButtonBar m_buttons;
};
