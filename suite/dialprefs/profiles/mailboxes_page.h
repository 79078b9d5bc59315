#pragma once

#include "suite/dialprefs/profiles/account_tabs.h"

// The further mailboxes of the account. While the computer is connected, the user can have them
// changed at the registration server, or use one with a profile of its own.
class CMailboxesPage : public CAccountPage {
 public:
  CMailboxesPage() : CAccountPage(IDD_MAILBOXES) {}

 protected:
  BOOL OnInitDialog() override;
  void Show(const CProfile& profile) override;
  BOOL Take(CProfile& profile) override;

  void OnAddAsProfile();
  void OnChangeMailbox();
  void OnRefreshList();
  void OnConnect();
  void OnListChanged(NMHDR* notice, LRESULT* result);
  LRESULT OnFill(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  void ShowWithoutButtons();
  void FillList(const CProfile& profile);
  void UpdateButtons();
  CProfile* GetSelected();  // the edited profile's; null without a choice
  // Asks the registration server for the account's present data, stores them as a profile of this
  // computer and makes that one the default.
  bool Retrieve(CProfile& account);
  void TakeChangedMailbox(const CProfile& before, bool wasProfile, CString& defaultProfile);

  CEListCtrl m_list;
};
