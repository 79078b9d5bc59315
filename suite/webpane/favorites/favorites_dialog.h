// What the dialogs around the favourites have in common.
#pragma once

#include "suite/skinframe/skinframe.h"

class CFavoritesDialog : public CEDialog {
 protected:
  CFavoritesDialog(UINT templateId, CWnd* parent);
  BOOL OnInitDialog() override;

  CString GetText(int control) const;
  // A message with one text in it; what the person pressed.
  int Report(UINT textId, const CString& name, UINT type = MB_OK);
  int Report(UINT textId, UINT type = MB_OK) { return EMessageBox(textId, type); }
};
