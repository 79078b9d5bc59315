/*
 * Declares the notifier's main window and the report on refused people, which also serves runs
 * without that window. The dialog works directly on the caller's CNotice, so its changes to people
 * and letter are there at once, not just after OK.
 */
#pragma once

#include "suite/import/notify/notice.h"
#include "suite/import/notify/resource.h"
#include "suite/import/shared/check_list.h"
#include "suite/skinframe/dialogs/narration.h"
#include "suite/skinframe/skinframe.h"

inline constexpr char notifierTitle[] = "Quorvanta Notify 5.0";

// Says whom the letter will never reach.
void tellWhoIsRefused(CWnd* parent);

// Whom to tell the new address, and what.
class CNotifyDlg : public CEDialog {
 public:
  // The notice is kept by reference and has to outlive the dialog.
  explicit CNotifyDlg(CNotice& notice);

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnTimer(UINT_PTR timer) override;
  void OnDestroy() override;
  // The Enter key sends too, instead of just closing the dialog.
  void OnOK() override { OnSend(); }
  void OnAdd();
  void OnRemove();
  void OnEditMessage();
  void OnSend();
  LRESULT OnShown(WPARAM, LPARAM);
  LRESULT OnExitNow(WPARAM level, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  void PlayClip();
  void AddRow(const CAddressEntry& person);
  void RemoveRow(int row);
  void UpdateButtons();
  bool TakeOldAddress();  // False: the user was told what is missing
  int Tell(UINT textId, const char* caption, UINT type) {
    return MessageBox(CString(MAKEINTRESOURCE(static_cast<int>(textId))), caption, type);
  }

  CNotice& m_notice;
  HICON m_hIcon;
  CListCtrlEx m_lstPeople;
  CNarration m_narration;
  // Lasts as long as the dialog; the next run asks again.
  BOOL m_bAsksBeforeRemoving = TRUE;
  // While it is set, OnExitNow denies a request to quit.
  BOOL m_bSending = FALSE;
};
