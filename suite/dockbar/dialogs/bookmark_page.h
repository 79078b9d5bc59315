// The bookmarks of one browser, in their groups.
#pragma once

#include <map>
#include <string>

#include "suite/dockbar/dialogs/link_sheet.h"
#include "suite/interfaces/converter.h"

class CBookmarkPage : public CLinkSheetPage {
 public:
  CBookmarkPage(IConverter* source, DWORD flags, const CString& title);
  BOOL BuildLink() override;
  BOOL OnSetActive(void* data) override;

 protected:
  BOOL OnInitDialog() override;
  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  void OnExpanded(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  enum Image { rootImage, closedGroup, openGroup, linkImage };

  void Fill();
  void AddBookmark(const CString& group, const CString& title, const CString& address);
  HTREEITEM FindGroup(const CString& path);
  void ShowSelection();
  const CString* GetSelectedAddress() const;

  CComPtr<IConverter> m_source;
  const DWORD m_dwFlags;
  const CString m_strTitle;
  CTreeCtrl m_tree;
  CImageList m_images;
  std::map<std::string, HTREEITEM> m_groups;  // by path, without a backslash at its end
  CStringArray m_addresses;                   // an item's data is its place here; -1: a group
};
