#pragma once

#include <memory>

#include "suite/skinframe/skinframe.h"

class CMailFolderTreeCtrl;

// Asks for the name of a mail folder. An empty name counts as cancelled.
class CFolderNameDlg : public CEDialog {
 public:
  CString GetFolderName() const { return m_strName; }

 protected:
  CFolderNameDlg(UINT templateID, CWnd* parent);
  BOOL OnInitDialog() override;
  void DoDataExchange(CDataExchange* exchange) override;
  void OnOK() override;

  CString m_strName;
};

// A new name for a folder, or the name of a new one.
class CRenameFolderDlg : public CFolderNameDlg {
 public:
  CRenameFolderDlg(BOOL rename, const char* name, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;

 private:
  const BOOL m_bRename;
};

// The name of a new folder and where it goes.
class CNewFolderDlg : public CFolderNameDlg {
 public:
  explicit CNewFolderDlg(CWnd* parent);
  ~CNewFolderDlg() override;
  DWORD GetParentFolderID() const { return m_dwParentFolderID; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnUpdateOK(CCmdUI* item);
  LRESULT OnKickIdle(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  std::unique_ptr<CMailFolderTreeCtrl> m_pTree;
  DWORD m_dwParentFolderID = 0xFFFFFFFF;
};
