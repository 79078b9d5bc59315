#pragma once

#include <memory>

#include "suite/postview/dialogs/select_folder_client.h"
#include "suite/skinframe/skinframe.h"

class CMailFolderTreeCtrl;

// Lets the person choose a mail folder, among those that the client allows.
class CSelectFolderDlg : public CEDialog {
 public:
  static constexpr DWORD noFolder = 0xFFFFFFFF;

  CSelectFolderDlg(const char* caption, const char* prompt, DWORD folder,
                   CSelectFolderClient* client, CWnd* parent);
  ~CSelectFolderDlg() override;

  DWORD GetSelectedFolderID() const;  // while it is open: where the person is

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  void OnUpdateOK(CCmdUI* item);
  LRESULT OnKickIdle(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strCaption;
  const CString m_strPrompt;
  const DWORD m_dwInitialFolderID;
  CSelectFolderClient* const m_pClient;
  std::unique_ptr<CMailFolderTreeCtrl> m_pTree;
  DWORD m_dwFolderID = noFolder;
  BOOL m_bClosed = FALSE;
};
