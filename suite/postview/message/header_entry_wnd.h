// The fields of a message's header, one below the other. Those with addresses grow up to three
// lines.
#pragma once

#include "suite/postview/address/address_combo_box.h"
#include "suite/postview/address/address_rich_edit_ctrl.h"
#include "suite/postview/message/header_edit_ctrl.h"
#include "suite/postview/message/header_rows.h"

class CMailHeaderEntryWnd : public CWnd {
 public:
  static constexpr UINT id = 7020;

  // The font must live as long as the column.
  void Configure(const CRowPositions& positions, BOOL compose, CFont& font);
  bool Create(CWnd* parent);

  void SetFrom(const TAddress& address);
  void SetDate(const CString& text);
  void AddAddress(EHeaderRow row, const TAddress& address);
  void AddAddresses(EHeaderRow row, const CMailAddressList& addresses, BOOL areKnown = FALSE);
  void GetAddresses(EHeaderRow row, CMailAddressList& list);
  bool ResolveAddresses(EHeaderRow row, CMailAddressList& list);
  CAddressComboBox& GetAccounts() { return m_accounts; }
  CString GetSubject() const;
  CMailHeaderEditCtrl& GetSubjectField() { return m_subject; }

  bool IsChanged() const;
  void SetChanged(BOOL changed);

  // Places the fields; true when one has moved or grown.
  bool LayOut();
  int GetExtraHeight() const { return m_nExtraHeight; }  // of the rows with more than one line
  const CRowPositions& GetCurrentPositions() const { return m_current; }
  void FocusRow(BOOL first);

  // Of the field that has the focus.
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
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* context) override;
  HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type) override;
  LRESULT OnFieldTab(WPARAM backwards, LPARAM field);
  LRESULT OnFieldChanged(WPARAM wParam, LPARAM lParam);
  LRESULT OnFieldLeft(WPARAM wParam, LPARAM field);
  void OnAccountSelected() { m_bAccountChanged = TRUE; }
  DECLARE_MESSAGE_MAP()

 private:
  static constexpr UINT accountsID = 7077;

  CWnd* FieldOf(EHeaderRow row);
  CAddressRichEditCtrl* AddressFieldOf(EHeaderRow row);  // null: it isn't there
  bool IsShown(EHeaderRow row) const { return m_positions[row] != hiddenRow; }
  bool CreateAddressField(CAddressRichEditCtrl& field, UINT fieldID);
  void FocusField(EHeaderRow row);
  template <class Function>
  BOOL WithFocused(const Function& function);

  CRowPositions m_positions{};  // with one line in each row
  CRowPositions m_current{};
  BOOL m_bCompose = FALSE;
  CFont* m_pFont = nullptr;
  int m_nLineHeight = 0;
  int m_nExtraHeight = 0;
  CAddressRichEditCtrl m_from;
  CAddressRichEditCtrl m_to;
  CAddressRichEditCtrl m_cc;
  CAddressRichEditCtrl m_bcc;
  CMailHeaderEditCtrl m_date;
  CMailHeaderEditCtrl m_subject;
  CAddressComboBox m_accounts;  // in place of "from" while a message is written
  BOOL m_bAccountChanged = FALSE;
};
