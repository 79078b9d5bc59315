// Tabs, sliders, progress bars, arrows for numbers, IP addresses and films as objects.
#pragma once

#include "platform/windows/framework/controls/bar_controls.h"

// Thin wrappers that turn method calls into the messages of the Windows common controls. State
// stays in the control: nothing is cached here, so a getter asks the window anew and the window
// has to exist before the other methods are of use. Arguments are packed into wParam and lParam,
// and the answer is cut to the method's type. Tabs and sliders share that work in a private
// helper, while the other classes send their messages directly.
class CTabCtrl : public CWnd {
  DECLARE_DYNAMIC(CTabCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetItemCount() const { return ask(TCM_GETITEMCOUNT); }
  int InsertItem(int index, const TCITEM* item) {
    // The answer is the index of the new tab, or -1 on failure.
    return ask(TCM_INSERTITEM, index, address(item));
  }
  int InsertItem(int index, LPCSTR text, int image = -1);
  BOOL DeleteItem(int index) { return ask(TCM_DELETEITEM, index); }
  BOOL DeleteAllItems() { return ask(TCM_DELETEALLITEMS); }
  // The caller sets the record's mask first, and for text also a buffer and its size; the control
  // fills in just those parts.
  BOOL GetItem(int index, TCITEM* item) const { return ask(TCM_GETITEM, index, address(item)); }
  BOOL SetItem(int index, const TCITEM* item) { return ask(TCM_SETITEM, index, address(item)); }
  BOOL GetItemRect(int index, LPRECT rect) const {
    return ask(TCM_GETITEMRECT, index, address(rect));
  }
  int GetCurSel() const { return ask(TCM_GETCURSEL); }
  int SetCurSel(int index) { return ask(TCM_SETCURSEL, index); }
  // The caller puts a client-area point into the record; the control adds flags and answers -1
  // where there is no tab.
  int HitTest(TCHITTESTINFO* info) const { return ask(TCM_HITTEST, 0, address(info)); }
  int GetRowCount() const { return ask(TCM_GETROWCOUNT); }
  CImageList* GetImageList() const {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(TCM_GETIMAGELIST)));
  }
  CImageList* SetImageList(CImageList* list) {
    // A null list takes the images away. The former list comes back, and the control destroys
    // neither, so the caller keeps ownership.
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(TCM_SETIMAGELIST, 0, list ? list->m_hImageList.number() : 0)));
  }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

 private:
  // The cast to a number also drops const, so one helper serves records that are read and records
  // that are filled.
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  // The answer is cut to int, enough for counts and indices. Image list handles bypass this helper
  // because they need the full width.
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
  // Two messages carry a full int each, where the single TBM_SETRANGE would squeeze both limits
  // into 16 bits. A range of 0 to 100000 therefore arrives whole.
  void SetRange(int minimum, int maximum, BOOL redraw = FALSE) {
    SetRangeMin(minimum, redraw);
    SetRangeMax(maximum, redraw);
  }
  void SetRangeMin(int minimum, BOOL redraw = FALSE) { ask(TBM_SETRANGEMIN, redraw, minimum); }
  void SetRangeMax(int maximum, BOOL redraw = FALSE) { ask(TBM_SETRANGEMAX, redraw, maximum); }
  void GetThumbRect(LPRECT rect) const { ask(TBM_GETTHUMBRECT, 0, reinterpret_cast<LPARAM>(rect)); }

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
    // The lower limit goes in the low word and the upper in the high word: 0 to 100 is sent as
    // 0x00640000.
    SendMessage(PBM_SETRANGE, 0, MAKELPARAM(lower, upper));
  }
  int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
  // The answer is the position before the change.
  int SetPos(int position) {
    return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position)));
  }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(PBM_SETBKCOLOR, 0, color));
  }
};

class CSpinButtonCtrl : public CWnd {
  DECLARE_DYNAMIC(CSpinButtonCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  // The high word isn't 0 when the neighbour's text is no number of the range.
  int GetPos() const { return static_cast<int>(SendMessage(UDM_GETPOS)); }
  int SetPos(int position) {
    // The position travels in the low word, so it has to fit 16 bits.
    return static_cast<int>(SendMessage(UDM_SETPOS, 0, MAKELPARAM(position, 0)));
  }
  void SetRange(SHORT lower, SHORT upper) {
    // The upper limit comes first here, unlike in the progress bar: 0 to 100 is sent as
    // 0x00000064. A lower limit above the upper one reverses the arrows.
    SendMessage(UDM_SETRANGE, 0, MAKELPARAM(upper, lower));
  }
};

class CIPAddressCtrl : public CWnd {
  DECLARE_DYNAMIC(CIPAddressCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetAddress(DWORD& address) const {  // the first number in the high byte
    return static_cast<int>(SendMessage(IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&address)));
  }
  // Splits the packed address: 0xC0A8010A gives 192, 168, 1 and 10. The result counts the fields
  // that aren't blank, so 0 there tells an empty control from a typed 0.0.0.0.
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
    // The frames share one lParam as 16-bit words, so -1 for the last frame becomes 0xFFFF. A
    // count of -1 repeats the film until it is stopped.
    return static_cast<BOOL>(
        SendMessage(ACM_PLAY, times, MAKELPARAM(static_cast<int>(from), static_cast<int>(to))));
  }
  // Playing from a frame to the same frame once just shows it.
  BOOL Seek(UINT to) { return Play(to, to, 1); }
  BOOL Stop() { return static_cast<BOOL>(SendMessage(ACM_STOP)); }
  // ACM_OPEN without a name closes the open film.
  BOOL Close() { return static_cast<BOOL>(SendMessage(ACM_OPEN)); }
};
