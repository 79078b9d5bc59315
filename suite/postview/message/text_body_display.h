// A text as it stands, in the font that the person reads plain text in.
#pragma once

#include "suite/postview/message/body_display.h"

class CRichEditBodyDisplay : public CRichEditCtrl, public CBodyDisplay {
 public:
  explicit CRichEditBodyDisplay(CWnd* owner) : CBodyDisplay(owner) {}

  void DisplayFile(CString path) override;
  void ShowLocked() override;
  void ShowBlank() override;
  CWnd* GetWindow() override { return this; }
  void SetFocus() override { CWnd::SetFocus(); }
  BOOL HasFocus() override { return CWnd::GetFocus() == this; }
  void Cut() override {}
  BOOL CanPaste() override { return FALSE; }
  void Paste() override {}
  BOOL CanCopy() override;
  void Copy() override;
  void SelectAll() override { SetSel(0, -1); }
  BOOL PageDown() override;
  BOOL PageUp() override;

  void ApplyFont();  // that of the profile's settings

 protected:
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void OnRButtonDown(UINT keys, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  void ShowText(const CString& text);
};
