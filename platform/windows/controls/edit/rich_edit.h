// The classes "RICHEDIT" and "RichEdit20A": an edit whose letters and paragraphs have formats,
// with links, searching and streams of text and RTF. All EM_* and EN_* of edit.h hold too.
#pragma once

#include "platform/windows/controls/edit/edit.h"

// Defines what the control and the programs using it exchange. A program sends an EM_* message,
// often with a pointer to one of these structures, and the control reads it or fills it in. Events
// travel the other way as EN_* codes in WM_NOTIFY, in structures that begin with NMHDR so the
// receiver can tell them apart before reading the rest. Most events must first be asked for with
// ENM_* bits through EM_SETEVENTMASK. Sizes, field order and numbers are a binary contract with
// callers and must not shift.
inline constexpr const char* RICHEDIT_CLASS10 = "RICHEDIT";
inline constexpr const char* RICHEDIT_CLASS = "RichEdit20A";

inline constexpr DWORD ES_DISABLENOSCROLL = 0x2000;
// Looked at during creation, where it becomes the extended style WS_EX_CLIENTEDGE.
inline constexpr DWORD ES_SUNKEN = 0x4000;
inline constexpr DWORD ES_SAVESEL = 0x8000;
inline constexpr DWORD ES_NOOLEDRAGDROP = 0x8;
inline constexpr DWORD ES_SELECTIONBAR = 0x01000000;

// The lowest number that handle passes to richMessage; a message below it would go to EditBox.
inline constexpr UINT EM_CANPASTE = WM_USER + 50;
inline constexpr UINT EM_EXGETSEL = WM_USER + 52;
inline constexpr UINT EM_EXLIMITTEXT = WM_USER + 53;
inline constexpr UINT EM_EXLINEFROMCHAR = WM_USER + 54;
inline constexpr UINT EM_EXSETSEL = WM_USER + 55;
inline constexpr UINT EM_FINDTEXT = WM_USER + 56;
inline constexpr UINT EM_GETCHARFORMAT = WM_USER + 58;
inline constexpr UINT EM_GETEVENTMASK = WM_USER + 59;
inline constexpr UINT EM_GETPARAFORMAT = WM_USER + 61;
inline constexpr UINT EM_GETSELTEXT = WM_USER + 62;
inline constexpr UINT EM_HIDESELECTION = WM_USER + 63;
inline constexpr UINT EM_PASTESPECIAL = WM_USER + 64;
inline constexpr UINT EM_REQUESTRESIZE = WM_USER + 65;
inline constexpr UINT EM_SELECTIONTYPE = WM_USER + 66;
inline constexpr UINT EM_SETBKGNDCOLOR = WM_USER + 67;
inline constexpr UINT EM_SETCHARFORMAT = WM_USER + 68;
inline constexpr UINT EM_SETEVENTMASK = WM_USER + 69;
inline constexpr UINT EM_SETPARAFORMAT = WM_USER + 71;
inline constexpr UINT EM_SETTARGETDEVICE = WM_USER + 72;
inline constexpr UINT EM_STREAMIN = WM_USER + 73;
inline constexpr UINT EM_STREAMOUT = WM_USER + 74;
inline constexpr UINT EM_GETTEXTRANGE = WM_USER + 75;
inline constexpr UINT EM_FINDWORDBREAK = WM_USER + 76;
inline constexpr UINT EM_SETOPTIONS = WM_USER + 77;
inline constexpr UINT EM_GETOPTIONS = WM_USER + 78;
inline constexpr UINT EM_FINDTEXTEX = WM_USER + 79;
inline constexpr UINT EM_SETUNDOLIMIT = WM_USER + 82;
inline constexpr UINT EM_REDO = WM_USER + 84;
inline constexpr UINT EM_CANREDO = WM_USER + 85;
inline constexpr UINT EM_STOPGROUPTYPING = WM_USER + 88;
inline constexpr UINT EM_AUTOURLDETECT = WM_USER + 91;
inline constexpr UINT EM_GETAUTOURLDETECT = WM_USER + 92;
// The upper end of the span passed to richMessage; a new message above it needs that test widened.
inline constexpr UINT EM_GETTEXTLENGTHEX = WM_USER + 95;

inline constexpr UINT EN_MSGFILTER = 0x700;
inline constexpr UINT EN_REQUESTRESIZE = 0x701;
inline constexpr UINT EN_SELCHANGE = 0x702;
inline constexpr UINT EN_PROTECTED = 0x704;
inline constexpr UINT EN_LINK = 0x70B;

