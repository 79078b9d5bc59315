// What a program that shows HTML in one of its windows may decide about the control's own look and
// behaviour. The program hands its handler over; the control asks the pointer as it is.
#pragma once

#include "platform/com/com.h"
#include "platform/messages/messages.h"

struct IDataObject;
struct IDropTarget;
struct IOleCommandTarget;
struct IOleInPlaceActiveObject;
struct IOleInPlaceFrame;
struct IOleInPlaceUIWindow;

struct DOCHOSTUIINFO {
  ULONG cbSize;
  DWORD dwFlags;
  DWORD dwDoubleClick;
};
static_assert(sizeof(DOCHOSTUIINFO) == 12);

// E_NOTIMPL leaves a matter to the control.
struct IDocHostUIHandler : IUnknown {
  static constexpr IID interfaceId = platform::guid("{BD3F23C0-D43E-11CF-893B-00AA00BDCE1A}");
  // S_OK: the control shows no menu of its own.
  virtual HRESULT ShowContextMenu(DWORD kind, POINT* at, IUnknown* commands,
                                  IDispatch* element) = 0;
  virtual HRESULT GetHostInfo(DOCHOSTUIINFO* info) = 0;
  virtual HRESULT ShowUI(DWORD kind, IOleInPlaceActiveObject* object, IOleCommandTarget* commands,
                         IOleInPlaceFrame* frame, IOleInPlaceUIWindow* window) = 0;
  virtual HRESULT HideUI() = 0;
  virtual HRESULT UpdateUI() = 0;
  virtual HRESULT EnableModeless(BOOL enable) = 0;
  virtual HRESULT OnDocWindowActivate(BOOL active) = 0;
  virtual HRESULT OnFrameWindowActivate(BOOL active) = 0;
  virtual HRESULT ResizeBorder(LPCRECT border, IOleInPlaceUIWindow* window, BOOL frame) = 0;
  virtual HRESULT TranslateAccelerator(MSG* message, const GUID* group, DWORD command) = 0;
  virtual HRESULT GetOptionKeyPath(LPOLESTR* key, DWORD reserved) = 0;
  virtual HRESULT GetDropTarget(IDropTarget* own, IDropTarget** instead) = 0;
  virtual HRESULT GetExternal(IDispatch** object) = 0;
  virtual HRESULT TranslateUrl(DWORD reserved, OLECHAR* url, OLECHAR** instead) = 0;
  virtual HRESULT FilterDataObject(IDataObject* own, IDataObject** instead) = 0;
};
