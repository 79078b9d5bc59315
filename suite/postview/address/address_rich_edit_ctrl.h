// A field for the persons that a message goes to or came from. Names of the address book complete
// themselves while the person types and become one piece with their address when they are known.
#pragma once

#include "suite/postview/address/address_typing.h"
#include "suite/postview/message/text_drag.h"

// To the field's parent.
inline constexpr UINT WM_ADDRESSCTRL_TAB = 13527;      // wParam: Shift is held; lParam: the field
inline constexpr UINT WM_ADDRESSCTRL_CHANGED = 13562;  // the field may need another height

class CAddressRichEditCtrl : public CAddressTyping, private CTextDragField {
 public:
  CAddressRichEditCtrl() : m_drag(*this, *this) {}

  // Before the field is used. `bareAddressesResolved`: an address without a name is one piece too.
  void SetOptions(BOOL bold, BOOL bareAddressesResolved, BOOL readOnly);

  // Behind what is there.
  void AddResolvedAddress(const CString& name, const CString& address);
  void AddAddressText(const CString& text);
  void AddText(const CString& text);
  // Each as it is, by one of these ways. Whom the person knows needs no address beside the name.
  void AddAddresses(const CMailAddressList& addresses, BOOL areKnown = FALSE);

  // False: the person broke off, and the list is empty.
  bool GetResolvedAddresses(CMailAddressList& addresses);
  // As it stands, without questions.
  void GetUnresolvedAddresses(CMailAddressList& addresses) const;

  BOOL CanCut() const { return !m_bReadOnly && HasSelection(); }
  void Cut();
  BOOL CanCopy() const { return HasSelection(); }
  void Copy();
  BOOL CanPaste() const { return !m_bReadOnly; }
  void Paste();
  BOOL CanSelectAll() const { return !m_bReadOnly; }
  void SelectAll();

  int ResizeAndCountLines(int width, int height);

  // Whether the person or the program has changed the text since it was called with FALSE.
  bool IsChanged() const { return m_bChanged; }
  void SetChanged(BOOL changed) { m_bChanged = changed; }

 protected:
  BOOL PreTranslateMessage(MSG* message) override;
  int OnCreate(LPCREATESTRUCT description) override;
  UINT OnGetDlgCode() override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  LRESULT OnMiddleButton(WPARAM keys, LPARAM point);
  void OnKillFocus(CWnd* next) override;
  void OnRButtonDown(UINT keys, CPoint point) override;
  void OnProperties();
  void OnAddToAddressBook();
  DECLARE_MESSAGE_MAP()

 private:
  CString GetTipAt(CPoint point) const;
  void TextChanged() override;

  void RunKey(UINT key, BOOL shift);

  void Fill(const CString& text, const CMarkedRanges& ranges);
  void Append(const CString& shown, const TAddress* address);
  BOOL FindPerson(const CString& text, TAddress& address) const;
  void Reformat();
  bool FindPiece(const CString& text, int& place, TSpan& piece) const;
  bool FindPieceAt(int place, TSpan& piece) const;
  bool ResolvePiece(TSpan piece, int& next, CMailAddressList& addresses);

  // Recipients go whole from one field to another, and to other programs with their addresses.
  CString GetRecipients(TSpan span) const;
  void InsertRecipients(const CString& text);
  void NoteSelection() const;
  void Replace(CString text);

  // --- CTextDragField
  CString GetDraggedText() const override { return GetRecipients(GetSelection()); }
  BOOL CanTakeText() const override { return !m_bReadOnly; }
  void TakeText(const CString& text, int place) override;
  void GiveText(CHARRANGE range) override;
  void MoveText(CHARRANGE range, int place) override;

  BOOL m_bBareAddressesResolved = FALSE;
  BOOL m_bReadOnly = FALSE;
  BOOL m_bChanged = FALSE;
  BOOL m_bResolving = FALSE;
  DWORD m_dwDoubleClick = 0;  // when it was
  CToolTipCtrl m_tip;         // the address of the person under the mouse
  CString m_strTip;
  TAddress m_contextAddress;  // that the context menu is about
  CTextDrag m_drag;
};
