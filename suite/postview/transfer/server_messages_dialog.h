// The messages that lie on the mail server of an account, listed without receiving them.
#pragma once

#include <vector>

#include "suite/postcore/transfer/server_messages.h"
#include "suite/skinframe/skinframe.h"

// Each row's data is its CMessageHeader, which belongs to the dialog.
class CMessageHeadersListCtrl : public CListCtrl {
 public:
  bool Initialize();
  void AddHeader(CMessageHeader* header);
  const CMessageHeader& GetHeader(int row) const;
  void SortByColumn(int column, BOOL ascending);
  void EnableHeader(BOOL enable) { m_header.EnableWindow(enable); }

  virtual int CompareItems(const CString& first, const CString& second,
                           const CMessageHeader* firstHeader, const CMessageHeader* secondHeader,
                           int column) const;

 protected:
  void OnColumnClick(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  CEFlatHeaderCtrl m_header;
  int m_nSortColumn = 0;
  BOOL m_bAscending = TRUE;
};

class CShowMessagesOnServerDlg : public CEDialog {
 public:
  explicit CShowMessagesOnServerDlg(CWnd* parent);
  ~CShowMessagesOnServerDlg() override;

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;
  void OnStartDownload();
  void OnStopDownload();
  void OnDeleteSelected();
  LRESULT OnServerHeader(WPARAM header, LPARAM lParam);
  LRESULT OnHeadersDone(WPARAM wParam, LPARAM lParam);
  LRESULT OnDeleted(WPARAM isDone, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  enum EState { idle, downloading, deleting };

  void FillAccounts();
  void ClearHeaders();
  const TMailAccount* GetAccount() const;  // null: none is chosen
  void ShowState(EState state);

  CMessageHeadersListCtrl m_list;
  std::vector<TMailAccount> m_accounts;  // as in the combo box
  std::vector<std::unique_ptr<CMessageHeader>> m_headers;
  EState m_eState = idle;
};
