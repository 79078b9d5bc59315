// The window around the pages that make a link.
#pragma once

#include "suite/dockbar/links/link_folder.h"
#include "suite/skinframe/skinframe.h"

// OK asks the active page for its link and closes only when there is one.
class CLinkSheet : public CEDialog {
 public:
  CLinkSheet(const CString& caption, CWnd* owner);

  // What the pages offer as folders; with one name there is no choice.
  CStringArray m_folderNames;
  int m_nFolder = 0;
  BOOL m_bCanChooseFolder = TRUE;
  // Filled by the page.
  std::unique_ptr<CABarLink> m_link;

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  virtual void AddPages(CETabCtrl& tabs) = 0;
  DECLARE_MESSAGE_MAP()

  CETabCtrl m_tabs;

 private:
  CString m_strCaption;
};

// A page of such a window.
class CLinkSheetPage : public CETabPage {
 public:
  using CETabPage::CETabPage;
  // FALSE: something is missing, and the user knows.
  virtual BOOL BuildLink() = 0;

 protected:
  CLinkSheet& GetSheet() { return static_cast<CLinkSheet&>(*GetParent()); }
};
