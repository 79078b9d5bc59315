// A line of text in a window of its own while a program is busy.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

// Made by the first DoIt, then shown, changed and hidden as often as needed. It is painted at once,
// so it is visible though the caller's thread has no time for messages.
class EXPORTED CUpdateDlg : public CEDialog {
 public:
  explicit CUpdateDlg(CWnd* parent = nullptr);
  ~CUpdateDlg() override;

  // The caption is the program's name, with `setup` in the words of an installation.
  void DoIt(CWnd* parent, const char* text, UINT textId, const char* appName, BOOL setup,
            HICON icon = nullptr);
  void DoIt(CWnd* parent, UINT textId, const char* appName, BOOL setup, HICON icon = nullptr);
  void SetText(const char* text);
  HICON SetDisplayIcon(HICON icon);  // gives the icon before
  void HideIt();

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;

 private:
  CString m_strText;
  CStatic m_icon;
  CString m_strAppName;
  BOOL m_bCreated = FALSE;
};
