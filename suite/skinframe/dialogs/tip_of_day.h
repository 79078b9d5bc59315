// The tip of the day.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

// Shows the lines of a text file one at a time; its first line is no tip. The caller keeps the
// number of the last tip and whether tips show at the start. The dialog closes when the suite is
// asked to exit.
class EXPORTED CTipOfDay : public CEDialog {
  DECLARE_DYNAMIC(CTipOfDay)
 public:
  CTipOfDay(const char* tipsFile, int currentTip, int showAtStartup, int firstTime, CWnd* parent);
  ~CTipOfDay() override = default;

  using CEDialog::Create;
  virtual BOOL Create();  // modeless
  virtual void OnHelp() {}

  int GetCurrentTip() const { return m_nCurrentTip; }  // from 1
  void SetCurrentTip(int tip) { m_nCurrentTip = tip; }
  const char* GetCurrentFileName() const { return m_strFile; }
  BOOL GetShowAtStartup() const { return m_bShowAtStartup; }
  void SetTipIcon(UINT id) { m_nIcon = id; }
  void SetLeadInFont(CFont* font) { m_pLeadInFont = font; }  // stays the caller's
  void SetTipFont(CFont* font) { m_pTipFont = font; }
  void SetLeadInText(const char* text) { m_strLeadIn = text; }

  static UINT m_nExitMsg;  // "OHExitNow"; 0 before the first dialog

 protected:
  BOOL OnInitDialog() override;
  void OnPaint() override;
  void OnNextTip() { StepTo(m_nCurrentTip + 1); }
  void OnPreviousTips() { StepTo(m_nCurrentTip - 1); }
  void OnShowButtonChanged();
  LRESULT OnExitApp(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  void CountTips();
  void LoadTip(int tip);
  void StepTo(int tip);
  CRect GetPanelRect() const;
  void DrawTip(CDC& context);

  BOOL m_bShowAtStartup;
  BOOL m_bFirstTime;
  int m_nCurrentTip;
  int m_nTipCount = -1;  // -1: no file
  CString m_strFile;
  CString m_strTip;
  CRect m_rcTip{0, 0, 0, 0};
  CString m_strLeadIn;
  CFont* m_pTipFont = nullptr;  // null: a built-in one
  CFont* m_pLeadInFont = nullptr;
  UINT m_nIcon;
};
