#pragma once

#include "suite/dialjournal/dialjournal.h"
#include "suite/prefskit/edited_page.h"

// The journal of connections, the newest first. The attempts of one connection are a group that a
// double click on its picture or the space key opens and closes.
class CEventLogPage : public CEditedPage {
 public:
  CEventLogPage();
  BOOL OnSetActive(void* data) override;
  BOOL OnApply() override;

 protected:
  BOOL OnInitDialog() override;
  void OnClearLog();
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnKeyDown(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void FillList();
  void InsertRow(int row, const CLogEntry& entry, int image);
  void TurnGroup(int row);
  void OpenGroup(int row);
  void CloseGroup(int row);
  int GetImage(int row) const;

  CEListCtrl m_list;
  CImageList m_images;
};