inline constexpr DWORD ENM_CHANGE = 0x1;
inline constexpr DWORD ENM_UPDATE = 0x2;
inline constexpr DWORD ENM_SCROLL = 0x4;
inline constexpr DWORD ENM_KEYEVENTS = 0x10000;
inline constexpr DWORD ENM_MOUSEEVENTS = 0x20000;
inline constexpr DWORD ENM_REQUESTRESIZE = 0x40000;
inline constexpr DWORD ENM_SELCHANGE = 0x80000;
// Without this bit changes to protected text are refused without asking; with it the parent
// decides each time.
inline constexpr DWORD ENM_PROTECTED = 0x200000;
inline constexpr DWORD ENM_LINK = 0x4000000;

// Places are bytes and cpMax is the first one outside: {2, 5} covers the three bytes 2, 3 and 4.
struct CHARRANGE {
  LONG cpMin;
  LONG cpMax;  // -1: to the end
};
struct TEXTRANGE {
  CHARRANGE chrg;
  // Needs room for the range and a closing zero, so 4 bytes for {2, 5}.
  LPSTR lpstrText;
};
struct FINDTEXT {
  CHARRANGE chrg;
  LPCSTR lpstrText;
};
struct FINDTEXTEX {
  CHARRANGE chrg;
  LPCSTR lpstrText;
  // Filled in by the control: the place of the match, or {-1, -1}.
  CHARRANGE chrgText;
};
inline constexpr DWORD FR_DOWN = 0x1;
inline constexpr DWORD FR_WHOLEWORD = 0x2;
inline constexpr DWORD FR_MATCHCASE = 0x4;

// Sizes and offsets are twips: twentieths of a point, 15 to a pixel.
struct CHARFORMAT {
  // Must be set by the caller before getting as well as setting; a size other than 60 or 84 is
  // refused with 0.
  UINT cbSize;
  // When setting, names the fields to take over; when getting, the fields that are the same
  // throughout the selection.
  DWORD dwMask;
  DWORD dwEffects;
  LONG yHeight;
  LONG yOffset;
  COLORREF crTextColor;
  BYTE bCharSet;
  BYTE bPitchAndFamily;
  CHAR szFaceName[LF_FACESIZE];
};
// The fields take 58 bytes and the alignment adds 2. Callers state this number in cbSize, so it is
// part of the contract.
static_assert(sizeof(CHARFORMAT) == 60);
// Begins with all of CHARFORMAT, so both arrive through one pointer and cbSize tells them apart.
// Setting takes only crBackColor from the added fields.
struct CHARFORMAT2 : CHARFORMAT {
  WORD wWeight;
  SHORT sSpacing;
  COLORREF crBackColor;
  LCID lcid;
  DWORD dwReserved;
  SHORT sStyle;
  WORD wKerning;
  BYTE bUnderlineType;
  BYTE bAnimation;
  BYTE bRevAuthor;
  BYTE bReserved1;
};
static_assert(sizeof(CHARFORMAT2) == 84);
inline constexpr DWORD CFM_BOLD = 0x1;
inline constexpr DWORD CFM_ITALIC = 0x2;
inline constexpr DWORD CFM_UNDERLINE = 0x4;
inline constexpr DWORD CFM_STRIKEOUT = 0x8;
inline constexpr DWORD CFM_PROTECTED = 0x10;
inline constexpr DWORD CFM_LINK = 0x20;
inline constexpr DWORD CFM_BACKCOLOR = 0x04000000;
inline constexpr DWORD CFM_CHARSET = 0x08000000;
inline constexpr DWORD CFM_OFFSET = 0x10000000;
inline constexpr DWORD CFM_FACE = 0x20000000;
inline constexpr DWORD CFM_COLOR = 0x40000000;
inline constexpr DWORD CFM_SIZE = 0x80000000;
inline constexpr DWORD CFM_EFFECTS =
    CFM_BOLD | CFM_ITALIC | CFM_UNDERLINE | CFM_COLOR | CFM_STRIKEOUT | CFM_PROTECTED | CFM_LINK;
inline constexpr DWORD CFM_ALL = CFM_EFFECTS | CFM_SIZE | CFM_FACE | CFM_OFFSET | CFM_CHARSET;
// Each effect has the value of its mask bit, which lets masks and effects be combined directly. A
// mask bit with its effect bit clear switches the effect off.
inline constexpr DWORD CFE_BOLD = 0x1;
inline constexpr DWORD CFE_ITALIC = 0x2;
inline constexpr DWORD CFE_UNDERLINE = 0x4;
inline constexpr DWORD CFE_STRIKEOUT = 0x8;
inline constexpr DWORD CFE_PROTECTED = 0x10;
inline constexpr DWORD CFE_LINK = 0x20;
inline constexpr DWORD CFE_AUTOBACKCOLOR = 0x04000000;
// Shares its bit with CFM_COLOR: setting a color with this effect left out ends the automatic one,
// and with it the automatic color returns.
inline constexpr DWORD CFE_AUTOCOLOR = 0x40000000;
inline constexpr WPARAM SCF_DEFAULT = 0x0;
inline constexpr WPARAM SCF_SELECTION = 0x1;
inline constexpr WPARAM SCF_WORD = 0x2;
inline constexpr WPARAM SCF_ALL = 0x4;

