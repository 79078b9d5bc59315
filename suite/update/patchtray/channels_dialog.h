// The channels that the computer gets its updates from, and what the user can do with them.
#pragma once

#include "suite/skinframe/skinframe.h"
#include "suite/update/patchcore/patchcore.h"

class CChannelsDlg : public CEDialog {
 public:
  CChannelsDlg(CUpdateMng& manager, CWnd* parent);

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnUpdateNow();
  void OnUndo();
  void OnSubscribe() { Subscribe(GetSelected(), TRUE); }
  void OnUnsubscribe() { Subscribe(GetSelected(), FALSE); }
  void OnHelpButton();
  void OnRowChanged(NMHDR* notice, LRESULT* result);
  LRESULT OnChannelState(WPARAM channel, LPARAM);
  LRESULT OnUpdateStarted(WPARAM channel, LPARAM);
  LRESULT OnActionDone(WPARAM channel, LPARAM);
  LRESULT OnChannelAdded(WPARAM channel, LPARAM);
  LRESULT OnScheduleChanged(WPARAM channel, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  enum Column { columnName, columnSubscription, columnState, columnLastUpdate, columnLastAction };

  void AddColumns();
  void Fill();
  bool HasRow(int channel) const;
  void AddRow(int channel);
  void Refresh();
  void RefreshRow(int row);
  void SetText(int row, Column column, const CString& text);
  void Subscribe(int channel, BOOL isSubscribed);
  void SelectFirst();
  int GetSelected() const;  // -1: none
  void ShowSelected();      // its details, and what can be done with it
  void DisableActions();

  CUpdateMng& m_manager;
  CEListCtrl m_list;
  CImageList m_images;
  BOOL m_bShowsAll = FALSE;  // the silent ones too
  BOOL m_bRefreshing = FALSE;
};
