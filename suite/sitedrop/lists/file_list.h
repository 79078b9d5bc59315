// A list of files and folders: the base of the local and the remote one. Another list of this
// name belongs to the suite's shared controls.
#pragma once

#include <map>
#include <set>

#include "platform/windows/framework/framework.h"
#include "platform/windows/framework/ole_drop.h"
#include "suite/sitedrop/items/file_data.h"

// To the parent. 16024, lParam: a CFileDataList* that was dropped on this list from another one;
// the parent doesn't keep it. 16036: the list shows another folder.
#define WM_FILES_DROPPED 16024
#define WM_FOLDER_CHANGED 16036

namespace sitedrop {

class CFileListCtrl;

// Takes what is dragged from another list of the program.
class CListDropTarget : public COleDropTarget {
 public:
  explicit CListDropTarget(CFileListCtrl& list) : m_list(list) {}
  DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
  DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
  void OnDragLeave(CWnd* window) override;
  BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;

 private:
  const CFileListCtrl* GetSource(COleDataObject* data) const;

  CFileListCtrl& m_list;
};

// Shows one folder, or what was found in many. Folders stand first; a row ".." leads up. What the
// keys and the menu do with files is the derived classes' work.
class CFileListCtrl : public CListCtrl {
 public:
  enum ViewStyle : DWORD { icons = 0, details = 1, smallIcons = 2, list = 3 };

  CFileListCtrl();
  ~CFileListCtrl() override;
  // Found files show their folder and lead nowhere.
  void Initialize(BOOL showsFound);

  virtual void Fill(const CString& folder) = 0;
  virtual void Refresh() { Fill(CString(m_strFolder)); }
  virtual void MoveUp() = 0;
  virtual void Delete() = 0;
  virtual void NewFolder() = 0;
  virtual void MoveTo() = 0;
  // Into a folder of this list's side.
  [[nodiscard]] virtual BOOL MoveFiles(const CString& folder, const CFileDataList& files) = 0;
  [[nodiscard]] virtual BOOL RenameItem(CFileData& item, const CString& name) = 0;
  virtual void Open(const CFileData& item) = 0;

  void Show(const CFileDataList& files, BOOL hasParent);
  void Clear();
  const CString& GetFolder() const { return m_strFolder; }
  const CFileData* GetFile(int row) const;  // null for ".."
  const CFileData* GetFileAt(CPoint point) const;
  int FindFile(const CString& name) const;  // -1: none of that name
  CFileDataList GetSelected() const;
  BOOL HasSelected() const { return GetSelectedCount() > 0; }
  void SelectAll();
  void Rename();  // the selected one, in its place
  void ShowProperties();
  void SetViewStyle(DWORD style);
  void CycleViewStyle();
  DWORD GetViewStyle() const { return m_dwViewStyle; }
  void HighlightDrop(int row);

  static UINT GetDragFormat();

 protected:
  virtual BOOL HasGenericIcons() const { return FALSE; }  // the files aren't on this computer
  int InsertFile(int row, const CFileData& file);
  void EditNewFolder(const CFileData& folder);
  CString GetFreeFolderName(const char* name) const;
  void SetFolder(const CString& folder) { m_strFolder = folder; }
  bool IsEditing() const { return m_bEditing; }
  CWnd* GetNotifyWindow() const { return GetParent(); }

  void OnPaint() override;
  void OnDestroy() override;
  void OnContextMenu(CWnd* window, CPoint point) override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  void OnSetFocus(CWnd* before) override;
  UINT OnGetDlgCode() override;
  void OnColumnClick(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnBeginDrag(NMHDR* notice, LRESULT* result);
  void OnBeginLabelEdit(NMHDR* notice, LRESULT* result);
  void OnEndLabelEdit(NMHDR* notice, LRESULT* result);
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  friend class CListDropTarget;
  enum Column { nameColumn, sizeColumn, timeColumn };
  static int CALLBACK Compare(LPARAM first, LPARAM second, LPARAM list);
  void Sort();
  // What the user has chosen, while the same folder is read anew.
  struct Place {
    std::set<std::string> selected;
    CString focused, top;
  };
  Place GetPlace() const;
  void ReturnTo(const Place& place);
  void EditRow(int row);
  void OpenRow(int row);
  void OpenFocused();
  int GetIcon(const CFileData& file);
  void RunMenu(UINT command);

  CString m_strFolder;  // with a separator at its end
  BOOL m_bShowsFound = FALSE;
  int m_nSortColumn = nameColumn;
  BOOL m_bAscending = TRUE;
  DWORD m_dwViewStyle = details;
  CString m_strShown;  // the folder that the rows are of
  BOOL m_bEditing = FALSE;
  BOOL m_bRenames = FALSE;  // the user has asked for it
  DWORD m_dwFocused = 0;    // when the keyboard came
  int m_nDropRow = -1;
  std::vector<std::unique_ptr<CFileData>> m_files;  // each row's data points to one
  std::map<std::string, int> m_icons;               // by extension
  CListDropTarget m_dropTarget;
};

}  // namespace sitedrop
