// Files on this computer's disks. What other programs change in the folder shows by itself.
#pragma once

#include "suite/sitedrop/lists/file_list.h"

class CLocalFileList : public sitedrop::CFileListCtrl {
 public:
  ~CLocalFileList() override { StopWatching(); }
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
  void OnTimer(UINT_PTR timer) override;
  DECLARE_MESSAGE_MAP()

 private:
  void Watch();
  void StopWatching();

  HANDLE m_changes = INVALID_HANDLE_VALUE;
  BOOL m_bChanged = FALSE;  // and the list doesn't show it
};
