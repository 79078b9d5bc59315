// The pane above a message that is read or written: from whom, to whom, when and about what. While
// a message is written the address book can stand beside it. The pane grows with its addresses and
// tells its frame.
#pragma once

#include <memory>

#include "suite/postview/message/header_address_wnd.h"
#include "suite/postview/message/header_entry_wnd.h"
#include "suite/postview/message/header_title_wnd.h"

struct THeaderLayout {
  BOOL m_bFrom = TRUE;
  BOOL m_bTo = TRUE;
  BOOL m_bCc = TRUE;
  BOOL m_bBcc = TRUE;
  BOOL m_bDate = TRUE;
  BOOL m_bSubject = TRUE;
  BOOL m_bAddressBookAllowed = FALSE;
  BOOL m_bAddressBookShown = FALSE;
  BOOL m_bCompose = FALSE;  // else it is only read
};

class CMailHeader : public CWnd {
 public:
  static constexpr UINT id = 7010;

  ~CMailHeader() override;

  // Before the pane's window is made.
  void Configure(const THeaderLayout& layout);
  bool Create(CWnd* parent, UINT childID = id);
  virtual int GetHeaderHeight();

  void SetMessageInfo(const CMessageInfo* message);

  void AddTo(const CString& name, const CString& address) { AddAddress(rowTo, {name, address}); }

  // The first three leave names as they were typed; the others look for the persons and may ask:
  // FALSE when the person broke off.
  void GetTo(CMailAddressList& list) { m_entry.GetAddresses(rowTo, list); }
  void GetCc(CMailAddressList& list) { m_entry.GetAddresses(rowCc, list); }
  void GetBcc(CMailAddressList& list) { m_entry.GetAddresses(rowBcc, list); }
  bool ResolveTo(CMailAddressList& list) { return m_entry.ResolveAddresses(rowTo, list); }
  bool ResolveCc(CMailAddressList& list) { return m_entry.ResolveAddresses(rowCc, list); }
  bool ResolveBcc(CMailAddressList& list) { return m_entry.ResolveAddresses(rowBcc, list); }
  void GetFromAccount(CString& name, CString& address);

  CString GetSubject() const { return m_entry.GetSubject(); }
  void SetSubject(const CString& subject);
  CMailHeaderEditCtrl& GetSubjectField() { return m_entry.GetSubjectField(); }

  BOOL IsAddressBookShown() const { return m_pAddressBook != nullptr; }
  void ShowAddressBook(BOOL show);
  void FocusRow(BOOL first);

  // Whether the person has changed a row since this was called with false.
  bool IsChanged() const { return m_entry.IsChanged(); }
  void SetChanged(BOOL changed) { m_entry.SetChanged(changed); }

  bool CanCut();
  void Cut();
  bool CanCopy();
  void Copy();
  bool CanPaste();
  void Paste();
  bool CanSelectAll();
  void SelectAll();

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  LRESULT OnLayout(WPARAM wParam, LPARAM lParam);
  LRESULT OnAddSelected(EHeaderRow row);
  LRESULT OnAddSelectedTo(WPARAM, LPARAM) { return OnAddSelected(rowTo); }
  LRESULT OnAddSelectedCc(WPARAM, LPARAM) { return OnAddSelected(rowCc); }
  LRESULT OnAddSelectedBcc(WPARAM, LPARAM) { return OnAddSelected(rowBcc); }
  LRESULT OnFieldsLeft(WPARAM backwards, LPARAM lParam);
  LRESULT OnAddressBookTab(WPARAM backwards, LPARAM lParam);
  LRESULT OnSubjectChanged(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  void AddAddress(EHeaderRow row, const TAddress& address);
  void LayOut();
  bool AddressBookHasFocus() const;

  THeaderLayout m_layout;
  CFont m_font;
  CFont m_boldFont;
  int m_nRowHeight = 0;
  int m_nBaseHeight = 0;
  CMailHeaderTitleWnd m_title;
  CMailHeaderEntryWnd m_entry;
  std::unique_ptr<CMailHeaderAddressWnd> m_pAddressBook;  // null: hidden
};
