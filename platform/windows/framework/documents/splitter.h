// A window divided into rows and columns of panes by bars that can be dragged. Its last row and
// column take what is left.
#pragma once

#include "platform/windows/framework/frames/frame.h"

// Rows and columns are kept in two like arrays and handled by paired methods, so a change to one
// direction usually needs its twin. CreateStatic makes an empty grid of fixed size; Create makes a
// dynamic one that splits and closes by itself. SetRowInfo and SetColumnInfo only note wishes, and
// RecalcLayout must follow.
class CSplitterWnd : public CWnd {
  DECLARE_DYNCREATE(CSplitterWnd)
 public:
  CSplitterWnd();

  using CWnd::Create;
  // A fixed number of panes, which the caller fills with CreateView.
  BOOL CreateStatic(CWnd* parent, int rows, int columns, DWORD style = WS_CHILD | WS_VISIBLE,
                    UINT id = AFX_IDW_PANE_FIRST);
  // One pane that the person may split, into at most 2 x 2.
  BOOL Create(CWnd* parent, int maxRows, int maxColumns, SIZE minimum, CCreateContext* context,
              DWORD style = WS_CHILD | WS_VISIBLE | WS_HSCROLL | WS_VSCROLL | SPLS_DYNAMIC_SPLIT,
              UINT id = AFX_IDW_PANE_FIRST);
  virtual BOOL CreateView(int row, int column, CRuntimeClass* viewClass, SIZE size,
                          CCreateContext* context);

  int GetRowCount() const { return m_nRows; }
  void GetRowInfo(int row, int& size, int& minimum) const;
  void SetRowInfo(int row, int size, int minimum);
  void GetColumnInfo(int column, int& size, int& minimum) const;
  void SetColumnInfo(int column, int size, int minimum);
  // Null where the place has no pane.
  CWnd* GetPane(int row, int column) const;
  BOOL IsChildPane(CWnd* window, int* row, int* column) const;
  int IdFromRowCol(int row, int column) const;
  virtual void RecalcLayout();

  virtual CWnd* GetActivePane(int* row = nullptr, int* column = nullptr);
  virtual void SetActivePane(int row, int column, CWnd* window = nullptr);
  virtual BOOL CanActivateNext(BOOL previous = FALSE);
  virtual void ActivateNext(BOOL previous = FALSE);

  // True if a split was made or a bar is now being moved.
  BOOL DoKeyboardSplit();
  virtual BOOL SplitRow(int top);
  virtual BOOL SplitColumn(int left);
  virtual void DeleteRow(int row);
  virtual void DeleteColumn(int column);
  virtual void DeleteView(int row, int column);
  // CView greys the split command while this is true, so that a second drag can't start on top of
  // the first.
  BOOL IsTracking() const { return m_bTracking; }

  enum ESplitType { splitBox, splitBar, splitIntersection, splitBorder };
  virtual void OnDrawSplitter(CDC* context, ESplitType type, const CRect& rect);
  virtual void OnInvertTracker(const CRect& rect);

  static constexpr DWORD SPLS_DYNAMIC_SPLIT = 1;

 protected:
  // HitTest returns these codes. A vSplitterBar lies between rows and moves up and down; an
  // hSplitterBar lies between columns and moves sideways. Each range has room for 15 bars, and the
  // crossings for 15 x 15 = 225, from 301 to 525.
  enum HitTestValue {
    noHit = 0,
    vSplitterBox = 1,
    hSplitterBox = 2,
    bothSplitterBox = 3,
    vSplitterBar1 = 101,
    vSplitterBar15 = 115,
    hSplitterBar1 = 201,
    hSplitterBar15 = 215,
    splitterIntersection1 = 301,
    splitterIntersection225 = 525,
  };
  virtual int HitTest(CPoint point) const;
  virtual void StartTracking(int hit);
  virtual void StopTracking(BOOL accept);
  virtual void TrackRowSize(int y, int row);
  virtual void TrackColumnSize(int x, int column);
  virtual void GetHitRect(int hit, CRect& rect);
  virtual void SetSplitCursor(int hit);
  void GetInsideRect(CRect& rect) const;

  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  void OnPaint() override;
  // OnPaint fills the border and the bars, and the panes paint themselves, so erasing first would
  // only flicker.
  BOOL OnEraseBkgnd(CDC*) override { return FALSE; }
  void OnSize(UINT type, int width, int height) override;
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnCancelMode() override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  DECLARE_MESSAGE_MAP()

  struct CRowColInfo {
    int nMinSize = 0;    // below it the pane is not shown
    int nIdealSize = 0;  // as wished
    int nCurSize = 0;    // as it is; 0: not shown
  };
  // Null in a fixed splitter, which is one reason why it can't be split.
  CRuntimeClass* m_pDynamicViewClass = nullptr;
  int m_nMaxRows = 0;
  int m_nMaxCols = 0;
  int m_cxSplitter;  // a bar
  int m_cySplitter;
  // Also the thickness with which a bar is drawn and hit.
  int m_cxSplitterGap;  // between two panes
  int m_cySplitterGap;
  // Zero for a splitter inside another one, unless WS_BORDER was asked for.
  int m_cxBorder;
  int m_cyBorder;
  // The rows in use, never more than m_nMaxRows.
  int m_nRows = 0;
  int m_nCols = 0;
  // Has m_nMaxRows entries; those from m_nRows on wait for a split.
  std::vector<CRowColInfo> m_pRowInfo;
  std::vector<CRowColInfo> m_pColInfo;
  BOOL m_bTracking = FALSE;
  BOOL m_bTracking2 = FALSE;  // both directions
  // From the pointer to the bar's corner, added to each mouse position.
  CPoint m_ptTrackOffset;
  // The inside of the splitter when the drag began, in client coordinates like the trackers.
  CRect m_rectLimit;
  CRect m_rectTracker;
  // The bar between columns in a crossing; it means something only while m_bTracking2 is set.
  CRect m_rectTracker2;
  // The code of the bar last picked up. StopTracking works out from it which row or column to
  // change.
  int m_htTrack = 0;

 private:
  BOOL CreateCommon(CWnd* parent, SIZE minimum, DWORD style, UINT id);
  void LayoutRowCol(std::vector<CRowColInfo>& info, int count, int size, int gap) const;
  CRect PaneRect(int row, int column) const;
};