inline constexpr int MAX_TAB_STOPS = 32;
struct PARAFORMAT {
  UINT cbSize;
  DWORD dwMask;
  WORD wNumbering;
  WORD wReserved;
  LONG dxStartIndent;
  LONG dxRightIndent;
  // Where the lines after the first begin, counted from dxStartIndent: 300 and 360 put them at 660
  // twips, or 44 pixels.
  LONG dxOffset;
  WORD wAlignment;
  // Clamped to 0 to MAX_TAB_STOPS when a format is set.
  SHORT cTabCount;
  LONG rgxTabs[MAX_TAB_STOPS];
};
inline constexpr DWORD PFM_STARTINDENT = 0x1;
inline constexpr DWORD PFM_RIGHTINDENT = 0x2;
inline constexpr DWORD PFM_OFFSET = 0x4;
inline constexpr DWORD PFM_ALIGNMENT = 0x8;
inline constexpr DWORD PFM_TABSTOPS = 0x10;
inline constexpr DWORD PFM_NUMBERING = 0x20;
// Adds dxStartIndent to each paragraph's own indent instead of replacing it, and wins over
// PFM_STARTINDENT.
inline constexpr DWORD PFM_OFFSETINDENT = 0x80000000;
inline constexpr WORD PFA_LEFT = 1;
inline constexpr WORD PFA_RIGHT = 2;
inline constexpr WORD PFA_CENTER = 3;
inline constexpr WORD PFN_BULLET = 1;

// Reads or writes the next piece; another answer than 0 ends the stream as an error.
using EDITSTREAMCALLBACK = DWORD (*)(DWORD_PTR cookie, LPBYTE buffer, LONG size, LONG* done);
struct EDITSTREAM {
  DWORD_PTR dwCookie;
  DWORD dwError;
  EDITSTREAMCALLBACK pfnCallback;
};
inline constexpr UINT SF_RTF = 0x2;
inline constexpr UINT SF_RTFNOOBJS = 0x3;
inline constexpr UINT SFF_SELECTION = 0x8000;

struct SELCHANGE {
  NMHDR nmhdr;
  CHARRANGE chrg;
  WORD seltyp;
};
inline constexpr WORD SEL_EMPTY = 0;
inline constexpr WORD SEL_TEXT = 1;
// Joined to SEL_TEXT when more than one byte is selected, which gives 5.
inline constexpr WORD SEL_MULTICHAR = 4;
struct MSGFILTER {  // an answer other than 0 keeps the message from the control
  NMHDR nmhdr;
  UINT msg;
  // Read back after the parent's answer together with lParam, so the parent can alter a message as
  // well as stop it.
  WPARAM wParam;
  LPARAM lParam;
};
struct ENPROTECTED {  // an answer other than 0 refuses the change
  NMHDR nmhdr;
  UINT msg;
  WPARAM wParam;
  LPARAM lParam;
  CHARRANGE chrg;
};
struct ENLINK {  // an answer other than 0 keeps the message from the control
  NMHDR nmhdr;
  UINT msg;
  WPARAM wParam;
  LPARAM lParam;
  CHARRANGE chrg;
};
struct REQRESIZE {
  NMHDR nmhdr;
  // The outer rectangle the control would need for its text, in the parent's coordinates.
  RECT rc;
};
struct REPASTESPECIAL {
  DWORD dwAspect;
  DWORD_PTR dwParam;
};

// These equal the ES_* bits of the same meaning, such as 0x8000 for ES_SAVESEL, so options are
// stored in the window style itself.
inline constexpr DWORD ECO_AUTOVSCROLL = 0x40;
inline constexpr DWORD ECO_AUTOHSCROLL = 0x80;
inline constexpr DWORD ECO_NOHIDESEL = 0x100;
inline constexpr DWORD ECO_READONLY = 0x800;
inline constexpr DWORD ECO_WANTRETURN = 0x1000;
inline constexpr DWORD ECO_SAVESEL = 0x8000;
// Counting starts at 1, which leaves 0 for reading without a change.
inline constexpr UINT ECOOP_SET = 1;
inline constexpr UINT ECOOP_OR = 2;
inline constexpr UINT ECOOP_AND = 3;
inline constexpr UINT ECOOP_XOR = 4;

inline constexpr int WB_CLASSIFY = 3;
inline constexpr int WB_MOVEWORDLEFT = 4;
inline constexpr int WB_MOVEWORDRIGHT = 5;
inline constexpr int WB_LEFTBREAK = 6;
inline constexpr int WB_RIGHTBREAK = 7;
