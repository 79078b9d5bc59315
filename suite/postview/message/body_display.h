// Where a message's body is shown to be read. The windows that read mail know only this.
#pragma once

#include "platform/windows/framework/framework.h"

// To the frame, when the mouse comes over a link or leaves it (""). lParam: where it leads.
inline constexpr UINT WM_POINTED_AT_LINK = 13578;

class CBodyDisplay {
 public:
  // The window that made the display gets the commands of its context menu.
  explicit CBodyDisplay(CWnd* owner) : m_pOwner(owner) {}
  virtual ~CBodyDisplay() = default;
  CBodyDisplay(const CBodyDisplay&) = delete;
  CBodyDisplay& operator=(const CBodyDisplay&) = delete;

  virtual void DisplayFile(CString path) = 0;
  virtual void ShowLocked() = 0;  // the message is being sent
  virtual void ShowBlank() = 0;
  virtual CWnd* GetWindow() = 0;

  virtual void SetFocus() = 0;
  virtual BOOL HasFocus() = 0;
  virtual BOOL CanCut() { return FALSE; }
  virtual void Cut() {}
  virtual BOOL CanCopy() = 0;
  virtual void Copy() = 0;
  virtual BOOL CanPaste() { return FALSE; }
  virtual void Paste() {}
  virtual BOOL CanSelectAll() { return TRUE; }
  virtual void SelectAll() = 0;
  virtual BOOL CanFind() { return TRUE; }
  virtual void Find() {}
  // FALSE at the end or the beginning: nothing moved.
  virtual BOOL PageDown() = 0;
  virtual BOOL PageUp() = 0;

 protected:
  CWnd* const m_pOwner;
};
