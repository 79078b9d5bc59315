// The fields of a message's header that take no addresses.
#pragma once

#include "platform/windows/framework/framework.h"

// An edit field that tells which clipboard commands are possible at the moment: cutting needs a
// selection and a writable field, pasting only the latter. It leaves Tab and the loss of focus to
// its parent.
class CMailHeaderEditCtrl : public CEdit {
 public:
  bool CanCut() const { return !IsReadOnly() && CanCopy(); }
  bool CanCopy() const;
  bool CanPaste() const { return !IsReadOnly(); }
  bool CanSelectAll() const { return true; }
  void SelectAll();

 protected:
  UINT OnGetDlgCode() override;
  void OnChar(UINT character, UINT repeat, UINT flags) override;
  void OnKillFocus(CWnd* next) override;
  DECLARE_MESSAGE_MAP()

 private:
  bool IsReadOnly() const { return (GetStyle() & ES_READONLY) != 0; }
};
