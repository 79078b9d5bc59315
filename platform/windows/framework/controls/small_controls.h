// Tabs, sliders, progress bars, arrows for numbers, IP addresses and films as objects.
#pragma once

#include "platform/windows/framework/controls/bar_controls.h"

class CTabCtrl : public CWnd {
  DECLARE_DYNAMIC(CTabCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetItemCount() const { return ask(TCM_GETITEMCOUNT); }
  int InsertItem(int index, const TCITEM* item) {
    return ask(TCM_INSERTITEM, index, address(item));
  }
  int InsertItem(int index, LPCSTR text, int image = -1);
  BOOL DeleteItem(int index) { return ask(TCM_DELETEITEM, index); }
  BOOL DeleteAllItems() { return ask(TCM_DELETEALLITEMS); }
  BOOL GetItem(int index, TCITEM* item) const { return ask(TCM_GETITEM, index, address(item)); }
  BOOL SetItem(int index, const TCITEM* item) { return ask(TCM_SETITEM, index, address(item)); }
  BOOL GetItemRect(int index, LPRECT rect) const {
    return ask(TCM_GETITEMRECT, index, address(rect));
  }
  int GetCurSel() const { return ask(TCM_GETCURSEL); }
  int SetCurSel(int index) { return ask(TCM_SETCURSEL, index); }
  int GetCurFocus() const { return ask(TCM_GETCURFOCUS); }
  void SetCurFocus(int index) { ask(TCM_SETCURFOCUS, index); }
  int HitTest(TCHITTESTINFO* info) const { return ask(TCM_HITTEST, 0, address(info)); }
  void AdjustRect(BOOL larger, LPRECT rect) const { ask(TCM_ADJUSTRECT, larger, address(rect)); }
  CSize SetItemSize(CSize size) {
    const LRESULT old = SendMessage(TCM_SETITEMSIZE, 0, MAKELPARAM(size.cx, size.cy));
    return CSize(CPoint(old));
  }
  void SetPadding(CSize size) { ask(TCM_SETPADDING, 0, MAKELPARAM(size.cx, size.cy)); }
  int SetMinTabWidth(int width) { return ask(TCM_SETMINTABWIDTH, 0, width); }
  int GetRowCount() const { return ask(TCM_GETROWCOUNT); }
  void RemoveImage(int image) { ask(TCM_REMOVEIMAGE, image); }
  CImageList* GetImageList() const {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(TCM_GETIMAGELIST)));
  }
  CImageList* SetImageList(CImageList* list) {
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(TCM_SETIMAGELIST, 0, list ? list->m_hImageList.number() : 0)));
  }
  CToolTipCtrl* GetToolTips() const;

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
};

class CSliderCtrl : public CWnd {
  DECLARE_DYNAMIC(CSliderCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetPos() const { return ask(TBM_GETPOS); }
  void SetPos(int position) { ask(TBM_SETPOS, TRUE, position); }
  int GetRangeMin() const { return ask(TBM_GETRANGEMIN); }
  int GetRangeMax() const { return ask(TBM_GETRANGEMAX); }
  void GetRange(int& minimum, int& maximum) const {
    minimum = GetRangeMin();
    maximum = GetRangeMax();
  }
  void SetRange(int minimum, int maximum, BOOL redraw = FALSE) {
    SetRangeMin(minimum, redraw);
    SetRangeMax(maximum, redraw);
  }
  void SetRangeMin(int minimum, BOOL redraw = FALSE) { ask(TBM_SETRANGEMIN, redraw, minimum); }
  void SetRangeMax(int maximum, BOOL redraw = FALSE) { ask(TBM_SETRANGEMAX, redraw, maximum); }
  int GetLineSize() const { return ask(TBM_GETLINESIZE); }
  int SetLineSize(int size) { return ask(TBM_SETLINESIZE, 0, size); }
  int GetPageSize() const { return ask(TBM_GETPAGESIZE); }
  int SetPageSize(int size) { return ask(TBM_SETPAGESIZE, 0, size); }
  void SetTicFreq(int every) { ask(TBM_SETTICFREQ, every); }
  BOOL SetTic(int position) { return ask(TBM_SETTIC, 0, position); }
  void ClearTics(BOOL redraw = FALSE) { ask(TBM_CLEARTICS, redraw); }
  void SetSelection(int first, int last) {
    ask(TBM_SETSELSTART, FALSE, first);
    ask(TBM_SETSELEND, TRUE, last);
  }
  void ClearSel(BOOL redraw = FALSE) { ask(TBM_CLEARSEL, redraw); }
  void GetThumbRect(LPRECT rect) const { ask(TBM_GETTHUMBRECT, 0, reinterpret_cast<LPARAM>(rect)); }
  void GetChannelRect(LPRECT rect) const {
    ask(TBM_GETCHANNELRECT, 0, reinterpret_cast<LPARAM>(rect));
  }

 private:
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
};

class CProgressCtrl : public CWnd {
  DECLARE_DYNAMIC(CProgressCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  void SetRange(SHORT lower, SHORT upper) {
    SendMessage(PBM_SETRANGE, 0, MAKELPARAM(lower, upper));
  }
  void SetRange32(int lower, int upper) {
    SendMessage(PBM_SETRANGE32, static_cast<WPARAM>(lower), upper);
  }
  void GetRange(int& lower, int& upper) const {
    PBRANGE range{};
    SendMessage(PBM_GETRANGE, TRUE, reinterpret_cast<LPARAM>(&range));
    lower = range.iLow;
    upper = range.iHigh;
  }
  int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
  int SetPos(int position) {
    return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position)));
  }
  int OffsetPos(int by) {
    return static_cast<int>(SendMessage(PBM_DELTAPOS, static_cast<WPARAM>(by)));
  }
  int SetStep(int step) {
    return static_cast<int>(SendMessage(PBM_SETSTEP, static_cast<WPARAM>(step)));
  }
  int StepIt() { return static_cast<int>(SendMessage(PBM_STEPIT)); }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(PBM_SETBKCOLOR, 0, color));
  }
  COLORREF SetBarColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(PBM_SETBARCOLOR, 0, color));
  }
};

