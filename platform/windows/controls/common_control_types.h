// What the common controls share: the records and codes of their notifications, custom drawing,
// and the styles of bars. A control tells its parent with WM_NOTIFY; where the answer counts, the
// declaration says so.
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/image_list.h"

// Codes are negative numbers in an unsigned field; each control has a range of its own.
inline constexpr UINT NM_FIRST = 0;
inline constexpr UINT LVN_FIRST = 0u - 100u;
inline constexpr UINT HDN_FIRST = 0u - 300u;
inline constexpr UINT TVN_FIRST = 0u - 400u;
inline constexpr UINT TTN_FIRST = 0u - 520u;
inline constexpr UINT TCN_FIRST = 0u - 550u;
inline constexpr UINT TBN_FIRST = 0u - 700u;
inline constexpr UINT UDN_FIRST = 0u - 721u;
inline constexpr UINT RBN_FIRST = 0u - 831u;
inline constexpr UINT IPN_FIRST = 0u - 860u;
inline constexpr UINT SBN_FIRST = 0u - 880u;

inline constexpr UINT NM_CLICK = NM_FIRST - 2;
inline constexpr UINT NM_DBLCLK = NM_FIRST - 3;
inline constexpr UINT NM_RETURN = NM_FIRST - 4;
inline constexpr UINT NM_RCLICK = NM_FIRST - 5;  // nonzero: no WM_CONTEXTMENU
inline constexpr UINT NM_RDBLCLK = NM_FIRST - 6;
inline constexpr UINT NM_SETFOCUS = NM_FIRST - 7;
inline constexpr UINT NM_KILLFOCUS = NM_FIRST - 8;
inline constexpr UINT NM_CUSTOMDRAW = NM_FIRST - 12;
inline constexpr UINT NM_HOVER = NM_FIRST - 13;
inline constexpr UINT NM_RELEASEDCAPTURE = NM_FIRST - 16;
inline constexpr UINT NM_TOOLTIPSCREATED = NM_FIRST - 19;

struct NMMOUSE {
  NMHDR hdr;
  DWORD_PTR dwItemSpec;
  DWORD_PTR dwItemData;
  POINT pt;
  LPARAM dwHitInfo;
};
struct NMTOOLTIPSCREATED {
  NMHDR hdr;
  HWND hwndToolTips;
};

// In place of a text: the parent is asked each time.
LPSTR const LPSTR_TEXTCALLBACK = reinterpret_cast<LPSTR>(static_cast<INT_PTR>(-1));
inline constexpr int I_IMAGECALLBACK = -1;
inline constexpr int I_IMAGENONE = -2;

// ---- Custom drawing: NM_CUSTOMDRAW at each stage, answered with CDRF_* ------------------------

struct NMCUSTOMDRAW {
  NMHDR hdr;
  DWORD dwDrawStage;  // CDDS_*
  HDC hdc;
  RECT rc;
  DWORD_PTR dwItemSpec;
  UINT uItemState;  // CDIS_*
  LPARAM lItemlParam;
};
inline constexpr DWORD CDDS_PREPAINT = 0x1;
inline constexpr DWORD CDDS_POSTPAINT = 0x2;
inline constexpr DWORD CDDS_PREERASE = 0x3;
inline constexpr DWORD CDDS_ITEM = 0x10000;
inline constexpr DWORD CDDS_ITEMPREPAINT = CDDS_ITEM | CDDS_PREPAINT;
inline constexpr DWORD CDDS_ITEMPOSTPAINT = CDDS_ITEM | CDDS_POSTPAINT;
inline constexpr DWORD CDDS_SUBITEM = 0x20000;
inline constexpr LRESULT CDRF_DODEFAULT = 0x0;
inline constexpr LRESULT CDRF_SKIPDEFAULT = 0x4;
inline constexpr LRESULT CDRF_NOTIFYPOSTPAINT = 0x10;
inline constexpr LRESULT CDRF_NOTIFYITEMDRAW = 0x20;
inline constexpr LRESULT CDRF_NOTIFYSUBITEMDRAW = 0x20;
inline constexpr UINT CDIS_SELECTED = 0x1;
inline constexpr UINT CDIS_DISABLED = 0x4;
inline constexpr UINT CDIS_CHECKED = 0x8;
inline constexpr UINT CDIS_FOCUS = 0x10;
inline constexpr UINT CDIS_HOT = 0x40;
inline constexpr UINT CDIS_MARKED = 0x80;
inline constexpr UINT CDIS_INDETERMINATE = 0x100;

// ---- Bars -------------------------------------------------------------------------------------

inline constexpr DWORD CCS_TOP = 0x1;
inline constexpr DWORD CCS_NOMOVEY = 0x2;
inline constexpr DWORD CCS_BOTTOM = 0x3;
inline constexpr DWORD CCS_NORESIZE = 0x4;
inline constexpr DWORD CCS_NOPARENTALIGN = 0x8;
inline constexpr DWORD CCS_ADJUSTABLE = 0x20;
inline constexpr DWORD CCS_NODIVIDER = 0x40;
inline constexpr DWORD CCS_VERT = 0x80;

// ---- Messages that several controls know ------------------------------------------------------

inline constexpr UINT CCM_FIRST = 0x2000;
inline constexpr UINT CCM_SETBKCOLOR = CCM_FIRST + 1;
inline constexpr UINT CCM_SETUNICODEFORMAT = CCM_FIRST + 5;
inline constexpr UINT CCM_GETUNICODEFORMAT = CCM_FIRST + 6;  // texts are always bytes
inline constexpr UINT CCM_SETVERSION = CCM_FIRST + 7;
inline constexpr UINT CCM_GETVERSION = CCM_FIRST + 8;
