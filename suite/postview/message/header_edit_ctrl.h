// The fields of a message's header that take no addresses.
#pragma once

#include "platform/windows/framework/framework.h"

class CMailHeaderEditCtrl : public CEdit {
 public:
  BOOL CanCut() const { return !IsReadOnly() && CanCopy(); }
  BOOL CanCopy() const;
  BOOL CanPaste() const { return !IsReadOnly(); }
  BOOL CanSelectAll() const { return TRUE; }
  void SelectAll();

 protected:
  UINT OnGetDlgCode() override;
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  void OnKillFocus(CWnd* next) override;
  DECLARE_MESSAGE_MAP()

 private:
  BOOL IsReadOnly() const { return (GetStyle() & ES_READONLY) != 0; }
};
