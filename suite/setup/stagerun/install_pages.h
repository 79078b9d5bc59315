// The pages of an installation that the user walks through: welcome, licence, destination.
#pragma once

#include "suite/installdata/installdata.h"
#include "suite/skinframe/skinframe.h"

// "About" in the system menu, and no maximising.
void preparePageMenu(CWnd& page);
void showAbout(CWnd& page);

// IDOK, IDCANCEL, or 3 when there is nothing to show.
class CWelcomeDlg : public CDialog {
 public:
  CWelcomeDlg(CSetupCfg& script, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;
  void OnSysCommand(UINT id, LPARAM lParam) override;

 private:
  CSetupCfg& m_script;
};

// IDYES, IDNO, 4 for Back, or 3 without a licence.
class CLicenseDlg : public CEDialog {
 public:
  CLicenseDlg(CSetupCfg& script, bool allowsBack, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;
  void OnOK() override { EndDialog(IDYES); }
  void OnSysCommand(UINT id, LPARAM lParam) override;
  afx_msg void OnYes() { EndDialog(IDYES); }
  afx_msg void OnBack();
  DECLARE_MESSAGE_MAP()

 private:
  CSetupCfg& m_script;
  bool m_bAllowsBack;
};

// Chooses the folder that the script's files go to and keeps it as the user folder. IDOK, 4 for
// Back, or IDCANCEL.
class CDestinationDlg : public CEDialog {
 public:
  CDestinationDlg(CSetupCfg& script, bool allowsBack, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;
  void OnOK() override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  afx_msg void OnBack();
  afx_msg void OnBrowse();
  DECLARE_MESSAGE_MAP()

 private:
  void ShowDrives();
  // The number of the text that tells what is wrong with it; 0 when it will do.
  UINT WhyRefused(const CString& folder) const;
  BOOL Ask(UINT textId, UINT type);

  CSetupCfg& m_script;
  bool m_bAllowsBack;
  LONGLONG m_bytesNeeded = 0;
  CFont m_titleFont;
};
inline constexpr int pageSkipped = 3;
inline constexpr int pageBack = 4;
