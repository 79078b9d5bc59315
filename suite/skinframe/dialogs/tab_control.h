// Rows of tabs, and the pages behind them.
#pragma once

#include <memory>

#include "suite/skinframe/controls/button.h"

class CETabPage;
class CTabScrollBtn;

// Shows one of its pages at a time in the place of a dialog's control: below or above a row of
// tabs, or alone, as a wizard does. Makes a page's window when it is first shown, asks the old page
// before it is left and the new one before it is shown, and owns the pages.
class EXPORTED CETabCtrl : public CEButton {
  DECLARE_DYNAMIC(CETabCtrl)
 public:
  enum Mode : UINT {
    wizard = 0,
    tabsOnTop = 1,
    tabsAtBottom = 2,
    headerOnly = 5,
    withoutTabs = 6,
    withoutBorder = 7,  // nor tabs
  };
  enum Step { previousPage = -1, nextPage = -2, samePage = -3 };  // for ActivatePage

  CETabCtrl();
  ~CETabCtrl() override;

  virtual BOOL Init(CWnd* parent, UINT placeholderId, UINT mode);
  BOOL Create(CWnd* parent, UINT side);

  int AddPage(CETabPage* page, const char* title);  // its index; takes the page over
  int RemovePage(int index);  // how many are left; 1 also when the last one stays
  // 0; E_FAIL when a page refuses, ERROR_BAD_ARGUMENTS before the first page,
  // ERROR_NO_MORE_ITEMS behind the last.
  LONG ActivatePage(int index);
  BOOL DeactivatePage();  // whether the active page lets go
  void CleanUp();         // without pages

  LONG SetSelTab(int index) { return ActivatePage(index); }
  void ActivateTab(int index);
  // Ctrl+Tab leads around all pages, whatever has the keyboard. True: it was this key.
  bool TurnPage(const MSG& message);
  void EnableTab(int index, BOOL enable);
  void InvalidateTab(int index);
  void ShowHeader(UINT command);
  int HitTest(CPoint& point);  // -1: no tab that can be chosen
  void Scroll(UINT direction);
  int AddTab(const CString& label);
  int RemoveTab(int index);

  BOOL IsWizard() const { return m_nMode == wizard; }
  BOOL IsHeaderOnly() const { return m_nMode == headerOnly; }
  BOOL HasTabs() const {
    return m_nMode != wizard && m_nMode != withoutTabs && m_nMode != withoutBorder;
  }
  BOOL PaintBorder() const { return m_nMode != withoutBorder; }
  UINT GetHeaderSide() const { return m_nMode & 0xF; }
  const CRect& GetPageRect() const { return m_rcPage; }
  const CRect& GetHeaderRect() const { return m_rcHeader; }
  UINT GetPlaceholderID() const { return m_nPlaceholderID; }
  CWnd* GetParent() const { return m_pDialog; }
  CETabPage* GetPage(int index) const;
  int GetActivePageID() const { return m_nActive; }
  int GetSelTab() const { return m_nActive; }
  int GetSize() const { return static_cast<int>(m_pages.GetSize()); }

  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  BOOL PreTranslateMessage(MSG* message) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnMouseMove(UINT keys, CPoint point) override;

  CWnd* m_pDialog = nullptr;
  UINT m_nPlaceholderID = 0;
  UINT m_nMode = wizard;
  CArray<CETabPage*, CETabPage*> m_pages;  // owned
  CRect m_rcPlaceholder{0, 0, 0, 0};
  CRect m_rcPage{0, 0, 0, 0};
  CRect m_rcHeader{0, 0, 0, 0};
  int m_nActive = -1;
  int m_nPages = 0;  // counts those of a lone header too
  CStringArray m_labels;
  CArray<CRect, const CRect&> m_tabs;            // from the first tab's corner on
  std::unique_ptr<CTabScrollBtn> m_pScrollLeft;  // null while all tabs fit
  std::unique_ptr<CTabScrollBtn> m_pScrollRight;
  int m_nOffset = 0;  // of the first visible tab
  int m_nFirstVisible = 0;
  int m_nFirstHidden = 0;  // the first that doesn't fit

  DECLARE_MESSAGE_MAP()

 private:
  LONG Activate(int index, BOOL validate);
  LONG ShowPage(CETabPage& page);
  void Step(int direction);
  bool CreateWithoutTabs();
  void MakeRoomForScrolling();
  void UpdateScrolling();
  bool IsTabEnabled(int index) const;
  CRect GetTabPlace(int index) const;  // in the header
};

// Moves the tabs by one when they don't fit. The tab control owns both.
class EXPORTED CTabScrollBtn : public CEButton {
 public:
  enum Direction { scrollLeft, scrollRight };
  BOOL Create(int direction, CETabCtrl* tabs);
  CSize GetSize() const;

 protected:
  BOOL PreTranslateMessage(MSG* message) override;
  void OnLButtonDown(UINT keys, CPoint point) override;

 private:
  CETabCtrl* m_pTabs = nullptr;
  int m_nDirection = scrollLeft;

  DECLARE_MESSAGE_MAP()
};
