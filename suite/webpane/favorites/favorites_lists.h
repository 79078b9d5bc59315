// The folder tree and the list of favourites in the dialogs.
#pragma once

#include "suite/mfcplus/mfcplus.h"

class CFavoritesTreeCtrl : public CDirectoryTreeCtrl {
 public:
  void RetrieveImageList() override;
  BOOL IncludeFolder(const char* name) override;

 protected:
  void OnRButtonDown(UINT keys, CPoint point) override;  // selects what the menu is for
  void OnSetFocus(CWnd* before) override;                // the parent hears of it
  DECLARE_MESSAGE_MAP()
};

class CFavoritesListCtrl : public CFileListCtrl {
 public:
  void RetrieveImageList() override;
};
