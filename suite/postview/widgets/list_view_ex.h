// A view of rows with columns, drawn here: what is selected is highlighted from edge to edge.
#pragma once

#include "platform/windows/framework/framework.h"

class CListViewEx : public CListView {
  DECLARE_DYNCREATE(CListViewEx)
 public:
  virtual void DrawItem(LPDRAWITEMSTRUCT item);

 protected:
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  void OnKillFocus(CWnd* next) override;
  BOOL OnItemChanged(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void RedrawRow(int row);
  void RedrawSelection();
  void DrawImages(CDC& context, CRect& cell, const LVITEM& item, BOOL isHighlighted) const;
  void DrawCells(CDC& context, CRect row, int left, int index) const;

  int m_nClientWidth = 0;
};
