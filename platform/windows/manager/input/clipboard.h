// The clipboard, shared with the host's programs for text. Data is handed over in global memory.
#pragma once

#include "platform/messages/messages.h"

inline constexpr UINT CF_TEXT = 1;
inline constexpr UINT CF_BITMAP = 2;
inline constexpr UINT CF_PALETTE = 9;

BOOL OpenClipboard(HWND owner);  // refused while another window has it open
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE data);  // takes the memory over
HANDLE GetClipboardData(UINT format);               // stays the clipboard's
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormat(LPCSTR name);
int GetClipboardFormatName(UINT format, LPSTR name, int size);
