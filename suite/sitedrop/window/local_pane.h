// The left half of the WebSpace window: this computer's files.
#pragma once

#include "suite/sitedrop/dialogs/find_dialog.h"
#include "suite/sitedrop/lists/local_file_list.h"
#include "suite/sitedrop/lists/path_combo.h"
#include "suite/skinframe/skinframe.h"

class CLocalDrives : public CBaseFormView {
  DECLARE_DYNCREATE(CLocalDrives)
 public:
  CLocalFileList& GetList() { return m_list; }
  void ShowFolder(const CString& folder);
  // True: a search had to be ended; its window tells the frame when it is gone.
  bool StopFind();

 protected:
  CLocalDrives();
  void OnInitialUpdate() override;
  void OnSize(UINT type, int width, int height) override;
  void OnDriveChosen();
  void OnTransfer(UINT command);
  LRESULT OnFolderChanged(WPARAM, LPARAM);
  LRESULT OnIdleUpdate(WPARAM, LPARAM);
  LRESULT OnFilesDropped(WPARAM, LPARAM files);
  void OnFind();
  void OnNewFolder() { m_list.NewFolder(); }
  void OnDelete() { m_list.Delete(); }
  void OnRefresh() { m_list.Refresh(); }
  void OnProperties() { m_list.ShowProperties(); }
  void OnUpdateSelected(CCmdUI* item) { item->Enable(m_list.HasSelected()); }
  void OnSelectAll() { m_list.SelectAll(); }
  void OnViews() { m_list.CycleViewStyle(); }
  void OnViewStyle(UINT command);
  DECLARE_MESSAGE_MAP()

 private:
  void FillDrives();
  void ShowInCombo();
  void LayOut();

  CLocalFileList m_list;
  CPathCombo m_drives;
  std::vector<CPathCombo::Root> m_roots;
  CFont m_fontTitle;
  CImageList m_images;
  CToolTipCtrl m_tips;
  CLocalFindDlg* m_pFind = nullptr;  // frees itself; its window may be gone
  HWND m_findWindow;
};
