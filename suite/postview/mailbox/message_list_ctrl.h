// The messages of one folder as a list that can be sorted, searched and dragged from. It follows
// what happens in the folder, and stays quick with a hundred thousand messages: the rows are its
// own, the control only knows which are selected.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "suite/postview/mailbox/mail_drag.h"
#include "suite/postview/mailbox/message_loader.h"
#include "suite/postview/mailbox/message_order.h"
#include "suite/postview/mailbox/message_search.h"
#include "suite/skinframe/skinframe.h"

class EXPORTED CMessageListCtrl : public CListCtrl, public CMailDropTarget {
 public:
  static constexpr DWORD noMessage = 0xFFFFFFFF;

  CMessageListCtrl() = default;
  ~CMessageListCtrl() override;
  BOOL Create(CWnd* parent, UINT id);

  void SetFolder(DWORD folder);
  DWORD GetFolderID() const { return m_dwFolderID; }
  int GetItemCount() const { return static_cast<int>(m_rows.size()); }
  const CMessageInfo& GetMessage(int row) const { return *m_rows[static_cast<std::size_t>(row)]; }
  int FindMessage(DWORD message) const;          // its row; -1: none
  CMessageInfo* GetRecord(DWORD message) const;  // null: it isn't there

  std::vector<int> GetSelectedRows() const;
  int GetFirstSelectedRow() const { return GetNextItem(-1, LVNI_SELECTED); }
  void SelectItem(int row, BOOL scroll);
  void SelectAll();
  void DeselectAll();

  BOOL IsLoading() const { return m_pLoader && !m_pLoader->IsSorting(); }
  BOOL IsSearching() const { return m_pSearch != nullptr; }
  void Find();
  void FindNext();
  BOOL HasSearchText() const { return !m_strSearch.IsEmpty(); }

  void DrawItem(LPDRAWITEMSTRUCT item) override;
  void MeasureItem(LPMEASUREITEMSTRUCT item);

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR id) override;
  void OnPaint();
  void OnSize(UINT kind, int width, int height) override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  void OnColumnClick(NMHDR* notice, LRESULT* result);
  void OnBeginDrag(NMHDR* notice, LRESULT* result);
  void OnFindByLetters(NMHDR* notice, LRESULT* result);
  void OnGetDispInfo(NMHDR* notice, LRESULT* result);
  LRESULT OnLoaded(WPARAM number, LPARAM lParam);
  LRESULT OnSearched(WPARAM number, LPARAM lParam);
  LRESULT OnUpdateRows(WPARAM, LPARAM) { return UpdateRows(), 0; }
  LRESULT OnHearsFolder(WPARAM, LPARAM) { return --m_nOldNews, 0; }
  LRESULT OnMessageInserted(WPARAM wParam, LPARAM key);
  LRESULT OnMessageDeleted(WPARAM wParam, LPARAM key);
  LRESULT OnTypeChanged(WPARAM type, LPARAM key);
  LRESULT OnReadStateChanged(WPARAM unread, LPARAM key);
  DECLARE_MESSAGE_MAP()

  BOOL CanDrop(const TDraggedMail& mail, BOOL copy, CPoint point) override;
  void Drop(const TDraggedMail&, BOOL, CPoint) override {}  // its folder is the place for that

 private:
  struct TNews {
    UINT m_notice;
    WPARAM m_wParam;
    DWORD m_dwMessageID;
  };

  void MakeColumns();
  int GetRoomForSubject(int width) const;
  void LoadSortOrder();
  void SaveSettings();
  TMessageOrder GetOrderBy(DWORD column, BOOL ascending) const;
  void ShowOrder(const TMessageOrder& order);
  void ClearRows();

  // Selection and focus belong to messages. They are taken along when these change their rows.
  struct TMarks {
    std::unordered_set<const CMessageInfo*> m_selected;
    BOOL m_bAllSelected = FALSE;
    DWORD m_dwFocused = noMessage;
  };
  TMarks GetMarks() const;
  void SetMarks(TMarks marks);

  DWORD TakeMessage(LPARAM key) const;  // 0xFFFFFFFF: of another folder, or older than the rows
  bool Postpone(UINT notice, WPARAM wParam, DWORD message);
  void Apply(UINT notice, WPARAM wParam, DWORD message);
  void ScrollTo(int top);
  void UpdateRowsSoon();
  void UpdateRows();
  void InsertRows(std::vector<std::unique_ptr<CMessageInfo>> messages);
  void RemoveRow(DWORD message);
  void RemoveManyRows(const std::vector<DWORD>& messages);
  void RedrawMessage(DWORD message);

  bool WantsToSearchFromStart();
  void SearchFrom(int row);
  void SearchRows(int from, int to);
  void StopSearching();

  CString GetCellText(const CMessageInfo& message, int column) const;
  void DrawCell(CDC& context, CRect cell, const CString& text) const;

  int m_nWidth = 0;  // scroll bar and all
  DWORD m_dwFolderID = 0xFFFFFFFF;
  BOOL m_bOutgoing = FALSE;  // a folder of mail that the person wrote
  CMessageRows m_rows;
  CMessageRecords m_records;  // of all rows
  TMessageOrder m_order;

  // While a folder is being read or sorted, what happens in it waits.
  std::shared_ptr<CMessageLoader> m_pLoader;
  WPARAM m_nLoader = 0;
  std::vector<TNews> m_news;
  // While it isn't 0, what comes is from before the folder was read, and may have changed since.
  int m_nOldNews = 0;

  // Messages whose rows come and go with the next WM_LIST_UPDATE_ROWS
  std::vector<DWORD> m_inserted;
  std::vector<DWORD> m_deleted;
  DWORD m_dwManyRemovedAt = 0;

  CString m_strSearch;
  std::shared_ptr<CMessageSearch> m_pSearch;
  WPARAM m_nSearch = 0;
  DWORD m_dwSearchStart = noMessage;  // where it ends in its second half; none: at the end

  CEFlatHeaderCtrl m_header;
  CImageList m_messageImages;
  CImageList m_stateImages;
  CFont m_font;
  CFont m_boldFont;
};
