// The suite's list with columns.
#pragma once

#include "suite/skinframe/controls/flat_header.h"

// Sorts by a click on a heading, toggles check boxes and keeps the widths of its columns in the
// program's settings.
class EXPORTED CEListCtrl : public CListCtrl {
 public:
  // The rows from `low` to `high` (-1: the last). FALSE: there is nothing to sort.
  BOOL SortTextItems(int column, BOOL ascending, BOOL setSortImage = TRUE, int low = 0,
                     int high = -1);

  BOOL BuildColumns(int count, int* widths, int* stringIds);
  BOOL SetColumnWidth(int column, int width);  // 0: the kept width, else what the texts need
  void AutoSizeColumn(int column);
  void SaveColumnState(CString section, CString entry);  // names the setting
  void SaveColumnWidths();
  void LoadColumnWidths();
  int GetRegColumnWidth(int column);

  void SetExtendedStyle(DWORD styles);  // only adds styles
  int ChangeItemState(int item, int state);
  void SetEmptyText(const CString& text);  // what the list says while it has no rows

  void PreSubclassWindow() override;

 protected:
  int OnCreate(CREATESTRUCT* description) override;
  void OnDestroy() override;
  void OnLButtonDown(UINT flags, CPoint point) override;
  void OnKeyDown(UINT key, UINT repeats, UINT flags) override;
  void OnPaint();
  void OnItemclick(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  bool TakeOverHeader();
  void ClickCheckBox(int row);
  void SwapRows(int first, int second);

  int m_nSortColumn = -1;
  BOOL m_bAscending = TRUE;
  BOOL m_bSaveState = FALSE;
  BOOL m_bBoldHeader = FALSE;
  CString m_strSection;
  CString m_strEntry;
  CString m_strEmptyText;
  bool m_bSaysEmpty = false;  // the text can be seen
  CEFlatHeaderCtrl m_header;
};
