#pragma once

#include "platform/windows/framework/framework.h"

// What an item's data point to in a list with check boxes.
struct CheckItem {
  BYTE m_bChecked = TRUE;
};

// A list that draws its rows itself, each with a check box where the list was given their pictures,
// and marks a selected row over the list's whole width. Its template has LVS_OWNERDRAWFIXED.
class CListCtrlEx : public CListCtrl {
  DECLARE_DYNCREATE(CListCtrlEx)
 public:
  // Off and on, as the state pictures. The items' data are the owner's CheckItem records from then
  // on.
  void ShowCheckBoxes();

  void Toggle(int item);
  BOOL IsChecked(int item) const { return GetRecord(item)->m_bChecked; }
  // The state that shows what the item's record says.
  void ShowState(int item);

  void DrawItem(LPDRAWITEMSTRUCT description) override;

 protected:
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void OnLButtonDown(UINT flags, CPoint point) override;
  void OnLButtonDblClk(UINT flags, CPoint point) override;
  void OnKeyDown(UINT key, UINT repeats, UINT flags) override;
  void OnSize(UINT type, int width, int height) override;
  void OnSetFocus(CWnd* other) override;
  void OnKillFocus(CWnd* other) override;
  DECLARE_MESSAGE_MAP()

 private:
  CheckItem* GetRecord(int item) const { return reinterpret_cast<CheckItem*>(GetItemData(item)); }
  bool IsOwnerDrawn() const { return (GetStyle() & LVS_OWNERDRAWFIXED) != 0; }
  void DrawImages(CDC& dc, int item, const CRect& row, bool marked);
  void DrawTexts(CDC& dc, int item, CRect label);
  void RepaintSelection(const CWnd* other);

  CImageList m_checkBoxes;
};
