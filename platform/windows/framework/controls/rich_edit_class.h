// The edit with formats as an object.
#pragma once

#include "platform/windows/framework/controls/plain_controls.h"

// Sends edit and rich edit messages through ask. Selections use CHARRANGE records, whose positions
// are 32 bits wide, so long texts need no packed words as in CEdit.
class CRichEditCtrl : public CWnd {
  DECLARE_DYNAMIC(CRichEditCtrl)
 public:
  virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

  BOOL CanUndo() const { return ask(EM_CANUNDO); }
  BOOL Undo() { return ask(EM_UNDO); }
  void EmptyUndoBuffer() { ask(EM_EMPTYUNDOBUFFER); }
  // Zero switches undo off. Returns the limit now in force, which can be lower than the one asked
  // for.
  UINT SetUndoLimit(UINT steps) { return static_cast<UINT>(ask(EM_SETUNDOLIMIT, steps)); }
  BOOL GetModify() const { return ask(EM_GETMODIFY); }
  void SetModify(BOOL modified = TRUE) { ask(EM_SETMODIFY, static_cast<WPARAM>(modified)); }
  BOOL SetReadOnly(BOOL readOnly = TRUE) {
    return ask(EM_SETREADONLY, static_cast<WPARAM>(readOnly));
  }
  void GetRect(LPRECT rect) const { ask(EM_GETRECT, 0, address(rect)); }
  void SetRect(LPCRECT rect) { ask(EM_SETRECT, 0, address(rect)); }
  // If system is set, the colour is ignored and the system's window colour is used. Returns the
  // colour before.
  COLORREF SetBackgroundColor(BOOL system, COLORREF color) {
    return static_cast<COLORREF>(ask(EM_SETBKGNDCOLOR, static_cast<WPARAM>(system), color));
  }

  int GetLineCount() const { return ask(EM_GETLINECOUNT); }
  int LineIndex(int line = -1) const { return ask(EM_LINEINDEX, static_cast<WPARAM>(line)); }
  int GetFirstVisibleLine() const { return ask(EM_GETFIRSTVISIBLELINE); }
  void LineScroll(int lines, int characters = 0) {
    ask(EM_LINESCROLL, static_cast<WPARAM>(characters), lines);
  }
  CPoint GetCharPos(LONG index) const;
  int CharFromPos(POINT point) const;

  void GetSel(CHARRANGE& range) const { ask(EM_EXGETSEL, 0, address(&range)); }
  void GetSel(LONG& start, LONG& end) const {
    CHARRANGE range{};
    GetSel(range);
    start = range.cpMin;
    end = range.cpMax;
  }
  void SetSel(CHARRANGE& range) { ask(EM_EXSETSEL, 0, address(&range)); }
  // 0 and -1 select the whole text. The record is local because the message needs an address.
  void SetSel(LONG start, LONG end) {
    CHARRANGE range{start, end};
    SetSel(range);
  }
  void ReplaceSel(LPCSTR text, BOOL canUndo = FALSE) {
    ask(EM_REPLACESEL, static_cast<WPARAM>(canUndo), address(text));
  }
  CString GetSelText() const;
  // The control writes without knowing the size, so the buffer must hold the selection and a final
  // zero.
  LONG GetSelText(LPSTR buffer) const { return ask(EM_GETSELTEXT, 0, address(buffer)); }
  CString GetTextRange(LONG first, LONG last) const;
  LONG GetTextLength() const { return ask(WM_GETTEXTLENGTH); }
  // Returns where the match starts, or -1. The record's chrg limits the search and chrgText
  // receives the range found.
  LONG FindText(DWORD flags, FINDTEXTEX* find) const {
    return ask(EM_FINDTEXTEX, flags, address(find));
  }
  void LimitText(LONG count = 0) { ask(EM_EXLIMITTEXT, 0, count); }

  BOOL SetDefaultCharFormat(CHARFORMAT& format) { return setFormat(SCF_DEFAULT, format); }
  // Changes the attributes named in the format's mask. With nothing selected, it applies to what
  // is typed next at the caret.
  BOOL SetSelectionCharFormat(CHARFORMAT& format) { return setFormat(SCF_SELECTION, format); }
  LONG GetEventMask() const { return ask(EM_GETEVENTMASK); }
  // A new control reports hardly anything to its parent; changes and selections are reported once
  // their bits are set here. Returns the old mask.
  DWORD SetEventMask(DWORD mask) { return static_cast<DWORD>(ask(EM_SETEVENTMASK, 0, mask)); }
  void SetOptions(WORD operation, DWORD options) { ask(EM_SETOPTIONS, operation, options); }

  BOOL CanPaste(UINT format = 0) const { return ask(EM_CANPASTE, format); }
  void PasteSpecial(UINT format, DWORD aspect = 0, HGLOBAL = nullptr) {
    // The unnamed handle parameter is ignored, and the record's second field stays zero.
    REPASTESPECIAL how{aspect, 0};
    ask(EM_PASTESPECIAL, format, address(&how));
  }
  void Clear() { SendMessage(WM_CLEAR); }
  void Copy() { SendMessage(WM_COPY); }
  void Cut() { SendMessage(WM_CUT); }
  void Paste() { SendMessage(WM_PASTE); }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  // Takes a full WPARAM, unlike the ask of the other controls, so callers convert signed values
  // themselves: -1 in LineIndex arrives with its bits all set.
  LONG ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return static_cast<LONG>(SendMessage(message, wParam, lParam));
  }
  BOOL setFormat(WPARAM which, CHARFORMAT& format) {
    // The control tells the layout of the record by its size, so this must precede the message.
    // The caller's record is changed by it.
    format.cbSize = sizeof(CHARFORMAT);
    return ask(EM_SETCHARFORMAT, which, address(&format));
  }
};
