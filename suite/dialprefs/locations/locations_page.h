#pragma once

#include "suite/dialprefs/locations/location_item.h"
#include "suite/prefskit/edited_page.h"

// All dialing locations with their access numbers. Most commands take effect at once; what is
// changed of the numbers waits until the page is applied.
class CLocationsPage : public CEditedPage {
 public:
  CLocationsPage();
  BOOL OnSetActive(void* data) override;
  BOOL OnApply() override;

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;

  void OnPhoneNumbers();
  void OnAddLocation();
  void OnProperties();
  void OnDelete();
  void OnSetAsDefault();

  void OnSelectionChanged(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  void OnRightClick(NMHDR* notice, LRESULT* result);
  void OnKeyDown(NMHDR* notice, LRESULT* result);
  void OnBeginEdit(NMHDR* notice, LRESULT* result);
  void OnEndEdit(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void FillTree(const CString& selected);
  void EmptyTree();
  HTREEITEM InsertLocation(const CLocation& location, HTREEITEM after);
  void FillNumbers(HTREEITEM item);
  void DeleteTreeItem(HTREEITEM item);
  void ReplaceItem(HTREEITEM item, const CLocation& location);
  CLocationTreeItem& DataOf(HTREEITEM item) const;
  // A number's location for a number.
  HTREEITEM GetSelectedLocation() const;
  HTREEITEM FindItem(const CString& name) const;

  void ShowDefault();
  void UpdateButtons();
  void ShowMenu(HTREEITEM item);
  void RunCommand(UINT command, HTREEITEM item);

  bool SaveBeforeProperties(CLocationTreeItem& data);  // false: not now
  void DeleteNumber(HTREEITEM item);
  void DeleteLocation(HTREEITEM item);
  bool Rename(HTREEITEM item, const CString& name);  // false: it is to be edited again
  // After the user was asked about a location without numbers. False: stop.
  bool GetNumbersFor(HTREEITEM item, bool& removed);
  int Ask(UINT textId, const CString& name, UINT type, UINT buttonsId = 0);

  CTreeCtrl m_tree;
};
