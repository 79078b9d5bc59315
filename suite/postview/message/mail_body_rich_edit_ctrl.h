// Writes a message as plain text: in one font, whatever is typed or pasted.
#pragma once

#include "suite/postview/message/text_drag.h"

class CMailBodyRichEditCtrl : public CRichEditCtrl, private CTextDragField {
 public:
  CMailBodyRichEditCtrl() : m_drag(*this, *this) {}

  CString GetText() const;
  void SetText(const CString& text);
  void ApplyFont();  // that of the profile's settings

  BOOL CanCut() const { return HasSelection(); }
  BOOL CanCopy() const { return HasSelection(); }
  BOOL CanPaste() const { return CRichEditCtrl::CanPaste(CF_TEXT); }
  bool CanSelectAll() const { return true; }
  void Cut();
  void Copy();
  void Paste();
  void SelectAll() { SetSel(0, -1); }

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnRButtonDown(UINT keys, CPoint point) override;
  // However the keyboard asks for them, only plain text crosses the clipboard.
  LRESULT OnCut(WPARAM, LPARAM) { return Cut(), 0; }
  LRESULT OnCopy(WPARAM, LPARAM) { return Copy(), 0; }
  LRESULT OnPaste(WPARAM, LPARAM) { return Paste(), 0; }
  DECLARE_MESSAGE_MAP()

 private:
  bool HasSelection() const;

  // --- CTextDragField
  CString GetDraggedText() const override { return GetSelText(); }
  BOOL CanTakeText() const override { return TRUE; }
  void TakeText(const CString& text, int place) override;
  void GiveText(CHARRANGE range) override;
  void MoveText(CHARRANGE range, int place) override;

  CTextDrag m_drag;
  DWORD m_dwWordTime = 0;  // of the last double click
};

// Adds what is the same in the menus of both kinds of bodies; the commands go to `owner`.
void showBodyMenu(CPoint screen, BOOL canCut, BOOL canCopy, BOOL canPaste, CWnd& owner);
