// Putting favourites in order.
#pragma once

#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/favorites_dialog.h"
#include "suite/webpane/favorites/favorites_drag.h"
#include "suite/webpane/favorites/favorites_lists.h"

// Folders on the left, the favourites of the selected one on the right. Each change is made on disk
// at once and told to the Favorites pane.
class COrganizeFavoritesDlg : public CFavoritesDialog, private CDropTarget {
 public:
  // For the profile's favourites; the Favorites menu follows.
  static void Run(CWnd* parent);

  COrganizeFavoritesDlg(const CString& favorites, CWnd* parent);
  ~COrganizeFavoritesDlg() override;
  bool HasChanged() const { return m_bChanged; }
  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnOK() override;  // Enter ends an edit first
  void OnCancel() override;
  void OnContextMenu(CWnd* window, CPoint screen) override;

  // Buttons: for the selected favourites, else for the folder
  void OnMove();
  void OnDelete();
  void OnRename();
  void OnEdit();
  void OnNewFolder();
  void OnMoveFavorites();
  void OnDeleteFavorites();
  void OnRenameFavorite();
  void OnEditFavorite();
  void OnMoveFolder();
  void OnDeleteFolder();
  void OnRenameFolder();

  void OnFolderSelected(NMHDR* notice, LRESULT* result);
  void OnBeginFolderEdit(NMHDR* notice, LRESULT* refuse);
  void OnEndFolderEdit(NMHDR* notice, LRESULT* accept);
  void OnEndFavoriteEdit(NMHDR* notice, LRESULT* accept);
  void OnDragFolder(NMHDR* notice, LRESULT* result);
  void OnDragFavorites(NMHDR* notice, LRESULT* result);
  LRESULT OnFavoritesBeginDrag(WPARAM data, LPARAM picture);
  LRESULT OnTreeFocus(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  DROPEFFECT OnDragEnter(CWnd* window, DraggedFavorites dragged, DWORD keys, CPoint point) override;
  DROPEFFECT OnDragOver(CWnd* window, DraggedFavorites dragged, DWORD keys, CPoint point) override;
  void OnDragLeave(CWnd* window) override;
  BOOL OnDrop(CWnd* window, DraggedFavorites dragged, DROPEFFECT effect, CPoint point) override;

  bool HasSelectedFavorites() const;
  std::vector<int> SelectedFavorites() const;
  CString FirstSelected() const;
  CString PathOf(HTREEITEM item);
  void RemoveFromList(const std::vector<int>& indexes);
  void MoveFavorites(const std::vector<int>& indexes, const CString& folder);
  void MoveFolder(HTREEITEM item, const CString& folder);
  void Changed(const FavoritesChange& change);
  void SetDropTarget(HTREEITEM item);

  CFavoritesTreeCtrl m_folders;
  CFavoritesListCtrl m_favorites;
  CString m_strRoot;
  CString m_strFolder;  // whose favourites are listed
  bool m_bChanged = false;
  HACCEL m_hAccelerators;
  HTREEITEM m_draggedFolder;
  HTREEITEM m_target;
  CFavoritesDragImage m_dragImage;
  CFavoritesDropTarget m_dropTarget{*this};
};
