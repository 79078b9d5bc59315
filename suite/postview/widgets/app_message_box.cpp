/*
 * Shows the mail client's questions under the product's name; the variant with string numbers
 * loads its texts and goes through the one with plain text.
 */
#include "suite/postview/widgets/app_message_box.h"

#include "suite/skinframe/shared_strings.h"

int AppMessageBox(CWnd* owner, const char* text, UINT type, const char* checkText, BOOL checked) {
  return EMessageBox(owner, text, LoadResourceString(IDS_PRODUCT), type, checkText, checked);
}

int AppMessageBox(CWnd* owner, UINT textID, UINT type, UINT checkTextID, BOOL checked) {
  // Kept in a local because only its buffer is passed on; 0 becomes null.
  const CString checkText = checkTextID ? LoadResourceString(checkTextID) : CString();
  return AppMessageBox(owner, LoadResourceString(textID), type,
                       checkTextID ? checkText.GetString() : nullptr, checked);
}
