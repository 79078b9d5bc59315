// The clipboard, shared with the host's programs for text. Data is handed over in global memory.
#pragma once

#include "platform/messages/messages.h"

inline constexpr UINT CF_TEXT = 1;
inline constexpr UINT CF_BITMAP = 2;
inline constexpr UINT CF_METAFILEPICT = 3;
inline constexpr UINT CF_OEMTEXT = 7;
inline constexpr UINT CF_DIB = 8;
inline constexpr UINT CF_PALETTE = 9;
inline constexpr UINT CF_UNICODETEXT = 13;
inline constexpr UINT CF_ENHMETAFILE = 14;
inline constexpr UINT CF_HDROP = 15;
inline constexpr UINT CF_LOCALE = 16;

BOOL OpenClipboard(HWND owner);  // refused while another window has it open
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE data);  // takes the memory over
HANDLE GetClipboardData(UINT format);               // stays the clipboard's
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormat(LPCSTR name);
int GetClipboardFormatName(UINT format, LPSTR name, int size);
HWND GetClipboardOwner();
HWND SetClipboardViewer(HWND viewer);
BOOL ChangeClipboardChain(HWND viewer, HWND next);
