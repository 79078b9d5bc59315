// The Favorites pane.
#pragma once

#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/favorites_drag.h"

// Shows the favourites as a tree, opens them and moves them between folders. It reads the disk when
// somebody looks at it first; a change by another program sends it back to that state, one by the
// browser itself is only entered.
class CFavoritesView : public CTreeCtrl, private CDropTarget {
  DECLARE_DYNCREATE(CFavoritesView)
 public:
  void ReloadFolder();  // the profile has changed

 protected:
  CFavoritesView();
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void PostNcDestroy() override { delete this; }

  int OnCreate(LPCREATESTRUCT description) override;
  void OnPaint() override;
  void OnDestroy() override;
  void OnSetFocus(CWnd* before) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  void OnOrganizeFavorites();
  void OnBeginDrag(NMHDR* notice, LRESULT* result);
  LRESULT OnFavoritesChanged(WPARAM change, LPARAM);
  LRESULT OnFavoritesReload(WPARAM, LPARAM);
  LRESULT OnFavoritesBeginDrag(WPARAM data, LPARAM picture);
  DECLARE_MESSAGE_MAP()

 private:
  DROPEFFECT OnDragEnter(CWnd* window, DraggedFavorites dragged, DWORD keys, CPoint point) override;
  DROPEFFECT OnDragOver(CWnd* window, DraggedFavorites dragged, DWORD keys, CPoint point) override;
  void OnDragLeave(CWnd* window) override;
  BOOL OnDrop(CWnd* window, DraggedFavorites dragged, DROPEFFECT effect, CPoint point) override;

  bool EnsureLoaded();  // true when it had to read the disk
  void Unload();
  bool MatchesDisk(const CString& path, HTREEITEM item) const;
  void ReadFolder(const CString& path, HTREEITEM item);
  HTREEITEM InsertRoot();
  HTREEITEM InsertFavorite(const CString& name, HTREEITEM parent, HTREEITEM after);
  HTREEITEM InsertFolder(const CString& name, HTREEITEM parent, HTREEITEM after);
  HTREEITEM PlaceFor(const CString& name, bool isFavorite, HTREEITEM parent) const;
  bool IsFavorite(HTREEITEM item) const { return item && GetItemData(item) == 1; }
  HTREEITEM FindItem(const CString& path, bool isFavorite) const;
  void Add(const CString& path, bool isFavorite);
  void Remove(const CString& path, bool isFavorite);
  CString PathOf(HTREEITEM item) const;
  bool Open(HTREEITEM item);
  void SetDropTarget(HTREEITEM item);

  CString m_strFolder;
  bool m_bLoaded = false;
  HTREEITEM m_dragged;  // null: nothing, or what was dragged is gone
  HTREEITEM m_target;
  CFavoritesDragImage m_dragImage;
  CFavoritesDropTarget m_dropTarget{*this};
  CImageList m_images;
};
