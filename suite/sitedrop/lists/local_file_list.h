// Files on this computer's disks.
#pragma once

#include "suite/sitedrop/lists/file_list.h"

class CLocalFileList : public sitedrop::CFileListCtrl {
 public:
  void Fill(const CString& folder) override;
  void MoveUp() override;
  void Delete() override;
  void NewFolder() override;
  void MoveTo() override;
  BOOL MoveFiles(const CString& folder, const CFileDataList& files) override;
  BOOL RenameItem(CFileData& item, const CString& name) override;
  void Open(const CFileData& item) override;

 protected:
  void OnDropFiles(HDROP drop) override;  // copies them here
  DECLARE_MESSAGE_MAP()
};
