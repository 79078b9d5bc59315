// The base of the suite's settings windows.
#pragma once

#include <memory>

#include "suite/skinframe/skinframe.h"

class CMedia;

#define IDC_APPLY 12062
#define IDC_PLAY_BAR 12077

// A dialog with OK, Cancel, Apply and Help around tab containers whose pages tell it of changes.
// Settings components reach it only through its virtual operations: their order is a part of the
// interface between the libraries.
class CSettingsDlg : public CEDialog {
  DECLARE_DYNAMIC(CSettingsDlg)

 public:
  CSettingsDlg(UINT templateId, CWnd* parent);
  ~CSettingsDlg() override;

  // By way of the Apply button, which shows it.
  virtual void SetModified(BOOL modified);
  virtual BOOL IsModified();
  virtual void SetPageTitle(const char* title) = 0;  // of the page that shows now
  // An entry of the profile manager's script, if it is there.
  virtual void PlayMedia(const char* entry, BOOL noAutoplay);
  virtual void CloseDialog(int result);
  virtual CETabPage* GetActivePage() = 0;
  virtual void Apply() = 0;  // sets m_bApplied when all changes were accepted

  // Opened by the shell while the user is signed on: only one profile shows.
  bool IsSingleProfile() const { return m_bSingleProfile; }

 protected:
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnOK() override;
  void OnCancel() override;
  void OnTimer(UINT_PTR timer);
  DECLARE_MESSAGE_MAP()

  BOOL m_bApplied = FALSE;
  BOOL m_bSingleProfile = TRUE;

 private:
  std::unique_ptr<CMedia> m_pMedia;  // of the entry that plays
  HWND m_hwndPlay;                   // the play bar's buttons
  HWND m_hwndStop;
};
