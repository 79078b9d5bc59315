/*
 * Exchanges CF_TEXT with the Windows clipboard. If it can't be opened, a put does nothing and a
 * get returns an empty text.
 */
#include "suite/postview/message/text_clipboard.h"

#include <cstring>

void putTextOnClipboard(CWnd& owner, const CString& text) {
  if (!owner.OpenClipboard()) return;
  EmptyClipboard();
  // One more for the closing zero.
  const std::size_t size = static_cast<std::size_t>(text.GetLength()) + 1;
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE | GMEM_SHARE, size);
  if (void* const target = GlobalLock(memory)) {
    std::memcpy(target, text.GetString(), size);
    GlobalUnlock(memory);
    // The system owns the memory from here on, so it isn't freed.
    SetClipboardData(CF_TEXT, memory);
  }
  CloseClipboard();
}

CString getTextFromClipboard(CWnd& owner) {
  CString text;
  if (!owner.OpenClipboard()) return text;
  // This handle stays the clipboard's: it is read and unlocked, not freed.
  const HGLOBAL memory(GetClipboardData(CF_TEXT));
  if (const void* const source = memory ? GlobalLock(memory) : nullptr) {
    text = static_cast<const char*>(source);
    GlobalUnlock(memory);
  }
  CloseClipboard();
  return text;
}
