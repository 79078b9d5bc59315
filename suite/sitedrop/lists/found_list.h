// What a search has found.
#pragma once

#include "suite/sitedrop/lists/file_list.h"

// Its files can be looked at and dragged to the other side; changes are made where they lie.
class CFoundList : public sitedrop::CFileListCtrl {
 public:
  void Fill(const CString&) override {}
  void MoveUp() override {}
  void Delete() override {}
  void NewFolder() override {}
  void MoveTo() override {}
  BOOL MoveFiles(const CString&, const CFileDataList&) override { return FALSE; }
  BOOL RenameItem(CFileData&, const CString&) override { return FALSE; }
  void Open(const CFileData&) override {}

 protected:
  void OnContextMenu(CWnd*, CPoint) override {}
  DECLARE_MESSAGE_MAP()
};
