#include "suite/webpane/favorites/favorites_lists.h"

#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/resource.h"

namespace {

void loadImages(CImageList& images) {
  constexpr int size = 16, grow = 16;
  images.DeleteImageList();
  images.Create(UINT{IDB_FAVORITES}, size, grow, RGB(255, 0, 255));
}

}  // namespace

BEGIN_MESSAGE_MAP(CFavoritesTreeCtrl, CDirectoryTreeCtrl)
ON_WM_RBUTTONDOWN()
ON_WM_SETFOCUS()
END_MESSAGE_MAP()

void CFavoritesTreeCtrl::RetrieveImageList() {
  loadImages(m_ImageList);
  SetImageList(&m_ImageList, TVSIL_NORMAL);
}

BOOL CFavoritesTreeCtrl::IncludeFolder(const char* name) { return !IsChannelsFolder(name); }

void CFavoritesTreeCtrl::OnRButtonDown(UINT, CPoint point) {
  if (const HTREEITEM item = HitTest(point)) SelectItem(item);
}

void CFavoritesTreeCtrl::OnSetFocus(CWnd* before) {
  GetParent()->SendMessage(WM_FAVORITES_TREE_FOCUS);
  CDirectoryTreeCtrl::OnSetFocus(before);
}

void CFavoritesListCtrl::RetrieveImageList() {
  loadImages(m_ImageList);
  SetImageList(&m_ImageList, LVSIL_SMALL);
}
