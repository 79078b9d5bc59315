// The WebBrowser control: shows a page in a window, tells its host of each step and lets it refuse.
//
// Made in a window of the class library with CWnd::CreateControl(CLSID_WebBrowser, …) or by its
// wrappers CWebBrowser2 and CHtmlView. Events come to the event sink maps above the window, on the
// window's own thread; the control waits for each answer. The functions may be called from any
// thread. The engine starts when a control first shows something.
//
// Before a load the control asks its host, by CWnd::OnAmbientProperty, for the user agent and for
// what may be loaded. A page that lies in the temporary folder came from somebody else: it runs no
// script and reaches no files but those beside it, whatever the host says. It opens no windows: the
// host is asked about a link for a new window as about any other.
#pragma once

#include "platform/com/com.h"

inline constexpr CLSID CLSID_WebBrowser = platform::guid("{8856F961-340A-11D0-A96B-00C04FD705A2}");
// The control's own commands, for IOleCommandTarget::Exec of its documents: 1 finds, 2 shows the
// source.
inline constexpr GUID CGID_IWebBrowser = platform::guid("{ED016940-BD5B-11CF-BA4E-00C04FD70816}");
inline constexpr DWORD HTMLID_FIND = 1;
inline constexpr DWORD HTMLID_VIEWSOURCE = 2;

enum OLECMDID : DWORD {
  OLECMDID_SAVEAS = 4,
  OLECMDID_PRINT = 6,
  OLECMDID_CUT = 11,
  OLECMDID_COPY = 12,
  OLECMDID_PASTE = 13,
  OLECMDID_SELECTALL = 17,
  OLECMDID_ZOOM = 19,  // text size: VT_I4 from 0, smallest, to 4, largest
  OLECMDID_FIND = 32,
  OLECMDID_ONUNLOAD = 37,  // whether the page may go, VT_BOOL; asks the person when it minds
};
enum OLECMDEXECOPT : DWORD {
  OLECMDEXECOPT_DODEFAULT = 0,
  OLECMDEXECOPT_PROMPTUSER = 1,
  OLECMDEXECOPT_DONTPROMPTUSER = 2,
};
namespace platform::html {
// As OLECMDID_ZOOM has it, for all pages of the program, also before there are any.
void setTextSize(int level);
int textSize();
// Links to pages that the person has seen look like all others again.
void forgetVisitedLinks();
}  // namespace platform::html

inline constexpr HRESULT OLECMDERR_E_NOTSUPPORTED = static_cast<HRESULT>(0x80040100);
inline constexpr HRESULT OLECMDERR_E_UNKNOWNGROUP = static_cast<HRESULT>(0x80040104);

// Navigate2's flags
inline constexpr LONG navOpenInNewWindow = 1;
// In the flags of DISPID_BEFORENAVIGATE2: the person has clicked a link.
inline constexpr LONG navHyperlink = 0x40;

// What the control asks its host.
inline constexpr DISPID DISPID_AMBIENT_DLCONTROL = -5512;  // VT_I4, DLCTL_*
inline constexpr DISPID DISPID_AMBIENT_USERAGENT = -5513;  // VT_BSTR
inline constexpr DWORD DLCTL_DLIMAGES = 0x10;
inline constexpr DWORD DLCTL_VIDEOS = 0x20;
inline constexpr DWORD DLCTL_BGSOUNDS = 0x40;
inline constexpr DWORD DLCTL_NO_SCRIPTS = 0x80;

// Events, with what their handlers take.
enum DWebBrowserEvents2 : DISPID {
  DISPID_STATUSTEXTCHANGE = 102,    // LPCSTR text
  DISPID_DOWNLOADCOMPLETE = 104,    //
  DISPID_COMMANDSTATECHANGE = 105,  // LONG command (1 forward, 2 back), BOOL enable
  DISPID_DOWNLOADBEGIN = 106,       //
  DISPID_PROGRESSCHANGE = 108,      // LONG progress, LONG maximum
  DISPID_TITLECHANGE = 113,         // LPCSTR title
  // After OLECMDID_PRINT: the page isn't needed for it any more, however it went.
  DISPID_PRINTTEMPLATETEARDOWN = 226,
  // IDispatch* frame, VARIANT* address, VARIANT* flags, VARIANT* target, VARIANT* post data
  // (bytes), VARIANT* headers, VARIANT_BOOL* cancel
  DISPID_BEFORENAVIGATE2 = 250,
  DISPID_NEWWINDOW2 = 251,         // IDispatch** the control that takes it, BOOL* cancel
  DISPID_NAVIGATECOMPLETE2 = 252,  // IDispatch* frame, VARIANT* address
  DISPID_DOCUMENTCOMPLETE = 259,   // IDispatch* frame, VARIANT* address
};

// The control, and each frame of its page: events name the frame by this object, which stays the
// same while the frame lives. For a frame only the page, its address and navigating mean something.
struct IWebBrowser2 : IDispatch {
  static constexpr IID interfaceId = platform::guid("{D30C1661-CDAF-11D0-8A3E-00C04FC9E26E}");
  virtual HRESULT GoBack() = 0;
  virtual HRESULT GoForward() = 0;
  // An incomplete address is completed; C:\… is a file. Null and empty variants: not given.
  virtual HRESULT Navigate(BSTR address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                           VARIANT* headers) = 0;
  virtual HRESULT Navigate2(VARIANT* address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                            VARIANT* headers) = 0;
  virtual HRESULT Refresh() = 0;
  virtual HRESULT Stop() = 0;
  virtual HRESULT get_Application(IDispatch** control) = 0;
  virtual HRESULT get_Document(IDispatch** document) = 0;
  virtual HRESULT get_LocationName(BSTR* title) = 0;
  virtual HRESULT get_LocationURL(BSTR* address) = 0;
  virtual HRESULT get_Busy(VARIANT_BOOL* busy) = 0;
  // Words that the person has written there and that would go with the page.
  virtual HRESULT get_HasUnsentText(VARIANT_BOOL* has) = 0;
  // As the page that opened the window asked; -1: it didn't say.
  virtual HRESULT get_Width(LONG* width) = 0;
  virtual HRESULT get_Height(LONG* height) = 0;
  virtual HRESULT get_ToolBar(LONG* shown) = 0;
  virtual HRESULT get_StatusBar(VARIANT_BOOL* shown) = 0;
  virtual HRESULT put_RegisterAsBrowser(VARIANT_BOOL registered) = 0;  // makes no difference
  virtual HRESULT ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in, VARIANT* out) = 0;
};
inline constexpr IID IID_IWebBrowser2 = IWebBrowser2::interfaceId;

// Of the control and of its documents, for the commands of CGID_IWebBrowser.
struct IOleCommandTarget : IUnknown {
  static constexpr IID interfaceId = platform::guid("{B722BCCB-4E68-101B-A2BC-00AA00404770}");
  virtual HRESULT Exec(const GUID* group, DWORD command, DWORD option, VARIANT* in,
                       VARIANT* out) = 0;
};

struct IOleWindow : IUnknown {
  static constexpr IID interfaceId = platform::guid("{00000114-0000-0000-C000-000000000046}");
  virtual HRESULT GetWindow(HWND* window) = 0;
};
