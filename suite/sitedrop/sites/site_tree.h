// The folders and sites of the Site Manager.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"
#include "platform/windows/framework/ole_drop.h"
#include "suite/sitedrop/sites/site_file.h"

class FtpProfileTree;

// Takes what is dragged within the tree.
class CSiteDropTarget : public COleDropTarget {
 public:
  explicit CSiteDropTarget(FtpProfileTree& tree) : m_tree(tree) {}
  DROPEFFECT OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint point) override;
  DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint point) override;
  void OnDragLeave(CWnd*) override;
  BOOL OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint point) override;

 private:
  FtpProfileTree& m_tree;
};

// A folder has no site; folders stand before sites. The user's own web space is always there and
// never stored.
class FtpProfileTree : public CTreeCtrl {
 public:
  FtpProfileTree() : m_dropTarget(*this) {}
  ~FtpProfileTree() override;

  void Initialize();
  void Show(const SiteFolder& top, const FtpSiteValues& webSpace);
  SiteFolder GetFolders() const;  // without the own web space

  FtpSiteValues* GetSite(HTREEITEM item) const;  // null for a folder
  bool IsFixed(HTREEITEM item) const { return item == m_top || item == m_webSpace; }
  bool IsWebSpace(HTREEITEM item) const { return item == m_webSpace; }
  HTREEITEM FindSite(const CString& name, HTREEITEM except = HTREEITEM()) const;
  HTREEITEM AddSite(HTREEITEM folder, const FtpSiteValues& site);
  HTREEITEM AddFolder(HTREEITEM parent, const CString& name);
  HTREEITEM GetFolderFor(HTREEITEM item) const;  // where something new belongs
  void Delete(HTREEITEM item);
  void Sort(HTREEITEM folder);

  void BeginDrag(HTREEITEM item);
  bool CanDropOn(HTREEITEM target) const;
  void DropOn(HTREEITEM target);
  void Highlight(HTREEITEM item) { SendMessage(TVM_SELECTITEM, TVGN_DROPHILITE, item.number()); }

 protected:
  void OnDestroy() override;
  DECLARE_MESSAGE_MAP()

 private:
  void ShowFolder(HTREEITEM item, const SiteFolder& folder);
  SiteFolder FolderAt(HTREEITEM item) const;

  std::vector<std::unique_ptr<FtpSiteValues>> m_sites;  // what the items point to
  HTREEITEM m_top;
  HTREEITEM m_webSpace;
  HTREEITEM m_dragged;
  CImageList m_images;
  CSiteDropTarget m_dropTarget;
};
