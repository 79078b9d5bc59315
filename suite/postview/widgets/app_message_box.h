// Questions and messages of the mail client.
#pragma once

#include "suite/skinframe/dialogs/message_box.h"

// The suite's message box with the product's name as caption. The answer is the button's IDOK …;
// with a text for a check box, messageBoxChecked is added when it was checked.
int AppMessageBox(CWnd* owner, const char* text, UINT type, const char* checkText = nullptr,
                  BOOL checked = FALSE);
int AppMessageBox(CWnd* owner, UINT textID, UINT type, UINT checkTextID = 0, BOOL checked = FALSE);

inline CString LoadResourceString(UINT id) {
  CString text;
  text.LoadString(id);
  return text;
}
