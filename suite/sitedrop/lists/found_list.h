// What a search has found.
#pragma once

#include "suite/sitedrop/lists/local_file_list.h"

// On this computer: all that can be done with a file, where it lies.
class CLocalFoundList : public CLocalFileList {
 public:
  void Refresh() override;  // without what is gone
  void NewFolder() override {}
};

// On a site: its files can be looked at and dragged to this computer.
class CSiteFoundList : public sitedrop::CFileListCtrl {
 public:
  void Fill(const CString&) override {}
  void Refresh() override {}
  void MoveUp() override {}
  void Delete() override {}
  void NewFolder() override {}
  void MoveTo() override {}
  BOOL MoveFiles(const CString&, const CFileDataList&) override { return FALSE; }
  BOOL RenameItem(CFileData&, const CString&) override { return FALSE; }
  void Open(const CFileData&) override {}

 protected:
  BOOL HasGenericIcons() const override { return TRUE; }
  void OnContextMenu(CWnd*, CPoint) override {}
  DECLARE_MESSAGE_MAP()
};