class CSpinButtonCtrl : public CWnd {
  DECLARE_DYNAMIC(CSpinButtonCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  // The high word isn't 0 when the neighbour's text is no number of the range.
  int GetPos() const { return static_cast<int>(SendMessage(UDM_GETPOS)); }
  int SetPos(int position) {
    return static_cast<int>(SendMessage(UDM_SETPOS, 0, MAKELPARAM(position, 0)));
  }
  void SetRange(SHORT lower, SHORT upper) {
    SendMessage(UDM_SETRANGE, 0, MAKELPARAM(upper, lower));
  }
  void SetRange32(int lower, int upper) {
    SendMessage(UDM_SETRANGE32, static_cast<WPARAM>(lower), upper);
  }
  void GetRange(int& lower, int& upper) const {
    const CPoint range(SendMessage(UDM_GETRANGE));
    upper = range.x;
    lower = range.y;
  }
  DWORD GetRange() const { return static_cast<DWORD>(SendMessage(UDM_GETRANGE)); }
  CWnd* SetBuddy(CWnd* buddy) {
    return FromHandle(HWND(SendMessage(UDM_SETBUDDY, buddy ? buddy->m_hWnd.number() : 0)));
  }
  CWnd* GetBuddy() const { return FromHandle(HWND(SendMessage(UDM_GETBUDDY))); }
  int SetBase(int base) {
    return static_cast<int>(SendMessage(UDM_SETBASE, static_cast<WPARAM>(base)));
  }
  UINT GetBase() const { return static_cast<UINT>(SendMessage(UDM_GETBASE)); }
  BOOL SetAccel(int count, UDACCEL* steps) {
    return static_cast<BOOL>(
        SendMessage(UDM_SETACCEL, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(steps)));
  }
};

class CIPAddressCtrl : public CWnd {
  DECLARE_DYNAMIC(CIPAddressCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  BOOL IsBlank() const { return static_cast<BOOL>(SendMessage(IPM_ISBLANK)); }
  void ClearAddress() { SendMessage(IPM_CLEARADDRESS); }
  int GetAddress(DWORD& address) const {  // the first number in the high byte
    return static_cast<int>(SendMessage(IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&address)));
  }
  int GetAddress(BYTE& first, BYTE& second, BYTE& third, BYTE& fourth) const {
    DWORD address = 0;
    const int filled = GetAddress(address);
    first = static_cast<BYTE>(address >> 24);
    second = static_cast<BYTE>(address >> 16);
    third = static_cast<BYTE>(address >> 8);
    fourth = static_cast<BYTE>(address);
    return filled;
  }
  void SetAddress(DWORD address) { SendMessage(IPM_SETADDRESS, 0, address); }
  void SetAddress(BYTE first, BYTE second, BYTE third, BYTE fourth) {
    SendMessage(IPM_SETADDRESS, 0, MAKEIPADDRESS(first, second, third, fourth));
  }
  void SetFieldFocus(WORD field) { SendMessage(IPM_SETFOCUS, field); }
  void SetFieldRange(int field, BYTE lower, BYTE upper) {
    SendMessage(IPM_SETRANGE, static_cast<WPARAM>(field), MAKEIPRANGE(lower, upper));
  }
};

class CAnimateCtrl : public CWnd {
  DECLARE_DYNAMIC(CAnimateCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  BOOL Open(LPCSTR file) {
    return static_cast<BOOL>(SendMessage(ACM_OPEN, 0, reinterpret_cast<LPARAM>(file)));
  }
  BOOL Open(UINT id);  // type "AVI", along the chain of modules
  BOOL Play(UINT from, UINT to, UINT times) {
    return static_cast<BOOL>(
        SendMessage(ACM_PLAY, times, MAKELPARAM(static_cast<int>(from), static_cast<int>(to))));
  }
  BOOL Seek(UINT to) { return Play(to, to, 1); }
  BOOL Stop() { return static_cast<BOOL>(SendMessage(ACM_STOP)); }
  BOOL Close() { return static_cast<BOOL>(SendMessage(ACM_OPEN)); }
};
