// The class "Edit": text of one or more lines that a person writes. The text is bytes; positions
// count bytes, and a line break counts as what it is (CR LF: two). What is put in comes back
// unchanged, lone line feeds included.
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

// Zero can't be tested with &: a text stands left when neither ES_CENTER nor ES_RIGHT is set. If
// both are set, EditBox::layOut() takes ES_CENTER.
inline constexpr DWORD ES_LEFT = 0x0;
inline constexpr DWORD ES_CENTER = 0x1;
inline constexpr DWORD ES_RIGHT = 0x2;
inline constexpr DWORD ES_MULTILINE = 0x4;
inline constexpr DWORD ES_UPPERCASE = 0x8;
inline constexpr DWORD ES_LOWERCASE = 0x10;
inline constexpr DWORD ES_PASSWORD = 0x20;
inline constexpr DWORD ES_AUTOVSCROLL = 0x40;
// On one line the text may grow wider than the field; without this style, typing that doesn't fit
// is taken back and EN_MAXTEXT told. With ES_MULTILINE it also turns wrapping off.
inline constexpr DWORD ES_AUTOHSCROLL = 0x80;
inline constexpr DWORD ES_NOHIDESEL = 0x100;
inline constexpr DWORD ES_OEMCONVERT = 0x400;
inline constexpr DWORD ES_READONLY = 0x800;
inline constexpr DWORD ES_WANTRETURN = 0x1000;
inline constexpr DWORD ES_NUMBER = 0x2000;

inline constexpr UINT EM_GETSEL = 0xB0;
inline constexpr UINT EM_SETSEL = 0xB1;
inline constexpr UINT EM_GETRECT = 0xB2;
inline constexpr UINT EM_SETRECT = 0xB3;
inline constexpr UINT EM_SETRECTNP = 0xB4;
inline constexpr UINT EM_SCROLL = 0xB5;
inline constexpr UINT EM_LINESCROLL = 0xB6;
inline constexpr UINT EM_SCROLLCARET = 0xB7;
inline constexpr UINT EM_GETMODIFY = 0xB8;
inline constexpr UINT EM_SETMODIFY = 0xB9;
inline constexpr UINT EM_GETLINECOUNT = 0xBA;
inline constexpr UINT EM_LINEINDEX = 0xBB;
inline constexpr UINT EM_GETTHUMB = 0xBE;
inline constexpr UINT EM_LINELENGTH = 0xC1;
inline constexpr UINT EM_REPLACESEL = 0xC2;
inline constexpr UINT EM_GETLINE = 0xC4;
inline constexpr UINT EM_LIMITTEXT = 0xC5;
inline constexpr UINT EM_SETLIMITTEXT = EM_LIMITTEXT;
inline constexpr UINT EM_CANUNDO = 0xC6;
inline constexpr UINT EM_UNDO = 0xC7;
// While this is on, each wrapped line that isn't the last is handed out with CR CR LF behind it,
// so the text given is longer than the one kept.
inline constexpr UINT EM_FMTLINES = 0xC8;
inline constexpr UINT EM_LINEFROMCHAR = 0xC9;
inline constexpr UINT EM_SETTABSTOPS = 0xCB;
inline constexpr UINT EM_SETPASSWORDCHAR = 0xCC;
inline constexpr UINT EM_EMPTYUNDOBUFFER = 0xCD;
inline constexpr UINT EM_GETFIRSTVISIBLELINE = 0xCE;
inline constexpr UINT EM_SETREADONLY = 0xCF;
inline constexpr UINT EM_SETWORDBREAKPROC = 0xD0;
inline constexpr UINT EM_GETWORDBREAKPROC = 0xD1;
inline constexpr UINT EM_GETPASSWORDCHAR = 0xD2;
inline constexpr UINT EM_SETMARGINS = 0xD3;
inline constexpr UINT EM_GETMARGINS = 0xD4;
inline constexpr UINT EM_GETLIMITTEXT = 0xD5;
inline constexpr UINT EM_POSFROMCHAR = 0xD6;
inline constexpr UINT EM_CHARFROMPOS = 0xD7;

// These are bits: 3 sets both margins with one message.
inline constexpr UINT EC_LEFTMARGIN = 1;
inline constexpr UINT EC_RIGHTMARGIN = 2;
inline constexpr UINT EC_USEFONTINFO = 0xFFFF;

inline constexpr UINT EN_SETFOCUS = 0x100;
inline constexpr UINT EN_KILLFOCUS = 0x200;
// Follows EN_UPDATE, once the bars and the caret have been brought up to date. EN_UPDATE comes
// after the text has changed but before that.
inline constexpr UINT EN_CHANGE = 0x300;
inline constexpr UINT EN_UPDATE = 0x400;
inline constexpr UINT EN_ERRSPACE = 0x500;
// Told when a text is cut at the limit, and also when typing or pasting outgrows a field that
// doesn't scroll by itself.
inline constexpr UINT EN_MAXTEXT = 0x501;
inline constexpr UINT EN_HSCROLL = 0x601;
inline constexpr UINT EN_VSCROLL = 0x602;

// Finds where words begin: WB_LEFT and WB_RIGHT answer a position, WB_ISDELIMITER yes or no.
using EDITWORDBREAKPROC = int (*)(LPSTR text, int current, int length, int code);
// The callback gets one of these as its last argument. The edit passes its text, the position and
// the length in bytes, and uses the returned position as it is.
inline constexpr int WB_LEFT = 0;
inline constexpr int WB_RIGHT = 1;
inline constexpr int WB_ISDELIMITER = 2;
