// The page with the fields of one link.
#pragma once

#include "suite/dockbar/dialogs/link_sheet.h"

class CLinkPage : public CLinkSheetPage {
 public:
  // A new link of this kind, or a copy of `edited`.
  explicit CLinkPage(int kind, const CABarLink* edited = nullptr);
  BOOL BuildLink() override;

 protected:
  BOOL OnInitDialog() override;
  void OnBrowse();
  void OnLeaveCommand();
  void OnChangeIcon();
  DECLARE_MESSAGE_MAP()

 private:
  void SetLabels();
  void FillFolders();
  void ShowIcon();
  void TakeIconOfCommand();
  void BrowseForFile();
  void ChooseBookmark();
  CString TextOf(int id) const;
  bool Refuse(UINT textId, int field);

  const int m_nKind;
  const CABarLink* const m_pEdited;
  CString m_strIconFile;
  int m_nIconIndex = 0;
  BOOL m_bOwnIcon = FALSE;  // chosen by hand: it stays
  CStatic m_wndIcon;
};
