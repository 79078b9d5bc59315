/*
 * Swaps the window procedure of one edit field so that Enter and Tab stay in it. The field and its
 * former procedure are shared by all functions here, so catchKeys first releases the field before.
 */
#include "suite/dialprefs/locations/name_edit.h"

namespace dialprefs {
namespace {

HWND field;
WNDPROC former = nullptr;

LRESULT CALLBACK procedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_CHAR && (wParam == VK_RETURN || wParam == VK_TAB)) return 0;
  const LRESULT result = CallWindowProc(former, edit, message, wParam, lParam);
  return message == WM_GETDLGCODE ? result | DLGC_WANTALLKEYS : result;
}

}  // namespace

void catchKeys(HWND edit) {
  releaseKeys();
  field = edit;
  former = reinterpret_cast<WNDPROC>(
      SetWindowLongPtr(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
}

void releaseKeys() {
  // The field may have been destroyed meanwhile; only a living window gets its procedure back.
  if (field && IsWindow(field))
    SetWindowLongPtr(field, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(former));
  field = HWND();
}

bool passDelete() {
  if (!field) return false;
  SendMessage(field, WM_KEYDOWN, VK_DELETE, 0);
  return true;
}

}  // namespace dialprefs
